/*
 * Runs transitions and battle wipes step by step on the stack of a game. It checks in which step
 * their callbacks come and what a draw leaves in the renderer's fade and black. These are emptied
 * before a draw, so that what is read belongs to that step alone.
 */
#include "render/transition.hpp"

#include "font_fixture.hpp"
#include "render/battle_wipe.hpp"

namespace render {
namespace {

TEST(Transition, ChangesOutOfSightAndTakesAwayOnlyItself) {
  // Fading out takes 32 steps and hold puts the change off: 32 + 110 = 142. A fade-in delays only
  // done: 32 + 32 = 64.
  const struct {
    const char* what;
    TransitionOptions options;
    const char* expected;
  } cases[] = {
      {"warp", {}, "change32 done32"},
      {"and back", {.fadeIn = 32}, "change32 done64"},
      {"black-out", {.hold = 110}, "change142 done142"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Played played;
    auto& stack = *played.game->stack;
    auto battle = make<core::ScreenState>(), box = make<core::ScreenState>();
    stack.push(battle);
    auto change = [&] {
      // The battle is on top here, so the transition has to leave the stack before it calls
      // change.
      EXPECT_EQ(stack.pop(), battle);
      stack.push(box);  // wakes up when the fade is over
      played.note("change");
    };
    auto transition = make<Transition>(
        *played.game, change,
        [&] {
          EXPECT_EQ(stack.states, (std::vector<Ref<core::ScreenState>>{played.below, box}));
          played.note("done");
        },
        c.options);
    stack.push(transition);
    for (int i = 0; i < 200; ++i) played.step("a");
    EXPECT_EQ(played.log, c.expected);
  }
}

TEST_F(Screen, AWipeEndsInBlackHoweverLongItIs) {
  for (int length : {100, 60}) {
    auto wipe = make<BattleWipe>(game, BattleWipe::Situation{.trainer = true}, length, played.noting("then"));
    game.stack->push(wipe);
    played.now = 0;
    size_t before = 0;
    for (int i = 1; i < length; ++i) {
      played.step();
      renderer.black.clear();
      renderer.fade = {};
      game.stack->draw();
      // The fade lasts for three rounds of 16 % of the length, each rounded down: 16 * 3 = 48
      // steps of 100, but 9 * 3 = 27 of 60, where dividing last would give 28.
      EXPECT_EQ(renderer.fade.has_value(), i < length * 16 / 100 * 3) << i;
      EXPECT_GE(renderer.black.size(), before);
      before = renderer.black.size();
    }
    // All 20 × 18 tiles are black one step before the wipe closes.
    EXPECT_EQ(before, 20u * 18);
    played.step();
    EXPECT_FALSE(played.isOpen(wipe.get()));
    EXPECT_EQ(std::exchange(played.log, ""), "then" + std::to_string(length));
  }
  renderer.black.clear();
}

TEST_F(Screen, FadesInStagesOverTheWholeWindow) {
  auto shades = [&](const Ref<Transition>& transition, int steps) {
    std::string all;
    game.stack->push(transition);
    for (int i = 0; i <= steps; ++i) {
      renderer.fade = {};
      game.stack->draw();
      std::string shade = renderer.fade ? std::to_string(int(renderer.fade->a * 100)) + (renderer.fade->r > 0 ? "w" : "") : "-";
      // Adds a shade only if it differs from the last word. Before the first blank rfind gives
      // npos, and npos + 1 is 0, so the whole string is compared.
      if (all.substr(all.rfind(' ') + 1) != shade) all += (all.empty() ? "" : " ") + shade;
      played.step();
    }
    return all;
  };
  EXPECT_EQ(shades(make<Transition>(game, nullptr, nullptr, TransitionOptions{.fadeIn = 32}), 70), "0 25 50 75 100 75 50 25 0 -");
  EXPECT_EQ(shades(Transition::battleReturn(game, nullptr), 50), "100w 66w 33w 0w -");
}

}  // namespace
}  // namespace render
