// `ScriptRunner`: runs one script of a map at a time. A run is a fiber that waits for boxes, walks and battles; when a wait ends, the next
// row starts in the same step.
#pragma once

#include "gen1/scripts/actor.hpp"
#include "gen1/scripts/script.hpp"

namespace gen1 {

struct BattleState;
struct Game;
struct Overworld;

struct RunOptions {
  Ref<Actor> npc{};                // the object that `face_player` turns
  std::function<void()> onDone{};  // called once, however the run ends
  std::string checkpointOnDone{};  // stands for `onDone` in a checkpoint: "release_npc"
  std::string source{};            // the mod whose rows these are; empty: the game itself

  static RunOptions from(Game& game, const Value& record);  // from a mod's table with the same names
};

struct ScriptRunner : Object {
  RECORD(ScriptRunner)
  static const Operation OPERATIONS[2];
  explicit ScriptRunner(Overworld& overworld);
  ~ScriptRunner() override;

  void run(Script script, RunOptions options = {});     // starts at once; behind a running script it waits, as with `queueScript`
  bool isRunning() const { return scene_ != nullptr; }  // false by the time `onDone` is called
  void update();                                        // one step of the clock, from the overworld whenever it is on top
  void hold(const Ref<Actor>& actor, std::string_view facing, int steps);  // keeps an actor facing one way; nothing else turns it meanwhile

  // The faults of these rows; empty: they can run.
  static std::vector<std::string> validate(const Script& script);
  bool isCheckpointBattle(const BattleState& battle) const;
  // Resumes the run that waits for this battle, `origin` being the battle's own `checkpointOrigin`. `release` is called at its end if it
  // was to "release_npc". False: the rows cannot run here.
  bool resume(const Value& origin, const Ref<BattleState>& battle, std::function<void()> release = {});

 private:
  friend class Scene;
  void finished(Scene& scene);

  Overworld& overworld_;
  std::shared_ptr<Scene> scene_;
  struct Hold {  // an actor that keeps facing one way
    Ref<Actor> actor;
    std::string facing;
    int steps;
  };
  std::vector<Hold> holds_;
};

}  // namespace gen1
