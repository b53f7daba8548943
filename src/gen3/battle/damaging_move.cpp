// How a damaging move runs: when it fails, how hard and how often it hits, and what follows.
#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/effect_ids.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/hit.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle/secondary.hpp"

namespace gen3 {
namespace {

using Site = DamageAdjustment::Site;

// One use of a move against one target. run() passes through the refusals, the multipliers, the
// preparation of the additional effect, the announcement and the accuracy check, then settles the
// power and hands over to runHits(); explosions, triple kicks, beat up and spit up leave that path
// for a method of their own. What is learned on the way is written to use.now and to the user,
// where the other helpers read it, so the order of the steps matters.
struct DamagingMove {
  // Must stay the first member: the initializers below read it, and members are initialized in
  // order of declaration.
  MoveUse& use;
  Adapter& adapter = use.adapter;
  Gen3BattleState& st = use.st;
  Gen3Battler& user = *use.user;
  const BattleRules& rules = BattleProfile::rulesOf(use.st);
  const int effect = use.effect;
  // Stays null if the rules have no effectChance, or if its prepare() finds no place for a draw.
  std::shared_ptr<EffectChanceDescriptor> chance{};  // of the older pair

  // Looked up anew at each call, because strikeBack() can point the use at another battler.
  Gen3Battler& target() const { return *use.target; }
  void announce() {
    use.attackString();
    use.ppReduce();
  }
  void missed() {
    if (use.anim) use.anim->missed = true;
  }
  // Returns true, meaning that the move is over, so that a condition and its refusal fit in one
  // expression. The announcement goes first, so the line of failure follows the attack string.
  bool refuse(std::string_view line = "STRINGID_BUTITFAILED", const BattleTextFill& fill = {}) {
    announce();
    use.now.failed = true;
    missed();
    adapter.sayText(line, fill);
    return true;
  }
  // True if the draw for the additional effect has been dealt with here, so that the caller must
  // not make another. Passing true for noEffect still lets the draw happen, but nothing comes of
  // it.
  bool finishChance(std::optional<bool> noEffect = {}) {
    return rules.effectChance && rules.effectChance->finish(use, chance.get(), noEffect);
  }
  bool calledBySleepTalk() const {
    constexpr int SLEEP_TALK = 214;
    if (!use.opts.called || !use.opts.calledBy) return false;
    const MoveRow* by = st.env->moves.find(*use.opts.calledBy);
    return *use.opts.calledBy == SLEEP_TALK || (by && by->effect == Effect::SLEEP_TALK);
  }
  TypeResult against() const { return typeCalc(*st.env, use.move.type, target()); }

  // --- refusals

  // Hits back at the foe that dealt the damage, or at the one that draws all moves to itself.
  bool strikeBack(bool physical) {
    const int taken = (physical ? user.lastPhysicalDamageTaken : user.lastSpecialDamageTaken).value_or(0);
    Gen3Battler* foe = adapter.foeOf(user);
    // In a double battle the foe is the one remembered with the damage, and there is none if that
    // battler is on the user's own side.
    if (st.isDouble) {
      const std::optional<int> by = physical ? user.lastPhysicalById : user.lastSpecialById;
      foe = by && sideOf(*by) != user.side ? st.at(*by) : nullptr;
      // The one that draws moves to itself takes over only from a foe that still has HP. If the
      // foe has fainted, it stays the choice and the move is refused below.
      if (foe && Adapter::hp(foe) > 0)
        if (const auto drawn = followMeId(adapter, user); drawn && Adapter::hp(st.at(*drawn)) > 0) foe = st.at(*drawn);
    }
    if (taken <= 0 || Adapter::isFainted(foe) || user.expHurtBy == user.side) return refuse();
    // From here on the accuracy check, the damage and the fainting all concern this battler
    // instead of the one first chosen.
    use.target = foe;
    return false;
  }

