// `ScriptVm`: executes the cartridge's scripts row by row until one waits. A run consists of the current row and a stack of return
// addresses, so a waiting script costs only one function call per step.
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
  std::function<bool()> stateWait, nativePoll;  // called every step until they return true; the script waits for both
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
  const std::string& scriptKey() const { return scriptKey_; }  // the script that was started
  void halt(bool release);                                     // `release`: also unlocks the player and unfreezes people
  void forget();                                               // drops what belongs to the previous session
  bool runImmediately(std::string_view label);                 // within this step, even while another script waits; false: no such script
  int runs() const { return runs_; }                           // how many runs have started; the number of a run identifies it later

  ScriptContext ctx;
  std::map<int, int> presetSpecial;  // special variables that the next script starts with

  // --- for the commands
  static void leave(ScriptContext& run) { run.status = ScriptContext::Status::Stopped; }  // ends the run after this row
  void jumpTo(ScriptContext& run, std::string_view key);                                  // jump; a missing script ends the run
  void callScript(ScriptContext& run, std::string_view key);                              // call: returns at the script's end
  void lock(bool on);                                                                     // locks or unlocks the field
  // Shows a text of this run. `stays`: until `closeText`; otherwise it closes at the next wait after it was read.
  void say(const std::string& text, bool stays, bool question = false);
  bool read() const;  // the text was read to its end; for a question: it is fully shown
  void closeText();
  // The script has an open question.
  void setQuestionOpen(bool on) {
    questionOpen_ = on;
    answered_ = !on;
  }
  void noteFade(int mode) { lastFade_ = mode; }

  // People who are still carrying out movements of a script; these may outlast the script.
  std::shared_ptr<std::map<std::string, int>> tracks = std::make_shared<std::map<std::string, int>>();
  Value lastMoved;

 private:
  friend class Space;
  void begin(std::string key, const Value& localId, int dir);
  bool pollWait(std::function<bool()>& wait);
  void run(ScriptContext& run, bool immediate);
  void row(ScriptContext& run, bool immediate);
  void end();
  void finish(bool release);

  Space& space_;
  std::string scriptKey_;
  int runs_ = 0, busy_ = 0;
  int text_ = 0;  // the message box's number of this run's text; 0: none
  bool textStays_ = false, question_ = false, questionOpen_ = false, answered_ = false, sign_ = false;
  int lastFade_ = 0;  // mode of the run's last fade
};

}  // namespace gen3
