// Turns single trees into a forest: closes holes in the canopy, shapes round crowns after the art, and marks leaves that sway in the wind.
#include <algorithm>
#include <cmath>

#include "voxel/build_context.hpp"

namespace voxel {

namespace {

// --- holes: unreachable lawn between trees

class CanopyGaps {
 public:
  explicit CanopyGaps(BuildContext& b) : b_(b), grid_(b.grid) {}

  // Holes are all found before the first is filled, so a filled hole never passes for a tree when
  // its neighbours are judged. A source is always a real tree, so the order of copying does not
  // matter.
  void fill() {
    struct Hole {
      int cx, cy;
      Source from;
    };
    std::vector<Hole> holes;
    eachCell(b_, [&](int cx, int cy) {
      if (const Source from = sourceOf(cx, cy); from != Source::None) holes.push_back({cx, cy, from});
    });
    for (const Hole& hole : holes)
      eachVoxel(b_, hole.cx, hole.cy, [&](int i, int j, size_t at) {
        // Stretches the tree's nearest edge over the hole: its last column eastwards, or its last
        // row southwards.
        copy(hole.from == Source::West ? b_.voxel(hole.cx - 1, hole.cy, PER - 1, j) : b_.voxel(hole.cx, hole.cy - 1, i, PER - 1), at);
      });
    grid_.counts.gapFills = int(holes.size());
  }

 private:
  enum class Source : uint8_t { None, West, North };

  void copy(size_t from, size_t to) {
    for (auto* values : {&grid_.H, &grid_.S, &grid_.K, &grid_.C, &grid_.L}) (*values)[to] = (*values)[from];
    grid_.F[to] = 1;
    grid_.W[to] = grid_.R[to] = 0;
    // Entering the height as a crown lets `Crowns` shape the filled cell together with its
    // neighbours.
    if (!b_.crowns.empty()) b_.crowns[to] = grid_.H[to];
  }

  size_t middle(int cx, int cy) const { return b_.voxel(cx, cy, 2, 2); }
  bool isLawn(int cx, int cy) {
    if (b_.options.cave || grid_.H[middle(cx, cy)] > 1 || grid_.F[middle(cx, cy)]) return false;
    const CellStats* art = b_.stats(cx, cy);
    return art && isGreen(art->mean);
  }
  // The window test must come first, because the middle voxel is looked up by index. Trees need a
  // height over 4 and lawn at most 1, so no cell can be both.
  bool isTree(int cx, int cy) {
    if (!b_.inWindow(cx, cy) || grid_.H[middle(cx, cy)] <= 4) return false;
    const CellInfo* cell = b_.at(cx, cy);
    return grid_.F[middle(cx, cy)] || (cell && cell->tree) || b_.foliage(cx, cy) == true;
  }
  bool isPath(int cx, int cy) {  // walkable lawn
    const CellInfo* cell = b_.at(cx, cy);
    const CellStats* art = b_.stats(cx, cy);
    return cell && isWalkable(*cell) && (!art || isGreen(art->mean));
  }

  Source sourceOf(int cx, int cy) {
    constexpr int STAGGERED = 0x2B;  // lawn at the edge of a forest
    const CellInfo* cell = b_.at(cx, cy);
    if (!cell || !isLawn(cx, cy)) return Source::None;
    const bool closed = cell->kind == CellKind::Solid || cell->coll == STAGGERED;
    const bool west = isTree(cx - 1, cy), east = isTree(cx + 1, cy), north = isTree(cx, cy - 1), south = isTree(cx, cy + 1);
    // Trees on two opposite sides are not enough, since the gap may be a way through. It is filled
    // only if the cell is closed, a third side has a tree, or neither open side is walkable lawn.
    // West is tried first, so a hole with trees all round copies from there.
    if (west && east && (closed || north || south || (!isPath(cx, cy - 1) && !isPath(cx, cy + 1)))) return Source::West;
    if (north && south && (closed || west || east || (!isPath(cx - 1, cy) && !isPath(cx + 1, cy)))) return Source::North;
    return Source::None;
  }

  BuildContext& b_;
  HeightGrid& grid_;
};

// --- crowns: voxels are lower near the gaps that the art shows between trees

class Crowns {
 public:
  explicit Crowns(BuildContext& b) : b_(b), grid_(b.grid) {}

  void shape() {
    // Also true for an empty list, so the later steps can rely on one entry per voxel.
    if (std::ranges::all_of(b_.crowns, [](float h) { return h == HeightGrid::NONE; })) return;
    classify();
    measure();
    // Reshaping comes last because it changes `C`, which `classify` needs to find the art's row.
    // The limit on distance also keeps the index into `DROPS` in range.
    forAll([this](int vx, int vy, size_t at) {
      if (isCrown(at) && distance_[at] <= REACH) reshape(vx, vy, at);
    });
  }

 private:
  enum class Art : uint8_t { Outside, Leaf, Gap, Dark, Thing };  // `Thing`: another object in the hedge
  static constexpr int REACH = 5;
  static constexpr uint8_t FAR = 99;
  static constexpr float UNSEEN = -1;

  bool isCrown(size_t at) const { return art_[at] != Art::Outside && art_[at] != Art::Thing; }

  template <typename Each>
  void forAll(Each each) {
    for (int vy = 0; vy < grid_.vrows; ++vy) {
      if (vy % 16 == 0) b_.tick();
      for (int vx = 0; vx < grid_.vcols; ++vx) each(vx, vy, grid_.at(vx, vy));
    }
  }
  template <typename Each>
  void around(int vx, int vy, int far, Each each) const {
    for (int y = std::max(vy - far, 0); y <= std::min(vy + far, grid_.vrows - 1); ++y)
      for (int x = std::max(vx - far, 0); x <= std::min(vx + far, grid_.vcols - 1); ++x) each(grid_.at(x, y));
  }

