// Cutting grass and pushing boulders. Cells are read and written through functions of the caller.
#include "gen3/creatures/field_moves.hpp"
#include "gen3/session/mb.hpp"

namespace gen3 {

// --- the first family: pairs of metatiles, before and after

struct Mowing {
  int from, to;
};
// No `to` value occurs as a `from`, so mowing a cell twice changes nothing more. Keep this true
// when adding pairs.
static constexpr Mowing CUT_GRASS_METATILES[] = {{0x00D, 0x001}, {0x00A, 0x013}, {0x00B, 0x00E}, {0x00C, 0x00F}, {0x352, 0x33E},
                                                 {0x300, 0x310}, {0x301, 0x311}, {0x302, 0x312}, {0x284, 0x281}};

std::optional<int> FieldMoves::mowed(int mid) {
  for (const Mowing& row : CUT_GRASS_METATILES)
    if (row.from == mid) return row.to;
  return {};
}

// Each cell is read, converted and written before the next, row by row from the top. The filter
// runs first, so a rejected cell is neither read nor written; an empty filter accepts all nine. A
// result of 0 means that nothing was cut.
int FieldMoves::mowGrass3x3(int x, int y, const ReadCell& read, const WriteCell& write, const std::function<bool(int, int)>& filter) {
  int count = 0;
  for (int cy = y - 1; cy <= y + 1; ++cy)
    for (int cx = x - 1; cx <= x + 1; ++cx) {
      if (filter && !filter(cx, cy)) continue;
      if (const auto after = mowed(read(cx, cy))) {
        write(cx, cy, *after);
        ++count;
      }
    }
  return count;
}

// --- the second family: behaviours of cells, and metatiles by label

static bool isNamed(std::optional<int> behaviour, std::initializer_list<std::string_view> names) {
  if (!behaviour) return false;
  return std::ranges::any_of(names, [&](std::string_view name) { return MB::id(name) == behaviour; });
}

bool FieldMoves::isKivGrass(std::optional<int> behaviour) { return isNamed(behaviour, {"TALL_GRASS", "LONG_GRASS"}); }
bool FieldMoves::isAshGrass(std::optional<int> behaviour) { return isNamed(behaviour, {"ASHGRASS"}); }
// Differs from the two tests above only by the south edge of long grass. cutGrassPlan relies on
// this difference to tell edges from real grass.
bool FieldMoves::isCuttableGrass(std::optional<int> behaviour) {
  return isNamed(behaviour, {"TALL_GRASS", "LONG_GRASS", "ASHGRASS", "LONG_GRASS_SOUTH_EDGE"});
}

// For a cut of 5×5: a cell of the outer ring is only cut if this inner cell is passable. Inner cells count from 1, row by row; 0: the cell
// is an inner one.
static constexpr int HYPER_CUT[5][5] = {{1, 1, 2, 3, 3}, {1, 0, 0, 0, 3}, {4, 0, 0, 0, 6}, {7, 0, 0, 0, 9}, {7, 7, 8, 9, 9}};

// Works in a 5×5 grid centred on the query's cell: first the inner 3×3, then, with `hyper`, the
// ring around it, which depends on the `open` flags of the first pass. The map is not written; the
// result only lists the cells to cut.
std::optional<CutPlan> FieldMoves::cutGrassPlan(const CutGrassQuery& query, bool hyper) {
  bool marked[5][5] = {}, open[10] = {}, found = false;
  // Edges of long grass are cut too, but alone they do not make a cut possible.
  auto mark = [&](int column, int row, std::optional<int> behaviour, bool edgesToo) {
    const bool grass = isKivGrass(behaviour) || isAshGrass(behaviour);
    // Grass in the outer ring counts too, so a hyper cut can be possible with none in the inner
    // cells.
    found |= grass;
    marked[row][column] = grass || (edgesToo && isCuttableGrass(behaviour));
  };
  for (int n = 1; n <= 9; ++n) {
    // For n = 6, column is 1 + 5 % 3 = 3 and row is 1 + 5 / 3 = 2, which is the cell just right of
    // the centre.
    const int column = 1 + (n - 1) % 3, row = 1 + (n - 1) / 3, x = query.x - 2 + column, y = query.y - 2 + row;
    // A cell at another elevation stays unmarked and its `open` entry stays false, so it also
    // blocks the ring cells that depend on it.
    if (query.elevationAt(x, y) != query.elevation) continue;
    open[n] = !query.impassable(x, y);
    // Grass on an impassable cell is still marked, but an edge needs a passable one.
    mark(column, row, query.behavior(x, y), open[n]);
  }
  for (int row = 0; hyper && row < 5; ++row)
    for (int column = 0; column < 5; ++column) {
      // Column 4 of row 2 needs inner cell 6, its left neighbour; the corner at column 0, row 0
      // needs cell 1, its diagonal neighbour.
      const int needed = HYPER_CUT[row][column], x = query.x - 2 + column, y = query.y - 2 + row;
      if (needed && open[needed] && query.elevationAt(x, y) == query.elevation) mark(column, row, query.behavior(x, y), true);
    }
  if (!found) return {};
  CutPlan plan = hyper ? CutPlan{5, 2, {}} : CutPlan{3, 1, {}};
  for (int row = 0; row < 5; ++row)
    for (int column = 0; column < 5; ++column)
      if (marked[row][column]) plan.cells.push_back({query.x - 2 + column, query.y - 2 + row});
  return plan;
}

static int metatile(const Game& game, std::string_view label) {
  return int(game.constantSet().require("metatile_labels", "METATILE_" + std::string(label)));
}

struct Replacement {
  std::string_view from, to;
};
static constexpr Replacement DUNMERE_CUT_GRASS[] = {{"Canopy_LongGrass_Root", "General_Grass"},
                                                    {"General_LongGrass", "General_Grass"},
                                                    {"General_TallGrass", "General_Grass"},
                                                    {"General_TallGrass_TreeLeft", "General_Grass_TreeLeft"},
                                                    {"General_TallGrass_TreeRight", "General_Grass_TreeRight"},
                                                    {"Canopy_SecretBase_LongGrass_BottomLeft", "Canopy_SecretBase_LongGrass_TopLeft"},
                                                    {"Canopy_SecretBase_LongGrass_BottomMid", "Canopy_SecretBase_LongGrass_TopMid"},
                                                    {"Canopy_SecretBase_LongGrass_BottomRight", "Canopy_SecretBase_LongGrass_TopRight"},
                                                    {"Cinderfoot_NormalGrass", "Cinderfoot_LavaField"},
                                                    {"Cinderfoot_AshGrass", "Cinderfoot_LavaField"},
                                                    {"Greyash_NormalGrass", "Greyash_AshField"},
                                                    {"Greyash_AshGrass", "Greyash_AshField"},
                                                    {"General_TallGrass_TreeUp", "General_Grass_TreeUp"}};

std::optional<int> FieldMoves::cutGrassMetatile(const Game& game, int mid) {
  for (const Replacement& row : DUNMERE_CUT_GRASS)
    if (metatile(game, row.from) == mid) return metatile(game, row.to);
  return {};
}

// Corrects the lower edges of long grass around the cut square: adds an edge below long grass that is left above the square, and removes
// one whose long grass was cut.
void FieldMoves::fixLongGrass(const Game& game, int x, int y, int side, const ReadCell& read, const WriteCell& write) {
  // `y` is the row above the square, not its first row, and the cut must already be written, since
  // plain grass in the bottom row is the sign of a cut. With y = 10 and side = 3 the square is
  // rows 11 to 13: long grass is looked for in row 10, edges are added in row 11 and removed from
  // row 14.
  const int longGrass = metatile(game, "General_LongGrass"), grass = metatile(game, "General_Grass");
  struct Foot {
    // The metatile of one cell without and with an edge of long grass; the pairs are used in both
    // directions, to add an edge and to remove it.
    int without, with;
  };
  Foot feet[4] = {{grass, metatile(game, "Canopy_LongGrass_Root")}};
  for (int i = 0; i < 3; ++i) {
    static constexpr std::string_view SIDES[] = {"Left", "Mid", "Right"};
    const std::string part(SIDES[i]);
    feet[i + 1] = {metatile(game, "Canopy_SecretBase_LongGrass_Top" + part), metatile(game, "Canopy_SecretBase_LongGrass_Bottom" + part)};
  }
  for (int column = x; column < x + side; ++column) {
    if (read(column, y) == longGrass) {
      const int below = read(column, y + 1);
      for (const Foot& foot : feet)
        if (below == foot.without) {
          write(column, y + 1, foot.with);
          break;
        }
    }
    if (read(column, y + side) == grass)
      for (const Foot& foot : feet)
        if (read(column, y + side + 1) == foot.with) write(column, y + side + 1, foot.without);
  }
}

// Only computes; the boulder is not moved. The target cell is returned even when it is not
// passable, while a missing boulder, an unknown direction or an empty callback gives a default
// Push.
FieldMoves::Push FieldMoves::canPushBoulder(const ObjectEvent* boulder, std::string_view dir,
                                            const std::function<bool(int, int)>& passable) {
  const Direction* direction = directionOf(dir);
  if (!boulder || !direction || !passable) return {};
  const int x = boulder->cellX + direction->delta.x, y = boulder->cellY + direction->delta.y;
  return {passable(x, y), x, y};
}

}  // namespace gen3
