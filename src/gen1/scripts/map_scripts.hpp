// `MapScripts`: the scripts of each map: its talks, and what happens on entering, on a step, on a press. A module contributes to some maps;
// where two define the same thing the later one counts. Mods come before both.
#pragma once

#include "core/map_grid.hpp"
#include "gen1/scripts/actor.hpp"
#include "gen1/scripts/script.hpp"
#include "mods/map_layers.hpp"

namespace gen1 {

struct Overworld;

struct Arrival {              // where the player comes from
  std::string_view map = {};  // empty: a game begins or is continued
  int warp = 0;               // the warp that was taken there; 0: none
};

struct TalkRow {
  template <size_t N>
  constexpr TalkRow(std::string_view text, const ScriptRow (&rows)[N], bool keepFacing = false)
      : text(text), rows(rows), keepFacing(keepFacing) {}
  constexpr TalkRow(std::string_view text, std::convertible_to<void (*)(Scene&)> auto scene, bool keepFacing = false)
      : text(text), scene(scene), keepFacing(keepFacing) {}

  std::string_view text;  // the text id of the object or sign
  std::span<const ScriptRow> rows{};
  void (*scene)(Scene& scene) = nullptr;
  bool keepFacing;  // the object does not turn to the player by itself
};

struct MapEntry {  // a value that other code reads by its name
  std::string_view key;
  RowArgument value;
};

struct MapModule {
  std::string_view map;
  std::span<const TalkRow> talk{};
  // Runs while the screen is black, so scripts go through `queueScript`.
  void (*onEnter)(Overworld& ow, const Arrival& from) = nullptr;
  void (*onRestore)(Overworld& ow) = nullptr;  // for a checkpoint, instead of `onEnter`: nothing that is saved may change
  // True: the step or press is dealt with. A script may be started only while the runner is idle.
  bool (*onStep)(Overworld& ow, int x, int y) = nullptr;
  bool (*onInteract)(Overworld& ow, int x, int y) = nullptr;  // x, y: the cell that the player faces
  void (*onBoulderMoved)(Overworld& ow, const Ref<Actor>& boulder) = nullptr;
  void (*onVictory)(Overworld& ow) = nullptr;
  bool (*noBattles)(Overworld& ow, int x, int y) = nullptr;
  std::span<const MapEntry> entries{};
};

struct Talk {
  Script script;
  std::string source;  // the mod that defined it; empty: the game itself
  bool keepFacing = false;
  explicit operator bool() const { return bool(script); }
};

class MapScripts {
 public:
  explicit MapScripts(Game& game);  // the modules of the active edition
  void attachBase(const MapModule& module) { base_[module.map].push_back(&module); }

  // None: the object shows its own text.
  Talk talk(std::string_view map, std::string_view text) const;
  Value get(std::string_view map, std::string_view key) const;  // `city`, `leader`, `badge`, `sleeperWake` …

  // Each runs the story's hook and those of all mods.
  void onEnter(Overworld& ow, const Arrival& from) const;
  void onRestore(Overworld& ow) const;
  bool onStep(Overworld& ow, int x, int y) const;
  bool onInteract(Overworld& ow, int x, int y) const;
  void onBoulderMoved(Overworld& ow, const Ref<Actor>& boulder) const;
  void onVictory(Overworld& ow) const;
  bool noBattles(Overworld& ow, int x, int y) const;

 private:
  template <class T>
  T latest(std::string_view map, T MapModule::*hook) const;
  bool modsAnswer(Overworld& ow, std::string_view hook, int x, int y) const;  // asks the mods, the last loaded first

  Game& game_;
  const mods::MapLayers mods_;
  std::map<std::string_view, std::vector<const MapModule*>> base_;
};

}  // namespace gen1
