// How values pass between the game and a script: tables and records of the game appear there as proxies, one for each, so that `==` and
// table keys work; functions appear as functions.
#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "base/guard.hpp"
#include "base/object.hpp"
#include "base/value_memory.hpp"
#include "host/clock.hpp"
#include "mods/lua_core.hpp"

namespace mods {

static constexpr int ACCESS = 10, CALL = 300;  // steps of the game's own work in terms of instructions
static constexpr int MAKE = 300, ORDER = 20;   // the same for a table, and for each comparison that puts its fields into order
static constexpr double SLOW_WORK = 5e6;       // the same for a second of it
static constexpr double LONGEST = 3;           // seconds that one call counts at most: the machine may have slept meanwhile
static constexpr int DEEPEST_VALUE = 100;
// Tables with weak keys show a proxy once more after its finalizer has run.
static constexpr const char* GONE = "this was given back already";

namespace {
struct LuaFunction final : events::ModFunction {
  LuaFunction(LuaCore& core, int place) : core(&core), place(place) {
    handler.owner = core.options.owner;
    runtime = core.options.runtime;
  }
  ~LuaFunction() override { core->forget(place); }
  Results call(Args arguments) override { return core->call(place, arguments); }

  Ref<LuaCore> core;
  int place;
};

// Tables copied so far, by their address in Lua: a table that is referenced twice stays a single one in the game.
using Copies = std::unordered_map<const void*, Ref<Table>>;
}  // namespace

static Value& shared(lua_State* L, int index) { return *static_cast<Value*>(lua_touserdata(L, index)); }

// Runs the game's own code for a script; an exception becomes an error at the script's line. With a clock the time it takes is charged as
// the game's work, without one as the script's.
template <class F>
static void runGameCode(lua_State* L, F&& body, host::Clock* clock = nullptr) {
  Entry& entry = *coreOf(L).running;
  if (clock) spend(L, entry.ownTime(clock->now(), 0));
  const unsigned pauses = entry.fiber ? entry.fiber->pauses() : 0;
  Result<> done;
  entry.leave();
  try {
    done = guard(body);
  } catch (const Fiber::Dropped&) {
    entry.dropped = true;
  }
  entry.enter();
  const bool waited = entry.fiber && entry.fiber->pauses() != pauses;  // the player was asked meanwhile: that time is not charged
  if (entry.dropped) entry.left = 0;
  const double since = std::exchange(entry.since, clock ? clock->now() : entry.since);
  if (clock && entry.processor) entry.processor = clock->processor();
  spend(L, clock && !waited ? int64_t(std::min(entry.since - since, LONGEST) * SLOW_WORK) : 0);
  if (done) return;
  luaL_where(L, 1);
  lua_pushlstring(L, done.error().data(), done.error().size());
  lua_concat(L, 2);
  lua_error(L);
}

static int callGame(lua_State* L) {
  spend(L, CALL);
  Ref<Function> function = shared(L, lua_upvalueindex(1)).function();
  if (!function) return luaL_error(L, GONE);
  std::array<Value, 4> few;
  std::vector<Value> many;
  int count = lua_gettop(L);
  if (count > int(few.size())) many.resize(count);
  std::span<Value> arguments = many.empty() ? std::span(few).first(count) : std::span(many);
  for (int i = 0; i < count; ++i) arguments[i] = take(L, i + 1);
  Results results;
  auto call = [&] { results = function->call(arguments); };
  runGameCode(L, call, coreOf(L).options.clock);
  for (size_t i = 0; i < results.size(); ++i) push(L, results[i]);
  return int(results.size());
}

// What a proxy keeps alive lies outside of Lua: its collector hears of it here, or it would let ever more of it pile up.
static void weigh(lua_State* L) {
  static constexpr int64_t EACH = 512, STEP = 8192;
  LuaCore& core = coreOf(L);
  core.unweighed += EACH + std::max<int64_t>(0, base::valueMemory - core.held);
  core.held = base::valueMemory;
  if (core.unweighed >= STEP) lua_gc(L, LUA_GCSTEP, int(std::exchange(core.unweighed, 0) / 1024));
}

static void pushShared(lua_State* L, const Value& value) {
  LuaCore& core = coreOf(L);
  Function* function = value.function();
  const void* address = function;
  if (Table* table = value.table()) address = table;
  if (Object* object = value.object()) address = object;
  luaL_checkstack(L, 6, nullptr);
  lua_rawgeti(L, LUA_REGISTRYINDEX, core.shared);
  if (lua_rawgetp(L, -1, address) == LUA_TNIL) {
    lua_pop(L, 1);
    if (auto* own = dynamic_cast<LuaFunction*>(function); own && own->core == &core) {  // a function of this script comes back as it was
      lua_rawgeti(L, LUA_REGISTRYINDEX, own->place);
      return lua_remove(L, -2);
    }
    new (lua_newuserdatauv(L, sizeof(Value), 0)) Value(value);
    lua_rawgeti(L, LUA_REGISTRYINDEX, core.sharedType);
    lua_setmetatable(L, -2);
    if (function) lua_pushcclosure(L, callGame, 1);
    lua_pushvalue(L, -1);
    lua_rawsetp(L, -3, address);
    weigh(L);
  }
  lua_remove(L, -2);
}

void push(lua_State* L, const Value& value) {
  switch (value.kind()) {
    case Value::None:
      return lua_pushnil(L);
    case Value::Flag:
      return lua_pushboolean(L, value.truthy());
    case Value::Number: {
      double number = value.number();
      if (std::fabs(number) < 9e18 && number == std::trunc(number)) return lua_pushinteger(L, static_cast<lua_Integer>(number));
      return lua_pushnumber(L, number);
    }
    case Value::Text:
      lua_pushlstring(L, value.text().data(), value.text().size());
      return;
    default:
      return pushShared(L, value);
  }
}

static Value takeAny(lua_State* L, int index, Copies* copies, int depth);

// Copies a table for the game. Lists keep their order; all other keys are sorted, so that every run gives the same.
static Ref<Table> copyTable(lua_State* L, int index, Copies& copies, int depth) {
  const void* address = lua_topointer(L, index);
  if (auto at = copies.find(address); at != copies.end()) {
    if (!at->second) luaL_error(L, "a table that contains itself cannot be given to the game");
    return at->second;
  }
  if (depth > DEEPEST_VALUE) luaL_error(L, "a table nested this deep cannot be given to the game");
  luaL_checkstack(L, 6, nullptr);
  spend(L, MAKE);
  copies[address] = nullptr;
  auto made = make<Table>();
  auto count = lua_Integer(lua_rawlen(L, index));
  for (lua_Integer i = 1; i <= count; ++i) {
    lua_rawgeti(L, index, i);
    made->set(double(i), takeAny(L, lua_gettop(L), &copies, depth + 1));
    lua_pop(L, 1);
  }
  std::vector<std::pair<Value, Value>> others;
  lua_pushnil(L);
  while (lua_next(L, index)) {
    bool listed = lua_isinteger(L, -2) && lua_tointeger(L, -2) >= 1 && lua_tointeger(L, -2) <= count;
    if (!listed) {
      Value key = lua_type(L, -2) == LUA_TNUMBER || lua_type(L, -2) == LUA_TSTRING ? takeAny(L, lua_gettop(L) - 1, nullptr, 0) : Value();
      if (key.isNone() || (key.isNumber() && !std::isfinite(key.number())))
        luaL_error(L, "a key must be a text or a number, not a %s", luaL_typename(L, -2));
      others.emplace_back(std::move(key), takeAny(L, lua_gettop(L), &copies, depth + 1));
    }
    lua_pop(L, 1);
  }
  spend(L, int64_t(ORDER * double(others.size()) * std::log2(others.size() + 1)));
  std::sort(others.begin(), others.end(), [](const auto& a, const auto& b) {
    if (a.first.isNumber() != b.first.isNumber()) return a.first.isNumber();
    return a.first.isNumber() ? a.first.number() < b.first.number() : a.first.text() < b.first.text();
  });
  for (auto& [key, value] : others) made->set(key, std::move(value));
  copies[address] = made;
  return made;
}

static Value takeAny(lua_State* L, int index, Copies* copies, int depth) {
  spend(L, ACCESS);
  if (base::valueMemory > coreOf(L).room) luaL_error(L, "the game's tables are full: too much was written into them");
  switch (lua_type(L, index)) {
    case LUA_TNONE:
    case LUA_TNIL:
      return {};
    case LUA_TBOOLEAN:
      return bool(lua_toboolean(L, index));
    case LUA_TNUMBER:
      return lua_tonumber(L, index);
    case LUA_TSTRING: {
      size_t size = 0;
      const char* text = lua_tolstring(L, index, &size);
      spend(L, int64_t(size / 4));
      return std::string_view(text, size);
    }
    case LUA_TUSERDATA:
      return shared(L, index);
    case LUA_TFUNCTION: {
      luaL_checkstack(L, 3, nullptr);
      if (lua_tocfunction(L, index) == callGame) {
        lua_getupvalue(L, index, 1);
        Value function = shared(L, -1);
        lua_pop(L, 1);
        return function;
      }
      lua_pushvalue(L, index);
      int place = luaL_ref(L, LUA_REGISTRYINDEX);
      return Ref<Function>(new LuaFunction(coreOf(L), place));
    }
    case LUA_TTABLE: {
      if (copies) return copyTable(L, index, *copies, depth);
      Copies first;
      return copyTable(L, index, first, depth);
    }
    default:
      luaL_error(L, "a %s cannot be given to the game", luaL_typename(L, index));
      return {};
  }
}

Value take(lua_State* L, int index) { return takeAny(L, lua_absindex(L, index), nullptr, 0); }

static std::string_view textAt(lua_State* L, int index) {
  size_t size = 0;
  const char* text = lua_tolstring(L, index, &size);
  return {text, size};
}

static int get(lua_State* L) {
  spend(L, ACCESS);
  const Value& holder = shared(L, 1);
  int kind = lua_type(L, 2);
  if (Table* table = holder.table()) {
    if (kind == LUA_TSTRING)
      push(L, table->get(textAt(L, 2)));
    else
      push(L, kind == LUA_TNUMBER ? table->get(lua_tonumber(L, 2)) : NONE);
    return 1;
  }
  Value field;
  if (kind == LUA_TSTRING) runGameCode(L, [&] { field = holder[textAt(L, 2)]; });
  push(L, field);
  return 1;
}

static void setEntry(lua_State* L, Table& table, Value value) {
  const auto& mayWrite = coreOf(L).options.mayWrite;
  if (mayWrite && !mayWrite(table)) luaL_error(L, "the game's data can be changed once all mods are loaded; use the registries here");
  Value key = lua_type(L, 2) == LUA_TSTRING || lua_type(L, 2) == LUA_TNUMBER ? take(L, 2) : Value();
  if (!table.set(key, std::move(value))) luaL_error(L, "a key must be a text or a finite number, not a %s", luaL_typename(L, 2));
}

static void setField(lua_State* L, Object& record, const Value& value) {
  std::string name(record.type().name()), kind(kindName(value.kind()));
  if (lua_type(L, 2) != LUA_TSTRING) luaL_error(L, "%s has fields with names only", name.c_str());
  bool fits = false;
  runGameCode(L, [&] {
    std::string_view field = textAt(L, 2);
    Value there = value.isNone() && record.type().find(field) ? record.get(field) : Value();
    bool needed =
        there.isTable() || there.isObject();  // a field that holds a table or a record cannot be cleared: the program relies on it
    fits = !needed && record.set(field, value);
  });
  if (!fits) luaL_error(L, "%s.%s cannot be a %s", name.c_str(), lua_tostring(L, 2), kind.c_str());
}

static int set(lua_State* L) {
  Value holder = shared(L, 1), value = take(L, 3);
  if (Table* table = holder.table())
    setEntry(L, *table, std::move(value));
  else if (Object* record = holder.object())
    setField(L, *record, value);
  else
    luaL_error(L, GONE);
  return 0;
}

static int length(lua_State* L) {
  Table* table = shared(L, 1).table();
  lua_pushinteger(L, table ? lua_Integer(table->length()) : 0);
  return 1;
}

static int text(lua_State* L) {
  const Value& value = shared(L, 1);
  Object* record = value.object();
  std::string name(record ? record->type().name() : "table");
  lua_pushfstring(L, "%s: %p", name.c_str(), lua_topointer(L, 1));
  return 1;
}

// The fields of a record as a table of their own, a table as it is.
static Value walkable(lua_State* L, const Value& value) {
  Value walked = value;
  if (Object* record = value.object()) {
    spend(L, MAKE);
    runGameCode(L, [&] { walked = record->toTable(); });
  }
  if (!walked.isTable()) luaL_error(L, GONE);
  return walked;
}

static int step(lua_State* L) {
  spend(L, ACCESS);
  auto& at = *static_cast<Table::Iterator*>(lua_touserdata(L, lua_upvalueindex(2)));
  while (at != std::default_sentinel && at->key.isNone()) ++at;  // removed since the last step
  if (at == std::default_sentinel) return 0;
  Table::Entry entry = *at;
  ++at;
  push(L, entry.key);
  push(L, entry.value);
  return 2;
}

static int pairs(lua_State* L) {
  Value walked = walkable(L, shared(L, 1));
  push(L, walked);
  new (lua_newuserdatauv(L, sizeof(Table::Iterator), 0)) Table::Iterator(walked.table()->begin());
  lua_pushcclosure(L, step, 2);
  return 1;
}

int nextOfShared(lua_State* L) {
  Value walked = walkable(L, shared(L, 1));
  const Table::Entry* found = walked.table()->next(take(L, 2));
  if (!found) {
    lua_pushnil(L);
    return 1;
  }
  Table::Entry entry = *found;
  push(L, entry.key);
  push(L, entry.value);
  return 2;
}

static int release(lua_State* L) {
  shared(L, 1) = Value();
  return 0;
}

void openValues(lua_State* L) {
  LuaCore& core = coreOf(L);
  static constexpr luaL_Reg METHODS[] = {{"__index", get},   {"__newindex", set}, {"__len", length}, {"__tostring", text},
                                         {"__pairs", pairs}, {"__gc", release},   {nullptr, nullptr}};
  luaL_newlib(L, METHODS);
  lua_pushliteral(L, "table");
  lua_setfield(L, -2, "__name");
  lua_pushboolean(L, false);
  lua_setfield(L, -2, "__metatable");  // scripts never touch it
  core.sharedType = luaL_ref(L, LUA_REGISTRYINDEX);

  lua_newtable(L);
  lua_newtable(L);
  lua_pushliteral(L, "v");
  lua_setfield(L, -2, "__mode");
  lua_setmetatable(L, -2);
  core.shared = luaL_ref(L, LUA_REGISTRYINDEX);
}

}  // namespace mods
