/*
 * Gathers the generated tables of an edition into one CatalogData, and works out levels, moves and
 * stats of a creature's record from it. get reads an edition once and keeps the result until
 * reset; the static functions take that data as an argument and read no files. Generation 3
 * spreads a species over several tables, while generations 1 and 2 keep it in one row of kivvet,
 * hence the branches on the generation.
 */
#include "box/catalog.hpp"

#include "base/save_serializer.hpp"
#include "core/game_version.hpp"
#include "creatures/growth.hpp"
#include "creatures/stats.hpp"
#include "gen2/creatures/dez.hpp"
#include "gen3/creatures/growth.hpp"

namespace box {

// --- names

std::string CatalogData::normalized(std::string_view name) {
  // "Mud-Slap 2" becomes "MUDSLAP2". Bytes from 128 up stay as they are, so accented letters still
  // count but keep their case.
  std::string made;
  for (char c : name)
    if (uint8_t(c) >= 128 || (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z'))
      made += c;
    else if (c >= 'a' && c <= 'z')
      made += char(c - 32);
  return made;
}

static std::string textOf(const Value& value) { return value.isText() ? std::string(value.text()) : value.isNumber() ? toText(value) : ""; }

static std::string nameIn(const Value& row, const Value& key) {
  // Some tables have a record for each key and others just the name, so both forms are accepted.
  const std::string name = textOf(row.isTable() ? row["name"] : row);
  return name.empty() ? textOf(key) : name;
}
std::string CatalogData::label(const Table& rows, const Value& key) { return nameIn(rows.get(key), key); }

Value CatalogData::findKey(const Table& rows, std::string_view name) {
  const std::string wanted = normalized(name);
  Value found;
  for (const auto& [key, row] : rows) {
    if (normalized(nameIn(row, key)) != wanted) continue;
    // A second match makes the name ambiguous, and no key is better than an arbitrary one.
    if (!found.isNone()) return {};
    found = key;
  }
  return found;
}

CatalogData CatalogData::as(int other) const {
  CatalogData seen = *this;
  seen.generation = other;
  return seen;
}

// --- reading caches

Ref<Table> Catalog::table(std::string_view version, std::string_view path) {
  SaveSerializer::Limits limits;
  limits.allowArray = true;
  // The path looks like "torvane/data/generated/moves.tdat". A file that is absent and one that
  // cannot be decoded both end as null.
  const auto text = read_(std::string(version) + "/data/generated/" + std::string(path) + ".tdat");
  const auto rows = text ? SaveSerializer::decode(*text, limits) : fail("");
  return rows ? *rows : nullptr;
}

const CatalogData& Catalog::get(std::string_view version) {
  if (const auto known = known_.find(version); known != known_.end()) return known->second;
  // The entry is in the map before it is filled. Map nodes do not move when others are added, so
  // the returned reference holds until reset clears the map.
  CatalogData& data = known_[std::string(version)];
  data.version = version;
  const core::Edition* edition = core::GameVersion::find(version);
  // An edition that GameVersion does not know is treated as generation 1.
  data.generation = edition ? edition->generation : 1;
  // Gives the named part if the file has it, otherwise the whole file, otherwise an empty table,
  // but not null.
  auto rows = [&](std::string_view path, const char* part = nullptr) {
    Ref<Table> all = table(version, path);
    if (Table* inner = all && part ? all->get(part).table() : nullptr) return Ref<Table>(inner);
    return all ? all : base::table();
  };
  // Each branch below fills only its own tables. The rest must be empty rather than null, because
  // lookups dereference them without a check. moves and items are absent here since both branches
  // set them.
  for (Ref<Table>* each :
       {&data.names, &data.toNational, &data.toSpecies, &data.types, &data.typeNames, &data.stats, &data.meta, &data.abilities,
        &data.abilityNames, &data.battleMoves, &data.locations, &data.learnsets, &data.kivvet, &data.byNational})
    *each = base::table();
  if (data.generation == 3) {
    const std::string folder = "gba/kivvet/";
    data.names = rows(folder + "names");
    data.toNational = rows(folder + "national", "toNational");
    data.toSpecies = rows(folder + "national", "toSpecies");
    data.moves = rows(folder + "move_names");
    data.battleMoves = rows(folder + "battle_moves", "moves");
    data.types = rows(folder + "types");
    data.typeNames = rows(folder + "type_names");
    data.stats = rows(folder + "stats");
    data.meta = rows(folder + "meta");
    data.learnsets = rows(folder + "learnsets");
    data.abilities = rows(folder + "abilities");
    data.abilityNames = rows(folder + "ability_names");
    data.items = rows("gba/items/pack", "items");
    data.locations = rows("gba/region_map/map_sections", "sections");
    data.ready = data.names->size() > 0;
  } else {
    data.kivvet = rows("kivvet");
    data.moves = rows("moves");
    data.items = rows("items");
    for (const auto& [key, row] : *data.kivvet)
      if (row["dex"].isNumber()) data.byNational->set(row["dex"], key);
    data.ready = data.kivvet->size() > 0;
  }
  data.catchRateItems = code("catchRateItems");
  data.blankName = code("blankName");
  data.giftTrainer = code("giftTrainer");
  return data;
}

// --- creatures

int Catalog::experienceAt(const CatalogData& data, const Value& species, int level) {
  if (data.generation == 3) return gen3::Growth::expForLevel(data.meta->get(species)["growthRate"].whole(), level);
  return creatures::Growth::expForLevel(data.kivvet->get(species)["growthRate"].text(), level);
}

int Catalog::levelOf(const CatalogData& data, const Value& dez) {
  // A stored level wins. Only generation 3 falls back on the experience, and then needs a numeric
  // growth rate as well.
  if (!dez["level"].isNone() || data.generation != 3) return dez["level"].whole();
  const Value rate = data.meta->get(dez["species"])["growthRate"];
  return rate.isNumber() && dez["exp"].isNumber() ? gen3::Growth::levelForExp(rate.whole(), dez["exp"].whole()) : 0;
}

uint32_t Catalog::personalityOf(const Value& dez) {
  // Converting a double outside the range of uint32_t is undefined, so such numbers give 0. NaN
  // fails both comparisons and ends there too.
  const double number = dez["personality"].number();
  return number >= 0 && number < 4294967296.0 ? uint32_t(number) : 0;
}

// A cartridge's record may have empty places between moves, and stores PP bonuses by place.
std::vector<int> Catalog::movePlaces(const Value& dez) {
  const Value cartridge = dez["cartExtra"]["moveSlots"]["moves"];
  const Table* moves = dez["moves"].table();
  std::vector<int> places;
  // The cursor walks the cartridge's four places alongside the moves. With places 33, 0, 45, 0 and
  // moves 33, 45 the result is 1, 3: the empty second place is skipped. A move that does not match
  // keeps its own index and leaves the cursor where it is.
  int cursor = 1;
  for (size_t i = 1; moves && i <= moves->length(); ++i) {
    const Value key = moveKey(moves->get(double(i)));
    int place = int(i);
    if (cartridge.isTable() && !key.isNone() && !(key == 0)) {
      while (cursor <= 4 && cartridge[cursor] == 0) ++cursor;
      if (cursor <= 4 && cartridge[cursor] == key) place = cursor++;
    }
    places.push_back(place);
  }
  return places;
}

std::vector<KnownMove> Catalog::movesOf(const CatalogData& data, const Value& dez) {
  std::vector<KnownMove> known;
  const Table* moves = dez["moves"].table();
  const std::vector<int> places = movePlaces(dez);
  for (size_t i = 1; moves && i <= moves->length(); ++i) {
    const Value move = moves->get(double(i));
    const Value id = moveKey(move);
    if (id.isNone() || id == 0) continue;
    // The bonus is looked for in the move itself, then in the list by index, and last in the
    // packed number, which has two bits for each place on the cartridge. A packed 0x21 gives 1 for
    // place 1 and 2 for place 3.
    Value bonus;
    for (const char* name : {"ppUps", "ppUp", "ppBonuses"})
      if (bonus.isNone() && move.isTable()) bonus = move[name];
    if (bonus.isNone()) bonus = dez["ppBonuses"][double(i)];
    if (bonus.isNone() && places[i - 1] <= 4) bonus = dez["ppBonusesPacked"].whole() >> 2 * (places[i - 1] - 1) & 3;
    const Value pp = move.isTable() && move["pp"].isNumber() ? move["pp"] : dez["pp"][double(i)];
    const int base = data.moveRow(id)["pp"].whole();
    const int ups = std::clamp(bonus.whole(), 0, 3);
    // Without recorded PP the move counts as full. The product comes before the division: base 35
    // with 2 bonuses gives 35 + 70 / 5 = 49.
    known.push_back({id, pp.whole(base + base * ups / 5), ups});
  }
  return known;
}

Ref<Table> Catalog::statsOf(const CatalogData& data, const Value& dez, int level) {
  if (data.generation == 3) {
    const Value base = data.stats->get(dez["species"]);
    if (!base.isTable() || level < 1) return nullptr;
    auto bounded = [](const Value& number) { return std::clamp(number.whole(), 0, 255); };  // tolerates broken records
    level = std::min(level, 255);
    const int nature = int(personalityOf(dez) % 25);
    auto value = [&](const char* key) {
      // Integer division drops the fraction at each step, so the order matters. Base 100, IV 31,
      // EV 252 at level 50: (200 + 31 + 63) * 50 / 100 = 147.
      return (2 * base[key].whole() + bounded(dez["ivs"][key]) + bounded(dez["evs"][key]) / 4) * level / 100;
    };
    // The two names follow different conventions: "spd" is special defense in the record but speed
    // for natureStatPercent. From a value of 147, a percentage of 110 gives 152 * 110 / 100 = 167.
    auto stat = [&](const char* key, const char* of) { return (value(key) + 5) * gen3::Growth::natureStatPercent(nature, of) / 100; };
    // National number 292 has 1 HP at any level.
    const int hp = data.nationalOf(dez["species"]) == 292 ? 1 : value("hp") + level + 10;
    return base::table({{"hp", hp},
                        {"attack", stat("atk", "atk")},
                        {"defense", stat("def", "def")},
                        {"speed", stat("spe", "spd")},
                        {"spAtk", stat("spa", "spAtk")},
                        {"spDef", stat("spd", "spDef")}});
  }
  const Value row = data.kivvet->get(dez["species"]);
  if (!row["baseStats"].isTable()) return nullptr;
  if (data.generation == 1) return creatures::Stats::calc(row, level, dez["dvs"], dez["statExp"])->toTable();
  // Only the two fields that the formula needs go into the typed record. If it comes back without
  // DVs, a default set stands in, because statsOf takes them by reference.
  const Ref<gen2::Dez> typed = gen2::Dez::from(base::table({{"dvs", dez["dvs"]}, {"statExp", dez["statExp"]}}));
  const Ref<gen2::Dvs> dvs = typed->dvs ? typed->dvs : make<gen2::Dvs>();
  return gen2::Dez::statsOf(row["baseStats"], *dvs, level, typed->statExp.get())->toTable();
}

Ref<Table> Catalog::lastLearned(const CatalogData& data, const Value& species, int level) {
  const Value row = data.kivvet->get(species);
  const Value learnset = data.generation == 3 ? data.learnsets->get(species) : row[data.generation == 2 ? "levelMoves" : "learnset"];
  std::vector<Value> known;
  // The list ends at the first entry that is not a table. Moves without a PP number in this
  // edition are skipped, and a repeated move keeps its first position.
  for (int i = 1; learnset[i].isTable(); ++i)
    if (const Value move = learnset[i]["move"];
        learnset[i]["level"].whole() <= level && data.moveRow(move)["pp"].isNumber() && std::ranges::find(known, move) == known.end())
      known.push_back(move);
  // With five moves learned by that level, the first one drops out, and the order of the others
  // stays.
  if (known.size() > 4) known.erase(known.begin(), known.end() - 4);
  return listOf(known);
}

}  // namespace box
