// Script commands for jumps, memory, and tests of the save.
#include <cmath>

#include "gen2/creatures/happiness.hpp"
#include "gen2/scripts/script_run.hpp"
#include "gen2/session/clock.hpp"
#include "gen2/session/save.hpp"
#include "sound/sound.hpp"

namespace gen2 {
namespace {

// The VM keeps one number as its result. Anything but 0 counts as true, so 2 or -1 takes the jump
// of jump_if_true as well.
bool holds(const ScriptRun& s) { return s.vm.result != 0; }

// A zero is stored as an empty Value and not as a number, so a cell that add_mem counts from 1
// down to 0 ends up empty.
void setCell(ScriptRun& s, const Value& cell, double value) { s.vm.memory->set(cell, value == 0 ? Value() : Value(value)); }

// The arguments are the operator, a number and the label, with the result on the left side: at
// result 3, "<" with 5 jumps, because 3 < 5. An operator other than these four counts as not met,
// and the script goes on with the next command.
void jumpIf(ScriptRun& s, Args a) {
  const double result = s.vm.result, other = argument(a, 1).number();
  const std::string_view how = text(a);
  const bool met = how == "=="   ? result == other
                   : how == "!=" ? result != other
                   : how == "<"  ? result < other
                                 : how == ">" && result > other;
  if (met) s.jump(text(a, 2));
}

// Stores words under the key in the first argument, where later texts pick them up. The kind in
// the second argument decides how the third is read. An id without a name in its data table keeps
// its raw form, because that is the fallback of each lookup.
void buffer(ScriptRun& s, Args a) {
  const std::string_view kind = text(a, 1);
  const Value value = argument(a, 2);
  const Value data = s.game.data;
  std::string words = toText(value);
  if (kind == "species") words = data["kivvet"][value.text()]["name"].text(words);
  if (kind == "item") words = data["items"][value.text()]["name"].text(words);
  if (kind == "place") words = data["gen2Landmarks"]["landmarks"][value.text()]["name"].text(words);
  // Text here is the name of a memory cell, or "result" for the VM's result, and its current
  // number is copied now. A plain number needs nothing more, since toText has already turned it
  // into words above.
  if (kind == "number" && value.isText()) words = toText(Value(value == "result" ? s.vm.result : s.vm.memory->get(value).number()));
  s.vm.buffers->set(Value(toText(argument(a, 0))), words);
}

// With text first, the arguments are a map id and its scene. With a number first, that number is
// the scene of the map the player is on.
void scene(ScriptRun& s, Args a) {
  const bool named = argument(a, 0).isText();
  s.world.mapScenes->set(named ? text(a) : std::string_view(s.world.map->id), number(a, named ? 1 : 0));
}

// The R1_ prefix of the id picks the table of the badge. hasBadge applies the same test, so the
// two have to change together, or a badge would be stored in one table and looked for in the
// other.
void giveBadge(ScriptRun& s, Args a) {
  const std::string id(text(a));
  s.game.save->child("player").child(id.starts_with("R1_") ? "region1Badges" : "badges").set(std::string_view(id), true);
  // Armed before say, because it belongs to the box that opens next.
  s.nextBox.arm("Sfx_GetBadge");
  const std::string name(s.game.data->get("gen2Field")["badges"][id].text(id));
  s.say(s.game.strings("{PLAYER} received\nthe %s!", name));
}

// Reads with get, so a test leaves the save as it was, while giveBadge uses child to write into
// it.
bool hasBadge(const ScriptRun& s, std::string_view id) {
  const Value player = s.game.save->get("player");
  return Save::holdsBadge(player[id.starts_with("R1_") ? "region1Badges" : "badges"], id);
}

// Tests leave their outcome through answer, and the jump_if commands read it from the VM, so the
// jump has to come before another command answers. write_mem without a value stores the current
// result, add_mem without one adds 1, and random raises a bound below 1 to 1.
constexpr Command FLOW_COMMANDS[] = {
    {"jump", [](ScriptRun& s, Args a) { s.jump(text(a)); }},
    {"jump_if_true",
     [](ScriptRun& s, Args a) {
       if (holds(s)) s.jump(text(a));
     }},
    {"jump_if_false",
     [](ScriptRun& s, Args a) {
       if (!holds(s)) s.jump(text(a));
     }},
    {"jump_if", jumpIf},
    {"call", [](ScriptRun& s, Args a) { s.call(text(a)); }},
    {"return", [](ScriptRun& s, Args) { s.back(); }},
    {"std", [](ScriptRun& s, Args a) { s.call(s.game.data->get("gen2StdScripts")[text(a)].text()); }},
    {"wait", [](ScriptRun& s, Args a) { s.pause(number(a)); }},
    {"end", [](ScriptRun& s, Args) { s.end(); }},

    {"set_result", [](ScriptRun& s, Args a) { s.answer(argument(a, 0).number()); }},
    {"random", [](ScriptRun& s, Args a) { s.answer(double(s.game.random(std::max(1, number(a))))); }},
    {"read_mem", [](ScriptRun& s, Args a) { s.answer(s.vm.memory->get(argument(a, 0)).number()); }},
    {"write_mem", [](ScriptRun& s, Args a) { setCell(s, argument(a, 0), a.size() > 1 ? argument(a, 1).number() : s.vm.result); }},
    {"add_mem",
     [](ScriptRun& s, Args a) { setCell(s, argument(a, 0), s.vm.memory->get(argument(a, 0)).number() + argument(a, 1).number(1)); }},
    {"buffer", buffer},

    {"check_flag", [](ScriptRun& s, Args a) { s.answer(s.world.has(text(a))); }},
    {"set_flag", [](ScriptRun& s, Args a) { s.world.set(text(a)); }},
    {"clear_flag", [](ScriptRun& s, Args a) { s.world.set(text(a), false); }},
    {"check_engine_flag", [](ScriptRun& s, Args a) { s.answer(s.game.save->get("engineFlags")[number(a)].truthy()); }},
    {"set_engine_flag", [](ScriptRun& s, Args a) { s.game.save->child("engineFlags").set(number(a), true); }},
    {"clear_engine_flag", [](ScriptRun& s, Args a) { s.game.save->child("engineFlags").set(number(a), {}); }},
    {"check_daily", [](ScriptRun& s, Args a) { s.answer(s.game.save->get("daily")[text(a)].truthy()); }},
    {"set_daily", [](ScriptRun& s, Args a) { s.game.save->child("daily").set(text(a), true); }},
    {"give_badge", giveBadge},
    {"check_badge", [](ScriptRun& s, Args a) { s.answer(hasBadge(s, text(a))); }},
    {"set_scene", scene},
    {"read_scene", [](ScriptRun& s, Args) { s.answer(double(s.world.scene())); }},
    {"check_time",
     [](ScriptRun& s, Args a) {
       // A script may list several times of day. One match is enough, and an empty list answers
       // false.
       bool met = false;
       for (const Value& time : a) met |= time == Clock::daytime(s.game);
       s.answer(met);
     }},
    {"check_day", [](ScriptRun& s, Args a) { s.answer(Clock::now(s.game).day == number(a)); }},
};

}  // namespace

// The array has static storage, so the span stays valid for the whole run.
std::span<const Command> flowCommands() { return FLOW_COMMANDS; }

}  // namespace gen2
