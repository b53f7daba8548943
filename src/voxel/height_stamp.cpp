// Writes the voxels of a run. Its front shows the lowest rows of its art; its top stretches the remaining rows over the whole depth, as the
// flat picture never shows the ground behind an object.
#include <algorithm>
#include <cmath>

#include "voxel/build_context.hpp"

namespace voxel {

namespace {

using Round = BuildOptions::Round;

struct Crown {  // how many px each voxel is lowered
  std::array<int, 4> across;
  std::array<int, 8> two;  // from north to south, over a tree of two cells
  std::array<int, 4> one;  // … and of one cell
  int gap, near;           // in the gap between two trees, and next to it
};
constexpr Crown CROWNS[] = {
    {},
    {{4, 0, 0, 4}, {6, 2, 0, 0, 0, 0, 2, 6}, {4, 0, 0, 4}, 6, 2},
    {{4, 0, 0, 4}, {4, 0, 0, 0, 0, 0, 0, 4}, {4, 0, 0, 4}, 4, 0},
    {{4, 0, 0, 4}, {}, {}, 0, 0},
};

// Only the north end of a long run is compressed; the rest shows its art where the flat picture has it. Otherwise the art of a forest would
// shift at every step, as the measured length changes while the player walks.
struct ArtRows {
  struct Row {
    double k, c;
    double at(double y) const { return k * y + c; }
  };
  double end, h;
  Row ramp;

  explicit ArtRows(const Stamp& run) : h(run.h) {
    const double first = CELL * run.top, length = std::min(CELL * (run.bottom + 1) - first, double(RAMP));
    end = first + length;
    ramp.k = std::max(length - h, double(VOXEL)) / length;
    ramp.c = end - h - ramp.k * end;
  }
  Row of(double y) const { return y < end ? ramp : Row{1, -h}; }
};

int lastRow(const BuildContext& b) { return b.grid.y0 + b.grid.rows - 1; }

// Gaps between crowns in a column of trees, found as the darkest rows of the art. Rows are voxel rows from the map's corner, and each is
// compared only with its neighbours, so that gaps stay in place when the window moves.
class CrownGaps {
 public:
  CrownGaps(BuildContext& b, const Stamp& run, const ArtRows& art, const Crown& crown) {
    if (!b.hasArt() || crown.gap == 0) return;
    const int seen0 = PER * std::max(run.top, b.grid.y0), seen1 = PER * (std::min(run.bottom, lastRow(b)) + 1) - 1;
    first_ = std::max(PER * run.top, seen0 - 16);
    last_ = std::min(PER * (run.bottom + 1) - 1, seen1 + 16);
    if (!measure(b, run.cx, art)) return;
    drops_.assign(light_.size(), 0);
    findGaps(b, std::max(first_ + 1, seen0 - 5), std::min(last_ - 1, seen1 + 5));
    for (int gap : gaps_) {
      lower(gap, crown.gap);
      lower(gap - 1, crown.near);
      lower(gap + 1, crown.near);
    }
    if (run.top >= b.grid.y0) lower(PER * run.top, crown.gap);
    if (run.bottom <= lastRow(b)) lower(PER * run.bottom + PER - 1, crown.gap);
  }

  bool near(int cy) const {
    return std::ranges::any_of(gaps_, [cy](int gap) { return gap >= PER * cy - 6 && gap <= PER * cy + 9; });
  }
  int drop(int row) const { return row >= first_ && row <= last_ && !drops_.empty() ? drops_[size_t(row - first_)] : 0; }

 private:
  static constexpr double NONE = -1;
  double light(int row) const { return row >= first_ && row <= last_ ? light_[size_t(row - first_)] : NONE; }
  void lower(int row, int drop) {
    if (row >= first_ && row <= last_) drops_[size_t(row - first_)] = std::max(drops_[size_t(row - first_)], drop);
  }

  bool measure(BuildContext& b, int cx, const ArtRows& art) {
    int known = 0;
    for (int row = first_; row <= last_; ++row) {
      if (row % 16 == 0) b.tick();
      const double y = VOXEL * row + 2, v = art.of(y).at(y);
      double sum = 0;
      int seen = 0;
      for (int i = 0; i < PER; ++i)
        if (const auto sample = b.colour(CELL * cx + VOXEL * i + 2, v)) {
          sum += luminance(*sample);
          ++seen;
        }
      light_.push_back(seen ? sum / seen : NONE);
      known += seen > 0;
    }
    return known >= 3;
  }

  double around(int row) const {
    double sum = 0;
    int known = 0;
    for (int other = row - 8; other <= row + 8; ++other)
      if (const double l = light(other); l != NONE) {
        sum += l;
        ++known;
      }
    return sum / known;
  }

  void findGaps(BuildContext& b, int from, int to) {
    std::vector<int> candidates;
    for (int row = from; row <= to; ++row) {
      if (row % 16 == 0) b.tick();
      const double own = light(row), north = light(row - 1), south = light(row + 1);
      if (own != NONE && north != NONE && south != NONE && own <= north && own <= south && own < around(row) - .04)
        candidates.push_back(row);
    }
    for (int row : candidates)
      if (std::ranges::none_of(candidates, [&](int other) {
            return other != row && std::abs(other - row) <= 2 && (light(other) < light(row) || (light(other) == light(row) && other < row));
          }))
        gaps_.push_back(row);
  }

