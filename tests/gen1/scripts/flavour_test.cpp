// People beside the road who give, ask or react: what they remember, and the limits at which they change their minds.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_species.hpp"
#include "gen1/scripts/stage.hpp"
#include "gen1/scripts/status_board.hpp"

namespace gen1 {
namespace {

using testing::ElementsAre;
using Log = std::vector<std::string>;

// Talks to people and things whose answer depends on flags, coins, chance, edition or the keys
// pressed, and compares the log with the expected lines. The cases are mostly tables of rows that
// lie on both sides of a limit, and what was given or remembered is read from the save. Where a
// memory is tested, the talks share one Stage and their order is part of the case; elsewhere each
// row gets a new one. The last case leaves the scripts aside and drives the board's selection
// directly.
TEST(Flavour, CoinsAreGivenOnceAndOnlyWhereTheyFit) {
  struct Case {
    int held, first, third;  // the coins after the first giver, and after the one who refuses at exactly 9990
  };
  // The sum is cut at 9999: 9989 and 10 more end there. From 9990 on the first giver refuses,
  // while the other one refuses 9990 itself but still fills 9995 up to 9999.
  for (const Case& c : {Case{0, 10, 20}, {9989, 9999, 9999}, {9990, 9990, 9990}, {9995, 9995, 9999}}) {
    SCOPED_TRACE(c.held);
    Stage stage;
    Table& save = *stage.game->save;
    stage.addMap(maps::GAME_CORNER, {{"GAMECORNER_FISHING_GURU"}, {"GAMECORNER_GENTLEMAN"}});
    stage.ow->enter(maps::GAME_CORNER, 3, 3, "up");
    // Without the case nobody gives coins, whatever the sum.
    EXPECT_EQ(stage.talk(texts::TEXT_GAMECORNER_FISHING_GURU).back(), "say _GameCornerForgotCoinCaseText");
    save.child("inventory").set(items::COIN_CASE, 1);
    for (auto [text, flag, after] : {std::tuple{texts::TEXT_GAMECORNER_FISHING_GURU, flags::EVENT_GOT_10_COINS, c.first},
                                     {texts::TEXT_GAMECORNER_GENTLEMAN, flags::EVENT_GOT_20_COINS, c.third}}) {
      // Each giver starts from the same sum again, so that the second result does not contain the
      // first gift.
      save.set("coins", c.held);
      for (int i = 0; i < 2; ++i) {
        stage.talk(text);
        EXPECT_EQ(save.get("coins"), after);
        // In these rows a gift always changes the sum, so the flag must be set exactly when the
        // coins differ from before. A refusal leaves it open for another try.
        EXPECT_EQ(stage.has(flag), after != c.held);
      }
    }
  }
}

TEST(Flavour, TheAmberLiesThereUntilItIsInTheBag) {
  Stage stage;
  stage.addItem(items::OLD_AMBER);
  stage.addMap(maps::MUSEUM_1F, {{"MUSEUM1F_SCIENTIST2"}, {"MUSEUM1F_OLD_AMBER"}});
  stage.ow->enter(maps::MUSEUM_1F, 3, 3, "up");
  stage.fillBag();
  // The full bag must leave both the flag and the amber as they were. Only when the thing fits is
  // the amber hidden, and after that he merely reminds.
  EXPECT_THAT(stage.talk(texts::TEXT_MUSEUM1F_SCIENTIST2),
              ElementsAre("say _Museum1FScientist2PitchText", "say _Museum1FScientist2NoSpaceText"));
  EXPECT_FALSE(stage.has(flags::EVENT_GOT_OLD_AMBER));
  stage.game->save->set("inventory", table());
  EXPECT_THAT(stage.talk(texts::TEXT_MUSEUM1F_SCIENTIST2), ElementsAre("say _Museum1FScientist2PitchText", "hide MUSEUM1F_OLD_AMBER",
                                                                       "say _Museum1FScientist2ReceivedText", "sound Get_Item1"));
  EXPECT_THAT(stage.talk(texts::TEXT_MUSEUM1F_SCIENTIST2), ElementsAre("say _Museum1FScientist2ReminderText"));
}

// A creature is gone only after it was driven away or caught.
TEST(Flavour, ALegendWaitsAfterADefeat) {
  // Running away counts as driving it off, like a win or a catch. Only a defeat leaves both the
  // flag and the creature in place.
  const std::pair<const char*, bool> ends[] = {{"lose", false}, {"run", true}, {"caught", true}, {"win", true}};
  for (auto [end, gone] : ends) {
    SCOPED_TRACE(end);
    Stage stage;
    stage.addSpecies(species::ICE_BIRD);
    stage.join("MOSS");
    stage.addMap(maps::RIPTIDE_ISLANDS_B4F, {{"RIPTIDEISLANDSB4F_ICE_BIRD"}});
    stage.ow->enter(maps::RIPTIDE_ISLANDS_B4F, 3, 3, "up");
    stage.ow->outcomes = {end};
    Log log = stage.talk(texts::TEXT_RIPTIDEISLANDSB4F_ICE_BIRD);
    EXPECT_THAT(log, testing::Contains("battle ICE_BIRD 50"));
    EXPECT_EQ(stage.has(flags::EVENT_BEAT_ICE_BIRD), gone);
    EXPECT_EQ(stage.ow->npcs.empty(), gone);
    // The text is called again even if nobody stands there any more. One entry in the log is the
    // call alone; four mean that the whole encounter has begun again.
    log = stage.talk(texts::TEXT_RIPTIDEISLANDSB4F_ICE_BIRD);
    EXPECT_EQ(log.size(), gone ? 1 : 4) << "whoever is gone only calls";
  }
}

TEST(Flavour, WordsFollowTheStory) {
  struct Case {
    std::string_view map, text;
    std::vector<std::string_view> flags;
    Log log;
  };
  // The fossil pen shows the creature of the fossil that was not taken: whoever has the helix sees
  // the dome text. With both flags set, the dome flag decides and the helix text comes.
  const Case cases[] = {
      {maps::TOWN8_CITY, texts::TEXT_TOWN8CITY_FOSSIL_PEN, {}, {"say _Town8CityFossilPenText"}},
      {maps::TOWN8_CITY,
       texts::TEXT_TOWN8CITY_FOSSIL_PEN,
       {flags::EVENT_GOT_HELIX_FOSSIL},
       {"say _Town8CityFossilPenDomeText", "screen DexEntryMenu"}},
      {maps::TOWN8_CITY,
       texts::TEXT_TOWN8CITY_FOSSIL_PEN,
       {flags::EVENT_GOT_HELIX_FOSSIL, flags::EVENT_GOT_DOME_FOSSIL},
       {"say _Town8CityFossilPenHelixText", "screen DexEntryMenu"}},
      {maps::ROUTE_22_GATE,
       texts::TEXT_ROUTE22GATE_GUARD,
       {},
       {"say _Route22GateGuardNoBadgeYetText", "say _Route22GateGuardCannotPassText"}},
      {maps::ROUTE_22_GATE, texts::TEXT_ROUTE22GATE_GUARD, {flags::EVENT_BEAT_LEADER1}, {"say _Route22GateGuardGoRightAheadText"}},
      {maps::CORP_CO_8F, texts::TEXT_CORPCO8F_CORP_WORKER_M, {}, {"say _CorpCo8FCorpWorkerMText"}},
      {maps::CORP_CO_8F, texts::TEXT_CORPCO8F_CORP_WORKER_M, {flags::EVENT_BEAT_CORP_CO_BOSS}, {"say _CorpCo8FCorpWorkerMRelievedText"}},
      {maps::CORP_CO_9F, texts::TEXT_CORPCO9F_NURSE, {flags::EVENT_BEAT_CORP_CO_BOSS}, {"say _CorpCo9FNurseThanksText"}},
      {maps::ROUTE_11_GATE_2F, texts::TEXT_ROUTE11GATE2F_LEFT_BINOCULARS, {}, {"say _Route11Gate2FLeftBinocularsSleeperText"}},
      {maps::ROUTE_11_GATE_2F,
       texts::TEXT_ROUTE11GATE2F_LEFT_BINOCULARS,
       {flags::EVENT_BEAT_ROUTE12_SLEEPER},
       {"say _Route11Gate2FLeftBinocularsClearText"}},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.text);
    Stage stage;
    // Without its first five characters, "TEXT_", the text's name is the name of the object.
    stage.addMap(c.map, {{c.text.substr(5)}});
    stage.ow->enter(c.map, 3, 3, "up");
    // The flags are set after entering, so the scripts have to read them at the time of the talk.
    for (std::string_view flag : c.flags) stage.set(flag);
    EXPECT_EQ(stage.talk(c.text), c.log);
    // An entry screen at the end of the log means that one creature now counts as seen. Looking at
    // it must not make it owned.
    EXPECT_EQ(stage.game->save->child("kivdex").child("seen").size(), c.log.back().starts_with("screen") ? 1u : 0u);
    EXPECT_EQ(stage.game->save->child("kivdex").child("owned").size(), 0u);
  }
}

TEST(Flavour, TwoOwnersTakeTurnsAtBoasting) {
  Stage stage;
  stage.addMap(maps::KIVVET_FAN_CLUB, {{"KIVVETFANCLUB_FAN_A"}, {"KIVVETFANCLUB_FAN_B"}});
  stage.ow->enter(maps::KIVVET_FAN_CLUB, 3, 3, "up");
  // A fan outdoes the other when the other spoke last, and falls back to the normal line when
  // asked twice in a row. The four talks go through both for each of them.
  EXPECT_EQ(stage.talk(texts::TEXT_KIVVETFANCLUB_FAN_A), Log{"say _KivvetFanClubFanANormalText"});
  EXPECT_EQ(stage.talk(texts::TEXT_KIVVETFANCLUB_FAN_B), Log{"say _KivvetFanClubFanBBetterText"});
  EXPECT_EQ(stage.talk(texts::TEXT_KIVVETFANCLUB_FAN_B), Log{"say _KivvetFanClubFanBNormalText"});
  EXPECT_EQ(stage.talk(texts::TEXT_KIVVETFANCLUB_FAN_A), Log{"say _KivvetFanClubFanABetterText"});
}

TEST(Flavour, ChanceHasItsShares) {
  // The draws lie on either side of each limit. For the creature 180, 120 and 60 are the lowest
  // draws of their lines, and everything below 60 is the last one. For the trainer 100 still gives
  // the second command and 99 the third.
  const std::tuple<std::string_view, int, const char*> cases[] = {{texts::TEXT_TOWN4CITY_CREATURE, 180, "CreatureDozing"},
                                                                  {texts::TEXT_TOWN4CITY_CREATURE, 179, "CreatureLoafing"},
                                                                  {texts::TEXT_TOWN4CITY_CREATURE, 120, "CreatureLoafing"},
                                                                  {texts::TEXT_TOWN4CITY_CREATURE, 119, "CreatureTurnedAway"},
                                                                  {texts::TEXT_TOWN4CITY_CREATURE, 60, "CreatureTurnedAway"},
                                                                  {texts::TEXT_TOWN4CITY_CREATURE, 59, "CreatureIgnoredOrders"},
                                                                  {texts::TEXT_TOWN4CITY_COOLTRAINER_F1, 180, "CooltrainerF1Command1"},
                                                                  {texts::TEXT_TOWN4CITY_COOLTRAINER_F1, 100, "CooltrainerF1Command2"},
                                                                  {texts::TEXT_TOWN4CITY_COOLTRAINER_F1, 99, "CooltrainerF1Command3"}};
  Stage stage;
  stage.addMap(maps::TOWN4_CITY, {{"TOWN4CITY_CREATURE"}, {"TOWN4CITY_COOLTRAINER_F1"}});
  stage.ow->enter(maps::TOWN4_CITY, 3, 3, "up");
  for (auto [text, draw, line] : cases) {
    std::string label = "_Town4City" + std::string(line) + "Text";
    stage.game->dataset["text"].table()->set(std::string_view(label), label);
    // Exactly one draw is laid ready for the talk, so the row decides which line is chosen.
    stage.chance = {draw};
    EXPECT_EQ(stage.talk(text), Log{"say " + label}) << draw;
  }
}

TEST(Flavour, ADiplomaForAllOfThem) {
  struct Case {
    const char* edition;
    int owned;
    Log designer, artist;
  };
  const Log none{"say _Town7Mansion3FGameDesignerOrdinaryText"}, idle{"say _Town7Mansion3FGraphicArtistOrdinaryText"},
      diploma{"say _Town7Mansion3FGameDesignerCompletedText", "screen Diploma"};
  Log more = diploma;
  more.push_back("say _Town7Mansion3FGameDesignerCompleted2Text");
  // In vessik 149 is one too few and 150 is enough. The second congratulation and the offer to
  // print belong to that edition; tobrin gives the diploma without them, even at 151.
  const Case cases[] = {
      {"vessik", 149, none, idle},
      {"tobrin", 151, diploma, idle},
      {"vessik", 150, more, {"say _Town7Mansion3FGraphicArtistPrintOfferText", "say _Town7Mansion3FGraphicArtistDeclinedText"}}};
  for (const Case& c : cases) {
    SCOPED_TRACE(std::string(c.edition) + " " + std::to_string(c.owned));
    Stage stage(c.edition);
    stage.addScreen("Diploma");
    // The expected lines are entered as texts under their own labels, without the leading "say ".
    // Adding more for every row means that tobrin leaves out the second congratulation although
    // its text exists.
    for (const Log& log : {c.designer, c.artist, more})
      for (const std::string& said : log)
        if (said.starts_with("say "))
          stage.game->dataset["text"].table()->set(std::string_view(said).substr(4), std::string_view(said).substr(4));
    stage.addMap(maps::TOWN7_MANSION_3F, {{"TOWN7MANSION3F_GAME_DESIGNER"}, {"TOWN7MANSION3F_GRAPHIC_ARTIST"}});
    stage.ow->enter(maps::TOWN7_MANSION_3F, 3, 3, "up");
    // The names are invented, since only the number of owned creatures matters here.
    for (int i = 0; i < c.owned; ++i) stage.game->save->child("kivdex").child("owned").set(Value("DEZ" + std::to_string(i)), true);
    EXPECT_EQ(stage.talk(texts::TEXT_TOWN7MANSION3F_GAME_DESIGNER), c.designer);
    stage.answers = {false};
    EXPECT_EQ(stage.talk(texts::TEXT_TOWN7MANSION3F_GRAPHIC_ARTIST), c.artist);
  }
}

TEST(Flavour, TheBadgeListKeepsItsPlace) {
  Stage stage;
  stage.addMap(maps::TOWN4_BADGE_HOUSE, {{"TOWN4BADGEHOUSE_MIDDLE_AGED_MAN"}});
  stage.ow->enter(maps::TOWN4_BADGE_HOUSE, 3, 3, "up");
  const std::string stem = "say _Town4BadgeHouseMiddleAgedMan";
  // Two steps down and A choose the third badge. The second A comes without any movement and must
  // give the third badge again: the list keeps its cursor after an answer.
  stage.keys = {"down", "down", "a", "a", "b"};
  Log log = stage.talk(texts::TEXT_TOWN4BADGEHOUSE_MIDDLE_AGED_MAN);
  // The question returns before every choice. It is removed so that only the answers are compared.
  std::erase(log, stem + "WhichBadgeText");
  EXPECT_THAT(log, ElementsAre(stem + "GreetingText", stem + "Badge3Text", stem + "Badge3Text", stem + "FarewellText"));
  // Eight steps down lead past the badges to the entry that ends the talk, so A there brings the
  // farewell and no badge text.
  stage.keys.assign(8, "down");
  stage.keys.push_back("a");
  log = stage.talk(texts::TEXT_TOWN4BADGEHOUSE_MIDDLE_AGED_MAN);
  std::erase(log, stem + "WhichBadgeText");
  EXPECT_THAT(log, ElementsAre(stem + "GreetingText", stem + "FarewellText"));
}

// The fields are numbered down the columns, 1 to 3 on the left and 4 to 6 on the right, so moving
// sideways adds or subtracts 3.
TEST(Flavour, TheBlackboardHasTwoColumns) {
  Stage stage;
  auto board = base::make<StatusBoard>(*stage.game);
  int picked = -1;
  stage.game->stack->push(board);
  auto press = [&](const char* button) {
    // The callback is set again whenever the board holds none, so that a pick after the first one
    // is heard as well.
    if (!board->onPick) board->onPick = [&](int heading) { picked = heading; };
    stage.press(button);
    stage.input->step();
    board->update(1 / 60.0);
  };
  // The edges hold the selection instead of wrapping round: up stays on 1, down on 3, and right on
  // 6. Sideways the row is kept, from 3 to 6 and from 5 back to 2.
  const std::pair<const char*, int> presses[] = {{"up", 1},    {"left", 1},  {"down", 2}, {"down", 3}, {"down", 3},
                                                 {"right", 6}, {"right", 6}, {"up", 5},   {"left", 2}};
  for (auto [button, selection] : presses) {
    press(button);
    EXPECT_EQ(board->selection(), selection) << button;
  }
  press("a");
  EXPECT_EQ(picked, 2);
  press("b");
  EXPECT_EQ(picked, 0) << "B leaves from anywhere";
  // The selection still stands on 2, so right leads to 5 and down to 6, the last field.
  press("right");
  press("down");
  press("a");
  EXPECT_EQ(picked, 0) << "so does QUIT";
}

}  // namespace
}  // namespace gen1
