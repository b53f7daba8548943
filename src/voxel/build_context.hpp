// `BuildContext`: shared by all passes of one build, so that each question about a cell is answered only once. A pass is a free function
// that takes it.
#pragma once

#include <map>
#include <span>
#include <unordered_set>

#include "voxel/height_grid.hpp"

namespace voxel {

struct CellStats {
  Colour mean;
  double sd = 0;  // standard deviation of the samples' luminance
  std::array<Colour, 16> samples;
};

struct RockColumn {  // of a block as deep as a house, but made of rock
  int bottom = 0;
  double h = 0;
};
struct CutOut {  // an object cut out of the lawn around it, in voxels: their number, columns and rows
  int cx = 0, cy = 0, count = 0, cols = 0, rows = 0;
  double sat = 0;
};

class BuildContext {
 public:
  BuildContext(const CellSource& source, const BuildOptions& options, TileVerdicts& verdicts, HeightGrid& grid);

  const CellSource& source;
  const BuildOptions& options;
  TileVerdicts& verdicts;
  HeightGrid& grid;

  CellInfo* at(int cx, int cy);                                       // this build's own copy; null: unknown
  const CellStats* stats(int cx, int cy);                             // null: parts of its art are not available
  std::optional<CellKind> kindOf(int cx, int cy);                     // judged by its art where the map's data does not suffice
  bool isStructure(int cx, int cy);                                   // something that stands up
  std::optional<bool> foliage(int cx, int cy), rock(int cx, int cy);  // none: undecided
  std::optional<double> floorOf(int cx, int cy);                      // a cave's raised floor, or 0; none: not walkable
  std::optional<Colour> colour(double x, double y) const { return source.colour ? source.colour(x, y) : std::nullopt; }
  bool hasArt() const { return bool(source.colour); }
  void tick() const { options.tick(); }

  bool inRows(int cy) const { return cy >= grid.y0 && cy < grid.y0 + grid.rows; }  // of the window that is built
  bool inWindow(int cx, int cy) const { return cx >= grid.x0 && cx < grid.x0 + grid.cols && inRows(cy); }
  size_t voxel(int cx, int cy, int i, int j) const { return grid.at((cx - grid.x0) * PER + i, (cy - grid.y0) * PER + j); }

  // --- set by the runs, for the passes after them
  std::map<std::pair<int, int>, RockColumn> rockColumns;  // by column and first row
  std::unordered_map<uint64_t, CutOut> cutOuts;           // by `cellKey`
  std::vector<float> crowns;  // full height of round trees whose crowns are shaped by their art, indexed like `H`; empty: not used
  std::map<std::tuple<int, int, double>, size_t> openRoofs;  // by first row, last row and height: the roof that the next column may extend

 private:
  enum class Verdict : uint8_t { Unasked, Undecided, No, Yes };
  struct Known {
    CellInfo info;
    bool asked = false, exists = false, counted = false, floorAsked = false;
    Verdict structure = {}, foliage = {}, rock = {};
    std::optional<CellKind> kind;
    std::optional<double> floor;
    std::unique_ptr<CellStats> stats;
  };
  Known& known(int cx, int cy);
  CellKind judgeSolid(int cx, int cy, const CellInfo& cell);
  bool isBorderSea(int cx, int cy, const CellInfo& cell);
  std::optional<CellKind> sameTileNearby(int cx, int cy, int mid);
  bool liesNearby(int mid);
  std::optional<bool> judgeFoliage(int cx, int cy, const CellInfo& cell);
  std::optional<bool> judgeRock(int cx, int cy, const CellInfo& cell);
  std::optional<double> judgeFloor(int cx, int cy);
  template <typename Judge>
  std::optional<bool> once(Verdict& verdict, Judge judge) {
    if (verdict == Verdict::Unasked) {
      const std::optional<bool> answer = judge();
      verdict = !answer ? Verdict::Undecided : *answer ? Verdict::Yes : Verdict::No;
    }
    return verdict == Verdict::Undecided ? std::nullopt : std::optional(verdict == Verdict::Yes);
  }

