// Down to the bottom of the sea, and up again.
#include "gen3/field/dive.hpp"

#include "gen3/field/collision.hpp"
#include "gen3/field/field_bench.hpp"
#include "gen3/field/field_move_show.hpp"
#include "gen3/session/mb.hpp"

namespace gen3 {

// Each test starts with the same companion and every badge flag of the edition, so a refusal comes
// from the map, the cell or the avatar.
struct DiveTest : testing::Test {
  FieldBench in{"torvane"};
  Game& game = *in.game;
  Dive& dive() { return *in.field().dive; }
  void SetUp() override {
    in.give({291});
    for (const Badge& badge : game.flags.forVersion("torvane").BADGES) in.setFlag(badge.flag);
  }
  // The fair has a stall for every kind of ground.
  void standOn(std::string_view ground) {
    in.enter("FAIR", 3, 3);
    const Collision& cells = *in.field().collision;
    for (int i = 0; i < cells.width() * cells.height(); ++i)
      if (const Cell at{i % cells.width(), i / cells.width()}; cells.behavior(at.x, at.y) == MB::id(ground)) {
        in.field().resetPlayer(at.x, at.y, "down");
        return;
      }
    FAIL() << "no stall for " << ground;
  }
};

TEST_F(DiveTest, MapsSayWhereDivingLeads) {
  standOn("INTERIOR_DEEP_WATER");
  EXPECT_EQ(dive().trySetDiveWarp().code, Dive::NOWHERE);
  // A warp kept in the session serves as the fallback for a map without a dive entry of its own. A
  // negative coordinate makes it invalid.
  game.session->diveWarp = table({{"map", "TN_MEADOW"}, {"x", -1}, {"y", 4}});
  EXPECT_EQ(dive().trySetDiveWarp().code, Dive::NOWHERE);
  game.session->diveWarp->set("x", 3);
  EXPECT_EQ(dive().trySetDiveWarp().to.x, 3);
  // The map's own entry goes before the session's warp. With offset 0 the player keeps his column,
  // and as the fair leads to itself, the cell at the other end is known to be deep water.
  game.map.def->dive = table({{"map", "TN_FAIR"}, {"offset", 0}});
  const Dive::DiveWarp way = dive().trySetDiveWarp();
  EXPECT_EQ(way.code, Dive::DOWN);
  EXPECT_EQ(way.to.map, "TN_FAIR");
  EXPECT_EQ(way.to.x, in.avatar().cellX);
  EXPECT_FALSE(dive().tryEmerge()) << "he is not under water";

  // Map type 5 counts as under water. The dive entry is still set here, but down there only an
  // emerge entry can lead anywhere.
  game.map.def->mapType = 5;
  game.session->diveWarp = nullptr;
  EXPECT_EQ(dive().trySetDiveWarp().code, Dive::NOWHERE) << "nobody dives from below";
  // The same cell on the other map decides: in the meadow it is land and he stays down, in the
  // fair it is water and he comes up.
  game.map.def->emerge = table({{"map", "TN_MEADOW"}});
  EXPECT_EQ(dive().trySetDiveWarp().code, Dive::NOWHERE) << "there is land above";
  game.map.def->emerge = table({{"map", "TN_FAIR"}});
  EXPECT_EQ(dive().trySetDiveWarp().code, Dive::EMERGE);
  standOn("NO_SURFACING");
  game.map.def->mapType = 5;
  EXPECT_EQ(dive().trySetDiveWarp().code, Dive::NOWHERE);
}

TEST_F(DiveTest, CellsWithoutSurfacingCanBeWalked) {
  in.enter("SOUND_DEEP", 18, 8);
  for (int y = 7; y > 4; --y) EXPECT_TRUE(in.field().canEnter(18, y)) << y;
  EXPECT_TRUE(Dive::isDiveable(MB::id("CITY_DEEP_WATER")));
}

TEST_F(DiveTest, HoldsThePlayerUntilItIsOver) {
  standOn("INTERIOR_DEEP_WATER");
  dive().useDive(0, {});
  in.step();
  EXPECT_TRUE(in.field().moveShow->isActive());
  EXPECT_FALSE(dive().tryDiveDown());
  // The show is stepped beside the bench, and the limit of 200 keeps a dive that never ends from
  // hanging the test. With no target the lock must still be released.
  for (int i = 0; i < 200 && dive().isActive(); ++i) {
    in.field().moveShow->step();
    in.step();
  }
  EXPECT_FALSE(dive().isActive());
  EXPECT_FALSE(in.field().isLocked()) << "there was nowhere to go";
}

TEST_F(DiveTest, TheAvatarFollowsTheMap) {
  in.enter("HOME_TOWN", 0, 16);
  in.avatar().surfing = true;
  game.map.def->mapType = 5;
  // In the middle of a step the avatar is left alone; the change is made once he stands still.
  // Underwater and surfing exclude each other, and going back to type 6 restores surfing.
  in.avatar().moving = true;
  dive().syncAvatar();
  EXPECT_FALSE(in.avatar().underwater);
  in.avatar().moving = false;
  dive().syncAvatar();
  EXPECT_TRUE(in.avatar().underwater);
  EXPECT_FALSE(in.avatar().surfing);
  game.map.def->mapType = 6;
  dive().syncAvatar();
  EXPECT_FALSE(in.avatar().underwater);
  EXPECT_TRUE(in.avatar().surfing);
}

}  // namespace gen3
