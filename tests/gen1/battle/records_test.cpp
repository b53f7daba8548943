/*
 * Checks that a battler tells a field that was never set from one holding 0 or false, and that
 * set() succeeds.
 */
#include <gtest/gtest.h>

#include "gen1/battle/effect.hpp"

namespace gen1 {

TEST(Battler, AbsentFalseAndZeroDiffer) {
  auto battler = make<Gen1Battler>();
  EXPECT_TRUE(battler->get("confusedTurns").isNone());
  EXPECT_TRUE(battler->set("confusedTurns", 0));
  EXPECT_EQ(battler->get("confusedTurns"), 0);
  EXPECT_TRUE(battler->set("focusEnergy", false));
  EXPECT_TRUE(battler->get("focusEnergy").is(false));
}

}  // namespace gen1
