// `MapGrid`: the ground of a map of generations 1 and 2. Blocks of 2 × 2 cells, what can be done on each cell, where doors lead and which
// maps lie beyond the edges. Doors are read from the dataset's record each time: scripts change them there. Also ways across it, as scripts
// write them.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/table.hpp"
#include "core/coll_permissions.hpp"

namespace core {

struct Cell {
  int x = 0, y = 0;
  bool operator==(const Cell&) const = default;
  Cell operator+(Cell o) const { return {x + o.x, y + o.y}; }
};

inline size_t placeOf(int x, int y, int width) { return size_t(y) * size_t(width) + size_t(x); }  // index in a list of rows
Cell towards(std::string_view direction, int cells = 1);  // "up" "down" "left" "right"; anything else stays
std::string_view opposite(std::string_view direction);

using Route = std::vector<std::string_view>;  // a direction for each cell, all of them constants
Route routeFrom(const Value& written);        // a list of directions, or "right 2 down 5"
Route straightRoute(Cell from, Cell to);      // the longer leg first; across when both are equal

class MapGrid {
 public:
  // Loads a map from the generation's tables of maps and tile sets. Null, and a line in the log, for one that is missing or has no size.
  static std::unique_ptr<MapGrid> load(const Value& maps, const Value& tilesets, std::string_view id);

  const std::string id;
  const Ref<Table> def;  // the dataset's record, shared by every visit
  const std::string tileset;
  const int width, height;  // in blocks
  const int borderBlock;
  int widthCells() const { return width * 2; }
  int heightCells() const { return height * 2; }

  bool inBounds(int x, int y) const { return x >= 0 && y >= 0 && x < widthCells() && y < heightCells(); }
  int blockAt(int bx, int by) const;  // outside of the map: the border block
  bool setBlock(int bx, int by, int block);
  int codeAt(int x, int y) const { return inBounds(x, y) ? codes_[placeOf(x, y, widthCells())] : -1; }
  bool isWalkable(int x, int y) const { return CollPermissions::isLand(codeAt(x, y)) && !CollPermissions::isLedge(codeAt(x, y)); }
  static bool walledOff(int from, int to, std::string_view direction);  // a low wall between two cells of these codes

  int warpAt(int x, int y) const;  // its place in the record's list, from 1; 0: none
  Value warp(int number) const { return def->get("warps")[number]; }

  struct Neighbour {
    std::string map;
    Cell at;            // its first cell, in cells of this map
    int width, height;  // in cells
  };
  const std::vector<Neighbour>& neighbours() const { return neighbours_; }

 private:
  MapGrid(const Value& maps, const Value& tilesets, std::string_view id, Ref<Table> def);
  void readCodes(int bx, int by);

  const Value collision_;  // the tile set's collision codes, by block
  std::vector<uint16_t> blocks_;
  std::vector<uint8_t> codes_;
  std::vector<Neighbour> neighbours_;
};

}  // namespace core
