// The `world` functions of mods: warping the player and adding characters to maps. A character is a row in the map's definition, so that it
// is there on each visit.
#include "gen3/field/field.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/game/mods.hpp"
#include "gen3/scripts/talk_scripts.hpp"

namespace gen3 {
namespace {

// Made anew for each call by `modWorld`, so its references need to last only as long as that call.
struct World {
  Game& game;
  const std::string& mod;

  // Reports the error under the mod's name and returns no results, so a mistake in a mod does not
  // throw.
  Results refuse(const std::string& why) const {
    game.runtime.reportError(mod, "world: " + why);
    return {};
  }

  // Also accepts the map's name in other generations. Without a name: the current map.
  std::string mapNamed(const Value& name) const {
    if (!name.isText()) return game.map.current;
    return TalkScripts::mapId(game, name.text());
  }
  MapDef* mapAt(const std::string& id, const Value& x, const Value& y) const {
    // Null for an unknown map, for coordinates that are no numbers and for cells outside. On a map
    // of width 20, `x` may be 0 to 19.
    auto* map = game.data->get("maps")[id].as<MapDef>();
    const bool inside =
        map && x.isNumber() && y.isNumber() && x.whole() >= 0 && y.whole() >= 0 && x.whole() < map->width && y.whole() < map->height;
    return inside ? map : nullptr;
  }

  // A wrong place is reported as an error, while a bad moment, such as a warp already running,
  // just gives false.
  Results warpTo(Args given) const {
    const std::string id = mapNamed(argument(given, 0));
    const Value &x = argument(given, 1), &y = argument(given, 2);
    if (!mapAt(id, x, y)) return refuse("there is no cell " + toText(x) + ", " + toText(y) + " on the map '" + id + "'");
    if (!game.session || !game.field || game.field->warpBusy()) return Value(false);
    // A missing or unknown direction becomes `down`.
    const Direction* facing = directionOf(argument(given, 3).text());
    game.field->request(id, x.whole(), y.whole(), facing ? facing->name : "down", {});
    // The request itself gives no answer, so the field's state afterwards tells the mod whether a
    // warp is under way.
    return Value(game.field->warpBusy());
  }

  std::optional<int> lookOf(const Value& sprite) const {
    // A number is used directly; a text such as `BOY` is looked up as `OBJ_EVENT_GFX_BOY`.
    if (sprite.isNumber()) return sprite.whole();
    const auto id = game.constantSet().id("event_objects", "OBJ_EVENT_GFX_" + std::string(sprite.text()));
    return id ? std::optional(int(*id)) : std::nullopt;
  }
  // The mod's name in front keeps two mods apart that both add, say, a `Guide`.
  std::string idOf(const Value& name) const { return mod + ":" + toText(name); }

  Results addCharacter(Args given) const {
    constexpr int WANDERS = 2;
    const Value& def = argument(given, 0);
    Field* field = Field::of(game);
    // The row is stored in the map, but a session and a field are required before that.
    if (!field || !game.session) return refuse("nobody plays yet; add characters when a map is entered");
    if (!def.isTable() || !def["name"].isText()) return refuse("a character is a table with a 'name'");
    const std::string id = mapNamed(def["map"]);
    MapDef* map = mapAt(id, def["x"], def["y"]);
    if (!map) return refuse("'" + toText(def["name"]) + "' has no cell 'x', 'y' on the map '" + id + "'");
    const auto look = lookOf(def["sprite"]);
    if (!look) return refuse("this edition has no sprite '" + toText(def["sprite"]) + "'");

    // A new row, so the mod's own table stays unchanged. The keys below are set after the copy and
    // replace what the mod wrote under them.
    auto row = table();
    for (const auto& [key, value] : *def.table()) row->set(key, value);
    row->set("localId", std::string_view(idOf(def["name"])));
    row->set("runtime", true);
    row->set("owner", std::string_view(mod));
    row->set("graphicsId", *look);
    if (def["move"] == "walk") row->set("movementType", WANDERS);
    // A walking character without a range gets 1.
    if (def["move"] == "walk" && def["range"].isNone()) row->set("range", 1);
    // Adding a name again on the same map replaces the earlier character instead of doubling it.
    remove(*map, row->get("localId"));
    if (!map->objects) map->objects = list();
    map->objects->append(row);
    // On another map the row alone is enough for now, and the mod gets no object back.
    if (field->objects->mapId() != id) return {};
    return Value(Ref<Object>(field->objects->spawn(row)));
  }

  // Changes the list in place, since other code refers to it.
  static bool remove(MapDef& map, const Value& id = {}) {  // without `id`: characters of all mods
    // Collects the rows to keep. Without an `id`, rows with a text as `owner` go, which
    // `addCharacter` sets.
    if (!map.objects) return false;
    std::vector<Value> stay;
    for (const auto& [place, row] : *map.objects)
      if (!(id.isNone() ? row["owner"].isText() : row["localId"] == id)) stay.push_back(row);
    // Nothing matched: the list is left alone and the caller learns it.
    if (stay.size() == map.objects->size()) return false;
    map.objects->clear();
    for (const Value& row : stay) map.objects->append(row);
    return true;
  }

  // `who`: a name, or the record that `addCharacter` returned.
  Results removeCharacter(Args given) const {
    const Value& who = argument(given, 0);
    const auto* object = who.as<ObjectEvent>();
    const Value id = object ? object->localId : Value(idOf(who));
    // A mod can hold another mod's character but not remove it.
    if (object && !(object->def["owner"] == mod)) return Value(false);
    bool there = false;
    // The name does not tell the map, so all are searched. `remove` stands left of `||` because it
    // would otherwise be skipped after the first match.
    for (const auto& [name, map] : *game.data->get("maps").table())
      if (auto* def = map.as<MapDef>()) there = remove(*def, id) || there;
    if (Field* field = Field::of(game); field && there) field->objects->removeExtra(id);
    return Value(there);
  }
};

}  // namespace

// Clears the rows in the maps' definitions, not objects that are already on the field.
void clearCharacters(Game& game) {
  if (const Table* maps = game.data->get("maps").table())
    for (const auto& [name, map] : *maps)
      if (auto* def = map.as<MapDef>()) World::remove(*def);
}

Value modWorld(Game& game, const std::string& mod) {
  auto operation = [&](Results (World::*body)(Args) const) {
    // Holds the game weakly and the mod's name as a copy, since the function can outlive both.
    // Without a game or its data a call returns no results.
    return function([owner = Weak<Game>(&game), mod, body](Args given) -> Results {
      Game* running = owner.get();
      return running && running->data ? (World{*running, mod}.*body)(given) : Results();
    });
  };
  return table({{"warpTo", operation(&World::warpTo)},
                {"addCharacter", operation(&World::addCharacter)},
                {"removeCharacter", operation(&World::removeCharacter)}});
}

}  // namespace gen3
