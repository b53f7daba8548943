// The level of the view and the turn of its camera. Keys and the watch set them live: that wins until the menu says something else.
#pragma once

#include <optional>
#include <string_view>

#include "base/rooms.hpp"

namespace voxel {

struct Bridge;

struct Live {
  std::optional<int> level;
  std::optional<double> yaw;
  std::optional<int> menuLevel;  // as they were last seen
  std::optional<double> menuYaw;
  bool announced = false;  // the level that is in force
};

void choose(Bridge& b);              // takes over what the player chose by now
int setLevel(Bridge& b, int level);  // → the one in force
int cycleLevel(Bridge& b);
void turnCamera(Bridge& b);  // to the next angle

}  // namespace voxel
