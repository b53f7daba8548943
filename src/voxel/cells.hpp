// What lies on a map, cell by cell, as the diorama needs to know it. Landscapes are built from a `CellSource` alone.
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
  bool border = false;  // beyond all maps: what surrounds them
  bool town = false;    // on a map that is a town or a city
  // What stands there, as the map says it …
  bool caveDoor = false, warpDoor = false, warpTile = false, waterfall = false, behKnown = false, cliff = false, tree = false,
       canopy = false;
  // … and as a build has found out for itself.
  bool patternTree = false, artTree = false;
  int mid = -1, coll = 0;  // −1: no picture of its own
  std::optional<int> elev, beh;
  int map = 0, pair = 0;  // as `Names` counts them; 0: none
};

struct Colour {
  float r = 0, g = 0, b = 0;
};

// The object drawn in a tile, on clear ground.
struct Outline {
  int n = 0, rows = 0, cols = 0;                   // opaque pixels; rows and columns that have some
  int medW = 0;                                    // how wide its rows are, in the middle
  int minX = 16, maxX = -1, minY = 16, maxY = -1;  // what it covers
  bool left() const { return minX == 0; }          // it touches that edge of the tile
  bool right() const { return maxX == 15; }
  bool top() const { return minY == 0; }
  bool bottom() const { return maxY == 15; }
  bool operator==(const Outline&) const = default;
};

// Maps and pairs of tilesets by number, so that cells stay small. One for each running game.
class Names {
 public:
  int number(std::string_view name);  // the same for as long as the game runs; 0: for no name
  const std::string& name(int number) const { return names_[size_t(number)]; }

 private:
  std::vector<std::string> names_{""};
  std::map<std::string, int, std::less<>> numbers_;
};

// Any function may be missing but the first: what it would tell stays undecided.
struct CellSource {
  std::function<const CellInfo*(int cx, int cy)> cell;                // null: nobody knows
  std::function<std::optional<Colour>(double x, double y)> colour{};  // of the art at a pixel of the world; none: not on hand
  std::function<const Outline*(const CellInfo&)> shape{};             // null: no such object, or not known
  std::function<int(const CellInfo&)> over{};                         // pixels that lie over people; −1: not known
  bool kestmar = false;                                               // the first family, whose trees are known by their tiles
};

}  // namespace voxel
