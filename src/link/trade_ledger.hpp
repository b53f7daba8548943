// `TradeLedger`: what became of each trade. A side that lost its line at the worst moment asks later, and gets the answer the other one
// got.
#pragma once

namespace links {

class TradeLedger {
 public:
  // "commit" once both sides have come with the same digest, "abort" when they differ or one stays away, "open" until then. Only who knows
  // the key hears more than "unknown".
  std::string offer(std::string_view id, std::string_view key, std::string_view digest, double now);
  std::string ask(std::string_view id, std::string_view key, double now);

 private:
  static constexpr double PATIENCE = 30;
  struct Side {
    std::string key, digest;
  };
  struct Trade {
    std::vector<Side> sides;
    std::string is = "open";
    double since = 0;
  };
  static void expire(Trade& trade, double now);
  static std::string answer(const Trade& trade, std::string_view key);

  std::map<std::string, Trade, std::less<>> trades_;
};

}  // namespace links
