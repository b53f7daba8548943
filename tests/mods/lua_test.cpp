// The Lua binding: what crosses, what stays shared, and what a script cannot do to the program.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/budget.hpp"
#include "base/fiber.hpp"
#include "base/object.hpp"
#include "base/value_memory.hpp"
#include "events/runtime.hpp"
#include "host/clock.hpp"
#include "mods/lua_state.hpp"

namespace mods {
namespace {

// The three fields take different values from Lua: hp takes only whole numbers, confusedTurns may
// also be cleared with nil, and name is a text. Names outside FIELDS end up in extraFields, as
// `trophy` does below.
struct Battler : Object {
  RECORD(Battler)
  int hp = 20;
  std::optional<int> confusedTurns;
  std::string name = "MOSSLING";
  static const Operation OPERATIONS[1];
};
// Argument 0 is the record itself, so the first argument that a script passes after the colon is
// number 1. The result is what is left: 20 hp and `b:hurt(5)` give 15.
const Operation Battler::OPERATIONS[] = {{"hurt", [](Args a) { return Results(self<Battler>(a).hp -= argument(a, 1).whole()); }}};
FIELDS(Battler, hp, confusedTurns, name)

struct Holder : Object {
  // A Ref field must hold a Battler at all times, unlike the optional in Battler, so nil has no
  // meaning for it.
  RECORD(Holder)
  Ref<Battler> battler;
};
FIELDS(Holder, battler)

struct Lua : testing::Test {
  // The reader goes through `this` to `files`, which is constructed after the state and destroyed
  // before it, so it may run only during a test. With the default number of overruns a state is
  // off after five (see LuaLimits); 1000 lets the many endless scripts below share this one.
  LuaState state{{.owner = "mod", .read = [this](const std::string& path) { return read(path); }, .overruns = 1000}};
  std::map<std::string, std::string> files;

