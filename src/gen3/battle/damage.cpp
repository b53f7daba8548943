/*
 * Works out the damage of one hit together with the facts about it, such as its type,
 * effectiveness and whether it was critical. Damage::calc fills a Calculation and runs it: power
 * and type are settled first, moves with a set amount leave early, and the rest pass through the
 * critical roll, Damage::base, the same-type bonus, the type chart and the random factor. The
 * steps share `result`, `info` and `multiplier`, and later ones read what earlier ones wrote.
 * Divisions drop the remainder at each step, so changing their order changes the results.
 */
#include "gen3/battle/damage.hpp"

#include "events/contexts.hpp"
#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/battle_stats.hpp"
#include "gen3/battle/effect_ids.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/held_items.hpp"
#include "gen3/battle/kinds.hpp"
#include "gen3/battle/mod_battle.hpp"

namespace gen3 {

// --- variable powers

template <size_t N>
static int below(const std::pair<int, int> (&rows)[N], int value) {  // the power of the first row whose limit is higher
  // Limits are exclusive, and rows must be sorted by rising limit. A value beyond the last limit
  // gets the last row's power.
  for (const auto& [limit, power] : rows)
    if (value < limit) return power;
  return rows[N - 1].second;
}

// The lowest bit of each of the six values makes up the type, and the second bit the power. With
// all six at 31, both numbers are 63 and the power is 40 * 63 / 63 + 30 = 70; with all bits clear
// it is 30.
Damage::HiddenPower Damage::hiddenPower(const SixStats* ivs) {
  const SixStats none, &own = ivs ? *ivs : none;
  // The position sets the weight of each bit, so Speed has to stay ahead of the special stats.
  const int order[] = {own.hp, own.atk, own.def, own.spe, own.spa, own.spd};
  int power = 0, type = 0;
  for (int bit = 0; bit < 6; ++bit) {
    power |= (order[bit] >> 1 & 1) << bit;
    type |= (order[bit] & 1) << bit;
  }
  type = 15 * type / 63 + 1;
  // The type number skips MYSTERY, which this move cannot have.
  return {40 * power / 63 + 30, type >= Type::MYSTERY ? type + 1 : type};
}

// Measures HP in 48ths of the maximum: 30 of 100 HP gives 1440 / 100 = 14, which is below 17 and
// so has power 80.
int Damage::flailPower(int hp, int maxHp) {
  static constexpr std::pair<int, int> ROWS[] = {{2, 200}, {5, 150}, {10, 100}, {17, 80}, {33, 40}, {49, 20}};
  const int share = hp * 48 / std::max(1, maxHp);
  return below(ROWS, share == 0 && hp > 0 ? 1 : share);
}

// Limits are exclusive: a weight entry of 99 gives power 20, and 100 already gives 40.
int Damage::weightPower(const Kivvet& creatures, const Gen3Battler& who) {
  static constexpr std::pair<int, int> ROWS[] = {{100, 20}, {250, 40}, {500, 60}, {1000, 80}, {2000, 100}, {INT_MAX, 120}};
  return below(ROWS, creatures.dexEntry(who.species)["weight"].whole());
}

// Returns the power and the magnitude shown. A draw of 40 passes the limits 5, 15 and 35, stops at
// step 3 and gives power 70 at magnitude 7. The INT_MAX row ends the loop for any draw.
std::pair<int, int> Damage::magnitude(int draw) {
  static constexpr std::pair<int, int> LIMITS[] = {{5, 10}, {15, 30}, {35, 50}, {65, 70}, {85, 90}, {95, 110}, {INT_MAX, 150}};
  int step = 0;
  while (draw >= LIMITS[step].first) ++step;
  return {LIMITS[step].second, step + 4};
}

// --- the damage before types and the random factor

static int percentOf(int value, int percent) { return int(int64_t(value) * percent / 100); }

// Changes the raw stats and the power first, then applies the stat stages and the formula, then
// burn, screens and weather. Critical doubling, the type chart and the random factor are left to
// Calculation::run.
int Damage::base(const Adapter& adapter, const Gen3Battler& attacker, const Gen3Battler& defender, const Base& hit,
                 const DamageOptions& options) {
  const Gen3BattleState& st = adapter.st;
  // A stat that is zero or negative counts as 50, so an unfilled battler can still be calculated.
  auto read = [](const Gen3Battler& who, Stat stat) { return who.stat(stat) > 0 ? who.stat(stat) : 50; };
  int power = hit.power;
  int attack = read(attacker, Stat::Attack), spAtk = read(attacker, Stat::SpAtk), defense = read(defender, Stat::Defense),
      spDef = read(defender, Stat::SpDef);
  const int own = adapter.abilityOf(attacker), theirs = adapter.abilityOf(defender);
  const bool physical = isPhysical(*st.env, hit.type);
  if (own == HUGE_POWER || own == PURE_POWER) attack *= 2;

  // In these battles of this family badges raise no stats; elsewhere they help only the battlers
  // on the player's side.
  const bool noBadges = BattleProfile::rulesOf(st).family == "dunmere" &&
                        (st.eReader || st.secretBase || hasKind(st, "frontier") || hasKind(st, "recordedLink"));
  if (!noBadges) {
    if (attacker.side == Side::Player && hasBadge(st, 1)) attack = percentOf(attack, 110);
    if (defender.side == Side::Player && hasBadge(st, 5)) defense = percentOf(defense, 110);
    if (attacker.side == Side::Player && hasBadge(st, 7)) spAtk = percentOf(spAtk, 110);
    if (defender.side == Side::Player && hasBadge(st, 7)) spDef = percentOf(spDef, 110);
  }

  const held::Effect ownItem = held::of(attacker, st, "damage"), theirItem = held::of(defender, st, "damage");
  // Only the stat this hit will use is raised: with a parameter of 10, an attack of 120 becomes
  // 132.
  if (held::boostedType(ownItem.effect) == hit.type)
    (physical ? attack : spAtk) = percentOf(physical ? attack : spAtk, ownItem.parameter + 100);
  auto holds = [](const held::Effect& item, int effect, const Gen3Battler& who, int species, int other = 0) {
    return item.effect == effect && (who.species == species || (other && who.species == other));
  };
  if (ownItem.effect == held::CHOICE_BAND) attack = percentOf(attack, 150);
  if (holds(ownItem, held::SOUL_DEW, attacker, 407, 408)) spAtk = percentOf(spAtk, 150);
  if (holds(theirItem, held::SOUL_DEW, defender, 407, 408)) spDef = percentOf(spDef, 150);
  if (holds(ownItem, held::DEEP_SEA_TOOTH, attacker, 373)) spAtk *= 2;
  if (holds(theirItem, held::DEEP_SEA_SCALE, defender, 373)) spDef *= 2;
  if (holds(ownItem, held::LIGHT_BALL, attacker, 25)) spAtk *= 2;
  if (holds(theirItem, held::METAL_POWDER, defender, 132)) defense *= 2;
  if (holds(ownItem, held::THICK_CLUB, attacker, 104, 105)) attack *= 2;

  // Halves only the special attack, so it has no effect if the battle's rules make the hit
  // physical.
  if (theirs == THICK_FAT && (hit.type == Type::FIRE || hit.type == Type::ICE)) spAtk /= 2;
  if (own == HUSTLE) attack = percentOf(attack, 150);
  // Searches all four positions, foes included, for the opposite ability. The loop ends at the
  // first match, so two such battlers do not raise the stat twice.
  if (own == PLUS || own == MINUS)
    for (int position = 0; position < 4; ++position)
      if (st.isPresent(position) && adapter.abilityOf(*st.at(position)) == (own == PLUS ? MINUS : PLUS)) {
        spAtk = percentOf(spAtk, 150);
        break;
      }
  if (own == GUTS && !attacker.status.empty()) attack = percentOf(attack, 150);
  if (theirs == MARVEL_SCALE && !defender.status.empty()) defense = percentOf(defense, 150);
  if ((options.mudSport && hit.type == Type::ELECTRIC) || (options.waterSport && hit.type == Type::FIRE)) power /= 2;
  static constexpr std::pair<int, int> PINCH[] = {{OVERGROW, Type::GRASS}, {BLAZE, Type::FIRE}, {TORRENT, Type::WATER}, {SWARM, Type::BUG}};
  // The third is rounded down: with 100 maximum HP the ability starts to help at 33.
  if (Adapter::hp(&attacker) <= std::max(1, Adapter::maxHp(&attacker)) / 3)
    for (const auto& [ability, type] : PINCH)
      if (own == ability && hit.type == type) power = percentOf(power, 150);
  // Halving the defense nearly doubles the damage, and it happens before the mod penalties and the
  // stat stages.
  if (hit.explosion) defense /= 2;
  if (attacker.modStatus) {
    attack = mod_battle::penalty(attacker, st, "attack", attack);
    spAtk = mod_battle::penalty(attacker, st, "spAtk", spAtk);
  }
  if (defender.modStatus) {
    defense = mod_battle::penalty(defender, st, "defense", defense);
    spDef = mod_battle::penalty(defender, st, "spDef", spDef);
  }

  // A typeless hit skips the formula and has just the closing 2 points.
  if (hit.type == Type::MYSTERY) return 2;
  // A battler without a creature behind it is treated as level 5.
  const int level = attacker.dez ? attacker.dez->level : 5;
  Stages &forward = *attacker.stages, &back = *defender.stages;
  int push = forward[physical ? Stat::Attack : Stat::SpAtk], hold = back[physical ? Stat::Defense : Stat::SpDef];
  // A critical hit ignores the attacker's lowered stages and the defender's raised ones, but keeps
  // those that favour the attacker.
  if (hit.critical) {
    push = std::max(0, push);
    hold = std::min(0, hold);
  }
  // Calculated in 64 bits, since boosted stats could overflow an int. At level 50 with attack 100,
  // power 80, defense 100 and no stages: 100 * 80 * 22 = 176000, divided by 100 and by 50 is 35,
  // and 37 with the closing 2.
  const int64_t force = int64_t(applyStage(physical ? attack : spAtk, push)) * power * (2 * level / 5 + 2);
  int damage = int(std::min<int64_t>(force / std::max(1, applyStage(physical ? defense : spDef, hold)) / 50, 0xFFFFFF));
  auto behindScreen = [&](bool up) {
    // A critical hit passes through screens. Otherwise 100 becomes 50, or 2 * 33 = 66 when
    // doubleScreens is set; the halving for spread moves applies even to critical hits.
    if (up && !hit.critical) damage = options.doubleScreens ? 2 * (damage / 3) : damage / 2;
    if (options.spread) damage /= 2;
  };
  if (physical) {
    if (attacker.status == "BRN" && own != GUTS) damage /= 2;
    behindScreen(options.reflect);
    // Physical hits end here, so the weather and Flash Fire steps below touch special hits only.
    // The minimum is 3 for physical hits and 2 for special ones, which have no lower bound before
    // the 2 is added.
    return std::max(1, damage) + 2;
  }
  behindScreen(options.lightScreen);
  if (options.weather == Weather::Rain) {
    if (hit.type == Type::FIRE) damage /= 2;
    if (hit.type == Type::WATER) damage = damage * 15 / 10;
  }
  if (hit.solarBeam && (options.weather == Weather::Rain || options.weather == Weather::Sand || options.weather == Weather::Hail))
    damage /= 2;
  if (options.weather == Weather::Sun) {
    if (hit.type == Type::FIRE) damage = damage * 15 / 10;
    if (hit.type == Type::WATER) damage /= 2;
  }
  if (attacker.expFlashFire && hit.type == Type::FIRE) damage = damage * 15 / 10;
  return damage + 2;
}

// --- the whole calculation

namespace {

// The working state of one calculation, meant for a single run: `multiplier` and `info` are
// changed along the way.
struct Calculation {
  const Adapter& adapter;
  const Gen3Battler &attacker, &defender;
  const MoveRow& move;
  const DamageOptions& options;
  Damage result{};
  // Starts from the caller's factor; the doublings in power and multipliers stack on top of it.
  int multiplier = options.multiplier;

