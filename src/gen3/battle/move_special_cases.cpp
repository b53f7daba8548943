// Moves that do not simply hit: those that charge, call another move, knock out at once, or are reflected or snatched.
#include "events/contexts.hpp"
#include "gen3/battle/abilities.hpp"
#include "gen3/battle/effect_ids.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/held_items.hpp"
#include "gen3/battle/hit.hpp"
#include "gen3/battle/move_steps.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle/secondary.hpp"

namespace gen3 {

static constexpr int METRONOME = 118, MIRROR_MOVE = 119, MOVE_SLEEP_TALK = 214, UPROAR = 253, FOCUS_PUNCH = 264, ASSIST = 274;

// Bide counts as a two-turn move here although startCharging does not handle it; sleepTalk relies
// on this to leave it out. A move with no row gives false.
bool isTwoTurnMove(const MoveTable& moves, int move) {
  static constexpr int ALL[] = {Effect::SKULL_BASH, Effect::RAZOR_WIND,        Effect::SKY_ATTACK,
                                Effect::SOLAR_BEAM, Effect::SEMI_INVULNERABLE, Effect::BIDE};
  const MoveRow* row = moves.find(move);
  return row && std::ranges::find(ALL, row->effect) != std::end(ALL);
}

bool isForbiddenToCopy(int move, bool mimic) {
  // The order matters: for "mimic" only the first four entries are searched, so a new entry placed
  // among them changes what can be mimicked. Add others at the end.
  static constexpr int ALL[] = {METRONOME,       165, 166, 102, 68,  243, 182, 197,        203, 194,
                                MOVE_SLEEP_TALK, 168, 266, 289, 270, 343, 271, FOCUS_PUNCH};
  constexpr int EVEN_TO_MIMIC = 4;  // for "mimic" only these first ones count
  const std::span<const int> counts(ALL, mimic ? EVEN_TO_MIMIC : std::size(ALL));
  return std::ranges::find(counts, move) != counts.end();
}

// --- bide

void unleashBide(MoveUse& use) {
  Gen3Battler& user = *use.user;
  Adapter& adapter = use.adapter;
  // Twice the stored damage is dealt, so 30 stored gives 60. It must be read before the fields are
  // reset below.
  const int damage = 2 * user.expBideDamage.value_or(0);
  const Ref<Gen3Battler> by = std::exchange(user.expBideTarget, nullptr);
  // The lock ends before any of the returns below, so a release that fails, misses or meets an
  // immune target still frees the user.
  for (auto field : {&user.expBideDamage, &user.bideTurns, &user.expLockedMove, &user.expLockedSlot}) field->reset();
  adapter.sayText("STRINGID_KVVTUNLEASHEDENERGY", {.atk = user});
  if (damage <= 0 || !by) return moveFails(use);

  // In a single battle the blow goes to whoever now stands on the side of the battler that hit
  // last. In a double battle it goes to that battler's position if it is present, and otherwise to
  // a newly selected target.
  if (!use.st.isDouble)
    use.target = use.st.at(by->side == Side::Player ? 0 : 1);
  else
    use.target = use.st.at(use.st.isPresent(by->id) ? int(by->id) : moveTargetOf(adapter, user, use.mnum, MoveRow::SELECTED));
  if (!use.accuracyCheck(MoveUse::Accuracy::Normal, true)) {
    use.anim->missed = true;
    return;
  }
  // Only immunity is taken from the type chart; the damage is already fixed, so resistance and
  // weakness do not change it.
  if (typeCalc(*use.st.env, use.move.type, *use.target).flags.immune) {
    if (const DamageAdjustment* policy = BattleProfile::rulesOf(use.st).damageAdjustment)
      policy->adjust(use, *use.target, damage, DamageAdjustment::Site::Set);  // only for its random draws
    use.now.noEffect = true;
    adapter.sayText("STRINGID_ITDOESNTAFFECT", {.def = *use.target});
    return;
  }
  applySetDamage(use, damage);
  use.tryFaintTarget();
}

// --- moves that call another

void callMove(MoveUse& use, int move, std::optional<int> slot) {
  // The nested use starts from a copy of this one's options and is handed the same animation
  // record and pause, so both report into one place.
  MoveOptions options = use.opts;
  options.called = true;
  options.calledBy = use.mnum;
  options.anim = use.anim;
  options.pause = use.pause;
  // Set only while empty, so in a chain of calls the record keeps the first caller.
  if (!use.anim->calledBy) use.anim->calledBy = use.mnum;
  Gen3Battler& user = *use.user;
  const bool own = use.st.env->moves.get(move).target == MoveRow::USER;
  // In a single battle every move not aimed at its user goes to the foe; a double battle asks
  // moveTargetOf instead.
  Gen3Battler* target = use.st.isDouble ? use.st.at(moveTargetOf(use.adapter, user, move)) : own ? &user : use.adapter.foeOf(user);
  resolveMove(user, target, move, slot, use.adapter, options);
}

// Zero is an empty slot, and the other entries call moves themselves, so picking one could nest
// calls without end.
static bool neverCalled(int move) {
  static constexpr int ALL[] = {0, MOVE_SLEEP_TALK, ASSIST, MIRROR_MOVE, METRONOME};
  return std::ranges::find(ALL, move) != std::end(ALL);
}

// The list must not be empty; the callers check that first. With three moves the roll gives 1 to
// 3, which becomes index 0 to 2.
static int oneOf(MoveUse& use, const std::vector<int>& moves) { return moves[size_t(use.adapter.roll(1, int(moves.size())) - 1)]; }

static void callOneOf(MoveUse& use, const std::vector<int>& moves) {
  if (moves.empty()) return moveFails(use);
  const int move = oneOf(use, moves);
  // The callee gets no slot, so it takes no PP of its own; the caller has paid already.
  use.attackAnimation();
  callMove(use, move);
}

static int randomMove(MoveUse& use) {
  constexpr int TRIES = 64, MOVES = 354;
  const Gen3BattleState& st = use.st;
  auto may = [&](int move) {
    return st.env->moves.find(move) && !isForbiddenToCopy(move) && std::ranges::find(st.moveExcluded, move) == st.moveExcluded.end();
  };
  // Rolls 1 to 511 and throws away what is above 354 or not allowed, which keeps every allowed
  // move equally likely. After 64 misses, or at once when moveMax is set, the choice falls back to
  // a list of the allowed moves.
  for (int i = 0; i < TRIES && !st.moveMax; ++i)
    if (const int move = use.adapter.roll(1, 511); move <= MOVES && may(move)) return move;
  std::vector<int> moves;
  for (int move = 1; move <= st.moveMax.value_or(MOVES); ++move)
    if (may(move)) moves.push_back(move);
  // Zero tells metronome that there is nothing to call.
  return moves.empty() ? 0 : oneOf(use, moves);
}

static void metronome(MoveUse& use) {
  use.attackString();
  use.ppReduce();
  use.attackAnimation();
  const int move = randomMove(use);
  if (move)
    callMove(use, move);
  else
    moveFails(use);
}

static void sleepTalk(MoveUse& use) {
  Gen3Battler& user = *use.user;
  // Sleep is noted first because the text and animation for it come before the move's own text. A
  // user that is awake still pays PP before the move fails.
  const bool asleep = user.status == "SLP";
  if (asleep) {
    use.adapter.sayText("STRINGID_KVVTFASTASLEEP", {.atk = user});
    use.adapter.statusAnim(user);
  }
  use.attackString();
  use.ppReduce();
  if (!asleep) return moveFails(use);
  std::vector<int> moves;
  for (int slot = 1; slot <= Creature::MOVES; ++slot) {
    const int move = user.move(slot);
    if (neverCalled(move) || move == FOCUS_PUNCH || move == UPROAR || isTwoTurnMove(use.st.env->moves, move)) continue;
    // While an encore lasts, only the encored move stays in the list: with moves 33 and 45 and an
    // encore on 33, 45 is skipped.
    if (move == user.expDisabledMove || (user.expEncoreTurns.value_or(0) > 0 && move != user.expEncoreMove)) continue;
    moves.push_back(move);
  }
  callOneOf(use, moves);
}

static void mirrorMove(MoveUse& use) {
  use.attackString();
  use.ppReduce();
  // This is what moveEndBookkeeping stored for the user when it was last a target; zero means that
  // there is nothing to mirror.
  const int taken = use.user->expLastTakenMove.value_or(0);
  if (taken && use.st.env->moves.get(taken).effect != Effect::MIRROR_MOVE) return callMove(use, taken);  // two mirrors would never end
  // Sets the flag directly instead of through moveFails, because this failure has its own text.
  use.now.failed = true;
  use.adapter.sayText("STRINGID_MIRRORMOVEFAILED");
}

static void assist(MoveUse& use) {
  use.attackString();
  std::vector<int> moves;
  for (int place = 1; place <= int(use.adapter.partyMons(*use.user).length()); ++place) {
    if (place == use.user->partyIndex) continue;
    const Ref<Creature> dez = partyDez(use.st, use.user->side, place);
    if (!dez || !dez->species || dez->egg()) continue;
    // A move known by two party members is listed twice and so is twice as likely: from 33, 33 and
    // 45, the first is drawn two times in three.
    for (int slot = 1; slot <= Creature::MOVES; ++slot)
      if (const int move = dez->move(slot); !neverCalled(move) && !isForbiddenToCopy(move)) moves.push_back(move);
  }
  use.ppReduce();
  callOneOf(use, moves);
}

static void naturePower(MoveUse& use) {
  static constexpr int BY_TERRAIN[] = {78, 75, 89, 56, 57, 61, 157, 247};
  constexpr int ELSEWHERE = 129;
  const int terrain = terrainOf(use.st);
  // Terrain 3 gives move 56, while -1 or 8 falls outside the table and gives 129.
  const int move = terrain >= 0 && size_t(terrain) < std::size(BY_TERRAIN) ? BY_TERRAIN[terrain] : ELSEWHERE;
  use.attackString();
  use.adapter.sayText("STRINGID_NATUREPOWERTURNEDINTO", {.currentMove = move});
  // The slot is passed on because this function does not call ppReduce itself: the called move
  // pays the PP.
  callMove(use, move, use.slot);
}

// Finds the routine by effect and hands the whole use to it. The result is true even when the
// routine failed to find a move, since the use is finished either way.
bool callAnotherMove(MoveUse& use) {
  struct Row {
    int effect;
    void (*run)(MoveUse&);
  };
  static constexpr Row ROWS[] = {{Effect::METRONOME, metronome},
                                 {Effect::SLEEP_TALK, sleepTalk},
                                 {Effect::MIRROR_MOVE, mirrorMove},
                                 {Effect::ASSIST, assist},
                                 {Effect::NATURE_POWER, naturePower}};
  for (const Row& row : ROWS)
    if (row.effect == use.effect) {
      use.anim->statusOnly = true;
      row.run(use);
      return true;
    }
  return false;
}

// --- two turns

static bool needsCharge(MoveUse& use) {
  const BattleEnv& env = *use.st.env;
  // Strong sun is settled before mods are asked, so the hook is not consulted for Solar Beam then.
  if (use.effect == Effect::SOLAR_BEAM && effectiveWeather(use.adapter) == Weather::Sun) return false;
  if (!env.mods.wantsHook(events::Hook::BattleChargeRequired)) return true;
  events::BattleChargeRequired context;
  context.battle = Ref<Gen3BattleState>(&use.st);
  context.user = use.user;
  context.target = use.target;
  if (env.names) context.move = env.names->moveView(use.mnum);
  context.isCalled = use.opts.called;
  const Results answer =
      events::ask(env.mods, events::Hook::BattleChargeRequired, context, [](events::BattleChargeRequired& c) { return Results(c.charge); });
  // Only an answer of false skips the charge.
  return answer[0] != false;
}

static void becomeSemiInvulnerable(MoveUse& use) {
  struct Row {
    int move;
    std::string_view line, where;
  };
  // The words in `where` are the ones that outOfReach compares, so a change to one needs the same
  // change there.
  static constexpr Row ROWS[] = {{19, "STRINGID_KVVTFLEWHIGH", "ON_AIR"},
                                 {340, "STRINGID_KVVTSPRANGUP", "ON_AIR"},
                                 {91, "STRINGID_KVVTDUGHOLE", "UNDERGROUND"},
                                 {291, "STRINGID_KVVTHIDUNDERWATER", "UNDERWATER"}};
  for (const Row& row : ROWS)
    if (row.move == use.mnum) {
      use.adapter.sayText(row.line, {.atk = *use.user});
      use.user->semiInvulnerable = row.where;
      return;
    }
  // Reached when a move has the semi-invulnerable effect but no row above; such a move needs a row
  // to be usable.
  throw std::runtime_error("no semi-invulnerable text for move " + std::to_string(use.mnum));
}

// Runs on both turns. The first stores the move in twoTurnMove and returns true to stop there; the
// second finds the same number stored, clears it and returns false so that the hit goes ahead.
bool startCharging(MoveUse& use) {
  static constexpr std::pair<int, std::string_view> LINES[] = {{Effect::RAZOR_WIND, "STRINGID_KVVTWHIPPEDWHIRLWIND"},
                                                               {Effect::SOLAR_BEAM, "STRINGID_KVVTTOOKSUNLIGHT"},
                                                               {Effect::SKULL_BASH, "STRINGID_KVVTLOWEREDHEAD"},
                                                               {Effect::SKY_ATTACK, "STRINGID_KVVTISGLOWING"}};
  constexpr int SKY_ATTACK = 143, BOUNCE = 340;
  const auto line = std::ranges::find(LINES, use.effect, &std::pair<int, std::string_view>::first);
  if (line == std::end(LINES) && use.effect != Effect::SEMI_INVULNERABLE) return false;
  Gen3Battler& user = *use.user;
  if (user.twoTurnMove == use.mnum) {
    for (auto field : {&user.twoTurnMove, &user.twoTurnTarget, &user.expLockedMove, &user.expLockedSlot}) field->reset();
    // The PP were paid on the charging turn, so noPP keeps ppReduce from taking them again.
    use.noPP = use.secondTurn = true;
    use.animTurn = 1;
    if (use.mnum == SKY_ATTACK) use.extraEffect = {MoveSideEffect::Flinch};
    if (use.mnum == BOUNCE) use.extraEffect = {MoveSideEffect::Paralysis};
    return false;
  }
  // Paid before it is known whether a charge is needed; ppDone makes a later ppReduce in this use
  // do nothing.
  use.ppReduce();
  if (!needsCharge(use)) {
    use.animTurn = 1;
    return false;
  }
  use.attackAnimation(0);
  // Together these mark the next turn as the second one and hold the user to the same move and
  // slot.
  user.twoTurnMove = user.expLockedMove = use.mnum;
  user.twoTurnTarget = use.target->id;
  user.expLockedSlot = use.slot;
  if (line == std::end(LINES))
    becomeSemiInvulnerable(use);
  else
    use.adapter.sayText(line->second, {.atk = user});
  if (use.effect == Effect::SKULL_BASH)
    changeStat(use.adapter, user, Stat::Defense, 1, {.user = true, .noMsg = user.stages->defense >= Stages::LIMIT});
  use.anim->statusOnly = use.anim->charging = true;
  return true;
}

// --- one-hit knockouts

void oneHitKo(MoveUse& use) {
  Adapter& adapter = use.adapter;
  Gen3Battler &user = *use.user, &target = *use.target;
  const EffectChance* policy = BattleProfile::rulesOf(use.st).effectChance;
  const auto chance = policy ? policy->prepare(use) : nullptr;
  auto missed = [&](std::string_view line, const BattleTextFill& fill) {
    use.anim->missed = true;
    adapter.sayText(line, fill);
  };
  use.attackString();
  use.ppReduce();
  // LockOn mode makes no accuracy roll: it only refuses a protected or semi-invulnerable target.
  // The level-based roll comes further down.
  if (!use.accuracyCheck(MoveUse::Accuracy::LockOn, true)) {
    use.anim->missed = true;
    return;
  }
  // Levitate is checked apart because typeCalc is given only the move's type and the target, not
  // the adapter that knows its ability.
  const bool floats = adapter.abilityOf(target) == LEVITATE && use.move.type == Type::GROUND;
  if (floats || typeCalc(*use.st.env, use.move.type, target).flags.immune) {
    missed("STRINGID_ITDOESNTAFFECT", {.def = target});
    if (policy) policy->finish(use, chance.get(), true);
    return;
  }
  // The Focus Band is rolled before Sturdy and the level are looked at, so its random draw is
  // spent even when the move then fails. Moving it would shift the later draws.
  const bool hangsOn = held::rollFocusBand(adapter, target);
  target.expFocusBanded = false;
  if (adapter.abilityOf(target) == STURDY) return missed("STRINGID_KVVTPROTECTEDBY", {.def = target, .defAbility = STURDY});

  const int lead = user.dez->level - target.dez->level;
  const bool sure = lockedOn(use) && lead >= 0;
  // With accuracy 30 at level 50 against level 40 the limit is 40, so rolls 1 to 39 hit. The roll
  // stands before the level test and is made even when the user's lower level already decides the
  // outcome.
  if (!sure && (adapter.roll(1, 100) >= use.move.accuracy + lead || lead < 0)) {
    if (lead >= 0)
      missed("STRINGID_ATTACKMISSED", {.atk = user});
    else
      missed("STRINGID_KVVTUNAFFECTED", {.def = target});
    return;
  }
  const bool keepsOne = target.expEnduring || hangsOn;
  use.attackAnimation();
  // Subtracting the bool leaves exactly one HP: a target with 120 loses 119 if it endures or hangs
  // on, and 120 otherwise.
  dealDamage(use, Adapter::hp(&target) - keepsOne, {.physical = isPhysical(*use.st.env, use.move.type)});
  // When both apply, enduring is given as the reason.
  if (keepsOne)
    sayWhyItSurvived(use, target.expEnduring ? "endured" : "hung");
  else
    adapter.sayText("STRINGID_ONEHITKO");
  if (policy) policy->finish(use, chance.get());
  use.tryFaintTarget();
}

// --- reflected and snatched moves

static Gen3Battler* snatcher(const MoveUse& use) {
  if (!use.st.isDouble) {
    Gen3Battler* foe = use.adapter.foeOf(*use.user);
    return foe && foe->expSnatch ? foe : nullptr;
  }
  Gen3Battler* first = nullptr;
  // Turn orders run from 0 to 3, so 4 lets the first candidate win. After that only a strictly
  // earlier one replaces it, and the result is the snatcher that acts first.
  int place = 4;
  for (int position = 0; position < 4; ++position) {
    Gen3Battler* who = use.st.at(position);
    if (!use.st.isPresent(position) || who == use.user.get() || !who->expSnatch || turnOrderOf(use.st, position) >= place) continue;
    first = who;
    place = turnOrderOf(use.st, position);
  }
  return first;
}

bool bounceOrSnatch(MoveUse& use) {
  // pass sets this flag for both cases, so a move changes hands once at most and two battlers
  // cannot send it back and forth.
  if (use.opts.bounced) return false;
  Gen3Battler &user = *use.user, &target = *use.target;
  // `user` was bound before the swap, so the new target is the battler that first used the move.
  // The slot is dropped and noPP set because the new user pays nothing.
  auto pass = [&](Gen3Battler& to) {
    use.user = &to;
    use.target = &user;
    use.slot.reset();
    use.noPP = use.opts.bounced = true;
    return true;
  };
  // The coat is tested before snatching, and its flag is cleared so that it works on one move
  // only.
  if (&target != &user && target.expMagicCoat && use.move.has(MoveRow::MAGIC_COAT_AFFECTED)) {
    target.expMagicCoat = false;
    // Text and PP must come before pass, while use.user is still the battler that chose the move.
    use.attackString();
    use.ppReduce();
    use.adapter.sayText("STRINGID_KVVTMOVEBOUNCED", {.atk = user, .currentMove = use.mnum});
    return pass(target);
  }
  Gen3Battler* thief = use.move.has(MoveRow::SNATCH_AFFECTED) ? snatcher(use) : nullptr;
  if (!thief) return false;
  thief->expSnatch = false;
  use.attackString();
  use.ppReduce();
  use.adapter.playAnim("general", "SNATCH_MOVE", &user, thief);
  use.adapter.sayText("STRINGID_KVVTSNATCHEDMOVE", {.def = *thief, .scrActive = user});
  return pass(*thief);
}

}  // namespace gen3
