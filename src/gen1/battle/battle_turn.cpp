// A turn: both sides choose, the faster one acts first, and at the end poison, burns and seeds take their HP.
#include "core/ids/gen1_moves.hpp"
#include "events/contexts.hpp"
#include "gen1/battle/battle_fx.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/battle/damage.hpp"
#include "gen1/battle/status.hpp"
#include "gen1/battle/timing.hpp"
#include "gen1/battle/trainer_ai.hpp"

namespace gen1 {

using events::Event;
using events::Hook;

// An action holds either a move or a special. Readers test `move` first, so a special action has
// to leave it null.
Ref<BattleAction> moveAction(const Ref<MoveSlot>& move) {
  auto action = make<BattleAction>();
  action->move = move;
  return action;
}
Ref<BattleAction> specialAction(std::string_view special) {
  auto action = make<BattleAction>();
  action->special = special;
  return action;
}
// A fresh slot that is in no creature's move list, so spending its PP touches nobody's moves.
Ref<MoveSlot> struggle() {
  auto move = make<MoveSlot>();
  move->id = moves::STRUGGLE;
  move->pp = 1;
  move->set("struggle", true);
  return move;
}
// `enemyAction` compares a mod's answer with this value, so the same action has to give the same
// object.
static Value actionForMods(const Ref<BattleAction>& action) { return action->move ? Value(action->move) : Value(action); }

// --- the enemy's side

static bool isPossibleForEnemy(const BattleState& b, const BattleAction& action) {
  // These need nothing further from the battle; the other specials are tested for what they use.
  // An empty special is not in the list and is therefore refused.
  static constexpr std::string_view ANY_TIME[] = {"recharge", "trapping", "bound"};
  if (action.special == "bide") return b.enemy->bideTurns.has_value();
  if (action.special == "aiItem") return b.kind == "trainer" && action.item;
  if (action.special != "aiSwitch") return std::find(std::begin(ANY_TIME), std::end(ANY_TIME), action.special) != std::end(ANY_TIME);
  // A switch needs a living party member other than the one already fighting.
  const Ref<Creature> next = b.enemyParty ? Creature::at(*b.enemyParty, action.index.value_or(0), b.data) : nullptr;
  return next && next->hp > 0 && next != b.enemy->dez;
}

// Mods answer with one of the moves, a table {`id`}, or a record {`special`, `item`, `index`}.
static Ref<BattleAction> actionFrom(const BattleState& b, const Value& answer) {
  // Tries the forms in order: a move slot, then a known move id, then a special. An unknown id
  // falls through and is refused as an empty special.
  if (auto* move = answer.as<MoveSlot>()) return moveAction(move);
  if (Value id = answer["id"]; !b.moveData(id.text()).isNone()) {
    // The enemy's own slot is preferred, so that the PP is taken from it. A move that it does not
    // have gets a loose slot with 1 PP.
    for (int i = 1; MoveSlot* own = b.enemy->move(i); ++i)
      if (id == own->id) return moveAction(own);
    if (id == moves::STRUGGLE) return moveAction(struggle());
    auto move = make<MoveSlot>();
    move->id = id.text();
    move->pp = 1;
    return moveAction(move);
  }
  Ref<BattleAction> action = specialAction(answer["special"].text());
  if (answer["item"].isText()) action->item = answer["item"].text();
  if (answer["index"].isNumber()) action->index = answer["index"].whole();
  if (isPossibleForEnemy(b, *action)) return action;
  // No answer at all is no error: the caller falls back on its own choice. Anything else that
  // cannot be done is reported.
  if (!answer.isNone())
    b.game.runtime.reportError("base", "the enemy cannot do what a mod wants: " + toText(!action->special.empty() ? answer["special"]
                                                                                         : answer["id"].isNone()  ? answer
                                                                                                                  : answer["id"]));
  return nullptr;
}

// A locked action goes first, so no brain can break it. Then a trainer's brain is asked, the one
// in the row before the one of the class; if it fails or its answer is unusable, the move is
// chosen by `TrainerAI::chooseMove`, as it is for wild creatures.
static Ref<BattleAction> vanillaEnemyAction(BattleState& b) {
  if (Ref<BattleAction> locked = lockedAction(b, *b.enemy)) return locked;
  Value brain = b.trainer["brain"];
  if (!brain.isFunction()) brain = TrainerAI::classFor(b)["brain"];
  if (b.kind == "trainer" && brain.isFunction()) {
    const Value arguments[] = {Ref<BattleState>(&b)};
    if (auto answer = b.game.runtime.run(brain, arguments))
      if (Ref<BattleAction> action = actionFrom(b, (*answer)[0])) return action;
  }
  return moveAction(TrainerAI::chooseMove(b, *b.enemy));
}

// The result is not null. `enemyActionForced` is cleared at each call and set when a mod's answer
// differs from the battle's own choice.
Ref<BattleAction> enemyAction(BattleState& b) {
  b.enemyActionForced.reset();
  if (!b.game.runtime.wantsHook(Hook::BattleEnemyAction)) return vanillaEnemyAction(b);
  Ref<BattleAction> own;
  const Value arguments[] = {Ref<BattleState>(&b)};
  // Remembers the full action in `own`, because what passes through the hook is just the form that
  // mods see.
  auto decide = [&](Args) { return Results(actionForMods(own = vanillaEnemyAction(b))); };
  const Value answer = b.game.runtime.call(Hook::BattleEnemyAction, decide, arguments)[0];
  if (own && answer == actionForMods(own)) return own;
  if (Ref<BattleAction> other = actionFrom(b, answer)) {
    b.enemyActionForced = true;
    return other;
  }
  // The answer was unusable. The choice already made is used again; a new one is made only if no
  // handler asked for it, so that random numbers are not drawn twice.
  return own ? own : vanillaEnemyAction(b);
}

// --- the order

Value moveRowOf(const BattleState& b, const Ref<BattleAction>& action) { return action->move ? b.moveData(action->move->id) : Value(); }

// A special action comes in as an empty move row.
static bool playerFirst(BattleState& b, const Value& playerMove, const Value& enemyMove) {
  if (!b.game.runtime.wantsHook(Hook::BattleTurnOrder)) return TurnOrder::firstMover(*b.player, playerMove, *b.enemy, enemyMove, b.rng);
  auto vanilla = [&](Args a) {
    // A mod may pass on other arguments: whatever is not a battler is replaced by the battle's
    // own. `invertTie` is not in the table passed below, so it is false unless a mod adds it.
    auto *own = argument(a, 0).as<Gen1Battler>(), *other = argument(a, 2).as<Gen1Battler>();
    return Results(TurnOrder::firstMover(own ? *own : *b.player, argument(a, 1), other ? *other : *b.enemy, argument(a, 3), b.rng,
                                         argument(a, 4)["invertTie"].truthy()));
  };
  const Value arguments[] = {b.player, playerMove, b.enemy, enemyMove, table({{"rng", b.draws}})};
  return b.game.runtime.call(Hook::BattleTurnOrder, vanilla, arguments)[0].truthy();
}

// In a link battle this just sends the choice. Otherwise it fixes the enemy's action and the order
// at once and queues both actions, so a change of speed during the first action does not alter the
// order of this turn.
void resolveTurn(BattleState& b, const Ref<BattleAction>& playerAction) {
  if (b.peer) {
    int slot = 4;
    while (slot > 0 && b.player->move(slot) != playerAction->move.get()) --slot;
    // The slot is found by identity. For a special action the move is null, and with two moves
    // known the loop stops at 4 at once, since `move(4)` is null too; the test turns that into 0.
    return submitLinkChoice(b, "move", playerAction->move ? slot : 0);
  }
  // Chosen before the player's action runs, because the order depends on both moves.
  Ref<BattleAction> answer = enemyAction(b);
  b.turnCount = b.turnCount.value_or(0) + 1;
  if (b.game.runtime.wants(Event::BattleTurnStarted))
    b.game.runtime.emit(Event::BattleTurnStarted, table({{"battle", Ref<BattleState>(&b)},
                                                         {"turn", *b.turnCount},
                                                         {"playerAction", actionForMods(playerAction)},
                                                         {"enemyAction", actionForMods(answer)}}));
  bool first = playerFirst(b, moveRowOf(b, playerAction), moveRowOf(b, answer));
  b.phase = BattlePhase::Messages;
  b.afterQueue = AfterQueue::Menu;
  // User and target are read when the action runs: a switch may have changed them.
  auto playerActs = [&b, playerAction] { executeAction(b, b.player, b.enemy, playerAction); };
  auto enemyActs = [&b, answer] { executeAction(b, b.enemy, b.player, answer); };
  if (first) b.act(playerActs);
  // The enemy's action is queued once, with the player's either before or after it. Messages and
  // animations that an action inserts go right behind it, so they play before the next action and
  // before the end of the turn.
  b.act(enemyActs);
  if (!first) b.act(playerActs);
  b.act([&b] { endOfTurn(b); });
}

// A turn in which the enemy alone acts. It chooses when its row runs, not when it is queued.
void queueEnemyTurn(BattleState& b) {
  b.act([&b] { executeAction(b, b.enemy, b.player, enemyAction(b)); });
  // Under this rule the sweep in `endOfTurn` takes no residual damage, so the player's share is
  // queued here.
  if (b.ruleset.onUnlessFalse("residualAfterMove")) b.act([&b] { residualFor(b, b.player, b.enemy); });
  b.act([&b] { endOfTurn(b); });
}

// --- switching

int placeOf(const Table& party, const Ref<Creature>& creature) {
  // Compares by identity, so two creatures of the same species are told apart. 0 means that it is
  // not in the party.
  for (size_t i = 1; i <= party.length(); ++i)
    if (party.get(double(i)).object() == creature.get()) return int(i);
  return 0;
}

// Runs at each send-out; a creature that comes back is not entered a second time.
void markParticipant(BattleState& b) {
  if (!b.player || !b.player->dez) return;
  if (std::find(b.participants.begin(), b.participants.end(), b.player->dez) == b.participants.end())
    b.participants.push_back(b.player->dez);
}

void announceSwitch(BattleState& b, const Ref<Gen1Battler>& battler, const Ref<Gen1Battler>& previous) {
  if (b.game.runtime.wants(Event::BattleBattlerSwitched))
    b.game.runtime.emit(
        Event::BattleBattlerSwitched,
        table({{"battle", Ref<BattleState>(&b)}, {"side", b.sideOf(*battler)}, {"battler", battler}, {"previous", previous}}));
}

// Has to run inside a queue action, since its message and animation are inserted behind the
// running row.
void sendOutPlayerCreature(BattleState& b, const Ref<Creature>& creature, const Table* save) {
  Ref<Gen1Battler> previous = b.player;
  // Has to happen while the old battler is still at hand, before `player` is replaced.
  restoreMimicked(b, previous.get());
  b.player = makeBattler(b, creature, true, save);
  // The enemy's hold was on the creature that has left.
  endTrapping(b.enemy.get());
  // Comes before the announcement, so that listeners find the sides already up to date.
  syncSides(b);
  announceSwitch(b, b.player, previous);
  markParticipant(b);
  resetSendOutCursors(b);
  b.fx->sendingOut = true;
  b.sayNextAuto(sendOutText(b, b.player->name));
  b.fx->queueSendOutAnim();
}

// A switch goes before the enemy's action, whatever the speeds. In a link battle just the party
// position is sent.
void resolveSwitch(BattleState& b, const Ref<Creature>& creature) {
  if (b.peer) return submitLinkChoice(b, "switch", placeOf(*b.playerPartyView(), creature));
  b.phase = BattlePhase::Messages;
  b.afterQueue = AfterQueue::Menu;
  b.act([&b, creature] {
    b.sayNextAuto(withdrawText(b, b.player->name), Timing::SWITCH_PLAYER_DEZ);
    b.fx->queueRetreatAnim();
    // The exchange is a row of its own, so the old battler is still `player` while its farewell
    // and retreat are shown.
    b.actNext([&b, creature] { sendOutPlayerCreature(b, creature, b.game.save.get()); });
  });
  // The enemy chooses when this row runs, so it already faces the new creature.
  b.act([&b] { executeAction(b, b.enemy, b.player, enemyAction(b)); });
  b.act([&b] { endOfTurn(b); });
}

// --- residual damage

static void rememberToxic(BattleState& b, const Gen1Battler& battler) {
  // Copies the counter to the battle, where it outlasts the battler.
  if (!battler.toxicCounter) return;
  if (!b.sideToxic.isTable()) b.sideToxic = table();  // not there yet when the faster battler is hurt before the first turn has ended
  b.sideToxic.table()->set(battler.isPlayer ? "player" : "enemy", *battler.toxicCounter);
}

static void residualSeedFor(BattleState& b, const Ref<Gen1Battler>& battler, const Ref<Gen1Battler>& opponent) {
  auto lines = Status::residualSeed(b, *battler);
  if (!lines.empty()) {
    // The opponent counts as the attacker, since the seeds feed it. Here the animation and the
    // drain come before the text.
    b.animNext("ABSORB", opponent->isPlayer);
    b.drainNext();
    for (std::string& line : lines) b.sayNext(prefixEnemy(b, *battler, std::move(line)));
  }
  if (battler->dez->hp <= 0) b.waitNext(Timing::RESIDUAL_TICK);
  // Recorded before a faint is handled, so the last count is kept.
  rememberToxic(b, *battler);
  if (battler->dez->hp <= 0) onFaint(b, battler);
}

// Runs at most once a turn for each battler: `residualDone` is set here and cleared in
// `sweepAtEndOfTurn`. It does nothing once the battle is decided, the opponent is down, or the
// battler has been replaced since the row was queued.
void residualFor(BattleState& b, const Ref<Gen1Battler>& battler, const Ref<Gen1Battler>& opponent) {
  if (b.result || (battler != b.player && battler != b.enemy) || opponent->dez->hp <= 0 || battler->residualDone.value_or(false)) return;
  // A battler at 0 HP whose faint is not queued yet goes on, because `residualSeedFor` then
  // handles the faint.
  if (battler->dez->hp <= 0 && battler->faintQueued.value_or(false)) return;
  battler->residualDone = true;
  bool costly = Status::recordFor(battler->statuses, battler->dez->status)["residual"].isFunction();
  auto lines = Status::residualStatus(b, *battler);
  bool said = !lines.empty();
  for (std::string& line : lines) b.sayNext(prefixEnemy(b, *battler, std::move(line)));
  if (costly) b.animNext("BURN_PSN_ANIM", battler->isPlayer);
  if (said) b.drainNext();
  // Seeds take their HP when this row runs, after the rows above, so the first drain does not
  // include their loss.
  b.actNext([&b, battler, opponent] { residualSeedFor(b, battler, opponent); });
}

// Takes the residual damage when the ruleset does not do so after each move; under either rule it
// clears the flags of the turn. `opponentStood` was read before both sweeps, so a faint in the
// first does not spare the second battler.
static void sweepAtEndOfTurn(BattleState& b, const Ref<Gen1Battler>& battler, bool opponentStood) {
  bool own = !b.ruleset.onUnlessFalse("residualAfterMove");
  if (own && !battler->residualDone.value_or(false) && battler->dez->hp > 0 && opponentStood) {
    battler->residualDone = true;
    auto lines = Status::residualStatus(b, *battler);
    for (std::string& line : Status::residualSeed(b, *battler)) lines.push_back(std::move(line));
    for (const std::string& line : lines) b.sayNext(prefixEnemy(b, *battler, line));
    if (!lines.empty()) b.drainNext();
    rememberToxic(b, *battler);
    if (battler->dez->hp <= 0) onFaint(b, battler);
  } else if (own && battler->dez->hp <= 0 && !battler->faintQueued.value_or(false)) {
    // The HP ran out but no faint has been queued, so it is caught here.
    onFaint(b, battler);
  }
  battler->skipMove.reset();
  // Left set, this would make `residualFor` skip the battler on the next turn.
  battler->residualDone.reset();
  if (battler->trappingTurns && *battler->trappingTurns <= 0) battler->trappingTurns.reset();
}

static Value viewOf(const Gen1Battler& battler) {
  // A copy of plain data: mods read the battler here but change HP through the rows they return.
  return table({{"side", battler.isPlayer ? "player" : "enemy"},
                {"name", battler.name},
                {"hp", battler.dez->hp},
                {"maxHp", battler.maxHP()},
                {"types", events::dataOnly(battler.curTypes)},
                {"vanished", battler.invulnerable.value_or(false)}});
}

// Weather and the like: mods return the damage for each battler, the battle applies it.
static void applyFieldResiduals(BattleState& b) {
  if (!b.game.runtime.wantsHook(Hook::BattleFieldResidual)) return;
  Value field = table({{"weather", events::dataOnly(b.field->weather)}, {"tokens", events::dataOnly(b.field->tokens)}});
  const Value arguments[] = {table({{"field", field},
                                    {"battlers", table({{"player", viewOf(*b.player)}, {"enemy", viewOf(*b.enemy)}})},
                                    {"turn", b.turnCount.value_or(0)}})};
  Value rows = b.game.runtime.call(
      Hook::BattleFieldResidual, [](Args) { return Results(list()); }, arguments)[0];
  bool fainted[2] = {};
  // HP is taken at once, while the messages and drains play later. Faints are held back until all
  // rows are applied, so both battlers can go down in the same round.
  for (const events::FieldResidual& row : events::fieldResiduals(rows)) {
    const Ref<Gen1Battler>& hit = row.side == "player" ? b.player : b.enemy;
    if (hit->dez->hp <= 0) continue;
    if (!row.message.empty()) b.sayNext(row.message);
    // Capped at what is left: 30 damage at 12 HP takes 12.
    hit->dez->hp -= std::min(row.amount, hit->dez->hp);
    // Each drain has its own stopping point: from 50 HP, rows of 10 and 15 stop the bar at 40 and
    // then at 25.
    b.drainNext(hit, hit->dez->hp);
    if (hit->dez->hp <= 0) fainted[hit->isPlayer ? 0 : 1] = true;
  }
  if (fainted[0]) onFaint(b, b.player);
  // With nobody left to send out, the enemy's faint is not handled any more.
  if (fainted[0] && !Party::firstHealthy(*b.playerPartyView(), b.data)) return;
  if (fainted[1]) onFaint(b, b.enemy);
}

static void tickTokens(BattleState& b, const Value& holder, Table& tokens) {
  const Value arguments[] = {Ref<BattleState>(&b), holder};
  auto call = [&](const Value& operation) {
    if (operation.isFunction()) b.game.runtime.run(operation, arguments);
  };
  // Goes backwards, because removing a token moves the later ones down by one, and those have
  // already had their turn.
  for (int i = int(tokens.length()); i >= 1; --i) {
    Value token = tokens.get(i);
    if (!token.isTable()) continue;
    bool counted = token["turns"].isNumber();
    // Counted down before the call: a token with 1 turn left gets its last `onResidual` at 0, then
    // `onExpire`, and is removed.
    if (counted) token.table()->set("turns", token["turns"].number() - 1);
    call(token["onResidual"]);
    // `turns` is read again, so `onResidual` can prolong its own token. A token without a number
    // of turns stays.
    if (!counted || token["turns"].number() > 0) continue;
    call(token["onExpire"]);
    // Closes the gap: of three tokens, removing the second moves the third to place 2 and empties
    // place 3.
    for (int j = i; j <= int(tokens.length()); ++j) tokens.set(j, tokens.get(j + 1));
  }
}

// Order of the end of a turn: residual damage, field damage, tokens of the sides and of the field,
// the event, and the offer to give up. A battle that is already decided just sends the event.
void endOfTurn(BattleState& b) {
  auto emitTurnEnded = [&] {
    if (b.game.runtime.wants(Event::BattleTurnEnded))
      b.game.runtime.emit(Event::BattleTurnEnded, table({{"battle", Ref<BattleState>(&b)}, {"turn", b.turnCount.value_or(0)}}));
  };
  if (b.result) return emitTurnEnded();
  if (!b.sideToxic.isTable()) b.sideToxic = table();
  // Both are read before the first sweep, so that its result does not affect the second.
  bool playerStood = b.player->dez->hp > 0, enemyStood = b.enemy->dez->hp > 0;
  // One machine's player is the other's enemy. With the order swapped on one of them, both treat
  // the same creature first.
  if (b.mirrored) sweepAtEndOfTurn(b, b.enemy, playerStood);
  sweepAtEndOfTurn(b, b.player, enemyStood);
  if (!b.mirrored) sweepAtEndOfTurn(b, b.enemy, playerStood);
  applyFieldResiduals(b);
  for (const Ref<BattleSide>& side : b.sides) tickTokens(b, side, *side->tokens);
  tickTokens(b, b.field, *b.field->tokens);
  emitTurnEnded();
  offerToGiveUp(b);
}

// On unless the option is exactly false, so a missing option counts as on.
bool animationsOn(const BattleState& b) { return !b.game.options->get("animations").is(false); }

void cancelMoveAnim(BattleState& b) {
  // Takes the row out of the battle, so it cannot be cancelled twice. A row that is no longer in
  // the queue is left alone.
  RowPtr row = std::exchange(b.moveAnimRow, nullptr);
  auto at = std::find(b.queue.begin(), b.queue.end(), row);
  if (!row || at == b.queue.end()) return;
  // The first turn has hidden the user; only the dropped animation would have shown it again.
  if (const auto& anim = std::get<AnimationRow>(*row); anim.anim == moves::DIG || anim.anim == moves::FLY)
    b.fx->picFxFor(anim.attackerIsPlayer ? b.player : b.enemy).hidden = false;
  // `nextInsert` counts from the front of the queue. With 3 and the dropped row at position 1, it
  // becomes 2; a row at position 3 or later does not shift it.
  if (b.nextInsert && std::distance(b.queue.begin(), at) < *b.nextInsert) --*b.nextInsert;
  b.queue.erase(at);
}

}  // namespace gen1
