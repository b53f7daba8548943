// Sheets of tiles, and the scenes that stand behind words.
#pragma once

#include <initializer_list>

#include "practice/art/draw_forms.hpp"

namespace practice {

struct Tile {
  int number;  // the top left one, when the drawing is larger
  std::string_view rows;
};
Picture tiles(int width, int height, std::initializer_list<Tile> all, int first = 0);

Picture ballTiles();
Picture moveTiles();

}  // namespace practice
