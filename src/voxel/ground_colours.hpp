// The colour of the ground at a place: from the flat picture where it is visible, otherwise from the tile's own art if that was found to
// match, or from what was seen of that tile before.
#pragma once

#include "voxel/land.hpp"

namespace voxel {

class GroundColours {
 public:
  GroundColours(Diorama& b, const MapCells& map, const GroundPicture& picture) : b_(b), map_(map), picture_(picture) {}
  std::optional<Colour> at(double x, double y);

  // Whether the picture is where the map says, for maps whose art is learned. True if too little is known to tell.
  bool aligned();
  int fromTiles = 0, fromScreen = 0;  // number of colours from each source
  int learn(const Tick& tick);        // learns tiles that are completely in the picture; returns how many were new

 private:
  struct Place {  // a cell
    CellInfo cell;
    const TileArt* art = nullptr;
    ArtCheck* check = nullptr;
    bool known = false;
  };
  Place& place(int cx, int cy);
  void compare(const Place& place, int i, int j, const Colour& seen);

  Diorama& b_;
  const MapCells& map_;
  const GroundPicture& picture_;
  std::unordered_map<uint64_t, Place> places_;
  std::unordered_map<uint64_t, TileArt> arts_;  // by tile, in the current colours
  uint64_t lastKey_ = 0;
  Place* last_ = nullptr;
};

}  // namespace voxel
