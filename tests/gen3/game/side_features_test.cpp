// Features beside the story: the quest log, rematches, television, biscuits in the reserve.
#include "gen3/battle/battle.hpp"
#include "gen3/creatures/trainers.hpp"
#include "gen3/field/map.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/field/people.hpp"
#include "gen3/game/screens_fixture.hpp"

namespace gen3 {

// Plays features that lie outside the story with the furnished player and scripts of the page
// tests. at() puts him on a map and waits until everything is still, after which a test uses the
// items, scripts or small parts of the game directly and checks what they leave behind. Several
// tests save and continue, because what they look at has to outlive the session. Windows are
// opened just when pictures are wanted.
struct SideFeatures : ScreensTest {
  void at(const std::string& map, int x, int y) {
    ASSERT_TRUE(Field::of(*game)->map->load(map, {.x = x, .y = y, .facing = "down"}));
    settle();
  }
};

TEST_F(SideFeatures, TheQuestLogPlaysBeforeAGameContinues) {
  constexpr int POTION = 13;
  if (std::getenv("PICTURES")) open();
  boot("brakken");
  furnish();
  // furnish() left the second creature with 5 HP, so the potion has something to heal.
  game->itemUse->useField(POTION, 2);
  at("BK_ROUTE_1", 9, 9);
  // The second deed happens on another map than the first, which gives the log its two scenes.
  game->itemUse->giveToDez(POTION, 1, ItemUse::Source::Party);
  ASSERT_TRUE(game->saveGame());
  for (const std::string_view hurry : {"a", "b"}) {
    game->returnToTitle();
    game->continueGame();
    ASSERT_EQ(game->phase, "quest_log");
    // The session is loaded already while the log plays; just the phase holds the field back.
    EXPECT_EQ(game->session->map, "BK_ROUTE_1");
    frames(90);
    keep("log");
    int presses = 0;
    for (; presses < 20 && game->phase == "quest_log"; ++presses) press(hurry);
    // "a" completes the text that is half typed and then leaves each of the two scenes, 1 + 2
    // presses. "b" ends the whole log at once.
    EXPECT_EQ(presses, hurry == "a" ? 3 : 1) << "two scenes, the first of them half read";
    frames(60);
    EXPECT_EQ(game->phase, "field");
  }
}

TEST_F(SideFeatures, ImpossiblePositionsInASaveAreSurvived) {
  boot("brakken");
  furnish();
  at("BK_ROUTE_1", 9, 9);
  // The first number is the smallest that fits a 32-bit integer, and 1e300 fits none, so a plain
  // conversion of these positions can't be relied on.
  auto places = list();
  while (places->length() < 9) places->append(table({{"x", -2147483648.0}, {"y", 1e300}}));
  game->session->objectState = table({{"BK_ROUTE_1", table({{"perm", places}})}});
  // The largest 32-bit integer: one more step would overflow a plain counter.
  game->session->daycare = table({{"stepCounter", 2147483647}});
  ASSERT_TRUE(game->saveGame());
  resume();
  EXPECT_EQ(game->session->map, "BK_ROUTE_1");
  frames(60);
  EXPECT_EQ(game->phase, "field");
}

TEST_F(SideFeatures, TheVsSeekerAsksBeatenTrainersForRematches) {
  constexpr int KITE_BOY = 1;
  boot("brakken");
  furnish();
  at("BK_ROUTE_1", 9, 9);
  const int flag = Flags::trainerFlagId(KITE_BOY);
  const auto& people = Field::of(*game)->objects->live().order;
  const auto pip = std::ranges::find_if(
      people, [&](const Ref<ObjectEvent>& who) { return Field::of(*game)->trainerSight->trainerOf(*who) == KITE_BOY; });
  ASSERT_NE(pip, people.end());
  // Copied out now, because the visits to other maps replace the people that pip points to.
  const Cell there{(*pip)->cellX, (*pip)->cellY};
  // The rematch is for trainers who have been beaten, so he is marked as one without a battle.
  game->flags.setFlag(Value(game->session->store), flag, true);
  // Tells whether somebody wants a rematch, and clears the message away so that the next call
  // starts from a quiet field.
  auto ring = [&] {
    const bool wants = game->small.vsSeeker->use(*game->session);
    game->hud->reset();
    settle();
    return wants;
  };
  at("BK_HOME_TOWN", 10, 6);
  EXPECT_FALSE(ring());
  bool wants = false;
  // His answer is a matter of chance, so he is asked on up to 30 visits. A second ring on the same
  // visit brings nothing; leaving the map and coming back lets him be asked again.
  for (int visit = 0; visit < 30 && !wants; ++visit) {
    if (visit) at("BK_HOME_TOWN", 10, 6);
    at("BK_ROUTE_1", there.x, there.y + 2);
    wants = ring();
    EXPECT_FALSE(ring()) << "he has given his answer";
  }
  EXPECT_TRUE(wants);
  // Whoever agrees no longer counts as beaten, which is what makes the battle possible again.
  EXPECT_FALSE(game->flags.isTrainerDefeated(Value(game->session->store), KITE_BOY));
}

TEST_F(SideFeatures, TelevisionKnowsWhatThePlayerCaught) {
  if (std::getenv("PICTURES")) open();
  boot("torvane");
  furnish();
  // Calls the script function without a script. The text comes back in the first string of the
  // context, and an empty one means that there is nothing to show.
  auto watch = [&] {
    ScriptContext run;
    const auto answer = game->space->specials["NextTelevisionShow"](run);
    return answer.result.truthy() ? run.strings[0] : std::string();
  };
  EXPECT_EQ(watch(), "");
  // Reports the end of a battle without fighting it. The attempts are added up: 1 and 2 give the
  // "thrown: 3" below.
  auto tell = [&](int species, int outcome, bool safari) {
    const Value about[] = {table({{"caughtDezSpecies", species}, {"caughtDezNick", "BOB"}, {"catchAttempts", list({1, 2})}}), outcome,
                           table({{"safari", safari}})};
    game->small.dunmere.call("tv", "onBattleEnd", {}, {}, about);
  };
  tell(16, 7, true);
  EXPECT_EQ(watch(), "") << "there everybody catches something";
  tell(16, 7, false);
  const std::string show = watch();
  EXPECT_NE(show.find("BOB"), show.npos) << show;
  EXPECT_NE(show.find("thrown: 3"), show.npos) << show;
  if (std::getenv("PICTURES")) {
    game->messageBox->show(show);
    settle();
    keep("show");
    press("a");
    settle();
    keep("show-2");
    press("a");
  }
  game->session->rivalName.clear();  // that edition does not ask for a rival's name
  game->flags.setFlag(Value(game->session->store), Flags::trainerFlagId(1), true);
  // Saved and continued, so the show about the catch has to come out of the file.
  ASSERT_TRUE(game->saveGame());
  game->returnToTitle();
  game->continueGame();
  frames(60);
  // Two calls in a row must bring two different shows, since a set would keep equal ones once.
  std::set<std::string> shows{watch(), watch()};
  EXPECT_EQ(shows.size(), 2u) << "and what somebody does who has lost";
  EXPECT_TRUE(shows.contains(show));
}

// From the berry to the wild creature that likes the biscuit.
TEST_F(SideFeatures, BiscuitsAreBakedAndThrown) {
  constexpr int HOT_BERRY = 143;
  if (std::getenv("PICTURES")) open();
  boot("torvane");
  furnish();
  at("TN_MEADOW", 10, 8);
  // With one berry as the whole content of the bag, the first "a" can pick nothing else, and it is
  // easy to see that it was used up.
  Bag::clear(*game->itemsData, *game->session->bag);
  Bag::add(*game->itemsData, *game->session->bag, HOT_BERRY, 1);
  play("open:berry_blender a");
  for (int i = 0; i < 60 && game->shows("berry_blender"); ++i) {
    if (i == 4) keep("oven");
    frames(12);
    press("a");
  }
  ASSERT_FALSE(game->shows("berry_blender"));
  EXPECT_EQ(Bag::get(*game->itemsData, *game->session->bag, HOT_BERRY), 0);
  settle();
  play("open:kivblock_case +30 =tin b");

  game->space->specials["SafariEnter"](game->space->vm.ctx);
  ASSERT_TRUE(game->field->startWild(table({{"species", 19}, {"level", 3}}), table()));
  // The battle waits for a command, and neither text nor a page would catch the next button.
  auto asked = [&] {
    return game->battle->isActive() && game->battle->phase() == BattlePhase::Command && !game->messageBox->isOpen() &&
           game->stack->states.empty();
  };
  // Presses "b" every twentieth round to move the text on. The condition is tested before each
  // press, so none is spent on the command menu once it is ready.
  for (int i = 0; i < 20000 && !asked(); ++i)
    if (i % 20)
      frames(1);
    else
      press("b");
  ASSERT_TRUE(asked());
  // The second command opens the case with the biscuits instead of throwing a ball.
  play("right a");
  ASSERT_TRUE(game->shows("kivblock_case"));
  play("=throw a");
  // The creature may flee after the throw, so the end of the battle ends the wait as well.
  for (int i = 0; i < 20000 && game->battle->isActive() && !asked(); ++i)
    if (i % 20)
      frames(1);
    else
      press("b");
  EXPECT_EQ(game->battle->state()->safariState->get("kivblockThrows"), 1);
  // The one biscuit that was baked is gone from the case, so the throw has really used it.
  EXPECT_EQ(game->session->get("kivblocks").table()->length(), 0u);
}

}  // namespace gen3
