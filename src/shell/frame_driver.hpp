// `FrameDriver`: runs a script that plays the game: a Lua file that returns `function(game, host)`, which runs until its next
// `coroutine.yield()` in each frame.
#pragma once

#include <optional>

#include "mods/lua_state.hpp"

namespace shell {

class FrameDriver {
 public:
  // Throws if the file cannot be loaded or returns anything else.
  FrameDriver(const std::string& path, host::Clock& clock, const Value& game, const Value& host);
  bool resume() { return task_->resume(); }  // false: the script has ended. Throws its errors.

  static Value run(const std::string& path, host::Clock& clock);  // runs a file that returns plain data

 private:
  mods::LuaState state_;
  std::optional<mods::LuaTask> task_;
};

}  // namespace shell
