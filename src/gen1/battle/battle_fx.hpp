// `BattleFx`: move animations, shakes, blinks and everything else that takes time while it shows. It runs without graphics
// too: what cannot be seen lasts as long.
#pragma once

#include "gen1/battle/rows.hpp"

namespace gen1 {

struct BattleState;

class BattleFx {
 public:
  explicit BattleFx(BattleState& battle) : battle_(battle) {}

  bool startAnimation(const AnimationRow& row);  // false: there is none; the row's sound stands alone
  bool stepAnimation();                          // one frame; true once it is done and its sounds have ended
  void applyHit(const HitEffect& hit);           // sound, shake or blink; the queue waits for their length
  void reset();                                  // of the pictures, before the next animation

 private:
  BattleState& battle_;
};

}  // namespace gen1
