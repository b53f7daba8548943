// `Start`: settings needed before the window opens: the start mode, folders, and the window's size.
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
  bool scripted = false;  // starts with a game instead of the launcher
  bool driven = false;    // … without a player
  std::optional<double> speed;
  host::HostOptions host;

  // Leaving a game restarts the program: the new window gets this one's position.
  static void keepWindow(const host::WindowMode& window);
  static Start read(host::System& system, const std::string& program, std::vector<std::string> arguments);
};

}  // namespace shell
