/*
 * Checks how screens are built by id, pushed on the stack, asked for an answer and taken away
 * again. A screen comes from a built-in builder or from a table of functions that a mod supplies.
 * The mod's builder in the game's data is asked first, and the built-in one stands in when it
 * throws. The fixture registers a built-in Bag, which the tests push before they look at the
 * game's stack.
 */
#include "core/screens.hpp"

#include <gtest/gtest.h>

#include "base/logger.hpp"
#include "tests_support.hpp"

namespace core {
namespace {

// Keeps the text that its builder made, so a test can tell which builder ran: the built-in one
// puts "own " in front.
struct Shown : ScreenState {
  RECORD(Shown)
  explicit Shown(std::string what) : what(std::move(what)) {}
  std::string what;
};
FIELDS(Shown, screenId, what)

struct Fixture : testing::Test {
  Fixture() {
    screens.builtIn("Bag", {[](Game&, Args a) { return make<Shown>("own " + std::string(argument(a, 0).text())); },
                            {{"height", [](Game&, Args a) { return Results(argument(a, 0).number() * 2); }}}});
  }
  // Declared before game, whose initializer takes its services from here; the other way round it
  // would use a bench that is not constructed yet.
  tests::Bench bench;
  Ref<Game> game = make<Game>(bench.services());
  Screens screens;
};

TEST_F(Fixture, BuildsBuiltInScreensAndNothingForUnknownIds) {
  auto bag = screens.push(*game, "Bag", "items");
  EXPECT_EQ(game->stack->top(), bag);
  EXPECT_EQ(Value(bag)["what"], "own items");
  EXPECT_EQ(bag->screenId, "Bag");
  EXPECT_FALSE(screens.push(*game, "Nowhere"));
  EXPECT_EQ(game->stack->states.size(), 1u);
  EXPECT_EQ(screens.call(*game, "Bag", "height", std::array<Value, 1>{4})[0], 8);
  // A function that the screen did not register gives empty results, not an exception.
  EXPECT_EQ(screens.call(*game, "Bag", "width", {}).size(), 0u);
}

TEST_F(Fixture, AModsScreenThatKeepsFailingIsClosed) {
  struct Slip : events::ModFunction {
    Results call(Args) override { throw std::runtime_error("slip"); }
  };
  auto below = screens.push(*game, "Bag", "items");
  game->stack->push(screenFrom(bench.runtime, table({{"update", Ref<Function>(new Slip)}})));
  // The screen is still on top before each of the three updates; the third failure is the one that
  // closes it.
  for (int i = 0; i < 3; ++i) {
    EXPECT_NE(game->stack->top(), below);
    game->stack->update(1);
  }
  EXPECT_EQ(game->stack->top(), below);
}

TEST_F(Fixture, AModsScreenComesFirstAndOursWhenItFails) {
  int asked = 0, drawn = 0;
  Value answer;
  // Takes answer by reference, so the table assigned further down is what the second call returns.
  auto builder = [&](Args a) {
    EXPECT_EQ(argument(a, 0).object(), game.get());
    EXPECT_EQ(argument(a, 1), "items");
    if (++asked == 1) throw std::runtime_error("boom");
    return Results(answer);
  };
  auto mods = table({{"Bag", function(builder)}});
  game->data->set("screens", mods);
  EXPECT_EQ(Value(screens.push(*game, "Bag", "items"))["what"], "own items");
  EXPECT_EQ(Logger::history().back(), "[error] mod screen 'Bag' failed: boom -- using builtin");
  screens.push(*game, "Bag", "items");
  EXPECT_EQ(asked, 1) << "one that failed is not asked again";

  // Forgets the failure, so the next push asks the mod's builder again.
  screens.invalidate();
  answer = table({{"isOpaque", true},
                  {"seen", 0},
                  {"update", function([](Args a) { argument(a, 0).table()->set("seen", argument(a, 1)); })},
                  {"draw", function([&](Args) { ++drawn; })}});
  auto screen = screens.push(*game, "Bag", "items");
  ASSERT_TRUE(screen);
  EXPECT_TRUE(screen->isOpaque);
  game->stack->update(0.5);
  game->stack->draw();
  EXPECT_EQ(answer["seen"], 0.5);
  // Reading through the screen reaches the mod's own table, where update has just stored 0.5.
  EXPECT_EQ(Value(screen)["seen"], 0.5);
  EXPECT_EQ(drawn, 1);
  EXPECT_FALSE(screen->onGamepadPressed("x"));
  // The handler is added after the screen was pushed and still found, so handlers are looked up at
  // the time of the call. It returns nothing, and the press counts as handled all the same.
  answer.table()->set("onGamepadPressed", function([](Args a) { argument(a, 0).table()->set("seen", argument(a, 1)); }));
  EXPECT_TRUE(screen->onGamepadPressed("x"));
  EXPECT_EQ(answer["seen"], "x");
  // The flag follows the table: once the entry is gone, the next update leaves the screen
  // transparent.
  answer.table()->set("isOpaque", NONE);
  game->stack->update(0.5);
  EXPECT_FALSE(screen->isOpaque);
}

TEST_F(Fixture, ModsOpenAScreenOfTheirOwn) {
  auto screen = table({{"isOpaque", true}, {"enter", function([](Args a) { a[0].table()->set("brought", argument(a, 1)); })}});
  const Value stack = game->stack;
  // Called like a method of the stack, with the stack itself as first argument. What follows the
  // screen is handed on to its enter function, here "a gift".
  stack["push"].function()->call(std::array<Value, 3>{stack, screen, "a gift"});
  ASSERT_TRUE(game->stack->top());
  EXPECT_TRUE(game->stack->top()->isOpaque);
  EXPECT_EQ(screen->get("brought"), "a gift");
  stack["pop"].function()->call(std::array<Value, 1>{stack});
  stack["push"].function()->call(std::array<Value, 2>{stack, 7});
  EXPECT_FALSE(game->stack->top()) << "that was no screen";
}

TEST_F(Fixture, AScreenThatIsJustClosedHasAnsweredNothing) {
  std::vector<Value> answers;
  auto noting = [&](const Value& answer) { answers.push_back(answer); };
  // Registered with the game's own screens, not the fixture's, because open() is given just the
  // game.
  game->screens.builtIn("Bag", {[](Game&, Args) { return make<ScreenState>(); }});
  AskedScreen asked;
  asked.open(*game, "Nowhere", {}, noting);
  // A screen that cannot be opened is answered at once with NONE, so the caller is not left
  // waiting.
  EXPECT_EQ(answers, std::vector<Value>{NONE});
  asked.open(*game, "Bag", {}, noting);
  EXPECT_FALSE(asked.lost(*game->stack));
  game->stack->pop();
  // The screen has left the stack without an answer, which is what lost() reports. Once answered,
  // it reports nothing more.
  EXPECT_TRUE(asked.lost(*game->stack));
  asked.answer({});
  EXPECT_EQ(answers.size(), 2u);
  EXPECT_FALSE(asked.lost(*game->stack)) << "once is enough";
}

TEST_F(Fixture, AScreenLeavesFromUnderOthers) {
  std::vector<Ref<ScreenState>> states;
  for (int i = 0; i < 3; ++i) game->stack->push(states.emplace_back(make<ScreenState>()));
  leave(*game->stack, states[1].get());
  EXPECT_EQ(game->stack->states, (std::vector{states[0], states[2]}));
  // The state is no longer on the stack, so a second call changes nothing.
  leave(*game->stack, states[1].get());
  EXPECT_EQ(game->stack->states.size(), 2u);
}

}  // namespace
}  // namespace core
