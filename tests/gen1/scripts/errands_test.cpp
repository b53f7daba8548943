// From the inventor's cottage to the company's top floor, when the player gives up half-way, has no room or comes a second time.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_objects.hpp"
#include "gen1/scripts/stage.hpp"

namespace gen1 {
namespace {

using testing::ElementsAre;
using Log = std::vector<std::string>;

// Follows errands through their interrupted states: a no, a full bag, a return to the map, a ship
// already gone. Flags in the save carry the progress, and entering a map decides from them who
// stands there and where the player ends up. So the cases enter maps again between the steps and
// compare the people present, the log, the flags and the bag. Several cases run a table of rows,
// with a fresh Stage for each.
TEST(Errands, TheInventorWaitsForWhoeverGivesUp) {
  Stage stage;
  stage.addMap(maps::ROUTE_25);
  // The trailing true keeps the two other figures off the map at first, so the first visit meets
  // only the creature.
  stage.addMap(maps::TINKERS_HOUSE, {{objects::TINKERSHOUSE_TINKER_KIVVET, 4, 5},
                                     {objects::TINKERSHOUSE_TINKER1, 4, 4, true},
                                     {objects::TINKERSHOUSE_TINKER2, 6, 3, true}});
  // Enters the house anew and strings together the names of everyone present; an empty string
  // means that nobody is there.
  auto visit = [&] {
    stage.ow->enter(maps::TINKERS_HOUSE, 4, 4, "down");
    std::string there;
    for (const Ref<Actor>& npc : stage.ow->npcs) there += npc->name();
    return there;
  };
  EXPECT_EQ(visit(), objects::TINKERSHOUSE_TINKER_KIVVET);
  stage.answers = {false};
  // A no only adds the insisting line. The script then goes on to the walk into the machine.
  EXPECT_THAT(stage.talk(texts::TEXT_TINKERSHOUSE_TINKER_KIVVET),
              ElementsAre("ask _TinkersHouseTinkerKivvetNotAKivvetText", "say _TinkersHouseTinkerKivvetInsistsText",
                          "say _TinkersHouseTinkerKivvetRunTheSeparatorText", "TINKERSHOUSE_TINKER_KIVVET right 1",
                          "TINKERSHOUSE_TINKER_KIVVET up 2", "TINKERSHOUSE_TINKER_KIVVET left 1", "TINKERSHOUSE_TINKER_KIVVET up 1",
                          "hide TINKERSHOUSE_TINKER_KIVVET"));
  EXPECT_TRUE(stage.has(flags::EVENT_TINKER_SAID_USE_CELL_SEPARATOR));
  EXPECT_EQ(visit(), "") << "a game that goes on in here finds him in the machine";
  // Going out to the route resets the errand: the flag is cleared, and the next visit begins again
  // with the creature outside the machine.
  stage.ow->enter(maps::ROUTE_25, 3, 3, "down");
  EXPECT_FALSE(stage.has(flags::EVENT_TINKER_SAID_USE_CELL_SEPARATOR));
  EXPECT_EQ(visit(), objects::TINKERSHOUSE_TINKER_KIVVET);

  stage.set(flags::EVENT_GOT_SS_TICKET);  // an old save, without the flag of the machine
  // With the ticket flag alone the first figure is shown. Only after another walk over the route
  // does the second take his place.
  EXPECT_EQ(visit(), objects::TINKERSHOUSE_TINKER1);
  stage.ow->enter(maps::ROUTE_25, 3, 3, "down");
  EXPECT_EQ(visit(), objects::TINKERSHOUSE_TINKER2);
}

TEST(Errands, WhatFindsNoRoomIsOfferedAgain) {
  struct Giver {
    // An empty before means that the giver needs no earlier event.
    std::string_view map, text, item, got, before = {};
  };
  const Giver givers[] = {
      {maps::TINKERS_HOUSE, texts::TEXT_TINKERSHOUSE_TINKER1, items::S_S_TICKET, flags::EVENT_GOT_SS_TICKET, flags::EVENT_MET_TINKER_2},
      {maps::SHIP_CAPTAINS_ROOM, texts::TEXT_SHIPCAPTAINSROOM_CAPTAIN, items::HM_CUT, flags::EVENT_GOT_HM01},
      {maps::MR_CARETAKERS_HOUSE, texts::TEXT_MRCARETAKERSHOUSE_MR_CARETAKER, items::KIV_FLUTE, flags::EVENT_GOT_KIV_FLUTE,
       flags::EVENT_RESCUED_MR_CARETAKER},
      {maps::SAFARI_ZONE_SECRET_HOUSE, texts::TEXT_SAFARIZONESECRETHOUSE_FISHING_GURU, items::HM_SURF, flags::EVENT_GOT_HM03},
      {maps::CORP_CO_11F, texts::TEXT_CORPCO11F_PRESIDENT, items::MASTER_BALL, flags::EVENT_GOT_MASTER_BALL},
  };
  for (const Giver& giver : givers) {
    SCOPED_TRACE(giver.item);
    Stage stage;
    stage.addMap(giver.map, {{giver.text.substr(5)}});
    stage.ow->enter(giver.map, 3, 3, "up");
    if (!giver.before.empty()) stage.set(giver.before);
    stage.fillBag();
    stage.talk(giver.text);
    EXPECT_FALSE(stage.has(giver.got));
    // A refused gift must not set off its consequences either, so nothing may be stored for this
    // city yet.
    EXPECT_TRUE(stage.game->save->get("objectToggles")[maps::TOWN4_CITY].isNone()) << "the road opens for those who have the ticket";
    stage.game->save->set("inventory", table());
    // The first round hands the thing over, the second must leave the count at 1.
    for (int i = 0; i < 2; ++i) {
      stage.talk(giver.text);
      EXPECT_TRUE(stage.has(giver.got));
      EXPECT_EQ(stage.game->save->get("inventory")[giver.item], 1);
    }
  }

  Stage stage;  // a full bag has room here, since the teeth leave it first
  stage.addMap(maps::WARDENS_HOUSE, {{"WARDENSHOUSE_WARDEN"}});
  stage.ow->enter(maps::WARDENS_HOUSE, 3, 3, "up");
  stage.fillBag();
  Table& bag = stage.game->save->child("inventory");
  // The teeth fill the freed place, so the bag is full when the talk starts. The clerk of the
  // bicycle shop refuses in this situation; the warden takes first and gives afterwards.
  bag.set("THING0", {});
  bag.set(items::GOLD_TEETH, 1);
  stage.talk(texts::TEXT_WARDENSHOUSE_WARDEN);
  EXPECT_EQ(bag.get(items::HM_STRENGTH), 1);
  EXPECT_TRUE(stage.has(flags::EVENT_GOT_HM04));
}

TEST(Errands, TheGangwayIsForTicketsOnly) {
  const std::string question = "say _Town5CitySailorDoYouHaveATicketText", back = "player tries up 1",
                    sailed = "say _Town5CitySailorShipHasSailedText";
  struct Case {
    bool ticket, gone;
    Log step, talk;
  };
  // The step log differs from the talk log only where the player is sent back. Once the ship has
  // left, a ticket no longer helps: the third row has one and is turned away all the same.
  for (const Case& row :
       {Case{false, false, {question, back}, {question}}, {true, false, {question}, {question}}, {true, true, {sailed, back}, {sailed}}}) {
    Stage stage;
    stage.addMap(maps::TOWN5_CITY, {{"TOWN5CITY_SAILOR", 19, 30}});
    stage.ow->enter(maps::TOWN5_CITY, 18, 30, "up");
    if (row.ticket) stage.game->save->child("inventory").set(items::S_S_TICKET, 1);
    if (row.gone) stage.set(flags::EVENT_SHIP_LEFT);
    // The cell alone does not stop anybody. The script looks at the facing too, and lets pass
    // whoever walks up; turned down on the same cell, the player is questioned.
    EXPECT_FALSE(stage.ow->scripts.onStep(*stage.ow, 18, 30)) << "coming from the ship";
    stage.ow->player->facing = "down";
    EXPECT_EQ(stage.talk(texts::TEXT_TOWN5CITY_SAILOR), row.talk);
    EXPECT_TRUE(stage.ow->scripts.onStep(*stage.ow, 18, 30));
    EXPECT_EQ(stage.play(), row.step);
  }
}

TEST(Errands, TheCaptainLooksUpOnceHeIsWell) {
  for (const char* edition : {"tobrin", "vessik"}) {
    Stage stage(edition);
    stage.addMap(maps::SHIP_CAPTAINS_ROOM, {{"SHIPCAPTAINSROOM_CAPTAIN"}});
    // Entering the room sets noNpcFacePlayer afresh, so each call asks what the captain would do
    // after a return.
    auto turns = [&] {
      stage.ow->enter(maps::SHIP_CAPTAINS_ROOM, 3, 3, "up");
      return !stage.ow->noNpcFacePlayer;
    };
    EXPECT_FALSE(turns());
    // With a full bag the captain gets well, but his gift stays with him. The two editions differ
    // in just this state.
    stage.fillBag();
    stage.talk(texts::TEXT_SHIPCAPTAINSROOM_CAPTAIN);
    EXPECT_FALSE(stage.ow->noNpcFacePlayer);
    // On return tobrin still lets him look up, while vessik waits until the gift has been taken.
    // The string_view makes this a comparison of text rather than of pointers.
    EXPECT_EQ(turns(), edition == std::string_view("tobrin"));
    stage.game->save->set("inventory", table());
    stage.talk(texts::TEXT_SHIPCAPTAINSROOM_CAPTAIN);
    EXPECT_TRUE(turns());
  }
}

TEST(Errands, TheShipLeavesBehindThePlayerOnly) {
  struct Case {
    bool machine, gone;
    int row;
    const char* ends;
  };
  // Having the machine is not enough for the ship to sail: at row 0 the player stays on the dock,
  // at row 2 it leaves. Once it is gone, even row 0 leads back to the city.
  for (const Case& row :
       {Case{false, false, 2, "stays"}, {true, false, 0, "stays"}, {true, false, 2, "sails"}, {true, true, 0, "sent back"}}) {
    Stage stage;
    stage.addMap(maps::TOWN5_CITY);
    stage.addMap(maps::TOWN5_DOCK);
    if (row.machine) stage.set(flags::EVENT_GOT_HM01);
    if (row.gone) stage.set(flags::EVENT_SHIP_LEFT);
    stage.ow->enter(maps::TOWN5_DOCK, 14, row.row, "down");
    stage.play();
    const Actor& player = *stage.ow->player;
    const bool stays = row.ends == std::string_view("stays");
    EXPECT_EQ(stage.ow->map->id, stays ? maps::TOWN5_DOCK : maps::TOWN5_CITY) << row.ends;
    // Both ways off the dock end at 18 29, one cell above the one where the sailor asks for
    // tickets.
    EXPECT_EQ(std::pair(player.cellX, player.cellY), stays ? std::pair(14, row.row) : std::pair(18, 29));
    EXPECT_EQ(stage.has(flags::EVENT_SHIP_LEFT), !stays);
  }
}

TEST(Errands, TheTowersGuardsLeaveOneByOne) {
  Stage stage;
  stage.addMap(maps::KIVVET_TOWER_7F,
               {{objects::KIVVETTOWER7F_GANG1, 9, 11}, {objects::KIVVETTOWER7F_GANG2, 12, 9}, {objects::KIVVETTOWER7F_GANG3, 9, 7}});
  stage.ow->enter(maps::KIVVET_TOWER_7F, 11, 9, "right");
  // Reports a victory without saying whose; the script has to find out from the flags which guard
  // may go.
  auto won = [&] {
    stage.ow->scripts.onVictory(*stage.ow);
    return stage.play();
  };
  EXPECT_THAT(won(), ElementsAre());
  // The flags count from 0 and the guards from 1, so TRAINER_1 belongs to GANG2.
  stage.set(flags::EVENT_BEAT_KIVVETTOWER_7_TRAINER_1);
  EXPECT_THAT(won(), ElementsAre("say _KivvetTower7FGang2AfterBattleText", "KIVVETTOWER7F_GANG2 down 3", "KIVVETTOWER7F_GANG2 left 1",
                                 "KIVVETTOWER7F_GANG2 down 2", "hide KIVVETTOWER7F_GANG2"));
  // The flag of the second guard is still set, but he is gone already and must not leave twice:
  // only the third one speaks and walks.
  stage.set(flags::EVENT_BEAT_KIVVETTOWER_7_TRAINER_2);
  EXPECT_THAT(won(), ElementsAre("say _KivvetTower7FGang3AfterBattleText", "KIVVETTOWER7F_GANG3 down 5", "hide KIVVETTOWER7F_GANG3"));
  // No victory is reported this time. Entering the floor must itself remove a guard whose flag is
  // set.
  stage.set(flags::EVENT_BEAT_KIVVETTOWER_7_TRAINER_0);  // as if the game had been left before he could go
  stage.ow->enter(maps::KIVVET_TOWER_7F, 9, 15, "up");
  EXPECT_TRUE(stage.ow->npcs.empty());
}

}  // namespace
}  // namespace gen1
