// The library that scripts see: Lua's own without files, the system, bytecode and finalizers. Functions that can work long without running
// instructions charge their cost beforehand.
#include <algorithm>
#include <cmath>

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "mods/lua_core.hpp"

namespace mods {

// Tables of the game reach scripts as userdata. They are called "table" here, so that a script's
// type checks accept them like its own.
static int typeOf(lua_State* L) {
  luaL_checkany(L, 1);
  lua_pushstring(L, lua_type(L, 1) == LUA_TUSERDATA ? "table" : luaL_typename(L, 1));
  return 1;
}

static int next(lua_State* L) {
  if (lua_type(L, 1) == LUA_TUSERDATA) return nextOfShared(L);
  luaL_checktype(L, 1, LUA_TTABLE);
  // Adds nil as the key when it was left out, which starts the walk, and drops further arguments,
  // since `lua_next` takes the key from the top.
  lua_settop(L, 2);
  if (lua_next(L, 1)) return 2;
  lua_pushnil(L);
  return 1;
}

static int print(lua_State* L) {
  std::string line;
  int count = lua_gettop(L);
  for (int i = 1; i <= count; ++i) {
    size_t size = 0;
    const char* text = luaL_tolstring(L, i, &size);
    if (i > 1) line += '\t';
    // Every value is cut before it is added, and the line once more at the end, so many long
    // arguments cannot build a huge text first.
    line.append(budget::cut({text, size}, budget::LOG_LINE));
    lua_pop(L, 1);
  }
  Logger::info("[%s] %s", coreOf(L).options.owner, budget::cut(line, budget::LOG_LINE));
  return 0;
}

// No finalizers: they run at any time and cannot be stopped.
static int setMetatable(lua_State* L) {
  // A raw read, so that `__index` cannot hide the field. Checking at this moment is enough: Lua
  // marks an object for finalization when its metatable is set, and a `__gc` added later has no
  // effect.
  if (lua_type(L, 2) == LUA_TTABLE) {
    lua_pushliteral(L, "__gc");
    if (lua_rawget(L, 2) != LUA_TNIL) return luaL_error(L, "'__gc' is not available here");
    lua_pop(L, 1);
  }
  return lua_tocfunction(L, lua_upvalueindex(1))(L);
}

// Turns "lib.util" into "lib/util.lua", reads it through the owner's `read`, and keeps the result
// in a table in Lua's registry, so a module runs once and later calls get the same value.
static int require(lua_State* L) {
  LuaCore& core = coreOf(L);
  std::string name = luaL_checkstring(L, 1);
  lua_settop(L, 1);
  lua_rawgeti(L, LUA_REGISTRYINDEX, core.loaded);
  if (lua_getfield(L, 2, name.c_str()) != LUA_TNIL) {
    if (lua_islightuserdata(L, 3)) return luaL_error(L, "'%s' requires itself", name.c_str());
    return 1;
  }
  std::string path = name;
  std::replace(path.begin(), path.end(), '.', '/');
  path += ".lua";
  std::optional<std::string> text;
  // The guard turns an exception from reading into "no file", because none may pass through Lua.
  if (core.options.read) text = guard([&] { return core.options.read(path); }).value_or(std::nullopt);
  if (!text) return luaL_error(L, "there is no file '%s'", path.c_str());
  // One step for 4 bytes: a file of 40,000 bytes costs 10,000.
  spend(L, int64_t(text->size() / 4));  // reading may wait for the disk
  std::string chunk = "@" + core.options.owner + "/" + path;
  // Mode "t" accepts source text and refuses bytecode, which Lua does not verify.
  if (luaL_loadbufferx(L, text->data(), text->size(), chunk.c_str(), "t") != LUA_OK) return lua_error(L);
  // Marks the module as being loaded. If it requires itself, directly or through another one, the
  // call finds this mark and stops instead of recursing.
  lua_pushlightuserdata(L, &core);
  lua_setfield(L, 2, name.c_str());
  lua_pushvalue(L, 1);
  lua_call(L, 1, 1);
  // A module that returns nothing is stored as true; nil would leave no entry, and the next call
  // would run it again.
  if (lua_isnil(L, -1)) lua_pushboolean(L, true);
  lua_pushvalue(L, -1);
  lua_setfield(L, 2, name.c_str());
  return 1;
}

// `xpcall`: Lua's own runs the handler inside of the failing call, where no instruction is counted.
static int answerHandled(lua_State* L, int, lua_KContext) {
  // Reached whether the handler returned or failed. Either way one value is on the stack, and
  // false goes below it.
  lua_pushboolean(L, false);
  lua_insert(L, 1);
  return 2;
}
static int answerTried(lua_State* L, int status, lua_KContext) {  // the stack holds the handler, and above it the results or the error
  // The handler is called here as an ordinary protected call, after the failed one has been
  // unwound, so it no longer sees that call's stack. LUA_YIELD is the status of a call that
  // yielded and then finished well.
  if (status != LUA_OK && status != LUA_YIELD) return answerHandled(L, lua_pcallk(L, 1, 1, 0, 0, answerHandled), 0);
  lua_pushboolean(L, true);
  lua_replace(L, 1);
  return lua_gettop(L);
}
static int xpcall(lua_State* L) {
  luaL_checktype(L, 2, LUA_TFUNCTION);
  // Reorders function, handler, arguments into handler, function, arguments. The call then uses up
  // everything above the handler, which stays at index 1 for `answerTried`. The continuation lets
  // the called function yield.
  lua_pushvalue(L, 1);
  lua_copy(L, 2, 1);
  lua_replace(L, 2);
  return answerTried(L, lua_pcallk(L, lua_gettop(L) - 2, LUA_MULTRET, 0, 0, answerTried), 0);
}

// --- coroutines: each has a count of its own, so every resume pays for the instructions that it does not report.

static int resumeThread(lua_State* L, lua_State* thread, int arguments) {
  // A new coroutine that ends after 900 instructions never reaches its first count at 1000. Paying
  // a full slice in advance keeps many short ones from running for free.
  spend(L, LuaCore::SLICE);
  if (!lua_checkstack(thread, arguments)) return luaL_error(L, "too many arguments to resume");
  lua_xmove(L, thread, arguments);
  int results = 0;
  lua_State*& active = coreOf(L).running->active;
  // The running call must know which thread executes; it is set back as soon as the resume
  // returns. Both threads are recounted, since the slice can shrink while one of them waits.
  active = thread;
  recount(thread);
  int status = lua_resume(thread, L, arguments, &results);
  active = L;
  recount(L);
  if (status != LUA_OK && status != LUA_YIELD) {
    // On failure just the error value is moved, and -1 tells the callers to expect exactly one.
    lua_xmove(thread, L, 1);
    return -1;
  }
  luaL_checkstack(L, results + 1, "too many results to resume");
  lua_xmove(thread, L, results);
  return results;
}

static lua_State* threadAt(lua_State* L, int index) {
  lua_State* thread = lua_tothread(L, index);
  luaL_argexpected(L, thread, index, "coroutine");
  return thread;
}

static int resume(lua_State* L) {
  int results = resumeThread(L, threadAt(L, 1), lua_gettop(L) - 1);
  // The flag is pushed last and then moved below the values: two results give true, a, b and a
  // count of 3; an error gives false, message and 2.
  lua_pushboolean(L, results >= 0);
  int moved = results >= 0 ? results : 1;
  lua_insert(L, -(moved + 1));
  return moved + 1;
}

static int wrapped(lua_State* L) {
  int results = resumeThread(L, lua_tothread(L, lua_upvalueindex(1)), lua_gettop(L));
  return results >= 0 ? results : lua_error(L);
}

// The thread is an upvalue of the returned function, which keeps it alive. Lua's own `wrap` would
// resume it without the charge in `resumeThread`.
static int wrap(lua_State* L) {
  luaL_checktype(L, 1, LUA_TFUNCTION);
  lua_State* thread = lua_newthread(L);
  lua_pushvalue(L, 1);
  lua_xmove(L, thread, 1);
  lua_pushcclosure(L, wrapped, 1);
  return 1;
}

static int closeThread(lua_State* L) {
  lua_State* thread = threadAt(L, 1);
  if (lua_gethookcount(thread) == 1) {  // it ended at the limit: closing its variables would now run uncounted code
    lua_pushboolean(L, false);
    lua_pushliteral(L, "ran too long");
    return 2;
  }
  return lua_tocfunction(L, lua_upvalueindex(1))(L);
}

// --- functions whose work grows with what they are given

static double lengthOf(lua_State* L) {
  // Values without a length count as 0; the library function itself then complains about the wrong
  // type. The stack is left as it was, which every cost function must do, because the real
  // function reads its arguments from there afterwards.
  int type = lua_type(L, 1);
  if (type == LUA_TTABLE && luaL_getmetafield(L, 1, "__len") != LUA_TNIL)  // calling `__len` here and again later could give two answers
    luaL_error(L, "a table with '__len' has no length here");
  return type == LUA_TTABLE || type == LUA_TUSERDATA ? double(luaL_len(L, 1)) : 0;
}
// `counted` multiplies by 10, so this is one step for 4 bytes: 4000 bytes weigh 100 and cost 1000
// steps.
static double textWeight(lua_State* L) { return lua_type(L, 1) == LUA_TSTRING ? double(lua_rawlen(L, 1)) / 40 : 0; }
// "%q" writes what is no letter as a number, one by one.
static double quoteWeight(lua_State* L) {
  auto textAt = [L](int index) {
    size_t size = 0;
    const char* text = lua_type(L, index) == LUA_TSTRING ? lua_tolstring(L, index, &size) : "";
    return std::string_view(text, size);
  };
  if (textAt(1).find('q') == std::string_view::npos) return 0;
  double weight = 0;
  for (int i = 2; i <= lua_gettop(L); ++i) {
    const std::string_view text = textAt(i);
    // For 600 bytes with 10 control characters: 100 + 15 = 115, thus 1150 steps.
    weight += double(text.size()) / 6 + 1.5 * double(std::ranges::count_if(text, [](char c) { return uint8_t(c) < 32 || c == 127; }));
  }
  return weight;
}
static double between(lua_State* L, int from, int to) {
  // Missing bounds mean 1 and the length, as in the library. `concat(t, ",", 5, 104)` touches 100
  // elements. A range that runs backwards gives zero or less and is not charged.
  double first = luaL_optnumber(L, from, 1), last = lua_isnoneornil(L, to) ? lengthOf(L) : lua_tonumber(L, to);
  return last - first + 1;
}

struct Counted {
  const char* name;
  double (*cost)(lua_State*);  // elements of a table that it touches, or as much work
};
static constexpr Counted BASE_COSTS[] = {{"tonumber", textWeight}};
// One step for each repetition after the factor of 10, whatever the length of the text.
static constexpr Counted TEXT_COSTS[] = {{"rep", [](lua_State* L) { return lua_tonumber(L, 2) / 10; }},
                                         {"pack", textWeight},
                                         {"packsize", textWeight},
                                         {"unpack", textWeight},
                                         {"format", quoteWeight}};
static constexpr Counted UTF8_COSTS[] = {{"len", textWeight}, {"offset", textWeight}, {"codepoint", textWeight}};
// `insert` and `remove` pay for the elements they shift: position 1 of 1000 weighs 999, the end
// nothing. `sort` grows with n log n: 1022 elements weigh 1022 * 10.
static constexpr Counted TABLE_COSTS[] = {
    {"insert", [](lua_State* L) { return lua_gettop(L) > 2 ? lengthOf(L) - lua_tonumber(L, 2) : 0; }},
    {"remove", [](lua_State* L) { return lua_gettop(L) > 1 ? lengthOf(L) - lua_tonumber(L, 2) : 0; }},
    {"concat", [](lua_State* L) { return between(L, 3, 4); }},
    {"unpack", [](lua_State* L) { return between(L, 2, 3); }},
    {"move", [](lua_State* L) { return lua_tonumber(L, 3) - lua_tonumber(L, 2) + 1; }},
    {"sort",
     [](lua_State* L) {
       double length = lengthOf(L);
       return length * std::log2(length + 2);
     }},
};

static int counted(lua_State* L) {
  const auto& row = *static_cast<const Counted*>(lua_touserdata(L, lua_upvalueindex(2)));
  double cost = 10 * row.cost(L);
  // Charged before the work, so a call that is too expensive ends before it begins. The limit of
  // 1e18 keeps the conversion to an integer in range, even for an infinite cost.
  if (cost > 0) spend(L, int64_t(std::min(cost, 1e18)));
  return lua_tocfunction(L, lua_upvalueindex(1))(L);
}

// Expects the library table on top of the stack. The function that was there becomes upvalue 1 of
// the new one, and `data` upvalue 2; `data` must live as long as the Lua state, as the static cost
// tables do.
static void replace(lua_State* L, const char* name, lua_CFunction by, const void* data = nullptr) {
  lua_getfield(L, -1, name);
  lua_pushlightuserdata(L, const_cast<void*>(data));
  lua_pushcclosure(L, by, 2);
  lua_setfield(L, -2, name);
}

static void count(lua_State* L, std::span<const Counted> rows) {  // makes functions of the library on top of the stack count their work
  for (const Counted& row : rows) replace(L, row.name, counted, &row);
}

static void drop(lua_State* L, std::initializer_list<const char*> names) {
  for (const char* name : names) {
    lua_pushnil(L);
    lua_setfield(L, -2, name);
  }
}

// Each library is opened, reduced and wrapped while its table is on top of the stack, so these
// steps must come before the next `luaL_requiref`. The table for `require` is made first.
// Libraries that are not opened here, such as `io`, `os` and `debug`, do not exist for scripts.
void openLibraries(lua_State* L) {
  lua_newtable(L);
  coreOf(L).loaded = luaL_ref(L, LUA_REGISTRYINDEX);

  luaL_requiref(L, "_G", luaopen_base, 1);
  drop(L, {"load", "loadfile", "dofile", "collectgarbage", "warn"});
  static constexpr luaL_Reg BASE[] = {{"type", typeOf},     {"next", next},     {"print", print},
                                      {"require", require}, {"xpcall", xpcall}, {nullptr, nullptr}};
  luaL_setfuncs(L, BASE, 0);
  replace(L, "setmetatable", setMetatable);
  count(L, BASE_COSTS);

  luaL_requiref(L, "coroutine", luaopen_coroutine, 1);
  static constexpr luaL_Reg COROUTINES[] = {{"resume", resume}, {"wrap", wrap}, {nullptr, nullptr}};
  luaL_setfuncs(L, COROUTINES, 0);
  replace(L, "close", closeThread);

  luaL_requiref(L, "table", luaopen_table, 1);
  count(L, TABLE_COSTS);

  luaL_requiref(L, "string", luaopen_string, 1);
  drop(L, {"dump"});
  // Before the counting, so that the cost wrappers go around whatever functions are in the table
  // by then.
  openPatterns(L);
  count(L, TEXT_COSTS);

  luaL_requiref(L, "math", luaopen_math, 1);
  luaL_requiref(L, "utf8", luaopen_utf8, 1);
  count(L, UTF8_COSTS);
  lua_settop(L, 0);
}

}  // namespace mods
