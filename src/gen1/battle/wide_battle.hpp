// `WideBattle`: the wide layout of a battle, 304 × 144 px: the two halves of the classic field moved apart, a status box beside each
// picture, the text area across the whole width. Every picture keeps its pixels.
#pragma once

#include "gen1/battle/battle_view.hpp"

namespace gen1 {

class WideBattle {
 public:
  static constexpr int WIDTH = 304, HEIGHT = 144;

  explicit WideBattle(BattleView& view);
  void draw();

  // How far to move an animation, whose sprites are placed for the classic screen. All sprites of a frame move together, so that none shows
  // twice.
  static std::pair<int, int> animationOffset(std::span<const AnimSprite> sprites);

 private:
  bool coveredByOpaqueState() const;
  void inRegion(const host::Rect& rect, float dx, float dy, FunctionRef<void()> draw);
  void drawField();
  void drawIntroBalls();
  void drawBoxesAndText();
  void drawStatus(const Gen1Battler& who, int tx, int ty, int tw, int th);
  void drawTextArea();
  void drawCommands();
  void drawMoves();
  void drawFlash();
  std::string fitName(std::string_view words, int pixels);
  void anchorHUD(const host::Rect& rect, std::string_view edge);

  BattleView& v_;
  BattleState& b_;
  render::Font& font_;
  const bool extended_;  // boxes and text area lie at the window's edges, but on the field while something opens over them
  float sx_ = 0, sy_ = 0;
};

}  // namespace gen1
