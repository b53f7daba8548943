// A map's cells, as the diorama needs to know them. Landscapes are built only from a `CellSource`.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/rooms.hpp"

namespace voxel {

enum class CellKind : uint8_t { Ground, Solid, Water, Grass, Ledge, Door };

struct CellInfo {
  CellKind kind = CellKind::Ground;
  bool border = false;  // outside all maps: the border pattern
  bool town = false;    // on the map of a town or city
  // What the map's data says …
  bool caveDoor = false, warpDoor = false, warpTile = false, waterfall = false, behKnown = false, cliff = false, tree = false,
       canopy = false;
  // … and what a build has found out.
  bool patternTree = false, artTree = false;
  int mid = -1, coll = 0;  // `mid` −1: no tile of its own
  std::optional<int> elev, beh;
  int map = 0, pair = 0;  // numbers from `NameNumbers`; 0: none
};

struct Colour {
  float r = 0, g = 0, b = 0;
};

// The outline of the object that a tile shows on its ground.
struct Outline {
  int n = 0, rows = 0, cols = 0;                   // opaque pixels; rows and columns that contain any
  int medW = 0;                                    // median width of its rows
  int minX = 16, maxX = -1, minY = 16, maxY = -1;  // its bounds
  bool left() const { return minX == 0; }          // it touches that edge of the tile
  bool right() const { return maxX == 15; }
  bool top() const { return minY == 0; }
  bool bottom() const { return maxY == 15; }
  bool operator==(const Outline&) const = default;
};

// Numbers for maps and pairs of tilesets, to keep cells small. One for each running game.
class NameNumbers {
 public:
  int number(std::string_view name);  // constant while the game runs; 0: an empty name
  const std::string& name(int number) const { return names_[size_t(number)]; }

 private:
  std::vector<std::string> names_{""};
  std::map<std::string, int, std::less<>> numbers_;
};

// Only `cell` is required; without the others their questions stay undecided.
struct CellSource {
  std::function<const CellInfo*(int cx, int cy)> cell;                // null: unknown
  std::function<std::optional<Colour>(double x, double y)> colour{};  // of the art at a world pixel; none: not available
  std::function<const Outline*(const CellInfo&)> shape{};             // null: no object, or unknown
  std::function<int(const CellInfo&)> over{};                         // pixels drawn over people; −1: unknown
  bool kestmar = false;                                               // the first family, whose trees are recognised by tile number
};

}  // namespace voxel
