// `Evolution`: who changes, when, and what stays the same about them.
#pragma once

#include <set>

#include "gen1/creatures/kivvet.hpp"

namespace gen1 {

struct Evolution {
  // The creatures of a party that gained a level and are due, one screen after the other, then their new moves. Without a
  // set nobody evolves: one that was stopped would come back after every battle. `then` runs exactly once.
  static void checkParty(Game& game, std::function<void()> then, const std::set<const Creature*>* grown);

  static std::string byLevel(const Value& data, const Creature& creature);  // the species, or empty
  static std::string byItem(const Value& data, const Creature& creature, std::string_view item);
  static std::string byTrade(const Value& data, const Creature& creature);
  static void apply(Game& game, Creature& creature, std::string_view species);

  // Moves of its level in its new form, through the screen `MoveLearn`, one after the other.
  static void learnMoves(Game& game, Ref<Creature> creature, std::vector<std::string> moves, std::function<void()> then);
  static std::vector<std::string> movesAtLevel(const Value& species, int level);
};

}  // namespace gen1
