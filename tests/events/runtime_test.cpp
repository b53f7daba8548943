// Events and hooks with handlers of all kinds, failing ones among them.
#include "events/runtime.hpp"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/fiber.hpp"
#include "base/table.hpp"

namespace events {
namespace {

using testing::ElementsAre;

struct RuntimeTest : testing::Test {
  Runtime runtime;
  std::vector<std::string> errors;
  void SetUp() override {
    runtime.setErrorSink(
        [this](std::string_view owner, std::string_view text) { errors.push_back(std::string(owner) + "|" + std::string(text)); });
  }
  // Calls the hook around a built-in that answers its argument plus one.
  double damage(double argument, int* calls = nullptr) {
    const Value arguments[] = {argument};
    return runtime
        .call(
            Hook::BattleDamage,
            [&](Args a) {
              if (calls) ++*calls;
              return Results(a[0].number() + 1);
            },
            arguments)[0]
        .number();
  }
};

}  // namespace

TEST_F(RuntimeTest, ListenersHearInOrderOfPriorityUntilTheyLeave) {
  std::string log;
  auto hear = [&](const char* name) { return [&log, name](const Value& payload) { log += name + toText(payload["n"]); }; };
  EXPECT_FALSE(runtime.wants(Event::MapEntered));
  auto own = runtime.on(Event::MapEntered, hear("own"), 0, "discord");
  runtime.listen(Event::MapEntered, hear("low"), -1, "mod");
  runtime.listen(Event::MapEntered, hear("high"), 5, "mod");
  runtime.listen(Event::MapEntered, hear("late"), 0, "mod");
  runtime.emit(Event::MapEntered, table({{"n", 1}}));
  EXPECT_EQ(std::exchange(log, ""), "high1own1late1low1");

  {
    auto mute = runtime.mute();
    EXPECT_FALSE(runtime.wants(Event::MapEntered));
    runtime.emit(Event::MapEntered, {});
  }
  uint64_t serial = runtime.serial(), epoch = runtime.ownerEpoch("mod");
  runtime.reset();
  EXPECT_NE(runtime.serial(), serial);
  EXPECT_GT(runtime.ownerEpoch("mod"), epoch);
  runtime.emit(Event::MapEntered, table({{"n", 2}}));
  EXPECT_EQ(log, "own2");
  own.end();
  EXPECT_FALSE(runtime.wants(Event::MapEntered));
}

TEST_F(RuntimeTest, ASubscriptionMayEndInsideItsOwnCallAndOutliveTheRuntime) {
  int heard = 0;
  Subscription once, later;
  once = runtime.on(
      Event::GameReady,
      [&](const Value&) {
        ++heard;
        once.end();
      },
      0, "a");
  runtime.emit(Event::GameReady, {});
  runtime.emit(Event::GameReady, {});
  EXPECT_EQ(heard, 1);
  Runtime other;
  {
    Runtime brief;
    later = brief.on(
        Event::GameReady, [](const Value&) {}, 0, "a");
  }
  later.end();
}

TEST_F(RuntimeTest, TheModLoadedLastIsOutermostAndMayAskNextAsOftenAsItLikes) {
  EXPECT_FALSE(runtime.wantsHook(Hook::BattleDamage));
  EXPECT_EQ(damage(1), 2);
  runtime.wrap(
      Hook::BattleDamage, [](Next next, Args a) { return Results(next(a)[0].number() * 10); }, "first");
  runtime.wrap(
      Hook::BattleDamage,
      [](Next next, Args a) {
        const Value twice[] = {a[0].number() * 2};
        next(a);
        return Results(next(twice)[0].number() + 0.5);
      },
      "last");
  int calls = 0;
  EXPECT_EQ(damage(3, &calls), 70.5);
  EXPECT_EQ(calls, 2);
  EXPECT_THAT(runtime.owners(Hook::BattleDamage), ElementsAre("first", "last"));
  runtime.wrap(
      Hook::BattleDamage, [](Next next, Args) { return next({}); }, "careless");
  EXPECT_EQ(damage(3), 10.5);  // without an argument
  runtime.remove("careless");
  runtime.remove("last");
  EXPECT_EQ(damage(3), 40);
}

TEST_F(RuntimeTest, AFailureBeforeNextPassesTheModOverAndOneAfterItKeepsTheAnswer) {
  bool after = false;
  runtime.wrap(
      Hook::BattleDamage,
      [&](Next next, Args a) -> Results {
        if (after) next(a);
        throw std::runtime_error("broken");
      },
      "bad");
  for (bool late : {false, true}) {
    after = late;
    int calls = 0;
    EXPECT_EQ(damage(1, &calls), 2);
    EXPECT_EQ(calls, 1);
  }
  EXPECT_THAT(errors, ElementsAre("bad|battle.damage: broken"));  // once, not each time
  EXPECT_TRUE(runtime.wantsHook(Hook::BattleDamage));
  EXPECT_EQ(damage(1), 2);
  EXPECT_FALSE(runtime.wantsHook(Hook::BattleDamage));  // switched off after the third failure in a row
  EXPECT_EQ(runtime.ownerEpoch("bad"), 1);
}

TEST_F(RuntimeTest, SuccessForgivesAndTimeDoesNot) {
  int n = 0;
  runtime.listen(
      Event::GameReady,
      [&](const Value&) {
        if (++n % 3) throw std::runtime_error("moody");
      },
      0, "moody");
  for (int i = 0; i < 9; ++i) runtime.emit(Event::GameReady, {});
  EXPECT_EQ(n, 9);
  runtime.listen(
      Event::GameReady, [&](const Value&) { throw OutOfTime("ran too long"); }, 0, "slow");
  runtime.emit(Event::GameReady, {});
  runtime.emit(Event::GameReady, {});
  EXPECT_EQ(runtime.ownerEpoch("slow"), 1);
  EXPECT_THAT(errors, ElementsAre("moody|game.ready: moody", "slow|game.ready: ran too long"));
}

TEST_F(RuntimeTest, TheProgramsOwnFailurePassesThroughMods) {
  int asked = 0;
  runtime.wrap(
      Hook::BattleDamage,
      [&](Next next, Args a) {
        for (int i = 0; i < 2; ++i) {
          try {
            next(a);
          } catch (const std::exception&) {
          }
        }
        return Results(7);
      },
      "swallower");
  auto broken = [&](Args) -> Results {
    ++asked;
    throw std::out_of_range("ours");
  };
  for (int i = 0; i < 5; ++i) EXPECT_THROW(runtime.call(Hook::BattleDamage, broken, {}), std::out_of_range);
  EXPECT_EQ(asked, 5);
  EXPECT_THAT(errors, ElementsAre());
  EXPECT_TRUE(runtime.wantsHook(Hook::BattleDamage));
}

TEST_F(RuntimeTest, ADroppedFiberUnwindsThroughHandlersWithoutBlame) {
  runtime.wrap(
      Hook::BattleDamage, [](Next next, Args a) { return next(a); }, "mod");
  auto fiber = std::make_unique<Fiber>([&] {
    runtime.call(Hook::BattleDamage,
                 [](Args) {
                   Fiber::pause();
                   return Results();
                 },
                 {});
  });
  EXPECT_TRUE(fiber->resume());
  fiber.reset();
  EXPECT_THAT(errors, ElementsAre());
}

TEST_F(RuntimeTest, OperationsOfRecordsAnswerOrCountAsAbsent) {
  struct Broken : ModFunction {
    int calls = 0;
    Results call(Args) override {
      ++calls;
      throw std::runtime_error("no");
    }
  };
  auto broken = make<Broken>();
  broken->handler.owner = "mod";
  for (int i = 0; i < 5; ++i) EXPECT_FALSE(runtime.run(Value(Ref<Function>(broken)), {}));
  EXPECT_EQ(broken->calls, 3);
  EXPECT_FALSE(runtime.run({}, {}));
  EXPECT_EQ((*runtime.run(function([](Args) { return Results(3); }), {}))[0], 3);
  EXPECT_THAT(errors, ElementsAre("mod|no"));
}

TEST_F(RuntimeTest, DrawingIsPutBackAroundHandlersThatDraw) {
  std::string log;
  runtime.setDrawing([&] { log += "("; }, [&] { log += ")"; });
  runtime.wrap(
      Hook::RenderHud,
      [&](Next next, Args a) {
        log += runtime.inDrawing() ? "d" : "-";
        next(a);
        throw std::runtime_error("colour left behind");
        return Results();
      },
      "mod");
  runtime.call(Hook::RenderHud,
               [&](Args) {
                 log += "n";
                 return Results();
               },
               {});
  EXPECT_EQ(std::exchange(log, ""), "(dn)");
  EXPECT_EQ((*runtime.runDrawing(function([&](Args) { return Results(runtime.inDrawing()); }), {}))[0], true);
  EXPECT_EQ(log, "()");
  EXPECT_FALSE(runtime.inDrawing());
}

TEST(Names, OfEventsAndHooks) {
  EXPECT_EQ(nameOf(Event::BattleTurnEnded), "battle.turn_ended");
  EXPECT_EQ(hookNamed("render.hud"), Hook::RenderHud);
  EXPECT_EQ(eventNamed("render.hud"), std::nullopt);
}

}  // namespace events
