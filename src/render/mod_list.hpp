// `ModList`: the mods of the running edition as its manager lists them: on and off, their order, the player's setups, their options.
// Each generation draws its own list of `rows`. Changes act on the options at once and are stored by `store`; most need a restart.
#pragma once

#include "core/game.hpp"

namespace render {

struct ManagerLinks {     // of the game's owner
  Ref<Table> installed;   // the loader's rows {id, name, version, skipped}
  Ref<Table> optionRows;  // … and [{id, rows}]
  Value status;           // `errors` [{mod, message}]
  std::function<void()> writeOptions{}, restart{};
};

class ModList {
 public:
  ModList(core::Game& game, ManagerLinks links);

  enum class Kind { Mod, SafeMode, Setup, Back };
  struct Row {
    Kind kind;
    std::string label;
  };
  std::vector<Row> rows() const;         // the mods in load order, then the rest
  std::string note(size_t row) const;    // the text about a row
  void choose(size_t row);               // switches a mod on or off; takes the next setup
  bool move(size_t row, int direction);  // a mod, up or down the load order

  struct Option {
    std::string label;
    Value row;  // the option as the mod wrote it
  };
  std::vector<Option> options(size_t row) const;            // the options of a mod
  std::string nextOption(size_t row, const Value& option);  // takes the next choice; its new label

  void store();          // if anything changed
  void restart() const;  // if a change needs it

 private:
  struct Mod {
    std::string id, name, version, problem;
    bool on = false;
  };
  void readMods();
  void chooseSetup();
  void change();
  std::vector<std::string> plan() const;  // what the next start would load
  Value valueOf(const std::string& mod, const Value& option) const;

  core::Game& game_;
  ManagerLinks links_;
  std::vector<Mod> mods_;           // in load order
  std::vector<std::string> begun_;  // the plan when the list was opened
  bool changed_ = false, restarts_ = false;
};

}  // namespace render