  // True if the move is over. Each path that returns true has made the announcement itself, since
  // run() then leaves before its own.
  bool failsBeforehand() {
    switch (effect) {
      case Effect::FAKE_OUT:
        return !user.isFirstTurn && refuse();
      case Effect::DREAM_EATER:
        return (target().substituteHP.value_or(0) > 0 || target().status != "SLP") &&
               refuse("STRINGID_KVVTWASNTAFFECTED", {.def = target()});
      case Effect::COUNTER:
      case Effect::MIRROR_COAT:
        return strikeBack(effect == Effect::COUNTER);
      case Effect::SNORE:
        if (user.status != "SLP") return refuse();
        if (!calledBySleepTalk()) {
          adapter.sayText("STRINGID_KVVTFASTASLEEP", {.atk = user});
          adapter.statusAnim(user);
        }
        return false;
      case Effect::ENDEAVOR:
        // There must be a difference to level out: with the user at 30 HP, a target at 30 or less
        // makes it fail, one at 31 does not.
        return Adapter::hp(&target()) <= Adapter::hp(&user) && refuse();
      case Effect::SPIT_UP:
        // Handled before the accuracy check, because protection still costs the user its
        // stockpile. An unprotected target is left to spitUp().
        if (!use.isProtected()) return false;
        announce();
        if (user.expStockpile.value_or(0) <= 0) {
          adapter.sayText("STRINGID_FAILEDTOSPITUP");
        } else {
          user.expStockpile.reset();
          adapter.sayText("STRINGID_KVVTPROTECTEDITSELF", {.def = target()});
        }
        missed();
        return true;
      case Effect::EXPLOSION:
        // Set by explode(). By then the user's HP are already 0, so the search for DAMP is not
        // repeated for a further target.
        if (use.explosionStarted) return false;
        for (Gen3Battler* who : adapter.activeBattlers())
          if (adapter.abilityOf(*who) == DAMP) {
            use.stopTargets = true;
            announce();
            adapter.sayText("STRINGID_KVVTPREVENTSUSAGE", {.atk = user, .def = *who, .currentMove = use.mnum, .defAbility = DAMP});
            use.now.failed = true;
            return true;
          }
        return false;
      default:
        return false;
    }
  }

  // Sets the factor to 1 or 2. The cases assign it instead of multiplying, so two of them together
  // could not give 4.
  void multipliers() {
    constexpr int SURF = 57, WHIRLPOOL = 250;
    const std::string_view away = target().semiInvulnerable ? std::string_view(*target().semiInvulnerable) : std::string_view();
    // Only a target that is away in the named place is marked as within reach, and the same
    // condition doubles the damage. An empty place, of a target that is not away, matches none of
    // the names.
    auto reach = [&](std::string_view where, bool MoveUse::PerTarget::*mark) {
      if (away == where) {
        use.now.*mark = true;
        use.now.dmgMultiplier = 2;
      }
    };
    use.now.dmgMultiplier = 1;
    if (effect == Effect::GUST || effect == Effect::TWISTER) reach("ON_AIR", &MoveUse::PerTarget::ignoreOnAir);
    if (effect == Effect::EARTHQUAKE || effect == Effect::MAGNITUDE) reach("UNDERGROUND", &MoveUse::PerTarget::ignoreUnderground);
    // These two share their effect with other moves, so the move number has to decide as well.
    if ((effect == Effect::HIT && use.mnum == SURF) || (effect == Effect::TRAP && use.mnum == WHIRLPOOL))
      reach("UNDERWATER", &MoveUse::PerTarget::ignoreUnderwater);
    if (effect == Effect::FLINCH_MINIMIZE_HIT && target().minimized) use.now.dmgMultiplier = 2;
    // Here the mark comes without the doubling, and without asking where the target is.
    if (effect == Effect::THUNDER || effect == Effect::SKY_UPPERCUT) use.now.ignoreOnAir = true;
  }

  void comeDown() { user.semiInvulnerable.reset(); }

  // --- a miss

  void miss() {
    missed();
    use.now.noEffect = true;
    // An absorbed move does not make the user crash. The other reasons are sorted out in crash().
    if (effect == Effect::RECOIL_IF_MISS && use.now.missReason != "absorbed") crash();
    if (effect == Effect::RAGE) user.rage = false;
    if (effect == Effect::ROLLOUT) cancelMultiTurnMoves(user);
    if (effect == Effect::FURY_CUTTER) user.expFuryCutter = 0;
    // run() leaves right after a miss and does not get to its own comeDown(), so without this the
    // user would stay out of reach.
    if (effect == Effect::SEMI_INVULNERABLE) comeDown();
  }

