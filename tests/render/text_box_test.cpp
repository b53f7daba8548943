/*
 * Plays text boxes step by step and compares a log of what happened with the expected one. For the
 * timing, play pushes the box, presses the buttons and notes typed, arrow and closed, while
 * callbacks and sounds write into the same log. The number after a word is the step, counted from
 * 1; a 0 means before the first step. Substitution and layout are tested by calling the static
 * functions, without any steps.
 */
#include "render/choice_box.hpp"
#include "text_box_fixture.hpp"

namespace render {
namespace {

using Buttons = Played::Buttons;

// A letter takes 1, 3 or 5 steps, as the speed says, and 3 for any other value tried here. Buttons
// are ignored for 3 steps after an arrow, so the press in the fourth one counts: arrow4, closed8.
// With \v that makes 2 + 3 + 10 = 15 steps, and C and D follow until 17. Each \1 pauses for 30
// steps: 2 letters + 2 * 30 = 62.
TEST(TextBox, TypesWaitsScrollsAndTurnsInTheHandheldsSteps) {
  const struct {
    const char* text;
    Value speed;
    Buttons buttons;
    const char* expected;
    bool instant = false;
  } cases[] = {
      {"ABCDE", 1, Buttons::None, "typed5 arrow5"},
      {"ABCDE", 3, Buttons::None, "typed15 arrow15"},
      {"ABCDE", 5, Buttons::None, "typed25 arrow25"},
      {"ABCDE", 2, Buttons::None, "typed15 arrow15"},  // no speed of the options
      {"ABCDE", {}, Buttons::None, "typed15 arrow15"},
      {"ABCDE", 5, Buttons::Held, "typed5 arrow5"},  // a button held since before speeds the text up, but does not close the box
      {"AB\nCD", 1, Buttons::Mashed, "typed4 arrow4 closed8"},
      {"AB\vCD", 1, Buttons::Mashed, "arrow2 typed17 arrow17 closed21"},   // 3 steps without buttons, 10 to scroll
      {"AB\fCD", 1, Buttons::Mashed, "arrow2 typed27 arrow27 closed31"},   // … 20 for a new page
      {"A\nB\nC", 1, Buttons::Mashed, "arrow2 typed16 arrow16 closed20"},  // no room: it waits like \v
      {"A\1B\1", 1, Buttons::Mashed, "typed62 arrow62 closed66"},
      {"", 1, Buttons::Mashed, "typed1 arrow1 closed5"},
      {"\fA{PROMPT}\f", 1, Buttons::Mashed, "typed1 arrow1 closed5"},  // pages without a word are skipped
      {"AB\fCD", 5, Buttons::Mashed, "arrow1 typed24 arrow24 closed28", true},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::PrintToString(c.text));
    Played played;
    played.game->options->set("textSpeed", c.speed);
    // The limit of 100 steps ends the cases in which no new press comes: their boxes stay open, so
    // the log has no closed.
    EXPECT_EQ(played.play(make<TextBox>(*played.game, c.text, nullptr, TextBoxOptions{.instant = c.instant}), c.buttons, 100), c.expected);
  }
}

// A is pressed in every step, yet a box that ends by itself keeps its time: 2 + 30 = 32. A sound
// of 10 steps from step 2 is over in step 12. One that goes on is given up after 600 steps, hence
// 602, unless it tells its length: 764 / 60 s are 764 steps, hence 766.
TEST(TextBox, EndsByItselfInEveryWayThatScriptsAskFor) {
  Played played;
  using Auto = TextBoxOptions::Auto;
  // The page sound starts when the first page is complete with all that scrolls into it, so
  // "A\vB\fC" sounds with B in step 15 and not with A. The arrow waits for its end. preSound lets
  // the typing go on but holds the arrow back until step 50. A single name in pauseSounds serves
  // the first pause, and the second stays silent.
  const struct {
    const char* what;
    TextBoxOptions options;
    const char* expected;
    const char* text = "AB";
  } cases[] = {
      {"at once", {.automatic = Auto{}}, "typed2 closed3"},
      {"after a while", {.automatic = Auto{.delay = 30}}, "typed2 closed32"},
      {"with something on the way",
       {.automatic = Auto{.delay = 10, .onOverlap = played.noting("then"), .overlap = 60}},
       "typed2 then12 closed72"},
      {"with its sound", {.automatic = Auto{.sound = played.sound(10)}}, "sound2 typed2 closed12"},
      {"some time after it", {.automatic = Auto{.delay = 5, .sound = played.sound(10)}}, "sound2 typed2 closed16"},
      {"by a button after it", {.automatic = Auto{.sound = played.sound(10), .wait = true}}, "sound2 typed2 arrow12 closed16"},
      {"silence", {.automatic = Auto{.sound = [] { return SoundHandle(); }}}, "typed2 closed3"},
      {"a sound without end", {.automatic = Auto{.sound = played.sound(9999)}}, "sound2 typed2 closed602"},
      {"a long one that says so", {.automatic = Auto{.sound = played.sound(9999, 764 / 60.)}}, "sound2 typed2 closed766"},
      {"jingle of the first page", {.pageSound = played.sound(10)}, "sound2 arrow12 typed37 arrow37 closed41", "AB\fCD"},
      {"… which may scroll", {.pageSound = played.sound(10)}, "arrow1 sound15 arrow25 typed49 arrow49 closed53", "A\vB\fC"},
      {"jingle, then by itself", {.pageSound = played.sound(10), .automatic = Auto{.delay = 30}}, "sound2 typed2 closed42"},
      {"opening sound outlasts it", {.preSound = played.sound(50)}, "sound0 typed2 arrow50 closed54"},
      {"pauses with sounds", {.pauseSounds = {"Poof"}}, "Poof1 typed62 arrow62 closed66", "A\1B\1"},
  };
  Theme::of(*played.game).play = [&](std::string_view sound) {
    played.note(sound);
    return SoundHandle();
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    // The functions in the table are bound to this one Played, so it cannot be made anew for each
    // case. Its clock is set back instead; play has already emptied the log.
    played.now = 0;
    EXPECT_EQ(played.play(make<TextBox>(*played.game, c.text, nullptr, c.options), Buttons::Mashed), c.expected);
  }
}

// A performance of 32 silent steps and a tail of 48, which its own ticks count.
TEST(TextBox, TicksWhileASoundLastsOrElseAllTheTime) {
  Played played;
  int ticks = 0;
  // This sound ends only because tick counts to 80, so the box has to tick while it lasts. It
  // starts with the last letter in step 2, and 2 + 80 = 82.
  TextBoxOptions::Auto performance{.sound = [&] { return SoundHandle{[&] { return ticks < 80; }}; }, .tick = [&] { ++ticks; }};
  EXPECT_EQ(played.play(make<TextBox>(*played.game, "AB", nullptr, TextBoxOptions{.automatic = performance}), Buttons::Mashed),
            "typed2 closed82");
  EXPECT_EQ(ticks, 80);
  ticks = played.now = 0;
  // Without a sound the ticks begin with the typing and not with the delay, so the bubble comes
  // before the twelfth letter. The box closes at 12 + 91 = 103 and has ticked in that step too.
  TextBoxOptions::Auto motto{.delay = 91, .tick = [&] {
                               if (++ticks == 11) played.note("bubble");
                             }};
  EXPECT_EQ(played.play(make<TextBox>(*played.game, "ABCDEFGHIJKL", nullptr, TextBoxOptions{.automatic = motto}), Buttons::None),
            "bubble11 typed12 closed103");
  EXPECT_EQ(ticks, 103);
}

TEST(TextBox, CallsBackOnceWithTheScreenBelowOnTop) {
  Played played;
  auto then = [&] {
    EXPECT_EQ(played.game->stack->top(), played.below);
    played.note("then");
  };
  // The box leaves the stack and calls back within step 6; play looks at the stack only after the
  // step, so closed6 comes last.
  EXPECT_EQ(played.play(make<TextBox>(*played.game, "AB", then), Buttons::Mashed), "typed2 arrow2 then6 closed6");

  for (auto [buttons, answer] : std::map<std::string, std::string>{{"a", "yes"}, {"b", "no"}, {"down,a", "no"}, {"down,up,a", "yes"}}) {
    SCOPED_TRACE(buttons);
    TextBoxOptions options{.choice = [&](bool yes) {
      EXPECT_EQ(played.game->stack->top(), played.below);
      played.note(yes ? "yes" : "no");
    }};
    played.now = 0;
    auto box = make<TextBox>(*played.game, "AB", nullptr, options);
    played.game->stack->push(box);
    played.step();
    played.step();
    // The question comes up with the last letter, in place of the arrow. It takes a button in the
    // very next step, without the 3 steps of an arrow: "a" answers in step 3, "down,up,a" in step
    // 5.
    EXPECT_TRUE(box->choice && !box->waiting);
    EXPECT_EQ(box->visibleText(), std::vector<std::string>{"AB"});
    // Feeds one button per step. The break is needed: after the last button find gives npos, and
    // npos + 1 wraps round to 0, which would start the list over without end.
    for (size_t at = 0; at < buttons.size(); at = buttons.find(',', at) + 1) {
      played.step(buttons.substr(at, buttons.find(',', at) - at));
      if (buttons.find(',', at) == buttons.npos) break;
    }
    for (int i = 0; i < 5; ++i) played.step("a");
    EXPECT_EQ(std::exchange(played.log, ""), answer + std::to_string(3 + std::count(buttons.begin(), buttons.end(), ',')));
    EXPECT_EQ(played.game->stack->states.size(), 1u);
  }
}

TEST(TextBox, AQuestionThatSomebodyTookAwayIsAskedAgain) {
  Played played;
  auto box = make<TextBox>(*played.game, "A", nullptr, TextBoxOptions{.choice = [&](bool) { played.note("answer"); }});
  played.game->stack->push(box);
  played.step();
  // The question lies above its box, so this pop removes the question alone. The box asks again in
  // step 2, and the press in step 3 answers.
  played.game->stack->pop();
  played.step();
  played.step("a");
  EXPECT_EQ(played.log, "answer3");
}

TEST(TextBox, AHeldPromptStaysUntilItsCallerTakesIt) {
  Played played;
  Ref<TextBox> prompt;
  TextBoxOptions options{.stay = true,
                         .onShown =
                             [&, &stack = *played.game->stack] {
                               played.note("shown");
                               if (stack.top() == prompt) stack.pop();  // as callers do that print a prompt once more
                             },
                         .prompt = true};
  // onShown captures prompt by reference because it is filled only here. It takes the box away in
  // step 2, and a box removed by its caller must not call back, so "never" is missing from the
  // log.
  prompt = make<TextBox>(*played.game, "AB", played.noting("never"), options);
  EXPECT_EQ(played.play(prompt, Buttons::Mashed), "shown2 typed2 arrow2 closed2");
}

TEST(TextBox, FillsNamesAndLaysLinesOut) {
  Played played;
  core::Game& game = *played.game;
  game.save->set("player", table({{"name", "ADA"}, {"rival", "BOB"}}));
  game.stringBuffer = "POTION";
  game.data->set("tokens", table({{"HOME", "Upton"}, {"N", function([](Args) { return Results(7); })}}));
  // A token of the data is a text or a function whose result is printed, here 7. Unknown names and
  // a brace without an end stay as they are.
  EXPECT_EQ(TextBox::substitute(game, "{PLAYER}, {RIVAL}: {RAM:wStringBuffer} {HOME} {N} {USER}{DONE} {"),
            "ADA, BOB: POTION Upton 7 {USER}{DONE} {");
  EXPECT_EQ(TextBox::strip("a\nb\vc\f\1d{DONE}\te{PROMPT}"), "a\nb\vc\fde");

  // Writes the pages as one string: | before a new page, + before one that scrolls on, / after
  // each line. A page that follows repeats the line above it, so "a\nb\vc" gives a/b and then b/c.
  auto shown = [&font = Theme::of(game).font](std::string_view text, int columns = 18) {
    std::string all;
    for (const TextPage& page : TextBox::paginate(font, text, columns)) {
      all += page.follows ? "+" : "|";
      for (const std::string& line : page.lines) all += line + "/";
    }
    return all;
  };
  EXPECT_EQ(shown("a\nb\vc\fd"), "|a/b/+b/c/|d/");
  EXPECT_EQ(shown("a\vb"), "|a/+a/b/");
  EXPECT_EQ(shown("one two three", 7), "|one two/three/");
  // Columns count characters and not bytes: é has two bytes in UTF-8, yet élan fits into 4. A word
  // longer than a line is cut.
  EXPECT_EQ(shown("élan vital é", 4), "|élan/vita/+vita/l é/");
  EXPECT_EQ(shown(""), "|/");
  EXPECT_EQ(shown("sevenis \nenough", 7), "|sevenis/enough/");
  // The pause mark takes no column, so "a b c d" fills exactly 7.
  EXPECT_EQ(shown("a b\1 c d e f", 7), "|a b\1 c d/e f/");
}

TEST(TextBox, TakesItsOptionsFromARecordToo) {
  Played played;
  core::Game& game = *played.game;
  game.save->set("money", 3000);
  auto note = [&](const char* what) { return function([&played, what](Args) { played.note(what); }); };
  // Counts down with each question: 3, 2 and 1 mean that it still plays, and the fourth answer is
  // no. The end thus depends on how often the box asks.
  int left = 4;
  Value handle = table({{"isPlaying", function([&](Args) { return Results(--left > 0); })}});
  Value record = table({{"auto", table({{"delay", 2}, {"sound", function([&](Args) { return Results(handle); })}, {"tick", note("tick")}})},
                        {"money", "choice"},
                        {"preSound", note("pre")}});
  TextBoxOptions options = TextBoxOptions::from(game, record);
  EXPECT_TRUE(options.moneyWithChoice);
  EXPECT_EQ(options.money(), 3000);
  EXPECT_EQ(played.play(make<TextBox>(game, "A", nullptr, options), Buttons::None), "pre0 typed1 tick2 tick3 closed4");
  // A plain true instead of a table gives a delay of 30.
  EXPECT_EQ(TextBoxOptions::from(game, table({{"auto", true}})).automatic->delay, 30);
  EXPECT_FALSE(TextBoxOptions::from(game, {}).automatic);
}

}  // namespace
}  // namespace render
