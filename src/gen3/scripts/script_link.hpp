// `ScriptLink`: access of link rooms to scripts: reads and writes their variables and makes them wait.
#pragma once

#include "gen3/scripts/space.hpp"

namespace gen3 {

struct ScriptLink {
  static constexpr int VAR_RESULT = Flags::VAR_RESULT, VAR_0x8004 = 0x8004;

  Space& space;

  // True while a script runs; the caller can then make it wait with `nativePoll`.
  bool yieldHost() const { return space.vm.isRunning(); }
  int getVar(int id) const { return space.game.flags.getVar(space.store(), id); }
  void setVar(int id, int value) const { space.game.flags.setVar(space.store(), id, value); }
  void setResult(int code) const { setVar(VAR_RESULT, code); }
};

}  // namespace gen3
