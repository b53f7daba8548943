// What colour the ground has at a place: from the flat picture where one sees it, else from the tiles' own art, once that was found to look
// alike, or from what was seen of such a tile before.
#pragma once

#include "voxel/land.hpp"

namespace voxel {

class GroundColours {
 public:
  GroundColours(Bridge& b, const MapCells& map, const Probe& picture) : b_(b), map_(map), picture_(picture) {}
  std::optional<Colour> at(double x, double y);

  // Of maps whose art is learned: whether the picture lies where the map does. Where too little is known there is no telling.
  bool aligned();
  int fromTiles = 0, fromScreen = 0;  // colours so far
  int learn(const Tick& tick);        // from tiles that lie wholly in the picture → how many were new

 private:
  struct Place {  // a cell
    CellInfo cell;
    const TileArt* art = nullptr;
    ArtCheck* check = nullptr;
    bool known = false;
  };
  Place& place(int cx, int cy);
  void compare(const Place& place, int i, int j, const Colour& seen);

  Bridge& b_;
  const MapCells& map_;
  const Probe& picture_;
  std::unordered_map<uint64_t, Place> places_;
  std::unordered_map<uint64_t, TileArt> arts_;  // by tile, as they are coloured now
  uint64_t lastKey_ = 0;
  Place* last_ = nullptr;
};

}  // namespace voxel
