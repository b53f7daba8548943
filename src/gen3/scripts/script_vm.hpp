// `ScriptVm`: runs the rows of the cartridge's scripts, one after the other, until one waits. A run is a place in the rows and a stack of
// places to return to: what waits costs one call a step.
#pragma once

#include <functional>

#include "gen3/session/game.hpp"

namespace gen3 {

class Space;

struct ScriptContext {
  struct Place {
    std::string key;
    int index = 1;
  };
  enum class Status { Stopped, Running, Waiting };

  Place pc;
  Status status = Status::Stopped;
  std::vector<Place> stack;
  int comparison = 1;  // 0 less, 1 equal, 2 more
  Ref<Table> specialVars;
  std::array<std::string, 3> strings;
  Value selectedLocalId;
  std::function<bool()> stateWait, nativePoll;  // asked every step until they answer true
  bool fieldControlsLocked = false;
  int walkAwayFromSignInhibitTimer = 0;
  bool msgBoxIsCancelable = false, canWalkAway = false;
};

class ScriptVm {
 public:
  explicit ScriptVm(Space& space) : space_(space) {}

  void tick();
  bool isRunning() const { return ctx.status != ScriptContext::Status::Stopped; }
  const std::string& scriptKey() const { return scriptKey_; }  // of the run
  void halt(bool release);
  bool runImmediately(std::string_view label);  // beside whatever runs, to its end; false: there is no such script
  int runs() const { return runs_; }            // how many have started: whoever remembers the number knows his own

  ScriptContext ctx;
  std::map<int, int> presetSpecial;  // special variables that the next start takes in

 private:
  friend class Space;
  [[maybe_unused]] Space& space_;
  std::string scriptKey_;
  int runs_ = 0;
};

}  // namespace gen3
