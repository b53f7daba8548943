// A running generation-1 edition as every room of this generation sees it: the services of `core::Game` and what its
// screens, scripts and battles share. The owner in `gen1/game` derives from it and fills in the operations.
#pragma once

#include "core/game.hpp"
#include "core/screens.hpp"

namespace gen1 {

struct StartOptions {
  bool intro = true;  // false: no introduction speech, a mod has set name and party already
};

struct Game : core::Game {
  RECORD(Game)
  using core::Game::Game;

  core::Screens screens;
  Ref<core::ScreenState> overworld;  // the controller; `gen1/scripts` declares its full face

  std::string stringBuffer;  // what "{RAM:wStringBuffer}" shows
  std::optional<int> startMenuIndex, partyMenuSavedIndex, bagSavedMenuItem, bagListScrollOffset;  // remembered cursors
  bool blackoutFaded = false;  // the screen is black already after a lost battle
  Value linkSession;           // present while a link runs: speed 1
  Value modStatus, saveReport;
  int logicStep = 0;           // since the owner was made; animations tied to logic count on it

  virtual void startNewGame(const StartOptions&) {}
  virtual void returnToTitle() {}
  virtual Result<> writeSave() { return fail("saving is not available"); }
  virtual void applyOptions() {}  // the whole fan-out of `options`
  virtual void writeOptions() {}
  virtual void restartWithMods() {}
};

}  // namespace gen1
