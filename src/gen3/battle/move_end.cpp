// The end of a move: abilities and items that react to it, and what the battlers remember of it.
#include "gen3/battle/abilities.hpp"
#include "gen3/battle/effect_ids.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/held_items.hpp"
#include "gen3/battle/move_steps.hpp"
#include "gen3/battle/types.hpp"

namespace gen3 {

// The move that was chosen, even if it called another.
static int chosenOf(const MoveUse& use) { return use.opts.calledBy.value_or(use.mnum); }
// Tests the move that was picked, so Baton Pass reached through another move does not count, and
// neither does a number with no row in the move table.
static bool passesOn(const MoveUse& use) {
  const MoveRow* chosen = use.st.env->moves.find(chosenOf(use));
  return chosen && chosen->effect == Effect::BATON_PASS;
}

void moveEndRageDefrost(MoveUse& use) {
  Gen3Battler& target = *use.target;
  if (use.target == use.user || Adapter::isFainted(&target) || use.now.noEffect) return;
  // A hit from an ally, or one that landed no strike, does not build rage; thawing below has no
  // such test of side.
  const bool struck = use.move.power > 0 && use.now.hitsLanded > 0 && target.side != use.user->side;
  // At the upper limit neither the stage nor the text appears, so the stage never goes past
  // Stages::LIMIT here.
  if (target.rage && struck && target.stages->attack < Stages::LIMIT) {
    ++target.stages->attack;
    use.adapter.sayText("STRINGID_KVVTRAGEBUILDING", {.def = target});
  }
  if (target.status == "FRZ" && use.now.specialHit && use.moveType == Type::FIRE) {
    use.adapter.clearStatus(target);
    use.adapter.sayText("STRINGID_KVVTWASDEFROSTED", {.def = target});
  }
}

static void lockChoice(const MoveUse& use) {
  Gen3Battler& user = *use.user;
  const int chosen = chosenOf(use);
  // A Baton Pass that worked does not lock its user, while one that failed does. Struggle and a
  // use that disobeyed never start a lock.
  const bool first = !user.choicedMove && !use.notObeyed && chosen != BattleAction::STRUGGLE && (use.now.failed || !passesOn(use));
  if (first && held::has(user, held::CHOICE_BAND, use.st)) user.choicedMove = chosen;
  if (!user.choicedMove) return;
  // A lock lasts only while the locked move is still in one of the slots; once it is gone from all
  // of them the lock is dropped, so the battler is not held to a move it no longer knows.
  for (int slot = 1; slot <= Creature::MOVES; ++slot)
    if (user.move(slot) == *user.choicedMove) return;
  user.choicedMove.reset();
}

void moveEndEffects(MoveUse& use, bool skipContact, bool includeFaintedItems) {
  Adapter& adapter = use.adapter;
  const bool other = use.target != use.user;
  // Synchronize runs once in each direction around onDamage: first for the target, then for the
  // user, so the second call comes after anything that onDamage and the immunity cures have
  // changed. Keep this order.
  if (other) abilities::synchronize(use, *use.target, *use.user);
  if (!skipContact) abilities::onDamage(use);
  abilities::immunityCure(adapter);
  if (other) abilities::synchronize(use, *use.user, *use.target);
  lockChoice(use);
  held::moveEnd(adapter, includeFaintedItems);
  held::kingsRockShellBell(use);
}

void moveEndBookkeeping(MoveUse& use) {
  constexpr auto MIRROR = MoveRow::MIRROR_MOVE_AFFECTED;
  Gen3Battler &user = *use.user, &target = *use.target;
  const int chosen = chosenOf(use);
  const MoveRow* row = use.st.env->moves.find(chosen);
  const bool mirrored = row && row->has(MIRROR);
  // A Baton Pass leaves both records as they were, so they still name the move before it.
  if (!passesOn(use)) {
    user.lastMoveId = chosen;
    user.expLastResulting = use.mnum;
  }
  if (use.printedUsed) user.expLastPrinted = chosen;
  // This must follow the assignment above, since a use that disobeyed leaves no last move at all.
  if (use.notObeyed) user.lastMoveId.reset();
  if (use.target == use.user) return;

  const bool reached = !use.now.noEffect && !use.anim->missed;
  auto landed = [&] {
    target.expLastLandedMove = use.mnum;
    target.expLastHitByType = use.moveType.value_or(use.move.type);
  };
  // The two branches treat a miss differently. Without multi-hit data a miss leaves the target's
  // older records in place; with it, a miss writes DID_NOT_LAND and clears expLastTakenMove.
  if (use.multiHit.empty()) {
    // No landed strike is asked for here, so a status move that reached the target can be mirrored
    // too.
    if (reached && mirrored && !Adapter::isFainted(&target)) target.expLastTakenMove = chosen;
    if (reached && use.now.hitsLanded > 0) landed();
    return;
  }
  if (reached && !use.notObeyed)
    landed();
  else
    target.expLastLandedMove = Gen3Battler::DID_NOT_LAND;
  if (reached && !use.notObeyed && mirrored && !target.faintAnnounced)
    target.expLastTakenMove = chosen;
  else
    target.expLastTakenMove.reset();
}

void moveEnd(MoveUse& use) {
  const MultiHitMoveEnd* policy = BattleProfile::rulesOf(use.st).multiHitMoveEnd;
  if (!policy || use.multiHit.empty()) moveEndRageDefrost(use);
  // A policy whose finalEffects returns true replaces moveEndEffects altogether; bookkeeping runs
  // in either case and comes last.
  if (!policy || !policy->finalEffects(use)) moveEndEffects(use);
  moveEndBookkeeping(use);
}

void moveEndLite(MoveUse& use) {
  abilities::immunityCure(use.adapter);
  held::moveEnd(use.adapter);
}

void afterAction(Adapter& adapter) {
  constexpr int PASSES = 4;
  auto anyItem = [&] {
    for (Gen3Battler* who : adapter.activeBattlers())
      if (held::normal(adapter, *who, true)) return true;
    return false;
  };
  // One reaction can set off another, so the checks repeat until a pass finds nothing, but at most
  // four times, which bounds the loop.
  for (int pass = 0; pass < PASSES && !adapter.st.over; ++pass) {
    // The operator stops early: Trace is tried only in a pass where Intimidate did nothing. Items
    // are still checked in that pass, and Forecast only when both abilities and items were idle.
    const bool ability = abilities::runIntimidate(adapter) || abilities::runTrace(adapter);
    const bool item = anyItem();
    if (!ability && !item && !abilities::forecast(adapter)) return;
  }
}

}  // namespace gen3
