// `MapScripts`: what belongs to a single map: who says what, and what happens on entering, on a step, on a press. Each module
// brings its share of some maps; of two that bring the same thing the later one counts. Mods' shares lie on top.
#pragma once

#include "core/map_grid.hpp"
#include "gen1/scripts/actor.hpp"
#include "gen1/scripts/script.hpp"
#include "mods/map_layers.hpp"

namespace gen1 {

struct Overworld;

struct Arrival {              // where the player comes from
  std::string_view map = {};  // empty: a game begins or goes on
  int warp = 0;               // the one that was taken there; 0: none
};

struct TalkRow {
  template <size_t N>
  constexpr TalkRow(std::string_view text, const ScriptRow (&rows)[N], bool keepFacing = false)
      : text(text), rows(rows), keepFacing(keepFacing) {}
  constexpr TalkRow(std::string_view text, std::convertible_to<void (*)(Scene&)> auto scene, bool keepFacing = false)
      : text(text), scene(scene), keepFacing(keepFacing) {}

  std::string_view text;  // of the object or sign
  std::span<const ScriptRow> rows{};
  void (*scene)(Scene& scene) = nullptr;
  bool keepFacing;  // does not turn to the player by itself
};

struct MapEntry {  // read by others under its name
  std::string_view key;
  RowArgument value;
};

struct MapModule {
  std::string_view map;
  std::span<const TalkRow> talk{};
  // While the screen is black: scripts go through `queueScript`.
  void (*onEnter)(Overworld& ow, const Arrival& from) = nullptr;
  void (*onRestore)(Overworld& ow) = nullptr;  // out of a checkpoint, instead of `onEnter`: nothing that is saved may change
  // True: this step or press is dealt with. They start a script only with an idle runner.
  bool (*onStep)(Overworld& ow, int x, int y) = nullptr;
  bool (*onInteract)(Overworld& ow, int x, int y) = nullptr;  // the cell that the player faces
  void (*onBoulderMoved)(Overworld& ow, const Ref<Actor>& boulder) = nullptr;
  void (*onVictory)(Overworld& ow) = nullptr;
  bool (*noBattles)(Overworld& ow, int x, int y) = nullptr;
  std::span<const MapEntry> entries{};
};

struct Talk {
  Script script;
  std::string source;  // the mod that brought it; empty: the game itself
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

  // The story's hook and those of all mods.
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
  bool modsAnswer(Overworld& ow, std::string_view hook, int x, int y) const;  // the last loaded first

  Game& game_;
  const mods::MapLayers mods_;
  std::map<std::string_view, std::vector<const MapModule*>> base_;
};

}  // namespace gen1
