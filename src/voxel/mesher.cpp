/*
 * Turns a height grid into textured quads. meshOf clips the requested region and runs one Mesher
 * over it, which appends flat tops, roof slopes, walls towards lower neighbours and waterfalls to
 * a single shape. Equal neighbouring columns are merged, so everything that affects a face's look
 * must be compared before joining. Art is sampled from the flat map, in its px: u runs east and v
 * south. Regions can be meshed separately, since each face belongs to one column, and each roof or
 * fall to the region with its north-west corner.
 */
#include "voxel/mesher.hpp"

#include "voxel/build_context.hpp"

namespace voxel {
namespace {

// Brightness of faces by direction. FOOT darkens the bottom of a wall, BANK low walls that stand
// in water.
constexpr double SOUTH = .8, WEST = .9, EAST = .68, FOOT = .78, BANK = .72;
// How far faces overlap, in px: some devices leave gaps where large faces meet small ones. Their texture is not stretched, or a line of
// neighbouring pixels would run along every edge of a house.
constexpr double E = .08;
constexpr int GRASS = 2;  // tall grass keeps small faces, so that it can bend

struct Point {
  double x, y, z, u, v, shade;
};

// Holds references to the grid and to tick, so both must outlive it.
struct Mesher {
  const HeightGrid& grid;
  const std::function<void()>& tick;
  Region region;
  bool whole;
  Shape shape{};

  // For values that may be absent.
  template <typename T>
  static bool same(const std::vector<T>& values, size_t a, size_t b) {
    // Optional arrays are either empty or filled for the whole grid; an empty one makes all
    // columns equal.
    return values.empty() || values[a] == values[b];
  }
  static bool has(const std::vector<uint8_t>& flags, size_t i) { return !flags.empty() && flags[i]; }
  static double number(const std::vector<float>& values, size_t i) {
    return values.empty() || values[i] == HeightGrid::NONE ? 0 : double(values[i]);
  }

  double worldX(int vx) const { return grid.px + VOXEL * vx; }
  double worldY(int vy) const { return grid.py + VOXEL * vy; }
  // Half-open ranges, so a corner on the line between two regions belongs to just one. A whole
  // mesh also takes roofs and falls that start outside the grid.
  bool owns(double x, double y) const {
    return whole || (x >= worldX(region.x1) && x < worldX(region.x2) && y >= worldY(region.y1) && y < worldY(region.y2));
  }

  // Shade goes into all three colour channels, and the cover travels in the alpha byte.
  void quad(const std::array<Point, 4>& points, Cover cover) {
    std::array<host::MeshVertex, 4> q;
    for (size_t i = 0; i < 4; ++i) {
      const Point& p = points[i];
      const uint8_t shade = channel(p.shade);
      q[i] = {float(p.x), float(p.y), float(p.z), float(p.u), float(p.v), 0, 0, shade, shade, shade, uint8_t(cover)};
    }
    shape.quad(q[0], q[1], q[2], q[3]);
  }
  // Repeats the last corner, so the second half of the quad has no area.
  void triangle(const Point& a, const Point& b, const Point& c, Cover cover) { quad({a, b, c, c}, cover); }

  // --- tops

  Cover topCover(size_t i) const {
    if (grid.H[i] < 0) return Cover::Water;
    return has(grid.F, i) ? Cover::Leaves : has(grid.SW, i) ? Cover::Swaying : Cover::Lit;
  }
  // Compares all that a top's look depends on apart from height. A new array that changes how tops
  // look must be added here, or merged faces would show the values of their first column.
  bool sameArt(size_t a, size_t b) const {
    return grid.S[a] == grid.S[b] && grid.K[a] == grid.K[b] && grid.C[a] == grid.C[b] && grid.L[a] == grid.L[b] && same(grid.F, a, b) &&
           same(grid.SW, a, b) && same(grid.U, a, b);
  }

  void top(int vx, int vy, int w, int h) {
    const size_t i = grid.at(vx, vy);
    const double x1 = worldX(vx), y1 = worldY(vy), x2 = worldX(vx + w), y2 = worldY(vy + h), aside = number(grid.U, i);
    auto corner = [&](double x, double y, double east, double south) {
      // The corner moves outwards by E, but the sampled point stays where it was.
      return Point{x + east, y + south, grid.H[i], x + aside, grid.K[i] * y + grid.C[i], grid.L[i]};
    };
    quad({corner(x1, y1, -E, -E), corner(x2, y1, E, -E), corner(x2, y2, E, E), corner(x1, y2, -E, E)}, topCover(i));
  }

