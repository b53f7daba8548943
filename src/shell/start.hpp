// What must be known before the window opens: in which mode the program starts, where its files lie, how large the window is.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "host/host.hpp"

namespace shell {

struct Start {
  std::vector<std::string> arguments;
  bool editor = false;
  bool developer = false;  // F5 reloads, the backtick key opens a console, wrong data is an error
  std::string save;        // the file that the editor opens; empty: the edition's active slot
  struct Companion {       // this process only shows the second display of another one
    int port;
    std::string token;
  };
  std::optional<Companion> companion;
  bool scripted = false;  // it begins with a game, not with the launcher
  bool driven = false;    // … and nobody sits in front of it
  std::optional<double> speed;
  host::HostOptions host;

  // Leaving a game starts the program anew: its window shall stand where this one stands.
  static void keepWindow(const host::WindowMode& window);
  static Start read(host::System& system, const std::string& program, std::vector<std::string> arguments);
};

}  // namespace shell
