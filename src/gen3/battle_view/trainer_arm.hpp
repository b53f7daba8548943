// `TrainerArm`: how a trainer throws: which of the pictures is shown in each frame, and how far it leans.
#pragma once

#include "gen3/battle_view/anim_records.hpp"

namespace gen3 {

class TrainerArm {
 public:
  void step(BattleStage::Trainer& trainer, bool leans = true) {
    struct Pose {
      int from, picture, x;
    };
    static constexpr Pose POSES[] = {{1, 1, 0}, {LETS_GO, 2, 0}, {25, 3, 16}, {33, 4, 16}, {RESTS, 0, 0}};
    ++frame_;
    for (const Pose& pose : POSES) {
      if (pose.from != frame_) continue;
      trainer.frame = pose.picture;
      if (leans) trainer.ox = float(pose.x);
    }
  }
  bool hasThrown() const { return frame_ >= LETS_GO; }
  bool rests() const { return frame_ >= RESTS; }

 private:
  static constexpr int LETS_GO = 17, RESTS = 58;
  int frame_ = 0;
};

}  // namespace gen3
