/*
 * Loading turns a table of named scripts into vectors of ops whose jumps and lists are plain
 * indices, and a run walks these ops for one move slot. An op may first ask a question about the
 * battle; its answer is then stored in `result` or decides whether to jump. Other ops change the
 * slot's score, call another script, or set bits in `action` that end the run. A name that is not
 * found is noted in `faults`, and loading goes on.
 */
#include "gen3/battle/ai_script.hpp"

namespace gen3 {

// Scripts also ask for the topmost of 32 bits.
static int operandOf(const Value& value, int otherwise) {
  // A number above INT_MAX keeps its 32 bits and becomes negative: 2147483648 turns into
  // −2147483648.
  const double number = value.number();
  return number > INT_MAX && number <= UINT32_MAX ? int(uint32_t(number)) : value.whole(otherwise);
}

AiPack::AiPack(const Value& file) : AiPack() {
  std::map<std::string_view, int> names, lists;
  const Table* scripts = file["scripts"].table();
  if (!scripts) {
    faults.emplace_back("no scripts");
    return;
  }
  // All scripts get their numbers before any row is read, so that a row can jump to a script
  // further on. The loop below must add to `scripts_` in this same order.
  for (const auto& [name, ops] : *scripts) names.emplace(name.text(), int(names.size()));
  if (const Table* data = file["data"].table())
    for (const auto& [name, numbers] : *data) {
      lists.emplace(name.text(), int(lists_.size()));
      auto& list = lists_.emplace_back();
      if (const Table* all = numbers.table())
        for (const auto& [n, number] : *all) list.push_back(number.whole());
    }

  const auto find = [this](const auto& known, const Value& name, std::string_view where) {
    const auto found = known.find(name.text());
    if (found != known.end()) return found->second;
    faults.push_back(std::string(where) + " looks for " + std::string(name.text("a name")));
    return -1;
  };
  for (const auto& [name, ops] : *scripts) {
    auto& script = scripts_.emplace_back();
    // The empty script stays in place, otherwise the numbers of all later ones would shift.
    if (!ops.isTable()) continue;
    for (const auto& [n, row] : *ops.table()) {
      const auto command = std::ranges::find(aiCommands(), row["op"].text(), &AiCommand::name);
      if (command == aiCommands().end()) {
        faults.push_back(std::string(name.text()) + ": nobody knows " + std::string(row["op"].text("a row")));
        continue;
      }
      AiOp op{.command = &*command, .value = command->otherwise, .stat = row["stat"].whole()};
      op.battler = row["battler"] == "AI_USER" ? 1 : row["battler"].whole();
      if (!command->operand.empty()) op.value = operandOf(row[command->operand], command->otherwise);
      // This relies on the order of `Does`: whatever stands from `IfLess` on needs a target.
      if (command->does >= AiCommand::IfLess || command->does == AiCommand::Goto || command->does == AiCommand::Call)
        op.target = find(names, row["target"], name.text());
      if (row.table()->has("list")) op.list = find(lists, row["list"], name.text());
      script.push_back(op);
    }
  }
  // The file counts from 1, so bit 0 is entry 1.
  for (int bit = 0; bit < BITS; ++bit)
    if (const Value name = file["table"][bit + 1]; name.isText()) flagScripts_[size_t(bit)] = find(names, name, "the list of habits");
}

// The end mark is tested before the number: in 5, 9, −1, 7 with the end −1, 9 is found, but
// neither 7 nor −1.
bool AiPack::lists(int list, int number, int end) const {
  if (list < 0) return false;
  for (int listed : lists_[size_t(list)]) {
    if (listed == end) return false;
    if (listed == number) return true;
  }
  return false;
}

void AiRun::run(int script) {
  int& score = scores[size_t(slot - 1)];
  move = user.move(slot);
  if (!move || (user.pp() && user.pp()->get(slot).whole(1) <= 0)) {
    score = 0;
    return;
  }
  std::vector<std::pair<int, size_t>> callers;
  size_t at = 0;
  // The limit stops scripts that jump in circles. Running past the last op ends the whole run,
  // even inside a call, because only `End` returns to a caller.
  for (int steps = 0; steps < LIMIT && script >= 0 && at < pack.script(script).size(); ++steps)
    if (!step(pack.script(script)[at], callers, script, at)) return;
}

// False: the script has ended.
bool AiRun::step(const AiOp& op, std::vector<std::pair<int, size_t>>& callers, int& script, size_t& at) {
  const AiCommand& command = *op.command;
  const auto go = [&] {
    script = op.target;
    at = 0;
    return true;
  };
  const std::optional<int> seen = command.ask ? command.ask(*this, op) : std::nullopt;
  // Moved on before the switch, so that `Call` saves the op after itself; a jump then sets it to
  // 0.
  ++at;
  switch (command.does) {
    case AiCommand::Nothing:
      return true;
    case AiCommand::Score: {
      int& score = scores[size_t(slot - 1)];
      // The operand is clamped first, so the sum cannot overflow: 100 + 50 gives 127, and 3 − 5
      // gives 0.
      score = std::clamp(score + std::clamp(op.value, -MAX_SCORE, MAX_SCORE), MIN_SCORE, MAX_SCORE);
      return true;
    }
    case AiCommand::Call:
      callers.emplace_back(script, at);
      return go();
    case AiCommand::Goto:
      return go();
    case AiCommand::End:
      if (callers.empty()) return false;
      std::tie(script, at) = callers.back();
      callers.pop_back();
      return true;
    case AiCommand::Flee:
      action |= FLEE | DONE | NO_MORE;
      return false;
    case AiCommand::Watch:
      action |= WATCH | DONE | NO_MORE;
      return false;
    case AiCommand::Remember:
      result = seen.value_or(0);
      return true;
    case AiCommand::IfLess:
      // Without an answer no condition jumps, not even `IfOther` or `IfNot`.
      return seen && *seen < op.value ? go() : true;
    case AiCommand::IfMore:
      return seen && *seen > op.value ? go() : true;
    case AiCommand::IfEqual:
      return seen && *seen == op.value ? go() : true;
    case AiCommand::IfOther:
      return seen && *seen != op.value ? go() : true;
    case AiCommand::If:
      return seen && *seen ? go() : true;
    case AiCommand::IfNot:
      return seen && !*seen ? go() : true;
  }
  return false;
}

}  // namespace gen3
