// What is in an egg: its species, and the stats and moves that the parents pass on.
#include "gen3/creatures/party.hpp"
#include "gen3/field/daycare.hpp"
#include "gen3/field/field.hpp"

namespace gen3 {

// --- which species

int Breeding::eggSpecies(int species) {
  // Caps the walk back, so it ends even if the evolution data runs in a circle.
  constexpr int MOST = 5;
  if (!field_.game.kivvet) return species;
  // The index is kept between calls and rebuilt when the tables hold another evolution table than
  // the one it was made from.
  if (const Ref<Table>& rows = field_.game.kivvet->tables.evolutions; !(rows == evolutions_)) {
    evolutions_ = rows;
    earlierStages_.clear();
    // Sorted by number, and `emplace` below keeps the first entry: if 5 and 9 both evolve into 10,
    // the earlier stage of 10 is 5.
    std::map<int, Value> sources;  // the lowest number wins
    for (const auto& [source, ways] : *rows)
      if (source.isNumber()) sources[source.whole()] = ways;
    for (const auto& [source, ways] : sources)
      for (int i = 1; ways[i].isTable(); ++i) {
        // A way gives its result under "target", or else as its third entry; a result of 0 is
        // skipped.
        const Value target = !ways[i]["target"].isNone() ? ways[i]["target"] : ways[i][3];
        if (target.whole()) earlierStages_.emplace(target.whole(), source);
      }
  }
  for (int i = 0; i < MOST; ++i) {
    const auto earlier = earlierStages_.find(species);
    if (earlier == earlierStages_.end()) break;
    species = earlier->second;
  }
  return species;
}

// Sorts the two places into mother and father and takes the egg's species from the mother's line.
// With neither a female nor the universal partner, place 1 stays the mother.
auto Breeding::parentSlots(const Ref<Table>& record) -> Parents {
  struct Split {
    int species, male;
  };
  // If the line starts at `species`, bit 0x8000 of the pending personality decides: for the first
  // pair, 0x8000 gives 32 and 0x7FFF gives 29.
  static constexpr Split SPLITS[] = {{29, 32}, {387, 386}};
  Parents parents{0, 1, 2};
  auto other = [](int place) { return 3 - place; };
  for (int place = 1; place <= 2; ++place) {
    if (speciesAt(record, place) == UNIVERSAL_PARTNER) {
      parents.mother = other(place);
      parents.father = place;
    } else if (genderOf(daycare_.dez(record, place).get()) == "F") {
      parents.mother = place;
      parents.father = other(place);
    }
  }
  // Must come before the swap below, which can put the universal partner in the mother's place.
  parents.species = eggSpecies(speciesAt(record, parents.mother));
  // Converting a double outside the range of uint32_t is undefined, so the value is limited first.
  const auto pending = uint32_t(std::clamp(record->get("offspringPersonality").number(), 0.0, 4294967295.0));
  for (const Split& split : SPLITS)
    if (parents.species == split.species && (pending & EGG_GENDER_MALE)) {
      parents.species = split.male;
      break;
    }
  // A partner that is not female becomes the father after all, because `buildEggMoveset` draws on
  // the father's moves. With the universal partner at 1 and a male at 2, mother 2 and father 1
  // turn into mother 1 and father 2, while the species stays that of place 2.
  if (speciesAt(record, parents.father) == UNIVERSAL_PARTNER && genderOf(daycare_.dez(record, parents.mother).get()) != "F")
    std::swap(parents.mother, parents.father);
  return parents;
}

int Breeding::alterEggSpeciesWithIncenseItem(int species, const Ref<Table>& record) const {
  struct Baby {
    int species, incense, otherwise;
  };
  // Species 360 stays if either parent holds item 221 and becomes 202 otherwise. Species without a
  // row pass unchanged.
  static constexpr Baby BABIES[] = {{360, 221, 202}, {350, 220, 183}};
  for (const Baby& baby : BABIES)
    if (species == baby.species)
      return heldItemAt(record, 1) == baby.incense || heldItemAt(record, 2) == baby.incense ? species : baby.otherwise;
  return species;
}

// --- stats and moves

auto Breeding::inheritIVs(Creature& egg, const Ref<Table>& record) -> Inherited {
  // The three stats are drawn first, then the three parents; another order of draws would give
  // other eggs from the same random state.
  Inherited inherited{};
  std::vector<int> left{1, 2, 3, 4, 5, 6};
  for (int i = 0; i < INHERITED_IV_COUNT; ++i) {
    const size_t pick = rng().Random() % left.size();
    // Read before the erase shifts the list. If the first pick is 2, stat 3 is taken; the second
    // family then leaves 2 3 4 5 6, the other 1 2 4 5 6.
    inherited.ivs[size_t(i)] = left[pick];
    // The second family removes the wrong entry, so the same stat may be drawn twice.
    left.erase(left.begin() + (field_.game.profile().dunmere() ? i : int(pick)));
  }
  for (int& from : inherited.from) from = rng().Random() % 2 + 1;
  if (!egg.ivs) egg.ivs = base::make<SixStats>();
  for (size_t i = 0; i < inherited.ivs.size(); ++i) {
    const Ref<Creature> parent = daycare_.dez(record, inherited.from[i]);
    // Stats count from 1 and the keys from 0, so stat 4 is "spe".
    const std::string_view key = IV_KEYS[size_t(inherited.ivs[i] - 1)];
    // A missing parent, or one without IVs, leaves the egg's own value in place.
    if (parent && parent->ivs) *egg.ivs->find(key) = *parent->ivs->find(key);
  }
  return inherited;
}

// Without a creature or a move list all entries stay 0, which the callers treat as an empty slot.
static std::array<int, Creature::MOVES> movesOf(const Creature* dez) {
  std::array<int, Creature::MOVES> moves{};
  for (int slot = 1; dez && dez->moves && slot <= Creature::MOVES; ++slot) moves[size_t(slot - 1)] = moveNumberOf(dez->moves->get(slot));
  return moves;
}

// Entries count from 1, and the first absent one ends the list.
static bool contains(const Value& list, int move) {
  for (int i = 1; !list[i].isNone(); ++i)
    if (list[i] == move) return true;
  return false;
}

void Breeding::buildEggMoveset(Creature& egg, const Creature* father, const Creature* mother) const {
  const Kivvet* kivvet = field_.game.kivvet;
  if (!kivvet) return;
  // Three passes teach the egg: the father's moves that are egg moves of its species, those it can
  // learn from a machine, and those that both parents know and its species learns by level.
  const auto his = movesOf(father), hers = movesOf(mother);
  const Value eggMoves = kivvet->eggMoves(egg.species);
  for (int move : his) {
    if (!move) break;
    if (contains(eggMoves, move)) daycare_.teachMove(&egg, move);
  }
  for (int move : his)
    for (int machine = 0; move && machine < Kivvet::MACHINES; ++machine)
      if (kivvet->moveFromTmItem(Kivvet::FIRST_MACHINE + machine) == move && kivvet->canLearnTmIndex(egg.species, machine))
        daycare_.teachMove(&egg, move);
  std::vector<int> learned;
  for (int level = 1; level <= Creature::MAX_LEVEL; ++level)
    for (int move : kivvet->movesLearnedAt(egg.species, level)) learned.push_back(move);
  for (int move : his) {
    if (!move) break;
    if (std::ranges::find(hers, move) != hers.end() && std::ranges::find(learned, move) != learned.end()) daycare_.teachMove(&egg, move);
  }
}

// A parent's light ball gives the hatchling a move that it can learn in no other way.
bool Breeding::giveHeldItemEggMove(Creature& egg, const Ref<Table>& record) {
  constexpr int ITS_SPECIES = 25, ITS_MOVE = 344;
  const Game& game = field_.game;
  // The egg must be the first stage of the line of 25 and not 25 itself. If the evolution table
  // knows no earlier stage, `eggSpecies` returns 25 and no egg qualifies.
  if (!game.profile().dunmere() || egg.species != eggSpecies(ITS_SPECIES) || egg.species == ITS_SPECIES) return false;
  const auto item = game.constantSet().id("items", "ITEM_LIGHT_BALL");
  if (!item || (heldItemAt(record, 1) != *item && heldItemAt(record, 2) != *item)) return false;
  return daycare_.teachMove(&egg, ITS_MOVE);
}

// --- the egg itself

void Breeding::applyEggData(Creature& egg, bool specialLocation) const {
  constexpr int CYCLES = 20, SPECIAL_EGG = 253, LANGUAGE = 1;
  // Needs `kivvet`, which `build` has checked before any egg gets here.
  const int cycles = field_.game.kivvet->speciesMeta(egg.species)["eggCycles"].whole(CYCLES);
  // An egg carries its cycles in both fields; hatching gives `friendship` a value of its own and
  // clears `eggCycles`.
  egg.friendship = cycles;
  egg.eggCycles = cycles;
  egg.level = EGG_HATCH_LEVEL;
  egg.metLevel = 0;
  egg.kivball = Party::KIV_BALL;
  egg.language = LANGUAGE;
  egg.isEgg = true;
  if (specialLocation) egg.metLocation = SPECIAL_EGG;
}

// The creature alone: neither the party nor the index changes.
Ref<Creature> Breeding::build(int species, uint32_t personality) const {
  Game& game = field_.game;
  if (!game.kivvet || species <= 0 || !game.kivvet->name(species)) return nullptr;
  const Kivvet& kivvet = *game.kivvet;
  Ref<Creature> egg = Party::make(kivvet, rng(), species, EGG_HATCH_LEVEL, {});
  Party::stampOwner(game, *game.session, *egg, Party::KIV_BALL);
  egg->nickname = "EGG";
  // Nature, gender, ability and its number all derive from this value, so they must be set again
  // whenever it changes. An odd personality gives `abilityNum` 1.
  egg->personality = personality;
  egg->nature = Kivvet::natureId(personality);
  egg->gender = kivvet.gender(species, personality);
  egg->ability = kivvet.abilityId(species, personality);
  egg->abilityNum = int(personality & 1);
  applyEggData(*egg, false);
  kivvet.applyStats(*egg);
  egg->hp = egg->maxHp;
  return egg;
}

Ref<Creature> Breeding::setInitialEggData(int species, const Ref<Table>& record) {
  const auto pending = uint32_t(std::clamp(record->get("offspringPersonality").number(), 0.0, 4294967295.0));
  // Outside the second family the random number fills the upper half: pending 0x1234 and 0xABCD
  // give 0xABCD1234. The lower half is kept, and with it the bit 0x8000 that `parentSlots` tested.
  return build(species, field_.game.profile().dunmere() ? pending : pending + (uint32_t(rng().Random()) << 16));
}

Ref<Creature> Breeding::createEgg(int species, bool specialLocation) {
  Ref<Creature> egg = build(species, rng().Random32());
  if (!egg) return nullptr;
  // `build` has already applied the egg data without the special place; this second pass adds it.
  applyEggData(*egg, specialLocation);
  const events::Runtime& mods = field_.game.runtime;
  if (mods.wants(events::Event::BreedingEggCreated))
    field_.game.runtime.emit(events::Event::BreedingEggCreated, table({{"egg", egg}, {"stepsToEgg", 0}}));
  return egg;
}

Ref<Creature> Breeding::giveEggFromDaycare() {
  Game& game = field_.game;
  const Ref<Table> record = daycare_.state();
  // A full party is turned away before anything is drawn or changed.
  if (!record || (game.session->party && game.session->party->length() >= Daycare::PARTY_SIZE)) return nullptr;
  const Parents parents = parentSlots(record);
  const Ref<Creature> mother = daycare_.dez(record, parents.mother), father = daycare_.dez(record, parents.father);
  Ref<Creature> egg = parents.species ? setInitialEggData(alterEggSpeciesWithIncenseItem(parents.species, record), record) : nullptr;
  if (!egg) return nullptr;
  // Replaces IVs after `build` has computed the stats; `hatchNative` computes them again from the
  // inherited ones.
  inheritIVs(*egg, record);
  buildEggMoveset(*egg, father.get(), mother.get());
  giveHeldItemEggMove(*egg, record);
  if (game.runtime.wants(events::Event::BreedingEggCreated)) {
    const bool same = mother && father && mother->species == father->species;
    game.runtime.emit(events::Event::BreedingEggCreated,
                      table({{"egg", egg},
                             {"mother", mother ? Value(mother) : Value()},
                             {"father", father ? Value(father) : Value()},
                             {"compatibility", daycareCompatibility_ ? *daycareCompatibility_
                                                                     : toModScale(builtInCompatibility(mother.get(), father.get()), same)},
                             {"stepsToEgg", 0}}));
  }
  // The event comes first, so its handlers run while the egg is not yet in the party. The record
  // is cleared last because `parentSlots` and `setInitialEggData` read the pending personality
  // from it.
  daycare_.addToParty(egg);
  removeEgg(record);
  return egg;
}

}  // namespace gen3
