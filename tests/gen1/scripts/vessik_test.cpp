// What only the third edition tells: one ball for two, a duo that never gives up, and a lesson that goes wrong.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_objects.hpp"
#include "gen1/scripts/stage.hpp"

namespace gen1 {
namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;
using Log = std::vector<std::string>;

// The common stage for the first two tests: four maps, a rival with three parties, the parcel, and
// the flag for having followed the mentor already set. A fourth value of true on an object means
// that it begins hidden, as the tutor and the old man do. The order of the objects matters too,
// because npcByIndex counts along it.
struct Laboratory : Stage {
  Laboratory() : Stage("vessik") {
    addMap(maps::MENTORS_LAB, {{"MENTORSLAB_RIVAL", 4, 3},
                               {"MENTORSLAB_FOLLOWER_KIV_BALL", 7, 3},
                               {"MENTORSLAB_MENTOR1", 5, 2},
                               {"MENTORSLAB_KIVDEX1", 2, 1},
                               {"MENTORSLAB_KIVDEX2", 3, 1}});
    addMap(maps::TOWN2_CITY, {{"TOWN2CITY_OLD_MAN_SLEEPY", 18, 9}, {"TOWN2CITY_OLD_MAN", 17, 5, true}, {"TOWN2CITY_TUTOR", 18, 9, true}},
           30, 20);
    addMap(maps::TOWN2_MART);
    addMap(maps::ROUTE_22, {{"ROUTE22_RIVAL1", 25, 5, true}});
    addTrainer("OPP_RIVAL1", 3);
    addItem("MENTORS_PARCEL", true);
    game->dataset["field"].table()->set("oldManBattle", table({{"species", "MOSS"}, {"level", 5}}));
    set(flags::EVENT_FOLLOWED_MENTOR_INTO_LAB);
  }
  // The player is placed on the cell before the script runs, so that a script which reads the
  // player's position sees the same cell as its arguments. True means that a script has taken the
  // step; its actions then run in play().
  bool step(int x, int y) {
    ow->player->place(x, y);
    return ow->scripts.onStep(*ow, x, y);
  }
  // Indexes start at 1, so at(1) is the rival, the first object of the laboratory.
  core::Cell at(int index) const { return {ow->npcByIndex(index)->cellX, ow->npcByIndex(index)->cellY}; }
  Value field(const char* key) const { return game->save->get(key); }
};

// The ball is taken from two sides, and the rival's battle is lost once and won once. Each way
// needs a fresh stage, because the scene changes flags, the party and the rival's starter for
// good.
TEST(Vessik, TheRivalTakesTheBall) {
  struct Way {
    int x, y;
    const char* outcome;
    int rivalStarter;
    Log taking, leaving;
  };
  // From below the ball the player stands on (7, 4), the very cell the rival wants, so he is
  // pushed aside and walks a longer way back: 7 + 2 - 1 - 3 = 5. From the left he stands at (6, 3)
  // and needs just one step: 6 - 1 = 5. Both ways end in front of the mentor at (5, 2).
  const Way ways[] = {{7,
                       4,
                       "lose",
                       3,
                       {"MENTORSLAB_RIVAL right 2", "MENTORSLAB_RIVAL right 1", "player tries right 2"},
                       {"player left 1", "player down 1", "player left 3", "player up 2"}},
                      {6, 3, "win", 2, {"MENTORSLAB_RIVAL right 3"}, {"player left 1"}}};
  for (const Way& way : ways) {
    SCOPED_TRACE(way.outcome);
    Laboratory stage;
    stage.ow->enter(maps::MENTORS_LAB, way.x, way.y, "up");
    // Until the mentor has asked the player to choose, the ball answers with a plain text and
    // nobody moves.
    EXPECT_THAT(stage.talk(texts::TEXT_MENTORSLAB_FOLLOWER_KIV_BALL), ElementsAre("say _MentorsLabBallThoseText"));
    stage.set(flags::EVENT_MENTOR_ASKED_TO_CHOOSE_DEZ);
    // The rival starts at (4, 3). One step down takes him to row 4, and three to the right, in one
    // go or as 2 + 1, bring him to (7, 4).
    Log expected{"MENTORSLAB_RIVAL down 1"};
    expected.insert(expected.end(), way.taking.begin(), way.taking.end());
    expected.insert(expected.end(), {"hide MENTORSLAB_FOLLOWER_KIV_BALL", "say _MentorsLabRivalTakesBall1Text",
                                     "say _MentorsLabRivalTakesBall2Text", "sound Get_Key_Item", "say _MentorsLabRivalTakesBall3Text",
                                     "say _MentorsLabRivalTakesBall4Text", "say _MentorsLabRivalTakesBall5Text"});
    expected.insert(expected.end(), way.leaving.begin(), way.leaving.end());
    expected.insert(expected.end(), {"say _MentorsLabMentor1GiftText", "say _MentorsLabMentor1ReceivedFollowerText", "sound Get_Key_Item",
                                     "ask Do you want to"});
    // One scripted answer, a no, for the question that ends the expected log.
    stage.answers = {false};
    EXPECT_THAT(stage.talk(texts::TEXT_MENTORSLAB_FOLLOWER_KIV_BALL), ElementsAreArray(expected));
    EXPECT_EQ(stage.at(1), (core::Cell{7, 4}));
    EXPECT_EQ(stage.ow->player->cellX, 5);
    // The value 1 is provisional: the battle further down replaces it with 2 or 3.
    EXPECT_EQ(stage.field("rivalStarter"), 1);
    EXPECT_TRUE(stage.field("followerInBall").truthy());
    // Tables count from 1, so this is the first member of the party, the follower just received.
    EXPECT_EQ(stage.field("party")[1]["catchRate"], 163);

    // After saving and continuing here, the rival still waits below the table.
    stage.ow->enter(maps::MENTORS_LAB, 5, 3, "up");
    // The object list still puts him at (4, 3), so this holds only if entering the map moves him
    // back to where the scene left him.
    EXPECT_EQ(stage.at(1), (core::Cell{7, 4}));
    stage.ow->outcomes = {way.outcome};
    // Stepping on (4, 6) calls him over: three to the left and one down take him from (7, 4) to
    // (4, 5), right above the player. Afterwards he goes around by column 5 and is hidden once he
    // has walked out.
    ASSERT_TRUE(stage.step(4, 6));
    EXPECT_THAT(
        stage.play(),
        ElementsAre("say _MentorsLabRivalIllTakeYouOnText", "MENTORSLAB_RIVAL left 3", "MENTORSLAB_RIVAL down 1", "battle OPP_RIVAL1 1",
                    std::string("after ") + way.outcome, "say _MentorsLabRivalSmellYouLaterText", "MENTORSLAB_RIVAL right 1",
                    "MENTORSLAB_RIVAL down 1", "MENTORSLAB_RIVAL down 1", "MENTORSLAB_RIVAL down 4", "hide MENTORSLAB_RIVAL",
                    "say _MentorsLabFollowerDislikesBalls1Text", "follower comes", "say _MentorsLabFollowerDislikesBalls2Text"));
    // The outcome decides his starter: 3 after the player's defeat, 2 after a win.
    EXPECT_EQ(stage.field("rivalStarter"), way.rivalStarter);
    EXPECT_FALSE(stage.field("followerInBall").truthy());
    // The same step does nothing a second time, whichever way the battle went.
    EXPECT_FALSE(stage.step(4, 6));
  }
}

TEST(Vessik, TheLessonOpensWithTheKivdex) {
  Laboratory stage;
  // Reads the people who are present on the current map. Hidden ones are missing from the list, so
  // comparing the whole list also proves who is gone.
  auto inTown = [&] {
    Log people;
    for (const Ref<Actor>& npc : stage.ow->npcs) people.push_back(std::string(npc->name()));
    return people;
  };
  // The story is moved on to the return with the parcel: starter chosen, rival fought, parcel
  // fetched. The parcel itself goes into the inventory separately, since the flag alone puts
  // nothing there.
  for (auto flag : {flags::EVENT_GOT_STARTER, flags::EVENT_BATTLED_RIVAL_IN_MENTORS_LAB, flags::EVENT_GOT_MENTORS_PARCEL}) stage.set(flag);
  stage.game->save->child("inventory").set("MENTORS_PARCEL", 1);
  stage.ow->enter(maps::MENTORS_LAB, 5, 3, "up");
  stage.talk(texts::TEXT_MENTORSLAB_MENTOR1);
  EXPECT_TRUE(stage.has(flags::EVENT_GOT_KIVDEX));
  // The talk that gives the Kivdex also changes the town. The tutor, hidden at first, appears,
  // while the old man stays hidden. The sleepy man shares the tutor's cell (18, 9) and has to
  // disappear, which the list of people below confirms.
  EXPECT_TRUE(stage.shown(maps::TOWN2_CITY, objects::TOWN2CITY_TUTOR));
  EXPECT_FALSE(stage.shown(maps::TOWN2_CITY, objects::TOWN2CITY_OLD_MAN));

  stage.ow->enter(maps::TOWN2_CITY, 18, 10, "up");
  stage.ow->log.clear();
  EXPECT_THAT(inTown(), ElementsAre("TOWN2CITY_TUTOR"));
  EXPECT_FALSE(stage.step(18, 10));
  // Species and level of the demonstration come from the oldManBattle entry that the stage puts
  // into the field data.
  EXPECT_THAT(stage.talk(texts::TEXT_TOWN2CITY_TUTOR),
              ElementsAre("say _Town2CityTutorApologyText", "demonstration MOSS 5", "say _Town2CityTutorLosingMyTouchText",
                          "TOWN2CITY_TUTOR right 1", "TOWN2CITY_TUTOR down 6", "hide TOWN2CITY_TUTOR"));
  // The first lesson is the one that goes wrong. The flag is optional, and an unset one counts as
  // a demonstration that succeeds.
  EXPECT_TRUE(stage.ow->battle->demoFails.value_or(false));
  EXPECT_FALSE(stage.step(19, 9));
  // Leaving and coming back is not enough; the mart has to be entered in between.
  stage.ow->enter(maps::TOWN2_CITY, 19, 9, "up");
  EXPECT_THAT(inTown(), ElementsAre()) << "he comes back only after a visit to the mart";
  stage.ow->enter(maps::TOWN2_MART, 3, 7, "up");
  stage.ow->enter(maps::TOWN2_CITY, 17, 6, "up");
  EXPECT_THAT(inTown(), ElementsAre("TOWN2CITY_OLD_MAN"));
  stage.ow->log.clear();
  // The answers are used up in order: the first talk gets a no and ends without a demonstration or
  // the flag, the second gets a yes.
  stage.answers = {false, true};
  EXPECT_THAT(stage.talk(texts::TEXT_TOWN2CITY_OLD_MAN),
              ElementsAre("ask _Town2CityOldManShowYouAgainText", "say _Town2CityOldManNotGoodEnoughText"));
  EXPECT_FALSE(stage.has(flags::EVENT_COMPLETED_CATCH_TRAINING_AGAIN));
  EXPECT_THAT(stage.talk(texts::TEXT_TOWN2CITY_OLD_MAN),
              ElementsAre("ask _Town2CityOldManShowYouAgainText", "say _Town2CityOldManWatchCloselyText", "demonstration MOSS 5",
                          "say _Town2CityOldManWeakenTheTargetText"));
  EXPECT_FALSE(stage.ow->battle->demoFails.value_or(false));
}

// Each of the duo's ambushes, lost and then won.
TEST(Vessik, TheDuoCloseIn) {
  // What sets one ambush apart from the others. The texts are named by adding an ending to lines,
  // and leader is the one whose actions are logged first.
  struct Site {
    std::string_view map, flag;
    std::string lines, leader, other;
    std::vector<Stage::Object> people;
    int party, y;
    bool shownBefore, shownAfter, goneAfterAll;  // before the motto, after it, and after the player's defeat
  };
  // The objects A to D are fillers that keep the duo at their places in the list, which is also
  // how people are numbered.
  const Site cave{maps::MT_CRAG_B2F,
                  flags::EVENT_BEAT_CAVE_3_DUO,
                  "_MtCragB2FDuo",
                  "MTCRAGB2F_DUO1",
                  "MTCRAGB2F_DUO2",
                  {{"A"}, {"MTCRAGB2F_DUO1", 9, 3, true}, {"B"}, {"C"}, {"D"}, {"MTCRAGB2F_DUO2", 9, 4, true}},
                  42,
                  5,
                  true,
                  false,
                  true},
      hideout{maps::GANG_HIDEOUT_B4F,
              flags::EVENT_BEAT_HIDEOUT_4_DUO,
              "_GangHideoutB4FDuo",
              "GANGHIDEOUTB4F_DUO2",
              "GANGHIDEOUTB4F_DUO1",
              {{"A"}, {"GANGHIDEOUTB4F_DUO2", 25, 10, true}, {"GANGHIDEOUTB4F_DUO1", 24, 10, true}},
              43,
              14,
              false,
              true,
              true},
      tower{maps::KIVVET_TOWER_7F,
            flags::EVENT_BEAT_GHOST_TOWER_7_DUO,
            "_KivvetTower7FDuo",
            "KIVVETTOWER7F_DUO1",
            "KIVVETTOWER7F_DUO2",
            {{"KIVVETTOWER7F_DUO1", 10, 8, true}, {"KIVVETTOWER7F_DUO2", 11, 8, true}},
            44,
            12,
            true,
            false,
            false},
      company{maps::CORP_CO_11F,
              flags::EVENT_BEAT_COMPANY_11F_DUO,
              "_CorpCo11FDuo",
              "CORPCO11F_DUO2",
              "CORPCO11F_DUO1",
              {{"A"}, {"B"}, {"C"}, {"CORPCO11F_DUO2", 2, 8}, {"D"}, {"CORPCO11F_DUO1", 3, 8}},
              45,
              3,
              false,
              false,
              false};
  // The last entry of each list is a direction to face, the ones before it are walks. In the
  // hideout, with the player at (25, 14), the leader goes from (25, 10) down 3 to (25, 13) and
  // faces down, while the other goes from (24, 10) down 4 to (24, 14) and faces right.
  struct Ambush {
    const Site& site;
    int x;
    Log leader, other;  // their ways, and where they face in the end
  };
  const Ambush ambushes[] = {{cave, 3, {"left 6", "down"}, {"left 5", "left"}},
                             {hideout, 25, {"down 3", "down"}, {"down 4", "right"}},
                             {hideout, 24, {"down 4", "left"}, {"down 3", "down"}},
                             {tower, 11, {"down 4", "right"}, {"down 3", "down"}},
                             {tower, 10, {"down 3", "down"}, {"down 4", "left"}},
                             {company, 3, {"up 5", "right"}, {"up 4", "up"}},
                             {company, 2, {"up 4", "up"}, {"up 5", "left"}},
                             {company, 0, {"up 2", "left 1", "up 2", "up"}, {"up 3", "left 1", "up 2", "left"}}};
  // Each ambush runs twice on a stage of its own, so that a flag set by a win cannot silence the
  // next run.
  for (const auto& [site, x, leader, other] : ambushes)
    for (bool won : {false, true}) {
      SCOPED_TRACE(site.lines + " " + std::to_string(x) + (won ? " won" : " lost"));
      Stage stage("vessik");
      RecordingOverworld& ow = *stage.ow;
      stage.addMap(site.map, site.people, 30, 20);
      stage.addTrainer("OPP_GANG", 45);
      ow.enter(site.map, x, site.y, "left");
      if (&site == &cave) {
        EXPECT_FALSE(ow.scripts.onStep(ow, x, site.y)) << "there is nothing to take away yet";
        // The fossil is the condition for the ambush in the cave: the same step that was refused a
        // line earlier is accepted after this.
        stage.set(flags::EVENT_GOT_HELIX_FOSSIL);
      }
      // The log is put together in the order in which the script must act: showing the duo, the
      // motto, the approach, the battle and the farewell.
      Log expected;
      auto both = [&](const std::string& what) { expected.insert(expected.end(), {what + " " + site.leader, what + " " + site.other}); };
      if (site.shownBefore) both("show");
      expected.push_back("say " + site.lines + "MottoText");
      if (site.shownAfter) both("show");
      // In the cave the player first moves from row 5 to row 4. The duo's ways are measured to
      // that cell: the leader stops above it at (3, 3), the other beside it at (4, 4).
      if (&site == &cave) expected.push_back("player up 1");
      if (&site == &company) expected.push_back("follower makes way");
      // The loops stop before the last entry, since facing is not logged as a walk; {"left 6",
      // "down"} adds just "left 6".
      for (size_t i = 0; i + 1 < leader.size(); ++i) expected.push_back(site.leader + " " + leader[i]);
      for (size_t i = 0; i + 1 < other.size(); ++i) expected.push_back(site.other + " " + other[i]);
      expected.insert(expected.end(), {"say " + site.lines + "BeforeBattleText", "battle OPP_GANG " + std::to_string(site.party),
                                       won ? "after win" : "after lose"});
      if (won) expected.push_back("say " + site.lines + "PartingText");
      // In the cave and the hideout the duo leave even when they have won; in the tower and the
      // company they stay after the player's defeat.
      if (won || site.goneAfterAll) both("hide");

      ow.outcomes = {won ? "win" : "lose"};
      ASSERT_TRUE(ow.scripts.onStep(ow, x, site.y));
      EXPECT_THAT(stage.play(), ElementsAreArray(expected));
      EXPECT_EQ(ow.player->facing, &site == &company ? "down" : "up");
      EXPECT_EQ(ow.battle->endBattleText, site.lines + "DefeatedText");
      // Only a duo that is still on the map can be asked where it looks.
      if (!won && !site.goneAfterAll) {
        EXPECT_EQ(ow.npcByName(site.leader)->facing, leader.back());
        EXPECT_EQ(ow.npcByName(site.other)->facing, other.back());
      }
      EXPECT_EQ(stage.has(site.flag), won);
      // A defeat leaves the flag unset, so the same step starts the ambush again; after a win it
      // stays quiet.
      EXPECT_EQ(ow.scripts.onStep(ow, x, site.y), !won);
      stage.play();
    }
}

}  // namespace
}  // namespace gen1
