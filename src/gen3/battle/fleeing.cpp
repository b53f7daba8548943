// Whether a battler may run or be switched out, and whether running away succeeds.
#include "events/contexts.hpp"
#include "gen3/battle/abilities.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/facility.hpp"
#include "gen3/battle/held_items.hpp"
#include "gen3/battle/kinds.hpp"
#include "gen3/battle/positions.hpp"

namespace gen3 {

// One of the three is enough. A trap counter that was never set counts as zero, and so does not
// hold the battler.
static bool isHeld(const Gen3Battler& who) { return who.expTrapped || who.expTrapTurns.value_or(0) > 0 || who.expIngrain; }
// The item is asked for with the occasion "run", so an enigma berry or a mod can grant or take
// away this escape.
static bool alwaysEscapes(Adapter& adapter, const Gen3Battler& who) {
  return held::has(who, held::CAN_ALWAYS_RUN, adapter.st, "run") || adapter.abilityOf(who) == RUN_AWAY;
}

// An empty `Refusal` means that the battler may go. The order of the tests is the rule: an item or
// ability that always escapes is tested before blockers and traps, and so overrides both. It does
// not help against a trainer, because that test comes earlier still.
Refusal canRun(Adapter& adapter, Gen3Battler& who) {
  const Gen3BattleState& st = adapter.st;
  auto refuse = [&](std::string_view line, const BattleTextFill& fill = {}) { return Refusal{true, st.env->texts.get(line, st, fill)}; };
  if (st.link || (!st.wild && (hasKind(st, "frontier") || hasKind(st, "trainerHill")))) return {};  // giving up, after a question
  if (!st.wild) return refuse("STRINGID_NORUNNINGFROMTRAINERS");
  if (alwaysEscapes(adapter, who)) return {};
  if (const auto blocker = abilities::escapeBlocker(adapter, who))
    return refuse("STRINGID_PREVENTSESCAPE", {.scrActive = blocker->who, .scrActiveAbility = blocker->ability});
  if (isHeld(who) || st.kinds->get("firstBattle") == "rescue") return refuse("STRINGID_CANTESCAPE");
  return {};
}

// A facility speaks first, and its text refuses at once; without one the ordinary tests follow.
// Unlike `canRun`, this does not ask `alwaysEscapes`: a trapped battler with such an item may run
// from a wild foe but not be switched out.
Refusal canSwitch(Adapter& adapter, Gen3Battler& who) {
  Gen3BattleState& st = adapter.st;
  // `otherwise` stands in where the text tables give an empty line, so that a refusal still has
  // something to show.
  auto refuse = [&](std::string_view line, const BattleTextFill& fill, const std::string& otherwise) {
    const std::string text = st.env->texts.get(line, st, fill);
    return Refusal{true, text.empty() ? otherwise : text};
  };
  if (st.facility)
    if (const auto text = st.facility->refuseSwitch(st, adapter, who)) return {true, *text};
  if (isHeld(who)) {
    const std::string name = displayName(st, &who);
    return refuse("gText_KvvtCantSwitchOut", {.stringVars = {name}}, name + " can't be switched out!");
  }
  if (const auto blocker = abilities::escapeBlocker(adapter, who))
    return refuse("gText_KvvtsXPreventsSwitching",
                  {.buff1 = prefixedName(st, blocker->who->side, displayName(st, blocker->who)), .lastAbility = blocker->ability},
                  "Can't escape!");
  return {};
}

// By the speed stats alone: neither stages nor items count. Each attempt makes the next one likelier, until the sum wraps at 256.
static bool rollEscape(Adapter& adapter, int speed, int foes) {
  const Gen3BattleState& st = adapter.st;
  if (st.isDouble) return false;
  // Being at least as fast is a sure escape, except in the pyramid, where even a faster battler
  // has to roll.
  if (speed >= foes && !st.pyramid) return true;
  const int ease = st.facility ? st.facility->runMultiplier() : 128;
  // With speed 40 against 60 and an ease of 128, the first attempt gives 40 * 128 / 60 = 85, the
  // second 115. The seventh gives 85 + 180 = 265, which wraps to 9. The 64-bit product cannot
  // overflow, and `max` keeps a foe's speed of 0 from dividing by zero.
  const int64_t chance = (int64_t(speed) * ease / std::max(1, foes) + int64_t(30) * st.fleeAttempts) % 256;  // mods may set any speed
  return chance > adapter.roll(0, 255);
}

// The sure ways out, by item, by ability or from a ghost, return before mods are asked and before
// the attempt is counted. Only what is left goes through the hook and the roll.
bool tryFlee(Adapter& adapter, Gen3Battler& who) {
  Gen3BattleState& st = adapter.st;
  if (!st.wild) {
    adapter.sayText("STRINGID_NORUNNINGFROMTRAINERS");
    return false;
  }
  if (held::has(who, held::CAN_ALWAYS_RUN, st, "run")) {
    adapter.playAnim("general", "SMOKEBALL_ESCAPE", &who, &who);
    adapter.sayText("STRINGID_KVVTFLEDUSINGITS", {.atk = who, .lastItem = int(who.item)});
    return true;
  }
  if (adapter.abilityOf(who) == RUN_AWAY) {
    adapter.sayText("STRINGID_KVVTFLEDUSING", {.atk = who, .atkAbility = RUN_AWAY});
    return true;
  }
  if (st.ghostBattle && who.side == Side::Player) {
    adapter.sayText("STRINGID_GOTAWAYSAFELY");
    return true;
  }

  const Gen3Battler* foe = adapter.foeOf(who);
  events::BattleRun context;
  context.battle = Ref<Gen3BattleState>(&st);
  context.battler = Ref<Gen3Battler>(&who);
  context.pSpd = who.dez->speed;
  // Without a foe its speed is 0, so outside the pyramid and double battles the usual rule lets
  // the battler go.
  context.eSpd = foe && foe->dez ? foe->dez->speed : 0;
  context.attempts = st.fleeAttempts;
  context.rng = st.rng;
  // The usual rule reads both speeds from the context that it is handed, not from the battlers, so
  // speeds changed there count in the roll.
  auto usual = [&](events::BattleRun& c) { return Results(rollEscape(adapter, c.pSpd.whole(), c.eSpd.whole())); };
  const bool away = events::ask(st.env->mods, events::Hook::BattleRun, context, usual)[0].truthy();
  // Counted only after the roll, so that the first attempt gets no bonus from itself.
  ++st.fleeAttempts;
  if (away) {
    adapter.sayText("STRINGID_GOTAWAYSAFELY");
    return true;
  }
  // A failed attempt has used up the turn, so effects that last only until the battler's next
  // action, or need the same move in a row, end here.
  who.expDestinyBond = who.expGrudge = false;
  who.expFuryCutter = 0;
  adapter.sayText("STRINGID_CANTESCAPE2");
  return false;
}

}  // namespace gen3
