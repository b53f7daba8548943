/*
 * Checks the pool whose slots sprites live in, and the handheld's whole-number arithmetic. A
 * SlotRef leads to its sprite until the slot is released, and stays dead when the same index is
 * given out again. The notes kept in a slot have one type at a time, and asking for another starts
 * afresh.
 */
#include "gen3/battle_view/anim_records.hpp"

#include <gtest/gtest.h>

#include "gen3/battle_view/anim_machine.hpp"
#include "gen3/battle_view/sprite_template.hpp"
#include "gen3/video/handheld.hpp"

namespace gen3 {

struct Orbit {
  std::string name = "near";
  int turns = 3;
};
struct Drift {
  int speed = 1;
};

TEST(AnimRecords, ASlotTakesItsNotesAlong) {
  AnimSprites sprites;
  const SlotRef first = sprites.acquire();
  sprites.get(first)->own<Orbit>().name = "a name that is longer than any short one";
  sprites.get(first)->own<Orbit>().turns--;
  EXPECT_EQ(sprites.get(first)->own<Orbit>().turns, 2);
  EXPECT_EQ(sprites.get(first)->own<Drift>().speed, 1);  // with a new callback the old notes are gone
  EXPECT_EQ(sprites.get(first)->own<Orbit>().turns, 3);
  sprites.release(*sprites.get(first));
  EXPECT_FALSE(sprites.get(first));
  const SlotRef second = sprites.acquire();
  EXPECT_EQ(second.index, first.index);
  EXPECT_FALSE(sprites.get(first)) << "who kept the old one sees nobody";
  // The second sprite and 127 more fill all 128 places; the next gets index -1.
  for (int i = 1; i < 128; ++i) sprites.acquire();
  EXPECT_EQ(sprites.acquire().index, -1);
}

TEST(Handheld, CountsLikeOne) {
  using namespace handheld;
  EXPECT_EQ(s8(200), -56);
  EXPECT_EQ(cdiv(-7, 2), -3);
  EXPECT_EQ(cmod(-7, 2), -1);
  EXPECT_EQ(cdiv(5, 0), 0);
  // Degrees, with 4096 as one: sin 84° * 4096 = 4073.6, cut to 4073. Below, 65536 / 2 = 32768 does
  // not fit in 16 signed bits and wraps.
  EXPECT_EQ(Sin2(84), 4073);
  EXPECT_EQ(Q88inv(2), -32768);
  EXPECT_EQ(Sin(64, 32), 32);
  EXPECT_EQ(Sin(192, 3), -3);
  EXPECT_EQ(Cos(128, 5), -5);
  EXPECT_EQ(arcTan2(0, 1), 0x4000);
  // 31 * 8 / 16 = 15.5 comes out as 15, not 16.
  EXPECT_EQ(blend5(31, 0, 8), 15);
}

}  // namespace gen3
