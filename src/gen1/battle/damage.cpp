/*
 * Works out whether a move hits, whether it is critical, how much it hurts and which side acts
 * first. A stat in use passes through a fixed chain: stage, then badge boosts, then the status
 * penalty; `compute`, `statAtCap` and `effectiveSpeed` all follow it, though a defending stat
 * skips the penalty. All arithmetic is in whole numbers and rounds down at each step, so the order
 * of steps changes results. Several paths return before drawing a random number, and moving such a
 * return would shift every later draw. Only `reapplyBadgeBoosts` itself writes to a battler.
 */
#include "gen1/battle/damage.hpp"

#include "base/logger.hpp"
#include "creatures/type_chart.hpp"
#include "events/contexts.hpp"
#include "gen1/battle/status.hpp"
#include "gen1/battle/type_chart.hpp"

namespace gen1 {

namespace {
struct Boost {
  std::string_view badge, stat;
};
constexpr Boost BADGE_BOOSTS[] = {{"R1_BADGE_1", "attack"}, {"R1_BADGE_3", "defense"}, {"R1_BADGE_5", "speed"}, {"R1_BADGE_7", "special"}};
// Consulted only when the caller passes no `highCrit` of its own.
constexpr std::string_view HIGH_CRITICAL[] = {"KARATE_CHOP", "RAZOR_LEAF", "CRABHAMMER", "SLASH"};

// Walks the dataset's rows, or the usual list at 9/8 if there is no table; an empty table
// therefore means no boosts at all. `visit` returns false to stop. A denominator below 1 becomes
// 1, so callers can divide by it.
void eachBoost(const Value& rows, FunctionRef<bool(std::string_view badge, std::string_view stat, int num, int den)> visit) {
  if (!rows.isTable()) {
    for (const Boost& boost : BADGE_BOOSTS)
      if (!visit(boost.badge, boost.stat, 9, 8)) return;
    return;
  }
  for (size_t i = 1; i <= rows.table()->length(); ++i) {
    const Value& row = rows.table()->get(double(i));
    if (!visit(row["badge"].text(), row["stat"].text(), row["num"].whole(9), std::max(1, row["den"].whole(8)))) return;
  }
}

bool holds(const Gen1Battler& battler, std::string_view badge) { return battler.badges && battler.badges->get(badge).truthy(); }
}  // namespace

Ref<Table> DamageRules::badgesHeld(const Table& save, const Value& rows) {
  auto held = table();
  eachBoost(rows, [&](std::string_view badge, std::string_view, int, int) {
    if (save.get("inventory")[badge].truthy()) held->set(badge, true);
    return true;
  });
  return held;
}

// The first held badge for the stat decides and ends the walk. Its boost is applied once plus the
// extra times, rounding down and capping at 999 each time: 100 with one extra becomes 112, then
// 126.
int DamageRules::applyBadgeBoost(const Gen1Battler& battler, std::string_view stat, int value) {
  if (battler.hazeStatReset.value_or(false)) return value;
  eachBoost(battler.badgeBoosts, [&](std::string_view badge, std::string_view boosted, int num, int den) {
    if (boosted != stat || !holds(battler, badge)) return true;
    for (int times = 1 + battler.badgeExtraBoosts[stat].whole(); times > 0; --times) value = std::min(999, value * num / den);
    return false;
  });
  return value;
}

int DamageRules::stagedStat(const Gen1Battler& battler, std::string_view stat) {
  int value = battler.curStats->get(stat).whole();
  return battler.rawStats[stat].truthy() ? value : Stats::applyStage(value, battler.stage(stat));
}

// The tests come first because `stagedStat` reads `curStats` without checking it.
bool DamageRules::statAtCap(const BattleState& battle, const Gen1Battler& battler, std::string_view stat) {
  if (!battle.ruleset.onUnlessFalse("statCapRollbackBug") || !battler.curStats) return false;
  if (stat == "hp" || !battler.curStats->get(stat).isNumber()) return false;
  return Status::applyPenalty(battler, stat, applyBadgeBoost(battler, stat, stagedStat(battler, stat))) == 999;
}

// The changed stat starts again with a single boost, while every other stat with a held badge
// gains one more. With the attack and speed badges, a change of defense makes both count twice.
void DamageRules::reapplyBadgeBoosts(Gen1Battler& battler, std::string_view changedStat) {
  if (!battler.badges || battler.badges->size() == 0) return;
  if (!battler.badgeExtraBoosts.isTable()) battler.badgeExtraBoosts = table();
  Table& extra = *battler.badgeExtraBoosts.table();
  eachBoost(battler.badgeBoosts, [&](std::string_view badge, std::string_view stat, int, int) {
    if (holds(battler, badge)) extra.set(stat, stat == changedStat ? 0 : extra.get(stat).whole() + 1);
    return true;
  });
}

bool DamageRules::critRoll(const Ruleset& rules, const Gen1Battler& attacker, std::string_view moveId, Random& rng,
                           std::optional<bool> highCrit) {
  int speed = rules.onUnlessFalse("critUsesBaseSpeed") ? attacker.critBaseSpeed.value_or(attacker.def["baseStats"]["speed"].whole())
                                                       : Stats::applyStage(attacker.curStats->speed, attacker.stage("speed"));
  // Capped at each doubling, so the chance stays within a byte.
  auto twice = [](int n) { return std::min(255, n * 2); };
  int chance = speed / 2;
  if (!attacker.focusEnergy.value_or(false))
    chance = twice(chance);
  else
    chance = rules.onOnlyIfTrue("focusEnergyBug") ? chance / 2 : twice(twice(twice(chance)));
  bool high = highCrit.value_or(std::find(std::begin(HIGH_CRITICAL), std::end(HIGH_CRITICAL), moveId) != std::end(HIGH_CRITICAL));
  // Base speed 100 without focus energy starts at 50 and doubles to 100; an ordinary move then
  // gets 50 of 256, a high-critical one 200 and then the cap of 255. Even 255 fails on a draw of
  // 255.
  chance = high ? twice(twice(chance)) : chance / 2;
  return rng.draw(0, 255) < chance;
}

// The result is compared with a draw from 0 to 255, so 256 can't miss. Accuracy 95 gives 242
// before stages; evasion counts as a stage of opposite sign, applied after the attacker's own.
int DamageRules::accuracyThreshold(const Ruleset& rules, const Value& move, const Gen1Battler& attacker, const Gen1Battler& defender) {
  if (attacker.xAccuracy.value_or(false)) return 256;
  int accuracy = move["accuracy"].whole(), mine = attacker.stage("accuracy"), theirs = defender.stage("evasion");
  int threshold = std::min(255, Stats::applyStage(accuracy * 255 / 100, mine));
  threshold = std::min(255, Stats::applyStage(threshold, -theirs));
  if (accuracy == 0) threshold = 0;  // an accuracy of 0 stays 0: no stage raises it to 1
  // Accuracy 100 yields only 255, which a draw of 255 still misses. Without `oneIn256Miss` it
  // becomes a sure hit, unless evasion outweighs the attacker's stage.
  return !rules.onOnlyIfTrue("oneIn256Miss") && accuracy >= 100 && mine >= theirs ? 256 : threshold;
}

bool DamageRules::accuracyRoll(const Ruleset& rules, const Value& move, const Gen1Battler& attacker, const Gen1Battler& defender,
                               Random& rng) {
  int threshold = accuracyThreshold(rules, move, attacker, defender);
  // A sure hit draws no random number.
  return threshold >= 256 || rng.draw(0, 255) < threshold;
}

bool DamageRules::isSpecial(const Value& data, std::string_view moveType) { return TypeChart::category(data, moveType) == "special"; }

// The move's own category wins over its type's, unlike in `DamageRules::isSpecial`, which knows
// only the type.
static bool isSpecialMove(const BattleState& battle, const Value& move) {
  std::string_view type = move["type"].text();
  std::string category(move["category"].text());
  if (category.empty()) category = TypeChart::category(battle.data, type);
  if (category.empty() && !type.empty())
    battle.game.runtime.reportError("base", "move type " + std::string(type) + " has no category; treated as physical");
  return category == "special";
}

// Puts `critRoll` behind a hook. The usual roll reads attacker, move and `highCrit` back from the
// context, so values changed there take effect; a `highCrit` that is no flag leaves the choice to
// the built-in list.
static bool isCritical(BattleState& battle, const Ruleset& rules, const Gen1Battler& attacker, const Value& move) {
  events::BattleCrit context;
  context.ruleset = rules.record;
  context.attacker = Ref<Gen1Battler>(const_cast<Gen1Battler*>(&attacker));
  context.moveId = move["id"];
  context.highCrit = move["highCrit"];
  context.rng = &battle.rng;
  auto usual = [&](const events::BattleCrit& c) {
    auto* who = c.attacker.as<Gen1Battler>();
    return Results(DamageRules::critRoll({Ref<Table>(c.ruleset.table())}, who ? *who : attacker, c.moveId.text(), battle.rng,
                                         c.highCrit.isFlag() ? std::optional(c.highCrit.truthy()) : std::nullopt));
  };
  return ask(battle.game.runtime, events::Hook::BattleCrit, context, usual)[0].truthy();
}

Damage DamageRules::compute(BattleState& battle, const Gen1Battler& attacker, const Gen1Battler& defender, const Value& move,
                            const Options& options) {
  int power = move["power"].whole();
  // Returns ahead of the critical roll, so a move without power draws nothing.
  if (power <= 0 || move["category"] == "status") return {.amount = 0};
  const Ruleset& rules = options.ruleset ? *options.ruleset : battle.ruleset;
  bool crit = options.forceCrit ? *options.forceCrit : isCritical(battle, rules, attacker, move);

  bool special = isSpecialMove(battle, move);
  std::string_view offence = special ? "special" : "attack", guard = special ? "special" : "defense";
  int attack = attacker.curStats->get(offence).whole(), defense = defender.curStats->get(guard).whole();
  // Under `critIgnoresStages` a critical hit keeps the plain `curStats` on both sides: no stages,
  // badges, penalty or screens.
  if (!crit || !rules.onOnlyIfTrue("critIgnoresStages")) {
    attack = Status::applyPenalty(attacker, offence, applyBadgeBoost(attacker, offence, stagedStat(attacker, offence)));
    defense = applyBadgeBoost(defender, guard, stagedStat(defender, guard));
    // A typeless hit meets no screen unless the caller names a battler for it.
    const Gen1Battler* screens = options.screens ? options.screens : options.typeless ? nullptr : &defender;
    if (!crit && screens && (special ? screens->lightScreen : screens->reflect).value_or(false)) defense *= 2;
  }
  // If either stat exceeds 255, both are quartered, which roughly keeps their ratio: 300 against
  // 120 becomes 75 against 30.
  if (attack > 255 || defense > 255) {
    attack = std::max(1, attack / 4);
    defense = std::max(1, defense / 4);
  }
  if (options.explode) defense = std::max(1, defense / 2);

  int level = attacker.dez->level * (crit ? 2 : 1);
  int64_t base = 2 * level / 5 + 2;
  // Level 50, power 80 and equal stats of 100 give a base of 22, then 35, and 37 with the final 2.
  // A critical hit doubles the level, so the base becomes 42. The cap of 997 keeps the sum at 999,
  // and the 64-bit base keeps the product from overflowing before it.
  int damage = int(std::min<int64_t>(base * power * attack / std::max(1, defense) / 50, 997)) + 2;
  DamageInfo info{.crit = crit};
  // A typeless hit skips all of this, the random spread included.
  if (!options.typeless) {
    std::string_view type = move["type"].text();
    if (attacker.hasType(type)) damage = damage * 3 / 2;
    info.typeMult = TypeChart::effectiveness(battle.data, type, defender.curTypes);
    if (info.typeMult == 0) return {.amount = 0, .info = {.typeMult = 0}};
    // Each matching row is applied and rounded separately, so `typeMult` can't replace the walk:
    // 55 against two halving types becomes 27, then 13.
    creatures::TypeChart::rows(battle.data->get("type_chart")["matchups"], type, defender.curTypes,
                               [&](int multiplier) { damage = damage * multiplier / 10; });
    // Small damage can round away without immunity: 2 halved twice is 1, then 0.
    if (damage == 0) {
      if (rules.onUnlessFalse("zeroDamageMiss")) return {.amount = 0, .info = {.crit = crit, .typeMult = info.typeMult, .missed = true}};
      damage = 1;
    }
    // With the default bounds 55 ends between 46 and 55. Damage of 1 takes no draw.
    if (damage > 1) damage = damage * battle.rng.draw(rules.number("randMin", 217), rules.number("randMax", 255)) / 255;
  }
  return {.amount = std::max(1, damage), .info = info};
}

int TurnOrder::effectiveSpeed(const Gen1Battler& battler) {
  return Status::applyPenalty(battler, "speed", DamageRules::applyBadgeBoost(battler, "speed", DamageRules::stagedStat(battler, "speed")));
}

// A number in the move's row overrides the built-in cases; an action that is no move gets 0.
static int priorityOf(const Value& move) {
  if (Value own = move["priority"]; own.isNumber()) return own.whole();
  return move["id"] == "QUICK_ATTACK" ? 1 : move["id"] == "COUNTER" ? -1 : 0;
}

// True means `a` goes first. Speed counts only at equal priority, and a random number is drawn
// only if speed ties as well. Swapping the two battlers and setting `invertTie` makes the same
// draw pick the same battler.
bool TurnOrder::firstMover(const Gen1Battler& a, const Value& aMove, const Gen1Battler& b, const Value& bMove, Random& rng,
                           bool invertTie) {
  int first = priorityOf(aMove), second = priorityOf(bMove);
  if (first == second) {
    first = effectiveSpeed(a);
    second = effectiveSpeed(b);
  }
  if (first != second) return first > second;
  return (rng.draw(0, 1) == 0) != invertTie;
}

}  // namespace gen1
