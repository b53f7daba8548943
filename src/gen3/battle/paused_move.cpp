/*
 * Passes control between a move's fiber and its caller: `ask` stores the request and pauses,
 * `answer` stores the chosen slot and resumes.
 */
#include "gen3/battle/paused_move.hpp"

#include <algorithm>

namespace gen3 {

int PausedMove::ask(ChoiceRequest request) {
  asked_ = std::move(request);
  Fiber::pause();
  asked_.reset();
  return answer_;
}

bool PausedMove::answer(int slot) {
  // Needs a pending request, since `asked_` is read without a test.
  const std::vector<int>& candidates = asked_->candidates;
  answer_ = std::ranges::find(candidates, slot) != candidates.end() ? slot : candidates.front();
  return run();
}

}  // namespace gen3
