#include <cmath>

#include "voxel/build_context.hpp"

namespace voxel {

static std::optional<size_t> voxelAt(const HeightGrid& grid, double x, double y) {
  const int vx = int(std::floor((x - grid.px) / VOXEL)), vy = int(std::floor((y - grid.py) / VOXEL));
  return grid.inside(vx, vy) ? std::optional(grid.at(vx, vy)) : std::nullopt;
}
static bool hasFloor(const HeightGrid& grid, size_t at) { return !grid.FL.empty() && grid.FL[at] != HeightGrid::NONE; }

// People stand on the ground beneath whatever was raised: in a doorway within the facade, and with their feet in tall grass.
double floorAt(const HeightGrid& grid, double x, double y) {
  const auto at = voxelAt(grid, x, y);
  if (!at) return 0;
  return hasFloor(grid, *at) ? grid.FL[*at] : std::min(grid.H[*at], 0.f);
}

// Within something at least a storey high.
bool insideAt(const HeightGrid& grid, double x, double y) {
  const auto at = voxelAt(grid, x, y);
  return at && !hasFloor(grid, *at) && (grid.W.empty() || !grid.W[*at]) && grid.S[*at] >= CELL;
}

}  // namespace voxel
