/*
 * Turns the actions chosen for a turn into an ordered list of rows, keeps that list in the battle
 * state, and tells when the battle is over. Both planners work on copies of the choices, so a
 * forced move changes the row and not the choice. They clear what the last turn left, end Rage,
 * build the rows and then put them in order: by priority, then speed, then a random draw, unless a
 * mod decides. The state's `turnActions` shares its rows with the returned plan, so a row that is
 * cancelled there is cancelled in the plan too.
 */
#include "gen3/battle/turn_plan.hpp"

#include "events/contexts.hpp"
#include "gen3/battle/commands.hpp"
#include "gen3/battle/effect_ids.hpp"
#include "gen3/battle/held_items.hpp"
#include "gen3/battle/positions.hpp"

namespace gen3 {

static constexpr int RAGE = 99, PURSUIT = 228;

// --- before the plan

static void beginTurn(Gen3BattleState& st) {
  for (int position = 0; position < 4; ++position)
    if (Gen3Battler* who = st.at(position)) clearTurnFlags(*who);
  refreshLinks(st);
  for (BattleSide* side : {st.playerSide.get(), st.enemySide.get()}) {
    // The pointer and the id tell of the same battler and hold for one turn, so they are cleared
    // together.
    side->expFollowMe = nullptr;
    side->expFollowMeId.reset();
  }
}

// A battler in the middle of a move, under an encore or bound to a move by its item does not use the chosen one.
static void forceLockedMove(BattleAction& row, const Gen3Battler& who, const Gen3BattleState& st) {
  const int choice = who.choicedMove.value_or(0);
  // The order of these tests is the order of precedence: a locked move beats an encore, and an
  // encore beats the item. 0 as `choice` means that no move is bound.
  if (who.expLockedMove) {
    row.move = *who.expLockedMove;
  } else if (who.expEncoreMove && who.expEncoreTurns.value_or(0) > 0) {
    row.move = *who.expEncoreMove;
  } else if (choice && row.move != choice && row.move != BattleAction::STRUGGLE && held::has(who, held::CHOICE_BAND, st)) {
    for (int slot = 1; slot <= Creature::MOVES; ++slot)
      if (who.move(slot) == choice) {
        // Without PP for the bound move the chosen one stays. The first slot with that move
        // decides either way, and the slot is set along with the move so that both name the same
        // one.
        if (!who.pp() || who.pp()->get(slot).whole(1) > 0) {
          row.move = choice;
          row.slot = slot;
        }
        break;
      }
  }
}

// For a move the position must be filled, as its battler is dereferenced. The marks are reset on
// the copy, whatever the chosen action carries.
static Ref<BattleAction> rowOf(const Gen3BattleState& st, int position, const BattleAction& action) {
  auto row = make<BattleAction>(action);
  row->battler = position;
  row->user = sideOf(position);
  row->done = row->finished = false;
  if (row->kind != "move") return row;
  forceLockedMove(*row, *st.at(position), st);
  // Looked up only after a forced move has replaced the chosen one, or the target type would
  // belong to the wrong move.
  const MoveRow* move = st.env->moves.find(row->move);
  row->targetType = move ? move->target : 0;
  return row;
}

// Rage ends with any other move.
static void endRage(Gen3Battler& who, const BattleAction& action) {
  // A locked move counts before the action. Anything but a move counts as move 0, so a switch or
  // an item ends Rage too.
  if (who.expLockedMove.value_or(action.kind == "move" ? action.move : 0) != RAGE) who.rage = false;
}

// --- the order

static Value seenByMods(const BattleEnv& env, const BattleAction& row) {
  return row.kind == "move" ? env.names->moveView(row.move) : nullptr;
}
static Value nameOf(const BattleEnv& env, const BattleAction& row) { return row.kind == "move" ? env.names->moveName(row.move) : Value(); }

// True if `first` goes before `second`. Both rows need a battler that is present. A tie draws a
// random number, so the same question asked twice can get two answers.
static bool actsFirst(Adapter& adapter, const BattleAction& first, const BattleAction& second, bool invertTie = false) {
  const Gen3BattleState& st = adapter.st;
  const BattleEnv& env = *st.env;
  Gen3Battler &one = *st.at(*first.battler), &other = *st.at(*second.battler);
  auto priority = [&](const BattleAction& row) {
    // Actions other than moves, and moves without a row, have priority 0.
    const MoveRow* move = row.kind == "move" ? env.moves.find(row.move) : nullptr;
    return move ? move->priority : 0;
  };
  auto usual = [&] {
    if (priority(first) != priority(second)) return priority(first) > priority(second);
    const int speed = speedOf(one, adapter), others = speedOf(other, adapter);
    // Speed matters only at equal priority: priority 1 at speed 20 goes before priority 0 at speed
    // 200. At equal speed a draw of 0 puts `first` in front, or a draw of 1 if `invertTie` is set.
    return speed != others ? speed > others : (adapter.roll(0, 1) == 1) == invertTie;
  };
  if (!env.mods.wantsHook(events::Hook::BattleTurnOrder)) return usual();
  const Value arguments[] = {Ref<Gen3Battler>(&one), seenByMods(env, first), Ref<Gen3Battler>(&other), seenByMods(env, second),
                             table({{"battle", Ref<Gen3BattleState>(&adapter.st)},
                                    {"rng", events::rngValue(*st.rng)},
                                    {"playerMove", nameOf(env, first)},
                                    {"enemyMove", nameOf(env, second)},
                                    {"firstId", int(one.id)},
                                    {"secondId", int(other.id)}})};
  // The usual order is passed as a function and not as a result, so its tie is drawn only if it is
  // really called.
  return env.mods
      .call(
          events::Hook::BattleTurnOrder, [&](Args) { return Results(usual()); }, arguments)[0]
      .truthy();
}

// Rows for positions 2 and 0 give `turnOrder` {2, 0}, and `expTurnOrder` 1 for position 2 and 2
// for position 0: it counts from 1.
static void storeTurnOrder(Gen3BattleState& st, const TurnRows& rows) {
  st.turnActions = rows;
  st.turnOrder.clear();
  for (const Ref<BattleAction>& row : rows) {
    st.turnOrder.push_back(*row->battler);
    if (row->kind != "switch") st.dezToSwitchInto[size_t(*row->battler)].reset();  // of a switch that another action has replaced
    st.at(*row->battler)->expTurnOrder = int(st.turnOrder.size());
  }
}

// "Focus punch" is announced before the turn begins.
static void noteFocusPunch(Gen3BattleState& st, const BattleAction& row) {
  const MoveRow* move = row.kind == "move" ? st.env->moves.find(row.move) : nullptr;
  Gen3Battler& who = *st.at(*row.battler);
  // Only appends, so the caller has to clear the list first. A battler that is asleep or locked
  // into a move is not announced.
  if (move && move->effect == Effect::FOCUS_PUNCH && !who.expLockedMove && who.status != "SLP") st.focusPunchSetup.emplace_back(&who);
}

// --- the plan

TurnRows planTurnActions(Adapter& adapter, const std::array<Ref<BattleAction>, 4>& chosen) {
  Gen3BattleState& st = adapter.st;
  st.chosen = chosen;
  beginTurn(st);

  // Indexed by position. A row that stays null has no battler or no action and takes no part in
  // the turn.
  std::array<Ref<BattleAction>, 4> rows;
  st.focusPunchSetup.clear();
  for (int position = 0; position < 4; ++position) {
    Ref<BattleAction>& row = rows[size_t(position)];
    if (!st.at(position)) continue;
    if (st.absent[size_t(position)]) {
      // An absent battler gets a row that is already finished, whatever was chosen for it, so it
      // still has its place in the order.
      row = make<BattleAction>();
      row->kind = "nothing";
      row->battler = position;
      row->user = sideOf(position);
      row->finished = true;
    } else if (const Ref<BattleAction>& action = chosen[size_t(position)]) {
      row = rowOf(st, position, *action);
    } else {
      continue;
    }
    endRage(*st.at(position), *row);
    noteFocusPunch(st, *row);
  }

  TurnRows order;
  auto take = [&](int position) {
    if (rows[size_t(position)]) order.push_back(rows[size_t(position)]);
  };
  // When position 0 runs, the rows stay in order of position and no random number is drawn.
  if (rows[0] && rows[0]->kind == "run") {
    for (int position = 0; position < 4; ++position) take(position);
    storeTurnOrder(st, order);
    return order;
  }
  auto early = [&](int position) {
    const Ref<BattleAction>& row = rows[size_t(position)];
    return row && (row->kind == "bag" || row->kind == "switch" || row->kind == "item");
  };
  // Bags, switches and items come first, in `battlerOrder`, and are never compared with each
  // other. The others follow in the same order, which is where their sorting starts.
  for (int position : battlerOrder(st))
    if (early(position)) take(position);
  // Index of the first row to be sorted. With one switch and three moves it is 1, and the pairs
  // compared are (1,2), (1,3) and (2,3).
  const size_t sorted = order.size();
  for (int position : battlerOrder(st))
    if (!early(position)) take(position);

  // Pairs are exchanged, as on the cartridge. Which pairs are compared must not change: each tie draws a random number.
  if (order.size() >= sorted + 2) {
    // Drawn before the comparisons. Moving it would shift the random numbers that ties and later
    // draws get.
    st.randomTurnNumber = adapter.roll(0, 65535);
    for (size_t i = sorted; i + 1 < order.size(); ++i)
      for (size_t j = i + 1; j < order.size(); ++j)
        if (!actsFirst(adapter, *order[i], *order[j])) std::swap(order[i], order[j]);
  }
  storeTurnOrder(st, order);
  return order;
}

TurnPlan planTurnFromActions(Adapter& adapter, Ref<BattleAction> player, Ref<BattleAction> enemy) {
  Gen3BattleState& st = adapter.st;
  if (!player) player = playerAction(st, 1, 1);
  if (!enemy) enemy = enemyAction(adapter);
  // Only positions 0 and 1 have an action here; the plan has no leading action.
  if (st.isDouble) return {planTurnActions(adapter, {player, enemy})};
  beginTurn(st);
  endRage(*st.at(0), *player);
  endRage(*st.at(1), *enemy);
  st.focusPunchSetup.clear();

  const Ref<BattleAction> own = rowOf(st, 0, *player), others = rowOf(st, 1, *enemy);
  for (const Ref<BattleAction>& row : {own, others})
    if (row->kind == "move") row->target = oppositeOf(*row->battler);
  // In a safari battle the foe can run or watch, and nothing else.
  if (st.safari && others->kind != "run") others->kind = "watch";

  TurnPlan plan;
  if (st.safari || own->kind != "move") {
    // The stored order counts both battlers, the player first, although the plan holds only the
    // foe's row. The leading action is the player's action itself and not its copy.
    storeTurnOrder(st, {own, others});
    plan = {{others}, player};
  } else {
    bool first = false;
    // A foe's switch or item goes before the player's move without a comparison, so it draws no
    // random number.
    if (others->kind != "switch" && others->kind != "item") {
      st.randomTurnNumber = adapter.roll(0, 65535);
      // With `linkSeatSwap` a tie is read the other way round, so that a draw of 1 puts the player
      // first.
      first = actsFirst(adapter, *own, *others, linkSeatSwap(st));
    }
    plan.rows = first ? TurnRows{own, others} : TurnRows{others, own};
    storeTurnOrder(st, plan.rows);
    noteFocusPunch(st, *own);
    noteFocusPunch(st, *others);
  }
  // Needed after a leading action: `storeTurnOrder` has also put the player's copy into
  // `turnActions`, and this takes it out again. `turnOrder` still names both.
  st.turnActions = plan.rows;
  return plan;
}

// --- the planned actions

bool actionRunnable(const Gen3BattleState& st, const BattleAction& row) {
  // A row without a battler is judged by position 0, and the mask keeps the index from 0 to 3.
  return row.runnable() && !st.absent[size_t(row.battler.value_or(0) & 3)];
}

void cancelPendingAction(Gen3BattleState& st, int position) {
  // The row is marked and not erased, so the list keeps its length while it is being run. Rows
  // already done stay as they are.
  for (const Ref<BattleAction>& row : st.turnActions)
    if (row->battler == position && !row->done) row->finished = true;
}

bool isPursuit(const Gen3BattleState& st, int move) {
  const MoveRow* row = st.env->moves.find(move);
  // The effect is tested as well as the number, so another move with the same effect counts.
  return move == PURSUIT || (row && row->effect == Effect::PURSUIT);
}

// --- the end

bool hasLivingMons(const Gen3BattleState& st, Side side) {
  int last = int((side == Side::Player ? st.playerParty : st.foeParty)->length());
  // With a party of 6 and a `playerHalf` of 3, slots 1 to 3 are looked at; without one, the whole
  // party.
  if (side == Side::Player) last = std::min(last, st.playerHalf.value_or(last));
  for (int slot = 1; slot <= last; ++slot)
    if (const Ref<Creature> dez = partyDez(st, side, slot); dez && dez->able()) return true;
  return false;
}

std::string_view checkEnd(Adapter& adapter) {
  Gen3BattleState& st = adapter.st;
  // Once over, the result stands, whatever happens to the parties afterwards.
  if (st.over) return st.result;
  // The search for living creatures reads the parties, so what the battlers have gone through must
  // be written back first.
  for (int position = 0; position < (st.isDouble ? 4 : 2); ++position)
    if (st.at(position)) syncBattlerToParty(st, *st.at(position));
  const bool theirs = hasLivingMons(st, Side::Enemy);
  if (!hasLivingMons(st, Side::Player))
    st.result = st.link && !theirs ? "draw" : "lose";
  else if (!theirs)
    st.result = "win";
  else
    return {};
  st.over = true;
  return st.result;
}

}  // namespace gen3
