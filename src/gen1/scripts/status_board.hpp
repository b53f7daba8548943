// `StatusBoard`: the headings on the schoolhouse's blackboard, in two columns. It stays until the caller removes it.
#pragma once

#include "gen1/session/game.hpp"
#include "render/theme.hpp"

namespace gen1 {

struct StatusBoard : core::ScreenState {
  RECORD(StatusBoard)
  explicit StatusBoard(Game& game);

  int col = 1, row = 1;
  std::function<void(int heading)> onPick;  // 1 to 5; 0: the player has read enough
  int selection() const { return (col - 1) * 3 + row; }

  void update(double) override;
  void draw() override;

 private:
  Game& game_;
  Ref<render::Theme> theme_;
};

}  // namespace gen1
