// `AnimPlaces`: where the four positions of a battle lie on the screen, and in what order pictures and particles cover each other.
// Particles lie in bands between the pictures: band 0, the first picture, band 1 …
#pragma once

#include <array>
#include <span>
#include <utility>

#include "gen3/battle_view/anim_records.hpp"

namespace gen3 {

struct AnimPlaces {
  struct Point {
    int x, y;
  };
  bool isDouble = false;
  std::array<std::optional<Point>, 4> moved{};  // other centres, for one animation
  struct Figure {                               // how a species' picture lies: empty rows below it, height above the ground, size
    int offset = 0, elevation = 0, w = 64, h = 64;
  };
  std::array<Figure, 4> figures{};  // of the species that are shown

  static constexpr std::array<int, 4> SUBPRIORITY{30, 40, 20, 50}, LAYER{2, 1, 1, 2};

  Point center(int position) const;
  std::span<const int> drawOrder() const;    // of the pictures, back to front
  std::pair<int, int> band(size_t k) const;  // lowest and highest depth
  int behind(int position) const;            // the depth just behind that picture

  // Which pictures an animation has moved onto one of two background layers, and the priorities of these.
  struct Layers {
    std::array<bool, 4> moved{};
    std::array<int, 2> priority{2, 2};
  };
  int depthAmongBattlers(int subpriority, const Layers& layers) const;
  float depth(const AnimSprite& sprite, const Layers& layers) const;
};

}  // namespace gen3
