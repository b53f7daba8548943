// Moves that prepare something: for their user, against their target, or for a later turn.
#include "gen3/battle/damage.hpp"
#include "gen3/battle/effect_steps.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/positions.hpp"

namespace gen3::effects {

using Accuracy = MoveUse::Accuracy;

// --- for the user

void setUserFlag(MoveUse& use) {
  // How a flag that is already set is treated. Once makes the move fail if the user has the flag,
  // NotLast makes it fail if the user is the last to act, and Always sets it again without a test.
  enum When : uint8_t { Always, Once, NotLast };
  struct Row {
    int effect;
    Flag Gen3Battler::*ready;
    When when;
    std::string_view line;
  };
  static constexpr Row ROWS[] = {{Effect::DESTINY_BOND, &Gen3Battler::expDestinyBond, Always, "STRINGID_KVVTTRYINGTOTAKEFOE"},
                                 {Effect::FOCUS_ENERGY, &Gen3Battler::expFocusEnergy, Once, "STRINGID_KVVTGETTINGPUMPED"},
                                 {Effect::GRUDGE, &Gen3Battler::expGrudge, Once, "STRINGID_KVVTWANTSGRUDGE"},
                                 {Effect::MAGIC_COAT, &Gen3Battler::expMagicCoat, NotLast, "STRINGID_KVVTSHROUDEDITSELF"},
                                 {Effect::SNATCH, &Gen3Battler::expSnatch, NotLast, "STRINGID_KVVTWAITSFORTARGET"},
                                 {Effect::MUD_SPORT, &Gen3Battler::mudSport, Once, "STRINGID_ELECTRICITYWEAKENED"},
                                 {Effect::WATER_SPORT, &Gen3Battler::waterSport, Once, "STRINGID_FIREWEAKENED"}};
  // The result is dereferenced without a test for the end, so an effect that is sent here must
  // have a row in ROWS.
  const Row& row = *std::ranges::find(ROWS, use.effect, &Row::effect);
  Gen3Battler& user = *use.user;
  if ((row.when == Once && user.*row.ready) || (row.when == NotLast && actsLast(use))) return moveFails(use);
  user.*row.ready = true;
  // FOCUS_ENERGY is the one effect here that sets a second field. The Once test above reads only
  // expFocusEnergy.
  if (use.effect == Effect::FOCUS_ENERGY) user.focusEnergy = true;
  use.attackAnimation();
  use.adapter.sayText(row.line, {.atk = user, .currentMove = use.mnum});
}

void substitute(MoveUse& use) {
  Adapter& adapter = use.adapter;
  Gen3Battler& user = *use.user;
  if (hasSubstitute(user)) {
    adapter.sayText("STRINGID_KVVTHASSUBSTITUTE", {.atk = user});
    return;
  }
  // A quarter of the maximum HP, rounded down but at least 1: a maximum of 103 costs 25, and a
  // maximum of 3 costs 1 instead of 0.
  const int cost = std::max(1, Adapter::maxHp(&user) / 4);
  // The user must keep at least 1 HP. With a cost of 25, a user with 25 HP is too weak, while one
  // with 26 HP pays and is left with 1.
  if (Adapter::hp(&user) <= cost) {
    use.now.failed = true;
    adapter.sayText("STRINGID_TOOWEAKFORSUBSTITUTE");
    return;
  }
  // The substitute gets exactly the HP that the user pays below.
  user.substituteHP = cost;
  // This also ends a running trap. teleport() refuses to flee while expTrapTurns is above zero.
  user.expTrapTurns.reset();
  use.attackAnimation();
  adapter.applyHpLoss(user, cost);
  adapter.sayText("STRINGID_KVVTMADESUBSTITUTE", {.atk = user});
}

void camouflage(MoveUse& use) {
  static constexpr int TYPES[] = {Type::GRASS, Type::GRASS, Type::GROUND, Type::WATER,  Type::WATER,
                                  Type::WATER, Type::ROCK,  Type::ROCK,   Type::NORMAL, Type::NORMAL};
  const int terrain = terrainOf(use.st);
  // The terrain is an index into TYPES, so the order of that table matters: terrain 2 gives GROUND
  // and terrain 6 gives ROCK. A number outside the table gives NORMAL.
  const int type = terrain >= 0 && terrain < int(std::size(TYPES)) ? TYPES[terrain] : Type::NORMAL;
  // One matching type is enough to fail, even if the user has a second type that becomeType()
  // would have removed.
  if (Types(*use.user).has(type)) return moveFails(use);
  becomeType(use, type);
}

void splash(MoveUse& use) {
  use.attackAnimation();
  use.adapter.sayText("STRINGID_BUTNOTHINGHAPPENED");
}

void haze(MoveUse& use) {
  use.attackAnimation();
  // Raised and lowered stages alike go back to 0, for the user's own side too. There is no
  // accuracy check, and no test whether there was anything to reset.
  for (Gen3Battler* who : use.adapter.activeBattlers())
    for (Stat stat : ALL_STATS) (*who->stages)[stat] = 0;
  use.adapter.sayText("STRINGID_STATCHANGESGONE");
}

void helpingHand(MoveUse& use) {
  Gen3Battler* partner = use.adapter.partnerOf(*use.user);
  // Help can't be stacked or returned: the move fails if either of the two has already been
  // helped. A missing partner is tested first because the last test reads through the pointer.
  if (!partner || use.user->expHelpingHand || partner->expHelpingHand) return moveFails(use);
  partner->expHelpingHand = true;
  // The partner becomes the target before the animation starts, so that the steps from here on
  // find it in use.target.
  use.target = partner;
  use.attackAnimation();
  use.adapter.sayText("STRINGID_KVVTREADYTOHELP", {.atk = *use.user, .def = partner});
}

// --- against the target

void meanLook(MoveUse& use) {
  Gen3Battler& target = *use.target;
  if (!reaches(use, Accuracy::NoRoll)) return;
  // This comes after the hit check, so a move that doesn't reach the target ends there and never
  // gets to this failure.
  if (target.expTrapped || hasSubstitute(target)) return moveFails(use);
  use.attackAnimation();
  target.expTrapped = true;
  // The trapper is stored along with the flag, so the two must be kept in step.
  target.expTrappedBy = use.user;
  use.adapter.sayText("STRINGID_TARGETCANTESCAPENOW", {.def = target});
}

// The seeds are thrown in any case; if the target is missed, protected or seeded already, it evades them.
void leechSeed(MoveUse& use) {
  Gen3Battler& target = *use.target;
  if (hasSubstitute(target)) return moveFails(use);
  // The result is kept rather than acted on at once, because a miss still needs the animation and
  // then its own line.
  const bool hit = use.accuracyCheck(Accuracy::Normal, false);
  use.attackAnimation();
  std::string_view line = "STRINGID_KVVTSEEDED";
  // The order decides the line: a GRASS target that was missed is said to have evaded the attack,
  // and only one that was hit is said to be unaffected.
  if (!hit || target.expSeeded) {
    line = "STRINGID_KVVTEVADEDATTACK";
  } else if (Types(target).has(Type::GRASS)) {
    line = "STRINGID_ITDOESNTAFFECT";
  } else {
    target.expSeeded = true;
    target.expSeedSource = use.user;
  }
  use.adapter.sayText(line, {.def = target});
}

void nightmare(MoveUse& use) {
  Gen3Battler& target = *use.target;
  // The target must be asleep at this moment. No accuracy check follows, so these three conditions
  // alone decide.
  if (hasSubstitute(target) || target.expNightmare || target.status != "SLP") return moveFails(use);
  use.attackAnimation();
  target.expNightmare = true;
  use.adapter.sayText("STRINGID_KVVTFELLINTONIGHTMARE", {.def = target});
}

void foresight(MoveUse& use) {
  if (!reaches(use)) return;
  // There is no test for a target that is already identified, so using the move again succeeds and
  // leaves the flag set.
  use.target->expIdentified = true;
  use.attackAnimation();
  use.adapter.sayText("STRINGID_KVVTIDENTIFIED", {.atk = *use.user, .def = *use.target});
}

void lockOn(MoveUse& use) {
  Gen3Battler &user = *use.user, &target = *use.target;
  if (hasSubstitute(target)) return moveFails(use);
  if (!reaches(use)) return;
  // The lock lives on the target and names the user by side and id. A lock that is already there
  // is overwritten, and its count starts again at 2.
  target.expLockedOn = 2;
  target.expLockedOnBy = user.side;
  target.expLockedOnById = user.id;
  use.attackAnimation();
  use.adapter.sayText("STRINGID_KVVTTOOKAIM", {.atk = user, .def = target});
}

void imprison(MoveUse& use) {
  Gen3Battler& user = *use.user;
  std::vector<Gen3Battler*> foes = use.adapter.foesOf(user);
  // In a single battle the list holds just the one foe, and that pointer may be null. This is why
  // the lambda below tests foe before it reads any move.
  if (!use.st.isDouble) foes = {use.adapter.foeOf(user)};
  // True if at least one of the user's moves is also in a slot of this foe. Move slots count from
  // 1.
  auto shared = [&](const Gen3Battler* foe) {
    for (int slot = 1; foe && slot <= Creature::MOVES; ++slot)
      if (slotOf(*foe, user.move(slot))) return true;
    return false;
  };
  // One foe with one shared move is enough for success. With an empty list none_of is true, so the
  // move fails.
  if (user.expImprison || std::ranges::none_of(foes, shared)) return moveFails(use);
  user.expImprison = true;
  use.attackAnimation();
  use.adapter.sayText("STRINGID_KVVTSEALEDOPPONENTMOVE", {.atk = user});
}

void confuse(MoveUse& use) {
  Gen3Battler& target = *use.target;
  // The ability is tested before the substitute, so a target that has both gets the line about its
  // ability and not the general failure.
  if (preventsConfusion(use)) return;
  if (hasSubstitute(target)) return moveFails(use);
  // A count that is missing or 0 means not confused. This case has its own line and doesn't go
  // through moveFails().
  if (target.confusionTurns.value_or(0) > 0) {
    use.adapter.sayText("STRINGID_KVVTALREADYCONFUSED", {.def = target});
    return;
  }
  if (!reaches(use) || safeguarded(use)) return;
  use.attackAnimation();
  applySideEffect(use, MoveSideEffect::Confusion, {.primary = true});
}

// --- curse: a ghost pays half of its HP to curse the target; any other user becomes slower and stronger

static void ghostCurse(MoveUse& use) {
  Gen3Battler& user = *use.user;
  // The move can arrive here aimed at its own user. A ghost needs a foe to curse, so the target is
  // replaced before anything reads it.
  if (use.target == use.user) use.target = use.adapter.foeOf(user);
  Gen3Battler& target = *use.target;
  if (hasSubstitute(target)) return moveFails(use);
  if (!reaches(use, Accuracy::LockOn)) return;
  if (target.expCursed) return moveFails(use);
  target.expCursed = true;
  use.attackAnimation();
  // The price is half of the maximum HP, not of what is left: with a maximum of 101 it is 50,
  // whatever the current HP. It can therefore use up all the user has, which is why checkUserFaint
  // is set below.
  use.adapter.applyHpLoss(user, std::max(1, Adapter::maxHp(&user) / 2));
  use.adapter.sayText("STRINGID_KVVTLAIDCURSE", {.atk = user, .def = target});
  use.checkUserFaint = true;
}

void curse(MoveUse& use) {
  Gen3Battler& user = *use.user;
  if (Types(user).has(Type::GHOST)) return ghostCurse(use);
  Stages& stages = *user.stages;
  constexpr int TOP = Stages::LIMIT;
  // All three stages must be at their limits to fail. If one can still move, the move goes ahead.
  if (stages.speed <= -TOP && stages.attack >= TOP && stages.defense >= TOP) return moveFails(use);
  use.attackAnimation(1);
  auto change = [&](Stat stat, int by) {
    // The message is left out for a stage already at its limit in this direction. With Speed at
    // -TOP and by = -1, by * TOP equals the stage, so Speed stays silent while the other two are
    // reported. The animation was started once above, hence noAnim.
    changeStat(use.adapter, user, stat, by,
               {.curse = by < 0, .allowPtr = true, .user = true, .noMsg = stages[stat] == by * TOP, .noAnim = true});
  };
  change(Stat::Speed, -1);
  change(Stat::Attack, 1);
  change(Stat::Defense, 1);
}

// --- abilities

void rolePlay(MoveUse& use) {
  if (!reaches(use, Accuracy::LockOn)) return;
  const int ability = use.adapter.abilityOf(*use.target);
  if (!ability || ability == WONDER_GUARD) return moveFails(use);
  // The copy goes into expTracedAbility, so the user's own ability field is not touched.
  use.user->expTracedAbility = ability;
  use.attackAnimation();
  use.adapter.sayText("STRINGID_KVVTCOPIEDFOE", {.atk = *use.user, .def = *use.target, .defAbility = ability});
}

void skillSwap(MoveUse& use) {
  Gen3Battler &user = *use.user, &target = *use.target;
  if (!reaches(use, Accuracy::LockOn)) return;
  // Both abilities are read before either is written. Otherwise the second battler would get its
  // own ability back.
  const int own = use.adapter.abilityOf(user), theirs = use.adapter.abilityOf(target);
  if ((!own && !theirs) || own == WONDER_GUARD || theirs == WONDER_GUARD) return moveFails(use);
  auto give = [](Gen3Battler& who, int ability) { who.expTracedAbility = ability ? std::optional(ability) : std::nullopt; };
  give(user, theirs);
  give(target, own);
  use.attackAnimation();
  use.adapter.sayText("STRINGID_KVVTSWAPPEDABILITIES", {.atk = user});
}

// --- a delayed hit: calculated now, dealt in two turns to the battler that is there by then

void futureSight(MoveUse& use) {
  constexpr int DOOM_DESIRE = 353;
  constexpr std::string_view ID = "EXP_FUTURE_SIGHT";
  Gen3Battler &user = *use.user, &target = *use.target;
  Table& tokens = *use.adapter.foeSide(user).tokens;
  // In a single battle one waiting hit on that side blocks another. In a double battle it blocks
  // only the same targetId, so both foes can have one waiting.
  for (const auto& [key, token] : tokens)
    if (token["id"] == ID && (!use.st.isDouble || token["targetId"] == int(target.id))) return moveFails(use);

  const BattleSide& side = use.adapter.ownSide(target);
  // Stats, weather and screens count as they are now, because the finished number is what the
  // token stores.
  int damage = Damage::base(use.adapter, user, target, {use.move.power, use.move.type},
                            {.weather = effectiveWeather(use.adapter),
                             .reflect = side.expReflectTurns.value_or(0) > 0,
                             .lightScreen = side.expLightScreenTurns.value_or(0) > 0,
                             .doubleScreens = use.st.isDouble && countPresentOnSide(use.st, target.side) == 2});
  // Integer arithmetic, rounded down: 41 becomes 615 / 10 = 61.
  if (user.expHelpingHand) damage = damage * 15 / 10;
  // The token holds plain numbers and no pointers to battlers. The target is given by its id
  // alone, which fits a hit on whoever is in that place later.
  const auto token = table({{"id", ID},
                            {"turns", 3},
                            {"damage", damage},
                            {"moveId", use.mnum},
                            {"attackerSide", As<Side>::get(user.side)},
                            {"attackerId", int(user.id)},
                            {"targetId", int(target.id)}});
  // The key is added just for this move, so readers must expect tokens without it.
  if (use.mnum == DOOM_DESIRE) token->set("doomDesire", true);
  tokens.append(token);
  use.attackAnimation();
  use.adapter.sayText(use.mnum == DOOM_DESIRE ? "STRINGID_KVVTCHOSEXASDESTINY" : "STRINGID_KVVTFORESAWATTACK",
                      {.atk = user, .currentMove = use.mnum});
}

}  // namespace gen3::effects
