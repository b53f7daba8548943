// From a plan to a map. A plan has a letter for each cell of 16 × 16 pixels; the whole place is drawn as one picture, so that whatever
// stands side by side can join, then cut into the tiles and blocks that a cartridge keeps.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "practice/art/art.hpp"

namespace practice {

constexpr int CELL = 16;  // pixels

class Scene;

struct Look {  // the meaning of a letter
  char letter;
  uint8_t code;                              // its collision code
  void (*draw)(Scene& scene, int x, int y);  // the cell, or all of the thing whose first cell this is
};

class Scene {
 public:
  Scene(std::string_view plan, const std::vector<Look>& looks);

  int width = 0, height = 0;  // in cells
  Picture picture;
  std::vector<uint8_t> codes;
  std::vector<uint8_t> colourCode;  // for each 8 × 8 pixels the collision code whose colours they have; at first the cell's own

  void setColourCode(int x, int y, int width, int height, uint8_t code);  // in cells' halves
  char at(int x, int y) const;                                            // beyond the edge the last row or column repeats
  // The size of the rectangle of equal letters whose first cell this is; zero for all its other cells. A door belongs to its house.
  struct Extent {
    int width = 0, height = 0;
  };
  Extent extent(int x, int y) const;

 private:
  std::vector<std::string_view> rows_;
};

// The tiles and blocks that the maps of one tile set share.
class TileSet {
 public:
  // The map's blocks, row by row; new ones join the set.
  std::vector<int> cut(const Scene& scene);

  Picture sheet() const;  // 16 tiles a row
  size_t tiles() const { return tiles_.size(); }
  std::vector<std::array<int, 16>> blocks;
  std::vector<std::array<uint8_t, 4>> codes;
  std::vector<uint8_t> colourCode;  // for each tile the collision code whose colours it has

 private:
  // Tiles that look alike may have different codes, and so different colours.
  int tile(const Picture& picture, uint8_t code);
  std::vector<Picture> tiles_;
  std::map<std::pair<std::vector<uint8_t>, uint8_t>, int> numbers_;
  std::map<std::pair<std::array<int, 16>, std::array<uint8_t, 4>>, int> blockNumbers_;
};

}  // namespace practice
