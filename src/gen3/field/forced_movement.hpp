// `ForcedMovement`: floors that move the player by themselves: ice, currents, walkways, spinners, slopes.
#pragma once

#include <functional>
#include <map>
#include <span>

#include "base/table.hpp"
#include "gen3/session/behaviors.hpp"

namespace gen3 {

class Field;

class ForcedMovement {
 public:
  explicit ForcedMovement(Field& field);

  struct Row {
    std::string_view name;
    bool (*check)(Behaviors::Id id);
    bool (ForcedMovement::*apply)(const Row& row);  // → the avatar moves
    std::string_view dir = {};
    int frames = 0;
  };
  static constexpr int NORMAL = 16, FAST = 8, FASTER = 6;  // steps of the clock for a cell

  std::span<const Row> activeTable() const;
  bool isForcedMovementTile(Behaviors::Id id) const;
  struct Tried {
    bool moved = false;
    int row = 0;  // row of the table, from 1; 0: none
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
  friend struct ForcedRows;

  // --- the rows' movements
  bool slip(const Row&);
  bool walk(const Row& row);
  bool spin(const Row& row);
  bool slide(const Row& row);
  bool fall(const Row& row);
  bool matJump(const Row&);
  bool matSpin(const Row&);
  bool muddySlope(const Row&);

  bool step(std::string_view dir, int frames, bool keepFacing = false);
  bool endForcedMovement();
  std::string_view moveDirection() const;  // the direction in which the avatar moves
  void continueSpin(std::string_view start, int laps);
  bool ice(Table& scratch);
  bool ash(Table& scratch);

  Field& field_;
  bool forced_ = false, facingLocked_ = false;
  Behaviors::Id lastSpinTile_;
  std::string mapId_;  // the map at the last call of `isForced`
  std::map<std::string, StepCallback, std::less<>> stepCallbacks_;
  int stepTask_ = -1;  // the callback setting that `stepData_` belongs to
  Ref<Table> stepData_;
};

}  // namespace gen3
