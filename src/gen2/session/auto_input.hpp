// `AutoInput`: buttons that a script presses for the player, step by step.
#pragma once

#include <deque>

#include "core/input.hpp"

namespace gen2 {

class AutoInput {
 public:
  struct Hold {
    std::vector<std::string> buttons;  // empty: no button is held
    int frames = 1;
  };
  void arm(std::vector<Hold> list);  // replaces what is left of the last list
  void disarm() { left_.clear(); }
  bool armed() const { return !left_.empty(); }
  // Once in a logic step, before the input's own: while the list lasts, what the player holds is ignored.
  void step(core::Input& input);

 private:
  std::deque<Hold> left_;
  std::vector<std::string> held_;
  bool playing_ = false;
};

}  // namespace gen2
