// Runs a move: which one it really is, its target, what may stop it, and what it does.
#include "gen3/battle/abilities.hpp"
#include "gen3/battle/effect_ids.hpp"
#include "gen3/battle/effects.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/hit.hpp"
#include "gen3/battle/mod_battle.hpp"
#include "gen3/battle/move_steps.hpp"
#include "gen3/battle/positions.hpp"

namespace gen3 {
namespace {

// --- the result

// Collects the lines and events of one call. Until it is destroyed no line goes to the caller's sink.
class ResolutionRecorder {
 public:
  // The mark is taken before anything runs, so `close` can pick out just the events of this call.
  explicit ResolutionRecorder(Adapter& adapter) : adapter_(adapter), mark_(adapter.mark()), outer_(std::move(adapter.sink)) {
    adapter.sink = [this](const std::string& text) { texts_.push_back(text); };
  }
  // The sink holds a pointer to this object, so a copy would leave it writing into the wrong one.
  ResolutionRecorder(const ResolutionRecorder&) = delete;
  ~ResolutionRecorder() { adapter_.sink = std::move(outer_); }

  // `afterAction` comes first so that its lines and events are part of the result. Call this once:
  // the texts are moved out.
  MoveResolution close(std::shared_ptr<MoveAnim> anim, bool after) {
    if (after) afterAction(adapter_);
    MoveResolution made{.texts = std::move(texts_), .events = adapter_.since(mark_), .anim = std::move(anim)};
    // A resumed move uses the same animation again, so the HP changes of its earlier part are
    // cleared and only those of this call are listed.
    made.anim->heals.clear();
    for (const BattleEvent& event : made.events)
      if (event.kind == BattleEvent::Kind::Hp) made.anim->heals.push_back({*event.side, *event.battler, event.from, event.to, event.maxHp});
    if (adapter_.st.pendingChoice) made.pendingChoice = adapter_.st.pendingChoice->request();
    return made;
  }

