// The view's level and the camera's turn. Keys and the watch can change them directly; that holds until the menu's setting changes.
#pragma once

#include <optional>
#include <string_view>

#include "base/rooms.hpp"

namespace voxel {

struct Diorama;

struct LiveSettings {
  std::optional<int> level;
  std::optional<double> yaw;
  std::optional<int> menuLevel;  // the menu's settings when last read
  std::optional<double> menuYaw;
  bool announced = false;  // the current level has been shown to the player
};

void applySettings(Diorama& b);       // applies the player's current settings
int setLevel(Diorama& b, int level);  // returns the level now set
int cycleLevel(Diorama& b);
void turnCamera(Diorama& b);  // to the next angle

}  // namespace voxel
