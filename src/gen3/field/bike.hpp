// `Bike`: the two bicycles of the `dunmere` family and the timed run on the cycling road. The other family's bicycle is a faster walk.
#pragma once

#include "core/input.hpp"
#include "gen3/field/behaviors.hpp"
#include "gen3/session/player_state.hpp"

namespace gen3 {

class Field;
struct Gen3Session;

class Bike {
 public:
  enum Speed { STANDING, NORMAL, FAST, FASTER, FASTEST };

  explicit Bike(Field& field) : field_(field) {}

  bool has() const;  // the edition has these two
  void clearState();
  void updateCounterSpeed(int counter);
  Speed playerSpeed() const;
  void historyUpdate(const core::Input* input);  // every step of the clock while the trick bicycle is ridden
  void update(const core::Input* input);         // at rest
  void stop();
  bool getOnOff(std::string_view kind);  // "mach" "acro" → mounted
  bool bikingDisallowedByPlayer() const;
  bool notUsingAcroOnBumpySlope() const;
  bool onRail() const;

  void beginCyclingRoadChallenge();
  void resetCyclingRoadChallenge();
  struct Run {
    int frames = 0, collisions = 0;
  };
  Run finishCyclingRoadChallenge() const;

 private:
  [[maybe_unused]] Field& field_;
};

}  // namespace gen3
