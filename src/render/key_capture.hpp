// `KeyCapture`: lets the player bind a button: the next key, pad button or joystick button belongs to the action from then on. The page
// that shows the bindings passes every key on, and does nothing else while this listens.
#pragma once

#include "core/game.hpp"

namespace render {

class KeyCapture {
 public:
  // The buttons that the player can bind in generations 1 and 2, and the page's names for them.
  using Action = std::pair<std::string_view, std::string_view>;
  static constexpr Action ACTIONS[] = {
      {"up", "UP"}, {"down", "DOWN"},   {"left", "LEFT"},     {"right", "RIGHT"},         {"a", "A"},
      {"b", "B"},   {"start", "START"}, {"select", "SELECT"}, {"speedUp", "GAME FASTER"}, {"speedDown", "GAME SLOWER"},
  };

  // Whether a key always leaves the game and so cannot be bound: F12, the back key of phones, the button in the middle of a pad.
  static constexpr bool alwaysLeavesGame(std::string_view name) { return name == "f12" || name == "acback" || name == "guide"; }
  static bool isChosen(
      const Table& options,
      std::string_view key);  // whether the player bound this key to a button: then the game's own function of the key is off

  KeyCapture(core::Game& game, std::function<void()> changed) : game_(game), changed_(std::move(changed)) {}

  void begin(std::string_view action);
  void forget();  // removes all of the player's bindings
  void step();    // call it in each logic step; it gives up after a while
  void stop();
  bool listens() const { return !action_.empty(); }
  bool listensFor(std::string_view action) const { return listens() && action == action_; }

  bool keyPressed(std::string_view key);  // true: taken, repeats included
  bool keyReleased(std::string_view key);

  // The names of the keys and buttons bound to an action, the player's own first; as many as there is room for.
  std::string boundTo(std::string_view action, size_t letters) const;

 private:
  void bind(std::string_view part, const std::string& name);

  core::Game& game_;
  std::function<void()> changed_;
  std::string action_;  // the action that waits for its button; empty: none
  std::string taken_;   // the key it got, until it is released
  int patience_ = 0;
};

}  // namespace render
