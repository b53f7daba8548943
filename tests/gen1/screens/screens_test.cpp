// The screens as a player without a screen presses through them: no graphics, no sound.
#include <gtest/gtest.h>

#include "creatures/bag.hpp"
#include "gen1/bench.hpp"
#include "gen1/screens/screen.hpp"

namespace gen1 {
namespace {

constexpr const char* ROWS = R"(return {
  kivvet = {
    MOSS = { name = "MOSS", dex = 1, types = {"LEAF"}, baseStats = { hp = 50, attack = 50, defense = 50, speed = 50, special = 50 }, growthRate = "GROWTH_MEDIUM_FAST",
      tmhm = {"GLOW"}, learnset = { {level=1,move="TACKLE"}, {level=2,move="GROWL"}, {level=3,move="LEAF"}, {level=4,move="SING"} },
      dexEntry = { kind = "PEBBLE", height = "0.3m", weight = "2kg", text = "It hums\nwhen it rains." } },
  },
  moves = { TACKLE = {name="TACKLE",pp=35}, GROWL = {name="GROWL",pp=40}, LEAF = {name="LEAF",pp=25}, GLOW = {name="GLOW",pp=5}, SING = {name="SING",pp=15} },
  items = { POTION = { name = "POTION", price = 300 }, TM_GLOW = { name = "TM01", teaches = "GLOW", price = 1000 }, MAP_KEY = { name = "KEY", keyItem = true } },
  field = { boot = { playerName = "TOBRIN", rivalName = "SEMMET", namePresets = { player = {"TOBRIN", "MIRA"}, rival = {"SEMMET"} } } },
  constants = { hmMoves = {"SING"} },
})";

struct Player : tests::Gen1Bench {
  Player() : Gen1Bench(ROWS) {
    registerScreens(*game);
    game->options->set("textSpeed", 1);
  }
  void press(std::string_view buttons) {  // letters: a b s(tart) u d l r; 0 waits
    for (char c : buttons) {
      static constexpr std::pair<char, const char*> NAMES[] = {{'a', "a"}, {'b', "b"}, {'s', "start"}, {'u', "up"}, {'d', "down"}, {'l', "left"}, {'r', "right"}};
      for (const auto& [letter, name] : NAMES)
        if (letter == c) input->sourcePress(name, "test"), input->sourceRelease(name, "test");
      steps(c == '0' ? 200 : 1);
    }
  }
  void steps(int count) {
    for (int i = 0; i < count; ++i) {
      input->step();
      game->stack->update(1 / 60.0);
    }
  }
  // Reads every text that comes, until another kind of screen is on top or nothing is left.
  void read(int most = 60) {
    for (; most > 0; --most) {
      steps(200);
      auto* box = dynamic_cast<render::TextBox*>(game->stack->top().get());
      if (!box || (box->choice && box->done)) return;
      press("a");
    }
  }
  std::string top() { return game->stack->top() ? game->stack->top()->screenId.empty() ? game->stack->top()->name : game->stack->top()->screenId : ""; }
  Ref<Creature> creature(int level = 3) {
    chance.add({8, 8, 8, 8});
    auto made = Kivvet::make(game->data, "MOSS", level, chance);
    game->save->child("party").append(made);
    return made;
  }
  Value done() {
    return function([this](Args a) { return answers.push_back(argument(a, 0)), Results(); });
  }
  std::vector<Value> answers;
};

}  // namespace

TEST(Screens, NamesAreTypedAndAnEmptyOneIsNone) {
  Player p;
  p.game->screens.push(*p.game, "NamingScreen", table({{"title", "NAME?"}, {"maxLen", 3}, {"onDone", p.done()}}));
  p.press("arasba");  // A, then B, too late: START ends it
  ASSERT_EQ(p.answers.size(), 1u);
  EXPECT_EQ(p.answers[0], "AB");
  p.game->screens.push(*p.game, "NamingScreen", table({{"onDone", p.done()}}));
  p.press("ab" "b");
  ASSERT_EQ(p.answers.size(), 2u);
  EXPECT_TRUE(p.answers[1].isNone());
  EXPECT_EQ(p.top(), "");
}

