#include "link/trade_ledger.hpp"

namespace links {

std::string TradeLedger::offer(std::string_view id, std::string_view key, std::string_view digest, double now) {
  if (id.size() > 40 || key.size() != 32 || digest.size() != 8) return "unknown";
  Trade& trade = trades_.try_emplace(std::string(id), Trade{.since = now}).first->second;
  expire(trade, now);
  const bool known = std::any_of(trade.sides.begin(), trade.sides.end(), [&](const Side& side) { return side.key == key; });
  if (!known && trade.sides.size() < 2) trade.sides.push_back({std::string(key), std::string(digest)});
  if (trade.is == "open" && trade.sides.size() == 2) trade.is = trade.sides[0].digest == trade.sides[1].digest ? "commit" : "abort";
  return answer(trade, key);
}

std::string TradeLedger::ask(std::string_view id, std::string_view key, double now) {
  auto at = trades_.find(id);
  if (at == trades_.end()) return "unknown";
  expire(at->second, now);
  return answer(at->second, key);
}

void TradeLedger::expire(Trade& trade, double now) {
  if (trade.is == "open" && now - trade.since > PATIENCE) trade.is = "abort";
}

std::string TradeLedger::answer(const Trade& trade, std::string_view key) {
  for (const Side& side : trade.sides)
    if (side.key == key) return trade.is;
  return "unknown";
}

}  // namespace links
