/*
 * Works out the damage of a move against one target and takes it from the target's HP or its
 * substitute. hitOnce runs the steps in order: it gathers options from the battle, asks damageOf
 * for a number that mods may change, checks immunity, plays the animation and hands the result to
 * dealDamage. The steps share the MoveUse: use.moveType has to be set before the immunity check,
 * and use.now collects what the hit did. applySetDamage is the shorter way for damage that is
 * already known, and damageForMod calculates without touching any HP.
 */
#include "gen3/battle/hit.hpp"

#include "events/contexts.hpp"
#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/advice.hpp"
#include "gen3/battle/effect_ids.hpp"
#include "gen3/battle/held_items.hpp"
#include "gen3/battle/positions.hpp"

namespace gen3 {

static const BattleRules& rulesOf(const MoveUse& use) { return BattleProfile::rulesOf(use.st); }

// --- the numbers

DamageOptions damageOptions(const MoveUse& use, const HitOptions& options) {
  const Gen3BattleState& st = use.st;
  const Gen3Battler& target = *use.target;
  const BattleSide& side = use.adapter.ownSide(target);
  // Counts the battlers present now instead of going by the format alone: in a double battle where
  // one of the two is gone, doubleScreens and spread are both off.
  const bool two = st.isDouble && countPresentOnSide(st, target.side) == 2;
  // One battler with the flag is enough, on either side of the field. One that has fainted no
  // longer counts, even if its position is still filled.
  auto sport = [&](Flag Gen3Battler::*which) {
    for (int position = 0; position < 4; ++position)
      if (st.isPresent(position) && !Adapter::isFainted(st.at(position)) && st.at(position)->*which) return true;
    return false;
  };
  // The screens come from the target's side, not the user's. forceCrit is either false or empty
  // here, and empty leaves the critical hit to the calculation.
  return {.rng = st.rng,
          .power = options.power,
          .weather = effectiveWeather(use.adapter),
          .multiplier = use.now.dmgMultiplier,
          .pursuitSwitch = use.opts.pursuitSwitch,
          .reflect = side.expReflectTurns.value_or(0) > 0,
          .lightScreen = side.expLightScreenTurns.value_or(0) > 0,
          .doubleScreens = two,
          .spread = two && use.move.target == MoveRow::BOTH,
          .mudSport = sport(&Gen3Battler::mudSport),
          .waterSport = sport(&Gen3Battler::waterSport),
          .forceCrit = options.forceNoCrit ? std::optional(false) : std::nullopt};
}

// Damage options and results by the names that mods use.
static constexpr std::pair<std::string_view, bool DamageOptions::*> SWITCHES[] = {{"pursuitSwitch", &DamageOptions::pursuitSwitch},
                                                                                  {"reflect", &DamageOptions::reflect},
                                                                                  {"lightScreen", &DamageOptions::lightScreen},
                                                                                  {"doubleScreens", &DamageOptions::doubleScreens},
                                                                                  {"spread", &DamageOptions::spread},
                                                                                  {"mudSport", &DamageOptions::mudSport},
                                                                                  {"waterSport", &DamageOptions::waterSport},
                                                                                  {"deferAdjustment", &DamageOptions::deferAdjustment}};
// These fields may be empty. shown leaves an empty one out of the table and taken reads a missing
// one as empty, so the two must go on using the same lists of names.
static constexpr std::pair<std::string_view, std::optional<int> DamageOptions::*> NUMBERS[] = {
    {"power", &DamageOptions::power},
    {"moveType", &DamageOptions::moveType},
    {"fixedDamage", &DamageOptions::fixedDamage},
    {"forceRoll", &DamageOptions::forceRoll},
    {"magnitudeRoll", &DamageOptions::magnitudeRoll},
    {"psywaveRoll", &DamageOptions::psywaveRoll}};
static constexpr std::pair<std::string_view, std::optional<bool> DamageOptions::*> CHOICES[] = {
    {"forceCrit", &DamageOptions::forceCrit}, {"highCrit", &DamageOptions::highCrit}, {"foresight", &DamageOptions::foresight}};

static Ref<Table> shown(const DamageOptions& options) {
  // Indexed by the weather kind. The first entry has no name, so in that case no "weather" key is
  // set.
  static constexpr const char* WEATHERS[] = {nullptr, "SUN", "RAIN", "SAND", "HAIL"};
  auto made = table({{"dmgMultiplier", options.multiplier}});
  if (const char* weather = WEATHERS[int(options.weather)]) made->set("weather", weather);
  for (const auto& [name, field] : SWITCHES) made->set(name, options.*field);
  for (const auto& [name, field] : NUMBERS)
    if (options.*field) made->set(name, *(options.*field));
  for (const auto& [name, field] : CHOICES)
    if (options.*field) made->set(name, *(options.*field));
  return made;
}

// Reads a mod's table over `options`. A missing multiplier keeps its old value, but a missing
// switch becomes false and a missing number or choice becomes empty, so a mod that builds a new
// table must repeat what it wants to keep. The rng is not read from the table and stays as it was.
static DamageOptions taken(const Value& given, DamageOptions options) {
  constexpr int MOST = 9999;
  options.multiplier = std::clamp(given["dmgMultiplier"].whole(options.multiplier), 0, 255);
  options.weather = weatherKind(given["weatherKind"].text(given["weather"].text()));
  for (const auto& [name, field] : SWITCHES) options.*field = given[name].truthy();
  // Numbers are pulled into 0 to 9999: a power of 12000 becomes 9999, and -5 becomes 0. Anything
  // that is not a number counts as absent.
  for (const auto& [name, field] : NUMBERS)
    options.*field = given[name].isNumber() ? std::optional(std::clamp(given[name].whole(), 0, MOST)) : std::nullopt;
  for (const auto& [name, field] : CHOICES) options.*field = given[name].isFlag() ? std::optional(given[name].truthy()) : std::nullopt;
  // noCrit gives way to an explicit forceCrit, so a table with both set to true still forces the
  // critical hit. noRandom is stronger: it replaces a forceRoll read above.
  if (given["noCrit"].truthy() && !options.forceCrit) options.forceCrit = false;
  if (given["noRandom"].truthy()) options.forceRoll = 100;
  return options;
}

static Ref<Table> shown(const DamageInfo& info) {
  return table(
      {{"effectiveness", info.effectiveness},
       {"critical", info.critical},
       {"physical", info.physical},
       {"stab", info.stab},
       {"moveType", info.moveType},
       {"power", info.power},
       {"failed", info.failed},
       {"typeFlags", table({{"super", info.typeFlags.super}, {"notVery", info.typeFlags.notVery}, {"immune", info.typeFlags.immune}})}});
}

// An answer that is not a table leaves `info` alone. In a table, a missing effectiveness counts as
// 1 and a missing critical or failed as false, while moveType, power and typeFlags keep their
// earlier values. stab is not read back.
static DamageInfo taken(const BattleEnv& env, const Value& given, DamageInfo info) {
  if (!given.isTable()) return info;
  const Value flags = given["typeFlags"];
  info.effectiveness = given["effectiveness"].number(1);
  info.critical = given["critical"].truthy();
  info.failed = given["failed"].truthy();
  info.moveType = given["moveType"].whole(info.moveType);
  info.power = given["power"].whole(info.power);
  // Must come after moveType is read: a mod that changes only the type gets the category of the
  // new type, unless it also gives a flag for physical.
  info.physical = given["physical"].isFlag() ? given["physical"].truthy() : isPhysical(env, info.moveType);
  if (flags.isTable()) info.typeFlags = {flags["super"].truthy(), flags["notVery"].truthy(), flags["immune"].truthy()};
  return info;
}

Damage damageOf(MoveUse& use, const DamageOptions& options) {
  const BattleEnv& env = *use.st.env;
  // With no mod on the hook, the tables and views below are not built at all.
  if (!env.mods.wantsHook(events::Hook::BattleDamage)) return Damage::calc(use.adapter, *use.user, *use.target, use.move, options);
  DamageInfo info{
      .physical = isPhysical(env, use.move.type), .moveType = use.move.type, .power = use.move.power};  // kept if a mod answers by itself
  events::BattleDamage context;
  context.battle = Ref<Gen3BattleState>(&use.st);
  context.user = use.user;
  context.target = use.target;
  if (env.names) {
    context.move = env.names->moveView(use.mnum);
    context.moveId = context.move["id"];
  }
  context.moveNum = use.mnum;
  context.opts = shown(options);
  context.rng = options.rng;
  // The lambda is the game's own calculation, for when the mods let it run. It reads user, target
  // and opts from the context, so a mod can swap them beforehand. A battler without `dez`, or opts
  // that are not a table, fall back to the originals.
  const Results answer = events::ask(env.mods, events::Hook::BattleDamage, context, [&](events::BattleDamage& c) {
    const auto *user = c.user.as<Gen3Battler>(), *target = c.target.as<Gen3Battler>();
    const Damage own = Damage::calc(use.adapter, user && user->dez ? *user : *use.user, target && target->dez ? *target : *use.target,
                                    use.move, c.opts.isTable() ? taken(c.opts, options) : options);
    // Kept outside the lambda so that the last line can fill gaps in a mod's answer from the real
    // result instead of from the plain values of the move.
    info = own.info;
    return Results(own.damage, shown(own.info));
  });
  // A negative answer becomes 0, so a mod cannot heal the target through its damage.
  return {std::max(0, answer[0].whole()), taken(env, answer[1], info)};
}

Results damageForMod(const MoveUse& use, const Value& options) {
  // Starts from default options with only the battle's rng, so screens or weather count only if
  // the mod names them. It calls Damage::calc directly and not damageOf, so a mod may use it
  // inside its own damage hook without calling that hook again.
  const Damage result = Damage::calc(use.adapter, *use.user, *use.target, use.move, taken(options, {.rng = use.st.rng}));
  return {result.damage, shown(result.info)};
}

// --- the damage itself

static void emitDamageDealt(const MoveUse& use, int damage, const HitInfo& info, bool physical, bool substitute) {
  const BattleEnv& env = *use.st.env;
  if (!env.mods.wants(events::Event::BattleDamageDealt)) return;
  // Effectiveness in tenths, rounded by adding a half: 0.25 gives 2.5 + 0.5 = 3. Two keys below
  // carry the same number.
  const int tenths = Value(info.effectiveness * 10 + 0.5).whole();
  const Value move = env.names ? Value(env.names->moveView(use.mnum)) : Value();
  env.mods.emit(events::Event::BattleDamageDealt, table({{"battle", Ref<Gen3BattleState>(&use.st)},
                                                         {"user", use.user},
                                                         {"target", use.target},
                                                         {"move", move},
                                                         {"moveId", move["id"]},
                                                         {"moveNum", use.mnum},
                                                         {"damage", damage},
                                                         {"crit", info.critical},
                                                         {"typeMult", tenths},
                                                         {"effectiveness", tenths},
                                                         {"side", As<Side>::get(use.target->side)},
                                                         {"userId", int(use.user->id)},
                                                         {"targetId", int(use.target->id)},
                                                         {"kind", physical ? "physical" : "special"},
                                                         {"substitute", substitute ? Value(true) : Value()}}));
}

// Takes `damage` as final: Endure and Focus Band have to be settled before, through adjustDamage
// or a policy. Negative damage counts as 0, but a hit for 0 is still recorded as landed.
int dealDamage(MoveUse& use, int damage, const HitInfo& info) {
  Adapter& adapter = use.adapter;
  Gen3Battler &user = *use.user, &target = *use.target;
  damage = std::max(0, damage);
  // Falls back step by step: what the caller says, then the type the hit really had, then the type
  // of the move itself.
  const bool physical = info.physical.value_or(isPhysical(*use.st.env, use.moveType.value_or(use.move.type)));

  if (const int shield = target.substituteHP.value_or(0); shield > 0) {
    // The substitute takes no more than it has left, and the rest is lost. With 20 HP left and 50
    // damage, `taken` is 20, the substitute is at 0 and its fading is shown.
    const int taken = std::min(shield, damage);
    target.substituteHP = shield - taken;
    adapter.sayText("STRINGID_SUBSTITUTEDAMAGED", {.def = target});
    if (taken == shield) {
      adapter.playAnim("general", "SUBSTITUTE_FADE", &target, &target);
      adapter.sayText("STRINGID_KVVTSUBSTITUTEFADED", {.def = target});
    }
    use.now.hitSubstitute = true;
    // Rules with multiHitMoveEnd remember what the substitute lost, the others the full damage: 20
    // or 50 in a hit of 50 on a substitute with 20 HP. Later hits leave a value that is already
    // set.
    if (!use.now.firstDmg) use.now.firstDmg = rulesOf(use).multiHitMoveEnd ? taken : damage;
    use.now.hpDealt = taken;
    ++use.now.hitsLanded;
    emitDamageDealt(use, taken, info, physical, true);
    // Leaves before the part below, so the target's own HP, its Bide store, its memory of the last
    // hit and totalDealt stay as they were.
    return taken;
  }

  // The loss is measured from the HP before and after, so everything below works with what the
  // target really lost and not with the damage asked for.
  const int from = Adapter::hp(&target);
  adapter.applyHpLoss(target, damage, {.hit = true});
  const int to = Adapter::hp(&target), dealt = from - to;
  if (use.anim) use.anim->hits.push_back({target.side, target.id, from, to, Adapter::maxHp(&target)});
  target.damageTakenThisTurn += dealt;
  if (!use.now.firstDmg) use.now.firstDmg = dealt;
  if (dealt > 0) use.now.targetDamaged = true;
  // The attacker is remembered even if the hit took no HP.
  target.expHurtBy = user.side;
  target.expHurtById = target.expLastHitById = user.id;
  // Physical and special hits are remembered apart. A hit writes only its own pair and leaves the
  // other as it was.
  if (physical) {
    target.lastPhysicalDamageTaken = dealt;
    target.lastPhysicalById = user.id;
  } else {
    target.lastSpecialDamageTaken = dealt;
    target.lastSpecialById = user.id;
    use.now.specialHit = true;
  }
  // While Bide lasts, losses add up and the latest attacker becomes its target: hits of 12 and 20
  // store 32.
  if (target.bideTurns.value_or(0) > 0) {
    target.expBideDamage = target.expBideDamage.value_or(0) + dealt;
    target.expBideTarget = &user;
  }
  // hpDealt holds this hit alone, while totalDealt adds up over the hits on HP.
  use.now.hpDealt = dealt;
  use.totalDealt += dealt;
  ++use.now.hitsLanded;
  emitDamageDealt(use, dealt, info, physical, false);
  if (dealt > 0 && target.side == Side::Enemy && user.side == Side::Player)
    advice::sayOnce(use.st, advice::INFLICT_DMG, "inflictingDamage",
                    [&](const std::string& text, std::string_view id) { adapter.say(text, id); });
  return dealt;
}

DamageAdjustment::Adjusted adjustDamage(MoveUse& use, Gen3Battler& target, int damage, std::optional<DamageAdjustment::Site> site) {
  // A policy decides only if the caller names a site. Without one, the rules below apply even when
  // the edition has a policy.
  if (const DamageAdjustment* policy = rulesOf(use).damageAdjustment; policy && site) return policy->adjust(use, target, damage, *site);
  // Called before the other conditions are looked at, so the Focus Band is rolled even for a hit
  // that would not be fatal or that meets a substitute. Moving it behind those checks would change
  // how often it is rolled.
  const bool hangsOn = held::rollFocusBand(use.adapter, target);
  target.expFocusBanded = false;
  // The damage stays as it is if a substitute takes it, if nothing holds the target up, or if it
  // is less than the HP left.
  if (target.substituteHP.value_or(0) > 0 || !(target.expEnduring || hangsOn) || damage < Adapter::hp(&target)) return {damage, {}};
  // Leaves 1 HP: a target with 30 HP that faces 45 damage takes 29. Endure gives the message if
  // the Focus Band would have held too.
  return {std::max(0, Adapter::hp(&target) - 1), target.expEnduring ? "endured" : "hung"};
}

void sayWhyItSurvived(MoveUse& use, std::string_view mark) {
  if (mark == "endured") use.adapter.sayText("STRINGID_KVVTENDUREDHIT", {.def = *use.target});
  if (mark == "hung") held::focusBandMessage(use.adapter, *use.target);
}

// For damage that is fixed beforehand. Giving `alreadyAdjusted`, even as an empty text, means that
// the caller has adjusted the damage, and it is not done twice. The line about survival takes the
// place of the one about effectiveness.
void applySetDamage(MoveUse& use, int damage, const TypeFlags* flags, std::optional<std::string_view> alreadyAdjusted) {
  std::string_view mark = alreadyAdjusted.value_or("");
  if (!alreadyAdjusted) {
    const auto adjusted = adjustDamage(use, *use.target, damage, DamageAdjustment::Site::Set);
    damage = adjusted.damage;
    mark = adjusted.mark;
  }
  use.attackAnimation();
  dealDamage(use, damage);
  if (!mark.empty())
    sayWhyItSurvived(use, mark);
  else if (flags && !effectivenessLine(*flags).empty())
    use.adapter.sayText(effectivenessLine(*flags));
}

std::string_view effectivenessLine(const TypeFlags& flags) {
  return flags.super ? "STRINGID_SUPEREFFECTIVE" : flags.notVery ? "STRINGID_NOTVERYEFFECTIVE" : std::string_view();
}

// --- one hit

// Struggle gets through: otherwise two such battlers would fight for ever.
bool wonderGuards(const MoveUse& use, const DamageInfo& info) {
  // Only a hit that is super effective and not also marked as not very effective gets past the
  // guard. A neutral hit, with no flag set, is stopped.
  return use.adapter.abilityOf(*use.target) == WONDER_GUARD && use.move.id != BattleAction::STRUGGLE &&
         !(info.typeFlags.super && !info.typeFlags.notVery);
}

// Tries the reasons in a fixed order and reports the first that fits, so a Ground move against
// Levitate gets the line of the ability even if the type chart gives 0 as well. Returns true if
// the hit is to stop.
bool checkImmunity(MoveUse& use, const DamageInfo& info, bool wonderGuard, const std::function<void()>& before) {
  Adapter& adapter = use.adapter;
  Gen3Battler& target = *use.target;
  const int ability = adapter.abilityOf(target);
  auto immune = [&](std::string_view line, const BattleTextFill& fill) {
    // Runs before the message, so that an animation which still has to be shown is not played
    // after the text that says it had no effect.
    if (before) before();
    adapter.sayText(line, fill);
    use.now.noEffect = true;
    if (use.anim) use.anim->missed = true;
    return true;
  };
  if (ability == LEVITATE && use.moveType.value_or(use.move.type) == Type::GROUND)
    return immune("STRINGID_KVVTMAKESGROUNDMISS", {.def = target, .defAbility = LEVITATE});
  if (info.effectiveness == 0) return immune("STRINGID_ITDOESNTAFFECT", {.def = target});
  if (wonderGuard && wonderGuards(use, info)) return immune("STRINGID_AVOIDEDDAMAGE", {.def = target, .defAbility = WONDER_GUARD});
  return false;
}

// Runs one hit from calculation to messages. For "immune" and "fail" the returned damage may be
// above 0 although nothing was dealt, so callers should ask landed() first.
HitResult hitOnce(MoveUse& use, const HitOptions& options) {
  Adapter& adapter = use.adapter;
  Gen3Battler& target = *use.target;
  const BattleRules& rules = rulesOf(use);
  const DamageAdjustment* policy = rules.damageAdjustment;
  DamageOptions how = damageOptions(use, options);
  // With a policy, the calculation is told to leave the adjustment to the policy, which makes it
  // further down.
  how.deferAdjustment = policy;
  if (policy && use.effect == Effect::PSYWAVE) how.psywaveRoll = policy->psywave(adapter);
  HitResult hit{damageOf(use, how), "ok"};
  // A reference into `hit`, so what `take` changes also reaches the value returned at the end.
  Damage& result = hit.result;
  // checkImmunity and dealDamage read this type, which can differ from the move's own, so it must
  // be set before either runs.
  use.moveType = result.info.moveType;
  if (result.info.failed) {
    use.now.failed = true;
    adapter.sayFail();
    return {result, "fail"};
  }

  std::string_view mark;
  auto take = [&](const DamageAdjustment::Adjusted& adjusted) {
    result.damage = adjusted.damage;
    mark = adjusted.mark;
  };
  // A policy adjusts before the immunity check, the plain rules only after it. Without a policy,
  // an immune target therefore causes no Focus Band roll.
  if (policy)
    if (const auto site = policy->hitSite(use); policy->applies(use, result.info, site))
      take(policy->adjust(use, target, result.damage, site));
  // Stays empty for an ordinary hit. If the move broke a wall and the rules have an effectChance,
  // the attack is still shown, with 0 damage, before the target turns out to be immune.
  std::function<void()> wallFirst;
  if (use.now.brokeWall && rules.effectChance)
    wallFirst = [&] {
      use.now.animDmg = 0;
      use.now.animPower = result.info.power;
      use.attackAnimation({}, options.multihitLeft);
      if (options.afterAnim) options.afterAnim();
    };
  if (checkImmunity(use, result.info, true, wallFirst)) return {result, "immune"};
  if (!policy) take(adjustDamage(use, target, result.damage));

  // Both values are set before attackAnimation starts. HP falls only after the animation and
  // afterAnim, and the line about a critical hit follows the loss.
  use.now.animDmg = result.damage;
  use.now.animPower = result.info.power;
  use.attackAnimation({}, options.multihitLeft);
  if (options.afterAnim) options.afterAnim();
  dealDamage(use, result.damage, {result.info.physical, result.info.critical, result.info.effectiveness});
  if (result.info.critical) adapter.sayText("STRINGID_CRITICALHIT");
  // The first hit that gets here sets the effectiveness, and later hits of the same move do not
  // replace it.
  if (use.anim && !use.anim->effectiveness) use.anim->effectiveness = result.info.effectiveness;
  if (!mark.empty()) hit.outcome = mark;
  return hit;
}

}  // namespace gen3
