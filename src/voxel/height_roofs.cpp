// Final touches on a run: columns of a building are collected under a roof, and small objects are cut out of the lawn or sea around them.
#include <algorithm>
#include <bit>
#include <cmath>

#include "voxel/build_context.hpp"

namespace voxel {

// --- roofs

// The colour of a column's top without its brightness, so that the stripes of one roof count as one colour.
static std::optional<Colour> roofHue(BuildContext& b, int cx, int top, int bottom) {
  for (int cy = top; cy <= bottom; ++cy) {
    const CellStats* first = b.stats(cx, cy);
    if (!first) continue;
    Colour mean = first->mean;
    if (const CellStats* second = b.stats(cx, cy + 1))
      mean = {(mean.r + second->mean.r) / 2, (mean.g + second->mean.g) / 2, (mean.b + second->mean.b) / 2};
    const float sum = mean.r + mean.g + mean.b;
    if (sum < .05f) return {};
    return Colour{mean.r / sum, mean.g / sum, mean.b / sum};
  }
  return {};
}

static bool sameRoof(std::optional<Colour> one, std::optional<Colour> other) { return !one || !other || inPalette({&*one, 1}, *other); }

static void addHue(Roof& roof, std::optional<Colour> hue) {
  if (!hue) return;
  roof.hue = hue;
  roof.hueSum[0] += hue->r;
  roof.hueSum[1] += hue->g;
  roof.hueSum[2] += hue->b;
  roof.hueSum[3] += 1;
}

void addRoof(BuildContext& b, int cx, int top, int bottom, double h) {
  std::vector<Roof>& roofs = b.grid.roofs;
  const auto hue = roofHue(b, cx, top, bottom);
  const auto key = std::tuple(top, bottom, h);
  if (const auto open = b.openRoofs.find(key); open != b.openRoofs.end()) {
    Roof& roof = roofs[open->second];
    if (roof.cx2 == cx - 1 && (roof.eastWest || sameRoof(roof.hue, hue))) {
      roof.cx2 = cx;
      roof.x2 = CELL * (cx + 1);
      return addHue(roof, hue);
    }
  }
  Roof roof{.x1 = double(CELL * cx), .x2 = double(CELL * (cx + 1)), .y0 = double(CELL * top), .y1 = double(CELL * (bottom + 1)), .h = h};
  const double depth = roof.y1 - roof.y0;
  roof.k = std::max(depth - h, double(VOXEL)) / depth;
  roof.c = roof.y1 - h - roof.k * roof.y1;
  roof.maxRise = 20 * b.options.heightScale;
  roof.eastWest = b.options.ridgeEastWest;
  roof.cx2 = cx;
  addHue(roof, hue);
  b.openRoofs[key] = roofs.size();
  roofs.push_back(roof);
}

// --- cut-outs

namespace {

struct Background {
  double floor = 0;
  std::vector<Colour> palette;  // separate colours, as an average of wave crests and troughs would match neither
};

std::optional<Background> backgroundOf(BuildContext& b, int cx, int cy) {
  constexpr std::pair<int, int> AROUND[] = {{0, 1}, {0, -1}, {-1, 0}, {1, 0}, {-1, 1}, {1, 1}, {-1, -1}, {1, -1}};
  std::optional<Background> found;
  int counted = 0;
  for (auto [dx, dy] : AROUND) {
    const int x = cx + dx, y = cy + dy;
    const auto kind = b.kindOf(x, y);
    const bool water = kind == CellKind::Water;
    if (!water && kind != CellKind::Grass && (kind != CellKind::Ground || b.at(x, y)->canopy)) continue;
    const double floor = water ? WATER : 0;
    const CellStats* stats = !found || found->floor == floor ? b.stats(x, y) : nullptr;
    if (!stats) continue;
    if (!found) found = Background{.floor = floor};
    found->palette.insert(found->palette.end(), stats->samples.begin(), stats->samples.end());
    if (++counted == 2) break;
  }
  return found;
}

// Also accepts shaded water around a rock and dark tufts of grass, which match no sample.
bool isBackground(const Background& ground, Colour c) {
  if (inPalette(ground.palette, c)) return true;
  return ground.floor < 0 ? c.b > 1.3 * c.r && c.b > 1.05 * c.g : c.g > 1.15 * c.r && c.g > 1.15 * c.b;
}

}  // namespace

void cutOut(BuildContext& b, int cx, int cy) {
  if (!b.inWindow(cx, cy)) return;
  const auto ground = backgroundOf(b, cx, cy);
  if (!ground) return;
  std::array<bool, PER * PER> object{};
  unsigned columns = 0, rows = 0;
  CutOut cut{.cx = cx, .cy = cy};
  for (int at = 0; at < PER * PER; ++at) {
    const int i = at % PER, j = at / PER;
    const auto c = b.colour(CELL * cx + VOXEL * i + 2, CELL * cy + VOXEL * j + 2);
    if (c && isBackground(*ground, *c)) continue;
    object[size_t(at)] = true;
    ++cut.count;
    columns |= 1u << i;
    rows |= 1u << j;
    if (c) cut.sat += std::max({c->r, c->g, c->b}) - std::min({c->r, c->g, c->b});
  }
  if (cut.count >= PER * PER - 1) return;  // a solid block
  cut.sat /= std::max(1, cut.count);
  cut.cols = std::popcount(columns);
  cut.rows = std::popcount(rows);
  if (ground->floor >= 0) b.cutOuts[cellKey(cx, cy)] = cut;

  HeightGrid& grid = b.grid;
  for (int n = 0; n < PER * PER; ++n) {
    const size_t at = b.voxel(cx, cy, n % PER, n / PER);
    // Top and sides show the object's own pixel.
    grid.K[at] = 1;
    grid.C[at] = grid.S[at] = 0;
    if (object[size_t(n)] && cut.count >= 2) continue;
    grid.H[at] = float(ground->floor);
    grid.L[at] = 1;
    grid.W[at] = 0;
  }
}

}  // namespace voxel
