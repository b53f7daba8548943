// Lays the ground: water slightly lower, tall grass slightly higher, and in caves each level at its own height.
#include <algorithm>

#include "voxel/build_context.hpp"

namespace voxel {

static void layTallGrass(BuildContext& b, int cx, int cy) {
  constexpr double LEAST = 3, MOST = 8;  // px: below the knees of people who walk through it
  const int block = std::max(1, b.options.reliefBlock);
  // The middle of the block that a voxel belongs to, in pixels, so all voxels of a block get the
  // same bump. With blocks of 2, voxels 0 and 1 give 4, and voxels 2 and 3 give 12. A block of 0
  // would divide by zero, hence the minimum above.
  auto middle = [block](int at) { return VOXEL * (at - at % block) + 2 * block; };
  for (int j = 0; j < PER; ++j)
    for (int i = 0; i < PER; ++i) {
      const Relief bump = relief(b, CELL * cx + middle(i), CELL * cy + middle(j), LEAST, MOST);
      const size_t at = b.voxel(cx, cy, i, j);
      b.grid.H[at] = float(std::max(LEAST, bump.offset));
      b.grid.L[at] = float(bump.shade);
    }
}

template <typename Each>
static void forVoxels(const BuildContext& b, int cx, int cy, Each each) {
  for (int j = 0; j < PER; ++j)
    for (int i = 0; i < PER; ++i) each(b.voxel(cx, cy, i, j));
}

// Gives the arrays their size and their neutral values before anything is written by index. With
// `K` at 1 and `C` at 0, flat ground shows the art of its own row.
void layGround(BuildContext& b) {
  HeightGrid& grid = b.grid;
  const size_t all = size_t(grid.vcols) * size_t(grid.vrows);
  for (auto* dense : {&grid.H, &grid.S, &grid.C}) dense->assign(all, 0);
  for (auto* dense : {&grid.K, &grid.L}) dense->assign(all, 1);
  for (auto* some : {&grid.FL, &grid.U, &grid.CAP}) some->assign(all, HeightGrid::NONE);
  for (auto* flags : {&grid.W, &grid.R, &grid.F, &grid.B, &grid.SW}) flags->assign(all, 0);
  for (int cy = grid.y0; cy < grid.y0 + grid.rows; ++cy)
    for (int cx = grid.x0; cx < grid.x0 + grid.cols; ++cx) {
      b.tick();
      const auto kind = b.kindOf(cx, cy);
      if (kind == CellKind::Grass) layTallGrass(b, cx, cy);
      if (kind == CellKind::Water) {
        grid.hasWater = true;
        forVoxels(b, cx, cy, [&](size_t at) { grid.H[at] = WATER; });
      }
      // Comes after the grass, whose height is set and not added, so the floor would be lost the
      // other way round. Water has no floor and stays at `WATER`.
      if (const double floor = b.options.cave ? b.floorOf(cx, cy).value_or(0) : 0; floor > 0)
        forVoxels(b, cx, cy, [&](size_t at) {
          grid.H[at] += float(floor);
          grid.S[at] = grid.FL[at] = float(floor);
        });
    }
}

// --- levels of a cave

static bool isFloor(const CellInfo* cell) { return cell && cell->kind != CellKind::Solid && cell->kind != CellKind::Water; }

// These elevations belong to stairs and bridges, which connect two levels.
static bool joinsLevels(int elevation) { return elevation == 0 || elevation == 15; }

// Zero everywhere outside caves. In a cave it is empty for walls, water and missing cells, so
// callers must choose a fallback.
std::optional<double> BuildContext::floorOf(int cx, int cy) {
  if (!options.cave) return 0;
  Known& cell = known(cx, cy);
  if (!cell.floorAsked) {
    cell.floorAsked = true;
    cell.floor = judgeFloor(cx, cy);
  }
  return cell.floor;
}

std::optional<double> BuildContext::judgeFloor(int cx, int cy) {
  constexpr int GROUND_LEVEL = 3;
  const CellInfo* cell = at(cx, cy);
  if (!isFloor(cell)) return {};
  std::optional<int> level = cell->elev;
  // Stairs and bridges take the lowest level among the floors beside them, or ground level if
  // there is none.
  if (level && joinsLevels(*level)) {
    level.reset();
    for (auto [dx, dy] : {std::pair(0, 1), {0, -1}, {-1, 0}, {1, 0}})
      if (const CellInfo* other = at(cx + dx, cy + dy); isFloor(other) && other->elev && !joinsLevels(*other->elev))
        level = std::min(level.value_or(*other->elev), *other->elev);
  }
  // At a scale of 1, elevation 5 gives (5 - 3) * 16 = 32, while 3 and anything lower give 0.
  return std::max(0, level.value_or(GROUND_LEVEL) - GROUND_LEVEL) * snap(CELL * options.heightScale);
}

}  // namespace voxel
