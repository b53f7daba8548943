/*
 * Starts from a call that matches a sign, then changes facing, elevation and y one at a time, so
 * that a refusal has a single cause.
 */
#include "gen3/scripts/interaction_scripts.hpp"

#include <gtest/gtest.h>

namespace gen3 {

TEST(InteractionScripts, SignsAreReadFromTheRightSide) {
  const Value sign = table({{"x", 4}, {"y", 5}, {"elevation", 3}, {"kind", 1}});  // read by a player who faces up
  EXPECT_TRUE(InteractionScripts::backgroundMatches(sign, 4, 5, 3, 2));
  EXPECT_FALSE(InteractionScripts::backgroundMatches(sign, 4, 5, 3, 1));
  EXPECT_FALSE(InteractionScripts::backgroundMatches(sign, 4, 5, 1, 2));
  EXPECT_FALSE(InteractionScripts::backgroundMatches(sign, 4, 4, 3, 2));
}

}  // namespace gen3
