// Builds waterfalls, which run from the height of the cliffs beside them down to the pool, and measures the water's distance from the
// shore.
#include <algorithm>

#include "voxel/build_context.hpp"

namespace voxel {

namespace {

// Joins neighbouring waterfall cells into one `Waterfall` and lays a sloping floor under it.
// `taken_` holds the cells already covered, so a column that `pour` has joined to a fall does not
// begin another.
class Waterfalls {
 public:
  explicit Waterfalls(BuildContext& b) : b_(b), grid_(b.grid) {}

  void find() {
    constexpr int AHEAD = 12;
    // Columns go from west to east, as `pour` widens a fall to the east and would miss a column to
    // its west. The extra rows find falls whose top lies north of the window.
    for (int cx = grid_.x0 - 1; cx <= grid_.x0 + grid_.cols; ++cx)
      for (int cy = grid_.y0 - AHEAD; cy < grid_.y0 + grid_.rows + AHEAD; ++cy) {
        b_.tick();
        if (begins(cx, cy) && !taken_.contains(cellKey(cx, cy))) pour(cx, cy);
      }
  }

 private:
  bool falls(int cx, int cy) {
    const CellInfo* cell = b_.at(cx, cy);
    return cell && cell->waterfall;
  }
  bool begins(int cx, int cy) { return falls(cx, cy) && !falls(cx, cy - 1); }

  void pour(int cx, int top) {
    constexpr int LONGEST = 31;
    // The first column sets the length, and columns to its east join if they begin in the same row
    // and end at the same foot.
    int foot = top, last = cx;
    while (foot - top + 1 < LONGEST && falls(cx, foot + 1)) ++foot;
    while (begins(last + 1, top) && falls(last + 1, foot) && !falls(last + 1, foot + 1)) ++last;
    for (int x = cx; x <= last; ++x)
      for (int y = top; y <= foot; ++y) taken_.insert(cellKey(x, y));
    // The far edges are exclusive, hence the `+ 1`. `z1` keeps its default, the level of the
    // water.
    const Waterfall fall{.x1 = double(CELL * cx),
                         .x2 = double(CELL * (last + 1)),
                         .y0 = double(CELL * top),
                         .y1 = double(CELL * (foot + 1)),
                         .z0 = heightOf(cx, last, top, foot)};
    grid_.falls.push_back(fall);
    for (int x = cx; x <= last; ++x)
      for (int y = top; y <= foot; ++y)
        if (b_.inWindow(x, y)) layFloor(fall, x, y);
  }

  // The height of the cliffs beside it. It is remembered, as they may be outside the window next time.
  double heightOf(int first, int last, int top, int foot) {
    constexpr double LOWEST = 16, HIGHEST = 64, USUAL = 32;
    double height = 0;
    for (int x : {first - 1, last + 1})
      for (int y = top; y <= std::min(top + 1, foot); ++y)
        if (b_.inWindow(x, y)) height = std::max<double>(height, grid_.H[b_.voxel(x, y, 1, 1)]);
    auto& kept = b_.verdicts.falls[b_.at(first, top)->map];
    // Anything lower than `LOWEST` is no cliff, so the height remembered for this map and cell is
    // used, or else the usual one. `HIGHEST` limits the result but not what is remembered.
    if (height >= LOWEST) {
      kept[cellKey(first, top)] = height;
    } else {
      const auto known = kept.find(cellKey(first, top));
      height = known == kept.end() ? snap(USUAL * b_.options.heightScale) : known->second;
    }
    return std::min(height, HIGHEST);
  }

  void layFloor(const Waterfall& fall, int cx, int cy) {  // the slope for players who swim up
    eachVoxel(b_, cx, cy, [&](int, int j, size_t at) {
      // The middle of the row of voxels. In a fall one cell long from 32 to -6, the four rows get
      // 27.25, 17.75, 8.25 and -1.25.
      const double y = CELL * cy + VOXEL * j + 2;
      grid_.FL[at] = float(fall.z0 + (fall.z1 - fall.z0) * (y - fall.y0) / (fall.y1 - fall.y0));
    });
  }

  BuildContext& b_;
  HeightGrid& grid_;
  std::unordered_set<uint64_t> taken_;
};

// A breadth-first search from all land at once, through the four sides of a voxel. Distances are
// in cells, a quarter for each voxel, and water more than one cell from the shore keeps `NONE`.
void measureShores(BuildContext& b) {
  constexpr float STEP = .25f;
  HeightGrid& grid = b.grid;
  grid.shore.assign(grid.H.size(), HeightGrid::NONE);
  std::vector<size_t> queue;
  for (size_t at = 0; at < grid.H.size(); ++at) {
    if (at % 4096 == 0) b.tick();
    if (grid.H[at] != WATER) {
      grid.shore[at] = 0;
      queue.push_back(at);
    }
  }
  for (size_t i = 0; i < queue.size(); ++i) {
    if (i % 4096 == 0) b.tick();
    const float next = grid.shore[queue[i]] + STEP;
    if (next > 1) break;  // the queue is sorted by distance
    const int vx = int(queue[i] % size_t(grid.vcols)), vy = int(queue[i] / size_t(grid.vcols));
    for (auto [x, y] : {std::pair(vx - 1, vy), {vx + 1, vy}, {vx, vy - 1}, {vx, vy + 1}})
      if (grid.inside(x, y) && grid.shore[grid.at(x, y)] == HeightGrid::NONE) {
        grid.shore[grid.at(x, y)] = next;
        queue.push_back(grid.at(x, y));
      }
  }
}

}  // namespace

void addWaterfalls(BuildContext& b) {
  if (b.options.falls) Waterfalls(b).find();
  if (b.grid.hasWater) measureShores(b);
}

}  // namespace voxel
