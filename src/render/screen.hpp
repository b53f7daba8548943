// `Screen`: what the full screens and boxes of generations 1 and 2 are made of. Each generation adds its colours and its way of closing.
#pragma once

#include "render/menu.hpp"
#include "render/text_box.hpp"

namespace render {

struct Screen : core::ScreenState {
  Screen(core::Game& game, std::string_view id, bool opaque = true);
  void draw() override;

 protected:
  virtual void paint() {}  // only with graphics; the page is white, the ink black

  bool pressed(std::string_view button) const { return game.input->wasPressed(button); }
  bool covered() const { return game.stack->top() != this; }  // by a screen that its cursor has opened
  // For the callback of a box over this page: keeps the page alive until then, even if it has left the stack meanwhile.
  template <class F>
  auto kept(F then) {
    return [page = Ref<Screen>(this), then = std::move(then)](auto&&... given) { return then(std::forward<decltype(given)>(given)...); };
  }
  void say(std::string_view text, std::function<void()> then = {}, TextBoxOptions options = {});
  void ask(std::string_view question, std::function<void(bool)> answer, bool careful = false);
  void showMenu(std::vector<MenuItem> items, MenuOptions place);
  // Below them a question, which stays until it is answered.
  void showMenu(std::string_view question, std::vector<MenuItem> items, MenuOptions place, TextBoxOptions options = {});

  // In tiles of 8 pixels.
  void text(std::string_view words, float tx, float ty);
  void textRight(std::string_view words, float tx, float ty);  // ends before this column
  void box(int tx, int ty, int tw, int th) {
    theme->font.drawBox(tx, ty, tw, th);
    ink();
  }
  void cursor(float tx, float ty, bool hollow = false) {
    theme->font.drawCode(hollow ? Font::HOLLOW_CURSOR : theme->cursor(), tx * 8, ty * 8);
  }
  void ink(size_t shade = 3) { theme->graphics->setColor(PaletteFX::GRAYS[shade].color()); }  // 0 is paper, 2 for less important text

  // In pixels; answer where it lies.
  host::Rect picture(std::string_view path, float x, float y, float scale = 1, bool mirrored = false);
  host::Rect standing(std::string_view path, float middle, float ground, float scale = 1, bool mirrored = false);

  core::Game& game;
  Ref<Theme> theme;
  HeldDirection direction;
};

// Calls the callback that a screen was given; does nothing if there was none.
void answer(const Value& done, const Value& with = {});

// A menu of so many rows, with a free line above and below them, and all of it on the screen.
MenuOptions roomy(MenuOptions place, size_t rows);

void playSceneMusic(core::Game& game, std::string_view role);  // the song of a scene: "title", "credits" …

// A cursor in a list of which some rows show.
struct Cursor {
  int index = 1, top = 1;
  void move(std::string_view direction, int rows, int visible, bool wrap = false);
  void clamp(int rows, int visible);
};

}  // namespace render
