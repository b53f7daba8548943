// `Menu`: a box of lines to choose from. A choice and B both take it off the stack before they call back, unless told otherwise.
#pragma once

#include "render/theme.hpp"

namespace render {

// `HeldDirection`: key repeat for the directions: one step for each press, and more while it is held.
class HeldDirection {
 public:
  std::string_view step(const core::Input& input);  // empty: none

 private:
  std::string_view held_;
  int steps_ = 0;
};

struct MenuItem {
  std::string label;
  std::function<void()> onSelect{};
  bool keepOpen = false;
};

struct MenuOptions {
  int tx = 0, ty = 0, tw = 0, th = 0;  // in tiles; 0: as large as the items need
  int rowStep = 2, itemY = 1;          // rows between two items, and from the box's top to the first
  bool noWrap = false;
  std::function<void()> onCancel{};
  bool keepOnCancel = false;
  int* remembered = nullptr;  // where the screen below keeps the cursor's row: read at the start, written when it is left
};

struct Menu : core::ScreenState {
  RECORD(Menu)
  Menu(core::Game& game, std::vector<MenuItem> items, MenuOptions options = {});

  int index = 1;
  std::vector<MenuItem> items;
  std::function<void()> drawMore{};  // draws on top of the menu: prices

  void update(double) override;
  void draw() override;

 private:
  void finish(bool stays, const std::function<void()>& callback);

  core::Game& game_;
  Ref<Theme> theme_;
  MenuOptions options_;
  HeldDirection direction_;
};

}  // namespace render
