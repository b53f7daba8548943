// `FieldCellPrepare`: looks up which metatile every cell of a window shows, from a snapshot of the layouts around it. It works on plain
// data alone, so it may run on any thread.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "gen3/session/layout_native.hpp"
#include "gen3/video/void_fill.hpp"

namespace gen3 {

struct FieldSnapshot {
  struct Layout {
    int x0 = 0, y0 = 0, w = 0, h = 0;  // the part that was copied, in cells of its own
    int width = 0, height = 0;
    std::string pair;
    std::vector<uint16_t> mids;  // metatiles of that part; empty if `packed` is set
    std::optional<PackedLayoutView> packed;

    std::optional<int> midAt(int x, int y) const;
    bool covers(int x, int y) const { return x >= 0 && y >= 0 && x < width && y < height; }
  };
  struct Neighbour {
    std::string dir;
    int offset = 0;
    size_t layout = 0;
  };
  struct Placed {
    size_t layout = 0;
    int ox = 0, oy = 0;
  };
  int x0 = 0, y0 = 0, cols = 0, rows = 0;
  std::string mode;             // of `render::VoidFill`
  std::vector<Layout> layouts;  // the map itself comes first
  std::vector<Neighbour> neighbours;
  std::vector<Placed> world;
  VoidPattern fill;
};

struct PreparedCell {
  uint16_t mid = 0;
  uint8_t pair = 0;  // index into `pairs` of the window
  bool outside = false, skip = false;
  bool operator==(const PreparedCell&) const = default;
};

struct PreparedCellWindow {
  int x0 = 0, y0 = 0, cols = 0, rows = 0;
  std::vector<std::string> pairs;  // in the order in which cells refer to them
  std::vector<PreparedCell> cells;

  bool contains(int x, int y, int w, int h) const { return x >= x0 && y >= y0 && x + w <= x0 + cols && y + h <= y0 + rows; }
  const PreparedCell* cell(int x, int y) const {  // null: outside the window
    return contains(x, y, 1, 1) ? &cells[size_t(y - y0) * size_t(cols) + size_t(x - x0)] : nullptr;
  }
};

struct FieldCellPrepare {
  static Result<PreparedCellWindow> cells(const FieldSnapshot& snapshot, const std::function<bool()>& cancelled = {});
};

}  // namespace gen3
