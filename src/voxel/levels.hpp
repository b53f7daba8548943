// The view's level and the camera's turn. Keys and the watch can change them directly; that holds until the menu's setting changes.
#pragma once

#include <optional>
#include <string_view>

#include "base/rooms.hpp"

namespace voxel {

struct Bridge;

struct Live {
  std::optional<int> level;
  std::optional<double> yaw;
  std::optional<int> menuLevel;  // the menu's settings when last read
  std::optional<double> menuYaw;
  bool announced = false;  // the current level has been shown to the player
};

void choose(Bridge& b);              // applies the player's current settings
int setLevel(Bridge& b, int level);  // returns the level now set
int cycleLevel(Bridge& b);
void turnCamera(Bridge& b);  // to the next angle

}  // namespace voxel
