// `Game`: a running generation-1 edition, as every module of this generation sees it: the services of `core::Game` and what its screens,
// scripts and battles share. `Owner` in `gen1/game` derives from it and implements the operations.
#pragma once

#include "core/game.hpp"
#include "core/screens.hpp"

namespace creatures {
struct Creature;
}

namespace gen1 {

struct BattleItemActions;
struct FieldItemActions;

struct StartOptions {
  bool intro = true;  // false: no introduction speech, since a mod has set name and party already
};

struct Game : core::Game {
  RECORD(Game)
  static const Operation OPERATIONS[3];
  explicit Game(const core::Services& services);

  Ref<core::ScreenState> overworld;  // an `Overworld`, which `gen1/scripts` declares

  std::optional<int> startMenuIndex, partyMenuSavedIndex, bagSavedMenuItem, bagListScrollOffset;  // remembered cursors
  bool blackoutFaded = false;           // the screen is black already after a lost battle
  std::function<void()> unionPresence;  // each step, while the player stands in a union room
  Ref<Object> mods;                     // the loader
  Value modStatus, saveReport;
  Value inputSeat;  // the object on which `step` is called: `input`, unless a tool replaced it; mods know it as `input`

  // Set by the map's controller and by a running battle; see `gen1/items`.
  std::shared_ptr<const FieldItemActions> fieldItems;
  std::shared_ptr<const BattleItemActions> battleItems;
  std::function<std::string(std::string_view move, const Ref<creatures::Creature>& user)> useFieldMove;  // a refusal; empty: it has begun

  std::function<void(const std::string& species)> printPage;  // prints a page of the KIVDEX, in the edition that can

  static constexpr Alias ALIASES[] = {{"input", "inputSeat"}};

  virtual void startNewGame(const StartOptions&) {}
  virtual void returnToTitle() {}
  virtual bool canContinue() { return false; }  // there is a save to continue
  virtual Result<> writeSave() { return fail("saving is not available"); }
  virtual void applyOptions() {}  // applies everything in `options`
};

}  // namespace gen1
