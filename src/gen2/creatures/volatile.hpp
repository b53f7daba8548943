// `Volatile`: a creature's state while it is on the field, lost with a switch. Absent means off, zero or none.
#pragma once

#include "gen2/creatures/parts.hpp"

namespace gen2 {

struct PreTransform : Object {  // the creature before it transformed
  RECORD(PreTransform)
  std::string species;
  Value types;
  Ref<Table> moves;
  bool shiny = false;
  Ref<Stats> stats;  // all but HP
};

struct Volatile : Object {
  RECORD(Volatile)

  // Moves over several turns.
  std::optional<std::string> chargeMove, rampageMove, rolloutLock, rampMove, bideMove;
  std::optional<int> rampageTurns, rampCount, bideTurns, bideStored;
  std::optional<bool> vanished, recharge, curled;

  // Only for this turn.
  std::optional<bool> flinched, protect, endure, justFrozen;
  std::optional<int> protectCount, tookThisTurn;
  std::optional<std::string> tookKind;  // "physical" "special"

  // Its own effects.
  std::optional<int> substitute, rageCount, perish, toxicKept;
  std::optional<bool> destinyBond, rage, focusEnergy, xAccuracy, mist, minimized;

  // What its opponent has done to it.
  std::optional<int> confuseCount, disabledTurns, encoreTurns, wrapCount;
  std::optional<std::string> disabled, encore, wrapMove, wrapMoveId;
  std::optional<bool> lockOn, identified, attract, nightmare, cursed, leechSeed;
  std::optional<bool> trapsTarget;  // set on the battler that traps

  // Its present form.
  Value types;
  std::optional<bool> transformed;
  Ref<PreTransform> preTransform;
  Ref<Dvs> transformDvs;
  Ref<Table> mimicMoves;  // its own list of moves, while it fights with a changed copy

  // What it has done.
  std::optional<std::string> lastMove, lastMoveKept;
  std::vector<std::string> usedMoves;
  std::optional<int> turnsTaken;
};

}  // namespace gen2
