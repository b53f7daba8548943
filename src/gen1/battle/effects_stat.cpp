// Effects on stats, HP and ailments: those of status moves, and the side effects of moves with power.
#include "core/ids/gen1_moves.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/damage.hpp"
#include "gen1/battle/status.hpp"

namespace gen1 {

static std::string nothingHappened(const BattleState& b) { return b.romText("_NothingHappenedText", "Nothing happened!"); }

// Only a … z are changed, by the fixed distance of 32 in ASCII. The capitals then serve as the key
// for the translated label.
static std::string labelOf(const BattleState& b, std::string_view stat) {
  std::string label = stat == "evasion" ? "EVADE" : std::string(stat);
  for (char& c : label) c = c >= 'a' && c <= 'z' ? char(c - 32) : c;
  return std::string(b.game.strings.lookup(label));
}

// Stat moves and side effects both end up here. The tests run from protection to the limits, and a
// failure in the first two leaves the battler untouched. `fromEnemy` decides whether a substitute
// or mist can block the change.
Messages MoveEffects::changeStage(BattleState& b, Gen1Battler& who, std::string_view stat, int delta, bool fromEnemy) {
  if (fromEnemy && (who.substituteHP || who.mist.value_or(false))) return Messages::failure(butItFailed(b));
  // Stages end at -6 and 6. A rise of 2 from 5 reaches 6 and counts as a change; from 6 nothing
  // moves and the move fails.
  int before = who.stage(stat), now = std::clamp(before + delta, -6, 6);
  if (now == before) return Messages::failure(nothingHappened(b));
  if (delta > 0 && DamageRules::statAtCap(b, who, stat)) {
    // A stat at its cap gets one stage less than asked for, and the text still reports that
    // nothing happened: from 0, a rise of 1 stays at 0 and a rise of 2 ends at 1.
    who.stages->set(stat, now - 1);
    return Messages::failure(nothingHappened(b));
  }
  who.stages->set(stat, now);
  Status::afterStatChange(b, who, stat, fromEnemy ? &who : &b.other(who));
  // Takes back the mark that `haze` leaves on both battlers.
  who.hazeStatReset.reset();
  // Three conditions together: the rule has to be switched on, the battle must not be a link
  // battle, and the battler must be the player's.
  if (b.ruleset.onOnlyIfTrue("badgeBoostReapplyBug") && b.kind != "link" && who.isPlayer) DamageRules::reapplyBadgeBoosts(who, stat);
  // The wording follows the change asked for, not the one made: a rise of 2 from stage 5 "greatly
  // rose", though it gained one stage.
  const char* text = delta >= 2    ? "%s's\n%s\ngreatly rose!"
                     : delta == 1  ? "%s's\n%s rose!"
                     : delta == -1 ? "%s's\n%s fell!"
                                   : "%s's\n%s\ngreatly fell!";
  return b.game.strings(text, b.displayName(who), labelOf(b, stat));
}

namespace {

using Run = std::function<Messages(EffectContext&)>;

// The lambda keeps only a view of the name, so `stat` must be a literal or other lasting text. The
// same holds for `statDown` and `statDownSide`.
Run statUp(std::string_view stat, int by) {
  return [=](EffectContext& c) { return MoveEffects::changeStage(*c.battle, *c.user, stat, by, false); };
}
Run statDown(std::string_view stat, int by) {
  // `by` is given as a positive number and negated here. The `true` lets a substitute or mist stop
  // the drop.
  return [=](EffectContext& c) { return MoveEffects::changeStage(*c.battle, *c.target, stat, -by, true); };
}

Messages lines(std::vector<std::string> made) {
  Messages messages;
  messages.lines = std::move(made);
  return messages;
}

Run statusMove(const std::string& status) {
  return [=](EffectContext& c) {
    BattleState& b = *c.battle;
    Gen1Battler& target = *c.target;
    auto unaffected = [&] { return Messages::failure(b.romText("_DidntAffectText", "It didn't affect\n%s!", c.name(target))); };
    // One ailment at a time: any present one blocks a new one. Only sleep on a sleeper has a text
    // of its own.
    if (target.dez->status) {
      if (status == "SLP" && target.dez->status == "SLP")
        return Messages::failure(b.romText("_AlreadyAsleepText", "%s's\nalready asleep!", c.name(target)));
      return unaffected();
    }
    // Here a substitute stops poison alone; sleep and paralysis go on to `inflict`.
    if (status == "PSN" && target.substituteHP) return unaffected();
    std::string id(c.move["id"].text());
    auto said =
        Status::inflict(b, target, status, {.toxic = id == moves::TOXIC, .moveType = std::string(c.move["type"].text()), .source = id});
    // No lines from `inflict` means that nothing took hold, which a status move has to report as a
    // failure.
    return said.empty() ? Messages::failure(butItFailed(b)) : lines(std::move(said));
  };
}

// `pierces` lets the confusion through a substitute: side effects pass true, the status move
// false.
Messages confuse(EffectContext& c, bool pierces) {
  BattleState& b = *c.battle;
  if (c.target->confusedTurns || (c.target->substituteHP && !pierces)) return Messages::failure(butItFailed(b));
  c.target->confusedTurns = c.rng(2, 5);
  return b.romText("_BecameConfusedText", "%s\nbecame confused!", c.name(*c.target));
}

Messages leechSeed(EffectContext& c) {
  BattleState& b = *c.battle;
  if (c.target->leechSeeded.value_or(false) || c.target->hasType(types::GRASS))
    return Messages::failure(b.romText("_EvadedAttackText", "%s\nevaded attack!", c.name(*c.target)));
  c.target->leechSeeded = true;
  return b.romText("_WasSeededText", "%s\nwas seeded!", c.name(*c.target));
}

// The cartridge compares HP byte by byte and gets it wrong: healing also fails at 255 or 511 HP below the maximum.
bool healFails(const BattleState& b, int hp, int most) {
  if (hp == most) return true;
  if (!b.ruleset.onUnlessFalse("healHpLowByteBug")) return false;
  // With a maximum of 600 (2 · 256 + 88) and 345 HP (1 · 256 + 89), the borrow is 1 and 89 - 88 -
  // 1 gives 0, so healing fails. At 344 HP the result is 255 and healing works. With equal high
  // bytes only full HP gives 0.
  int borrow = (hp >> 8) < (most >> 8);
  return (((hp & 255) - (most & 255) - borrow) & 255) == 0;
}

Messages heal(EffectContext& c) {
  BattleState& b = *c.battle;
  Gen1Battler& user = *c.user;
  int most = user.maxHP();
  if (healFails(b, user.dez->hp, most)) return Messages::failure(butItFailed(b));
  Messages messages;
  messages.hpBarFirst = true;
  if (!(c.move["id"] == moves::REST)) {
    // Half of the maximum, rounded down, and never beyond it: 30 of 101 HP becomes 80.
    user.dez->hp = std::min(most, user.dez->hp + most / 2);
  } else {
    user.dez->hp = most;
    // Called while the old ailment is still in place; the next lines overwrite it.
    Status::keepPenaltyOnCure(b, user);
    // Must be read before the status becomes "SLP", or every user would seem to have been ill.
    bool ailed = user.dez->status.has_value();
    user.dez->status = "SLP";
    // The battler and the creature each hold a counter, and both have to start at the same value.
    user.sleepTurns = user.dez->sleepTurns = 2;
    if (!Status::toxicSurvivesCure(b)) user.toxicCounter.reset();
    messages.restLead = true;
    messages.lines.push_back(ailed ? b.romText("_FellAsleepBecameHealthyText", "%s\nfell asleep and\nbecame healthy!", c.name(user))
                                   : b.romText("_StartedSleepingEffect", "%s\nstarted sleeping!", c.name(user)));
  }
  messages.lines.push_back(b.romText("_RegainedHealthText", "%s\nregained health!", c.name(user)));
  return messages;
}

// --- side effects; chances are out of 256

Run statusSide(const std::string& status, int chance) {
  return [=](EffectContext& c) {
    BattleState& b = *c.battle;
    std::string type(c.move["type"].text());
    // Comes before the roll, so a fire move thaws its target whatever its chance. It returns at
    // once, so the same hit cannot burn as well.
    if (type == types::FIRE && c.target->dez->status == "FRZ") {
      c.target->dez->status.reset();
      return Messages(b.romText("_FireDefrostedText", "Fire defrosted\n%s!", c.name(*c.target)));
    }
    // A chance of 26 is about 10%, 77 about 30%. A failed roll stays silent, since the hit itself
    // succeeded.
    if (c.rng(0, 255) >= chance) return Messages();
    return lines(Status::inflict(b, *c.target, status, {.secondary = true, .moveType = type, .source = std::string(c.move["id"].text())}));
  };
}
Run flinchSide(int chance) {
  return [=](EffectContext& c) {
    // The substitute is tested first, so behind one no random number is drawn.
    if (!c.target->substituteHP && c.rng(0, 255) < chance) c.target->flinched = true;
    return Messages();
  };
}
Run statDownSide(std::string_view stat) {
  return [=](EffectContext& c) {
    // An opponent outside link battles loses a quarter of its tries before the usual roll. 192 of
    // 256 times 85 of 256 leaves about 25%, against 33% for the player.
    if (!c.user->isPlayer && c.battle->kind != "link" && c.rng(0, 255) < 64) return Messages();
    if (c.target->substituteHP || c.rng(0, 255) >= 85) return Messages();
    // The substitute has been tested above. With `false`, mist does not stop this drop, unlike
    // that of a status move.
    return MoveEffects::changeStage(*c.battle, *c.target, stat, -1, false);
  };
}
Messages confusionSide(EffectContext& c) {
  // Tested here too, because `confuse` would answer with a failure text, and a side effect that
  // does not happen says nothing.
  if (c.target->confusedTurns || c.rng(0, 255) >= 25) return {};
  return confuse(c, true);
}

}  // namespace

void addStatEffects(std::map<std::string_view, Effect>& records) {
  auto primary = [&](std::string_view id, Run run, std::string miss = {}) {
    // The miss text doubles as the switch: moves registered without one skip the accuracy check.
    // It has to be read before `miss` is moved into the record.
    const bool checked = !miss.empty();
    records[id] = {.kind = Effect::Kind::Primary, .run = std::move(run), .accuracyChecked = checked, .missText = std::move(miss)};
  };
  auto secondary = [&](std::string_view id, Run run) { records[id] = {.kind = Effect::Kind::Secondary, .run = std::move(run)}; };
  primary("ATTACK_UP1_EFFECT", statUp("attack", 1));
  primary("ATTACK_UP2_EFFECT", statUp("attack", 2));
  primary("DEFENSE_UP1_EFFECT", statUp("defense", 1));
  primary("DEFENSE_UP2_EFFECT", statUp("defense", 2));
  primary("SPEED_UP2_EFFECT", statUp("speed", 2));
  primary("SPECIAL_UP1_EFFECT", statUp("special", 1));
  primary("SPECIAL_UP2_EFFECT", statUp("special", 2));
  primary("EVASION_UP1_EFFECT", statUp("evasion", 1));
  primary("ATTACK_DOWN1_EFFECT", statDown("attack", 1), "butItFailed");
  primary("DEFENSE_DOWN1_EFFECT", statDown("defense", 1), "butItFailed");
  primary("DEFENSE_DOWN2_EFFECT", statDown("defense", 2), "butItFailed");
  primary("SPEED_DOWN1_EFFECT", statDown("speed", 1), "butItFailed");
  primary("ACCURACY_DOWN1_EFFECT", statDown("accuracy", 1), "butItFailed");
  primary("SLEEP_EFFECT", statusMove("SLP"), "didntAffect");
  primary("POISON_EFFECT", statusMove("PSN"), "didntAffect");
  primary("PARALYZE_EFFECT", statusMove("PAR"), "didntAffect");
  primary(
      "CONFUSION_EFFECT", [](EffectContext& c) { return confuse(c, false); }, "butItFailed");
  primary("LEECH_SEED_EFFECT", leechSeed, "evadedAttack");
  primary("HEAL_EFFECT", heal);
  secondary("BURN_SIDE_EFFECT1", statusSide("BRN", 26));
  secondary("BURN_SIDE_EFFECT2", statusSide("BRN", 77));
  secondary("FREEZE_SIDE_EFFECT1", statusSide("FRZ", 26));
  secondary("PARALYZE_SIDE_EFFECT1", statusSide("PAR", 26));
  secondary("PARALYZE_SIDE_EFFECT2", statusSide("PAR", 77));
  secondary("POISON_SIDE_EFFECT1", statusSide("PSN", 52));
  secondary("POISON_SIDE_EFFECT2", statusSide("PSN", 103));
  secondary("FLINCH_SIDE_EFFECT1", flinchSide(26));
  secondary("FLINCH_SIDE_EFFECT2", flinchSide(77));
  secondary("ATTACK_DOWN_SIDE_EFFECT", statDownSide("attack"));
  secondary("DEFENSE_DOWN_SIDE_EFFECT", statDownSide("defense"));
  secondary("SPEED_DOWN_SIDE_EFFECT", statDownSide("speed"));
  secondary("SPECIAL_DOWN_SIDE_EFFECT", statDownSide("special"));
  secondary("CONFUSION_SIDE_EFFECT", confusionSide);
}

}  // namespace gen1
