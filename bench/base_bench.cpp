// Values, records, fibers and the data text.
#include <benchmark/benchmark.h>

#include <nlohmann/json.hpp>

#include "base/fiber.hpp"
#include "base/json.hpp"
#include "base/object.hpp"
#include "base/save_serializer.hpp"

namespace base {

// A tree like a full save: creatures with names, numbers and lists. About 500 KB as data text.
static Ref<Table> bigTree() {
  auto creatures = list();
  for (int i = 0; i < 1000; ++i) {
    auto moves = list();
    // The modulo makes ids wrap and repeat through the tree: creature 159 gets MOVE_159, MOVE_0,
    // MOVE_1 and MOVE_2, with pp 35, 34, 33 and 32.
    for (int m = 0; m < 4; ++m) moves->append(table({{"id", "MOVE_" + std::to_string((i + m) % 160)}, {"pp", 35 - m}}));
    // Each row mixes strings, whole numbers, one fraction, nested tables, a list and a boolean, so
    // a codec meets all of these kinds in every creature.
    creatures->append(table({{"species", "SPECIES_" + std::to_string(i % 151)},
                             {"level", i % 100},
                             {"exp", i * 137},
                             {"stats", table({{"hp", i % 300}, {"attack", 71}, {"defense", 55.5}, {"speed", 90}, {"special", 3}})},
                             {"moves", moves},
                             {"traded", i % 7 == 0}}));
  }
  return table({{"boxes", creatures}});
}

static void decodeDataText(benchmark::State& state) {
  // The text is made before the loop, so the cost of building and encoding the tree stays out of
  // the measured time.
  std::string text = SaveSerializer::encode(bigTree()).value();
  for (auto _ : state) benchmark::DoNotOptimize(SaveSerializer::decode(text));
  state.SetBytesProcessed(int64_t(state.iterations() * text.size()));
  state.counters["KB"] = double(text.size()) / 1000;
}
static void decodeJsonLibrary(benchmark::State& state) {
  // The same tree as in decodeDataText, but written as JSON: each decoder reads its own format, so
  // the two times compare equal content, not equal bytes.
  std::string text = Json::encode(bigTree()).value();
  for (auto _ : state) benchmark::DoNotOptimize(nlohmann::json::parse(text));
}
static void encodeDataText(benchmark::State& state) {
  auto tree = bigTree();
  for (auto _ : state) benchmark::DoNotOptimize(SaveSerializer::encode(tree));
}
static void encodeJsonLibrary(benchmark::State& state) {
  // The detour through text turns the tree into the library's own type, so the loop times nothing
  // but its writer.
  auto tree = nlohmann::json::parse(Json::encode(bigTree()).value());
  for (auto _ : state) benchmark::DoNotOptimize(tree.dump());
}
static void copyTree(benchmark::State& state) {
  Value tree = bigTree();
  for (auto _ : state) benchmark::DoNotOptimize(deepCopy(tree));
}
BENCHMARK(decodeDataText)->Unit(benchmark::kMillisecond);
BENCHMARK(decodeJsonLibrary)->Unit(benchmark::kMillisecond);
BENCHMARK(encodeDataText)->Unit(benchmark::kMillisecond);
BENCHMARK(encodeJsonLibrary)->Unit(benchmark::kMillisecond);
BENCHMARK(copyTree)->Unit(benchmark::kMillisecond);

struct Battler : Object {
  RECORD(Battler)
  int hp = 0, level = 0, attack = 0, defense = 0, speed = 0, special = 0, accuracy = 0, evasion = 0;
  std::optional<int> confusedTurns, toxicCounter, sleepTurns, bideTurns;
};
FIELDS(Battler, hp, level, attack, defense, speed, special, accuracy, evasion, confusedTurns, toxicCounter, sleepTurns, bideTurns)

static void fieldByName(benchmark::State& state) {
  auto battler = make<Battler>();
  // No one sets toxicCounter, so this looks up an optional that holds nothing. It is the tenth of
  // the twelve names in FIELDS.
  for (auto _ : state) benchmark::DoNotOptimize(battler->get("toxicCounter"));
}
static void tableField(benchmark::State& state) {
  auto row = table({{"name", "x"}, {"type", "y"}, {"power", 35}, {"accuracy", 95}, {"pp", 35}, {"effect", "z"}});
  for (auto _ : state) benchmark::DoNotOptimize(row->get("accuracy"));
}
static void fiberSwitch(benchmark::State& state) {
  // The body loops for ever, so the fiber cannot end however many iterations are run. Each
  // resume() enters it and comes back at the next pause(), which makes one iteration two switches.
  Fiber fiber([] {
    for (;;) Fiber::pause();
  });
  for (auto _ : state) fiber.resume();
}
BENCHMARK(fieldByName);
BENCHMARK(tableField);
BENCHMARK(fiberSwitch);

}  // namespace base
