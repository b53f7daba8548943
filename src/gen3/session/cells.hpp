// `Cell`: a position on a map in cells. `Direction`: the four directions with their names and numbers.
#pragma once

#include <cstdint>
#include <string_view>

#include "base/rooms.hpp"

namespace gen3 {

struct Cell {
  int x = 0, y = 0;
  constexpr Cell operator+(Cell o) const { return {x + o.x, y + o.y}; }
  constexpr Cell operator-(Cell o) const { return {x - o.x, y - o.y}; }
  constexpr bool operator==(const Cell&) const = default;
};
inline constexpr int CELL = 16;  // px

struct Direction {
  std::string_view name;  // "down" …
  Cell delta;
  std::string_view opposite, compass;  // "south" …: the map's edge in this direction
};
inline constexpr Direction DIRECTIONS[] = {  // in the order of their numbers, from 1
    {"down", {0, 1}, "up", "south"},
    {"up", {0, -1}, "down", "north"},
    {"left", {-1, 0}, "right", "west"},
    {"right", {1, 0}, "left", "east"}};

constexpr const Direction* directionOf(std::string_view name) {  // null for any other word
  for (const Direction& direction : DIRECTIONS)
    if (direction.name == name) return &direction;
  return nullptr;
}
// The numbers that scripts use: 1 down, 2 up, 3 left, 4 right; anything else counts as down.
constexpr int directionNumber(std::string_view name) {
  const Direction* direction = directionOf(name);
  return direction ? int(direction - DIRECTIONS) + 1 : 1;
}
constexpr std::string_view directionName(int number) { return number >= 1 && number <= 4 ? DIRECTIONS[number - 1].name : "down"; }
constexpr Cell deltaOf(std::string_view name) { return DIRECTIONS[directionNumber(name) - 1].delta; }

}  // namespace gen3
