// The menu that START opens on the map, saving, and the player's card.
#pragma once

#include "gen1/screens/screen.hpp"

namespace gen1 {

struct StartMenu : render::Menu {
  explicit StartMenu(Game& game);
  void update(double dt) override;
  void draw() override;

 private:
  StartMenu(Game& game, const std::vector<render::MenuItem>& rows);
  Game& game_;
};

struct SaveMenu : Screen {
  SaveMenu(Game& game, Value done);  // done(true) only after the save was read back
  void enter(Args) override;

 private:
  void paint() override;
};

struct TrainerCard : Screen {
  TrainerCard(Game& game, Value done);
  void update(double) override;

 private:
  void paint() override;
};

std::string playTime(const Table& save);  // "1:02"

}  // namespace gen1
