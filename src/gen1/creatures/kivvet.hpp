// `Kivvet`: creates, heals and names a single creature, and teaches it moves. `Party`: the player's creatures.
#pragma once

#include "base/random.hpp"
#include "creatures/creature.hpp"
#include "gen1/session/game.hpp"

namespace gen1 {

using creatures::Creature;
using creatures::MoveSlot;

struct Kivvet {
  // Null for a species that the edition does not have.
  static Ref<Creature> make(const Value& data, std::string_view species, int level, Random& random);
  static void heal(const Value& data, Creature& creature);  // restores HP, status and PP
  static std::string displayName(const Value& data, const Creature& creature);

  static int ppUpBonus(std::optional<int> base) { return base ? std::min(7, *base / 5) : 0; }
  static int maxPP(int base, int ups) { return base + std::min(3, ups) * ppUpBonus(base); }
  static int maxPP(const Value& data, const MoveSlot& move) { return maxPP(data["moves"][move.id]["pp"].whole(), move.ppUps.value_or(0)); }

  enum class Learned { Learned, Known, Full };
  static Learned learnMove(Game& game, Creature& creature, std::string_view move);
  static Ref<MoveSlot> newMove(const Value& data, std::string_view move);
  static bool knows(const Creature& creature, std::string_view move);
  // The moves of the levels gained in the day care: a fifth one replaces the oldest.
  static void learnMovesFromDayCare(const Value& data, Creature& creature, const Value& species, int from, int to);

  static void stampOT(Table& save, Creature& creature, Random& random);       // its original trainer, unless it has one
  static void changeLevel(const Value& data, Creature& creature, int level);  // new stats; HP grows by the difference
};

struct Party {
  static int max(const Value& data) { return data["constants"]["partyMax"].whole(6); }
  static Ref<Creature> firstHealthy(Table& party, const Value& data);
  static bool add(Table& party, const Ref<Creature>& creature, const Value& data);  // false when full
};

void markSeen(Table& save, std::string_view species);
void markOwned(Table& save, std::string_view species);

}  // namespace gen1
