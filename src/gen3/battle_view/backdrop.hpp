// `Backdrop`: the landscape behind a battle, with what the opening and animations do to it.
#pragma once

#include "gen3/battle/presentation.hpp"
#include "gen3/battle_view/anim_host.hpp"
#include "gen3/battle_view/battle_chrome.hpp"
#include "gen3/battle_view/battler_effects.hpp"

namespace gen3 {

class Backdrop final : public BattleBg {
 public:
  Backdrop(Ui& ui, BattleChrome& chrome, AnimHost& host, PictureEffects& effects)
      : ui_(ui), chrome_(chrome), host_(host), effects_(effects) {}

  std::string_view pictureName();  // the name of its picture, such as "long_grass"
  void draw() override;

 private:
  bool tint();

  Ui& ui_;
  BattleChrome& chrome_;
  AnimHost& host_;
  PictureEffects& effects_;
};

}  // namespace gen3
