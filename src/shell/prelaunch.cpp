/*
 * Runs the short stage between a direct start and the game. plan() decides whether there is work
 * and returns null otherwise; after that, update() is called every frame until outcome_ is set. An
 * update check comes first and hands over to the save sync when it ends or runs out of time, and
 * the sync ends in an outcome. The updater and the sync are called through guard, so that one of
 * them failing leads on to the game and not to a crash.
 */
#include "shell/prelaunch.hpp"

#include <cmath>

#include "base/guard.hpp"
#include "host/graphics.hpp"

namespace shell {

std::unique_ptr<Prelaunch> Prelaunch::plan(Links links, const core::LaunchTasks& tasks) {
  // The marker counts for one start only: it is removed as soon as it is seen, so the start after
  // that checks for updates again.
  bool resumed = links.folder.getInfo(MARKER).has_value();
  if (resumed) links.folder.remove(MARKER);
  bool updates = tasks.update && !resumed && links.checker;
  // linked() may throw, and then counts as not linked.
  bool syncs = tasks.sync != false && links.sync && guard([&] { return links.sync->linked(); }).value_or(false);
  if (!updates && !syncs) return nullptr;
  return std::unique_ptr<Prelaunch>(new Prelaunch(std::move(links), updates, syncs));
}

Prelaunch::Prelaunch(Links links, bool updates, bool syncs) : links_(std::move(links)), syncs_(syncs) {
  if (updates) {
    status_ = "Checking for updates...";
    (void)guard([&] { links_.checker->start(); });
  } else {
    startSync();
  }
}

void Prelaunch::startSync() {
  // With no sync to do, the stage is over and the game boots.
  if (!syncs_) return cancel();
  syncing_ = true;
  // The sync gets its full 30 seconds, however long the update check took.
  elapsed_ = 0;
  status_ = "Syncing saves...";
  (void)guard([&] { links_.sync->start(); });
}

void Prelaunch::update(double dt) {
  // The outcome is final. After a restart was asked for or the player skipped, nothing more may
  // run here.
  if (outcome_) return;
  elapsed_ += dt;
  if (syncing_)
    syncStage(dt);
  else
    updateStage();
}

void Prelaunch::updateStage() {
  using State = UpdateChecker::State;
  UpdateChecker& checker = *links_.checker;
  // A checker that throws counts as one that found no update.
  switch (guard([&] { return checker.state(); }).value_or(State::Ended)) {
    case State::Checking:
      break;
    case State::Available:
      status_ = "Downloading update...";
      (void)guard([&] { checker.download(); });
      break;
    case State::Downloading: {
      double progress = guard([&] { return checker.progress(); }).value_or(0);
      // Rounds down, so 0.379 shows 37% and 100% appears only when the download is complete.
      status_ = "Updating " + std::to_string(int(std::floor(progress * 100))) + "%";
      break;
    }
    // The marker is written before restart() is called, since plan() looks for it at the next
    // start.
    case State::Ready:  // the restarted program must not check for updates again
      (void)links_.folder.write(MARKER, "1");
      status_ = "Restarting...";
      outcome_ = Outcome::Restart;
      links_.restart();
      return;
    case State::Ended:
      return startSync();
  }
  // Check and download share these 25 seconds, because elapsed_ is not reset between them.
  if (elapsed_ >= UPDATE_BUDGET) startSync();
}

void Prelaunch::syncStage(double dt) {
  using Phase = SaveSync::Phase;
  SaveSync& sync = *links_.sync;
  // If any of these calls throws, phase holds no value and the branch below boots the game. An
  // empty status keeps the previous text on the screen.
  auto phase = guard([&] {
    sync.update(dt);
    if (std::string status = sync.status(); !status.empty()) status_ = status;
    return sync.phase();
  });
  if (phase && *phase == Phase::Conflict)
    outcome_ = Outcome::Launcher;  // the player resolves the conflict there
  else if (!phase || *phase != Phase::Working || elapsed_ >= SYNC_BUDGET)
    cancel();
}

void Prelaunch::draw(host::Graphics& graphics, float width, float height) const {
  float middle = std::floor(height / 2);
  graphics.clear({0, 0, 0, 1});
  graphics.setColor({1, 1, 1, 1});
  graphics.printf(status_, 0, middle - 12, width, host::Align::Center);
  graphics.setColor({1, 1, 1, 0.55f});
  graphics.printf("Press any button to skip", 0, middle + 8, width, host::Align::Center);
  // Leaves the colour at opaque white, not at the fainter one of the hint.
  graphics.setColor({1, 1, 1, 1});
}

}  // namespace shell
