// Pages of generation 3 in the sequences that a player makes. PLAY=file plays another one, PICTURES=folder saves what is seen.
#include "gen3/creatures/mail.hpp"
#include "screens_fixture.hpp"

namespace gen3 {

// Plays sequences through the party, box, mail, machine and evolution pages and then compares what
// the party and the bag hold. A test calls start(), which boots an edition and furnishes it, and
// hands play() a line of words: buttons, pages to open, and items or creatures to set up. Where
// the number of messages is not fixed, pressUntil() presses A until a condition holds. The helpers
// that look at the party or the bag read the running session, so they need start() first.
struct PagesTest : ScreensTest {
  void start(const char* edition) {
    boot(edition);
    furnish();
  }
  Ref<Creature> member(int place) { return Party::at(*game->session, place, game->kivvet); }
  int inBag(int item) { return Bag::get(*game->itemsData, *game->session->bag, item); }
  // An empty stack is asked about first and simply gives false.
  bool shows(std::string_view page) { return !game->stack->states.empty() && game->stack->top()->screenId == page; }
  // Unlike readUntil, this presses at once and lets the page settle afterwards. After 80 presses
  // it fails, but that ends only this helper and not the test.
  void pressUntil(FunctionRef<bool()> met) {
    for (int i = 0; i < 80 && !met(); ++i) {
      press("a");
      settle();
      frames(20);
    }
    ASSERT_TRUE(met());
  }
};

TEST_F(PagesTest, PlaysWhatItIsGiven) {
  // Before the script, because its edition word boots the game and the boot lends the viewport.
  open();
  const char* file = std::getenv("PLAY");
  std::ostringstream script;
  if (file)
    script << std::ifstream(file).rdbuf();
  else
    script << "edition:brakken open:party_menu a down b close open:bag_menu right close";
  play(script.str());
  // A script from outside may end with a page open; only the built-in one has to close everything.
  EXPECT_TRUE(file || game->stack->states.empty());
}

// The paper, the text and the holder of a letter stay together, whatever happens on the way.
TEST_F(PagesTest, ALetterIsWrittenKeptAndGivenAgain) {
  // The same number stands in the script as item:121, so the two must change together.
  constexpr int PAPER = 121;
  start("brakken");
  play("nothing: item:121 open:party_menu a down*2 a a a");
  ASSERT_TRUE(shows("mail_composer"));
  play("close");
  EXPECT_EQ(inBag(PAPER), 1) << "nobody carries a letter without words";
  EXPECT_EQ(member(1)->heldItem, 0);

  // This time the letter gets words, and the paper moves from the bag to the creature: 1 and 0
  // become 0 and 1.
  play("open:party_menu a down*2 a a a a a a start a a");
  EXPECT_EQ(inBag(PAPER), 0);
  ASSERT_EQ(member(1)->heldItem, PAPER);
  // Kept to compare at the end, when the letter has passed through the PC to another holder.
  const Value words = Mail::of(*game->session, *member(1))["words"];
  EXPECT_NE(game->easyChat.word(words[1].whole()), "");

  play("a down*2 a down*2 a a close");  // MAIL, into the PC
  EXPECT_EQ(member(1)->heldItem, 0);
  play("open:mailbox a down*2 a right a a close");  // GIVE, to the second one
  EXPECT_EQ(member(2)->heldItem, PAPER);
  EXPECT_EQ(Mail::of(*game->session, *member(2))["words"][1], words[1]);
}

TEST_F(PagesTest, ACreatureHeldByTheCursorReturnsToItsPartySlot) {
  // The species of all places in order, as one string. It needs a full party, because every place
  // is read without a check.
  auto order = [&] {
    std::string all;
    for (int place = 1; place <= Party::SIZE; ++place) all += std::to_string(member(place)->species) + " ";
    return all;
  };
  start("brakken");
  play(R"(open:box_storage_ui:{"mode":"move"} left a right a a)");
  EXPECT_EQ(order(), "1 4 7 25 2 16 ") << "taken and put down again";
  // Species 4 leaves the second place and 19 from the box takes it; the other five must not move.
  play("a right a left a right a");
  EXPECT_EQ(order(), "1 19 7 25 2 16 ") << "changed with the first one of the box";
  play("a right a close");
  EXPECT_EQ(order(), "1 4 7 25 2 16 ") << "whoever was in the hand when the page went";
}

TEST_F(PagesTest, AHatchedCreatureWasMetWhereItHatched) {
  start("torvane");
  const std::string here = *member(1)->metLocationName;
  // The egg carries another place, so a hatching that left the old name alone would be noticed.
  play(R"(is:2:{"isEgg":true,"metLocationName":"ELSEWHERE"})");
  Field::of(*game)->daycare->hatch(2);
  EXPECT_EQ(member(2)->metLocationName, here);
}

TEST_F(PagesTest, AMachinesMoveReplacesTheChosenOne) {
  // Also written as item:339 in the script below.
  constexpr int MACHINE = 339;
  start("torvane");
  play(R"(item:339 is:1:{"moves":[45,52,10,33]} open:party_menu:{"mode":"item","item":339} a)");
  const int taught = game->kivvet->moveFromTmItem(MACHINE);
  pressUntil([&] { return shows("summary_menu"); });
  // Two steps down from the first move lead to the third, so 10 is replaced and 52 above it stays.
  play("down*2 a");
  pressUntil([&] { return game->stack->states.empty(); });
  EXPECT_EQ(member(1)->move(3), taught);
  EXPECT_EQ(member(1)->move(2), 52);
  EXPECT_EQ(inBag(MACHINE), 1) << "hidden machines last";
}

TEST_F(PagesTest, EvolvesUnlessBIsPressed) {
  // Holds B for a number of frames, where press() would give only a tap.
  auto thumb = [&](int steps) {
    input->sourcePress("b", "test");
    frames(steps);
    input->sourceRelease("b", "test");
    frames(4);
  };
  for (const bool stopped : {true, false}) {
    start("brakken");
    play(R"(item:68 is:1:{"level":15} open:party_menu:{"mode":"item","item":68} a)");
    pressUntil([&] { return shows("evolution_scene"); });
    while (game->messageBox->isOpen()) thumb(6);  // only turns pages: B would also choose
    // Long enough to stop the evolution; in the other pass B is let go before the scene goes on.
    if (stopped) thumb(40);
    pressUntil([&] { return game->stack->states.empty(); });
    // The item raises level 15 to 16 either way. Stopping keeps the species at 1 but does not take
    // the level back.
    EXPECT_EQ(member(1)->level, 16);
    EXPECT_EQ(member(1)->species, stopped ? 1 : 2);
  }
}

}  // namespace gen3
