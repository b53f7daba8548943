// Moves that change which battler is on the field, its types or form, its moves, or its item.
#include "gen3/battle/abilities.hpp"
#include "gen3/battle/battle_text.hpp"
#include "gen3/battle/effect_steps.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/held_items.hpp"
#include "gen3/battle/positions.hpp"

namespace gen3::effects {

using Accuracy = MoveUse::Accuracy;

// --- switches and escapes

static void endBattle(MoveUse& use, std::string_view reason) {
  // The state and the event both get the result "run" and the same reason. A caller that changes
  // st.result afterwards does not change the event, which has already been pushed.
  use.st.over = true;
  use.st.result = "run";
  use.st.endReason = reason;
  use.adapter.push({.kind = BattleEvent::Kind::End, .result = "run", .reason = std::string(reason)});
}

void roar(MoveUse& use) {
  Adapter& adapter = use.adapter;
  Gen3BattleState& st = use.st;
  // Kept separately because use.target is pointed at the newcomer further down, while the checks
  // and the switch are about the battler that leaves.
  const Ref<Gen3Battler> target = use.target;
  // This ability and the roots below are tested before any accuracy check, so they hold even
  // against a use that would have missed. Each has its own line and doesn't go through
  // moveFails().
  if (adapter.abilityOf(*target) == SUCTION_CUPS) {
    adapter.sayText("STRINGID_KVVTANCHORSITSELFWITH", {.def = *target, .defAbility = SUCTION_CUPS});
    return;
  }
  if (target->expIngrain) {
    adapter.sayText("STRINGID_KVVTANCHOREDITSELF", {.def = *target});
    return;
  }
  // Both checks must pass, and the second runs only if the first did.
  if (!reaches(use, Accuracy::LockOn) || !reaches(use)) return;
  const std::vector<int> candidates = switchCandidates(st, target->id);
  // A wild battle needs no replacement because it simply ends. Any other battle needs somebody to
  // bring in.
  if (!st.wild && candidates.empty()) return moveFails(use);
  const int own = use.user->dez->level, theirs = target->dez->level;
  // Only a user of lower level can fail here; otherwise nothing is rolled. With levels 20 against
  // 40 the move fails if roll * 60 / 256 + 1 is at most 10, which holds for rolls 0 to 42, so 43
  // times in 256.
  if (own < theirs && adapter.roll(0, 255) * (own + theirs) / 256 + 1 <= theirs / 4) return moveFails(use);

  use.attackAnimation();
  if (st.wild) {
    // Nobody comes in, so performSwitch() is not used: the event reports the departure and the
    // battle is over.
    adapter.push({.kind = BattleEvent::Kind::SwitchOut, .side = target->side, .reason = "roar"});
    return endBattle(use, "roar");
  }
  // The roll runs from 1 to the number of candidates, and the index from 0. This is why candidates
  // must not be empty here.
  const int slot = candidates[size_t(adapter.roll(1, int(candidates.size())) - 1)];
  Gen3Battler* newcomer = performSwitch(adapter, target->id, slot, {.reason = "roar"});
  // The switch may bring in nobody. Then there is no one to announce and no entry effects to run.
  if (!newcomer) return;
  // Whatever reads the target after this must see the battler now on the field, not the one that
  // was driven out.
  use.target = newcomer;
  adapter.sayText("STRINGID_KVVTWASDRAGGEDOUT", {.def = newcomer});
  switchInEffects(adapter, *newcomer, {.spikes = true, .deferIntimidate = true});
}

// The party slot that "baton pass" brings in. A mod may choose it, the AI chooses for trainers, and the player is asked where there is a
// screen.
static int batonPassSlot(MoveUse& use, const std::vector<int>& candidates) {
  const Gen3Battler& user = *use.user;
  std::optional<int> pick;
  // The mod's function is tried first, even for the player. It gets the side and the list of
  // slots, and its first result is the pick. If it gives no answer, pick stays empty.
  if (const Value chooser = use.st.get("batonPassChooser"); chooser.isFunction()) {
    const auto slots = list();
    for (int slot : candidates) slots->append(slot);
    const Value arguments[] = {As<Side>::get(user.side), slots};
    if (const auto answer = use.st.env->mods.run(chooser, arguments)) pick = (*answer)[0].whole();
  } else if (user.side == Side::Player || (use.st.link && use.pause)) {
    // The answer to the question is returned as it is. The test against the candidates below
    // covers the mod and the AI.
    return use.ask({"baton_pass", user.side, user.id, candidates});
  } else {
    pick = mostSuitableDez(use.adapter, user.id);
  }
  // A pick that is missing or not among the candidates falls back to the first one. The list must
  // not be empty, which batonPass() makes sure of before it calls.
  return pick && std::ranges::find(candidates, *pick) != candidates.end() ? *pick : candidates.front();
}

void batonPass(MoveUse& use) {
  Adapter& adapter = use.adapter;
  const std::vector<int> candidates = switchCandidates(use.st, use.user->id);
  if (candidates.empty()) return moveFails(use);
  use.attackAnimation();
  const int slot = batonPassSlot(use, candidates);
  Gen3Battler* newcomer = performSwitch(adapter, use.user->id, slot, {.batonPass = true, .reason = "baton_pass"});
  if (!newcomer) return;
  // The rest of the move belongs to the newcomer, since the old user has left the field.
  use.user = newcomer;

  // The screen shows the switch together with the line that follows it.
  constexpr std::string_view LINE = "STRINGID_SWITCHINMON";
  const BattleTextFill fill = switchInFill(use.st, *newcomer);
  adapter.sayText(LINE, fill);
  // The kind is tested because the last event need not be a message. Only a message loses its
  // wait.
  if (adapter.events.back().kind == BattleEvent::Kind::Msg) adapter.events.back().wait = 0;
  switchInEffects(adapter, *newcomer, {.spikes = true, .deferIntimidate = true});
}

void teleport(MoveUse& use) {
  Adapter& adapter = use.adapter;
  Gen3BattleState& st = use.st;
  Gen3Battler& user = *use.user;
  if (!st.wild) return moveFails(use);
  const int own = adapter.abilityOf(user);
  // Running away by ability or item skips everything in this block: the foes' abilities as well as
  // traps and roots on the user.
  if (own != RUN_AWAY && !held::has(user, held::CAN_ALWAYS_RUN, st, "run")) {
    std::optional<abilities::Blocker> blocker;
    if (st.isDouble)
      blocker = abilities::escapeBlocker(adapter, user);
    else if (Gen3Battler* foe = adapter.foeOf(user))
      blocker = {foe, adapter.abilityOf(*foe)};
    const int theirs = blocker ? blocker->ability : NO_ABILITY;
    const Types types(user);
    // SHADOW_TAG holds everyone, ARENA_TRAP spares FLYING types and users with LEVITATE, and
    // MAGNET_PULL holds only STEEL types. A STEEL and FLYING user thus escapes ARENA_TRAP but not
    // MAGNET_PULL.
    if (theirs == SHADOW_TAG || (theirs == ARENA_TRAP && !types.has(Type::FLYING) && own != LEVITATE) ||
        (theirs == MAGNET_PULL && types.has(Type::STEEL))) {
      adapter.sayText("STRINGID_KVVTSXMADEITINEFFECTIVE", {.scrActive = blocker->who, .scrActiveAbility = theirs});
      return;
    }
    if (user.expTrapped || user.expTrapTurns.value_or(0) > 0 || user.expIngrain) return moveFails(use);
  }
  use.attackAnimation();
  adapter.sayText("STRINGID_KVVTFLEDFROMBATTLE", {.atk = user});
  endBattle(use, "teleport");
  // This must follow endBattle(), which would otherwise overwrite the result with "run". The
  // reason stays "teleport".
  if (BattleProfile::rulesOf(st).teleportOutcomeBySide) st.result = user.side == Side::Player ? "player_teleported" : "dez_teleported";
}

// --- types and form

void becomeType(MoveUse& use, int type) {
  // Both old types go, leaving the user with a single type. Nothing is tested here, so callers
  // first make sure that the user lacks the new type.
  use.user->type1 = type;
  use.user->type2.reset();
  use.attackAnimation();
  use.adapter.sayText("STRINGID_KVVTCHANGEDTYPE", {.atk = *use.user, .buff1 = typeName(*use.st.env, type)});
}

// Takes one of these types at random; one that is listed twice is twice as likely.
static void becomeRandomType(MoveUse& use, const std::vector<int>& types) {
  if (types.empty()) return moveFails(use);
  becomeType(use, types[size_t(use.adapter.roll(1, int(types.size())) - 1)]);
}

void conversion(MoveUse& use) {
  Gen3Battler& user = *use.user;
  const Types own(user);
  std::vector<int> types;
  // The loop ends at the first empty slot, so moves are expected without gaps.
  for (int slot = 1; slot <= Creature::MOVES && user.move(slot); ++slot) {
    const MoveRow* move = use.st.env->moves.find(user.move(slot));
    int type = move ? move->type : Type::NORMAL;
    // MYSTERY can't be taken as a type. For a GHOST user it becomes GHOST, which the next test
    // drops as already owned; for others it counts as NORMAL.
    if (type == Type::MYSTERY) type = own.has(Type::GHOST) ? Type::GHOST : Type::NORMAL;
    // Repeats stay in the list on purpose: two FIRE moves and one WATER move give FIRE a chance of
    // two in three.
    if (!own.has(type)) types.push_back(type);
  }
  becomeRandomType(use, types);
}

// A type that resists the last move that hit the user.
void conversion2(MoveUse& use) {
  Gen3Battler& user = *use.user;
  const int last = user.expLastLandedMove.value_or(0);
  // A hit must be on record: a move that landed, together with its type.
  if (!last || last == Gen3Battler::DID_NOT_LAND || !user.expLastHitByType) return moveFails(use);
  // In a double battle the attacker is looked up by the id stored with the hit. If that gives
  // nobody, the single foe is used, as in a single battle.
  Gen3Battler* attacker = use.st.isDouble && user.expLastHitById ? use.st.at(*user.expLastHitById) : nullptr;
  if (!attacker) attacker = use.adapter.foeOf(user);
  // While the attacker is still in the middle of a two-turn move, a last hit by such a move can't
  // be countered.
  if (attacker && attacker->twoTurnMove && isTwoTurnMove(use.st.env->moves, last)) return moveFails(use);
  const Types own(user);
  std::vector<int> types;
  for (const TypeRow& row : use.st.env->types) {
    // A row with attack -1 ends the part of the table that is used here.
    if (row.attack == -1) break;
    // The factor is in tenths, so 5 or less means half damage or none. Types that the user already
    // has are left out.
    if (row.attack == user.expLastHitByType && row.tenths <= 5 && !own.has(row.defend)) types.push_back(row.defend);
  }
  becomeRandomType(use, types);
}

// The PP of a move from the move table, or 5 if the table has no such move.
static int fullPp(const MoveUse& use, int move) {
  const MoveRow* row = use.st.env->moves.find(move);
  return row ? row->pp : 5;
}

void transform(MoveUse& use) {
  Gen3Battler &user = *use.user, &target = *use.target;
  if (target.transformed || target.semiInvulnerable) return moveFails(use);
  // The stats and moves below go into the user's battle copy. Its permanent data in dez is not
  // written here.
  OwnMoves& own = user.ensureBattleMoves();
  own.attack = target.stat(Stat::Attack);
  own.defense = target.stat(Stat::Defense);
  own.speed = target.stat(Stat::Speed);
  own.spAtk = target.stat(Stat::SpAtk);
  own.spDef = target.stat(Stat::SpDef);
  own.species = target.species;
  own.ivs = target.dez->ivs;
  for (int slot = 1; slot <= Creature::MOVES; ++slot) {
    const int move = target.move(slot);
    own.moves->set(slot, move);
    // At most 5 PP per move: one with 35 gets 5, one with 1 keeps 1, and an empty slot gets 0.
    own.pp->set(slot, move ? std::min(5, fullPp(use, move)) : 0);
  }
  // None of the copied moves are the user's own, so the mark is cleared for all slots at once.
  own.permanent = {};
  for (Stat stat : ALL_STATS) (*user.stages)[stat] = (*target.stages)[stat];
  user.type1 = target.type1;
  user.type2 = target.type2;
  user.ability = target.ability;
  // An ability that was traced or swapped is copied next to the basic one, so that the user
  // matches the target in both.
  user.expTracedAbility = target.expTracedAbility;
  // From now on mimic() and sketch() fail for this user, and so does a transform() aimed at it.
  user.transformed = true;
  user.expTransform = table({{"species", target.species},
                             {"type1", target.type1},
                             {"type2", target.type2 ? Value(*target.type2) : Value()},
                             {"personality", target.dez->personality}});
  // The disabled move belonged to the old set of moves, so the ban and its count are dropped
  // together.
  user.expDisabledMove.reset();
  user.expDisableTurns.reset();
  use.attackAnimation();
  use.adapter.sayText("STRINGID_KVVTTRANSFORMEDINTO", {.atk = user, .buff1 = use.st.env->creatures.name(target.species).value_or("")});
}

// --- moves

void mimic(MoveUse& use) {
  Gen3Battler &user = *use.user, &target = *use.target;
  if (hasSubstitute(target)) return moveFails(use);
  if (!reaches(use, Accuracy::LockOn)) return;
  const int last = target.lastMoveId.value_or(0);
  // The copy needs a slot to go into and must not double a move that the user already has. A
  // transformed user can't copy at all.
  if (!last || user.transformed || isForbiddenToCopy(last, true) || slotOf(user, last) || !use.slot) return moveFails(use);
  OwnMoves& own = user.ensureBattleMoves();
  own.moves->set(*use.slot, last);
  own.pp->set(*use.slot, std::min(5, fullPp(use, last)));
  // Slots count from 1 but this array from 0. Clearing the mark tells the borrowed move from the
  // user's permanent ones.
  own.permanent[size_t(*use.slot - 1)] = false;
  use.attackAnimation();
  use.adapter.sayText("STRINGID_KVVTLEARNEDMOVE2", {.atk = user, .buff1 = moveName(use, last)});
}

// A sketched move is kept after the battle.
void sketch(MoveUse& use) {
  Gen3Battler &user = *use.user, &target = *use.target;
  if (hasSubstitute(target)) return moveFails(use);
  // The source is expLastPrinted, not lastMoveId as in mimic() and disable().
  const int seen = target.expLastPrinted.value_or(0);
  if (!seen || user.transformed || seen == BattleAction::STRUGGLE || seen == use.mnum || slotOf(user, seen) || !use.slot)
    return moveFails(use);
  // This writes to the creature itself, which is what makes the move last. A battle copy exists
  // only for some users, and where there is one it must be changed as well or the two would
  // differ.
  use.st.env->creatures.replaceMove(*user.dez, *use.slot, seen);
  if (OwnMoves* own = user.battleMoves.get()) {
    own->moves->set(*use.slot, seen);
    // Full PP, unlike mimic(), which gives 5 at most.
    own->pp->set(*use.slot, fullPp(use, seen));
    own->sketched[size_t(*use.slot - 1)] = true;
  }
  use.attackAnimation();
  use.adapter.sayText("STRINGID_KVVTSKETCHEDMOVE", {.atk = user, .buff1 = moveName(use, seen)});
}

void disable(MoveUse& use) {
  Gen3Battler& target = *use.target;
  if (!reaches(use)) return;
  const int last = target.lastMoveId.value_or(0);
  const std::optional<int> slot = slotOf(target, last);
  // The move must still be in one of the target's slots and have PP left. The slot is tested
  // before it is used to look up the PP.
  if (target.expDisabledMove || !slot || !target.pp() || target.pp()->get(*slot).whole() <= 0) return moveFails(use);
  target.expDisabledMove = last;
  // The roll gives 0 to 3, so the ban is set to 2, 3, 4 or 5.
  target.expDisableTurns = use.adapter.roll(0, 3) % 4 + 2;
  use.attackAnimation();
  use.adapter.sayText("STRINGID_KVVTMOVEWASDISABLED", {.def = target, .buff1 = moveName(use, last)});
}

void followMe(MoveUse& use) {
  BattleSide& side = use.adapter.ownSide(*use.user);
  // The side holds one such battler at a time: a later use by a partner replaces it.
  side.expFollowMe = use.user;
  side.expFollowMeId = use.user->id;
  use.attackAnimation();
  use.adapter.sayText("STRINGID_KVVTCENTERATTENTION", {.atk = *use.user});
}

// --- items

static std::string itemName(const MoveUse& use, int item) {
  // Without an item table the number itself stands in for the name.
  return use.st.env->items ? use.st.env->items->displayName(item) : std::to_string(item);
}

void trick(MoveUse& use) {
  Adapter& adapter = use.adapter;
  Gen3BattleState& st = use.st;
  Gen3Battler &user = *use.user, &target = *use.target;
  if (hasSubstitute(target)) return moveFails(use);
  if (!reaches(use)) return;
  const int own = user.item, theirs = target.item;
  auto stays = [](int item) { return item == held::ENIGMA_BERRY || isMail(item); };
  auto lostIt = [&](const Gen3Battler& who) { return who.expKnockedOff || isKnockedOff(st, who); };
  const bool forKeeps = !st.link && !st.battleTower && !st.eReader && !st.secretBase;  // then foes can't take the player's items
  // One empty hand is no obstacle, since the move then just hands an item over. It fails only if
  // neither holds anything.
  if (st.trainerTower || (user.side != Side::Player && forKeeps) || lostIt(user) || lostIt(target) || (!own && !theirs) || stays(own) ||
      stays(theirs))
    return moveFails(use);
  // Tested after the general conditions, so this line appears only for a trade that would
  // otherwise have worked.
  if (adapter.abilityOf(target) == STICKY_HOLD) {
    adapter.sayText("STRINGID_KVVTSXMADEYINEFFECTIVE", {.def = target, .currentMove = use.mnum, .defAbility = STICKY_HOLD});
    return;
  }
  // Both items were read into own and theirs before, so the first assignment loses nothing. The
  // held item and its stored counterpart are then updated for both battlers.
  user.item = theirs;
  target.item = own;
  persistItem(user, theirs);
  persistItem(target, own);
  use.attackAnimation();
  adapter.sayText("STRINGID_KVVTSWITCHEDITEMS", {.atk = user});
  // If the user gave nothing and got an item, theirs alone is set and the second line is chosen.
  // In the opposite case the third line names what the target got.
  const std::string_view line = own && theirs ? "STRINGID_KVVTOBTAINEDXYOBTAINEDZ"
                                : theirs      ? "STRINGID_KVVTOBTAINEDX"
                                              : "STRINGID_KVVTOBTAINEDX2";
  adapter.sayText(line, {.atk = user,
                         .def = target,
                         .buff1 = theirs ? itemName(use, theirs) : std::string(),
                         .buff2 = own ? itemName(use, own) : std::string()});
}

void recycle(MoveUse& use) {
  Gen3Battler& user = *use.user;
  BattleSide& side = use.adapter.ownSide(user);
  // The record of the side comes before that of the user, and 0 means that nothing was used.
  const int item = side.expUsedHeldItem.value_or(user.expUsedHeldItem.value_or(0));
  if (!item || user.item) return moveFails(use);
  // Both records are cleared, so the same used item can't be brought back twice.
  side.expUsedHeldItem.reset();
  user.expUsedHeldItem.reset();
  user.item = item;
  persistItem(user, item);
  use.attackAnimation();
  use.adapter.sayText("STRINGID_XFOUNDONEY", {.atk = user, .lastItem = item});
}

}  // namespace gen3::effects
