// Finds trees that are in no list of tiles: by their pattern for the first family, and by their art.
#include "voxel/build_context.hpp"

namespace voxel {

namespace {

constexpr int ROWS_AHEAD = 12;  // extra rows, so that a run that begins outside the window is recognised
constexpr std::pair<int, int> SIDES[] = {{0, 1}, {0, -1}, {1, 0}, {-1, 0}};

// A tree covers two by two cells, so in a forest a tile repeats after two cells and never after one, unlike cliffs, roofs and walls. This
// needs no art, so a forest is recognised wherever the camera is.
class PatternForests {
 public:
  explicit PatternForests(BuildContext& b)
      : b_(b), x1_(b.grid.x0 - 2), y1_(b.grid.y0 - ROWS_AHEAD - 2), wide_(b.grid.cols + 4), high_(b.grid.rows + 2 * ROWS_AHEAD + 4) {}

  void mark() {
    std::vector<bool> forest(size_t(wide_) * size_t(high_));
    auto at = [&](int x, int y) { return forest[size_t(y) * size_t(wide_) + size_t(x)]; };
    for (int y = 0; y < high_; ++y)
      for (int x = 0; x < wide_; ++x) {
        b_.tick();
        forest[size_t(y) * size_t(wide_) + size_t(x)] = repeats(x1_ + x, y1_ + y);
      }
    for (int x = 1; x + 1 < wide_; ++x)
      for (int y = 1; y + 1 < high_; ++y) {
        b_.grid.counts.crownCells += isCrowned(x1_ + x, y1_ + y);
        if (!at(x, y)) continue;
        ++b_.grid.counts.patternCand;
        if (std::ranges::count_if(SIDES, [&](auto side) { return at(x + side.first, y + side.second); }) < 2) continue;
        CellInfo& cell = *b_.at(x1_ + x, y1_ + y);
        cell.tree = cell.patternTree = true;
        ++b_.grid.counts.patternTrees;
      }
  }

 private:
  static constexpr int NONE = -1;

  int tileOf(int cx, int cy) {
    const CellInfo* cell = b_.at(cx, cy);
    return cell && cell->kind == CellKind::Solid && !cell->tree ? cell->mid : NONE;
  }

  // Upper halves of trees are drawn over people.
  bool isCrowned(int cx, int cy) {
    constexpr int MUCH = 40;
    if (!b_.source.over) return false;
    for (int y = cy - 1; y <= cy + 1; ++y)
      if (const CellInfo* cell = b_.at(cx, y); cell && b_.source.over(*cell) >= MUCH) return true;
    return false;
  }

  bool isRockTile(int cx, int cy) {  // mountains repeat as well
    const uint64_t tile = TileVerdicts::key(*b_.at(cx, cy));
    auto& kept = b_.verdicts.tileRock;
    if (const auto known = kept.find(tile); known != kept.end()) return known->second;
    return b_.stats(cx, cy) && (kept[tile] = isRocky(b_, cx, cy));
  }

  bool repeats(int cx, int cy) {
    const int own = tileOf(cx, cy);
    if (own == NONE || (!isCrowned(cx, cy) && isRockTile(cx, cy))) return false;
    int seen = 0, votes = 0;
    for (auto [dx, dy] : SIDES) {
      const int next = tileOf(cx + dx, cy + dy), second = tileOf(cx + 2 * dx, cy + 2 * dy);
      seen += second != NONE;
      votes += second == own && next != NONE && next != own;
    }
    return votes >= 2 && 4 * votes >= 3 * seen;
  }

  BuildContext& b_;
  const int x1_, y1_, wide_, high_;
};

// Rows of trunks alternate with walkable rows of crowns. Both must be marked, or each trunk would stand alone.
void markArtTrees(BuildContext& b) {
  constexpr double DENSE = .07;  // lawn has less contrast
  for (int cx = b.grid.x0 - 1; cx <= b.grid.x0 + b.grid.cols; ++cx)
    for (int cy = b.grid.y0 - ROWS_AHEAD - 1; cy <= b.grid.y0 + b.grid.rows + ROWS_AHEAD; ++cy) {
      b.tick();
      CellInfo *crown = b.at(cx, cy), *trunk = b.at(cx, cy + 1);
      if (!crown || !trunk || crown->tree || !isWalkable(*crown) || trunk->kind != CellKind::Solid || trunk->border) continue;
      if (b.foliage(cx, cy) != true || b.foliage(cx, cy + 1) != true) continue;
      if (const CellStats* art = b.stats(cx, cy); art && art->sd >= DENSE && !isThingOnLawn(b, cx, cy + 1))
        crown->canopy = crown->artTree = trunk->tree = trunk->artTree = true;
    }
}

}  // namespace

void findForests(BuildContext& b) {
  if (b.source.kestmar) PatternForests(b).mark();
  if (b.hasArt()) markArtTrees(b);
}

}  // namespace voxel