  // The user loses half of what the hit would have done, at least 1 and at most half of the
  // target's maximum HP. Against a maximum of 160, a hit of 90 costs 45, while one of 300 costs 80
  // and not 150. An immune target means no crash, unless the move was stopped by protection.
  void crash() {
    if (against().flags.immune && use.now.missReason != "protected") return;
    adapter.sayText("STRINGID_KVVTCRASHED", {.atk = user});
    DamageOptions how = damageOptions(use, {.forceNoCrit = true});
    // If the rules adjust damage themselves, the formula must leave out its random factor, or it
    // would be applied twice.
    how.deferAdjustment = rules.damageAdjustment;
    int damage = Damage::calc(adapter, user, target(), use.move, how).damage;
    if (rules.damageAdjustment) damage = rules.damageAdjustment->adjust(use, target(), damage, Site::Normal).damage;
    damage = std::min(std::max(1, damage / 2), Adapter::maxHp(&target()) / 2);
    adapter.applyHpLoss(user, damage);
    use.tryFaintUser();
  }

  // --- powers that grow

  int withDoublings(int power, int doublings) const { return power << std::clamp(doublings, 0, 8); }

  // The timer runs from 5 to 0 and the power doubles with each turn: the first call leaves 4, so 4
  // - 4 = 0 doublings, and the fifth leaves 0, so 4. A power of 30 gives 30, 60, 120, 240 and 480,
  // and an earlier defense curl adds one doubling to each. A timer that is absent or at 0 starts a
  // new series and locks the move; the last turn releases the lock.
  int rollout() {
    if (user.expRolloutTimer.value_or(0) <= 0) {
      user.expRolloutTimer = 5;
      user.expLockedMove = use.move.id;
      user.expLockedSlot = use.slot;
    }
    const int left = *user.expRolloutTimer - 1;
    user.expRolloutTimer = left;
    if (!left) {
      user.expLockedMove.reset();
      user.expLockedSlot.reset();
    }
    return withDoublings(use.move.power, 4 - left + (user.defenseCurl ? 1 : 0));
  }

  // The count stops at 5, so a power of 10 grows through 20, 40 and 80 to 160 and stays there.
  // miss() sets the count back to 0.
  int furyCutter() {
    user.expFuryCutter = std::min(5, user.expFuryCutter.value_or(0) + 1);
    return withDoublings(use.move.power, *user.expFuryCutter - 1);
  }

  // --- moves that run in a way of their own

  void explode() {
    announce();
    use.explosionStarted = true;
    // The user is spent before anything is known about the hit, so a miss or an immune target does
    // not save it. Only the fainting itself waits for end().
    adapter.setHp(user, 0);
    DamageOptions how = damageOptions(use);
    how.deferAdjustment = rules.damageAdjustment;
    Damage result = damageOf(use, how);
    DamageAdjustment::Adjusted kept{result.damage, {}};
    // With these rules the random factor is drawn before the accuracy check, and so even for a hit
    // that then misses. Without them the adjustment waits until accuracy and immunity are settled.
    // Moving either call changes the order of the draws.
    if (rules.damageAdjustment) kept = adjustDamage(use, target(), result.damage, Site::Normal);
    // Each way out from here on goes through this, as the user has no HP left. With deferUserFaint
    // the fainting is left to the caller.
    auto end = [&] {
      if (!use.deferUserFaint) use.tryFaintUser();
    };
    if (!use.accuracyCheck(MoveUse::Accuracy::Normal, true)) {
      missed();
      use.now.noEffect = true;
      return end();
    }
    if (checkImmunity(use, result.info, rules.damageAdjustment)) return end();
    if (!rules.damageAdjustment) kept = adjustDamage(use, target(), result.damage);
    use.now.animDmg = kept.damage;
    use.now.animPower = result.info.power;
    use.attackAnimation();
    dealDamage(use, kept.damage, {result.info.physical, result.info.critical, result.info.effectiveness});
    if (result.info.critical) adapter.sayText("STRINGID_CRITICALHIT");
    if (use.anim) use.anim->effectiveness = result.info.effectiveness;
    if (!kept.mark.empty())
      sayWhyItSurvived(use, kept.mark);
    else
      sayEffectiveness(result.info.typeFlags);
    use.tryFaintTarget();
    end();
  }

