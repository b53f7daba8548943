// A long recorded walk through a whole edition ends in the same state, with and without sound, threads and mods.
#include <filesystem>

#include "base/save_serializer.hpp"
#include "gen3/field/map.hpp"
#include "gen3/game/owner_fixture.hpp"
#include "host/audio.hpp"
#include "host/host.hpp"
#include "host/threads.hpp"

namespace gen3 {

// Walks through an edition with random but repeatable button presses, once bare and once with a
// window, sound, threads and mods, and compares where the two walks end. play() chooses the
// equipment before it boots, draws the presses from a generator of its own and returns the saved
// session, the seeds and the number of maps seen. Two runs are alike only if nothing in the extra
// equipment draws from the game's generators or changes its state.
struct RecordedWalk : OwnerTest {
  // Test leaves this pure virtual in googletest. The empty body allows objects of the fixture to
  // be made by hand, so that one test can hold several walks.
  void TestBody() override {}

  struct End {
    std::string map, session;
    uint32_t main, second, encounter;
    int maps;
  };
  // mkdtemp() replaces the six X in place, so the string holds the real folder only after
  // furnish().
  std::string folder = (std::filesystem::temp_directory_path() / "tarnwick-walk-XXXXXX").string();
  std::unique_ptr<host::Host> host;

  // The game goes first, while the host it runs on still exists; the host follows, and the folder
  // is removed only when neither can write to it any more.
  ~RecordedWalk() override {
    if (game) game->reset();
    game = nullptr;
    host = nullptr;
    if (machine) host::NativeFiles::removeTree(folder);
  }

  // Adds sound, threads, and a mod that listens to everything and changes nothing.
  void furnish() {
    mkdtemp(folder.data());
    host = std::move(*host::Host::start({.display = host::HostOptions::Display::None, .files = {.saveFolder = folder}}));
    machine = host.get();
    if (host->audio()) host->audio()->useTicks();
    ASSERT_TRUE(host->files().createFolder("mods/listener"));
    ASSERT_TRUE(host->files().write("mods/listener/manifest.json", R"({"api": 3, "version": "1.0", "targets": ["gen3"]})"));
    // Each wrapped hook passes its arguments on to next and returns what comes back, so the mod
    // takes part in the calls without altering a result. The events only leave a name in the mod's
    // own exports.
    ASSERT_TRUE(host->files().write("mods/listener/main.lua", R"(
      return function(mod)
      for _, name in ipairs { "map.entered", "world.interacted", "save.created", "world.blacked_out" } do mod.events.on(name, function(payload) mod.exports.last = name end) end
      for _, name in ipairs { "input.step", "encounter.roll", "encounter.species", "world.interact", "world.talk", "world.talk_to", "core.logic_speed", "render.hud", "item.use" } do mod.hooks.wrap(name, function(next, ...) return next(...) end) end
      end
    )"));
  }

  // Holds each button for a while and often presses A; battles and talks come as they may.
  End play(const std::string& edition, bool everything, int steps) {
    host::setThreadsAvailable(everything);
    if (everything) {
      open();
      furnish();
    }
    boot(edition);
    if (everything) {
      EXPECT_EQ(game->loader->status->get("errors").table()->size(), 0u) << toText(game->loader->status->get("errors")[1]["message"]);
      EXPECT_EQ(game->loader->status->get("loaded").table()->size(), 2u);  // the diorama, a mod that comes with the program, is loaded, too
    }
    game->newGame({.action = BootAction::NewGame, .name = "ANA"});
    frames(60);
    // The same seed in both runs and apart from the game's generators, so both get the same
    // presses in the same order.
    SeededRandom hand{11};
    std::set<std::string> maps;
    while (steps > 0) {
      // Up and down are listed twice and so come up in two of six draws each, right and left in
      // one.
      static constexpr std::string_view BUTTONS[] = {"up", "up", "right", "down", "down", "left"};
      const std::string_view button = BUTTONS[hand.draw(0, 5)];
      const int length = hand.draw(4, 90);
      input->sourcePress(button, "record");
      for (int i = 0; i < length; ++i) {
        frames(1);
        // Draws only in the full run: a picture must not change the state.
        if (everything && i % 16 == 0) game->draw();
      }
      input->sourceRelease(button, "record");
      if (hand.draw(0, 2) == 0) {
        press("a");
        frames(30);
        press("b");
      }
      if (hand.draw(0, 9) == 0) {
        press("start");
        frames(30);
        press("b");
        frames(30);
      }
      // Only the frames a direction is held are counted, not those of the presses in between. With
      // 47 frames on average, 9000 steps make about 190 rounds.
      steps -= length;
      maps.insert(game->map.current);
    }
    // Must come before the session is turned into a table, or the record would lack the present
    // state of the generators.
    game->rng.captureToSession(*game->session);
    const Ref<Table> record = SaveSchema::toSaveTable(*game->session);
    // These blocks are taken out of the comparison, for they may differ with the equipment and not
    // with the walk.
    for (const char* own : {"meta", "modData", "options"}) record->set(own, {});
    // The setting is global, so it is put back for the tests that follow.
    host::setThreadsAvailable(true);
    return {game->map.current,     *SaveSerializer::encode(record), game->rng.main.seed,
            game->rng.second.seed, game->rng.encounter.seed,        int(maps.size())};
  }
};

TEST(RecordedWalks, EndAlikeWithEverythingAndWithNothing) {
  for (const char* edition : {"brakken", "torvane"}) {
    // The walk is a temporary, destroyed at the end of this line, so the first game is gone before
    // the second begins.
    const auto bare = std::make_unique<RecordedWalk>()->play(edition, false, 9000);
    const auto full = std::make_unique<RecordedWalk>()->play(edition, true, 9000);
    EXPECT_EQ(bare.session, full.session) << edition << " " << bare.map << " " << full.map;
    EXPECT_EQ(std::tie(bare.main, bare.second, bare.encounter), std::tie(full.main, full.second, full.encounter)) << edition;
    // Two walks that never left the first room would also be alike, and would prove little.
    EXPECT_GT(bare.maps, 1) << "he found a way out";
  }
}

}  // namespace gen3
