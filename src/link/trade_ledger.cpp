/*
 * Settles each trade between two sides and keeps the outcome, so that both hear the same. `offer`
 * and `ask` go through `find`, which creates the entry, makes room for it and ends a wait that has
 * lasted too long. A trade starts as "open" and becomes "commit" or "abort"; the settled ones are
 * written to a file, which the next start reads back. `trades_` and `order_` hold the same ids and
 * must change together.
 */
#include "link/trade_ledger.hpp"

#include "base/logger.hpp"
#include "base/save_serializer.hpp"
#include "link/relay.hpp"
#include "save/staged_file.hpp"

namespace links {

TradeLedger::TradeLedger() : name_(randomHex(4)) {}

TradeLedger::TradeLedger(core::PersistenceFs& files, std::string_view address, int port, std::function<int64_t()> wall) : TradeLedger() {
  files_ = &files;
  wall_ = std::move(wall);
  std::string place = std::to_string(port);
  // Of these two only one can have the port, and who plays on this machine finds either; any other address may have it as well.
  if (address != "127.0.0.1" && address != "0.0.0.0") place = std::string(address) + "-" + place;
  std::ranges::replace(place, ':', '_');
  file_ = "relay/trades-" + place + ".tdat";
  read();
  // The name is stored before any id can begin with it. If that fails, the ledger goes on in
  // memory under a fresh name, so it doesn't decide unknown ids that carry the stored one.
  if (!writeFile()) {
    files_ = nullptr;
    name_ = randomHex(4);
  }
}

std::string TradeLedger::offer(std::string_view id, std::string_view key, std::string_view digest, double now, std::string_view from) {
  // Checked before `find`, so a malformed request leaves no entry behind.
  if (id.size() > MAX_ID_LENGTH || key.size() != 32 || digest.size() != 8) return "unknown";
  Trade& trade = find(id, now, from);
  // A side may repeat its offer to hear the state again. Its first digest stays; a different one
  // sent later is ignored.
  const bool known = std::ranges::count(trade.sides, key, &Side::key);
  if (!known && trade.sides.size() == 2) return "unknown";
  if (!known) trade.sides.push_back({std::string(key), std::string(digest)});
  if (trade.is == "open" && trade.sides.size() == 2) {
    trade.is = trade.sides[0].digest == trade.sides[1].digest ? "commit" : "abort";
    if (!writeFile()) trade.is = "abort";  // it must be stored before either side learns of it
  }
  return trade.is;
}

std::string TradeLedger::ask(std::string_view id, std::string_view key, double now, std::string_view from) {
  // An unknown id that begins with this ledger's name passes. `find` then creates an entry without
  // sides, and the asker gets "abort".
  if (!knows(id) && !decides(id)) return "unknown";
  Trade& trade = find(id, now, from);
  const bool known = std::ranges::count(trade.sides, key, &Side::key);
  if (!known && trade.sides.size() == 2) return "unknown";
  if (!known) trade.is = "abort";  // this also decides for the other side, which may still ask
  return trade.is;
}

TradeLedger::Trade& TradeLedger::find(std::string_view id, double now, std::string_view from) {
  if (!knows(id)) {
    const auto neighbours = std::ranges::count_if(trades_, [&](const auto& trade) { return !from.empty() && trade.second.from == from; });
    // An address at its limit loses its own oldest trade first, so it can't push out those of
    // others.
    if (size_t(neighbours) >= MAX_PER_ADDRESS) forgetOldest(from);
    if (order_.size() >= MAX_TRADES) forgetOldest({});
    order_.emplace_back(id);
  }
  // An existing entry is left as it is, so `since` stays the time of the first request.
  const auto at = trades_.try_emplace(std::string(id), Trade{.from = std::string(from), .since = now, .at = wall_()}).first;
  Trade& trade = at->second;
  // There is no timer: the wait is tested when somebody calls. A trade begun at 100 is still open
  // at 130 and aborted at 131, even if the second offer arrives just then.
  if (trade.is == "open" && now - trade.since > MAX_WAIT) trade.is = "abort";
  return trade;
}

// There must be a match, since the result is used unchecked. `oldest` points into `order_`, so
// that entry is erased last.
void TradeLedger::forgetOldest(std::string_view from) {
  const auto oldest = std::ranges::find_if(order_, [&](const std::string& id) { return from.empty() || trades_.at(id).from == from; });
  forget(trades_.at(*oldest));
  trades_.erase(*oldest);
  order_.erase(oldest);
}

void TradeLedger::forget(const Trade& trade) {
  // Otherwise a late `ask` would find the id unknown but beginning with the name, and answer
  // "abort" for a trade that was committed. A forgotten abort needs no new name, as the answer
  // would be the same.
  if (trade.is == "commit") name_ = randomHex(4);
}

// --- the stored ledger

void TradeLedger::read() {
  const auto reading = save::StagedFile(*files_, file_).read();
  if (reading.record) {
    const Value name = reading.record->get("name");
    // Set before `take`, which may have to replace it when it drops an old committed trade.
    if (name.text().size() == name_.size() && reading.copy != "bak") name_ = name.text();  // an older copy may lack the last one
    return take(*reading.record);
  }
  // A relay may have moved, and once all of them wrote into one file, and over each other.
  for (const std::string& item : files_->getDirectoryItems("relay"))
    if (item.ends_with(".tdat"))
      if (const auto other = save::StagedFile(*files_, "relay/" + item).read().record) take(*other);
}

void TradeLedger::take(const Table& all) {
  const Value& rows = all.get("trades");
  for (int i = 1; rows[i].isTable() && order_.size() < MAX_TRADES; ++i) {
    const Value row = rows[i];
    // The first entry for an id wins, which matters when several files are merged.
    if (knows(row["id"].text())) continue;
    Trade trade{.is = std::string(row["is"].text("abort")), .at = int64_t(row["at"].number())};
    if (wall_() - trade.at > KEEP_SECONDS) {
      forget(trade);
      continue;
    }
    for (int side = 1; row["sides"][side].isTable(); ++side)
      trade.sides.push_back({std::string(row["sides"][side][1].text()), std::string(row["sides"][side][2].text())});
    order_.emplace_back(row["id"].text());
    trades_.insert_or_assign(order_.back(), std::move(trade));
  }
}

bool TradeLedger::writeFile() {
  if (!files_) return true;
  auto rows = list();
  for (const std::string& id : order_) {
    const Trade& trade = trades_.at(id);
    // Open trades are not stored. After a restart, asking about one under the same name aborts it.
    if (trade.is == "open") continue;
    auto sides = list();
    for (const Side& side : trade.sides) sides->append(list({side.key, side.digest}));
    rows->append(table({{"id", id}, {"is", trade.is}, {"at", double(trade.at)}, {"sides", sides}}));
  }
  files_->createDirectory("relay");
  const auto text = SaveSerializer::encode(table({{"name", name_}, {"trades", rows}}));
  const auto written = text ? save::StagedFile(*files_, file_).write(*text) : Result<>(fail(text.error()));
  if (!written) Logger::warn("relay: trades are not kept: %s", written.error());
  return written.has_value();
}

}  // namespace links
