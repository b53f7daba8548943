// Moves a creature between a save and a full warehouse of 1500, half of them with an earlier form; on a real disk.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "../tests/box/program.hpp"

namespace box {

// Writes a nearly full warehouse to a temporary folder and times transfers to and from it, and its
// opening. The constructor first copies the test program's files to the real disk, then builds and
// encodes the warehouse, and opens the service last, since that needs the files in place. One
// place stays free: transfer() deposits into it and withdraws from it again in each iteration. The
// destructor deletes the folder with all that is in it.
struct FullWarehouse {
  FullWarehouse() : program(shelf()) {
    std::filesystem::create_directories(folder);
    for (const auto& [path, text] : program.disk.files) {
      (void)fs.createDirectory(path.substr(0, path.rfind('/')));
      (void)fs.write(path, text);
    }
    const Ref<Table> state = Store::empty();
    const Ref<Table> one = first("DOG", "REX", 4);
    auto moves = list();
    for (int i = 0; i < 4; ++i) moves->append(table({{"id", "MOVE_OF_USUAL_LENGTH"}, {"pp", 35}, {"maxPp", 35}, {"ppUps", 0}}));
    // A function and not a table, because statExp and stats each get a table of their own.
    auto stats = [] { return table({{"hp", 65535}, {"attack", 65535}, {"defense", 65535}, {"speed", 65535}, {"special", 65535}}); };
    one->set("moves", moves);
    one->set("statExp", stats());
    one->set("stats", stats());
    int id = 0;
    // The comparison in the inner limit is worth 1 in the last box and 0 in the others, so only
    // the last place of the last box stays empty.
    for (int box = 1; box <= Store::BOXES; ++box)
      for (int slot = 1; slot <= Store::SLOTS - (box == Store::BOXES); ++slot) {
        auto display = Program::catalog.describe("tobrin", one);
        // Reads id by reference, so it takes the value as raised just before the call. The deep
        // copies keep the records from sharing tables.
        auto made = [&](const Value& archives) {
          return table({{"id", id},
                        {"version", "tobrin"},
                        {"generation", 1},
                        {"slotId", "slot1"},
                        {"dez", deepCopy(one)},
                        {"display", deepCopy(display)},
                        {"archives", archives}});
        };
        ++id;
        // Odd ids get an empty value and even ones a list with one earlier record, which carries
        // the same id: 1 has none, 2 has one.
        state->get("boxes")[box]["mons"].table()->set(slot, made(id % 2 ? Value() : Value(list({made({})}))));
      }
    // One past the highest id given out, so that a new record cannot collide with these.
    state->set("nextId", id + 1);
    const std::string text = *SaveSerializer::encode(state);
    (void)fs.createDirectory("box");
    (void)fs.write(Store::PATH, text);
    size = text.size();
    opened = service.open().has_value();
  }
  ~FullWarehouse() { std::filesystem::remove_all(folder); }

  // The process id keeps two runs at once out of each other's folder. It must stay above fs, which
  // is built from it.
  const std::string folder = std::filesystem::temp_directory_path() / ("box-bench-" + std::to_string(getpid()));
  core::HostPaths paths;
  core::FolderFs fs{paths, folder};
  Program program;
  Transaction transfers{fs, program.services.clock, {.validateStore = [](const Ref<Table>& store) { return StoreCheck::state(store); }}};
  Service service{{fs, program.saves, Program::catalog, transfers, program.services.clock}};
  size_t size = 0;
  bool opened = false;
};

static void transfer(benchmark::State& state) {
  FullWarehouse full;
  if (!full.opened) return state.SkipWithError("it does not open");
  for (auto _ : state) {
    auto done = full.service.deposit(source(OLD), {{.box = 1, .index = 1}}, Store::BOXES);
    // Names the very place that the constructor left free, so it counts on the deposit landing
    // there. It is skipped after a failed deposit, whose error is then reported below.
    if (done) done = full.service.withdraw(source(OLD), {{Store::BOXES, Store::SLOTS}}, 1);
    if (!done) return state.SkipWithError(done.error().c_str());
  }
  state.counters["MB"] = double(full.size) / 1e6;
}
// Real time is measured because waiting for the disk uses no processor time.
BENCHMARK(transfer)->Name("box/there and back, two transfers")->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(5);

static void opening(benchmark::State& state) {
  FullWarehouse full;
  for (auto _ : state) benchmark::DoNotOptimize(full.service.open());
}
BENCHMARK(opening)->Name("box/opening")->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace box
