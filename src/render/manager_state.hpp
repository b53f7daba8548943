// `ManagerState`: the mods of the running edition, as a page of generations 1 and 2. Changes are stored on leaving, and act after a
// restart. It takes itself off the stack.
#pragma once

#include "render/list_menu.hpp"
#include "render/mod_list.hpp"
#include "render/text_box.hpp"

namespace render {

struct ManagerState : core::ScreenState {
  RECORD(ManagerState)
  ManagerState(core::Game& game, ManagerLinks links);

  void close();  // as B does; also for the key that opened it
  void exit() override { mods_.store(); }
  void update(double dt) override;
  void draw() override;

 private:
  size_t row() const { return size_t(list_->index) - 1; }
  void list();  // the rows anew, from what is in force now
  void choose();
  void move(int direction);
  void openOptions();

  core::Game& game_;
  Ref<Theme> theme_;
  ModList mods_;
  Ref<ListMenu> list_;
  std::vector<TextPage> note_;  // about the chosen row
  size_t page_ = 0;             // the page of the note that shows; SELECT turns pages
  int noted_ = 0;               // the row that the note belongs to
};

}  // namespace render
