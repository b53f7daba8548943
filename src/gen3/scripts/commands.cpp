/*
 * Looks up script commands by name and reads the operands of their rows. A Command gets a Call,
 * whose readers turn a raw operand into a number, a flag, a text or an object. The comparing
 * commands leave 0, 1 or 2 in run.comparison, and the conditional jumps and calls read it there,
 * so the comparison has to run first. The groups of commands are gathered once into a sorted list.
 */
#include "gen3/scripts/commands.hpp"

#include "gen3/session/cells.hpp"

namespace gen3 {

// --- operands

static constexpr int VARS = 0x4000;

// An id below 0x4000 is a plain number and is dropped silently.
void Call::setVar(int id, int value) const {
  if (id >= VARS) game.flags.setVar(space.store(), id, value);
}

int Call::number(int operand, int otherwise) const {
  const int n = raw(operand).whole(otherwise);
  // 5 stays 5, while 0x4001 gives what that variable holds. So a plain number from 0x4000 to
  // 0xFFFF cannot be passed directly.
  return n >= VARS && n <= 0xFFFF ? var(n) : n;
}

int Call::flag(int operand) const {
  if (raw(operand).isText()) return int(game.constantSet().flag(word(operand)).value_or(0));
  const int n = raw(operand).whole();
  return n >= Flags::SPECIAL_VARS ? var(n) : n;
}

std::string Call::text(int operand) const {
  TextContext context{.stringVars = run.strings};
  if (game.session) {
    context.playerName = game.session->name;
    context.rivalName = game.session->rivalName;
  }
  return RomText::fill(space.text(word(operand)), context);
}

Value Call::object(int operand) const {
  const Value& id = raw(operand);
  // A missing operand and the variable of the one spoken to both mean the selected object; with
  // none selected, the variable is read like other numbers.
  if (id.isNone() || (id == Flags::VAR_LAST_TALKED && !run.selectedLocalId.isNone())) return run.selectedLocalId;
  return id.isNumber() ? Value(number(operand)) : id;
}

std::string_view Call::way(int operand) const { return raw(operand).isText() ? word(operand) : directionName(number(operand)); }

FieldPort& Call::field() const {
  // One shared object, so that commands need not ask whether a field is running.
  static FieldPort nowhere;
  return game.field ? *game.field : nowhere;
}

// --- the table

static const std::vector<Command>& all() {
  static const std::vector<Command> rows = [] {
    std::vector<Command> made;
    // part() runs twice, and begin and end belong together only if both spans view the same rows,
    // so a group must return a static table.
    for (auto part :
         {Commands::flow, Commands::talk, Commands::people, Commands::places, Commands::goods, Commands::battles, Commands::sounds})
      made.insert(made.end(), part().begin(), part().end());
    // find() searches by halves and relies on this order.
    std::sort(made.begin(), made.end(), [](const Command& a, const Command& b) { return a.name < b.name; });
    return made;
  }();
  return rows;
}

const Command* Commands::find(std::string_view name) {
  const auto at = std::lower_bound(all().begin(), all().end(), name, [](const Command& row, std::string_view n) { return row.name < n; });
  // lower_bound stops at the first name not less than the wanted one, which may be a different
  // one.
  return at != all().end() && at->name == name ? &*at : nullptr;
}

std::vector<std::string_view> Commands::names() {
  std::vector<std::string_view> names;
  for (const Command& row : all()) names.push_back(row.name);
  return names;
}

// --- jumps and conditions

static bool conditionHolds(const Call& c) {
  // Row: the condition; column: run.comparison. Condition 4 holds after equal or more, 5 after
  // less or more.
  static constexpr bool ANSWERS[][3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {1, 1, 0}, {0, 1, 1}, {1, 0, 1}};  // less, equal, more
  // A missing condition reads as -1 and does not hold.
  const int condition = c.raw(1).whole(-1);
  return condition >= 0 && condition < int(std::size(ANSWERS)) && ANSWERS[condition][c.run.comparison];
}

static std::string standardScript(const Call& c, int operand) {
  return std::string(c.space.ensureBundle().get("std")[c.raw(operand).whole(-1)].text());
}

static void compare(const Call& c, int a, int b) { c.run.comparison = a < b ? 0 : a == b ? 1 : 2; }

// The name of a flag that a mod defines; empty for the cartridge's flags.
static std::string_view modFlag(const Call& c) {
  const bool own = c.raw(1).isText() && !c.game.constantSet().flag(c.word(1));
  return own ? c.word(1) : std::string_view();
}

static void setFlag(const Call& c, bool on) {
  if (const std::string_view name = modFlag(c); !name.empty()) {
    // A cleared flag gets an empty value instead of a stored false.
    if (const Value flags = c.space.store()["flags"]; flags.isTable()) flags.table()->set(name, on ? Value(true) : Value());
    return;
  }
  const int flag = c.flag(1);
  if (flag <= 0) return;
  c.game.flags.setFlag(c.space.store(), flag, on);
  c.field().syncFlagVisibility(flag, on);
}

static void checkFlag(const Call& c) {
  const std::string_view name = modFlag(c);
  // A set flag compares as 1 with 1, equal; a clear one as 0 with 1, less. So condition 1 asks for
  // set and 0 for clear.
  compare(c, name.empty() ? c.game.flags.getFlag(c.space.store(), c.flag(1)) : c.space.store()["flags"][name].is(true), 1);
}

static void setTrainer(const Call& c, bool on) { c.game.flags.setFlag(c.space.store(), Flags::trainerFlagId(c.number(1)), on); }

static void returnFromScript(const Call& c) {
  // With no caller left to go back to, the script ends.
  if (c.run.stack.empty()) return ScriptVm::leave(c.run);
  c.run.pc = std::move(c.run.stack.back());
  c.run.stack.pop_back();
}

// The key of a script from a gift card, which `Field::savedScript` adds to the bundle.
static constexpr std::string_view SAVED_SCRIPT = "saved_script";

// Operand 0 is the name of the command, so arguments begin at 1. The variable commands read their
// first one with raw(), since number() would give the value of the variable instead of its id.
std::span<const Command> Commands::flow() {
  static constexpr Command ROWS[] = {
      {"nop", [](const Call&) {}},
      {"nop1", [](const Call&) {}},
      {"end", [](const Call& c) { ScriptVm::leave(c.run); }},
      {"return", returnFromScript},
      {"call", [](const Call& c) { c.vm.callScript(c.run, c.word(1)); }},
      {"call_if",
       [](const Call& c) {
         if (conditionHolds(c)) c.vm.callScript(c.run, c.word(2));
       }},
      {"goto", [](const Call& c) { c.vm.jumpTo(c.run, c.word(1)); }},
      {"goto_if",
       [](const Call& c) {
         if (conditionHolds(c)) c.vm.jumpTo(c.run, c.word(2));
       }},
      {"callstd", [](const Call& c) { c.vm.callScript(c.run, standardScript(c, 1)); }},
      {"callstd_if",
       [](const Call& c) {
         if (conditionHolds(c)) c.vm.callScript(c.run, standardScript(c, 2));
       }},
      {"gotostd", [](const Call& c) { c.vm.jumpTo(c.run, standardScript(c, 1)); }},
      {"gotostd_if",
       [](const Call& c) {
         if (conditionHolds(c)) c.vm.jumpTo(c.run, standardScript(c, 2));
       }},
      {"gotoram", [](const Call& c) { c.vm.jumpTo(c.run, SAVED_SCRIPT); }},
      {"returnram", returnFromScript},

      {"set_flag", [](const Call& c) { setFlag(c, true); }},
      {"clear_flag", [](const Call& c) { setFlag(c, false); }},
      {"check_flag", checkFlag},
      {"check_trainer", [](const Call& c) { compare(c, c.game.flags.isTrainerDefeated(c.space.store(), c.number(1)), 1); }},
      {"set_trainer", [](const Call& c) { setTrainer(c, true); }},
      {"clear_trainer", [](const Call& c) { setTrainer(c, false); }},

      {"set_var", [](const Call& c) { c.setVar(c.raw(1).whole(), c.number(2)); }},
      {"add_var", [](const Call& c) { c.setVar(c.raw(1).whole(), c.var(c.raw(1).whole()) + c.number(2)); }},
      {"sub_var", [](const Call& c) { c.setVar(c.raw(1).whole(), c.var(c.raw(1).whole()) - c.number(2)); }},
      {"copy_var", [](const Call& c) { c.setVar(c.raw(1).whole(), c.number(2)); }},
      {"compare", [](const Call& c) { compare(c, c.number(1), c.number(2)); }},
      {"random", [](const Call& c) { c.result(c.game.rng.Random() % std::max(1, c.number(1))); }},
  };
  return ROWS;
}

}  // namespace gen3
