// Pictures and state: what reaches the pixels, compared with sums on plain pixels.
#include "graphics_fixture.hpp"

namespace host {
namespace {

// One drawing to be made twice: by Graphics, and by put() below as the picture to expect. The quad
// is in texels, x and y say where its corner lands, and a negative scale mirrors it about that
// corner.
struct Put {
  Quad quad;
  float x, y, sx = 1, sy = 1;
  Wrap wrap = Wrap::Clamp;
};

// Pixel by pixel: which texel lies under the centre. Half pixels belong to what is right and below.
void put(ImageData& target, const ImageData& image, const Put& p) {
  // % keeps the sign in C++, so a second round is needed for places left of the picture: −5 % 16
  // is −5, and (−5 + 16) % 16 gives 11.
  auto around = [&](int at, int size) { return p.wrap == Wrap::Repeat ? ((at % size) + size) % size : std::clamp(at, 0, size - 1); };
  for (int y = 0; y < target.height(); ++y)
    for (int x = 0; x < target.width(); ++x) {
      // Goes backwards from the pixel to the place in the quad. With x = 40 and sx = −2, pixel 39
      // gives .26 and pixel 24 gives 7.76, so eight texels fill columns 24 to 39 from right to
      // left.
      double u = (x + .5 - 1 / 64. - p.x) / p.sx, v = (y + .5 - 1 / 64. - p.y) / p.sy;
      // The limits are those of the quad, not of the image; a quad may reach past the image, and
      // the wrap then decides which texel is taken.
      if (u < 0 || v < 0 || u >= p.quad.w || v >= p.quad.h) continue;
      target.set(x, y,
                 image.at(around(int(std::floor(u + p.quad.x)), image.width()), around(int(std::floor(v + p.quad.y)), image.height())));
    }
}

}  // namespace

TEST_F(Drawn, PicturesShowTheTexelUnderEachPixelOnScreenAndCanvas) {
  const Put cases[] = {
      {{0, 0, 16, 12}, 3, 5},
      {{4, 2, 8, 8}, 1, 1, 3, 3},
      {{4, 2, 8, 8}, 40, 30, -2, 1},
      {{4, 2, 8, 8}, 2.5f, 3.5f},                   // half pixels
      {{4, 2, 8, 8}, 2.25f, 7.75f, 1.5f, 2.5f},     // fractions
      {{0, 0, 16, 12}, 7, 7, .5f, .5f},             // pixel centres between texels
      {{10, 8, 20, 16}, 5, 5},                      // past the edge: the edge goes on
      {{10, 8, 40, 30}, 5, 5, 1, 1, Wrap::Repeat},  // … or the picture starts again
      {{-5, -3, 40, 30}, 5.5f, 5, 1, 1, Wrap::Repeat},
      {{0, 7, 16, 1}, 0, 20, 4, 1},  // one row
  };
  ImageData data = chart(16, 12);
  Ref<Image> image = g.newImage(data);
  Ref<Canvas> canvas = g.newCanvas({.width = 64, .height = 48});
  ASSERT_TRUE(image && canvas);
  for (const Put& p : cases) {
    SCOPED_TRACE(testing::Message() << "case " << &p - cases);
    ImageData expected(64, 48, {0, 0, 0, 255});
    // The expected picture is worked out once a case and must hold for four drawings: on the
    // window and on the canvas, directly and through a batch.
    put(expected, data, p);
    image->setWrap(p.wrap);
    for (auto target : {Ref<Canvas>(), canvas}) {
      g.setTarget(target);
      g.clear({0, 0, 0, 1});
      g.draw(image, p.quad, p.x, p.y, {.sx = p.sx, .sy = p.sy});
      EXPECT_EQ(difference(expected, target ? canvas->read() : g.capture()), "");
      auto batch = make<SpriteBatch>(image, 1);
      // The scale goes into the sprite and the place into the draw call, so both routes together
      // must give what the direct draw gave.
      batch->add(p.quad, 0, 0, p.sx, p.sy);
      g.clear({0, 0, 0, 1});
      g.draw(batch, p.x, p.y);
      EXPECT_EQ(difference(expected, target ? canvas->read() : g.capture()), "") << "as a batch";
    }
  }
}

TEST_F(Drawn, BlendsAsTheTableSays) {
  // `color` gets the tinted source channel s, the source alpha a (already times the tint's alpha)
  // and the target channel d. Alpha has a formula of its own, because Add, for one, leaves the
  // target's alpha alone.
  struct Case {
    Blend blend;
    float (*color)(float s, float a, float d);
    float (*alpha)(float a, float d);
  };
  const Case cases[] = {
      {Blend::Alpha, [](float s, float a, float d) { return s * a + d * (1 - a); }, [](float a, float d) { return a + d * (1 - a); }},
      {Blend::AlphaPre, [](float s, float a, float d) { return s + d * (1 - a); }, [](float a, float d) { return a + d * (1 - a); }},
      {Blend::Add, [](float s, float a, float d) { return d + s * a; }, [](float, float d) { return d; }},
      {Blend::AddPre, [](float s, float, float d) { return d + s; }, [](float, float d) { return d; }},
      {Blend::Multiply, [](float s, float, float d) { return d * s; }, [](float a, float d) { return d * a; }},
      {Blend::Replace, [](float s, float, float) { return s; }, [](float a, float) { return a; }},
      {Blend::Erase, [](float, float a, float d) { return d * (1 - a); }, [](float a, float d) { return d * (1 - a); }},
  };
  // An alpha below 1 in the target lets the alpha formulas show; on an opaque one, several of them
  // would give the same result.
  const Color below{.8f, .4f, .2f, .6f};
  ImageData row(3, 1);
  // The alphas are 0, 127 and 255 (2 · 127 + 1): clear, half and solid.
  for (int x = 0; x < 3; ++x) row.set(x, 0, {255, 128, 40, uint8_t(x * 127 + x / 2)});
  Ref<Image> image = g.newImage(row);
  Ref<Canvas> canvas = g.newCanvas({.width = 3, .height = 1});
  g.setTarget(canvas);
  for (const Case& c : cases)
    for (Color tint : {Color{}, Color{1, .5f, 1, .5f}}) {
      g.clear(below);
      g.setBlend(c.blend);
      g.setColor(tint);
      g.draw(image, 0, 0);
      ImageData expected(3, 1);
      for (int x = 0; x < 3; ++x) {
        Color s = colorOf(row.at(x, 0));
        float a = s.a * tint.a;
        // Sums may pass 1, as red does with Add: .8 + 1 = 1.8. pixelOf clamps them, as the canvas
        // has to do.
        auto mixed = [&](float source, float target) { return c.color(source, a, target); };
        expected.set(
            x, 0, pixelOf({mixed(s.r * tint.r, below.r), mixed(s.g * tint.g, below.g), mixed(s.b * tint.b, below.b), c.alpha(a, below.a)}));
      }
      // The canvas holds `below` already rounded to bytes, so the mix may be off by one.
      EXPECT_EQ(difference(expected, canvas->read(), 1), "") << "blend " << int(c.blend);
    }
}

TEST_F(Drawn, ClipsNestAndIgnoreTheTransform) {
  ImageData expected(64, 48, {0, 0, 0, 255});
  // Columns 4–13 and rows 10–29 meet columns 8–37 and rows 5–19 in columns 8–13 and rows 10–19.
  // These are pixels of the window, whatever the scale and shift set below.
  for (int y = 10; y < 20; ++y)
    for (int x = 8; x < 14; ++x) expected.set(x, y, {255, 0, 0, 255});
  g.translate(3, 3);
  g.scale(2, 2);
  g.setScissor(Rect{4, 10, 10, 20});
  {
    SavedAll saved(g);
    g.intersectScissor({8, 5, 30, 15});
    g.setColor({1, 0, 0, 1});
    // Under the transform this reaches from −15 to 183, past the window on all sides, so the clip
    // alone shapes the result.
    g.rectangle(true, {-9, -9, 99, 99});
    g.intersectScissor({40, 5, 5, 15});  // nothing is left
    g.setColor({0, 1, 0, 1});
    g.rectangle(true, {-9, -9, 99, 99});
    // A clear obeys the clip too: with an empty one it must not leave any green.
    g.clear({0, 1, 0, 1});
  }
  // `saved` has gone out of scope, which brings back the clip from before the block, not the
  // narrower ones set inside it.
  EXPECT_EQ(g.scissor(), (Rect{4, 10, 10, 20}));
  EXPECT_EQ(difference(expected, g.capture()), "");
  // The clip may hang over the window's edge; what remains is columns 0 to 14 and rows 40 to 47.
  g.setScissor(Rect{-5, 40, 20, 100});
  g.clear({0, 0, 1, 1});
  for (int y = 40; y < 48; ++y)
    for (int x = 0; x < 15; ++x) expected.set(x, y, {0, 0, 255, 255});
  EXPECT_EQ(difference(expected, g.capture()), "");
}

TEST_F(Drawn, StateComesBackAfterAnError) {
  Ref<Canvas> canvas = g.newCanvas({.width = 8, .height = 8});
  auto shader = g.newShader("vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) { return vec4(1.0); }");
  ASSERT_TRUE(shader) << shader.error();
  g.translate(5, 6);
  // This entry belongs to the code outside the try block and has to survive it; the pop after the
  // catch takes it back.
  g.push();
  try {
    // Its destructor runs while the exception unwinds. It has to restore the transform and the
    // other state and also drop the push that is left open below.
    SavedAll saved(g);
    g.push();
    g.push();  // never closed
    g.pop();
    g.origin();
    g.setTarget(canvas);
    g.setScissor(Rect{1, 1, 1, 1});
    g.setColor({1, 0, 0, 1});
    g.setBlend(Blend::Add);
    g.setShader(*shader);
    g.setLineWidth(7);
    throw std::runtime_error("a hook failed");
  } catch (const std::runtime_error&) {
  }
  EXPECT_EQ(g.transformPoint(0, 0), std::pair(5.f, 6.f));
  // Moves away from (5, 6) first, so that the pop has something to bring back.
  g.origin();
  g.pop();
  EXPECT_EQ(g.transformPoint(0, 0), std::pair(5.f, 6.f));
  EXPECT_FALSE(g.target() || g.scissor() || g.shader());
  EXPECT_EQ(g.color(), Color{});
  EXPECT_EQ(g.blend(), Blend::Alpha);
  EXPECT_EQ(g.lineWidth(), 1);
  g.pushAll();
  g.setScissor(Rect{1, 1, 1, 1});
  // reset() drops the saved states along with the current one. The popAll after it finds nothing
  // to restore, which is why the point ends at (0, 0) and not at (5, 6).
  g.reset();
  g.popAll();
  EXPECT_FALSE(g.scissor());
  EXPECT_EQ(g.transformPoint(0, 0), std::pair(0.f, 0.f));
}

TEST_F(Drawn, TransformsFollowOneAnother) {
  g.translate(10, 20);
  g.scale(2, 3);
  g.rotate(std::acos(0.f));
  // The four numbers go by rows: 1 · 1 + 2 · 2 = 5 and 0 · 1 + 1 · 2 = 2. The step added last is
  // the first to act on a point.
  g.transform(1, 2, 0, 1);
  auto [x, y] = g.transformPoint(1, 2);  // (5, 2) → (−2, 5) → (−4, 15) → (6, 35)
  EXPECT_NEAR(x, 6, 1e-4);
  EXPECT_NEAR(y, 35, 1e-4);
}

TEST_F(Drawn, CanvasesKeepColoursExactlyAndNeverDrawIntoThemselves) {
  Ref<Canvas> canvas = g.newCanvas({.width = 32, .height = 2});
  EXPECT_EQ(difference(ImageData(32, 2), canvas->read()), "") << "starts transparent";
  // The shift stays in force when the target changes, so the rectangles drawn at y = 0 land in row
  // 1, which is the row read back.
  g.translate(0, 1);
  g.setTarget(canvas);
  // With Replace the alpha of the colour is stored as it is, and 0 in it does not wipe out the
  // red.
  g.setBlend(Blend::Replace);
  for (int c = 0; c < 32; ++c) {
    g.setColor({float(c) / 31, 0, 0, float(31 - c) / 31});
    g.rectangle(true, {float(c), 0, 1, 1});
  }
  ImageData row = canvas->read();
  // Steps of 1/31 must survive eight bits: 5/31 is stored as 41, and 41 · 31 / 255 = 4.98 rounds
  // to 5 again.
  for (int c = 0; c < 32; ++c) {
    EXPECT_EQ(std::lround(row.at(c, 1).r * 31 / 255.), c);
    EXPECT_EQ(std::lround(row.at(c, 1).a * 31 / 255.), 31 - c);
  }
  g.setColor({});
  // The canvas is its own target here, so the draw is left out and the pixels stay.
  g.draw(canvas, 0, 0);
  EXPECT_EQ(difference(row, canvas->read()), "");

  Ref<Canvas> sharp = g.newCanvas({.width = 10, .height = 5, .density = 2});
  g.setTarget(sharp);
  // Without this the shift by one unit would still apply, two pixels at this density.
  g.origin();
  g.rectangle(true, {.5f, 1, 1, 1});
  ImageData expected(20, 10);
  // At two pixels a unit, .5 to 1.5 across is columns 1 and 2, and 1 to 2 down is rows 2 and 3.
  for (auto [x, y] : {std::pair{1, 2}, {2, 2}, {1, 3}, {2, 3}}) expected.set(x, y, {255, 255, 255, 255});
  EXPECT_EQ(difference(expected, sharp->read()), "");
}

TEST_F(Drawn, EqualStateIsOneDrawCall) {
  Ref<Image> image = g.newImage(chart(16, 12)), other = g.newImage(chart(4, 4));
  // Counts the draw calls that `draw` adds to the running total.
  auto calls = [&](auto&& draw) {
    int before = g.stats().drawCalls;
    draw();
    return g.stats().drawCalls - before;
  };
  g.print("a line of text", 0, 0);  // makes the letters
  // Puts another picture in between, so that the first draw below has to open a call of its own.
  g.draw(other, 0, 0);
  EXPECT_EQ(calls([&] {
              for (int i = 0; i < 200; ++i) {
                // Transform, colour and part of the picture may differ from sprite to sprite
                // within a call, and setting the blend that is already set must not split it.
                Saved saved(g);
                g.translate(float(i), 0);
                g.setColor({1, 1, 1, float(i) / 200});
                g.setBlend(Blend::Alpha);
                g.draw(image, {float(i % 16), 0, 1, 12}, 0, 0);
              }
            }),
            1);
  EXPECT_EQ(calls([&] { g.print("a line of text", 0, 0); }), 1);
  // One call for `image`, then one more for each change: the picture, the blend, the clip and the
  // target.
  EXPECT_EQ(calls([&] {
              g.draw(image, 0, 0);
              g.draw(other, 0, 0);
              g.setBlend(Blend::Add);
              g.draw(other, 0, 0);
              g.setScissor(Rect{0, 0, 5, 5});
              g.draw(other, 0, 0);
              g.setTarget(g.newCanvas({.width = 4, .height = 4}));
              g.draw(other, 0, 0);
            }),
            5);
  auto shader = g.newShader("uniform float k; vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) { return color * k; }");
  ASSERT_TRUE(shader) << shader.error();
  g.setShader(*shader);
  EXPECT_EQ(calls([&] {
              // Sending a value that is already there keeps the call open; the step from 1 to 2
              // starts the second.
              for (float k : {1, 1, 1, 2, 2}) {
                EXPECT_TRUE((*shader)->send("k", {k}));
                g.draw(other, 0, 0);
              }
            }),
            2);
  EXPECT_EQ(g.stats().canvasSwitches, 1);
}

TEST_F(Drawn, ChangesNeverReachEarlierDrawings) {
  ImageData red(4, 4, {255, 0, 0, 255}), green(4, 4, {0, 255, 0, 255}), expected(64, 48, {0, 0, 0, 255});
  expected.paste(red, 0, 0, 0, 0, 4, 4);
  expected.paste(green, 4, 0, 0, 0, 4, 4);
  expected.paste(green, 8, 0, 0, 0, 4, 4);
  Ref<Image> image = g.newImage(red);
  g.draw(image, 0, 0);
  // The new pixels reach from −2 to 6 and hang over the 4 × 4 picture on all sides; the part
  // inside replaces it whole. The red square was drawn before and must stay red.
  image->replace(ImageData(9, 9, {0, 255, 0, 255}), -2, -2);
  g.draw(image, 4, 0);
  g.draw(g.newImage(green), 8, 0);  // the picture is released before the frame ends
  image->release();
  EXPECT_FALSE(image->alive());
  // A released image draws nothing, so columns 12 to 15 stay black, while its two earlier drawings
  // still appear.
  g.draw(image, 12, 0);
  EXPECT_EQ(difference(expected, g.capture()), "");
}

TEST_F(Drawn, BatchesGrowAndChangeSingleSprites) {
  ImageData data = chart(16, 12), expected(64, 48, {0, 0, 0, 255});
  auto batch = make<SpriteBatch>(g.newImage(data), 2);
  // Room was made for 2 sprites, so the batch has to grow on the way to 40. Numbers count from 1,
  // and sprite i + 1 stands in column i % 16 and row i / 16.
  for (int i = 0; i < 40; ++i) EXPECT_EQ(batch->add({float(i % 4) * 4, 0, 4, 4}, float(i % 16) * 4, float(i / 16) * 4), i + 1);
  g.draw(batch);
  batch->set(3, {0, 8, 4, 4}, 8, 0);
  // There is no sprite 41, so this must change nothing: no picture appears at (50, 40), and the
  // count stays 40.
  batch->set(41, {0, 0, 4, 4}, 50, 40);
  batch->set(40, {0, 0, 4, 4}, -1000, 0);
  g.clear({0, 0, 0, 1});
  g.draw(batch, 0, 8);
  // Goes up to 39 sprites, as the fortieth was moved out of sight. i == 2 is sprite 3 with its new
  // texels, and 8 is the height at which the batch is drawn.
  for (int i = 0; i < 39; ++i) expected.paste(data, i % 16 * 4, 8 + i / 16 * 4, i == 2 ? 0 : i % 4 * 4, i == 2 ? 8 : 0, 4, 4);
  EXPECT_EQ(difference(expected, g.capture()), "");
  EXPECT_EQ(batch->getCount(), 40);
  batch->clear();
  // After a clear the numbers start from 1 again.
  EXPECT_EQ(batch->add({0, 0, 1, 1}, 0, 0), 1);
}

TEST_F(Drawn, WhatCannotBeMadeIsNone) {
  EXPECT_FALSE(g.newCanvas({.width = 0, .height = 5}));
  EXPECT_FALSE(g.newCanvas({.width = g.maxTextureSize() + 1, .height = 5}));
  EXPECT_FALSE(g.newImage({}));
  auto shader = g.newShader("vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) {\n return oops; }");
  ASSERT_FALSE(shader);
  EXPECT_NE(shader.error().find("oops"), std::string::npos) << shader.error();
  EXPECT_NE(shader.error().find("0:2"), std::string::npos) << "lines count from the caller's first: " << shader.error();
  // Empty references are passed over, so a caller may draw what could not be made.
  g.draw(Ref<Image>(), 0, 0);
  g.draw(Ref<SpriteBatch>(), 0, 0);
}

}  // namespace host
