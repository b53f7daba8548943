// A tiny game without graphics, sound, threads and mods: the lowest rooms are enough for it.
#include <gtest/gtest.h>

#include "core/game.hpp"
#include "tests_support.hpp"

namespace core {
namespace {

// Leaves its marks at fixed steps, so the test can tell that updates, chance, save and stack work
// together: step 3 stores a drawn number, and step 5 takes the screen off the stack.
struct World : ScreenState {
  RECORD(World)
  explicit World(Game& game) : game(game) {
    screenId = "World";
    isOpaque = true;
  }
  void update(double) override {
    ++steps;
    if (steps == 3) game.save->set("found", game.services.chance.draw(1, 6));
    if (steps == 5) game.stack->pop();
  }
  Game& game;
  int steps = 0;
};
// Makes steps readable through Value; the listener for ScreenPopped needs it.
FIELDS(World, screenId, isOpaque, steps)

struct TinyGame : Game {
  using Game::Game;
  // Does the least a game needs to run: one table read from the cache and one screen on the stack.
  void load(const LoadOptions&) override {
    data->set("moves", Data::readTable(services.cache, "moves"));
    stack->push(make<World>(*this));
  }
  void update(double dt) override { stack->update(dt); }
};

}  // namespace

TEST(Game, RunsOnNothingButTheGroundFloor) {
  tests::Bench bench;
  // readTable() finds this file under the short name "moves".
  bench.cache.files["data/generated/moves.tdat"] = "return { TACKLE = { power = 35 } }";
  // The scripted draw: step 3 of World gets 4 from it, which the save must hold at the end.
  bench.chance.add({4});
  auto game = make<TinyGame>(bench.services());
  int popped = 0;
  auto heard = bench.runtime.on(
      events::Event::ScreenPopped,
      [&](const Value& payload) {
        // The screen pops itself during its fifth update, after counting it, so the event sees 5.
        EXPECT_EQ(payload["state"]["steps"], 5);
        ++popped;
      },
      0, "test");
  game->load({});
  // Lists seen through Value count from 1, so the first state is at 1, not 0.
  EXPECT_EQ(Value(game)["stack"]["states"][1]["screenId"], "World");
  EXPECT_EQ(Value(game)["data"]["moves"]["TACKLE"]["power"], 35);
  // Eight updates are three more than World lives for, so the stack is also updated while empty.
  for (int i = 0; i < 8; ++i) game->update(1 / 60.0);
  EXPECT_EQ(game->save->get("found"), 4);
  EXPECT_EQ(popped, 1);
  EXPECT_FALSE(game->stack->top());
}

TEST(StateStack, DrawsFromTheHighestVisibleOpaqueState) {
  tests::Bench bench;
  std::string log;
  // Writes its id when drawn and its id with a minus when it leaves, so the log shows the order of
  // both.
  struct Drawn : ScreenState {
    std::string& log;
    Drawn(std::string& log, const char* id, bool opaque) : log(log) {
      screenId = id;
      isOpaque = opaque;
    }
    void draw() override { log += screenId; }
    void exit() override { log += "-" + screenId; }
  };
  StateStack stack(bench.runtime);
  stack.push(make<Drawn>(log, "A", true));
  stack.push(make<Drawn>(log, "B", true));
  stack.push(make<Drawn>(log, "C", false));
  stack.draw();
  // B is opaque and hides A, so drawing begins at B and goes up to C. The exchange empties the log
  // for the next check.
  EXPECT_EQ(std::exchange(log, ""), "BC");
  // Declares B invisible and leaves the other states to the next handler. The search for an opaque
  // state then goes on down to A, which gives AC.
  bench.runtime.wrap(
      events::Hook::ScreenRenderVisible,
      [](events::Next next, Args a) { return argument(a, 0)["screenId"] == "B" ? Results(false) : next(a); }, "mod");
  stack.draw();
  EXPECT_EQ(std::exchange(log, ""), "AC");
  stack.clear();
  // Clearing leaves from the top down.
  EXPECT_EQ(log, "-C-B-A");
  EXPECT_FALSE(stack.pop());
}

TEST(GameVersion, EditionsAndTheirImages) {
  GameVersion versions;
  EXPECT_EQ(versions.set("garrith").engine, "game3");
  EXPECT_EQ(versions.active().cartShape(), "gba");
  // An unknown edition falls back to tobrin.
  EXPECT_EQ(versions.set("nobody").id, "tobrin");
  EXPECT_EQ(GameVersion::find("nevrin")->manifest(), "tools/rom_manifest_nevrin.json");
  EXPECT_EQ(GameVersion::find("tobrin")->manifest(), "tools/rom_manifest.json");
  EXPECT_TRUE(GameVersion::find("nevrin")->fixed("reflectOverflow"));
  EXPECT_FALSE(GameVersion::find("ostrel")->fixed("reflectOverflow"));
  versions.setRevisions("velmar", {{"aa", "1.0"}, {"bb", "1.1"}});
  EXPECT_EQ(versions.forSha1("bb")->id, "velmar");
  EXPECT_EQ(versions.revision("velmar", "bb")->label, "1.1");
  // The hash must match exactly: "BB" does not find the revision "bb".
  EXPECT_EQ(versions.forSha1("BB"), nullptr);
}

TEST(Version, DevelopmentBuildsNameTheirCommit) {
  std::map<std::string, std::string> files;
  // Reads from the map instead of a disk, by reference, so each change to files below shows in the
  // next call.
  auto engine = [&](std::optional<std::string_view> info = {}) {
    return Version::devEngine("0.0.0-dev", "/src", info, [&](const std::string& path) -> std::optional<std::string> {
      auto at = files.find(path);
      return at == files.end() ? std::nullopt : std::optional(at->second);
    });
  };
  EXPECT_EQ(engine(), "0.0.0-dev");
  // "xyz" is no hexadecimal commit, so gitCommit is taken, in lower case and cut to 12 digits.
  EXPECT_EQ(engine(R"({"gitCommitFull":"xyz","gitCommit":"ABCDEF0123456789"})"), "0.0.0-dev+abcdef012345");
  files["/src/.git/HEAD"] = "ref: refs/heads/main\n";
  files["/src/.git/packed-refs"] = "# pack\n1111111111111111 refs/heads/other\n2222222222222222 refs/heads/main\n";
  // HEAD names a branch without a file of its own, so its line in packed-refs is used, not the one
  // of the other branch above it.
  EXPECT_EQ(engine(), "0.0.0-dev+222222222222");
  files["/src/.git/refs/heads/main"] = "333333";
  // The branch's own file goes before packed-refs. Its 6 digits are not accepted as a commit, and
  // packed-refs is not asked instead, so the plain version remains.
  EXPECT_EQ(engine(), "0.0.0-dev");
  // Here .git is a file that points elsewhere; the relative path counts from /src.
  files = {{"/src/.git", "gitdir: ../real\n"}, {"/src/../real/HEAD", "4444444444444444\n"}};
  EXPECT_EQ(engine(), "0.0.0-dev+444444444444");
  EXPECT_EQ(Version{.engine = "1.2.3"}.title("X"), "X");
  EXPECT_EQ(Version().title(), "Tarnwick v0.0.0-dev");
}

}  // namespace core
