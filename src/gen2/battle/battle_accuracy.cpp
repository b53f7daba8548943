// Whether a move hits, and the moves that change that.
#include "core/ids/gen2_items.hpp"
#include "core/ids/gen2_moves.hpp"
#include "gen2/battle/move_effects.hpp"

namespace gen2 {

// Decides whether a move hits, and runs the moves that influence this or guard their user.
// `accuracyRoll` starts from the move's accuracy byte, lets the weather replace it or make the hit
// certain, and offers the plain roll to mods as the default of a hook. Lock-on, identification,
// mist and the guards are flags in a creature's volatile record; reading lock-on also clears it,
// so one aim serves one query. The handlers of moves are reached through `GUARD_MOVES`.
bool consumeLockOn(Dez& defender) { return defender.volatiles && std::exchange(defender.volatiles->lockOn, std::nullopt).value_or(false); }

static bool vanillaAccuracyRoll(Battle& b, Dez& attacker, Dez& defender, const Value& accuracyRaw) {
  int accuracy = b.stagesOf(attacker).accuracy, evasion = b.stagesOf(defender).evasion;
  // Identification cancels both stages only where that does not hurt the attacker: accuracy −1
  // against evasion +2 rolls as 0 and 0, while accuracy +2 against evasion +1 stays.
  if (defender.volatiles && defender.volatiles->identified.value_or(false) && evasion >= accuracy) accuracy = evasion = 0;
  HeldEffect held = heldEffect(b, defender, "accuracy");
  int penalty = held.effect == held::HELD_BRIGHTPOWDER ? held.parameter : 0;
  return Damage::rollHit(accuracyRaw, accuracy, evasion, b.chance, b.typeChart()["battleRules"]["accuracyMultipliers"], penalty);
}

int accuracyByte(const Value& def) {
  Value raw = def["accuracyRaw"];
  // The percentage is scaled to 255 and rounded down: 70 gives 17850 / 100 = 178. A missing one
  // counts as 100 and gives 255.
  return raw.isNumber() ? raw.whole() : 255 * std::clamp(def["accuracy"].whole(100), 0, 100) / 100;  // a mod's move may only have percent
}

bool accuracyRoll(Battle& b, const Value& def, Dez& attacker, Dez& defender, std::optional<int> accuracyRaw) {
  // A value from the caller goes before the move's own, and the weather may still replace either.
  Value raw = accuracyRaw ? *accuracyRaw : accuracyByte(def);
  auto weather = Effects::weatherAccuracyOverride(weatherNow(b), def["effect"].text());
  bool sure = weather && weather->alwaysHits;
  if (weather && !sure) raw = weather->accuracyRaw;

  if (!b.game.runtime.wantsHook(events::Hook::BattleAccuracy)) return sure || vanillaAccuracyRoll(b, attacker, defender, raw);
  events::BattleAccuracy context;
  context.battle = Ref<Battle>(&b);
  context.move = def;
  context.moveId = def["id"];
  context.user = Ref<Dez>(&attacker);
  context.target = Ref<Dez>(&defender);
  context.accuracy = def["accuracy"];
  context.accuracyRaw = raw;
  context.rng = &b.chance;
  return events::ask(b.game.runtime, events::Hook::BattleAccuracy, context,
                     [&](events::BattleAccuracy& c) {
                       // A mod may have exchanged user, target or accuracy in the context, so the
                       // roll reads them from there and falls back to the real creatures. A sure
                       // hit draws no random number.
                       Dez *by = c.user.as<Dez>(), *at = c.target.as<Dez>();
                       return Results(sure || vanillaAccuracyRoll(b, by ? *by : attacker, at ? *at : defender, c.accuracyRaw));
                     })[0]
      .truthy();
}

// Only a drop caused by another creature can be blocked; raises and a creature's drops of its own
// stages go straight to `changeStage`. False after a block means that the stage is unchanged.
bool changeStageAgainstMist(Battle& b, Dez& attacker, Dez& target, std::string_view stat, int stages) {
  if (&target != &attacker && stages < 0) {
    if (target.volatiles && target.volatiles->mist.value_or(false)) {
      say(b, "%s's protected by MIST.", battlerName(b, &target));
      return false;
    }
    if (statDropBlocked(target)) return false;
  }
  return changeStage(b, target, stat, stages);
}

// --- moves

static void lockOn(const MoveUse& m) {
  if (behindSubstitute(m.target)) return failText(m.b, m.user, m.target, "DidntAffect1Text");
  // The mark sits on the target, because `consumeLockOn` looks for it on the defender.
  volatileOf(m.target).lockOn = true;
  say(m.b, "%s took aim!", m.userName());
}

static void foresight(const MoveUse& m) {
  // `misses` is asked first, so it runs even when the target is already identified.
  if (m.misses() || vanished(m.target) || volatileOf(m.target).identified.value_or(false)) return m.fail();
  volatileOf(m.target).identified = true;
  say(m.b, "%s identified %s!", m.userName(), m.targetName());
}

// `GUARD` selects the flag to set and with it the message. Both guards share `protectCount`, so
// using them in turn continues one series.
template <std::optional<bool> Volatile::*GUARD>
static void protectLike(const MoveUse& m) {
  Volatile& v = volatileOf(m.user);
  int before = v.protectCount.value_or(0);
  bool second = m.b.firstMover && *m.b.firstMover != m.b.sideOf(m.user);
  if (second || behindSubstitute(m.user) || !Effects::protectSucceeds(before, m.b.chance)) {
    // A failure ends the series, so the next attempt starts from 0 again.
    v.protectCount = 0;
    return m.fail();
  }
  v.protectCount = before + 1;
  v.*GUARD = true;
  say(m.b, GUARD == &Volatile::protect ? "%s protected itself!" : "%s braced itself!", m.userName());
}

static constexpr MoveRow GUARD_MOVES[] = {
    {effects::EFFECT_LOCK_ON, lockOn},
    {effects::EFFECT_FORESIGHT, foresight},
    {effects::EFFECT_PROTECT, protectLike<&Volatile::protect>},
    {effects::EFFECT_ENDURE, protectLike<&Volatile::endure>},
};
std::span<const MoveRow> guardMoves() { return GUARD_MOVES; }

}  // namespace gen2
