// `ListMenu`: a list of which four rows show. What a choice closes is up to the caller; B closes the list, then calls back.
#pragma once

#include "render/menu.hpp"

namespace render {

struct ListRow {
  std::string label;
  Value value{};
  std::optional<int> count{};
  bool cancel = false;
};

struct ListMenu;
struct ListOptions {
  std::string kind{};    // what is listed, for mods and tests that look at the screen
  bool itemBox = false;  // the smaller box of the bag, which leaves the text box free
  std::function<void(const ListRow& row, ListMenu& list)> onChoose{};
  std::function<void()> onCancel{};
  std::function<void(ListMenu& list)> script{};  // called in each step, instead of the player's buttons
};

struct ListMenu : core::ScreenState {
  RECORD(ListMenu)
  ListMenu(core::Game& game, std::string title, std::vector<ListRow> rows, ListOptions options);

  std::string kind;
  int index = 1, top = 1;  // the cursor's row, and the first that shows
  int hollowIndex = 0;     // a row with a hollow cursor; 0: none
  int steps = 0;           // a counter for scripts
  std::vector<ListRow> rows;

  void close();
  void moveTo(int row);
  void update(double) override;
  void draw() override;

 private:
  core::Game& game_;
  Ref<Theme> theme_;
  std::string title_;
  ListOptions options_;
  HeldDirection direction_;
};

}  // namespace render
