// `MapState`: the current map, its direct neighbours, and the world of maps around it.
#pragma once

#include "gen3/session/map_def.hpp"

namespace gen3 {

struct MapState {
  struct Neighbour {
    std::string dir, map;
    Ref<MapDef> def;
    int offset = 0;
  };
  struct Placed {
    std::string id;
    Ref<MapDef> def;
    int ox = 0, oy = 0;  // cells from the current map's corner
  };
  using World = std::vector<Placed>;
  enum class MusicChange { Off, Keep, Stop };  // `Off`: loading a map changes the music as usual

  std::string current;  // empty: no game is being played
  Ref<MapDef> def;
  std::vector<Neighbour> neighborList;
  std::shared_ptr<const World> world = std::make_shared<World>();  // without the current map; replaced by a new object at every change
  std::string worldRoot;
  std::string announced;     // the last map whose name was shown
  std::string nextEnterVia;  // the reason for the next load: "continue", "new_game", "heal"
  MusicChange disableMusicChange = MusicChange::Off;
  bool mapSetup = false;  // loaded behind a fade that has not ended yet
};

}  // namespace gen3
