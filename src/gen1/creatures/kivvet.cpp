/*
 * Creates creatures and changes them: level, stats, moves, owner and health, along with the party
 * and the seen and owned marks. Rules and base values come from the dataset, while the creature
 * carries its own level, DVs and move slots. Code that adds a move asks `knows` first and builds
 * the slot with `newMove`, so a move starts with its base PP. `changeLevel` is also what evolution
 * uses to recalculate stats.
 */
#include "gen1/creatures/kivvet.hpp"

#include "creatures/growth.hpp"
#include "gen1/creatures/follower_creature.hpp"

namespace gen1 {

using creatures::Dvs;
using creatures::Growth;
using creatures::Stats;

// The moves that a creature knows at a level: the last four of its list, the oldest first.
static std::vector<std::string> movesAt(const Value& species, int from, int to) {
  std::vector<std::string> moves;
  const Table* learnset = species["learnset"].table();
  for (size_t i = 1; learnset && i <= learnset->length(); ++i) {
    const Value& row = learnset->get(double(i));
    int level = row["level"].whole();
    // `from` is excluded and `to` included, so going from 10 to 12 gives the moves of 11 and 12.
    // All of them are returned; `make` does the cut to four.
    if (level > from && level <= to) moves.emplace_back(row["move"].text());
  }
  return moves;
}

Ref<MoveSlot> Kivvet::newMove(const Value& data, std::string_view move) {
  auto slot = base::make<MoveSlot>();
  slot->id = move;
  slot->pp = data["moves"][move]["pp"].whole();
  return slot;
}

bool Kivvet::knows(const Creature& creature, std::string_view move) {
  for (int i = 1; const MoveSlot* slot = creature.move(i); ++i)
    if (slot->id == move && !slot->mimic.value_or(false)) return true;  // a copied move is lost with the end of the battle
  return false;
}

Ref<Creature> Kivvet::make(const Value& data, std::string_view species, int level, Random& random) {
  Value row = data["kivvet"][species];
  // An unknown species gives null, which the caller has to expect.
  if (!row.isTable()) return nullptr;
  auto creature = base::make<Creature>();
  creature->species = species;
  creature->level = std::clamp(level, 1, data["constants"]["levelCap"].whole(100));
  creature->exp = Growth::expForLevel(row["growthRate"].text(), creature->level, data["growth_rates"]);
  creature->dvs = base::make<Dvs>();
  // The order of the draws is part of the result: with the same random sequence, another order
  // would give another creature. The stats below need these values.
  for (int* dv : {&creature->dvs->attack, &creature->dvs->defense, &creature->dvs->speed, &creature->dvs->special})
    *dv = random.draw(0, 15);
  creature->statExp = base::make<Stats>();
  creature->stats = Stats::calc(row, creature->level, creature->dvs);
  creature->hp = creature->stats->hp;
  creature->moves = list();
  auto moves = movesAt(row, 0, creature->level);
  std::vector<std::string> known;
  for (const std::string& move : moves)
    if (std::find(known.begin(), known.end(), move) == known.end()) known.push_back(move);
  // Repeats are removed before the cut, so they take no place among the four. Of six known moves,
  // indices 2 to 5 remain.
  for (size_t i = known.size() > 4 ? known.size() - 4 : 0; i < known.size(); ++i) creature->moves->append(newMove(data, known[i]));
  if (Value rate = row["catchRate"]; rate.isNumber()) creature->set("catchRate", rate);
  return creature;
}

void Kivvet::heal(const Value& data, Creature& creature) {
  // Stats have to be there before HP can be filled; if there are still none, HP stays as it is.
  Stats::ensure(data["kivvet"][creature.species], creature);
  creature.hp = creature.stats ? creature.stats->hp : creature.hp;
  creature.status.reset();
  creature.sleepTurns.reset();
  for (int i = 1; MoveSlot* slot = creature.move(i); ++i)
    if (data["moves"][slot->id].isTable()) slot->pp = maxPP(data, *slot);
}

std::string Kivvet::displayName(const Value& data, const Creature& creature) {
  if (creature.nickname && !creature.nickname->empty()) return *creature.nickname;
  return std::string(data["kivvet"][creature.species]["name"].text(creature.species));
}

Kivvet::Learned Kivvet::learnMove(Game& game, Creature& creature, std::string_view move) {
  // Asked before the count, so a creature with a full list still reports a move it has as known.
  if (knows(creature, move)) return Learned::Known;
  if (!creature.moves) creature.moves = list();
  // Nothing is changed when the list is full; the caller has to free a slot first.
  if (int(creature.moves->length()) >= game.dataset["constants"]["moveMax"].whole(4)) return Learned::Full;
  creature.moves->append(newMove(game.data, move));
  FollowerCreature(game).onMoveLearned(creature, move);
  // The event's table is built only if someone listens.
  if (game.runtime.wants(events::Event::KivvetMoveLearned))
    game.runtime.emit(events::Event::KivvetMoveLearned, table({{"dez", Ref<Creature>(&creature)}, {"moveId", move}}));
  return Learned::Learned;
}

// Teaches without asking the player. A creature without a move list is left alone.
void Kivvet::learnMovesFromDayCare(const Value& data, Creature& creature, const Value& species, int from, int to) {
  for (const std::string& move : movesAt(species, from, to)) {
    if (knows(creature, move) || !creature.moves) continue;
    int count = int(creature.moves->length()), most = data["constants"]["moveMax"].whole(4);
    if (count >= most) {
      // Moves each slot one place forward, so the oldest drops out and the rest keep their PP: A B
      // C D with a new E becomes B C D E.
      for (int i = 1; i < count; ++i) creature.moves->set(i, creature.moves->get(i + 1));
      creature.moves->set(count, newMove(data, move));
    } else {
      creature.moves->append(newMove(data, move));
    }
  }
}

void Kivvet::stampOT(Table& save, Creature& creature, Random& random) {
  Table& player = save.child("player");
  // A save without a player id gets one here, before it is copied to the creature.
  if (!player.get("id").isNumber()) player.set("id", random.draw(0, 65535));
  if (!creature.ot) creature.ot = std::string(player.get("name").text());
  // Values already set are kept, so a second call changes nothing. A traded creature does not get
  // the player's id.
  if (!creature.traded.value_or(false) && !creature.otId) creature.otId = player.get("id").whole();
}

void Kivvet::changeLevel(const Value& data, Creature& creature, int level) {
  // Read before the stats are replaced, since the gain in HP is the difference between the two
  // maxima.
  int before = creature.stats ? creature.stats->hp : 0;
  creature.level = level;
  creature.stats = Stats::calc(data["kivvet"][creature.species], level, creature.dvs, creature.statExp);
  // The damage taken stays the same: 20 of 50 HP becomes 23 when the maximum rises to 53. A
  // fainted creature stays at 0, and a living one keeps at least 1. `exp` is not touched here.
  if (creature.hp > 0) creature.hp = std::clamp(creature.hp + creature.stats->hp - before, 1, creature.stats->hp);
}

Ref<Creature> Party::firstHealthy(Table& party, const Value& data) {
  // Goes in party order; null means that no creature can fight.
  for (int i = 1; Ref<Creature> creature = Creature::at(party, i, data); ++i)
    if (creature->hp > 0) return creature;
  return nullptr;
}

bool Party::add(Table& party, const Ref<Creature>& creature, const Value& data) {
  // A full party is left unchanged, and the caller still has to find a place for the creature.
  if (int(party.length()) >= max(data)) return false;
  party.append(creature);
  return true;
}

void markSeen(Table& save, std::string_view species) { save.child("kivdex").child("seen").set(species, true); }
// Owning includes having seen, so the two marks cannot disagree through this call.
void markOwned(Table& save, std::string_view species) {
  markSeen(save, species);
  save.child("kivdex").child("owned").set(species, true);
}

}  // namespace gen1
