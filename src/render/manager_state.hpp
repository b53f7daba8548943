// `ManagerState`: the mods of the running edition: on and off, their order, their options, what went wrong. Changes are
// stored on leaving, and act after a restart. It takes itself off the stack.
#pragma once

#include "render/list_menu.hpp"
#include "render/text_box.hpp"

namespace render {

struct ManagerLinks {     // of the game's owner
  Ref<Table> installed;   // the loader's rows {id, name, version, skipped}
  Ref<Table> optionRows;  // … and [{id, rows}]
  Value status;           // `errors` [{mod, message}]
  std::function<void()> writeOptions{}, restart{};
};

struct ManagerState : core::ScreenState {
  RECORD(ManagerState)
  ManagerState(core::Game& game, ManagerLinks links);

  void close();  // B does the same; also for the key that opened it
  void exit() override;
  void update(double dt) override;
  void draw() override;

 private:
  struct Mod {
    std::string id, name, version, problem;
    bool on = false;
  };
  void readMods();
  void list();  // the rows anew, from what is in force now
  Mod* chosen();
  void choose(const ListRow& row);
  void chooseSetup();
  void move(int direction);
  void openOptions(const std::string& mod);
  std::string note();
  void change();

  core::Game& game_;
  Ref<Theme> theme_;
  ManagerLinks links_;
  std::vector<Mod> mods_;  // in load order
  Ref<ListMenu> list_;
  std::vector<TextPage> note_;  // about the chosen row
  int noted_ = 0;               // that row
  bool changed_ = false, restarts_ = false;
};

}  // namespace render
