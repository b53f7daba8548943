// `Tiles`: reads what a tile shows from its own art. The ground is in the lower layers and objects in the top one, whose opaque pixels are
// therefore an object's outline. Queries never load a tileset: visible ones are loaded already.
#pragma once

#include "voxel/cells.hpp"

namespace gen3 {
struct Game;
}

namespace voxel {

class Tiles {
 public:
  Tiles(gen3::Game& game, NameNumbers& names) : game_(game), names_(names) {}

  const Outline* shape(int pair, int mid);  // null: unknown, or not loaded
  int over(int pair, int mid);              // pixels drawn over people; −1: not loaded
  std::optional<Colour> pixel(int pair, int mid, int x, int y) const;

 private:
  struct Art;
  std::optional<Art> artOf(int pair, int mid) const;
  static uint64_t key(int pair, int mid) { return uint64_t(uint32_t(pair)) << 32 | uint32_t(mid); }

  gen3::Game& game_;
  NameNumbers& names_;
  std::unordered_map<uint64_t, std::optional<Outline>> shapes_;
  std::unordered_map<uint64_t, int> overs_;
};

}  // namespace voxel
