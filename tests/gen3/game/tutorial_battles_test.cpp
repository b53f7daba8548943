// Battles that play themselves: the television's lessons, and those of people who show how to catch. PICTURES=folder saves moments of each.
#include "gen3/battle/battle.hpp"
#include "gen3/creatures/trainers.hpp"
#include "gen3/game/screens_fixture.hpp"
#include "gen3/session/options.hpp"

namespace gen3 {

// Lets battles run that need little or no help from the player and checks how they end and what
// they leave behind. watch() is the common path: it waits for a battle to start, follows it to its
// end, notes whether a bag was shown and returns the result. Tests of lessons compare a census()
// taken before with one taken after, so a lesson that touches the player's own things is noticed.
// A test has to boot and furnish an edition before it starts a battle.
struct TutorialBattlesTest : ScreensTest {
  bool bagShown = false;
  // A player who reads everything and takes the first choice. → how the battle ended
  std::string watch(const std::string& name) {
    constexpr int LONGEST = 40000, EVERY = 20;
    // Both loops are bounded by LONGEST; a battle that never starts skips the second loop and
    // shows up in the result the caller compares.
    for (int frame = 0; frame < LONGEST && !game->battle->isActive(); ++frame) frames(1);
    bagShown = false;
    for (int frame = 0; frame < LONGEST && game->battle->isActive(); ++frame) {
      frames(1);
      bagShown |= game->shows("bag_menu");
      // Counting from 10000 keeps five digits in each name, so the pictures sort in the order they
      // were taken: 10000, 10020, 10040.
      if (frame % EVERY == 0) keep(name + "-" + std::to_string(10000 + frame));
      // One press a second, at frames 59, 119 and so on, which leaves time between the presses for
      // the texts to be shown.
      if (frame % 60 == 59) press("a");
    }
    EXPECT_FALSE(game->battle->isActive());
    settle();
    return std::string(game->battle->result());
  }
};

TEST_F(TutorialBattlesTest, TelevisionLessonsUseABagOfTheirOwn) {
  if (std::getenv("PICTURES")) open();
  boot("brakken");
  furnish();
  const std::string mine = census();
  for (int lesson = 0; lesson < 4; ++lesson) {
    SCOPED_TRACE(lesson);
    play("close open:demo_tv down*" + std::to_string(lesson));
    keep("tv");
    press("a");
    // Only the last of the four lessons, number 3, is about catching; the others end in a win.
    EXPECT_EQ(watch("lesson" + std::to_string(lesson)), lesson == 3 ? "catch" : "win");
    EXPECT_EQ(census(), mine);
    ASSERT_TRUE(game->shows("demo_tv"));
  }
  press("up");  // the last lesson again, stopped after a while
  press("a");
  for (int i = 0; i < 2000 && !game->battle->isActive(); ++i) frames(1);
  frames(300);
  // Held for two frames while the lesson runs: B breaks it off, and the battle then counts as a
  // draw.
  input->sourcePress("b", "test");
  frames(2);
  input->sourceRelease("b", "test");
  settle();
  EXPECT_EQ(game->battle->result(), "draw");
  EXPECT_EQ(census(), mine);
  settle();
  press("b");
  settle();
  EXPECT_TRUE(game->stack->states.empty());
  EXPECT_FALSE(game->field->isLocked());
}

TEST_F(TutorialBattlesTest, TheTransitionCoversTheTelevision) {
  open();
  boot("brakken");
  furnish();
  play("close open:demo_tv");
  // The share of wholly black pixels, from 0 to 1. The picture is captured between draw() and
  // present(), and a pixel counts only if red, green and blue are all 0.
  auto dark = [&] {
    game->draw();
    const host::ImageData seen = window->graphics()->capture();
    int count = 0;
    for (int y = 0; y < seen.height(); ++y)
      for (int x = 0; x < seen.width(); ++x) {
        const auto pixel = seen.at(x, y);
        count += pixel.r + pixel.g + pixel.b == 0;
      }
    window->graphics()->present();
    return float(count) / float(seen.width() * seen.height());
  };
  EXPECT_LT(dark(), .1f);
  press("a");
  frames(64);  // after its flashes the rows leave, ever faster
  // The battle has not begun yet, so the darkness measured next comes from the transition and not
  // from a battle screen.
  EXPECT_FALSE(game->battle->isActive());
  EXPECT_GT(dark(), .5f);
}

TEST_F(TutorialBattlesTest, SomebodyShowsHowToCatch) {
  clock.date += 10 * 3600;  // at night they don't
  if (std::getenv("PICTURES")) open();
  for (const std::string edition : {"brakken", "torvane"}) {
    SCOPED_TRACE(edition);
    boot(edition);
    furnish();
    const std::string mine = census();
    ASSERT_TRUE(game->space->startScript(edition == "torvane" ? "TN_FAIR.tutor" : "BK_FAIR.tutor"));
    readUntil([&] { return game->battle->isActive(); });
    EXPECT_EQ(watch(edition), "catch");
    EXPECT_EQ(bagShown, edition == "brakken") << "he looks for a ball in a bag of his own";
    // The script goes on after the battle, so the things are compared only once it has ended.
    readUntil([&] { return !game->space->vm.isRunning(); });
    EXPECT_EQ(census(), mine) << "it is let go again, and whoever was lent has gone home";
    EXPECT_EQ(game->battle->state()->get("catchTutorialState").whole(), edition == "torvane" ? 4 : 0);
  }
}

TEST_F(TutorialBattlesTest, FacilitiesHaveRulesOfTheirOwn) {
  constexpr int GENTLEMAN = 215, BUMP = 33;
  if (std::getenv("PICTURES")) open();
  boot("torvane");
  furnish();
  Options::block(*game->options).set("battleStyle", "set");
  for (const std::string house : {"arena", "dome", "palace"}) {
    SCOPED_TRACE(house);
    std::string heard;
    // The battle reports its end through this function; what it was told must match the result the
    // battle keeps.
    const Value done = function([&](Args a) { heard = argument(a, 0).text(); });
    const auto request = table({{"done", done}});
    // The name of the house is itself the key that selects its rules, so the request for the dome
    // holds dome = true.
    request->set(std::string_view(house), true);
    ASSERT_TRUE(game->field->startBattle(game->trainers->foeFromId(GENTLEMAN), request));
    watch(house);
    EXPECT_EQ(heard, game->battle->result());
    ASSERT_TRUE(game->battle->state()->facility);
    EXPECT_EQ(game->battle->state()->facility->kind(), house);
    settle();
    // The next house gets a fresh creature of level 40 whose first move is BUMP. This stands at
    // the end of the loop, so the arena is still fought with the party from furnish().
    game->session->party = list();  // the other people show a won battle
    Party::giveDez(*game, *game->session, 6, 40).dez->moves->set(1, BUMP);
  }
  // The dome came second, so its outcome must also have outlasted the battle in the palace.
  EXPECT_EQ(game->session->frontierDomeLastMoves->get("outcome"), "win");
}

}  // namespace gen3