  // Refers into this object's own `result`, so it must be declared after it, and a copy of the
  // struct would still write to the original's.
  DamageInfo& info = result.info;

  // A given value wins over the generator. With neither, the highest value is used, so a
  // calculation without a generator gets magnitude 10, the strongest Psywave and a random factor
  // of 100.
  int draw(int low, int high, std::optional<int> given) const {
    return given || !options.rng ? given.value_or(high) : options.rng->draw(low, high);
  }

  // Without `damage` only the flags and the product are of use; run needs them for moves that
  // bypass the formula.
  TypeResult typed(std::optional<int> damage = {}) const {
    const Types types(defender);
    return typeCalc(*adapter.st.env, info.moveType, types.first, types.second, damage, options.foresight.value_or(defender.expIdentified));
  }

  void power() {
    info.power = options.power.value_or(move.power);
    info.moveType = options.moveType.value_or(move.type);
    // A power set by the caller also switches off the move's own power rule, and with it Hidden
    // Power's type. The attacker must have a creature behind it here.
    if (!options.power) {
      const int friendship = attacker.dez->friendship;
      switch (move.effect) {
        case Effect::MAGNITUDE:
          std::tie(info.power, info.magnitude) = Damage::magnitude(draw(0, 99, options.magnitudeRoll));
          break;
        case Effect::RETURN:
          // Ranges from 0 to 102: a friendship of 200 gives 2000 / 25 = 80. Frustration mirrors
          // it, giving 22 for the same friendship.
          info.power = 10 * friendship / 25;
          break;
        case Effect::FRUSTRATION:
          info.power = 10 * (255 - friendship) / 25;
          break;
        case Effect::ERUPTION:
          // Scales the row's power by the HP left: 150 at a quarter of the HP gives 37, and never
          // less than 1.
          info.power = std::max(1, Adapter::hp(&attacker) * info.power / std::max(1, Adapter::maxHp(&attacker)));
          break;
        case Effect::FLAIL:
          info.power = Damage::flailPower(Adapter::hp(&attacker), Adapter::maxHp(&attacker));
          break;
        case Effect::LOW_KICK:
          info.power = Damage::weightPower(adapter.st.env->creatures, defender);
          break;
        case Effect::HIDDEN_POWER: {
          // IVs stored with the battle moves come before the creature's own.
          const SixStats* copied = attacker.battleMoves ? attacker.battleMoves->ivs.get() : nullptr;
          const auto hidden = Damage::hiddenPower(copied ? copied : attacker.dez->ivs.get());
          info.power = hidden.power;
          if (!options.moveType) info.moveType = hidden.type;
          break;
        }
      }
    }
    // A type set by the caller turns off both the doubling and the change of type.
    if (move.effect == Effect::WEATHER_BALL && !options.moveType && options.weather != Weather::None) {
      // Indexed by the number of the Weather value, so the order has to match that enum.
      static constexpr int TYPES[] = {0, Type::FIRE, Type::WATER, Type::ROCK, Type::ICE};
      multiplier *= 2;
      info.moveType = TYPES[int(options.weather)];
    }
  }

