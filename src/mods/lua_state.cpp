#include "mods/lua_state.hpp"

#include <algorithm>
#include <cstdlib>
#include <limits>

#include "base/budget.hpp"
#include "base/guard.hpp"
#include "base/value_memory.hpp"
#include "host/clock.hpp"
#include "mods/lua_core.hpp"

namespace mods {

static constexpr int64_t UNLIMITED = int64_t(1) << 62;
static constexpr int REFUSALS = 8;       // so many refused allocations use up a call's steps: each one runs a full garbage collection first
static constexpr double SLOWEST = 30e6;  // instructions a second; slower ones are charged as if that many had run
static constexpr int NESTED = 16;        // calls of one script inside each other, on one stack
static constexpr const char* TOO_LONG = "ran too long";

static void countHook(lua_State* L, lua_Debug*);

// Comparing texts is one instruction, however long they are: a script that holds long ones is looked at more often.
static constexpr size_t LONG_TEXT = 65536;
static void adaptSlice(LuaCore& core) {
  const size_t longest = core.longTexts.empty() ? LONG_TEXT : core.longTexts.rbegin()->first;
  core.slice = int(std::max<size_t>(LuaCore::SLICE * LONG_TEXT / longest, 10));
  if (core.running && core.running->active) recount(core.running->active);
}

static void* allocate(void* data, void* block, size_t before, size_t wanted) {
  auto& core = *static_cast<LuaCore*>(data);
  const bool text = !block && before == LUA_TSTRING;  // Lua passes the kind of a new object here
  if (!block) before = 0;
  if (wanted == 0) {
    core.memory -= before;
    if (before > LONG_TEXT && core.longTexts.erase({before, block})) adaptSlice(core);
    std::free(block);
    return nullptr;
  }
  if (core.options.limited && wanted > before) {
    size_t more = wanted - before;
    Entry* entry = core.running;
    bool ending = entry && entry->left <= 0 && wanted > 65536;
    if (ending || wanted > budget::MOD_BLOCK || core.memory + more > budget::MOD_MEMORY) {
      if (entry && (entry->left -= entry->given / REFUSALS) <= 0) lua_sethook(entry->active, countHook, LUA_MASKCOUNT, 1);
      return nullptr;
    }
    if (entry) entry->left -= int64_t(more / 16);
  }
  void* made = std::realloc(block, wanted);
  if (made) core.memory += wanted - before;
  if (made && text && wanted > LONG_TEXT && core.options.limited) {
    core.longTexts.emplace(wanted, made);
    adaptSlice(core);
  }
  return made;
}

// The count hook. Past the limit it runs at every instruction: otherwise a script that repeats `pcall` would never end.
static void countHook(lua_State* L, lua_Debug*) {
  LuaCore& core = coreOf(L);
  Entry* entry = core.running;
  if (!entry) return;
  int64_t steps = lua_gethookcount(L);
  if (steps != core.slice && entry->left > 0) countInstructions(L);  // this thread had outlived an earlier call, or a long text
  if (core.options.clock && steps > 1) steps = entry->ownTime(core.options.clock->now(), steps);
  spend(L, steps);
}

void countInstructions(lua_State* L) { lua_sethook(L, countHook, LUA_MASKCOUNT, coreOf(L).slice); }

void exhaust(lua_State* L) {
  lua_sethook(L, countHook, LUA_MASKCOUNT, 1);
  luaL_error(L, TOO_LONG);
}

std::string errorText(lua_State* L, int index) {
  if (lua_type(L, index) == LUA_TSTRING) {
    size_t size = 0;
    const char* text = lua_tolstring(L, index, &size);
    return {text, std::min<size_t>(size, 1000)};
  }
  return std::string("raised a ") + lua_typename(L, lua_type(L, index));
}

LuaCore::LuaCore(LuaOptions given)
    : options(std::move(given)), room(options.limited ? base::valueMemory + budget::MOD_VALUES : std::numeric_limits<int64_t>::max()) {
  main = lua_newstate(allocate, this);
  if (!main) throw std::bad_alloc();
  *static_cast<LuaCore**>(lua_getextraspace(main)) = this;
  if (options.limited) countInstructions(main);
  lua_pushcfunction(main, [](lua_State* L) {
    openValues(L);
    openLibraries(L);
    return 0;
  });
  if (lua_pcall(main, 0, 0, 0) == LUA_OK) return;
  std::string message = errorText(main, -1);
  lua_close(main);
  throw std::runtime_error(message);
}

LuaCore::~LuaCore() { close(); }

void LuaCore::close() {
  closing = true;
  options.read = nullptr;  // what these functions use may be gone before the last call returns
  options.mayWrite = nullptr;
  if (newest) return;  // a script ended its own game: the last call to return closes the interpreter
  idle.clear();
  if (lua_State* L = std::exchange(main, nullptr)) lua_close(L);
}

void LuaCore::forget(int place) {
  if (main) luaL_unref(main, LUA_REGISTRYINDEX, place);
}

Entry::Entry(LuaCore& core) : core(&core), fiber(Fiber::current()), older(core.newest) {
  if (core.closing) throw std::runtime_error("its script has been closed");
  if (core.overruns >= core.options.overruns) throw std::runtime_error("is off until the next start: it ran too long time and again");
  for (Entry* below = older; below && !outer; below = below->older)
    if (below->fiber == fiber) outer = below;
  if (outer) depth = outer->depth + 1;
  if (depth > NESTED) throw std::runtime_error("its handlers call each other too deeply");
  left = core.options.limited ? core.steps : UNLIMITED;
  if (outer) left = std::min(left, outer->left);
  given = left;
  if (older) older->newer = this;
  core.newest = this;
}

Entry::~Entry() {
  (newer ? newer->older : core->newest) = older;
  if (older) older->newer = newer;
  if (outer) outer->left -= given - left;
  if (core->closing) core->close();
}

// The clock is quick to read, but it also runs while other programs have the processor, or while the machine is paused. A script that has
// used up half of a call by it gets that time back, and from there on only the time counts that the processor worked for it.
int64_t Entry::ownTime(double now, int64_t counted) {
  host::Clock& clock = *core->options.clock;
  double took = since > 0 ? now - since : 0;
  since = now;
  if (processor) {
    const double before = std::exchange(*processor, clock.processor());
    took = *processor - before;
  }
  const int64_t steps = std::max(counted, int64_t(took * SLOWEST));
  slow += steps - counted;
  if (!processor && left > 0 && left - steps < given / 2) {
    processor = clock.processor();
    left += slow;
  }
  return steps;
}

void Entry::enter() {
  core->running = this;
  if (active) recount(active);
  if (core->closing) left = 0;
}
void Entry::leave() { core->running = nullptr; }

int Entry::resume(lua_State* thread, int arguments, int& results) {
  active = thread;
  enter();
  // Counted from the call below: however they nest, scripts never use up the stack.
  int status = lua_resume(thread, outer ? outer->active : nullptr, arguments, &results);
  leave();
  return status;
}

static LuaCore::Thread freshThread(LuaCore& core) {
  if (!core.idle.empty()) {
    LuaCore::Thread thread = core.idle.back();
    core.idle.pop_back();
    return thread;
  }
  LuaCore::Thread thread;
  lua_pushcfunction(core.main, [](lua_State* L) {
    auto& made = *static_cast<LuaCore::Thread*>(lua_touserdata(L, 1));
    made.state = lua_newthread(L);
    made.place = luaL_ref(L, LUA_REGISTRYINDEX);
    return 0;
  });
  lua_pushlightuserdata(core.main, &thread);
  if (lua_pcall(core.main, 1, 0, 0) == LUA_OK) return thread;
  lua_settop(core.main, -2);
  throw std::runtime_error("not enough memory");
}

void Entry::run(Body body) {
  LuaCore::Thread thread = freshThread(*core);
  lua_State* L = thread.state;
  lua_pushcfunction(L, [](lua_State* L) {
    (*static_cast<Body*>(lua_touserdata(L, 1)))(L);
    return 0;
  });
  lua_pushlightuserdata(L, &body);
  int results = 0;
  int status = resume(L, 1, results);
  if (status == LUA_OK && left > 0 && !dropped) {
    core->idle.push_back(thread);
    return;
  }
  std::string message = status == LUA_OK ? TOO_LONG : errorText(L, -1);
  core->forget(thread.place);  // the thread is never used again: closing its variables would run code of the script
  fail(message);
}

void Entry::fail(const std::string& message) {
  if (dropped) throw Fiber::Dropped{};
  if (left > 0) throw std::runtime_error(message);
  if (!outer) ++core->overruns;
  throw events::OutOfTime(message);
}

Results LuaCore::call(int function, Args arguments) {
  Results results;
  Entry entry(*this);
  entry.run([&](lua_State* L) {
    luaL_checkstack(L, int(arguments.size()) + 8, "too many arguments");
    lua_rawgeti(L, LUA_REGISTRYINDEX, function);
    for (const Value& argument : arguments) push(L, argument);
    lua_call(L, int(arguments.size()), LUA_MULTRET);
    int last = std::min(lua_gettop(L), 4);
    for (int i = 2; i <= last; ++i) results.add(take(L, i));
  });
  return results;
}

LuaState::LuaState(LuaOptions options) : core_(make<LuaCore>(std::move(options))) {}
LuaState::~LuaState() { core_->close(); }

Result<Value> LuaState::load(std::string_view text, const std::string& name) {
  return guard([&] {
    Value function;
    Entry entry(*core_);
    entry.run([&](lua_State* L) {
      std::string chunk = "@" + name;
      if (luaL_loadbufferx(L, text.data(), text.size(), chunk.c_str(), "t") != LUA_OK) lua_error(L);
      function = take(L, -1);
    });
    return function;
  });
}

void LuaState::setSteps(int64_t steps) { core_->steps = steps; }
void LuaState::collect(bool all) {
  if (core_->main) lua_gc(core_->main, all ? LUA_GCCOLLECT : LUA_GCSTEP, 1);
}
size_t LuaState::memoryUse() const { return core_->memory; }

std::string LuaState::line() const {
  const Entry* call = core_->newest;
  while (call && call->fiber != Fiber::current()) call = call->older;
  lua_Debug at;
  for (int level = 0; call && call->active && lua_getstack(call->active, level, &at); ++level)
    if (lua_getinfo(call->active, "Sl", &at) && at.currentline > 0) return at.short_src + (":" + std::to_string(at.currentline)) + ": ";
  return {};
}

LuaTask::LuaTask(LuaState& state, const Value& function, Args arguments) : core_(state.core_), arguments_(int(arguments.size())) {
  Entry entry(*core_);
  entry.run([&](lua_State* L) {
    thread_ = lua_newthread(L);
    luaL_checkstack(L, arguments_ + 8, "too many arguments");
    if (!lua_checkstack(thread_, arguments_ + 8)) luaL_error(L, "too many arguments");
    push(L, function);
    for (const Value& argument : arguments) push(L, argument);
    lua_xmove(L, thread_, arguments_ + 1);
    place_ = luaL_ref(L, LUA_REGISTRYINDEX);
  });
}
LuaTask::~LuaTask() { core_->forget(place_); }

bool LuaTask::resume() {
  if (!thread_) return false;
  Entry entry(*core_);
  int results = 0;
  int status = entry.resume(thread_, std::exchange(arguments_, 0), results);
  if (status == LUA_YIELD && entry.left > 0 && !entry.dropped) {
    lua_settop(thread_, -results - 1);
    return true;
  }
  lua_State* ended = std::exchange(thread_, nullptr);
  if (status == LUA_OK && entry.left > 0 && !entry.dropped) return false;
  std::string message = errorText(ended, -1), trace;
  if (entry.left <= 0 || entry.dropped) entry.fail(message);
  entry.run([&](lua_State* L) {
    luaL_traceback(L, ended, nullptr, 0);
    trace = errorText(L, -1);
  });
  throw LuaError(message, trace);
}

}  // namespace mods
