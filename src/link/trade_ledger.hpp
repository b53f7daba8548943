// `TradeLedger`: the relay's record of how each trade ended. A side that lost its connection at the worst moment can ask later, and gets
// the same answer as the other one.
#pragma once

#include "base/table.hpp"
#include "core/persistence_fs.hpp"

namespace links {

class TradeLedger {
 public:
  static constexpr size_t MAX_TRADES = 4096,
                          MAX_PER_ADDRESS =
                              256;  // trades kept before the oldest are forgotten; `MAX_PER_ADDRESS`: of those begun from one address
  static constexpr int64_t KEEP_SECONDS = 30 * 24 * 60 * 60;

  TradeLedger();  // remembers as long as it lives
  // Only the relay that listens there may make it: several may share a folder, and each has a file there.
  TradeLedger(core::PersistenceFs& files, std::string_view address, int port, std::function<int64_t()> wall);

  // "commit" once both sides have sent the same digest, "abort" if the digests differ or one side stays away, "open" until then. A third
  // party gets "unknown". `from`: the sender's address; empty: this machine.
  std::string offer(std::string_view id, std::string_view key, std::string_view digest, double now, std::string_view from = {});
  // For a side that was cut off. If it never made its offer, the trade is aborted.
  std::string ask(std::string_view id, std::string_view key, double now, std::string_view from = {});
  bool knows(std::string_view id) const { return trades_.contains(id); }

  // Ids of trades that this ledger decides begin with its name, so an unknown id with it means that the trade never happened. The name
  // changes as soon as a committed trade is forgotten.
  const std::string& name() const { return name_; }
  bool decides(std::string_view id) const { return id.size() <= MAX_ID_LENGTH && id.starts_with(name_); }

 private:
  static constexpr double MAX_WAIT = 30;
  static constexpr size_t MAX_ID_LENGTH = 40;  // characters of an id
  struct Side {
    std::string key, digest;
  };
  struct Trade {
    std::vector<Side> sides;
    std::string is = "open", from = {};
    double since = 0;
    int64_t at = 0;
  };
  Trade& find(std::string_view id, double now, std::string_view from);  // creates an entry if there is none
  void forgetOldest(std::string_view from);                             // empty: of all
  void forget(const Trade& trade);
  void read();
  void take(const Table& all);  // what a file says
  bool writeFile();

  core::PersistenceFs* files_ = nullptr;
  std::string file_;
  std::function<int64_t()> wall_ = [] { return int64_t(0); };
  std::string name_;
  std::map<std::string, Trade, std::less<>> trades_;
  std::deque<std::string> order_;  // oldest first
};

}  // namespace links
