// Scripts on a map that only writes down what it is asked to do.
#include <gtest/gtest.h>

#include "base/logger.hpp"
#include "gen2/bench.hpp"
#include "gen2/scripts/script_machine.hpp"
#include "render/conversation.hpp"

namespace gen2 {
namespace {

// Keeps the callback of everything that takes time; `answer` calls it.
struct NoMap final : World {
  using World::World;
  // Callbacks that are still owed, in the order in which they were asked for.
  std::vector<std::function<void()>> waiting;
  int healed = 0;
  bool dark = false;

  // The list is taken out before anything is called, because a callback may let the script go on
  // and add to it. What is added waits for the next call. The result tells whether anything was
  // called, so a loop can empty the list.
  bool answer() {
    auto due = std::exchange(waiting, {});
    for (const auto& done : due) done();
    return !due.empty();
  }
  // An empty callback is dropped here, so answer() can call whatever it finds.
  void later(Done done) {
    if (done) waiting.push_back(std::move(done));
  }

  bool load() override { return true; }
  void release() override { vm->stop(); }
  void tickFrameClocks() override { vm->step(); }
  void tickMapNameSign() override {}
  void pollInput(const core::Input&) override {}
  void interact() override {}
  void step() override {}
  // Stands for a player who can walk: true as soon as no script runs.
  bool acceptsMenuInput() const override { return !vm->running(); }
  void snapshot(Table&) const override {}
  ItemUse useSelectItem() override { return {}; }
  ItemUse useItem(std::string_view) override { return {}; }
  std::string landmarkName() const override { return ""; }
  void restoreMapMusic() override {}
  void cancelMapNameSign() override {}
  void draw() override {}
  void dropBakes() override {}
  void warpTo(std::string_view, int, int, std::string_view, Done done) override { later(done); }
  void takeWarp(const Value&, Done done) override { later(done); }
  void warpToKivvetCenter(Done done) override { later(done); }
  void replaceBlock(int, int, int) override {}
  void objectToggled(const Actor*, std::string_view, bool) override {}
  void walk(const Ref<Actor>&, std::vector<std::string>, Done done) override { later(done); }
  void follow(const Ref<Actor>&, const Ref<Actor>&) override {}
  void emote(const Ref<Actor>&, std::string_view, Done done) override { later(done); }
  void variableSprite(int, std::string_view) override {}
  void moveObject(const Ref<Actor>&, int, int) override {}
  // The screen counts as dark or light at once, while the script waits for its answer.
  void fade(bool out, bool, Done done) override {
    dark = out;
    later(done);
  }
  void shake(int, Done done) override { later(done); }
  bool faded() const override { return dark; }
  // Every battle is won, but only at the next answer, so a script can be stopped while it is being
  // fought.
  void startBattle(BattleRequest, std::function<void(std::string_view)> done) override {
    later([done = std::move(done)] { done("win"); });
  }
  void engage(const Ref<Actor>&) override {}
  void whiteOut() override { vm->stop(); }
  std::string useFieldMove(std::string_view, const Ref<Dez>&) override { return ""; }
};

struct Scripts : testing::Test, tests::Gen2Bench {
  // The small scripts stand for one kind of trouble each, such as a jump without end or a call of
  // itself. `after` is written by a last row and shows whether the script got there.
  Scripts()
      : Gen2Bench(R"({
    kivvet = { DEZ_001 = { name = "MOSS", dex = 1, types = {"NORMAL"}, growthRate = "G", levelMoves = {}, genderRatio = 127,
      baseStats = { hp = 50, attack = 50, defense = 50, speed = 50, specialAttack = 50, specialDefense = 50 } } },
    gen2Scripts = {
      loop = { {"add_mem", "n"}, {"jump", "loop"} },
      deep = { {"add_mem", "n"}, {"call", "deep"}, {"write_mem", "after", 1} },
      typo = { {"set_result", 5}, {"dance"}, {"jump_if_true", "loop"}, {"special", "sing"}, {"give_item", "TONICC"},
        {"write_mem", "after", 1} },
      lost = { {"add_mem", "n"}, {"jump", "nowhere"}, {"write_mem", "after", 1} },
      calls = { {"call", "inner"}, {"write_mem", "after", 1} },
      inner = { {"add_mem", "n"}, {"return"}, {"write_mem", "after", 2} },
      tale = { {"fade", "out"}, {"show_text", "One."}, {"wait", 3}, {"walk_npc", "player", "up", "up"}, {"fade", "in"}, {"ask", "Two?"},
        {"menu", "A", "B"}, {"shake", 9}, {"emote", "player", "shock"}, {"start_battle", "wild", "DEZ_001", 5}, {"warp", "HOME", 1, 1},
        {"push_screen", "Page"}, {"write_mem", "after", 1} },
    } })") {
    game->world = world;
    world->player = make<Actor>();
    world->vm = make<ScriptMachine>(*world);
  }
  ~Scripts() override {
    // Dialogues and the script may still call into the world, so they end first, and the game lets
    // go of the world before it is destroyed.
    game->dialogues.clear();
    world->vm->stop();
    game->world = nullptr;
  }
  // A name that was not written reads as 0.
  double cell(std::string_view name) const { return world->vm->memory->get(name).number(); }
  // One frame in the order script, buttons, screens. An empty stack is not updated.
  void step() {
    world->tickFrameClocks();
    input->step();
    if (game->stack->top()) game->stack->update(1 / 60.0);
  }
  Ref<NoMap> world = make<NoMap>(*game);
};

