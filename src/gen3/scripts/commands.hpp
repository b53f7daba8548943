// `Commands`: the commands of scripts, by name. A row of a script is {name, operands…}; a missing operand reads as 0, no object or an empty
// text.
#pragma once

#include "gen3/scripts/space.hpp"
#include "gen3/session/field_port.hpp"

namespace gen3 {

// The row that is being executed, with access to its operands.
struct Call {
  ScriptVm& vm;
  Space& space;
  Game& game;
  ScriptContext& run;
  Ref<Table> row;  // counted, since waits may keep a copy of the call

  const Value& raw(int operand) const { return row->get(operand + 1); }
  int number(int operand, int otherwise = 0) const;  // of the variable, if the operand is a variable's number
  int flag(int operand) const;                       // a flag by name or number, or the number in a special variable
  std::string_view word(int operand) const { return raw(operand).text(); }
  std::string text(int operand) const;      // with its placeholders filled in
  Value object(int operand) const;          // the local id of an object; missing: the one spoken to
  std::string_view way(int operand) const;  // "down" …, also by number
  bool isOff(int operand) const { return raw(operand).is(false) || raw(operand) == "off"; }

  int var(int id) const { return game.flags.getVar(space.store(), id); }
  void setVar(int id, int value) const;  // ignores numbers that are no variables
  void result(int value) const { setVar(Flags::VAR_RESULT, value); }
  FieldPort& field() const;  // without a running field one that does nothing
  void wait(std::function<bool()> until) const { run.nativePoll = std::move(until); }
};

struct Command {
  std::string_view name;
  void (*run)(const Call& call);
  bool waits = false;  // skipped in scripts that run within one step
};

struct Commands {
  static const Command* find(std::string_view name);  // null: no such command
  static std::span<const Command> flow(), talk(), people(), places(), goods(), battles(), sounds();
  static std::vector<std::string_view> names();
};

}  // namespace gen3
