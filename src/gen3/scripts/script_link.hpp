// `ScriptLink`: what link rooms do with scripts from outside: read and write their variables, call what they call, put the bag aside.
#pragma once

#include "gen3/scripts/space.hpp"

namespace gen3 {

struct ScriptLink {
  static constexpr int VAR_RESULT = Flags::VAR_RESULT, VAR_0x8004 = 0x8004;

  Space& space;

  ScriptContext& vmCtx() const { return space.vm.ctx; }  // also while nothing runs
  // True while a script runs that can be held; the caller then sets `nativePoll`.
  bool yieldHost() const { return space.vm.isRunning(); }
  int getVar(int id) const { return space.game.flags.getVar(space.store(), id); }
  void setVar(int id, int value) const { space.game.flags.setVar(space.store(), id, value); }
  void setResult(int code) const { setVar(VAR_RESULT, code); }
  Space::SpecialAnswer callSpecialNamed(std::string_view name) const;  // nobody built it: no answer

  // The bag waits in the session, so that no save loses it.
  void savePlayerBag() const;
  void loadPlayerBag() const;
};

}  // namespace gen3
