// `TradeLedger`: what became of each trade. A side that lost its line at the worst moment asks later, and gets the answer the other one
// got.
#pragma once

#include "core/persistence_fs.hpp"

namespace links {

class TradeLedger {
 public:
  static constexpr const char* FILE = "relay/trades.tdat";
  static constexpr size_t MOST = 4096, EACH = 256;  // then the oldest are forgotten; each: of those who begin from one place
  static constexpr int64_t KEPT = 30 * 24 * 60 * 60;

  TradeLedger() = default;  // remembers as long as it lives
  TradeLedger(core::PersistenceFs& files, std::function<int64_t()> wall);

  // "commit" once both sides have come with the same digest, "abort" when they differ or one stays away, "open" until then. Only who knows
  // the key hears more than "unknown". `from`: where he who says so is; empty: here.
  std::string offer(std::string_view id, std::string_view key, std::string_view digest, double now, std::string_view from = {});
  std::string ask(std::string_view id, std::string_view key, double now);
  bool knows(std::string_view id) const { return trades_.contains(id); }

 private:
  static constexpr double PATIENCE = 30;
  struct Side {
    std::string key, digest;
  };
  struct Trade {
    std::vector<Side> sides;
    std::string is = "open", from = {};
    double since = 0;
    int64_t at = 0;
  };
  void forgetOldest(std::string_view from);  // empty: of all
  static void expire(Trade& trade, double now);
  static std::string answer(const Trade& trade, std::string_view key);
  void read();
  void keep();

  core::PersistenceFs* files_ = nullptr;
  std::function<int64_t()> wall_ = [] { return int64_t(0); };
  std::map<std::string, Trade, std::less<>> trades_;
  std::deque<std::string> order_;  // in which they came
};

}  // namespace links