// Whatever is wrong with a script, it ends, reports it, and the player can walk.
TEST_F(Scripts, AFaultyScriptEnds) {
  // `least` and `most` bound how often `n` was counted, and `after` tells whether the last row was
  // reached.
  struct Case {
    const char* script;
    int least, most, after;
  };
  std::string told;
  runtime.setErrorSink([&](std::string_view, std::string_view text) { told.append(text) += "\n"; });
  // In `typo` the result was 5 before the unknown command, yet `n` stays 0: the jump is not taken,
  // and faulty rows are passed over. In `calls` the return ends just the inner script.
  constexpr Case CASES[] = {{"loop", 1, 512, 0}, {"deep", 1, 512, 0}, {"typo", 0, 0, 1}, {"lost", 1, 1, 0}, {"calls", 1, 1, 1}};
  for (const Case& c : CASES) {
    SCOPED_TRACE(c.script);
    world->vm->memory = table();
    EXPECT_TRUE(world->vm->start(c.script));
    // Asked right after start(), without a frame in between, so even the endless scripts are over
    // by then.
    EXPECT_TRUE(world->acceptsMenuInput());
    EXPECT_GE(cell("n"), c.least);
    EXPECT_LE(cell("n"), c.most);
    EXPECT_EQ(cell("after"), c.after);
  }
  EXPECT_FALSE(world->vm->start("nobody wrote it"));
  EXPECT_TRUE(game->save->get("inventory")["TONICC"].isNone());
  // Rows are counted from 1: 'dance' is the second row of its script and the item the fifth.
  for (const char* line :
       {"script typo, row 2: unknown command 'dance'", "row 5: there is no item 'TONICC'", "there is no script 'nowhere'"})
    EXPECT_NE(told.find(line), told.npos) << told;
}

// A game may end at any moment of a script, whose boxes and walks may still call back.
TEST_F(Scripts, MayBeStoppedAnywhere) {
  game->screens.builtIn("Page", {.make = [](core::Game&, Args) -> Ref<core::ScreenState> { return make<core::ScreenState>(); }});
  bool finished = false;
  // Each round plays the script afresh and stops it 7 frames later than the last one, until a
  // round reaches the end. As 7 shares no factor with the 4 and 5 below, the stops fall at varying
  // points between presses and answers.
  for (int length = 0; length < 2000 && !finished; length += 7) {
    SCOPED_TRACE(length);
    world->vm->memory = table();
    world->dark = false;
    for (int i = 0; i < 16; ++i) chance.add({0});  // for the creature that the script makes
    ASSERT_TRUE(world->vm->start("tale"));
    for (int i = 0; i < length && world->vm->running(); ++i) {
      if (i % 4 == 0) {
        input->sourcePress("a", "test");
        input->sourceRelease("a", "test");
      }
      if (i % 5 == 0) world->answer();
      // Goes over a copy, because a dialogue that ends may take itself out of the list.
      if (!game->stack->top())
        for (const auto& talk : std::vector(game->dialogues)) talk->step();
      // Nothing else closes the bare page, so the test does it to let the script go on.
      if (auto* top = game->stack->top().get(); top && top->screenId == "Page") game->stack->pop();
      step();
    }
    finished = cell("after") == 1;
    // The callbacks still owed are called after the stop. They must do no harm and must not set
    // the script going again.
    world->vm->stop();
    while (world->answer()) continue;
    for (int i = 0; i < 3; ++i) step();
    game->stack->clear();
    EXPECT_FALSE(world->vm->running());
  }
  // Without this the rounds might all have stopped early and left the later rows untried.
  EXPECT_TRUE(finished);
}

}  // namespace
}  // namespace gen2
