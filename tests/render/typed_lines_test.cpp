/*
 * Checks how text is typed out step by step and how the waiting arrow shares the lower line with
 * it. The first test replays whole texts as a compact log of what shows at which step. The second
 * compares drawn pixels with the same text put on paper directly.
 */
#include "render/typed_lines.hpp"

#include "font_fixture.hpp"

namespace render {
namespace {

// What shows when, up to the step in which all of it has been typed. Buttons are pressed all the time, or at 50 alone.
std::string typed(const char* text, int speed, bool mashed) {
  Played played;
  played.game->options->set("textSpeed", speed);
  TypedLines lines(*played.game);
  lines.start(text);
  std::string last;
  for (bool done = false; !done && played.now < 200;) {
    // `now` is still 49 just before step 50, so the lone press lands on 50, as "AB@50" shows.
    played.step(mashed || played.now == 49 ? "a" : "");
    done = lines.step();
    std::string now = lines.waiting() ? "?" : "";
    for (const std::string& line : lines.visibleText()) now += line;
    if (done) now = "end";
    if (now != last) played.note(now + "@");
    last = now;
  }
  return played.log;
}

}  // namespace

TEST(TypedLines, TypeScrollAndAwaitAButton) {
  EXPECT_EQ(typed("AB\nC", 1, true), "AB@1 ABC@3 end@5");
  EXPECT_EQ(typed("AB\nC", 5, false), "AB@1 ABC@11 end@17");
  EXPECT_EQ(typed("A\vB\nC", 1, true), "A@1 ?A@2 AB@6 BC@18 end@20");  // deaf for three steps, then ten for the way up
  EXPECT_EQ(typed("A\vB", 1, false), "A@1 ?A@2 AB@50 end@62");
  EXPECT_EQ(typed("A\nB\fC", 1, true), "A@1 AB@2 ?AB@4 C@8 end@30");
  EXPECT_EQ(typed("{PLAYER}", 1, true), "end@1");
}

TEST_F(Screen, AWaitingArrowHasItsCellForItself) {
  Font& font = Theme::of(game).font;
  font.load(*game.data);
  TypedLines lines(game);
  auto drawn = [&](bool inText, std::optional<TypedLines::Arrow> arrow) {
    lines.arrowInText = inText;
    g.reset();
    g.clear({1, 1, 1, 1});
    lines.draw(font, arrow);
    return keep("typed_lines");
  };
  // Letters are 8 px wide from x = 8, so the 18th, R, stands at 8 + 17 * 8 = 144, just where the
  // arrow goes. An arrow in the text takes that cell even while unlit; at 152 it lies beyond R,
  // which stays.
  auto expected = [&](const char* second, bool arrow, float x = 144) {
    paper.fill(0, 0, 160, 144);
    paper.text("ABC", 8, 112);
    paper.text(second, 8, 128);
    if (arrow) paper.code(Font::ARROW, int(x), 128);
    return paper.image;
  };
  lines.show("ABC\nABCDEFGHIJKLMNOPQR");
  EXPECT_EQ(host::difference(expected("ABCDEFGHIJKLMNOPQR", false), drawn(true, {})), "");
  EXPECT_EQ(host::difference(expected("ABCDEFGHIJKLMNOPQ", true), drawn(true, TypedLines::Arrow())), "");
  EXPECT_EQ(host::difference(expected("ABCDEFGHIJKLMNOPQ", false), drawn(true, TypedLines::Arrow{.lit = false})), "");
  EXPECT_EQ(host::difference(expected("ABCDEFGHIJKLMNOPQR", true, 152), drawn(false, TypedLines::Arrow{.x = 152})), "");
  // The last drawing left this false. It must be true before read(), after which R's cell stays
  // empty without any arrow.
  lines.arrowInText = true;
  lines.read();
  EXPECT_EQ(host::difference(expected("ABCDEFGHIJKLMNOPQ", false), drawn(true, {})), "");
}

}  // namespace render
