// `DezDraw`: what pages are painted with: creatures as menus show them (icons that hop, bars, marks, pictures), and the shapes behind them.
#pragma once

#include "gen3/creatures/dez_pics.hpp"
#include "gen3/creatures/kivvet.hpp"
#include "gen3/screens/screen.hpp"

namespace gen3 {

struct Tints {  // the colours that all pages share
  static constexpr host::Color LIT{1, .92f, .64f, 1}, HELD{1, .78f, .5f, 1}, DIM{.78f, .83f, .91f, 1}, FAINT{.95f, .76f, .74f, 1},
      EDGE{.44f, .62f, .88f, 1}, SHADE{.1f, .14f, .26f, .28f}, GLOW{1, 1, 1, .5f};
};

// `Glide`: follows smoothly what jumps from place to place.
class Glide {
 public:
  std::pair<float, float> to(float x, float y, int step);

 private:
  float x_ = 0, y_ = 0;
  int last_ = -1;
};

struct DezDraw {
  Game& game;
  Ui& ui;

  static constexpr Window::Style SMALL{.small = true}, LIGHT{.colors = &render::KestmarFont::WHITE, .small = true};
  static constexpr int BALL = 4;  // the plain one

  // --- creatures
  void icon(const Creature& dez, float x, float y) const;  // hops more slowly with fewer HP, and not at all with none
  void icon(int species, float x, float y, int frame = 0) const;
  void front(const Creature& dez, float x, float y) const;
  void front(int species, float x, float y, bool dark = false) const;  // dark: a silhouette
  void egg(float x, float y, float side) const;
  void name(const Creature& dez, float x, float y, int room) const;
  float level(const Creature& dez, float x, float y,
              int level = 0) const;  // with the gender; `level` 0: the creature's own → where it ends
  void gender(const Creature& dez, float x, float y) const;
  void hpBar(float x, float y, float w, int hp, int maximum) const;
  void bar(float x, float y, float w, double filled, host::Color color) const;
  void marks(int markings, float x, float y) const;  // the four markings that players set
  void star(float x, float y) const;
  void status(const Creature& dez, float x, float y) const;
  void item(int item, float x, float y) const;
  void type(int type, float x, float y) const;
  void types(int species, float x, float y) const;

  // --- shapes and signs
  const host::Color& titleColor() const;  // behind titles: each family has its own
  void fill(const host::Color& color, host::Rect place, float radius = 0) const;
  void disc(const host::Color& color, float x, float y, float rx, float ry) const;
  void pedestal(float x, float y) const;  // light and a shadow for a picture of 64×64 that stands here
  void tag(std::string_view text, float x, float y, const host::Color& color) const;  // a label, as wide as its text
  void pageArrows(float x, float y) const;                                            // arrows for left and right; 14 px wide

  // --- texts
  void small(std::string_view text, float x, float y, const Window::Style& style = SMALL) const { ui.window.printPx(text, x, y, style); }
  void smallRight(std::string_view text, float x, float y, const Window::Style& style = SMALL) const {
    small(text, x - float(ui.font.measure(text, true)), y, style);
  }
  void row(std::string_view label, std::string_view value, float x, float right, float y) const;  // a label and its value
  void fitted(std::string_view text, float x, float y,
              int room) const;  // in large letters if they fit, else in small ones, narrowed where needed; never cut
  void smallFitted(std::string_view text, float x, float y, int room,
                   const Window::Style& style = SMALL) const;                           // in small letters, narrowed where needed
  std::string_view nextLine(std::string_view& rest, int room, bool small) const;        // as much as fits; takes it off `rest`
  std::vector<std::string> wrapped(std::string_view text, int room, bool small) const;  // into lines that fit
  void lines(std::string_view text, float x, float y, int room, int count = 3) const;   // small letters, broken to fit
};

}  // namespace gen3
