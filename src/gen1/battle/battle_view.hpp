// `BattleView`: what of a battle can be seen: two pictures, two status boxes, and the text area with its menus. Made only where there
// are graphics; the rules never ask it anything.
#pragma once

#include "gen1/battle/battle_state.hpp"

namespace gen1 {

class BattleView {
 public:
  explicit BattleView(BattleState& battle);
  void draw();

 private:
  void drawPictures();
  void drawEnemyPicture();
  void drawPlayerPicture();
  void drawBoxes();
  void drawEnemyBox();
  void drawPlayerBox();
  void drawBalls(Table& party, float x, float y, float step);
  void drawTextArea();
  void drawCommands();
  void drawMoves();
  void drawMimicMoves();
  void picture(const std::string& path, float x, float y, float scale, int sunk = 0);
  void text(std::string_view words, float x, float y);
  void ink();

  BattleState& b_;
  Ref<render::Theme> theme_;
  host::Graphics& g_;
};

// The new numbers of a creature that gained a level.
struct StatBox : core::ScreenState {
  StatBox(Game& game, Ref<Stats> stats);
  void update(double) override;
  void draw() override;

 private:
  Game& game_;
  Ref<render::Theme> theme_;
  Ref<Stats> stats_;
};

}  // namespace gen1
