// `Tiles`: what a map's tiles show, from their pictures themselves. The ground is painted in the lower layers and a thing on it in the top
// one, so that its opaque pixels are its outline. Nothing is loaded for a question: what lies on screen is there already.
#pragma once

#include "voxel/cells.hpp"

namespace gen3 {
struct Game;
}

namespace voxel {

class Tiles {
 public:
  Tiles(gen3::Game& game, Names& names) : game_(game), names_(names) {}

  const Outline* shape(int pair, int mid);  // null: nothing to tell it by, or not here yet
  int over(int pair, int mid);              // pixels that lie over people; −1: not here yet
  std::optional<Colour> pixel(int pair, int mid, int x, int y) const;

 private:
  struct Art;
  std::optional<Art> artOf(int pair, int mid) const;
  static uint64_t key(int pair, int mid) { return uint64_t(uint32_t(pair)) << 32 | uint32_t(mid); }

  gen3::Game& game_;
  Names& names_;
  std::unordered_map<uint64_t, std::optional<Outline>> shapes_;
  std::unordered_map<uint64_t, int> overs_;
};

}  // namespace voxel
