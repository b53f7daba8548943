/*
 * Decodes cartridge tiles of 8 by 8 pixels into one picture. drawTiles lays them out row by row,
 * gets each pixel's shade from shadeAt and its colour from colourOf, and remembers which pixels
 * have shade 0. That memory then decides what becomes see-through.
 */
#include "import/tiles.hpp"

#include <cmath>

namespace import {

// One row of a tile: two planes for the older handheld (1 and 2 bits), low nibble first for the newer (4 bits).
static int shadeAt(const unsigned char* tile, int bits, int x, int y) {
  if (bits == 4) return tile[y * 4 + x / 2] >> (x % 2 * 4) & 15;
  int shade = 0;
  // Plane 0 gives the lowest bit, and the leftmost pixel is a byte's highest: 0x80 in plane 0 and
  // 0 in plane 1 make its shade 1.
  for (int plane = 0; plane < bits; ++plane) shade |= (tile[y * bits + plane] >> (7 - x) & 1) << plane;
  return shade;
}

static host::Pixel colourOf(int shade, const TileOptions& options) {
  if (options.palette.empty()) {
    // At 2 bits the shades 0 to 3 become 255, 170, 85 and 0.
    auto grey = static_cast<uint8_t>(255 - 255 * shade / ((1 << options.bits) - 1));
    return {grey, grey, grey, 255};
  }
  auto part = [&](int shift) { return static_cast<uint8_t>(std::lround((options.palette[shade] >> shift & 31) * 255.0 / 31)); };
  return {part(0), part(5), part(10), 255};
}

host::ImageData drawTiles(std::string_view bytes, const TileOptions& options) {
  // Count and columns must be above 0, or this divides by 0. 20 tiles in 16 columns take (20 + 15)
  // / 16 = 2 rows.
  size_t columns = std::min(options.columns, options.count), rows = (options.count + columns - 1) / columns;
  int width = int(columns) * 8, height = int(rows) * 8;
  host::ImageData picture(width, height);
  // Starts as true, so cells behind the last tile count as background.
  std::vector<bool> lightest(size_t(width) * height, true);
  auto* data = reinterpret_cast<const unsigned char*>(bytes.data());
  for (size_t tile = 0; tile < options.count; ++tile) {
    for (int y = 0; y < 8; ++y) {
      for (int x = 0; x < 8; ++x) {
        int px = int(tile % columns) * 8 + x, py = int(tile / columns) * 8 + y;
        int shade = shadeAt(data + tile * 8 * options.bits, options.bits, x, y);
        picture.set(px, py, colourOf(shade, options));
        lightest[size_t(py) * width + px] = shade == 0;
      }
    }
  }
  if (options.clear == TileOptions::Clear::No) return picture;
  auto clear = [&](int x, int y) { picture.set(x, y, {0, 0, 0, 0}); };
  if (options.clear == TileOptions::Clear::Everywhere) {
    for (int y = 0; y < height; ++y)
      for (int x = 0; x < width; ++x)
        if (lightest[size_t(y) * width + x]) clear(x, y);
    return picture;
  }
  // From the edge inwards: the paper inside a figure stays.
  std::vector<std::pair<int, int>> open;
  auto visit = [&](int x, int y) {
    if (x < 0 || y < 0 || x >= width || y >= height || !lightest[size_t(y) * width + x]) return;
    // Unmarked when queued, so no pixel is queued twice and the fill ends.
    lightest[size_t(y) * width + x] = false;
    clear(x, y);
    open.emplace_back(x, y);
  };
  for (int x = 0; x < width; ++x) {
    visit(x, 0);
    visit(x, height - 1);
  }
  for (int y = 0; y < height; ++y) {
    visit(0, y);
    visit(width - 1, y);
  }
  while (!open.empty()) {
    auto [x, y] = open.back();
    open.pop_back();
    visit(x - 1, y);
    visit(x + 1, y);
    visit(x, y - 1);
    visit(x, y + 1);
  }
  return picture;
}

}  // namespace import
