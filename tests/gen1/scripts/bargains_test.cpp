// Exchanges: a drink for the way, a voucher for a bicycle, a fossil for a creature, money for a safari. The player always keeps one or gets
// the other.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_species.hpp"
#include "creatures/boxes.hpp"
#include "gen1/scripts/stage.hpp"

namespace gen1 {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Puts the player before each barterer and reads two things back: the log of lines, sounds and
// moves that the script leaves, and what the save holds afterwards. A script starts by talk, by
// onStep for a given cell or by entering a map; after the latter two play() runs it and returns
// the new part of the log. Within a case the attempts share one Stage, so the bag, party and flags
// left by a refusal are the starting point of the next attempt, and their order matters.
TEST(Bargains, AThirstyGuardTakesOneDrinkOrSendsThePlayerBack) {
  struct Way {
    std::string_view map;
    int x, y;
    const char *facing, *turned, *back;
  };
  // The way back is the opposite of the way the player faces, while the turn is towards the
  // guard's side; only in the last row do both read left.
  for (const Way& way : {Way{maps::ROUTE_5_GATE, 4, 3, "up", "left", "down"},
                         {maps::ROUTE_6_GATE, 3, 2, "down", "right", "up"},
                         {maps::ROUTE_7_GATE, 3, 4, "left", "up", "right"},
                         {maps::ROUTE_8_GATE, 2, 3, "right", "left", "left"}}) {
    SCOPED_TRACE(way.map);
    Stage stage;
    stage.addMap(way.map);
    stage.ow->enter(way.map, way.x, way.y, way.facing);
    ASSERT_TRUE(stage.ow->scripts.onStep(*stage.ow, way.x, way.y));
    // The turn has already happened when onStep returns, before play() runs the rest of the
    // script.
    EXPECT_EQ(stage.ow->player->facing, way.turned);
    EXPECT_THAT(stage.play(), ElementsAre("say _ThirstyGuardThirstyText", "player tries " + std::string(way.back) + " 1"));

    Table& bag = stage.game->save->child("inventory");
    // With two drinks in the bag the case also shows which one goes: the soda pop is taken and the
    // lemonade stays.
    bag.set(items::LEMONADE, 1);
    bag.set(items::SODA_POP, 1);
    ASSERT_TRUE(stage.ow->scripts.onStep(*stage.ow, way.x, way.y));
    EXPECT_THAT(stage.play(), ElementsAre("say _ThirstyGuardParchedText", "sound Get_Key_Item", "say _ThirstyGuardGoThroughText"));
    EXPECT_TRUE(bag.get(items::SODA_POP).isNone());
    EXPECT_EQ(bag.get(items::LEMONADE), 1);
    // The guard remembers the drink. Without that he would stop the player again, since there is
    // still a lemonade to take.
    EXPECT_FALSE(stage.ow->scripts.onStep(*stage.ow, way.x, way.y));
  }
}

TEST(Bargains, TheVoucherIsSpentOnceTheBicycleHasRoom) {
  Stage stage;
  stage.addMap(maps::BIKE_SHOP, {{"BIKESHOP_CLERK"}});
  stage.ow->enter(maps::BIKE_SHOP, 3, 3, "up");
  Table& bag = stage.game->save->child("inventory");
  EXPECT_EQ(stage.talk(texts::TEXT_BIKESHOP_CLERK).back(), "say _BikeShopClerkComeAgainText");
  stage.fillBag();
  // Removing one thing makes the place that the voucher then fills, so the bag is full again. The
  // clerk does not reckon with the place the voucher would leave: he refuses, and the voucher must
  // still be there.
  bag.set("THING0", {});
  bag.set(items::BIKE_VOUCHER, 1);
  EXPECT_THAT(stage.talk(texts::TEXT_BIKESHOP_CLERK), ElementsAre("say _BikeShopClerkSeesVoucherText", "say _BikeShopClerkBagFullText"));
  EXPECT_EQ(bag.get(items::BIKE_VOUCHER), 1);
  // Now there is a free place beside the voucher, and the exchange goes through.
  bag.set("THING1", {});
  EXPECT_THAT(stage.talk(texts::TEXT_BIKESHOP_CLERK),
              ElementsAre("say _BikeShopClerkSeesVoucherText", "say _BikeShopClerkExchangedText", "sound Get_Key_Item"));
  EXPECT_TRUE(bag.get(items::BIKE_VOUCHER).isNone());
  EXPECT_EQ(bag.get(items::BICYCLE), 1);
  EXPECT_THAT(stage.talk(texts::TEXT_BIKESHOP_CLERK), ElementsAre("say _BikeShopClerkHowDoYouLikeItText"));
}

TEST(Bargains, OneFossilForEach) {
  Stage stage;
  const std::string nerd = "MTCRAGB2F_SUPER_NERD", dome(objects::MTCRAGB2F_DOME_FOSSIL), helix(objects::MTCRAGB2F_HELIX_FOSSIL);
  stage.addMap(maps::MT_CRAG_B2F, {{nerd, 12, 8}, {dome, 12, 6}, {helix, 13, 6}});
  stage.ow->enter(maps::MT_CRAG_B2F, 12, 7, "up");
  EXPECT_THAT(stage.talk(texts::TEXT_MTCRAGB2F_DOME_FOSSIL), ElementsAre("engage " + nerd));
  EXPECT_FALSE(stage.ow->scripts.noBattles(*stage.ow, 12, 7));
  // The victory changes two answers: noBattles turns true for this cell, and the fossils ask a
  // question instead of sending the nerd into battle.
  stage.ow->beaten = {nerd};
  EXPECT_TRUE(stage.ow->scripts.noBattles(*stage.ow, 12, 7));
  stage.fillBag();
  EXPECT_THAT(stage.talk(texts::TEXT_MTCRAGB2F_DOME_FOSSIL),
              ElementsAre("ask _MtCragB2FFossilWantDomeText", "say _MtCragB2FFossilNoRoomText"));
  stage.game->save->set("inventory", table());
  // One refusal is queued and the helix question uses it up. The dome question after it finds no
  // answer waiting and counts as a yes, as it did with the full bag above.
  stage.answers = {false};
  EXPECT_THAT(stage.talk(texts::TEXT_MTCRAGB2F_HELIX_FOSSIL), ElementsAre("ask _MtCragB2FFossilWantHelixText"));
  // The nerd starts at 12 8, below the player at 12 7. One step right and one up bring him to 13
  // 7, right under the helix fossil at 13 6, which he then takes.
  EXPECT_THAT(
      stage.talk(texts::TEXT_MTCRAGB2F_DOME_FOSSIL),
      ElementsAre("ask _MtCragB2FFossilWantDomeText", "say _MtCragB2FFossilReceivedText", "sound Get_Key_Item", "hide " + dome,
                  nerd + " right 1", nerd + " up 1", "say _MtCragB2FSuperNerdOtherIsMineText", "sound Get_Key_Item", "hide " + helix));
  // The other fossil's script must stay silent from now on, even when it is called directly, or
  // the player could own both.
  EXPECT_THAT(stage.talk(texts::TEXT_MTCRAGB2F_HELIX_FOSSIL), IsEmpty());
  EXPECT_EQ(stage.game->save->child("inventory").size(), 1u);
}

TEST(Bargains, ARevivedFossilWaitsUntilThereIsRoom) {
  Stage stage;
  stage.addSpecies(species::RESIN_DEZ);
  stage.addMap(maps::TOWN10_LAB_FOSSIL_ROOM, {{"TOWN10LABFOSSILROOM_SCIENTIST1"}});
  stage.ow->enter(maps::TOWN10_LAB_FOSSIL_ROOM, 3, 3, "up");
  Table &save = *stage.game->save, &bag = save.child("inventory");
  bag.set(items::OLD_AMBER, 1);
  bag.set(items::DOME_FOSSIL, 1);
  auto talk = [&] { return stage.talk(texts::TEXT_TOWN10LABFOSSILROOM_SCIENTIST1).back(); };
  // Leaving the menu with B must cost nothing, so both fossils are counted again afterwards.
  stage.keys = {"b"};
  EXPECT_EQ(talk(), "say _Town10LabFossilRoomScientist1ComeAgainText");
  EXPECT_EQ(bag.size(), 2u);
  // The amber went into the bag first, yet it is the second entry here: the menu does not follow
  // the order in which the things were put in.
  stage.keys = {"down", "a"};
  EXPECT_EQ(talk(), "say _Town10LabFossilRoomScientist1GoForAWalk2Text");
  EXPECT_TRUE(bag.get(items::OLD_AMBER).isNone());
  // The dome fossil is still in the bag, but he takes no second one while the first is being
  // revived.
  EXPECT_EQ(talk(), "say _Town10LabFossilRoomScientist1GoForAWalkText");

  save.child("flags").set(flags::EVENT_LAB_STILL_REVIVING_FOSSIL, {});  // what walking does
  for (int i = 0; i < 6; ++i) stage.join("MOSS");
  // The condition does the work: a new creature is deposited each round until the boxes refuse
  // one. With six in the party there is then no place left anywhere.
  while (creatures::Boxes::deposit(save, Kivvet::make(stage.game->data, "MOSS", 5, stage.chance))) {
  }
  EXPECT_EQ(talk(), "say _BoxIsFullText");
  // Party places count from 1, so clearing number 6 frees the last one without leaving a gap, and
  // the revived creature must turn up exactly there.
  save.child("party").set(6, {});
  talk();
  EXPECT_EQ(save.get("party")[6]["species"], species::RESIN_DEZ);
  EXPECT_EQ(save.get("party")[6]["level"], 30);
  stage.keys = {"a"};
  EXPECT_EQ(talk(), "say _Town10LabFossilRoomScientist1GoForAWalk2Text") << "and now the other one";
}

TEST(Bargains, WhoAsksForASafariLongEnoughGetsIt) {
  Stage stage("vessik");
  stage.addMap(maps::SAFARI_ZONE_CENTER);
  stage.addMap(maps::SAFARI_ZONE_GATE);
  // These cells return in the warps expected below: coming in at x 3 leads to 14 21, at x 4 to 15
  // 21.
  stage.game->dataset["maps"][maps::SAFARI_ZONE_CENTER].table()->set("warps",
                                                                     list({table({{"x", 14}, {"y", 21}}), table({{"x", 15}, {"y", 21}})}));
  Table& save = *stage.game->save;
  for (const char* line : {"5", "6", "7"}) {
    stage.ow->enter(maps::SAFARI_ZONE_GATE, 4, 2, "up");
    ASSERT_TRUE(stage.ow->scripts.onStep(*stage.ow, 4, 2));
    EXPECT_THAT(stage.play(),
                ElementsAre("say _SafariZoneGateSafariZoneWorker1GreetingText", "ask _SafariZoneGateSafariZoneWorker1JoinOfferText",
                            "say _SafariZoneGateSafariZoneWorker1LowCost" + std::string(line) + "Text", "player tries down 1"));
    EXPECT_TRUE(save.get("safari").isNone());
  }
  ASSERT_TRUE(stage.ow->scripts.onStep(*stage.ow, 4, 2));
  stage.play();
  EXPECT_EQ(save.get("safari")["balls"], 1);
  // The count has to leave the save together with the last refusal, once the safari is granted.
  EXPECT_TRUE(save.get("safariNags").isNone());

  // Back at the gate the player does not want to leave yet: he returns by the door through which he came.
  for (auto [x, log] : {std::pair(3, "warp to SAFARI_ZONE_CENTER 14 21 up"), {4, "warp to SAFARI_ZONE_CENTER 15 21 up"}}) {
    stage.answers = {false};
    stage.ow->enter(maps::SAFARI_ZONE_GATE, x, 0, "down");
    EXPECT_EQ(stage.play().back(), log);
  }
  // No answer above gave up the safari, so it is the place of entry that keeps the gate silent
  // here.
  stage.ow->enter(maps::SAFARI_ZONE_GATE, 3, 5, "up");
  EXPECT_THAT(stage.play(), IsEmpty()) << "by the south door";
}

TEST(Bargains, ADollComfortsTheGhostLikeAVictory) {
  struct End {
    const char* outcome;
    bool rests;
    int x;
  };
  // Running away pushes the player one cell aside, from 10 to 11. After a defeat he is not pushed,
  // and the doll must leave the same state behind as a win.
  for (const End& end : {End{"run", false, 11}, {"lose", false, 10}, {"doll", true, 10}, {"win", true, 10}}) {
    SCOPED_TRACE(end.outcome);
    Stage stage;
    stage.addSpecies(species::DEZ_105);
    stage.join("MOSS");
    stage.addMap(maps::KIVVET_TOWER_6F);
    stage.ow->enter(maps::KIVVET_TOWER_6F, 10, 16, "down");
    stage.ow->outcomes = {end.outcome};
    ASSERT_TRUE(stage.ow->scripts.onStep(*stage.ow, 10, 16));
    stage.play();
    // An unset noCatch counts as false here, so the script has to forbid catching explicitly.
    EXPECT_TRUE(stage.ow->battle->noCatch.value_or(false));
    EXPECT_EQ(stage.has(flags::EVENT_BEAT_GHOST_MOTHER), end.rests);
    EXPECT_EQ(stage.ow->player->cellX, end.x);
    // The same cell starts the encounter again until the ghost rests; afterwards the step goes
    // through.
    EXPECT_EQ(stage.ow->scripts.onStep(*stage.ow, 10, 16), !end.rests);
    stage.play();
  }
}

}  // namespace
}  // namespace gen1
