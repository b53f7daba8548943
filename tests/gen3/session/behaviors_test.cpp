/*
 * Puts the predicates for cell behaviors through one table of function, id and expected answer.
 * Pairs of neighbouring ids, such as 0x57 and 0x58, mark where a kind ends.
 */
#include "gen3/session/behaviors.hpp"

#include <gtest/gtest.h>

#include "gen3/session/mb.hpp"

namespace gen3 {

TEST(Behaviors, TellsKindsOfCellsApart) {
  struct Case {
    bool (*is)(Behaviors::Id);
    // May be empty, for a cell without a behavior; the predicates tried with that answer false.
    Behaviors::Id id;
    bool expected;
  };
  const Case CASES[] = {
      {Behaviors::isSpinTile, 0x57, true},
      {Behaviors::isSpinTile, 0x58, false},
      {Behaviors::isWarpMetatileBehavior, 0x6F, true},
      {Behaviors::isWarpMetatileBehavior, 0x70, false},
      {Behaviors::isStepWarpBehavior, 0x6C, false},
      {Behaviors::isStepWarpBehavior, MB::strictId("HIDEOUT_WARP"), true},
      {Behaviors::isSurfable, 0x15, true},
      {Behaviors::isSurfable, 0x16, false},
      {Behaviors::isSurfable, MB::strictId("NO_SURFACING"), true},
      {Behaviors::isFloatingLog, MB::strictId("FLOATING_HORIZONTAL_LOG_LEFT"), true},
      {Behaviors::isSurfable, std::nullopt, false},
      {Behaviors::isCyclingRoadPullDown, std::nullopt, false},
  };
  // c has to be a reference into CASES, or the subtraction would not give the row's index.
  for (const Case& c : CASES) EXPECT_EQ(c.is(c.id), c.expected) << "row " << &c - CASES;
}

}  // namespace gen3
