// Builds rooms like a doll's house: the black around them is flat, walls stand at the back and the sides, furniture becomes boxes as high
// as its art reaches above its cell, and the floor is flat.
#include <algorithm>
#include <cmath>

#include "base/format.hpp"
#include "voxel/build_context.hpp"

namespace voxel {

namespace {

bool isBlack(const CellStats* art) { return art && luminance(art->mean) < .06 && art->sd < .04; }

// The black area outside a room's walls.
bool isVoid(BuildContext& b, int cx, int cy) {
  const CellInfo* cell = b.inWindow(cx, cy) ? b.at(cx, cy) : nullptr;
  if (!cell || cell->border) return true;
  return cell->kind == CellKind::Solid && !cell->tree && isBlack(b.stats(cx, cy));
}

void layVoidFlat(BuildContext& b) {
  HeightGrid& grid = b.grid;
  eachCell(b, [&](int cx, int cy) {
    const CellInfo* cell = b.at(cx, cy);
    if (!cell || cell->kind != CellKind::Solid || cell->tree || !isBlack(b.stats(cx, cy))) return;
    if (grid.V.empty()) grid.V.assign(grid.H.size(), 0);
    eachVoxel(b, cx, cy, [&grid](int, int, size_t at) {
      grid.H[at] = grid.S[at] = grid.C[at] = 0;
      grid.K[at] = grid.L[at] = 1;
      grid.W[at] = grid.R[at] = grid.F[at] = 0;
      grid.V[at] = 1;
    });
    ++grid.counts.voidFlat;
  });
}

class RoomBuilder {
 public:
  explicit RoomBuilder(BuildContext& b) : b_(b), grid_(b.grid), roles_(size_t(b.grid.cols) * size_t(b.grid.rows)) {}

  void build() {
    findBackWall();
    const int depth = depthOfBackWall();
    art_ = std::clamp(depth * CELL, 32, 48);
    room_.back = depth;
    room_.wall = scaled(art_ + CELL);  // one cell higher than its art, so that the room looks like an open box
    giveRoles();
    for (int cx = grid_.x0; cx < right(); ++cx) eachRun(cx, [&](Role role, int top, int bottom) { raise(role, cx, top, bottom); });
    layFloor();
    closeSides();
    grid_.room = room_;
  }

 private:
  enum class Role : uint8_t { None, Wall, Side, Thing };
  struct Band {  // the back wall in one column of cells
    int top = 0, bottom = 0;
    std::optional<int> end = {};  // last row of the wall, without furniture in front of it
  };

  int right() const { return grid_.x0 + grid_.cols; }
  int below() const { return grid_.y0 + grid_.rows; }
  double scaled(double height) const { return snap(height * b_.options.heightScale); }
  Role& role(int cx, int cy) { return roles_[size_t(cy - grid_.y0) * size_t(grid_.cols) + size_t(cx - grid_.x0)]; }
  Role roleAt(int cx, int cy) { return b_.inWindow(cx, cy) ? role(cx, cy) : Role::None; }

  // A solid object, except stairs that lead out of the room.
  bool stands(int cx, int cy) {
    const CellInfo* cell = b_.at(cx, cy);
    return cell && cell->kind == CellKind::Solid && !cell->tree && !cell->warpTile && b_.kindOf(cx, cy) == CellKind::Solid &&
           !isVoid(b_, cx, cy);
  }

  template <typename Each>
  void eachRun(int cx, Each each) {
    for (int cy = grid_.y0; cy < below();) {
      const int top = cy;
      const Role own = role(cx, top);
      while (cy < below() && role(cx, cy) == own) ++cy;
      if (own != Role::None) each(own, top, cy - 1);
    }
  }

  // --- the back wall

  std::optional<Band> bandOf(int cx) {
    Band band{.top = grid_.y0};
    while (band.top < below() && isVoid(b_, cx, band.top)) {
      b_.tick();
      ++band.top;
    }
    if (!stands(cx, band.top)) return {};
    band.bottom = band.top;
    while (stands(cx, band.bottom + 1)) {
      b_.tick();
      ++band.bottom;
    }
    return band;
  }
  const Band* bandAt(int column) const {
    return column >= 0 && column < grid_.cols && bands_[size_t(column)] ? &*bands_[size_t(column)] : nullptr;
  }

