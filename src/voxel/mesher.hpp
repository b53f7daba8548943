// Turns columns into triangles. Each corner refers to a pixel of the flat map, so animations there also move here. The camera looks north,
// so walls that face north are never visible and are left out.
#pragma once

#include "voxel/height_grid.hpp"
#include "voxel/shape.hpp"

namespace voxel {

struct Region {  // of columns, end excluded
  int x1 = 0, y1 = 0, x2 = 0, y2 = 0;
};

// With a region, only faces that belong to it: adjacent pieces together show everything exactly once.
Shape meshOf(
    const HeightGrid& grid, const std::function<void()>& tick = [] {}, std::optional<Region> region = {});

}  // namespace voxel
