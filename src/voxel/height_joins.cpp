// Joins the roofs of neighbouring columns: each column was judged on its own, but a building has one roof.
#include <cmath>

#include "voxel/build_context.hpp"

namespace voxel {

namespace {

struct Cells {  // covered by a roof, bounds included
  int x1, x2, y1, y2;
};
// From pixels with exclusive far edges to cells with inclusive ones: 32 to 80 becomes cells 2 to
// 4.
Cells cellsOf(const Roof& roof) { return {int(roof.x1) / CELL, int(roof.x2) / CELL - 1, int(roof.y0) / CELL, int(roof.y1) / CELL - 1}; }

// Looks one cell beyond either side and one row south of the front, but not north of the roof.
bool isByCaveMouth(BuildContext& b, const Cells& place) {
  for (int cx = place.x1 - 1; cx <= place.x2 + 1; ++cx)
    for (int cy = place.y1; cy <= place.y2 + 1; ++cy)
      if (const CellInfo* cell = b.at(cx, cy); cell && cell->caveDoor) return true;
  return false;
}

// The columns under a dropped roof become rock, so the hill around a cave's mouth is not drawn as
// a house.
void dropRoofsOfCaves(BuildContext& b) {
  std::erase_if(b.grid.roofs, [&b](const Roof& roof) {
    const Cells place = cellsOf(roof);
    if (!isByCaveMouth(b, place)) return false;
    for (int cx = place.x1; cx <= place.x2; ++cx) markRock(b, cx, place.y1, place.y2);
    return true;
  });
}

void clearRock(BuildContext& b, int cx, int top, int bottom) {
  for (int cy = top; cy <= bottom; ++cy) {
    b.tick();
    if (b.inWindow(cx, cy)) eachVoxel(b, cx, cy, [&b](int, int, size_t at) { b.grid.R[at] = 0; });
  }
}

// Adds columns of grey stone at the ends of a house, which were taken for rock.
void takeRockColumns(BuildContext& b) {
  constexpr int MOST = 3;
  for (Roof& roof : b.grid.roofs)
    for (int side : {1, -1})
      for (int n = 0; n < MOST; ++n) {
        // Worked out anew each time, as the roof has grown by the column just taken.
        const Cells place = cellsOf(roof);
        const auto column = b.rockColumns.find({side > 0 ? place.x2 + 1 : place.x1 - 1, place.y1});
        if (column == b.rockColumns.end()) break;
        const RockColumn& rock = column->second;
        // Top, bottom and height must all match exactly, or the roof would not fit the column.
        if (rock.h != roof.h || rock.bottom != place.y2) break;
        // Uses the column's key, so it must come before the column is erased.
        clearRock(b, column->first.first, place.y1, rock.bottom);
        b.rockColumns.erase(column);
        (side > 0 ? roof.x2 : roof.x1) += side * CELL;
      }
}

// Joins roofs that are side by side with the same front, until no pair fits.
template <typename Fits, typename Join>
void joinNeighbours(std::vector<Roof>& roofs, Fits fits, Join join) {
  auto joinOne = [&] {
    for (Roof& one : roofs)
      for (size_t i = 0; i < roofs.size(); ++i) {
        // A copy, as erasing from the list moves the roofs behind it. For the same reason the
        // search starts afresh after each join, and it ends because each join leaves one roof
        // fewer.
        const Roof other = roofs[i];
        if (one.x2 != other.x1 || one.y1 != other.y1 || one.h != other.h || !fits(one, other)) continue;
        join(one, other);
        one.x2 = other.x2;
        roofs.erase(roofs.begin() + std::ptrdiff_t(i));
        return true;
      }
    return false;
  };
  while (joinOne()) {
  }
}

// Joins roofs of slightly different depth. Not a long row of steps, whose roof would cover open ground.
void joinFronts(std::vector<Roof>& roofs) {
  // The distance between the northernmost and the southernmost back edge of all columns in both
  // roofs. Back edges at 0, 16 and 32 give 32, which still fits, but a further one at -16 gives 48
  // and is refused.
  auto stepOf = [](const Roof& one, const Roof& other) {
    return std::max(one.y0 + one.step, other.y0 + other.step) - std::min(one.y0, other.y0);
  };
  joinNeighbours(
      roofs, [&](const Roof& one, const Roof& other) { return stepOf(one, other) <= 2 * CELL; },
      [&](Roof& one, const Roof& other) {
        // Must be set before `y0` changes, as `stepOf` reads it.
        one.step = stepOf(one, other);
        one.y0 = std::min(one.y0, other.y0);
        const double depth = one.y1 - one.y0;
        // Fits the art to the new depth, so that the back edge shows its own row and the front
        // edge the row `h` above it. From 0 to 64 with a height of 32, `k` is .5 and `c` is 0. The
        // minimum keeps `k` above zero where the roof is no deeper than it is high.
        one.k = std::max(depth - one.h, double(VOXEL)) / depth;
        one.c = one.y1 - one.h - one.k * one.y1;
      });
}

void foldNarrowOnes(std::vector<Roof>& roofs) {
  auto narrow = [](const Roof& roof) { return roof.x2 - roof.x1 <= CELL; };
  for (size_t i = 0; i < roofs.size();) {
    const Roof roof = roofs[i];
    const auto wider = std::ranges::find_if(roofs, [&](const Roof& other) {
      return !narrow(other) && other.h == roof.h && (other.x2 == roof.x1 || other.x1 == roof.x2) && std::abs(other.y0 - roof.y0) <= CELL &&
             std::abs(other.y1 - roof.y1) <= CELL;
    });
    // After an erase `i` stays, as the next roof has moved into its place.
    if (!narrow(roof) || wider == roofs.end()) {
      ++i;
      continue;
    }
    // The wider roof keeps its own front, back and colour, and takes over the width alone.
    if (wider->x2 == roof.x1)
      wider->x2 = roof.x2;
    else
      wider->x1 = roof.x1;
    roofs.erase(roofs.begin() + std::ptrdiff_t(i));
  }
}

bool sameColour(const Roof& one, const Roof& other) {
  constexpr double NEAR = .05;
  const auto &a = one.hueSum, &b = other.hueSum;
  // The fourth value is the divisor of the other three, so a roof without colour matches nothing.
  if (a[3] == 0 || b[3] == 0) return false;
  for (size_t i = 0; i < 3; ++i)
    if (std::abs(a[i] / a[3] - b[i] / b[3]) >= NEAR) return false;
  return true;
}

void joinColours(std::vector<Roof>& roofs) {
  joinNeighbours(
      roofs, [](const Roof& one, const Roof& other) { return one.y0 == other.y0 && sameColour(one, other); },
      [](Roof& one, const Roof& other) {
        // Adding the sums gives the joined roof the mean colour of both, weighted by their
        // samples.
        for (size_t i = 0; i < 4; ++i) one.hueSum[i] += other.hueSum[i];
      });
}

}  // namespace

// Roofs at caves go first, so that they cannot take columns or join a neighbour. Narrow roofs are
// folded before colours are compared, as a fold can close the gap between two wider ones.
void joinRoofs(BuildContext& b) {
  dropRoofsOfCaves(b);
  takeRockColumns(b);
  if (b.options.ridgeEastWest) joinFronts(b.grid.roofs);
  foldNarrowOnes(b.grid.roofs);
  joinColours(b.grid.roofs);
}

}  // namespace voxel