  void findBackWall() {
    for (int cx = grid_.x0; cx < right(); ++cx) bands_.push_back(bandOf(cx));
    // Three or more adjacent columns that end in the same row show where the wall ends; a column that reaches further down has a cupboard
    // in front.
    for (int first = 0, next; first < grid_.cols; first = next) {
      next = first + 1;
      if (!bandAt(first)) continue;
      while (bandAt(next) && bandAt(next)->bottom == bandAt(first)->bottom) ++next;
      for (int i = first; next - first >= 3 && i < next; ++i) bands_[size_t(i)]->end = bands_[size_t(i)]->bottom;
    }
    for (int i = 0; i < grid_.cols; ++i)
      if (bandAt(i) && !bandAt(i)->end) settle(i);
  }

  void settle(int column) {
    constexpr int DEEPEST = 3;
    auto& band = bands_[size_t(column)];
    for (int far = 1; far <= grid_.cols; ++far)
      for (int other : {column - far, column + far})
        if (const Band* wall = bandAt(other); wall && wall->end && wall->top == band->top) {
          band->end = std::min(band->bottom, *wall->end);
          return;
        }
    if (band->bottom - band->top + 1 > DEEPEST) return band.reset();  // a side wall
    int end = band->bottom;
    for (int other = column - 2; other <= column + 2; ++other)
      if (const Band* near = bandAt(other); near && near->top == band->top) end = std::min(end, near->bottom);
    band->end = end;
  }

  // The depth most columns agree on. Kept by map, as a large room shows different parts of its wall while the player walks.
  int depthOfBackWall() {
    std::map<int, int> counts;
    for (const auto& band : bands_)
      if (band) ++counts[*band->end - band->top + 1];
    int depth = 2, most = 0;
    for (auto [cells, count] : counts)
      if (count > most) {
        depth = cells;
        most = count;
      }
    const CellInfo* middle = b_.at(grid_.x0 + grid_.cols / 2, grid_.y0 + grid_.rows / 2);
    if (!middle) return depth;
    auto& kept = b_.verdicts.rooms;
    if (const auto known = kept.find(middle->map); known != kept.end()) return known->second;
    if (most >= 3) kept[middle->map] = depth;
    return depth;
  }

  void giveRoles() {
    for (int cx = grid_.x0; cx < right(); ++cx)
      if (auto& band = bands_[size_t(cx - grid_.x0)]) {
        band->end = std::min(*band->end, band->top + room_.back - 1);
        for (int cy = band->top; cy <= *band->end; ++cy) role(cx, cy) = Role::Wall;
      }
    eachCell(b_, [&](int cx, int cy) {
      if (role(cx, cy) == Role::None && stands(cx, cy))
        role(cx, cy) = isVoid(b_, cx - 1, cy) || isVoid(b_, cx + 1, cy) ? Role::Side : Role::Thing;
    });
    constexpr int SHORTEST = 3;  // otherwise it is a cupboard in a corner
    for (int cx = grid_.x0; cx < right(); ++cx)
      eachRun(cx, [&](Role own, int top, int bottom) {
        if (own == Role::Side && bottom - top + 1 < SHORTEST)
          for (int cy = top; cy <= bottom; ++cy) role(cx, cy) = Role::Thing;
      });
  }

  // --- boxes

  // The top shows the picture from row `back` on. The front shows the `show` rows above its foot; if it is higher, the top one is repeated.
  void box(int cx, int top, int bottom, double h, double back, double show) {
    const double y0 = CELL * top, y1 = CELL * (bottom + 1);
    const double k = std::max(y1 - show - back, double(VOXEL)) / (y1 - y0), c = y1 - show - k * y1;
    for (int cy = top; cy <= bottom; ++cy) {
      b_.tick();
      eachVoxel(b_, cx, cy, [&](int, int, size_t at) {
        grid_.H[at] = grid_.S[at] = float(h);
        grid_.K[at] = float(k);
        grid_.C[at] = float(c);
        grid_.L[at] = 1;
        grid_.CAP[at] = h > show ? float(h - show) : HeightGrid::NONE;
        grid_.W[at] = grid_.R[at] = grid_.F[at] = grid_.SW[at] = grid_.B[at] = 0;
      });
    }
  }

