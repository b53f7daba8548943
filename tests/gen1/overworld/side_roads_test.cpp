// Beside the story's road, by buttons: who waits there, what is given, and errands left half-way.
#include <gmock/gmock.h>

#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "gen1/overworld/journey.hpp"

namespace gen1 {
namespace {

using testing::Contains;
using testing::HasSubstr;

// The setting belongs to the world, not to the captain, and the same world goes on to the next
// map. It must therefore be off again once the player has left the cabin.
TEST(SideRoads, OnlyTheSickCaptainKeepsHisFace) {
  Journey journey;
  Walker& walker = journey.walker;
  journey.game->save->child("flags").set(flags::EVENT_BEAT_SHIP_RIVAL, true);
  journey.begin(maps::SHIP_2F, 36, 6);
  journey.along({maps::SHIP_CAPTAINS_ROOM});
  EXPECT_TRUE(walker.world().noNpcFacePlayer);
  journey.along({maps::SHIP_2F});
  EXPECT_FALSE(walker.world().noNpcFacePlayer);
}

// The house is entered and left once before the machine is used, so the outcome has to hold on a
// later visit as well. Afterwards the second figure must be there and the first one gone.
TEST(SideRoads, TheSeparatorRunsOnce) {
  Journey journey;
  Walker& walker = journey.walker;
  journey.game->save->child("flags").set(flags::EVENT_GOT_SS_TICKET, true);  // an old save, without the flag of the machine
  journey.begin(maps::ROUTE_25, 23, 8);
  journey.along({maps::TINKERS_HOUSE, maps::ROUTE_25});
  walker.to(23, 9);
  journey.along({maps::TINKERS_HOUSE});
  walker.to(1, 5);
  journey.use("up");
  EXPECT_TRUE(walker.world().npcByName(objects::TINKERSHOUSE_TINKER2));
  EXPECT_FALSE(walker.world().npcByName(objects::TINKERSHOUSE_TINKER1)) << "there is only one of him";
}

TEST(SideRoads, AnOpenedLockWaitsForThePlayer) {
  Journey journey;
  Walker& walker = journey.walker;
  const Value signs = journey.game->dataset["maps"][maps::TOWN5_GYM]["signs"];
  // Gives the cans the numbers that the search below uses. A sign at (3, 10) becomes 3 / 2 * 3 +
  // (10 - 8) / 2 = 4. Signs from row 16 on keep their text.
  for (int i = 1; signs[i].isTable(); ++i)  // numbered down the columns: only their positions count
    if (const int x = signs[i]["x"].whole(), y = signs[i]["y"].whole(); y < 16)
      signs[i].table()->set("text", "TEXT_TOWN5GYM_CAN" + std::to_string(x / 2 * 3 + (y - 8) / 2));
  // The reverse of the numbering, one cell below the can so that facing up meets it: can 4 is
  // searched from (3, 11), can 7 from (5, 11).
  auto search = [&](int can) {
    walker.to(1 + can / 3 * 2, 9 + can % 3 * 2);
    journey.use("up");
  };
  journey.begin(maps::TOWN5_GYM, 6, 15);
  // Fixes the first lock in can 4, so the test does not depend on a draw.
  journey.game->save->child("trashPuzzle").set("first", 4);
  search(4);
  EXPECT_TRUE(journey.has(flags::EVENT_1ST_LOCK_OPENED));
  journey.along({maps::TOWN5_CITY});
  walker.to(8, 22);
  journey.along({maps::TOWN5_GYM});
  journey.game->save->child("trashPuzzle").set("first", 10);  // a possible draw in the town outside
  // The stored first can now says 10, although the lock was opened in can 4. The second lock must
  // open all the same, as the first one already counts as open.
  search(7);
  EXPECT_TRUE(journey.has(flags::EVENT_2ND_LOCK_OPENED));
}

// Pressing A from above must start nothing; the battle begins only on the walk to (6, 13). After
// the victory the boss is gone from the floor.
TEST(SideRoads, TheBossIsFoughtWhereEverybodySeesIt) {
  Journey journey;
  journey.begin(maps::CORP_CO_11F, 6, 8);
  journey.use("down");
  EXPECT_EQ(journey.walker.battles, 0);
  EXPECT_FALSE(journey.has(flags::EVENT_BEAT_CORP_CO_BOSS));
  journey.walker.to(6, 13);
  EXPECT_TRUE(journey.has(flags::EVENT_BEAT_CORP_CO_BOSS));
  EXPECT_FALSE(journey.walker.world().npcByName(objects::CORPCO11F_BOSS));
}

// Each of these battles begins in its own way; when lost, all of them end at home and are offered again.
TEST(SideRoads, ALostBattleWaitsForTheNextVisit) {
  struct Scene {
    std::string_view map;
    int x, y;              // where the player arrives
    std::string_view who;  // the one to talk to; empty: a step is enough
    int toX, toY;
    std::string_view beaten;
  };
  constexpr Scene SCENES[] = {
      {maps::TOWN4_CITY, 20, 8, {}, 20, 6, flags::EVENT_BEAT_TOWN4_RIVAL},
      {maps::SHIP_2F, 36, 10, {}, 36, 8, flags::EVENT_BEAT_SHIP_RIVAL},
      {maps::KIVVET_TOWER_2F, 15, 6, {}, 15, 5, flags::EVENT_BEAT_KIVVET_TOWER_RIVAL},
      {maps::KIVVET_TOWER_2F, 14, 4, objects::KIVVETTOWER2F_RIVAL, 0, 0, flags::EVENT_BEAT_KIVVET_TOWER_RIVAL},
      {maps::CORP_CO_11F, 5, 14, {}, 6, 13, flags::EVENT_BEAT_CORP_CO_BOSS},
      {maps::ELITE1S_ROOM, 4, 11, objects::ELITE1SROOM_ELITE1, 0, 0, flags::EVENT_BEAT_ELITE1S_ROOM_TRAINER_0},
      {maps::ELITE4S_ROOM, 24, 16, {}, 5, 1, flags::EVENT_BEAT_ELITE4},
      {maps::CHAMPIONS_ROOM, 3, 7, {}, 4, 3, flags::EVENT_BEAT_CHAMPION_RIVAL_THIS_RUN},
  };
  Journey journey;
  Walker& walker = journey.walker;
  Table& party = journey.game->save->child("party");
  auto meet = [&](const Scene& scene) {
    journey.begin(scene.map, scene.x, scene.y);
    // Settling on arrival may already bring a battle, and a lost one takes the player to another
    // map. The person to talk to would not be found there, so the scene ends here.
    if (journey.walker.world().map->id != scene.map) return;
    if (scene.who.empty())
      walker.to(scene.toX, scene.toY);
    else
      walker.world().talkTo(walker.world().npcByName(scene.who));
    walker.settle();
  };
  for (const Scene& scene : SCENES) {
    SCOPED_TRACE(std::string(scene.map) + " " + std::string(scene.beaten));
    // Clears what earlier scenes left behind. The tower's rival appears in two scenes with one
    // flag, so without this the second would begin as already won. The map's toggles go too, so
    // that people removed after a victory are back.
    journey.game->save->child("flags").set(scene.beaten, {});
    journey.game->save->child("objectToggles").set(scene.map, {});
    // A creature of level 2 takes the strong one's place in the first slot, so that the battle is
    // lost. The strong one stays in the journey and returns for the second meeting.
    party.set(1, Kivvet::make(journey.game->data, "DEZ_007", 2, journey.chance));
    meet(scene);
    EXPECT_FALSE(journey.has(scene.beaten));
    EXPECT_EQ(walker.world().map->id, journey.game->save->get("lastHeal")["map"].text()) << walker.where();
    party.set(1, journey.friendly);
    // Sets the maximum and the current hp together, so each winning round starts at full strength
    // whatever the last battle cost.
    journey.friendly->hp = journey.friendly->stats->hp = 999;
    meet(scene);
    EXPECT_TRUE(journey.has(scene.beaten)) << walker.where();
  }
}

// A single walk to the master must settle both battles, the trainer's and his own. The first ball
// adds a creature of level 30 as the second in the party; the other ball must then give nothing,
// so the party stays at two.
TEST(SideRoads, TheDojosMasterKeepsHisPromise) {
  Journey journey;
  Walker& walker = journey.walker;
  journey.begin(maps::FIGHTING_DOJO, 4, 10);
  walker.to(4, 3);
  walker.settle();
  EXPECT_TRUE(journey.has(flags::EVENT_BEAT_KARATE_MASTER) && journey.has(flags::EVENT_BEAT_FIGHTING_DOJO_TRAINER_0));
  EXPECT_THAT(walker.heard, Contains(HasSubstr("As promised")));
  walker.talkTo(objects::FIGHTINGDOJO_KICKFIGHTER_KIV_BALL);
  EXPECT_EQ(journey.game->save->get("party")[2]["level"], 30);
  walker.talkTo(objects::FIGHTINGDOJO_PUNCHFIGHTER_KIV_BALL);
  EXPECT_EQ(journey.game->save->child("party").length(), 2u);
}

TEST(SideRoads, AFullBagOnTheBridge) {
  Journey journey;
  Walker& walker = journey.walker;
  journey.begin(maps::ROUTE_24, 10, 16);
  // Twenty different things fill the bag, leaving no room for the nugget.
  for (int i = 0; i < 20; ++i) journey.pack("THING" + std::to_string(i));
  walker.face("up");
  walker.hold("up", 12);
  walker.settle();
  EXPECT_EQ(walker.world().player->cellY, 16) << "he has sent the player back";
  EXPECT_FALSE(journey.has(flags::EVENT_GOT_NUGGET));
  journey.game->save->set("inventory", base::table());
  walker.to(10, 15);
  walker.settle();
  EXPECT_EQ(journey.carries(items::NUGGET), 1);
  // The battle count runs over the whole test, so 1 also shows that the first meeting, with the
  // full bag, ended without a battle.
  EXPECT_EQ(walker.battles, 1);
  walker.into(maps::ROUTE_25);
}

TEST(SideRoads, CoinsForTheMachines) {
  Journey journey;
  Walker& walker = journey.walker;
  journey.begin(maps::GAME_CORNER, 1, 4);
  int seat = 0;
  journey.game->screens.builtIn("SlotMachine", {.make = [&](core::Game&, Args a) -> Ref<core::ScreenState> {
                                  seat = a[0].whole();
                                  return nullptr;
                                }});
  auto sitDown = [&] {
    walker.to(7, 8);
    journey.use("right");
  };
  journey.pack(items::COIN_CASE);
  sitDown();
  EXPECT_THAT(walker.heard, Contains(HasSubstr("no coins")));
  EXPECT_EQ(seat, 0);
  walker.to(1, 4);
  journey.use("up");
  // The practice world starts with 3000 in money, so these 50 coins have cost 1000. With coins in
  // the case, the same seat that refused before now starts the machine.
  EXPECT_EQ(journey.game->save->get("coins"), 50);
  EXPECT_EQ(journey.game->save->get("money"), 2000);
  sitDown();
  EXPECT_EQ(seat, 9);
}

}  // namespace
}  // namespace gen1
