// The steps of a move, for the files that run moves. Their order is in resolve_move.cpp; all other code uses engine.hpp.
#pragma once

#include "gen3/battle/adapter.hpp"
#include "gen3/battle/move_use.hpp"

namespace gen3 {

// --- whether the battler may act (canceller.cpp)
enum class MayAct : uint8_t { Yes, No, Unleashes, Scared };  // `Unleashes`: the energy stored with "bide"; `Scared`: of a ghost
MayAct canceller(MoveUse& use);
std::optional<int> disobedient(MoveUse& use);  // none: it obeys; 0: it loses its turn; else the slot that it uses instead

// --- moves that do not simply hit (move_special_cases.cpp)
void callMove(MoveUse& use, int move, std::optional<int> slot = {});  // within this one; `slot`: whose PP are used
bool callAnotherMove(MoveUse& use);                                   // true: the called move has run
bool startCharging(MoveUse& use);                                     // true: it charges this turn, and hits in the next
void unleashBide(MoveUse& use);
void oneHitKo(MoveUse& use);
bool bounceOrSnatch(MoveUse& use);  // true: another battler now uses the move

// --- targets (targets.cpp)
void forEachTarget(MoveUse& use, void (*strike)(MoveUse&));
bool lightningRodTook(MoveUse& use);  // true: it has drawn the move, and said so

// --- its end (move_end.cpp)
void moveEnd(MoveUse& use);
void moveEndLite(MoveUse& use);  // for a move that was stopped

// --- move_use.cpp
bool lockedOn(const MoveUse& use);
void selfHit(MoveUse& use);  // in confusion

}  // namespace gen3