  // An empty optional, not an exception, tells `require` that there is no such file.
  std::optional<std::string> read(const std::string& path) {
    auto at = files.find(path);
    return at == files.end() ? std::nullopt : std::optional(at->second);
  }
  // A text that does not compile fails the test here, with Lua's own message. The chunk is named
  // mod/main.lua, which is why the messages expected below begin with that name and a line.
  Value load(std::string_view text) {
    auto loaded = state.load(text, "mod/main.lua");
    EXPECT_TRUE(loaded) << loaded.error();
    return loaded ? *loaded : Value();
  }
  // What the text returns; `...` are the arguments.
  Results run(std::string_view text, std::initializer_list<Value> arguments = {}) {
    Value chunk = load(text);
    return chunk.function()->call(Args(arguments.begin(), arguments.size()));
  }
  // Gives the message of the exception that ends the script. The fallback text matches none of the
  // expected messages, so a script that unexpectedly succeeds shows up readably in the mismatch.
  std::string failure(std::string_view text, std::initializer_list<Value> arguments = {}) {
    try {
      run(text, arguments);
    } catch (const std::exception& e) {
      return e.what();
    }
    return "no failure";
  }
};

}  // namespace

// The list becomes 5, 10, 20, 30, 40, which adds up to 105, and the keys come back in the order in
// which they were added, with GROWL last. GROWL begins as a table of the script; the assignment
// puts a copy into the game, and reading it afterwards gives the game's table.
TEST_F(Lua, TablesOfTheGameAreSharedAndLive) {
  auto moves = table({{"TACKLE", table({{"power", 35}})}, {"list", list({10, 20, 30})}});
  Results results = run(R"(
    local moves = ...
    moves.TACKLE.power = moves.TACKLE.power * 2
    moves.list[#moves.list + 1] = 40
    table.insert(moves.list, 1, 5)
    moves.GROWL = { accuracy = 95, tags = { "sound", "status" } }
    local keys, sum = {}, 0
    for key in pairs(moves) do keys[#keys + 1] = key end
    for _, n in ipairs(moves.list) do sum = sum + n end
    assert(moves.TACKLE == moves.TACKLE and type(moves.TACKLE) == "table" and next({}) == nil)
    assert(math.type(moves.TACKLE.power) == "integer" and moves.nothing == nil)
    return table.concat(keys, ","), sum, moves.GROWL)",
                        {moves});
  EXPECT_EQ(results[0], "TACKLE,list,GROWL");
  EXPECT_EQ(results[1], 105);
  EXPECT_EQ(results[2], moves->get("GROWL"));  // what comes back is the shared one
  EXPECT_EQ(moves->get("TACKLE")["power"], 70);
  // Positions count from 1 on the C++ side as well, so 2 is the second tag.
  EXPECT_EQ(moves->get("GROWL")["tags"][2], "status");
}

// Lua allows a field to be set to nil during a walk, so `pairs` on a game table must find its next
// key even though the current one is gone. A skipped or repeated key would change the sum 1 + 2 +
// 3 + 4 = 10.
TEST_F(Lua, FieldsMayBeClearedWhileWalking) {
  auto flags = table({{"a", 1}, {"b", 2}, {"c", 3}, {"d", 4}});
  EXPECT_EQ(run("local t, n = ..., 0; for k, v in pairs(t) do t[k] = nil; n = n + v end; return n", {flags})[0], 10);
  EXPECT_EQ(flags->size(), 0);
}

// Writing goes through the types of the C++ fields: a wrong type is refused with the name of the
// field and the script's line, while an unknown name becomes an extra field.
TEST_F(Lua, RecordsKeepTheirTypesAndOperations) {
  auto battler = make<Battler>();
  EXPECT_EQ(run(R"(
    local b = ...
    b.confusedTurns = 3
    b.trophy = "gold"
    local fields = 0
    for key in pairs(b) do fields = fields + 1 end
    return b:hurt(5), fields, tostring(b):match("^%a+"))",
                {battler})[0],
            15);
  EXPECT_EQ(battler->confusedTurns, 3);
  EXPECT_EQ(battler->extraFields->get("trophy"), "gold");
  // The newline puts the assignment on the second line, so the message has to follow the line that
  // runs and not the start of the chunk.
  EXPECT_EQ(failure("local b = ...\nb.hp = 'full'", {battler}), "mod/main.lua:2: Battler.hp cannot be a string");
  EXPECT_EQ(failure("(...).hp = 1.5", {battler}), "mod/main.lua:1: Battler.hp cannot be a number");
  EXPECT_EQ(failure("(...)[1] = 1", {battler}), "mod/main.lua:1: Battler has fields with names only");
  // The refused assignments left the value as `hurt` made it: nothing is rounded, and nothing is
  // written before the check.
  EXPECT_EQ(battler->hp, 15);
  // With a dot, 5 arrives in the place of the record, and the message has to point to the colon.
  EXPECT_THAT(failure("(...).hurt(5)", {battler}), testing::HasSubstr("use ':'"));
}

TEST_F(Lua, ATypedReferenceIsNeverCleared) {
  auto holder = make<Holder>();
  holder->battler = make<Battler>();
  EXPECT_THAT(failure("(...).battler = nil", {holder}), testing::HasSubstr("Holder.battler cannot be a nil"));
  EXPECT_THAT(failure("(...).battler = {}", {holder}), testing::HasSubstr("Holder.battler cannot be a table"));
  // Clearing is refused for the typed reference only: the extra field `other` and the optional
  // confusedTurns both take nil.
  run("local h = ...; h.other = {}; h.other = nil; h.battler.confusedTurns = nil", {holder});
  EXPECT_TRUE(holder->battler);
}

// Lua removes an object with a finalizer from weak keys only after that finalizer has run, so
// walking `weak` can hand out a proxy that is already finalized. Using one may fail, hence the
// pcalls, but must not touch freed memory. The 2000 entries and 20 rounds give the collector time
// to run in the middle of a walk.
TEST_F(Lua, ProxiesSurviveTheirOwnFinalizer) {
  auto game = list();
  for (int i = 0; i < 2000; ++i) game->append(table({{"f", function([](Args) { return Results(1); })}}));
  run(R"(
    local game = ...
    local weak = setmetatable({}, { __mode = "k" })
    for round = 1, 20 do
      for i = 1, #game do weak[game[i]] = game[i].f end
      for key, f in next, weak do
        pcall(function() key.x = 1 end)
        pcall(next, key)
        pcall(pairs, key)
        pcall(f)
        local _ = key.x, #key, tostring(key)
      end
    end)",
      {game});
}

