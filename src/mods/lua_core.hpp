// What the files of the Lua binding share. Two rules hold everywhere: calls into Lua that may fail run below
// `Entry::run`, and no exception of the program leaves one of our functions that Lua calls.
#pragma once

#if defined(LUA_HAS_CPP_NAMES)
#include <lauxlib.h>
#include <lua.h>
#include <lualib.h>
#else
#include <lua.hpp>
#endif

#include <set>

#include "base/budget.hpp"
#include "base/fiber.hpp"
#include "base/function_ref.hpp"
#include "base/table.hpp"
#include "base/value_memory.hpp"
#include "events/runtime.hpp"
#include "mods/lua_state.hpp"

namespace mods {

struct Entry;

struct LuaCore {
  static constexpr int SLICE = 1000;
  int slice = SLICE;                             // instructions between two looks at what is left; fewer while there are
  std::set<std::pair<size_t, void*>> longTexts;  // these: size and place

  explicit LuaCore(LuaOptions options);
  ~LuaCore();
  void close();  // at once, or when the last call under way returns

  Results call(int function, Args arguments);  // `function`: a reference in Lua's registry
  void forget(int place);

  uint32_t refs = 0;
  LuaOptions options;
  lua_State* main = nullptr;  // null: closed
  bool closing = false;
  int64_t steps = budget::MOD_CALL_STEPS;
  size_t memory = 0;
  const int64_t room;                          // what the game's tables and texts may hold while the script adds to them
  int64_t held = base::valueMemory;            // when the last proxy was made
  int64_t unweighed = 0;                       // bytes behind proxies that the collector has not heard of
  int overruns = 0;                            // calls that had to be ended
  int shared = 0, sharedType = 0, loaded = 0;  // references in Lua's registry
  Entry* running = nullptr;                    // the call whose script code runs; none while the game's own code does
  Entry* newest = nullptr;                     // the list of all calls under way, those of paused fibers too

  struct Thread {
    lua_State* state = nullptr;
    int place = 0;
  };
  std::vector<Thread> idle;
};

inline LuaCore& coreOf(lua_State* L) { return **static_cast<LuaCore**>(lua_getextraspace(L)); }

// One call into a script. It has a Lua thread of its own, since the game may pause the fiber inside it while other calls come in.
struct Entry {
  explicit Entry(LuaCore& core);
  ~Entry();
  Entry(const Entry&) = delete;

  using Body = FunctionRef<void(lua_State*)>;
  void run(Body body);  // throws what went wrong
  int resume(lua_State* thread, int arguments, int& results);
  [[noreturn]] void fail(const std::string& message);  // throws the real reason instead when there is one: a dropped fiber, or no time left

  void enter();  // the script's code runs from here on
  void leave();
  int64_t ownTime(double now, int64_t counted);  // since the clock was last read, in instructions; at least `counted`

  Ref<LuaCore> core;
  const Fiber* fiber;
  Entry* outer = nullptr;  // the call below this one on the same stack
  Entry *older, *newer = nullptr;
  lua_State* active = nullptr;  // the thread that runs, or has called the game
  int depth = 1;
  int64_t left;                     // instructions that are left
  int64_t given;                    // instructions at the start
  double since = 0;                 // when the clock was last read, or the game's own code returned; 0: not yet
  int64_t slow = 0;                 // charged for time, beyond the instructions that were counted
  std::optional<double> processor;  // as `since`, but in processor time; only in long calls
  bool dropped = false;
};

void exhaust(lua_State* L);  // throws, and so does every further instruction
// Charges work that Lua's own instructions do not show; ends the script when it was too much.
inline void spend(lua_State* L, int64_t steps) {
  Entry* entry = coreOf(L).running;
  if (entry && (entry->left -= steps) <= 0) exhaust(L);
}
void countInstructions(lua_State* L);  // on this thread
inline void recount(lua_State* L) {    // it may have waited while the slice became shorter
  if (lua_gethookcount(L) > coreOf(L).slice) countInstructions(L);
}

void push(lua_State* L, const Value& value);
Value take(lua_State* L, int index);
std::string errorText(lua_State* L, int index);  // never runs code of the script

void openValues(lua_State* L);
void openLibraries(lua_State* L);
void openPatterns(lua_State* L);  // into the table `string` on top of the stack
int nextOfShared(lua_State* L);   // `next` for tables and records of the game

}  // namespace mods
