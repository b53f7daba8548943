/*
 * Colours are loaded into `unfaded`, blended from there into `faded`, and copied to `pltt` by
 * `transfer`. `update` moves a fade by one step and marks its rows as pending; until `transfer`
 * clears that mark, further updates only report that they wait. `FadeControl` knows no colours
 * itself but passes rows and a coefficient to a callback, so other classes can use its timing.
 */
#include "gen3/video/palette.hpp"

#include <algorithm>

namespace gen3 {
namespace {

// A range that is too long is cut at the end of the memory.
std::span<uint16_t> part(Palette::Colors& colors, int offset, int count) {
  // Offset 500 with count 20 leaves 12 entries; a negative count leaves none.
  int from = std::clamp(offset, 0, Palette::SIZE);
  return std::span(colors).subspan(size_t(from), size_t(std::clamp(count, 0, Palette::SIZE - from)));
}

}  // namespace

void Palette::loadUnfaded(std::span<const uint16_t> colors, int offset, int count, int first) {
  if (count < 0) count = int(colors.size());
  colors = colors.subspan(std::min(size_t(std::max(first, 0)), colors.size()));
  std::span<uint16_t> to = part(unfaded, offset, count);
  size_t given = std::min(to.size(), colors.size());
  std::ranges::copy(colors.first(given), to.begin());
  std::ranges::fill(to.subspan(given), uint16_t(0));
}

void Palette::load(std::span<const uint16_t> colors, int offset, int count, int first) {
  loadUnfaded(colors, offset, count, first);
  // The target reaches to the end of the memory, so it is never shorter than the source.
  std::ranges::copy(part(unfaded, offset, count < 0 ? int(colors.size()) : count), part(faded, offset, SIZE).begin());
}

void Palette::fill(uint16_t value, int offset, int count) {
  std::ranges::fill(part(unfaded, offset, count), value);
  std::ranges::fill(part(faded, offset, count), value);
}

void Palette::copyUnfaded(int from, int to, int count) {
  // Reading from a copy is what lets the ranges overlap.
  Colors before = unfaded;
  std::span<uint16_t> source = part(before, from, count), target = part(unfaded, to, count);
  std::copy_n(source.begin(), std::min(source.size(), target.size()), target.begin());
}

void Palette::blend(int offset, int count, int coeff, uint16_t color) {
  const int tr = color & 31, tg = color >> 5 & 31, tb = color >> 10 & 31;
  std::span<uint16_t> from = part(unfaded, offset, count), to = part(faded, offset, count);
  for (size_t i = 0; i < from.size(); ++i) {
    int r = from[i] & 31, g = from[i] >> 5 & 31, b = from[i] >> 10 & 31;
    // The shift rounds down: 31 on its way to 0 at coefficient 8 is 31 - 16 = 15.
    to[i] = rgb(r + ((tr - r) * coeff >> 4), g + ((tg - g) * coeff >> 4), b + ((tb - b) * coeff >> 4));
  }
}

void Palette::blendMask(uint32_t mask, int coeff, uint16_t color) {
  for (int row = 0; row < 32; ++row)
    if (mask >> row & 1) blend(row * 16, 16, coeff, color);
}

void Palette::FadeControl::begin(uint32_t rows, int idle, int startY, int endY, uint16_t color) {
  // A delay of -2 gives steps of 4 without idle updates.
  deltaY = 2 + std::max(-idle, 0);
  selected = rows;
  // The counter starts full, so the first step does not wait.
  delayCounter = delay = std::max(idle, 0);
  y = startY;
  targetY = endY;
  blendColor = color & WHITE;
  active = true;
  yDec = startY >= endY;
}

bool Palette::beginFade(uint32_t selected, int delay, int startY, int targetY, uint16_t color) {
  if (fade.active) return false;
  fade.begin(selected, delay, startY, targetY, color);
  update();
  pltt = faded;  // the first step shows at once
  pending = 0;
  return true;
}

int Palette::update() {
  if (pending) return STATUS_LOADING;
  const int status = fade.step([this](uint32_t rows, int coeff, uint16_t color) { blendMask(rows, coeff, color); });
  pending = fade.selected;
  return status;
}

// Backgrounds and sprites take turns, so each coefficient lasts two updates.
int Palette::FadeControl::step(FunctionRef<void(uint32_t, int, uint16_t)> blend) {
  if (!active) return STATUS_DONE;
  if (finishing) {
    // After the target is reached, four more updates report an active fade and the fifth ends it.
    if (finishingCounter++ < 4) return STATUS_ACTIVE;
    active = finishing = false;
    finishingCounter = 0;
    return STATUS_DONE;
  }
  const bool sprites = objToggle != 0;
  // Only the backgrounds' turn waits; the sprites follow in the next update with the same
  // coefficient.
  if (!sprites && delayCounter < delay) {
    ++delayCounter;
    return STATUS_DELAY;
  }
  if (!sprites) delayCounter = 0;
  blend(selected & (sprites ? OBJ : BG), y, blendColor);
  objToggle = !sprites;
  if (!sprites) return STATUS_ACTIVE;
  if (y == targetY) {
    selected = 0;
    finishing = true;
  } else {
    // The limit keeps a large step from passing the target.
    y = yDec ? std::max(y - deltaY, targetY) : std::min(y + deltaY, targetY);
  }
  return STATUS_ACTIVE;
}

void Palette::transfer() {
  if (fade.bufferTransferDisabled) return;
  pltt = faded;
  pending = 0;
}

void Palette::clearHardware(int from) { std::ranges::fill(part(pltt, from, SIZE), uint16_t(0)); }

}  // namespace gen3
