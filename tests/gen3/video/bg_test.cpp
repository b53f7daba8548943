// Layers of pictures and the effects of `Fx`, to the pixel.
#include "gen3/video/bg.hpp"

#include "host/graphics_fixture.hpp"

namespace gen3 {

using host::ImageData;
using host::Pixel;

// Draws layers through `Bg` onto a canvas of 240 by 160 and compares the pixels with values worked
// out in the tests by plain integer arithmetic. Each test sets up its layers and then calls drawn,
// which clears the canvas, flushes them and reads the picture back. The expected images start as
// opaque black to match that clearing, so a pixel drawn where nothing belongs is found as well.
// The tests go from placing and ordering to colour effects and blending.
class Layers : public host::Drawn {
 protected:
  Ref<host::Canvas> canvas = g.newCanvas({.width = 240, .height = 160});
  Ref<host::Image> picture = g.newImage(host::chart(16, 12));
  Fx fx{&g};
  Bg bg{fx};

  ImageData drawn() {
    g.setTarget(canvas);
    g.clear({0, 0, 0, 1});
    bg.flushAll();
    g.setTarget(nullptr);
    return canvas->read();
  }
};

TEST_F(Layers, ScrollAndRepeat) {
  struct Case {
    const char* what;
    double scrollX, scrollY;
    float offsetX, offsetY, wrapW, wrapH;
    std::optional<host::Rect> clip = {};
  } cases[] = {
      {"one and a half px", 1.5, -.5, 0, 0, 0, 0},
      {"across and down", 10, 3, 0, 0, 16, 12},
      {"across only, with gaps", -20, 0, 5, 30, 40, 0},
      {"down only, far off", 0, 10007, 9, 0, 0, 12},
      {"clipped", 0, 0, 0, 0, 16, 12, host::Rect{20, 30, 40, 50}},
      {"clipped to nothing", 0, 0, 0, 0, 16, 12, host::Rect{20, 30, 0, 50}},
  };
  for (const Case& c : cases) {
    // Drops the settings of the case before, so that each case stands alone.
    bg.reset();
    bg.setImage(2, picture);
    bg.show(2);
    bg.setScrollPx(2, c.scrollX, c.scrollY);
    bg.setOffset(2, c.offsetX, c.offsetY);
    bg.setWrap(2, c.wrapW, c.wrapH);
    bg.setClip(2, c.clip);
    ImageData expected(240, 160, {0, 0, 0, 255});
    for (int y = 0; y < 160; ++y)
      for (int x = 0; x < 240; ++x) {
        // The clip is in screen pixels and excludes its far edge: {20, 30, 40, 50} covers x 20 to
        // 59 and y 30 to 79. A width of 0 covers nothing.
        if (c.clip && !(x >= c.clip->x && x < c.clip->x + c.clip->w && y >= c.clip->y && y < c.clip->y + c.clip->h)) continue;
        // Scrolling rounds down, not towards zero: -0.5 becomes -1, so the picture begins at y =
        // 1.
        int u = x - int(c.offsetX) + int(std::floor(c.scrollX)), v = y - int(c.offsetY) + int(std::floor(c.scrollY));
        // % keeps the sign in C++, hence the second step. In the case with gaps, x = 0 gives 0 - 5
        // - 20 = -25, which becomes 15, the picture's last column.
        if (c.wrapW > 0) u = (u % int(c.wrapW) + int(c.wrapW)) % int(c.wrapW);
        if (c.wrapH > 0) v = (v % int(c.wrapH) + int(c.wrapH)) % int(c.wrapH);
        // A wrap wider than the picture leaves a gap: with 40, columns 16 to 39 of each repeat
        // stay black.
        if (u >= 0 && v >= 0 && u < 16 && v < 12) expected.set(x, y, host::chart(16, 12).at(u, v));
      }
    EXPECT_EQ(difference(expected, drawn()), "") << c.what;
  }
}

TEST_F(Layers, LieByPriorityThenNumber) {
  const host::Color colors[] = {{1, 0, 0, 1}, {0, 1, 0, 1}, {0, 0, 1, 1}};
  const Bg::Template templates[] = {{0, 2, true}, {1, 1, true}, {2, 1, true}, {3, 5, true}, {7, 0, true}};
  bg.initFromTemplates(templates);
  // The templates ask for visible layers, but none has a picture yet. Layer 7 does not exist and
  // is ignored.
  EXPECT_FALSE(bg.hasVisible());
  for (int i = 0; i < 4; ++i) bg.setImage(i, g.newImage(ImageData(4, 4, host::pixelOf(colors[i % 3]))));
  // Layers 1 and 2 share priority 1, and the lower number lies on top.
  EXPECT_EQ(drawn().at(0, 0), host::pixelOf(colors[1]));
  bg.hide(1);
  EXPECT_EQ(drawn().at(0, 0), host::pixelOf(colors[2]));
  bg.setPriority(0, -3);
  EXPECT_EQ(drawn().at(0, 0), host::pixelOf(colors[0]));
  // The amounts are 256ths of a pixel: 384 is 1.5, and adding it twice gives 3. Rounding each step
  // would miss that.
  bg.changeBgX(0, 384, Bg::COORD_ADD);
  bg.changeBgX(0, 384, Bg::COORD_ADD);
  EXPECT_EQ(bg.get(0)->scrollX, 3);
  // Layer 0 is 4 pixels wide and scrolled by 3, so it covers only x = 0 and layer 2 shows beside
  // it.
  EXPECT_EQ(drawn().at(1, 0), host::pixelOf(colors[2]));
}

// What the palette's colours would have become, in 31sts.
static std::array<int, 3> faded(std::array<int, 3> c, const FxParams& fx, int x, int y) {
  if (fx.gray) {
    // The weights add up to 256. Pure red gives 76 * 31 / 256 = 9, which the next line turns into
    // 5.
    int level = std::min((76 * c[0] + 151 * c[1] + 29 * c[2]) / 256, 31);
    c.fill(level >= 30 ? 31 : level >= 25 ? 27 : level >= 20 ? 21 : level >= 15 ? 16 : level >= 10 ? 11 : level >= 5 ? 5 : 0);
  }
  int coeff = int(fx.bldy);
  // The band replaces `bldy`: at 50 the strength is 15 on row 50, 5 on row 60, and 0 from 15 rows
  // away.
  if (fx.band) coeff = std::max(0, 15 - std::abs(y - *fx.band));
  // The 8 by 2 shape is stretched to 8 by 40 at x = 10, so its opaque quarter covers x 10 to 13
  // and y 20 to 39. Its own strength applies there.
  if (fx.objWin && x >= 10 && x < 14 && y >= 20 && y < 40) coeff = int(fx.objWin->bldy);
  for (size_t i = 0; i < 3; ++i) {
    // The shift rounds down for negative differences, where a division would not: from 31 towards
    // 0 with y = 5 it is -155 >> 4 = -10, giving 21 and not 22. The brightening follows and works
    // on this result.
    c[i] += ((int(fx.color[i]) - c[i]) * int(fx.y)) >> 4;
    c[i] += (31 - c[i]) * coeff / 16;
  }
  return c;
}

TEST_F(Layers, FadeAsTheirPaletteWould) {
  constexpr int W = 32, H = 70;
  ImageData data(W, H), window(8, 2);
  auto five = [](int x, int y) { return std::array{x, (x * 7 + y) % 32, (y * 3) % 32}; };
  // Stretches 0 to 31 over 0 to 255, so that 31 becomes full 255.
  auto wide = [](int c) { return uint8_t(std::lround(float(c) * 255 / 31)); };
  for (int y = 0; y < H; ++y)
    for (int x = 0; x < W; ++x)
      data.set(x, y, {wide(five(x, y)[0]), wide(five(x, y)[1]), wide(five(x, y)[2]), uint8_t(x == 3 ? 100 : 255)});
  for (int x = 0; x < 4; ++x) window.set(x, 1, {0, 0, 0, 255});
  const FxParams::ObjWin shape{g.newImage(window), 10, 0, 8, 40, 12};  // the lower left quarter of its shape is opaque
  const FxParams cases[] = {
      {.y = 5, .color = {31, 0, 12}}, {.gray = true}, {.y = 3, .gray = true, .bldy = 7}, {.bldy = 9, .band = 50},
      {.bldy = 2, .objWin = shape},
  };
  bg.setImage(0, g.newImage(data));
  bg.show(0);
  for (const FxParams& c : cases) {
    bg.setFx(0, c);
    ImageData expected(240, 160, {0, 0, 0, 255});
    for (int y = 0; y < H; ++y)
      for (int x = 0; x < W; ++x) {
        if (x == 3) continue;  // less than half opaque
        auto [r, green, b] = faded(five(x, y), c, x, y);
        expected.set(x, y, {wide(r), wide(green), wide(b), 255});
      }
    EXPECT_EQ(difference(expected, drawn()), "") << "case " << &c - cases;
  }
}

TEST_F(Layers, BlendWithWhatLiesBelow) {
  bg.setImage(1, g.newImage(ImageData(4, 4, {200, 100, 0, 255})));
  bg.setImage(0, g.newImage(ImageData(2, 4, {255, 255, 99, 255})));  // 31, 31, 12
  bg.show(0);
  bg.show(1);
  bg.setBlend(0, BlendParams{8, 8});
  ImageData half = drawn();
  // Half of each colour: red is (255 + 200) / 2 = 227.5. A difference of 1 is allowed for
  // rounding.
  EXPECT_EQ(difference(ImageData(1, 1, {228, 178, 49, 255}), ImageData(1, 1, half.at(0, 0)), 1), "");
  // The upper picture is only 2 pixels wide; beside it the lower one keeps its full colour.
  EXPECT_EQ(half.at(2, 0), (Pixel{200, 100, 0, 255}));
  // The weights add up to more than 16, and the sum must stop at 255 instead of wrapping round.
  bg.setBlend(0, BlendParams{16, 99});
  EXPECT_EQ(drawn().at(0, 0), (Pixel{255, 255, 99, 255}));
  // Drawing must leave the usual blend mode and no shader behind, or whatever is drawn next would
  // be affected.
  EXPECT_EQ(g.blend(), host::Blend::Alpha);
  EXPECT_FALSE(g.shader());
}

}  // namespace gen3
