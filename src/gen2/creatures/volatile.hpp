// `Volatile`: one stint of a creature on the field, gone with a switch. Absent means off, zero or none.
#pragma once

#include "gen2/creatures/parts.hpp"

namespace gen2 {

struct PreTransform : Object {  // who it was before it took another shape
  RECORD(PreTransform)
  std::string species;
  Value types;
  Ref<Table> moves;
  bool shiny = false;
  Ref<Stats> stats;  // but for its HP
};

struct Volatile : Object {
  RECORD(Volatile)

  // What it is in the middle of.
  std::optional<std::string> chargeMove, rampageMove, rolloutLock, rampMove, bideMove;
  std::optional<int> rampageTurns, rampCount, bideTurns, bideStored;
  std::optional<bool> vanished, recharge, curled;

  // This turn.
  std::optional<bool> flinched, protect, endure, justFrozen;
  std::optional<int> protectCount, tookThisTurn;
  std::optional<std::string> tookKind;  // "physical" "special"

  // What it has about itself.
  std::optional<int> substitute, rageCount, perish, toxicKept;
  std::optional<bool> destinyBond, rage, focusEnergy, xAccuracy, mist, minimized;

  // What others did to it.
  std::optional<int> confuseCount, disabledTurns, encoreTurns, wrapCount;
  std::optional<std::string> disabled, encore, wrapMove, wrapMoveId;
  std::optional<bool> lockOn, identified, attract, nightmare, cursed, leechSeed;
  std::optional<bool> trapsTarget;  // on the one who traps

  // Who it is just now.
  Value types;
  std::optional<bool> transformed;
  Ref<PreTransform> preTransform;
  Ref<Dvs> transformDvs;
  Ref<Table> mimicMoves;  // its own list, while it fights with a changed copy

  // What it remembers.
  std::optional<std::string> lastMove, lastMoveKept;
  std::vector<std::string> usedMoves;
  std::optional<int> turnsTaken;
};

}  // namespace gen2
