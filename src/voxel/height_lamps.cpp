// Finds what is lit at night: windows of buildings that can be entered, street lamps, and doorsteps.
#include <algorithm>

#include "voxel/build_context.hpp"

namespace voxel {

namespace {

// A missing cell is not a door, so lookups can be passed in directly. A door without warpDoor
// still counts while behKnown is false.
bool isHouseDoor(const CellInfo* cell) {
  return cell && cell->kind == CellKind::Door && !cell->caveDoor && (cell->warpDoor || !cell->behKnown);
}

// --- buildings: connected structures with a door

bool isPart(BuildContext& b, int cx, int cy) {
  // The window test comes first because markBlocks uses these coordinates as an index into an
  // array that covers only the window.
  const CellInfo* cell = b.inWindow(cx, cy) ? b.at(cx, cy) : nullptr;
  return cell && !cell->tree && !cell->canopy && b.isStructure(cx, cy);
}

void markBlocks(BuildContext& b) {
  // Kept across all blocks, so a cell joins one block at most and is queued once.
  std::vector<uint8_t> seen(size_t(b.grid.cols) * size_t(b.grid.rows));
  std::vector<std::pair<int, int>> block;
  auto join = [&](int cx, int cy) {
    if (!isPart(b, cx, cy)) return;
    uint8_t& known = seen[size_t(cy - b.grid.y0) * size_t(b.grid.cols) + size_t(cx - b.grid.x0)];
    if (!known) block.emplace_back(cx, cy);
    known = 1;
  };
  // A flood fill: block is both the queue and the finished list. It grows while it is walked,
  // hence the index and the copied pair, as a reallocation would leave iterators and references
  // dangling.
  eachCell(b, [&](int x, int y) {
    block.clear();
    join(x, y);
    bool door = false;
    for (size_t i = 0; i < block.size(); ++i) {
      b.tick();
      const auto [cx, cy] = block[i];
      // The cell below is checked too, so a facade in the window's last row still counts when its
      // door lies just outside.
      door |= isHouseDoor(b.at(cx, cy)) || isHouseDoor(b.at(cx, cy + 1));
      join(cx - 1, cy);
      join(cx + 1, cy);
      join(cx, cy - 1);
      join(cx, cy + 1);
    }
    if (door)
      for (auto [cx, cy] : block) eachVoxel(b, cx, cy, [&b](int, int, size_t at) { b.grid.B[at] = 1; });
  });
}

// --- street lamps: thin posts on open ground in a town

class StreetLamps {
 public:
  explicit StreetLamps(BuildContext& b) : b_(b), memory_(b.options.lampMemory) {}

  void find() {
    eachCell(b_, [this](int cx, int cy) {
      const CellInfo* cell = b_.at(cx, cy);
      if (!cell || cell->kind != CellKind::Solid || cell->tree || cell->border || !cell->town) return;
      const Outline* drawn = outlineOf(cx, cy);
      if (!drawn || drawn->n == 0 || drawn->n >= WHOLE_GROUND) {
        painted_.push_back({cx, cy});
      } else if (isPost(drawn) && !isSolid(cx, cy + 1) && (!isSolid(cx, cy - 1) || isHead(cx, cy - 1))) {
        // Centred on the drawn columns: minX 6 and maxX 9 give 8. The height is the outline's
        // lowest row, but at least 8.
        light(cx, cy, (drawn->minX + drawn->maxX + 1) / 2., std::max(8, drawn->maxY));
        ++b_.grid.counts.lampsByTile;
      }
    });
    // Twice, since a tile may be recognised as a lamp only after earlier cells with it were checked.
    for (int round = 0; round < 2; ++round) std::erase_if(painted_, [this](auto place) { return lightPainted(place.first, place.second); });
  }

 private:
  static constexpr int WHOLE_GROUND = 200;  // opaque pixels: it is the ground itself, not an object on it

