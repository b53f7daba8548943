/*
 * Keeps a colour change for each row as a factor and three offsets, and moves fades on by one
 * frame per `step`. Blends start from `unfaded`, so repeated ones do not add up. A veil goes
 * before a palette fade and cancels it.
 */
#include "gen3/battle_view/tints.hpp"

namespace gen3 {

int AnimTints::rowOf(const AnimTag* tag) {
  size_t i = 0;
  while (i + 1 < tags_.size() && tags_[i] && tags_[i] != tag) ++i;
  if (!tags_[i]) tags_[i] = tag;
  return TAGS + int(i);
}

const PalAffine& AnimTints::shown(const AnimTag* tag) const {
  static constexpr PalAffine PLAIN;
  const size_t i = size_t(std::ranges::find(tags_, tag) - tags_.begin());
  // A null tag must be refused here, because `find` would match it with an empty slot.
  return tag && i < tags_.size() ? faded[TAGS + i] : PLAIN;
}

void AnimTints::blend(uint32_t rows, int sixteenths, uint16_t color) {
  // With 8 sixteenths of white, factor 1 and offsets 0 become 0.5 and 0.5.
  const float k = float(std::clamp(sixteenths, 0, 16)) / 16, to = k / 31;
  each(rows, [&](size_t i) {
    const auto& [m, r, g, b] = unfaded[i];
    faded[i] = {m * (1 - k), r * (1 - k) + float(color & 31) * to, g * (1 - k) + float(color >> 5 & 31) * to,
                b * (1 - k) + float(color >> 10 & 31) * to};
  });
}

void AnimTints::invert(uint32_t rows) {
  each(rows, [&](size_t i) {
    const auto [m, r, g, b] = faded[i];
    faded[i] = {-m, 1 - r, 1 - g, 1 - b};
  });
}

bool AnimTints::beginFade(uint32_t rows, int delay, int from, int to, uint16_t color) {
  if (isFading()) return false;
  fade_.begin(rows, int8_t(delay), from, to, color);
  step();
  return true;
}

void AnimTints::beginVeil(const Veil& from, const VeilFade& fade) {
  fade_ = {};
  veil = from;
  veilFade_ = fade;
  veilFade_.active = true;
  // Starting at the full delay makes the first step act at once. After that, a delay of 2 gives a
  // change on every third step.
  veilFade_.idle = fade.delay;
}

void AnimTints::stepVeil() {
  if (veilFade_.idle++ < veilFade_.delay) return;
  veilFade_.idle = 0;
  if (veil.level != veilFade_.to) {
    veil.level += veil.level < veilFade_.to ? 1 : -1;
    return;
  }
  veilFade_.active = false;
  if (veilFade_.lifts) veil.level = 0;
}

void AnimTints::step() {
  if (veilFade_.active) return stepVeil();
  fade_.step([this](uint32_t rows, int coeff, uint16_t color) { blend(rows, coeff, color); });
}

}  // namespace gen3
