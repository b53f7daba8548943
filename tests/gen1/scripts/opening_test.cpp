// The opening, from the first step out of the door to the KIVDEX, as the player plays it.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_objects.hpp"
#include "gen1/scripts/stage.hpp"

namespace gen1 {
namespace {

using testing::ElementsAre;
using Log = std::vector<std::string>;

// A stage with the maps of the opening, from the home town to Route 22, peopled as at the start of
// a game. The tests set flags to begin at a later point, then use step(), enter() and talk() and
// compare the log.
struct Opening : Stage {
  explicit Opening(std::string_view edition = "tobrin") : Stage(edition) {
    bool vessik = edition == "vessik";
    // The mentor's hidden starting cell differs by edition, and his first steps in the tests below
    // are counted from it.
    addMap(maps::HOME_TOWN, {{"HOMETOWN_MENTOR", vessik ? 10 : 8, vessik ? 4 : 5, true}});
    std::vector<Object> lab{{"MENTORSLAB_RIVAL", 4, 3}};
    // The three balls on the table exist in one edition only. The rival is put in before them, so
    // he is object 1 in both, which npcByIndex(1) relies on.
    if (!vessik)
      lab.insert(lab.end(), {{"MENTORSLAB_STARTER_FIRE_KIV_BALL", 6, 3},
                             {"MENTORSLAB_STARTER_WATER_KIV_BALL", 7, 3},
                             {"MENTORSLAB_STARTER_GRASS_KIV_BALL", 8, 3}});
    lab.insert(lab.end(), {{"MENTORSLAB_MENTOR1", 5, 2, true},
                           {"MENTORSLAB_KIVDEX1", 2, 1},
                           {"MENTORSLAB_KIVDEX2", 3, 1},
                           {"MENTORSLAB_MENTOR2", 5, 10, true}});
    addMap(maps::MENTORS_LAB, lab);
    addMap(maps::TOWN2_CITY, {{"TOWN2CITY_OLD_MAN_SLEEPY", 18, 9}, {"TOWN2CITY_OLD_MAN", 17, 5, true}}, 30, 20);
    addMap(maps::TOWN2_MART, {{"TOWN2MART_CLERK", 0, 5}});
    addMap(maps::SEMMETS_HOUSE, {{"SEMMETSHOUSE_SISTER1", 2, 3}, {"SEMMETSHOUSE_TOWN_MAP", 3, 3}});
    addMap(maps::ROUTE_22, {{"ROUTE22_RIVAL1", 25, 5, true}});
    for (const char* trainer : {"OPP_RIVAL1", "OPP_PROF_MENTOR"}) addTrainer(trainer, 3);
    // What the old man meets in his demonstration comes from the dataset; it appears in the log as
    // "demonstration SLEEPER 5".
    game->dataset["field"].table()->set("oldManBattle", table({{"species", "SLEEPER"}, {"level", 5}}));
    for (const char* item : {"MENTORS_PARCEL", "TOWN_MAP"}) addItem(item, true);
    addItem("KIV_BALL");
  }
  // Puts the player on a cell and reports the step without walking there. True means that a script
  // has taken over, and play() then runs it.
  bool step(int x, int y) {
    ow->player->place(x, y);
    return ow->scripts.onStep(*ow, x, y);
  }
};

// One step too far and the mentor takes over until the player stands before the starters.
// Beginning and end of the log are compared in full, the long way between them only by its count.
TEST(Opening, MentorFetchesThePlayer) {
  Opening stage;
  stage.ow->enter(maps::HOME_TOWN, 11, 2, "up");
  // Row 2 is still free; row 1 sets the scene off.
  EXPECT_FALSE(stage.step(11, 2));
  ASSERT_TRUE(stage.step(11, 1));
  Log log = stage.play();
  // From 8,5 he goes three cells right and three up in turn, which ends at 11,2, right below the
  // player at 11,1.
  const Log begin = {"say _HomeTownMentorHeyWaitText",
                     "show HOMETOWN_MENTOR",
                     "HOMETOWN_MENTOR right 1",
                     "HOMETOWN_MENTOR up 1",
                     "HOMETOWN_MENTOR right 1",
                     "HOMETOWN_MENTOR up 1",
                     "HOMETOWN_MENTOR right 1",
                     "HOMETOWN_MENTOR up 1",
                     "say _HomeTownMentorItIsUnsafeText",
                     "HOMETOWN_MENTOR left 1",
                     "player left 1",
                     "HOMETOWN_MENTOR down 1",
                     "player down 1"};
  // Stops here if the log is too short, since the iterators below would run past its end.
  ASSERT_GT(log.size(), begin.size());
  EXPECT_EQ(Log(log.begin(), log.begin() + long(begin.size())), begin);
  // In the lab the mentor's double goes from row 10 up to row 7 and vanishes, and the player goes
  // from row 11 up to row 3, right below the mentor at 5,2.
  const Log end = {"HOMETOWN_MENTOR marches",
                   "player up 1",
                   "hide HOMETOWN_MENTOR",
                   "warp with the song to MENTORS_LAB 5 11 up",
                   "MENTORSLAB_MENTOR2 up 3",
                   "hide MENTORSLAB_MENTOR2",
                   "show MENTORSLAB_MENTOR1",
                   "player up 8",
                   "say _MentorsLabRivalFedUpWithWaitingText",
                   "say _MentorsLabMentor1ChooseADezText",
                   "say _MentorsLabRivalWhatAboutMeText",
                   "say _MentorsLabMentor1BePatientText"};
  EXPECT_EQ(Log(log.end() - long(end.size()), log.end()), end);
  // The step through the door and the walk in the lab are one line each, which leaves 16 single
  // steps behind the mentor.
  EXPECT_EQ(std::count_if(log.begin(), log.end(), [](const std::string& line) { return line.starts_with("player"); }), 1 + 16 + 1);
  EXPECT_TRUE(stage.has(flags::EVENT_FOLLOWED_MENTOR_INTO_LAB) && stage.has(flags::EVENT_MENTOR_ASKED_TO_CHOOSE_DEZ));

  // Here the edge is row 0, and the mentor goes straight up from 10,4 to 10,1. A demonstration
  // battle comes before the walk to the lab.
  Opening vessik("vessik");
  vessik.ow->enter(maps::HOME_TOWN, 10, 1, "up");
  ASSERT_TRUE(vessik.step(10, 0));
  log = vessik.play();
  const Log caught = {"say _HomeTownMentorHeyWaitText", "show HOMETOWN_MENTOR",          "HOMETOWN_MENTOR up 1",
                      "HOMETOWN_MENTOR up 1",           "HOMETOWN_MENTOR up 1",          "say _HomeTownMentorNearMissText",
                      "demonstration FOLLOWER 5",       "say _HomeTownMentorReliefText", "say _HomeTownMentorComeAlongText",
                      "HOMETOWN_MENTOR down 1"};
  EXPECT_EQ(Log(log.begin(), log.begin() + long(caught.size())), caught);
}

// Covers the lab from the refusal to let the player leave up to the rival's exit, with the first
// battle lost on purpose to show that the story goes on regardless.
TEST(Opening, ChoosingAndTheFirstBattle) {
  Opening stage;
  stage.set(flags::EVENT_FOLLOWED_MENTOR_INTO_LAB);
  stage.ow->enter(maps::MENTORS_LAB, 7, 4, "up");
  stage.ow->objectToggled("MENTORSLAB_MENTOR1", true);
  // What entering the map has logged is dropped, so that the next comparison begins with the step.
  stage.ow->log.clear();
  EXPECT_TRUE(stage.step(5, 6));
  EXPECT_THAT(stage.play(), ElementsAre("say _MentorsLabMentor1DontGoAwayYetText", "player tries up 1"));

  // A "no" ends the talk after the question, and the ball stays for the next try.
  stage.answers = {false};
  EXPECT_THAT(stage.talk(texts::TEXT_MENTORSLAB_STARTER_WATER_KIV_BALL),
              ElementsAre("screen DexEntryMenu", "ask _MentorsLabBallYouWantWaterText"));
  // Two questions come up: yes to the ball, no to the nickname.
  stage.answers = {true, false};
  // The rival goes from 4,3 one down and four right to 8,4, the cell below the grass ball at 8,3,
  // and takes that one.
  EXPECT_THAT(stage.talk(texts::TEXT_MENTORSLAB_STARTER_WATER_KIV_BALL),
              ElementsAre("screen DexEntryMenu", "ask _MentorsLabBallYouWantWaterText", "hide MENTORSLAB_STARTER_WATER_KIV_BALL",
                          "say _MentorsLabBallEnergeticText", "say _MentorsLabBallReceivedText", "sound Get_Key_Item", "ask Do you want to",
                          "MENTORSLAB_RIVAL down 1", "MENTORSLAB_RIVAL right 4", "say _MentorsLabRivalIllTakeThisOneText",
                          "hide MENTORSLAB_STARTER_GRASS_KIV_BALL", "say _MentorsLabRivalReceivedDezText", "sound Get_Key_Item"));
  // Lists count from 1, so this is the first and only member.
  EXPECT_EQ(stage.game->save->get("party")[1]["species"], "STARTER_WATER");
  EXPECT_THAT(stage.talk(texts::TEXT_MENTORSLAB_STARTER_FIRE_KIV_BALL), ElementsAre("say _MentorsLabMentor1LastDezText"));

  // The rival waits below his ball, also for a player who comes back. A defeat changes nothing but the party's HP, which are restored.
  stage.ow->enter(maps::MENTORS_LAB, 5, 11, "up");
  EXPECT_EQ(stage.ow->npcByIndex(1)->cellX, 8);
  stage.ow->outcomes = {"lose"};
  ASSERT_TRUE(stage.step(5, 6));
  // From 8,4 he comes three left and one down to 5,5, right above the player at 5,6. The party is
  // number 2, which follows from the water starter. After the battle he leaves by column 4, so as
  // not to walk through the player.
  EXPECT_THAT(stage.play(),
              ElementsAre("say _MentorsLabRivalIllTakeYouOnText", "MENTORSLAB_RIVAL left 3", "MENTORSLAB_RIVAL down 1",
                          "battle OPP_RIVAL1 2", "after lose", "say _MentorsLabRivalSmellYouLaterText", "MENTORSLAB_RIVAL left 1",
                          "MENTORSLAB_RIVAL down 1", "MENTORSLAB_RIVAL down 4", "hide MENTORSLAB_RIVAL"));
  EXPECT_EQ(stage.ow->battle->endBattleText, "_MentorsLabRivalPickedTheWrongDezText");
  // The battle is over even though it was lost, and the way out is free.
  EXPECT_FALSE(stage.step(5, 7));
}

// The rival takes the starter that beats the player's, waits below that ball, and remembers it; so does the mentor at the end.
TEST(Opening, EachStarterHasItsRival) {
  // `taken` is the ball the rival picks and rivalX its column, where he waits one row below.
  // `party` numbers his team, and the mentor's late battle uses the same number.
  struct Choice {
    std::string_view ball, species, taken;
    int rivalX, party;
  };
  for (const Choice& choice :
       {Choice{texts::TEXT_MENTORSLAB_STARTER_FIRE_KIV_BALL, "STARTER_FIRE", "MENTORSLAB_STARTER_WATER_KIV_BALL", 7, 1},
        {texts::TEXT_MENTORSLAB_STARTER_WATER_KIV_BALL, "STARTER_WATER", "MENTORSLAB_STARTER_GRASS_KIV_BALL", 8, 2},
        {texts::TEXT_MENTORSLAB_STARTER_GRASS_KIV_BALL, "STARTER_GRASS", "MENTORSLAB_STARTER_FIRE_KIV_BALL", 6, 3}}) {
    SCOPED_TRACE(choice.species);
    const std::string party = std::to_string(choice.party);
    Opening stage;
    stage.set(flags::EVENT_FOLLOWED_MENTOR_INTO_LAB);
    stage.ow->enter(maps::MENTORS_LAB, 7, 4, "up");
    EXPECT_TRUE(stage.ow->npcByName("MENTORSLAB_MENTOR1")) << "also in a save that knows only the flag";
    stage.answers = {true, false};
    stage.talk(choice.ball);
    EXPECT_EQ(stage.game->save->get("party")[1]["species"], choice.species);
    // The missing ball must be in the save, or it would be back on the table at the next visit.
    EXPECT_TRUE(stage.game->save->get("objectToggles")[maps::MENTORS_LAB][choice.taken].is(false));
    // Checked first where his walk has ended, then after entering anew, when his place has to be
    // worked out from the choice.
    for (bool back : {false, true}) {
      if (back) stage.ow->enter(maps::MENTORS_LAB, 5, 11, "up");
      EXPECT_EQ(stage.ow->npcByIndex(1)->cellX, choice.rivalX) << back;
      EXPECT_EQ(stage.ow->npcByIndex(1)->cellY, 4);
    }
    // A step at row 10 sets the battle off just as row 6 does in the test before.
    ASSERT_TRUE(stage.step(5, 10));
    EXPECT_THAT(stage.play(), testing::Contains("battle OPP_RIVAL1 " + party));

    // From here on it is the end of the game: the mentor stands in the home town and can be
    // fought.
    stage.set(flags::EVENT_BEAT_CHAMPION_RIVAL);
    stage.ow->enter(maps::HOME_TOWN, 8, 6, "up");
    stage.play();
    // The lost battle uses up nothing and the same talk offers it again. The win adds his closing
    // words.
    stage.ow->outcomes = {"lose", "win"};
    EXPECT_THAT(stage.talk(texts::TEXT_HOMETOWN_MENTOR),
                ElementsAre(testing::StartsWith("say"), "battle OPP_PROF_MENTOR " + party, "after lose"));
    EXPECT_THAT(stage.talk(texts::TEXT_HOMETOWN_MENTOR),
                ElementsAre(testing::StartsWith("say"), "battle OPP_PROF_MENTOR " + party, "after win", testing::StartsWith("say")));
    // Still there until the map is left, but with no more battle to offer.
    EXPECT_THAT(stage.talk(texts::TEXT_HOMETOWN_MENTOR), ElementsAre("say _HomeTownMentorItIsUnsafeText"));
    stage.ow->enter(maps::HOME_TOWN, 8, 6, "up");
    EXPECT_FALSE(stage.ow->npcByName(objects::HOMETOWN_MENTOR));
  }
}

// The parcel waits for room in the bag, at the door and at the counter.
TEST(Opening, AParcelWithoutRoom) {
  Opening stage;
  stage.set(flags::EVENT_GOT_STARTER);
  stage.fillBag();
  // The second visit must go like the first: a parcel that found no room is not marked as given.
  for (int visit = 0; visit < 2; ++visit) {
    stage.ow->enter(maps::TOWN2_MART, 3, 7, "up");
    EXPECT_EQ(stage.play().back(), "say You have no room");
  }
  EXPECT_FALSE(stage.has(flags::EVENT_GOT_MENTORS_PARCEL));
  // Room again. The clerk now hands it over when spoken to, with no need to leave and come back.
  stage.game->save->set("inventory", table());
  EXPECT_THAT(stage.talk(texts::TEXT_TOWN2MART_CLERK),
              ElementsAre("say _Town2MartClerkCallOutText", "say _Town2MartClerkParcelQuestText", "sound Get_Key_Item"));
  EXPECT_EQ(stage.game->save->get("inventory")["MENTORS_PARCEL"], 1);
  // With the parcel received, the door no longer starts the scene.
  stage.ow->enter(maps::TOWN2_MART, 3, 7, "up");
  EXPECT_THAT(stage.play(), ElementsAre());
}

TEST(Opening, TheOldManShowsHowItIsDone) {
  Opening stage;
  stage.set(flags::EVENT_GOT_KIVDEX);  // the objects follow from the flag
  stage.ow->enter(maps::TOWN2_CITY, 17, 6, "up");
  EXPECT_FALSE(stage.ow->npcByName("TOWN2CITY_OLD_MAN_SLEEPY"));
  stage.ow->log.clear();
  // This cell beside the sleeper's place is barred before the KIVDEX is there, as the test of the
  // parcel shows.
  EXPECT_FALSE(stage.step(19, 9));
  // One answer for each talk. Yes, in a hurry, gets a brush-off; no leads to the demonstration.
  stage.answers = {true, false};
  EXPECT_THAT(stage.talk(texts::TEXT_TOWN2CITY_OLD_MAN), ElementsAre("ask _Town2CityOldManHurryText", "say _Town2CityOldManBrushOffText"));
  EXPECT_THAT(stage.talk(texts::TEXT_TOWN2CITY_OLD_MAN),
              ElementsAre("ask _Town2CityOldManHurryText", "say _Town2CityOldManExplainCatchingText", "demonstration SLEEPER 5",
                          "say _Town2CityOldManWeakenTheTargetText"));
}

// Follows the errand through four maps, each looked at before and after its turning point, to see
// that what happens in one place changes the others.
TEST(Opening, ParcelAndKivdex) {
  Opening stage;
  stage.ow->enter(maps::TOWN2_MART, 3, 7, "up");
  EXPECT_THAT(stage.play(), ElementsAre());
  // Before there is a starter the clerk simply runs his shop.
  EXPECT_THAT(stage.talk(texts::TEXT_TOWN2MART_CLERK), ElementsAre("screen Mart"));
  // The state after the first battle in the lab, which is what the errand waits for.
  for (auto flag : {flags::EVENT_GOT_STARTER, flags::EVENT_FOLLOWED_MENTOR_INTO_LAB, flags::EVENT_BATTLED_RIVAL_IN_MENTORS_LAB})
    stage.set(flag);
  stage.ow->enter(maps::TOWN2_MART, 3, 7, "up");
  // Two up and one left from 3,7 lead to 2,5, in the clerk's row. He stands at 0,5, across the
  // counter.
  EXPECT_THAT(stage.play(), ElementsAre("say _Town2MartClerkCallOutText", "player tries up 2", "player tries left 1",
                                        "say _Town2MartClerkParcelQuestText", "sound Get_Key_Item"));
  stage.ow->enter(maps::TOWN2_MART, 3, 7, "up");
  EXPECT_THAT(stage.play(), ElementsAre());
  // Until the parcel is delivered he has only this reminder, and the shop does not open.
  EXPECT_THAT(stage.talk(texts::TEXT_TOWN2MART_CLERK), ElementsAre("say _Town2MartClerkGreetTheMentorText"));

  stage.ow->enter(maps::TOWN2_CITY, 19, 10, "up");
  // The cell diagonally below the sleeper is free; only the one beside him, at 19,9, turns the
  // player back.
  EXPECT_FALSE(stage.step(18, 10));
  ASSERT_TRUE(stage.step(19, 9));
  EXPECT_THAT(stage.play(), ElementsAre("say _Town2CityOldManSleepyPrivatePropertyText", "player tries down 1"));
  stage.ow->enter(maps::SEMMETS_HOUSE, 3, 6, "up");
  EXPECT_THAT(stage.talk(texts::TEXT_SEMMETSHOUSE_SISTER1), ElementsAre("say _SemmetsHouseSister1RivalIsAtTheLabText"));

  // By now the rival has left the lab and the mentor is in his place. The test skipped the scenes
  // that do this, so it stores both by hand.
  stage.game->save->child("objectToggles").child(maps::MENTORS_LAB).set("MENTORSLAB_RIVAL", false);
  stage.game->save->child("objectToggles").child(maps::MENTORS_LAB).set("MENTORSLAB_MENTOR1", true);
  stage.ow->enter(maps::MENTORS_LAB, 5, 3, "up");
  // One talk takes the parcel, fetches the rival and gives the KIVDEX. He comes up 4 cells and
  // goes back the same 4 before he is hidden, so he ends the scene as he began it.
  EXPECT_THAT(stage.talk(texts::TEXT_MENTORSLAB_MENTOR1),
              ElementsAre("say _MentorsLabMentor1DeliverParcelText", "sound Get_Key_Item", "say _MentorsLabMentor1ParcelThanksText",
                          "say _MentorsLabRivalGrampsText", "follower makes way", "show MENTORSLAB_RIVAL", "MENTORSLAB_RIVAL up 4",
                          "say _MentorsLabRivalWhatDidYouCallMeForText", "say _MentorsLabMentor1RequestText",
                          "say _MentorsLabMentor1InventionText", "say _MentorsLabMentor1GotKivdexText", "sound Get_Key_Item",
                          "hide MENTORSLAB_KIVDEX1", "hide MENTORSLAB_KIVDEX2", "say _MentorsLabMentor1ThatWasMyDreamText",
                          "say _MentorsLabRivalLeaveItAllToMeText", "MENTORSLAB_RIVAL down 4", "hide MENTORSLAB_RIVAL"));
  EXPECT_TRUE(stage.game->save->get("inventory")["MENTORS_PARCEL"].isNone());
  // The first meeting on Route 22 is armed and the second explicitly is not, so that the two
  // cannot be mixed up.
  EXPECT_TRUE(stage.has(flags::EVENT_GOT_KIVDEX) && stage.has(flags::EVENT_ROUTE22_RIVAL_WANTS_BATTLE) &&
              !stage.has(flags::EVENT_2ND_ROUTE22_RIVAL_BATTLE));
  // The player is in the lab while this changes, so it has to be stored for maps that he enters
  // later.
  EXPECT_TRUE(stage.shown(maps::TOWN2_CITY, "TOWN2CITY_OLD_MAN") && !stage.shown(maps::TOWN2_CITY, "TOWN2CITY_OLD_MAN_SLEEPY") &&
              stage.shown(maps::ROUTE_22, "ROUTE22_RIVAL1"));

  // A gift without room is offered again.
  stage.fillBag();
  stage.ow->enter(maps::SEMMETS_HOUSE, 3, 6, "up");
  EXPECT_THAT(stage.talk(texts::TEXT_SEMMETSHOUSE_SISTER1),
              ElementsAre("say _SemmetsHouseSister1OfferText", "say _SemmetsHouseSister1BagFullText"));
  // The gift of KIV_BALLs waits for this win.
  stage.set(flags::EVENT_BEAT_ROUTE22_RIVAL_1ST_BATTLE);
  stage.ow->enter(maps::MENTORS_LAB, 5, 3, "up");
  stage.ow->log.clear();
  // Refused for want of room and not marked as given, so the talk after the bag is emptied brings
  // it.
  EXPECT_THAT(stage.talk(texts::TEXT_MENTORSLAB_MENTOR1), ElementsAre("say You have no room"));
  stage.game->save->set("inventory", table());
  EXPECT_THAT(stage.talk(texts::TEXT_MENTORSLAB_MENTOR1), ElementsAre("say _MentorsLabMentor1ReceivedKivballsText", "sound Get_Key_Item",
                                                                      "say _MentorsLabMentor1KivballsExplanationText"));
  stage.ow->enter(maps::SEMMETS_HOUSE, 3, 6, "up");
  // The map on the table vanishes only now; the refused offer above left it where it was.
  EXPECT_THAT(stage.talk(texts::TEXT_SEMMETSHOUSE_SISTER1), ElementsAre("say _SemmetsHouseSister1OfferText", "hide SEMMETSHOUSE_TOWN_MAP",
                                                                        "say _SemmetsHouseSister1ReceivedMapText", "sound Get_Key_Item"));
  // The sister's second figure is switched on by coming into the town, after the map was given,
  // and not by the gift itself while the player looks on.
  stage.ow->enter(maps::HOME_TOWN, 5, 6, "down");
  EXPECT_TRUE(stage.shown(maps::SEMMETS_HOUSE, "SEMMETSHOUSE_SISTER2"));
}

}  // namespace
}  // namespace gen1
