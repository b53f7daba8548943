// `Online`: all of online play that a program has: its line, and what it lends to the game that runs.
#pragma once

#include "link/trade.hpp"

namespace links {

class Online {
 public:
  Online(box::Catalog& catalog, std::function<bool(int port)> startRelay) : client(std::move(startRelay)), catalog(catalog) {}

  void update(double now);                                      // once a frame, in games and in the launcher
  void lendTo(core::Game& game, int generation);                // 1 or 2, before it loads
  void watchTrades(core::Game& game, int generation);           // those that were cut off go on when its save is loaded
  void lookForTrades(core::Game& game, int generation);         // that were cut off just now
  void connect(const core::Game& game, std::string_view name);  // to the relay that the player, or the surroundings, name

  Client client;
  box::Catalog& catalog;

 private:
  TradesLeft trades_{client};
  Weak<Object> traders_;    // the game that they are of
  bool forTrades_ = false;  // nobody else needs the line
  events::Subscription loaded_, begun_;
};

}  // namespace links
