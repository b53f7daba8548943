// `Evolution`: which creatures evolve, when, and what they keep.
#pragma once

#include <set>

#include "gen1/creatures/kivvet.hpp"

namespace gen1 {

struct Evolution {
  // Evolves the creatures in `grown`, those that gained a level, if they are due: one screen after the other, each followed by its new
  // moves. `grown` null: none evolves, since one that was stopped would try again after every battle. `then` runs exactly once.
  static void checkParty(Game& game, std::function<void()> then, const std::set<const Creature*>* grown);

  static std::string byLevel(const Value& data, const Creature& creature);  // the species, or empty
  static std::string byItem(const Value& data, const Creature& creature, std::string_view item);
  static std::string byTrade(const Value& data, const Creature& creature);
  static void apply(Game& game, Creature& creature, std::string_view species);

  // Teaches the new form's moves of its level through the screen `MoveLearn`, one after the other.
  static void learnMoves(Game& game, Ref<Creature> creature, std::vector<std::string> moves, std::function<void()> then);
  static std::vector<std::string> movesAtLevel(const Value& species, int level);
};

}  // namespace gen1
