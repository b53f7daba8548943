// Nothing is ever lost. Every write is stopped after each step on disk, and every call to the disk fails in turn.
#include "core/deferred_write.hpp"
#include "program.hpp"

namespace save {
namespace {

using Fault = tests::MemoryFs::Fault;

// Progress and text speed tell how far a game had come.
Ref<Table> gameAt(int stage) {
  return table(
      {{"version", "tobrin"}, {"stage", stage}, {"options", table({{"textSpeed", stage}})}, {"party", list({table({{"species", "A"}})})}});
}

// Saved at stage 1, then at stage 2, in the first of two slots.
tests::MemoryFs::Files playedDisk() {
  Program p;
  p.saves.saveOptions(*table({{"carts", table({{"moon", table()}})}}));
  p.saves.setActiveSlot(p.tobrin, "slot1");
  EXPECT_TRUE(p.saves.save(*gameAt(1)));
  EXPECT_TRUE(p.saves.writeSlot(p.tobrin, p.saves.createSlot(p.tobrin), *gameAt(9)));
  EXPECT_TRUE(p.saves.save(*gameAt(2)));
  return p.disk.files;
}

struct Write {
  const char* name;
  bool (*run)(Program&, int stage);  // true: it says that all is saved
  bool progress, options;            // what moves on to `stage`, both or none
};
const Write WRITES[] = {
    {"progress", [](Program& p, int stage) { return p.saves.save(*gameAt(stage)); }, true, true},
    {"options",
     [](Program& p, int stage) {
       return p.saves.saveOptions(*table({{"textSpeed", stage}})) != nullptr;
     },
     false, true},
    {"deferred options",
     [](Program& p, int stage) {
       core::DeferredWrite later(p.bench.clock);
       bool saved = false;
       later.schedule("options", [&] { saved = p.saves.saveLiveOptions(*gameAt(stage)); });
       later.flush("options");
       return saved;
     },
     false, true},
    {"slot", [](Program& p, int stage) { return p.saves.writeSlot(p.tobrin, "slot1", *gameAt(stage)).has_value(); }, true, false},
    {"new slot", [](Program& p, int) { return !p.saves.createSlot(p.tobrin).empty(); }, false, false},
    {"copy",
     [](Program& p, int) {
       auto copy = p.saves.duplicateSlot(p.tobrin, "slot1");
       auto file = copy ? p.disk.files.find("saves/tobrin/" + *copy + ".tdat") : p.disk.files.end();
       EXPECT_EQ(copy.has_value(), file != p.disk.files.end() && file->second.find("stage = 2,") != std::string::npos);
       return copy.has_value();
     },
     false, false},
    {"deleted slot", [](Program& p, int) { return p.saves.deleteSlot(p.tobrin, "slot2").has_value(); }, false, false},
};

// What the next start of the program finds. `newest`: nothing older may come back.
void expectStages(const tests::MemoryFs::Files& disk, const Write& write, int oldest, int newest, bool saved) {
  Program next(disk);
  auto loaded = next.saves.load();
  ASSERT_TRUE(loaded.record);
  EXPECT_GE(loaded.record->get("stage").whole(), write.progress && saved ? newest : oldest);
  EXPECT_LE(loaded.record->get("stage").whole(), write.progress ? newest : oldest);
  bool served = Program(disk).file("saves/tobrin/slot1.tdat").isTable();
  EXPECT_EQ(loaded.recovered.empty(), served) << loaded.recovered;

  auto options = next.saves.loadOptions();
  EXPECT_GE(options->get("textSpeed").whole(), write.options && !write.progress && saved ? newest : oldest);
  EXPECT_LE(options->get("textSpeed").whole(), write.options ? newest : oldest);
  EXPECT_TRUE(options->get("carts")["moon"].isTable());
  EXPECT_EQ(next.saves.activeSlot(next.tobrin), "slot1");
}

constexpr Fault FAULTS[] = {Fault::Gone, Fault::Refused, Fault::CutShort, Fault::SilentlyCut, Fault::SilentlyLost};

// From its call `at` on, `calls` times. A disk that is gone for good leaves a running game.
void breakDisk(Program& p, Fault fault, int at, int calls) {
  if (fault == Fault::Gone && calls > 1) p.saves.load();
  p.disk.fault = fault;
  p.disk.operations = 0;
  p.disk.failFrom = at;
  p.disk.failCount = calls;
}

class Quiet {  // thousands of log lines
 public:
  Quiet() { testing::internal::CaptureStdout(); }
  ~Quiet() {
    std::string lines = testing::internal::GetCapturedStdout();
    if (testing::Test::HasFailure()) std::fputs(lines.c_str(), stdout);
  }
};

}  // namespace

TEST(Durability, AProgramThatStopsAnywhereKeepsTheNewestState) {
  auto disk = playedDisk();
  for (const Write& write : WRITES) {
    Quiet quiet;
    Program p(disk);
    std::vector<tests::MemoryFs::Files> moments;
    p.disk.moments = &moments;
    EXPECT_TRUE(write.run(p, 3));
    EXPECT_GT(moments.size(), 4u);
    for (size_t i = 0; i < moments.size(); ++i) {
      SCOPED_TRACE(std::string(write.name) + ", stopped after step " + std::to_string(i + 1));
      expectStages(moments[i], write, 2, 3, i + 1 == moments.size());
    }
  }
}

TEST(Durability, AnyFailingCallIsSurvivedAndNeverCalledSaved) {
  auto disk = playedDisk();
  for (const Write& write : WRITES)
    for (Fault fault : FAULTS)
      for (int calls : {1, 1000000})  // a hiccup; a disk that is full, or gone, from then on
        for (int at = 1;; ++at) {
          SCOPED_TRACE(std::string(write.name) + ", fault " + std::to_string(int(fault)) + " at call " + std::to_string(at));
          Quiet quiet;
          Program p(disk);
          breakDisk(p, fault, at, calls);
          bool saved = write.run(p, 3);
          bool reached = p.disk.operations >= at;
          p.disk.failCount = 0;
          expectStages(p.disk.files, write, 2, 3, saved && std::string_view(write.name) != "new slot");
          EXPECT_TRUE(p.saves.save(*gameAt(4)));  // the same program, once the disk works again
          expectStages(p.disk.files, WRITES[0], 4, 4, true);
          if (!reached || HasFailure()) break;
        }
}

// Where one attempt failed, the newest state may lie in a single copy. The next attempt must not cost that one.
TEST(Durability, ASecondFailureFindsACopyToo) {
  auto disk = playedDisk();
  for (Fault fault : FAULTS)
    for (int first = 1, calls = 1; first <= calls; ++first)
      for (int second = 1, more = 1; second <= more; ++second) {
        SCOPED_TRACE("fault " + std::to_string(int(fault)) + " at calls " + std::to_string(first) + " and " + std::to_string(second));
        Quiet quiet;
        Program p(disk);
        breakDisk(p, fault, first, 1000000);
        int newest = p.saves.save(*gameAt(3)) ? 3 : 2;
        calls = p.disk.operations;
        breakDisk(p, fault, second, 1000000);
        if (p.saves.save(*gameAt(4))) newest = 4;
        more = p.disk.operations;
        p.disk.failCount = 0;
        expectStages(p.disk.files, WRITES[0], newest, 4, newest == 4);
        if (HasFailure()) return;
      }
}

// On a full disk a new game would become a save that cannot be read.
TEST(Durability, AFirstSaveThatFailsLeavesNoBrokenOne) {
  for (int at = 1, calls = 1; at <= calls; ++at) {
    SCOPED_TRACE("at call " + std::to_string(at));
    Quiet quiet;
    Program p;
    p.saves.setActiveSlot(p.tobrin, p.saves.createSlot(p.tobrin));
    breakDisk(p, Fault::CutShort, at, 1);
    p.saves.save(*gameAt(1));
    calls = p.disk.operations;
    for (const SlotListing& slot : Program(p.disk.files).saves.listSlots(p.tobrin))
      EXPECT_TRUE(slot.exists || p.saves.neverSaved(p.tobrin, slot.id)) << slot.id;
  }
}

// After a crash only one copy may be left that can be read, and mending the main file may have failed.
TEST(Durability, TheLastReadableCopyIsNeverWrittenOver) {
  auto disk = playedDisk();
  const std::string name = "saves/tobrin/slot1.tdat", second = disk[name], first = disk[name + ".bak"], broken = second.substr(0, 30);
  struct Case {
    std::string main, staged, backup;
    int newest;
  };
  for (const Case& c : {Case{broken, "", first, 1}, {broken, second, first, 2}, {"", second, broken, 2}, {broken, broken, second, 2}})
    for (Fault fault : FAULTS)
      for (int at = 1, calls = 1; at <= calls + 1; ++at) {
        SCOPED_TRACE("stage " + std::to_string(c.newest) + ", fault " + std::to_string(int(fault)) + " at call " + std::to_string(at));
        Quiet quiet;
        Program p(disk);
        for (const auto& [suffix, bytes] : {std::pair("", c.main), {".tmp", c.staged}, {".bak", c.backup}})
          if (bytes.empty())
            p.disk.files.erase(name + suffix);
          else
            p.disk.files[name + suffix] = bytes;
        p.saves.loadOptions();
        p.saves.activeSlot(p.tobrin);
        p.disk.fault = fault;
        p.disk.operations = 0;
        p.disk.failFrom = at;
        p.disk.failCount = 1000000;
        bool saved = p.saves.save(*gameAt(3));
        calls = p.disk.operations;
        auto loaded = Program(p.disk.files).saves.load();
        ASSERT_TRUE(loaded.record);
        EXPECT_GE(loaded.record->get("stage").whole(), saved ? 3 : c.newest);
        if (at <= calls) continue;
        p.disk.files[name] = broken;  // nothing failed: the backup holds the state before, should the new file go bad
        loaded = Program(p.disk.files).saves.load();
        ASSERT_TRUE(loaded.record);
        EXPECT_EQ(loaded.record->get("stage"), c.newest);
      }
}

TEST(Durability, AFlatSaveMovesWholeOrStays) {
  auto seed = [] {
    Program p;
    EXPECT_TRUE(p.saves.save(*gameAt(1)));
    EXPECT_TRUE(p.saves.save(*gameAt(2)));
    p.disk.files["save_trade.tdat"] = "return {}\n";
    EXPECT_TRUE(p.disk.files.count("save.tdat"));
    return p.disk.files;
  }();
  auto expectMoved = [](const tests::MemoryFs::Files& disk) {
    Program next(disk);
    auto loaded = next.saves.load();
    ASSERT_TRUE(loaded.record);
    EXPECT_EQ(loaded.record->get("stage"), 2);
    std::string file = next.saves.saveFilename("tobrin");
    EXPECT_TRUE(next.disk.files.count(file.substr(0, file.size() - 5) + "_trade.tdat"));
  };
  Quiet quiet;
  std::vector<tests::MemoryFs::Files> moments;
  Program whole(seed);
  whole.disk.moments = &moments;
  EXPECT_EQ(whole.saves.saveFilename("tobrin"), "saves/tobrin/slot1.tdat");
  EXPECT_FALSE(whole.disk.files.count("save.tdat") || whole.disk.files.count("save.tdat.bak") || whole.disk.files.count("save_trade.tdat"));
  for (const auto& moment : moments) expectMoved(moment);
  for (Fault fault : FAULTS)
    for (int at = 1; at < 80; ++at) {
      SCOPED_TRACE("fault " + std::to_string(int(fault)) + " at call " + std::to_string(at));
      Program p(seed);
      breakDisk(p, fault, at, fault == Fault::Gone || at % 2 ? 1 : 1000000);
      p.saves.saveFilename("tobrin");
      p.disk.failCount = 0;
      EXPECT_TRUE(p.saves.load().record);  // this program goes on with it
      expectMoved(p.disk.files);
    }
}

}  // namespace save
