// `ScriptRunner`: runs one script of a map at a time. A run is a flow of its own that waits at boxes, walks and battles; when
// a wait ends, the next row starts in the same step.
#pragma once

#include "gen1/scripts/actor.hpp"
#include "gen1/scripts/script.hpp"

namespace gen1 {

struct BattleState;
struct Game;
struct Overworld;

struct RunOptions {
  Ref<Actor> npc{};                // whom `face_player` turns
  std::function<void()> onDone{};  // once, at the end, however it came
  std::string checkpointOnDone{};  // stands for `onDone` in a checkpoint: "release_npc"
  std::string source{};            // the mod whose rows these are

  static RunOptions from(Game& game, const Value& record);  // under the same names, as mods write them
};

struct ScriptRunner : Object {
  RECORD(ScriptRunner)
  static const Operation OPERATIONS[2];
  explicit ScriptRunner(Overworld& overworld);
  ~ScriptRunner() override;

  void run(Script script, RunOptions options = {});     // at once; behind the running one, as `queueScript`, when there is one
  bool isRunning() const { return scene_ != nullptr; }  // no longer when `onDone` is called
  void update();                                        // one step of the clock, from the overworld whenever it is on top
  void hold(const Ref<Actor>& actor, std::string_view facing, int steps);  // nothing else turns it meanwhile

  // What is wrong with these rows; empty: they can run.
  static std::vector<std::string> validate(const Script& script);
  bool isCheckpointBattle(const BattleState& battle) const;
  // Takes up the run that waits for this battle, `origin` being the battle's own `checkpointOrigin`. `release` is called at
  // its end if it was to "release_npc". False: the rows cannot run here.
  bool resume(const Value& origin, const Ref<BattleState>& battle, std::function<void()> release = {});

 private:
  friend class Scene;
  void finished(Scene& scene);

  Overworld& overworld_;
  std::shared_ptr<Scene> scene_;
  struct Hold {  // somebody who keeps looking one way
    Ref<Actor> actor;
    std::string facing;
    int steps;
  };
  std::vector<Hold> holds_;
};

}  // namespace gen1