  const Outline* outlineOf(int cx, int cy) {
    // Without a shape source there are no outlines, so every candidate is judged by its art
    // instead.
    const CellInfo* cell = b_.source.shape ? b_.at(cx, cy) : nullptr;
    return cell ? b_.source.shape(*cell) : nullptr;
  }
  // A missing cell has no kind and therefore counts as open.
  bool isSolid(int cx, int cy) { return b_.kindOf(cx, cy) == CellKind::Solid; }
  bool isHead(int cx, int cy) {
    const Outline* drawn = outlineOf(cx, cy);
    return drawn && drawn->n > 0 && drawn->n <= 110 && !drawn->left() && !drawn->right() && !isSolid(cx, cy - 1);
  }
  void light(int cx, int cy, double x, double y) { b_.grid.lights.push_back({.x = cx * CELL + x, .y = cy * CELL + y, .r = 34, .s = 1}); }

  // Relies on cutOut() having run before; it stores nothing for objects surrounded by water.
  const CutOut* cutOutAt(int cx, int cy) const {
    const auto found = b_.cutOuts.find(cellKey(cx, cy));
    return found == b_.cutOuts.end() ? nullptr : &found->second;
  }
  // Checks the whole ring, corners included: for rows 4 to 5, both sides are tested from row 3 to
  // row 6.
  bool standsAlone(int cx, int top, int bottom) {
    if (isSolid(cx, top - 1) || isSolid(cx, bottom + 1)) return false;
    for (int y = top - 1; y <= bottom + 1; ++y)
      if (isSolid(cx - 1, y) || isSolid(cx + 1, y)) return false;
    return true;
  }

  // Grey, tall and thin, unlike a mail box or a sign.
  static bool looksLikePost(const CutOut& foot, const CutOut* head) {
    const int rows = foot.rows + (head ? head->rows : 0);
    // A foot of a single row passes only if a head adds another, as two rows are needed in total.
    return foot.count + (head ? head->count : 0) >= 2 && foot.count <= 7 && foot.sat < .35 && foot.cols <= 2 && rows >= 2 &&
           rows >= foot.cols && (!head || (head->count <= 9 && head->sat < .4));
  }

  // Returning true removes the place from painted_, so the second round cannot light it again.
  bool lightPainted(int cx, int cy) {
    const CutOut *foot = cutOutAt(cx, cy), *head = cutOutAt(cx, cy - 1);
    if (!foot) return false;
    const int mid = b_.at(cx, cy)->mid;
    const bool looks = looksLikePost(*foot, head);
    const bool known = memory_ && (memory_->cells.contains(cellKey(cx, cy)) || memory_->tiles.contains(mid));
    // Memory replaces only the test of looks; a remembered lamp must still stand alone.
    if ((!looks && !known) || !standsAlone(cx, head ? cy - 1 : cy, cy)) return false;
    light(cx, cy, 8, 12);
    ++b_.grid.counts.lampsByArt;
    if (memory_) {
      memory_->cells.insert(cellKey(cx, cy));
      // Only art that passed by itself teaches the tile, so a cell accepted from memory does not
      // spread its verdict to other cells.
      if (looks && mid >= 0) memory_->tiles.insert(mid);
    }
    return true;
  }

  BuildContext& b_;
  // May be null; then each lamp must be recognised by its art.
  LampMemory* memory_;
  std::vector<std::pair<int, int>> painted_;  // without an outline of their own: judged by their art
};

void lightDoorways(BuildContext& b) {
  eachCell(b, [&b](int cx, int cy) {
    if (isHouseDoor(b.at(cx, cy)) && b.isStructure(cx, cy))
      b.grid.lights.push_back({.x = cx * CELL + 8., .y = cy * CELL + 22., .r = 26, .s = .85, .door = true});
  });
}

}  // namespace

// Must follow the raising of runs, which fills the cut-outs that the lamp search reads.
void markBuildings(BuildContext& b) {
  markBlocks(b);
  StreetLamps(b).find();
  if (!b.options.indoor && !b.options.cave) lightDoorways(b);
}

}  // namespace voxel
