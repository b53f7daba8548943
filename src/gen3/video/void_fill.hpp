// `VoidPattern`: what lies beyond all maps where the player wants trees or water there: a small field of metatiles, over and over.
#pragma once

#include <vector>

#include "gen3/session/game.hpp"

namespace gen3 {

struct VoidPattern {
  int w = 0, h = 0;
  std::vector<int> mids;  // row by row; empty: the map's own border stays

  explicit operator bool() const { return !mids.empty(); }
  int at(int x, int y) const { return mids[size_t((y % h + h) % h) * size_t(w) + size_t((x % w + w) % w)]; }

  // Of the edition, for a pair that belongs to the open air. `mode` is one of `render::VoidFill::MODES`.
  static VoidPattern of(const Game& game, std::string_view mode, std::string_view pair);
};

}  // namespace gen3
