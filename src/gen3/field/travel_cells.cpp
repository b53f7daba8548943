// Cells that scripts, puzzles and field moves change. They stay changed until the game is left.
#include "gen3/field/collision.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/map.hpp"
#include "gen3/field/travel.hpp"
#include "import/cell_codes.hpp"

namespace gen3 {

using events::Event;

// `overrideLayouts_` names each layout that `setMetatile` changed, so all of them are reset and
// not just the current map's. The records go too, and with them every pointer that
// `metatileOverrideAt` has returned.
void Travel::clearMetatiles(LayoutNative* layout) {
  for (const Ref<LayoutNative>& changed : overrideLayouts_) changed->clearOverrides();
  if (layout) layout->clearOverrides();
  overrideLayouts_.clear();
  metatileOverrides_.clear();
}

auto Travel::metatileOverrideAt(std::string_view map, int x, int y) const -> const Override* {
  const auto bucket = metatileOverrides_.find(map);
  if (bucket == metatileOverrides_.end()) return nullptr;
  const auto found = bucket->second.find(LayoutNative::key(x, y));
  return found == bucket->second.end() ? nullptr : &found->second;
}

// A tile without a known behavior gets code 0.
int Travel::codeOf(std::string_view pair, int mid) const {
  const Behaviors::Id behavior = field_.collision->behaviorOf(pair, mid);
  return behavior ? import::cellCode(false, *behavior) : 0;
}

void Travel::setMetatile(int x, int y, int mid, bool impassable) {
  constexpr int WALL = 0x07;
  Game& game = field_.game;
  const std::string map = game.session ? game.session->map : std::string();
  const Ref<MapDef> def(game.session ? game.data->get("maps")[map].as<MapDef>() : nullptr);
  const Ref<LayoutNative> layout(def ? def->midLayout.get() : nullptr);
  if (game.session) {
    // `try_emplace` leaves an existing record alone, and `first` tells whether this is the first
    // change of the cell.
    const auto [place, first] = metatileOverrides_[map].try_emplace(LayoutNative::key(x, y));
    Override& change = place->second;
    // Only the first change stores `before`, and it must be read before `applyOverride` below. If
    // tile 5 becomes 8 and then 9, `before` still holds 5, so `restoreMetatile` goes back to 5 and
    // not to 8.
    if (first && layout) change.before = layout->cellAt(x, y);
    change.x = x;
    change.y = y;
    change.metatile = mid;
    change.impassable = impassable;
  }
  if (game.runtime.wants(Event::WorldBlockReplaced))
    game.runtime.emit(Event::WorldBlockReplaced, table({{"mapId", map}, {"bx", x}, {"by", y}, {"block", mid}}));

  // Without a layout the change is only recorded and announced.
  if (!layout) return;
  // An impassable cell is a wall whatever its tile's behavior says. The elevation stays that of
  // the cell being replaced.
  const int code = impassable ? WALL : codeOf(layout->pair, mid);
  layout->applyOverride(x, y, {uint16_t(mid), uint8_t(code), uint8_t(layout->elevAt(x, y))});
  if (std::ranges::find(overrideLayouts_, layout) == overrideLayouts_.end()) overrideLayouts_.push_back(layout);
  // The whole map is bound again only if the single cell could not be patched.
  if (!field_.collision->patchCell(map, def.get(), x, y)) field_.collision->bindMap(map, def);
}

void Travel::restoreMetatile(int x, int y) {
  const std::string map = field_.session().map;
  const auto changes = metatileOverrides_.find(map);
  const Ref<MapDef> def = field_.map->defOf(map);
  LayoutNative* layout = def ? def->midLayout.get() : nullptr;
  if (changes == metatileOverrides_.end() || !layout) return;
  const auto change = changes->second.find(LayoutNative::key(x, y));
  if (change == changes->second.end()) return;
  layout->applyOverride(x, y, change->second.before);
  // Erased only after `before` was used. A later `setMetatile` on this cell counts as the first
  // again and stores `before` anew.
  changes->second.erase(change);
  if (!field_.collision->patchCell(map, def.get(), x, y)) field_.collision->bindMap(map, def);
}

}  // namespace gen3