 private:
  Adapter& adapter_;
  size_t mark_;
  Adapter::Say outer_;
  std::vector<std::string> texts_;
};

// --- running the move

void stopped(MoveUse& use) {
  use.anim->statusOnly = use.anim->cancelled = true;
  use.user->lastMoveId.reset();
  moveEndLite(use);
}

// The checks before a move that was not called by another one. False: this use is over.
bool mayStart(MoveUse& use) {
  Gen3Battler& user = *use.user;
  user.expMovedThisTurn = true;
  switch (canceller(use)) {
    case MayAct::Yes:
      break;
    case MayAct::No:
      stopped(use);
      return false;
    case MayAct::Unleashes:
      unleashBide(use);
      moveEnd(use);
      return false;
    case MayAct::Scared:
      use.anim->statusOnly = true;
      moveEnd(use);
      return false;
  }
  if (abilities::soundproofBlocks(use)) {
    use.notObeyed = true;
    moveEnd(use);
    return false;
  }
  // A move the user is locked into skips the checks for PP and obedience below.
  if (user.expLockedMove) return true;
  if (use.slot && user.pp() && user.pp()->get(*use.slot) == 0 && use.mnum != BattleAction::STRUGGLE) {
    use.attackString();
    use.adapter.sayText("STRINGID_BUTNOPPLEFT");
    use.anim->statusOnly = true;
    return false;
  }
  // Three answers: none means the user obeys, 0 means it does nothing, and another number is the
  // slot of the move it uses instead.
  const std::optional<int> instead = disobedient(use);
  if (!instead) return true;
  if (!*instead) {
    stopped(use);
    return false;
  }
  use.anim->statusOnly = true;
  // The other move runs completely in here, so false keeps the ordered one from running as well.
  callMove(use, user.move(*instead), *instead);
  return false;
}

// The lock on move and slot makes `settleMoveAndTarget` pick this move again on the following
// turns, whatever was chosen.
void storeEnergy(MoveUse& use) {
  Gen3Battler& user = *use.user;
  use.attackAnimation();
  user.bideTurns = 2;
  user.expBideDamage = 0;
  user.expBideTarget = nullptr;
  user.expLockedMove = use.mnum;
  user.expLockedSlot = use.slot;
}

void runStatus(MoveUse& use, const Ref<Table>& ofMod) {
  use.anim->statusOnly = true;
  use.attackString();
  // PP is spent before the effect is tried, so a move that fails still costs it.
  use.ppReduce();
  if (use.effect == Effect::BIDE) return storeEnergy(use);
  // A mod's effect is tried first, the built-in one only if that didn't take over. The "nothing
  // happened" line needs both to decline.
  if (!(ofMod && mod_battle::runPrimary(use, ofMod)) && !runEffect(use)) {
    use.attackAnimation();
    use.adapter.sayText("STRINGID_BUTNOTHINGHAPPENED");
  }
  if (use.effect == Effect::FUTURE_SIGHT) return;
  use.tryFaintTarget();
  use.tryFaintUser();
}

void strike(MoveUse& use) {
  bounceOrSnatch(use);
  lightningRodTook(use);
  // These two go through `runStatus` even if their move row has power.
  const bool own = use.effect == Effect::BIDE || use.effect == Effect::FUTURE_SIGHT;
  // A mod's effect is looked up only when the move has no built-in effect.
  const Ref<Table> ofMod = !use.effect && !use.move.modEffect.empty() ? mod_battle::effectRecord(use.st, use.move) : nullptr;
  if (use.effect == Effect::OHKO) {
    oneHitKo(use);
  } else if (use.move.power > 0 && !own) {
    runHit(use);
    if (ofMod) {
      // The added effect needs a living target that lost HP. The faint checks follow it, since it
      // may change HP itself.
      if (!Adapter::isFainted(use.target.get()) && use.now.hpDealt > 0) mod_battle::runAfterHit(use, ofMod);
      use.tryFaintTarget();
      use.tryFaintUser();
    }
  } else {
    runStatus(use, ofMod);
  }
  moveEnd(use);
}

void runSteps(MoveUse& use) {
  // A called move skips these checks, as the move that called it has already passed them.
  if (!use.opts.called && !mayStart(use)) return;
  Gen3Battler& user = *use.user;
  // Any move but these two breaks the streak, even if it fails later on.
  if (use.effect != Effect::PROTECT && use.effect != Effect::ENDURE) user.expProtectStreak = 0;
  if (startCharging(use)) return moveEnd(use);
  if (callAnotherMove(use)) return;
  // Damage of either kind is enough: 0 physical and 30 special stop the move. Its PP is spent all
  // the same.
  if (use.effect == Effect::FOCUS_PUNCH && user.lastPhysicalDamageTaken.value_or(0) + user.lastSpecialDamageTaken.value_or(0) > 0) {
    use.ppReduce();
    use.adapter.sayText("STRINGID_KVVTLOSTFOCUS", {.atk = user});
    use.anim->statusOnly = true;
    return;
  }
  forEachTarget(use, strike);
}

// --- before the move

struct PlannedMove {
  Ref<Gen3Battler> user, target;
  int move;
  std::optional<int> slot;
};

// A battler that is bound to a move uses that one instead of the chosen one.
void settleMoveAndTarget(Adapter& adapter, PlannedMove& plan, std::optional<int> chosen, const MoveOptions& options) {
  Gen3BattleState& st = adapter.st;
  Gen3Battler& user = *plan.user;
  const int chosenMove = plan.move;
  // A lock goes before an encore, but a `pursuitSwitch` use ignores the lock.
  const bool locked = user.expLockedMove && !options.pursuitSwitch;
  if (locked) {
    plan.move = *user.expLockedMove;
    plan.slot = user.expLockedSlot;
    if (user.twoTurnTarget && st.at(*user.twoTurnTarget)) plan.target = st.at(*user.twoTurnTarget);
  } else if (user.expEncoreMove && user.expEncoreTurns.value_or(0) > 0) {
    // Slot 0 means the user doesn't have the encored move; then the chosen one stays.
    if (const int slot = user.slotOf(*user.expEncoreMove)) {
      plan.move = *user.expEncoreMove;
      plan.slot = slot;
    }
  }
  // In single battles the target is settled by now; the rest is only for doubles.
  if (!st.isDouble || options.pursuitSwitch || options.noRetarget || !st.isPresent(user.id)) return;

  // Cleared on every battler before the new target is resolved, so no redirection from an earlier
  // move is left.
  for (int position = 0; position < 4; ++position)
    if (st.at(position)) st.at(position)->expLightningRodRedirected = false;
  // A locked move goes back to its recorded target. If an encore replaced the move, the chosen
  // target belonged to the other one and is dropped: choosing 33 but using 45 resolves 45 without
  // a choice.
  if (locked)
    chosen = st.moveTarget[size_t(user.id)] ? st.moveTarget[size_t(user.id)] : user.twoTurnTarget;
  else if (plan.move != chosenMove)
    chosen.reset();
  plan.target = st.at(resolveTarget(adapter, user, plan.move, chosen, locked ? plan.move : chosenMove));
}

void announceFocusPunches(Adapter& adapter) {
  // The list is emptied first, so only the first move that isn't called announces these, ahead of
  // its own lines.
  for (const Ref<Gen3Battler>& who : std::exchange(adapter.st.focusPunchSetup, {})) {
    if (Adapter::isFainted(who.get())) continue;
    adapter.playAnim("general", "FOCUS_PUNCH_SETUP", who.get(), who.get());
    adapter.sayText("STRINGID_KVVTTIGHTENINGFOCUS", {.atk = *who});
  }
}

void run(Adapter& adapter, const PlannedMove& plan, const std::shared_ptr<MoveAnim>& anim, const MoveOptions& options, PausedMove* pause) {
  Gen3BattleState& st = adapter.st;
  MoveUse use{.adapter = adapter,
              .st = st,
              .user = plan.user,
              .target = plan.target,
              .move = st.env->moves.get(plan.move),
              .slot = plan.slot,
              .anim = anim,
              .opts = options,
              .pause = pause};
  adapter.setFaintScriptBattlers(plan.user.get(), plan.target.get());
  // Both battlers must exist here; `resolveMove` falls back to the user when there is no target.
  plan.user->statLoweredMsg = plan.target->statLoweredMsg = false;
  if (!options.called) adapter.syncEffect.clear();
  if (const ResultsPolicy* results = st.env->profile.results) results->moveDispatch(st, use, st.isDouble && !st.isPresent(plan.user->id));
  runSteps(use);
}

}  // namespace

MoveResolution resolveMove(Gen3Battler& who, Gen3Battler* against, int move, std::optional<int> slot, Adapter& adapter,
                           const MoveOptions& options) {
  Gen3BattleState& st = adapter.st;
  PlannedMove plan{occupant(st, &who), occupant(st, against), move, slot};  // the battlers that are at these positions now
  // A called move shares the animation of its caller. Its lines and events reach the recorder that
  // is already open, so the result here is empty.
  if (options.called && options.anim) {
    if (!plan.target) plan.target = plan.user;
    options.anim->moveId = move;
    options.anim->target = plan.target;
    run(adapter, plan, options.anim, options, options.pause);
    return {};
  }

  ResolutionRecorder report(adapter);
  auto anim = std::make_shared<MoveAnim>();
  anim->moveId = move;
  anim->user = plan.user;
  anim->target = plan.target;
  if (!options.called) {
    // A user that is gone in a double battle, or a battle that is over, gives an empty result
    // without `afterAction`.
    if (st.over || (st.isDouble && !st.isPresent(plan.user->id))) {
      anim->statusOnly = true;
      return report.close(anim, false);
    }
    settleMoveAndTarget(adapter, plan, against ? std::optional<int>(against->id) : std::nullopt, options);
    refreshLinks(st);
  }
  if (!plan.target) plan.target = adapter.foeOf(*plan.user);
  if (!plan.target) plan.target = plan.user;
  // Set again because a lock, an encore or a new target may have changed the plan.
  anim->moveId = plan.move;
  anim->target = plan.target;
  if (!options.called) announceFocusPunches(adapter);

  if (options.called || !st.interactiveChoices) {
    run(adapter, plan, anim, options, nullptr);
    return report.close(anim, !options.called);
  }
  // Plan, animation and options are captured by value because the move may continue after this
  // function has returned. The adapter is only referenced and must outlive the pause.
  auto paused =
      std::make_unique<PausedMove>([&adapter, plan, anim, options](PausedMove& pause) { run(adapter, plan, anim, options, &pause); });
  paused->anim = anim;
  const bool over = paused->run();
  // Stored before `close`, which reads the request from there. `afterAction` waits until the move
  // is really over.
  if (!over) st.pendingChoice = std::move(paused);
  return report.close(anim, over);
}

MoveResolution resumeChoice(Adapter& adapter, int partySlot) {
  Gen3BattleState& st = adapter.st;
  if (!st.pendingChoice) return {};
  // Taken out of the state before it is answered, so a finished move leaves no request behind. If
  // it needs another choice, it is put back below.
  auto paused = std::move(st.pendingChoice);
  ResolutionRecorder report(adapter);
  const bool over = paused->answer(partySlot);
  auto anim = paused->anim;
  if (!over) st.pendingChoice = std::move(paused);
  return report.close(anim, over);
}

}  // namespace gen3
