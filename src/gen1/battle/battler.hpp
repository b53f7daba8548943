// `Gen1Battler`: one side's active creature. What outlasts a switch is kept in the creature itself; a switch builds a fresh battler, and
// everything else is lost. `curStats` and `curMoves` are the creature's own objects until something replaces them, so PP spent in battle is
// spent for good. Absent, false and 0 differ in every optional field.
#pragma once

#include "creatures/creature.hpp"
#include "creatures/stats.hpp"

namespace gen1 {

using creatures::Creature;
using creatures::MoveSlot;
using creatures::Stats;

struct BattlePicture {
  std::string path;     // empty: there is no picture
  std::string palette;  // of the species
  bool trueColor = false;
  bool operator==(const BattlePicture&) const = default;
};

struct Gen1Battler : Object {
  RECORD(Gen1Battler)

  Ref<Creature> dez;
  Value def;  // the species' row of the dataset
  std::string name;
  bool isPlayer = false;
  Ref<Table> badges;  // ids of the stat badges held, as a set; absent: enemy, or no save
  Value badgeBoosts;  // rows of the dataset; none: the usual ones
  Value statuses;     // the merged registry
  BattlePicture sprite;

  double shownHP = 0;  // what the HUD shows; it follows the real HP
  std::optional<int> shownPx;
  std::optional<std::string> shownStatus;

  std::optional<int> sleepTurns;
  Ref<Table> stages;  // stat → −6 … +6
  Ref<Stats> curStats;
  Value curTypes;       // list of type ids
  Ref<Table> curMoves;  // list of MoveSlot

  // Lost with a switch.
  std::optional<int> confusedTurns, disabledSlot, disabledTurns, trappingTurns, trapDamage, thrashTurns, bideTurns, bideDamage, boundTurns,
      substituteHP, toxicCounter, critBaseSpeed;
  std::optional<bool> focusEnergy, leechSeeded, lightScreen, reflect, mist, hazeStatReset, xAccuracy, chargeReady, invulnerable,
      mustRecharge, thrashAnnounced, flinched, skipMove, substitutePending, residualDone, fainted, faintQueued;
  std::optional<std::string> trapMove, lastMove;
  Value trapHitSfx;
  Ref<MoveSlot> charging, thrashMove, rageMove;                    // entries of `curMoves` themselves
  Value statusPenaltyStacks, statusPenaltyDivs, badgeExtraBoosts;  // by stat
  Value rawStats;                                                  // set of stats that are read without their stage
  std::optional<int> aiLayer2;

  // The state of a moving HP bar.
  std::optional<int> drainFloor, drainHold, drainCycles;
  std::optional<bool> drainRoundUp, draining;

  int stage(std::string_view stat) const { return stages->get(stat).whole(); }
  MoveSlot* move(int place) const { return curMoves->get(place).as<MoveSlot>(); }  // from 1
  int maxHP() const { return dez->stats ? std::max(1, dez->stats->hp) : 1; }
  bool hasType(std::string_view type) const;
};

}  // namespace gen1