// Lua leaves the order of `pairs` open, so the copy sorts its keys: numbers first, by value, then
// texts by alphabet. 10 comes after 3.5 as a number, though it would come first as a text.
TEST_F(Lua, WhatTheScriptMadeIsCopiedInAnOrderThatNeverChanges) {
  Value made = run(R"(
    local shared = { 1 }
    return { "x", "y", zebra = 1, ant = shared, [3.5] = 2, bee = shared, [10] = 3 })")[0];
  std::string keys;
  for (const auto& [key, value] : *made.table()) keys += toText(key) + " ";
  EXPECT_EQ(keys, "1 2 3.5 10 ant bee zebra ");
  // A table that is reached twice is copied once, so both fields still lead to the same table
  // afterwards.
  EXPECT_EQ(made["ant"], made["bee"]);
  // A copy follows tables downwards, so a circle would have no end and 200 levels would use up the
  // stack. Both are refused with a message, as are keys and values that the game has no type for.
  EXPECT_THAT(failure("local t = {}; t.self = t; return t"), testing::HasSubstr("contains itself"));
  EXPECT_THAT(failure("return { [{}] = 1 }"), testing::HasSubstr("a key must be a text or a number, not a table"));
  EXPECT_THAT(failure("return coroutine.create(print)"), testing::HasSubstr("a thread cannot be given to the game"));
  EXPECT_THAT(failure("local t = {}; for i = 1, 200 do t = { t } end; return t"), testing::HasSubstr("nested this deep"));
}

TEST_F(Lua, FunctionsCrossBothWays) {
  Value twice = run("return function(n) return n * 2 end")[0];
  const Value seven[] = {7};
  EXPECT_EQ(twice.function()->call(seven)[0], 14);
  // The same function handed in twice must be equal in Lua, or scripts could not recognise a
  // listener that they had registered.
  EXPECT_EQ(run("local a, b = ...; return a == b, a(4)", {twice, twice})[0], true);

  Value add = function([](Args a) { return Results(a[0].number() + a[1].number()); });
  // The sum is 3 and `select('#')` counts one result, which makes 4; an extra result pushed by the
  // binding would change the total.
  EXPECT_EQ(run("local add = ...; return add(1, 2) + select('#', add(1, 2))", {add})[0], 4);
  EXPECT_EQ(run("return ...", {add})[0], add);
  Value fails = function([](Args) -> Results { throw std::runtime_error("no such map"); });
  // Called from a line of Lua, the C++ exception gets that line in front. In the next check pcall
  // calls the function directly, so there is no line to name and the message stays bare.
  EXPECT_EQ(failure("local f = ...\nf()", {fails}), "mod/main.lua:2: no such map");
  EXPECT_EQ(run("return select(2, pcall(...))", {fails})[0], "no such map");
}

