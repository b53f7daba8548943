// `DezDraw`: creatures as menus show them: icons that hop, bars, marks, pictures.
#pragma once

#include "gen3/creatures/dez_pics.hpp"
#include "gen3/creatures/kivvet.hpp"
#include "gen3/screens/screen.hpp"

namespace gen3 {

struct DezDraw {
  Game& game;
  Ui& ui;

  static constexpr Window::Style SMALL{.small = true};

  void icon(const Creature& dez, float x, float y) const;  // hops as well as it feels
  void icon(int species, float x, float y, int frame = 0) const;
  void front(const Creature& dez, float x, float y) const;
  void front(int species, float x, float y, bool dark = false) const;  // dark: a silhouette
  void hpBar(float x, float y, float w, int hp, int maximum) const;
  void bar(float x, float y, float w, double filled, host::Color color) const;
  void gender(const Creature& dez, float x, float y) const;
  void status(const Creature& dez, float x, float y) const;
  void item(int item, float x, float y) const;
  void type(int type, float x, float y) const;
  void small(std::string_view text, float x, float y) const { ui.window.printPx(text, x, y, SMALL); }
  void smallRight(std::string_view text, float x, float y) const { small(text, x - float(ui.font.measure(text, true)), y); }
  // A name as large as there is room for.
  void fitted(std::string_view text, float x, float y, int room) const {
    ui.font.measure(text) <= room ? ui.window.printPx(text, x, y, {}) : small(text, x, y + 2);
  }
  std::vector<std::string> broken(std::string_view text, int room, bool small) const;  // into lines that fit
  void lines(std::string_view text, float x, float y, int room, int count = 3) const;  // small letters, broken to fit
};

}  // namespace gen3
