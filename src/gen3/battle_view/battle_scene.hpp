// `BattleScene`: one frame of a battle, from the country behind it to the menus below. What moves stands in the records of `AnimVm`, who
// fights in the battle's state, what the player is asked in `ShownScreen`; it changes none of them.
#pragma once

#include "gen3/battle_view/anim_host.hpp"
#include "gen3/battle_view/battle_menus.hpp"

namespace gen3 {

struct ShownScreen {
  ShownMenu menu;
  struct Chosen {          // of who is to act, or is aimed at
    int box = 0, dez = 0;  // px that they bounce down
    int light = 0;         // sixteenths towards white: the move would meet him
    bool hidden = false;   // the dark half of his blinking
  };
  std::array<Chosen, 4> chosen;     // by position
  bool panel = true, boxes = true;  // a mod may hide either
  float dim = 0;                    // a voice speaks over the scene: this much black lies on it …
  bool litBox = false;              // … but not on the player's box
};

class BattleScene {
 public:
  BattleScene(Ui& ui, AnimHost& host);

  void reset() { menus.reset(); }                                  // a new battle
  void draw(const Gen3BattleState* st, const ShownScreen& shown);  // null: nobody fights yet

  BattleChrome chrome;
  BattleMenus menus;

 private:
  Ui& ui_;
  AnimHost& host_;
};

}  // namespace gen3
