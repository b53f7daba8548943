/*
 * Builds the table of maps that the game runs on, from the tables in the cache. `hydrate` first
 * settles the cache's root, since the later paths are made from it, then loads the catalog, which
 * is consulted for each map. `buildMaps` joins header, warps and connections into one `MapDef` per
 * id, and `attachMidLayouts` then adds sizes and a lazily read layout to those same objects. A map
 * whose layout file can't be used stays in the table but isn't counted in the result.
 */
#include "gen3/session/dataset.hpp"

#include "base/json.hpp"
#include "base/logger.hpp"
#include "gen3/session/cache_faults.hpp"
#include "gen3/session/game.hpp"

namespace gen3 {

// Types without a case of their own, including the 0 that `mapOf` puts in for a missing type,
// count as towns.
Dataset::Kind Dataset::kindOfMapType(int type) {
  if (type == 3 || type == 6) return {"route", "ROUTE"};
  if (type == 5) return {"route", "UNDERWATER"};
  if (type == 4 || type == 8 || type == 9) return {"indoor", "INDOOR"};
  return {"town", "TOWN"};
}

// Needs `map.connections` to be filled already. Edges whose target isn't text are passed over, and
// if several have the same direction, the last one stays.
void Dataset::bindUnderwater(MapDef& map) {
  if (!map.connections) return;
  for (const auto& [place, edge] : *map.connections) {
    if (!edge["map"].isText()) continue;
    auto there = table({{"map", edge["map"]}, {"offset", edge["offset"].number()}});
    if (edge["dir"] == "dive") map.dive = there;
    if (edge["dir"] == "emerge") map.emerge = there;
  }
}

// The cartridge's header of a map: the registry's row, with missing fields from the map's own file.
static Ref<Table> headerOf(Game& game, const std::string& id) {
  static constexpr std::string_view FIELDS[] = {
      "regionMapSectionId", "showMapName",   "floorNum",   "weather", "mapType",     "cave",        "allowEscaping",
      "allowRunning",       "bikingAllowed", "battleType", "music",   "borderWidth", "borderHeight"};
  // Lacking only these doesn't cause the map's own file to be read, because `mapOf` puts 0 in
  // their place. If another field is missing and the file is read, they are filled from it too.
  static constexpr std::string_view MAY_LACK[] = {"floorNum", "weather", "mapType"};
  const Value row = game.catalog.rowOf(id);
  auto header = table();
  bool complete = true;
  for (std::string_view field : FIELDS) {
    header->set(field, row[field]);
    complete &= !row[field].isNone() || std::find(std::begin(MAY_LACK), std::end(MAY_LACK), field) != std::end(MAY_LACK);
  }
  const std::string slot = game.catalog.slotKeyFor(id);
  if (complete || slot.empty()) return header;
  const auto bytes = game.cache.read(game.cache.paths.CACHE_ROOT + "/map_tree/maps/" + slot + "/header.json");
  const auto read = bytes ? Json::decode(*bytes) : fail("no file");
  // An unreadable file isn't an error: the header keeps what the row gave, and `mapOf` copes with
  // the gaps.
  if (!read) return header;
  for (std::string_view field : FIELDS) header->insert(field, (*read)[field]);
  return header;
}

// Tables may hold a field as a flag or as a number, so true becomes 1 and false 0. Missing fields
// and text give no value.
static std::optional<int> numberIn(const Table& header, const char* field) {
  const Value& value = header.get(field);
  if (value.isFlag()) return int(value.truthy());
  return value.isNumber() ? std::optional(value.whole()) : std::nullopt;
}

static Ref<MapDef> mapOf(Game& game, const std::string& id, const Value& layout) {
  const Value row = game.catalog.rowOf(id);
  const Ref<Table> header = headerOf(game, id);
  auto map = make<MapDef>();
  map->id = map->name = id;
  // The manifest's layout comes first, then the registry's row, then the default in `MapDef`. A
  // size in the layout file itself can still replace this in `attachMidLayouts`.
  map->width = layout["width"].whole(row["width"].whole(map->width));
  map->height = layout["height"].whole(row["height"].whole(map->height));
  map->pair = (layout["pair"].isText() ? layout : row)["pair"].text();
  map->tileset = game.catalog.tilesetOf(map->pair);

  auto number = [&](const char* field) { return numberIn(*header, field); };
  map->regionMapSectionId = number("regionMapSectionId");
  // Compared with 1 so that a missing field means false; an empty optional never equals 1.
  map->showMapName = number("showMapName") == 1;
  map->floorNum = number("floorNum").value_or(0);
  map->weather = number("weather").value_or(0);
  map->mapType = number("mapType").value_or(0);
  // From here on the fields stay optional, so that "not given" can be told from 0.
  map->cave = number("cave");
  map->allowEscaping = number("allowEscaping");
  map->allowRunning = number("allowRunning");
  map->bikingAllowed = number("bikingAllowed");
  map->battleType = number("battleType");
  map->music = number("music");
  map->borderWidth = number("borderWidth");
  map->borderHeight = number("borderHeight");

  // A kind in the registry wins over the one derived from the map type. With neither, the defaults
  // of `MapDef` remain.
  if (row["kind"].isText()) {
    map->kind = row["kind"].text();
    map->environment = row["environment"].text(map->environment);
  } else if (game.profile().map.kindsFromMapType) {
    const Dataset::Kind kind = Dataset::kindOfMapType(map->mapType);
    map->kind = kind.kind;
    map->environment = kind.environment;
  }
  return map;
}

// Connects the first towns and routes in old caches of the first family, which have no table of connections.
static void connectFirstRoutes(const Table& maps) {
  struct Edge {
    std::string_view from, side, to;
    int offset;
    std::string_view with;  // only where this map exists too
  };
  static constexpr std::string_view HOME = "BK_HOME_TOWN", ROUTE_1 = "BK_ROUTE_1", SECOND = "BK_SECOND_TOWN", ROUTE_2 = "BK_ROUTE_2",
                                    THIRD = "BK_THIRD_TOWN";
  // Both directions of a border are listed, with opposite offsets: -12 from `ROUTE_1` north to
  // `SECOND`, so 12 from `SECOND` south to `ROUTE_1`.
  static constexpr Edge EDGES[] = {
      {HOME, "north", ROUTE_1, 0, ROUTE_1},    {ROUTE_1, "south", HOME, 0, HOME},       {ROUTE_1, "north", SECOND, -12, HOME},
      {SECOND, "south", ROUTE_1, 12, ROUTE_1}, {SECOND, "north", ROUTE_2, 12, ROUTE_2}, {ROUTE_2, "south", SECOND, -12, SECOND},
      {ROUTE_2, "north", THIRD, -12, SECOND},  {THIRD, "south", ROUTE_2, 12, ROUTE_2},
  };
  for (const Edge& edge : EDGES)
    if (auto* map = maps.get(edge.from).as<MapDef>(); map && maps.has(edge.with))
      map->connections->set(edge.side, table({{"map", edge.to}, {"offset", edge.offset}}));
}

Ref<Table> Dataset::buildMaps(Game& game, const Table& layouts, Ref<Table> warps) {
  const std::string& root = game.cache.paths.CACHE_ROOT;
  if (!warps) warps = game.cache.loadDataTable(root + "/warps.tdat");
  const Ref<Table> connections = game.cache.loadDataTable(root + "/connections.tdat");
  // A missing, a damaged and an empty table are treated alike: an error for strict profiles,
  // otherwise a reason to use the built-in edges.
  const bool connected = connections && connections->size() > 0;
  if (!connected && game.profile().map.strictConnections)
    throw std::runtime_error("game3 dataset: connections.tdat missing from the " + std::string(game.profile().id) + " cache");

  auto maps = table();
  // If the manifest has no layouts, the ids come from the catalog, so the maps exist even without
  // it.
  for (const auto& [id, layout] : layouts.size() ? layouts : game.catalog.maps()) {
    Ref<MapDef> map = mapOf(game, std::string(id.text()), layout);
    // Gives an empty list rather than null for a map without rows; `connectFirstRoutes` writes
    // into `connections` without checking it.
    auto listOfMap = [&id = id](const Ref<Table>& all) {
      return all && all->get(id).isTable() ? Ref<Table>(all->get(id).table()) : list();
    };
    map->warps = listOfMap(warps);
    map->connections = listOfMap(connections);
    bindUnderwater(*map);
    maps->set(id, map);
  }
  // Must wait until all maps are in the table, because an edge is added only if another map
  // exists.
  if (!connected) connectFirstRoutes(*maps);
  return maps;
}

int Dataset::attachMidLayouts(Game& game, const Table& maps, const Table& layouts) {
  int count = 0;
  for (const auto& [id, entry] : maps) {
    auto* map = entry.as<MapDef>();
    if (!map) continue;
    // A layout that is already known is counted without reading its file again, so a repeated call
    // gives the same maps their place in the count.
    if (!map->midLayout.known()) {
      const Value& layout = layouts.get(id);
      // Without a file name in the manifest the id supplies it: `BK_ROUTE_1` gives
      // `layouts/BK_ROUTE_1.mid` below the native root.
      const std::string file = game.cache.paths.NATIVE_ROOT + "/" +
                               (layout["file"].isText() ? std::string(layout["file"].text()) : "layouts/" + map->id + ".mid");
      const auto bytes = game.cache.read(file);
      if (bytes && !DecodedLayout::isLayout(*bytes)) reportCacheFault(file, "is damaged");
      if (!bytes || !DecodedLayout::isLayout(*bytes)) continue;
      // The size in the file's own header overrides the earlier one, unless it is 0.
      if (int width = DecodedLayout::widthIn(*bytes)) map->width = width;
      if (int height = DecodedLayout::heightIn(*bytes)) map->height = height;
      if (layout["pair"].isText()) map->pair = layout["pair"].text();
      // Gets the path, not the bytes read above. The reference to the game is weak because the
      // game's data holds these maps, and a strong one would close a cycle. `pair` has to be final
      // by now, as it is passed along.
      map->midLayout = LazyLayout(Weak<Game>(&game), file, map->id, map->pair);
    }
    ++count;
  }
  return count;
}

int Dataset::hydrate(Game& game) {
  DatasetCache& cache = game.cache;
  const std::string root = cache.explicitRoot();
  // `setRoot` ignores an empty root, so the default is passed explicitly; this also undoes a root
  // set by an earlier call.
  cache.paths.setRoot(root.empty() ? CachePaths::ROOT : root);
  game.catalog.load(cache.loadDataTable(cache.paths.CACHE_ROOT + "/registry.tdat"));
  game.texts.load(cache.loadDataTable(cache.paths.CACHE_ROOT + "/text/rom_text.tdat"));

  const Ref<Table> manifest = cache.loadDataTable(cache.paths.NATIVE_ROOT + "/manifest.tdat");
  const Ref<Table> layouts(manifest ? &manifest->child("layouts") : nullptr);
  const Table none;
  const Ref<Table> maps = buildMaps(game, layouts ? *layouts : none);
  game.data->set("maps", maps);
  game.data->child("tilesets");
  return attachMidLayouts(game, *maps, layouts ? *layouts : none);
}

}  // namespace gen3
