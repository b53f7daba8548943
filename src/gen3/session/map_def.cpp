/*
 * Reads a map's layout file at the first access, decodes it and keeps the result for later calls.
 */
#include "gen3/session/map_def.hpp"

#include "gen3/session/cache_faults.hpp"
#include "gen3/session/game.hpp"

namespace gen3 {

FIELDS(MapDef, id, name, width, height, kind, environment, pair, tileset, warps, connections, regionMapSectionId, showMapName, floorNum,
       weather, mapType, cave, allowEscaping, allowRunning, bikingAllowed, battleType, music, borderWidth, borderHeight, dive, emerge,
       objects, bgEvents, coordEvents, native, midLayout)

LayoutNative* LazyLayout::get() const {
  if (layout_ || file_.empty()) return layout_.get();
  // Emptied before reading, so a failed attempt is not repeated and `known` then returns false.
  const std::string file = std::exchange(file_, {});
  auto bytes = game_ ? game_->cache.read(file) : std::nullopt;
  auto decoded = bytes ? DecodedLayout::decode(*bytes) : std::nullopt;
  // A truncated file is reported but still used with the cells it has; an undecodable one is
  // reported and gives null.
  if (bytes && (!decoded || decoded->cells.size() < size_t(decoded->width) * size_t(decoded->height))) reportCacheFault(file, "is damaged");
  if (!decoded) return nullptr;
  layout_ = LayoutNative::fromDecoded(std::move(*decoded), mapId_, pair_, std::make_shared<const std::string>(std::move(*bytes)));
  layout_->game = game_;
  return layout_.get();
}

}  // namespace gen3