  void multipliers() {
    const std::string_view own = attacker.status;
    // In double battles the exact battler must have dealt the damage, in single ones its side is
    // enough. With no record the defender is taken to be the one.
    const bool byDefender = adapter.st.isDouble ? attacker.expHurtById.value_or(defender.id) == defender.id
                                                : attacker.expHurtBy.value_or(defender.side) == defender.side;
    // A move has one effect, so at most one of these cases applies. Facade is not helped by sleep
    // or freezing, and Smelling Salt gets no doubling against a substitute.
    if ((move.effect == Effect::PURSUIT && options.pursuitSwitch) ||
        (move.effect == Effect::FACADE && (own == "BRN" || own == "PAR" || own == "PSN" || own == "TOX")) ||
        (move.effect == Effect::REVENGE && attacker.damageTakenThisTurn > 0 && byDefender) ||
        (move.effect == Effect::SMELLINGSALT && defender.status == "PAR" && defender.substituteHP.value_or(0) <= 0))
      multiplier *= 2;
  }

  // The damage of moves that do not use the formula; none: the formula applies.
  std::optional<int> fixed() {
    const int level = attacker.dez->level, hp = Adapter::hp(&defender);
    switch (move.effect) {
      case Effect::DRAGON_RAGE:
        return 40;
      case Effect::SONICBOOM:
        return 20;
      case Effect::LEVEL_DAMAGE:
        return level;
      case Effect::SUPER_FANG:
        return std::max(1, hp / 2);
      case Effect::ENDEAVOR:
        // Endeavor brings the target down to the attacker's HP, so it fails if the target has no
        // more than that: 80 against 30 deals 50.
        info.failed = hp <= Adapter::hp(&attacker);
        return info.failed ? 0 : hp - Adapter::hp(&attacker);
      case Effect::PSYWAVE:
        // Gives 50 to 150 percent of the level in steps of ten: level 50 with a roll of 3 deals 50
        // * 80 / 100 = 40.
        return level * (std::clamp(draw(0, 10, options.psywaveRoll), 0, 10) * 10 + 50) / 100;
      default:
        return options.fixedDamage;
    }
  }