  void sayEffectiveness(const TypeFlags& flags) {
    if (const std::string_view line = effectivenessLine(flags); !line.empty()) adapter.sayText(line);
  }

  // The power of "present"; none: it heals instead, and the move is over.
  std::optional<int> present() {
    // Of the 256 values, 0 to 101 give power 40, 102 to 177 give 80, 178 to 203 give 120, and the
    // 52 from 204 up heal.
    const int draw = adapter.roll(0, 255);
    if (draw < 204) return draw < 102 ? 40 : draw < 178 ? 80 : 120;
    if (Adapter::hp(&target()) >= Adapter::maxHp(&target())) {
      adapter.sayText("STRINGID_KVVTHPFULL", {.def = target()});
    } else {
      use.attackAnimation();
      adapter.heal(target(), std::max(1, Adapter::maxHp(&target()) / 4));
      adapter.sayText("STRINGID_KVVTREGAINEDHEALTH", {.def = target()});
    }
    // Without a power run() stops, so neither runHits() nor the draw for the additional effect
    // follows a healing.
    return {};
  }

  void spitUp() {
    const int swallowed = user.expStockpile.value_or(0);
    if (swallowed <= 0) {
      adapter.sayText("STRINGID_FAILEDTOSPITUP");
      use.now.failed = true;
      return;
    }
    // Spent before the immunity is looked at, so an immune target costs the stockpile too. A miss
    // does not, since run() checks accuracy before it comes here.
    user.expStockpile.reset();
    DamageOptions how = damageOptions(use);
    how.spread = how.mudSport = how.waterSport = false;
    // Goes around the full calculation: the base damage is multiplied by the stockpile, then
    // raised in steps that each round down. A base of 50 with 3 stored gives 150, helping hand
    // makes it 225, and a matching type 337. typeCalc then applies the target's types.
    int damage = Damage::base(adapter, user, target(), {use.move.power, use.move.type}, how) * swallowed;
    if (user.expHelpingHand) damage = damage * 15 / 10;
    if (user.is(use.move.type)) damage = damage * 15 / 10;
    const TypeResult typed = typeCalc(*st.env, use.move.type, target(), damage);
    DamageAdjustment::Adjusted kept{typed.damage, {}};
    // Site::Set keeps the random factor out. The call stands before the test for immunity, so its
    // other draws are made for an immune target as well.
    if (rules.damageAdjustment) kept = adjustDamage(use, target(), typed.damage, Site::Set);
    if (typed.flags.immune) {
      adapter.sayText("STRINGID_ITDOESNTAFFECT", {.def = target()});
      use.now.noEffect = true;
      finishChance(true);
      return;
    }
    applySetDamage(use, kept.damage, &typed.flags, rules.damageAdjustment ? std::optional(kept.mark) : std::nullopt);
    finishChance();
    use.tryFaintTarget();
  }

