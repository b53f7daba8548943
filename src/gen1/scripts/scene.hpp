// `Scene`: a running script, as its commands and the game's own scenes use it. A call that takes time returns only when it is over.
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
  const Ref<Actor> npc;  // the object that was talked to; may be null

  void play(const Script& script);            // runs another script within this one
  void jump(const Value& target);             // within the rows that are running
  bool next(std::string_view command) const;  // whether that row comes next
  void end() { ended_ = true; }
  // Ends the scene and goes on with `last` while the runner is idle. `done` ends the talk.
  void endWith(std::function<void(Done done)> last) { last_ = std::move(last); }

  bool has(std::string_view flag) const { return game.save->get("flags")[flag].truthy(); }
  void set(std::string_view flag) { game.save->child("flags").set(flag, true); }

  // --- battles. `make` is called only if no checkpoint has brought the battle back already.
  using Outcome = std::string;  // "win" "lose" "run" "caught"; empty: it could not begin
  Outcome fight(FunctionRef<Ref<BattleState>()> make, bool demonstration = false);
  std::string endBattleText;  // for the next battle
  Outcome lastOutcome;

  bool result = false;  // of the last command that tests something

  bool isFromMod() const { return !options_.source.empty(); }
  void reportMissing(const std::string& what) const;  // reports that something is missing; the scene goes on

 private:
  friend struct ScriptRunner;
  struct Place {  // in the rows that are running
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
  int first_ = 1;                                  // the first row to run
  static constexpr int MOST_ROWS_AT_ONCE = 10000;  // rows without a wait between them
  int rowsAtOnce_ = 0;
  bool ended_ = false;
  std::function<void(Done)> last_;
  Ref<BattleState> battle_;  // the running battle, or the restored one that `fight` continues
  bool restored_ = false;
  Fiber fiber_;  // the last member, so destroyed first: its stack may still use all the others
};

}  // namespace gen1
