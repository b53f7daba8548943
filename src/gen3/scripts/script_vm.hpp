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
  static constexpr int ROWS_A_STEP = 10000, BUSY_STEPS = 60, DEPTH = 20;  // limits that stop scripts which never end

  explicit ScriptVm(Space& space) : space_(space) {}

  void tick();
  bool isRunning() const { return ctx.status != ScriptContext::Status::Stopped; }
  const std::string& scriptKey() const { return scriptKey_; }  // of the run
  void halt(bool release);                                     // `release`: the player and all whom the script held are free again
  void forget();                                               // somebody else plays now
  bool runImmediately(std::string_view label);                 // beside whatever runs, to its end; false: there is no such script
  int runs() const { return runs_; }                           // how many runs have started; the number of a run identifies it later

  ScriptContext ctx;
  std::map<int, int> presetSpecial;  // special variables that the next start takes in

  // --- for the commands
  static void leave(ScriptContext& run) { run.status = ScriptContext::Status::Stopped; }  // after this row
  void go(ScriptContext& run, std::string_view key);                                      // a missing script ends the run
  void enter(ScriptContext& run, std::string_view key);                                   // and comes back
  void lock(bool on);                                                                     // the player and the one spoken to
  // The run's own text. `stays`: until somebody closes it; else it goes with whatever waits next.
  void say(const std::string& text, bool stays, bool question = false);
  bool read() const;  // to the last line; `question`: as soon as it stands there
  void closeText();
  void asks(bool on) { asks_ = on, answered_ = !on; }  // a choice of the run is open
  void darkens(int mode) { dark_ = mode; }

  // Who still walks where a script sent him. Tracks may outlive the run.
  std::shared_ptr<std::map<std::string, int>> tracks = std::make_shared<std::map<std::string, int>>();
  Value lastMoved;

 private:
  friend class Space;
  void begin(std::string key, const Value& localId, int dir);
  bool ask(std::function<bool()>& wait);
  void run(ScriptContext& run, bool immediate);
  void row(ScriptContext& run, bool immediate);
  void end();
  void finish(bool release);

  Space& space_;
  std::string scriptKey_;
  int runs_ = 0, busy_ = 0;
  int text_ = 0;  // number of the box's text; 0: none of ours
  bool textStays_ = false, question_ = false, asks_ = false, answered_ = false, sign_ = false;
  int dark_ = 0;  // the last fade of the run
};

}  // namespace gen3
