// `Scene`: a script while it runs, as its commands and our own scenes use it. Whatever takes time waits inside the call and
// returns when it is over.
#pragma once

#include "base/fiber.hpp"
#include "gen1/scripts/overworld.hpp"
#include "render/conversation.hpp"

namespace gen1 {

class Scene : public render::Conversation {
 public:
  Scene(ScriptRunner& runner, Script script, RunOptions options);
  void start() { resume(); }

  Overworld& ow;
  Game& game;
  const Ref<Actor> npc;  // who was talked to; may be missing

  void play(const Script& script);            // in the midst of this one
  void jump(const Value& target);             // of the rows that play
  bool next(std::string_view command) const;  // whether that row comes next
  void end() { ended_ = true; }
  // The scene ends here, and this goes on without it: the runner is idle by then. `done` ends the talk.
  void leaveWith(std::function<void(Done done)> last) { last_ = std::move(last); }

  bool has(std::string_view flag) const { return game.save->get("flags")[flag].truthy(); }
  void set(std::string_view flag) { game.save->child("flags").set(flag, true); }

  // --- battles. Made only when the run does not go on from a checkpoint that has it already.
  using Outcome = std::string;  // "win" "lose" "run" "caught"; empty: it could not begin
  Outcome fight(FunctionRef<Ref<BattleState>()> make, bool demonstration = false);
  std::string endBattleText;  // of the next one
  Outcome lastOutcome;

  bool result = false;  // of the last row that tests something

  bool ofMod() const { return !options_.source.empty(); }
  void complain(const std::string& what) const;  // something is missing; the scene goes on

 private:
  friend struct ScriptRunner;
  struct Place {  // in the rows that play
    const Script* script = nullptr;
    int row = 1, next = 1;
  };

  void resume() override;
  std::string line(std::string_view text) const override;
  void run();
  void playRow(Place& place);
  Value checkpointOrigin(const BattleState& battle) const;

  ScriptRunner& runner_;
  const Script script_;
  RunOptions options_;
  Place* place_ = nullptr;
  int first_ = 1;                                  // row
  static constexpr int MOST_ROWS_AT_ONCE = 10000;  // without waiting for anything
  int rowsAtOnce_ = 0;
  bool ended_ = false;
  std::function<void(Done)> last_;
  Ref<BattleState> battle_;  // that runs, or waits to go on
  bool restored_ = false;
  Fiber fiber_;  // the last member: what stands on it may use all others until it has gone
};

}  // namespace gen1
