// The order of actions in a turn, with every random draw: linked machines must make the same ones.
#include "gen3/battle/turn_plan.hpp"

#include "gen3/battle/battle_fixture.hpp"
#include "gen3/battle/engine.hpp"

using namespace gen3;
using base::ScriptedRandom;
using tests::BattleFixture;

namespace {

// Four battlers who all know BUMP in slot 1 and 47 in slot 2. Tests set speeds and scripted draws
// and then call plan(), which gives the order of the positions. Since it also checks that no draw
// is left, each test fixes how many random numbers planning takes, not just what comes out.
struct Four : BattleFixture {
  static constexpr int BUMP = 33;
  Four() : BattleFixture("brakken") {
    for (int position = 0; position < 4; ++position) enter(position, 7, 20, {BUMP, 47});
    st->rng = &draws;
  }
  ~Four() { st->drop(); }
  void speeds(std::array<int, 4> values) {
    for (int position = 0; position < 4; ++position) at(position).dez->speed = values[size_t(position)];
  }
  // Built as a move 0 without a target, then renamed: planning goes by the kind.
  Ref<BattleAction> other(std::string kind, int position) {
    auto action = BattleAction::use(position, 0, {});
    action->kind = kind;
    return action;
  }
  std::vector<int> plan(std::array<Ref<BattleAction>, 4> chosen) {
    planTurnActions(adapter, chosen);
    EXPECT_EQ(draws.left(), 0u);
    return st->turnOrder;
  }
  ScriptedRandom draws;
  Adapter adapter{*st};
};

std::array<Ref<BattleAction>, 4> allBump() {
  std::array<Ref<BattleAction>, 4> chosen;
  // 0 and 1 aim at each other, and so do 2 and 3.
  for (int position = 0; position < 4; ++position) chosen[size_t(position)] = BattleAction::use(position, Four::BUMP, 1, position ^ 1);
  return chosen;
}

}  // namespace

TEST(TurnPlan, PairsAreExchangedAndEqualOnesTossACoin) {
  Four four;
  four.speeds({50, 80, 50, 90});
  // From 0 1 2 3, each place is compared with all later ones and exchanged if the later is faster:
  // 1 0 2 3, then 3 0 2 1. Now 0 meets 2, the coin 1 exchanges them, and 1 overtakes: 3 1 0 2.
  // Then 0 meets 2 again, and the second 1 gives 3 1 2 0.
  four.draws.add({65535, 1, 1});  // 0 and 2 are equally fast, and are compared twice
  EXPECT_EQ(four.plan(allBump()), (std::vector{3, 1, 2, 0}));
  // Counted from 1: battler 0 acts last of four.
  EXPECT_EQ(four.at(0).expTurnOrder, 4);

  four.speeds({50, 50, 50, 50});
  // Four equals make six pairs and so six coins. The first 1 exchanges 0 and 1, the last one 2 and
  // 3, and the zeros leave the rest alone.
  four.draws.add({65535, 1, 0, 0, 0, 0, 1});
  EXPECT_EQ(four.plan(allBump()), (std::vector{1, 0, 3, 2}));

  // The other machine: the same order, seen from the other side.
  four.st->link = true;
  four.st->linkMaster = false;
  four.draws.add({65535, 1, 0, 0, 0, 0, 1});
  // With the same draws, 1 0 3 2 on the first machine is 0 1 2 3 here, as 0 and 1 swap names, and
  // 2 and 3 too.
  EXPECT_EQ(four.plan(allBump()), (std::vector{0, 1, 2, 3}));
}

TEST(TurnPlan, WhatIsNoMoveComesFirst) {
  Four four;
  four.speeds({10, 20, 30, 40});
  auto chosen = allBump();
  chosen[0] = four.other("switch", 0);
  chosen[3] = four.other("item", 3);
  four.draws.add({0});
  // Switch and item go by position, not by speed: 0 with speed 10 comes before 3 with speed 40.
  // Only the moves of 2 and 1 are sorted, 30 before 20.
  EXPECT_EQ(four.plan(chosen), (std::vector{0, 3, 2, 1}));

  chosen[1] = four.other("switch", 1);
  EXPECT_EQ(four.plan(chosen), (std::vector{0, 1, 3, 2})) << "one move alone is not sorted: no draw";

  // The absent battler still has a switch chosen, but is now sorted among the moves. That makes
  // two to sort, and the draw is needed again.
  markAbsent(*four.st, 1);
  four.draws.add({0});
  EXPECT_EQ(four.plan(chosen), (std::vector{0, 3, 2, 1})) << "nobody is sorted like a move";
  EXPECT_FALSE(actionRunnable(*four.st, *four.st->turnActions[3]));

  chosen[0] = four.other("run", 0);
  EXPECT_EQ(four.plan(chosen), (std::vector{0, 1, 2, 3})) << "whoever runs is first, and nothing is drawn";
}

