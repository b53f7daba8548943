// `PlatformHooks`: two hooks into the life of the process, so that a mod can tie the program to the platform that hosts it.
#pragma once

#include "base/function_ref.hpp"

namespace core {
struct ServiceOwner;
}
namespace events {
class Runtime;
}

namespace mods {

struct PlatformHooks {
  // The frame's update of the running game. A mod may run it, wrap it, or leave it out: then the game stands still.
  static void update(events::Runtime& runtime, core::ServiceOwner& game, double dt);
  // Whether closing the window goes back to the launcher; `vanilla` is the shell's own rule.
  static bool quitToLauncher(events::Runtime& runtime, FunctionRef<bool()> vanilla);
};

}  // namespace mods
