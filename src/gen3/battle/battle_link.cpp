// Linked battles: every machine runs the whole battle with the same random numbers, and only the players' choices are sent. What is
// received is not trusted.
#include "gen3/battle/battle_run.hpp"
#include "gen3/battle/commands.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/battle/turn_plan.hpp"

namespace gen3 {

// Once this turns false in mid-battle, waiting phases don't hang: `stepLinkTurn` goes back to the
// command phase and `stepLinkSwitch` takes its fallback slot.
bool BattleRun::isLinked() const { return st->link && battle.link && battle.link->isActive(); }

// Without a link no position is remote. With one, odd positions are; a spectator treats all four
// as remote, and in a multi battle so is the partner's, because only `linkOwn` is played here.
bool BattleRun::isRemote(int position) const {
  return isLinked() && (position % 2 || st->spectate || (st->multi && st->linkOwn != position));
}

// With two players the seat is the side: positions 0 and 2 give seat 0, 1 and 3 give seat 1.
int BattleRun::seatOf(int position) const { return st->multi ? st->linkSeatOf[size_t(position)] : position % 2; }

// --- a turn

void BattleRun::sendTurn(const std::array<Row, 4>& own) {
  // One entry for each battler this machine commands, in the order of positions; the receiver
  // compares that number with its own. A double battle has two entries, of which one may be null;
  // in a multi battle the partner's position is left out.
  LinkBattle::Choice choice;
  for (int position : {0, 2}) {
    Row action = own[size_t(position)];
    if (st->multi) {
      if (!action || position != st->linkOwn) continue;
      // A copy, because the target is renumbered from local positions to seats for sending. The
      // row in `own` keeps its local numbers and is the one this machine plays.
      action = make<BattleAction>(*action);
      if (action->target) action->target = st->linkSeatOf[size_t(*action->target & 3)];
    }
    if (position == 0 || st->isDouble) choice.push_back(action);
  }
  // The rows and the phase are set before sending: the send may end the battle, and a later
  // assignment would overwrite the ending phase.
  sentActions_ = own;
  phase = BattlePhase::LinkWait;
  battle.link->sendChoice(st->turn, choice);
  if (!isEnding()) stepLinkTurn();
}

// A choice is missing. Ends the battle if it can't come any more.
void BattleRun::checkMissingChoice(int seat, int turn, std::string_view component) {
  LinkBattle& peers = *battle.link;
  // Nothing happens if the link is open and the peer is not ahead: the phase stays as it is, and
  // the next step asks again.
  if (!peers.linkOpen()) {
    peers.peerDropped();
    return;
  }
  if (peers.peerAhead(seat, turn) && !isEnding()) peers.protocolError(component);
}

void BattleRun::stepLinkTurn() {
  if (!isLinked()) {
    phase = BattlePhase::Command;
    return;
  }
  LinkBattle& peers = *battle.link;
  const int turn = st->turn;
  std::vector<std::vector<int>> players;  // the positions of each player
  if (st->multi) {
    for (int position = 0; position < 4; ++position)
      if (st->isPresent(position) && isRemote(position)) players.push_back({position});
  } else {
    players.push_back(st->isDouble ? std::vector{1, 3} : std::vector{1});
  }
  // All choices must be there before one is used up. If one of two players is late, the other's
  // choice stays stored and `sentActions_` is untouched, so the whole step can be repeated.
  for (const auto& fighters : players) {
    const int seat = seatOf(fighters.front());
    const bool there = peers.choice(seat, turn);
    if (isEnding()) return;
    if (!there) return checkMissingChoice(seat, turn, "action");
  }
  std::array<Row, 4> actions = std::exchange(sentActions_, {});
  for (const auto& fighters : players) {
    const int seat = seatOf(fighters.front());
    // Copied, so that it outlives `forget`, which comes before the choice is checked.
    const LinkBattle::Choice choice = *peers.choice(seat, turn);
    peers.forget(seat, turn);
    if (isEnding() || !acceptChoice(choice, fighters, actions)) return;
  }

  // Running comes before everything else that was chosen this turn. Positions 0 and 2 are this
  // side, 1 and 3 the other.
  auto runs = [&](size_t position) { return actions[position] && actions[position]->kind == "run"; };
  if (const bool own = runs(0) || runs(2), theirs = runs(1) || runs(3); own || theirs) return endByRunning(own, theirs);
  phase = BattlePhase::Actions;
  if (st->isDouble)
    resolveDoubleTurn(actions);
  else
    resolveTurn(actions[0], actions[1]);
}

// False: the choice was invalid, and the battle has ended.
bool BattleRun::acceptChoice(const LinkBattle::Choice& choice, std::span<const int> positions, std::array<Row, 4>& actions) {
  if (choice.size() != positions.size()) {
    battle.link->protocolError("action");
    return false;
  }
  for (size_t i = 0; i < positions.size(); ++i) {
    const int position = positions[i];
    // An empty position has no action, so its entry is ignored. For a battler that is present, a
    // null entry counts as invalid.
    if (!st->isPresent(position)) continue;
    const Row action = choice[i] ? validatedAction(*choice[i], position) : nullptr;
    if (!action) {
      battle.link->protocolError("action");
      return false;
    }
    if (action->kind == "switch") {
      const int slot = action->slot.value_or(0);
      // A value from `canSwitch` means that something holds the battler, as in `foeFlees`. A
      // missing slot becomes 0 and has to pass `canComeIn` like any other.
      if (!canComeIn(position, slot) || canSwitch(*adapter, *st->at(position))) {
        battle.link->protocolError("switch");
        return false;
      }
      if (st->isDouble) st->dezToSwitchInto[size_t(position)] = slot;
    }
    actions[size_t(position)] = action;
  }
  return true;
}

// The received action; null: it is not possible. The move itself is taken from this machine's own record of the battler.
BattleRun::Row BattleRun::validatedAction(const BattleAction& sent, int position) const {
  // A locked action wins over whatever was sent. Otherwise "run" and "switch" take over just the
  // kind and slot, a move is rebuilt here, and any other kind leaves the action null, which the
  // caller treats as a protocol error.
  Row action = lockedAction(position);
  if (!action && (sent.kind == "run" || sent.kind == "switch")) {
    action = make<BattleAction>();
    action->kind = sent.kind;
    action->slot = sent.slot;
  } else if (!action && sent.kind == "move") {
    // A slot out of range counts as the first: 9 becomes 1. No slot, or a slot without a move,
    // leads to Struggle.
    const std::optional<int> slot = sent.slot && (*sent.slot < 1 || *sent.slot > Creature::MOVES) ? 1 : sent.slot;
    const int move = slot ? st->at(position)->move(*slot) : 0;
    action =
        move ? BattleAction::use(position, move, slot, sent.target) : BattleAction::use(position, BattleAction::STRUGGLE, {}, sent.target);
    if (action->target) {
      // `& 3` keeps the index within the four positions. In a two-player battle the sender sees
      // itself on the even side, so a target from an odd position is turned round; one from the
      // first seat, as a spectator gets it, stands.
      const int target = *action->target & 3;
      action->target = st->multi ? st->linkLocalOf[size_t(target)] : position % 2 ? oppositeOf(target) : target;
    }
  }
  if (action) {
    // Set here for locked actions too, so a choice can't act for another battler.
    action->battler = position;
    action->user = sideOf(position);
  }
  return action;
}

void BattleRun::endByRunning(bool own, bool theirs) {
  // Seen from this machine: both run, "draw"; only this side, "run"; only the others, "win". The
  // text for an own escape is that of a loss.
  const char* result = own && theirs ? "draw" : own ? "run" : "win";
  st->over = true;
  st->result = result;
  st->endReason = "link_run";
  midTurn_ = false;
  end(result);
  show.ui.push(linkEndText(own ? "lose" : result, true));
}

// --- replacements

bool BattleRun::canComeIn(int position, int slot) const {
  const std::vector<int> slots = switchCandidates(*st, position);
  return std::ranges::find(slots, slot) != slots.end();
}

void BattleRun::awaitSwitch(int position, int otherwise, std::function<void(int slot)> then) {
  // Without a link `then` runs within this call; otherwise it may run now or in a later step, so
  // nothing after the call may count on the switch.
  if (!isLinked()) return then(otherwise);
  awaitedSwitch_ = AwaitedSwitch{.position = position, .otherwise = otherwise, .then = std::move(then)};
  phase = BattlePhase::LinkSwitch;
  stepLinkSwitch();
}

void BattleRun::stepLinkSwitch() {
  if (!awaitedSwitch_) return;
  const int position = awaitedSwitch_->position;
  int slot = awaitedSwitch_->otherwise;
  if (isLinked()) {
    const std::optional<int> chosen = battle.link->replacement(seatOf(position));
    if (isEnding()) return;
    if (!chosen) return checkMissingChoice(seatOf(position), st->turn, "switch");
    if (!canComeIn(position, *chosen)) return battle.link->protocolError("switch");
    slot = *chosen;
  }
  // Taken out and cleared before the call, because `then` may wait for another switch; a reset
  // afterwards would wipe that one.
  const auto then = std::move(awaitedSwitch_->then);
  awaitedSwitch_.reset();
  then(slot);
}

// --- spectators, who see the battle from the first seat

void BattleRun::stepSpectator() {
  if (!isLinked()) return;
  LinkBattle& peers = *battle.link;
  // The turn number is raised only when the choices have come, so the spectator asks for the next
  // one: at `st->turn` 4 it waits for turn 5.
  const int turn = st->turn + 1;
  if (st->multi) {
    for (int position = 0; position < 4; ++position) {
      if (!st->isPresent(position)) continue;
      const bool there = peers.choice(seatOf(position), turn);
      if (isEnding()) return;
      if (!there) return checkMissingChoice(seatOf(position), turn, "action");
    }
  } else {
    // Only the first seat is looked at here, since its battlers fill the near side. `stepLinkTurn`
    // waits for the second seat.
    const LinkBattle::Choice* first = peers.choice(0, turn);
    if (isEnding()) return;
    if (!first) return checkMissingChoice(0, turn, "action");
  }
  peers.beginSpectatedTurn(turn);
  if (isEnding()) return;
  // Cleared before `acceptChoice`, which writes the first seat's rows and switch slots into them.
  sentActions_ = {};
  st->dezToSwitchInto = {};
  if (!st->multi) {
    const LinkBattle::Choice choice = *peers.choice(0, turn);
    peers.forget(0, turn);
    constexpr int OWN[] = {0, 2};
    if (isEnding() || !acceptChoice(choice, std::span(OWN, st->isDouble ? 2 : 1), sentActions_)) return;
  }
  // Now `st->turn` equals `turn`, the number under which `stepLinkTurn` looks for the remaining
  // choices.
  ++st->turn;
  phase = BattlePhase::LinkWait;
  stepLinkTurn();
}

}  // namespace gen3
