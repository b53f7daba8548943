// A run: a stretch of one column of cells, from north to south, that stands as one thing. `height_runs.cpp` measures and judges it,
// `height_heights.cpp` says how high it stands and writes it.
#pragma once

#include "voxel/build_context.hpp"

namespace voxel {

struct Run {
  int cx = 0, top = 0, bottom = 0;  // rows; they may lie outside the window
  bool tree = false, foliage = false, caveMound = false;
  std::optional<int> walk;  // the row of a tree's top that one walks beneath
  int span = 0;             // its depth, with the border that goes on from it
  bool clipTop = false, clipBottom = false;

  int cells() const { return bottom - top + 1; }
};

Run measureRun(BuildContext& b, int cx, int cy);
void raiseRun(BuildContext& b, const Run& run);
void raiseLedge(BuildContext& b, int cx, int cy);

// By the verdicts of a run's southernmost cells: a forest may leave the picture there. What lies beyond the maps has a say only when no
// cell of a map has, since it depends on where somebody stands whether its art is seen. None: nobody knows.
std::optional<bool> mostOf(BuildContext& b, const Run& run, std::optional<bool> (BuildContext::*verdict)(int, int));
bool sharesFront(BuildContext& b, int cx, int bottom);  // a column whose last row, and no more, stands there too
bool isEntrance(const CellInfo* cell);                  // of a house or a cave

}  // namespace voxel
