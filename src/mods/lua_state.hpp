// `LuaState`: one script's Lua 5.4 interpreter. Tables and records of the game appear in it as themselves, live and shared; a table that
// the script made is copied when it crosses. Mods run in a sandbox with limits of time and memory; scripted runs of the shell use the same
// binding without them.
#pragma once

#include <functional>
#include <optional>
#include <stdexcept>
#include <string>

#include "base/result.hpp"
#include "base/value.hpp"

struct lua_State;

namespace events {
class Runtime;
}
namespace host {
class Clock;
}

namespace mods {

struct LuaCore;

struct LuaOptions {
  std::string owner{};                                                      // the mod's id, for error lines
  std::function<std::optional<std::string>(const std::string&)> read = {};  // the files that `require` finds
  std::function<bool(const Table&)> mayWrite = {};                          // empty: every table of the game
  host::Clock* clock = nullptr;  // for the few instructions that take long; without one only their number counts
  bool limited = true;
  int overruns = 5;                    // after so many calls that took too long the script is never called again
  events::Runtime* runtime = nullptr;  // runs its functions
};

class LuaState {
 public:
  explicit LuaState(LuaOptions options);
  ~LuaState();  // its functions fail from now on
  LuaState(const LuaState&) = delete;

  // A function that runs the text, never bytecode. `name` stands before the line in error messages.
  Result<Value> load(std::string_view text, const std::string& name);
  void setSteps(int64_t steps);    // what each call may take from now on, in instructions
  void collect(bool all = false);  // a small step of garbage collection, or a full one
  size_t memoryUse() const;
  std::string line() const;  // the script's line that is calling the game: "name:7: "; empty outside of such a call

 private:
  friend class LuaTask;
  Ref<LuaCore> core_;
};

struct LuaError : std::runtime_error {
  LuaError(const std::string& message, std::string trace) : std::runtime_error(message), trace(std::move(trace)) {}
  std::string trace;  // the stack trace of the failing line
};

// A function of a script that runs as a coroutine: each `coroutine.yield()` in it ends one `resume`.
class LuaTask {
 public:
  LuaTask(LuaState& state, const Value& function, Args arguments);
  ~LuaTask();
  bool resume();  // false: it has ended. Raises a LuaError.

 private:
  Ref<LuaCore> core_;
  lua_State* thread_ = nullptr;  // none once it has ended
  int place_ = 0;                // the reference in Lua's registry that keeps it alive
  int arguments_ = 0;            // on its stack for the first `resume`
};

}  // namespace mods