  int first_ = 0, last_ = -1;
  std::vector<double> light_;
  std::vector<int> drops_, gaps_;
};

class Stamper {
 public:
  Stamper(BuildContext& b, const Stamp& run)
      : b_(b),
        run_(run),
        art_(run),
        crown_(CROWNS[size_t(b.options.round)]),
        mostDrop_(std::floor(.6 * run.h / 2) * 2),
        block_(std::max(1, b.options.reliefBlock)) {
    if (run.dome && !run.fill) gaps_.emplace(b, run, art_, crown_);
    if (run.fill) {
      openNorth_ = !isLeafy(b, run.cx, run.top - 1);
      openSouth_ = !isLeafy(b, run.cx, run.bottom + 1);
    }
    // Counted from the run's real end, so that trees of two cells stay in place as the player walks.
    base_ = !run.clipTop ? run.top : run.clipBottom ? 0 : run.bottom - 1;
  }

  void row(int cy) {
    const ArtRows::Row art = art_.of(CELL * cy);
    const int place = ((cy - base_) % 2 + 2) % 2;
    const bool single = place == 0 && cy == run_.bottom, byGaps = gaps_ && gaps_->near(cy);
    std::array<int, PER> across = crown_.across;
    if (run_.fill) {  // one canopy, rounded only at the forest's edges
      if (isLeafy(b_, run_.cx - 1, cy)) across.front() = 0;
      if (isLeafy(b_, run_.cx + 1, cy)) across.back() = 0;
    }
    auto along = [&](int j) {
      if (run_.fill)
        return j == 0 && cy == run_.top && openNorth_            ? crown_.one.front()
               : j == PER - 1 && cy == run_.bottom && openSouth_ ? crown_.one.back()
                                                                 : 0;
      if (byGaps) return gaps_->drop(PER * cy + j);
      return single ? crown_.one[size_t(j)] : crown_.two[size_t(PER * place + j)];
    };
    for (int j = 0; j < PER; ++j)
      for (int i = 0; i < PER; ++i) {
        const size_t at = b_.voxel(run_.cx, cy, i, j);
        if (run_.dome) {
          if (!b_.crowns.empty()) b_.crowns[at] = float(run_.h);
          // Shaded only by its shape: shades from the art would split the crown into many small faces.
          const double drop = std::min<double>(along(j) + across[size_t(i)], mostDrop_);
          write(at, art, -drop, std::floor((1 - .025 * drop) * 32 + .5) / 32, cy);
        } else if (run_.bumps) {
          const double x = CELL * run_.cx + middle(i), y = CELL * cy + middle(j);
          const Relief bump = relief(b_, x, art.at(y), run_.low, run_.high);
          write(at, art, bump.offset, bump.shade, cy);
        } else {
          write(at, art, 0, 1, cy);
        }
      }
  }

 private:
  int middle(int at) const { return VOXEL * (at - at % block_) + 2 * block_; }

  void write(size_t at, ArtRows::Row art, double offset, double shade, int cy) {
    HeightGrid& grid = b_.grid;
    const double top = run_.h + offset;
    grid.H[at] = float(top);
    grid.S[at] = float(std::min(top, run_.h));
    grid.K[at] = float(art.k);
    grid.C[at] = float(art.c + std::max(0., -offset));  // a lower top shows the art that the wall below it would have
    grid.L[at] = float(shade);
    grid.F[at] = run_.fill || run_.leafy;
    grid.W[at] = run_.walk == cy;
  }

  BuildContext& b_;
  const Stamp& run_;
  const ArtRows art_;
  const Crown& crown_;
  const double mostDrop_;
  const int block_;
  std::optional<CrownGaps> gaps_;
  bool openNorth_ = false, openSouth_ = false;
  int base_ = 0;
};

}  // namespace

bool isLeafy(BuildContext& b, int cx, int cy) {
  const CellInfo* cell = b.at(cx, cy);
  return cell && (cell->tree || cell->canopy);
}

void stamp(BuildContext& b, const Stamp& run) {
  const int from = std::max(run.top, b.grid.y0), to = std::min(run.bottom, lastRow(b));
  if (from > to) return;
  Stamper stamper(b, run);
  for (int cy = from; cy <= to; ++cy) {
    b.tick();
    stamper.row(cy);
  }
}

// The sides of rock show their art diagonally, which avoids long streaks.
void markRock(BuildContext& b, int cx, int top, int bottom) {
  for (int cy = std::max(top, b.grid.y0); cy <= std::min(bottom, lastRow(b)); ++cy) {
    b.tick();
    for (int j = 0; j < PER; ++j)
      for (int i = 0; i < PER; ++i) b.grid.R[b.voxel(cx, cy, i, j)] = 1;
  }
}

}  // namespace voxel
