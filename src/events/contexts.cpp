#include "events/contexts.hpp"

namespace events {
FIELDS(ExpGain, defeatedDef, dez, battle, loser, level, participants, isTrainer, traded, halved, luckyEgg, expShare, index)
FIELDS(BattleCrit, attacker, target, battle, ruleset, moveId, highCrit, moveNum, criticalLevel, stage, rng)
}  // namespace events
