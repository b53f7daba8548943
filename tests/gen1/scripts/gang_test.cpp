// The gang: what its members leave behind, and what a defeat changes.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_objects.hpp"
#include "gen1/scripts/stage.hpp"

namespace gen1 {
namespace {

using testing::ElementsAre;

// What the controller does after a win.
void beat(Stage& stage, std::string_view name, int place) {
  // The win goes into the running world and the save before onVictory is told of it, so the map's
  // script finds it in both places.
  stage.ow->beaten.insert(std::string(name));
  // The place counts from 1 in the order of addMap: the lift key's keeper comes fourth, so his key
  // ends in "_obj_4". A wrong place would record somebody else's defeat.
  stage.game->save->child("defeatedTrainers").set(Value(stage.ow->map->id + "_obj_" + std::to_string(place)), true);
  stage.ow->scripts.onVictory(*stage.ow);
}

// Both editions end with the key on the floor and differ in the moment: in one it appears with the
// victory itself, in the other only when the beaten keeper is spoken to again.
TEST(Gang, TheLiftsKey) {
  struct Keeper {
    const char* edition;
    std::string_view name, text;
    bool atOnce;
  };
  for (const Keeper& keeper : {Keeper{"tobrin", "GANGHIDEOUTB4F_GANG3", texts::TEXT_GANGHIDEOUTB4F_GANG3, false},
                               {"vessik", "GANGHIDEOUTB4F_GANG", texts::TEXT_GANGHIDEOUTB4F_GANG, true}}) {
    SCOPED_TRACE(keeper.edition);
    Stage stage(keeper.edition);
    // A, B and C fill places 1 to 3, which makes the keeper number 4, as beat() is told below. The
    // key carries `true` and starts out hidden.
    stage.addMap(maps::GANG_HIDEOUT_B4F, {{"A"}, {"B"}, {"C"}, {keeper.name}, {"GANGHIDEOUTB4F_LIFT_KEY", 1, 1, true}});
    stage.ow->enter(maps::GANG_HIDEOUT_B4F, 3, 3, "up");
    auto keyShown = [&] { return stage.shown(maps::GANG_HIDEOUT_B4F, objects::GANGHIDEOUTB4F_LIFT_KEY); };
    EXPECT_THAT(stage.talk(keeper.text), ElementsAre("engage " + std::string(keeper.name)));
    // Here the talk ends with "engage" and records no win, so this is the state after a lost
    // battle.
    EXPECT_FALSE(keyShown()) << "he has won";
    beat(stage, keeper.name, 4);
    EXPECT_EQ(keyShown(), keeper.atOnce);
    // In the first edition this talk brings the key out; in the other it is there already and must
    // stay.
    stage.talk(keeper.text);
    EXPECT_TRUE(keyShown());
    // Stands for picking the key up: its toggle is now stored as false. A script that showed the
    // key on each talk with a beaten keeper would hand out a second one.
    stage.game->save->child("objectToggles").child(maps::GANG_HIDEOUT_B4F).set(objects::GANGHIDEOUTB4F_LIFT_KEY, false);
    stage.talk(keeper.text);
    EXPECT_FALSE(keyShown()) << "there is only one";
  }
}

// The boss fights inside his own script, so one talk covers song, battle and what follows. A lost
// battle stops the script after "after lose", and the next talk starts it from the beginning.
TEST(Gang, TheBossLeavesWhenHeIsBeaten) {
  Stage stage;
  stage.addTrainer("OPP_BOSS", 3);
  stage.addMap(maps::GANG_HIDEOUT_B4F, {{"GANGHIDEOUTB4F_BOSS", 5, 5}, {"GANGHIDEOUTB4F_CORP_SCOPE", 6, 5, true}});
  stage.ow->enter(maps::GANG_HIDEOUT_B4F, 5, 6, "up");
  // Only the first battle gets an outcome. The second finds the list used up and ends in a win.
  stage.ow->outcomes = {"lose"};
  EXPECT_THAT(stage.talk(texts::TEXT_GANGHIDEOUTB4F_BOSS),
              ElementsAre("song of OPP_BOSS", "say _GangHideoutB4FBossImpressedYouGotHereText", "battle OPP_BOSS 1", "after lose"));
  EXPECT_FALSE(stage.has(flags::EVENT_BEAT_GANG_HIDEOUT_BOSS));
  EXPECT_THAT(stage.talk(texts::TEXT_GANGHIDEOUTB4F_BOSS),
              ElementsAre("song of OPP_BOSS", "say _GangHideoutB4FBossImpressedYouGotHereText", "battle OPP_BOSS 1", "after win",
                          "say _GangHideoutB4FBossWeShallMeetAgainText", "hide GANGHIDEOUTB4F_BOSS", "show GANGHIDEOUTB4F_CORP_SCOPE"));
  // The line for the end of the battle is handed to the battle itself and does not show in the
  // log, so it is checked apart.
  EXPECT_EQ(stage.ow->battle->endBattleText, "_GangHideoutB4FBossWhatCannotBeText");
  // Entering again shows that the exchange of boss and scope outlasts the visit in which it was
  // made.
  stage.ow->enter(maps::GANG_HIDEOUT_B4F, 5, 6, "up");
  EXPECT_TRUE(stage.ow->npcByName(objects::GANGHIDEOUTB4F_CORP_SCOPE) && !stage.ow->npcByName(objects::GANGHIDEOUTB4F_BOSS));
}

// The guard stands at 9,5 and leaves to the right. A player at 10,5 is in his way, so he goes
// down, past and up again: 2 + 4 or 3 + 3 cells to the right, by edition, where the free way takes
// 5.
TEST(Gang, ThePostersGuardWalksAroundThePlayer) {
  struct Way {
    const char* edition;
    int x, y;
    const char* route;
  };
  for (const Way& way : {Way{"tobrin", 9, 6, "right 5"},
                         {"vessik", 8, 5, "right 5"},
                         {"tobrin", 10, 5, "down 1 right 2 up 1 right 4"},
                         {"vessik", 10, 5, "down 1 right 3 up 1 right 3"}}) {
    SCOPED_TRACE(way.route);
    Stage stage(way.edition);
    // Ten default objects come first, so the guard is number 11 on the map.
    std::vector<Stage::Object> people(10);
    people.push_back({"GAMECORNER_GANG", 9, 5});
    stage.addMap(maps::GAME_CORNER, people);
    stage.ow->enter(maps::GAME_CORNER, way.x, way.y, "up");
    stage.ow->log.clear();
    EXPECT_THAT(stage.talk(texts::TEXT_GAMECORNER_GANG), ElementsAre("engage GAMECORNER_GANG")) << "a defeat moves nobody";
    Ref<Actor> guard = stage.ow->npcByName(objects::GAMECORNER_GANG);
    // Started by hand, because stage.talk plays a script to its end and leaves no moment to enter
    // the win in between.
    stage.ow->runner->run(stage.ow->scripts.talk(maps::GAME_CORNER, texts::TEXT_GAMECORNER_GANG).script, {.npc = guard});
    stage.ow->beaten.insert("GAMECORNER_GANG");  // while the battle runs
    // The name has 15 letters, so substr(15) keeps the blank after it. Each piece brings its own
    // separator, and the joined route begins with a blank, as the expectation does.
    std::string walked;
    for (const std::string& line : stage.play())
      if (line.starts_with("GAMECORNER_GANG ")) walked += line.substr(15);
    EXPECT_EQ(walked, " " + std::string(way.route));
    EXPECT_FALSE(stage.ow->npcByName(objects::GAMECORNER_GANG));
  }
}

// The prize and the battle are separate steps: a full bag holds up both, while a lost battle after
// the gift does not bring the gift back.
TEST(Gang, TheRecruiterAsksOnce) {
  Stage stage;
  stage.addMap(maps::ROUTE_24, {{"ROUTE24_COOLTRAINER_M1", 11, 15}});
  stage.ow->enter(maps::ROUTE_24, 10, 15, "up");
  stage.fillBag();
  EXPECT_EQ(stage.talk(texts::TEXT_ROUTE24_COOLTRAINER_M1).back(), "say _Route24CooltrainerM1NoRoomText");
  // A true result means that the script has taken over the step. At 10,15 the player is right
  // beside the recruiter, who speaks and sends him back down.
  EXPECT_TRUE(stage.ow->scripts.onStep(*stage.ow, 10, 15)) << "he still has it";
  EXPECT_THAT(stage.play(), ElementsAre("text TEXT_ROUTE24_COOLTRAINER_M1", "player tries down 1"));
  stage.game->save->set("inventory", table());
  EXPECT_THAT(stage.talk(texts::TEXT_ROUTE24_COOLTRAINER_M1),
              ElementsAre("say _Route24CooltrainerM1YouBeatOurContestText", "sound Get_Item1",
                          "say _Route24CooltrainerM1YouJustEarnedAPrizeText", "say _Route24CooltrainerM1ReceivedNuggetText",
                          "sound Get_Item1", "say _Route24CooltrainerM1JoinTheGangText", "engage ROUTE24_COOLTRAINER_M1"));
  EXPECT_FALSE(stage.ow->scripts.onStep(*stage.ow, 10, 15)) << "a defeat is no reason to begin again";
  // No win was recorded, yet he has only his closing line left: what counts is that the prize was
  // given.
  EXPECT_THAT(stage.talk(texts::TEXT_ROUTE24_COOLTRAINER_M1), ElementsAre("say _Route24CooltrainerM1YouCouldBecomeATopLeaderText"));
  // One nugget after three talks: the refused one and the last one added none.
  EXPECT_EQ(stage.game->save->get("inventory")[items::NUGGET], 1);
}

}  // namespace
}  // namespace gen1
