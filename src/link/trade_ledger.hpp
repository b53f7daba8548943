// `TradeLedger`: what became of each trade. A side that lost its line at the worst moment asks later, and gets the answer the other one
// got.
#pragma once

#include "base/table.hpp"
#include "core/persistence_fs.hpp"

namespace links {

class TradeLedger {
 public:
  static constexpr size_t MOST = 4096, EACH = 256;  // then the oldest are forgotten; each: of those who begin from one place
  static constexpr int64_t KEPT = 30 * 24 * 60 * 60;

  TradeLedger();  // remembers as long as it lives
  // Only the relay that listens there may make it: several may share a folder, and each has a file there.
  TradeLedger(core::PersistenceFs& files, std::string_view address, int port, std::function<int64_t()> wall);

  // "commit" once both sides have come with the same digest, "abort" when they differ or one stays away, "open" until then. Strangers hear
  // "unknown". `from`: where he who says so is; empty: here.
  std::string offer(std::string_view id, std::string_view key, std::string_view digest, double now, std::string_view from = {});
  // For a side that was cut off. If it never got as far as an offer, nothing is traded.
  std::string ask(std::string_view id, std::string_view key, double now, std::string_view from = {});
  bool knows(std::string_view id) const { return trades_.contains(id); }

  // With it the ids of trades begin that this ledger decides: one that it does not know has not happened. It takes another name as soon as
  // it forgets one that has.
  const std::string& name() const { return name_; }
  bool decides(std::string_view id) const { return id.size() <= LONGEST && id.starts_with(name_); }

 private:
  static constexpr double PATIENCE = 30;
  static constexpr size_t LONGEST = 40;  // an id
  struct Side {
    std::string key, digest;
  };
  struct Trade {
    std::vector<Side> sides;
    std::string is = "open", from = {};
    double since = 0;
    int64_t at = 0;
  };
  Trade& find(std::string_view id, double now, std::string_view from);  // a new one, if need be
  void forgetOldest(std::string_view from);                             // empty: of all
  void forget(const Trade& trade);
  void read();
  void take(const Table& all);  // what a file says
  bool keep();

  core::PersistenceFs* files_ = nullptr;
  std::string file_;
  std::function<int64_t()> wall_ = [] { return int64_t(0); };
  std::string name_;
  std::map<std::string, Trade, std::less<>> trades_;
  std::deque<std::string> order_;  // in which they came
};

}  // namespace links
