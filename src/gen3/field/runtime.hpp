// `Runtime`: a game while it is played, from its first step to its last. Everything that remembers something of this game is a member here
// and dies with it; what changes data that stays (tiles, colours, sheets) undoes that in its destructor.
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

  // Once. `reason`: "continue", "new_game", or what another generation's game says. Fails for a map that the edition lacks.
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
