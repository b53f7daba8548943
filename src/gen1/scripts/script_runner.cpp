/*
 * Keeps at most one scene running and decides what follows it. `run` starts a scene or queues the
 * script, `update` steps it, and the scene calls `finished` when its fiber ends, which frees the
 * runner before anything else is started. `resume` rebuilds a run from the origin stored with a
 * battle, after `validate` has found no fault in its rows.
 */
#include "gen1/scripts/script_runner.hpp"

#include "base/logger.hpp"
#include "gen1/battle/battle_state.hpp"
#include "gen1/scripts/commands.hpp"

namespace gen1 {

FIELDS(ScriptRunner)

const Operation ScriptRunner::OPERATIONS[] = {{"isRunning", [](Args a) { return Results(self<ScriptRunner>(a).isRunning()); }},
                                              {"run", [](Args a) {
                                                 auto& runner = self<ScriptRunner>(a);
                                                 // Anything but a table of rows is ignored.
                                                 if (Table* rows = argument(a, 1).table())
                                                   runner.run(Script(rows), RunOptions::from(runner.overworld_.game, argument(a, 2)));
                                                 return Results();
                                               }}};

RunOptions RunOptions::from(Game& game, const Value& record) {
  RunOptions made{.npc = record["npc"].as<Actor>(),
                  .checkpointOnDone = std::string(record["checkpointOnDone"].text()),
                  .source = std::string(record["source"].text())};
  if (Value done = record["onDone"]; done.isFunction()) made.onDone = [&game, done] { game.runtime.run(done, {}); };
  return made;
}

ScriptRunner::ScriptRunner(Overworld& overworld) : overworld_(overworld) {}
ScriptRunner::~ScriptRunner() = default;

void ScriptRunner::run(Script script, RunOptions options) {
  if (scene_) {
    Logger::warn("a script waits for the one that runs");
    return overworld_.queueScript(std::move(script), std::move(options));
  }
  // The local reference matters: a script without a wait ends within `start`, and `finished` then
  // empties `scene_`.
  auto scene = scene_ = std::make_shared<Scene>(*this, std::move(script), std::move(options));
  scene->start();
}

void ScriptRunner::finished(Scene& scene) {
  // Emptied first, so that `onDone` can run another script at once instead of queueing it. `over`
  // keeps the scene alive until this function returns.
  auto over = std::exchange(scene_, nullptr);
  auto done = std::exchange(scene.options_.onDone, nullptr);
  // `last_` takes over the duty to call `onDone`. It gets an empty function if there is none, so
  // it can call it without a check.
  if (scene.last_)
    std::exchange(scene.last_, nullptr)(done ? std::move(done) : [] {});
  else if (done)
    done();
}

void ScriptRunner::update() {
  // Turns the actor before counting, so a hold of 1 still works for one update.
  std::erase_if(holds_, [](Hold& hold) {
    hold.actor->facing = hold.facing;
    return --hold.steps <= 0;
  });
  // The copy keeps the scene alive if this step ends it.
  if (auto scene = scene_) scene->step();
}

void ScriptRunner::hold(const Ref<Actor>& actor, std::string_view facing, int steps) {
  // A new hold replaces the actor's old one; with 0 steps it only lets go.
  std::erase_if(holds_, [&](const Hold& hold) { return hold.actor == actor; });
  if (steps > 0) holds_.push_back({actor, std::string(facing), steps});
}

// --- checkpoints

std::vector<std::string> ScriptRunner::validate(const Script& script) {
  std::vector<std::string> problems;
  // "end" is a target without a label row.
  std::vector<Value> labels{"end"};
  for (int row = 1; row <= script.length(); ++row)
    if (script.command(row) == "label") labels.push_back(script.place(row));
  for (int row = 1; row <= script.length(); ++row) {
    std::string_view name = script.command(row);
    if (!findCommand(name)) problems.push_back("row " + std::to_string(row) + ": no command '" + std::string(name) + "'");
    // Rows that are no jumps get a number, which passes the test below. Row numbers are not
    // checked, as `Scene::jump` copes with those out of range.
    Value target = name.starts_with("jump") ? script.place(row) : Value(1);
    if (!target.isNumber() && std::find(labels.begin(), labels.end(), target) == labels.end())
      problems.push_back("row " + std::to_string(row) + ": no label '" + toText(target) + "'");
  }
  return problems;
}

bool ScriptRunner::isCheckpointBattle(const BattleState& battle) const { return scene_ && scene_->battle_.get() == &battle; }

bool ScriptRunner::resume(const Value& origin, const Ref<BattleState>& battle, std::function<void()> release) {
  Script script(Ref<Table>(origin["script"].table()));
  int row = origin["pc"].whole();
  // All checks come before any change, so a false answer leaves the runner as it was.
  if (scene_ || !origin["script"].isTable() || row < 1 || row > script.length() || !validate(script).empty()) return false;
  RunOptions options{.checkpointOnDone = std::string(origin["checkpointOnDone"].text())};
  // A checkpoint knows the actor only by its text id. If nobody here has it, the script runs
  // without one.
  for (const Ref<Actor>& npc : overworld_.npcs)
    if (npc->def && origin["npcId"].isText() && npc->def->get("text") == origin["npcId"]) options.npc = npc;
  if (options.checkpointOnDone == "release_npc") options.onDone = std::move(release);
  auto scene = scene_ = std::make_shared<Scene>(*this, std::move(script), std::move(options));
  // These must be set before `start`, which plays at once: the battle's row comes first, and its
  // `fight` waits for the given battle instead of making one.
  scene->first_ = row;
  scene->battle_ = battle;
  scene->restored_ = true;
  scene->start();
  return true;
}

}  // namespace gen1
