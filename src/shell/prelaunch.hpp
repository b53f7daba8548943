// `Prelaunch`: the short screen before a game that was started directly. It installs an available update and syncs saves; any key or
// failure continues to the game.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "core/launch_options.hpp"
#include "core/persistence_fs.hpp"

namespace host {
class Graphics;
}

namespace shell {

// The updater and the save sync, as this screen uses them.
struct UpdateChecker {
  enum class State { Checking, Available, Downloading, Ready, Ended };  // `Ended`: no update, or it failed
  virtual ~UpdateChecker() = default;
  virtual void start() = 0;
  virtual State state() = 0;
  virtual double progress() = 0;  // of a download, 0…1
  virtual void download() = 0;
};
struct SaveSync {
  enum class Phase { Working, Idle, Error, Conflict };
  virtual ~SaveSync() = default;
  virtual bool linked() = 0;  // switched on and configured
  virtual void start() = 0;
  virtual void update(double dt) = 0;
  virtual Phase phase() = 0;
  virtual std::string status() = 0;
};

class Prelaunch {
 public:
  static constexpr double UPDATE_BUDGET = 25, SYNC_BUDGET = 30;  // seconds
  static constexpr const char* MARKER = "launch_update.txt";     // exists after a restart into an update

  enum class Outcome { Boot, Launcher, Restart };
  struct Links {
    core::PersistenceFs& folder;
    UpdateChecker* checker = nullptr;  // null: this package cannot update itself
    SaveSync* sync = nullptr;
    std::function<void()> restart;
  };

  // Null: there is nothing to do.
  static std::unique_ptr<Prelaunch> plan(Links links, const core::LaunchTasks& tasks);

  void update(double dt);
  void cancel() {
    if (!outcome_) outcome_ = Outcome::Boot;
  }
  void draw(host::Graphics& graphics, float width, float height) const;
  std::optional<Outcome> outcome() const { return outcome_; }
  const std::string& status() const { return status_; }

 private:
  Prelaunch(Links links, bool updates, bool syncs);
  void updateStage();
  void startSync();
  void syncStage(double dt);

  Links links_;
  bool syncing_ = false, syncs_;
  double elapsed_ = 0;
  std::string status_;
  std::optional<Outcome> outcome_;
};

}  // namespace shell
