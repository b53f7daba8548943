// `CaughtScene`: shows the caught creature in front of the landscape while the player gives it a name.
#pragma once

#include "gen3/battle_view/backdrop.hpp"
#include "gen3/creatures/dez_pics.hpp"
#include "gen3/video/pal_fade.hpp"

namespace gen3 {

class CaughtScene {
 public:
  CaughtScene(Ui& ui, BattleChrome& chrome, Backdrop& backdrop) : ui_(ui), chrome_(chrome), backdrop_(backdrop), fx_(ui.graphics) {}

  void begin(const PicRequest& who);
  bool update();  // a step; true: it has faded in, or is not on
  void end() { shown_.reset(); }
  bool isOn() const { return shown_.has_value(); }
  void draw(bool panel);

 private:
  Ui& ui_;
  BattleChrome& chrome_;
  Backdrop& backdrop_;
  Fx fx_;
  struct Shown {
    PicRequest who;
    int x, y;  // the picture's centre
  };
  std::optional<Shown> shown_;
  PalFade fade_;
};

}  // namespace gen3
