// Changing stat stages: what prevents it, the animation, and the messages.
#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/advice.hpp"
#include "gen3/battle/secondary.hpp"

namespace gen3 {

// Tells without a text what `prevented` tests for the change itself. multiStatAnim asks this
// first, so a protection added to one and not the other would make animation and result differ.
bool isStatProtected(const Adapter& adapter, const Gen3Battler& who, Stat stat) {
  const int ability = adapter.abilityOf(who);
  return adapter.ownSide(who).expMistTurns.value_or(0) > 0 || ability == CLEAR_BODY || ability == WHITE_SMOKE ||
         (ability == KEEN_EYE && stat == Stat::Accuracy) || (ability == HYPER_CUTTER && stat == Stat::Attack);
}

int statAnimArg(Stat stat, int delta) {
  constexpr int PLUS1 = 15, PLUS2 = 39, MINUS1 = 22, MINUS2 = 46;
  // The stat's number is added to a base for direction and strength: SpAtk is 3, so a fall by two
  // stages gives 46 + 3 = 49.
  return int(stat) + (delta >= 2 ? PLUS2 : delta == 1 ? PLUS1 : delta <= -2 ? MINUS2 : MINUS1);
}

int multiStatAnim(Adapter& adapter, Gen3Battler& who, std::span<const Stat> stats, int delta, bool cantPrevent) {
  constexpr int PLUS1 = 55, PLUS2 = 56, MINUS1 = 57, MINUS2 = 58;
  int count = 0;
  Stat last{};
  for (Stat stat : stats) {
    const int stage = (*who.stages)[stat];
    // Protection matters for a fall alone, and `cantPrevent` passes over it. A stat at its limit
    // doesn't count in either direction.
    if (delta < 0 ? stage > -Stages::LIMIT && (cantPrevent || !isStatProtected(adapter, who, stat)) : stage < Stages::LIMIT) {
      ++count;
      last = stat;
    }
  }
  if (!count) return 0;
  const int all = delta >= 2 ? PLUS2 : delta == 1 ? PLUS1 : delta <= -2 ? MINUS2 : MINUS1;
  // One changing stat gets its own animation, several share a common one. If five should rise and
  // four are at the limit, the fifth's own is played.
  adapter.playAnim("general", "STATS_CHANGE", &who, &who, count > 1 ? all : statAnimArg(last, delta));
  return count;
}

std::string statName(const Adapter& adapter, Stat stat) {
  static constexpr std::string_view KEYS[] = {"attack", "defense", "speed", "spAtk", "spDef", "accuracy", "evasion"};
  BattleTexts& texts = adapter.st.env->texts;
  // Entries lie one above the numbers of `Stat`: Speed is 2 and reads entry 3.
  return texts.keysOnly() ? std::string(KEYS[int(stat)]) : texts.entry("gStatNamesTable", int(stat) + 1);
}

// The word for "sharply" with its verb. In some languages the verb follows, in others the phrase already contains it.
std::string sharpChange(const Adapter& adapter, std::string_view sharp, std::string_view plain) {
  BattleTexts& texts = adapter.st.env->texts;
  const std::string how = texts.get(sharp, adapter.st, {});
  // A trailing space, plain or full-width, shows that the verb is still to come.
  const bool goesOn = how.ends_with(' ') || how.ends_with("\u3000");
  return goesOn ? how + texts.get(plain, adapter.st, {}) : how;
}

static void sayStageChange(Adapter& adapter, Gen3Battler& who, Stat stat, int delta, bool user) {
  const std::string_view line = delta > 0 ? user ? "STRINGID_ATTACKERSSTATROSE" : "STRINGID_DEFENDERSSTATROSE"
                                : user    ? "STRINGID_ATTACKERSSTATFELL"
                                          : "STRINGID_DEFENDERSSTATFELL";
  if (adapter.st.env->texts.keysOnly()) {
    // Without real texts the raw stat and delta are handed on in place of words.
    adapter.sayText(line, {.atk = who, .def = who, .stat = stat, .delta = delta});
    return;
  }
  const std::string_view plain = delta > 0 ? "STRINGID_STATROSE" : "STRINGID_STATFELL";
  const std::string how = delta >= 2    ? sharpChange(adapter, "STRINGID_STATSHARPLY", plain)
                          : delta <= -2 ? sharpChange(adapter, "STRINGID_STATHARSHLY", plain)
                                        : adapter.st.env->texts.get(plain, adapter.st, {});
  // `who` fills both roles, because the line may name either the attacker or the defender.
  adapter.sayText(line, {.atk = who, .def = who, .buff1 = statName(adapter, stat), .buff2 = how});
}

// Says, once a turn, why a stat cannot be lowered; false: it can.
static bool prevented(Adapter& adapter, Gen3Battler& who, Stat stat, const StageOptions& options) {
  const int ability = adapter.abilityOf(who);
  auto once = [&](std::string_view line, const BattleTextFill& fill) {
    if (options.allowPtr && !who.statLoweredMsg) {
      who.statLoweredMsg = true;
      adapter.sayText(line, fill);
    }
    // The stage is protected whether or not a text was said; the mark on the battler silences
    // repeats until clearTurnFlags removes it.
    return true;
  };
  // `curse` passes over Mist, Clear Body and White Smoke, but not over the two abilities tested
  // next.
  if (!options.certain && !options.curse) {
    if (adapter.ownSide(who).expMistTurns.value_or(0) > 0) return once("STRINGID_KVVTPROTECTEDBYMIST", {.scrActive = who});
    if (ability == CLEAR_BODY || ability == WHITE_SMOKE)
      return once("STRINGID_KVVTPREVENTSSTATLOSSWITH", {.scrActive = who, .scrActiveAbility = ability});
  }
  if (!options.certain && ((ability == KEEN_EYE && stat == Stat::Accuracy) || (ability == HYPER_CUTTER && stat == Stat::Attack))) {
    if (options.allowPtr)
      adapter.sayText("STRINGID_KVVTSXPREVENTSYLOSS", {.scrActive = who, .buff1 = statName(adapter, stat), .scrActiveAbility = ability});
    return true;
  }
  // Shield Dust works silently, and against changes that neither carry `allowPtr` nor fall on the
  // user. `certain` doesn't get past it.
  return ability == SHIELD_DUST && !options.allowPtr && !options.user;
}

StageChange changeStat(Adapter& adapter, Gen3Battler& who, Stat stat, int delta, const StageOptions& options) {
  int& stage = (*who.stages)[stat];
  // Prevention is asked before the limit, so a protected stat at the bottom gives Blocked and not
  // Wont.
  if (delta < 0 && prevented(adapter, who, stat, options)) return StageChange::Blocked;
  if (delta < 0 ? stage <= -Stages::LIMIT : stage >= Stages::LIMIT) {
    if (!options.noMsg)
      adapter.sayText(delta < 0 ? "STRINGID_STATSWONTDECREASE" : "STRINGID_STATSWONTINCREASE",
                      {.atk = who, .def = who, .buff1 = statName(adapter, stat)});
    return StageChange::Wont;
  }
  const int before = stage;
  // One stage above the bottom, a fall by two moves one. The event below reports that real step of
  // -1, while animation and text go by the requested -2.
  stage = std::clamp(stage + delta, -Stages::LIMIT, Stages::LIMIT);
  if (adapter.st.env->texts.keysOnly())
    adapter.push({.kind = BattleEvent::Kind::Stage, .side = who.side, .battler = who.id, .stat = stat, .delta = stage - before});
  if (!options.noAnim) adapter.playAnim("general", "STATS_CHANGE", &who, &who, statAnimArg(stat, delta));
  // Leaving here also skips the advice further down.
  if (options.noMsg) return StageChange::Worked;
  sayStageChange(adapter, who, stat, delta, options.user);
  // The advice is about lowering an opponent's stats, so a fall on the player's side doesn't bring
  // it up.
  if (delta < 0 && who.side == Side::Enemy)
    advice::sayOnce(adapter.st, advice::STAT_CHG, "loweringStats",
                    [&](const std::string& text, std::string_view id) { adapter.say(text, id); });
  return StageChange::Worked;
}

}  // namespace gen3
