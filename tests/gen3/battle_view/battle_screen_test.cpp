// What a player reads and chooses in a battle, without the drawing.
#include "gen3/battle_view/battle_screen.hpp"

#include "gen3/battle/battle_fixture.hpp"
#include "gen3/battle_view/move_swap.hpp"
#include "gen3/video/ui.hpp"

namespace gen3 {

// Drives a BattleScreen with button presses and counted frames, and checks its lines, questions,
// menus and chosen actions. The fixture builds the screen with its scene and animation host and
// binds the battle's adapter to it. step moves the clocks by one frame but does not call the
// screen, so a test must follow it with pump, selectionPump or handleInput, as wait, read and
// press do. A test then looks at the mode, the cursor, the shown state or the command taken. Move
// slots and menu places count from 1, battle positions from 0.
struct ScreenFixture : tests::BattleFixture {
  ScreenFixture() : BattleFixture("brakken") {
    screen.reset(false);
    screen.bind(&adapter);
    ui.sound = [this](std::string_view name) { sounds += std::string(name) + " "; };
    game->options = table({{"game3", table({{"textSpeed", 2}})}});
  }
  Ui ui{*game, nullptr};
  AnimNames names;
  SeededRandom luck{1};
  AnimVm vm{names, luck};
  AnimHost host{vm, game->tasks, kivvet};
  BattleScene scene{ui, host};
  BattleScreen screen{*game, host, scene};
  Adapter adapter{*st};
  std::string sounds;

