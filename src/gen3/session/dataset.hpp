// `Dataset`: builds the maps of a generation-3 edition from its cache when it boots.
#pragma once

#include "gen3/session/map_def.hpp"

namespace gen3 {

struct Dataset {
  static int hydrate(Game& game);  // fills `game.data.maps` → those with cells; throws what the player must know

  static Ref<Table> buildMaps(Game& game, const Table& layouts, Ref<Table> warps = nullptr);
  static int attachMidLayouts(Game& game, const Table& maps, const Table& layouts);
  static void bindUnderwater(MapDef& map);

  struct Kind {
    std::string_view kind, environment;
  };
  static Kind kindOfMapType(int type);
  static bool isOutdoorMapType(int type) { return type >= 1 && type <= 6 && type != 4; }
  static bool isIndoorMapType(int type) { return type == 8 || type == 9; }
};

}  // namespace gen3
