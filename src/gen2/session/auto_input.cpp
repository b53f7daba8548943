/*
 * Feeds a list of scripted holds into the input, one logic step at a time, and releases the last
 * buttons once when the list has run out.
 */
#include "gen2/session/auto_input.hpp"

namespace gen2 {

static constexpr std::string_view SCRIPT = "script";

void AutoInput::arm(std::vector<Hold> list) { left_.assign(std::make_move_iterator(list.begin()), std::make_move_iterator(list.end())); }

void AutoInput::step(core::Input& input) {
  if (left_.empty()) {
    if (std::exchange(playing_, false)) {
      for (const std::string& button : held_) input.sourceRelease(button, SCRIPT);
      held_.clear();
      input.reconcile();
    }
    return;
  }
  input.reset();
  playing_ = true;
  Hold& now = left_.front();
  held_ = now.buttons;
  for (const std::string& button : held_) input.sourcePress(button, SCRIPT);
  // The press comes before the count, so even a hold of 0 frames lasts one step.
  if (--now.frames <= 0) left_.pop_front();
}

}  // namespace gen2
