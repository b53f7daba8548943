/*
 * Keeps a coefficient and a colour for each of 32 rows, moved by the palette's own `FadeControl`,
 * and hands them out as shader parameters.
 */
#include "gen3/video/pal_fade.hpp"

namespace gen3 {

void PalFade::blend(uint32_t rows, int coefficient, uint16_t color) {
  for (size_t row = 0; row < slots.size(); ++row)
    if (rows >> row & 1) slots[row] = {coefficient, color};
}

// The starting coefficient applies at once to all chosen rows; later steps come from `updateFade`.
bool PalFade::beginFade(uint32_t rows, int delay, int fromY, int toY, uint16_t color) {
  if (control_.active) return false;
  control_.begin(rows, delay, fromY, toY, color);
  blend(rows, fromY, color);
  return true;
}

void PalFade::updateFade() {
  control_.step([this](uint32_t rows, int coefficient, uint16_t color) { blend(rows, coefficient, color); });
}

FxParams PalFade::fx(int slot) const {
  const Slot& row = slots[size_t(std::clamp(slot, 0, int(slots.size()) - 1))];
  return {.y = float(std::clamp(row.y, 0, 16)), .color = {float(row.color & 31), float(row.color >> 5 & 31), float(row.color >> 10 & 31)}};
}

}  // namespace gen3