  int left_, top_, wide_, high_;  // the cells that a build usually asks for
  std::vector<Known> near_;
  std::unordered_map<uint64_t, Known> far_;
  std::optional<std::unordered_set<int>> midsNear_;
};

// --- rules shared by several passes
constexpr double luminance(Colour c) { return 0.299 * c.r + 0.587 * c.g + 0.114 * c.b; }
double snap(double height);  // to a multiple of a voxel
bool isRockColour(Colour c);
bool isLeafColour(Colour c);
bool isWaterColour(Colour mean);
constexpr bool isGreen(Colour mean) { return mean.g > 1.02 * mean.r; }  // grass and leaves rather than earth and stone
double runHeight(int depth, bool foliage);                              // before `heightScale`
std::optional<double> rockHeight(int depth);
bool isPost(const Outline* outline);  // a street lamp's
bool isWalkable(const CellInfo& cell);
bool inPalette(std::span<const Colour> palette, Colour c);
bool isRocky(BuildContext& b, int cx, int cy);  // judged by its verdict, or by its mean colour
// A single grey object painted into the lawn, such as a street lamp: only its background is green.
bool isThingOnLawn(BuildContext& b, int cx, int cy);

struct Relief {  // how far a voxel is raised, and its shade
  double offset = 0, shade = 1;
};
Relief relief(const BuildContext& b, double x, double y, double low, double high);

// --- loops over the window, from the north-west; a build can be paused at each cell
template <typename Each>
void eachCell(const BuildContext& b, Each each) {
  for (int cy = b.grid.y0; cy < b.grid.y0 + b.grid.rows; ++cy)
    for (int cx = b.grid.x0; cx < b.grid.x0 + b.grid.cols; ++cx) {
      b.tick();
      each(cx, cy);
    }
}
template <typename Each>
void eachVoxel(const BuildContext& b, int cx, int cy, Each each) {  // calls each(i, j, index)
  for (int j = 0; j < PER; ++j)
    for (int i = 0; i < PER; ++i) each(i, j, b.voxel(cx, cy, i, j));
}

// --- writing voxels (height_stamp.cpp, height_roofs.cpp)
struct Stamp {  // a part of one column of cells that stands up as one object
  int cx = 0, top = 0, bottom = 0;
  double h = 0;
  bool bumps = false;                              // its top has a relief
  std::optional<int> walk = {};                    // the row under whose top people can walk
  double low = -4, high = 4;                       // range of the relief
  bool dome = false, fill = false, leafy = false;  // a round crown; continued by its neighbours; made of leaves
  bool clipTop = false, clipBottom = false;        // continues beyond the measured area
};
void stamp(BuildContext& b, const Stamp& run);
void markRock(BuildContext& b, int cx, int top, int bottom);
bool isLeafy(BuildContext& b, int cx, int cy);  // the cell is a tree or its crown
void addRoof(BuildContext& b, int cx, int top, int bottom, double h);
void cutOut(BuildContext& b, int cx, int cy);

// --- the passes, in this order
void layGround(BuildContext& b);      // height_ground.cpp
void findForests(BuildContext& b);    // height_forests.cpp
void raiseRuns(BuildContext& b);      // height_runs.cpp, height_heights.cpp
void joinRoofs(BuildContext& b);      // height_joins.cpp
void shapeCrowns(BuildContext& b);    // height_crowns.cpp
void markBuildings(BuildContext& b);  // height_lamps.cpp
void buildRooms(BuildContext& b);     // height_rooms.cpp
void addWaterfalls(BuildContext& b);  // height_falls.cpp

// --- queries on a finished grid (height_queries.cpp)
inline double roofRise(const Roof& roof) {  // px from eaves to ridge
  const double wide = roof.eastWest ? .33 * (roof.y1 - roof.y0) : .18 * (roof.x2 - roof.x1);
  return std::min(roof.maxRise, std::floor(wide + .5));
}
double floorAt(const HeightGrid& grid, double x, double y);  // the height at which people stand there
bool insideAt(const HeightGrid& grid, double x, double y);

}  // namespace voxel
