/*
 * Checks what a collision code lets one enter and which way it points. The first test counts the
 * three permissions over all codes of one byte, then looks at single codes, some outside that
 * range. The second asks which codes are ledges and collects the directions each listed code
 * points to.
 */
#include "core/coll_permissions.hpp"

#include <gtest/gtest.h>

#include <map>

namespace core {
namespace {

using P = CollPermissions;

TEST(CollPermissions, EveryCodeIsLandWaterOrWall) {
  std::map<int, int> count;
  for (int code = 0; code < 256; ++code) ++count[P::of(code)];
  // The counts add up to 256. Two codes that trade places would leave them unchanged, so the
  // single cases below are needed too.
  EXPECT_EQ(count, (std::map<int, int>{{P::LAND, 175}, {P::WATER, 44}, {P::WALL, 37}}));

  // A negative code is a wall, while codes above 0xFF still get a permission of their own.
  const std::pair<int, P::Permission> CASES[] = {
      {-1, P::WALL},   {0x100, P::LAND}, {0x12C, P::WATER}, {0x22, P::WATER}, {0x23, P::LAND}, {0x2B, P::LAND}, {0x27, P::WALL},
      {0x2F, P::WALL}, {0x62, P::WALL},  {0x71, P::LAND},   {0x85, P::LAND},  {0x8D, P::LAND}, {0xA5, P::LAND}, {0xC5, P::WATER},
      {0xFE, P::LAND}, {0xFF, P::WALL},  {0x12, P::WALL},   {0x14, P::LAND},  {0x18, P::LAND}, {0x90, P::WALL}, {0x9F, P::WALL}};
  for (auto [code, permission] : CASES) EXPECT_EQ(P::of(code), permission) << std::hex << code;
}

TEST(CollPermissions, LedgesAndOtherCodesPoint) {
  EXPECT_TRUE(P::isLedge(0xA5));
  EXPECT_TRUE(P::isLedge(0x1A0));
  EXPECT_FALSE(P::isLedge(0xB0));
  EXPECT_FALSE(P::isLedge(-1));
  const std::pair<int, std::string> CASES[] = {{0xA0, "R"},  {0xA1, "L"},  {0xA2, "U"},  {0xA3, "D"}, {0xA4, "RD"},
                                               {0xA5, "LD"}, {0xA6, "RU"}, {0xA7, "LU"}, {0x33, "D"}, {0x41, "L"}};
  for (const auto& [code, sides] : CASES) {
    std::string found;
    // The order here fixes the order of the letters: 0xA4 gives "RD" and not "DR".
    for (auto [letter, direction] : {std::pair('R', "right"), {'L', "left"}, {'U', "up"}, {'D', "down"}})
      if (P::points(code, direction)) found += letter;
    EXPECT_EQ(found, sides) << std::hex << code;
  }
}

}  // namespace
}  // namespace core
