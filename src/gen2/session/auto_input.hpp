// `AutoInput`: buttons that a script presses in the player's place, step by step.
#pragma once

#include <deque>

#include "core/input.hpp"

namespace gen2 {

class AutoInput {
 public:
  struct Hold {
    std::vector<std::string> buttons;  // none: all hands off
    int frames = 1;
  };
  void arm(std::vector<Hold> list);  // in place of what was left
  void disarm() { left_.clear(); }
  bool armed() const { return !left_.empty(); }
  // Once in a logic step, before the input's own: what the player holds does not count while the list lasts.
  void step(core::Input& input);

 private:
  std::deque<Hold> left_;
  std::vector<std::string> held_;
  bool playing_ = false;
};

}  // namespace gen2
