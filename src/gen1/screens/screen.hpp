// What every full screen and box of generation 1 is made of. A screen takes itself off the stack, then answers: exactly
// once, whatever closed it.
#pragma once

#include "gen1/creatures/kivvet.hpp"
#include "gen1/session/screen_look.hpp"
#include "render/menu.hpp"
#include "render/text_box.hpp"
#include "render/theme.hpp"

namespace gen1 {

// The game behind a screen: every owner of this generation is a gen1::Game.
inline Game& gameOf(core::Game& game) { return static_cast<Game&>(game); }

struct Screen : core::ScreenState, ScreenLook {
  Screen(Game& game, std::string_view id, Value done = {}, bool opaque = true);
  void draw() final;
  std::optional<std::span<const render::Zone>> sgbPalettes() final;  // as it was painted last; a plain box has none

 protected:
  virtual void paint() {}  // only with graphics; the page is white, the ink black

  bool pressed(std::string_view button) const { return game.input->wasPressed(button); }
  bool covered() const { return game.stack->top() != this; }  // by what its cursor has opened
  void close(const Value& answer = {});
  void say(std::string_view text, std::function<void()> then = {}, render::TextBoxOptions options = {});
  void ask(std::string_view question, std::function<void(bool)> answer);
  void offer(std::vector<render::MenuItem> items, render::MenuOptions place);
  // Below them a question, which stays until it is answered.
  void offer(std::string_view question, std::vector<render::MenuItem> items, render::MenuOptions place,
             render::TextBoxOptions options = {});

  // In tiles of 8 pixels.
  void text(std::string_view words, float tx, float ty);
  void textRight(std::string_view words, float tx, float ty);  // ends before this column
  void box(int tx, int ty, int tw, int th) { theme->font.drawBox(tx, ty, tw, th), ink(); }
  void cursor(float tx, float ty, bool hollow = false) {
    theme->font.drawCode(hollow ? render::Font::HOLLOW_CURSOR : theme->cursor(), tx * 8, ty * 8);
  }
  void ink(size_t shade = 3) { theme->graphics->setColor(render::PaletteFX::GRAYS[shade].color()); }  // 0 is paper, 2 for what matters less

  // In pixels. What is painted in greys shows in the colours that are laid over it: of a creature, or a palette by name.
  host::Rect picture(std::string_view path, float x, float y, float scale = 1, bool mirrored = false);  // answers where it lies
  host::Rect standing(std::string_view path, float middle, float ground, float scale = 1, bool mirrored = false);
  void creature(std::string_view species, float middle, float ground, bool mirrored = false);
  void icon(std::string_view species, float x, float y, bool second);  // one of its two pictures
  void colour(std::string_view palette, const host::Rect& area);
  void colour(const render::Palette& colors, const host::Rect& area) { zones_.push_back({colors, area}); }
  void hpBar(float tx, float ty, double hp, double maxHP);

  Game& game;
  Ref<render::Theme> theme;
  render::HeldDirection direction;

 private:
  Value done_;
  render::Zones zones_;
};

// Calls a function value that a screen was given; anything else is nobody who waits.
void answer(const Value& done, const Value& with = {});

// A menu of so many rows, with a free line above and below them, and all of it on the screen.
render::MenuOptions roomy(render::MenuOptions place, size_t rows);

void playRole(Game& game, std::string_view role);  // the song of a scene: "title", "credits" …

// A cursor in a list of which some rows show.
struct Cursor {
  int index = 1, top = 1;
  void move(std::string_view direction, int rows, int visible, bool wrap = false);
  void clamp(int rows, int visible);
};

void registerScreens(Game& game);  // every screen of this room, by id

}  // namespace gen1
