// One turn: both sides' actions, their order, their moves, and what follows.
#include "core/ids/gen2_moves.hpp"
#include "gen2/battle/battle_rules.hpp"
#include "gen2/creatures/happiness.hpp"

namespace gen2 {

using Action = Ref<Gen2BattleAction>;
using MoveId = std::optional<std::string>;

namespace {

// Working state of one turn, kept on the stack of play(). `player` is replaced by a skip once a
// switch or a failed escape has used up the action, and `enemyMove` is filled only while
// `enemyActed` is false.
struct Turn {
  Battle& b;
  Action player, peer;  // `peer`: null except in a link battle
  MoveId enemyMove{};
  bool enemyActed = false;  // by a switch or an item
};

}  // namespace

// --- before anyone moves

static void openTurn(Turn& t) {
  Battle& b = t.b;
  ++b.turn;
  // The pending moves matter while switches and items are handled; playTurn clears both before the
  // attacks.
  b.pendingPlayerMove = t.player->kind == "move" ? t.player->move : std::nullopt;
  b.pendingEnemyMove = t.peer && t.peer->kind == "move" ? t.peer->move : std::nullopt;
  b.moveRuleFirstSide.reset();
  b.moveRuleLastDamage = 0;
  // destinyBond is not reset here: it outlives the start of a turn until runMoveOf sees the other
  // side take its move.
  for (const Ref<Dez>& dez : {b.player, b.enemy}) {
    if (!dez->volatiles) continue;
    Volatile& v = *dez->volatiles;
    v.justFrozen.reset();
    v.protect.reset();
    v.endure.reset();
    v.flinched.reset();
  }
  if (t.player->kind == "switch" && !t.peer) b.pendingEnemyMove = enemyMove(b);  // it may be the move that hits a creature on its way out
  checkBerserkGene(b, *b.player);
  checkBerserkGene(b, *b.enemy);
  // A second loop, after the gene checks, so that nothing they may note in `tookThisTurn` is
  // carried into the turn.
  for (const Ref<Dez>& dez : {b.player, b.enemy})
    if (dez->volatiles) dez->volatiles->tookThisTurn.reset();
  b.faintInterrupt = false;
}

static void skip(Turn& t) {
  // A new object, not a changed one: the caller still holds the old action, which must keep its
  // kind.
  t.player = make<Gen2BattleAction>();
  t.player->kind = "skip";
}

// False: the turn does not take place.
static bool runPlayerAction(Turn& t) {
  Battle& b = t.b;
  if (t.player->kind == "run") {
    // Getting away or being refused ends the turn before the enemy acts, though b.turn has already
    // gone up. A failed attempt costs the action, and the enemy still moves.
    if (tryRun(b) || b.runRefused) return false;
    cancelBide(*b.player);
    skip(t);
  } else if (t.player->kind == "switch") {
    switchPlayer(b, t.player->index.value_or(0));
    skip(t);
  } else if (t.player->kind == "item") {
    // The kind stays "item", which firstSide treats as idle and runPlayerMove ignores.
    if (isXItem(t.player->item.value_or(""))) Happiness::change(*b.player, Happiness::USEDXITEM);
    cancelBide(*b.player);
  }
  return true;
}

static void runEnemyAction(Turn& t) {
  Battle& b = t.b;
  if (t.peer) {
    // Every kind but "move" counts as having acted, "skip" included, so `enemyMove` stays empty
    // for it.
    t.enemyActed = t.peer->kind != "move";
    if (t.peer->kind == "switch") switchEnemy(b, t.peer->index.value_or(0));
    if (t.peer->kind == "item") {
      enemyUseItem(b, t.peer->item);
      cancelBide(*b.enemy);  // as on the peer's own machine
    }
    if (!t.enemyActed) t.enemyMove = t.peer->move;
  } else {
    t.enemyActed = enemyTrySwitchOrItem(b);
    // If the player switched, openTurn has already chosen a move; reusing it keeps the enemy from
    // choosing twice in one turn.
    if (!t.enemyActed) t.enemyMove = b.pendingEnemyMove ? b.pendingEnemyMove : enemyMove(b);
  }
}

static void announceTurn(Turn& t) {
  Battle& b = t.b;
  // Set before the early return, with or without listeners: play() uses it to tell a turn that got
  // this far from one that ended with the escape.
  b.turnOpen = true;
  if (!b.game.runtime.wants(events::Event::BattleTurnStarted)) return;
  auto text = [](const MoveId& id) { return id ? Value(*id) : Value(); };
  // By now a switch or a failed escape has become a skip, so listeners see "skip" for it, without
  // an index.
  Value own = table({{"kind", t.player->kind},
                     {"id", text(t.player->move)},
                     {"move", text(t.player->move)},
                     {"index", t.player->index ? Value(*t.player->index) : Value()},
                     {"item", text(t.player->item)}});
  Value others = t.enemyActed ? Value() : Value(table({{"kind", "move"}, {"id", text(t.enemyMove)}, {"move", text(t.enemyMove)}}));
  b.game.runtime.emit(events::Event::BattleTurnStarted,
                      table({{"battle", Ref<Battle>(&b)}, {"turn", b.turn}, {"playerAction", own}, {"enemyAction", others}}));
}

// RAGE ends as soon as its side does anything else.
static void endRageUnlessUsed(Battle& b, Dez& dez, bool moves, const MoveId& chosen) {
  // A forced move outranks the chosen one. A side that does not move leaves this empty, and that
  // alone ends its rage.
  MoveId move = moves ? forcedMove(dez) : std::nullopt;
  if (moves && !move) move = chosen;
  bool rages = move && b.moveDef(*move)["effect"] == effects::EFFECT_RAGE && !lockedInMove(dez) && !fightLockedMove(dez);
  if (!dez.volatiles || (rages && !dez.volatiles->recharge.value_or(false))) return;
  dez.volatiles->rage.reset();
  dez.volatiles->rageCount.reset();
}

static std::string_view firstSide(Turn& t) {
  Battle& b = t.b;
  // The player's half will do nothing, but the order still counts, since runAttacks applies
  // residual damage after each half.
  bool idle = t.player->kind == "skip" || t.player->kind == "item";
  if (idle) return t.enemyActed && b.mirrored ? sides::ENEMY : sides::PLAYER;
  if (t.peer && t.enemyActed) return sides::ENEMY;
  // Without a hook the arguments need not be built at all.
  if (!b.game.runtime.wantsHook(events::Hook::BattleTurnOrder)) return orderOf(b, t.player->move, t.enemyMove);
  auto def = [&](const MoveId& id) { return id ? b.moveDef(*id) : Value(); };
  auto text = [](const MoveId& id) { return id ? Value(*id) : Value(); };
  Value rng = events::rngValue(b.chance);
  const Value arguments[] = {b.player, def(t.player->move), b.enemy, def(t.enemyMove),
                             table({{"battle", Ref<Battle>(&b)},
                                    {"rng", rng},
                                    {"random", rng},
                                    {"playerMove", text(t.player->move)},
                                    {"enemyMove", text(t.enemyMove)}})};
  // The built-in rule is handed over as a function giving true when the player goes first; the
  // hook's first result is read the same way.
  auto builtIn = [&](Args) { return Results(orderOf(b, t.player->move, t.enemyMove) == sides::PLAYER); };
  return b.game.runtime.call(events::Hook::BattleTurnOrder, builtIn, arguments)[0].truthy() ? sides::PLAYER : sides::ENEMY;
}

// --- each side's half

static bool hasSpentPursuit(const Battle& b, std::string_view side) { return b.moveRulePursuitSpent->of(side) == b.turn; }

// The move to which it is bound, or else the chosen one.
static MoveId boundMove(Dez& dez, MoveId move) {
  // A charged move outranks a forced one, and a forced one outranks the choice.
  if (MoveId forced = forcedMove(dez)) move = forced;
  return dez.volatiles && dez.volatiles->chargeMove ? dez.volatiles->chargeMove : move;
}

static bool isLocked(const Dez& dez, const MoveId& move) { return move && lockedInMove(dez) == move; }

static bool struggles(Battle& b, Dez& dez, const MoveId& move) {
  // A locked move goes on whatever PP is left, so it is checked before the move list. The message
  // is part of the test: call this once per half.
  if (isLocked(dez, move) || (move && fightLockedMove(dez) == move) || hasUsableMoves(dez)) return false;
  say(b, "%s has no moves left!", dezName(&dez));
  return true;
}

static void runPlayerMove(Turn& t) {
  Battle& b = t.b;
  // Outside link battles runAttacks checks the player's HP before the second half; a link battle
  // also needs the check when the player goes first.
  if (hasSpentPursuit(b, sides::PLAYER) || t.player->kind != "move" || (b.linkBattle && b.player->hpLeft() <= 0)) return;
  Dez& dez = *b.player;
  MoveId move = boundMove(dez, t.player->move);
  // Comes before struggles(), so a creature that cannot act does not announce that it has no moves
  // left.
  if (!canAct(b, dez, move.value_or(""))) return;
  // Noted before `move` can become STRUGGLE: a locked move skips the obedience check, a struggle
  // does not.
  bool locked = isLocked(dez, move);
  if (struggles(b, dez, move) || (b.linkBattle && !move)) move = moves::STRUGGLE;  // as the peer's machine decides it
  if (!locked && checkObedience(b, move.value_or(""))) return;
  useMove(b, dez, *b.enemy, move.value_or(""));
}

static void runEnemyMove(Turn& t) {
  Battle& b = t.b;
  if (hasSpentPursuit(b, sides::ENEMY) || t.enemyActed || b.enemy->hpLeft() <= 0) return;
  if (tryEnemyFlee(b)) return;
  Dez& dez = *b.enemy;
  // Only a peer's choice has to be bound here; otherwise the move found by runEnemyAction is taken
  // as it is.
  MoveId move = t.peer ? boundMove(dez, t.enemyMove) : t.enemyMove;
  if (!t.peer && !move) move = moves::STRUGGLE;
  if (!canAct(b, dez, move.value_or(""))) return;
  if (t.peer && (struggles(b, dez, move) || !move)) move = moves::STRUGGLE;
  // `move` holds a value by now: an empty one became STRUGGLE above, before canAct without a peer
  // and after it with one.
  useMove(b, dez, *b.player, *move);
}

static void runMoveOf(Turn& t, std::string_view side) {
  Battle& b = t.b;
  // Held from before the move, because another creature may stand on this side afterwards.
  Ref<Dez> dez = b.active(side);
  b.moveRuleTurnDez = nullptr;
  if (side == sides::PLAYER)
    runPlayerMove(t);
  else
    runEnemyMove(t);
  Ref<Dez> other = b.active(sides::other(side));
  // The opponent's protections end only if this very creature was noted in `moveRuleTurnDez`
  // during its half; otherwise they stay, and destinyBond can last into a later turn.
  if (b.moveRuleTurnDez != dez || !other || !other->volatiles) return;
  other->volatiles->protect.reset();
  other->volatiles->endure.reset();
  other->volatiles->destinyBond.reset();
}

// Status, seed and curse after a side's move. False: there are no more attacks in this turn.
static bool applyResidual(Battle& b, std::string_view side) {
  if (b.faintInterrupt || b.forcedSwitch) return false;
  Ref<Dez> dez = b.active(side);
  tickStatus(b, *dez);
  tickSeedAndCurse(b, *dez);
  // The flag is the reverse of the one runAttacks passes after the move: true here for the
  // player's half, true there for the enemy's.
  return !resolveFaints(b, side == sides::PLAYER) && !b.faintInterrupt;
}

static void runAttacks(Turn& t, std::string_view first) {
  Battle& b = t.b;
  for (std::string_view side : {first, sides::other(first)}) {
    if (side != first && b.player->hpLeft() <= 0) return;
    runMoveOf(t, side);
    // The order matters: residual damage is applied only if the move neither ended the battle nor
    // led to a faint that stops the turn, and the last test catches a battle ended by that damage.
    if (b.over || resolveFaints(b, side == sides::ENEMY) || !applyResidual(b, side) || b.over) return;
  }
}

static void playTurn(Turn& t) {
  Battle& b = t.b;
  openTurn(t);
  if (!runPlayerAction(t)) return;
  runEnemyAction(t);
  announceTurn(t);
  // Needs `enemyMove` and `enemyActed`, so it must follow runEnemyAction.
  endRageUnlessUsed(b, *b.player, t.player->kind == "move", t.player->move);
  endRageUnlessUsed(b, *b.enemy, !t.enemyActed, t.enemyMove);

  std::string_view first = firstSide(t);
  // openTurn emptied `moveRuleFirstSide`, so it has no value while switches and items are handled.
  b.firstMover = b.moveRuleFirstSide = std::string(first);
  b.pendingPlayerMove.reset();
  b.pendingEnemyMove.reset();
  runAttacks(t, first);

  if (b.over || resolveFaints(b, !b.mirrored)) return;
  b.faintInterrupt = false;
  // A forced switch skips the effects between turns; the exchange also clears the flag for the
  // next turn.
  if (std::exchange(b.forcedSwitch, false)) return;
  betweenTurnEffects(b);
  applyFieldResiduals(b);
}

static BattleEvents play(Battle& b, Action own, Action peers) {
  if (b.over || !b.player || !b.enemy) return takeEvents(b);
  if (!own) own = make<Gen2BattleAction>();
  Turn turn{b, std::move(own), std::move(peers)};
  playTurn(turn);
  // Runs after every turn, also one that playTurn left early, and before the events are taken, so
  // that its own are included.
  settleFaints(b);
  BattleEvents told = takeEvents(b);
  // The exchange comes first so that the flag is cleared even when nobody listens. The events were
  // taken above, so any that a listener adds wait for the next call.
  if (std::exchange(b.turnOpen, false) && b.game.runtime.wants(events::Event::BattleTurnEnded))
    b.game.runtime.emit(events::Event::BattleTurnEnded, table({{"battle", Ref<Battle>(&b)}, {"turn", b.turn}}));
  return told;
}

// The null peer is what makes the enemy choose for itself.
BattleEvents takeTurn(Battle& b, const Action& action) { return play(b, action, nullptr); }

BattleEvents takeLinkTurn(Battle& b, const Action& own, const Action& peers) {
  Action peer = peers;
  // A missing action must become a skip: a null peer would turn this into a battle against a
  // self-choosing enemy.
  if (!peer) {
    peer = make<Gen2BattleAction>();
    peer->kind = "skip";
  }
  return play(b, own, peer);
}

}  // namespace gen2
