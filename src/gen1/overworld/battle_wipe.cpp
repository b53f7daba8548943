/*
 * Counts clock steps in update, which draw turns into a fade of the renderer, then leaves the
 * stack and calls then_.
 */
#include "gen1/overworld/battle_wipe.hpp"

#include "render/renderer.hpp"

namespace gen1 {

void BattleWipe::update(double) {
  if (++step_ < FLASH * FLASHES + DARKENING) return;
  // Leaving may drop the last other reference, and then_ is still needed afterwards.
  Ref<ScreenState> kept(this);
  core::leave(*game_.stack, this);
  then_();
}

void BattleWipe::draw() {
  if (!game_.renderer) return;
  auto shade = [&](float light, float part) { game_.renderer->fade = host::Color{light, light, light, std::ceil(part * 4) / 4}; };
  const int dark = step_ - FLASH * FLASHES;
  if (dark >= 0) return shade(0, float(dark) / DARKENING);
  // Rises from 0 to 1 at step 8 of 16, then falls again.
  const float part = 1 - std::abs(float(step_ % FLASH) / (FLASH / 2.f) - 1);
  shade(float(step_ / FLASH % 2), part);
}

}  // namespace gen1
