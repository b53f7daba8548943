// Creates creatures, and keeps what follows from their species and DVs up to date.
#include "gen2/creatures/dez.hpp"

#include <cmath>

#include "creatures/letter_form.hpp"
#include "creatures/record_of.hpp"
#include "gen2/creatures/gender.hpp"

namespace gen2 {

using creatures::LetterForm;
using creatures::recordOf;
using events::Hook;

// A wild creature carries nothing in 192 of 256 cases. Of the rest, 20 in 256 have the second
// item, about 2% of all, and the others the first.
static constexpr int WILD_NO_ITEM_THRESHOLD = 192, WILD_ITEM2_THRESHOLD = 20;  // of 256
static constexpr int MANY_PP = 99;                                             // more than any move has

// --- records from files

static Ref<MoveEntry> moveFrom(const Value& value) {
  Ref<MoveEntry> move = recordOf<MoveEntry>(value);
  if (!move) {  // only the id was given
    move = make<MoveEntry>();
    move->id = value.text();
  }
  if (!value["pp"].isNumber()) move->pp = move->maxPp ? move->maxPp : MANY_PP;  // full; `repairMoves` cuts it to what there is
  return move;
}

// A value that isn't a table gives the creature it already holds, or null. A table gives a new
// object, so whoever wants changes to last must put it back, as `at` and `visitField` do.
Ref<Dez> Dez::from(const Value& value) {
  if (!value.isTable()) return value.as<Dez>();
  Ref<Dez> dez = recordOf<Dez>(value);
  // The nested records and the moves are built one by one, because the code here works on typed
  // objects and not on plain tables.
  dez->dvs = recordOf<Dvs>(value["dvs"]);
  dez->statExp = recordOf<StatExp>(value["statExp"]);
  dez->stats = recordOf<Stats>(value["stats"]);
  dez->moves = list();
  if (const Table* moves = value["moves"].table())
    for (size_t i = 1; i <= moves->length(); ++i) dez->moves->append(moveFrom(moves->get(double(i))));
  // Files may hold any number, so level and DVs are brought into their ranges. DVs that are absent
  // stay absent.
  dez->level = std::clamp(dez->level, 1, MAX_LEVEL);
  if (Dvs* dvs = dez->dvs.get())
    for (auto* dv : {&dvs->attack, &dvs->defense, &dvs->speed, &dvs->special, &dvs->specialAttack, &dvs->specialDefense})
      if (*dv) *dv = std::clamp(**dv, 0, MAX_DV);
  return dez;
}

// After the first call the list holds the object itself, so later calls give the same one and
// changes to it are kept.
Ref<Dez> Dez::at(Table& list, int place) {
  const Value there = list.get(place);
  Ref<Dez> dez = from(there);
  if (there.isTable()) list.set(place, dez);
  return dez;
}

// --- values that follow from its DVs

// Limits numbers of mods and old files, so that the formulas stay inside an int.
static int bounded(int number) { return std::clamp(number, 0, 65535); }

// There is one special DV for both special stats. Records that only have the split ones give the
// attack half first, then the defense half.
static int specialDv(const Dvs& dvs) { return dvs.special.value_or(dvs.specialAttack.value_or(dvs.specialDefense.value_or(0))); }

// HP has no DV of its own: it is made of the lowest bits of the other four. Attack 15, defense 10,
// speed 10 and special 10 give 8 + 0 + 0 + 0 = 8; four odd DVs give 15.
int Dez::hpDv(const Dvs& dvs) {
  auto low = [](const std::optional<int>& dv) { return dv.value_or(0) & 1; };
  return 8 * low(dvs.attack) + 4 * low(dvs.defense) + 2 * low(dvs.speed) + low(specialDv(dvs));
}

Ref<Stats> Dez::statsOf(const Value& base, const Dvs& dvs, int level, const StatExp* earned) {
  level = bounded(level);
  auto stat = [&](const char* name, std::optional<int> dv, std::optional<int> experience) {
    // The root is rounded up, so 65535 would give 256; the limit keeps it at 255.
    const int root = std::min(255, int(std::ceil(std::sqrt(bounded(experience.value_or(0))))));
    // Base 100, DV 15, root 255 and level 50: (2 * 115 + 63) * 50 / 100 = 146, and 151 with the 5.
    // The 64 bits are needed because the limits of `bounded` still allow products beyond an int.
    return int((2 * int64_t(bounded(base[name].whole(1)) + bounded(dv.value_or(0))) + root / 4) * level / 100) + 5;
  };
  auto word = [&](auto field) { return earned ? std::optional(earned->*field) : std::nullopt; };
  // A common special experience counts for both stats and goes before the split values.
  auto special = [&](const std::optional<int> StatExp::*own) -> std::optional<int> {
    return !earned ? std::nullopt : earned->special ? earned->special : earned->*own;
  };
  // Inside members of `Dez`, a plain `make` would find `Dez::make`, hence the `base::`.
  auto stats = base::make<Stats>();
  // HP gets the level and 5 more on top: the 151 of the example above would be 206.
  stats->hp = stat("hp", hpDv(dvs), word(&StatExp::hp)) + 5 + level;
  stats->attack = stat("attack", dvs.attack, word(&StatExp::attack));
  stats->defense = stat("defense", dvs.defense, word(&StatExp::defense));
  stats->speed = stat("speed", dvs.speed, word(&StatExp::speed));
  stats->specialAttack = stat("specialAttack", specialDv(dvs), special(&StatExp::specialAttack));
  stats->specialDefense = stat("specialDefense", specialDv(dvs), special(&StatExp::specialDefense));
  return stats;
}

// Defense, speed and special must be exactly 10, and attack must have its second bit set: 2, 3, 6,
// 7, 10, 11, 14 or 15. An absent DV doesn't match.
bool Dez::vanillaShiny(const Dvs* dvs) {
  return dvs && dvs->defense == 10 && dvs->speed == 10 && specialDv(*dvs) == 10 && (dvs->attack.value_or(0) & 3) >= 2;
}

std::string_view Dez::vanillaGender(const Value& species, const Dvs& dvs) {
  return Gender::of(species["genderRatio"].whole(Gender::NEITHER), dvs.attack.value_or(0), dvs.speed.value_or(0));
}

bool Dez::isShiny(Game& game, const Ref<Dvs>& dvs, std::string_view species, const Value& def, std::optional<int> level) {
  // The table of arguments is built only when some mod listens.
  if (!game.runtime.wantsHook(Hook::ShinyRoll)) return vanillaShiny(dvs.get());
  const Value arguments[] = {table({{"dvs", dvs}, {"species", species}, {"def", def}, {"level", level ? Value(*level) : Value()}})};
  // Reads the DVs from the arguments and not from outside, so that a mod can pass on changed ones.
  // `genderOf` does the same.
  auto builtIn = [](Args a) { return Results(vanillaShiny(recordOf<Dvs>(argument(a, 0)["dvs"]).get())); };
  return game.runtime.call(Hook::ShinyRoll, builtIn, arguments)[0].truthy();
}

std::string Dez::genderOf(Game& game, const Value& def, const Ref<Dvs>& dvs, std::string_view species, std::optional<int> level) {
  auto byBirth = [](const Value& ofSpecies, const Ref<Dvs>& own) { return std::string(vanillaGender(ofSpecies, own ? *own : Dvs())); };
  if (!game.runtime.wantsHook(Hook::GenderRoll)) return byBirth(def, dvs);
  const Value arguments[] = {table({{"def", def},
                                    {"dvs", dvs},
                                    {"ratio", def["genderRatio"]},
                                    {"species", species.empty() ? def["id"] : Value(species)},
                                    {"level", level ? Value(*level) : Value()}})};
  auto builtIn = [&](Args a) { return Results(byBirth(argument(a, 0)["def"], recordOf<Dvs>(argument(a, 0)["dvs"]))); };
  const std::string answer(game.runtime.call(Hook::GenderRoll, builtIn, arguments)[0].text());
  // Any other answer of a mod is ignored in favour of the gender from the DVs.
  return answer == "male" || answer == "female" || answer == "unknown" ? answer : byBirth(def, dvs);
}

// Only one species has letters, and without DVs there is none to work out.
static std::optional<int> letterOf(const Dez& dez) {
  if (dez.species != LetterForm::SPECIES || !dez.dvs) return {};
  const Dvs& dvs = *dez.dvs;
  return LetterForm::letterFromDVs(dvs.attack.value_or(0), dvs.defense.value_or(0), dvs.speed.value_or(0), specialDv(dvs));
}

// --- creating one

std::optional<std::string> Dez::wildItem(const Value& species, bool force, Random& random) {
  auto item = [&](int place) -> std::optional<std::string> {
    const Value id = species["items"][place];
    return id.isText() ? std::optional(std::string(id.text())) : std::nullopt;
  };
  // Takes the first item without a draw, so a forced item leaves the random numbers where they
  // were.
  if (force) return item(1);
  if (random.draw(0, 255) < WILD_NO_ITEM_THRESHOLD) return {};
  return item(random.draw(0, 255) < WILD_ITEM2_THRESHOLD ? 2 : 1);
}

Ref<Dvs> Dez::randomDvs(Random& random) {
  auto dvs = base::make<Dvs>();
  for (auto* dv : {&dvs->attack, &dvs->defense, &dvs->speed, &dvs->special}) *dv = random.draw(0, MAX_DV);
  return dvs;
}

Ref<Dez> Dez::make(Game& game, std::string_view species, int level, const Options& options) {
  const Value data = game.data, def = data["kivvet"][species];
  if (!def.isTable()) return nullptr;
  // A caller's own source serves both the item and the DVs. The item is drawn first, so changing
  // the order would give other creatures for the same sequence of numbers.
  Random& random = options.random ? *options.random : game.services.chance;
  auto dez = base::make<Dez>();
  dez->species = species;
  dez->name = def["name"].text(species);
  dez->nickname = options.nickname;
  dez->level = std::clamp(level, 1, MAX_LEVEL);
  // A wild creature ignores `options.item`.
  dez->item = options.wild ? wildItem(def, options.forceItem, random) : options.item;
  dez->dvs = options.dvs ? options.dvs : randomDvs(random);
  // This also writes into DVs handed in by the caller, since the object is shared and not copied.
  dez->dvs->hp = hpDv(*dez->dvs);
  dez->statExp = options.statExp ? options.statExp : base::make<StatExp>();
  // A zero here would hide split values, because `statsOf` prefers the common one. So it is set
  // only when there is no special attack experience.
  if (!dez->statExp->special && !dez->statExp->specialAttack) dez->statExp->special = 0;
  // Needs the DVs, level and stat experience from above, and gives the `maxHp` below.
  dez->stats = statsOf(def["baseStats"], *dez->dvs, dez->level, dez->statExp.get());
  dez->experience = experienceForLevel(growthFor(data, def["growthRate"].text()), dez->level);
  dez->kivrus = options.kivrus.value_or(0);
  dez->maxHp = dez->stats->hp;
  dez->hp = options.hp.value_or(dez->maxHp);
  dez->types = def["types"];
  dez->moves = options.moves ? options.moves : movesAtLevel(def, dez->level, data);
  dez->happiness = options.happiness.value_or(dez->happiness);
  dez->caughtLevel = options.caughtLevel.value_or(dez->level);
  dez->caughtTime = options.caughtTime;
  dez->caughtLocation = options.caughtLocation;
  dez->caughtByGender = options.caughtByGender;
  dez->shiny = options.shiny || isShiny(game, dez->dvs, species, def, dez->level);
  dez->gender = genderOf(game, def, dez->dvs, species, dez->level);
  // Reads species and DVs from the creature itself, so both must be set by now.
  dez->formLetter = letterOf(*dez);
  return dez;
}

// --- keeping it up to date

void Dez::syncIdentity(Game& game, Dez& dez) {
  const Value def = game.dataset["kivvet"][dez.species];
  // For an unknown species the stored name, types and gender stay as they are.
  if (!def.isTable()) return;
  dez.name = def["name"].text(dez.species);
  if (def["types"].isTable()) dez.types = def["types"];
  if (!dez.dvs) return;
  dez.gender = genderOf(game, def, dez.dvs, dez.species, dez.level);
  // Once shiny, it stays so, even if its DVs alone wouldn't make it shiny.
  dez.shiny = dez.shiny || isShiny(game, dez.dvs, dez.species, def, dez.level);
  dez.formLetter = letterOf(dez);
}

void Dez::refreshStats(Game& game, Dez& dez) {
  const Value base = game.dataset["kivvet"][dez.species]["baseStats"];
  if (!base.isTable()) {  // its cartridge or its mod is missing; screens still need numbers
    if (!dez.stats) dez.stats = base::make<Stats>();
    return;
  }
  if (dez.volatiles && dez.volatiles->preTransform) return;  // showing it must not undo its transformation
  syncIdentity(game, dez);
  dez.stats = statsOf(base, dez.dvs ? *dez.dvs : Dvs(), dez.level, dez.statExp.get());
  dez.maxHp = dez.stats->hp;
  // HP is only cut, not raised: with 30 HP left and a maximum that grows from 40 to 45, it keeps
  // 30.
  dez.hp = std::min(dez.hpLeft(), dez.maxHp);
}

// Removes what is no creature and closes the gaps, since a gap would end the list for those behind it.
static void removeGaps(const Value& list) {
  Table* places = list.table();
  if (!places) return;
  // A copy, because the table changes below. The places are sorted by number, so 1, 3 and 4 become
  // 1, 2 and 3 in the same order.
  std::vector<std::pair<double, Value>> there;
  for (const auto& [place, dez] : *places)
    if (place.isNumber()) there.emplace_back(place.number(), dez);
  std::ranges::stable_sort(there, {}, &std::pair<double, Value>::first);
  // All places are emptied before anything is appended, so that the list starts at 1 again. Keys
  // that aren't numbers stay.
  for (const auto& [place, dez] : there) places->set(place, {});
  for (const auto& [place, dez] : there)
    if (dez.isTable() || dez.as<Dez>()) places->append(dez);
}

void Dez::syncSaveIdentity(Game& game, Table& save) {
  // Must come first, since `eachOf` walks only as far as the list's length.
  removeGaps(save.get("party"));
  if (const Table* boxes = save.get("boxes").table())
    for (const auto& [number, box] : *boxes) removeGaps(box);
  eachSaveDez(save, [&](Dez& dez) {
    syncIdentity(game, dez);
    // Runs after the loading of moves, whose missing PP may have been filled with `MANY_PP`.
    repairMoves(dez, game.data);
    if (!dez.stats) refreshStats(game, dez);  // a tool may have left them out
  });
}

// `at` also turns plain tables into creatures on the way, so after a visit the save holds objects.
static void eachOf(const Value& list, FunctionRef<void(Dez&)> visit) {
  if (Table* creatures = list.table())
    for (int place = 1; place <= int(creatures->length()); ++place)
      if (Ref<Dez> dez = Dez::at(*creatures, place)) visit(*dez);
}

static void visitField(const Value& record, const char* field, FunctionRef<void(Dez&)> visit) {
  Table* holder = record.table();
  Ref<Dez> dez = holder ? Dez::from(holder->get(field)) : nullptr;
  if (!dez) return;
  // Put back before the visit, so that what `visit` changes lands in the save.
  holder->set(field, dez);
  visit(*dez);
}

void Dez::eachSaveDez(Table& save, FunctionRef<void(Dez& dez)> visit) {
  eachOf(save.get("party"), visit);
  if (Ref<Table> boxes = save.get("boxes").table())
    for (const auto& [number, box] : *boxes) eachOf(box, visit);
  // The two in care lie in a place of their own under "dez", while the egg lies directly in
  // `dayCare`.
  if (Ref<Table> care = save.get("dayCare").table()) {
    visitField(care->get("man"), "dez", visit);
    visitField(care->get("lady"), "dez", visit);
    visitField(care, "egg", visit);
  }
  visitField(save.get("daycare"), "dez", visit);  // where older saves have it
}

std::string Dez::displayName(const Dez* dez) {
  if (!dez) return "?";
  if (dez->nickname && !dez->nickname->empty()) return *dez->nickname;
  return !dez->name.empty() ? dez->name : !dez->species.empty() ? dez->species : "?";
}

void Dez::stampOT(Table& save, Dez& dez, Random& random) {
  Table* player = save.get("player").table();
  if (!player) return;
  // A player without a number gets one here. It is stored, so that all later creatures get the
  // same.
  if (!player->get("id").isNumber()) player->set("id", random.draw(0, 65535));
  // Fills in only what is missing, so an owner who is already there stays.
  if (Value name = player->get("name"); !dez.ot && name.isText()) dez.ot = name.text();
  if (!dez.otName) dez.otName = dez.ot;
  // A traded creature without a number is left without one, as the player's would be wrong.
  if (!dez.traded.value_or(false) && !dez.otId) dez.otId = player->get("id").whole();
}

// --- moves

static std::optional<int> basePp(const Value& data, std::string_view move) {
  // None means the move is unknown, which callers treat differently from 0 PP.
  const Value pp = data["moves"][move]["pp"];
  return pp.isNumber() ? std::optional(bounded(pp.whole())) : std::nullopt;
}
// A fifth of the base, but at most 7: 25 gives 5, 35 gives 7, and 40 gives 7 and not 8.
static int bonusOf(int basePp) { return std::min(basePp / 5, 7); }

int Dez::ppUpsOf(const MoveEntry& move, const Value& data) {
  if (move.ppUps) return std::clamp(*move.ppUps, 0, 3);
  // Without a stored count it is worked out from the maximum: base 25 and maximum 35 are 10 more,
  // at 5 each, so 2. A difference that doesn't divide evenly counts as none, and a bonus of 0 is
  // ruled out before the division.
  const int base = basePp(data, move.id).value_or(0), more = bounded(move.maxPp) - base, bonus = bonusOf(base);
  return more > 0 && bonus > 0 && more % bonus == 0 ? std::min(more / bonus, 3) : 0;
}

int Dez::maxPpOf(const MoveEntry& move, const Value& data) {
  auto base = basePp(data, move.id);
  // Base 40 with three PP Ups gives 40 + 3 * 7 = 61. An unknown move keeps its stored maximum, or
  // its present PP if it has none.
  return base ? *base + ppUpsOf(move, data) * bonusOf(*base) : move.maxPp ? move.maxPp : move.pp;
}

void Dez::restoreAllPp(Dez& dez, const Value& data) {
  for (int place = 1; MoveEntry* move = dez.move(place); ++place) {
    move->pp = maxPpOf(*move, data);
    // The maximum of an unknown move is left alone, since there is nothing to check it against.
    if (basePp(data, move->id)) move->maxPp = move->pp;
  }
}

void Dez::repairMoves(Dez& dez, const Value& data) {
  for (int place = 1; MoveEntry* move = dez.move(place); ++place) {
    if (!basePp(data, move->id)) continue;
    // Must come before the new maximum, because `ppUpsOf` may read the count from the old one. A
    // count of 0 is written only where one was stored.
    if (int ups = ppUpsOf(*move, data); ups > 0 || move->ppUps) move->ppUps = ups;
    move->maxPp = maxPpOf(*move, data);
    // This is where the provisional `MANY_PP` of a loaded move shrinks to its real maximum.
    move->pp = std::clamp(move->pp, 0, move->maxPp);
  }
}

Ref<MoveEntry> Dez::newMove(const Value& data, std::string_view id) {
  auto move = base::make<MoveEntry>();
  move->id = id;
  move->pp = move->maxPp = basePp(data, id).value_or(0);
  return move;
}

// Goes through the rows as if it had levelled up: each new move goes to the end, and a fifth
// pushes out the oldest. Rows above the level are skipped, so they needn't come last.
Ref<Table> Dez::movesAtLevel(const Value& species, int level, const Value& data) {
  std::vector<std::string_view> known;
  const Table* rows = species["levelMoves"].table();
  for (size_t i = 1; rows && i <= rows->length(); ++i) {
    const Value& row = rows->get(double(i));
    const std::string_view move = row["move"].text();
    // A move it knows at that point isn't added twice, but one that was pushed out can come back
    // through a later row.
    if (row["level"].whole() > level || move.empty() || std::find(known.begin(), known.end(), move) != known.end()) continue;
    known.push_back(move);
    if (known.size() > MOVES) known.erase(known.begin());
  }
  auto moves = list();
  for (std::string_view move : known) moves->append(newMove(data, move));
  return moves;
}

// --- its own state, while it is transformed

static const PreTransform* before(const Dez& dez) { return dez.volatiles ? dez.volatiles->preTransform.get() : nullptr; }

// The list from before a transformation goes first, then the one from before a mimicked move, then
// the present one. It is the stored list and not a copy, so changes to it reach the creature.
Ref<Table> Dez::ownMoves(const Dez& dez) {
  const PreTransform* own = before(dez);
  if (own && own->moves) return own->moves;
  if (dez.volatiles && dez.volatiles->mimicMoves) return dez.volatiles->mimicMoves;
  return dez.moves ? dez.moves : list();
}

// Without a transformation, `partySpecies` goes before the present species.
std::string Dez::ownSpecies(const Dez& dez) {
  const PreTransform* own = before(dez);
  return own && !own->species.empty() ? own->species : dez.partySpecies.value_or(dez.species);
}

Ref<Dez> Dez::copyOf(const Dez& dez) {
  auto copy = base::make<Dez>();
  copy->copyFrom(dez);
  // `copyFrom` alone isn't enough for what lies behind references: DVs, stats and moves are made
  // anew, so that changing the copy leaves the source alone.
  if (dez.dvs) copy->dvs = base::make<Dvs>(*dez.dvs);
  if (dez.statExp) copy->statExp = base::make<StatExp>(*dez.statExp);
  if (dez.stats) copy->stats = base::make<Stats>(*dez.stats);
  copy->moves = list();
  for (int place = 1; const MoveEntry* move = dez.move(place); ++place) copy->moves->append(base::make<MoveEntry>(*move));
  copy->volatiles = nullptr;
  return copy;
}

Ref<Dez> Dez::atRest(const Ref<Dez>& dez) {
  // Without a battle's effects this returns the same object, not a copy.
  if (!dez || !dez->volatiles) return dez;
  auto kept = base::make<Dez>();
  kept->copyFrom(*dez);
  kept->moves = ownMoves(*dez);
  if (const PreTransform* own = before(*dez)) {
    kept->species = own->species;
    kept->types = own->types;
    kept->shiny = own->shiny;
    if (own->stats) {
      kept->stats = base::make<Stats>(*own->stats);
      // A transformation keeps the creature's own HP, so this stat comes from the present stats
      // and not from the saved ones. `writeStats` keeps it there.
      kept->stats->hp = dez->stats ? dez->stats->hp : dez->maxHp;
    }
  }
  kept->volatiles = nullptr;
  return kept;
}

void Dez::writeStats(Dez& dez, const Ref<Stats>& stats) {
  const PreTransform* own = before(dez);
  if (!own || !own->stats) {
    dez.stats = stats;
    return;
  }
  // While it is transformed, new stats go to the saved ones and the borrowed ones stay in use.
  // Only HP is written to the present stats, where `atRest` looks for it, and the saved HP keeps
  // its old value.
  const int hp = own->stats->hp;
  own->stats->copyFrom(*stats);
  own->stats->hp = hp;
  if (!dez.stats) dez.stats = base::make<Stats>();
  dez.stats->hp = stats->hp;
}

// A letter without an entry of its own falls back to the species.
Value Dez::pictured(const Value& species, std::optional<int> letter) {
  const Value own = letter ? species["letters"][*letter] : Value();
  return own.isTable() ? own : species;
}

// --- the KIVDEX

void markSeen(Table& save, std::string_view species) { save.child("kivdex").child("seen").set(species, true); }

void markCaught(Table& save, const Dez& dez) {
  // The species from before a transformation counts, not the one it looks like.
  const std::string species = Dez::ownSpecies(dez);
  markSeen(save, species);
  save.child("kivdex").child("caught").set(std::string_view(species), true);
  if (!dez.formLetter || species != LetterForm::SPECIES) return;
  Ref<Table> letters = save.get("formLetterDex").table();
  // The list is created with the first letter, and each letter enters it once, in the order of
  // catching.
  if (!letters) save.set("formLetterDex", letters = list());
  for (const auto& [place, letter] : *letters)
    if (letter == *dez.formLetter) return;
  letters->append(*dez.formLetter);
}

}  // namespace gen2
