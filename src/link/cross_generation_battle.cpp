/*
 * Runs the same `Match` on both machines from one table, the same parties and the link's seed, so
 * only choices and digests have to travel during the battle. `update` drives everything: `greet`
 * until there is a match, then `playRound`, `compareDigests` and the checks for an end. `choose`
 * just stores and sends a choice, which the next `update` plays. A machine without a seat watches,
 * taking the messages of both players.
 */
#include "link/cross_generation_battle.hpp"

#include "base/logger.hpp"

namespace links {

static constexpr int COMMON = 2;  // the generation whose table both use

XGen::XGen(std::shared_ptr<Link> link, Home home) : link_(std::move(link)), home_(std::move(home)) {}

// The first result stays; later calls do nothing. `tell` is false where no goodbye is due: the
// battle was played out, the other side said goodbye, or the link is closed.
void XGen::end(std::string_view result, std::string_view why, bool tell) {
  if (!result_.empty()) return;
  result_ = result;
  why_ = why;
  if (!why.empty()) Logger::info("[g3u] %s", why_);
  if (tell) link_->send(wire::bye(why));
}

// --- before the first turn: the table, then both parties

void XGen::greet() {
  if (!table_ && home_.generation == COMMON && !watches()) {
    const auto built = NeutralTable::build(OldRules::of(home_.data, COMMON));
    // The table is packed and read back, so this side also plays with what reading yields, and a
    // table that can't be read is never sent.
    const auto checked = built ? NeutralTable::read(built->packed(), COMMON) : built;
    if (!checked) {
      Logger::warn("[g3u] no table: %s", checked.error());
      return end("draw", "bad_table");
    }
    table_ = *checked;
    link_->send(wire::table(*table_));
  } else if (!table_) {
    const Ref<Table> said = link_->take("g3u_table");
    if (!said) return;
    const auto read = wire::readTable(said, COMMON);
    if (!read) return end("draw", "bad_table");
    table_ = *read;
  }
  // For a watcher `seat()` is 0, so `party_` must be the party of seat 0. The party taken further
  // down is then the other player's.
  if (!party_ && watches()) {
    const Ref<Table> first = link_->take("g3u_party", 0);
    const auto read = first ? wire::readParty(first, *table_) : fail("");
    if (first && !read) return end("draw", "bad_party");
    if (!first) return;
    party_ = *read;
  }
  if (!party_) {  // both machines build it from the same message
    const Ref<Table> message = wire::party(matchParty(*home_.party, home_.data, *table_));
    const auto own = wire::readParty(message, *table_);
    if (!own) {
      Logger::warn("[g3u] the own party can't take part: %s", own.error());
      return end("draw", "bad_party");
    }
    party_ = *own;
    link_->send(message);
  }
  const Ref<Table> said = link_->take("g3u_party");
  if (!said) return;
  const auto theirs = wire::readParty(said, *table_);
  if (!theirs) return end("draw", "bad_party");
  Match::Options options{.seed = link_->seed().value_or(0)};
  for (int seat : {0, 1}) {
    // `this->` is needed because the loop variable hides the method `seat()`.
    options.parties[size_t(seat)] = seat == this->seat() ? *party_ : *theirs;
    if (const Link::Player* player = link_->player(seat)) options.names[size_t(seat)] = player->name;
  }
  match_ = std::make_unique<Match>(*table_, options);
}

// --- turn by turn

std::vector<MatchAction> XGen::choices() {
  if (!match_ || own_ || !result_.empty() || watches()) return {};
  return match_->legalActions(seat());
}

void XGen::choose(const MatchAction& action) {
  own_ = action;
  // A replacement belongs to the current turn, an action to the one that follows: at turn 3 they
  // are sent with 3 and 4. `read` expects the same numbers and refuses others.
  link_->send(match_->phase() == Match::Phase::Replace ? wire::replace(match_->turn(), action.slot)
                                                       : wire::action(match_->turn() + 1, action));
}

void XGen::leave() {
  // The forfeit goes out before the goodbye. The other machine plays rounds before it looks for a
  // goodbye, so it can still play this one if its own choice is made.
  if (match_ && match_->phase() == Match::Phase::Choose && !own_ && !watches()) choose({MatchAction::Forfeit});
  end(match_ ? "lose" : "draw", "quit");
}

Result<MatchAction> XGen::read(const Ref<Table>& said, bool replaces) const {
  if (replaces) {
    const auto pick = wire::readReplace(said);
    return pick && pick->turn == match_->turn() ? Result<MatchAction>(MatchAction{MatchAction::Switch, pick->slot}) : fail("illegal");
  }
  const auto turn = wire::readAction(said);
  return turn && turn->turn == match_->turn() + 1 ? Result<MatchAction>(turn->action) : fail("illegal");
}

Result<Match::Events> XGen::playRound() {
  const int own = seat(), other = 1 - own;
  if (match_->phase() == Match::Phase::Init) return match_->start();
  const bool replaces = match_->phase() == Match::Phase::Replace;
  for (int seat : {own, other}) {
    std::optional<MatchAction>& action = seat == own ? own_ : theirs_;
    // A player's own choice comes from `choose`, never from the link, while a watcher reads both
    // seats. In the replace phase a side that needs no replacement isn't asked.
    if (action || (seat == own && !watches()) || (replaces && !match_->needsReplacement(seat))) continue;
    const Ref<Table> said = link_->take(replaces ? "g3u_replace" : "g3u_action", seat);
    if (!said) continue;
    const auto chosen = read(said, replaces);
    if (!chosen || !match_->isLegal(seat, *chosen)) return fail("illegal");
    action = *chosen;
  }
  // Empty events mean that a choice which is due is still missing.
  if ((!own_ && (!replaces || match_->needsReplacement(own))) || (!theirs_ && (!replaces || match_->needsReplacement(other))))
    return Match::Events();

  std::array<MatchAction, 2> actions;
  if (own_) actions[size_t(own)] = *own_;
  if (theirs_) actions[size_t(other)] = *theirs_;
  // Cleared before the round is played, so that `choices` can offer the next ones. The waiting
  // time also starts again here.
  own_.reset();
  theirs_.reset();
  asked_ = now_;
  auto events = replaces ? match_->replace({actions[0].slot, actions[1].slot}) : match_->submit(actions);
  if (events) return events;
  Logger::warn("[g3u] %s", events.error());
  return fail("error");
}

void XGen::compareDigests() {
  if (watches()) return;
  for (; !match_->hash(sentDigests_).empty(); ++sentDigests_) link_->send(wire::hash(sentDigests_, match_->hash(sentDigests_)));
  // Digests are compared strictly in order, and only for turns this machine has played itself.
  // With 3 sent and 1 compared, the next message must be for turn 1; a faster machine's digests
  // stay in the link until then.
  while (comparedDigests_ < sentDigests_) {
    const Ref<Table> said = link_->take("g3u_hash");
    if (!said) return;
    const auto theirs = wire::readHash(said);
    if (!theirs || theirs->turn != comparedDigests_) return end("draw", "illegal");
    if (theirs->hash != match_->hash(comparedDigests_)) return end("draw", "desync");
    ++comparedDigests_;
  }
}

// After a "timeout" either side may be the one that took too long.
std::string_view XGen::resultAfterBye(std::string_view why) {
  if (why == "quit") return "win";
  if (why != "timeout") return "draw";
  // No open choice means that the other side was the one to wait for. With a choice open, more
  // than 150 of the 300 seconds make this side the late one; below that it is a draw.
  return choices().empty() ? "win" : waited() > MAX_WAIT / 2 ? "lose" : "draw";
}

// The order matters: choices that have arrived are played and digests compared before a goodbye or
// a closed link can end the battle.
Match::Events XGen::update(double now) {
  if (!result_.empty()) return {};
  now_ = now;
  if (!asked_) asked_ = now;
  if (!match_) greet();
  Match::Events events;
  if (match_ && match_->phase() != Match::Phase::Over) {
    auto happened = playRound();
    if (!happened) {
      end("draw", happened.error());
      return events;
    }
    events = std::move(*happened);
  }
  if (match_) compareDigests();
  if (!result_.empty()) return events;

  // Waits a moment for the last digests, to compare them too.
  if (match_ && match_->phase() == Match::Phase::Over) {
    // The time runs from the last round played, so this waits less than five seconds, and not at
    // all once the link is closed.
    if (comparedDigests_ < sentDigests_ && link_->isOpen() && waited() < LAST_DIGEST_WAIT) return events;
    const std::optional<int> winner = match_->outcome()->winner;
    end(!winner ? "draw" : *winner == seat() ? "win" : "lose", "", false);
    return events;
  }
  if (watches() && (link_->count("g3u_action") || link_->count("g3u_replace"))) return events;  // choices made before the players left
  if (const Ref<Table> said = link_->take("g3u_bye")) {
    const auto why = wire::readBye(said);
    end(!why || !match_ ? "draw" : resultAfterBye(*why), why ? *why : "illegal", false);
  } else if (!link_->isOpen() && events.empty()) {
    end("draw", link_->reason(), false);
  } else if (waited() > MAX_WAIT && !watches()) {
    // The side that still has a choice open when time runs out loses. Watchers don't time out.
    end(!match_ ? "draw" : choices().empty() ? "win" : "lose", "timeout");
  }
  return events;
}

}  // namespace links
