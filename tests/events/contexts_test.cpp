// The records that hooks of a battle hand to mods, and what the program reads back.
#include "events/contexts.hpp"

#include <gtest/gtest.h>

#include <cmath>

namespace events {
namespace {

Value call(const Value& function, std::initializer_list<Value> arguments) {
  return function.function()->call(Args(arguments.begin(), arguments.size()))[0];
}

}  // namespace

TEST(Contexts, WhatAModChangesActsHoweverItIsHandedOn) {
  Runtime runtime;
  ScriptedRandom chance{7};
  BattleRun context;
  context.pSpd = 50;
  context.eSpd = 100;
  context.rng = &chance;
  auto usual = [](const BattleRun& c) { return Results(c.pSpd.whole(1) * 1000 + c.eSpd.whole(1)); };
  auto answer = [&] { return ask(runtime, Hook::BattleRun, context, usual)[0].whole(); };
  EXPECT_EQ(answer(), 50100);
  Wrapper wrapper;
  runtime.wrap(
      Hook::BattleRun, [&](Next next, Args a) { return wrapper(next, a); }, "mod");
  wrapper = [](Next next, Args a) {
    a[0].object()->set("pSpd", a[0]["pSpd"].number() * 1.55);
    return next(a);
  };
  EXPECT_EQ(answer(), 77100);
  wrapper = [](Next next, Args a) {
    a[0].object()->set("eSpd", 1);
    return next({});
  };
  EXPECT_EQ(answer(), 50001);
  wrapper = [](Next next, Args) {
    const Value own[] = {table({{"pSpd", 2}})};
    return next(own);
  };
  EXPECT_EQ(answer(), 2100);
  wrapper = [](Next, Args a) { return Results(call(a[0]["random"], {8})); };
  EXPECT_EQ(answer(), 7);
}

TEST(Contexts, ChanceIsDrawnInBothWays) {
  ScriptedRandom chance{5, 0, 7, 0};
  Value rng = rngValue(chance);
  EXPECT_EQ(call(rng, {5, 6}), 5);
  EXPECT_EQ(call(rng, {1}), 0);
  EXPECT_EQ(call(rng, {8}), 7);
  EXPECT_EQ(call(rng, {-3}), 0);
}

TEST(Contexts, CopiesHoldOnlyData) {
  auto shared = table({{"n", 1}}), circle = table({{"a", shared}, {"b", shared}});
  circle->set("self", circle);
  circle->set("run", function([](Args) { return Results(); }));
  circle->set("record", make<BattleRun>());
  circle->set("much", INFINITY);
  circle->set(2, false);
  Value copy = dataOnly(circle);
  auto expected = table({{"a", shared}, {"b", shared}});
  expected->set(2, false);
  EXPECT_TRUE(deepEqual(copy, expected));
  EXPECT_FALSE(copy["a"] == Value(shared));
  circle->clear();
  Ref<Table> deep = table();
  for (int i = 0; i < 100000; ++i) deep = table({{"in", deep}});
  EXPECT_TRUE(dataOnly(deep).isTable());
  for (Ref<Table> next; deep; deep = next) {  // freed one by one: the stack could not hold them all at once
    next = deep->get("in").table();
    deep->clear();
  }
}

TEST(Contexts, ResidualRowsAreWholeOrLeftOut) {
  auto row = [](Value side, Value amount, Value message = {}, Value battler = {}) {
    return table({{"side", side}, {"amount", amount}, {"message", message}, {"battlerId", battler}});
  };
  auto rows = fieldResiduals(list({row("player", 3, "Hail!", 2), row("enemy", 1e300), row("enemy", 0), row("enemy", 2.5), row("enemy", NAN),
                                   row("enemy", INFINITY), row("enemy", 1, 7), row("nobody", 1), row("enemy", 1, "", 4),
                                   row("enemy", 1, "", "x"), 5, row("enemy", 1, "")}));
  ASSERT_EQ(rows.size(), 3u);
  EXPECT_EQ(std::tuple(rows[0].side, rows[0].amount, rows[0].message, rows[0].battlerId),
            std::tuple("player", 3, "Hail!", std::optional(2)));
  EXPECT_GT(rows[1].amount, 65535);
  EXPECT_FALSE(rows[2].battlerId);
  EXPECT_TRUE(fieldResiduals(5).empty());
}

}  // namespace events
