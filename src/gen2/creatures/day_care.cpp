/*
 * Raises two creatures step by step, breeds them, and counts eggs down until they hatch. The
 * save's `dayCare` holds a place each for "man" and "lady", and one waiting `egg`. `DayCare::step`
 * adds experience there but leaves the level alone, so `price` and `withdraw` can work out the
 * gain from the difference. Eggs use `happiness` as their countdown: `eggOf` sets it, `Eggs::step`
 * lowers it, and `Eggs::hatch` puts an ordinary value back.
 */
#include "gen2/creatures/day_care.hpp"

#include "core/ids/gen2_species.hpp"
#include "gen2/creatures/boxes.hpp"
#include "gen2/session/clock.hpp"

namespace gen2 {

static constexpr int CYCLE = 256;  // steps between two checks of the eggs
static constexpr int EGG_CYCLES = 20, EGG_LEVEL = 5, FEE = 100, FEE_PER_LEVEL = 100;

static bool isEgg(const Dez& dez) { return dez.isEgg.value_or(false); }
static Value speciesOf(const Value& data, const Dez& dez) { return data["kivvet"][dez.species]; }

// Learns a move without asking: a fifth one replaces the oldest.
static void learnWithoutAsking(Dez& dez, const Value& data, std::string_view id) {
  auto moves = list();
  // With four moves A, B, C, D, learning E gives B, C, D, E. The result goes into a new list that
  // is set only at the end, so a move it knows already leaves everything as it was.
  for (int place = 1; MoveEntry* move = dez.move(place); ++place) {
    if (move->id == id) return;
    if (dez.moveCount() < Dez::MOVES || place > 1) moves->append(Ref<MoveEntry>(move));
  }
  moves->append(Dez::newMove(data, id));
  dez.moves = moves;
}

// --- raising

bool DayCare::deposit(Table& save, std::string_view who, const Ref<Dez>& dez) {
  // An egg, or a place that is taken, is refused and the save stays unchanged.
  if (!dez || isEgg(*dez) || at(save, who)) return false;
  save.child("dayCare").child(who).set("dez", dez);
  return true;
}

Ref<Dez> DayCare::at(Table& save, std::string_view who) {
  Table* place = save.get("dayCare")[who].table();
  const Value there = place ? place->get("dez") : Value();
  Ref<Dez> dez = Dez::from(there);
  // A plain table from a file is replaced by the creature made from it. Otherwise changes such as
  // the experience from `step` would be lost with the temporary object.
  if (there.isTable()) place->set("dez", dez);
  return dez;
}

// The level is still the one it was brought with, while its experience has grown.
int DayCare::levelsGained(const Value& data, const Dez& dez) {
  const Value curve = Dez::growthFor(data, speciesOf(data, dez)["growthRate"].text());
  return std::max(0, Dez::levelForExperience(curve, dez.experience) - dez.level);
}

// Three levels gained cost 100 + 3 * 100 = 400. Ask before `withdraw`, which raises the level, so
// that the gain is 0 afterwards; `withdraw` itself takes no money.
int DayCare::price(const Value& data, const Dez& dez) { return FEE + FEE_PER_LEVEL * levelsGained(data, dez); }

Ref<Dez> DayCare::withdraw(Game& game, Table& save, std::string_view who) {
  Ref<Dez> dez = at(save, who);
  if (!dez) return nullptr;
  save.child("dayCare").set(who, {});
  const Value data = game.data, species = speciesOf(data, *dez);
  // Kept from before the raise, as the lower bound for the moves to learn.
  const int from = dez->level;
  dez->level += levelsGained(data, *dez);
  const int most = Dez::experienceForLevel(Dez::growthFor(data, species["growthRate"].text()), Dez::MAX_LEVEL);
  // `step` adds experience without a limit, so it is cut here to what the highest level needs.
  dez->experience = std::min(dez->experience, most);
  // From level 10 to 13 it learns the moves of 11, 12 and 13, in the order of the rows, and not
  // those of 10 again.
  const Table* rows = species["levelMoves"].table();
  for (size_t i = 1; rows && i <= rows->length(); ++i)
    if (const Value& row = rows->get(double(i)); row["level"].whole() > from && row["level"].whole() <= dez->level)
      learnWithoutAsking(*dez, data, row["move"].text());
  // Must come after the new level and before `enterBox`, which fills the HP up to `maxHp`.
  Dez::refreshStats(game, *dez);
  Boxes::enterBox(*dez, data);  // it comes back healed
  return dez;
}

// --- breeding

static Ref<Dez> eggOf(Game& game, std::string_view species, const Ref<Dvs>& dvs) {
  Dez::Options options;
  options.nickname = game.strings("EGG");
  // At least 1, since `Eggs::step` lowers it before it compares with 0. A value of 20 hatches at
  // the 20th check.
  options.happiness = std::clamp(game.dataset["kivvet"][species]["eggSteps"].whole(EGG_CYCLES), 1, 255);  // an egg: cycles until it hatches
  options.dvs = dvs;
  Ref<Dez> egg = Dez::make(game, species, EGG_LEVEL, options);
  if (egg) egg->isEgg = true;
  return egg;
}

static bool takesAnyShape(const Dez& dez) { return dez.species == species::DEZ_132; }

static bool shareGroup(const Value& data, const Dez& one, const Dez& other) {
  const Table *own = speciesOf(data, one)["eggGroups"].table(), *others = speciesOf(data, other)["eggGroups"].table();
  if (!own || !others) return false;
  for (const auto& [i, group] : *own)
    for (const auto& [j, same] : *others)
      if (group == same) return true;
  return false;
}

// One that takes any shape breeds with a partner of either gender or none, as long as that has egg
// groups, but not with another of its kind. All others need a male and a female with a group in
// common.
bool DayCare::canBreed(const Value& data, const Dez& one, const Dez& other) {
  if (isEgg(one) || isEgg(other)) return false;
  if (takesAnyShape(one) || takesAnyShape(other)) {
    const Dez& partner = takesAnyShape(one) ? other : one;
    return !takesAnyShape(partner) && speciesOf(data, partner)["eggGroups"].isTable();
  }
  const bool couple = (one.gender == "male" && other.gender == "female") || (one.gender == "female" && other.gender == "male");
  return couple && shareGroup(data, one, other);
}

// The first form of a species' family, from which the others evolve.
static std::string firstForm(const Value& data, std::string species) {
  auto evolvesInto = [](const Value& row, std::string_view into) {
    const Table* ways = row["evolutions"].table();
    for (size_t i = 1; ways && i <= ways->length(); ++i)
      if (ways->get(double(i))["species"] == into) return true;
    return false;
  };
  // Goes back one form in each round: C to B, then B to A. A round that finds nothing keeps the
  // species, and the limit ends the search even if evolutions form a circle.
  for (int generation = 0; generation < 3; ++generation)
    for (const auto& [id, row] : *data["kivvet"].table())
      if (evolvesInto(row, species)) {
        species = id.text();
        break;
      }
  return species;
}

static Ref<Dez> breed(Game& game, const Dez& one, const Dez& other) {
  const Value data = game.data;
  // The one that takes any shape counts as the father, so the egg gets its partner's species even
  // when the partner is male.
  const bool oneIsMother = takesAnyShape(other) || (!takesAnyShape(one) && one.gender == "female");
  const Dez &mother = oneIsMother ? one : other, &father = oneIsMother ? other : one;
  Ref<Dvs> dvs = Dez::randomDvs(game.services.chance);
  // Defense and special come from the father, while attack and speed stay random.
  if (father.dvs) {
    dvs->defense = father.dvs->defense;
    dvs->special = father.dvs->special;
  }
  Ref<Dez> egg = eggOf(game, firstForm(data, mother.species), dvs);
  if (!egg) return nullptr;
  // The father passes on those of his moves that the egg's species lists as egg moves. They can
  // push out the moves the egg has from its level.
  if (const Table* inherited = speciesOf(data, *egg)["eggMoves"].table())
    for (const auto& [i, id] : *inherited)
      for (int place = 1; const MoveEntry* move = father.move(place); ++place)
        if (id == move->id) learnWithoutAsking(*egg, data, move->id);
  return egg;
}

void DayCare::step(Game& game, Table& save) {
  if (!save.get("dayCare").isTable()) return;
  Ref<Dez> man = at(save, "man"), lady = at(save, "lady");
  // Experience grows with every step, also when only one is there or an egg is waiting.
  for (const Ref<Dez>& dez : {man, lady})
    if (dez) ++dez->experience;
  // An egg that isn't fetched stops further breeding until `takeEgg` removes it.
  if (!man || !lady || save.get("steps").whole() % CYCLE != 0 || !save.get("dayCare")["egg"].isNone()) return;
  if (canBreed(game.data, *man, *lady) && game.random(2) == 0) save.child("dayCare").set("egg", breed(game, *man, *lady));
}

Ref<Dez> DayCare::takeEgg(Table& save) {
  Ref<Dez> egg = Dez::from(save.get("dayCare")["egg"]);
  if (egg) save.child("dayCare").set("egg", {});
  return egg;
}

// --- eggs

Ref<Dez> Eggs::make(Game& game, std::string_view species) { return eggOf(game, species, nullptr); }

Ref<Dez> Eggs::step(Game&, Table& party, int steps) {
  if (steps % CYCLE != 0) return nullptr;
  Ref<Dez> hatches;
  for (int place = 1; Ref<Dez> dez = Dez::at(party, place); ++place) {
    if (!isEgg(*dez)) continue;
    // All eggs count down, but only the first at 0 is returned. The others stay at 0 and get their
    // turn at a later check, and so does this one if it isn't hatched.
    dez->happiness = std::max(0, dez->happiness - 1);
    if (dez->happiness == 0 && !hatches) hatches = dez;
  }
  return hatches;
}

void Eggs::hatch(Game& game, Dez& egg) {
  Table& save = *game.save;
  egg.isEgg.reset();
  egg.nickname.reset();
  // Until now this held the countdown, which would make it a very unhappy creature.
  egg.happiness = Dez().happiness;
  const Value map = game.dataset["gen2Maps"][save.get("player")["map"].text()];
  if (Dez::hasCaughtData(game.services.versions.active()))
    Dez::setCaughtData(egg, {Clock::daytime(game), save.get("player")["gender"], Dez::CAUGHT_EGG_LEVEL, map["landmark"].whole()});
  // Comes while the egg has no owner yet, since `stampOT` fills in only what is missing.
  Dez::stampOT(save, egg, game.services.chance);
  markCaught(save, egg);
}

}  // namespace gen2
