// What mods cost: without listeners, with them, and at the start of a game.
#include <benchmark/benchmark.h>
#include <unistd.h>

#include "../tests/tests_support.hpp"
#include "host/files.hpp"
#include "mods/handle.hpp"
#include "mods/loader.hpp"
#include "mods/lua_state.hpp"

namespace mods {

// Times the parts of the mod layer: asking for a hook nobody wrapped, calling wrapped hooks and
// listeners, running Lua code itself, and loading fifty mods from disk. The small benchmarks
// compile a Lua chunk with this helper, which runs the chunk and takes its first result, so the
// text must return the function wanted. That function is wrapped, heard or called directly, and
// compiling stays outside the timed loop. endlessHandler and loadFiftyMods make their Lua state or
// loader inside the loop, so that work counts too.
static Value lua(LuaState& state, const char* text) { return state.load(text, "bench").value().function()->call({})[0]; }

static void unclaimedHook(benchmark::State& state) {
  events::Runtime runtime;
  for (auto _ : state) benchmark::DoNotOptimize(runtime.wantsHook(events::Hook::BattleDamage));
}

static void claimedHook(benchmark::State& state) {
  events::Runtime runtime;
  LuaState a({.owner = "a"}), b({.owner = "b"});
  // Two separate Lua states wrap the same hook, so a call crosses from C++ into Lua and back for
  // each mod. A volume of 1 is halved twice and comes out as 0.25.
  for (LuaState* mod : {&a, &b})
    runtime.wrap(events::Hook::MusicVolume,
                 wrapperOf(lua(*mod, "return function(next, volume, context) return next(volume, context) * 0.5 end")), "m");
  auto context = table({{"song", "Theme"}});
  for (auto _ : state) {
    const Value arguments[] = {1, context};
    benchmark::DoNotOptimize(runtime.call(
        events::Hook::MusicVolume, [](Args a) { return Results(a[0]); }, arguments));
  }
}

static void claimedHookNative(benchmark::State& state) {
  events::Runtime runtime;
  // The same chain as in claimedHook with the same result, 0.25, but without Lua: the difference
  // between the two is the price of the language border.
  for (int i = 0; i < 2; ++i)
    runtime.wrap(
        events::Hook::MusicVolume, [](events::Next next, Args a) { return Results(next(a)[0].number() * 0.5); }, "m");
  auto context = table({{"song", "Theme"}});
  for (auto _ : state) {
    const Value arguments[] = {1, context};
    benchmark::DoNotOptimize(runtime.call(
        events::Hook::MusicVolume, [](Args a) { return Results(a[0]); }, arguments));
  }
}

static void heardEvent(benchmark::State& state) {
  events::Runtime runtime;
  LuaState mod({.owner = "m"});
  Value heard = lua(mod, "local n = 0; return function(event) n = n + event.turn end");
  runtime.listen(
      events::Event::BattleTurnStarted, [&](const Value& payload) { heard.function()->call(Args(&payload, 1)); }, 0, "m");
  for (auto _ : state) runtime.emit(events::Event::BattleTurnStarted, table({{"turn", 3}}));
}

static void fieldRead(benchmark::State& state) {
  LuaState mod({.owner = "m"});
  // The loop below runs 1000 rounds per call and the benchmark calls it many times, so the step
  // allowance is raised to 2^60 to keep it from ending the run.
  mod.setSteps(int64_t(1) << 60);
  Value read = lua(mod, "return function(move) local n = 0; for i = 1, 1000 do n = n + move.power end return n end");
  const Value move[] = {table({{"id", "TACKLE"}, {"power", 35}})};
  for (auto _ : state) benchmark::DoNotOptimize(read.function()->call(move));
  // Counts each read of move.power as one item, so the reported rate is per field read and not per
  // call.
  state.SetItemsProcessed(state.iterations() * 1000);
}

static void endlessHandler(benchmark::State& state) {
  for (auto _ : state) {
    LuaState mod({.owner = "m"});
    Value loop = lua(mod, "return function() while true do end end");
    // The Lua loop has no exit of its own. Only OutOfTime ends it, and catching that here lets the
    // next iteration begin.
    try {
      loop.function()->call({});
    } catch (const events::OutOfTime&) {
    }
  }
}

static void loadFiftyMods(benchmark::State& state) {
  // The process id keeps two runs at the same time out of each other's folder.
  std::string folder = "/tmp/mods_bench." + std::to_string(getpid());
  for (int i = 0; i < 50; ++i) {
    std::string mod = folder + "/mods/mod" + std::to_string(i);
    host::NativeFiles::createFolder(mod);
    (void)host::NativeFiles::write(mod + "/manifest.json", R"({"api": 3})");
    (void)host::NativeFiles::write(mod + "/main.lua", R"(return function(mod)
      mod.options.define { { key = "on", type = "toggle", default = true } }
      mod.registries.moves.patch("TACKLE", { power = 50 })
      mod.hooks.wrap("exp.gain", function(next, context) return next(context) end)
      mod.events.on("map.entered", function(event) mod.save.map = event.mapId end)
    end)");
  }
  {
    // The inner block ends the life of the files and the bench before the folder beneath them is
    // removed.
    auto files = host::openFiles({.saveFolder = folder}).value();
    tests::Bench bench;
    for (auto _ : state) {
      auto loader = make<Loader>(bench.services(), ModLinks{.files = files.get()});
      // Made anew for each load, because every mod patches the power of TACKLE from 35 to 50 and
      // no load should start from an earlier one's result.
      auto data = table({{"moves", table({{"TACKLE", table({{"power", 35}})}})}});
      loader->load(data);
      if (loader->status->get("loaded").table()->size() != 50) state.SkipWithError("not all were loaded");
      state.PauseTiming();
      // The loader is destroyed while the clock is paused, so only making it and loading are
      // measured.
      loader = nullptr;
      state.ResumeTiming();
    }
  }
  host::NativeFiles::removeTree(folder);
}

BENCHMARK(unclaimedHook);
BENCHMARK(claimedHook);
BENCHMARK(claimedHookNative);
BENCHMARK(heardEvent);
BENCHMARK(fieldRead);
BENCHMARK(endlessHandler)->Unit(benchmark::kMillisecond);
BENCHMARK(loadFiftyMods)->Unit(benchmark::kMillisecond);

}  // namespace mods
