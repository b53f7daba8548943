// A single hit, and every other change of HP or stages by a move.
#include <stdexcept>

#include "core/ids/gen2_items.hpp"
#include "core/ids/gen2_moves.hpp"
#include "core/ids/gen2_species.hpp"
#include "gen2/battle/battle_rules.hpp"
#include "gen2/battle/effects.hpp"

namespace gen2 {

// --- the input of the damage formula

// Items that work for a single species.
struct SpeciesItem {
  std::string_view item, species;
  bool own;  // the creature's real species counts, not the one it has transformed into
};
// One row stands for one pair of item and species, so an item that serves two species has two
// rows, and holdsOwnItem is content with any row that matches.
static constexpr SpeciesItem SPECIES_ITEMS[] = {
    {items::LUCKY_PUNCH, species::DEZ_113, false}, {items::STICK, species::DEZ_083, false},
    {items::THICK_CLUB, species::DEZ_104, true},   {items::THICK_CLUB, species::DEZ_105, true},
    {items::LIGHT_BALL, species::DEZ_025, true},   {items::METAL_POWDER, species::DEZ_132, true},
};

// An empty hand or another item ends the check at once. After that the species must match too: by
// partySpecies for the rows marked own, where a transformation does not count, and by the current
// species for the others.
bool holdsOwnItem(const Dez& dez, std::string_view item) {
  if (dez.item != item) return false;
  return std::ranges::any_of(SPECIES_ITEMS, [&](const SpeciesItem& row) {
    return row.item == item && row.species == (row.own ? partySpecies(dez) : dez.species);
  });
}

// The effect name is compared piece by piece with HELD_, the type and _BOOST, so no string has to
// be built. For FIRE that means HELD_FIRE_BOOST, 5 + 4 + 6 = 15 characters. An effect that does
// not fit gives 0 percent.
int typeBoostPercent(const HeldEffect& held, std::string_view moveType) {
  std::string_view name = moveType == types::PSYCHIC_TYPE ? "PSYCHIC" : moveType, effect = held.effect.text();
  constexpr std::string_view BEFORE = "HELD_", BEHIND = "_BOOST";
  // The size is tested first. It keeps the substr below within the text and stops a short effect
  // from matching with its beginning and end overlapping.
  bool fits = effect.size() == BEFORE.size() + name.size() + BEHIND.size() && effect.starts_with(BEFORE) && effect.ends_with(BEHIND) &&
              effect.substr(BEFORE.size(), name.size()) == name;
  return fits ? held.parameter : 0;
}

// A link battle counts as not fixed, whatever the active edition says.
bool reflectOverflowFixed(const Battle& b) { return !b.linkBattle && b.game.services.versions.active().fixed("reflectOverflow"); }

// Without stats the four values stay as the side was made with. Types and the status penalty are
// not set here; fillRequest adds them afterwards.
void fillSide(Battle& b, const Dez& dez, DamageSide& side) {
  if (dez.stats) {
    side.attack = dez.stats->attack;
    side.defense = dez.stats->defense;
    side.specialAttack = dez.stats->specialAttack;
    side.specialDefense = dez.stats->specialDefense;
  }
  side.stages = b.stages->of(b.sideOf(dez));
  side.badgeStatBoosts = battleBadgeBoosts(b, dez);
}

// EFFECT_REVERSAL leaves before a random number is drawn and before the hook is asked, so a mod
// cannot turn such a hit critical through BattleCrit.
static bool rollsCritical(Battle& b, Dez& attacker, const Value& def, std::string_view moveId, const HeldEffect& held, const Value& rules) {
  if (def["effect"] == effects::EFFECT_REVERSAL) return false;
  bool highCrit = rules["highCriticalMoves"][moveId].truthy();
  // Four things feed the level: the focusEnergy flag, a move from the highCriticalMoves table, the
  // held effect, and one of the two species items, which adds nothing in the hands of another
  // species.
  int level =
      Damage::criticalLevel({.focusEnergy = attacker.volatiles && attacker.volatiles->focusEnergy.value_or(false),
                             .highCritMove = highCrit,
                             .scopeLens = held.effect == held::HELD_CRITICAL_UP,
                             .speciesItemBonus = holdsOwnItem(attacker, items::LUCKY_PUNCH) || holdsOwnItem(attacker, items::STICK)});
  Value chances = rules["criticalChances"];
  // With nobody listening, the context is not built and the roll is made directly.
  if (!b.game.runtime.wantsHook(events::Hook::BattleCrit)) return Damage::rollCritical(level, b.chance, chances);
  events::BattleCrit context;
  context.battle = Ref<Battle>(&b);
  context.attacker = Ref<Dez>(&attacker);
  context.moveId = moveId;
  context.highCrit = highCrit;
  context.criticalLevel = level;
  context.rng = &b.chance;
  // The built-in roll reads the level back from the context, so a listener can change it and still
  // leave the roll to the game. A level that was removed counts as 0.
  return events::ask(
             b.game.runtime, events::Hook::BattleCrit, context,
             [&](events::BattleCrit& c) { return Results(Damage::rollCritical(c.criticalLevel.value_or(0), b.chance, chances)); })[0]
      .truthy();
}

// PRESENT: the handheld left the wrong numbers in its registers, types in place of stats.
static void mixUpPresent(Battle& b, DamageRequest& r) {
  // The entry at 2 is taken, and the one at 1 stands in when there is no second type.
  auto indexOf = [&](const Value& types) {
    const Value last = types[2].isNone() ? types[1] : types[2];
    return r.types[last.text()]["index"].whole();  // a mod's type has no index and counts as the first of the table
  };
  // The attacker's type index serves as the defense, unless the move has one of the attacker's own
  // types. Then the last damage takes its place.
  int defense = indexOf(r.attacker->types);
  if (lists(r.attacker->types, r.moveType)) {
    defense = b.moveRuleLastDamage;
    if (r.badgeTypeBoost) defense += std::max(1, defense / 8);
    // Halved, then cut to one byte. A last damage of 600 with the badge boost is 600 + 75 = 675,
    // half of it 337, and 337 % 256 = 81. A value of 512 would end at 0, which is why the defense
    // is raised to at least 1 below.
    defense = defense / 2 % 256;
  }
  r.level = indexOf(r.defender->types);
  // Both attack values get the same number, as both defense values do below, so it makes no
  // difference whether the move is physical or special.
  r.attacker->attack = r.attacker->specialAttack = Damage::typeMultiplier(r.moveType, r.defender->types, r.matchups);
  r.defender->defense = r.defender->specialDefense = std::max(1, defense);
  // The replaced numbers are no real stats, so stages, badge boosts and the status penalty must
  // not be applied to them. The doubling items and the screen are switched off below for the same
  // reason.
  for (DamageSide* side : {r.attacker.get(), r.defender.get()}) {
    side->stages = nullptr;
    side->badgeStatBoosts = nullptr;
    side->attackPenalty.clear();
  }
  r.attackDoubled = r.metalPowder = r.screen = false;
}

// Gathers all that the formula needs except the critical flag, which hitOnce sets afterwards. The
// sides must be filled before PRESENT is handled, because that step overwrites their stats and the
// level.
static void fillRequest(Battle& b, Dez& attacker, Dez& defender, const Value& def, const HitOptions& options, const HeldEffect& held,
                        DamageRequest& r) {
  std::string_view effect = def["effect"].text();
  r.level = attacker.level;
  // A power given by the caller wins over the one in the move's data.
  r.power = options.power.value_or(def["power"].whole());
  r.moveType = def["type"].text();
  r.types = b.typeChart()["types"];
  r.matchups = matchupsAgainst(b, defender);
  bool physical = Damage::isPhysical(r.types, r.moveType);

  fillSide(b, attacker, *r.attacker);
  fillSide(b, defender, *r.defender);
  r.attacker->types = battlerTypes(b, attacker);
  r.defender->types = battlerTypes(b, defender);
  // A penalty on another stat is ignored here. The pair is a fraction: a div of 2 gives 1/2, and a
  // missing div or one below 1 gives 1/1, which changes nothing.
  if (Value penalty = statusRecordFor(b.data, attacker.status)["statPenalty"]; penalty["stat"] == "attack")
    r.attacker->attackPenalty = {1, std::max(1, penalty["div"].whole(1))};

  r.itemBoostPercent = typeBoostPercent(held, r.moveType);
  // Which item can double the attack depends on the move: THICK_CLUB for a physical one,
  // LIGHT_BALL for a special one. Either must be held by its own species.
  r.attackDoubled = holdsOwnItem(attacker, physical ? items::THICK_CLUB : items::LIGHT_BALL);
  r.metalPowder = holdsOwnItem(defender, items::METAL_POWDER);
  // The value is in tenths despite its name: a modifier of 1.5 becomes 15, and 1 becomes 10.
  r.weatherPercent = int(Effects::weatherModifier(weatherNow(b), r.moveType, effect) * 10);
  r.badgeTypeBoost = badgeTypeBoost(b, attacker, r.moveType);
  r.screen = screenActive(b, defender, physical);
  r.defenseHalved = effect == effects::EFFECT_SELFDESTRUCT;
  r.reflectOverflowFixed = reflectOverflowFixed(b);
  r.skipStab = options.moveId == moves::STRUGGLE;
  r.noVariation = effect == effects::EFFECT_REVERSAL;
  r.damageMultiplier = options.damageMultiplier;
  r.rageMultiplier = options.rageMultiplier;
  r.finalMultiplier = options.finalMultiplier;
  r.random = &b.chance;
  // The mix-up applies in each link battle, and outside of one for engines other than this one.
  bool mixedUp = b.linkBattle || b.game.services.versions.active().engine != "nevrin";
  // This has to stay the last step, since it replaces values that the lines above have set.
  if (effect == effects::EFFECT_PRESENT && mixedUp) mixUpPresent(b, r);
}

// Without a listener the formula runs directly. Otherwise the hook gets a copy of the request, so
// a move type that a mod changes there does not alter the one hitOnce later uses to tell physical
// from special.
static Damage askForDamage(Battle& b, Dez& attacker, Dez& defender, const Value& def, std::string_view moveId,
                           const DamageRequest& request) {
  const core::Edition& edition = b.game.services.versions.active();
  if (!b.game.runtime.wantsHook(events::Hook::BattleDamage)) return Damage::calc(request, edition);
  auto opts = make<DamageRequest>(request);
  // One wrapper around the battle's own generator is handed over under two names, rng and random.
  Value rng = events::rngValue(b.chance);
  const Value arguments[] = {table({{"battle", Ref<Battle>(&b)},
                                    {"user", Ref<Dez>(&attacker)},
                                    {"target", Ref<Dez>(&defender)},
                                    {"move", def},
                                    {"moveId", moveId},
                                    {"opts", opts},
                                    {"rng", rng},
                                    {"random", rng}})};
  auto builtIn = [&](Args a) {
    auto* given = argument(a, 0)["opts"].as<DamageRequest>();
    // A mod may call the built-in formula with a request of its own. If that is missing or lacks
    // one of its sides, the prepared copy is used.
    Damage hit = Damage::calc(given && given->attacker && given->defender ? *given : *opts, edition);
    return Results(hit.amount, hit.info.toValue());
  };
  Results answer = b.game.runtime.call(events::Hook::BattleDamage, builtIn, arguments);
  // The answer may come from a mod, so the amount is forced into 0 to Damage::MOST before anything
  // relies on it.
  return {std::clamp(answer[0].whole(), 0, Damage::MOST), DamageInfo::from(answer[1])};
}

// --- a hit

Damage hitOnce(Battle& b, Dez& attacker, Dez& defender, const Value& def, HitOptions options) {
  // The order is fixed by what each step needs: the critical roll goes into the request, the
  // request into the formula, and the formula's amount into dealDamage. The options are taken by
  // value because the move id and the multiplier are adjusted here.
  Value ownId = def["id"], rules = b.typeChart()["battleRules"];
  if (!rules.isTable()) throw std::runtime_error("missing Gen 2 battle rules");
  if (options.moveId.empty()) options.moveId = ownId.text();
  // The hit counts double while the defender's side is the one that is switching. It multiplies,
  // so a factor given by the caller is kept.
  if (def["effect"] == effects::EFFECT_PURSUIT && b.moveRuleSwitching == b.sideOf(defender)) options.finalMultiplier *= 2;

  HeldEffect held = heldEffect(b, attacker, "damage");
  bool critical = rollsCritical(b, attacker, def, options.moveId, held, rules);
  DamageRequest request;
  fillRequest(b, attacker, defender, def, options, held, request);
  request.critical = critical;
  Damage hit = askForDamage(b, attacker, defender, def, options.moveId, request);
  // A mere calculation ends before any text, mark or loss of HP. The random numbers for the
  // critical roll and the formula have been drawn by then all the same.
  if (options.calculateOnly) return hit;

  // No effect at all counts as a miss: the amount is dropped to 0 and dealDamage is not reached,
  // so the last damage stays as it was.
  if (hit.info.effectiveness == 0) {
    markMissed(b);
    say(b, "It doesn't affect\n%s!", battlerName(b, &defender));
    return {0, hit.info};
  }
  // At least 1 HP must remain: with 20 HP left the hit is cut to 19, with 1 HP left to 0. The
  // creature's own HP sets the limit even when a substitute takes the hit.
  if (def["effect"] == effects::EFFECT_FALSE_SWIPE) hit.amount = std::min(hit.amount, std::max(0, defender.hpLeft() - 1));
  if (b.moveEvent) b.moveEvent->effectiveness = hit.info.effectiveness;
  std::string_view kind = Damage::isPhysical(request.types, request.moveType) ? "physical" : "special";
  // The amount is replaced by what really landed, which can be less than calculated when a
  // substitute breaks or the defender holds on.
  hit.amount =
      dealDamage(b, attacker, defender, hit.amount,
                 {.critical = critical, .effectiveness = hit.info.effectiveness, .kind = kind, .move = def, .moveId = options.moveId});
  return hit;
}

// The counter stops at 255. Without rage, or when no damage was done, nothing changes and no text
// appears.
static void buildRage(Battle& b, Dez& dez, int damage) {
  Volatile& v = volatileOf(dez);
  if (!v.rage.value_or(false) || damage <= 0) return;
  v.rageCount = std::min(255, v.rageCount.value_or(0) + 1);
  moveText(b, "RageBuildingText", dez);
}

// The caller must have made sure that there is a substitute. What exceeds its HP is lost and does
// not reach the creature: 30 damage on a substitute with 10 HP absorbs 10 and breaks it.
static int hitSubstitute(Battle& b, Dez& defender, int damage) {
  Volatile& v = volatileOf(defender);
  int absorbed = std::min(*v.substitute, damage);
  say(b, "The SUBSTITUTE took damage for %s!", battlerName(b, &defender));
  if ((*v.substitute -= absorbed) <= 0) {
    v.substitute.reset();
    // The message itself carries the side and the dropSub mark, so both belong to the very moment
    // the text appears.
    auto broken = say(b, "%s's SUBSTITUTE broke!", battlerName(b, &defender));
    broken->side = b.sideOf(defender);
    broken->dropSub = true;
  }
  // Rage grows from the full damage, even though the creature behind the substitute lost no HP.
  buildRage(b, defender, damage);
  return absorbed;
}

static void applyDestinyBond(Battle& b, Dez& attacker, Dez& defender) {
  moveText(b, "TookDownWithItText", attacker, &defender);
  // The HP must be read before they are set to 0, or the event would report a loss of 0.
  int lost = attacker.hpLeft();
  attacker.hp = 0;
  emitDamage(b, attacker, lost);
}

static void emitDamageDealt(Battle& b, Dez& attacker, Dez& defender, int damage, const DamageOptions& options) {
  if (!b.game.runtime.wants(events::Event::BattleDamageDealt)) return;
  // Hits without a type multiplier are reported as 10, the neutral value. Listeners get it under
  // both names, typeMult and effectiveness.
  int effectiveness = options.effectiveness.value_or(10);
  b.game.runtime.emit(events::Event::BattleDamageDealt, table({{"battle", Ref<Battle>(&b)},
                                                               {"user", Ref<Dez>(&attacker)},
                                                               {"target", Ref<Dez>(&defender)},
                                                               {"move", options.move},
                                                               {"moveId", options.moveId.empty() ? Value() : Value(options.moveId)},
                                                               {"damage", damage},
                                                               {"crit", options.critical},
                                                               {"typeMult", effectiveness},
                                                               {"effectiveness", effectiveness},
                                                               {"side", b.sideOf(defender)},
                                                               {"kind", options.kind}}));
}

// HP and counters are settled first, then come the texts, then rage or Destiny Bond, and the event
// for mods last, so its listeners see the finished state.
static int hitCreature(Battle& b, Dez& attacker, Dez& defender, int damage, const DamageOptions& options) {
  Volatile& v = volatileOf(defender);
  int hp = defender.hpLeft();
  // Enduring matters just for a hit that would take all HP. A weaker one passes unchanged and
  // gives no text.
  bool endured = v.endure.value_or(false) && hp > 0 && damage >= hp, hungOn = false;
  // A random number is drawn here just when the hit would be fatal, was not endured and the item
  // fits. A parameter of 30 would save the holder in 30 of 256 cases.
  if (!endured && damage >= hp && hp > 0)
    if (HeldEffect held = heldEffect(b, defender, "endure"); held.effect == held::HELD_FOCUS_BAND) hungOn = b.random(256) < held.parameter;
  // Exactly 1 HP is left: with 25 HP the damage becomes 24, and with 1 HP it becomes 0.
  if (endured || hungOn) damage = hp - 1;

  defender.hp = std::max(0, hp - damage);
  // The full damage is added, not the HP lost: 50 damage on a creature with 10 HP counts as 50.
  // Several hits in a turn add up, while the kind is that of the latest.
  v.tookThisTurn = v.tookThisTurn.value_or(0) + damage;
  v.tookKind = options.kind;
  if (v.bideTurns) v.bideStored = std::min(Damage::MOST, v.bideStored.value_or(0) + damage);
  auto event = emitDamage(b, defender, damage);
  event->critical = options.critical;
  if (options.effectiveness) event->effectiveness = *options.effectiveness;

  if (options.critical) say(b, "A critical hit!");
  // 10 is neutral, so a hit without a multiplier gives neither of the two texts.
  if (options.effectiveness.value_or(10) > 10) say(b, "It's super-\neffective!");
  if (options.effectiveness.value_or(10) < 10) say(b, "It's not very\neffective…");
  if (endured) say(b, "%s endured the hit!", battlerName(b, &defender));
  if (hungOn) {
    Value name = b.itemDef(defender.item.value_or(""))["name"];
    say(b, "%s hung on with %s!", battlerName(b, &defender), name.isText() ? name : Value("FOCUS BAND"));
  }
  // A creature that has fainted builds no rage.
  if (defender.hpLeft() > 0) buildRage(b, defender, damage);
  // Destiny Bond answers hits that carry a move, or those whose caller asks for it with
  // checkFaint.
  bool ofMove = options.move.isTable() || options.checkFaint;
  if (defender.hpLeft() <= 0 && v.destinyBond.value_or(false) && ofMove) applyDestinyBond(b, attacker, defender);
  emitDamageDealt(b, attacker, defender, damage, options);
  return damage;
}

// The returned damage may exceed the HP that were left, but the remembered one may not: 50 damage
// on 10 HP returns 50 and stores 10. A hit on a substitute stores 0. mixUpPresent reads the stored
// value later.
int dealDamage(Battle& b, Dez& attacker, Dez& defender, int damage, const DamageOptions& options) {
  damage = std::clamp(damage, 0, Damage::MOST);
  int hp = defender.hpLeft();
  // This must be asked before the hit, because the hit may remove the substitute and the last line
  // still needs the answer.
  bool substitute = behindSubstitute(defender);
  int landed = substitute ? hitSubstitute(b, defender, damage) : hitCreature(b, attacker, defender, damage, options);
  b.moveRuleLastDamage = substitute ? 0 : std::min(landed, hp);
  return landed;
}

// --- HP, stages, failed moves

int heal(Battle& b, Dez& dez, int amount, std::string_view anim) {
  // Returns the HP really gained: 30 on a creature with 90 of 100 gives 10. A negative amount
  // counts as 0, and without a gain there is no event.
  int hp = dez.hpLeft(), healed = std::min(maxHpOf(dez), hp + std::max(0, amount));
  if (healed <= hp) return 0;
  dez.hp = healed;
  auto event = emit(b, "heal", b.sideOf(dez));
  event->amount = healed - hp;
  event->hp = healed;
  if (!anim.empty()) event->anim = anim;
  return healed - hp;
}

// The cost bypasses substitute, endurance and last damage. HP stop at 0, but the event still names
// the full cost.
void payHp(Battle& b, Dez& dez, int cost) {
  dez.hp = std::max(0, dez.hpLeft() - cost);
  emitDamage(b, dez, cost, false);
}

// Status and leechSeed are cleared first, then all remaining HP are paid, so the user ends at 0.
void selfdestructUser(Battle& b, Dez& user) {
  cureStatus(user);
  volatileOf(user).leechSeed.reset();
  payHp(b, user, user.hpLeft());
}

// False means that the stage could not move, which has then already been told. The event carries
// the change that applyStage reports, not the one asked for.
bool changeStage(Battle& b, Dez& target, std::string_view stat, int stages) {
  auto applied = Effects::applyStage(b.stagesOf(target), stat, stages);
  std::string name = battlerName(b, &target);
  if (!applied) {
    say(b, stages > 0 ? "%s's %s won't rise anymore!" : "%s's %s won't drop anymore!", name, Effects::statName(b.game.strings, stat));
    return false;
  }
  auto event = emit(b, "stage", b.sideOf(target), Effects::stageMessage(b.game.strings, name, stat, *applied));
  event->stat = stat;
  event->stages = *applied;
  return true;
}

void markMissed(Battle& b) {
  if (b.moveEvent) b.moveEvent->missed = true;
}

// The second label is used when it is not empty and the defender is protected. The move is marked
// as missed either way.
void failText(Battle& b, const Dez& attacker, const Dez& defender, std::string_view label, std::string_view protectedLabel) {
  markMissed(b);
  bool isProtected = !protectedLabel.empty() && defender.volatiles && defender.volatiles->protect.value_or(false);
  moveText(b, isProtected ? protectedLabel : label, attacker, &defender);
}

// An enemy's move fails in 64 of 256 cases, one in four. In link and tower battles, for the
// player's side and against a target with lockOn, the answer is no without drawing a random
// number.
bool aiRandomFail(Battle& b, const Dez* attacker, const Dez& defender) {
  if (b.linkBattle || b.inBattleTowerBattle || !attacker || b.sideOf(*attacker) != sides::ENEMY) return false;
  if (defender.volatiles && defender.volatiles->lockOn.value_or(false)) return false;
  return b.random(256) < 64;
}

}  // namespace gen2
