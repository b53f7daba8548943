// Experience, levels and new moves of a creature.
#include "creatures/growth.hpp"
#include "gen2/creatures/dez.hpp"

namespace gen2 {

using events::Event;

// A curve found under `growth_rates` wins over the one of the same name in the species data, so a
// registered curve can replace a built-in one. An empty name gives none.
Value Dez::growthFor(const Value& data, std::string_view curve) {
  if (curve.empty()) return {};
  const Value registered = data["growth_rates"][curve];
  return registered.isNone() ? data["kivvet"]["growthRates"][curve] : registered;
}

int Dez::experienceForLevel(const Value& curve, int level) { return creatures::Growth::expOnCurve(curve, level); }

// Climbs from level 1 while the next level's total is reached, so the result stays within 1 to
// MAX_LEVEL, even for negative experience. The curve must not fall from one level to the next, or
// the climb stops early.
int Dez::levelForExperience(const Value& curve, int experience) {
  int level = 1;
  while (level < MAX_LEVEL && experience >= experienceForLevel(curve, level + 1)) ++level;
  return level;
}

void Dez::registerInto(const Value& data, FunctionRef<void(std::string_view, const Value&)> into) {
  const Table* rows = data["kivvet"]["growthRates"].table();
  if (!rows) return;
  // The row is copied into each function, because the function is handed out and outlives this
  // loop.
  for (const auto& [id, row] : *rows) {
    auto total = [row = row](Args a) { return Results(experienceForLevel(row, argument(a, 0).whole())); };
    into(id.text(), table({{"expForLevel", function(total)}}));
  }
}

// Each step continues with the rounded result of the one before.
int Dez::experienceGain(const Value& loser, int level, int recipients, bool trainer, const Award& award) {
  // The sum is done in 64 bits so that large values from data cannot overflow before the final
  // clamp.
  int64_t amount = std::max(0, loser["baseExp"].whole());
  if (award.halved) amount /= 2;
  amount = amount * std::max(0, level) / 7 / std::max(1, recipients);
  // Rounding down after each boost matters: 5 with two boosts becomes 7 and then 10, while a
  // single factor of 9/4 would give 11.
  for (bool boost : {award.traded, trainer, award.luckyEgg})
    if (boost) amount = amount * 3 / 2;
  // Even a loser worth nothing yields 1 point.
  return int(std::clamp<int64_t>(amount, 1, 1'000'000'000));
}

// Adds to the creature's stat experience and returns the gains as computed, before the cap: a stat
// already at the maximum still reports its gain.
Ref<StatExp> Dez::gainStatExp(Dez& dez, const Value& loser, int recipients, bool doubled, bool halved) {
  if (!dez.statExp) dez.statExp = base::make<StatExp>();
  // Special is earned as one stat here. Where it isn't set yet, it starts from `specialAttack`, so
  // earlier gains aren't lost.
  if (!dez.statExp->special) dez.statExp->special = dez.statExp->specialAttack.value_or(0);
  const Value base = loser["baseStats"];
  auto gains = base::make<StatExp>();
  for (std::string_view stat : StatExp::ORDER) {
    const bool special = stat == "special";
    const Value own = base[special ? "specialAttack" : stat];
    int gain = std::clamp((special && own.isNone() ? base["special"] : own).whole(), 0, StatExp::MAX);
    // Doubling comes last, after the rounding: a base of 45 shared by 2 gives 22, doubled 44, not
    // 45.
    if (halved) gain /= 2;
    gain /= std::max(1, recipients);
    if (doubled) gain *= 2;
    gains->set(stat, gain);
    dez.statExp->set(stat, std::min(std::max(0, dez.statExp->get(stat).whole()) + gain, StatExp::MAX));
  }
  return gains;
}

// Moves of the levels above `from` up to and including `to`, in the order of the rows. Going from
// 5 to 7 takes levels 6 and 7, but not 5 again.
static std::vector<std::string> learnedBetween(const Value& species, int from, int to) {
  std::vector<std::string> moves;
  const Table* rows = species["levelMoves"].table();
  for (size_t i = 1; rows && i <= rows->length(); ++i) {
    const Value& row = rows->get(double(i));
    if (int level = row["level"].whole(); level > from && level <= to && row["move"].isText()) moves.emplace_back(row["move"].text());
  }
  return moves;
}

static void tellLevels(Game& game, Dez& dez, const Value& species, int from, int to) {
  // Without a listener the lists of moves needn't be built.
  if (!game.runtime.wants(Event::KivvetLevelUp)) return;
  // One event for each level passed, with only that level's moves. The creature already has its
  // final level and stats in all of them.
  for (int level = from + 1; level <= to; ++level) {
    auto learnable = list();
    for (const std::string& move : learnedBetween(species, level - 1, level)) learnable->append(move);
    game.runtime.emit(Event::KivvetLevelUp,
                      table({{"dez", Ref<Dez>(&dez)}, {"level", level}, {"prevLevel", level - 1}, {"learnable", learnable}}));
  }
}

Dez::Growth Dez::gainExperience(Game& game, Dez& dez, int amount) {
  const Value species = game.dataset["kivvet"][ownSpecies(dez)];
  const Value curve = growthFor(game.data, species["growthRate"].text());
  const int64_t sum = int64_t(std::max(0, dez.experience)) + std::max(0, amount);
  // Written even if no level is gained. The cap is the total for MAX_LEVEL, and a negative amount
  // counts as 0.
  dez.experience = int(std::min<int64_t>(sum, experienceForLevel(curve, MAX_LEVEL)));
  const int from = dez.level, to = levelForExperience(curve, dez.experience);
  // A level never falls, even where the experience is too low for it.
  if (to <= from) return {};

  dez.level = to;
  // The old maximum must be read before the new stats are written. A creature without `hp` is
  // full, so it starts from that maximum.
  const int most = dez.maxHp ? dez.maxHp : dez.stats ? dez.stats->hp : 1, left = dez.hp.value_or(most);
  auto stats = statsOf(species["baseStats"], dez.dvs ? *dez.dvs : Dvs(), to, dez.statExp.get());
  writeStats(dez, stats);
  dez.maxHp = stats->hp;
  // The HP lost stay the same: 30 of 40 becomes 34 of 44.
  dez.hp = std::min(dez.maxHp, left + dez.maxHp - most);
  tellLevels(game, dez, species, from, to);
  return {to - from, from, to, learnedBetween(species, from, to)};
}

// Known is tested before Full, so a full set that has the move reports Known. With Full nothing
// changes, and the caller must free a place first.
Dez::Learned Dez::learnMove(Game& game, Dez& dez, std::string_view id) {
  if (!dez.moves) dez.moves = list();
  for (int place = 1; const MoveEntry* move = dez.move(place); ++place)
    if (move->id == id) return Learned::Known;
  if (dez.moveCount() >= MOVES) return Learned::Full;
  dez.moves->append(newMove(game.data, id));
  if (game.runtime.wants(Event::KivvetMoveLearned))
    game.runtime.emit(Event::KivvetMoveLearned, table({{"dez", Ref<Dez>(&dez)}, {"moveId", id}}));
  return Learned::Learned;
}

// The first level row that is due; a level passed long ago still counts. Eggs and held items
// aren't considered here, unlike in `Evolution::checkDez`.
Value Dez::evolutionAtLevel(const Value& species, int level) {
  const Table* rows = species["evolutions"].table();
  for (size_t i = 1; rows && i <= rows->length(); ++i)
    if (const Value& row = rows->get(double(i)); row["method"] == "EVOLVE_LEVEL" && row["level"].whole() <= level) return row;
  return {};
}

}  // namespace gen2
