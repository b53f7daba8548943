// `ForcedMovement`: floors that carry whoever steps on them: ice, currents, walkways, spinners, slopes.
#pragma once

#include <functional>
#include <map>

#include "base/table.hpp"
#include "gen3/field/behaviors.hpp"

namespace gen3 {

class Field;

class ForcedMovement {
 public:
  explicit ForcedMovement(Field& field) : field_(field) {}

  bool isForcedMovementTile(Behaviors::Id id) const;
  struct Tried {
    bool moved = false;
    int row = 0;  // of the table, from 1; 0: none
  };
  Tried tryDoMetatileBehaviorForcedMovement(Behaviors::Id id);
  bool applyTileForcedMovement(Behaviors::Id id);
  bool tryUpdatePlayerSpinDirection();
  using StepCallback = std::function<bool(Table& scratch)>;
  void registerStepCallback(std::string_view name, StepCallback callback);
  bool runStepCallback();  // the map's own, once a step
  void reset();
  bool isForced();
  bool fieldControlsLocked() const;
  void onStepFinished();

 private:
  Field& field_;
  std::map<std::string, StepCallback, std::less<>> stepCallbacks_;
};

}  // namespace gen3
