// The league is fought in one go: after a defeat or a win it begins anew, and nothing else does.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_trainers.hpp"
#include "gen1/scripts/stage.hpp"

namespace gen1 {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsSupersetOf;
using testing::Not;

// Entering the lobby clears the progress flag of every row, but the defeated trainers are
// forgotten only if a run had begun. The boulder's switch alone is no sign of one.
TEST(League, TheLobbyForgetsARunOnceThereWasOne) {
  struct Case {
    std::string_view progress;
    bool forgets;
  };
  for (const Case& row : {Case{flags::EVENT_LEAGUE_ROAD_1_BOULDER_ON_SWITCH, false},
                          {flags::EVENT_STARTED_ELITE_4, true},
                          {flags::EVENT_BEAT_ELITE4, true},  // in a save without the flag of a run
                          {flags::EVENT_BEAT_CHAMPION_RIVAL_THIS_RUN, true}}) {
    Stage stage;
    stage.addMap(maps::SUMMIT_PLATEAU_LOBBY);
    // Held by reference, so the count at the end sees what the lobby took out of the save.
    Table& beaten = stage.game->save->child("defeatedTrainers");
    // Two keys belong to the league and one to a route. A forgotten run leaves 1 of the 3, the
    // route's.
    for (const char* key : {"ELITE1S_ROOM_obj_1", "ELITE4S_ROOM_obj_1", "ROUTE_3_obj_1"}) beaten.set(key, true);
    stage.set(flags::EVENT_BEAT_CHAMPION_RIVAL);
    stage.set(row.progress);
    stage.ow->enter(maps::SUMMIT_PLATEAU_LOBBY, 4, 7, "up");
    EXPECT_FALSE(stage.has(row.progress));
    EXPECT_TRUE(stage.has(flags::EVENT_BEAT_CHAMPION_RIVAL)) << "that stays for good";
    EXPECT_EQ(beaten.size(), row.forgets ? 1 : 3) << row.progress;
  }
}

// Follows one room through a first entry, a reload, a defeat, a new run and a win. Block 2,0 shows
// the state of the way on: 36 while the keeper stands, 5 once he is beaten.
TEST(League, ARoomOpensWhenItsKeeperIsBeaten) {
  Stage stage;
  stage.addMap(maps::ELITE1S_ROOM, {{objects::ELITE1SROOM_ELITE1, 6, 3}});
  stage.addMap(maps::SUMMIT_PLATEAU_LOBBY);
  stage.game->dataset["text"].table()->set("_Elite1sRoomElite1AfterBattleText", "Go on!");
  auto enter = [&] {
    stage.ow->enter(maps::ELITE1S_ROOM, 4, 11, "up");
    return stage.play();
  };
  // The walk of 6 cells leads from row 11 to row 5 and belongs to the first entry of a run; the
  // second entry only sets the block.
  EXPECT_THAT(enter(), ElementsAre("block 2 0 36", "player tries up 6"));
  EXPECT_THAT(enter(), ElementsAre("block 2 0 36")) << "a game that goes on in here";
  EXPECT_THAT(stage.talk(texts::TEXT_ELITE1SROOM_ELITE1), ElementsAre("engage ELITE1SROOM_ELITE1")) << "lost";
  // Passing through the lobby ends the run, so the next entry walks again.
  stage.ow->enter(maps::SUMMIT_PLATEAU_LOBBY, 4, 7, "up");
  EXPECT_THAT(enter(), ElementsAre("block 2 0 36", "player tries up 6"));

  // The talk above recorded no win, so flag and defeat are both set by hand.
  stage.set(flags::EVENT_BEAT_ELITE1S_ROOM_TRAINER_0);
  stage.ow->beaten.insert(std::string(objects::ELITE1SROOM_ELITE1));
  EXPECT_THAT(stage.talk(texts::TEXT_ELITE1SROOM_ELITE1), ElementsAre("say Go on!"));
  EXPECT_TRUE(stage.ow->scripts.onStep(*stage.ow, 5, 10)) << "there is no way back";
  stage.play();
  // Open now, and without a walk, because this run has already been in here.
  EXPECT_THAT(enter(), ElementsAre("block 2 0 5"));
}

// The player is led from 24,16 to the inner room, to row 11 in one edition and row 10 in the
// other. Only the first has set the flag for the door by then.
TEST(League, TheFourthRoomLocksBehindThePlayer) {
  for (const char* edition : {"tobrin", "vessik"}) {
    Stage stage(edition);
    stage.addMap(maps::ELITE4S_ROOM, {{objects::ELITE4SROOM_ELITE4, 6, 1}});
    stage.ow->enter(maps::ELITE4S_ROOM, 24, 16, "down");
    stage.play();
    const bool first = edition == std::string_view("tobrin");
    EXPECT_EQ(stage.ow->player->cellX, 6);
    EXPECT_EQ(stage.ow->player->cellY, first ? 11 : 10);
    EXPECT_EQ(stage.has(flags::EVENT_ELITE4S_ROOM_LOCK_DOOR), first);
    // This step is not taken over, yet after it the closed door, block 0x72, stands in both
    // editions, whether or not the flag was set before.
    EXPECT_FALSE(stage.ow->scripts.onStep(*stage.ow, 5, 11));
    EXPECT_EQ(stage.ow->map->blockAt(2, 6), 0x72);
    // The cell beside the keeper, who stands at 6,1: stepping there starts the battle without a
    // talk.
    EXPECT_TRUE(stage.ow->scripts.onStep(*stage.ow, 5, 1));
    EXPECT_THAT(stage.play(), Contains("engage ELITE4SROOM_ELITE4"));
    stage.set(flags::EVENT_BEAT_ELITE4);
    EXPECT_FALSE(stage.ow->scripts.onStep(*stage.ow, 24, 16));
  }
}

// A lost battle leaves the player in the room and the champion ready; a win leads on into the Hall
// of Fame within the same script.
TEST(League, TheChampionFightsUntilHeIsBeaten) {
  Stage stage;
  stage.addTrainer(classes::OPP_RIVAL3, 3);
  stage.addMap(maps::CHAMPIONS_ROOM, {{objects::CHAMPIONSROOM_RIVAL, 4, 2}, {objects::CHAMPIONSROOM_MENTOR, 3, 7, true}});
  stage.addMap(maps::HALL_OF_FAME, {{objects::HALLOFFAME_MENTOR, 5, 2}});
  // A stored "hidden" for the mentor, which the hall must override when the player is brought in.
  stage.game->save->child("objectToggles").child(maps::HALL_OF_FAME).set(objects::HALLOFFAME_MENTOR, false);
  auto enter = [&](int y) {
    stage.ow->enter(maps::CHAMPIONS_ROOM, 3, y, "up");
    return stage.play();
  };
  // Coming in at row 0 starts nothing; the scene belongs to the entrance at row 7.
  EXPECT_THAT(enter(0), ElementsAre());
  stage.ow->outcomes = {"lose"};
  EXPECT_THAT(enter(7), Contains("after lose"));
  EXPECT_EQ(stage.ow->map->id, maps::CHAMPIONS_ROOM);
  EXPECT_FALSE(stage.has(flags::EVENT_BEAT_CHAMPION_RIVAL_THIS_RUN));

  // The list of outcomes is used up, so this battle is won.
  EXPECT_THAT(enter(7), IsSupersetOf({"after win", "screen HallOfFame"}));
  EXPECT_EQ(stage.ow->map->id, maps::HALL_OF_FAME);
  EXPECT_EQ(stage.ow->npcs.size(), 1u) << "the mentor is here, whatever was stored";
  EXPECT_EQ(stage.game->save->get("hallOfFame").table()->length(), 1u);
  // The win of this run is on record, so the same entrance stays quiet.
  EXPECT_THAT(enter(7), ElementsAre());
  // Walking in by oneself must not show the screen or record the team a second time.
  stage.ow->enter(maps::HALL_OF_FAME, 4, 7, "up");
  EXPECT_THAT(stage.play(), Not(Contains("screen HallOfFame")));
  EXPECT_EQ(stage.ow->map->def->get("signs").table()->length(), 2u);
  EXPECT_TRUE(stage.ow->map->sign(5, 1).isTable());

  stage.addMap(maps::HOME_HOUSE_2F);
  // The PC ends the game's round: the player wakes up at home. The last outdoor map must follow to
  // the home town, since he gets into the house without having passed through it.
  stage.talk(texts::TEXT_HALLOFFAME_PC);
  EXPECT_EQ(stage.ow->map->id, maps::HOME_HOUSE_2F);
  EXPECT_EQ(stage.game->save->get("lastOutdoor")["id"], maps::HOME_TOWN);
}

}  // namespace
}  // namespace gen1