  // Grows a rectangle eastwards as far as columns match, then southwards while full rows match. A
  // block of 3 by 2 equal columns becomes one quad instead of six.
  void tops() {
    const int width = region.x2 - region.x1;
    std::vector<uint8_t> covered(size_t(width) * size_t(region.y2 - region.y1));
    auto done = [&](int vx, int vy) -> uint8_t& { return covered[size_t(vy - region.y1) * size_t(width) + size_t(vx - region.x1)]; };
    for (int vy = region.y1; vy < region.y2; ++vy) {
      for (int vx = region.x1; vx < region.x2; ++vx) {
        if (done(vx, vy)) continue;
        const size_t i = grid.at(vx, vy);
        // Low swaying columns stop at 2 by 2.
        const int most = has(grid.SW, i) && grid.H[i] > 0 && grid.H[i] < 14 ? GRASS : std::numeric_limits<int>::max();
        auto joins = [&](int x, int y) { return !done(x, y) && grid.H[grid.at(x, y)] == grid.H[i] && sameArt(grid.at(x, y), i); };
        auto rowJoins = [&](int y, int w) {
          for (int x = vx; x < vx + w; ++x)
            if (!joins(x, y)) return false;
          return true;
        };
        int w = 1, h = 1;
        while (w < most && vx + w < region.x2 && joins(vx + w, vy)) ++w;
        while (h < most && vy + h < region.y2 && rowJoins(vy + h, w)) ++h;
        // A row of the rectangle lies in one piece in `covered`, so it can be filled from its
        // first element.
        for (int y = vy; y < vy + h; ++y) std::fill_n(&done(vx, y), w, uint8_t(1));
        top(vx, vy, w, h);
      }
      tick();
    }
  }

  // --- roofs: the slopes show what the flat top showed

  void roofEastWest(const Roof& r, double rise) {
    const double ym = (r.y0 + r.y1) / 2, low = r.h, high = low + rise, x1 = r.x1 - E, x2 = r.x2 + E, y1 = r.y0 - E, y2 = r.y1 + E;
    // The ridge samples a row `rise` px north of its place on the ground, as height moves things
    // up in the flat picture. For y0 = 0, y1 = 32, rise 8, k = 1 and c = 0, the north slope shows
    // rows 0 to 8 and the south slope rows 8 to 32.
    const double north = r.k * r.y0 + r.c, ridge = r.k * (ym - rise) + r.c, south = r.k * r.y1 + r.c;
    quad({{{x1, y1, low, r.x1, north, .86},
           {x2, y1, low, r.x2, north, .86},
           {x2, ym, high, r.x2, ridge, .86},
           {x1, ym, high, r.x1, ridge, .86}}},
         Cover::Lit);
    quad({{{x1, ym, high, r.x1, ridge, 1}, {x2, ym, high, r.x2, ridge, 1}, {x2, y2, low, r.x2, south, 1}, {x1, y2, low, r.x1, south, 1}}},
         Cover::Lit);
    auto gable = [&](double x, double u, double shade) {
      triangle({x, r.y0, low - E, u, north, shade}, {x, ym, high, u, ridge, shade}, {x, r.y1, low - E, u, south, shade}, Cover::PlainWall);
    };
    // Sampled 2 px inside the roof's edge, so that the gable does not pick up what lies beside the
    // house.
    gable(r.x1, r.x1 + 2, .96);
    gable(r.x2, r.x2 - 2, .78);
  }

  void roofNorthSouth(const Roof& r, double rise) {
    const double xm = (r.x1 + r.x2) / 2, low = r.h, high = low + rise, x1 = r.x1 - E, x2 = r.x2 + E, y1 = r.y0 - E, y2 = r.y1 + E;
    const double north = r.k * r.y0 + r.c, south = r.k * r.y1 + r.c;
    quad({{{x1, y1, low, r.x1, north, .98},
           {xm, y1, high, xm, north, .98},
           {xm, y2, high, xm, south, .98},
           {x1, y2, low, r.x1, south, .98}}},
         Cover::Lit);
    quad({{{xm, y1, high, xm, north, .84},
           {x2, y1, low, r.x2, north, .84},
           {x2, y2, low, r.x2, south, .84},
           {xm, y2, high, xm, south, .84}}},
         Cover::Lit);
    auto gable = [&](double y, double eaves, double ridge) {
      triangle({r.x1, y, low - E, r.x1, eaves, SOUTH}, {xm, y, high, xm, ridge, SOUTH}, {r.x2, y, low - E, r.x2, eaves, SOUTH},
               Cover::PlainWall);
    };
    // The front gable reads the rows above the house's foot line: with y0 = 0, y1 = 64, eaves at
    // 24 and a rise of 10, its eaves show row 40 and its ridge row 30.
    gable(r.y1, std::max(r.y0, r.y1 - low), std::max(r.y0, r.y1 - low - rise));  // must not show what is behind the house
    // The back gable repeats the roof's first row.
    gable(r.y0, r.y0, r.y0);
  }

