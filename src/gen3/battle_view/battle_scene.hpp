// `BattleScene`: draws one frame of a battle, from the landscape to the menus. It reads the records of `AnimVm`, the battle's state and
// `ShownScreen`, and changes none of them.
#pragma once

#include "gen3/battle_view/anim_painter.hpp"
#include "gen3/battle_view/backdrop.hpp"
#include "gen3/battle_view/battle_menus.hpp"
#include "gen3/battle_view/battle_scene_caught.hpp"
#include "gen3/battle_view/healthbox.hpp"

namespace gen3 {

struct ShownScreen {
  ShownMenu menu;
  using Chosen = BattlerHighlight;
  std::array<Chosen, 4> chosen;     // by position
  bool panel = true, boxes = true;  // a mod may hide either
  float dim = 0;                    // the mentor speaks over the scene: this much black lies on it …
  bool litBox = false;              // … but not on the player's box
};

class BattleScene {
 public:
  BattleScene(Ui& ui, AnimHost& host);

  // For a new battle.
  void reset() {
    menus.reset();
    boxes.reset();
    caught.end();
  }
  void draw(const Gen3BattleState* st, const ShownScreen& shown);  // null: the battle has not begun

  // The sparks of balls and the streaks of a new level: drawn over the battlers, below their boxes.
  std::function<void()> sparks, streaks;
  void ball(const BattleStage::Ball& ball);

  PictureEffects effects;
  BattleChrome chrome;
  Backdrop backdrop;  // the presentation uses it, too
  BattlerSprites battlers;
  Healthboxes boxes;
  BattleMenus menus;
  CaughtScene caught;  // while it is on, nothing else of the battle is seen

 private:
  void drawField(const Gen3BattleState* st, const ShownScreen& shown);
  void drawBattlers(const Gen3BattleState* st, const ShownScreen& shown);
  AnimPainter::Battler copiedPicture(const Gen3BattleState& st, int position, int whose) const;
  void drawFoeTrainers();
  void drawPlayerTrainers();
  void drawTrainer(bool back, int number, int frame, float x, float y, bool mirrored = false);
  void drawBoxes(const Gen3BattleState& st, const ShownScreen& shown);
  const UiSheet& ballSheet();

  Ui& ui_;
  AnimHost& host_;
  std::optional<AnimPainter> painter_;  // none: there are no graphics
  std::string path_;                    // buffer for the path of a trainer's picture, reused in each frame
  struct BallFile {
    std::string path;
    int w = 0, h = 0;
  };
  std::optional<BallFile> balls_;
};

}  // namespace gen3