  bool critical() const {
    // Comes before the abilities, so a forced critical hit gets past Battle Armor and Shell Armor.
    if (options.forceCrit) return *options.forceCrit;
    const int ability = adapter.abilityOf(defender);
    const Gen3BattleState& st = adapter.st;
    if (ability == BATTLE_ARMOR || ability == SHELL_ARMOR || !options.rng) return false;
    auto roll = [&] { return Critical::roll(attacker, move, options.highCrit, *options.rng, st); };
    // Without a listener the context is not built at all. With one, the normal roll is passed
    // along as the default answer.
    if (!st.env->mods.wantsHook(events::Hook::BattleCrit)) return roll();
    events::BattleCrit context;
    // The context holds non-const references, which is why constness is cast away here and below.
    context.battle = Ref<Gen3BattleState>(const_cast<Gen3BattleState*>(&st));
    context.attacker = Ref<Gen3Battler>(const_cast<Gen3Battler*>(&attacker));
    context.target = Ref<Gen3Battler>(const_cast<Gen3Battler*>(&defender));
    context.moveId = st.env->names ? st.env->names->moveName(move.id) : Value();
    context.moveNum = move.id;
    context.stage = Critical::stage(attacker, move, options.highCrit);
    context.rng = options.rng;
    if (options.highCrit) context.highCrit = *options.highCrit;
    return events::ask(st.env->mods, events::Hook::BattleCrit, context, [&](events::BattleCrit&) { return Results(roll()); })[0].truthy();
  }

