/*
 * Finds outlines, opaque pixel counts and colours in the pixels of tilesets that are already
 * loaded. Each query gets a short-lived `Art` from `artOf`; `shape` and `over` remember their
 * results by pair and tile, while `pixel` reads anew each time. A missing tileset is not
 * remembered, so the same question can succeed later.
 */
#include "voxel/tiles.hpp"

#include <algorithm>

#include "gen3/session/game.hpp"
#include "gen3/video/asset_prepare.hpp"
#include "gen3/video/tileset_native.hpp"

namespace voxel {

static constexpr int SIZE = 16, OPAQUE = 128;

// `at` and the methods built on it dereference `slot`, so callers must check it first.
struct Tiles::Art {  // one tile, in the layers of its tilesets
  const gen3::PreparedPair* pair = nullptr;
  std::optional<int> slot;
  int cols = 0;

  // Slots fill the atlas row by row: with 8 columns, slot 10 is in column 2 of row 1, so its
  // pixels start at (32, 16).
  host::Pixel at(const gen3::MetatileLayer& layer, int x, int y) const {
    return layer.atlas.at(*slot % cols * SIZE + x, *slot / cols * SIZE + y);
  }
  int opaque(const gen3::MetatileLayer& layer) const {
    int count = 0;
    for (int i = 0; i < SIZE * SIZE; ++i) count += at(layer, i % SIZE, i / SIZE).a >= OPAQUE;
    return count;
  }
  Outline outline(const gen3::MetatileLayer& layer) const {
    Outline found;
    std::array<bool, SIZE> columns{};
    std::vector<int> widths;
    for (int y = 0; y < SIZE; ++y) {
      int width = 0;
      for (int x = 0; x < SIZE; ++x) {
        if (at(layer, x, y).a < OPAQUE) continue;
        ++width;
        columns[size_t(x)] = true;
        found.minX = std::min(found.minX, x);
        found.maxX = std::max(found.maxX, x);
        found.minY = std::min(found.minY, y);
        found.maxY = y;
      }
      if (width) {
        widths.push_back(width);
        found.n += width;
      }
    }
    // Widths count opaque pixels, without gaps, and rows with none are left out. For an even
    // number of rows the lower middle one is taken: 4, 6, 10, 12 gives 6.
    std::ranges::sort(widths);
    found.rows = int(widths.size());
    found.cols = int(std::ranges::count(columns, true));
    if (!widths.empty()) found.medW = widths[(widths.size() - 1) / 2];
    return found;
  }
};

// Empty means that no tileset is at hand or `mid` is negative. A tile without a slot still yields
// an `Art`.
std::optional<Tiles::Art> Tiles::artOf(int pair, int mid) const {
  const std::string& name = names_.name(pair);
  const gen3::TilesetPair* tiles = game_.tilesets && mid >= 0 ? game_.tilesets->resident(name) : nullptr;
  if (!tiles) return {};
  return Art{game_.tilesets->pixels(name), tiles->slotFor(mid), tiles->cols};
}

// A stored empty outline means the tile is known to have none; it returns null like a tileset that
// is not loaded, but is not looked up again. The pointer leads into `shapes_`, whose elements stay
// in place when the map grows.
const Outline* Tiles::shape(int pair, int mid) {
  auto known = shapes_.find(key(pair, mid));
  if (known == shapes_.end()) {
    const auto art = artOf(pair, mid);
    if (!art) return nullptr;
    std::optional<Outline> found;
    if (art->pair->over && art->slot) {
      found = art->outline(*art->pair->over);
      // If people walk over the tile, its object is in the middle layer.
      if (found->n == 0 && art->pair->middle) found = art->outline(*art->pair->middle);
    }
    known = shapes_.emplace(key(pair, mid), found).first;
  }
  return known->second ? &*known->second : nullptr;
}

// Unlike −1, a 0 for a tile without a slot or upper layer is final and is stored.
int Tiles::over(int pair, int mid) {
  if (const auto known = overs_.find(key(pair, mid)); known != overs_.end()) return known->second;
  const auto art = artOf(pair, mid);
  if (!art) return -1;
  return overs_[key(pair, mid)] = art->pair->over && art->slot ? art->opaque(*art->pair->over) : 0;
}

std::optional<Colour> Tiles::pixel(int pair, int mid, int x, int y) const {
  const auto art = artOf(pair, mid);
  if (!art || !art->slot) return {};
  host::Pixel shown = art->at(art->pair->ground, x, y);
  // From back to front, so the frontmost opaque layer wins. Nothing is blended: alpha counts only
  // as below 128 or not.
  for (const auto* layer : {&art->pair->middle, &art->pair->over})
    if (*layer)
      if (const host::Pixel over = art->at(**layer, x, y); over.a >= OPAQUE) shown = over;
  if (shown.a < OPAQUE) return {};
  return Colour{float(shown.r) / 255, float(shown.g) / 255, float(shown.b) / 255};
}

}  // namespace voxel
