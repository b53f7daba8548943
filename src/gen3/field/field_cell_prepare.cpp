/*
 * Works out the metatile of each cell of a window, row by row, from a snapshot of layouts. `cells`
 * asks `resolve` where a cell belongs: first the root layout, then a connected neighbour, then a
 * placed map of the world, and at last the root again as an outside cell. `midAt` then reads the
 * number from copied cells or from packed data, and an absent one fails the whole window.
 */
#include "gen3/field/field_cell_prepare.hpp"

namespace gen3 {

// In C++ `%` keeps the sign of the value, so the size is added before a second `%`: −1 with size 4
// gives −1, 3, 3.
static int wrapped(int value, int size) { return (value % size + size) % size; }

std::optional<int> FieldSnapshot::Layout::midAt(int x, int y) const {
  if (!packed) {
    const size_t at = size_t(y - y0) * size_t(w) + size_t(x - x0);
    return x >= x0 && y >= y0 && x < x0 + w && y < y0 + h && at < mids.size() ? std::optional(int(mids[at])) : std::nullopt;
  }
  const PackedLayoutView& file = *packed;
  if (!file.overrides.empty())
    if (const auto changed = file.overrides.find(LayoutNative::key(x, y)); changed != file.overrides.end()) return changed->second;
  if (x >= 0 && y >= 0 && x < file.trueWidth && y < file.trueHeight) {
    constexpr size_t RECORD = 4;
    // Rows are `width` records apart, though the bounds are the true size: with width 20, cell (3,
    // 2) is record 43, 172 bytes after `off`.
    const size_t at = file.off + (size_t(y) * size_t(file.width) + size_t(x)) * RECORD;
    // Low byte first. A record past the end of the blob counts as metatile 0, not as absent.
    return at + 1 < file.blob->size() ? uint8_t((*file.blob)[at]) | uint8_t((*file.blob)[at + 1]) << 8 : 0;
  }
  if (file.borderWidth <= 0 || file.borderHeight <= 0) return 0;
  // The border repeats in all directions: with 2×2, cell (−1, −1) takes entry 3.
  const size_t border = size_t(wrapped(y, file.borderHeight)) * size_t(file.borderWidth) + size_t(wrapped(x, file.borderWidth));
  return border < file.borderMids.size() ? file.borderMids[border] : 0;
}

namespace {

struct Found {
  std::optional<int> mid;
  const std::string* pair;
  bool outside = false;
};

Found resolve(const FieldSnapshot& s, int x, int y) {
  using Layout = FieldSnapshot::Layout;
  const Layout& root = s.layouts[0];
  if (root.covers(x, y)) return {root.midAt(x, y), &root.pair};
  // If connections overlap, the one listed last wins.
  auto beyond = [&](std::string_view side, int dx, int dy) -> std::optional<Found> {
    for (size_t i = s.neighbours.size(); i-- > 0;) {
      const FieldSnapshot::Neighbour& next = s.neighbours[i];
      const Layout& layout = s.layouts[next.layout];
      const bool across = side == "north" || side == "south";
      // West and north count back from the far edge: x = −1 is column 19 of a neighbour 20 wide.
      const int cx = across ? x - next.offset : dx + (side == "west" ? layout.width : 0);
      const int cy = across ? dy + (side == "north" ? layout.height : 0) : y - next.offset;
      if (next.dir == side && layout.covers(cx, cy)) return Found{layout.midAt(cx, cy), &layout.pair};
    }
    return {};
  };
  std::optional<Found> found;
  if (y < 0) found = beyond("north", 0, y);
  if (y >= root.height) found = beyond("south", 0, y - root.height);
  // Only if north or south gave nothing, so these win at the corners.
  if (!found && x < 0) found = beyond("west", x, 0);
  if (!found && x >= root.width) found = beyond("east", x - root.width, 0);
  if (found) return *found;
  for (const FieldSnapshot::Placed& map : s.world)
    if (const Layout& layout = s.layouts[map.layout]; layout.covers(x - map.ox, y - map.oy))
      return {layout.midAt(x - map.ox, y - map.oy), &layout.pair};
  return {root.midAt(x, y), &root.pair, true};
}

}  // namespace

Result<PreparedCellWindow> FieldCellPrepare::cells(const FieldSnapshot& s, const std::function<bool()>& cancelled) {
  PreparedCellWindow made{.x0 = s.x0, .y0 = s.y0, .cols = s.cols, .rows = s.rows, .pairs = {}, .cells = {}};
  made.cells.reserve(size_t(s.cols) * size_t(s.rows));
  const std::string* last = nullptr;
  size_t pair = 0;
  for (int y = s.y0; y < s.y0 + s.rows; ++y) {
    if (cancelled && cancelled()) return fail("field cell preparation cancelled");
    for (int x = s.x0; x < s.x0 + s.cols; ++x) {
      Found cell = resolve(s, x, y);
      if (cell.outside && s.fill) {
        cell.mid = s.fill.at(x, y);
        cell.pair = &s.layouts[0].pair;
      }
      // Happens when a layout that is not packed was copied without this cell.
      if (!cell.mid) return fail("incomplete field snapshot");
      // Comparing pointers spares the search within one layout; the search itself compares text,
      // so layouts with equal pairs share an index.
      if (cell.pair != last) {
        last = cell.pair;
        pair = size_t(std::ranges::find(made.pairs, *last) - made.pairs.begin());
        if (pair == made.pairs.size()) made.pairs.push_back(*last);
      }
      made.cells.push_back({uint16_t(*cell.mid), uint8_t(pair), cell.outside, cell.outside && s.mode == "black"});
    }
  }
  return made;
}

}  // namespace gen3
