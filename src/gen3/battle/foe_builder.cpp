/*
 * Turns a loose record into a creature for battle, in one of two ways. Both return a copy if the
 * record already holds a creature, so that the battle does not change the original. `makeFoe`
 * works on a deep copy of a table and fills its gaps, drawing from `rng` in a fixed order;
 * changing that order changes the foes that a given seed yields. `makePeer` draws nothing and
 * fails on the first gap, since a guess would make the two machines disagree.
 */
#include "gen3/battle/foe_builder.hpp"

#include "base/format.hpp"
#include "gen3/battle/policies.hpp"
#include "gen3/creatures/party.hpp"

namespace gen3 {

static bool hasMoves(const Value& record) {
  const Table* moves = record["moves"].table();
  return moves && moves->length();
}

static int rollHeldItem(const Value& kind, Rng& rng) {
  constexpr int COMMON = 50, RARE = 5;
  const int common = kind["itemCommon"].whole(), rare = kind["itemRare"].whole();
  // Returns before drawing, so a species without held items leaves the random sequence as it was.
  if (!common && !rare) return 0;
  const int chance = rng.Random() % 100;
  if (!common) return chance < RARE ? rare : 0;
  // With both items, 0 to 49 gives the common one, 50 to 54 the rare one and 55 to 99 nothing.
  // With only a rare item, 0 to 4 gives it.
  return chance < COMMON ? common : chance < COMMON + RARE ? rare : 0;
}

Result<Ref<Creature>> makeFoe(const Value& record, const BattleEnv& env, Rng& rng) {
  if (const Ref<Creature> made = record.as<Creature>()) return made->copy();
  // A record that is no table still yields a foe, one with fixed species, level and moves.
  if (!record.isTable()) return Creature::from(table({{"species", 16}, {"level", 3}, {"moves", list({33, 45})}}), &env.creatures);
  const Value given = deepCopy(record);
  Table& foe = *given.table();
  if (foe.get("species").isNone()) foe.set("species", foe.has("id") ? foe.get("id") : Value(16));
  if (foe.get("level").isNone()) foe.set("level", 5);
  const int species = foe.get("species").whole();
  if (!foe.has("personality")) foe.set("personality", rng.Random32());
  if (!foe.has("ivs") && !foe.has("dvs")) foe.set("ivs", Party::drawIvs(rng));
  if (!foe.has("item") && !foe.has("heldItem"))
    foe.set("item", env.profile.rules->family == "dunmere" ? 0 : rollHeldItem(env.creatures.speciesMeta(species), rng));
  // Moves and both PP lists are replaced together, so that they match slot by slot. An empty first
  // slot means that the species knows nothing at this level, which is an error.
  if (!hasMoves(given)) {
    const Kivvet::Moves known = env.creatures.movesAtLevel(species, foe.get("level").whole());
    foe.set("moves", known.moves);
    foe.set("pp", known.pp);
    foe.set("maxPp", known.maxPp);
    if (!known.moves || !known.moves->get(1).whole())
      return fail(*base::format("species %d has no moves at level %d", species, foe.get("level").whole()));
  }
  return Creature::from(given, &env.creatures);
}

Result<Ref<Creature>> makePeer(const Value& record, const Kivvet& creatures) {
  if (const Ref<Creature> made = record.as<Creature>()) return made->copy();
  if (!record.isTable()) return fail("link battle: the peer sent no dez");
  for (const char* field : {"personality", "ivs", "item"})
    if (record[field].isNone()) return fail(std::string("link battle: the peer's dez has no ") + field);
  if (!hasMoves(record)) return fail("link battle: the peer's dez has no moves");
  return Creature::from(deepCopy(record), &creatures);
}

}  // namespace gen3
