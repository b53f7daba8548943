// `CoinWindow`: the money and coins of the moment, under the text box of a conversation.
#pragma once

#include "gen1/session/game.hpp"
#include "render/theme.hpp"

namespace gen1 {

struct CoinWindow : core::ScreenState {
  RECORD(CoinWindow)
  explicit CoinWindow(Game& game) : game_(game), theme_(&render::Theme::of(game)) { screenId = "CoinWindow"; }
  void draw() override;

 private:
  Game& game_;
  Ref<render::Theme> theme_;
};

}  // namespace gen1
