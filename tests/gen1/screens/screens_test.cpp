// The screens, played by presses without a display.
#include <gtest/gtest.h>

#include "creatures/bag.hpp"
#include "gen1/screens/player.hpp"

namespace gen1 {

TEST(Screens, NamesAreTypedAndAnEmptyOneIsNone) {
  Player p;
  p.game->screens.push(*p.game, "NamingScreen", table({{"title", "NAME?"}, {"maxLen", 3}, {"onDone", p.done()}}));
  p.press("arasba");  // A, then B; the third letter is too many, and START ends it
  ASSERT_EQ(p.answers.size(), 1u);
  EXPECT_EQ(p.answers[0], "AB");
  p.game->screens.push(*p.game, "NamingScreen", table({{"onDone", p.done()}}));
  p.press("abbb");
  EXPECT_EQ(p.answers.size(), 1u) << "rubbing out is not leaving";
  p.press("s");
  p.game->screens.push(*p.game, "NamingScreen", table({{"onDone", p.done()}}));
  p.press("b");
  ASSERT_EQ(p.answers.size(), 3u);
  EXPECT_TRUE(p.answers[1].isNone() && p.answers[2].isNone());
  EXPECT_EQ(p.top(), "");
}

TEST(Screens, TheSpeechAsksBothNames) {
  Player p;
  p.game->save->child("player").set("name", "TOBRIN");
  p.game->save->child("player").set("rival", "SEMMET");
  p.game->screens.push(*p.game, "IntroSpeech", p.done());
  p.read();
  EXPECT_EQ(p.top(), "Menu");
  p.press("a");
  EXPECT_EQ(p.top(), "NamingScreen");
  p.press("b");  // no name entered: back to the list of names
  p.read();
  EXPECT_EQ(p.top(), "Menu");
  p.press("dda");  // the second one
  p.read();
  p.press("da");
  p.read();
  EXPECT_EQ(p.game->save->get("player")["name"], "MIRA");
  EXPECT_EQ(p.game->save->get("player")["rival"], "SEMMET");
  EXPECT_EQ(p.answers.size(), 1u);
  EXPECT_EQ(p.top(), "");
}

TEST(Screens, SaysSavedOnlyWhenItWas) {
  Player p;
  p.game->screens.push(*p.game, "SaveMenu", p.done());
  p.press("0a");  // yes; this game cannot save
  p.read();
  ASSERT_EQ(p.answers.size(), 1u);
  EXPECT_TRUE(p.answers[0].is(false));
}

TEST(Screens, APotionIsSpentOnlyWhenItHelps) {
  Player p;
  auto creature = p.creature();
  creatures::Bag::add(*p.game->save, "POTION", 2, p.game->data);
  p.game->screens.push(*p.game, "BagMenu", Value(), p.done());
  p.press("aaa");  // POTION, USE, the creature: it has full HP
  p.read();
  EXPECT_EQ(p.game->save->get("inventory")["POTION"], 2);
  creature->hp = 1;
  EXPECT_EQ(p.top(), "BagMenu");
  p.press("aaa0");
  p.read();
  EXPECT_EQ(p.game->save->get("inventory")["POTION"], 1);
  EXPECT_EQ(creature->hp, creature->stats->hp);
  p.press("b");
  EXPECT_EQ(p.answers.size(), 1u);
}

TEST(Screens, AFullHeadForgetsOnlyWhatItMay) {
  Player p;
  auto creature = p.creature(4);
  p.game->screens.push(*p.game, "MoveLearn", creature, "GLOW", p.done());
  auto toQuestion = [&] { p.read(); };
  toQuestion();
  p.press("0b");  // do not forget
  p.press("0b");  // but do not give up either
  toQuestion();
  p.press("0a0");   // forget one
  p.press("ddda");  // SING, which cannot be forgotten
  p.read();
  p.press("0da");  // the second
  p.read();
  ASSERT_EQ(p.answers.size(), 1u);
  EXPECT_TRUE(p.answers[0].is(true));
  EXPECT_EQ(creature->move(2)->id, "GLOW");
  EXPECT_EQ(creature->move(4)->id, "SING");
  EXPECT_EQ(p.top(), "");
}

// B stops an evolution by level, but not one by a stone.
TEST(Screens, AStoneIsNotStopped) {
  Player p;
  auto creature = p.creature();
  creatures::Bag::add(*p.game->save, "LEAF_STONE", 1, p.game->data);
  p.game->screens.push(*p.game, "BagMenu", Value(), p.done());
  p.press("aaa");  // the stone, USE, the creature
  p.read();
  for (int i = 0; i < 400 && p.top() == "EvolutionScreen"; ++i) p.press("b");
  p.read();
  EXPECT_EQ(creature->species, "FERN");
  EXPECT_TRUE(p.game->save->get("inventory")["LEAF_STONE"].isNone());
}

// The whole report can be read, also if only the mods have changed.
TEST(Screens, AReportWaitsForItsReader) {
  Player p;
  auto gone = list();
  for (int i = 0; i < 20; ++i) gone->append(table({{"species", "GONE"}}));
  for (auto [report, pages] : {std::pair(table({{"modsDiff", table({{"removed", list({"m"})}})}}), 1),
                               {table({{"remappedMaps", list({table({{"id", "OLD_TOWN"}})})}}), 1},
                               {table({{"lostMons", gone}}), 3},
                               {table(), 0}}) {
    p.game->screens.push(*p.game, "QuarantineReport", report);
    int read = 0;
    for (p.steps(5); p.game->stack->top(); p.steps(5)) {
      ++read;
      p.press("a");
    }
    EXPECT_EQ(read, pages);
  }
}

TEST(Screens, ShopsTakeAndGiveWhatTheySay) {
  Player p;
  p.game->save->set("money", 1000);
  p.game->screens.push(*p.game, "Mart", list({"POTION"}), p.done());
  p.read();
  p.press("aauua");  // BUY, POTION, up, up: three
  p.read();
  p.press("a");
  p.read();
  EXPECT_EQ(p.game->save->get("money"), 100);
  EXPECT_EQ(p.game->save->get("inventory")["POTION"], 3);
  p.press("aa");  // one more than the money allows
  p.read();
  p.press("a");
  p.read();
  EXPECT_EQ(p.game->save->get("money"), 100);
  p.press("b");
  p.read();
  p.press("daaa");  // SELL one
  p.read();
  p.press("a");
  p.read();
  EXPECT_EQ(p.game->save->get("money"), 250);
  p.press("b");
  p.read();
  p.press("b");
  p.read();
  EXPECT_EQ(p.answers.size(), 1u);
}

TEST(Screens, TheLastCreatureStays) {
  Player p;
  p.creature();
  p.game->screens.push(*p.game, "BoxMenu", p.done());
  p.press("daaa");
  p.read();
  EXPECT_EQ(p.game->save->get("party").table()->length(), 1u);
  p.creature();
  p.press("aaa");  // the menu is still on its row
  p.read();
  EXPECT_EQ(p.game->save->get("party").table()->length(), 1u);
  EXPECT_EQ(p.game->save->get("boxes")[1].table()->length(), 1u);
  p.press("daaa");  // RELEASE: pressing A again and again keeps the creature
  p.read();
  p.press("a");
  EXPECT_EQ(p.game->save->get("boxes")[1].table()->length(), 1u);
  p.press("uuaaa");
  p.read();
  EXPECT_EQ(p.game->save->get("party").table()->length(), 2u);
  p.press("b");
  EXPECT_EQ(p.answers.size(), 1u);
}

// Random buttons on every screen: none hangs, crashes, or answers twice.
TEST(Screens, APageThatAModTakesAwayIsStillThereForItsBoxes) {
  static constexpr std::string_view TOSSING = "adaa0a";  // POTION, TOSS, one of them, yes
  for (size_t when : {1, 3, 5}) {                        // below the menu, the amount, the question
    Player p;
    creatures::Bag::add(*p.game->save, "POTION", 2, p.game->data);
    p.game->screens.push(*p.game, "BagMenu", Value(), p.done());
    p.press(TOSSING.substr(0, when));
    core::leave(*p.game->stack, p.game->stack->states.front().get());
    p.press(TOSSING.substr(when));
    p.read();
    EXPECT_EQ(p.game->save->get("inventory")["POTION"], 1) << when;
    EXPECT_EQ(p.top(), "") << when;
  }
}

TEST(Screens, SurviveAnyButtons) {
  SeededRandom random(11);
  const char* ids[] = {"TitleState", "StartMenu",       "TrainerCard", "PartyMenu",  "BagMenu",          "KivdexMenu",  "Computer",
                       "BoxMenu",    "Nurse",           "Mart",        "IntroMovie", "QuarantineReport", "OptionsMenu", "TownMap",
                       "HallOfFame", "SurfingMinigame", "SurfHiScore", "Diploma"};
  for (int round = 0; round < 40; ++round) {
    for (const char* id : ids) {
      Player p;
      for (int i = random.draw(0, 3); i > 0; --i) p.creature();
      creatures::Bag::add(*p.game->save, "POTION", 5, p.game->data);
      creatures::Bag::add(*p.game->save, "TM_GLOW", 1, p.game->data);
      creatures::Bag::add(*p.game->save, "MAP_KEY", 1, p.game->data);
      p.game->save->child("kivdex").child("seen").set("MOSS", true);
      int answered = 0;
      Value done = function([&](Args) { ++answered; });
      bool first = std::string_view(id) == "BagMenu" || std::string_view(id) == "Mart" || std::string_view(id) == "TownMap";
      p.game->screens.push(*p.game, id, first ? Value(list({"POTION"})) : done, done);
      for (int i = 0; i < 300 && p.game->stack->top(); ++i) p.press(std::string(1, "aaabsudlr0"[random.draw(0, 9)]));
      ASSERT_LE(answered, 1) << id;
    }
  }
}

}  // namespace gen1
