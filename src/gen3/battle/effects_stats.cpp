// Moves that change stat stages.
#include "gen3/battle/effect_steps.hpp"

namespace gen3::effects {

constexpr int TOP = Stages::LIMIT, BOTTOM = -Stages::LIMIT;

void raise(MoveUse& use, Stat stat, int by) {
  Gen3Battler& user = *use.user;
  // Only a stage already at the top fails. At TOP - 1 a rise by 2 is still passed on to
  // changeStat() as 2.
  if ((*user.stages)[stat] >= TOP) {
    use.adapter.sayText("STRINGID_STATSWONTINCREASE", {.atk = user, .buff1 = statName(use.adapter, stat)});
    use.now.failed = true;
    return;
  }
  use.attackAnimation();
  changeStat(use.adapter, user, stat, by, {.allowPtr = true, .user = true});
}

// If the stage can't be lowered there is a message but no animation, and the move does not count as failed.
void lower(MoveUse& use, Stat stat, int by) {
  Gen3Battler& target = *use.target;
  if (hasSubstitute(target)) return moveFails(use);
  if (!reaches(use)) return;
  // The condition covers the animation alone. changeStat() is called in any case, so that it can
  // report why nothing fell.
  if (!isStatProtected(use.adapter, target, stat) && (*target.stages)[stat] > BOTTOM) use.attackAnimation();
  changeStat(use.adapter, target, stat, by, {.allowPtr = true});
}

void raise(MoveUse& use, std::span<const Stat> stats) {
  Gen3Battler& user = *use.user;
  Stages& stages = *user.stages;
  // One stat with room is enough to go on. An empty list would count as failed, since all_of is
  // true for it.
  if (std::ranges::all_of(stats, [&](Stat stat) { return stages[stat] >= TOP; })) {
    use.now.failed = true;
    use.adapter.sayText("STRINGID_STATSWONTINCREASE2", {.atk = user});
    return;
  }
  use.attackAnimation();
  // One animation stands for all the stats, so the single changes below run without their own.
  // Stats at the top are skipped without a message.
  multiStatAnim(use.adapter, user, stats, 1);
  for (Stat stat : stats)
    if (stages[stat] < TOP) changeStat(use.adapter, user, stat, 1, {.allowPtr = true, .user = true, .noAnim = true});
}

void changeStage(MoveUse& use) {
  // The numbers come in runs of seven, in the order of `Stat`.
  static constexpr std::pair<int, int> RUNS[] = {
      {Effect::ATTACK_UP, 1}, {Effect::ATTACK_DOWN, -1}, {Effect::ATTACK_UP_2, 2}, {Effect::ATTACK_DOWN_2, -2}};
  // The distance from the start of a run is the stat. ATTACK_DOWN + 2 gives stat 2 with by -1 and
  // ends in lower(). An effect outside all four runs does nothing.
  for (const auto& [first, by] : RUNS)
    if (const int stat = use.effect - first; stat >= 0 && stat < 7) {
      if (by > 0)
        raise(use, Stat(stat), by);
      else
        lower(use, Stat(stat), by);
      return;
    }
}

void raiseTwoStats(MoveUse& use) {
  struct Row {
    int effect;
    std::array<Stat, 2> stats;
  };
  static constexpr Row ROWS[] = {{Effect::CALM_MIND, {Stat::SpAtk, Stat::SpDef}},
                                 {Effect::BULK_UP, {Stat::Attack, Stat::Defense}},
                                 {Effect::DRAGON_DANCE, {Stat::Attack, Stat::Speed}},
                                 {Effect::COSMIC_POWER, {Stat::Defense, Stat::SpDef}}};
  // The effect must be in ROWS, because the result of the search is used without a test.
  raise(use, std::ranges::find(ROWS, use.effect, &Row::effect)->stats);
}

void minimize(MoveUse& use) {
  // The flag is set first, so it holds even if the stage is already at the top and raise() fails.
  // defenseCurl() works the same way.
  use.user->minimized = true;
  raise(use, Stat::Evasion, 1);
}

void defenseCurl(MoveUse& use) {
  use.user->defenseCurl = true;
  raise(use, Stat::Defense, 1);
}

static void lowerBoth(MoveUse& use, Stat first, Stat second, int by) {
  Gen3Battler& target = *use.target;
  multiStatAnim(use.adapter, target, std::array{first, second}, by);
  // A stat at the bottom stays silent while the other one is still reported. The stage is read
  // just before each change.
  for (Stat stat : {first, second})
    changeStat(use.adapter, target, stat, by, {.allowPtr = true, .noMsg = (*target.stages)[stat] <= BOTTOM, .noAnim = true});
}

void tickle(MoveUse& use) {
  Gen3Battler& target = *use.target;
  // Tested before the hit check, so nothing is rolled for a target that can't fall any further.
  if (target.stages->attack <= BOTTOM && target.stages->defense <= BOTTOM) {
    use.now.failed = true;
    use.adapter.sayText("STRINGID_STATSWONTDECREASE2", {.def = target});
    return;
  }
  if (!reaches(use)) return;
  use.attackAnimation();
  lowerBoth(use, Stat::Attack, Stat::Defense, -1);
}

bool preventsConfusion(MoveUse& use) {
  // True means that the confusion is blocked and the line about it has been said, so callers have
  // nothing to add.
  if (use.adapter.abilityOf(*use.target) != OWN_TEMPO) return false;
  use.adapter.sayText("STRINGID_KVVTPREVENTSCONFUSIONWITH", {.def = *use.target, .defAbility = OWN_TEMPO});
  return true;
}

// "Swagger" and "flatter" raise a stat of the target and confuse it.
void raiseAndConfuse(MoveUse& use) {
  Gen3Battler& target = *use.target;
  const bool swagger = use.effect == Effect::SWAGGER;
  const Stat stat = swagger ? Stat::Attack : Stat::SpAtk;
  // A substitute makes this move count as missed, not as failed. The animation record is optional,
  // hence the test.
  if (hasSubstitute(target)) {
    if (use.anim) use.anim->missed = true;
    use.adapter.sayText("STRINGID_ATTACKMISSED", {.atk = *use.user});
    return;
  }
  if (!reaches(use)) return;
  // Fails only if neither half could work. A confused target with room in the stat still gets the
  // rise, and one at the top can still be confused.
  if (target.confusionTurns.value_or(0) > 0 && (*target.stages)[stat] >= TOP) return moveFails(use);
  use.attackAnimation();
  if ((*target.stages)[stat] < TOP) changeStat(use.adapter, target, stat, swagger ? 2 : 1, {.allowPtr = true});
  // The ability is asked first, so a target with OWN_TEMPO gets that line alone and safeguarded()
  // is not called.
  if (!preventsConfusion(use) && !safeguarded(use)) applySideEffect(use, MoveSideEffect::Confusion, {.primary = true});
}

void psychUp(MoveUse& use) {
  // The user's own stages are replaced, not added to, so lowered stages of the target are copied
  // as well.
  for (Stat stat : ALL_STATS) (*use.user->stages)[stat] = (*use.target->stages)[stat];
  use.attackAnimation();
  use.adapter.sayText("STRINGID_KVVTCOPIEDSTATCHANGES", {.atk = *use.user, .def = *use.target});
}

void stockpile(MoveUse& use) {
  Gen3Battler& user = *use.user;
  const int buns = user.expStockpile.value_or(0);
  // Three is the most: a count of 2 rises to 3 and is announced as 3, and the next use fails.
  if (buns >= 3) {
    use.now.failed = true;
    use.adapter.sayText("STRINGID_KVVTCANTSTOCKPILE", {.atk = user});
    return;
  }
  user.expStockpile = buns + 1;
  use.attackAnimation();
  use.adapter.sayText("STRINGID_KVVTSTOCKPILED", {.atk = user, .buff1 = std::to_string(buns + 1)});
}

void charge(MoveUse& use) {
  // Set, not added, so using the move again starts from 2 once more.
  use.user->expCharged = 2;
  use.attackAnimation();
  use.adapter.sayText("STRINGID_KVVTCHARGINGPOWER", {.atk = *use.user});
}

// The user faints, and two stats of the target fall by two stages each.
void memento(MoveUse& use) {
  Gen3Battler& target = *use.target;
  const bool shielded = use.isProtected();
  // This must come before the user's HP is set to 0, so that a failed use costs nothing. A
  // protected target skips the test, and the user then faints for no gain.
  if (!shielded && target.stages->attack <= BOTTOM && target.stages->spAtk <= BOTTOM) return moveFails(use);
  use.adapter.setHp(*use.user, 0);
  if (shielded) {
    use.adapter.sayText("STRINGID_KVVTPROTECTEDITSELF", {.def = target});
  } else {
    use.attackAnimation();
    // A substitute stops the loss of stages, but the user's HP is already gone by then.
    if (hasSubstitute(target))
      use.adapter.sayText("STRINGID_BUTNOEFFECT");
    else
      lowerBoth(use, Stat::Attack, Stat::SpAtk, -2);
  }
  use.checkUserFaint = true;
  // Above, only the HP was set to 0. The faint is handled here, after the lines about the target.
  use.tryFaintUser();
}

}  // namespace gen3::effects
