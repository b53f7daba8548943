// Things beside the road that only show on the whole map.
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "gen1/overworld/journey.hpp"

namespace gen1 {
namespace {

// The guide stands at (27, 17), straight above the player's starting cell (27, 18), so one press
// of A facing up reaches him. Both visits end with the player in row 8. The second one succeeds
// only if the guide is back in his own cell, facing down.
TEST(FlavourRoad, TheGuideGoesBackToHisPlace) {
  Journey journey;
  Walker& walker = journey.walker;
  journey.begin(maps::TOWN3_CITY, 26, 18);
  walker.to(27, 18);
  for (int visit = 0; visit < 2; ++visit) {
    walker.face("up");
    walker.press("a");
    // Answers no: has never been there.
    for (int i = 1; i < 5000 && !walker.free(); ++i)
      if (i % 8)
        walker.step();
      else
        walker.press("b");
    EXPECT_TRUE(walker.finds(14, 8)) << walker.where();
    EXPECT_EQ(walker.world().player->cellY, 8) << walker.where();
    Ref<Actor> guide = walker.world().npcByName(objects::TOWN3CITY_SUPER_NERD1);
    EXPECT_EQ(core::Cell(guide->cellX, guide->cellY), core::Cell(27, 17));
    EXPECT_EQ(guide->facing, "down");
    walker.to(27, 18);
  }
}

TEST(FlavourRoad, ACaveForChampions) {
  Journey journey;
  Walker& walker = journey.walker;
  journey.begin(maps::TOWN4_CITY, 9, 21);
  EXPECT_FALSE(walker.finds(12, 22));
  journey.game->save->child("flags").set(flags::EVENT_BEAT_CHAMPION_RIVAL, true);
  journey.along({maps::TOWN4_TRADE_HOUSE, maps::TOWN4_CITY, maps::LONE_CAVE});
  // Every stat goes up to 900 so that the battle is won. Current hp is a field of its own, apart
  // from the stats, and has to be raised separately. After the victory the flag must be set and
  // the opponent gone from the cave.
  for (std::string_view stat : creatures::Stats::KEYS) journey.friendly->stats->set(stat, 900);
  journey.friendly->hp = 900;
  walker.talkTo("LONECAVE_LONE_DEZ");
  EXPECT_TRUE(journey.has(flags::EVENT_BEAT_LONE_DEZ));
  EXPECT_FALSE(walker.world().npcByName("LONECAVE_LONE_DEZ"));
  journey.along({maps::TOWN4_CITY});
}

}  // namespace
}  // namespace gen1
