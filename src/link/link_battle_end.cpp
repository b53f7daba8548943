// The end of a link battle: comparing its outcome with the other machines, reporting it, and the player's records.
#include "base/guard.hpp"
#include "gen3/battle/battle.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/session/field_port.hpp"
#include "link/link_battle.hpp"

namespace links {

using gen3::Gen3Session;

// Opponents kept in the list, and the highest value of any counter.
static constexpr int RECORDS = 5, MAX_RESULTS = 9999;

int LB::outcomeCode(std::string_view result) {
  static constexpr std::pair<std::string_view, int> CODES[] = {{"win", WON},       {"lose", LOST}, {"whiteout", LOST},
                                                               {"blackout", LOST}, {"draw", DREW}, {"run", RAN}};
  for (const auto& [word, code] : CODES)
    if (word == result) return code;
  // An unknown word counts as a draw.
  return DREW;
}
std::string_view LB::outcomeWord(int code) { return code == WON ? "win" : code == DREW ? "draw" : "lose"; }
// Running away is recorded as a loss. This also keeps codes within 1 to 3, which
// `updateWinRecords` needs for its table.
static int recordedOutcome(int code) { return code == LB::RAN ? int(LB::LOST) : code; }

// --- comparing outcomes

void LB::receiveOutcome(const Table& message) {
  // A peer may finish first. Its outcome then waits here until `finish` has set the own one and
  // compares again.
  outcomes_[size_t(senderIndex(message))] = PeerOutcome{message.get("outcome").whole()};
  compareOutcomes();
}

void LB::compareOutcomes() {
  if (!outcome) return;
  for (int seat = 0; seat < SEATS; ++seat) {
    auto& theirs = outcomes_[size_t(seat)];
    // Marks the entry as it reads it, so that each outcome is compared once though this runs after
    // every arrival.
    if (!theirs || std::exchange(theirs->compared, true)) continue;
    const int other = theirs->outcome;
    const bool together = mode == MULTI && seat % 2 == playerNumber() % 2;
    // Partners must share a result, with running equal to losing; opponents must have opposite
    // ones. If this player won, the other must have lost or run; if this player lost or ran, the
    // other must have won. A mismatch is noted and changes nothing.
    const bool agrees = together          ? recordedOutcome(*outcome) == recordedOutcome(other)
                        : *outcome == WON ? other == LOST || other == RAN
                                          : other == (*outcome == DREW ? int(DREW) : int(WON));
    if (!agrees) note("outcome mismatch seat=%s mine=%s theirs=%s", seat, *outcome, other);
  }
}

bool LB::peerDone() const {
  const bool told = std::ranges::any_of(outcomes_, [](const auto& theirs) { return theirs.has_value(); });
  return told || (game_.battle->state() && game_.battle->state()->over);
}

bool LB::peerDropped() {
  if (!started_) return false;
  if (watched_) {
    const auto end = outcomes_.begin() + players();
    // All players have finished, yet the battle here still wants more from them, so it has gone a
    // different way from theirs.
    if (std::all_of(outcomes_.begin(), end, [](const auto& theirs) { return theirs.has_value(); })) {
      protocolError("stream");
      return true;
    }
  }
  // An earlier reason stays. It is set before the battle ends because `finish` does not save a
  // drained battle that has one.
  if (endReason.empty()) endReason = "peer_dropped";
  if (game_.battle->isActive()) {
    if (game_.hud) game_.hud->closeMenus();
    game_.battle->abort("draw");
  } else {
    finish("draw");
  }
  if (!watched_ && callbacks_.closeLink) callbacks_.closeLink("peer_dropped");
  return true;
}

void LB::report(std::string_view word) {
  // The current link may be gone by now, so the last one is asked as well.
  const bool arranged = arena_ || (lastLink_ && lastLink_->relay()) || (link() && link()->relay());
  if (reported_ || watched_ || !arranged) return;
  reported_ = true;
  note("report %s", word);
}

// --- after the battle

// The battle as mods see it: both parties in their final state.
static Value partyAfter(const gen3::Gen3BattleState& st, gen3::Side side) {
  // Battlers still in place are written back to their party first. Steps of two stay on one side,
  // such as 1 and 3. The deep copy keeps mods away from the battle's own tables.
  for (int position = int(side); position < 4; position += 2)
    if (st.isPresent(position)) gen3::syncBattlerToParty(st, *st.at(position));
  return deepCopy(side == gen3::Side::Player ? st.playerParty : st.foeParty);
}

void LB::finish(std::string_view result) {
  // Several paths can lead here for one battle; only the first gets through.
  if (!std::exchange(started_, false)) return;
  Ref<Table> ended;
  // Collected now, while the battle's state is at hand, but emitted at the very end, when
  // `outcome` and `state` are final.
  if (const gen3::Gen3BattleState* st = game_.battle->state(); st && game_.runtime.wants(events::Event::LinkBattleEnded))
    ended = table({{"result", result},
                   {"myParty", partyAfter(*st, gen3::Side::Player)},
                   {"theirParty", partyAfter(*st, gen3::Side::Enemy)},
                   {"peerName", peer.name},
                   {"role", playerNumber() == 0 ? "host" : "guest"}});
  rules_.clear();
  outcome = outcomeCode(result);
  // Comes before the save below, so that the save contains the new records.
  if (!offField()) updateWinRecords(recordedOutcome(*outcome));
  const bool open = linkOpen();
  if (open) openLink()->send(table({{"type", "game3_battle_outcome"}, {"outcome", *outcome}, {"turn", turn_}}));
  // Saves when the link is still open, or when it closed only after a peer had finished and
  // nothing cut the battle short. After a dropped peer nothing is saved here.
  if (!offField() && (open || (drained_ && endReason.empty()))) saveAfterwards();
  report(outcomeWord(*outcome));
  // Takes in what peers sent in the meantime. The comparison after it covers outcomes that came
  // before the own one was known.
  pump();
  compareOutcomes();
  state = State::Done;
  if (ended) game_.runtime.emit(events::Event::LinkBattleEnded, ended);
}

void LB::saveAfterwards() {
  // A failed save is only logged, so the rest of `finish` still runs.
  if (const auto saved = guard([&] { return game_.saveGame(); }); !saved)
    base::Logger::error("[link] post-battle save failed: %s", saved.error());
}

// --- win and loss records

static int clampResults(const Value& number) { return std::clamp(number.whole(), 0, MAX_RESULTS); }
// Clamped before and after adding: -3 becomes 0 and then 1, while 9999 stays 9999. A damaged count
// thus cannot overflow.
static void increment(Table& record, const Value& field) { record.set(field, clampResults(clampResults(record.get(field)) + 1)); }

static void recordOpponent(Gen3Session& session, const LinkPlayerInfo& peer, const char* field) {
  if (!session.linkBattleRecords.isTable()) session.linkBattleRecords = list();
  Table& records = *session.linkBattleRecords.table();
  std::vector<Ref<Table>> kept;
  // Entries that are not tables are left out of the rebuilt list.
  for (int i = 1; i <= int(records.length()); ++i)
    if (records.get(i).isTable()) kept.emplace_back(records.get(i).table());
  auto battles = [](const Ref<Table>& r) {
    return clampResults(r->get("wins")) + clampResults(r->get("losses")) + clampResults(r->get("draws"));
  };
  // Sorted by battles fought, most first, so that the last entry is the one to give up. Name and
  // trainer id must both match for an opponent to count as known.
  std::ranges::stable_sort(kept, std::greater(), battles);
  auto at = std::ranges::find_if(
      kept, [&](const Ref<Table>& r) { return r->get("name") == peer.name && r->get("trainerId").whole() == peer.trainerId; });
  if (at == kept.end()) {  // replaces the opponent met least often
    // With totals 9, 4, 4, 2 and 1, the entry with 1 goes, and the new opponent takes the fifth
    // place.
    if (kept.size() >= RECORDS) kept.resize(RECORDS - 1);
    kept.push_back(table({{"name", peer.name}, {"trainerId", peer.trainerId}, {"wins", 0}, {"losses", 0}, {"draws", 0}}));
    at = kept.end() - 1;
  }
  increment(**at, field);
  // The new result may move the opponent up; equal totals keep their order.
  std::ranges::stable_sort(kept, std::greater(), battles);
  auto sorted = list();
  for (const Ref<Table>& record : kept) sorted->append(record);
  session.linkBattleRecords = sorted;
}

// `code` must be 1, 2 or 3, as it picks the row by `code - 1`. The session learns the outcome of
// every battle, but battles of four and those in the union room leave the counters alone.
void LB::updateWinRecords(int code) {
  struct Row {
    const char *record, *card, *oldStat;
    int stat;
  };
  static constexpr Row ROWS[] = {{"wins", "linkBattleWins", "linkBattleWins", 23},
                                 {"losses", "linkBattleLosses", "linkBattleLosses", 24},
                                 {"draws", nullptr, "linkBattleDraws", 25}};
  if (!game_.session) return;
  Gen3Session& session = *game_.session;
  session.battleOutcome = code;
  if (mode == MULTI || unionRoom_) return;
  const Row& row = ROWS[code - 1];
  // Draws have no field on the trainer card.
  if (row.card) {
    if (!session.trainerCard.isTable()) session.trainerCard = table();
    increment(*session.trainerCard.table(), row.card);
  }
  if (!session.gameStats) session.gameStats = table();
  Table& stats = *session.gameStats;
  // Moves a count kept under its name to its number: with "linkBattleWins" at 12 and nothing under
  // 23, 23 gets 12 and then rises to 13. If the number already has a count, that one stands and
  // the named one is cleared.
  if (const Value old = stats.get(row.oldStat); stats.get(row.stat).isNone() && !old.isNone()) stats.set(row.stat, old);
  stats.set(row.oldStat, {});
  increment(stats, row.stat);
  recordOpponent(session, peer, row.record);
}

}  // namespace links
