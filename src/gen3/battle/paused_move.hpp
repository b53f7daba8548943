// `PausedMove`: a move that can stop in the middle to ask for a choice, even within a move that it called. It goes on with the answer;
// destroying it abandons the move.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/fiber.hpp"
#include "gen3/battle/battler.hpp"

namespace gen3 {

struct MoveAnim;

struct ChoiceRequest {
  std::string_view kind;  // "baton_pass": which party member comes in
  Side side;
  int battler;                  // its position
  std::vector<int> candidates;  // party slots, one at least
};

class PausedMove {
 public:
  explicit PausedMove(std::function<void(PausedMove&)> body) : flow_([this, body = std::move(body)] { body(*this); }) {}

  std::shared_ptr<MoveAnim> anim;  // what is shown of it, before its questions and after

  bool run() { return !flow_.resume(); }                                        // to its end (true), or to a question
  const ChoiceRequest* request() const { return asked_ ? &*asked_ : nullptr; }  // null: it waits for no answer
  bool answer(int slot);           // goes on, as `run`; a slot that is no candidate counts as the first
  int ask(ChoiceRequest request);  // within the move

 private:
  std::optional<ChoiceRequest> asked_;
  int answer_ = 0;
  Fiber flow_;  // the last member: its stack may use the others until it is destroyed
};

}  // namespace gen3
