/*
 * Drives a linked battle one step at a time and clears up between battles. While a battle runs,
 * `update` first takes in the peers' messages, then looks for silent peers, a requested stop and a
 * closed link, in that order, so that messages which came before the link closed still count. The
 * constructor hooks the object into the game's battle, and the destructor unhooks it. `reset`
 * forgets everything, `resetBattle` only what belongs to one battle.
 */
#include "link/link_battle.hpp"

#include "gen3/battle/battle.hpp"

namespace links {

LB::LB(gen3::Game& game, Callbacks callbacks)
    : game_(game), callbacks_(std::move(callbacks)), rules_(*game.kivvet, game.battle->env().moves) {
  game.battle->link = this;
  game.battle->env().unionRoomTrainerClass = [this] { return unionRoomTrainerClass(); };
}

LB::~LB() {
  rules_.clear();
  // Another `LB` may have taken the place in the meantime; its hooks must stay.
  if (!game_.battle || game_.battle->link != this) return;
  game_.battle->link = nullptr;
  game_.battle->env().unionRoomTrainerClass = {};
}

void LB::keepLine(std::string line) {
  constexpr size_t LINES = 64;
  base::Logger::info("[link3] %s", line);
  log.push_back(std::move(line));
  if (log.size() > LINES) log.erase(log.begin());
}

std::shared_ptr<Link> LB::openLink() const {
  std::shared_ptr<Link> up = link();
  return up && up->isOpen() ? up : nullptr;
}

// A spectator sees the battle from seat 0. After the link has gone, `lastLink_` still tells the
// seat.
int LB::playerNumber() const {
  const std::shared_ptr<Link> up = link() ? link() : lastLink_;
  return watched_ || !up ? 0 : up->seat();
}

bool LB::linkOpen() { return openLink() != nullptr; }

bool LB::update() {
  switch (state) {
    case State::Off:
    case State::Done:
      return false;
    case State::Linkup:
      if (const auto up = link(); up && up->isReady()) state = State::Seat;
      return true;
    case State::Seat:
    case State::Setup:
      return true;
    case State::ArenaSetup:
      stepArena();
      return true;
    case State::SpectateSetup:
      stepSpectator();
      return true;
    case State::Battle:
      break;
  }
  pump();
  if (watched_) return state == State::Battle;
  endIfPeerSilent();
  // The exchange empties `stop_` first, so one request ends the battle once.
  if (const auto stop = std::exchange(stop_, {}); stop && game_.battle->isActive()) {
    endReason = stop->why;
    game_.battle->linkEnd(stop->result, stop->line, stop->why);
  }
  // The steps above may have ended the battle, hence the second look at `state`. If a peer has
  // already told its outcome, the battle plays on to its own end, and `drained_` lets `finish`
  // save after it.
  if (state == State::Battle && !linkOpen()) {
    if (peerDone())
      drained_ = true;
    else
      peerDropped();
  }
  return state == State::Battle;
}

// Clears what the last battle left. Setups and seats of the next one may have arrived already and stay.
void LB::resetBattle() {
  const auto up = link();
  for (const char* type : {"game3_battle_action", "game3_battle_switch", "game3_battle_hash", "game3_battle_outcome", "forfeit"})
    while (up && up->seat() >= 0 && up->take(type)) {  // a spectator needs all of these messages
    }
  for (size_t seat = 0; seat < SEATS; ++seat) {
    choices_[seat].clear();
    switches_[seat].clear();
    hashes_[seat].clear();
  }
  lastChoice_ = lastHash_ = {};
  outcomes_ = {};
  setups_ = {};
  seated_.clear();
  history.clear();
  turn_ = 0;
  setupSent_ = reported_ = drained_ = false;
  lastLink_ = nullptr;
  unpacked_ = nullptr;
  packed_ = {};
  team_ = {};
  outcome.reset();
  stop_.reset();
  seed_.reset();
  endReason.clear();
  rules_.clear();
}

// Also clears the party, seed and handler, so a new start must call this before it stores its own.
void LB::reset() {
  state = State::Off;
  mode = SINGLE;
  seat_ = 0;
  peer = {};
  unionRoom_ = started_ = false;
  arena_.reset();
  watched_.reset();
  onResult_ = {};
  resetBattle();
}

}  // namespace links
