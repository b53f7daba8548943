// What the passes of one build share: each question about a cell is answered once. A pass is a free function on it.
#pragma once

#include "voxel/height_grid.hpp"

namespace voxel {

struct CellStats {
  Colour mean;
  double sd = 0;  // of the samples' luminance
  std::array<Colour, 16> samples;
};

struct BuildContext {
  const CellSource& source;
  const BuildOptions& options;
  TileVerdicts& verdicts;
  HeightGrid& grid;

  CellInfo* at(int cx, int cy);                                       // a copy of this build's own; null: nobody knows
  const CellStats* stats(int cx, int cy);                             // null: not all of its art is on hand
  CellKind kindOf(int cx, int cy);                                    // as the art has it, where the map says too little
  bool isStructure(int cx, int cy);                                   // something that stands up
  std::optional<bool> foliage(int cx, int cy), rock(int cx, int cy);  // none: undecided
  double floorOf(int cx, int cy);                                     // a raised cave floor, or 0
  void tick() const { options.tick(); }

  struct Answers;  // height_grid.cpp
  std::unique_ptr<Answers> answers;
};

// --- rules that several passes share
constexpr double luminance(Colour c) { return 0.299 * c.r + 0.587 * c.g + 0.114 * c.b; }
double snap(double height);  // to whole columns' edges
bool isRockColour(Colour c);
bool isLeafColour(Colour c);
bool isWaterColour(Colour mean);
double runHeight(int depth, bool foliage);  // before the height scale
std::optional<double> rockHeight(int depth);
bool isPost(const Outline* outline);  // a street lamp's
bool isWalkable(const CellInfo& cell);

// --- the passes, in their order
void layGround(BuildContext& b);      // height_ground.cpp
void findForests(BuildContext& b);    // height_forests.cpp
void raiseRuns(BuildContext& b);      // height_runs.cpp, height_heights.cpp, height_stamp.cpp
void joinRoofs(BuildContext& b);      // height_joins.cpp
void shapeCrowns(BuildContext& b);    // height_crowns.cpp
void markBuildings(BuildContext& b);  // height_lamps.cpp
void furnishRooms(BuildContext& b);   // height_rooms.cpp
void pourFalls(BuildContext& b);      // height_falls.cpp

// --- questions to a finished grid (height_queries.cpp)
double roofRise(const Roof& roof);  // from its eaves to its ridge
std::optional<double> floorAt(const HeightGrid& grid, double x, double y);
bool insideAt(const HeightGrid& grid, double x, double y);

}  // namespace voxel
