// Decides how high a run stands: mainly by its depth (a fence, one storey, two), then by its surroundings and its art.
#include <algorithm>

#include "voxel/runs.hpp"

namespace voxel {

namespace {

// Several flags can be set at once, and `baseHeight` decides which one counts first.
struct RunShape {  // refines what `Run` says
  bool narrow = false, wet = false, rock = false, tall = false, small = false;
};

// One cell wide, as a fence, a hedge or a line of posts, and not the end of a house.
bool isLine(BuildContext& b, const Run& run) {
  // Counts rows with a structure on either side. Of five cells two may have one, but not three.
  int beside = 0;
  for (int y = run.top; y <= run.bottom; ++y) beside += b.isStructure(run.cx - 1, y) || b.isStructure(run.cx + 1, y);
  return run.cells() >= 2 && beside * 2 < run.cells();
}

// Cells without an outline have no vote. At least two must have one and seven in ten be thin:
// three of four are enough, two of three are not.
bool isFence(BuildContext& b, const Run& run) {
  int known = 0, thin = 0;
  for (int y = run.top; y <= run.bottom; ++y) {
    const CellInfo* cell = b.at(run.cx, y);
    const Outline* drawn = cell ? b.source.shape(*cell) : nullptr;
    if (!drawn) continue;
    const bool rail = drawn->left() && drawn->right() && drawn->rows <= 10;
    ++known;
    thin += drawn->n > 0 && drawn->n <= 150 && (drawn->medW <= 7 || rail);
  }
  return known >= 2 && thin * 10 >= known * 7;
}

bool standsInWater(BuildContext& b, const Run& run) {
  auto water = [&](int x, int y) { return b.kindOf(x, y) == CellKind::Water; };
  // Counts water along the whole edge, which is two cells for each row and one at either end. Half
  // of it must be wet, so a run of three cells needs four of eight.
  int wet = water(run.cx, run.top - 1) + water(run.cx, run.bottom + 1);
  for (int y = run.top; y <= run.bottom; ++y) wet += water(run.cx - 1, y) + water(run.cx + 1, y);
  return wet * 2 >= run.cells() * 2 + 2;
}

// Rock around a door is not a tall building: the columns beside the door would become two towers.
bool hasRockyFront(BuildContext& b, int cx, int cy) {
  // Looks at the six cells north of the door. Cells without a verdict are left out, and a tie is
  // not rock.
  int yes = 0, all = 0;
  for (int y = cy - 1; y >= cy - 6; --y) {
    const CellStats* stats = b.stats(cx, y);
    const auto vote = stats && isRockColour(stats->mean) ? std::optional(true) : b.rock(cx, y);
    if (vote) {
      ++all;
      yes += *vote;
    }
  }
  return yes * 2 > all;
}

// The door itself counts as 1, and the structure north of it is followed up to a border or 12
// cells.
int depthAtDoor(BuildContext& b, int cx, int cy) {
  constexpr int ENOUGH = 12;
  int depth = 1;
  while (depth < ENOUGH && b.isStructure(cx, cy - depth) && !b.at(cx, cy - depth)->border) ++depth;
  return depth;
}

constexpr int TALL = 7;  // cells deep

// Needs an entrance within three columns and one row of the run's foot, with a deep building
// behind it that is not rock. The door may belong to another column, so all columns of a tower can
// find it.
bool isTall(BuildContext& b, const Run& run) {
  bool door = false;
  for (int x = run.cx - 3; x <= run.cx + 3 && !door; ++x)
    for (int y = run.bottom - 1; y <= run.bottom + 1 && !door; ++y)
      door = isEntrance(b.at(x, y)) && depthAtDoor(b, x, y) >= TALL && !hasRockyFront(b, x, y);
  if (!door) return false;
  int leafy = 0;
  for (int y = run.top; y <= run.bottom; ++y) leafy += b.foliage(run.cx, y) == true;
  return leafy < 2;  // otherwise it is a house in front of a forest
}

int countRocky(BuildContext& b, const Run& run) {
  int rocky = 0;
  for (int y = run.top; y <= run.bottom; ++y) rocky += isRocky(b, run.cx, y);
  return rocky;
}

// A sign, a statue, a fountain: anything without an entrance.
bool isSmall(BuildContext& b, const Run& run) {
  constexpr int WIDEST = 3;
  // Counts the columns that share the front on both sides. It stops at five, as anything wider
  // than three is refused anyway.
  int width = 1;
  for (int dir : {-1, 1})
    for (int x = run.cx + dir; width <= WIDEST + 1 && sharesFront(b, x, run.bottom); x += dir) ++width;
  if (width > WIDEST || b.isStructure(run.cx, run.top - 1)) return false;
  // With at most one rocky cell of three it counts as a house, with two or more it can still be a
  // statue or the like.
  if (run.cells() == 3 && countRocky(b, run) * 2 <= 3) return false;  // a small house
  for (int x = run.cx - 2; x <= run.cx + 2; ++x)
    for (int y = run.top; y <= run.bottom + 1; ++y)
      if (const CellInfo* cell = b.at(x, y); cell && (cell->kind == CellKind::Door || cell->caveDoor)) return false;
  return true;
}

// The order matters: a narrow or wet run is never rock or tall, and rock is never tall. Rock can
// still be small, and `baseHeight` then treats it as small.
RunShape shapeOf(BuildContext& b, const Run& run) {
  const BuildOptions& options = b.options;
  const bool built = !run.tree && !run.foliage && !run.caveMound, outdoors = !options.indoor && !options.cave;
  RunShape shape;
  // `source.shape` may be empty, and `isFence` calls it, so it is tested first.
  if (!options.indoor) shape.narrow = (!run.tree && isLine(b, run)) || (built && b.source.shape && isFence(b, run));
  shape.wet = !run.tree && standsInWater(b, run);
  if (!shape.narrow && !shape.wet && !run.foliage) {
    if (options.cave)
      shape.rock = run.cells() >= 3;
    else if (options.rock)
      shape.rock = rockHeight(run.span) && majorityOf(b, run, &BuildContext::rock) == true;
  }
  if (built && outdoors && !shape.rock && !shape.narrow && !shape.wet) shape.tall = run.cells() >= TALL && isTall(b, run);
  if (built && outdoors && !shape.narrow && !shape.wet) shape.small = run.cells() <= 3 && isSmall(b, run);
  return shape;
}

double baseHeight(const BuildContext& b, const Run& run, const RunShape& shape) {
  constexpr double CAVE_WALL = 24, MOUND = 16, TOWER = 64;  // `CAVE_WALL` is low, as a cave's art already shows the height of its cliffs
  if (shape.small) return runHeight(std::min(run.cells(), 2), false);
  if (shape.tall) return TOWER;
  if (run.caveMound) return MOUND;
  // Outside caves `shapeOf` sets `rock` only where `rockHeight` has a value, so reading it here is
  // valid. Keep the two conditions in step.
  if (shape.rock) return b.options.cave ? CAVE_WALL : *rockHeight(run.span);
  return runHeight(shape.narrow || shape.wet ? 1 : run.cells(), run.foliage);
}

// The height is a multiple of `VOXEL` and at least one voxel before a cave's floor is added. A
// hedge of 12 at half scale is 6, which snaps to 8.
double heightOf(BuildContext& b, const Run& run, const RunShape& shape) {
  const double h = std::max(snap(baseHeight(b, run, shape) * b.options.heightScale), double(VOXEL));
  if (!b.options.cave) return h;
  const auto up = b.floorOf(run.cx, run.top - 1), down = b.floorOf(run.cx, run.bottom + 1);
  if (up && *up > down.value_or(0)) return *up;  // a cliff is as high as the floor behind it
  // Otherwise the run stands on a floor: rock on the higher of the two, anything else on the one
  // to the south if there is one. Rock of 24 between two floors at 16 reaches 40.
  return h + (shape.rock ? std::max(up.value_or(0), down.value_or(0)) : down.value_or(up.value_or(0)));
}

}  // namespace

void raiseRun(BuildContext& b, const Run& run) {
  const BuildOptions& options = b.options;
  const RunShape shape = shapeOf(b, run);
  const double h = heightOf(b, run, shape);
  // Rock ends here, and gets neither a roof nor a cut-out.
  if (shape.rock) {
    stamp(b, {.cx = run.cx, .top = run.top, .bottom = run.bottom, .h = h, .bumps = true, .low = -4, .high = 6});
    return markRock(b, run.cx, run.top, run.bottom);
  }
  bool artTree = false;
  // One cell recognised by its art is enough to fill the whole run. The loop does nothing for runs
  // that are not trees.
  for (int y = run.top; run.tree && y <= run.bottom; ++y) artTree |= b.at(run.cx, y)->artTree;
  stamp(b, {.cx = run.cx,
            .top = run.top,
            .bottom = run.bottom,
            .h = h,
            .bumps = run.foliage,
            .walk = run.walk,
            .dome = run.foliage && options.round != BuildOptions::Round::None,
            .fill = artTree,
            .leafy = run.foliage,
            .clipTop = run.clipTop,
            .clipBottom = run.clipBottom});
  if (run.foliage || run.caveMound) return;

  const bool low = shape.narrow || shape.wet || shape.small;
  if (options.roofs && run.cells() >= 3 && !low && b.inRows(run.top) && b.inRows(run.bottom)) {
    // A tie favours the roof: four cells with two of rock are still a house.
    if (countRocky(b, run) * 2 <= run.cells()) {
      addRoof(b, run.cx, run.top, run.bottom, h);
    } else {  // a cliff that is too shallow for a mountain
      markRock(b, run.cx, run.top, run.bottom);
      // Kept by column and top for `joinRoofs`, which may find that the column is the stone end of
      // a house.
      b.rockColumns[{run.cx, run.top}] = {run.bottom, h};
    }
  }
  // Shallow things are cut out along their art, even two cells deep ones that are neither fence
  // nor sign.
  if (!options.indoor && b.hasArt() && (low || run.cells() <= 2))
    for (int y = run.top; y <= run.bottom; ++y) cutOut(b, run.cx, y);
}

void raiseLedge(BuildContext& b, int cx, int cy) {
  const CellInfo* cell = b.at(cx, cy);
  // One voxel above the floor, which is 0 outside caves.
  if (cell && cell->kind == CellKind::Ledge) stamp(b, {.cx = cx, .top = cy, .bottom = cy, .h = VOXEL + b.floorOf(cx, cy).value_or(0)});
}

}  // namespace voxel
