// During a link battle: exchanging choices, time limits, and comparing digests after every turn.
#include "gen3/battle/battle.hpp"
#include "link/link_battle.hpp"

namespace links {

using gen3::BattleAction, gen3::BattleHash;

// --- messages of a choice

static Ref<Table> encodeAction(const BattleAction* action) {
  // No action is sent as a bare "move" without slot or target, and decodeAction leaves those
  // fields empty on the other side.
  auto body = table({{"kind", action ? action->kind : "move"}});
  if (!action) return body;
  auto put = [&](const char* name, std::optional<int> value) {
    if (value) body->set(name, *value);
  };
  put("slot", action->slot);
  put("target", action->target);
  put("itemId", action->itemId);
  put("partySlot", action->partySlot);
  // Struggle without a slot travels as text, and decodeAction clears the slot when it reads that.
  // With a slot the move goes out as it is.
  if (action->kind == "move")
    body->set("move", action->move == BattleAction::STRUGGLE && !action->slot ? Value("STRUGGLE") : Value(action->move));
  return body;
}

static Ref<BattleAction> decodeAction(const Value& body) {
  auto action = make<BattleAction>();
  // A field that is missing or is not a number stays empty, just as encodeAction leaves out what
  // is not set.
  auto number = [&](const char* name) { return body[name].isNumber() ? std::optional(body[name].whole()) : std::nullopt; };
  if (const Value kind = body["kind"]; kind.isText()) action->kind = kind.text();
  action->slot = number("slot");
  action->target = number("target");
  action->itemId = number("itemId");
  action->partySlot = number("partySlot");
  if (body["move"] == "STRUGGLE") action->slot.reset();
  return action;
}

// Sends a choice at most once per turn: turn_ holds the last turn sent, and a repeated or older
// one is ignored.
void LB::sendChoice(int turn, const Choice& own) {
  const auto to = openLink();
  if (turn <= turn_ || !to || watched_) return;
  checkpoint(turn - 1);  // a desync found there ends the battle
  // The checkpoint sends this turn's digest before the choice, which peerAhead relies on. It may
  // also have ended the battle, and then nothing more may go out.
  if (!started_) return;
  turn_ = turn;
  choseAt_ = now();
  if (own.empty()) return;  // all of this player's creatures have fainted: only the partner goes on
  Ref<Table> message;
  // A double battle always sends a list, even for one action. The other modes send the first
  // action alone.
  if (mode == DOUBLE) {
    auto both = list();
    for (const Ref<BattleAction>& action : own) both->append(encodeAction(action.get()));
    message = table({{"kind", "list"}, {"actions", both}});
  } else {
    message = encodeAction(own.front().get());
  }
  message->set("type", "game3_battle_action");
  message->set("turn", turn);
  to->send(message);
}

void LB::sendSwitch(int slot) {
  choseAt_ = now();
  if (const auto to = openLink(); to && !watched_) to->send(table({{"type", "game3_battle_switch"}, {"slot", slot}}));
}

// --- receiving

// In a battle of two the peer always has place 1.
int LB::senderIndex(const Table& message) const { return mode == MULTI || watched_ ? message.get("seat").whole() & 3 : 1; }

void LB::pump() {
  // The last link is kept after link() stops returning it, so messages that arrived before the
  // connection closed can still be read.
  if (const auto up = link()) lastLink_ = up;
  if (!lastLink_) return;
  // A copy of its own keeps the link alive through the loops, even if a reader changes lastLink_.
  const std::shared_ptr<Link> from = lastLink_;
  static constexpr std::pair<const char*, void (LB::*)(const Table&)> READERS[] = {{"game3_battle_action", &LB::receiveChoice},
                                                                                   {"game3_battle_switch", &LB::receiveSwitch},
                                                                                   {"game3_battle_hash", &LB::receiveHash},
                                                                                   {"game3_battle_outcome", &LB::receiveOutcome}};
  for (const auto& [type, reader] : READERS)
    while (const Ref<Table> message = from->take(type)) (this->*reader)(*message);
  // Read after the other types, so choices and outcomes that arrived together with the forfeit are
  // already stored.
  if (const Ref<Table> message = from->take("forfeit"); message && !watched_) receiveForfeit(*message);
  checkHashes();
}

void LB::receiveForfeit(const Table& message) {
  const std::string reason = plainName(message.get("reason").text(), 64);
  note("peer forfeited: %s", reason);
  if (reason != "timeout") {
    // In a battle of four a forfeit by the partner loses the battle for this player too.
    stop_ = Stop{isOnSameSide(senderIndex(message)) ? "lose" : "win", "peer_forfeit", ""};
    return;
  }
  // A peer claims that a player took too long. It is believed only if that player was slow here as well.
  const int of = mode == MULTI ? message.get("of").whole() & 3 : playerNumber();
  // A player's own slowness is measured from the last choice, another's from the start of the
  // wait, and only for the seat awaited here. Half of MAX_WAIT is enough, because this machine may
  // have begun to wait later than the one that reported. A claim that fails the test ends in a
  // draw.
  const bool own = of == playerNumber(), slow = (own || of == awaited_) && now() - (own ? choseAt_ : waitsSince_) > MAX_WAIT / 2;
  stop_ = Stop{!slow ? "draw" : own || isOnSameSide(of) ? "lose" : "win", "timeout", game_.strings("Nobody chose for\ntoo long.")};
}

// Has to be called regularly: the clock is set back whenever the battle is not waiting for a link
// choice or switch, so only one unbroken wait counts.
void LB::endIfPeerSilent() {
  const gen3::BattlePhase phase = game_.battle->phase();
  const bool waits = phase == gen3::BattlePhase::LinkWait || phase == gen3::BattlePhase::LinkSwitch;
  if (!waits) waitsSince_ = now();
  if (now() - waitsSince_ <= MAX_WAIT || stop_) return;
  // This machine may have been paused just as long, and the choice may have arrived meanwhile.
  const size_t seat = size_t(awaited_ & 3);
  // If the awaited answer is already here, the battle can go on and nobody is reported.
  if (phase == gen3::BattlePhase::LinkSwitch ? !switches_[seat].empty() : choices_[seat].contains(turn_)) return;
  // `of` names the silent seat, which the others need in a battle of four to tell who has lost.
  if (const auto to = openLink()) to->send(table({{"type", "forfeit"}, {"reason", "timeout"}, {"of", awaited_}}));
  stop_ = Stop{isOnSameSide(awaited_) ? "lose" : "win", "timeout", game_.strings("Nobody chose for\ntoo long.")};
}

// A choice cannot be replaced once the peer may have seen ours, and no player can be two turns ahead.
void LB::receiveChoice(const Table& message) {
  const int turn = message.get("turn").whole(), seat = senderIndex(message);
  const bool list = message.get("kind") == "list" || !message.get("actions").isNone();
  if (turn < 1 || turn > LAST_TURN) return;
  // Turns from one seat must rise. If turn_ is 4, a choice for turn 6 is still accepted and one
  // for 7 is a protocol error. A spectator may receive turns far ahead, so only the first test
  // applies there.
  if (turn <= lastChoice_[size_t(seat)] || (!watched_ && turn > turn_ + 2)) return protocolError("action");
  lastChoice_[size_t(seat)] = turn;
  // The entry is made before the actions are read, so even an empty list counts as an answer for
  // this turn.
  Choice& choice = choices_[size_t(seat)][turn];
  if (!list) return choice.push_back(decodeAction(Ref<Table>(const_cast<Table*>(&message))));
  const Value actions = message.get("actions");
  // Reads at most 3 actions and stops at the first gap.
  for (int i = 1; i <= 3 && actions[i].isTable(); ++i) choice.push_back(decodeAction(actions[i]));
}

void LB::receiveSwitch(const Table& message) {
  // Switches carry no turn number and are used in the order they arrive. Once the queue is full,
  // further ones are dropped.
  const size_t most = watched_ ? LAST_TURN : 64;
  auto& queue = switches_[size_t(senderIndex(message))];
  if (queue.size() < most) queue.push_back(message.get("slot").whole(1));
}

// Returns null while the choice is missing, and notes the seat in awaited_ so that endIfPeerSilent
// knows whom to report. Reading does not use the choice up.
const LB::Choice* LB::choice(int seat, int turn) {
  pump();
  const auto& turns = choices_[size_t(seat & 3)];
  const auto at = turns.find(turn);
  if (at == turns.end()) awaited_ = seat;
  return at == turns.end() ? nullptr : &at->second;
}

// Unlike choice(), this removes what it returns, so each switch must be asked for only once.
std::optional<int> LB::replacement(int seat) {
  pump();
  auto& queue = switches_[size_t(seat & 3)];
  if (queue.empty()) {
    awaited_ = seat;
    return std::nullopt;
  }
  const int slot = queue.front();
  queue.pop_front();
  return slot;
}

// A peer sends a turn's hash just before it chooses for the next turn.
bool LB::peerAhead(int seat, int turn) {
  pump();
  // A later hash proves the same, and so does an outcome, after which no further hash need follow.
  return lastHash_[size_t(seat & 3)] >= turn || outcomes_[size_t(seat & 3)];
}

void LB::beginSpectatedTurn(int turn) {
  // A spectator never gets past the first check in sendChoice, so the digest for the finished turn
  // is made here.
  checkpoint(turn - 1);
  turn_ = turn;
}

// --- detecting a desync

void LB::checkpoint(int turn) {
  const gen3::Gen3BattleState* st = game_.battle->running();
  // Each turn is recorded once. The first turn has none before it, so checkpoint(0) does nothing.
  if (turn < 1 || history.contains(turn) || !st) return;
  BattleHash hash = BattleHash::of(*st, chance_ ? chance_->drawn : 0);
  // Sent before the comparison below, so the peer receives this digest even if that comparison
  // ends the battle.
  if (const auto to = openLink(); to && !watched_) {
    auto parts = table();
    for (size_t i = 0; i < hash.parts.size(); ++i) parts->set(BattleHash::PARTS[i], hash.parts[i]);
    to->send(table({{"type", "game3_battle_hash"}, {"turn", turn}, {"value", hash.value()}, {"parts", parts}}));
  }
  if (!keepsRaw) hash.raw = {};
  history.emplace(turn, std::move(hash));
  // The peer's digest for this turn may have come first and been waiting for this one.
  checkHashes();
}

void LB::receiveHash(const Table& message) {
  const int turn = message.get("turn").whole(), seat = senderIndex(message);
  if (turn < 1 || turn > LAST_TURN || hashes_[size_t(seat)].size() > LAST_TURN) return;
  PeerHash hash{.value = std::string(message.get("value").text())};
  for (size_t i = 0; i < hash.parts.size(); ++i) hash.parts[i] = message.get("parts")[BattleHash::PARTS[i]].text();
  hashes_[size_t(seat)].insert_or_assign(turn, std::move(hash));
  // The highest turn is kept, so an older hash arriving late cannot make the peer seem behind.
  lastHash_[size_t(seat)] = std::max(lastHash_[size_t(seat)], turn);
}

void LB::checkHashes() {
  if (state != State::Battle || !started_) return;
  for (int seat = 0; seat < SEATS; ++seat) {
    auto& theirs = hashes_[size_t(seat)];
    for (auto at = theirs.begin(); at != theirs.end();) {
      const auto own = history.find(at->first);
      // The peer is ahead: its hash stays until this machine has reached the same turn.
      if (own == history.end()) {
        ++at;
        continue;
      }
      const PeerHash hash = std::move(at->second);
      // Removed before the comparison, so each hash is judged once.
      at = theirs.erase(at);
      if (hash.value == own->second.value()) continue;
      // Finds the first part that differs. If the totals differ but every part is equal, the
      // component is reported as "state".
      const auto [mine, other] = std::ranges::mismatch(own->second.parts, hash.parts);
      const bool named = mine != own->second.parts.end();
      const std::string_view part = named ? BattleHash::PARTS[size_t(mine - own->second.parts.begin())] : "state";
      if (endReason != "desync" && game_.runtime.wants(events::Event::LinkDesync))
        game_.runtime.emit(events::Event::LinkDesync, table({{"turn", own->first},
                                                             {"component", part},
                                                             {"localHash", named ? *mine : own->second.value()},
                                                             {"remoteHash", named ? *other : hash.value},
                                                             {"fatal", true},
                                                             {"seat", seat}}));
      // Leaves both loops at once, as desync() may have ended the battle and the remaining hashes
      // no longer matter.
      return desync(own->first, part, seat);
    }
  }
}

void LB::desync(int turn, std::string_view component, std::optional<int> seat) {
  if (endReason == "desync" || !started_) return;
  // Set before linkEnd, because the handler in start() reads it to tell a spectator's error from a
  // normal end. It also makes a second call return at once.
  endReason = "desync";
  note("desync turn %s component=%s seat=%s", turn, component, seat ? Value(*seat) : Value());
  const std::string line = game_.strings("Link desync! %s differs. Are both games the same version and mods?", component);
  // If the battle does not take the ending, it is finished from here. started_ is read again
  // because linkEnd may already have closed the battle.
  if (!game_.battle->linkEnd("draw", line, "desync") && started_) finish("draw");
}

}  // namespace links