  // Up to three kicks, each with an accuracy check of its own. The effectiveness, the number of
  // hits and the fainting come once, after the last kick.
  void tripleKick() {
    if (rules.effectChance) chance = rules.effectChance->prepare(use);
    int power = 0, kicks = 0;
    bool noEffect = false;
    TypeFlags last;
    for (int kick = 1; kick <= 3; ++kick) {
      if (Adapter::isFainted(&user) || Adapter::isFainted(&target()) || (user.status == "SLP" && !calledBySleepTalk())) break;
      if (rules.multiHitMoveEnd) rules.multiHitMoveEnd->beginHit(use, chance, "tripleKickEnd");
      if (!use.accuracyCheck(MoveUse::Accuracy::Normal, !kicks)) {
        // Only a miss of the first kick counts as a miss of the move. A later one just ends the
        // series, and the kicks that landed stand.
        if (!kicks) miss();
        noEffect = true;
        break;
      }
      // The sum is kept from kick to kick, giving 10, 20 and 30, while multihitLeft goes 3, 2, 1.
      const HitResult hit = hitOnce(use, {.power = power += 10, .multihitLeft = 4 - kick});
      if (!hit.landed()) {
        noEffect = true;
        break;
      }
      ++kicks;
      last = hit.result.info.typeFlags;
      if (rules.multiHitMoveEnd) rules.multiHitMoveEnd->afterHit(use);
      sayWhyItSurvived(use, hit.outcome);
      if (hit.outcome == "endured") break;
    }
    use.nativeMoveEffect = nullptr;
    if (kicks) {
      sayEffectiveness(last);
      adapter.sayText("STRINGID_HITXTIMES", {.buff1 = std::to_string(kicks)});
    }
    const bool absorbed = use.now.missReason == "absorbed";
    if (rules.multiHitMoveEnd && absorbed) use.multiHit = {};
    if (rules.multiHitMoveEnd && !absorbed && noEffect) use.now.noEffect = true;
    // A series cut short still makes its draw, but with no effect. An absorbed move makes none.
    if (!absorbed) finishChance(noEffect || use.now.noEffect);
    if (kicks) use.tryFaintTarget();
  }

  int baseStat(int species, bool attack) const {
    const Kivvet& creatures = st.env->creatures;
    // A linked species can bring its own list of stats, which goes before the species table if it
    // has at least six entries.
    const Value linked = creatures.speciesMeta(species)["linkStats"];
    if (linked.isTable() && linked.table()->length() >= 6) return linked[attack ? 2 : 3].whole(50);
    return creatures.stats(species)[attack ? "atk" : "def"].whole(50);
  }

  // One accuracy check covers the whole party. Then each able member without a status problem
  // strikes once, until the target faints. The types of move and target play no part in the
  // damage.
  void beatUp() {
    if (!use.accuracyCheck(MoveUse::Accuracy::Normal, true)) return miss();
    bool struck = false;
    // It is a divisor below, so it must not be 0.
    const int defense = std::max(1, baseStat(target().species, false));
    for (int slot = 1; slot <= int(adapter.partyMons(user).length()) && !Adapter::isFainted(&target()); ++slot) {
      const Ref<Creature> member = partyDez(st, user.side, slot);
      // For the battler that is out, the status is read from the battle state; for the others,
      // from the party.
      if (!member || !member->able() || !(slot == user.partyIndex ? user.status : member->status).empty()) continue;
      struck = true;
      // Uses base stats and the member's level, rounding down at each division. Attack 100, power
      // 10, level 50 and defense 80 give 100 * 10 * 22 = 22000, then 275, then 5, and 7 with the
      // final 2.
      int damage = baseStat(member->species, true) * use.move.power * (member->level * 2 / 5 + 2) / defense / 50 + 2;
      if (user.expHelpingHand) damage = damage * 15 / 10;
      const std::string name = st.env->creatures.displayDezName(*member);
      adapter.sayText("STRINGID_KVVTATTACK", {.buff1 = prefixedName(st, user.side, name)});
      const bool critical = Critical::roll(user, use.move, {}, *st.rng, st);
      if (critical) damage *= Critical::MULTIPLIER;
      // The random factor is drawn here only if adjustDamage() will not bring its own.
      if (!rules.damageAdjustment) damage = std::max(1, damage * adapter.roll(85, 100) / 100);
      const auto kept = adjustDamage(use, target(), damage, rules.damageAdjustment ? std::optional(Site::Normal) : std::nullopt);
      use.now.animDmg = kept.damage;
      use.now.animPower = use.move.power;
      use.attackAnimation();
      dealDamage(use, kept.damage, {.physical = false, .critical = critical});
      if (critical) adapter.sayText("STRINGID_CRITICALHIT");
      sayWhyItSurvived(use, kept.mark);
      use.tryFaintTarget();
    }
    if (struck) return;
    use.now.failed = true;
    adapter.sayFail();
  }

  // --- ordinary moves

