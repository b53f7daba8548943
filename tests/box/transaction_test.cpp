// Transfers are stopped after each step on disk, each disk operation fails in turn, and other programs write in between: the creature must
// never be lost.
#include "box/transaction.hpp"

#include <gtest/gtest.h>

#include <filesystem>
#include <thread>

#include "base/save_serializer.hpp"
#include "host/folder_lock.hpp"
#include "program.hpp"
#include "save/save_meta.hpp"
#include "save/staged_file.hpp"

namespace box {
namespace {

using Fault = tests::MemoryFs::Fault;
const std::string SAVE = "saves/tobrin/slot1.tdat", STORE_FILE = Transaction::STORE;

// A save with its creature, and the mark of the last transfer in `meta`.
std::string fileOf(const std::string& who, const char* transfer, int played = 0) {
  // An empty who means that the creature is not in this file. A played of 1 shows later that a
  // game has saved since.
  return text(table({{"who", who}, {"played", played}, {"meta", table({{save::TRANSFER, transfer}})}}));
}

// Stands for a program after a restart: it knows nothing but the files it is given. The
// transaction holds on to disk and clock, so these must be declared before it.
struct RunningProgram {
  explicit RunningProgram(Disk files) { disk.files = std::move(files); }
  tests::MemoryFs disk;
  host::ScriptedClock clock;
  Transaction transfers{disk, clock, {}};
};

// Both files before and after one transfer. Each side holds the creature in exactly one of them,
// and the backups start out equal to their files.
struct Trip {
  const char* name;
  std::string store, save, storeAfter, saveAfter;
  std::vector<JournalJob> jobs() const { return {{STORE_FILE, store, storeAfter}, {SAVE, save, saveAfter}}; }
  Disk disk() const { return {{STORE_FILE, store}, {STORE_FILE + ".bak", store}, {SAVE, save}, {SAVE + ".bak", save}}; }
};
const Trip TRIPS[] = {{"deposit", fileOf("", "1"), fileOf("ANA", "1"), fileOf("ANA", "2"), fileOf("", "2")},
                      {"withdraw", fileOf("ANA", "1"), fileOf("", "1"), fileOf("", "2"), fileOf("ANA", "2")}};

std::string loaded(tests::MemoryFs& disk) { return save::StagedFile(disk, SAVE).read().text; }  // the text that a game would load

// Counts the files that contain ANA, taking the save as a game would load it. 0 means lost, 1 is
// right and 2 means doubled.
int copiesOnDisk(tests::MemoryFs& disk) {  // of the transferred creature
  int found = 0;
  for (const std::string& file : {disk.files[STORE_FILE], loaded(disk)}) found += file.find("ANA") != std::string::npos;
  return found;
}

// Programs that write to the save without knowing about the journal.
struct Stranger {
  const char* name;
  void (*act)(tests::MemoryFs& disk, const Trip& trip);
  // A game that writes its old text back can bring a second copy with it. That is accepted here; a
  // loss is not.
  int most;  // allowed copies of the creature afterwards
};
// Writes the given text as a game would, marked as played, so the test can see whether that
// progress survives the recovery.
void playOn(tests::MemoryFs& disk, const std::string& from) {
  auto record = SaveSerializer::decode(from);
  (*record)->set("played", 1);
  ASSERT_TRUE(save::StagedFile(disk, SAVE).write(text(*record)));
}
// The disk is full while the game saves, so the new text is only in the staged copy.
void playOnAndBeCut(tests::MemoryFs& disk, const std::string& from) {
  // First a complete save, then its text is moved to the staged copy and the file itself cut to 20
  // bytes.
  playOn(disk, from);
  disk.files[SAVE + ".tmp"] = disk.files[SAVE];
  disk.files[SAVE].resize(20);
}
// The entry for nobody must stay first, because the test recognizes it by its address.
const Stranger STRANGERS[] = {
    {"nobody", [](tests::MemoryFs&, const Trip&) {}, 1},
    {"a game that ran all the while", [](tests::MemoryFs& disk, const Trip& trip) { playOn(disk, trip.save); }, 2},
    {"an older version, from what lies there", [](tests::MemoryFs& disk, const Trip&) { playOn(disk, loaded(disk)); }, 2},
    {"the former, cut off while it saved", [](tests::MemoryFs& disk, const Trip& trip) { playOnAndBeCut(disk, trip.save); }, 2},
    {"the latter, cut off while it saved", [](tests::MemoryFs& disk, const Trip&) { playOnAndBeCut(disk, loaded(disk)); }, 2},
    {"the store is gone",
     [](tests::MemoryFs& disk, const Trip&) {
       // Only while the journal can be read, since it holds the text from which the store can be
       // restored.
       if (SaveSerializer::decode(disk.files[Transaction::PATH])) disk.remove(STORE_FILE);
     },
     1},
    {"a power cut",
     [](tests::MemoryFs& disk, const Trip& trip) {
       // Hits only files that the transfer has already changed: 20 good bytes remain, followed by
       // zeros. A file with its old text was not being written and stays whole.
       for (const auto& [file, before] : {std::pair(STORE_FILE, trip.store), {SAVE, trip.save}})
         if (std::string& now = disk.files[file]; now != before) now = now.substr(0, 20) + std::string(40, '\0');
     },
     1}};

}  // namespace

TEST(Transaction, WhereverItStopsTheCreatureIsThere) {
  for (const Trip& trip : TRIPS) {
    // Begins with the untouched disk; the memory disk then adds its state after each step of the
    // commit.
    std::vector<Disk> moments{trip.disk()};
    RunningProgram p(trip.disk());
    p.disk.moments = &moments;
    ASSERT_TRUE(p.transfers.commit(trip.jobs()));
    // When all is done the journal is gone, each .bak equals its new file, and the .box-bak keeps
    // the save from before the transfer.
    EXPECT_EQ(p.disk.files, (Disk{{STORE_FILE, trip.storeAfter},
                                  {STORE_FILE + ".bak", trip.storeAfter},
                                  {SAVE, trip.saveAfter},
                                  {SAVE + ".bak", trip.saveAfter},
                                  {SAVE + ".box-bak", trip.save}}));
    for (size_t i = 0; i < moments.size(); ++i)
      for (const Stranger& stranger : STRANGERS) {
        SCOPED_TRACE(std::string(trip.name) + ", stopped after step " + std::to_string(i) + ", then " + stranger.name);
        // Without a journal there is nothing to recover, so the other strangers are skipped. This
        // includes the first moment, when the transfer has not begun.
        if (!moments[i].contains(Transaction::PATH) && &stranger != STRANGERS) continue;  // the transfer is finished
        RunningProgram next(moments[i]);
        stranger.act(next.disk, trip);
        // Must be read before the recovery, which may write the save. Progress may neither vanish
        // nor appear through it.
        const bool played = loaded(next.disk).find("played = 1") != std::string::npos;
        ASSERT_TRUE(next.transfers.recover());
        EXPECT_FALSE(next.disk.files.contains(Transaction::PATH));
        EXPECT_GE(copiesOnDisk(next.disk), 1);
        EXPECT_LE(copiesOnDisk(next.disk), stranger.most);
        EXPECT_EQ(loaded(next.disk).find("played = 1") != std::string::npos, played);
        // Recovering twice must be the same as once, because a program may be stopped again right
        // after the first time.
        const Disk settled = next.disk.files;
        ASSERT_TRUE(next.transfers.recover());
        EXPECT_EQ(next.disk.files, settled);
      }
  }
}

TEST(Transaction, AnyFailingCallIsSurvivedAndNeverCalledDone) {
  // Tries each fault at the first call, the second and so on, once as a single failure and once as
  // one that lasts to the end of the commit.
  for (const Trip& trip : TRIPS)
    for (Fault fault : {Fault::Gone, Fault::Refused, Fault::CutShort, Fault::SilentlyCut, Fault::SilentlyLost})
      for (int calls : {1, 1000000})
        for (int at = 1;; ++at) {
          SCOPED_TRACE(std::string(trip.name) + ", fault " + std::to_string(int(fault)) + " at call " + std::to_string(at) + " × " +
                       std::to_string(calls));
          RunningProgram p(trip.disk());
          p.disk.fault = fault;
          p.disk.failFrom = at;
          p.disk.failCount = calls;
          const bool done = p.transfers.commit(trip.jobs()).has_value();
          // Taken before the recovery, whose own calls would be counted too. If the commit ended
          // before call number at, each of its calls has had its turn and the loop can stop.
          const bool reached = p.disk.operations >= at;
          // The disk works again from here on, as after a restart.
          p.disk.failCount = 0;
          ASSERT_TRUE(p.transfers.recover());
          EXPECT_EQ(copiesOnDisk(p.disk), 1);
          // A commit that reports success must have written the new save. After a reported failure
          // either outcome is allowed, as long as there is one copy.
          EXPECT_TRUE(!done || p.disk.files[SAVE] == trip.saveAfter);
          if (!reached || HasFailure()) break;
        }
}

TEST(Transaction, WaitsForAnotherWindow) {
  // Uses a real folder, as the lock is tied to one. mkdtemp writes the final name over the six X,
  // so the string must not be const.
  std::string folder = (std::filesystem::temp_directory_path() / "tarnwick-windows-XXXXXX").string();
  ASSERT_TRUE(mkdtemp(folder.data()));
  core::HostPaths paths;
  core::FolderFs disk(paths, folder);
  host::ScriptedClock clock;
  Transaction transfers(disk, clock, {});
  auto other = std::make_unique<host::FolderLock>(folder);
  ASSERT_TRUE(*other);
  // The lock is held already and this attempt does not wait, so it must fail.
  EXPECT_FALSE(host::FolderLock(folder, 0));
  std::thread moving([&] {
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    // Written before the lock is released. If the commit returns and this file is there, it has
    // waited for the other window.
    EXPECT_TRUE(disk.write("done", "by the other"));
    other = nullptr;
  });
  EXPECT_TRUE(transfers.commit({{STORE_FILE, {}, text(table())}}));
  EXPECT_TRUE(disk.read("done"));
  // The thread uses local variables by reference, so it must end before they do and before the
  // folder is removed.
  moving.join();
  std::filesystem::remove_all(folder);
}

TEST(Transaction, RefusesWhatNoJournalMaySay) {
  RunningProgram p(Disk{{SAVE, fileOf("ANA", "1")}});
  const std::string good = text(table());
  // The empty text says that the store must not exist yet, which is true for this disk.
  const JournalJob store{STORE_FILE, {}, good}, save{SAVE, fileOf("ANA", "1"), good};
  struct Case {
    std::vector<JournalJob> jobs;
    const char* refusal;
  };
  // A journal has one or two jobs, one of them for the store, with no target twice. Other targets
  // must be proper save paths, and the new text must decode.
  const Case cases[] = {{{}, "Invalid Box transfer journal."},
                        {{store, save, {"saves/semmet/slot1.tdat", {}, good}}, "Invalid Box transfer journal."},
                        {{save}, "The transfer does not include Box storage."},
                        {{store, save}, ""},
                        {{store, store}, "Invalid Box transfer target."},
                        {{store, {"saves/tobrin/../slot1.tdat", {}, good}}, "Invalid Box transfer target."},
                        {{store, {"saves/cart_.x/slot1.tdat", {}, good}}, "Invalid Box transfer target."},
                        {{store, {"options.tdat", {}, good}}, "Invalid Box transfer target."},
                        {{store, {SAVE, {}, "no data"}}, "Invalid transfer save data."}};
  for (const Case& c : cases) {
    const Disk before = p.disk.files;
    // Each case runs on its own copy of the disk, so the accepted transfer in the middle does not
    // affect the ones after it.
    const auto done = RunningProgram(before).transfers.commit(c.jobs);
    EXPECT_EQ(done ? "" : done.error(), c.refusal);
  }
  // The journal expects another text than the one on disk. The refusal comes before anything is
  // written: the save is still the only file, without even a journal.
  auto late = p.transfers.commit({store, {SAVE, good, good}});
  EXPECT_EQ(late.error(), "That save changed. Reload before transferring.");
  EXPECT_EQ(p.disk.files.size(), 1u);
}

}  // namespace box
