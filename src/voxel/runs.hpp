// `Run`: a part of one column of cells, from north to south, that stands up as one object. `height_runs.cpp` measures and classifies it,
// `height_heights.cpp` decides its height and writes it.
#pragma once

#include "voxel/build_context.hpp"

namespace voxel {

struct Run {
  int cx = 0, top = 0, bottom = 0;  // rows, possibly outside the window
  bool tree = false, foliage = false, caveMound = false;
  std::optional<int> walk;  // the row of a tree's top that people can walk under
  int span = 0;             // its depth, including adjoining border cells
  bool clipTop = false, clipBottom = false;

  int cells() const { return bottom - top + 1; }
};

Run measureRun(BuildContext& b, int cx, int cy);
void raiseRun(BuildContext& b, const Run& run);
void raiseLedge(BuildContext& b, int cx, int cy);

// The majority verdict of a run's southernmost cells, as a forest may reach beyond the picture. Border cells count only if no cell of a map
// has a verdict, because it depends on the player's position whether their art is visible. None: unknown.
std::optional<bool> majorityOf(BuildContext& b, const Run& run, std::optional<bool> (BuildContext::*verdict)(int, int));
bool sharesFront(BuildContext& b, int cx, int bottom);  // the column also has its southern end in that row
bool isEntrance(const CellInfo* cell);                  // of a house or a cave

}  // namespace voxel
