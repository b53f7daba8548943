// `FixtureAnimations`: animations of certain things on the map: a computer that lights up, the escalator, the healing machine, the arrow at
// an exit.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "gen3/session/cells.hpp"

namespace gen3 {

class Field;
struct EffectStage;

class FixtureAnimations {
 public:
  using Done = std::function<void()>;
  explicit FixtureAnimations(Field& field) : field_(field) {}

  void updatePc();         // called early in a step
  void updateEscalator();  // called late in a step; the escalator
  bool escalatorActive() const { return escalator_.has_value(); }
  void stopEscalator() { escalator_.reset(); }

  bool startHealing();  // → it has started
  void stepHealing();
  void waitHealing(Done done);  // `done` is called at once if the machine does not run
  bool healing() const { return healing_.has_value(); }
  void drawHealing(float camX, float camY);  // in coordinates of the handheld's screen, where the avatar stands at 112, 72

  void stepWarpArrow() { ++arrowClock_; }
  void drawWarpArrow(EffectStage& stage, float camX, float camY) const;
  void drawEscalator(EffectStage& stage, float camX, float camY) const;

 private:
  struct Computer {
    Cell cell;
    int steps = 0;
  };
  struct Escalator {
    Cell cell;
    bool up;
    int steps = 0;
  };
  struct Healing {
    int balls = 0, steps = 0;
    bool sounds = false;  // all balls are placed; they shine until the fanfare is over
    std::vector<Done> waiting = {};
  };
  void show(const Computer& computer, bool on);
  void finishHealing();

  Field& field_;
  std::optional<Computer> computer_;
  std::optional<Escalator> escalator_;
  std::optional<Healing> healing_;
  int arrowClock_ = 0, runs_ = 0;
};

}  // namespace gen3
