// `Runtime`: a running game, from its first step to its last. All state of this game is a member here and ends with it. Members that change
// lasting data (tiles, colours, sheets) undo that in their destructors.
#pragma once

#include "gen3/creatures/learn_move.hpp"
#include "gen3/field/field.hpp"
#include "gen3/items/item_use.hpp"
#include "gen3/video/display.hpp"

namespace gen3 {

class Runtime {
 public:
  explicit Runtime(Game& game);
  ~Runtime();

  Game& game;
  Field field;

  // Call once. `reason`: "continue", "new_game", or a word from another generation's game. Fails if the edition has no such map.
  Result<> start(std::string_view reason);
  bool isActive() const { return field.running(); }
  void update(double dt);  // one logic step
  void draw(const FieldPass& pass);

 private:
  void stop();

  ItemUse itemUse_;
  LearnMove learnMove_;
};

}  // namespace gen3
