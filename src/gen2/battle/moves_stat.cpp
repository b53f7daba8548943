// Moves that change stages, cure a party, or act on the move that the target used last.
#include "core/ids/gen2_items.hpp"
#include "core/ids/gen2_moves.hpp"
#include "gen2/battle/move_effects.hpp"

namespace gen2 {

static void resetStats(const MoveUse& m) {
  // Both sides get new objects, so a Stages reference taken earlier no longer belongs to the
  // battle.
  for (std::string_view side : {sides::PLAYER, sides::ENEMY}) m.b.stages->of(side) = make<Stages>();
  moveText(m.b, "EliminatedStatsText", m.user, &m.target);
}

static void psychUp(const MoveUse& m) {
  Stages& stages = m.b.stagesOf(m.target);
  // Fails if the target has no changes, even when the user has some that a copy would wipe out.
  if (stages.sameFields(Stages())) return m.fail();
  m.b.stagesOf(m.user).copyFrom(stages);
  say(m.b, "%s\ncopied the stat\fchanges of\n%s!", m.userName(), m.targetName());
}

static void swagger(const MoveUse& m) {
  // A target whose attack is at the cap is not confused either: the whole move fails.
  if (m.misses() || m.b.stagesOf(m.target).attack >= Effects::MAX_STAGE)
    return failText(m.b, m.user, m.target, "AttackMissedText", "AttackMissed2Text");
  changeStage(m.b, m.target, "attack", 2);
  bool immune = heldEffect(m.b, m.target, "confuse").effect == held::HELD_PREVENT_CONFUSE;
  // These cases are sorted out here so that the move ends quietly after the raise. applyConfusion
  // would announce SAFEGUARD or a confusion that is already there.
  if (immune || safeguarded(m.b, m.target) || behindSubstitute(m.target) || volatileOf(m.target).confuseCount) return;
  applyConfusion(m.b, m.target, {}, &m.user);
}

static void focusEnergy(const MoveUse& m) {
  Volatile& v = volatileOf(m.user);
  if (v.focusEnergy.value_or(false)) return m.fail();
  v.focusEnergy = true;
  emit(m.b, "text-pause");
  say(m.b, "%s's\ngetting pumped!", m.userName());
}

static void healBell(const MoveUse& m) {
  Volatile& v = volatileOf(m.user);
  // Must come before the cure, which wipes toxicCounter. applyStatus uses the kept number to turn
  // a later POISON back into TOXIC. Other party members lose their counter for good.
  if (m.user.status == statuses::TOXIC) v.toxicKept = m.user.toxicCounter.value_or(1);
  Table& party = m.b.partyOf(m.user);
  // Places in a party count from 1, and an empty place is skipped.
  for (int place = 1; place <= int(party.length()); ++place)
    if (Ref<Dez> dez = Dez::at(party, place)) cureStatus(*dez);
  // Does not rely on the user being among the party's objects; curing twice changes nothing.
  cureStatus(m.user);
  // A nightmare needs sleep, which has just ended.
  v.nightmare.reset();
  emitStatus(m.b, m.user);
  moveText(m.b, "BellChimedText", m.user);
}

static void destinyBond(const MoveUse& m) {
  volatileOf(m.user).destinyBond = true;
  moveText(m.b, "DestinyBondEffectText", m.user);
}

static void nightmare(const MoveUse& m) {
  Volatile& v = volatileOf(m.target);
  // A target that wakes later loses the nightmare in sleepOn.
  if (vanished(m.target) || behindSubstitute(m.target) || m.target.status != statuses::SLEEP || v.nightmare.value_or(false))
    return m.fail();
  v.nightmare = true;
  say(m.b, "%s\nstarted to have a\vNIGHTMARE!", m.targetName());
}

// --- the target's last move

static MoveEntry* usableMove(const Dez& dez, const std::optional<std::string>& id) {
  // Null stands for no last move, STRUGGLE, a move the creature does not have, or one without PP.
  // The pointer leads into the creature's own entry, which lets spite lower the PP through it.
  MoveEntry* move = id && *id != moves::STRUGGLE ? findMove(dez, *id) : nullptr;
  return move && move->pp > 0 ? move : nullptr;
}

static void encore(const MoveUse& m) {
  Volatile& v = volatileOf(m.target);
  // Falls back to lastMoveKept when lastMove is empty; disable and spite do not.
  const MoveEntry* last = usableMove(m.target, v.lastMove ? v.lastMove : v.lastMoveKept);
  // A running encore is neither replaced nor extended.
  if (!last || v.encore || Effects::encoreBlocked(last->id)) return failText(m.b, m.user, m.target, "DidntAffect1Text", "DidntAffect2Text");
  v.encore = last->id;
  v.encoreTurns = Effects::encoreTurns(m.b.chance);
  say(m.b, "%s got an ENCORE!", m.targetName());
}

static void disable(const MoveUse& m) {
  Volatile& v = volatileOf(m.target);
  const MoveEntry* last = usableMove(m.target, v.lastMove);
  // One move at a time can be disabled, and a second use does not renew the count.
  if (!last || v.disabled) return m.fail();
  v.disabled = last->id;
  v.disabledTurns = Effects::disableTurns(m.b.chance);
  say(m.b, "%s's %s was disabled!", m.targetName(), moveName(m.b, last->id));
}

static void spite(const MoveUse& m) {
  // A miss is treated like a missing move, so both give the same line.
  MoveEntry* last = m.misses() ? nullptr : usableMove(m.target, volatileOf(m.target).lastMove);
  if (!last) return m.failWith("It didn't affect %s!", m.targetName());
  // The roll gives 2 to 5, held to what is left: with 3 PP and a roll of 5, 3 are taken.
  // usableMove promises at least 1 PP, so the line never reports 0.
  int taken = std::min(last->pp, m.b.random(4) + 2);
  last->pp -= taken;
  say(m.b, "%s's %s was reduced by %d!", m.targetName(), moveName(m.b, last->id), taken);
}

static constexpr MoveRow STAT_MOVES[] = {
    {effects::EFFECT_RESET_STATS, resetStats}, {effects::EFFECT_PSYCH_UP, psychUp},
    {effects::EFFECT_SWAGGER, swagger},        {effects::EFFECT_FOCUS_ENERGY, focusEnergy},
    {effects::EFFECT_HEAL_BELL, healBell},     {effects::EFFECT_DESTINY_BOND, destinyBond},
    {effects::EFFECT_NIGHTMARE, nightmare},    {effects::EFFECT_ENCORE, encore},
    {effects::EFFECT_DISABLE, disable},        {effects::EFFECT_SPITE, spite},
};
// The array is static, so the span stays valid for the whole run.
std::span<const MoveRow> statMoves() { return STAT_MOVES; }

}  // namespace gen2
