// What `NativeTileset` keeps of a pair besides its pictures. For its own source files.
#pragma once

#include "gen3/video/asset_prepare.hpp"
#include "gen3/video/tileset_native.hpp"

namespace gen3 {

struct NativeTileset::Loaded : TilesetPair {
  PreparedPair prepared;  // its colours are those of the cartridge
  PreparedPair::Colours colours;
  bool recoloured = false;  // since the pictures were made
  int64_t used = 0;
};

}  // namespace gen3