  void step() {
    ++game->logicStep;
    game->input->step();
    game->tasks.tick();
    ui.choice.tick();
    ui.message.tick();
  }
  // How many frames the current line stays readable.
  int wait(int limit = 400) {
    int frames = 0;
    // Frames in which the line is not yet waiting do not count towards the limit. The line is over
    // when pump lets the battle go on or another line has taken its number; the frame in which
    // that happens is still counted.
    for (const int number = ui.message.number(); frames < limit;) {
      step();
      frames += ui.message.isWaiting();
      if (screen.pump() || ui.message.number() != number) break;
    }
    return frames;
  }
  void press(std::string_view buttons) {
    for (std::string_view rest = buttons; !rest.empty(); rest.remove_prefix(std::min(rest.find(' ') + 1, rest.size()))) {
      const std::string_view button = rest.substr(0, rest.find(' '));
      // Press and release both come before the step, so the button is a tap within one frame and
      // is not held into the next.
      game->input->sourcePress(button, "test");
      game->input->sourceRelease(button, "test");
      step();
      screen.handleInput();
      // After the last button find gives npos, and npos + 1 wraps to 0: nothing would be removed
      // and the loop would never end.
      if (rest.find(' ') == rest.npos) break;
    }
  }
  void read() {  // reads all lines to the end
    for (int i = 0; i < 600 && screen.mode == BattleUi::Mode::Message; ++i) {
      if (ui.message.isWaiting()) {
        game->input->sourcePress("a", "test");
        game->input->sourceRelease("a", "test");
      }
      step();
      screen.selectionPump();
    }
  }
};

TEST(BattleScreen, LinesStayAsLongAsTheyShould) {
  ScreenFixture s;
  std::string order;
  auto says = [&](const char* word) { return [&order, word] { order += word; }; };
  s.screen.push("", says("nothing "));
  EXPECT_EQ(order, "nothing ");
  EXPECT_TRUE(s.screen.log.empty());

  // A callback runs when its own line is over. After 64 frames "one " has been told while "two "
  // is still to come.
  s.screen.pushTimed("one", 64, says("one "));
  s.screen.pushTimed("two", 0, says("two "));
  EXPECT_FALSE(s.screen.pump());
  EXPECT_EQ(s.wait(), 64);
  EXPECT_EQ(order, "nothing one ");
  EXPECT_EQ(s.wait(), 1);
  EXPECT_TRUE(s.screen.pump()) << "it stays in sight and holds nobody up";
  EXPECT_TRUE(s.ui.message.isOpen());

  bool held = true;
  s.screen.pushGated(
      "gate", [&] { return held; }, 127, says("gate "));
  s.screen.pump();
  // 300 is just the limit given to wait: the gate holds the line for as long as it is shut. The
  // 127 frames begin when it opens, and those before are not set against them.
  EXPECT_EQ(s.wait(300), 300);
  held = false;
  EXPECT_EQ(s.wait(), 127);
  // With neither a gate nor a time the line stays until a button is pressed; 200 is again the
  // limit.
  s.screen.pushGated("read", {}, {}, says("read "));
  s.screen.pump();
  EXPECT_EQ(s.wait(200), 200);
  s.press("a");
  EXPECT_EQ(order, "nothing one two gate read ");

  s.st->link = true;  // in a link battle no line can be pressed away
  // The log keeps the text whole, page breaks included. The 240 frames are those of both pages
  // together.
  s.screen.push("first page\fsecond page\f", says("link"));
  EXPECT_EQ(s.screen.log.back(), "first page\fsecond page\f");
  s.screen.pump();
  EXPECT_EQ(s.wait(), 240);
  EXPECT_TRUE(order.ends_with("link"));
}

TEST(BattleScreen, AVoiceSpeaksInTheDark) {
  ScreenFixture s;
  // The mark goes by the text and is set before the lines are pushed. "one" gets false and "two"
  // true, the order in which litBox is expected below.
  for (const char* page : {"one", "two"}) s.screen.markVoiceover(page, page[0] == 't');
  s.screen.push("one", {});
  s.screen.push("two", {});
  s.screen.pump();
  int dark = 0;
  while (!s.ui.message.isOpen() && dark < 100) {
    s.step();
    s.screen.pump();
    ++dark;
  }
  EXPECT_EQ(dark, 41) << "40 to get dark, the first of them above";
  EXPECT_FLOAT_EQ(s.screen.shown().dim, .5f);
  // The press between the two pages must not bring the light back: dim is still .5 on the second.
  for (bool lit : {false, true}) {
    for (int i = 0; i < 60; ++i) {
      s.step();
      s.screen.pump();
    }
    EXPECT_EQ(s.screen.shown().litBox, lit);
    EXPECT_FLOAT_EQ(s.screen.shown().dim, .5f);
    s.press("a");
  }
  int bright = 0;
  while (s.screen.dialogPending() && bright < 100) {
    s.step();
    s.screen.pump();
    ++bright;
  }
  EXPECT_EQ(bright, 40);
  EXPECT_FALSE(s.ui.message.isOpen());
}

TEST(BattleScreen, QuestionsWaitForTheirWords) {
  ScreenFixture s;
  std::string answers;
  // The last of the three lines comes after a press, and the choice must not open before it can be
  // read.
  s.screen.askYesNo("One.\nTwo.\nWell?", [&](bool yes) { answers += yes ? "yes " : "no "; });
  for (int i = 0; i < 60; ++i) {
    s.step();
    s.screen.pump();
  }
  EXPECT_FALSE(s.screen.choiceActive()) << "there is another page";
  s.press("a");
  for (int i = 0; i < 30; ++i) {
    s.step();
    s.screen.pump();
  }
  ASSERT_TRUE(s.screen.choiceActive());
  s.press("a");
  EXPECT_FALSE(s.ui.message.isOpen());
  s.screen.askYesNo("", [&](bool) {});
  EXPECT_TRUE(s.ui.message.isOpen()) << "one still sees what it is about";
  s.screen.reset(false);
  s.ui.message.reset();
  s.screen.askForget({"A", "B"}, [&](int row) { answers += std::to_string(row); });
  s.step();
  s.screen.reset(true);
  EXPECT_FALSE(s.ui.choice.active()) << "of a battle that is over";
  // After reset(true) a question is answered with no at once, without a frame. "yes no" also shows
  // that the dropped askForget was never answered, since its callback would have added a number.
  s.screen.askYesNo("Well?", [&](bool yes) { answers += yes ? "yes" : "no"; });
  EXPECT_EQ(answers, "yes no");
}

TEST(BattleScreen, AMoveIsChosen) {
  ScreenFixture s;
  Gen3Battler& who = s.enter(0, 7, 20, {33, 47, 45});
  s.screen.openMenu(0, {});
  EXPECT_EQ(s.screen.mode, BattleUi::Mode::Menu);
  // The cursor wraps in two columns: left goes from 1 to 2, right back to 1, up to 3 and down to
  // 1. In the next presses left gives 2, and up would lead to the missing fourth move, so it
  // stays.
  s.press("a left right up down");  // three moves: there is none below the second
  EXPECT_EQ(s.screen.moveIndex, 1);
  s.press("left up");
  EXPECT_EQ(s.screen.moveIndex, 2);
  s.press("a");
  Ref<BattleAction> chosen = s.screen.takeCommand();
  ASSERT_TRUE(chosen);
  EXPECT_EQ(chosen->kind, "move");
  EXPECT_EQ(chosen->slot, 2);
  EXPECT_FALSE(s.screen.takeCommand());

  // The cursor stays where it was, until another creature takes the place.
  s.screen.openMenu(0, {});
  s.press("a");
  EXPECT_EQ(s.screen.moveIndex, 2);
  // A move without PP gives a line instead of a command, and once that is read the list of moves
  // is open again.
  who.pp()->set(2, 0);
  s.press("a");
  EXPECT_EQ(s.screen.mode, BattleUi::Mode::Message);
  s.read();
  EXPECT_EQ(s.screen.mode, BattleUi::Mode::Moves);
  s.press("b down");
  EXPECT_EQ(s.screen.menuIndex, 3);
  s.enter(0, 4, 20, {33, 47});
  s.screen.openMenu(0, {});
  EXPECT_EQ(s.screen.menuIndex, 1);

  // A locked move needs no press: opening the menu already yields the command, and no menu is left
  // open.
  s.at(0).expLockedMove = 47;
  s.at(0).expLockedSlot = 2;
  s.screen.openMenu(0, {});
  chosen = s.screen.takeCommand();
  ASSERT_TRUE(chosen);
  EXPECT_EQ(chosen->move, 47);
  EXPECT_EQ(s.screen.mode, BattleUi::Mode::None);
}

// In a double battle each creature finds its last move under the cursor again, unless another creature in that place has chosen since.
TEST(BattleScreen, OfTwoEachFindsHisMoveAgain) {
  ScreenFixture s;
  for (int position : {2, 3}) s.enter(position, 4, 20, {33});
  const Ref<Creature> first = s.enter(0, 7, 20, {33, 47, 45}).dez;
  s.screen.openMenu(0, {});
  s.press("a down");
  EXPECT_EQ(s.screen.moveIndex, 3);
  // This one opens the menu but chooses nothing, so what is remembered for the first must survive.
  // The first then returns in a new battler, which means the memory cannot hang on the battler.
  s.enter(0, 4, 20, {33, 47, 45});
  s.screen.openMenu(0, {});
  s.st->battlers[0] = makeBattler(*s.st, first, 0, 1);
  s.screen.openMenu(0, {});
  EXPECT_EQ(s.screen.menuIndex, 1);
  s.press("a");
  EXPECT_EQ(s.screen.moveIndex, 3);
}

TEST(BattleScreen, TwoMovesChangePlaces) {
  ScreenFixture s;
  Gen3Battler& who = s.enter(0, 7, 20, {33, 47, 45});
  who.expEncoreSlot = 1;
  s.screen.openMenu(0, {});
  // Select holds the move under the cursor, the first, and puts a second cursor on 2. Left and
  // down take that to 3, so moves 1 and 3 change places, and the encored slot goes along with its
  // move.
  s.press("a select");
  EXPECT_EQ(s.screen.shown().menu.swap, 2);
  s.press("left down a");
  EXPECT_EQ(who.dez->moves->get(1), Value(45));
  EXPECT_EQ(who.dez->moves->get(3), Value(33));
  EXPECT_EQ(who.expEncoreSlot, 3);
  EXPECT_EQ(s.screen.moveIndex, 3);

  who.dez->maxPp->set(1, 64);
  // permanent counts from 0, so this is slot 2, which now takes its maximum from the move table
  // and not from the creature.
  who.ensureBattleMoves().permanent[1] = false;
  EXPECT_EQ(BattleMenus::maxPp(*s.st, who, 1), 64) << "he has learned one move for this battle; the others are his own";
  EXPECT_EQ(BattleMenus::maxPp(*s.st, who, 2), s.move(47).pp);
  who.transformed = true;  // copied moves are not its own
  EXPECT_TRUE(move_swap::apply(who, 1, 2));
  EXPECT_EQ(who.move(1), 47);
  EXPECT_EQ(who.dez->moves->get(1), Value(45));
  s.st->link = true;
  EXPECT_FALSE(move_swap::canStart(*s.st, &who));
}

TEST(BattleScreen, OneOfFourIsAimedAt) {
  ScreenFixture s;
  for (int position : {2, 3}) s.enter(position, 4, 20, {33});
  s.enter(0, 7, 20, {33, 174, 57, 45});
  s.screen.openMenu(0, {});
  s.press("a a");
  EXPECT_EQ(s.screen.mode, BattleUi::Mode::Target);
  // Whoever is aimed at blinks, so the cursor is found by who is hidden after eight frames; -1
  // means that nobody is.
  auto cursor = [&] {
    for (int i = 0; i < 8; ++i) {
      s.step();
      s.screen.handleInput();
    }
    for (int position = 0; position < 4; ++position)
      if (s.screen.shown().chosen[size_t(position)].hidden) return position;
    return -1;
  };
  std::string round;
  // The round goes 1, 2, 3 and back to 1, leaving out the user at 0. The fourth press moves on to
  // 2, which is why one left comes back to 1.
  for (int i = 0; i < 4; ++i) {
    round += std::to_string(cursor());
    s.press("right");
  }
  EXPECT_EQ(round, "1231");
  s.press("left a");
  Ref<BattleAction> chosen = s.screen.takeCommand();
  ASSERT_TRUE(chosen);
  EXPECT_EQ(chosen->target, 1);
  EXPECT_EQ(chosen->battler, 0);

  std::optional<int> curse;
  s.screen.chooseTarget(0, 2, [&](std::optional<int> position) { curse = position; });
  EXPECT_EQ(curse, 0) << "only ghosts curse others";

  s.screen.openMenu(2, chosen);
  s.press("b");
  chosen = s.screen.takeCommand();
  ASSERT_TRUE(chosen);
  EXPECT_EQ(chosen->kind, "cancel_partner");
  // Going back from the partner's menu normally cancels the first one's action, but not once this
  // item has been used.
  chosen->kind = "bag";
  chosen->itemId = 13;
  s.screen.openMenu(2, chosen);
  s.press("b");
  EXPECT_FALSE(s.screen.takeCommand()) << "what he drinks is gone";
}

TEST(BattleScreen, AMoveLightsUpWhomItWouldMeet) {
  ScreenFixture s;
  for (int position : {2, 3}) s.enter(position, 4, 20, {33});
  s.enter(0, 7, 20, {57});
  const MoveRow* surf = s.moves.find(57);
  ASSERT_TRUE(surf);
  MoveRow both = *surf;
  both.target = MoveRow::BOTH;
  s.moves.setOverride(57, both);
  s.screen.openMenu(0, {});
  s.press("a");
  std::vector<std::pair<int, int>> lights;  // how bright, how long
  // One round of the light takes 46 frames, four steps of 10 and then 6 dark ones, so the 47th
  // starts again at 8.
  for (int i = 0; i < 47; ++i) {
    s.screen.tick();
    const ShownScreen now = s.screen.shown();
    EXPECT_EQ(now.chosen[1].light, now.chosen[3].light);
    EXPECT_EQ(now.chosen[0].light, 0);
    if (lights.empty() || lights.back().first != now.chosen[1].light) lights.push_back({now.chosen[1].light, 0});
    ++lights.back().second;
  }
  EXPECT_EQ(lights, (std::vector<std::pair<int, int>>{{8, 10}, {6, 10}, {4, 10}, {2, 10}, {0, 6}, {8, 1}}));
}

TEST(BattleScreen, APartyOfTwoPlayersIsListedByOwner) {
  ScreenFixture s;
  for (int position : {2, 3}) s.enter(position, 4, 20, {33});
  for (int slot = 1; slot <= 6; ++slot) s.st->playerParty->set(slot, s.at(0).dez->copy());
  s.at(0).partyIndex = 2;
  s.at(2).partyIndex = 4;
  s.st->multi = true;
  // Slots count from 1, so the first entry belongs to none. Slots 4 to 6 are the partner's, and in
  // the order, which puts the two fighters first, they stand at places 2, 5 and 6.
  s.st->partyOwner[0] = {0, 0, 0, 0, 2, 2, 2};
  const std::vector<int> order = battlePartyOrder(*s.st);
  EXPECT_EQ(order, (std::vector{2, 4, 1, 3, 5, 6}));
  EXPECT_EQ(partnersPlaces(*s.st, order), (std::vector{2, 5, 6}));
  s.st->multi = false;
  EXPECT_EQ(battlePartyOrder(*s.st), (std::vector{2, 4, 1, 3, 5, 6}));
}

}  // namespace gen3