  void breakWalls() {
    // The two sides differ only when the target stands on the user's own side.
    BattleSide& side = rules.effectChance ? adapter.foeSide(user) : adapter.ownSide(target());
    if (side.expReflectTurns.value_or(0) <= 0 && side.expLightScreenTurns.value_or(0) <= 0) return;
    side.expReflectTurns.reset();
    side.expLightScreenTurns.reset();
    // Makes runHits() say that the wall shattered, after the animation of the first hit. The
    // counters are cleared before that hit is calculated.
    use.now.brokeWall = true;
  }

  // A first draw of 0 or 1 stands, and 2 or 3 is replaced by a second draw. So 2 and 3 hits come
  // up 3 times in 8 each, 4 and 5 hits once in 8 each.
  int multiHitCount() {
    const int first = adapter.roll(0, 3);
    return (first < 2 ? first : adapter.roll(0, 3)) + 2;
  }

  void drain() {
    if (use.now.noEffect) return;
    // Half of the HP really taken, rounded down, but at least 1: 37 gives 18, and 1 gives 1.
    const int amount = std::max(1, use.now.hpDealt / 2);
    // Only the ABSORB effect is turned against the user; dream eater heals even here.
    if (effect == Effect::ABSORB && adapter.abilityOf(target()) == LIQUID_OOZE) {
      adapter.applyHpLoss(user, amount);
      adapter.sayText("STRINGID_ITSUCKEDLIQUIDOOZE");
      return use.tryFaintUser();
    }
    adapter.heal(user, amount);
    adapter.sayText(effect == Effect::DREAM_EATER ? "STRINGID_KVVTDREAMEATEN" : "STRINGID_KVVTENERGYDRAINED", {.def = target()});
  }

  void applySecondary() {
    // If the older pair's step has made its draw, a second one here would apply the effect twice
    // and shift the random numbers.
    if (finishChance() || use.now.noEffect) return;
    Secondary what = secondaryOf(effect);
    if (effect == Effect::SMELLINGSALT && use.now.hitSubstitute) what = {};
    if (effect == Effect::SECRET_POWER) what = secretPowerEffect(terrainOf(st));
    // Goes last, so it overrides whatever the effect itself would have brought.
    if (use.extraEffect) what = *use.extraEffect;
    rollSideEffect(use, what);
    if (effect == Effect::RAMPAGE && use.startRampage) applySideEffect(use, MoveSideEffect::Thrash, {.certain = true, .user = true});
  }

  // Strikes up to the drawn number of times, then lets the consequences follow in order: drain,
  // additional effect, fainting of the target, fainting of the user.
  void runHits(std::optional<int> power) {
    static constexpr int SET[] = {Effect::DRAGON_RAGE, Effect::SONICBOOM, Effect::LEVEL_DAMAGE,
                                  Effect::SUPER_FANG,  Effect::PSYWAVE,   Effect::ENDEAVOR};
    const bool silent = std::ranges::find(SET, effect) != std::end(SET);
    const bool twice = effect == Effect::DOUBLE_HIT || effect == Effect::TWINEEDLE, multi = effect == Effect::MULTI_HIT || twice;
    const int count = effect == Effect::MULTI_HIT ? multiHitCount() : twice ? 2 : 1;
    int landed = 0;
    HitResult last{{}, "ok"};
    for (int i = 1; i <= count; ++i) {
      if (Adapter::isFainted(&user) || Adapter::isFainted(&target())) break;
      // A user that falls asleep between two hits stops, unless sleep talk called the move. The
      // first hit is not held back.
      if (multi && i > 1 && user.status == "SLP" && !calledBySleepTalk()) break;
      if (multi && rules.multiHitMoveEnd) rules.multiHitMoveEnd->beginHit(use, chance, "multiHitEnd");
      // Counts the current hit too: a move of three hits passes 3, 2, 1, and a single hit passes
      // 0.
      HitOptions how{.power = power, .multihitLeft = multi ? count - i + 1 : 0};
      if (i == 1 && use.now.brokeWall) how.afterAnim = [&] { adapter.sayText("STRINGID_THEWALLSHATTERED"); };
      last = hitOnce(use, how);
      if (!last.landed()) break;
      ++landed;
      if (multi && rules.multiHitMoveEnd) rules.multiHitMoveEnd->afterHit(use);
      if (last.outcome != "ok")
        sayWhyItSurvived(use, last.outcome);
      else if (!multi && !silent)
        sayEffectiveness(last.result.info.typeFlags);
      // Enduring ends the series, while the outcome "hung" lets the next hit follow.
      if (last.outcome == "endured") break;
    }
    use.nativeMoveEffect = nullptr;
    if (multi && landed) {
      if (last.outcome != "endured" && last.outcome != "hung") sayEffectiveness(last.result.info.typeFlags);
      adapter.sayText("STRINGID_HITXTIMES", {.buff1 = std::to_string(landed)});
    }
    if (!landed) {
      use.now.noEffect = true;
      // Nothing landed, yet the draw is still due if it belongs to the end of a multiple hit, or
      // if the target was immune. A plain failure, rollout and fury cutter go without it.
      const bool counts = chance && last.outcome != "fail" && effect != Effect::ROLLOUT && effect != Effect::FURY_CUTTER;
      if (counts && (chance->site == "multiHitEnd" || last.outcome == "immune")) finishChance(true);
      if (effect == Effect::ROLLOUT) cancelMultiTurnMoves(user);
      return;
    }
    if (effect == Effect::ABSORB || effect == Effect::DREAM_EATER) drain();
    applySecondary();
    use.tryFaintTarget();
    if (use.checkUserFaint) use.tryFaintUser();
  }

