// What `NativeTileset` keeps of a pair besides its pictures. For its own source files.
#pragma once

#include "gen3/video/asset_prepare.hpp"
#include "gen3/video/tileset_native.hpp"

namespace gen3 {

struct NativeTileset::Bank {                    // metatiles that move together
  std::vector<std::pair<float, float>> places;  // in the atlas
  std::vector<host::ImageData> frames;          // one after another, each with a picture for every place
  bool over = false;
  int steps = 16, shown = -1;

  int count() const { return int(frames.size() / places.size()); }
};

struct NativeTileset::Loaded : TilesetPair {
  PreparedPair prepared;  // its colours are those of the cartridge
  PreparedPair::Colours colours;
  bool recoloured = false;  // since the pictures were made
  std::vector<Bank> banks;
  int64_t used = 0;
};

}  // namespace gen3