  void roofs() {
    for (const Roof& roof : grid.roofs) {
      // Without this test, a roof that spans two regions would be built twice.
      if (!owns(roof.x1, roof.y0)) continue;
      if (roof.eastWest)
        roofEastWest(roof, roofRise(roof));
      else
        roofNorthSouth(roof, roofRise(roof));
      tick();
    }
  }

  // --- walls

  struct End {
    double x, y;
  };
  struct Wall {
    End a, b;            // its foot line
    double low, shade;   // height of the foot
    double aside, back;  // shifts the sampled art slightly inwards
    double shear = 0;    // shifts it further with the height
    bool front = false;  // shows painted front art; other walls repeat an edge
  };

  // A cut-out object's walls show its own pixel, as the one at the edge may be lawn.
  bool isCutOut(size_t i) const { return grid.H[i] > 0 && grid.S[i] == 0; }

  // Leaves come before swaying, as in topCover. The building cover is for front walls only.
  Cover wallCover(size_t i, bool front) const {
    return has(grid.F, i)            ? Cover::LeafyWall
           : has(grid.SW, i)         ? Cover::SwayingWall
           : front && has(grid.B, i) ? Cover::BuildingWall
                                     : Cover::PlainWall;
  }

  // Maps height to rows of art. With a facade of 16 and a cap of 4, upright is 12: the foot at
  // height 0 shows row + 12, height 5 shows row + 7, and everything from 12 up repeats `row`.
  // Without a facade one row is stretched over the whole wall.
  void wall(size_t i, const Wall& w) {
    const double facade = grid.S[i], cap = number(grid.CAP, i), upright = facade - cap, high = grid.H[i];
    const double shade = w.shade * grid.L[i] * (w.low < 0 && high <= 5 ? BANK : 1), aside = w.aside + number(grid.U, i);
    auto corner = [&](End end, End other, double z, double light) {
      const double row = grid.K[i] * (end.y + w.back) + grid.C[i];
      const double art = facade > 0 ? row + upright - std::max(0., std::min(z, upright)) : row;
      // Lengthens each end away from the other one, so walls overlap at corners.
      auto outwards = [](double from, double to) { return to > from ? E : to < from ? -E : 0; };
      return Point{end.x + outwards(other.x, end.x), end.y + outwards(other.y, end.y), z, end.x + aside + w.shear * z, art, light};
    };
    // The row stops changing at `upright`, and a quad can only interpolate evenly, so the wall is
    // split there. Four entries are enough: foot, upright, facade and top, in rising order.
    std::array<double, 4> cuts = {w.low - E};
    size_t last = 0;
    auto cut = [&](double z) {
      if (z > w.low && z < high) cuts[++last] = z;
    };
    if (cap > 0) cut(upright);
    cut(facade);
    cuts[++last] = high + E;
    for (size_t n = 0; n < last; ++n) {
      // Only the lowest strip fades from dark at the foot to full shade.
      const double foot = n == 0 ? shade * FOOT : shade;
      const double from = cuts[n], to = cuts[n + 1];
      quad({corner(w.a, w.b, from, foot), corner(w.b, w.a, from, foot), corner(w.b, w.a, to, shade), corner(w.a, w.b, to, shade)},
           wallCover(i, w.front));
    }
  }

  // How many columns along (dx, dy) can share one wall towards the neighbour at (sideX, sideY).
  int wallLength(int vx, int vy, int dx, int dy, int sideX, int sideY) const {
    const size_t i = grid.at(vx, vy);
    // The neighbour on that side must be inside the grid, which the callers check. It may lie
    // outside the region, so walls on a region's border still come out right.
    const float high = grid.H[i], low = grid.H[grid.at(vx + sideX, vy + sideY)];
    int n = 1;
    for (int x = vx + dx, y = vy + dy; x < region.x2 && y < region.y2; x += dx, y += dy, ++n) {
      const size_t j = grid.at(x, y);
      // R matters for side walls alone, because it decides their shear.
      if (grid.H[j] != high || grid.H[grid.at(x + sideX, y + sideY)] != low || !sameArt(i, j) || !same(grid.B, i, j) ||
          !same(grid.CAP, i, j) || (sideX != 0 && !same(grid.R, i, j)))
        break;
    }
    return n;
  }