  void run() {
    use.moveType = use.move.type;
    if (failsBeforehand()) return;
    multipliers();
    // A later turn of such a series costs no PP. This must be settled before announce(), which
    // reduces PP, and before rollout() starts the timer, or the first turn would look like a later
    // one.
    use.noPP = use.noPP || (effect == Effect::RAMPAGE && user.expRampageTurns.value_or(0) > 0) ||
               (effect == Effect::UPROAR && user.expUproarTurns.value_or(0) > 0) ||
               (effect == Effect::ROLLOUT && user.expRolloutTimer.value_or(0) > 0);
    // Set before prepare(), which reads it to choose the additional effect.
    if (effect == Effect::RAMPAGE && user.expRampageTurns.value_or(0) <= 0) use.startRampage = true;
    if (rules.effectChance) chance = rules.effectChance->prepare(use);
    if (effect == Effect::EXPLOSION) return explode();
    announce();
    // Drawn once and kept in the use, so a value that is already there is neither drawn nor
    // announced again.
    if (effect == Effect::MAGNITUDE && !use.magnitude) {
      use.magnitude = Damage::magnitude(adapter.roll(0, 99));
      adapter.sayText("STRINGID_MAGNITUDESTRENGTH", {.buff1 = std::to_string(use.magnitude->second)});
    }
    if (effect == Effect::TRIPLE_KICK) return tripleKick();
    if (effect == Effect::BEAT_UP) return beatUp();
    if (!use.accuracyCheck(MoveUse::Accuracy::Normal, true)) return miss();
    if (effect == Effect::SEMI_INVULNERABLE) comeDown();
    if (effect == Effect::RAGE) user.rage = true;

    std::optional<int> power;
    switch (effect) {
      case Effect::MAGNITUDE:
        power = use.magnitude->first;
        break;
      case Effect::ROLLOUT:
        // Asked before rollout() is called, so that an immune target ends the series instead of
        // advancing it.
        if (against().flags.immune) {
          cancelMultiTurnMoves(user);
          adapter.sayText("STRINGID_ITDOESNTAFFECT", {.def = target()});
          use.now.noEffect = true;
          return;
        }
        power = rollout();
        break;
      case Effect::FURY_CUTTER:
        power = furyCutter();
        break;
      case Effect::PRESENT:
        power = present();
        if (!power) return;
        break;
      case Effect::SPIT_UP:
        return spitUp();
      case Effect::BRICK_BREAK:
        breakWalls();
        break;
    }
    runHits(power);
  }
};

}  // namespace

void runHit(MoveUse& use) { DamagingMove{use}.run(); }

}  // namespace gen3
