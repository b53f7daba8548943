// `StepEvents`: what counts steps: repels, friendship, poison, eggs, the safari.
#pragma once

#include "gen3/session/player_state.hpp"

namespace gen3 {

class Field;

class StepEvents {
 public:
  explicit StepEvents(Field& field) : field_(field) {}

  void update();  // once a step of the clock
  bool step();    // the avatar has walked a cell; true: something took over
  void flush();   // what waits happens now
  bool isBusy() const { return false; }
  bool poisonEffectActive() const { return false; }
  std::optional<int> bgMosaic() const { return {}; }

 private:
  [[maybe_unused]] Field& field_;
};

}  // namespace gen3
