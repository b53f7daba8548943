// `BikeShopWindow`: the bicycle and its price, shown over the clerk's words. It asks once and stays until the caller removes it.
#pragma once

#include "gen1/session/game.hpp"
#include "render/text_box.hpp"

namespace gen1 {

struct BikeShopWindow : core::ScreenState {
  RECORD(BikeShopWindow)
  BikeShopWindow(Game& game, std::string_view pitch);

  std::function<void(bool wanted)> onChoose;
  int index = 1;                    // the bicycle's row
  std::vector<std::string> footer;  // the last page of the pitch

  void update(double) override;
  void draw() override;

 private:
  Game& game_;
  Ref<render::Theme> theme_;
};

}  // namespace gen1
