// `BattlerSprites`: draws one who fights, as his `BattlerPresent` has him: moved, turned, tinted, half gone, or a doll in his place.
#pragma once

#include "gen3/battle_view/battler_effects.hpp"
#include "gen3/battle_view/battler_pics.hpp"
#include "gen3/video/ui.hpp"

namespace gen3 {

struct ChosenBattler {   // how one shows who is to act, or is aimed at
  int box = 0, dez = 0;  // px that his box and he bounce down
  int light = 0;         // sixteenths towards white: the move would meet him
  bool hidden = false;   // the dark half of his blinking
  bool numbers = false;  // his HP stand in place of their bar
};

class BattlerSprites {
 public:
  BattlerSprites(Ui& ui, AnimVm& vm, PictureEffects& effects) : pics(ui.game, vm), ui_(ui), vm_(vm), effects_(effects) {}

  void draw(const Gen3BattleState& st, int position, const ChosenBattler& chosen);
  struct Middle {
    float x, y;
  };
  // Where his picture lies at the moment, if it shows.
  std::optional<Middle> middleOf(const Gen3BattleState& st, int position, const ChosenBattler& chosen) const;

  BattlerPics pics;

 private:
  Ref<host::Image> dollOf(int position) const;  // null: he stands there himself
  Middle place(int position, const BattlerLook& look, bool doll, const ChosenBattler& chosen) const;
  bool tint(int position, const BattlerLook& look, bool doll, const host::Surface& picture, const ChosenBattler& chosen);
  void paint(const Ref<host::Image>& picture, const BattlerPresent& present, const Middle& at);
  void maskOver(const Ref<host::Image>& picture, const BattlerPresent& present, const Middle& at);
  void square(int position, const BattlerPresent& present, const Middle& at, float alpha);

  Ui& ui_;
  AnimVm& vm_;
  PictureEffects& effects_;
};

}  // namespace gen3
