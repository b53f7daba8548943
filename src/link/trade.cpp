/*
 * Takes a trade from the choice of two creatures to a settled save. Offers and agreements travel
 * over the link; once both sides have agreed to the same digest, the trade is written into the
 * journal, and only then is the relay asked for its decision. `settleTrade` applies that decision,
 * saves, and removes the entry last, so a failure at any point leaves something to resume from.
 * `InterruptedTrades` takes up such entries after a save was loaded and ends them through the same
 * function.
 */
#include "link/trade.hpp"

#include "base/json.hpp"
#include "base/logger.hpp"
#include "base/save_serializer.hpp"
#include "gen3/battle/battle_hash.hpp"
#include "link/relay.hpp"
#include "save/save_data.hpp"
#include "save/staged_file.hpp"

namespace links {

// --- the journal

TradeJournal::TradeJournal(core::Game& game) : fs_(game.services.persistence) {
  // The name must end in ".tdat", as five characters are cut unchecked: "a.tdat" gives
  // "a_trade.tdat".
  const std::string save = game.services.saves->saveFilename();
  file_ = save.substr(0, save.size() - std::string_view(".tdat").size()) + "_trade.tdat";
}

// Lists count from 1, and the first index without a table ends the reading. Without a readable
// record the result is empty.
std::vector<Value> TradeJournal::entries() const {
  const auto reading = save::StagedFile(fs_, file_).read();
  std::vector<Value> all;
  for (int i = 1; reading.record && reading.record->get("entries")[i].isTable(); ++i) all.push_back(reading.record->get("entries")[i]);
  return all;
}

Result<> TradeJournal::write(const Ref<Table>& entries) const {
  const save::StagedFile file(fs_, file_);
  // An empty journal is no file at all, so the last `remove` deletes it.
  if (!entries->length()) {
    file.remove();
    return Result<>();
  }
  const auto text = SaveSerializer::encode(table({{"entries", entries}}));
  return text ? file.write(*text) : fail(text.error());
}

Result<> TradeJournal::add(const Ref<Table>& entry) const {
  auto all = list();
  for (const Value& known : entries()) all->append(known);
  all->append(entry);
  return write(all);
}

// Writes back all entries but this one; an unknown id changes nothing.
Result<> TradeJournal::remove(const Value& id) const {
  auto left = list();
  for (const Value& known : entries())
    if (!(known["id"] == id)) left->append(known);
  return write(left);
}

// A new game that was never saved: a file there, and the trades beside it, are still those of the game before it.
static bool isUnsaved(core::Game& game) {
  // While this is true, callers must not act on the journal, because its entries belong to another
  // game's creatures.
  save::SaveData& saves = *game.services.saves;
  if (!game.services.persistence.getInfo(saves.saveFilename())) return true;
  return game.save && game.save->size() && saves.previousFileDiffers(*game.save);
}

void settleTrade(TradeHome& home, const TradeJournal& journal, const Value& entry, std::string_view is, std::function<void(bool)> settled) {
  const Value sent = entry["sent"], got = entry["got"];
  // Recognises a trade that was applied before the program stopped. After a commit `got` is here
  // and `sent` is gone; with an unknown outcome `sent` was kept, so only `got` counts.
  const bool unknown = is == "unknown", done = home.has(got) && (unknown || !home.has(sent));  // already settled
  // May run long after this function has returned, at the end of an animation. So it holds copies
  // of the journal and the id, while `home` must live until then. If saving fails, the entry stays
  // and the trade can be settled again.
  auto close = [&home, journal, id = entry["id"], settled](bool happened) {
    if (happened)
      if (auto saved = home.save(); !saved) {
        Logger::warn("[link] a trade is not saved yet: %s", saved.error());
        return settled(false);
      }
    if (auto removed = journal.remove(id); !removed) Logger::warn("[link] %s", removed.error());
    settled(true);
  };
  if (is == "abort") return close(false);
  if (done) return close(true);  // the exchange is made already; only saving may have failed
  // If an animation starts, it calls `close` at its end. An unknown outcome has none, since
  // nothing is given away.
  if (!unknown && home.show(sent, got, [close] { close(true); })) return;
  if (home.exchange(sent, got, unknown))
    close(true);
  else
    settled(false);
}

// --- choosing and agreeing

static std::string textOf(const Value& packed) { return Json::encode(packed).value_or(""); }

// Seat 0's creature comes first on both machines. If seat 0 gives A and seat 1 gives B, both hash
// A, B and the number, and the results can be compared.
std::string Trade::digest() const {
  const bool first = link_->seat() == 0;
  return gen3::fnv(textOf(first ? own : theirs) + textOf(first ? theirs : own) + number());
}

// Contains a nonce of both sides, as the same two creatures may be traded again and again.
std::string Trade::number() const { return link_->seat() == 0 ? nonce_ + theirNonce_ : theirNonce_ + nonce_; }

void Trade::offer(int place) {
  if (state != State::Choosing) return;
  // The journal is ignored for an unsaved game, whose own trades cannot be in it.
  if (!isUnsaved(game_) &&
      !TradeJournal(game_).entries().empty()) {  // a creature that is being traded must not be offered to another player as well
    notice = game_.strings("An earlier trade\nis not over yet.");
    return;
  }
  own = home->pack(place);
  // Each offer gets a new nonce, so that a refusal of an earlier one can be told apart.
  nonce_ = randomHex(4);
  // The peer agreed to what was shown before, not to this creature.
  theyAgree = false;
  notice.clear();
  link_->send(table({{"type", "trade_pick"}, {"dez", own}, {"nonce", nonce_}}));
}

void Trade::agree() {
  if (state != State::Choosing) return;
  if (own.isNone() || theirs.isNone()) {
    notice = game_.strings(own.isNone() ? "First choose whom\nyou give away." : "The other player\nmust still choose.");
    return;
  }
  // The peer's agreement may come before or after this; `update` goes on when both are there.
  state = State::Agreed;
  link_->send(table({{"type", "trade_yes"}, {"digest", digest()}}));
}

// A pick without a creature means leaving; `receiveMessages` on the other side then clears both
// choices.
void Trade::leaveTable(Link& link) { link.send(table({{"type", "trade_pick"}})); }

// Picks are read before agreements. The other way round, an agreement sent right after a pick
// would be compared with the digest of the old creature and be lost.
void Trade::receiveMessages() {
  while (const Ref<Table> pick = link_->take("trade_pick")) {
    if (pick->get("dez").isNone()) {  // the peer has left the table, and does not know this offer when coming back
      if (!own.isNone()) notice = game_.strings("The other player\nleft the table.");
      own = theirs = {};
      theyAgree = false;
      state = State::Choosing;
      continue;
    }
    theirNonce_ = pick->get("nonce").text();  // part of the trade's id, which the relay would refuse with any other characters
    // Eight hex digits, as `offer` makes them with four random bytes.
    const bool plain = theirNonce_.size() == 8 && theirNonce_.find_first_not_of("0123456789abcdef") == std::string::npos;
    const auto fits = plain ? home->canReceive(pick->get("dez")) : fail("");
    // A creature that cannot come here counts as not chosen, so `agree` refuses to go on.
    theirs = fits ? pick->get("dez") : Value();
    notice = fits ? "" : fits.error();
    if (!fits) {
      std::string why = fits.error();
      std::ranges::replace(why, '\n', ' ');
      link_->send(table({{"type", "trade_no"}, {"nonce", theirNonce_}, {"why", why}}));
    }
    theyAgree = false;
    state = State::Choosing;  // an agreement holds only for the creatures shown
  }
  while (const Ref<Table> no = link_->take("trade_no")) {
    // If the player offers A and then B, the late refusal of A carries A's nonce and must not
    // clear B.
    if (own.isNone() || !(no->get("nonce") == nonce_)) continue;  // refers to an earlier choice
    notice = plainName(no->get("why").text(), 120);
    own = {};
    state = State::Choosing;
  }
  while (const Ref<Table> yes = link_->take("trade_yes")) theyAgree = !own.isNone() && !theirs.isNone() && yes->get("digest") == digest();
}

void Trade::update() {
  if (state == State::Settling || state == State::Over) return;
  // While the relay decides, the peer's messages stay unread: they could change `own` and
  // `theirs`, from which the digest in each question is computed.
  if (state != State::Deciding) receiveMessages();
  if (state == State::Agreed && theyAgree) begin();
  if (state == State::Deciding) {
    const auto told = client_.trades.find(entry_->get("id").text());
    // "open" means that there is no decision yet, so the question is repeated, at most once a
    // second.
    if (told != client_.trades.end() && told->second != "open") return applyDecision(std::string(told->second));
    if (const double now = game_.services.clock.now(); now - asked_ >= 1) {
      asked_ = now;
      client_.ask(table({{"op", "trade"}, {"id", entry_->get("id")}, {"key", entry_->get("key")}, {"digest", digest()}}));
    }
  }
  // Once the relay is deciding, the peer's departure no longer matters; only losing the relay
  // itself ends the waiting. The journal's entry stays, and `InterruptedTrades` can finish the
  // trade later.
  if (!link_->isOpen() && notice.empty() && (state != State::Deciding || client_.state() != Client::State::Online)) {
    notice = state == State::Deciding ? game_.strings("The line was cut.\nThe trade goes on\vonce you are back.")
                                      : game_.strings("The other player\nis gone.");
    state = State::Over;
  }
}

// From here on only the relay decides how it ends.
void Trade::begin() {
  // Both machines build the same `id` from the match and the two nonces, but each draws a `key` of
  // its own.
  entry_ = table({{"id", match_ + number()},
                  {"key", randomHex(16)},
                  {"sent", own},
                  {"got", theirs},
                  {"at", double(game_.services.clock.wall())},
                  {"relay", client_.address().text()}});
  // A game without a save of its own is saved first; otherwise the next start would take the entry
  // for another game's and ignore it.
  auto written = isUnsaved(game_) ? home->save() : Result<>();  // the journal is of use only beside a save
  if (written) written = TradeJournal(game_).add(entry_);
  if (!written) {  // tell the waiting peer
    notice = written.error();
    own = theirs = {};
    state = State::Choosing;
    return;
  }
  // Lets the first question go out without the usual pause.
  asked_ = 0;
  state = State::Deciding;
}

void Trade::applyDecision(const std::string& is) {
  const std::string came = home->nameOf(theirs);
  // Keeps `update` idle while an animation runs. The callback uses `this`, so the trade must
  // outlive it; afterwards the players can choose again.
  state = State::Settling;
  settleTrade(*home, TradeJournal(game_), entry_, is, [this, is, came](bool settled) {
    notice = is == "abort" ? game_.strings("Nothing was traded.")
             : settled     ? game_.strings("%s came to you!", came) + home->arrivalNotice
                           : game_.strings("The trade could not\nbe saved yet.");
    own = theirs = {};
    theyAgree = false;
    state = State::Choosing;
  });
}

// --- interrupted trades

void InterruptedTrades::loadEntries(core::Game& game, std::unique_ptr<TradeHome> home) {
  entries_ = isUnsaved(game) ? std::vector<Value>() : TradeJournal(game).entries();
  game_ = &game;
  home_ = std::move(home);
}

// The entry may be dated in the future if the clock was wrong.
double InterruptedTrades::age() const { return std::abs(double(game_->services.clock.wall()) - entries_.front()["at"].number()); }

std::string InterruptedTrades::relay() const {
  // After that time the named relay is no longer insisted on, and whichever one the client has may
  // answer.
  const bool forgotten = entries_.empty() || age() > double(TradeLedger::KEEP_SECONDS);
  return forgotten ? "" : std::string(entries_.front()["relay"].text());
}

// Gives up after a week, if the relay does not answer today either: until then the player can neither trade nor use the boxes.
bool InterruptedTrades::shouldGiveUp(double now) {
  constexpr double WEEK = 7 * 24 * 60 * 60, MINUTE = 60;
  // Any other state of the connection starts the minute anew.
  if (client_.state() != Client::State::Error) silentSince_.reset();
  // An entry eight days old is given up after more than a minute of errors; one three days old
  // goes on waiting.
  if (client_.state() != Client::State::Error || age() <= WEEK) return false;
  if (!silentSince_) silentSince_ = now;
  return now - *silentSince_ > MINUTE;
}

// Handles one entry at a time, the oldest first. Giving up is checked before the connection,
// because it applies just when the client is not online.
void InterruptedTrades::update(double now) {
  if (entries_.empty() || !home_->isFree()) return;
  const Value entry = entries_.front();
  const std::string asked = relay();
  const bool elsewhere = !asked.empty() && asked != client_.address().text();
  if (!elsewhere && shouldGiveUp(now)) return end("unknown");
  if (client_.state() != Client::State::Online) return;
  const auto told = client_.trades.find(entry["id"].text());
  if (told == client_.trades.end() || told->second == "open") {
    if (now - asked_ < 1) return;
    asked_ = now;
    return client_.ask(table({{"op", "trade?"}, {"id", entry["id"]}, {"key", entry["key"]}}));
  }
  // That relay cannot know the trade, so its answer settles nothing. The entry is dropped from
  // memory only and stays in the journal for the next loading.
  if (told->second == "unknown" && elsewhere) {  // another relay answered
    entries_.erase(entries_.begin());
    return;
  }
  end(std::string(told->second));
}

void InterruptedTrades::end(const std::string& is) {
  const Value entry = entries_.front();
  if (is == "commit" || is == "unknown") game_->notice = game_->strings("A trade has ended: %s is here.", home_->nameOf(entry["got"]));
  // Removed before settling, so that the next `update` does not settle it again during an
  // animation. If settling fails, the journal still has it.
  entries_.erase(entries_.begin());
  settleTrade(*home_, TradeJournal(*game_), entry, is, [](bool settled) {
    if (!settled) Logger::warn("[link] a trade waits for room in the boxes");
  });
}

}  // namespace links
