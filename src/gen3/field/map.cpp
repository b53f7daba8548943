#include "gen3/field/map.hpp"

#include "gen3/field/collision.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/field/player.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // nothing here is built yet

namespace gen3 {

Map::Map(Field& field) : state(field.game.map), field_(field) {}

Ref<MapDef> Map::defOf(std::string_view id) const { return Ref<MapDef>(field_.game.data->get("maps")[id].as<MapDef>()); }

LayoutNative* Map::ensureMidLayout(std::string_view id) const {
  const Ref<MapDef> def = defOf(id);
  return def ? def->midLayout.get() : nullptr;
}

bool Map::load(std::string_view id, const MapLoad& options) {
  const Ref<MapDef> def = defOf(id);
  if (!def) return false;
  state.current = id, state.def = def;
  field_.collision->bindMap(id, def);
  field_.objects->loadMap(id, *def);
  field_.player->reset(options.x, options.y, options.facing);
  return true;
}

auto Map::computeWorld(std::string_view root, int hops, int w, int h) const -> MapState::World { return {}; }
void Map::refreshWorld(int cols, int rows, std::string_view id) {}
auto Map::warmRect(std::optional<int> margin) const -> std::optional<Rect> { return {}; }
auto Map::warmNear(const MapState::Placed& map, const Rect& rect) const -> bool { return {}; }
void Map::stepWarm() {}
auto Map::worldMidAt(int x, int y, const MapDef& def) const -> WorldMid { return {}; }

}  // namespace gen3
