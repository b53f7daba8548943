// `Commands`: what the rows of a script can do, by name. A row is {name, operands…}; operands that are missing read as 0, as nobody, or as
// an empty text.
#pragma once

#include "gen3/scripts/space.hpp"
#include "gen3/session/field_port.hpp"

namespace gen3 {

// A row on its turn.
struct Call {
  ScriptVm& vm;
  Space& space;
  Game& game;
  ScriptContext& run;
  Ref<Table> row;  // waits may keep the whole call

  const Value& raw(int operand) const { return row->get(operand + 1); }
  int number(int operand, int otherwise = 0) const;  // of a variable, where one is named
  int flag(int operand) const;                       // the one whose number a special variable holds, too
  std::string_view word(int operand) const { return raw(operand).text(); }
  std::string text(int operand) const;      // with its slots filled
  Value object(int operand) const;          // somebody's local id
  std::string_view way(int operand) const;  // "down" …, also by number
  bool off(int operand) const { return raw(operand).is(false) || raw(operand) == "off"; }

  int var(int id) const { return game.flags.getVar(space.store(), id); }
  void setVar(int id, int value) const;  // nothing for what is no variable
  void result(int value) const { setVar(Flags::VAR_RESULT, value); }
  FieldPort& field() const;  // one on which nothing happens, where there is none
  void wait(std::function<bool()> until) const { run.nativePoll = std::move(until); }
};

struct Command {
  std::string_view name;
  void (*run)(const Call& call);
  bool waits = false;  // passed over where nobody can wait
};

struct Commands {
  static const Command* find(std::string_view name);  // null: no such command
  static std::span<const Command> flow(), talk(), people(), places(), goods(), battles(), sounds();
  static std::vector<std::string_view> names();
};

}  // namespace gen3
