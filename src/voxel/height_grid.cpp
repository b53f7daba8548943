/*
 * Holds the rules about colours and heights that the passes share, the cells they work on, and the
 * build itself. `buildHeights` makes an empty grid, wraps it in a `BuildContext` and lets the
 * passes change it one after the other. The context asks the source for a cell when a pass first
 * needs it and keeps a copy, so marks that one pass leaves on a cell are seen by the next.
 */
#include "voxel/height_grid.hpp"

#include <algorithm>
#include <cmath>

#include "voxel/build_context.hpp"

namespace voxel {

// --- rules

double snap(double height) { return std::floor(height / VOXEL + .5) * VOXEL; }

// A pale tan, pink or brown, unlike roofs and grass.
bool isRockColour(Colour c) {
  // A tan of .8, .7, .6 passes: its red exceeds its blue by .2, and its light lies between .6 and
  // .8. Grey fails, as its warmth is 0.
  const double warm = c.r - c.b, light = luminance(c);
  return c.r >= .98 * c.g && c.g >= .92 * c.b && warm > .06 && warm < .36 && light > .3 && light < .92;
}
// Includes the dark teal of a tree's shadow.
bool isLeafColour(Colour c) { return c.g > 1.08 * c.r && c.g > .95 * c.b && c.g > .18; }
bool isWaterColour(Colour mean) { return mean.b > 1.4 * mean.r && mean.b > 1.08 * mean.g && mean.b > .45; }

// In the art of nearly every building the wall turns into roof within three cells.
double runHeight(int depth, bool foliage) { return depth >= 3 ? 32 : depth == 2 ? 16 : foliage ? 12 : 8; }
// Empty for a run too shallow to be a mountain, so test it before reading the value.
std::optional<double> rockHeight(int depth) { return depth >= 6 ? std::optional(48.) : std::nullopt; }

bool isPost(const Outline* outline) {
  return outline && outline->n >= 6 && outline->n <= 110 && outline->medW <= 6 && outline->rows >= 6 && !outline->left() &&
         !outline->right();
}
bool isWalkable(const CellInfo& cell) { return (cell.kind == CellKind::Ground || cell.kind == CellKind::Grass) && !cell.canopy; }

bool inPalette(std::span<const Colour> palette, Colour c) {
  constexpr double NEAR = .09;
  return std::ranges::any_of(palette, [c](Colour other) {
    return std::abs(other.r - c.r) < NEAR && std::abs(other.g - c.g) < NEAR && std::abs(other.b - c.b) < NEAR;
  });
}

// A verdict other than true does not settle it: the mean colour of the cell may still make it
// rock.
bool isRocky(BuildContext& b, int cx, int cy) {
  if (b.rock(cx, cy) == true) return true;
  const CellStats* stats = b.stats(cx, cy);
  return stats && isRockColour(stats->mean);
}

// --- cells

// Runs are followed far beyond the window to the north and south; forests and doors are searched for at its sides.
static constexpr int ASIDE = 12, AHEAD = RUNX + 12;

// A window of 20 by 15 cells gets a table of 44 by 119, as 12 columns are added on each side and
// 52 rows at each end.
BuildContext::BuildContext(const CellSource& from, const BuildOptions& chosen, TileVerdicts& known, HeightGrid& made)
    : source(from),
      options(chosen),
      verdicts(known),
      grid(made),
      left_(made.x0 - ASIDE),
      top_(made.y0 - AHEAD),
      wide_(made.cols + 2 * ASIDE),
      high_(made.rows + 2 * AHEAD),
      near_(size_t(wide_) * size_t(high_)) {}

BuildContext::Known& BuildContext::known(int cx, int cy) {
  const int x = cx - left_, y = cy - top_;
  // Cells beyond the margins go to a map by key, so any coordinates are allowed.
  return x >= 0 && y >= 0 && x < wide_ && y < high_ ? near_[size_t(y) * size_t(wide_) + size_t(x)] : far_[cellKey(cx, cy)];
}

CellInfo* BuildContext::at(int cx, int cy) {
  Known& cell = known(cx, cy);
  if (!cell.asked) {
    const CellInfo* found = source.cell(cx, cy);
    if (found) cell.info = *found;
    cell.exists = found;
    // A missing cell is remembered too, and is not asked for again.
    cell.asked = true;
  }
  return cell.exists ? &cell.info : nullptr;
}

const CellStats* BuildContext::stats(int cx, int cy) {
  Known& cell = known(cx, cy);
  if (cell.counted) return cell.stats.get();
  // Set before sampling, so that a cell without art is tried once and then stays null.
  cell.counted = true;
  auto stats = std::make_unique<CellStats>();
  double r = 0, g = 0, b = 0, light = 0, squares = 0;
  for (int i = 0; i < 16; ++i) {
    // The middle of each voxel: sample 6 is at 10, 6 within the cell.
    const auto sample = colour(CELL * cx + i % PER * VOXEL + 2, CELL * cy + i / PER * VOXEL + 2);
    if (!sample) return nullptr;
    stats->samples[size_t(i)] = *sample;
    const double l = luminance(*sample);
    r += sample->r;
    g += sample->g;
    b += sample->b;
    light += l;
    squares += l * l;
  }
  stats->mean = {float(r / 16), float(g / 16), float(b / 16)};
  // Rounding can make the variance of an even colour slightly negative, and its root would not be
  // a number.
  stats->sd = std::sqrt(std::max(0., squares / 16 - light / 16 * (light / 16)));
  cell.stats = std::move(stats);
  return cell.stats.get();
}

// --- a build

std::unique_ptr<HeightGrid> buildHeights(const CellSource& source, int x0, int y0, int cols, int rows, const BuildOptions& options,
                                         TileVerdicts& verdicts) {
  auto grid = std::make_unique<HeightGrid>();
  grid->x0 = x0;
  grid->y0 = y0;
  grid->cols = cols;
  grid->rows = rows;
  grid->vcols = cols * PER;
  grid->vrows = rows * PER;
  grid->px = x0 * CELL;
  grid->py = y0 * CELL;
  BuildContext b(source, options, verdicts, *grid);
  // The order matters: `layGround` sizes the arrays, `joinRoofs` needs the roofs of the raised
  // runs, and `addWaterfalls` reads the height of finished cliffs.
  for (auto pass : {layGround, findForests, raiseRuns, joinRoofs, shapeCrowns, markBuildings, buildRooms, addWaterfalls}) pass(b);
  return grid;
}

}  // namespace voxel
