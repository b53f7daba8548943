// The diorama in a running edition: the wait behind a door, a whole map, and a frame, whose drawing is recorded and not sent.
#include <benchmark/benchmark.h>

#include "voxel/diorama.hpp"
#include "voxel/diorama_fixture.hpp"
#include "voxel/options.hpp"

namespace gen3 {
namespace {

struct Played : DioramaTest {
  std::optional<mods::ModHandle> handle;
  std::shared_ptr<voxel::Diorama> b;  // the benchmark's own diorama, so that it can look inside

  void TestBody() override {}
  Played() {
    open(960, 640);
    begin("brakken");
    handle.emplace(*game->loader, mods::InstalledMod{.id = "bench"});
    handle->defineOptions(voxel::optionRows());
    b = std::make_shared<voxel::Diorama>(*game, *handle);
  }
  ~Played() override {
    b = nullptr;
    handle.reset();
  }
  void show(int count) {
    for (int i = 0; i < count; ++i) {
      clock.time += 1 / 60.;
      game->draw();
      window->graphics()->present();
    }
  }
  void stand(int level) {
    voxel::installHooks(b);
    voxel::applySettings(*b);
    b->live.level = level;
  }
};

void dioramaArrival(benchmark::State& state) {
  Played played;
  played.stand(2);
  double built = 0;
  for (auto _ : state) {
    state.PauseTiming();
    played.go("BK_PLAYERS_HOUSE_1F", 4, 4);
    played.show(60);
    played.go("BK_SECOND_TOWN", 10, 10);
    state.ResumeTiming();
    played.show(2);  // every other frame is drawn
    built += double(played.b->land.corners);
  }
  state.counters["corners"] = built / double(state.iterations());
}
BENCHMARK(dioramaArrival)->Unit(benchmark::kMillisecond);

void dioramaWholeMap(benchmark::State& state) {
  Played played;
  played.stand(2);
  played.go("BK_SECOND_TOWN", 10, 10);
  played.show(60);
  voxel::Diorama& b = *played.b;
  const auto map = *voxel::MapCells::current(*played.game, b.maps);
  for (auto _ : state) {
    voxel::startWhole(b, map, {}, voxel::wholeBounds(map, b.framing.cells, {10, 10}));
    voxel::step(b, b.wholes.job, 1);
  }
}
BENCHMARK(dioramaWholeMap)->Unit(benchmark::kMillisecond);

void dioramaGameFrame(benchmark::State& state) {  // 0: without the diorama; 1: switched off; 2: shown
  Played played;
  if (state.range(0) > 0) played.stand(int(state.range(0)) - 1);
  played.go("BK_SECOND_TOWN", 10, 10);
  played.show(120);
  played.window->graphics()->setSubmitting(false);
  for (auto _ : state) played.show(1);
}
BENCHMARK(dioramaGameFrame)->DenseRange(0, 2)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace gen3
