/*
 * Holds the encounter tables and state of a field and passes each request to the rules of the
 * running edition. The tables are loaded at the first lookup, found under one of several spellings
 * of the map's name, and replaced by a variant where the map has some. Cells are classed as land
 * or water from the extracted types, with the collision data as a substitute. A scripted battle is
 * left here by setWildBattle and collected once by takePendingWild.
 */
#include "gen3/field/encounters.hpp"

#include "base/logger.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/encounter_rules.hpp"

namespace gen3 {

Encounters::Encounters(Field& field) : helpers(std::make_unique<EncounterHelpers>(field)), field_(field) {}
Encounters::~Encounters() = default;

EncounterRules& Encounters::rules() {
  const Profile& profile = field_.game.profile();
  // The rules are built at first use and again when the profile is another object, so a reference
  // from here should not be kept across such a change. They work on this object's state, which a
  // change of rules does not clear. Building them reads field.encounters, so that must be set
  // before the first call.
  if (std::exchange(rulesOf_, &profile) != &profile)
    rules_ = profile.dunmere() ? dunmereEncounterRules(field_) : kestmarEncounterRules(field_);
  return *rules_;
}

// --- tables

static constexpr const char* TABLES = "gen3Encounters";

bool Encounters::load(Game& game) {
  const Ref<Table> read = game.cache.loadDataTable(game.cache.paths.CACHE_ROOT + "/encounters.tdat");
  const bool first = game.data->get(TABLES).isNone();  // without a file this is asked again at every step: log it once
  // A failed read stores an empty table. Lookups then find nothing, and ensureLoaded, which asks
  // for the size, tries the file again.
  game.data->set(TABLES, read ? read : table());
  if (read || first)
    Logger::info("[game3/encounters] loaded %d map tables%s", read ? int(read->size()) : 0,
                 read ? " (ROM extract)" : " (no extract — re-run gba extract)");
  return read != nullptr;
}

bool Encounters::ensureLoaded() {
  const Value tables = field_.game.data->get(TABLES);
  return (tables.isTable() && tables.table()->size()) || load(field_.game);
}

// The file may name a map by its id, by its group and number on the cartridge, or by an older spelling of either.
static Value findTable(const Game& game, std::string_view map) {
  const Value tables = game.data->get(TABLES);
  if (!tables.isTable() || map.empty()) return {};
  const Table& all = *tables.table();
  // The exact name comes first; the other spellings are only built when it is missing.
  if (const Value& own = all.get(map); !own.isNone()) return own;

  std::vector<std::string> names{game.catalog.resolve(map)};
  const std::string slot = game.catalog.slotKeyFor(map), prefix = "BK_";
  if (!slot.empty()) {
    // A key such as 3_19 is tried as 3:19 first and then as it stands.
    names.push_back(slot);
    std::ranges::replace(names.back(), '_', ':');
    names.push_back(slot);
  }
  // The prefix is taken off where the name has it and put on where it has not.
  names.push_back(map.starts_with(prefix) ? std::string(map.substr(prefix.size())) : prefix + std::string(map));
  constexpr std::string_view ROUTE = "ROUTE";
  // BK_ROUTE_12 yields the number 12 and so the names BK_ROUTE_12, BK_ROUTE12, ROUTE_12 and
  // ROUTE12. A name without digits after the word adds none.
  if (const size_t at = map.find(ROUTE); at != map.npos) {
    size_t from = at + ROUTE.size();
    if (from < map.size() && map[from] == '_') ++from;
    const size_t end = std::min(map.find_first_not_of("0123456789", from), map.size());
    const std::string number(map.substr(std::min(from, end), end - std::min(from, end)));
    if (!number.empty())
      for (const char* spelled : {"BK_ROUTE_", "BK_ROUTE", "ROUTE_", "ROUTE"}) names.push_back(spelled + number);
  }
  for (const std::string& name : names)
    if (const Value& found = all.get(std::string_view(name)); !found.isNone()) return found;
  return {};
}

Value Encounters::tableFor(std::string_view map) {
  ensureLoaded();
  const Game& game = field_.game;
  Value found = findTable(game, map);
  const Value variants = found["variants"];
  if (!variants.isTable()) return found;
  const auto variable = game.constantSet().var("VAR_VARIANT_CAVE_WILD_SET");
  const int chosen = variable && game.session ? game.flags.getVar(Value(game.session->store), int(*variable)) : 0;
  // The variable counts from 0 and the list from 1, so a value of 2 picks the third variant. A
  // value beyond the list picks the first.
  Value variant = variants[chosen < int(variants.table()->length()) ? chosen + 1 : 1];
  return variant.isNone() ? found : variant;
}

// --- cells

std::optional<int> Encounters::encounterTypeAt(int cx, int cy) {
  Game& game = field_.game;
  if (!types_) types_ = game.cache.loadDataTable(game.cache.paths.NATIVE_ROOT + "/encounter_types.tdat");
  // Unlike the map tables, a missing file is remembered as an empty table and not read again.
  if (!types_) types_ = table();
  const MapDef* map = field_.collision->mapDef().get();
  const LayoutNative* layout = map ? map->midLayout.get() : nullptr;
  // An empty result means that the type is unknown, which terrainAt tells apart from a known type
  // without creatures.
  if (!layout || !types_->size()) return {};
  const Value& kinds = types_->get(std::string_view(map->pair.empty() ? layout->pair : map->pair));
  if (!kinds.isTable()) return {};
  return kinds[layout->midAt(cx, cy)].whole();
}

std::string_view Encounters::terrainAt(int cx, int cy) {
  constexpr int LAND = 1, WATER = 2;
  const Collision& ground = *field_.collision;
  // The -1 stands for an unknown type, and only then is the collision data asked. A known type
  // other than 1 or 2 gives no terrain, even on a cell that looks like grass.
  const int kind = encounterTypeAt(cx, cy).value_or(-1);
  if (kind == WATER || (kind < 0 && ground.isWater(cx, cy))) return "water";
  return kind == LAND || (kind < 0 && ground.isGrass(cx, cy)) ? "land" : "";
}

void Encounters::noteGrass(int cx, int cy) { state.prevGrass = field_.collision->isGrass(cx, cy); }

// --- other encounters

std::optional<WildEncounter> Encounters::rollSweetScent(std::string_view map, std::string_view terrain) {
  return rules().rollSweetScent(map, terrain);
}
std::optional<WildEncounter> Encounters::rollRocks(std::string_view map) { return rules().rollRocks(map); }
int Encounters::wildHeldItem(int species, bool variantCave) { return rules().wildHeldItem(species, variantCave); }
void Encounters::resetRateModifiers() { rules().resetRateModifiers(); }

bool Encounters::hasFishingMons(std::string_view map) {
  // The rate plays no part here, so the fallback is 0; what counts is whether the list has
  // entries.
  const auto area = helpers->normalizeArea(tableFor(map)["fishing"], 0);
  return area && area->count();
}

// A second call before the battle starts replaces the first.
void Encounters::setWildBattle(int species, int level, int item) { pending_ = {.species = species, .level = level, .item = item}; }
// The exchange empties the field, so the same battle is not handed out twice.
std::optional<WildEncounter> Encounters::takePendingWild() { return std::exchange(pending_, {}); }

}  // namespace gen3
