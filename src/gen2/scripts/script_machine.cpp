/*
 * Plays map scripts, which are tables of rows in the dataset, each run on a fiber of its own so
 * that a command can wait in the middle of a row while the game goes on. The machine holds one
 * current run: `start` creates it and plays it to its first wait, `step` drives it on and drops it
 * once it is over. A run keeps a stack of places, each a script key and the next row, and hands
 * the operands of a row to the command of that name. Result, buffers and memory belong to the
 * machine, so they outlast the run that wrote them.
 */
#include "gen2/scripts/script_machine.hpp"

#include <algorithm>

#include "base/format.hpp"
#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen2/scripts/script_run.hpp"
#include "render/standing_menu.hpp"

namespace gen2 {

constexpr Operation ScriptMachine::OPERATIONS[2] = {
    {"start", [](Args a) { return Results(self<ScriptMachine>(a).start(argument(a, 1).text())); }},
    {"isRunning", [](Args a) { return Results(self<ScriptMachine>(a).running()); }},
};
FIELDS(ScriptMachine, curPhoneCaller, result, buffers, memory)

ScriptMachine::ScriptMachine(World& owner) : world(owner), buffers(table()), memory(table()) {}
ScriptMachine::~ScriptMachine() = default;

bool ScriptMachine::running() const { return run_ && !run_->over(); }

bool ScriptMachine::start(std::string_view key, const Ref<Actor>& npc) {
  if (running() || !world.game.data->get("gen2Scripts")[key].isTable()) return false;
  // The local pointer keeps the run alive if one of its own commands calls `stop` and so clears
  // `run_`. The script may be over on return; the answer is true all the same.
  auto run = run_ = std::make_shared<ScriptRun>(*this, key, npc);
  run->runUntilWait();
  return true;
}

void ScriptMachine::runAtOnce(std::string_view key) {
  if (!world.game.data->get("gen2Scripts")[key].isTable()) return Logger::warn("there is no script '%s'", key);
  // This run is not put into `run_`, so it can play beside the current one, but `step` never
  // drives it: whatever comes after its first wait is lost.
  auto run = std::make_shared<ScriptRun>(*this, key, nullptr);
  run->runUntilWait();
  if (!run->over()) Logger::warn("script %s waits, but runs while a map is entered: it ends there", key);
}

void ScriptMachine::step() {
  if (auto run = run_; run && !run->over()) run->step();
  // Reads `run_` again, as the step may have cleared it.
  if (run_ && run_->over()) run_ = nullptr;
}

void ScriptMachine::stop() { run_ = nullptr; }

// Leaves out cells that are 0, since an absent cell counts as 0: {a: 0, b: 3} is kept as {b: 3}.
Ref<Table> ScriptMachine::serializeMem() const {
  auto kept = table();
  for (const auto& [cell, value] : *memory)
    if (value != 0) kept->set(cell, value);
  return kept;
}

void ScriptMachine::restoreMem(const Value& mem) {
  // A new table is filled, so later writes of scripts do not reach the record passed in. A value
  // that is no table leaves the memory empty.
  memory = table();
  if (const Table* cells = mem.table())
    for (const auto& [cell, value] : *cells) memory->set(cell, value);
}

// --- a run

ScriptRun::ScriptRun(ScriptMachine& machine, std::string_view key, const Ref<Actor>& who)
    : Conversation(machine.world.game),
      vm(machine),
      world(machine.world),
      game(machine.world.game),
      npc(who),
      places_{{std::string(key)}},
      fiber_([this] { run(); }) {}

void ScriptRun::runUntilWait() { resume(); }

void ScriptRun::resume() {
  // Keeps the run alive until the fiber hands back control, even if a command drops the last other
  // owner.
  auto alive = shared_from_this();
  rowsAtOnce_ = 0;
  if (!fiber_.resume()) over_ = true;
}

std::string ScriptRun::line(std::string_view text) const {
  Value found = game.data->get("gen2Text")[text];
  return std::string(found.text(text));
}

void ScriptRun::reportProblem(std::string_view what) const {
  const std::string key = places_.empty() ? "?" : places_.back().key;
  // `run` has already moved on to the next row, so the one being played is one less: during the
  // first row, `row` is 2 and 1 is reported.
  const std::string text = *format("script %s, row %d: %s", key, places_.empty() ? 0 : places_.back().row - 1, what);
  if (game.data->get("gen2Scripts")[key] == game.ownScripts[key])
    Logger::warn("%s", text);
  else
    game.runtime.reportError("base", text);
}

void ScriptRun::jump(std::string_view key) {
  if (!game.data->get("gen2Scripts")[key].isTable()) {
    reportProblem("there is no script '" + std::string(key) + "'");
    return end();
  }
  // Replaces only the top place, so a jump does not deepen the stack, and `back` still returns to
  // the caller. An unknown key has ended the whole run before, callers included.
  places_.back() = {std::string(key)};
}

void ScriptRun::call(std::string_view key) {
  if (places_.size() >= 32) {
    reportProblem("calls too deep");
    return end();
  }
  // The pushed copy is overwritten by `jump`; until then it lets an error name the calling row.
  // The caller's place already points behind the call: called from row 4, `back` goes on with row
  // 5.
  places_.push_back(places_.back());
  jump(key);
}

void ScriptRun::back() {
  if (!places_.empty()) places_.pop_back();
}

void ScriptRun::run() {
  auto played = guard([&] {
    while (!places_.empty()) {
      // `resume` sets the counter to 0, so this counts rows since the last wait and stops a script
      // that jumps in a circle.
      if (++rowsAtOnce_ > MOST_ROWS_AT_ONCE) {
        reportProblem("it never waits for anything");
        break;
      }
      Place& place = places_.back();
      // The row number goes up before the row is played, because a command may change `places_`
      // and leave `place` dangling. A missing row ends the whole run, even in a called script;
      // only `back` returns to the caller.
      const Value row = game.data->get("gen2Scripts")[place.key][place.row++];
      if (!row.isTable()) break;  // behind the last row
      play(row);
    }
  });
  // An error in a command ends the script but not the cleaning up, which has a guard of its own so
  // that a failure there stays inside the fiber.
  if (!played) reportProblem(played.error());
  (void)guard([&] { cleanUp(); });
}

static const Command* commandOf(std::string_view name) {
  for (std::span<const Command> list : {flowCommands(), goodsCommands(), stageCommands()})
    for (const Command& command : list)
      if (command.name == name) return &command;
  return nullptr;
}

void ScriptRun::play(const Value& row) {
  const Command* command = commandOf(row[1].text());
  // An unknown command answers false and the script goes on with its next row, so a following test
  // sees 0 and not an older result.
  if (!command) {
    reportProblem("unknown command '" + toText(row[1]) + "'");
    return answer(false);
  }
  std::array<Value, 10> operands;
  size_t count = 0;
  // The name is element 1, so operands start at element 2: a row of length 3 gives two. Those
  // beyond the tenth are dropped.
  for (; count < operands.size() && count + 1 < row.table()->length(); ++count) operands[count] = row[int(count) + 2];
  command->run(*this, Args(operands.data(), count));
}

// Removes what a script has left behind: a dark screen, boxes, people who still follow.
void ScriptRun::cleanUp() {
  closeOpenBoxes();
  if (world.map && world.faded()) await([&](Done done) { world.fade(false, false, std::move(done)); });
  vm.curPhoneCaller.clear();
}

Ref<Actor> ScriptRun::actor(const Value& name) const { return name.isText() ? world.npcByName(name.text()) : npc; }

// Returns the first value of the callback but not which one fired; where that matters, `dialogue`
// is used directly, as in `chooseMember`.
Value ScriptRun::screen(std::string_view id, const Ref<Table>& options, std::initializer_list<std::string_view> callbacks) {
  Value result;
  dialogue([&](Dialogue& talk) {
    auto answer = talk.open(id, options, callbacks);
    if (!answer.event.empty()) talk.close();
    result = answer.first;
  });
  return result;
}

int ScriptRun::choose(const std::vector<std::string>& rows) { return rows.empty() ? 0 : render::StandingMenu(*this, rows, {}).ask(); }

// The dialogue uses variables of the command, so a script that is stopped ends it, too.
void ScriptRun::dialogue(std::function<void(Dialogue&)> body) {
  // If the run is destroyed while it waits, this destructor removes the dialogue, whose body
  // refers to variables on the fiber's stack.
  struct Talk {
    Game& game;
    std::weak_ptr<render::Conversation> made;
    ~Talk() {
      if (auto left = made.lock()) std::erase(game.dialogues, left);
    }
  } talk{game, {}};
  await([&](const Done& done) {
    Dialogue::start(game, [&talk, body = std::move(body), done](Dialogue& dialogue) {
      talk.made = dialogue.weak_from_this();
      body(dialogue);
      // Must come before `done`, which may let the run leave this function and so end the life of
      // `talk`.
      talk.made.reset();
      done();
    });
  });
}

}  // namespace gen2
