// `BattleScene`: one frame of a battle, from the country behind it to the menus below. What moves stands in the records of `AnimVm`, who
// fights in the battle's state, what the player is asked in `ShownScreen`; it changes none of them.
#pragma once

#include "gen3/battle_view/anim_painter.hpp"
#include "gen3/battle_view/backdrop.hpp"
#include "gen3/battle_view/battle_menus.hpp"
#include "gen3/battle_view/battle_scene_caught.hpp"
#include "gen3/battle_view/healthbox.hpp"

namespace gen3 {

struct ShownScreen {
  ShownMenu menu;
  using Chosen = ChosenBattler;
  std::array<Chosen, 4> chosen;     // by position
  bool panel = true, boxes = true;  // a mod may hide either
  float dim = 0;                    // a voice speaks over the scene: this much black lies on it …
  bool litBox = false;              // … but not on the player's box
};

class BattleScene {
 public:
  BattleScene(Ui& ui, AnimHost& host);

  void reset() { menus.reset(), boxes.reset(), caught.end(); }     // a new battle
  void draw(const Gen3BattleState* st, const ShownScreen& shown);  // null: nobody fights yet

  // What comes out of a ball, and what a new level sets free: drawn over all who fight, below their boxes.
  std::function<void()> sparks, streaks;
  void ball(const BattleStage::Ball& ball);  // any that flies, lies or opens

  PictureEffects effects;
  BattleChrome chrome;
  Backdrop backdrop;  // is the presentation's, too
  BattlerSprites battlers;
  Healthboxes boxes;
  BattleMenus menus;
  CaughtScene caught;  // while it is on, nothing else of the battle is seen

 private:
  void field(const Gen3BattleState* st, const ShownScreen& shown);
  void fighters(const Gen3BattleState* st, const ShownScreen& shown);
  AnimPainter::Battler copied(const Gen3BattleState& st, int position, int whose) const;
  void foeTrainers();
  void playerTrainers();
  void trainer(bool back, int number, int frame, float x, float y, bool mirrored = false);
  void boxesOf(const Gen3BattleState& st, const ShownScreen& shown);
  const UiSheet& ballSheet();

  Ui& ui_;
  AnimHost& host_;
  std::optional<AnimPainter> painter_;  // none: there are no graphics
  std::string path_;                    // of a trainer's picture: kept, a frame asks for it again
  struct BallFile {
    std::string path;
    int w = 0, h = 0;
  };
  std::optional<BallFile> balls_;
};

}  // namespace gen3
