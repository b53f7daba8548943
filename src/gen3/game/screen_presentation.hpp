// `ScreenPresentation`: a battle as the player sees it. What has no picture yet happens at once and is only told.
#pragma once

#include "gen3/battle/quiet_presentation.hpp"
#include "gen3/battle_view/anim_seq.hpp"

namespace gen3 {

class ScreenPresentation {
 public:
  explicit ScreenPresentation(Game& game);
  Presentation faces();

 private:
  // Whoever comes stands there, with his box.
  struct Intro final : IntroSeq {
    explicit Intro(ScreenPresentation& all) : all(all) {}
    bool begin(Gen3BattleState& st) override;
    ScreenPresentation& all;
  };
  struct Switches final : SwitchSeq {
    explicit Switches(ScreenPresentation& all) : all(all) {}
    bool beginSwitch(Adapter& adapter, int position, int slot, Options options) override;
    bool beginShiftSwitch(Adapter& adapter, int playerSlot, int enemySlot, Options options) override;
    bool beginEventSwitchIn(Adapter& adapter, int position, Options options) override;
    bool beginTrainerSlideIn(Adapter& adapter, Options options) override;
    bool beginCatchTutorialThrow(Adapter& adapter, Options options) override;
    ScreenPresentation& all;
  };
  void enter(const Gen3BattleState& st, int position);

  QuietPresentation quiet_;
  Presentation told_ = quiet_.faces();
  AnimNames names_;
  AnimVm vm_;
  AnimHost host_;
  BattleScene scene_;
  BattleScreen screen_;
  AnimLauncher launcher_;
  Intro intro_{*this};
  Switches switches_{*this};
  AnimSequencer events_;
};

}  // namespace gen3
