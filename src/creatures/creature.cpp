/*
 * Turns a plain table in a party or box into a typed record. DVs and stat experience are built
 * first, since the stats are calculated from them; missing HP then comes from the stats, and last
 * the record takes the table's place in the list.
 */
#include "creatures/creature.hpp"

#include "creatures/record_of.hpp"

namespace creatures {

FIELDS(MoveSlot, id, pp, ppUps, mimic)
FIELDS(Creature, species, nickname, level, exp, dvs, statExp, stats, hp, status, sleepTurns, moves, ot, otId, traded)

static Ref<MoveSlot> moveOf(const Value& value, const Value& data) {
  Ref<MoveSlot> move = recordOf<MoveSlot>(value);
  if (!move) {  // old saves hold the id alone
    move = make<MoveSlot>();
    move->id = value.text();
  }
  // Absent PP is not the same as 0 PP: a used-up move must keep its zero.
  if (!value["pp"].isNumber()) move->pp = data["moves"][move->id]["pp"].whole();
  return move;
}

Ref<Creature> Creature::at(Table& list, int place, const Value& data) {
  const Value there = list.get(place);
  if (!there.isTable()) return there.as<Creature>();
  Ref<Creature> creature = recordOf<Creature>(there);
  creature->dvs = recordOf<Dvs>(there["dvs"]);
  if (!creature->dvs) creature->dvs = make<Dvs>();
  creature->statExp = recordOf<Stats>(there["statExp"]);
  if (!creature->statExp) creature->statExp = make<Stats>();
  creature->stats = recordOf<Stats>(there["stats"]);
  creature->moves = base::list();
  if (const Table* moves = there["moves"].table())
    for (size_t i = 1; i <= moves->length(); ++i) creature->moves->append(moveOf(moves->get(double(i)), data));
  Stats::ensure(data["kivvet"][creature->species], *creature);
  if (!there["hp"].isNumber()) creature->hp = creature->stats->hp;
  // Later calls find this record here and return it, so its users share one identity.
  list.set(place, creature);
  return creature;
}

}  // namespace creatures
