// A battle's animation at its fullest: 128 sprites and 48 tasks, a step of them and the picture that follows.
#include <benchmark/benchmark.h>

#include "gen3/battle_view/anim_painter.hpp"
#include "host/window.hpp"

namespace gen3 {
namespace {

// Fills an animation with sprites and tasks that go on without end, to time its step and its
// picture apart. Crowd launches a script that does nothing but wait, then adds the load by hand;
// the callbacks only count, shift and turn. animationStep() runs the machine, while
// animationFrame() paints the same state again and again without stepping it. Decoding a sheet is
// timed by itself.
struct Crowd {
  Ref<Table> data = table(), pal = list();
  std::string sheet = host::ImageData(32, 128, {68, 68, 68, 255}).encodePng();
  // The function reads the sheet through this, so a Crowd must stay where it was made.
  AnimPack pack{data, [this](const std::string&) { return std::optional(sheet); }};
  AnimNames names;
  SeededRandom chance{1};
  AnimVm vm{names, chance};

  Crowd() {
    for (int i = 0; i < 16; ++i) pal->append(i * 2000);
    const Value tag = table({{"idxFile", "a"}, {"pal", pal}});
    data->set("tags", table({{"A", tag}, {"B", tag}, {"C", tag}}));
    vm.pack = &pack;
    // The script waits for visual tasks, and the 48 added below do not end, so the animation stays
    // active.
    vm.launch(list({table({{"op", "waitforvisualfinish"}})}), {});
    for (int i = 0; i < 128; ++i) {
      AnimSprite& s = *vm.sprites.get(vm.sprites.acquire());
      // Neighbouring sprites take different tags in turn: A, B, C, A and so on.
      s.tag = pack.tag(i % 3 == 0 ? "A" : i % 3 == 1 ? "B" : "C");
      s.w = s.h = 32;
      // A sprite of 32 by 32 covers 16 tiles of 8 by 8, so 0, 16, 32 and 48 are the four pictures
      // of the 32 by 128 sheet.
      s.tile = i % 4 * 16;
      s.blended = i % 2;
      s.followsPriority = s.counted = true;
      s.subpriority = i % 60;
      s.x = float(i * 13 % 240);
      s.y = float(i * 7 % 112);
      s.callback = [](AnimSprite& sprite, AnimVm&) {
        // Each sprite counts in its own data, and the offset runs from 1 to 19 and then back to 0.
        sprite.ox = float(++sprite.data[0] % 20);
        sprite.rotation += .1f;
      };
    }
    for (int i = 0; i < 48; ++i)
      vm.add("shake", AnimTask::Kind::Visual, [](AnimTask& t, AnimVm& vm) { vm.present[1].ox = float(++t.data[0] % 4); });
    vm.share = BlendWeights{12, 8};
  }
};

void animationStep(benchmark::State& state) {
  Crowd crowd;
  for (auto _ : state) crowd.vm.update();
  if (!crowd.vm.active) state.SkipWithError("it has ended");
}
BENCHMARK(animationStep)->Iterations(800);  // no wait is longer than 900

// 0: without the driver's work. 1: with it; here the driver draws in software.
void animationFrame(benchmark::State& state) {
  auto window = host::Window::open("bench", {.width = 240, .height = 160}, host::Window::Driver::Offscreen);
  host::Graphics& g = *(*window)->graphics();
  Crowd crowd;
  AnimPainter painter(g);
  g.setSubmitting(state.range(0));
  int calls = 0;
  for (auto _ : state) {
    painter.begin(crowd.vm);
    for (size_t k = 0; k < 3; ++k) painter.band(k);
    calls = g.stats().drawCalls;
    g.present();
  }
  state.counters["draw calls"] = calls;
}
BENCHMARK(animationFrame)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

void sheetDecoded(benchmark::State& state) {
  const std::string png = host::ImageData(64, 128, {68, 68, 68, 255}).encodePng();
  for (auto _ : state) benchmark::DoNotOptimize(host::ImageData::decode(png));
}
BENCHMARK(sheetDecoded)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace gen3
