// `Online`: all of online play that a program has: its line, and what it lends to the game that runs.
#pragma once

#include "link/client.hpp"

namespace core {
struct Game;
}

namespace links {

class Online {
 public:
  explicit Online(std::function<bool(int port)> startRelay) : client(std::move(startRelay)) {}

  void update(double now) { client.update(now); }  // once a frame, whoever has the window
  void lendTo(core::Game& game, int generation);   // 1 or 2, before it loads

  Client client;
};

}  // namespace links