  void raise(Role own, int cx, int top, int bottom) {
    const int cells = bottom - top + 1;
    if (own == Role::Wall) {
      raiseWall(cx, top, bottom, scaled(std::min(art_, cells * CELL)));
    } else if (own == Role::Side) {
      box(cx, top, bottom, room_.wall, CELL * top, room_.wall);
      ++room_.sides;
    } else {
      raiseThing(cx, top, bottom);
    }
  }

  void raiseWall(int cx, int top, int bottom, double show) {
    constexpr int DARK = 12;  // dark rows above the wall's art, shown on top, as if the wall were cut through
    box(cx, top, bottom, room_.wall, CELL * (bottom + 1) - show - DARK, show);
    ++room_.walls;
  }

  void raiseThing(int cx, int top, int bottom) {
    const int cells = bottom - top + 1, wallArt = room_.back * CELL;
    const Role behind = roleAt(cx, top - 1);
    double up = 0, h = 0;
    if (behind == Role::Wall || behind == Role::Side) {
      up = reach(cx, top, wallArt, [this](int x, int y) { return roleAt(x, y) == Role::Wall; });
      if (up >= wallArt - 2) return raiseWall(cx, top, bottom, std::min(room_.wall, up + cells * CELL));  // a niche
      h = std::min(room_.wall - VOXEL, std::max(12., up + (cells == 1 ? 12 : 8)));
    } else {  // in front of floor, the art tells less about the height
      up = reach(cx, top, CELL, [this](int x, int y) {
        const CellInfo* cell = b_.at(x, y);
        return cell && isWalkable(*cell);
      });
      h = cells == 1 ? 12 + std::min(up, 8.) : 8 + std::min(up, 4.);
    }
    h = scaled(h);
    box(cx, top, bottom, h, CELL * top - up, h);
    ++room_.things;
  }

  // --- how far an object's art reaches above its cell: as far as it differs from the background

  std::optional<double> difference(int one, int other, int y) {
    double sum = 0;
    for (int x = 0; x < CELL; x += 2) {
      const auto a = b_.colour(one * CELL + x, y), b = b_.colour(other * CELL + x, y);
      if (!a || !b) return {};
      sum += std::abs(a->r - b->r) + std::abs(a->g - b->g) + std::abs(a->b - b->b);
    }
    return sum / 8;
  }

  template <typename Behind>
  int reach(int cx, int cy, int limit, Behind behind) {
    constexpr double SAME = .12;
    std::vector<int> columns;  // columns that show the background
    for (int far = 1; far <= 4; ++far)
      for (int x : {cx - far, cx + far})
        if (columns.size() < 2 && behind(x, cy - 1) && roleAt(x, cy) != Role::Thing) columns.push_back(x);
    if (columns.empty()) return 0;
    auto differs = [&](int up) {
      return up <= limit && std::ranges::all_of(columns, [&](int x) { return difference(cx, x, cy * CELL - up).value_or(0) >= SAME; });
    };
    for (int up = 1; up <= limit; ++up)
      if (!differs(up) && !differs(up + 1) && !differs(up + 2)) return up - 1;  // one or two rows may match by chance
    return limit;
  }

  // --- floor and open sides

  void layFloor() {
    eachCell(b_, [&](int cx, int cy) {
      const CellInfo* cell = b_.at(cx, cy);
      if (!cell || role(cx, cy) != Role::None) return;
      const bool entrance = cell->warpTile || cell->kind == CellKind::Door;
      if (!entrance && cell->kind != CellKind::Ground) return;
      eachVoxel(b_, cx, cy, [&](int, int, size_t at) {
        if (grid_.H[at] <= 0 || (grid_.S[at] >= CELL && !entrance)) return;
        grid_.H[at] = grid_.S[at] = grid_.C[at] = 0;
        grid_.K[at] = grid_.L[at] = 1;
        grid_.W[at] = grid_.R[at] = grid_.F[at] = 0;
        grid_.CAP[at] = grid_.U[at] = HeightGrid::NONE;
      });
    });
  }

