/*
 * Holds the effects that run at the end of a turn, arranged in three ordered tables: some for the
 * whole field, then those applied to a single battler, then a last group for the field again. Most
 * are counters kept as optionals on a side or a battler, where an absent value means that the
 * effect is not active. Wishes and delayed attacks are instead tokens on a side's list, counted
 * down and removed when due. Handlers change HP and status through `Adapter`, which also takes the
 * lines and animations. The order of the tables is part of the rules, since later handlers read
 * what earlier ones left and some draw random numbers.
 */
#include "gen3/battle/residual_handlers.hpp"

#include "gen3/battle/abilities.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/held_items.hpp"
#include "gen3/battle/hit.hpp"
#include "gen3/battle/mod_battle.hpp"
#include "gen3/battle/positions.hpp"

namespace gen3 {
namespace {

// Never less than 1, so small creatures are affected too: 15 / 16 is 0 and becomes 1.
int hpShare(const Gen3Battler& who, int of) { return std::max(1, Adapter::maxHp(&who) / of); }
std::string moveName(const Gen3BattleState& st, int move) { return st.env->creatures.moveName(move).value_or(""); }
// Counts an effect down by a turn. True: it has just ended.
bool countDown(std::optional<int>& count) {
  // A count of 2 gives false and leaves 1; the next call gives true and leaves it absent. An
  // absent count gives false, so an effect that is not active never reports an end.
  if (!count || --*count > 0) return false;
  count.reset();
  return true;
}

// --- screens

constexpr int REFLECT = 115, LIGHT_SCREEN = 113, MIST = 54, SAFEGUARD = 219;

// Takes a pointer to the counter's member, so one function serves all four effects on both sides.
// The player's side is counted first, which fixes the order of the lines when both end together.
void countDownScreen(Adapter& adapter, std::optional<int> BattleSide::*count, int move) {
  for (Side side : {Side::Player, Side::Enemy}) {
    if (!countDown(adapter.st.sideOf(side).*count)) continue;
    // The effect belongs to a side and not to a battler, so the line is filled with the side's
    // text in place of a battler's name.
    const BattlerOrName whose(std::string(As<Side>::get(side).text()), side);
    if (move == SAFEGUARD)
      adapter.sayText("STRINGID_KVVTSAFEGUARDEXPIRED", {.atk = whose});
    else
      adapter.sayText("STRINGID_KVVTSXWOREOFF", {.atk = whose, .buff1 = moveName(adapter.st, move)});
  }
}

// --- weather

bool isSheltered(const Adapter& adapter, const Gen3Battler& who, Weather weather) {
  const Gen3BattleState& st = adapter.st;
  if (who.semiInvulnerable == "UNDERGROUND" || who.semiInvulnerable == "UNDERWATER") return true;
  // A ghost that has not been unveiled takes no harm from the weather.
  if (st.ghostBattle && !st.ghostUnveiled && who.side == Side::Enemy) return true;
  if (weather == Weather::Hail) return who.is(Type::ICE);
  // Reached for sandstorms, because hail has returned above and the other weathers have no line
  // for harm.
  return who.is(Type::ROCK) || who.is(Type::STEEL) || who.is(Type::GROUND) || adapter.abilityOf(who) == SAND_VEIL;
}

void weather(EndOfTurn& turn) {
  struct Row {
    Weather weather;
    std::string_view goesOn, ends, anim, hurts;
  };
  // A row with an empty `hurts` describes weather that harms nobody.
  static constexpr Row ROWS[] = {
      {Weather::Rain, "STRINGID_RAINCONTINUES", "STRINGID_RAINSTOPPED", "RAIN_CONTINUES", {}},
      {Weather::Sun, "STRINGID_SUNLIGHTSTRONG", "STRINGID_SUNLIGHTFADED", "SUN_CONTINUES", {}},
      {Weather::Sand, "STRINGID_SANDSTORMRAGES", "STRINGID_SANDSTORMSUBSIDED", "SANDSTORM_CONTINUES", "STRINGID_KVVTBUFFETEDBYSANDSTORM"},
      {Weather::Hail, "STRINGID_HAILCONTINUES", "STRINGID_HAILSTOPPED", "HAIL_CONTINUES", "STRINGID_KVVTPELTEDBYHAIL"}};
  Adapter& adapter = turn.adapter;
  Gen3BattleState& st = adapter.st;
  const Row* row = std::ranges::find(ROWS, weatherKind(st.weather), &Row::weather);
  if (row == std::end(ROWS)) return;
  // Weather with 0 turns has no limit and goes on. With 3 turns left, two turns continue and the
  // third says that it ends, without harming anyone in that turn.
  if (st.weatherTurns > 0 && --st.weatherTurns == 0) {
    adapter.sayText(row->ends);
    st.weather.clear();
    return;
  }
  adapter.sayText(row->goesOn);
  adapter.playAnim("general", std::string(row->anim));
  // Checked after the line and the animation: weather whose effect is suppressed is still
  // announced, but does no damage.
  if (row->hurts.empty() || effectiveWeather(adapter) == Weather::None) return;
  for (Gen3Battler* who : turn.order) {
    if (Adapter::isFainted(who) || isSheltered(adapter, *who, row->weather)) continue;
    adapter.sayText(row->hurts, {.atk = *who});
    adapter.applyHpLoss(*who, chipAmount(Adapter::maxHp(who)));
    if (!Adapter::isFainted(who)) continue;
    // The faint is handled inside the loop, so it is told before the next battler is hurt.
    announceFaint(adapter, *who);
    adapter.emitFaint(*who);
  }
}

// --- wishes, delayed attacks, perish song

// Counts down all tokens of this kind that are `meantHere`. Returns those that are due, and takes them off the list.
std::vector<Value> takeDueTokens(BattleSide& side, std::string_view id, FunctionRef<bool(const Value& token)> meantHere) {
  std::vector<Value> ripe, kept;
  for (const auto& [place, token] : *side.tokens) {
    const bool counts = token["id"] == id && meantHere(token);
    // Tokens that are not meant here get 1 and are therefore kept uncounted. A missing count is
    // read as 1 and is due at once; a token with 2 is kept with 1 and falls due at the next call.
    const int left = counts ? token["turns"].whole(1) - 1 : 1;
    if (counts && token.table()) token.table()->set("turns", left);
    (left > 0 ? kept : ripe).push_back(token);
  }
  // The list needs no rebuilding in this case, because the new counts were written into the tokens
  // themselves.
  if (ripe.empty()) return ripe;
  // The list is rebuilt before the caller acts on the due tokens, so a token added while one takes
  // effect is not lost.
  side.tokens->clear();
  for (Value& token : kept) side.tokens->append(std::move(token));
  return ripe;
}

void grantWish(Adapter& adapter, Gen3Battler& who, const Value& wish) {
  adapter.playAnim("general", "WISH_HEAL", &who, &who);
  // The name comes from the token, so the line does not need the wisher to be on the field still.
  adapter.sayText("STRINGID_KVVTWISHCAMETRUE", {.buff1 = prefixedName(adapter.st, who.side, std::string(wish["wisher"].text()))});
  if (Adapter::hp(&who) >= Adapter::maxHp(&who)) {
    adapter.sayText("STRINGID_KVVTHPFULL", {.def = who});
    return;
  }
  adapter.heal(who, hpShare(who, 2));
  adapter.sayText("STRINGID_KVVTREGAINEDHEALTH", {.def = who});
}

void wishes(EndOfTurn& turn) {
  Gen3BattleState& st = turn.adapter.st;
  auto grant = [&](int position) {
    // In a single battle every wish on the side is meant for its one battler. In a double battle
    // the token names the position.
    auto his = [&](const Value& token) { return !st.isDouble || token["battlerId"].whole(position) == position; };
    for (const Value& wish : takeDueTokens(st.sideOf(sideOf(position)), "EXP_WISH", his))
      if (Gen3Battler* who = st.at(position); Adapter::hp(who) > 0) grantWish(turn.adapter, *who, wish);
  };
  if (st.isDouble)
    for (const Gen3Battler* who : turn.order) grant(who->id);
  else
    for (int position : {0, 1}) grant(position);
}

void runDelayedAttack(Adapter& adapter, Gen3Battler& target, const Value& attack) {
  constexpr int FUTURE_SIGHT = 248, DOOM_DESIRE = 353;
  Gen3BattleState& st = adapter.st;
  const int move = attack["moveId"].whole(FUTURE_SIGHT), attackerId = attack["attackerId"].whole(-1);
  // The other side is the default, and the token may name the attacker's side itself.
  Side side = target.side == Side::Player ? Side::Enemy : Side::Player;
  As<Side>::set(side, attack["attackerSide"]);
  Gen3Battler* attacker = st.at(int(side));
  // In a double battle the attacker's position is known exactly. Whoever stands there now counts
  // as the user, even if it is not the one that began the attack.
  if (st.isDouble && attackerId >= 0 && attackerId < 4 && st.at(attackerId)) attacker = st.at(attackerId);
  const MoveRow* row = st.env->moves.find(move);
  if (!attacker || !row) return;

  adapter.sayText("STRINGID_KVVTTOOKATTACK", {.def = target, .buff1 = moveName(st, move)});
  MoveUse use{.adapter = adapter,
              .st = st,
              .user = Ref<Gen3Battler>(attacker),
              .target = Ref<Gen3Battler>(&target),
              .move = *row,
              .anim = std::make_shared<MoveAnim>(MoveAnim{.moveId = move, .user = attacker, .target = &target}),
              .opts = {.futureSight = true}};
  adapter.setFaintScriptBattlers(attacker, &target);
  // Accuracy is tested now, when the attack lands. A miss ends it before any random number is
  // drawn for the damage.
  if (!use.accuracyCheck(MoveUse::Accuracy::Normal, false)) return adapter.sayFail();
  int damage = attack["damage"].whole(1);
  // The token carries the damage. Under rules without `damageAdjustment` it is varied here: 50
  // with a roll of 90 becomes 45, and the result is at least 1.
  if (!BattleProfile::rulesOf(st).damageAdjustment) damage = std::max(1, damage * adapter.roll(85, 100) / 100);
  // Adjusted before the HP change, and the mark is kept so that the reason for surviving can be
  // told after the damage.
  const auto kept = adjustDamage(use, target, damage, DamageAdjustment::Site::Normal2);
  adapter.playAnim("general", move == DOOM_DESIRE ? "DOOM_DESIRE_HIT" : "FUTURE_SIGHT_HIT", attacker, &target);
  dealDamage(use, kept.damage, {.physical = false});
  sayWhyItSurvived(use, kept.mark);
}

// In the order that linked machines share, since each attack draws random numbers.
void delayedAttacks(EndOfTurn& turn) {
  Gen3BattleState& st = turn.adapter.st;
  for (int position : battlerOrder(st)) {
    // In a single battle any token on the side counts, so going on to positions 2 and 3 would
    // count the same tokens a second time.
    if (!st.isDouble && position > 1) continue;
    auto here = [&](const Value& token) { return !st.isDouble || token["targetId"].whole(position % 2) == position; };
    // Due attacks leave the list even if the target is absent or has no HP; they then simply do
    // not happen.
    for (const Value& attack : takeDueTokens(st.sideOf(sideOf(position)), "EXP_FUTURE_SIGHT", here))
      if (st.isPresent(position) && Adapter::hp(st.at(position)) > 0) runDelayedAttack(turn.adapter, *st.at(position), attack);
  }
}

void perishSong(EndOfTurn& turn) {
  for (Gen3Battler* who : turn.order) {
    if (!who->expPerishTurns || Adapter::hp(who) <= 0) continue;
    turn.adapter.sayText("STRINGID_KVVTPERISHCOUNTFELL", {.atk = *who, .buff1 = std::to_string(*who->expPerishTurns)});
    // The old value is compared after the line has shown it. A count of 3 is told as 3, 2, 1 and 0
    // over four turns, and the battler loses all its HP in the turn that tells 0.
    if ((*who->expPerishTurns)-- > 0) continue;
    who->expPerishTurns.reset();
    who->perishSong = false;
    turn.adapter.applyHpLoss(*who, Adapter::hp(who));
  }
}

// --- what heals and hurts each battler

void ingrain(Adapter& adapter, Gen3Battler& who) {
  if (!who.expIngrain || Adapter::hp(&who) >= Adapter::maxHp(&who)) return;
  adapter.playAnim("general", "INGRAIN_HEAL", &who, &who);
  adapter.sayText("STRINGID_KVVTABSORBEDNUTRIENTS", {.atk = who});
  adapter.heal(who, hpShare(who, 16));
}

void leechSeed(Adapter& adapter, Gen3Battler& who) {
  // The source is looked up by position, so a battler that has replaced the seeder receives the
  // HP.
  Gen3Battler* seeder = who.expSeeded && who.expSeedSource ? adapter.st.at(who.expSeedSource->id) : nullptr;
  // This also covers the null set above when there is no seed or source; the code below
  // dereferences `seeder` without another test.
  if (Adapter::isFainted(seeder)) return;
  adapter.playAnim("general", "LEECH_SEED_DRAIN", &who, seeder);
  // What `applyHpLoss` returns is passed on, not the computed share. With Liquid Ooze the seeder
  // loses that amount in place of gaining it.
  const int lost = adapter.applyHpLoss(who, hpShare(who, 8));
  if (adapter.abilityOf(who) == LIQUID_OOZE) {
    adapter.applyHpLoss(*seeder, lost);
    adapter.sayText("STRINGID_ITSUCKEDLIQUIDOOZE");
  } else {
    adapter.heal(*seeder, lost);
    adapter.sayText("STRINGID_KVVTSAPPEDBYLEECHSEED", {.atk = who});
  }
}

void poisonAndBurns(Adapter& adapter, Gen3Battler& who) {
  constexpr int WORST = 15;
  const bool burnt = who.status == "BRN", badly = who.status == "TOX";
  if (burnt || badly || who.status == "PSN") {
    int loss = hpShare(who, 8);
    if (badly) {
      // Raised before it is used, so the first turn costs one share. With 160 max HP the losses
      // are 10, 20, 30 and so on, up to 150 when the counter stops at 15.
      who.toxicCounter = std::min(WORST, who.toxicCounter.value_or(0) + 1);
      loss = hpShare(who, 16) * *who.toxicCounter;
    }
    adapter.sayText(burnt ? "STRINGID_KVVTHURTBYBURN" : "STRINGID_KVVTHURTBYPOISON", {.atk = who});
    adapter.statusAnim(who);
    adapter.applyHpLoss(who, loss);
  }
  // Independent of the branch above, so it also runs for a battler without burn or poison.
  if (who.modStatus) mod_battle::residual(adapter, who);
}

void loseQuarterHp(Adapter& adapter, Gen3Battler& who, std::string_view line, std::string anim) {
  adapter.sayText(line, {.atk = who});
  adapter.playAnim("status", std::move(anim), &who, &who);
  adapter.applyHpLoss(who, hpShare(who, 4));
}

void nightmare(Adapter& adapter, Gen3Battler& who) {
  if (!who.expNightmare) return;
  // Where the rules demand sleep, a battler that has woken loses the effect without a line or
  // damage.
  if (who.status != "SLP" && BattleProfile::rulesOf(adapter.st).nightmareRequiresSleep)
    who.expNightmare = false;
  else
    loseQuarterHp(adapter, who, "STRINGID_KVVTLOCKEDINNIGHTMARE", "NIGHTMARE");
}

void curse(Adapter& adapter, Gen3Battler& who) {
  if (who.expCursed) loseQuarterHp(adapter, who, "STRINGID_KVVTAFFLICTEDBYCURSE", "CURSED");
}

void partialTrap(Adapter& adapter, Gen3Battler& who) {
  if (!who.expTrapTurns) return;
  const int move = who.expTrapMove.value_or(0);
  // Filled before the countdown, since the end of the trap clears the move whose name the line
  // needs.
  const BattleTextFill fill{.atk = who, .buff1 = moveName(adapter.st, move)};
  // The last turn frees and does not hurt: a count of 3 gives two turns of damage, then the
  // release.
  if (countDown(who.expTrapTurns)) {
    who.expTrapMove.reset();
    who.expTrapSource = nullptr;
    adapter.sayText("STRINGID_KVVTFREEDFROM", fill);
    return;
  }
  adapter.playAnim("general", "TURN_TRAP", &who, &who, move);
  adapter.sayText("STRINGID_KVVTHURTBY", fill);
  adapter.applyHpLoss(who, chipAmount(Adapter::maxHp(&who)));
}

// --- moves that go on by themselves, and effects that restrict a battler

void uproar(Adapter& adapter, Gen3Battler& who) {
  if (!who.expUproarTurns) return;
  // Sleepers are woken before the countdown, so the uproar still does so in its last turn. All
  // active battlers are looked at, whichever side they are on.
  for (Gen3Battler* sleeper : adapter.activeBattlers()) {
    if (sleeper->status != "SLP" || adapter.abilityOf(*sleeper) == SOUNDPROOF) continue;
    adapter.clearStatus(*sleeper);
    sleeper->expNightmare = false;
    adapter.sayText("STRINGID_KVVTWOKEUPINUPROAR", {.atk = *sleeper});
  }
  // The countdown stands first so that it runs in any case. A battler that could not move ends its
  // uproar early.
  const bool tired = countDown(who.expUproarTurns) || who.expUnableToMove;
  if (tired) cancelMultiTurnMoves(who);
  adapter.sayText(tired ? "STRINGID_KVVTCALMEDDOWN" : "STRINGID_KVVTMAKINGUPROAR", {.atk = who});
}

void rampage(Adapter& adapter, Gen3Battler& who) {
  if (!who.expRampageTurns) return;
  const bool tired = countDown(who.expRampageTurns);
  // A rampage that was interrupted is cancelled without confusion, even if its count has just run
  // out.
  if (who.expUnableToMove) return cancelMultiTurnMoves(who);
  if (!tired || !who.expLockedMove) return;
  who.expLockedMove.reset();
  who.expLockedSlot.reset();
  // Own Tempo is tested first, so `applyConfusion` is not called for it. The animation and line
  // follow only if the confusion took hold.
  if (adapter.abilityOf(who) == OWN_TEMPO || !adapter.applyConfusion(who)) return;
  adapter.playAnim("status", "CONFUSION", &who, &who);
  adapter.sayText("STRINGID_KVVTFATIGUECONFUSION", {.atk = who});
}

void disable(Adapter& adapter, Gen3Battler& who) {
  if (!who.expDisabledMove) return;
  const bool known = who.slotOf(*who.expDisabledMove);
  // A disabled move without a count is given 1, which makes it end in this call.
  if (!who.expDisableTurns) who.expDisableTurns = 1;
  // If the battler no longer has the move, the countdown is skipped and the effect is removed
  // silently.
  if (known && !countDown(who.expDisableTurns)) return;
  who.expDisabledMove.reset();
  who.expDisableTurns.reset();
  if (known) adapter.sayText("STRINGID_KVVTMOVEDISABLEDNOMORE", {.atk = who});
}

void encore(Adapter& adapter, Gen3Battler& who) {
  if (!who.expEncoreTurns) return;
  const int move = who.expEncoreMove.value_or(0), slot = who.expEncoreSlot.value_or(who.slotOf(move));
  const bool known = slot && who.move(slot) == move;
  // Three things end it: the slot holds another move, the count runs out, or the move has no PP
  // left. The first ends it without a line.
  if (known && !countDown(who.expEncoreTurns) && (!who.pp() || who.pp()->get(slot).whole(1) > 0)) return;
  who.expEncoreMove.reset();
  who.expEncoreSlot.reset();
  who.expEncoreTurns.reset();
  if (known) adapter.sayText("STRINGID_KVVTENCOREENDED", {.atk = who});
}

void lockOn(Adapter&, Gen3Battler& who) {
  if (countDown(who.expLockedOn)) {
    // Who holds the lock is cleared together with the count, so no source remains without a lock.
    who.expLockedOnBy.reset();
    who.expLockedOnById.reset();
  }
}

void yawn(Adapter& adapter, Gen3Battler& who) {
  // The status is tested when the count ends and not before, so a battler that has meanwhile
  // become unable to sleep is spared. Safeguard is ignored in the test and in the application
  // alike.
  if (!countDown(who.expYawnTurns) || adapter.whyNotStatus(who, "SLP", nullptr, {.ignoreSafeguard = true})) return;
  adapter.applyStatus(who, "SLP", nullptr, {.ignoreSafeguard = true, .force = true});
  adapter.statusAnim(who);
  adapter.sayText("STRINGID_KVVTFELLASLEEP", {.eff = who});
}

constexpr FieldResidual FIRST[] = {
    {"reflect", [](EndOfTurn& turn) { countDownScreen(turn.adapter, &BattleSide::expReflectTurns, REFLECT); }},
    {"light_screen", [](EndOfTurn& turn) { countDownScreen(turn.adapter, &BattleSide::expLightScreenTurns, LIGHT_SCREEN); }},
    {"mist", [](EndOfTurn& turn) { countDownScreen(turn.adapter, &BattleSide::expMistTurns, MIST); }},
    {"safeguard", [](EndOfTurn& turn) { countDownScreen(turn.adapter, &BattleSide::expSafeguardTurns, SAFEGUARD); }},
    {"wish", wishes},
    {"weather_continue", weather}};
// `volatiles` must stay after `uproar` and `thrash`: both read `expUnableToMove`, which it clears
// for the next turn.
constexpr BattlerResidual EACH[] = {{"ingrain", ingrain},
                                    {"abilities_eot", [](Adapter& adapter, Gen3Battler& who) { abilities::endTurn(adapter, who); }},
                                    {"held_items", [](Adapter& adapter, Gen3Battler& who) { held::normal(adapter, who, false); }},
                                    {"leech_seed", leechSeed},
                                    {"status_chip", poisonAndBurns},
                                    {"nightmare", nightmare},
                                    {"curse", curse},
                                    {"partial_trap_chip", partialTrap},
                                    {"uproar", uproar},
                                    {"thrash", rampage},
                                    {"disable", disable},
                                    {"encore", encore},
                                    {"lock_on", lockOn},
                                    {"charge", [](Adapter&, Gen3Battler& who) { countDown(who.expCharged); }},
                                    {"taunt", [](Adapter&, Gen3Battler& who) { countDown(who.expTauntedTurns); }},
                                    {"yawn", yawn},
                                    {"volatiles", [](Adapter&, Gen3Battler& who) { who.expUnableToMove = false; }}};
// `fainted_actions` stands before the delayed attacks, so `afterAction` has run for the preceding
// effects when new damage begins.
constexpr FieldResidual LAST[] = {
    {"fainted_actions", [](EndOfTurn& turn) { afterAction(turn.adapter); }}, {"future_sight", delayedAttacks}, {"perish_song", perishSong}};

}  // namespace

const Residuals RESIDUALS{FIRST, EACH, LAST};

}  // namespace gen3
