// Measures need no window.
#include "graphics_fixture.hpp"

namespace host {

TEST(Font, MeasuresAndWraps) {
  Ref<Font> font = *Font::make({}, {.size = 14});
  float letter = font->width("n");
  EXPECT_GT(letter, 5);
  // The comparison is exact, so the advance of a letter must not depend on its neighbours or be
  // rounded along the line.
  EXPECT_EQ(font->width("nnnn"), 4 * letter);
  EXPECT_EQ(font->width("nn\nnnn\nn"), 3 * letter) << "the widest line";
  EXPECT_GE(font->height(), 14);
  EXPECT_EQ(font->width(""), 0);

  using Lines = std::vector<std::string>;
  // Room for five letters and one and a half spaces. "nn nn" needs four letters and a space and
  // fits; adding " nnn" makes seven letters and breaks the line.
  float five = 5 * letter + font->width(" ") * 1.5f;
  EXPECT_EQ(font->wrap("nn nn nnn nnnnn", five), (Lines{"nn nn", "nnn", "nnnnn"}));
  // The spaces at a break vanish, but the one that ends the text stays, and two line breaks in a
  // row leave an empty line.
  EXPECT_EQ(font->wrap("nn\n\nnn   nnnn ", five), (Lines{"nn", "", "nn", "nnnn "}));
  EXPECT_EQ(font->wrap("nnnnnnnn n", 3 * letter), (Lines{"nnn", "nnn", "nn", "n"})) << "words too long are cut";
  EXPECT_EQ(font->wrap("nö", 1), (Lines{"n", "ö"})) << "a line holds a letter at least";
}

TEST(Font, BrokenTextShowsReplacementSigns) {
  Ref<Font> font = *Font::make({}, {});
  float sign = font->width("\uFFFD");
  EXPECT_GT(sign, 0);
  for (std::string_view broken : {"\xFF", "\xC3", "\x80", "\xC0", "\xE2"}) EXPECT_EQ(font->width(broken), sign);
  // A sequence cut short gives a sign for each of its two bytes, and the letter after it is still
  // read.
  EXPECT_EQ(font->width("\xE2\x82n"), 2 * sign + font->width("n"));
  EXPECT_EQ(font->width("\xED\xA0\x80"), 3 * sign) << "half a surrogate pair";
  EXPECT_FALSE(Font::make("no font", {}));
}

TEST_F(Drawn, TextStandsInItsBoxAndScales) {
  for (bool mono : {false, true}) {
    Ref<Font> font = *Font::make({}, {.size = 16, .mono = mono, .linear = !mono});
    g.setFont(font);
    g.clear({0, 0, 0, 1});
    g.setColor({0, 1, 0, 1});
    g.printf("Hg", 0, 10, 64, Align::Right);
    ImageData drawn = g.capture();
    // The bounds start inside out, so the first lit pixel sets them and an empty picture fails the
    // checks below.
    int left = 64, right = 0, top = 48, bottom = 0, between = 0;
    for (int y = 0; y < 48; ++y)
      for (int x = 0; x < 64; ++x) {
        Pixel p = drawn.at(x, y);
        EXPECT_TRUE(p.r == 0 && p.b == 0);
        between += p.g > 0 && p.g < 255;
        if (p.g < 128) continue;
        left = std::min(left, x);
        right = std::max(right, x);
        top = std::min(top, y);
        bottom = std::max(bottom, y);
      }
    EXPECT_NEAR(left, 64 - font->width("Hg"), 2);
    EXPECT_NEAR(right, 63, 2);
    EXPECT_GE(top, 10);
    EXPECT_LT(bottom, 10 + font->height());
    EXPECT_NEAR(bottom - top + 1, 16, 2) << "from the top of H to the foot of g";
    EXPECT_EQ(between == 0, mono) << "hard edges";
  }
  // Made for two px a unit, drawn at half the size: the same letters.
  g.setColor({});
  ImageData pictures[2];
  for (int density : {1, 2}) {
    // 24 × 1 and 12 × 2 both ask for letters of 24 pixels; the factor given to print makes up for
    // the halved size.
    g.setFont(*Font::make({}, {.size = 24.f / float(density), .density = float(density)}));
    g.clear({0, 0, 0, 1});
    g.print("Ab", 2, 2, float(density));
    pictures[density - 1] = g.capture();
  }
  EXPECT_EQ(difference(pictures[0], pictures[1], 8), "");
}

}  // namespace host