  // A thin side wall that repeats one plain column of the back wall, so that its trim continues around the corner.
  void closeSides() {
    const auto first = std::ranges::find_if(bands_, [](const auto& band) { return bool(band); });
    if (first == bands_.end()) return;
    const int foot = *(*first)->end;
    int west = grid_.x0 + int(first - bands_.begin()), east = right() - 1;
    while (!bandAt(east - grid_.x0)) --east;
    // The outermost column is often a pillar.
    if (east - west >= 2) {
      ++west;
      --east;
    }
    for (int cy = foot + 1; cy < below(); ++cy)
      for (int cx = grid_.x0; cx < right(); ++cx) {
        b_.tick();
        const CellInfo* cell = b_.at(cx, cy);
        const Role own = role(cx, cy);
        if (isVoid(b_, cx, cy) || own == Role::Side || own == Role::Wall || cell->kind == CellKind::Door) continue;
        closeSide(cx - 1, cy, PER - 1, west, foot);
        closeSide(cx + 1, cy, 0, east, foot);
      }
  }

  void closeSide(int cx, int cy, int i, int plain, int foot) {
    if (!b_.inWindow(cx, cy) || !isVoid(b_, cx, cy)) return;
    const double show = scaled(art_), x = CELL * cx + VOXEL * i + 2;
    for (int j = 0; j < PER; ++j) {
      const size_t at = b_.voxel(cx, cy, i, j);
      grid_.H[at] = grid_.S[at] = float(room_.wall);
      grid_.K[at] = 0;
      grid_.L[at] = 1;
      grid_.C[at] = float(CELL * (foot + 1) - show);
      grid_.CAP[at] = room_.wall > show ? float(room_.wall - show) : HeightGrid::NONE;
      grid_.U[at] = float(plain * CELL + 8 - x);
      grid_.W[at] = grid_.R[at] = grid_.F[at] = 0;
    }
    ++room_.edges;
  }

  BuildContext& b_;
  HeightGrid& grid_;
  std::vector<Role> roles_;
  std::vector<std::optional<Band>> bands_;
  Room room_;
  int art_ = 0;  // height of the back wall's art, in px
};

// --- exits: often a walkable cell in the black area below the floor

bool isOpen(const CellInfo* cell) {
  return cell && !cell->border && (cell->kind == CellKind::Ground || cell->kind == CellKind::Grass || cell->kind == CellKind::Door);
}

void layExitMat(BuildContext& b, int cx, int cy) {
  const CellInfo *cell = b.at(cx, cy), *above = b.at(cx, cy - 1);
  if (!cell || (cell->kind != CellKind::Ground && cell->kind != CellKind::Door)) return;
  if (!above || !isWalkable(*above) || isOpen(b.at(cx, cy + 1))) return;

  HeightGrid& grid = b.grid;
  const CellStats *own = b.stats(cx, cy), *floor = b.stats(cx, cy - 1);
  const double light = own ? luminance(own->mean) : 0, lit = floor ? luminance(floor->mean) : 0;
  const bool door = cell->kind == CellKind::Door, dark = own && lit > .3 && (light < .3 || light < .45 * lit);
  if (!dark && !door) return;
  bool flat = true;
  for (int i = 0; i < PER; ++i) flat &= grid.H[b.voxel(cx, cy - 1, i, PER - 1)] <= 2;
  auto written = [](const CellStats* art, double l) { return art ? base::format("%.2f", l).value_or("") : "?"; };
  grid.counts.exitNote = (door ? "door " : "ground ") + written(own, light) + "/" + written(floor, lit) + (flat ? "" : " raised");
  if (!flat) return;

  eachVoxel(b, cx, cy, [&](int i, int j, size_t at) {
    const size_t from = b.voxel(cx, cy - 1, i, j);
    grid.H[at] = grid.H[from];
    grid.L[at] = grid.L[from];
    grid.S[at] = 0;
    grid.K[at] = dark ? grid.K[from] : 1;
    grid.C[at] = dark ? grid.C[from] - CELL * grid.K[from] : 0;
    grid.W[at] = grid.R[at] = grid.F[at] = 0;
  });
  ++grid.counts.exitFloors;
}

}  // namespace

void buildRooms(BuildContext& b) {
  if (!b.options.indoor || !b.hasArt()) return;
  if (!b.options.cave) {
    layVoidFlat(b);
    RoomBuilder(b).build();
  }
  eachCell(b, [&b](int cx, int cy) {
    if (cy > b.grid.y0) layExitMat(b, cx, cy);
  });
}

}  // namespace voxel
