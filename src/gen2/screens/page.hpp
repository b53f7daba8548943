// `Page`: the base of every screen of generation 2. It gets one table of options, callbacks included. It calls back, but stays on the
// stack.
#pragma once

#include "gen2/battle/hp_bar.hpp"
#include "gen2/screens/screens.hpp"

namespace gen2 {

struct Page : render::Screen, ScreenLook {
  Page(core::Game& game, std::string_view id, const Value& options, bool opaque = true);

 protected:
  // Calls a callback from the options. `finish`: the last call, however the page was closed; it is made once.
  template <class... V>
  Results tell(const char* callback, const V&... values) {
    const std::array<Value, sizeof...(V)> list{Value(values)...};
    Value given = options[callback];
    return given.isFunction() ? given.function()->call(Args(list.data(), list.size())) : Results();
  }
  template <class... V>
  void finish(const char* callback, const V&... values) {
    if (std::exchange(finished_, true)) return;
    const Ref<core::ScreenState> kept(this);
    tell(callback, values...);
  }
  bool finished() const { return finished_; }
  void closeDownToMap();  // closes this page and the menu behind it; a text box over them stays

  Table& party() const { return game.save->child("party"); }
  Value species(std::string_view id) const { return game.data->get("kivvet")[id]; }
  std::string itemName(std::string_view id) const { return std::string(game.data->get("items")[id]["name"].text(id)); }

  // Positions in pixels. Drawn in the creature's own two colours.
  void creature(std::string_view species, bool shiny, float middle, float ground, std::optional<int> letter = {});
  void creature(const Dez& dez, float middle, float ground) { creature(dez.species, dez.shiny, middle, ground, dez.formLetter); }
  void icon(std::string_view species, float x, float y, bool second);
  void egg(float x, float y, float width, float height);  // x, y: the middle
  void hpBar(const Dez& dez, int tx, int ty, std::optional<int> shownHp = {});
  void tinted(const render::Palette& colors, FunctionRef<void()> draw);
  void lines(std::string_view words, float tx, float ty, float apart, float end);  // as many as stand above `end`

  Game& game;
  const Value options;

 private:
  bool finished_ = false;
};

render::Palette colorsOf(const Value& species, bool shiny);

}  // namespace gen2
