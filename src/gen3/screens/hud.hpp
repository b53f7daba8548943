// `GameHud`: what lies over the field, and who gets the buttons first: the choice, the message box, the screen on top, the field.
#pragma once

#include "gen3/screens/field_windows.hpp"
#include "gen3/screens/screen.hpp"
#include "gen3/session/field_port.hpp"

namespace gen3 {

class GameHud final : public Hud {
 public:
  explicit GameHud(Game& game) : mapName(game), game_(game), windows_(game) { game.hud = this; }
  ~GameHud() override { game_.hud = nullptr; }

  void step();    // all of it, once a logic step
  void drawUi();  // on a picture of 240×160

  void update() override;  // START; while a screen is open, the field stands still
  bool busy() override;
  bool isMenuOpen() override;
  bool startButtonAllowed() override;
  bool closeMenus() override;
  void openMessage(std::string_view text) override { game_.messageBox->show(text); }
  void clearWaitButton() override {}  // no window here waits only for a button
  void reset() override;
  void show(std::string_view window, int x, int y, const Value& what) override { windows_.show(window, x, y, what); }
  void hide(std::string_view window) override { windows_.hide(window); }
  void showMapName(std::string_view map) override { mapName.show(map); }
  bool besideShop() override;

  MapName mapName;

 private:
  Game& game_;
  FieldWindows windows_;
  bool locked_ = false;
  int lastScreenStep_ = -1;  // the last step in which a screen was open
};

void registerScreens(Game& game);

}  // namespace gen3
