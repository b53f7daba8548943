// A scripted run: a Lua file that returns `function(game, host)`, which plays one frame until its next `coroutine.yield()`.
#pragma once

#include <optional>

#include "mods/lua_state.hpp"

namespace shell {

class FrameDriver {
 public:
  // Raises an error when the file cannot be loaded, or returns something else.
  FrameDriver(const std::string& path, host::Clock& clock, const Value& game, const Value& host);
  bool resume() { return task_->resume(); }  // false: it has ended. Raises what went wrong in it.

  static Value run(const std::string& path, host::Clock& clock);  // what such a file returns; it must be plain data

 private:
  mods::LuaState state_;
  std::optional<mods::LuaTask> task_;
};

}  // namespace shell
