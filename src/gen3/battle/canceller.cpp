// What keeps a battler from acting, in the order of the handheld; and whether it obeys.
#include "gen3/battle/abilities.hpp"
#include "gen3/battle/effect_ids.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/held_items.hpp"
#include "gen3/battle/kinds.hpp"
#include "gen3/battle/mod_battle.hpp"
#include "gen3/battle/move_steps.hpp"

namespace gen3 {

static constexpr int SNORE = 173, SLEEP_TALK = 214;

// Forgets whatever binds the battler to a move over several turns, along with its hidden position
// in the air, underground or underwater. Without the latter it would stay hidden after its move
// was broken off.
void cancelMultiTurnMoves(Gen3Battler& who) {
  static constexpr std::optional<int> Gen3Battler::*ALL[] = {
      &Gen3Battler::expLockedMove,  &Gen3Battler::expLockedSlot,   &Gen3Battler::expRampageTurns,
      &Gen3Battler::expUproarTurns, &Gen3Battler::bideTurns,       &Gen3Battler::twoTurnMove,
      &Gen3Battler::twoTurnTarget,  &Gen3Battler::expRolloutTimer, &Gen3Battler::expFuryCutter};
  for (auto field : ALL) (who.*field).reset();
  who.semiInvulnerable.reset();
}

// Looks at the foes present on the field: a move is sealed if one of them has used "imprison" and
// knows that move itself.
bool isImprisoned(const Adapter& adapter, const Gen3Battler& who, int move) {
  for (int position = 0; position < 4; ++position) {
    if (sideOf(position) == who.side || !adapter.st.isPresent(position)) continue;
    const Gen3Battler& foe = *adapter.st.at(position);
    for (int slot = 1; foe.expImprison && slot <= Creature::MOVES; ++slot)
      if (foe.move(slot) == move) return true;
  }
  return false;
}

// Tells for each slot whether the move can't be chosen; index 0 is slot 1. Empty slots and moves
// without PP are barred before the rest is looked at.
std::array<bool, 4> moveLimitations(const Gen3Battler& who, Adapter& adapter) {
  // The locked move counts only while the item is still held, so losing the item frees the other
  // moves.
  const bool choice = who.choicedMove && held::has(who, held::CHOICE_BAND, adapter.st);
  const Table* pp = who.pp();
  auto barred = [&](int slot) {
    const int move = who.move(slot);
    if (!move || (pp && pp->get(slot) == 0)) return true;
    const MoveRow* row = adapter.st.env->moves.find(move);
    // Taunt bars moves whose power is 0. Torment bars the move used last, while encore and the
    // choice item bar all but one.
    return move == who.expDisabledMove || (who.expTormented && move == who.lastMoveId) ||
           (who.expTauntedTurns.value_or(0) > 0 && row && !row->power) || isImprisoned(adapter, who, move) ||
           (who.expEncoreTurns.value_or(0) > 0 && move != who.expEncoreMove) || (choice && move != who.choicedMove);
  };
  return {barred(1), barred(2), barred(3), barred(4)};
}

namespace {

using Verdict = std::optional<MayAct>;  // none: this does not stop the battler

// Common ending for steps that stop the battler with a line: multi-turn moves are broken off and
// the turn is marked as lost.
Verdict stop(MoveUse& use, std::string_view line, const BattleTextFill& fill) {
  cancelMultiTurnMoves(*use.user);
  use.adapter.sayText(line, fill);
  use.user->expUnableToMove = true;
  return MayAct::No;
}

void wake(MoveUse& use, std::string_view line) {
  use.adapter.clearStatus(*use.user);
  use.user->expNightmare = false;
  use.adapter.sayText(line, {.atk = *use.user});
}

// An empty verdict after waking lets the battler go on to the remaining checks, so it can act in
// the turn in which it wakes.
Verdict sleep(MoveUse& use) {
  Gen3Battler& user = *use.user;
  if (user.status != "SLP") return {};
  const int ability = use.adapter.abilityOf(user);
  // Soundproof sleeps through an uproar; other abilities don't prevent the waking.
  if (ability != SOUNDPROOF && use.adapter.uproarActive()) {
    wake(use, "STRINGID_KVVTWOKEUPINUPROAR");
    return Verdict();
  }
  // The battler's own count comes first, then the one in the party's record. If neither is above
  // 0, a new length is rolled.
  int turns = user.sleepTurns ? *user.sleepTurns : user.dez->sleep.value_or(0);
  if (turns <= 0) turns = use.adapter.rollSleepTurns();
  // Early Bird counts double: 3 turns go 1, 0 and it wakes at the second attempt, others go 2, 1,
  // 0 and wake at the third. The lower bound keeps 1 minus 2 from becoming negative.
  turns = std::max(0, turns - (ability == EARLY_BIRD ? 2 : 1));
  user.sleepTurns = turns;
  if (!turns) {
    wake(use, "STRINGID_KVVTWOKEUP");
    return Verdict();
  }
  // These two moves pass this step asleep, but the later steps can still stop them.
  if (use.mnum == SNORE || use.mnum == SLEEP_TALK) return {};
  use.adapter.sayText("STRINGID_KVVTFASTASLEEP", {.atk = user});
  use.adapter.statusAnim(user);
  return MayAct::No;
}

Verdict freeze(MoveUse& use) {
  Gen3Battler& user = *use.user;
  if (user.status != "FRZ") return {};
  // One chance in five to thaw, after which the battler may act in the same turn.
  if (use.adapter.roll(0, 4) == 0) {
    use.adapter.clearStatus(user);
    use.adapter.sayText("STRINGID_KVVTWASDEFROSTED2", {.atk = user});
    return {};
  }
  // A thawing move passes while still frozen. The `thaw` step clears the status at the very end,
  // so a battler stopped in between stays frozen.
  if (use.effect == Effect::THAW_HIT) return {};
  use.adapter.sayText("STRINGID_KVVTISFROZEN", {.atk = user});
  use.adapter.statusAnim(user);
  return MayAct::No;
}

// A status brought by a mod is asked about at two points of the order, told apart by `early`. True
// from `beforeMove` means the battler may go on.
Verdict modStatus(MoveUse& use, bool early) {
  if (!use.user->modStatus || mod_battle::beforeMove(use, early)) return {};
  use.user->expUnableToMove = true;
  cancelMultiTurnMoves(*use.user);
  return MayAct::No;
}

Verdict truant(MoveUse& use) {
  if (!abilities::truantLoafs(use.adapter, *use.user)) return {};
  return stop(use, "STRINGID_KVVTLOAFING", {.atk = *use.user});
}

Verdict recharge(MoveUse& use) {
  Gen3Battler& user = *use.user;
  if (!user.expMustRecharge) return {};
  // Cleared as it is paid, so that just one turn is lost.
  user.expMustRecharge = false;
  user.expRechargeTurns.reset();
  cancelMultiTurnMoves(user);
  use.adapter.sayText("STRINGID_KVVTMUSTRECHARGE", {.atk = user});
  return MayAct::No;
}

Verdict flinch(MoveUse& use) {
  if (!use.user->flinched) return {};
  // Cleared before stopping, so one flinch costs one action.
  use.user->flinched = false;
  return stop(use, "STRINGID_KVVTFLINCHED", {.atk = *use.user});
}

// The order decides which line is shown when several reasons apply. Torment, encore and the choice
// item are left to `moveLimitations`.
Verdict forbidden(MoveUse& use) {
  const Gen3Battler& user = *use.user;
  const BattleTextFill fill{.active = *use.user, .currentMove = use.mnum};
  if (user.expDisabledMove == use.mnum) return stop(use, "STRINGID_KVVTMOVEISDISABLED", fill);
  if (user.expTauntedTurns.value_or(0) > 0 && !use.move.power) return stop(use, "STRINGID_KVVTCANTUSEMOVETAUNT", fill);
  if (isImprisoned(use.adapter, user, use.mnum)) return stop(use, "STRINGID_KVVTCANTUSEMOVESEALED", fill);
  return {};
}

Verdict confusion(MoveUse& use) {
  Gen3Battler& user = *use.user;
  if (user.confusionTurns.value_or(0) <= 0) return {};
  // Counted down before the coin is tossed: from 2 it falls to 1 and the battler may hit itself;
  // at the next attempt it reaches 0 and the battler recovers without that risk.
  if (!--*user.confusionTurns) {
    user.confusionTurns.reset();
    use.adapter.sayText("STRINGID_KVVTHEALEDCONFUSION", {.atk = user});
    return {};
  }
  use.adapter.sayText("STRINGID_KVVTISCONFUSED", {.atk = user});
  use.adapter.playAnim("status", "CONFUSION", &user, &user);
  if (use.adapter.roll(0, 1)) return {};
  cancelMultiTurnMoves(user);
  selfHit(use);
  user.expUnableToMove = true;
  return MayAct::No;
}

Verdict paralysis(MoveUse& use) {
  Gen3Battler& user = *use.user;
  // Stops one time in four. The roll is drawn only for a paralysed battler, so others don't use up
  // a random number here.
  if (user.status != "PAR" || use.adapter.roll(0, 3)) return {};
  use.adapter.sayText("STRINGID_KVVTISPARALYZED", {.atk = user});
  use.adapter.statusAnim(user);
  cancelMultiTurnMoves(user);
  user.expUnableToMove = true;
  return MayAct::No;
}

// Until the ghost is unveiled neither side gets to move: the player's creature is too scared, and
// the ghost only speaks its warning.
Verdict ghost(MoveUse& use) {
  Adapter& adapter = use.adapter;
  Gen3Battler& user = *use.user;
  if (!use.st.ghostBattle || use.st.ghostUnveiled) return {};
  if (user.side == Side::Player) {
    adapter.sayText("STRINGID_MONTOOSCAREDTOMOVE", {.atk = user});
    adapter.playAnim("general", "DEZ_SCARED", &user, adapter.foeOf(user));
    return MayAct::Scared;
  }
  constexpr std::string_view LINE = "STRINGID_GHOSTGETOUTGETOUT";
  const std::string text = use.st.env->texts.get(LINE, use.st, {.atk = user});
  // Pushed directly so that `wait` can be 0; the text is therefore handed to `sink` separately, if
  // there is one.
  adapter.push({.kind = BattleEvent::Kind::Msg, .text = text, .id = std::string(LINE), .wait = 0});
  if (adapter.sink) adapter.sink(text);
  adapter.playAnim("general", "GHOST_GET_OUT", &user, adapter.foeOf(user));
  return MayAct::Scared;
}

Verdict infatuation(MoveUse& use) {
  Gen3Battler& user = *use.user;
  if (!user.expInfatuated) return {};
  // In a double battle the remembered partner is named. In a single one, or if the reference is
  // gone, it is the foe.
  Gen3Battler* loved = use.st.isDouble && user.expInfatuatedWith ? user.expInfatuatedWith.get() : use.adapter.foeOf(user);
  use.adapter.sayText("STRINGID_KVVTINLOVE", {.atk = user, .scrActive = loved});
  use.adapter.playAnim("status", "INFATUATION", &user, &user);
  if (use.adapter.roll(0, 1)) return {};
  return stop(use, "STRINGID_KVVTIMMOBILIZEDBYLOVE", {.atk = user});
}

Verdict bide(MoveUse& use) {
  Gen3Battler& user = *use.user;
  if (user.bideTurns.value_or(0) <= 0) return {};
  // A count of 2 stores energy once, then reaches 0 and unleashes. That verdict also ends the
  // checks.
  if (!--*user.bideTurns) return MayAct::Unleashes;
  use.adapter.sayText("STRINGID_KVVTSTORINGENERGY", {.atk = user});
  return MayAct::No;
}

Verdict thaw(MoveUse& use) {
  if (use.user->status != "FRZ" || use.effect != Effect::THAW_HIT) return {};
  use.adapter.clearStatus(*use.user);
  use.adapter.sayText("STRINGID_KVVTWASDEFROSTEDBY", {.atk = *use.user, .currentMove = use.mnum});
  return {};
}

}  // namespace

// Runs the steps in order, and the first verdict ends the run. The steps count down, clear flags
// and draw random numbers, so moving one changes the outcome: a battler kept asleep, for instance,
// doesn't use up a turn of confusion.
MayAct canceller(MoveUse& use) {
  static constexpr Verdict (*STEPS[])(MoveUse&) = {
      sleep,     freeze,    [](MoveUse& u) { return modStatus(u, true); },  truant, recharge,    flinch, forbidden,
      confusion, paralysis, [](MoveUse& u) { return modStatus(u, false); }, ghost,  infatuation, bide,   thaw};
  use.user->expDestinyBond = use.user->expGrudge = false;  // they last until the battler's next move
  for (auto step : STEPS)
    if (const Verdict verdict = step(use)) return *verdict;
  return MayAct::Yes;
}

// --- obedience

bool isTradedDez(const Gen3BattleState& st, const Creature& dez) {
  return st.session && Kivvet::isTradedDez(dez, Kivvet::Trainer::of(*st.session));
}

// The highest level that obeys; none: all do.
static std::optional<int> obeysUpTo(const MoveUse& use) {
  // Obedience matters only for the player's own creatures, outside linked battles; a partner's
  // half at position 2 is exempt.
  const Gen3BattleState& st = use.st;
  const Gen3Battler& user = *use.user;
  if (st.link || st.kivdude || user.side != Side::Player || (user.id == 2 && st.playerHalf) || !user.dez) return {};
  const bool wilful = user.dez->species == 151 || user.dez->species == 410;
  // The flag must be present and false; a record without it doesn't count. A limit of 0 lies below
  // every level from 1 up.
  if (wilful && user.dez->modernFatefulEncounter.isFlag() && !user.dez->modernFatefulEncounter.truthy()) return 0;
  if (BattleProfile::rulesOf(st).family == "dunmere" && hasKind(st, "frontier")) return {};
  if (!isTradedDez(st, *user.dez) || hasBadge(st, 8)) return {};
  // The highest badge found decides: badges 2 and 4 give 50. The lower ones aren't asked for, and
  // badge 8 has already lifted the limit.
  return hasBadge(st, 6) ? 70 : hasBadge(st, 4) ? 50 : hasBadge(st, 2) ? 30 : 10;
}

// Absent means that it obeys, 0 that the turn is lost, and 1 to 4 is the slot of the move it uses
// instead.
std::optional<int> disobedient(MoveUse& use) {
  constexpr int RAGE = 99, FOCUS_PUNCH = 264, LOST = 0;
  static constexpr std::string_view LOAFING[] = {"STRINGID_KVVTLOAFING", "STRINGID_KVVTWONTOBEY", "STRINGID_KVVTTURNEDAWAY",
                                                 "STRINGID_KVVTPRETENDNOTNOTICE"};
  Adapter& adapter = use.adapter;
  Gen3Battler& user = *use.user;
  const std::optional<int> limit = obeysUpTo(use);
  const int level = user.dez ? user.dez->level : 1;
  if (!limit || level <= *limit) return {};
  // At level 40 with a limit of 30, 70 * roll / 256 stays below 30 for rolls 0 to 109, so it obeys
  // 110 times in 256. With a limit of 0 it never does. Each call draws anew.
  auto minds = [&] { return (level + *limit) * adapter.roll(0, 255) / 256 < *limit; };
  auto loaf = [&] {
    adapter.sayText(LOAFING[adapter.roll(0, 3)], {.atk = user});
    return LOST;
  };
  if (minds()) return {};

  if (use.mnum == RAGE) user.rage = false;
  if (user.status == "SLP" && (use.mnum == SNORE || use.mnum == SLEEP_TALK)) {
    adapter.sayText("STRINGID_KVVTIGNORESASLEEP", {.atk = user});
    return LOST;
  }
  const bool exempt = use.mnum == FOCUS_PUNCH && BattleProfile::rulesOf(use.st).obedienceFocusPunchExempt;
  // `minds` comes first so that the roll is drawn even for an exempt move.
  if (minds() && !exempt) {
    std::array<bool, 4> barred = moveLimitations(user, adapter);
    // The ordered move is barred too, so the battler must pick a different one.
    if (use.slot) barred[size_t(*use.slot - 1) & 3] = true;
    // Needed before the loop below, which would never end with every slot barred.
    if (std::ranges::find(barred, false) == barred.end()) return loaf();
    int slot;
    do {
      slot = adapter.roll(0, 3) + 1;
    } while (barred[size_t(slot - 1)]);
    adapter.sayText("STRINGID_KVVTIGNOREDORDERS", {.atk = user});
    return slot;
  }

  // One roll serves both tests. With an excess of 10, moods 0 to 9 mean a nap, 10 to 19 a hit on
  // itself, and the rest loafing. If it can't fall asleep, 0 to 9 lead to the hit as well.
  const int excess = level - *limit, mood = adapter.roll(0, 255), ability = adapter.abilityOf(user);
  if (mood < excess && user.status.empty() && ability != VITAL_SPIRIT && ability != INSOMNIA && !adapter.uproarActive()) {
    adapter.sayText("STRINGID_KVVTBEGANTONAP", {.atk = user});
    adapter.applyStatus(user, "SLP", &user, {.ignoreSafeguard = true, .force = true});
    adapter.statusAnim(user);
    adapter.sayText("STRINGID_KVVTFELLASLEEP", {.eff = user});
    return LOST;
  }
  if (mood - excess < excess) {
    adapter.sayText("STRINGID_KVVTWONTOBEY", {.atk = user});
    cancelMultiTurnMoves(user);
    selfHit(use);
    return LOST;
  }
  return loaf();
}

}  // namespace gen3