TEST(TurnPlan, AMoveThatHeIsBoundTo) {
  Four four;
  Gen3Battler& own = four.at(0);
  // Encore replaces the move but not the slot: the row keeps slot 1 although 47 is in slot 2. The
  // choice further down sets both.
  own.expEncoreMove = 47;
  own.expEncoreTurns = 3;
  own.rage = true;
  // As the fastest, battler 0 has his row at turnActions[0]. Without ties, one draw is enough for
  // each plan.
  four.speeds({90, 80, 70, 60});
  four.draws = {0};
  four.plan(allBump());
  EXPECT_TRUE(four.st->turnActions[0]->move == 47 && four.st->turnActions[0]->slot == 1);
  EXPECT_FALSE(own.rage);

  // Without turns left, the Encore move that is still noted no longer binds him.
  own.expEncoreTurns.reset();
  own.choicedMove = 47;
  own.item = 186;
  four.draws = {0};
  four.plan(allBump());
  EXPECT_TRUE(four.st->turnActions[0]->move == 47 && four.st->turnActions[0]->slot == 2);
  // Slot 2, where 47 is, runs out of PP, so the choice cannot hold him and what he chose stands.
  own.pp()->set(2, 0);
  four.draws = {0};
  four.plan(allBump());
  EXPECT_EQ(four.st->turnActions[0]->move, Four::BUMP) << "nothing is left of it";
}

TEST(TurnPlan, OneAgainstOne) {
  BattleFixture fixture("brakken");
  Adapter adapter(*fixture.st);
  const Ref<BattleAction> own = BattleAction::use(0, 33, 2, 1), foe = BattleAction::use(1, 33, 2, 0);
  ScriptedRandom draws{65535, 0};
  fixture.st->rng = &draws;
  planTurnFromActions(adapter, own, foe);
  EXPECT_EQ(fixture.st->turnOrder, (std::vector{0, 1}));
  draws.add({65535, 0});
  fixture.st->link = true;
  fixture.st->linkMaster = false;
  planTurnFromActions(adapter, own, foe);
  // Position 1 here is the fighter whom the first machine calls 0, so the order has to read the
  // other way round.
  EXPECT_EQ(fixture.st->turnOrder, (std::vector{1, 0})) << "the same coin means the same fighter";

  auto leave = make<BattleAction>();
  leave->kind = "switch";
  leave->slot = 2;
  const TurnPlan plan = planTurnFromActions(adapter, leave, foe);
  // The player's own switch is handed out apart from the rows, where only the foe is left. A foe
  // who switches, as below, stays in the rows.
  EXPECT_EQ(plan.leadingAction, leave);
  ASSERT_EQ(plan.rows.size(), 1u);
  EXPECT_TRUE(plan.rows[0]->battler == 1 && plan.rows[0]->target == 0);
  // The 3 is left from a player who now uses a move, so planning must clear it; the 2 of the one
  // who does switch has to stay.
  fixture.st->dezToSwitchInto = {3, 2};
  EXPECT_EQ(planTurnFromActions(adapter, own, leave).rows[0]->kind, "switch");
  EXPECT_TRUE(!fixture.st->dezToSwitchInto[0] && fixture.st->dezToSwitchInto[1]) << "who stays leaves the other one free";
  EXPECT_EQ(draws.left(), 0u);
}

TEST(TurnPlan, TheEndIsReachedOnce) {
  BattleFixture fixture("brakken");
  Adapter adapter(*fixture.st);
  EXPECT_EQ(checkEnd(adapter), "");
  fixture.at(0).dez->hp = fixture.at(1).dez->hp = 0;
  fixture.st->link = true;
  EXPECT_EQ(checkEnd(adapter), "draw");
  fixture.at(0).dez->hp = 5;
  EXPECT_EQ(checkEnd(adapter), "draw") << "what is over stays over";
  // The end is remembered in over; until it is cleared, checkEnd does not look at the HP again.
  fixture.st->over = false;
  fixture.st->link = false;
  EXPECT_EQ(checkEnd(adapter), "win");
  fixture.st->over = false;
  fixture.at(0).dez->hp = fixture.at(1).dez->hp = 0;
  // When both sides are down, only linked machines call it a draw; otherwise the player has lost.
  EXPECT_EQ(checkEnd(adapter), "lose");
}
