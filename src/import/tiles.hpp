// Tiles as a cartridge holds them, drawn as one picture.
#pragma once

#include <string_view>
#include <vector>

#include "host/image_data.hpp"

namespace import {

struct TileOptions {
  enum class Clear { No, Everywhere, Edge };  // which pixels of shade 0 are see-through; Edge: those joined to the picture's edge
  size_t count = 0, columns = 16;
  int bits = 2;
  Clear clear = Clear::No;
  std::vector<uint16_t> palette;  // 15-bit colours; empty: greys, lightest first
};

host::ImageData drawTiles(std::string_view bytes, const TileOptions& options);

}  // namespace import
