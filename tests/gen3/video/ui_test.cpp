// Windows of a game without graphics: what shows when, which window gets a press, and which callbacks run.
#include "gen3/video/ui.hpp"

#include <gtest/gtest.h>

#include "gen3/session/bench.hpp"
#include "host/window.hpp"

namespace gen3 {

// The windows get no graphics, so only their logic runs. Callbacks append words to log, and that
// one string then shows which ran, in what order and how often. game and ui are built from the
// members before them, so their order must stay.
struct UiTest : testing::Test {
  tests::PracticeGame bench{"brakken"};
  Game& game{*bench.game};
  Ui ui{game, nullptr};
  std::string log;

  // Input is taken in before the windows tick, so a press is seen in the same step. The choice
  // ticks before the message, so a question has dealt with its press by the time the message gets
  // its turn.
  void steps(int count) {
    for (int i = 0; i < count; ++i) {
      ++game.logicStep;
      game.input->step();
      ui.choice.tick();
      ui.message.tick();
      ui.fade.tick();
    }
  }
  void press(const char* button) {
    game.input->sourcePress(button, "test");
    game.input->sourceRelease(button, "test");
    steps(1);
  }
  std::function<void()> says(const char* word) {
    return [this, word] { log += word; };
  }
};

TEST_F(UiTest, LettersHaveTheirOwnWidths) {
  EXPECT_LT(ui.font.measure("iii"), ui.font.measure("mmm"));
  EXPECT_EQ(ui.font.measure("aé♂"), ui.font.measure("a") + ui.font.measure("é") + ui.font.measure("♂"));
  EXPECT_EQ(ui.font.letterSize("♂a"), 3u);
  EXPECT_EQ(ui.font.measure("\xFC\x12\x30·"), 0x30 + ui.font.measure("·"));
}

TEST_F(UiTest, MessagesAreReadPageByPage) {
  game.session->name = "ANA";
  ui.message.show("{PLAYER}!\none\ntwo\fthree", {.speed = 0, .done = says("done ")});
  // "ANA!" and "one" share page 1, "two" stands on page 2, and the form feed opens page 3 for
  // "three".
  EXPECT_EQ(ui.message.pages(), 3) << "two lines at a time";
  game.input->sourcePress("a", "test");  // the press that opened the window
  // steps raises this to 0, so the press is taken in at step 0 and the next window opens in that
  // same step with the button still held. A held button must not turn its page.
  game.logicStep = -1;
  steps(1);
  ui.message.show("a\fb", {.speed = 0, .done = says("b ")});
  const int number = ui.message.number();
  steps(2);
  EXPECT_TRUE(ui.message.isWaiting());
  game.input->sourceRelease("a", "test");
  press("a");
  EXPECT_EQ(ui.message.page(), 2);
  steps(2);
  press("a");
  EXPECT_FALSE(ui.message.isOpen());
  EXPECT_EQ(log, "b ") << "who was replaced is never called";

  EXPECT_NE(ui.message.show("stays", {.stay = true, .speed = 0, .done = says("close ")}), number);
  steps(2);
  press("a");
  EXPECT_TRUE(ui.message.isWaiting());
  ui.message.closeStay();
  EXPECT_EQ(log, "b close ");

  ui.message.show("held", {.hold = true, .speed = 0, .done = says("held ")});
  steps(2);
  press("b");
  EXPECT_TRUE(ui.message.isHeld());
  EXPECT_EQ(log, "b close held ");
  ui.message.close();
  EXPECT_EQ(log, "b close held ");

  const std::string longLine(60, 'm');
  ui.message.show("a word and another word and yet another word that does not fit " + longLine, {.speed = 0});
  EXPECT_EQ(ui.message.pages(), 2);
  // Broken between two words and with its newline kept, this text would need three lines and so
  // two pages; a single page is expected.
  ui.message.show("a line that is a little too long for the window\nand its end", {.speed = 0});
  EXPECT_EQ(ui.message.pages(), 1);
}

TEST_F(UiTest, TheArrowHidesNoLetter) {
  const auto window = *host::Window::open("tests", {.width = 240, .height = 160, .swapInterval = 0}, host::Window::Driver::Offscreen);
  Ui seen{game, window->graphics()};
  std::string line;
  while (seen.font.measure(line + 'm') <= MessageBox::COLUMNS) line += 'm';
  while (seen.font.measure(line + 'i') <= MessageBox::COLUMNS) line += 'i';
  seen.message.show("first\n" + line, {.speed = 0});
  seen.message.tick();
  auto draw = [&](bool stay) {
    seen.message.stay() = stay;  // then no press is needed
    window->graphics()->clear({0, 0, 0, 1});
    seen.message.draw();
    return window->graphics()->capture();
  };
  const host::ImageData asking = draw(false), silent = draw(true);
  EXPECT_FALSE(asking == silent);
  // A pixel counts if the arrow changes it and it was not background before. The colour at 228,
  // 140 in the picture without the arrow serves as the background.
  int hidden = 0;
  for (int y = 0; y < 160; ++y)
    for (int x = 0; x < 240; ++x) hidden += asking.at(x, y) != silent.at(x, y) && silent.at(x, y) != silent.at(228, 140);
  EXPECT_EQ(hidden, 0);
}

TEST_F(UiTest, TypesAsFastAsThePlayerLikes) {
  game.options = table();
  // For ten letters, 80, 40 and 10 steps come to 8, 4 and 1 steps a letter.
  for (auto [speed, steps] : {std::pair(0, 80), {1, 40}, {2, 10}}) {
    game.options->child("game3").set("textSpeed", speed);
    ui.message.show("0123456789");
    int count = 0;
    while (!ui.message.isWaiting()) {
      // The loop has a number called steps that hides the method, hence this->.
      this->steps(1);
      ++count;
    }
    EXPECT_EQ(count, steps);
  }
}

TEST_F(UiTest, AnswersEveryQuestionOnce) {
  auto answer = [this](int row) { log += std::to_string(row) + ' '; };
  ui.choice.yesNo([this](bool yes) { log += yes ? "yes " : "no "; });
  steps(1);
  press("b");
  // Rows count from 0 and wrap round: from 1, down gives 2, down gives 0, up gives 2. The first
  // "a" answers with 2 and the second finds no question.
  ui.choice.multi({"a", "b", "c"}, 1, answer);
  steps(1);
  press("down");
  press("down");
  press("up");
  press("a");
  press("a");
  ui.choice.multi({"a"}, 0, answer, {.cancels = false});
  steps(1);
  press("b");
  EXPECT_TRUE(ui.choice.active());
  // reset drops the question without an answer; cancel answers with 127, and a second cancel adds
  // nothing.
  ui.choice.reset();
  ui.choice.multi({"a"}, 0, answer);
  ui.choice.cancel();
  ui.choice.cancel();
  EXPECT_EQ(log, "no 2 127 ");
}

TEST_F(UiTest, ThePressOfAnAnswerTurnsNoPage) {
  ui.message.show("a\fb", {.speed = 0});
  steps(2);
  ui.choice.yesNo([](bool) {});
  steps(1);
  press("a");
  EXPECT_FALSE(ui.choice.active());
  EXPECT_EQ(ui.message.page(), 1);
  press("a");
  EXPECT_EQ(ui.message.page(), 2);
}

TEST_F(UiTest, FadesAndStaysDark) {
  EXPECT_TRUE(ui.fade.begin(Fade::TO_BLACK, 1, says("black ")));
  EXPECT_FALSE(ui.fade.begin(Fade::FROM_BLACK));
  int count = 0;
  for (; ui.fade.isActive(); ++count) steps(1);
  EXPECT_EQ(count, 31);
  EXPECT_EQ(log, "black ");
  EXPECT_EQ(ui.fade.cover(), (host::Color{0, 0, 0, 1}));
  // The cover is fully white as soon as the fade begins, before a single tick.
  ui.fade.begin(Fade::FROM_WHITE, 0);
  EXPECT_EQ(ui.fade.cover(), (host::Color{1, 1, 1, 1}));
  ui.fade.clear();
  EXPECT_EQ(ui.fade.cover().a, 0);
}

}  // namespace gen3
