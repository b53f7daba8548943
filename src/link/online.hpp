// `Online`: a program's online play: its connection to the relay, and the functions that it adds to the running game.
#pragma once

#include "link/trade.hpp"

namespace links {

class Online {
 public:
  Online(box::Catalog& catalog, std::function<bool(int port)> startRelay) : client(std::move(startRelay)), catalog(catalog) {}

  // Once a frame, in games and in the launcher. `isVisiting`: the player is on the islands, and will bring the party back from there.
  void update(double now, bool isVisiting = false);
  void addLinkPlay(core::Game& game, int generation);           // generation 1 or 2; call it before the game loads
  void watchTrades(core::Game& game, int generation);           // resumes interrupted trades whenever a save is loaded
  void resumeTrades(core::Game& game, int generation);          // resumes trades that were interrupted just now
  void connect(const core::Game& game, std::string_view name);  // to the relay that the player's options or the environment name

  Client client;
  box::Catalog& catalog;

 private:
  InterruptedTrades trades_{client};
  Weak<Object> tradingGame_;      // the game that they are of
  bool openedForTrades_ = false;  // nobody else needs the line
  events::Subscription loaded_, begun_;
};

}  // namespace links
