/*
 * Checks the typeface from text to pixels: how text becomes glyph codes, what bad tables lead to,
 * and what lands on the screen. The first tests need no graphics and look at codes and widths;
 * those on `Screen` draw through the theme or choose its frame. Pictures are compared with
 * `Paper`, which puts the same glyphs down by another way.
 */
#include "font_fixture.hpp"

namespace render {
namespace {

TEST(Font, CountsGlyphsNotBytesAndNeedsNoGraphics) {
  Played played;
  played.game->data->set("font", typefaceTable());
  Font& font = Theme::of(*played.game).font;
  auto codes = font.encode("Bob's é 7\f");
  // "'s" and the two bytes of "é" are one glyph each; the form feed is not in the table and
  // becomes '?'.
  EXPECT_EQ(std::vector<int>(codes.begin(), codes.end()), (std::vector<int>{'B', 'o', 'b', 's', 0x7F, 'e', 0x7F, '7', '?'}));
  std::string name = "Zoé's";
  auto spans = font.split(name);
  ASSERT_EQ(spans.size(), 4u);
  EXPECT_EQ(name.substr(spans[2].from, spans[2].to - spans[2].from), "é");
  // Only whole glyphs count: 31 pixels hold three, 32 hold four, and a negative width holds none.
  for (auto [pixels, fitting] : std::map<int, size_t>{{-1, 0}, {7, 0}, {8, 1}, {31, 3}, {32, 4}, {99, 4}})
    EXPECT_EQ(font.spansFitting(spans, pixels), fitting);
  EXPECT_EQ(font.draw("Zoé", 0, 0), 24);
  font.drawBox(0, 0, 20, 6);
}

TEST(Font, SurvivesATableThatIsNone) {
  Played played;
  for (Value bad : {Value(), Value(3), Value(table({{"chars", table({{"A", 999}, {"", 1}, {"B", "x"}})}, {"border", 7}, {"hud", 1}}))}) {
    played.game->data->set("font", bad);
    Theme& theme = Theme::of(*played.game);
    // The table was exchanged, so the theme has to read it again.
    theme.load();
    EXPECT_EQ(theme.font.encode("A")[0], Font::BLANK);
    EXPECT_EQ(theme.font.border().tl, Font::BLANK);
  }
}

TEST_F(Screen, DrawsGlyphsInTheColourInForceAndCodesInBlack) {
  Theme& theme = Theme::of(game);
  struct Drawn : core::ScreenState {
    Theme& theme;
    explicit Drawn(Theme& theme) : theme(theme) {}
    void draw() override {
      host::Graphics& g = *theme.graphics;
      theme.font.drawBox(1, 1, 6, 4);
      g.setColor({1, 0, 0});
      EXPECT_EQ(theme.font.draw("Red", 16, 16), 24);
      theme.font.drawCode('B', 40, 16);
      EXPECT_EQ(g.color(), (host::Color{1, 0, 0}));
      theme.font.drawCode('B', 100, 100);  // what lies below shows through
    }
  };
  game.stack->push(make<Drawn>(theme));
  paper.box(1, 1, 6, 4);
  paper.text("Red", 16, 16);
  // The paper's glyphs are black, so the ink of the word is turned red here, before the black 'B'
  // is added beside it.
  for (int y = 16; y < 24; ++y)
    for (int x = 16; x < 40; ++x)
      if (paper.image.at(x, y).r == 0) paper.image.set(x, y, {255, 0, 0, 255});
  paper.code('B', 40, 16);
  paper.code('B', 100, 100);
  EXPECT_EQ(host::difference(paper.image, shot("font")), "");
}

TEST_F(Screen, FramesComeFromTheTableOfTheirOption) {
  auto frames = list({table(), table({{"tl", 'A'}, {"h", 'B'}, {"tr", 'C'}, {"v", 'D'}, {"bl", 'E'}, {"br", 300}})});
  game.data->get("font").table()->set("frames", frames);
  Theme& theme = Theme::of(game);
  theme.load();
  // Frames count from 1, so 2 is the one with letters. Its 300 is held to 255, and an option
  // beyond the list falls back to the font's own border.
  theme.applyOptions(table({{"frame", 2}}));
  EXPECT_EQ(theme.font.border().tl, 'A');
  EXPECT_EQ(theme.font.border().br, 255);
  theme.applyOptions(table({{"frame", 9}}));
  EXPECT_EQ(theme.font.border().tl, 0x80);
}

}  // namespace
}  // namespace render