  Art artAt(int vx, int vy, size_t at) {
    if (b_.crowns[at] == HeightGrid::NONE) return Art::Outside;
    b_.tick();
    const double y = grid_.py + VOXEL * vy + 2;
    const auto c = b_.colour(grid_.px + VOXEL * vx + 2, grid_.K[at] * y + grid_.C[at]);
    // With no colour known the voxel counts as leaf, so missing art cuts no gap, and its light
    // stays `UNSEEN`.
    if (!c) return Art::Leaf;
    const double l = luminance(*c);
    light_[at] = float(l);
    // Red, green and blue of .4, .6, .3 make a leaf. With .2, .4, .3 the blue is too strong for a
    // leaf and the red weak enough for a gap. With .5, .4, .3 neither fits and it is not dark, so
    // it is a thing.
    if (c->g > 1.05 * c->r && c->b < .6 * c->g && l >= .3) return Art::Leaf;
    if (c->r < .75 * c->g && c->b >= .6 * c->g) return Art::Gap;
    return l < .3 && c->g >= c->r ? Art::Dark : Art::Thing;
  }

  void classify() {
    art_.resize(b_.crowns.size());
    light_.assign(art_.size(), UNSEEN);
    distance_.resize(art_.size());
    forAll([this](int vx, int vy, size_t at) { art_[at] = artAt(vx, vy, at); });
    // A second pass, because the test of a dark pixel looks up to 2 voxels away in all directions
    // and needs those classes to be final.
    forAll([this](int vx, int vy, size_t at) {
      const Art art = art_[at];
      bool gap = art == Art::Outside || art == Art::Gap;
      // A dark pixel counts as a gap only near a crown's outline, not as a shadow within it.
      if (art == Art::Dark) around(vx, vy, 2, [&](size_t other) { gap |= art_[other] == Art::Outside || art_[other] == Art::Gap; });
      distance_[at] = gap ? 0 : FAR;
    });
  }

  // In voxels; diagonal neighbours have distance 1.
  void measure() {
    auto near = [this](int x, int y) { return grid_.inside(x, y) ? distance_[grid_.at(x, y)] + 1 : FAR; };
    auto sweep = [&](int vx, int vy, int dir) {
      uint8_t& own = distance_[grid_.at(vx, vy)];
      if (own == 0) return;
      const int y = vy + dir;
      own = uint8_t(std::min({int(own), near(vx + dir, vy), near(vx, y), near(vx - 1, y), near(vx + 1, y)}));
    };
    // The first sweep carries distances east and south, the second runs backwards and carries them
    // west and north. Each voxel relies on neighbours already updated in the same sweep, so the
    // order of `forAll` matters.
    forAll([&](int vx, int vy, size_t) { sweep(vx, vy, -1); });
    forAll([&](int vx, int vy, size_t) { sweep(grid_.vcols - 1 - vx, grid_.vrows - 1 - vy, 1); });
  }

  double darkDip(int vx, int vy, double h) const {
    double sum = 0;
    int known = 0;
    around(vx, vy, 1, [&](size_t at) {
      if (light_[at] != UNSEEN) {
        sum += light_[at];
        ++known;
      }
    });
    // Dips where the mean light of the known voxels around is about .45 or less. A mean of .42
    // gives .6, enough for a dip of 40% of the height before snapping.
    return known && (.6 - sum / known) / .3 >= .5 ? snap(.4 * h) : 0;
  }

  void reshape(int vx, int vy, size_t at) {
    constexpr int DROPS[REACH + 1] = {10, 5, 2, 0, 0, 0};
    const double h = b_.crowns[at];
    double drop = DROPS[distance_[at]];
    // Keeps low crowns from losing more than half: at the outline, a height of 16 drops by 8
    // instead of 10, and a height of 10 by 4.
    if (drop > h / 2) drop = 2 * std::floor(h / 4);
    if (b_.options.crownShade) drop = std::max(drop, darkDip(vx, vy, h));
    // Undo the shift that a lowered top already has, to get the art's row at full height.
    const double full = grid_.C[at] - std::max(0., h - grid_.H[at]);
    grid_.H[at] = grid_.S[at] = float(h - drop);
    grid_.C[at] = float(full + drop);
    // Lower voxels are darker, in steps of 1/32: a drop of 10 gives .8, rounded to 26/32.
    grid_.L[at] = float(std::floor((1 - .02 * drop) * 32 + .5) / 32);
    ++grid_.counts.crownVoxels;
  }

  BuildContext& b_;
  HeightGrid& grid_;
  std::vector<Art> art_;
  std::vector<float> light_;
  std::vector<uint8_t> distance_;
};

// --- wind

void markSwaying(BuildContext& b) {
  eachCell(b, [&](int cx, int cy) {
    if (b.cutOuts.contains(cellKey(cx, cy))) return;  // a fence or a post on the lawn
    const CellInfo* cell = b.at(cx, cy);
    const bool all = cell && (cell->tree || cell->canopy || cell->artTree || b.kindOf(cx, cy) == CellKind::Grass);
    // Elsewhere only voxels marked in `F` sway, which includes the holes filled before.
    eachVoxel(b, cx, cy, [&](int, int, size_t at) { b.grid.SW[at] = all || b.grid.F[at]; });
  });
}

}  // namespace

// Holes are filled first, since both later steps read what the filling writes: the crown heights
// and the marks in `F`.
void shapeCrowns(BuildContext& b) {
  CanopyGaps(b).fill();
  Crowns(b).shape();
  if (!b.options.indoor && !b.options.cave) markSwaying(b);
}

}  // namespace voxel
