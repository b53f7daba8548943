// Measures runs, and decides whether each is trees, a mound with a cave, or a building.
#include <algorithm>
#include <cmath>

#include "voxel/runs.hpp"

namespace voxel {

bool isEntrance(const CellInfo* cell) { return cell && (cell->kind == CellKind::Door || cell->warpDoor || cell->caveDoor); }

static bool isTree(BuildContext& b, int cx, int cy) {
  const CellInfo* cell = b.at(cx, cy);
  return cell && cell->tree;
}
static bool isBorder(BuildContext& b, int cx, int cy) {
  const CellInfo* cell = b.at(cx, cy);
  return cell && cell->border;
}

// --- extent

static bool doorFrom(BuildContext& b, int cx, int cy) {
  for (int y = cy; y <= cy + 7; ++y)
    for (int x = cx - 3; x <= cx + 3; ++x)
      if (isEntrance(b.at(x, y))) return true;
  return false;
}

// Whether a hill or forest ends in this row, because a house stands in front of it, or it stands on a cliff. The row above a house's door
// is part of the house, whatever its colour.
static bool endsHill(BuildContext& b, int cx, int cy) {
  if (const CellInfo* next = b.at(cx, cy + 1); next && next->kind == CellKind::Door && !next->caveDoor) return false;
  if (b.rock(cx, cy) == true && b.rock(cx, cy + 1) != true && doorFrom(b, cx, cy + 1)) return true;
  if (b.foliage(cx, cy) != true || b.foliage(cx, cy - 1) != true || b.foliage(cx, cy + 1) == true) return false;
  if (b.rock(cx, cy + 1) == true && b.rock(cx, cy + 2) == true) return true;
  return b.foliage(cx, cy + 1) == false && b.foliage(cx, cy + 2) == false && doorFrom(b, cx, cy + 1);
}

bool sharesFront(BuildContext& b, int cx, int bottom) {
  return b.isStructure(cx, bottom) && !isTree(b, cx, bottom) && !b.isStructure(cx, bottom + 1);
}

static bool looksLike(const CellStats* one, const CellStats* other) {
  if (!one || !other) return false;
  return std::ranges::count_if(one->samples, [&](Colour c) { return inPalette(other->samples, c); }) >= 12;
}

// Some cells along a roof may be walkable. Columns of one house therefore share the top row of their neighbours, or their art would be
// stretched differently.
static int alignedTop(BuildContext& b, const Run& run, int limit) {
  constexpr int REACH = 8, STEP = 2;
  int best = run.top;
  for (int dir : {-1, 1}) {
    int last = run.top;
    for (int x = run.cx + dir; std::abs(x - run.cx) <= REACH && sharesFront(b, x, run.bottom); x += dir) {
      int top = run.bottom;
      while (top - 1 >= limit && b.isStructure(x, top - 1) && !isTree(b, x, top - 1) && !endsHill(b, x, top - 1)) --top;
      if (std::abs(top - last) > STEP) break;
      last = top;
      best = std::min(best, top);
    }
  }
  if (best < run.top - STEP) return run.top;
  for (int y = best; y < run.top; ++y) {
    const CellInfo* cell = b.at(run.cx, y);
    if (!cell || cell->canopy || cell->tree || cell->kind == CellKind::Water || cell->kind == CellKind::Door) return run.top;
    if (looksLike(b.stats(run.cx, y), b.stats(run.cx, best - 1))) return run.top;  // the lawn behind the house
  }
  return best;
}

static int spanOf(BuildContext& b, const Run& run) {
  constexpr int ENOUGH = 6;
  int span = run.cells();
  auto goesOn = [&](int y) { return span < ENOUGH && b.isStructure(run.cx, y) && isBorder(b, run.cx, y); };
  for (int y = run.top - 1; goesOn(y); --y) ++span;
  for (int y = run.bottom + 1; goesOn(y); ++y) ++span;
  return span;
}

// --- classification

std::optional<bool> majorityOf(BuildContext& b, const Run& run, std::optional<bool> (BuildContext::*verdict)(int, int)) {
  constexpr int ENOUGH = 6;
  for (bool border : {false, true}) {
    int yes = 0, all = 0;
    for (int y = run.bottom; y >= run.top && all < ENOUGH; --y)
      if (isBorder(b, run.cx, y) == border)
        if (const auto vote = (b.*verdict)(run.cx, y)) {
          ++all;
          yes += *vote;
        }
    if (all) return yes * 2 > all;
  }
  return {};
}

// A house with a dark slate facade can have a door that looks like a cave mouth; it does not count.
static bool hasCaveMouth(BuildContext& b, int cx, int top, int bottom) {
  for (int y = top; y <= bottom + 1; ++y) {
    const CellInfo* cell = b.at(cx, y);
    if (cell && cell->caveDoor && (!b.hasArt() || b.rock(cx, y - 1) == true || b.rock(cx, y - 2) == true || !b.stats(cx, y - 1)))
      return true;
  }
  return false;
}

static bool hasGreenFront(BuildContext& b, int cx, int top, int bottom) {
  for (int y = bottom; y >= top; --y)
    if (const CellStats* stats = b.stats(cx, y)) return isGreen(stats->mean);
  return false;
}

// The column of a cave mouth in the same block as this run, searched only through connected cells.
static std::optional<int> caveMouthColumn(BuildContext& b, const Run& run) {
  constexpr int REACH = 6;
  if (hasCaveMouth(b, run.cx, run.top, run.bottom)) return run.cx;
  for (int dir : {-1, 1})
    for (int x = run.cx + dir; std::abs(x - run.cx) <= REACH; x += dir) {
      if (hasCaveMouth(b, x, run.top, run.bottom)) return x;
      bool stands = false, wooded = false;
      for (int y = run.top; y <= run.bottom; ++y) {
        stands |= b.isStructure(x, y);
        wooded |= isLeafy(b, x, y);
      }
      if (!stands || wooded || hasGreenFront(b, x, run.top, run.bottom)) break;
    }
  return {};
}

static bool isRockyAround(BuildContext& b, int mouth, const Run& run) {
  int rocky = 0, all = 0;
  for (int y = run.top; y <= run.bottom; ++y)
    if (const CellStats* stats = b.stats(mouth, y)) {
      const bool dark = y >= run.bottom - 1 && stats->mean.r + stats->mean.g + stats->mean.b < .6;
      ++all;
      rocky += dark || isRocky(b, mouth, y);
    }
  return rocky * 2 >= all;
}

// True for every column of the mound, not only those at the mouth. A mound is earth, without trees or a roof.
static bool isCaveMound(BuildContext& b, const Run& run) {
  const auto mouth = caveMouthColumn(b, run);
  if (!mouth) return false;
  if (*mouth != run.cx && (run.tree || hasGreenFront(b, run.cx, run.top, run.bottom))) return false;  // the forest beside it
  if (b.hasArt() && !isRockyAround(b, *mouth, run)) return false;
  for (int y = run.top; y <= run.bottom; ++y)
    if (const CellInfo* cell = b.at(run.cx, y); cell && cell->patternTree) return false;
  return true;
}

Run measureRun(BuildContext& b, int cx, int cy) {
  const int north = b.grid.y0 - RUNX, south = b.grid.y0 + b.grid.rows + RUNX;
  Run run{.cx = cx, .top = cy, .bottom = cy, .tree = isTree(b, cx, cy)};
  // Trees and other structures never share a run, or a house at a forest's edge would become part of the forest.
  auto goesOn = [&](int y) { return b.isStructure(cx, y) && isTree(b, cx, y) == run.tree; };
  auto ends = [&](int y) { return !run.tree && endsHill(b, cx, y); };
  while (run.top - 1 >= north && goesOn(run.top - 1) && !ends(run.top - 1)) --run.top;
  while (run.bottom + 1 <= south && goesOn(run.bottom + 1) && !ends(run.bottom)) ++run.bottom;
  if (!run.tree) {
    run.top = alignedTop(b, run, north);
  } else if (const CellInfo* above = b.at(cx, run.top - 1); above && above->canopy) {
    run.walk = --run.top;
  }
  run.span = isBorder(b, cx, cy) ? run.cells() : spanOf(b, run);
  run.clipTop = run.top <= north;
  run.clipBottom = run.bottom >= south;
  run.foliage = run.tree || (majorityOf(b, run, &BuildContext::foliage) == true && !(run.cells() == 1 && isThingOnLawn(b, cx, run.top)));
  if ((run.caveMound = isCaveMound(b, run))) {
    run.tree = run.foliage = false;
    ++b.grid.counts.caveMounds;
  }
  return run;
}

void raiseRuns(BuildContext& b) {
  const HeightGrid& grid = b.grid;
  if (b.options.treesFromArt && b.options.round != BuildOptions::Round::None && b.hasArt())
    b.crowns.assign(grid.H.size(), HeightGrid::NONE);
  for (int cx = grid.x0; cx < grid.x0 + grid.cols; ++cx) {
    b.tick();
    for (int cy = grid.y0 - 1; cy < grid.y0 + grid.rows; ++cy) {  // one extra row: a run may begin above the window
      b.tick();
      if (b.isStructure(cx, cy)) {
        const Run run = measureRun(b, cx, cy);
        raiseRun(b, run);
        cy = run.bottom;
      } else if (cy >= grid.y0) {
        raiseLedge(b, cx, cy);
      }
    }
  }
}

}  // namespace voxel
