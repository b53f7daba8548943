// A creature of generation 1. Its identity counts: a battler uses the party's own record, its `stats` and its `moves`. Never copy one to
// pass it on, never replace a move to change its PP.
#pragma once

#include "creatures/stats.hpp"

namespace creatures {

struct MoveSlot : Object {
  RECORD(MoveSlot)
  static constexpr bool IS_DATA = true;
  std::string id;
  int pp = 0;
  std::optional<int> ppUps;
  std::optional<bool> mimic;  // replaced by a copied move for the length of a battle
};

struct Creature : Object {
  RECORD(Creature)
  static constexpr bool IS_DATA = true;
  std::string species;
  std::optional<std::string> nickname;
  int level = 1, exp = 0, hp = 0;
  std::optional<std::string> status;  // "SLP" "FRZ" "PSN" "BRN" "PAR" or a mod's; absent: healthy
  std::optional<int> sleepTurns;
  Ref<Dvs> dvs;
  Ref<Stats> statExp, stats;  // `stats` is replaced, never edited
  Ref<Table> moves;           // a list of `MoveSlot`, shared with battlers
  std::optional<std::string> ot;
  std::optional<int> otId;  // absent with `traded` set: another trainer's
  std::optional<bool> traded;

  MoveSlot* move(int place) const { return moves ? moves->get(place).as<MoveSlot>() : nullptr; }  // from 1

  // The creature at a place of a party or box, from 1; null where there is none. Files and mods bring plain tables: such a
  // one becomes a record on the way, in its place, and what it does not say is filled in from the dataset.
  static Ref<Creature> at(Table& list, int place, const Value& data);
};

}  // namespace creatures
