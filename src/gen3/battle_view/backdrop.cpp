/*
 * Draws the landscape behind a battle from the state of the animation machine: slide, shake,
 * dimming and at most one tint go into a single terrain() call, and the colour and the effect are
 * put back afterwards.
 */
#include "gen3/battle_view/backdrop.hpp"

#include "gen3/battle/terrain.hpp"

namespace gen3 {

std::string_view Backdrop::pictureName() {
  return Terrain::nearestBackdrop(ui_.game.profile(), terrain, [this](std::string_view name) { return chrome_.hasTerrain(name); });
}

// Only the first tint that applies.
bool Backdrop::tint() {
  const AnimVm& vm = host_.vm;
  return effects_.blend({vm.stage.bgFlash, 0x7FFF}) || (vm.bgPalAffine && effects_.affine(*vm.bgPalAffine)) ||
         effects_.affine(vm.tints.faded[AnimTints::BACKDROP]) || (vm.bgBlend && effects_.blend(*vm.bgBlend));
}

void Backdrop::draw() {
  if (!ui_.graphics) return;
  const AnimVm& vm = host_.vm;
  const BattleStage& stage = vm.stage;
  BattleChrome::Slide slide{.foeX = stage.enemyBgOx, .playerX = stage.playerBgOx};
  // At a stage.slide of 0 there are 924 px to go, at 0.5 462 and at 1 none. Once both grounds are
  // in place `remaining` stays 0.
  if (slide.foeX != 0 || slide.playerX != 0)
    slide.remaining = BattleChrome::SCROLL_LENGTH - int(std::lround(stage.slide * float(BattleChrome::SCROLL_LENGTH)));
  if (vm.active) {
    slide.scrollX = vm.bg3X;
    slide.scrollY = vm.bg3Y;
  }
  const float light = stage.bgDim > 0 ? std::max(0.f, 1 - .65f * stage.bgDim) : 1;
  ui_.graphics->setColor({light, light, light, 1});
  const bool tinted = tint();
  chrome_.terrain(pictureName(), slide);
  if (tinted) effects_.clear();
  ui_.graphics->setColor({});
}

}  // namespace gen3
