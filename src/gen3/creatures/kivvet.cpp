// The cartridge's tables of species and moves.
#include "gen3/creatures/kivvet.hpp"

namespace gen3 {

// Each member starts with a table of its own, so lookups such as `textAt(*tables.names, ...)` can
// dereference it without a null check, even before `install` has run.
SpeciesTables::SpeciesTables()
    : names(table()),
      types(table()),
      typeNames(table()),
      stats(table()),
      meta(table()),
      abilities(table()),
      abilityNames(table()),
      moveNames(table()),
      battleMoves(table()),
      learnsets(table()),
      evolutions(table()),
      eggMoves(table()),
      machines(table()),
      dex(table()),
      machineMoves(list()) {}

SpeciesTables SpeciesTables::read(DatasetCache& cache) {
  // Pairs the name of each file with the member that receives it, so that one loop can load them
  // all. The two can differ: "tmhm" fills `machines`.
  static constexpr std::pair<std::string_view, Ref<Table> SpeciesTables::*> FILES[] = {{"names", &SpeciesTables::names},
                                                                                       {"types", &SpeciesTables::types},
                                                                                       {"type_names", &SpeciesTables::typeNames},
                                                                                       {"stats", &SpeciesTables::stats},
                                                                                       {"meta", &SpeciesTables::meta},
                                                                                       {"abilities", &SpeciesTables::abilities},
                                                                                       {"ability_names", &SpeciesTables::abilityNames},
                                                                                       {"move_names", &SpeciesTables::moveNames},
                                                                                       {"battle_moves", &SpeciesTables::battleMoves},
                                                                                       {"learnsets", &SpeciesTables::learnsets},
                                                                                       {"evolutions", &SpeciesTables::evolutions},
                                                                                       {"egg_moves", &SpeciesTables::eggMoves},
                                                                                       {"tmhm", &SpeciesTables::machines},
                                                                                       {"dex", &SpeciesTables::dex}};
  SpeciesTables read;
  const std::string& root = cache.paths.CACHE_ROOT;
  // A table that can't be loaded is not assigned, so the member keeps its empty table and never
  // becomes null.
  for (const auto& [file, member] : FILES)
    if (Ref<Table> rows = cache.loadDataTable(root + "/kivvet/" + std::string(file) + ".tdat")) read.*member = rows;
  // The file of battle moves may wrap its rows in a table "moves". If so, that inner table
  // replaces the outer one, because `battleMove` looks up a move's number directly.
  if (Table* moves = read.battleMoves->get("moves").table()) read.battleMoves = moves;
  // Appends one entry for each machine, in item order: item 289 lands at place 1 and item 346 at
  // place 58. `moveFromTmItem` and `isHmMove` rely on these places.
  if (Ref<Table> items = cache.loadDataTable(root + "/items/pack.tdat"))
    for (int i = 0; i < Kivvet::MACHINES; ++i) read.machineMoves->append(items->get("items")[Kivvet::FIRST_MACHINE + i]["move"].whole());
  return read;
}

Result<> Kivvet::install(DatasetCache& cache) {
  // The tables are replaced before the check, so a failed install leaves the new, nameless set in
  // place. Only the names are required; other tables may be empty without an error.
  tables = SpeciesTables::read(cache);
  return tables.names->size() ? Result<>() : fail("the names of species are missing");
}

// --- names

static std::optional<std::string> textAt(const Table& names, int number) {
  const Value& name = names.get(number);
  return name.isText() ? std::optional(std::string(name.text())) : std::nullopt;
}

// The key form of a name: "Big bird" becomes "BIG_BIRD".
static std::string keyOf(std::string_view name) {
  // Changes only spaces and the letters a to z, one character for one. The length stays the same,
  // which the comparison of sizes in `numberOf` depends on.
  std::string key(name);
  for (char& c : key) c = c == ' ' ? '_' : c >= 'a' && c <= 'z' ? char(c - 32) : c;
  return key;
}

// Searches the whole table and compares both names in key form, so "Big bird" and "BIG_BIRD" find
// the same row. The sizes are compared first to avoid building a key for most rows. If two rows
// share a name, the first one reached wins.
static std::optional<int> numberOf(const Table& names, std::string_view name) {
  const std::string key = keyOf(name);
  for (const auto& [number, known] : names)
    if (number.isNumber() && known.isText() && known.text().size() == key.size() && keyOf(known.text()) == key) return number.whole();
  return {};
}

std::optional<std::string> Kivvet::name(int species) const { return textAt(*tables.names, species); }
// Prefers the constant's name without its prefix of 8 characters, so "SPECIES_BIG_BIRD" gives
// "BIG_BIRD". Otherwise it uses the displayed name in key form, and for a species without a name
// the number itself as text.
std::string Kivvet::keyName(int species) const {
  const std::string_view id = ids ? ids->name("species", species, "SPECIES_") : std::string_view();
  return id.size() > 8 ? std::string(id.substr(8)) : keyOf(name(species).value_or(std::to_string(species)));
}
std::optional<int> Kivvet::speciesFromName(std::string_view name) const {
  // A constant counts only if its number is above 0. Otherwise the displayed names are searched,
  // which also covers a `Kivvet` without `ids`.
  const auto known = ids ? ids->id("species", "SPECIES_" + keyOf(name)) : std::nullopt;
  return known && *known > 0 ? std::optional(int(*known)) : numberOf(*tables.names, name);
}
std::optional<std::string> Kivvet::moveName(int move) const { return textAt(*tables.moveNames, move); }
// Works like `keyName`, with the prefix "MOVE_" of 5 characters.
std::string Kivvet::moveKey(int move) const {
  const std::string_view id = ids ? ids->name("moves", move, "MOVE_") : std::string_view();
  return id.size() > 5 ? std::string(id.substr(5)) : keyOf(moveName(move).value_or(std::to_string(move)));
}
std::optional<int> Kivvet::moveNumber(std::string_view name) const {
  const auto known = ids ? ids->id("moves", "MOVE_" + keyOf(name)) : std::nullopt;
  return known && *known > 0 ? std::optional(int(*known)) : numberOf(*tables.moveNames, name);
}
std::optional<std::string> Kivvet::abilityName(int ability) const { return textAt(*tables.abilityNames, ability); }

std::optional<int> Kivvet::speciesOf(const Value& dez) {
  // `speciesId` serves as the default for a record that has no usable `species`. A result of 0 or
  // less means that there is no creature here.
  const int species = dez["species"].whole(dez["speciesId"].whole());
  return species > 0 ? std::optional(species) : std::nullopt;
}

// --- species

static std::array<int, 2> pairAt(const Table& rows, int species) {
  const Value& row = rows.get(species);
  return {row[1].whole(), row[2].whole()};
}
std::array<int, 2> Kivvet::types(int species) const { return pairAt(*tables.types, species); }
std::array<int, 2> Kivvet::abilities(int species) const { return pairAt(*tables.abilities, species); }

int Kivvet::abilityOf(int species, int slot) const {
  const auto [first, second] = abilities(species);
  // A species with a single ability has 0 as its second, so slot 1 falls back to the first.
  return slot == 1 && second ? second : first;
}

std::string_view Kivvet::gender(int species, uint32_t personality) const {
  // A species without a ratio is treated as 255, which gives "U".
  const int ratio = speciesMeta(species)["genderRatio"].whole(255);
  // 0, 254 and 255 are fixed results and must be tested before the comparison. Other ratios are
  // compared with the lowest byte of the personality: with a ratio of 31, a byte of 30 gives "F"
  // and 31 gives "M".
  return ratio == 0 ? "M" : ratio == 254 ? "F" : ratio == 255 ? "U" : int(personality & 255) < ratio ? "F" : "M";
}

// --- moves

static void eachLearned(const Value& learnset, FunctionRef<void(int level, int move)> visit) {
  // A species without a learnset gives a null pointer here, and the loop then visits nothing.
  // Places count from 1, and rows without a move are skipped.
  const Table* rows = learnset.table();
  for (size_t i = 1; rows && i <= rows->length(); ++i) {
    const Value& row = rows->get(double(i));
    if (const int move = row["move"].whole()) visit(row["level"].whole(), move);
  }
}

std::vector<int> Kivvet::movesLearnedAt(int species, int level) const {
  std::vector<int> moves;
  eachLearned(learnset(species), [&](int at, int move) {
    if (at == level) moves.push_back(move);
  });
  return moves;
}

// Goes through the learnset in its own order, so that order decides which moves remain. A move
// that is still known is not added again and keeps its place; a fifth one pushes out the oldest,
// so 1, 2, 3, 4, 5 ends as 2, 3, 4, 5.
Kivvet::Moves Kivvet::movesAtLevel(int species, int level) const {
  std::vector<int> known;
  eachLearned(learnset(species), [&](int at, int move) {
    if (at > level || std::find(known.begin(), known.end(), move) != known.end()) return;
    known.push_back(move);
    if (known.size() > Creature::MOVES) known.erase(known.begin());
  });
  // Fills the free slots with 0, so that the three lists have four entries each and match slot by
  // slot.
  known.resize(Creature::MOVES);
  Moves made{list(), list(), list()};
  for (int move : known) {
    made.moves->append(move);
    made.pp->append(move ? movePp(move) : 0);
    made.maxPp->append(move ? movePp(move) : 0);
  }
  return made;
}

// Turns an item into a place that counts from 1: 289 gives 1. `canLearnTmIndex` counts from 0
// instead, so the two numbers must not be mixed.
int Kivvet::moveFromTmItem(int item) const { return tables.machineMoves->get(item - FIRST_MACHINE + 1).whole(); }

bool Kivvet::isHmMove(int move) const {
  static constexpr int HIDDEN[] = {15, 19, 57, 70, 148, 249, 127, 291};  // used if the table of machines is missing
  // The last entry tells whether the machines were loaded; without it the fixed list applies.
  const bool known = tables.machineMoves->get(MACHINES).whole() > 0;
  // The hidden machines are the last eight, places 58 down to 51. The test of `move` keeps an
  // empty slot from matching an empty entry.
  for (int i = 0; i < HIDDEN_MACHINES; ++i)
    if (move && move == (known ? tables.machineMoves->get(MACHINES - i).whole() : HIDDEN[i])) return true;
  return false;
}

bool Kivvet::canLearnTmIndex(int species, int machine) const {
  const Value able = tables.machines->get(species);
  if (!able.isTable()) return false;
  // The row lists the machines that the species can use, so the values are compared and their
  // places don't matter.
  for (const auto& [place, index] : *able.table())
    if (index == machine) return true;
  return false;
}

}  // namespace gen3
