#include "gen3/game/screen_presentation.hpp"

#include "gen3/battle_anims/routines.hpp"
#include "gen3/video/ui.hpp"

namespace gen3 {

static AnimNames allRoutines() {
  AnimNames names;
  addAnimations(names);
  return names;
}

ScreenPresentation::ScreenPresentation(Game& game)
    : quiet_(game),
      names_(allRoutines()),
      vm_(names_, game.cosmetic()),
      host_(vm_, game.tasks, *game.kivvet),
      scene_(*game.ui, host_),
      screen_(game, host_, scene_),
      launcher_(game, host_, scene_.battlers.pics),
      events_(game, screen_, host_, launcher_, switches_) {
  vm_.audio = game.audio;
  host_.balls.cache = &game.cache;
  scene_.sparks = [this, &game] { host_.balls.draw(*game.ui); };
}

Presentation ScreenPresentation::faces() {
  return {screen_, host_, events_, intro_, switches_, told_.catching, told_.exp, told_.evolution, scene_.backdrop};
}

void ScreenPresentation::enter(const Gen3BattleState& st, int position) {
  if (!st.at(position)) return;
  host_.welcome(st, position);
  BattlerPresent& who = vm_.present[size_t(position)];
  who.visible = true, who.alpha = 1;
  who.ox = who.oy = 0;
  vm_.stage.healthbox[size_t(position)] = {.visible = true};
}

bool ScreenPresentation::Intro::begin(Gen3BattleState& st) {
  all.vm_.stage.slide = 1, all.vm_.stage.slideDone = true;
  for (int position = 0; position < 4; ++position) all.enter(st, position);
  return false;
}

bool ScreenPresentation::Switches::beginSwitch(Adapter& adapter, int position, int slot, Options options) {
  const Done done = std::exchange(options.done, {});
  all.told_.switches.beginSwitch(adapter, position, slot, std::move(options));
  all.enter(adapter.st, position);
  if (done) done();
  return false;
}

bool ScreenPresentation::Switches::beginShiftSwitch(Adapter& adapter, int playerSlot, int enemySlot, Options options) {
  const Done done = std::exchange(options.done, {});
  all.told_.switches.beginShiftSwitch(adapter, playerSlot, enemySlot, std::move(options));
  for (int position : {0, 1}) all.enter(adapter.st, position);
  if (done) done();
  return false;
}

bool ScreenPresentation::Switches::beginEventSwitchIn(Adapter& adapter, int position, Options options) {
  all.enter(adapter.st, position);
  return all.told_.switches.beginEventSwitchIn(adapter, position, std::move(options));
}

bool ScreenPresentation::Switches::beginTrainerSlideIn(Adapter& adapter, Options options) {
  return all.told_.switches.beginTrainerSlideIn(adapter, std::move(options));
}

bool ScreenPresentation::Switches::beginCatchTutorialThrow(Adapter& adapter, Options options) {
  return all.told_.switches.beginCatchTutorialThrow(adapter, std::move(options));
}

}  // namespace gen3