TEST_F(Lua, TheSandboxHoldsWhatAModNeeds) {
  // Counts the names that are absent: all eight have to be, which gives 8.
  EXPECT_EQ(run(R"(
    local missing = {}
    for _, name in ipairs { "io", "os", "debug", "package", "load", "loadfile", "dofile", "collectgarbage" } do
      if _G[name] == nil then missing[#missing + 1] = name end
    end
    return #missing, string.dump)")[0],
            8);
  // A module gets its own name as `...`, and the dot in it becomes a slash in the path. The file
  // returns a new table whenever it runs, so the assert holds only if the second `require` answers
  // from memory. 9 // 2 is 4, hence lib.tools4.
  files["lib/tools.lua"] = "local name = ...; return { name = name, half = function(n) return n // 2 end }";
  files["loop.lua"] = "return require 'loop'";
  EXPECT_EQ(run("local t = require 'lib.tools'; assert(t == require 'lib.tools'); return t.name .. t.half(9)")[0], "lib.tools4");
  EXPECT_THAT(failure("require 'loop'"), testing::HasSubstr("'loop' requires itself"));
  EXPECT_THAT(failure("require '../other/main'"), testing::HasSubstr("there is no file"));
  // An escape character followed by "Lua" opens a precompiled chunk. Lua does not verify bytecode,
  // so only source text is accepted, both from `require` and from `load`.
  files["code.lua"] = "\x1bLua";
  EXPECT_THAT(failure("require 'code'"), testing::HasSubstr("attempt to load a binary chunk"));
  EXPECT_FALSE(state.load("\x1bLua", "x"));
  EXPECT_THAT(state.load("return +", "mod/a.lua").error(), testing::HasSubstr("mod/a.lua:1:"));
  // `getmetatable` answers with a boolean for a game table, so a script cannot reach the metatable
  // that all of its accesses depend on.
  EXPECT_THAT(failure("getmetatable(...).__index = nil", {table()}), testing::HasSubstr("attempt to index a boolean"));
}

TEST_F(Lua, PatternsAnswerAsLuaDoes) {
  struct Case {
    const char *code, *expected;
  };
  // The expected text is all results joined with spaces, including the position or the count. An
  // empty match ends one before its start: at position 6 of 'hello' it is "6 5", while position 10
  // lies beyond the end and gives nil. An empty pattern matches 'abc' in four places, and a
  // replacement function that returns nil keeps the text but still counts.
  static constexpr Case CASES[] = {
      {"('hello world'):find('o w')", "5 7"},
      {"('hello'):find('l+')", "3 4"},
      {"('hello'):find('(l)(l)')", "3 4 l l"},
      {"('a.b'):find('.', 2, true)", "2 2"},
      {"('hello'):find('', 10)", "nil"},
      {"('hello'):find('', 6)", "6 5"},
      {"('hello'):find('xyz')", "nil"},
      {"('key = value'):match('^(%w+)%s*=%s*(%w+)$')", "key value"},
      {"('2024-03-09'):match('(%d+)-(%d+)-(%d+)')", "2024 03 09"},
      {"('f(a(b)c)d'):match('%b()')", "(a(b)c)"},
      {"('THE (quick) fox'):find('%f[%a]%a+%f[%A]')", "1 3"},
      {"('abcabc'):match('(a)(b)c%1%2')", "a b"},
      {"('  trim  '):match('^%s*(.-)%s*$')", "trim"},
      {"('x]y'):match('[]]')", "]"},
      {"('x-y'):match('[%-]y')", "-y"},
      {"('x9'):match('[^%a]')", "9"},
      {"('hello'):match('()ll()')", "3 5"},
      {"('hello'):match('.-(l?)o')", "l"},
      {"('abc'):gsub('%w', '%0%0')", "aabbcc 3"},
      {"('abc'):gsub('', '-')", "-a-b-c- 4"},
      {"('hello world'):gsub('o', 'O', 1)", "hellO world 1"},
      {"('$name is $age'):gsub('%$(%w+)', { name = 'Ann', age = 7 })", "Ann is 7 2"},
      {"('abc'):gsub('%w', function(c) if c == 'b' then return 'X' end end)", "aXc 3"},
      {"('a,b'):gsub('(%w),(%w)', '%2,%1')", "b,a 1"},
      {"('abc'):gsub('^a', 'x')", "xbc 1"},
      {"(function() local s = '' for k, v in ('a=1, b=2'):gmatch('(%w+)=(%w+)') do s = s .. k .. v end return s end)()", "a1b2"},
      {"(function() local n = 0 for _ in ('abc'):gmatch('x*') do n = n + 1 end return n end)()", "4"},
      {"pcall(string.find, 'a', '[a')", "false malformed pattern (missing ']')"},
      {"pcall(string.find, 'a', '%')", "false malformed pattern (ends with '%')"},
      {"pcall(string.find, 'a', '(a')", "false unfinished capture"},
      {"pcall(string.gsub, 'a', 'a', '%2')", "false invalid capture index %2"},
      {"pcall(string.rep('(a)', 40).find, string.rep('a', 40), string.rep('(a)', 40))", "false too many captures"},
  };
  for (const Case& c : CASES) {
    // `table.pack` records the number of results in `n`, so a nil among them is not lost, and
    // `tostring` is needed because `table.concat` refuses nil and booleans.
    std::string code =
        "local r = table.pack(" + std::string(c.code) + "); for i = 1, r.n do r[i] = tostring(r[i]) end return table.concat(r, ' ')";
    EXPECT_EQ(run(code)[0], c.expected) << c.code;
  }
}

// Each of these would hang or bring down a program that trusted it.
TEST_F(Lua, HostileScriptsAreStopped) {
  state.setSteps(1'000'000);
  // Some of these swallow the error that should stop them, some do enormous work inside one
  // library call, and others grow memory. The 60 doublings make 61 tables but 2^60 paths, so
  // copying has to notice sharing. The two loops that stop at 20 would finish by themselves; they
  // belong here because the 20 x 1000 entries they copy are charged for, too.
  static constexpr const char* ENDLESS[] = {
      "while true do end",
      "while true do pcall(function() while true do end end) end",
      "pcall(function() while true do end end)",  // returns as if nothing had happened
      "local function f() return pcall(f) end while true do f() end",
      "local function f() xpcall(f, f) end while true do f() end",
      "local function f() while true do end end xpcall(f, f)",
      "local function f() error('x') end while true do xpcall(f, f) end",
      "(''):rep(1e18)",
      "(('b'):rep(1000000)):find('[' .. ('a'):rep(1000000) .. ']')",
      "local s = ('a'):rep(10000000) while true do utf8.len(s) end",
      "local s = ('b'):rep(10000000) while true do pcall(string.packsize, s) end",
      "local s = ('\\1'):rep(1000000) while true do ('%q'):format(s) end",
      "local function f() while true do pcall(coroutine.wrap(f)) end end f()",
      "local c = coroutine.wrap(function() while true do coroutine.yield() end end) while true do c() end",
      "(('a'):rep(3000)):find(('.-'):rep(30) .. 'b')",
      "(('a'):rep(10000000)):find(('a'):rep(100000) .. 'b', 1, true)",
      "table.move({}, 1, 1 << 60, 2)",
      "local t = {} for i = 1, 100000 do t[i] = i end while true do table.insert(t, 1, 0) end",
      "while true do pcall(string.rep, 'x', 1 << 40) end",
      "while true do pcall(string.rep, 'x', 200000000) end",
      "local s = 'x' while true do s = s .. s end",
      "local t = {} while true do t = { t, t } end",
      "local game = ... while true do game[#game + 1] = { 'some text' } end",
      "local t = { 1 } for i = 1, 60 do t = { t, t } end local game = ... while true do game.x = t end",
      "local t = {} for i = 1, 1000 do t[i] = { i } end local game = ... for i = 1, 20 do game.x = t end",  // each costs a microsecond
      "local t = {} for i = 1, 1000 do t['k' .. i] = i end local game = ... for i = 1, 20 do game.x = t end",
      "setmetatable({}, { __index = function(t, k) while true do end end }).x()",
      "pcall(function() local x <close> = setmetatable({}, { __close = function() while true do end end }) error('x') end)",
      "coroutine.wrap(function() local x <close> = setmetatable({}, { __close = function() while true do end end }) while true do end "
      "end)()",
      "local function f(s) return (s:gsub('.', f)) end while true do pcall(f, 'a') end",
      "local function f() local t = { 2, 1 } table.sort(t, f) end while true do pcall(f) end",
      "local t = setmetatable({}, {}) getmetatable(t).__index = function(t, k) return t[k] end while true do pcall(next, t, t.a) end",
  };
  for (const char* code : ENDLESS) {
    // The capture compiles the chunk before the fiber starts, so only running it has to fit on the
    // small stack.
    Fiber fiber([&, chunk = load(code)] {  // its stack is the smallest that a script ever has
      // A new table for each script, so that what one has written does not use up the limit for
      // the next.
      const Value game[] = {table()};
      try {
        chunk.function()->call(game);
        ADD_FAILURE() << "came to an end: " << code;
      } catch (const events::OutOfTime&) {
      } catch (const std::exception& e) {
        // Out of memory or stack: an ordinary failure, when the script does not insist.
        EXPECT_THAT(e.what(), testing::AnyOf(testing::HasSubstr("not enough memory"), testing::HasSubstr("overflow"))) << code;
      }
    });
    fiber.resume();
  }
  EXPECT_EQ(run("return 1 + 1")[0], 2);  // the state has survived them all
}

// What a script writes into the game's tables is not its own memory, but is limited, too.
TEST_F(Lua, TheGamesTablesAreNotFilledForEver) {
  const Ref<Table> game = table();
  const int64_t others = base::budget::MOD_VALUES - int64_t(base::budget::MIB);
  // Pretends that all but one MiB of the allowance is in use. Texts of 10,000 bytes then fit about
  // 104 times, which is the 100 give or take 10 below.
  base::valueMemory += others;
  EXPECT_THAT(failure("local game = ... for i = 1, 1000 do game[i] = ('x'):rep(10000) end", {game}), testing::HasSubstr("are full"));
  EXPECT_NEAR(double(game->length()), 100, 10);
  EXPECT_THAT(failure("local game = ... for i = 1, 1e6 do game[i] = i end", {game}), testing::HasSubstr("are full"));
  game->clear();  // memory that was given back no longer counts
  EXPECT_EQ(run("local game = ... game.x = 'y' return game.x", {game})[0], "y");
  // The counter is shared by the whole program, so what was added has to be taken off again before
  // other tests run.
  base::valueMemory -= others;
}

// Nor do those that a script has looked at and let go.
TEST_F(Lua, WhatTheGameTellsDoesNotPileUp) {
  const Value listener = run("return function(told) return told.i end")[0];
  // The texts alone add up to 20,000 x 200 bytes, about 4 MB. If the script's side held on to the
  // tables it was given, the limit of one MiB would be passed long before the end.
  const int64_t before = base::valueMemory;
  for (int i = 0; i < 20'000; ++i) {
    const Value told = table({{"i", i}, {"text", std::string(200, 'x')}});
    ASSERT_EQ(listener.function()->call({&told, 1})[0], i);
    ASSERT_LT(base::valueMemory - before, int64_t(base::budget::MIB)) << i;
  }
}

TEST_F(Lua, AHandlerIsCalledAsInLua) {
  // The handler gets the error value itself, here a table, and makes "no!" of it. The second
  // `xpcall` is left in the middle by a yield of 1 and continued with 5, so it returns 1 + 5 = 6.
  // A handler that fails itself still only makes `xpcall` return false.
  Results got = run(R"(
    local failed, why = xpcall(function(a) error({ text = a }) end, function(e) return e.text .. "!" end, "no")
    local waits = coroutine.wrap(function() return xpcall(function(a) return a + coroutine.yield(a) end, print, 1) end)
    assert(waits() == 1)
    local done, sum = waits(5)
    assert(done and not failed and not xpcall(error, error))
    return why, sum)");
  EXPECT_EQ(got[0], "no!");
  EXPECT_EQ(got[1], 6);
}

TEST_F(Lua, DeepRecursionAndFinalizersAreRefused) {
  // `__len` answers 0 when the cost is computed, and something else afterwards.
  EXPECT_THAT(
      failure("local n = 0 table.insert(setmetatable({}, { __len = function() n = n + 1 return n > 1 and 1 << 50 or 0 end }), 1, 5)"),
      testing::HasSubstr("'__len'"));
  // The addition keeps this from being a tail call, which would run for ever without needing any
  // stack.
  EXPECT_THAT(failure("local function f() return 1 + f() end f()"), testing::HasSubstr("stack overflow"));
  EXPECT_THAT(failure("local t = setmetatable({}, {}) getmetatable(t).__index = function(t, k) return t[k .. 'x'] end return t.a"),
              testing::HasSubstr("overflow"));
  // A finalizer would run whenever the collector gets to it, outside any call that the script
  // could be held to.
  EXPECT_THAT(failure("setmetatable({}, { __gc = print })"), testing::HasSubstr("'__gc' is not available"));
  EXPECT_THAT(failure("error({})"), testing::HasSubstr("raised a table"));
  // The message names only the type. Asking `__tostring` for a better one would run script code
  // after the failure, and here that code has no end.
  EXPECT_THAT(failure("error(setmetatable({}, { __tostring = function() while true do end end }))"), testing::HasSubstr("raised a table"));
}

// Two fibers are inside the same function of one state, and `run` enters it between their turns.
// The one that came in first is not the first to leave, so each needs a Lua stack of its own.
TEST_F(Lua, AScriptMayWaitInsideTheGameWhileOthersComeIn) {
  Value wait = function([](Args) {
    Fiber::pause();
    return Results(1);
  });
  Value waits = load("local wait, name = ...; local n = 0; for i = 1, 3 do n = n + wait() end; return name .. n");
  std::string log;
  auto start = [&](const char* name) {
    // `log` outlives the fibers and is shared; the rest is copied, because `start` returns before
    // the fiber first runs.
    return std::make_unique<Fiber>([&log, waits, wait, name] {
      const Value arguments[] = {wait, name};
      log += toText(waits.function()->call(arguments)[0]) + " ";
    });
  };
  auto a = start("a"), b = start("b");
  for (int i = 0; i < 6; ++i) {
    // Each script pauses three times and ends on its fourth turn. Leaving out one turn of `a` lets
    // `b` end in the fourth round and `a` in the fifth; resuming a fiber that has ended does
    // nothing.
    if (i != 1) a->resume();
    b->resume();
    EXPECT_EQ(run("return 5")[0], 5);
  }
  EXPECT_EQ(log, "b3 a3 ");
}

TEST_F(Lua, TheGamesSlowWorkCountsButNotThePlayersTime) {
  host::ScriptedClock clock;
  LuaState timed({.owner = "mod", .clock = &clock});
  int calls = 0;
  // Each call takes an hour on the clock. Outside a fiber this is the game working for the script
  // and counts; in a fiber it pauses, as if waiting for a player, and does not. The exception
  // shows that a call that fails is treated alike.
  Value work = function([&](Args) -> Results {
    ++calls;
    clock.time += 3600;
    if (Fiber::current()) Fiber::pause();
    throw std::runtime_error("no");
  });
  const Value arguments[] = {work};
  auto call = [&](const char* text) { timed.load(text, "main")->function()->call(arguments); };
  EXPECT_THROW(call("local work = ... while true do pcall(work) end"), events::OutOfTime);
  EXPECT_LE(calls, 10);
  Fiber talk([&] { call("local work = ... for i = 1, 100 do pcall(work) end"); });
  while (talk.resume()) {
  }
  EXPECT_GE(calls, 100);
}

// `processor` goes through `now`, so it moves the clock and counts as a look as well.
struct CountingClock : host::Clock {  // time passes only while it is looked at
  explicit CountingClock(double step, double share = 1) : step(step), share(share) {}
  const double step, share;  // the second: how much of it the processor works for this program
  int looks = 0;
  double now() override { return step * ++looks; }
  void sleep(double) override {}
  int64_t wall() override { return 0; }
  double processor() override { return share * now(); }
};

// One that asked the game for something in between could compare long texts for hours.
TEST_F(Lua, TimeCountsWhateverAScriptAsksTheGame) {
  // Every round goes into the game and back. If that started the time afresh, these loops would
  // never run out of it; 10,000 looks stand for ten seconds here.
  for (const char* code : {"local game = ... while true do local hp = game.hp end", "local game = ... while true do game:hurt(0) end",
                           "local game = ... while true do pairs(game) end"}) {
    CountingClock clock(0.001);
    LuaState timed({.owner = "mod", .clock = &clock});
    const Value arguments[] = {make<Battler>()};
    EXPECT_THROW(timed.load(code, "main")->function()->call(arguments), events::OutOfTime);
    EXPECT_LT(clock.looks, 10'000) << code;
  }
  // Each look moves the clock by a second, but the processor worked only a millionth of it for
  // this program. The script must not pay for the rest.
  CountingClock crowded(1, 1e-6);
  LuaState honest({.owner = "mod", .clock = &crowded});
  EXPECT_NO_THROW(honest.load("for i = 1, 1000000 do end", "main")->function()->call({})) << "others had the processor";
}

// Comparing two of them is one instruction, and may take a fifth of a second.
TEST_F(Lua, WhoeverHasLongTextsIsLookedAtMoreOften) {
  CountingClock clock(1e-6);
  LuaState timed({.owner = "mod", .clock = &clock});
  // Returns how often the clock was looked at during a run. A look costs a microsecond, so the
  // limit itself is not reached.
  auto looks = [&](const char* text) {
    clock.looks = 0;
    timed.load(text, "main")->function()->call({});
    return clock.looks;
  };
  const int before = looks("for i = 1, 10000 do local x = i < 5 end");
  // The long text is made inside a coroutine and kept in a global, so it has to be noticed
  // whichever Lua thread allocates it. The next run creates nothing, yet is still watched closely
  // because the text is alive.
  EXPECT_GT(looks("coroutine.wrap(function() text = ('x'):rep(1000000) end)() for i = 1, 10000 do local x = i < 5 end"), 10 * before);
  EXPECT_GT(looks("for i = 1, 10000 do local x = i < 5 end"), 10 * before);
  looks("text = nil");
  // Clearing the global only makes the text garbage; the rate falls back once it has been
  // collected.
  timed.collect(true);
  EXPECT_LT(looks("for i = 1, 10000 do local x = i < 5 end"), 2 * before);
}

TEST(LuaLimits, AScriptThatNeverReturnsIsOffInTheEnd) {
  LuaState state({.owner = "mod"});
  Value again = *state.load("calls = (calls or 0) + 1; while true do end", "main");
  // Five overruns are what the default options allow. After that even a harmless text is refused,
  // and a call fails with an ordinary error instead of using up its time again.
  for (int i = 0; i < 5; ++i) EXPECT_THROW(again.function()->call({}), events::OutOfTime);
  EXPECT_FALSE(state.load("return calls", "main"));
  EXPECT_THAT([&] { again.function()->call({}); }, testing::ThrowsMessage<std::runtime_error>(testing::HasSubstr("is off")));
}

// Destroying a paused fiber has to unwind the script, and pcall must not catch that as it would an
// error. `waited` stays 1 because no script gets to call `wait` again, and `went` stays false
// because the call does not return, even where nothing follows the pcall.
TEST_F(Lua, ADroppedFiberEndsAScriptThatDoesNotWantTo) {
  int waited = 0;
  Value wait = function([&](Args) {
    ++waited;
    Fiber::pause();
    return Results();
  });
  for (const char* code : {"local wait = ... while true do pcall(wait) end", "local wait = ... pcall(wait)",
                           "local wait = ... while true do pcall(coroutine.wrap(function() while true do pcall(wait) end end)) end"}) {
    waited = 0;
    bool went = false;
    auto fiber = std::make_unique<Fiber>([&, chunk = load(code)] {
      const Value arguments[] = {wait};
      chunk.function()->call(arguments);
      went = true;
    });
    fiber->resume();
    fiber.reset();
    EXPECT_EQ(waited, 1);
    EXPECT_FALSE(went);
  }
  EXPECT_EQ(run("return 5")[0], 5);
}

TEST_F(Lua, HandlersThatCallThemselvesThroughTheGameEnd) {
  Value again;
  // `again` is captured by reference because it is filled in only afterwards. Each level is a Lua
  // call inside a C++ call, so Lua's own count of its stack does not see all of the depth.
  Value callBack = function([&](Args a) { return again.function()->call(a); });
  again = load("local f = ...; return f(f)");
  EXPECT_THAT(failure("local f = ...; return f(f)", {callBack}), testing::HasSubstr("too deeply"));
  // Using up the stack on every level, too, with the largest frames there are.
  again = load(
      "local f = ...; local function g(s) if #s > 1 then return (s:sub(2):gsub('^.', function() return g(s:sub(2)) end)) end "
      "f(f) end return g(('x'):rep(90))");
  // With 90 characters, `g` nests 89 calls of `gsub` before it calls `f` once more. The test
  // passes if the pcall returns at all, on the small stack of a fiber, instead of running over its
  // end.
  Fiber fiber([&] { run("local f = ...; return pcall(f, f)", {callBack}); });
  fiber.resume();
}

// `kept` and `game.f` hold a function of a state that is gone. Calling it must throw, and letting
// go of it, as `clear` does, must work without the state.
TEST(LuaClosing, LeavesHusksThatFail) {
  Value kept;
  auto game = table();
  {
    LuaState state({.owner = "mod"});
    Value chunk = state.load("local game = ...; game.f = function() return game end; return game.f", "x").value();
    const Value arguments[] = {game};
    kept = chunk.function()->call(arguments)[0];
  }
  EXPECT_THROW(kept.function()->call({}), std::runtime_error);
  game->clear();
}

TEST(LuaClosing, AScriptMayCloseItself) {
  auto state = std::make_unique<LuaState>(LuaOptions{.owner = "mod"});
  Value end = function([&](Args) { state.reset(); });
  Value chunk = state->load("local finish = ...; finish(); return 1", "x").value();
  const Value arguments[] = {end};
  // The state goes while its script is still inside `finish()`, so there is nothing to return to:
  // the caller gets an exception instead of the 1.
  EXPECT_THROW(chunk.function()->call(arguments), std::runtime_error);
}

TEST(LuaTask, RunsOneFrameAtATimeWithoutLimits) {
  LuaState state({.owner = "driver", .limited = false});
  // Ten steps would not last for a single frame; a state that is not limited has to ignore them.
  state.setSteps(10);
  Value driver =
      state.load("return function(game, host)\n for i = 1, 3 do game.frame = i; coroutine.yield() end\n error('at the end') end", "run.lua")
          .value()
          .function()
          ->call({})[0];
  auto game = table();
  const Value arguments[] = {game, table()};
  LuaTask task(state, driver, arguments);
  // Each `resume` runs up to the next yield, so the frame is already set when it returns. The
  // fourth continues after the loop and meets the error, and from then on `resume` answers false.
  for (int i = 1; i <= 3; ++i) {
    EXPECT_TRUE(task.resume());
    EXPECT_EQ(game->get("frame"), i);
  }
  try {
    task.resume();
    ADD_FAILURE();
  } catch (const LuaError& error) {
    EXPECT_STREQ(error.what(), "run.lua:3: at the end");
    EXPECT_THAT(error.trace, testing::HasSubstr("run.lua:3: in function"));
  }
  EXPECT_FALSE(task.resume());
}

}  // namespace mods
