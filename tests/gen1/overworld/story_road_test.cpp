// The later story on foot: each road opens at its time, and is closed until then.
#include <gtest/gtest.h>

#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "gen1/overworld/journey.hpp"

namespace gen1 {
namespace {

// Plays long stretches of the story by walking, talking and pressing buttons, and checks event
// flags, maps and the bag after each stretch. Every test builds its own Journey and starts in the
// middle of the story, by a warp and often by writing items or flags straight into the save.
// Journey::along gets the maps in the order of the road, while the walker does the finer work
// within a map. The order inside a test matters, because later roads lean on flags and items won
// earlier. Several barriers are tried while closed and passed once the player has done what opens
// them.
TEST(StoryRoad, FromTheWoodToTheShip) {
  Journey journey;
  Walker& walker = journey.walker;
  walker.world().warpToMapId(maps::FIRST_FOREST, 10, 15);
  walker.settle();
  journey.along({maps::ROUTE_2_GATE, maps::TOWN3_CITY});
  EXPECT_THROW(walker.to(37, 18), std::runtime_error) << "whoever leaves too early is led to the gym, every time";
  journey.along({maps::TOWN3_GYM});
  walker.talkTo(objects::TOWN3GYM_LEADER1);
  EXPECT_TRUE(journey.has(flags::EVENT_BEAT_LEADER1));
  EXPECT_TRUE(journey.has(flags::EVENT_GOT_TM34));

  journey.along({maps::TOWN3_CITY, "ROUTE_3", "MT_CRAG_1F", maps::MT_CRAG_B2F});
  walker.talkTo(objects::MTCRAGB2F_DOME_FOSSIL);
  EXPECT_TRUE(journey.has(flags::EVENT_GOT_DOME_FOSSIL));
  journey.along({"ROUTE_4", maps::TOWN4_CITY, maps::TOWN4_GYM});
  walker.talkTo(objects::TOWN4GYM_LEADER2);
  EXPECT_TRUE(journey.has(flags::EVENT_BEAT_LEADER2));

  // The road south stays closed until the player has helped the tinker.
  journey.along({maps::TOWN4_CITY});
  // Has to be asked before the trip north. The counterpart is the road to ROUTE_5 further down,
  // which must be open after the ticket and the burgled house.
  EXPECT_FALSE(walker.finds(27, 11));
  journey.along({maps::ROUTE_24, maps::ROUTE_25, maps::TINKERS_HOUSE});
  // Nobody is talked to for these two flags: walking the two routes must be enough to run into the
  // rival and to receive the nugget.
  EXPECT_TRUE(journey.has(flags::EVENT_BEAT_TOWN4_RIVAL));
  EXPECT_TRUE(journey.has(flags::EVENT_GOT_NUGGET));
  walker.talkTo(objects::TINKERSHOUSE_TINKER_KIVVET);
  // Facing up from (1, 5), the button acts on the cell (1, 4). This comes between the talk with
  // the first object and the one with TINKER1, who then hands over the ticket.
  walker.to(1, 5);
  walker.face("up");
  walker.press("a");
  walker.talkTo(objects::TINKERSHOUSE_TINKER1);
  EXPECT_TRUE(journey.has(flags::EVENT_GOT_SS_TICKET));
  journey.along({maps::ROUTE_25, maps::ROUTE_24, maps::TOWN4_CITY, maps::TOWN4_BURGLED_HOUSE});
  walker.to(6, 5);  // down the burglar's hole
  walker.settle();
  EXPECT_EQ(walker.world().map->id, maps::TOWN4_CITY) << walker.where();
  // The thief is not addressed either; the walk to this cell has to bring on the fight.
  walker.to(30, 7);
  EXPECT_TRUE(journey.has(flags::EVENT_BEAT_TOWN4_GANG_THIEF));
  journey.along({"ROUTE_5"});

  journey.along({maps::UNDERGROUND_PATH_ROUTE_5, "UNDERGROUND_PATH", "ROUTE_6", maps::TOWN5_CITY, maps::TOWN5_DOCK, "SHIP_1F",
                 maps::SHIP_2F, maps::SHIP_CAPTAINS_ROOM});
  EXPECT_TRUE(journey.has(flags::EVENT_BEAT_SHIP_RIVAL));
  walker.talkTo("SHIPCAPTAINSROOM_CAPTAIN");
  EXPECT_TRUE(journey.has(flags::EVENT_GOT_HM01));
  journey.along({maps::SHIP_2F, "SHIP_1F"});
  walker.to(9, 7);
  walker.hold("down", 30);
  walker.settle();  // the ship leaves, and the player is sent away
  EXPECT_TRUE(journey.has(flags::EVENT_SHIP_LEFT));
  EXPECT_EQ(walker.world().map->id, maps::TOWN5_CITY) << walker.where();
}

TEST(StoryRoad, FromTheTowerToTheCompany) {
  Journey journey;
  Walker& walker = journey.walker;
  Table& bag = journey.game->save->child("inventory");
  // These two stand in for earlier chapters, so the test can begin at the tower. The drink is
  // meant for the guards at ROUTE_8_GATE, whose flag is checked below.
  bag.set(items::CORP_SCOPE, 1);
  bag.set(items::FRESH_WATER, 1);
  walker.world().warpToMapId("TOWN6_CITY", 10, 13);
  journey.along({"KIVVET_TOWER_1F", maps::KIVVET_TOWER_2F, "KIVVET_TOWER_3F", "KIVVET_TOWER_4F", maps::KIVVET_TOWER_5F,
                 maps::KIVVET_TOWER_6F, maps::KIVVET_TOWER_7F});
  EXPECT_TRUE(journey.has(flags::EVENT_BEAT_KIVVET_TOWER_RIVAL));
  EXPECT_TRUE(journey.has(flags::EVENT_BEAT_GHOST_MOTHER));
  // This talk also moves the player to another map, so the next object is looked for in the house
  // and not in the tower.
  walker.talkTo(objects::KIVVETTOWER7F_MR_CARETAKER);
  EXPECT_EQ(walker.world().map->id, maps::MR_CARETAKERS_HOUSE) << walker.where();
  walker.talkTo(objects::MRCARETAKERSHOUSE_MR_CARETAKER);
  EXPECT_TRUE(journey.has(flags::EVENT_GOT_KIV_FLUTE));

  journey.along({"TOWN6_CITY", "ROUTE_8", maps::ROUTE_8_GATE, maps::TOWN9_CITY});
  EXPECT_TRUE(journey.has(flags::EVENT_GAVE_GUARDS_DRINK));
  journey.along({maps::CORP_CO_1F, maps::CORP_CO_2F, maps::CORP_CO_3F, maps::CORP_CO_4F, maps::CORP_CO_5F});
  walker.to(5, 9);  // the back stairs
  walker.settle();
  journey.along({maps::CORP_CO_11F});
  EXPECT_TRUE(journey.has(flags::EVENT_BEAT_CORP_CO_RIVAL));
  walker.to(4, 5);
  EXPECT_TRUE(journey.has(flags::EVENT_BEAT_CORP_CO_BOSS));
}

TEST(StoryRoad, HideoutUnderTheGameHall) {
  Journey journey;
  Walker& walker = journey.walker;
  walker.world().warpToMapId(maps::GAME_CORNER, 9, 12);
  walker.talkTo(objects::GAMECORNER_GANG);
  walker.to(9, 5);
  walker.face("up");
  walker.press("a");
  journey.along({"GANG_HIDEOUT_B1F", "GANG_HIDEOUT_B2F", maps::GANG_HIDEOUT_B4F});
  EXPECT_THROW(walker.talkTo(objects::GANGHIDEOUTB4F_BOSS), std::runtime_error) << "only the lift leads to him";
  // The same opponent is addressed twice before the key is picked up; one talk is not taken to be
  // enough.
  walker.talkTo(objects::GANGHIDEOUTB4F_GANG3);
  walker.talkTo(objects::GANGHIDEOUTB4F_GANG3);
  walker.talkTo(objects::GANGHIDEOUTB4F_LIFT_KEY);
  EXPECT_EQ(journey.game->save->get("inventory")[items::LIFT_KEY], 1);
}

TEST(StoryRoad, SwitchesAndQuestions) {
  Journey journey;
  Walker& walker = journey.walker;
  // Stands at (x, y) and presses A on the cell above it: pressAt(1, 9) acts on (1, 8). The scene
  // or fight that follows is played to its end before the player's own cell is checked for a
  // second actor.
  auto pressAt = [&](int x, int y) {
    walker.to(x, y);
    walker.face("up");
    walker.press("a");
    walker.settle();
    EXPECT_FALSE(walker.world().npcAtCell(x, y)) << "whoever comes stops before the player";
  };
  walker.world().warpToMapId(maps::TOWN5_GYM, 6, 15);
  walker.settle();
  EXPECT_FALSE(walker.finds(5, 3)) << "the door is locked";
  // Pins the first switch, so that the test can name fixed cells instead of searching for it.
  journey.game->save->child("trashPuzzle").set("first", 0);
  pressAt(1, 9);
  pressAt(3, 9);
  walker.talkTo(objects::TOWN5GYM_LT_LEADER3);
  EXPECT_TRUE(journey.has(flags::EVENT_BEAT_LT_LEADER3));

  walker.world().warpToMapId(maps::TOWN10_ISLAND, 8, 20);
  journey.along({maps::TOWN10_MANSION_1F});
  EXPECT_FALSE(walker.finds(23, 24)) << "a gate";
  // The cell beyond the gate could not be reached a line ago; after this press the way to the
  // cellar must be open.
  pressAt(2, 6);
  journey.along({maps::TOWN10_MANSION_B1F});
  walker.talkTo("TOWN10MANSIONB1F_SECRET_KEY");
  journey.along({maps::TOWN10_MANSION_1F, maps::TOWN10_ISLAND, maps::TOWN10_GYM});
  for (auto [x, y] : {std::pair{15, 8}, {10, 2}, {9, 8}, {9, 14}, {1, 14}, {1, 8}}) pressAt(x, y);  // answers yes to every question
  walker.talkTo(objects::TOWN10GYM_LEADER7);
  EXPECT_TRUE(journey.has(flags::EVENT_BEAT_LEADER7));
}

TEST(StoryRoad, FromTheGateToTheHallOfFame) {
  Journey journey;
  Walker& walker = journey.walker;
  Table& bag = journey.game->save->child("inventory");
  // One badge and the first leader's flag get the player through the gate to ROUTE_23, but not
  // past the guards there.
  bag.set(items::R1_BADGE_1, 1);
  journey.game->save->child("flags").set(flags::EVENT_BEAT_LEADER1, true);
  walker.world().warpToMapId(maps::ROUTE_22, 10, 6);
  journey.along({maps::ROUTE_22_GATE, maps::ROUTE_23});
  walker.to(9, 33);
  // A free road would bring the player above row 33 within these steps, so an unchanged row means
  // he was stopped or sent back.
  walker.hold("up", 20);
  walker.settle();
  EXPECT_EQ(walker.world().player->cellY, 33) << "the guards want to see every badge";
  for (int badge = 2; badge <= 8; ++badge) bag.set(Value("R1_BADGE_" + std::to_string(badge)), 1);
  journey.along({maps::LEAGUE_ROAD_1F});

  EXPECT_FALSE(walker.finds(3, 4)) << "a barrier";
  walker.to(13, 13);
  walker.world().fieldMove("STRENGTH", Creature::at(journey.game->save->child("party"), 1, journey.game->data));
  walker.settle();
  Ref<Actor> boulder = walker.world().npcByName("LEAGUEROAD1F_BOULDER1");
  // The handle is fetched once and read again after each push. The limit of 200 rounds ends the
  // test if the boulder gets stuck before column 17; the road to the next floor would then fail.
  for (int i = 0; i < 200 && boulder->cellX < 17; ++i) walker.hold("right", 4);
  journey.along({maps::LEAGUE_ROAD_2F});

  walker.world().warpToMapId("SUMMIT_PLATEAU", 14, 6);
  journey.along({maps::SUMMIT_PLATEAU_LOBBY, maps::ELITE1S_ROOM});
  walker.talkTo(objects::ELITE1SROOM_ELITE1);
  journey.along({maps::ELITE2S_ROOM});
  walker.talkTo(objects::ELITE2SROOM_ELITE2);
  journey.along({maps::ELITE3S_ROOM});
  walker.talkTo(objects::ELITE3SROOM_ELITE3);
  journey.along({maps::ELITE4S_ROOM});
  // The last two fights need no talk: walking to (5, 1) brings on the first, and going on to (5,
  // 0) the champion's.
  walker.to(5, 1);
  EXPECT_TRUE(journey.has(flags::EVENT_BEAT_ELITE4));
  walker.to(5, 0);
  walker.settle();
  EXPECT_TRUE(journey.has(flags::EVENT_BEAT_CHAMPION_RIVAL));
  EXPECT_EQ(walker.world().map->id, maps::HALL_OF_FAME) << walker.where();
}

}  // namespace
}  // namespace gen1