TEST(Screens, TheSpeechAsksBothNames) {
  Player p;
  p.game->save->child("player").set("name", "TOBRIN");
  p.game->save->child("player").set("rival", "SEMMET");
  p.game->screens.push(*p.game, "IntroSpeech", p.done());
  p.read();
  EXPECT_EQ(p.game->stack->states.size(), 2u) << p.top();
  p.press("dda");  // the second ready name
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
  p.press("0a");  // yes; this owner cannot save
  p.read();
  ASSERT_EQ(p.answers.size(), 1u);
  EXPECT_TRUE(p.answers[0].is(false));
}

TEST(Screens, APotionIsSpentOnlyWhenItHelps) {
  Player p;
  auto creature = p.creature();
  creatures::Bag::add(*p.game->save, "POTION", 2, p.game->data);
  p.game->screens.push(*p.game, "BagMenu", Value(), p.done());
  p.press("aaa");  // POTION, USE, the creature: it is well already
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
  p.press("0b");  // but do not stop either
  toQuestion();
  p.press("0a0");  // forget one
  p.press("ddda");  // SING, which it may not
  p.read();
  p.press("0da");  // the second
  p.read();
  ASSERT_EQ(p.answers.size(), 1u);
  EXPECT_TRUE(p.answers[0].is(true));
  EXPECT_EQ(creature->move(2)->id, "GLOW");
  EXPECT_EQ(creature->move(4)->id, "SING");
  EXPECT_EQ(p.top(), "");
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
  p.press("aa");  // one more is too much
  p.read();
  p.press("a");
  p.read();
  EXPECT_EQ(p.game->save->get("money"), 100);
  p.press("b");
  p.press("daaa");  // SELL one
  p.read();
  p.press("a");
  p.read();
  EXPECT_EQ(p.game->save->get("money"), 250);
  p.press("bb");
  p.read();
  EXPECT_EQ(p.answers.size(), 1u);
}

TEST(Screens, TheLastCreatureStays) {
  Player p;
  p.creature();
  p.game->screens.push(*p.game, "BoxMenu", p.done());
  p.press("daa");
  p.read();
  EXPECT_EQ(p.game->save->get("party").table()->length(), 1u);
  p.creature();
  p.press("daa");
  p.read();
  EXPECT_EQ(p.game->save->get("party").table()->length(), 1u);
  EXPECT_EQ(p.game->save->get("boxes")[1].table()->length(), 1u);
  p.press("aa");
  p.read();
  EXPECT_EQ(p.game->save->get("party").table()->length(), 2u);
  p.press("b");
  EXPECT_EQ(p.answers.size(), 1u);
}

// Buttons at random on every screen: none hangs, crashes, or answers twice.
TEST(Screens, SurviveAnyButtons) {
  SeededRandom random(11);
  const char* ids[] = {"TitleState", "StartMenu", "TrainerCard", "PartyMenu", "BagMenu", "KivdexMenu", "Computer", "BoxMenu", "Nurse", "Mart", "IntroMovie", "QuarantineReport"};
  for (int round = 0; round < 40; ++round) {
    for (const char* id : ids) {
      Player p;
      for (int i = random.draw(0, 3); i > 0; --i) p.creature();
      creatures::Bag::add(*p.game->save, "POTION", 5, p.game->data);
      creatures::Bag::add(*p.game->save, "TM_GLOW", 1, p.game->data);
      creatures::Bag::add(*p.game->save, "MAP_KEY", 1, p.game->data);
      p.game->save->child("kivdex").child("seen").set("MOSS", true);
      int answered = 0;
      Value done = function([&](Args) { return ++answered, Results(); });
      bool first = std::string_view(id) == "BagMenu" || std::string_view(id) == "Mart";
      p.game->screens.push(*p.game, id, first ? Value(list({"POTION"})) : done, done);
      for (int i = 0; i < 300 && p.game->stack->top(); ++i) p.press(std::string(1, "aaabsudlr0"[random.draw(0, 9)]));
      ASSERT_LE(answered, 1) << id;
    }
  }
}

}  // namespace gen1
