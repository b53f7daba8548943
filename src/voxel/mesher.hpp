// From columns to triangles. A corner's sample is the pixel of the flat map that it shows, so whatever moves there moves here as well. The
// camera looks north: nobody ever sees a wall that faces that way, and none is made.
#pragma once

#include "voxel/height_grid.hpp"
#include "voxel/shape.hpp"

namespace voxel {

struct Region {  // of columns, the end not included
  int x1 = 0, y1 = 0, x2 = 0, y2 = 0;
};

// Of a region only what belongs to it: pieces side by side show everything once.
Shape meshOf(
    const HeightGrid& grid, const std::function<void()>& tick = [] {}, std::optional<Region> region = {});

}  // namespace voxel
