/*
 * Fills a height grid with light that is worked out once and then only read: sun and ambient
 * values for each column, and a glow map if there are lamps. bakeLight copies the heights, raises
 * the copy under roofs, tests each column against it, and lets rooms darken the ambient result
 * last. The glow uses the grid's plain heights, not the raised copy. lightAt and lightImage read
 * the baked arrays, and lightImage indexes them without a check, so bakeLight must have run before
 * it.
 */
#include "voxel/lighting.hpp"

#include <algorithm>
#include <cmath>

#include "voxel/build_context.hpp"

namespace voxel {

namespace {

// A column must rise more than 2.5 above the sun's ray to block it. In rooms, 24 or more counts as
// wall. Outside a lamp's own cell, columns higher than 4 get no glow.
constexpr float TOLERANCE = 2.5f, WALL = 24, LOW = 4;
constexpr int REACH = 2, ROOM_REACH = 8;

// Heights for casting shadows, including roofs up to their ridges.
std::vector<float> withRoofs(const HeightGrid& grid, const std::function<void()>& tick) {
  // Works on a copy, as the mesher draws roofs as separate slopes and needs the flat heights in
  // the grid.
  std::vector<float> heights = grid.H;
  if (grid.roofs.empty()) return heights;
  tick();
  for (const Roof& roof : grid.roofs) {
    const double rise = roofRise(roof), xm = (roof.x1 + roof.x2) / 2, ym = (roof.y0 + roof.y1) / 2;
    const double hx = (roof.x2 - roof.x1) / 2, hy = (roof.y1 - roof.y0) / 2;
    auto voxel = [](double px) { return int(std::floor(px / VOXEL)); };
    // Both ends are exclusive and clipped, so a roof that reaches past the grid writes nothing
    // outside it.
    const int right = std::min(grid.vcols, voxel(roof.x2 - grid.px)), bottom = std::min(grid.vrows, voxel(roof.y1 - grid.py));
    for (int vy = std::max(0, voxel(roof.y0 - grid.py)); vy < bottom; ++vy)
      for (int vx = std::max(0, voxel(roof.x1 - grid.px)); vx < right; ++vx) {
        // Distance from the ridge as a share of the half width: 0 at the ridge, 1 at the eaves.
        // With a rise of 10, a column halfway down has .5 and gets roof.h + 5.
        const double aside =
            roof.eastWest ? std::abs(grid.py + (vy + .5) * VOXEL - ym) / hy : std::abs(grid.px + (vx + .5) * VOXEL - xm) / hx;
        float& height = heights[grid.at(vx, vy)];
        // Taking the maximum keeps columns that already stand higher than the slope.
        height = std::max(height, float(roof.h + rise * (1 - aside)));
      }
    tick();
  }
  return heights;
}

// The maximum within two columns in each direction, computed along rows and then along columns.
std::vector<float> highestAround(const HeightGrid& grid, const std::vector<float>& heights, const std::function<void()>& tick) {
  // The second pass must read the finished rows in `along`; together the two passes cover the 5 by
  // 5 square around a column with about 10 reads instead of 25.
  std::vector<float> along(heights.size()), around(heights.size());
  for (int vy = 0; vy < grid.vrows; ++vy) {
    const float* row = &heights[grid.at(0, vy)];
    for (int vx = 0; vx < grid.vcols; ++vx)
      along[grid.at(vx, vy)] = *std::max_element(row + std::max(0, vx - REACH), row + std::min(grid.vcols, vx + REACH + 1));
    tick();
  }
  for (int vy = 0; vy < grid.vrows; ++vy) {
    const int first = std::max(0, vy - REACH), last = std::min(grid.vrows - 1, vy + REACH);
    for (int vx = 0; vx < grid.vcols; ++vx) {
      float highest = along[grid.at(vx, first)];
      for (int y = first + 1; y <= last; ++y) highest = std::max(highest, along[grid.at(vx, y)]);
      around[grid.at(vx, vy)] = highest;
    }
    tick();
  }
  return around;
}

// Walks from the column back towards the sun. t is the height the ray has gained, and the ray
// moves sun.x * t and sun.y * t px sideways meanwhile. The step is chosen so that x moves one
// column at a time; the .05 keeps it finite when the sun has almost no x part. Above `highest`
// nothing can block the ray, so the walk ends there.
bool inSun(const HeightGrid& grid, const std::vector<float>& heights, int vx, int vy, Sun sun, double highest) {
  const double height = heights[grid.at(vx, vy)], step = VOXEL / std::max(.05, std::abs(sun.x));
  for (double t = step; height + t <= highest; t += step) {
    const int x = int(std::floor(vx + .5 - sun.x * t / VOXEL)), y = int(std::floor(vy + .5 - sun.y * t / VOXEL));
    // Nothing is known beyond the grid, so a ray that leaves it counts as unblocked.
    if (!grid.inside(x, y)) return true;
    if (heights[grid.at(x, y)] > height + t + TOLERANCE) return false;
  }
  return true;
}

// Each higher column nearby takes away light, in full from 12 px above base. The inner ring weighs
// 1, the outer ring .35. Beside a long high wall 3 inner and 7 outer columns count: the sum is
// 5.45 and the result about .81. The result does not fall below .6.
float openSky(const HeightGrid& grid, const std::vector<float>& heights, int vx, int vy, float base) {
  float sum = 0;
  for (int y = std::max(0, vy - REACH); y <= std::min(grid.vrows - 1, vy + REACH); ++y)
    for (int x = std::max(0, vx - REACH); x <= std::min(grid.vcols - 1, vx + REACH); ++x) {
      const float over = heights[grid.at(x, y)] - base;
      if (over > 0) sum += (std::max(std::abs(x - vx), std::abs(y - vy)) > 1 ? .35f : 1) * std::min(over, 12.f) / 12;
    }
  return std::max(.6f, 1 - .034f * sum);
}

// Rooms are darker near their walls and the void.
void darkenWalls(HeightGrid& grid, const std::vector<float>& heights) {
  // Starts one beyond the reach, so columns that the search never touches keep full light.
  std::vector<uint8_t> distance(heights.size(), ROOM_REACH + 1);
  std::vector<size_t> now, next;
  for (size_t i = 0; i < heights.size(); ++i)
    if (heights[i] >= WALL || (!grid.V.empty() && grid.V[i])) {
      distance[i] = 0;
      now.push_back(i);
    }
  // A breadth-first search from all walls and void columns at once. A column gets its distance on
  // the first visit, which is the shortest, and is then not queued again.
  for (uint8_t steps = 1; steps <= ROOM_REACH; ++steps, now.swap(next), next.clear())
    for (size_t i : now) {
      const int vx = int(i % size_t(grid.vcols)), vy = int(i / size_t(grid.vcols));
      for (auto [x, y] : {std::pair(vx - 1, vy), {vx + 1, vy}, {vx, vy - 1}, {vx, vy + 1}})
        if (grid.inside(x, y) && distance[grid.at(x, y)] > steps) {
          distance[grid.at(x, y)] = steps;
          next.push_back(grid.at(x, y));
        }
    }
  // Next to a wall the factor is .8 + .2 / 8 = .825; from 8 steps on it is 1. Void columns below
  // wall height get .8.
  for (size_t i = 0; i < heights.size(); ++i)
    if (heights[i] < WALL) grid.ao[i] *= .8f + .2f * std::min(1.f, float(distance[i]) / ROOM_REACH);
}

}  // namespace

// The maximum heights found first serve as shortcuts: a column that nothing overtops skips the ray
// walk or the sky sum and keeps the 1 assigned here.
void bakeLight(HeightGrid& grid, const LightOptions& options) {
  const std::vector<float> heights = withRoofs(grid, options.tick);
  float highest = 0;
  for (float height : heights) highest = std::max(highest, height);
  options.tick();
  const std::vector<float> around = highestAround(grid, heights, options.tick);
  grid.sun.assign(heights.size(), 1);
  grid.ao.assign(heights.size(), 1);
  for (int vy = 0; vy < grid.vrows; ++vy) {
    for (int vx = 0; vx < grid.vcols; ++vx) {
      const size_t i = grid.at(vx, vy);
      // Sunken columns are measured from 0, so ordinary ground beside water does not darken it.
      const float height = heights[i], base = std::max(height, 0.f);
      if (options.sun && highest > height + TOLERANCE) grid.sun[i] = inSun(grid, heights, vx, vy, *options.sun, highest);
      if (around[i] > base) grid.ao[i] = openSky(grid, heights, vx, vy, base);
    }
    options.tick();
  }
  // Must follow the loop, as it multiplies the ambient values written there.
  if (options.room) darkenWalls(grid, heights);
  grid.glow = glowOf(grid);
}

std::vector<float> glowOf(const HeightGrid& grid) {
  std::vector<float> glow;
  if (grid.lights.empty()) return glow;
  glow.resize(grid.H.size());
  for (const Light& light : grid.lights) {
    auto voxel = [](double px) { return int(std::floor(px / VOXEL)); };
    auto cell = [](double px) { return std::floor(px / CELL); };
    const int right = std::min(grid.vcols - 1, voxel(light.x + light.r - grid.px));
    const int bottom = std::min(grid.vrows - 1, voxel(light.y + light.r - grid.py));
    for (int vy = std::max(0, voxel(light.y - light.r - grid.py)); vy <= bottom; ++vy)
      for (int vx = std::max(0, voxel(light.x - light.r - grid.px)); vx <= right; ++vx) {
        const double x = grid.px + (vx + .5) * VOXEL, y = grid.py + (vy + .5) * VOXEL;
        const bool own = !light.door && cell(x) == cell(light.x) && cell(y) == cell(light.y);  // the lamp's own cell is fully lit
        // The 1.15 makes the pool of light slightly shorter from north to south than from east to
        // west.
        const double d = own ? 0 : std::hypot(x - light.x, 1.15 * (y - light.y)) / light.r;
        if (d >= 1 || (!own && grid.H[grid.at(vx, vy)] > LOW)) continue;
        // A smooth falloff without an edge at the rim: halfway out q is .5 and the value is half
        // of light.s.
        const double q = 1 - d, value = light.s * q * q * (3 - 2 * q);
        float& sum = glow[grid.at(vx, vy)];
        // Overlapping lamps approach 1 instead of adding past it: .5 and .5 give .75.
        sum = float(sum + value - sum * value);
      }
  }
  return glow;
}

// Without a grid, before baking and outside the grid, the answer is full light.
LightAt lightAt(const HeightGrid* grid, double x, double y) {
  if (!grid || grid->sun.empty()) return {};
  const int vx = int(std::floor((x - grid->px) / VOXEL)), vy = int(std::floor((y - grid->py) / VOXEL));
  if (!grid->inside(vx, vy)) return {};
  return {grid->sun[grid->at(vx, vy)], grid->ao[grid->at(vx, vy)]};
}

host::ImageData lightImage(const HeightGrid& grid, const std::function<void()>& tick) {
  host::ImageData image(grid.vcols, grid.vrows);
  auto byte = [](float value) { return uint8_t(std::lround(std::clamp(value, 0.f, 1.f) * 255)); };
  for (int vy = 0; vy < grid.vrows; ++vy) {
    for (int vx = 0; vx < grid.vcols; ++vx) {
      const size_t i = grid.at(vx, vy);
      // Columns without a known shore get 1, the far end of the range.
      const float shore = grid.shore.empty() || grid.shore[i] == HeightGrid::NONE ? 1 : grid.shore[i];
      image.set(vx, vy, {byte(grid.sun[i]), byte(grid.ao[i]), byte(grid.glow.empty() ? 1 : 1 - grid.glow[i]), byte(shore)});
    }
    tick();
  }
  return image;
}

}  // namespace voxel
