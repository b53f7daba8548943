// `ScreenPresentation`: shows a battle on the screen. Events without an animation happen at once, with their message only.
#pragma once

#include "gen3/battle/quiet_presentation.hpp"
#include "gen3/battle_view/anim_seq.hpp"
#include "gen3/battle_view/catch_show.hpp"
#include "gen3/battle_view/evolution_show.hpp"
#include "gen3/battle_view/exp_show.hpp"
#include "gen3/battle_view/intro.hpp"
#include "gen3/battle_view/switches.hpp"

namespace gen3 {

class ScreenPresentation {
 public:
  explicit ScreenPresentation(Game& game);
  Presentation faces();
  BattleScreen& screen() { return screen_; }

 private:
  QuietPresentation quiet_;
  Presentation quietPresentation_ = quiet_.faces();
  AnimNames names_;
  AnimVm vm_;
  AnimHost host_;
  BattleScene scene_;
  BattleScreen screen_;
  AnimLauncher launcher_;
  SendOut out_;
  IntroShow intro_;
  SwitchShow switches_;
  AnimSequencer events_;
  CatchShow catching_;
  LevelUpStreaks streaks_;
  ExpShow exp_;
  EvolutionShow evolution_;
};

}  // namespace gen3
