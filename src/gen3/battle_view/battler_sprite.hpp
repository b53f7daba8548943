// `BattlerSprites`: draws a battler as its `BattlerPresent` says: moved, turned, tinted, translucent, or as a substitute.
#pragma once

#include "gen3/battle_view/battler_effects.hpp"
#include "gen3/battle_view/battler_pics.hpp"
#include "gen3/video/ui.hpp"

namespace gen3 {

struct BattlerHighlight {  // marks the battler that is to act, or is aimed at
  int box = 0, dez = 0;    // px that its box and its picture bounce down
  int light = 0;           // sixteenths towards white: the highlighted move would hit it
  bool hidden = false;     // the invisible half of a blink
  bool numbers = false;    // HP as numbers, not as a bar
};

class BattlerSprites {
 public:
  BattlerSprites(Ui& ui, AnimVm& vm, PictureEffects& effects) : pics(ui.game, vm), ui_(ui), vm_(vm), effects_(effects) {}

  void draw(const Gen3BattleState& st, int position, const BattlerHighlight& chosen);
  struct Middle {
    float x, y;
  };
  // The centre of its picture at the moment; none: it is hidden.
  std::optional<Middle> middleOf(const Gen3BattleState& st, int position, const BattlerHighlight& chosen) const;

  BattlerPics pics;

 private:
  Ref<host::Image> dollOf(int position) const;  // the substitute's picture; null: the battler itself is shown
  Middle place(int position, const BattlerLook& look, bool doll, const BattlerHighlight& chosen) const;
  bool tint(int position, const BattlerLook& look, bool doll, const host::Surface& picture, const BattlerHighlight& chosen);
  void paint(const Ref<host::Image>& picture, const BattlerPresent& present, const Middle& at);
  void drawStatMask(const Ref<host::Image>& picture, const BattlerPresent& present, const Middle& at);
  void drawPlaceholder(int position, const BattlerPresent& present, const Middle& at, float alpha);

  Ui& ui_;
  AnimVm& vm_;
  PictureEffects& effects_;
};

}  // namespace gen3
