// A running generation-1 edition as every room of this generation sees it: the services of `core::Game` and what its
// screens, scripts and battles share. The owner in `gen1/game` derives from it and fills in the operations.
#pragma once

#include "core/game.hpp"
#include "core/screens.hpp"

namespace creatures {
struct Creature;
}

namespace gen1 {

struct BattleItems;
struct FieldItems;

struct StartOptions {
  bool intro = true;  // false: no introduction speech, a mod has set name and party already
};

struct Game : core::Game {
  RECORD(Game)
  static const Operation OPERATIONS[3];
  explicit Game(const core::Services& services);

  Ref<core::ScreenState> overworld;  // the controller; `gen1/scripts` declares its full face

  std::optional<int> startMenuIndex, partyMenuSavedIndex, bagSavedMenuItem, bagListScrollOffset;  // remembered cursors
  bool blackoutFaded = false;           // the screen is black already after a lost battle
  std::function<void()> unionPresence;  // each step, while the player stands in a union room
  Ref<Object> mods;                     // the loader
  Value modStatus, saveReport;
  Value inputSeat;  // what `step` is called on: `input`, unless a tool put a record of its own there; mods know it as `input`

  // Lent by the controller of the map and by a running battle; see `gen1/items`.
  std::shared_ptr<const FieldItems> fieldItems;
  std::shared_ptr<const BattleItems> battleItems;
  std::function<std::string(std::string_view move, const Ref<creatures::Creature>& user)> useFieldMove;  // a refusal, or empty

  std::function<void(const std::string& species)> printPage;  // of the creature book, in the edition that prints

  static constexpr Alias ALIASES[] = {{"input", "inputSeat"}};

  virtual void startNewGame(const StartOptions&) {}
  virtual void returnToTitle() {}
  virtual bool canContinue() { return false; }  // there is a save to go on with
  virtual Result<> writeSave() { return fail("saving is not available"); }
  virtual void applyOptions() {}  // the whole fan-out of `options`
};

}  // namespace gen1
