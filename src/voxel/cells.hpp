// What lies on a map, cell by cell, as the diorama needs to know it: whoever builds a landscape reads maps through a `CellSource` alone.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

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
  int mid = 0, coll = 0;
  std::optional<int> elev, beh;
  int map = 0, pair = 0;  // numbers of `CellSource::names`, so that cells stay small
};

struct Colour {
  float r = 0, g = 0, b = 0;
};

// The object drawn in a tile, on clear ground.
struct Outline {
  int n = 0, rows = 0, left = 0, right = 0, top = 0, bottom = 0;  // opaque pixels; rows that have some; whether it touches that edge
  double medW = 0;                                                // how wide its rows are, in the middle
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
