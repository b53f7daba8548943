// `FieldWindows`: small windows over the field that scripts open and close; the player walks, reads and answers below them. They always
// show the current values. `MapName`: the name of the map that the player has entered.
#pragma once

#include "gen3/session/game.hpp"

namespace gen3 {

class FieldWindows {
 public:
  explicit FieldWindows(Game& game) : game_(game) {}
  void show(std::string_view window, int x, int y, const Value& what);
  void hide(std::string_view window);  // empty: all of them
  void draw() const;

  struct Shown {
    float x = 0, y = 0;  // in cells
    Value what;          // a text, or a species
  };

 private:
  Game& game_;
  std::map<std::string_view, Shown> shown_;
};

class MapName {
 public:
  explicit MapName(Game& game) : game_(game) {}
  void show(std::string_view map);
  void step();
  void draw() const;
  void dismiss() { title.clear(); }

  std::string title;  // empty: nothing shows

 private:
  Game& game_;
  int step_ = 0;
};

}  // namespace gen3
