// Generation 3's picture unit: a logic step with everything in motion, and the picture that follows.
#include <benchmark/benchmark.h>

#include "gen3/video/ppu.hpp"
#include "host/window.hpp"

namespace gen3 {
namespace {

// Times the picture unit in two halves: gen3VideoStep runs the logic with no graphics behind it,
// gen3VideoFrame draws on an offscreen window. Both fill the unit through fill() and move it with
// step(), which goes from the palette to the sprites and ends with vblank(). The tables here give
// the sprites looping animations, so that there is something to advance at each step.
constexpr ObjAnimCmd WALK[] = {{AnimOp::Frame, 0, 3}, {AnimOp::Frame, 1, 3}, {.op = AnimOp::Jump}};
constexpr std::span<const ObjAnimCmd> ANIMATIONS[] = {WALK};
constexpr ObjAffineAnimCmd SPIN[] = {{AnimOp::Frame, 0, 0, 4, 16}, {.op = AnimOp::Jump}};
constexpr std::span<const ObjAffineAnimCmd> SPINS[] = {SPIN};

// 64 sprites, half of them turning, that drift about.
void fill(Ppu& ppu, const Ref<IndexSheet>& sheet) {
  // A sprite sinks by 0, 1 or 2 pixels a call, depending on its id, and wraps at 100: id 5 with y2
  // at 99 gets (99 + 2) % 100 = 1.
  auto drift = [](SpriteRecord& s, Sprites&) { s.y2 = (s.y2 + s.id % 3) % 100; };
  for (int i = 0; i < Sprites::MAX; ++i)
    ppu.sprites.create(
        {.w = 32, .h = 32, .affineMode = i & 1, .anims = ANIMATIONS, .affineAnims = SPINS, .sheet = sheet, .callback = drift}, i * 13 % 240,
        i * 7 % 160);
  ppu.palette.fill(Palette::WHITE, 0, Palette::SIZE);
}

void step(Ppu& ppu) {
  // A new fade starts once the last is over, so that the palette keeps having work.
  if (!ppu.palette.fadeActive()) ppu.palette.beginFade(Palette::ALL, 0, 0, 16, Palette::BLACK);
  ppu.palette.update();
  ppu.sprites.animateAll();
  ppu.sprites.buildOam();
  ppu.vblank();
}

void gen3VideoStep(benchmark::State& state) {
  Ppu ppu(nullptr);
  fill(ppu, make<IndexSheet>());
  for (auto _ : state) step(ppu);
}
BENCHMARK(gen3VideoStep);

// 0: without the driver's work. 1: with it; here the driver draws in software.
void gen3VideoFrame(benchmark::State& state) {
  auto opened = host::Window::open("bench", {.width = 240, .height = 160, .swapInterval = 0}, host::Window::Driver::Offscreen);
  if (!opened || !(*opened)->graphics()) return state.SkipWithError("no graphics");
  host::Graphics& g = *(*opened)->graphics();
  Ppu ppu(&g);
  auto sheet = make<IndexSheet>();
  sheet->image = g.newImage(host::ImageData(32, 64, {5, 5, 5, 255}));
  fill(ppu, sheet);
  auto layer = make<IndexLayer>();
  layer->image = g.newImage(host::ImageData(256, 256, {7, 7, 7, 255}));
  layer->w = layer->h = 256;
  for (int i = 0; i < 4; ++i) ppu.setBg(i, i, layer);
  ppu.set(Ppu::DISPCNT, Ppu::DISPCNT_BG_ALL_ON | Ppu::DISPCNT_OBJ_ON);
  // One step and one draw come before the timing. The loop only draws, so it repeats this same
  // picture, and what is done just once for the first draw stays out of the result.
  step(ppu);
  ppu.draw();
  g.setSubmitting(state.range(0));
  int calls = 0;
  for (auto _ : state) {
    ppu.draw();
    calls = g.stats().drawCalls;
    g.present();
  }
  state.counters["drawCalls"] = calls;
}
BENCHMARK(gen3VideoFrame)->ArgName("driver")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace gen3
