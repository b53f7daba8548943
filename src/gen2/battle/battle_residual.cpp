// Damage that a creature takes after its own move (status, seed, curse), and what mods add at the end of a turn.
#include "gen2/battle/battle_rules.hpp"

namespace gen2 {

// Takes HP for seed, nightmare and curse in that order, and then, in a separate step, for whatever
// mods ask at the end of a turn. HP is changed before the damage event is emitted, because the
// event records the HP of that moment. Only the mod step resolves faints itself; after
// tickSeedAndCurse() that is left to the caller.
static void sapLeechSeed(Battle& b, Dez& dez) {
  // At least 1, but no more than is left: 100 maximum HP give 12, and a creature with 3 HP loses
  // 3. The opponent is healed by this capped amount.
  int drained = std::min(std::max(1, maxHpOf(dez, 8) / 8), dez.hpLeft());
  dez.hp = dez.hpLeft() - drained;
  say(b, "LEECH SEED saps %s!", battlerName(b, &dez));
  emitDamage(b, dez, drained, "ANIM_SAP")->animSide = sides::other(b.sideOf(dez));
  if (Ref<Dez> other = b.opponentOf(dez); other && other->hpLeft() > 0) heal(b, *other, drained);
}

static void loseQuarterHp(Battle& b, Dez& dez, std::string_view line) {
  int damage = std::max(1, maxHpOf(dez, 8) / 4);
  // HP stops at 0, but the event carries the full quarter: with 100 maximum and 10 left, it
  // reports 25.
  dez.hp = std::max(0, dez.hpLeft() - damage);
  say(b, line, battlerName(b, &dez));
  emitDamage(b, dez, damage, "ANIM_IN_NIGHTMARE")->animSide = b.sideOf(dez);
}

void tickSeedAndCurse(Battle& b, Dez& dez) {
  Ref<Volatile> v = dez.volatiles;
  if (!v) return;
  // HP is read anew before each effect, so a creature felled by one does not suffer the next.
  if (v->leechSeed.value_or(false) && dez.hpLeft() > 0) sapLeechSeed(b, dez);
  if (v->nightmare.value_or(false) && dez.hpLeft() > 0) loseQuarterHp(b, dez, "%s\nhas a NIGHTMARE!");
  if (v->cursed.value_or(false) && dez.hpLeft() > 0) loseQuarterHp(b, dez, "%s's hurt by the CURSE!");
}

// --- mods

static Value viewOf(const Battle& b, const Dez& dez) {
  Value types = b.speciesDef(dez)["types"];
  if (!types.isTable()) types = dez.types;
  return table({{"side", b.sideOf(dez)},
                {"name", dezName(&dez)},
                {"hp", dez.hpLeft()},
                {"maxHp", maxHpOf(dez, dez.hpLeft())},
                {"types", types.isTable() ? types : Value(list())},
                {"vanished", vanished(dez)}});
}

void applyFieldResiduals(Battle& b) {
  if (b.over || !b.game.runtime.wantsHook(events::Hook::BattleFieldResidual)) return;
  Value tokens = b.field["tokens"];
  const Value arguments[] = {events::dataOnly(table(
      {{"field", table({{"weather", b.weather ? Value(*b.weather) : Value()}, {"tokens", tokens.isTable() ? tokens : Value(table())}})},
       {"battlers", table({{"player", viewOf(b, *b.player)}, {"enemy", viewOf(b, *b.enemy)}})},
       {"turn", b.turn}}))};
  // Without an answer from a mod the result is an empty list, and the loop below does nothing.
  Value answer = b.game.runtime.call(
      events::Hook::BattleFieldResidual, [](Args) { return Results(list()); }, arguments)[0];
  bool fell = false;
  for (const events::FieldResidual& row : events::fieldResiduals(answer)) {
    Dez& dez = *b.active(row.side);
    // An earlier row may already have felled this creature.
    if (dez.hpLeft() <= 0) continue;
    if (!row.message.empty()) emit(b, "message", {}, row.message);
    payHp(b, dez, std::min(row.amount, dez.hpLeft()));
    fell |= dez.hpLeft() <= 0;
  }
  // Faints wait until all rows are paid, so that both sides can fall in the same step.
  if (fell) resolveFaints(b, true);
}

}  // namespace gen2
