/*
 * Checks the stage before the game starts, in which an update is fetched and saves are synced. A
 * plan exists only if one of them has work; each update then polls the checker first and the sync
 * after it, until an outcome appears. The doubles never move by themselves: a test sets their
 * state and then calls update to let the plan notice it.
 */
#include "shell/prelaunch.hpp"

#include <gtest/gtest.h>

#include "tests_support.hpp"

namespace shell {

using Outcome = Prelaunch::Outcome;

struct Checker : UpdateChecker {
  State now = State::Checking;
  double done = 0;
  int downloads = 0;
  void start() override {}
  State state() override { return now; }
  double progress() override { return done; }
  void download() override { ++downloads; }
};
struct Sync : SaveSync {
  bool isLinked = true, broken = false;
  Phase now = Phase::Working;
  bool linked() override { return isLinked; }
  void start() override {}
  // Throws on demand, to stand for a sync that breaks in the middle.
  void update(double) override {
    if (broken) throw std::runtime_error("no line");
  }
  Phase phase() override { return now; }
  std::string status() override { return now == Phase::Working ? "Sending 3 saves" : ""; }
};

struct PrelaunchTest : testing::Test {
  // Gives null when there is nothing to do. The plan works on the fixture's own doubles, so they
  // can be changed while it runs.
  std::unique_ptr<Prelaunch> plan(core::LaunchTasks tasks) {
    return Prelaunch::plan({.folder = folder, .checker = &checker, .sync = &sync, .restart = [this] { ++restarts; }}, tasks);
  }
  tests::MemoryFs folder;
  Checker checker;
  Sync sync;
  int restarts = 0;
};

TEST_F(PrelaunchTest, ComesOnlyWhenThereIsSomethingToDo) {
  EXPECT_TRUE(plan({}));  // syncing saves
  EXPECT_FALSE(plan({.sync = false}));
  sync.isLinked = false;
  EXPECT_FALSE(plan({.sync = true}));
  EXPECT_TRUE(plan({.update = true}));
  folder.files[Prelaunch::MARKER] = "1";  // the program has just restarted into the update
  // The marker holds back one check only: this call uses it up, and the next one plans the update
  // again.
  EXPECT_FALSE(plan({.update = true}));
  EXPECT_TRUE(plan({.update = true}));
}

TEST_F(PrelaunchTest, AnUpdateRestartsTheProgram) {
  auto run = plan({.update = true});
  EXPECT_EQ(run->status(), "Checking for updates...");
  checker.now = Checker::State::Available;
  run->update(1);
  run->update(1);
  // The download is requested on every update while the state is Available, so a checker must put
  // up with repeated calls.
  EXPECT_EQ(checker.downloads, 2);
  checker.now = Checker::State::Downloading;
  checker.done = 0.427;
  run->update(1);
  // The percentage is cut off, not rounded: 0.427 gives 42.
  EXPECT_EQ(run->status(), "Updating 42%");
  checker.now = Checker::State::Ready;
  // A finished update wins over the time limit, even after a step of 100 seconds.
  run->update(100);
  EXPECT_EQ(run->outcome(), Outcome::Restart);
  EXPECT_EQ(restarts, 1);
  EXPECT_TRUE(folder.files.contains(Prelaunch::MARKER));
}

TEST_F(PrelaunchTest, NothingHoldsTheGameUpForLong) {
  auto run = plan({.update = true});
  run->update(24.9);
  EXPECT_EQ(run->status(), "Checking for updates...");
  // Reaches the limit of 25 seconds for the check. The sync then gets 30 seconds of its own,
  // counted from zero.
  run->update(0.1);
  run->update(29.9);
  EXPECT_EQ(run->status(), "Sending 3 saves");
  EXPECT_FALSE(run->outcome());
  run->update(0.1);
  EXPECT_EQ(run->outcome(), Outcome::Boot);

  run = plan({});
  run->cancel();
  EXPECT_EQ(run->outcome(), Outcome::Boot);
  run = plan({});
  sync.broken = true;
  run->update(0);
  EXPECT_EQ(run->outcome(), Outcome::Boot);
  sync.broken = false;
  run = plan({});
  // A conflict needs a decision from the player, so it leads to the launcher and not into the
  // game.
  sync.now = Sync::Phase::Conflict;
  run->update(0);
  EXPECT_EQ(run->outcome(), Outcome::Launcher);
}

}  // namespace shell
