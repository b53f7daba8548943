// `Dataset`: makes the maps of a generation-3 edition out of its cache when it boots, and has every room read what is its own.
#pragma once

#include <functional>

#include "base/result.hpp"
#include "gen3/session/map_def.hpp"

namespace gen3 {

// What rooms above read from the cache, in this order. An empty one is passed over; a failure (an exception) ends the boot.
struct DatasetReaders {
  using Reader = std::function<void(Game& game)>;
  std::function<int(Game& game)> mapEvents;  // people and signs into the maps → maps that have some
  Reader unionPlaza, tilesets, owSprites, fieldEffects, creatures, partyChrome, bagChrome, mapPreview;
  std::function<Result<Ref<Table>>(Game& game)> audio;             // → the songs of maps, by map
  std::function<void(Game& game, const Ref<Table>& songs)> songs;  // without a pack: at least what the songs are called
  Reader encounters;
};

struct Dataset {
  static void hydrate(Game& game, const DatasetReaders& readers = {});  // fills `game.data.maps`; throws what the player must know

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
