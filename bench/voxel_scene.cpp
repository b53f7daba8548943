// The diorama: a landscape's light and triangles, once when it is built, and a frame of it.
#include <benchmark/benchmark.h>

#include "host/window.hpp"
#include "voxel/lighting.hpp"
#include "voxel/mesher.hpp"
#include "voxel/scene.hpp"

namespace voxel {
namespace {

// As much as a wide screen sees: 60×45 cells with houses, woods, a pond and tall grass.
HeightGrid town() {
  HeightGrid grid;
  grid.cols = 60;
  grid.rows = 45;
  grid.vcols = grid.cols * PER;
  grid.vrows = grid.rows * PER;
  const auto all = size_t(grid.vcols * grid.vrows);
  // Each array gets its full length here, because the loop below writes to them by index and adds
  // nothing.
  for (auto* zero : {&grid.H, &grid.S, &grid.C}) zero->assign(all, 0);
  for (auto* one : {&grid.K, &grid.L}) one->assign(all, 1);
  for (auto* flags : {&grid.F, &grid.SW, &grid.B}) flags->assign(all, 0);
  for (int y = 0; y < grid.vrows; ++y)
    for (int x = 0; x < grid.vcols; ++x) {
      const size_t i = grid.at(x, y);
      const int cx = x / PER, cy = y / PER;
      // A house of 4 by 3 cells at the corner of each block of 12 by 9, which makes 5 * 5 = 25
      // houses on this grid. The cases below use other columns of the block (6, 8 and 9 to 11), so
      // no point is claimed twice.
      if (cx % 12 < 4 && cy % 9 < 3) {
        grid.H[i] = grid.S[i] = 32;
        grid.B[i] = 1;
      }
      if (cx % 12 > 8 && cy % 9 > 5) grid.H[i] = WATER;
      if (cx % 12 == 6) {
        // Heights of 24, 26 and 28 in turn, so direct neighbours always differ: x + y = 5 gives 24
        // + 2 * 2 = 28.
        grid.H[i] = float(24 + (x + y) % 3 * 2);
        grid.F[i] = grid.SW[i] = 1;
      }
      if (cx % 12 == 8) {
        grid.H[i] = 5;
        grid.SW[i] = 1;
      }
    }
  // One roof for each house, in pixels of 16 to a cell. The steps 12 and 9 must match the house
  // test above: the roof for cell (12, 9) spans x 192 to 256 and y 144 to 192.
  for (int cy = 0; cy < grid.rows; cy += 9)
    for (int cx = 0; cx < grid.cols; cx += 12)
      grid.roofs.push_back({.x1 = cx * 16., .x2 = cx * 16. + 64, .y0 = cy * 16., .y1 = cy * 16. + 48, .h = 32, .k = .33, .maxRise = 20});
  return grid;
}

void landscapeMesh(benchmark::State& state) {
  const HeightGrid grid = town();
  size_t corners = 0;
  for (auto _ : state) corners = meshOf(grid).corners.size();
  state.counters["corners"] = double(corners);
}
BENCHMARK(landscapeMesh)->Unit(benchmark::kMillisecond);

void landscapeLight(benchmark::State& state) {
  HeightGrid grid = town();
  for (auto _ : state) {
    // The light is baked into the grid itself, which is why this grid is not const; the image is
    // then made from the baked grid.
    bakeLight(grid);
    benchmark::DoNotOptimize(lightImage(grid));
  }
}
BENCHMARK(landscapeLight)->Unit(benchmark::kMillisecond);

// 0: without the driver's work. 1: with it; here the driver draws in software.
void dioramaFrame(benchmark::State& state) {
  auto window = host::Window::open("bench", {.width = 320, .height = 240}, host::Window::Driver::Offscreen);
  host::Graphics& g = *(*window)->graphics();
  Scene scene(g);
  HeightGrid grid = town();
  scene.setTerrain(meshOf(grid));
  bakeLight(grid);
  // The light covers the whole grid, 60 * 16 = 960 by 45 * 16 = 720, the same area as the ground
  // canvas and the backdrop.
  scene.setLight(g.newImage(lightImage(grid)), {0, 0, 960, 720});
  SceneFrame frame{.target = g.newCanvas({.width = 320, .height = 240}),
                   .camera = Camera{.focus = {480, 400}, .pitch = 45, .width = 320, .height = 240}.solve(),
                   .sky = {.top = {.3f, .5f, 1}, .bottom = {.8f, .9f, 1}, .clouds = 1},
                   .fog = {.start = 500, .end = 1200},
                   .clouds = {.strength = .2f},
                   .ground = g.newCanvas({.width = 960, .height = 720}),
                   .atlas = g.newCanvas({.width = SLOT_W * 12, .height = SLOT_H * 2}),
                   .water = true,
                   .foam = true,
                   .reflect = true};
  std::vector<Figure> people;
  // Twenty figures fill slots 0 to 11 of the atlas's first row and 0 to 7 of its second.
  for (int i = 0; i < 20; ++i)
    people.push_back({.x = 400. + i * 8, .y = 400. + i % 5 * 20, .sx = i % 12 * SLOT_W, .sy = i / 12 * SLOT_H, .width = 16, .height = 32});
  g.setSubmitting(state.range(0));
  for (auto _ : state) {
    frame.time += 1 / 60.;
    scene.setBackdrop({0, 0, 960, 720});
    // The figures get the same time as the frame, so their movement and that of the scene stay in
    // step.
    scene.setActors(people, {.depth = 3, .breath = .04, .blink = true, .now = frame.time});
    scene.render(frame);
    g.present();
  }
}
// Counts the processor time of all threads, so work that a software driver does on threads of its
// own is included.
BENCHMARK(dioramaFrame)->Arg(0)->Arg(1)->MeasureProcessCPUTime()->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace voxel