  Damage run() {
    // Tests the row's power before any rule for variable power, so moves with variable or set
    // damage need a positive power in their row to get past this point.
    if (move.power <= 0 && !options.power) {
      info.status = true;
      return result;
    }
    power();
    multipliers();
    info.physical = isPhysical(*adapter.st.env, info.moveType);
    const bool typeless = move.id == BattleAction::STRUGGLE;
    // For Counter, Mirror Coat and set amounts, whose damage the chart does not scale; only an
    // immunity changes it.
    const TypeResult against = typed();

    const bool counter = move.effect == Effect::COUNTER;
    if (counter || move.effect == Effect::MIRROR_COAT) {
      // Counter answers physical damage and Mirror Coat special damage, each with twice the
      // amount: 30 taken deals 60. With nothing taken the move fails.
      const int taken = (counter ? attacker.lastPhysicalDamageTaken : attacker.lastSpecialDamageTaken).value_or(0);
      info.failed = taken <= 0;
      info.setDamage = !info.failed;
      if (info.failed) return result;
      return settled(against, 2 * taken);
    }
    if (const std::optional<int> amount = fixed()) {
      info.fixed = !info.failed;
      return info.failed ? result : settled(against, *amount);
    }

    info.critical = critical();
    int64_t damage = Damage::base(
        adapter, attacker, defender,
        {info.power, info.moveType, info.critical, move.effect == Effect::SOLAR_BEAM, move.effect == Effect::EXPLOSION}, options);
    damage *= (info.critical ? Critical::MULTIPLIER : 1) * multiplier;
    // Looks at the type in the move's row, not at info.moveType, so a move that only became
    // Electric is not doubled.
    if (attacker.expCharged && move.type == Type::ELECTRIC) damage *= 2;
    if (attacker.expHelpingHand) damage = damage * 15 / 10;
    // Keeps the value within an int before the narrowing in typed, even after the same-type bonus
    // of one half.
    damage = std::min<int64_t>(damage, 0xFFFFFF);
    // Struggle gets neither the same-type bonus nor the type chart, so no target is immune to it.
    if (!typeless) {
      if (Types(attacker).has(info.moveType)) {
        damage = damage * 15 / 10;
        info.stab = 1.5;
      }
      const TypeResult met = typed(int(damage));
      damage = met.damage;
      info.typeFlags = met.flags;
      info.effectiveness = met.product;
      // Leaves before the random factor, so an immune target costs no draw here. The critical flag
      // is cleared because no hit landed.
      if (met.flags.immune) {
        info.critical = false;
        info.effectiveness = 0;
        return result;
      }
    }
    // A hit that deals damage keeps at least 1: 1 * 85 / 100 would be 0. With deferAdjustment the
    // random factor and the False Swipe limit are left to the caller.
    if (damage && !options.deferAdjustment) damage = std::max<int64_t>(1, damage * draw(85, 100, options.forceRoll) / 100);
    // Leaves the target at least 1 HP; a substitute has no such protection.
    if (move.effect == Effect::FALSE_SWIPE && !options.deferAdjustment && defender.substituteHP.value_or(0) <= 0)
      damage = std::min<int64_t>(damage, std::max(0, Adapter::hp(&defender) - 1));
    result.damage = int(damage);
    return result;
  }

  // Ends the calculation for amounts that skip the formula. An immune target takes 0, unless
  // deferAdjustment is set: then the amount is kept and the flags carry the immunity.
  Damage settled(const TypeResult& against, int amount) {
    info.typeFlags = against.flags;
    info.effectiveness = against.product;
    result.damage = against.flags.immune && !options.deferAdjustment ? 0 : amount;
    if (against.flags.immune) info.effectiveness = 0;
    return result;
  }
};

}  // namespace

// Binds references to all arguments, which is fine because the Calculation ends with this call and
// the result is returned by value.
Damage Damage::calc(const Adapter& adapter, const Gen3Battler& attacker, const Gen3Battler& defender, const MoveRow& move,
                    const DamageOptions& options) {
  return Calculation{adapter, attacker, defender, move, options}.run();
}

}  // namespace gen3
