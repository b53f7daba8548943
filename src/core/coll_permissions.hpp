// `CollPermissions`: what the collision code of a cell allows: one space of codes for all generations. Only the low byte counts; a code
// below 0 is a missing one.
#pragma once

#include <cstdint>
#include <string_view>

#include "base/rooms.hpp"

namespace core {

struct CollPermissions {
  enum Permission : uint8_t { LAND = 0x00, WATER = 0x01, WALL = 0x0F };
  // Codes that generations 1 and 2 ask for by name. Currents and spinners are four each, by direction.
  enum Code { TREE = 0x12, CURRENT = 0x30, SPINNER = 0x40, MAT = 0x70, COUNTER = 0x90 };

  static Permission of(int code);
  static bool isLand(int code) { return of(code) == LAND; }
  static bool isWater(int code) { return of(code) == WATER; }
  static bool isWall(int code) { return of(code) == WALL; }
  static bool isWalkable(int code) { return isLand(code); }
  static bool isLedge(int code) { return code >= 0 && (code & 0xF0) == 0xA0; }  // ledges count as land too, so ask this first

  static bool isGrass(int code) { return code == 0x14 || code == 0x18; }

  // A family of codes with directions (ledges, low walls, currents, spinners): whether this one has `direction`.
  static bool points(int code, std::string_view direction);
};

}  // namespace core
