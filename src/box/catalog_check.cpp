// Describes creatures for display, and checks whether a game of their generation could have them.
#include <algorithm>
#include <cmath>

#include "base/format.hpp"
#include "box/catalog.hpp"
#include "box/metadata.hpp"
#include "box/store_check.hpp"
#include "core/game_version.hpp"
#include "gen2/creatures/dez.hpp"
#include "gen3/creatures/kivvet.hpp"

namespace box {

// A record answers with the first of these fields that is present, even if it holds 0, which
// callers take for an empty place.
Value Catalog::moveKey(const Value& move) {
  if (!move.isTable()) return move;
  for (const char* name : {"moveId", "id", "move", "name"})
    if (Value key = move[name]; !key.isNone()) return key;
  return {};
}

static bool isEmptyKey(const Value& key) { return key.isNone() || key == 0; }

// --- describing

static bool isShinyRecord(const CatalogData& data, const Value& dez) {
  const Value said = valueOr(dez["isShiny"], dez["shiny"]);
  if (data.generation == 3) {
    // otId holds both halves of the owner's number: 0x00020001 means public 1 and secret 2. A
    // separate otSecretId takes precedence over the upper half.
    const uint32_t owner = uint32_t(std::clamp(dez["otId"].number(), 0.0, 4294967295.0));
    return said.isNone()
               ? gen3::Kivvet::isShiny(Catalog::personalityOf(dez), int(owner & 0xFFFF), dez["otSecretId"].whole(int(owner >> 16)))
               : said.truthy();
  }
  // Generation 1, or a record without DVs, is shiny only if it says true outright. For generation
  // 2 with DVs, the DVs decide and the flag is ignored, whereas generation 3 believes the flag
  // first.
  if (data.generation == 1 || !dez["dvs"].isTable()) return said.is(true);
  return gen2::Dez::vanillaShiny(gen2::Dez::from(table({{"dvs", dez["dvs"]}}))->dvs.get());
}

static std::string typesOf(const CatalogData& data, const Value& dez, const Value& row) {
  // The edition's own data comes before what the record claims about itself: first the species
  // row, then the separate types table.
  Value types = row["types"];
  if (types.isNone()) types = data.types->get(dez["species"]);
  if (types.isNone()) types = dez["types"];
  if (!types.isTable()) return types.isNone() ? "" : toText(types);
  std::vector<std::string> names;
  for (int i = 1; !types[i].isNone(); ++i) {
    const std::string name = data.generation == 3 ? CatalogData::label(*data.typeNames, types[i]) : toText(types[i]);
    // A type that is listed twice is shown once, so the text is "Fire" and not "Fire / Fire".
    if (std::ranges::find(names, name) == names.end()) names.push_back(name);
  }
  std::string all;
  for (const std::string& name : names) all += (all.empty() ? "" : " / ") + name;
  return all;
}

Ref<Table> Catalog::describe(std::string_view version, const Value& dez) {
  const CatalogData& data = get(version);
  // Both lookups work for any generation, because tables that an edition does not use are empty.
  // The one that finds something supplies the name.
  const Value species = dez["species"], row = data.kivvet->get(species);
  std::string name(valueOr(data.names->get(species), row["name"]).text());
  if (name.empty()) name = species.isNone() ? "Unknown" : toText(species);
  const Value nickname = dez["nickname"], held = valueOr(dez["heldItem"], dez["item"]);
  std::string moves;
  if (const Table* known = dez["moves"].table())
    for (size_t i = 1; i <= known->length(); ++i)
      if (const Value key = moveKey(known->get(double(i))); !isEmptyKey(key))
        moves += (moves.empty() ? "" : ", ") + CatalogData::label(*data.moves, key);
  // Without a nickname the species name stands in. The level is only what the record says: it is
  // not worked out from experience here.
  Ref<Table> display = base::table({{"name", nickname.text().empty() ? Value(name) : nickname},
                                    {"species", name},
                                    {"national", valueOr(row["dex"], data.toNational->get(species))},
                                    {"level", dez["level"].whole()},
                                    {"types", typesOf(data, dez, row)},
                                    {"moves", moves},
                                    {"item", isEmptyKey(held) ? "" : CatalogData::label(*data.items, held)},
                                    {"shiny", isShinyRecord(data, dez)},
                                    {"egg", dez["isEgg"].is(true)}});
  Metadata::describe(data, dez, *display);
  return display;
}

// --- checking

static bool named(const CatalogData& data, const Value& name) {
  // Unused rows may be named with nothing but question marks or with the cartridge's blank name,
  // and neither counts as a real entry.
  return name.isText() && name.text().find_first_not_of('?') != std::string_view::npos && !(data.blankName == name);
}

bool Catalog::knownItem(const CatalogData& data, const Value& item) {
  const Value row = data.items->get(item);
  // In generation 3 a row may be the bare name. In the earlier ones a row that is not a table
  // means the item is unknown.
  return row.isTable() ? named(data, row["name"]) : data.generation == 3 && named(data, row);
}

static bool knownSpecies(const CatalogData& data, const Value& species) {
  // The highest national number of each generation, indexed by generation less one. Generation 3
  // also demands a real name, since its tables may have numbered rows that are unused.
  static constexpr int LAST[] = {151, 251, 386};
  const Value number = data.generation == 3 ? data.toNational->get(species) : data.kivvet->get(species)["dex"];
  return isWhole(number, 1, LAST[data.generation - 1]) && (data.generation < 3 || named(data, data.names->get(species)));
}

namespace {

struct MoveCount {
  int known = 0, unknown = 0;
};
MoveCount countMoves(const CatalogData& data, const Value& dez) {
  // A move is known if the edition's moves table has a row for it. Empty places count as neither
  // known nor unknown.
  MoveCount count;
  if (const Table* moves = dez["moves"].table())
    for (const auto& [place, move] : *moves)
      if (const Value key = Catalog::moveKey(move); !isEmptyKey(key)) ++(data.moves->get(key).isNone() ? count.unknown : count.known);
  return count;
}

int bounded(const Value& value, int low, int high) {
  // What is not a number becomes the lower bound. NaN needs its own test, because clamp would pass
  // it on and its conversion to int is undefined. Fractions round down: 31.7 becomes 31.
  const double number = value.number(low);
  return std::isnan(number) ? low : int(std::clamp(std::floor(number), double(low), double(high)));
}

bool allWithin(const Value& record, int most) {
  // A field that should be a table but is not counts as wrong, so the matching rule fires; an
  // empty table passes.
  if (!record.isTable()) return false;
  for (const auto& [key, value] : *record.table())
    if (!isWhole(value, 0, most)) return false;
  return true;
}

void boundAll(Table& dez, const char* field, int most) {
  const Value record = dez.get(field);
  if (!record.isTable()) {
    // There is nothing to clamp in a value that is not a table, so the field is removed, and the
    // rules accept a field that is absent.
    dez.set(field, {});
    return;
  }
  // The values go into a new table, so the one being walked does not change. With a limit of 31,
  // 40 becomes 31 and -3 becomes 0.
  const Ref<Table> now = table();
  for (const auto& [key, value] : *record.table()) now->set(key, bounded(value, 0, most));
  dez.set(field, now);
}

constexpr int MAX_EFFORT = 510;

double totalEffort(const Value& evs) {
  double sum = 0;
  if (const Table* all = evs.table())
    for (const auto& [stat, value] : *all) sum += isWhole(value, 0, 255) ? value.number() : 0;
  return sum;
}

void trimEffort(const CatalogData&, Table& dez) {
  // Each value must be within 0 to 255 before the sum is taken, or totalEffort would leave it out
  // and the excess would be too small.
  boundAll(dez, "evs", 255);
  Table* evs = dez.get("evs").table();
  if (!evs) return;
  std::vector<Value> stats;
  for (const auto& [stat, value] : *evs) stats.push_back(stat);
  // Largest first, with ties in table order. The order is fixed before anything is cut and does
  // not change as the values shrink.
  std::ranges::stable_sort(stats, [&](const Value& a, const Value& b) { return evs->get(a).number() > evs->get(b).number(); });
  int excess = int(totalEffort(Ref<Table>(evs))) - MAX_EFFORT;
  for (size_t i = 0; i < stats.size() && excess > 0; ++i) {
    // One stat gives up all it can before the next is touched. 255, 255 and 100 make 610, so the
    // first falls to 155 and the total is 510.
    const int has = evs->get(stats[i]).whole(), cut = std::min(has, excess);
    evs->set(stats[i], has - cut);
    excess -= cut;
  }
}

void keepKnownMoves(const CatalogData& data, Table& dez) {
  // Expects moves to be a list with at least one known move; check refuses the other cases that
  // would lead here.
  const Ref<Table> moves = dez.get("moves").table(), kept = list();
  const size_t length = moves->length();
  // Collects the old positions of the first four known moves. For 33, 999, 45 with 999 unknown
  // these are 1 and 3, and every parallel list is then cut down by the same positions.
  std::vector<size_t> places;
  for (size_t i = 1; i <= length && places.size() < 4; ++i)
    if (const Value key = Catalog::moveKey(moves->get(double(i))); !isEmptyKey(key) && !data.moves->get(key).isNone()) places.push_back(i);
  auto keep = [&](const char* field) {
    const Value old = dez.get(field);
    // A list whose length differs from that of the moves cannot be matched by position, so it is
    // left alone.
    if (!isList(old, length, length)) return;
    const Ref<Table> now = list();
    for (size_t place : places) now->append(old.table()->get(double(place)));
    dez.set(field, now);
  };
  for (const char* field : {"pp", "maxPp", "moves"}) keep(field);
  // The cartridge's places describe the moves before the cut, and movePlaces would go on matching
  // against them.
  if (Table* extra = dez.get("cartExtra").table()) extra->set("moveSlots", {});
}

// A check of one field, with its repair.
struct Rule {
  // Both ends are included.
  int first, last;  // the generations that it applies to
  const char* label;
  // wrong only reads the record, and mend runs only after wrong has said true. Neither lambda
  // captures anything, which lets them be plain function pointers in a constexpr table.
  bool (*wrong)(const CatalogData& data, const Value& dez);
  void (*mend)(const CatalogData& data, Table& dez);
};

template <int LOW, int HIGH>
bool outside(const Value& value) {
  // A missing field is acceptable; only a value that is present can be out of range.
  return !value.isNone() && !isWhole(value, LOW, HIGH);
}

// The order shows: fixes are listed in it, after the one for moves, and compatible quotes the
// first.
constexpr Rule RULES[] = {
    {1, 3, "remove unknown held item",
     [](const CatalogData& data, const Value& dez) {
       const Value held = valueOr(dez["heldItem"], dez["item"]);
       return !isEmptyKey(held) && !Catalog::knownItem(data, held);
     },
     [](const CatalogData&, Table& dez) {
       // A numeric field keeps its form and becomes 0, while any other is removed. item has to go
       // as well, since valueOr turns to it once heldItem is gone.
       dez.set("heldItem", dez.get("heldItem").isNumber() ? Value(0) : Value());
       dez.set("item", {});
     }},
    {1, 3, "set level within 1-100", [](const CatalogData&, const Value& dez) { return outside<1, 100>(dez["level"]); },
     [](const CatalogData&, Table& dez) { dez.set("level", bounded(dez.get("level"), 1, 100)); }},
    {3, 3, "cap IVs at 31", [](const CatalogData&, const Value& dez) { return !dez["ivs"].isNone() && !allWithin(dez["ivs"], 31); },
     [](const CatalogData&, Table& dez) { boundAll(dez, "ivs", 31); }},
    {3, 3, "cap EVs at 255 each, 510 total",
     [](const CatalogData&, const Value& dez) {
       const Value evs = dez["evs"];
       // The sum is tested separately because three stats of 255 are each valid but add up to 765.
       return !evs.isNone() && (!allWithin(evs, 255) || totalEffort(evs) > MAX_EFFORT);
     },
     trimEffort},
    {3, 3, "reset ability slot", [](const CatalogData&, const Value& dez) { return outside<0, 1>(dez["abilityNum"]); },
     [](const CatalogData&, Table& dez) { dez.set("abilityNum", 0); }},
    {3, 3, "cap friendship at 255", [](const CatalogData&, const Value& dez) { return outside<0, 255>(dez["friendship"]); },
     [](const CatalogData&, Table& dez) {
       dez.set("friendship", bounded(dez.get("friendship"), 0, 255));
       // happiness is a second copy of the same value in some records. It follows the mended
       // number, but is not added where it was absent.
       if (dez.has("happiness")) dez.set("happiness", dez.get("friendship"));
     }},
    {3, 3, "change ball to Kiv Ball", [](const CatalogData&, const Value& dez) { return outside<0, 12>(dez["kivball"]); },
     [](const CatalogData&, Table& dez) { dez.set("kivball", 4); }},
    {3, 3, "set met level within 0-100", [](const CatalogData&, const Value& dez) { return outside<0, 100>(dez["metLevel"]); },
     [](const CatalogData&, Table& dez) { dez.set("metLevel", bounded(dez.get("metLevel"), 0, 100)); }},
    {1, 2, "cap DVs at 15", [](const CatalogData&, const Value& dez) { return !dez["dvs"].isNone() && !allWithin(dez["dvs"], 15); },
     [](const CatalogData&, Table& dez) { boundAll(dez, "dvs", 15); }},
    {1, 2, "cap stat experience",
     [](const CatalogData&, const Value& dez) { return !dez["statExp"].isNone() && !allWithin(dez["statExp"], 65535); },
     [](const CatalogData&, Table& dez) { boundAll(dez, "statExp", 65535); }},
};

bool applies(const Rule& rule, const CatalogData& data, const Value& dez) {
  return data.generation >= rule.first && data.generation <= rule.last && rule.wrong(data, dez);
}

}  // namespace

// The fatal cases come first and end the check, so the rules see only a table with a known species
// and with moves that are absent or a list.
auto Catalog::check(std::string_view version, const Value& dez) -> Check {
  const CatalogData& data = get(version);
  if (!dez.isTable()) return {.fatal = "This Kivvet's data is missing."};
  if (!knownSpecies(data, dez["species"])) return {.fatal = "This Kivvet is not in the original games' Kivdex."};
  if (!dez["moves"].isNone() && !isList(dez["moves"], 0, ~size_t(0))) return {.fatal = "This Kivvet's moves are unreadable."};
  Check found;
  const MoveCount moves = countMoves(data, dez);
  // Removing the unknown moves would leave none. A creature with no moves at all has none unknown
  // either, and passes.
  if (moves.unknown && !moves.known) return {.fatal = "None of this Kivvet's moves exist in the original games."};
  // One entry covers both problems: with unknown moves and more than four known ones only the
  // removal is listed, though keepKnownMoves also stops at four.
  if (moves.unknown)
    found.fixes.push_back(*format("remove %d unknown move%s", moves.unknown, moves.unknown == 1 ? "" : "s"));
  else if (moves.known > 4)
    found.fixes.push_back("keep only 4 moves");
  for (const Rule& rule : RULES)
    if (applies(rule, data, dez)) found.fixes.push_back(rule.label);
  return found;
}

Result<Ref<Table>> Catalog::repair(std::string_view version, const Value& dez) {
  const Check found = check(version, dez);
  if (!found.fatal.empty()) return fail(found.fatal);
  const CatalogData& data = get(version);
  // The repair works on a deep copy, nested tables included, so the stored record stays as it was
  // if the caller discards the result.
  const Ref<Table> mended = deepCopy(dez).table();
  const MoveCount moves = countMoves(data, dez);
  if (moves.unknown || moves.known > 4) keepKnownMoves(data, *mended);
  // Rules are tested against the original and mend the copy, so one repair cannot hide or trigger
  // another, and what is done agrees with what check listed.
  for (const Rule& rule : RULES)
    if (applies(rule, data, dez)) rule.mend(data, *mended);
  return mended;
}

auto Catalog::compatible(const Value& entry, std::string_view version) -> Check {
  const core::Edition* edition = core::GameVersion::find(version);
  // An entry never changes generation here, and an edition that GameVersion does not know is
  // refused with the same text.
  if (!edition || !(entry["generation"] == edition->generation))
    return {.fatal = "This Kivvet must return to a game in its original generation."};
  // This has to come before check: with empty tables every species would look unknown, and the
  // message would blame the creature.
  if (!get(version).ready) return {.fatal = "Import that game's ROM before withdrawing."};
  Check found = check(version, entry["dez"]);
  // Only the first fix is quoted, as in "This Kivvet is illegal: cap IVs at 31.", while fixes
  // keeps the full list.
  if (found.fatal.empty() && !found.fixes.empty()) found.fatal = "This Kivvet is illegal: " + found.fixes[0] + ".";
  return found;
}

}  // namespace box
