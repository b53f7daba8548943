// `Pattern`: a pattern that runs over a battler's picture until its routine ends, or another routine lays one over it.
#pragma once

#include "gen3/battle_anims/flow.hpp"

namespace gen3 {

class Pattern {
 public:
  Pattern(const TaskFlow& f, int position, const BattlerPresent::StatMask& mask) : who_(f.shown(position)), owner_(f.self()) {
    if (who_) {
      who_->statMask = mask;
      who_->statMask->owner = owner_;
    }
  }
  Pattern(const Pattern&) = delete;
  Pattern& operator=(const Pattern&) = delete;
  ~Pattern() { remove(); }
  BattlerPresent::StatMask* shown() {
    const bool mine =
        who_ && who_->statMask && who_->statMask->owner.index == owner_.index && who_->statMask->owner.generation == owner_.generation;
    return mine ? &*who_->statMask : nullptr;
  }
  void move(int x, int y) {
    if (auto* mask = shown()) {
      mask->x += x;
      mask->y += y;
    }
  }
  void mix(int level) {
    if (auto* mask = shown()) {
      mask->eva = level;
      mask->evb = 16 - level;
    }
  }
  void remove() {
    if (shown()) who_->statMask.reset();
  }

 private:
  BattlerPresent* who_;
  SlotRef owner_;
};

}  // namespace gen3
