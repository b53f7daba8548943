// The steps that a move takes on its road, for each other. `resolve_move.cpp` has their order; nobody else calls them.
#pragma once

#include "gen3/battle/adapter.hpp"
#include "gen3/battle/move_use.hpp"

namespace gen3 {

// --- may he act (canceller.cpp)
enum class MayAct : uint8_t { Yes, No, Unleashes, Scared };  // the third: what he has stored with bide; the last: of a ghost
MayAct canceller(MoveUse& use);
std::optional<int> disobedient(MoveUse& use);  // none: he obeys; 0: he has lost his turn; else the slot that he takes instead

// --- moves with a road of their own (move_roads.cpp)
void callMove(MoveUse& use, int move, std::optional<int> slot = {});  // within this one; `slot` pays
bool callsAnother(MoveUse& use);                                      // and has done so
bool charges(MoveUse& use);                                           // this turn: it strikes in the next
void unleashBide(MoveUse& use);
void oneHitKo(MoveUse& use);
bool bounceOrSnatch(MoveUse& use);  // it is somebody else's now

// --- whom it meets (targets.cpp)
void forEachTarget(MoveUse& use, void (*strike)(MoveUse&));
bool lightningRodTook(MoveUse& use);  // and says so

// --- its end (move_end.cpp)
void moveEnd(MoveUse& use);
void moveEndLite(MoveUse& use);  // of one that was stopped

// --- move_use.cpp
bool lockedOn(const MoveUse& use);
void selfHit(MoveUse& use);  // in confusion

}  // namespace gen3
