/*
 * Maps positions to screen centres and sprite priorities to depths. Picture `i` of the draw order
 * lies between bands `i` and `i + 1`, and the painter asks for these bands.
 */
#include "gen3/battle_view/anim_places.hpp"

namespace gen3 {

AnimPlaces::Point AnimPlaces::center(int position) const {
  static constexpr Point SINGLE[] = {{72, 80}, {176, 40}, {48, 40}, {112, 80}}, DOUBLE[] = {{32, 80}, {200, 40}, {90, 88}, {152, 32}};
  const size_t i = size_t(position & 3);
  return moved[i] ? *moved[i] : isDouble ? DOUBLE[i] : SINGLE[i];
}

std::span<const int> AnimPlaces::drawOrder() const {
  static constexpr int SINGLE[] = {1, 0}, DOUBLE[] = {3, 1, 0, 2};
  return isDouble ? std::span<const int>(DOUBLE) : SINGLE;
}

// The last band reaches 999 to take in the 900s that `depth` gives to priorities 0 and 1.
std::pair<int, int> AnimPlaces::band(size_t k) const {
  const int first = k ? int(k) * 100 + 1 : 0;
  return {first, k >= drawOrder().size() ? 999 : int(k) * 100 + 99};
}

int AnimPlaces::behind(int position) const {
  const auto all = drawOrder();
  return int(std::max<ptrdiff_t>(std::ranges::find(all, position) - all.begin(), 0)) % int(all.size()) * 100 + 95;
}

int AnimPlaces::depthAmongBattlers(int subpriority, const Layers& layers) const {
  const auto all = drawOrder();
  size_t k = all.size();
  // Searches from the front for the first picture the sprite covers. In a single battle
  // subpriority 35 fails against 30 but passes 40, so `k` is 1 and the depth 164.
  for (; k > 0; --k) {
    const size_t who = size_t(all[k - 1]);
    if (layers.moved[who] ? layers.priority[size_t(LAYER[who] - 1)] >= 2 : subpriority < SUBPRIORITY[who]) break;
  }
  const int rank = std::clamp(98 - subpriority, 0, 98);
  return k ? int(k) * 100 + 1 + rank : rank;
}

float AnimPlaces::depth(const AnimSprite& sprite, const Layers& layers) const {
  if (!sprite.followsPriority) return sprite.z;
  if (sprite.priority <= 1) return float(900 + ((255 - sprite.subpriority) % 99 + 99) % 99);
  if (sprite.priority >= 3) return float(std::clamp(98 - sprite.subpriority, 1, 98));
  return float(depthAmongBattlers(sprite.subpriority, layers));
}

}  // namespace gen3