  // Columns get no walls that face north. The grid's last row has no southern neighbour and gets
  // none either.
  void southWalls() {
    for (int vy = region.y1; vy < region.y2; ++vy) {
      for (int vx = region.x1; vy + 1 < grid.vrows && vx < region.x2;) {
        const size_t i = grid.at(vx, vy), below = grid.at(vx, vy + 1);
        // Only the higher of two columns builds the wall, so each step in height gets exactly one.
        if (grid.H[i] <= grid.H[below]) {
          ++vx;
          continue;
        }
        const int n = wallLength(vx, vy, 1, 0, 0, 1);
        const double y = worldY(vy + 1);
        // The negative `back` moves the sample north of the foot line, into the column's own art.
        wall(i, {{worldX(vx), y}, {worldX(vx + n), y}, grid.H[below], SOUTH, 0, isCutOut(i) ? -1.5 : -.5, 0, true});
        vx += n;
      }
      tick();
    }
  }

  // side is 1 for walls facing east and -1 for west.
  void sideWalls(int side) {
    for (int vx = region.x1; vx < region.x2; ++vx) {
      for (int vy = region.y1; vx + side >= 0 && vx + side < grid.vcols && vy < region.y2;) {
        const size_t i = grid.at(vx, vy), beside = grid.at(vx + side, vy);
        if (grid.H[i] <= grid.H[beside]) {
          ++vy;
          continue;
        }
        const int n = wallLength(vx, vy, 0, 1, side, 0);
        const double x = worldX(side > 0 ? vx + 1 : vx);
        // Rock and leaves are sampled diagonally, since a single column of pixels would make stripes.
        const double shear = has(grid.R, i) || has(grid.F, i) ? -.4 * side : 0;
        // East walls sample to the west of their line and west walls to the east, so both read the
        // column's own side.
        const double aside = !isCutOut(i) ? -.5 * side : side > 0 ? -1.5 : 2.5;
        wall(i, {{x, worldY(vy + n)}, {x, worldY(vy)}, grid.H[beside], side > 0 ? EAST : WEST, aside, 0, shear});
        vy += n;
      }
      tick();
    }
  }

  // --- waterfalls: a slope that shows the falling water of the flat map

  void falls() {
    for (const Waterfall& fall : grid.falls) {
      if (!owns(fall.x1, fall.y0)) continue;
      // One piece for each CELL of length, rounded, and at least one for very short falls.
      const int n = std::max(1, int(std::floor((fall.y1 - fall.y0) / CELL + .5)));
      const double foot = fall.y1 + E;
      auto at = [&](double x, double out, int i) {
        const double t = double(i) / n;
        // The slope runs to `foot`, slightly past y1, while its art ends at y1 exactly.
        return Point{x + out, std::lerp(fall.y0, foot, t), std::lerp(fall.z0, fall.z1, t), x, std::lerp(fall.y0, fall.y1, t), .96};
      };
      for (int i = 0; i < n; ++i)
        quad({at(fall.x1, -E, i), at(fall.x2, E, i), at(fall.x2, E, i + 1), at(fall.x1, -E, i + 1)}, Cover::Waterfall);
      for (auto [x, shade] : {std::pair(fall.x1, WEST * .8), {fall.x2, EAST * .8}}) {
        const Point end{x, foot, fall.z1, x, fall.y1, shade};
        // `end` is used twice, which makes a triangle that closes the side between the slope and
        // its lower level.
        quad({{{x, fall.y0, fall.z0, x, fall.y0, shade}, end, end, {x, fall.y0, fall.z1, x, fall.y0, shade}}}, Cover::PlainWall);
      }
      tick();
    }
  }
};

}  // namespace

// Without a region the whole grid is meshed and no roof or fall is left out. An empty part returns
// early, before the Mesher sizes its arrays by it.
Shape meshOf(const HeightGrid& grid, const std::function<void()>& tick, std::optional<Region> region) {
  const Region all{0, 0, grid.vcols, grid.vrows};
  Region part = region.value_or(all);
  part = {std::max(part.x1, 0), std::max(part.y1, 0), std::min(part.x2, all.x2), std::min(part.y2, all.y2)};
  if (part.x1 >= part.x2 || part.y1 >= part.y2) return {};
  Mesher mesher{grid, tick, part, !region};
  mesher.tops();
  mesher.roofs();
  mesher.southWalls();
  mesher.sideWalls(1);
  mesher.sideWalls(-1);
  mesher.falls();
  // A member is not moved by a plain return, so without std::move the shape would be copied.
  return std::move(mesher.shape);
}

}  // namespace voxel
