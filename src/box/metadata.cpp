/*
 * Fills the details of a creature's page and then turns them into labelled rows of text.
 * `describe` reads the stored record `dez` with the tables of its generation and writes into
 * `display`; helpers work out gender, ability, moves and meeting place. `summary` takes a whole
 * entry later and reads mostly the finished `display`, going back to `dez` for IVs, DVs, EVs and
 * ribbons. A field name written by the first must therefore match the one read by the second.
 * Absent values stay absent in `display` and become "Not recorded" or "?" only as text.
 */
#include "box/metadata.hpp"

#include <algorithm>

#include "gen2/creatures/gender.hpp"
#include "gen3/creatures/ribbons.hpp"

namespace box {
namespace {

// A row may be a table with a `name` or the name itself. A key without a row comes back as its own
// text, so an unknown id still shows as a number instead of vanishing.
Value nameOf(const Table& rows, const Value& key) {
  if (key.isNone()) return {};
  const Value row = rows.get(key);
  return row.isTable() ? valueOr(row["name"], toText(key)) : valueOr(row, toText(key));
}

// Generation 1 and species without a numeric ratio get no gender. Generation 2 derives it from the
// attack and speed DVs. Generation 3 compares the low byte of the personality with the ratio: at
// ratio 127, a byte of 126 gives "Female" and 127 gives "Male". The fixed ratios are settled
// before that comparison, because they are markers and not thresholds.
Value genderOf(const CatalogData& data, const Value& dez) {
  static constexpr std::string_view NAMES[] = {"Genderless", "Female", "Male"};
  const Value species = dez["species"], ratio = (data.generation == 3 ? data.meta : data.kivvet)->get(species)["genderRatio"];
  if (!ratio.isNumber() || data.generation == 1) return {};
  using gen2::Gender;
  if (ratio == Gender::NEITHER) return NAMES[0];
  bool female = ratio == Gender::ALL_FEMALE;
  if (data.generation == 2)
    female = Gender::of(ratio.whole(), dez["dvs"]["attack"].whole(), dez["dvs"]["speed"].whole()) == "female";
  else if (!(ratio == Gender::ALL_MALE) && !female)
    female = int(Catalog::personalityOf(dez) & 255) < ratio.whole();
  return NAMES[female ? 1 : 2];
}

// A recorded `abilityNum` decides the slot; without it the lowest bit of the personality does.
// Slot 1 means the second of the pair, and a species whose second ability is absent or 0 falls
// back to the first.
Value abilityOf(const CatalogData& data, const Value& dez) {
  const Value pair = data.abilities->get(dez["species"]);
  const int slot = dez["abilityNum"].whole(int(Catalog::personalityOf(dez) & 1));
  Value ability = pair[slot == 1 ? 2 : 1];
  if (ability.isNone() || ability == 0) ability = pair[1];
  return nameOf(*data.abilityNames, ability);
}

Ref<Table> moveDetails(const CatalogData& data, const Value& dez) {
  auto rows = list();
  const std::vector<int> places = Catalog::movePlaces(dez);
  const Table* moves = dez["moves"].table();
  for (size_t i = 1; moves && i <= moves->length(); ++i) {
    const Value move = moves->get(double(i)), key = Catalog::moveKey(move);
    // Empty places are skipped, so the resulting rows are numbered without gaps and may no longer
    // match the positions in `dez["moves"]`.
    if (key.isNone() || key == 0) continue;
    // The PP Ups can be stored under several names; the first one present wins, the per-creature
    // list coming last.
    Value ups = move["ppUps"];
    for (const Value& other : {move["ppUp"], move["ppBonuses"], dez["ppBonuses"][int(i)]}) ups = valueOr(ups, other);
    // The packed byte holds two bits for each move, the first move lowest. With 27 (binary
    // 00011011), place 1 gives 3, place 2 gives 2, place 3 gives 1 and place 4 gives 0. It is
    // indexed by the move's place and not by `i`, as the two may differ.
    const int bonus = ups.isNone() ? dez["ppBonusesPacked"].whole() >> 2 * (std::min(places[i - 1], 4) - 1) & 3 : ups.whole();
    const Value base = data.moveRow(key)["pp"];
    // Each PP Up adds a fifth of the base: 35 with 2 ups gives 35 + 70 / 5 = 49. The clamp keeps
    // an odd record from raising this beyond three ups, and a recorded `maxPp` still takes
    // precedence.
    const Value most = base.isNumber() ? Value(base.whole() + base.whole() * std::clamp(bonus, 0, 3) / 5) : Value();
    rows->append(table({{"name", nameOf(*data.moves, key)},
                        {"pp", valueOr(move["pp"], dez["pp"][int(i)])},
                        {"maxPP", valueOr(move["maxPp"], most)},
                        {"ppUps", bonus}}));
  }
  return rows;
}

void placeOf(const CatalogData& data, const Value& dez, Table& display) {
  if (data.generation == 2) {
    const Value landmark = dez["caughtLocation"];
    display.set("location", landmark.isNone() ? Value() : Value("Landmark " + toText(landmark)));
    display.set("metLevel", dez["caughtLevel"]);
    return;
  }
  // The name in the record goes before the one in the catalog; a place known only by number
  // becomes "Location 12" and an absent one stays absent.
  const Value place = dez["metLocation"], known = data.locations->get(place)["name"];
  const Value named = valueOr(dez["metLocationName"], known);
  display.set("location", named.isNone() && !place.isNone() ? Value("Location " + toText(place)) : named);
  display.set("metLevel", dez["metLevel"]);
  display.set("metGame", dez["metGame"]);
  display.set("ball", nameOf(*data.items, valueOr(dez["kivball"], dez["ball"])));
}

}  // namespace

void Metadata::describe(const CatalogData& data, const Value& dez, Table& display) {
  // Sets `field` to the first source that is present, so the order of the names is their priority.
  auto copy = [&](const char* field, std::initializer_list<const char*> sources) {
    Value found;
    for (const char* source : sources) found = valueOr(found, dez[source]);
    display.set(field, found);
  };
  copy("trainer", {"otName", "ot"});
  copy("trainerId", {"otId", "trainerId"});
  copy("secretId", {"otSecretId"});
  copy("friendship", {"friendship", "happiness"});
  copy("experience", {"exp", "experience"});
  for (const char* field : {"contest", "ribbons", "kivrus", "championRibbon"}) copy(field, {field});
  copy("fateful", {"modernFatefulEncounter"});
  display.set("gender", genderOf(data, dez));
  if (data.generation == 3) {
    const int nature = int(Catalog::personalityOf(dez) % 25);
    display.set("natureId", nature);
    display.set("nature", NATURES[nature]);
    display.set("ability", abilityOf(data, dez));
    display.set("markings", dez["markings"].whole());
    // Must be set before the stats below, which are computed from the level in `display`.
    display.set("level", Catalog::levelOf(data, dez));
  }
  if (data.generation > 1) placeOf(data, dez, display);

  const Ref<Table> computed = Catalog::statsOf(data, dez, display.get("level").whole());
  // Stats recorded in `dez` serve when none can be computed. They are copied deeply so that
  // `display` doesn't share a table with the record, and the empty table at the end lets the
  // lookups below find nothing without a special case.
  const Value stats = computed ? Value(computed) : dez["stats"].isTable() ? deepCopy(dez["stats"]) : Value(table());
  display.set("stats", stats);
  for (const auto& [field, own] : {std::pair("hp", "maxHp"), {"attack", "attack"}, {"defense", "defense"}, {"speed", "speed"}})
    display.set(field, valueOr(stats[field], dez[own]));
  display.set("special", stats["special"]);
  display.set("spAtk", valueOr(valueOr(stats["spAtk"], stats["specialAttack"]), dez["spAtk"]));
  display.set("spDef", valueOr(valueOr(stats["spDef"], stats["specialDefense"]), dez["spDef"]));
  display.set("moveDetails", moveDetails(data, dez));
}

// --- as rows of text

static std::string told(const Value& value) { return value.isNone() ? "Not recorded" : toText(value); }

static std::string joined(const std::vector<std::string>& parts, const char* between) {
  std::string all;
  for (const std::string& part : parts) all += (all.empty() ? "" : between) + part;
  return all;
}

// `record` must be a table. Sorting the finished parts makes the text independent of the table's
// own order, for example "attack 15 · speed 7".
static std::string fields(const Value& record, const char* nothing) {
  std::vector<std::string> parts;
  for (const auto& [key, value] : *record.table()) parts.push_back(toText(key) + " " + toText(value));
  std::ranges::sort(parts);
  return parts.empty() ? nothing : joined(parts, " · ");
}

// `gen3::Ribbons` reads from a typed creature, so a temporary one is made that carries nothing but
// the ribbons.
static std::string ribbonsOf(const Value& dez) {
  const auto typed = make<gen3::Creature>();
  typed->set("ribbons", dez["ribbons"]);
  std::vector<std::string> won;
  for (std::string_view key : gen3::Ribbons::COUNTED)
    if (const int count = gen3::Ribbons::get(*typed, key))
      won.push_back(std::string(key) + (count > 1 ? " ×" + std::to_string(count) : ""));
  return won.empty() ? "None" : joined(won, ", ");
}

auto Metadata::summary(const Value& entry) -> std::vector<Row> {
  struct Line {
    const char *label, *field;
    int first;  // the first generation that records it
  };
  static constexpr Line LINES[] = {{"Original Trainer", "trainer", 1},
                                   {"Trainer ID", "trainerId", 1},
                                   {"Secret ID", "secretId", 3},
                                   {"Experience", "experience", 1},
                                   {"Gender", "gender", 2},
                                   {"Friendship / egg cycles", "friendship", 2},
                                   {"Nature", "nature", 3},
                                   {"Ability", "ability", 3},
                                   {"Kiv Ball", "ball", 3},
                                   {"Met game", "metGame", 3},
                                   {"Markings", "markings", 3},
                                   {"Met location", "location", 2},
                                   {"Met level", "metLevel", 2},
                                   {"Kivrus", "kivrus", 2}};
  const Value display = entry["display"], dez = entry["dez"];
  const int generation = entry["generation"].whole();
  std::vector<Row> rows;
  // Lines that the entry's generation can't have are left out altogether, while a missing value in
  // a line that applies reads "Not recorded".
  for (const Line& line : LINES)
    if (generation >= line.first) rows.push_back({line.label, told(display[line.field])});
  auto number = [](const Value& value) { return value.isNone() ? "?" : toText(value); };
  for (int i = 1; display["moveDetails"][i].isTable(); ++i) {
    const Value move = display["moveDetails"][i];
    rows.push_back({told(move["name"]), number(move["pp"]) + " / " + number(move["maxPP"]) + " PP · " + toText(move["ppUps"]) + " PP Ups"});
  }
  const bool third = generation == 3;
  const std::pair<const char*, Value> tables[] = {{"Stats", display["stats"]},
                                                  {"IVs", dez["ivs"]},
                                                  {"DVs", dez["dvs"]},
                                                  {third ? "EVs" : "Stat experience", dez[third ? "evs" : "statExp"]},
                                                  {"Contest", display["contest"]}};
  // `label` is bound by reference, so its address identifies the fourth row, whose empty table
  // means "All zero". Binding by value would break this test, and a row inserted before that one
  // has to change the index.
  for (const auto& [label, record] : tables)
    if (record.isTable()) rows.push_back({label, fields(record, &label == &tables[3].first ? "All zero" : "Not recorded")});
  if (!third) return rows;
  rows.push_back({"Ribbons", ribbonsOf(dez)});
  rows.push_back({"Fateful encounter", told(display["fateful"])});
  return rows;
}

}  // namespace box
