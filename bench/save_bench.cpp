// Saving and continuing a game of full size; the options, as the launcher asks for them every frame.
#include <benchmark/benchmark.h>

#include "../tests/tests_support.hpp"
#include "save/save_data.hpp"

namespace save {

// Builds a large saved game from numbered creatures and times writing it, reading it back and
// reading the options. Creatures are derived from their index alone, so every run handles the same
// data. Machine puts the game together and saves it once in its constructor, which gives loadGame
// something to read before its first iteration.
static Ref<Table> creature(int i) {
  auto moves = list();
  for (int m = 0; m < 4; ++m) moves->append(table({{"id", "MOVE_" + std::to_string((i + m) % 160)}, {"pp", 35 - m}, {"ppUps", m}}));
  auto stats = [&](int from) {
    return table({{"hp", from}, {"attack", from + 1}, {"defense", from + 2}, {"speed", from + 3}, {"special", from + 4}});
  };
  return table({{"species", "SPECIES_" + std::to_string(i % 151)},
                {"nickname", "NAME" + std::to_string(i)},
                {"level", i % 100 + 1},
                {"exp", i * 1371},
                {"dvs", stats(i % 11)},
                {"statExp", stats(i * 97 % 60000)},
                {"stats", stats(i % 200)},
                {"hp", i % 200},
                {"moves", moves},
                {"ot", "TOBRIN"},
                {"otId", 31415},
                {"catchRate", 45}});
}

// 6 creatures in the party, 240 in boxes.
static Ref<Table> fullGame(SaveData& saves) {
  auto game = saves.newGen1Game();
  for (int i = 0; i < 6; ++i) game->get("party").table()->append(creature(i));
  Table& boxes = game->child("boxes");
  for (int box = 0; box < 12; ++box) {
    auto kept = list();
    // Numbers run on from box to box: box 11, place 19 holds creature 11 * 20 + 19 = 239. The
    // party's six are equal to the first six of box 0.
    for (int i = 0; i < 20; ++i) kept->append(creature(box * 20 + i));
    boxes.append(kept);
  }
  game->set("box", {});
  for (int i = 0; i < 400; ++i) game->child("flags").set(Value("EVENT_NUMBER_" + std::to_string(i)), true);
  return game;
}

struct Machine {
  Machine() {
    bench.chance.add({31415});
    // The slot must be active before the save below; it decides the file, saves/tobrin/slot1.tdat,
    // whose size saveGame reports.
    saves.setActiveSlot(saves.edition("tobrin"), "slot1");
    game = fullGame(saves);
    saves.save(*game);
  }
  // The order of these members matters: `saves` is built from the bench's services, so the bench
  // must be made first and destroyed last.
  tests::Bench bench;
  SaveData saves{bench.services()};
  Ref<Table> game;
};

static void saveGame(benchmark::State& state) {
  Machine machine;
  for (auto _ : state) benchmark::DoNotOptimize(machine.saves.save(*machine.game));
  // The size of the last save, in units of 1000 bytes.
  state.counters["KB"] = double(machine.bench.persistence.files["saves/tobrin/slot1.tdat"].size()) / 1000;
}
static void loadGame(benchmark::State& state) {
  Machine machine;
  for (auto _ : state) benchmark::DoNotOptimize(machine.saves.load());
}
static void loadOptions(benchmark::State& state) {
  Machine machine;
  for (auto _ : state) benchmark::DoNotOptimize(machine.saves.loadOptions());
}
BENCHMARK(saveGame)->Unit(benchmark::kMicrosecond);
BENCHMARK(loadGame)->Unit(benchmark::kMicrosecond);
BENCHMARK(loadOptions)->Unit(benchmark::kMicrosecond);

}  // namespace save
