// The story's scripts: whether they fit together, and the scenes where the order or a full bag matters.
#include "gen1/scripts/story.hpp"

#include "base/logger.hpp"
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_species.hpp"
#include "core/ids/gen1_trainers.hpp"
#include "gen1/scripts/stage.hpp"
#include "gen1/scripts/victories.hpp"

namespace gen1 {
namespace {

using testing::ElementsAre;
using Log = std::vector<std::string>;

constexpr std::string_view ALL_SPECIES[] = {
    species::ROOFLING,  species::KICKFIGHTER, species::PUNCHFIGHTER, species::FLOPFISH,  species::SEASTEED,  species::HELIX_DEZ,
    species::DOME_DEZ,  species::RESIN_DEZ,   species::SPARKBALL,    species::BLASTBALL, species::VOLT_BIRD, species::ICE_BIRD,
    species::FIRE_BIRD, species::LONE_DEZ,    species::ASSISTANT,    species::DEZ_030,   species::DEZ_033,   species::DEZ_035,
    species::DEZ_037,   species::DEZ_040,     species::DEZ_063,      species::DEZ_105,   species::DEZ_123,   species::DEZ_127,
    species::DEZ_137,   species::DEZ_147};
constexpr std::string_view ALL_TRAINERS[] = {classes::OPP_RIVAL1, classes::OPP_RIVAL2, classes::OPP_RIVAL3, classes::OPP_PROF_MENTOR,
                                             classes::OPP_BOSS,   classes::OPP_GANG,   classes::OPP_CHIEF};

// Map ids and text labels put their underscores in different places, so names are compared without
// them: TOWN7_MART_3F becomes TOWN7MART3F, which TEXT_TOWN7MART3F_CLERK contains right after TEXT.
std::string plain(std::string_view map) {
  std::string made(map);
  std::erase(made, '_');
  return made;
}

// A wrong command, label, map or object in a row would only show once a player gets there.
TEST(Story, EveryRowMakesSense) {
  Stage stage;
  size_t scripts = 0;
  for (const ModuleSet& set : moduleSets())
    for (const MapModule& module : set.maps())
      for (const TalkRow& talk : module.talk) {
        // Counted before the scene check, so rows that run code count as well as rows of commands.
        ++scripts;
        // A label filed under the wrong map fails here: on TOWN4_CITY the stripped label has to
        // begin with TEXTTOWN4CITY.
        EXPECT_TRUE(plain(talk.text).starts_with("TEXT" + plain(module.map))) << talk.text << " on " << module.map;
        // A scene is code and has no command rows to validate; its label has been checked by now.
        if (talk.scene) continue;
        EXPECT_THAT(ScriptRunner::validate(Script(talk.rows)), ElementsAre()) << talk.text;
        // Script numbers its rows from 1 while the vector counts from 0, hence the row - 1 below.
        for (int row = 1; row <= int(talk.rows.size()); ++row) {
          auto arguments = Script(talk.rows).arguments(row, *stage.game);
          std::string_view command = talk.rows[size_t(row) - 1].command;
          bool toggles = command == "hide_object" || command == "show_object";
          // Argument 0 is the map and argument 1 the object on it. TOWN4_CITY with
          // TOWN4CITY_GUARD1 passes; an object of another map would fail. Other commands pass
          // through the first half of the condition.
          EXPECT_TRUE(!toggles || plain(arguments[1].text()).starts_with(plain(arguments[0].text()))) << talk.text;
        }
      }
  // With no modules registered the loops would check nothing and still pass, so a minimum count is
  // required.
  EXPECT_GT(scripts, 100u);
}

// Talks to everybody and steps on every cell, in two editions, with and without people on the maps, once saying yes and winning, once
// saying no and losing: whatever starts comes to an end, and nothing fails.
TEST(Story, WhateverStartsEnds) {
  // The flag yes decides both the answers and the battle results; people decides whether the
  // labels get objects on the maps or the scripts must cope without them.
  struct Pass {
    const char* edition;
    bool yes, people;
  };
  for (const Pass& pass : {Pass{"tobrin", true, true}, {"vessik", true, true}, {"semmet", false, true}, {"vessik", false, false}}) {
    Stage stage(pass.edition);
    // The passes run scripts of every map in the edition, so the species and trainers these may
    // ask for are registered beforehand.
    for (std::string_view id : ALL_SPECIES) stage.addSpecies(id);
    for (std::string_view id : ALL_TRAINERS) stage.addTrainer(id, 50);
    auto trades = list();
    // Ten trades, with dialogset running 1, 2, 3, 1 and so on, so that each of the three sets of
    // lines is used. They all want MOSS, which is what the party menu below hands back.
    for (int i = 0; i < 10; ++i)
      trades->append(table({{"give", "MOSS"}, {"get", "SLEEPER"}, {"dialogset", 1 + i % 3}, {"nickname", "PIP"}}));
    Table& field = *stage.game->dataset["field"].table();
    field.set("trades", trades);
    field.set("oldManBattle", table({{"species", "MOSS"}, {"level", 5}}));
    // The party menu answers with this same creature whenever a script opens it, so choosing never
    // blocks a script.
    stage.screenAnswers["PartyMenu"] = stage.join("MOSS", 20);
    stage.join("FOLLOWER", 20);
    // Money, coins and the items below let scripts that ask for them get past their first refusal.
    stage.game->save->set("money", 100000);
    stage.game->save->set("coins", 9000);
    for (std::string_view item : {items::COIN_CASE, items::GOLD_TEETH, items::KIV_DOLL, items::FRESH_WATER, items::BIKE_VOUCHER,
                                  items::DOME_FOSSIL, items::LIFT_KEY})
      stage.game->save->child("inventory").set(item, 1);

    // Gathered by map, because several modules may add rows to the same one. The views point into
    // the module tables, which outlive the pass.
    std::map<std::string_view, std::vector<std::string_view>> talks;
    // A set counts if it is for all editions or if it and the pass agree on being Vessik, so the
    // tobrin and semmet passes take the same sets. The start of the inner loop creates the map's
    // entry even when a module has no talk rows; its steps and arrivals are then still tried.
    for (const ModuleSet& set : moduleSets())
      if (set.edition == Editions::All || (set.edition == Editions::Vessik) == (pass.edition == std::string_view("vessik")))
        for (const MapModule& module : set.maps())
          for (talks[module.map]; const TalkRow& talk : module.talk) talks[module.map].push_back(talk.text);
    // All maps are added before the first is entered, so a script that warps to another map of the
    // list finds it there.
    for (const auto& [map, texts] : talks) {
      std::vector<Stage::Object> people;
      for (std::string_view text : texts)
        if (pass.people) people.push_back({text.substr(5), int(people.size()) + 1, 1});
      stage.addMap(map, people, 20, 20);
    }
    for (const auto& [map, texts] : talks) {
      // Refilled before each action, so that what an earlier script used up or left over does not
      // change the answers of the next. Twenty answers and two battles are meant for one action.
      auto say = [&] {
        stage.answers.assign(20, pass.yes);
        stage.ow->outcomes.assign(2, pass.yes ? "win" : "lose");
      };
      // Arriving may start a script of its own, which is played out before anybody is talked to.
      stage.ow->enter(map, 5, 5, "up");
      say();
      stage.play();
      for (std::string_view text : texts) {
        // The previous script may have warped the player away; the next label belongs to this map,
        // so the player is put back first.
        if (stage.ow->map->id != map) {
          stage.ow->enter(map, 5, 5, "up");
          stage.play();
        }
        SCOPED_TRACE(text);
        say();
        stage.talk(text);
      }
      // The maps were added as 20 by 20 blocks, and a block is two cells wide and high, which
      // makes 40 by 40 cells.
      for (int y = 0; y < 40; ++y)
        for (int x = 0; x < 40; ++x) {
          if (stage.ow->map->id != map) {
            stage.ow->enter(map, 5, 5, "up");
            stage.play();
          }
          // The player is set down without walking, so each cell is tried even where nobody could
          // get to it.
          stage.ow->player->place(x, y);
          // Odd columns face up and even ones down, so both directions are tried without a second
          // round over the map.
          stage.ow->player->facing = x % 2 ? "up" : "down";
          SCOPED_TRACE(std::string(map) + " " + std::to_string(x) + " " + std::to_string(y));
          say();
          // True means that a script has started, and it must be played to its end before the next
          // one is tried.
          if (stage.ow->scripts.onStep(*stage.ow, x, y)) stage.play();
          if (stage.ow->scripts.onInteract(*stage.ow, x, y)) stage.play();
        }
    }
    // A failing script does not stop the run but leaves a warning in the log, so the history is
    // searched after each pass.
    EXPECT_THAT(Logger::history(), testing::Each(testing::Not(testing::HasSubstr("[warn] script on"))));
  }
}

// Two givers meet a full bag and differ in what they remember: the clerk keeps the machine and
// offers it again, while the youngster considers his sample given.
TEST(Story, GiftsAreOfferedUntilTheyFit) {
  Stage stage;
  stage.addMap(maps::TOWN7_MART_3F, {{"TOWN7MART3F_CLERK"}});
  stage.addMap(maps::ROUTE_1, {{"ROUTE1_YOUNGSTER1"}});
  // The item's id is TM_MOVE and just its name says TM18, so the clerk's gift has to be found by
  // name. The count under TM_MOVE further down proves that it was.
  stage.game->dataset["items"].table()->set("TM_MOVE", table({{"name", "TM18"}}));
  stage.addItem("POTION");
  stage.fillBag();
  stage.ow->enter(maps::TOWN7_MART_3F, 3, 3, "up");
  EXPECT_THAT(stage.talk(texts::TEXT_TOWN7MART3F_CLERK), ElementsAre("say _Town7Mart3FClerkPreText", "say _Town7Mart3FClerkNoRoomText"));
  // The flag has to stay unset while the bag is full, or the clerk would go straight to the
  // explanation on the next visit.
  EXPECT_FALSE(stage.has(flags::EVENT_GOT_TM18));
  stage.ow->enter(maps::ROUTE_1, 3, 3, "up");
  EXPECT_THAT(stage.talk(texts::TEXT_ROUTE1_YOUNGSTER1), ElementsAre("say _Route1Youngster1PreText", "say _Route1Youngster1NoRoomText"));
  // An empty table in place of the inventory makes room for both givers at once.
  stage.game->save->set("inventory", table());
  EXPECT_THAT(stage.talk(texts::TEXT_ROUTE1_YOUNGSTER1), ElementsAre("say _Route1Youngster1AlreadyText"));  // the sample is lost for good
  stage.ow->enter(maps::TOWN7_MART_3F, 3, 3, "up");
  EXPECT_THAT(stage.talk(texts::TEXT_TOWN7MART3F_CLERK),
              ElementsAre("say _Town7Mart3FClerkPreText", "say _Town7Mart3FClerkReceivedText", "sound Get_Item1"));
  EXPECT_EQ(stage.game->save->get("inventory")["TM_MOVE"], 1);
  EXPECT_THAT(stage.talk(texts::TEXT_TOWN7MART3F_CLERK), ElementsAre("say _Town7Mart3FClerkExplanationText"));
}

// The fight and the handing over are two separate steps: winning ends the ambush, but the guards
// change places after the machine is in the bag.
TEST(Story, ThiefKeepsTheMachineUntilThereIsRoom) {
  Stage stage;
  // The fourth value hides an object at the start. GUARD1 is hidden and GUARD2 stands in the way
  // until the script swaps them.
  stage.addMap(
      maps::TOWN4_CITY,
      {{"TOWN4CITY_RIVAL", 20, 2, true}, {"TOWN4CITY_GANG", 30, 8}, {"TOWN4CITY_GUARD1", 28, 12, true}, {"TOWN4CITY_GUARD2", 27, 12}});
  stage.addTrainer("OPP_GANG", 5);
  stage.addTrainer("OPP_RIVAL1", 9);
  stage.addItem("TM_DIG");
  stage.fillBag();
  stage.ow->enter(maps::TOWN4_CITY, 30, 9, "right");
  // One result is queued, for the first fight; the second finds the queue empty and counts as won.
  stage.ow->outcomes = {"lose"};
  EXPECT_TRUE(stage.ow->scripts.onStep(*stage.ow, 30, 9));
  // The thief stands at 30, 8, one cell above the player, who is turned to him before the script
  // is played.
  EXPECT_EQ(stage.ow->player->facing, "up");
  EXPECT_THAT(stage.play(), ElementsAre("say _Town4CityGangChallengeText", "battle OPP_GANG 5", "after lose"));
  // A defeat leaves no mark, so the same cell starts the same challenge again.
  EXPECT_TRUE(stage.ow->scripts.onStep(*stage.ow, 30, 9));
  EXPECT_THAT(stage.play(), ElementsAre("say _Town4CityGangChallengeText", "battle OPP_GANG 5", "after win",
                                        "say _Town4CityGangReturnTheTmText", "say _Town4CityGangNoRoomText"));
  // Once he is beaten the cell is quiet, even though the machine is still owed; from here the
  // player has to talk to him.
  EXPECT_FALSE(stage.ow->scripts.onStep(*stage.ow, 30, 9));
  stage.game->save->set("inventory", table());
  EXPECT_THAT(stage.talk(texts::TEXT_TOWN4CITY_GANG), ElementsAre("say _Town4CityGangReturnTheTmText", "say _Town4CityGangReceivedTm28Text",
                                                                  "sound Get_Item1", "say _Town4CityGangBetterGetMovingText",
                                                                  "show TOWN4CITY_GUARD1", "hide TOWN4CITY_GUARD2", "hide TOWN4CITY_GANG"));
  // The rival on the bridge leaves in either case; only a win counts.
  stage.ow->outcomes = {"lose"};
  EXPECT_TRUE(stage.ow->scripts.onStep(*stage.ow, 21, 6));
  EXPECT_THAT(stage.play(), ElementsAre("show TOWN4CITY_RIVAL", "TOWN4CITY_RIVAL down 3", "say _Town4CityRivalBeforeBattleText",
                                        "battle OPP_RIVAL1 7", "after lose", "hide TOWN4CITY_RIVAL"));
  EXPECT_FALSE(stage.has(flags::EVENT_BEAT_TOWN4_RIVAL));
}

// Each gate starts a script on its cell while its condition is not met, and the script moves the
// player off that cell again.
TEST(Story, GatesSendThePlayerBack) {
  Stage stage;
  stage.addMap(maps::TOWN2_CITY, {}, 30, 20);
  stage.addMap(maps::ROUTE_16_GATE_1F);
  stage.ow->enter(maps::TOWN2_CITY, 32, 8, "up");
  // Makes the move down from the gym door a hop, which is why the log says hop down and not a
  // tried step.
  stage.ow->ledge = true;
  // Six badges are one short: the door stays locked with badges 1 to 6 and opens when the seventh
  // is added below.
  for (int badge = 1; badge <= 6; ++badge) stage.game->save->child("inventory").set(Value("R1_BADGE_" + std::to_string(badge)), 1);
  EXPECT_TRUE(stage.ow->scripts.onStep(*stage.ow, 32, 8));
  EXPECT_THAT(stage.play(), ElementsAre("say _Town2CityGymDoorLockedText", "hop down"));
  EXPECT_TRUE(stage.ow->scripts.onStep(*stage.ow, 19, 9));
  EXPECT_THAT(stage.play(), ElementsAre("say _Town2CityOldManSleepyPrivatePropertyText", "player tries down 1"));
  stage.game->save->child("inventory").set("R1_BADGE_7", 1);
  EXPECT_FALSE(stage.ow->scripts.onStep(*stage.ow, 32, 8));

  // The guard first calls the player over, from row 10 up three cells to row 7, and then sends
  // them one cell right.
  stage.ow->enter(maps::ROUTE_16_GATE_1F, 4, 10, "up");
  EXPECT_TRUE(stage.ow->scripts.onStep(*stage.ow, 4, 10));
  EXPECT_THAT(stage.play(), ElementsAre("say _Route16Gate1FGuardWaitText", "player tries up 3", "say _Route16Gate1FGuardNoPedestriansText",
                                        "player tries right 1"));
}

// Follows a leader through the whole sequence: the challenge, the victory, the machine and the
// advice. Talking just starts the engagement; badge and flags come from Victories::apply.
TEST(Story, GymLeaders) {
  Stage stage;
  stage.addMap(maps::TOWN3_GYM, {{"TOWN3GYM_LEADER1"}});
  stage.addMap(maps::TOWN2_GYM, {{"TOWN2GYM_BOSS"}});
  stage.game->dataset["items"].table()->set("TM_MOVE", table({{"name", "TM34"}}));
  // The \f separates pages, so this text has two of them and the badge information becomes the
  // third.
  stage.game->dataset["text"].table()->set("_Town3GymLeader1ReceivedBadgeText", "ONE\fTWO");
  stage.game->dataset["text"].table()->set("_Town3GymLeader1BadgeInfoText", "INFO");
  stage.ow->enter(maps::TOWN3_GYM, 3, 3, "up");
  EXPECT_THAT(stage.talk(texts::TEXT_TOWN3GYM_LEADER1), ElementsAre("engage TOWN3GYM_LEADER1"));
  const Engagement& engagement = stage.ow->engagements.back();
  EXPECT_EQ(engagement.endText, "ONE\fTWO\fINFO");
  EXPECT_EQ(engagement.jingle, "Level_Up");
  // 2 is the number of pages in the badge text, so the jingle is placed by that text's length and
  // not by the information joined on after it.
  EXPECT_EQ(engagement.jinglePage, 2);
  stage.game->dataset["text"].table()->clear();

  const Victory& first = *Victories::find(classes::OPP_LEADER1, 1);
  EXPECT_TRUE(Victories::apply(*stage.ow, first));
  // A victory is applied once; the second call finds it done and reports false, so no reward is
  // given twice.
  EXPECT_FALSE(Victories::apply(*stage.ow, first));
  EXPECT_TRUE(stage.has(flags::EVENT_BEAT_TOWN3_GYM_TRAINER_0) && !stage.game->save->get("inventory")[items::R1_BADGE_1].isNone());
  // False in objectToggles means hidden: the youngster who leads players to the gym is gone from
  // the city after the victory.
  EXPECT_TRUE(stage.game->save->get("objectToggles")[maps::TOWN3_CITY][objects::TOWN3CITY_YOUNGSTER].is(false));
  EXPECT_THAT(stage.talk(texts::TEXT_TOWN3GYM_LEADER1), ElementsAre("offer the machine"));
  // The offer above is a mere log line on this stage, so the machine is put into the bag by hand.
  // The leader then gives advice, and the flag is set.
  stage.game->save->child("inventory").set("TM_MOVE", 1);
  EXPECT_THAT(stage.talk(texts::TEXT_TOWN3GYM_LEADER1), ElementsAre("say _Town3GymLeader1PostBattleAdviceText"));
  EXPECT_TRUE(stage.has(flags::EVENT_GOT_TM34));

  // The same trainer class appears with several parties, and the party number decides: the boss
  // has no victory entry for party 1, and the one for party 2 brings no badge.
  EXPECT_FALSE(Victories::find(classes::OPP_BOSS, 1));
  EXPECT_TRUE(Victories::find(classes::OPP_BOSS, 2)->badge.empty());
  stage.versions.set("vessik");
  EXPECT_EQ(Victories::badgeSoundFor(*stage.game, *Victories::find(classes::OPP_LEADER2, 1)), "");
  // With the boss beaten and his machine handed over, the next talk is his last, and he disappears
  // after it.
  stage.set(flags::EVENT_BEAT_BOSS);
  stage.set(flags::EVENT_GOT_TM27);
  stage.ow->enter(maps::TOWN2_GYM, 3, 3, "up");
  EXPECT_THAT(stage.talk(texts::TEXT_TOWN2GYM_BOSS), ElementsAre("say _Town2GymBossPostBattleAdviceText", "hide TOWN2GYM_BOSS"));
}

TEST(Story, EscortsWalkInStep) {
  Stage stage;
  // A to D fill the first four places, so the youngster has index 5, the number he is looked up by
  // at the end.
  stage.addMap(maps::TOWN3_CITY, {{"A"}, {"B"}, {"C"}, {"D"}, {"TOWN3CITY_YOUNGSTER", 35, 16}}, 30, 20);
  stage.ow->enter(maps::TOWN3_CITY, 37, 18, "right");
  // Stops the test if nothing starts, because the slices of the log below need at least four
  // entries.
  ASSERT_TRUE(stage.ow->scripts.onStep(*stage.ow, 37, 18));
  Log log = stage.play();
  // The youngster first comes from row 16 down to the player's row 18; then the player starts west
  // from column 37.
  EXPECT_EQ(Log(log.begin(), log.begin() + 4),
            (Log{"say _Town3CityYoungsterFollowMeText", "TOWN3CITY_YOUNGSTER down 1", "TOWN3CITY_YOUNGSTER down 1", "player left 1"}));
  EXPECT_EQ(stage.ow->player->cellX, 11);
  EXPECT_EQ(stage.ow->player->cellY, 18);
  // The last step goes right for both, and after the speech the youngster walks off alone.
  EXPECT_EQ(Log(log.end() - 4, log.end()), (Log{"TOWN3CITY_YOUNGSTER right 1", "player right 1",
                                                "say _Town3CityYoungsterGoTakeOnTheLeaderText", "TOWN3CITY_YOUNGSTER right 5"}));
  // He is back at his starting column 35, ready to lead the player again.
  EXPECT_EQ(stage.ow->npcByIndex(5)->cellX, 35);
}

TEST(Story, DayCareChargesForWhatItGrew) {
  Stage stage;
  stage.addMap(maps::DAYCARE, {{"DAYCARE_GENTLEMAN"}});
  stage.ow->enter(maps::DAYCARE, 3, 3, "up");
  // A second creature stays behind in the party, so the other one can be handed over.
  stage.join("MOSS", 10);
  auto boarded = stage.join("SLEEPER", 10);
  stage.screenAnswers["PartyMenu"] = boarded;
  EXPECT_EQ(stage.talk(texts::TEXT_DAYCARE_GENTLEMAN).back(), "say _DaycareGentlemanComeSeeMeText");
  EXPECT_EQ(stage.game->save->child("party").length(), 1u);
  // A step is worth one point of experience. Level 10 starts at 1000 points and level 13 at 2197,
  // so 1197 steps are just enough.
  stage.game->save->get("daycare").table()->set("steps", 13 * 13 * 13 - 1000);  // 13³: three levels
  // The fee is 100 plus 100 for each level gained, 400 for three levels, so this is one short.
  stage.game->save->set("money", 399);
  EXPECT_THAT(
      stage.talk(texts::TEXT_DAYCARE_GENTLEMAN),
      ElementsAre("say _DaycareGentlemanHasGrownText", "ask _DaycareGentlemanFeeOwedText", "say _DaycareGentlemanNotEnoughMoneyText"));
  // A refused payment changes nothing: the creature stays boarded at its old level, and the growth
  // is applied when it is collected.
  EXPECT_EQ(boarded->level, 10);
  stage.game->save->set("money", 400);
  stage.talk(texts::TEXT_DAYCARE_GENTLEMAN);
  EXPECT_EQ(stage.game->save->get("money"), 0);
  EXPECT_EQ(boarded->level, 13);
  // The very same object returns, not a copy, and it goes to the end of the party, which counts
  // from 1.
  EXPECT_EQ(stage.game->save->get("party")[2].as<Creature>(), boarded.get());
}

TEST(Story, ElevatorsAndSafari) {
  Stage stage;
  for (const char* floor : {"CORP_CO_10F", "CORP_CO_2F"}) {
    stage.addMap(floor);
    stage.game->dataset["maps"][floor].table()->set("warps",
                                                    list({table({{"x", 1}, {"y", 1}, {"destMap", "CORP_CO_ELEVATOR"}, {"destWarp", 1}})}));
  }
  stage.addMap(maps::CORP_CO_ELEVATOR, {{"CORPCOELEVATOR_ELEVATOR"}});
  Table& car = *stage.game->dataset["maps"]["CORP_CO_ELEVATOR"].table();
  // NOWHERE stands in for the exit, which the scripts have to rewrite on arrival, on a choice of
  // floor and on restoring a game.
  car.set("warps", list({table({{"x", 1}, {"y", 3}, {"destMap", "NOWHERE"}, {"destWarp", 1}})}));
  auto exit = [&] { return std::string(car.get("warps")[1]["destMap"].text()); };
  // Nobody has come from a floor yet, so the lowest one is the exit; arriving from the tenth floor
  // below changes it to that floor.
  stage.ow->enter(maps::CORP_CO_ELEVATOR, 1, 3, "up");
  EXPECT_EQ(exit(), "CORP_CO_2F");
  stage.ow->enter("CORP_CO_10F", 1, 1, "up");
  stage.ow->enter(maps::CORP_CO_ELEVATOR, 1, 3, "up");
  EXPECT_EQ(exit(), "CORP_CO_10F");
  stage.talk(texts::TEXT_CORPCOELEVATOR_ELEVATOR);  // the cursor starts on the lowest floor
  EXPECT_EQ(exit(), "CORP_CO_2F");
  stage.ow->enter("CORP_CO_10F", 1, 1, "up");
  stage.ow->enter(maps::CORP_CO_ELEVATOR, 1, 3, "up");
  // The first round restores the floor noted in the save, 10F. The note is then removed, so the
  // second round has to fall back on the lowest floor.
  for (const char* noted : {"CORP_CO_10F", "CORP_CO_2F"}) {
    car.get("warps")[1].table()->set("destMap", "NOWHERE");  // as after a restart of the program
    stage.ow->scripts.onRestore(*stage.ow);
    EXPECT_EQ(exit(), noted);
    stage.game->save->set("elevatorExit", {});  // as with an older checkpoint
  }

  struct Offer {
    const char* edition;
    int money, balls, left;
  };
  // At 500 the price is met and 30 balls are given. With 499 most editions here would refuse, as
  // tobrin does, but Vessik takes all the money and gives fewer balls, down to one for a single
  // coin.
  for (const Offer& offer : {Offer{"tobrin", 500, 30, 0}, {"tobrin", 499, 0, 499}, {"vessik", 499, 22, 0}, {"vessik", 1, 1, 0}}) {
    // A new stage for each offer keeps money and safari state from carrying over.
    Stage gate(offer.edition);
    gate.addMap(maps::SAFARI_ZONE_GATE);
    gate.game->dataset["maps"]["SAFARI_ZONE_GATE"].table()->set(
        "warps", list({table({{"x", 4}, {"y", 0}, {"destMap", "SAFARI_ZONE_CENTER"}, {"destWarp", 2}})}));
    gate.game->save->set("money", offer.money);
    gate.ow->enter(maps::SAFARI_ZONE_GATE, 3, 2, "up");
    ASSERT_TRUE(gate.ow->scripts.onStep(*gate.ow, 3, 2));
    gate.play();
    EXPECT_EQ(gate.game->save->get("safari")["balls"].whole(), offer.balls) << offer.edition << offer.money;
    // The 500 steps come with the balls; after a refusal both read as 0.
    EXPECT_EQ(gate.game->save->get("safari")["steps"].whole(), offer.balls ? 500 : 0);
    EXPECT_EQ(gate.game->save->get("money"), offer.left);
  }
}

}  // namespace
}  // namespace gen1
