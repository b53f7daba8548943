// The shared shaders, texel by texel against their plain C++ counterparts.
#include "graphics_fixture.hpp"
#include "host/shaders.hpp"

namespace host {

// Holds a shader against a C++ function that should give the same colours. compare() makes the
// shader, lets `send` fill its uniforms, draws a row of texels with two tints and works out the
// expected row with `plain`.
class Shaders : public Drawn {
 protected:
  // 256 texels with every value of the first channel, drawn through `source`.
  void compare(std::string_view source, const std::function<void(Shader&)>& send, const std::function<Color(Color, Color)>& plain) {
    auto shader = g.newShader(source);
    ASSERT_TRUE(shader) << shader.error();
    send(**shader);
    ImageData data(256, 1);
    // Red runs through 0 to 255, green wraps round at 256, and alpha takes the values 0, 127 and
    // 254.
    for (int x = 0; x < 256; ++x) data.set(x, 0, {uint8_t(x), uint8_t(x * 7), uint8_t(255 - x), uint8_t(x % 3 * 127)});
    Ref<Canvas> canvas = g.newCanvas({.width = 256, .height = 1});
    g.setTarget(canvas);
    g.setShader(*shader);
    // Replace keeps the shader's own output in the canvas, alpha included; another blend would mix
    // in what lies below.
    g.setBlend(Blend::Replace);
    for (Color tint : {Color{}, Color{.5f, .8f, .25f, .75f}}) {
      g.setColor(tint);
      g.draw(g.newImage(data), 0, 0);
      ImageData expected(256, 1);
      for (int x = 0; x < 256; ++x) expected.set(x, 0, pixelOf(plain(colorOf(data.at(x, 0)), tint)));
      // Without a tint the bytes must match exactly; with one, rounding may shift a channel by
      // one.
      EXPECT_EQ(difference(expected, canvas->read(), tint == Color{} ? 0 : 1), "");
    }
  }
};

TEST_F(Shaders, ShadeTurnsGreysIntoFourColours) {
  std::array<Color, 4> colors{{{1, 31 / 31.f, 26 / 31.f}, {20 / 31.f, 10 / 31.f, 0}, {10 / 31.f, 5 / 31.f, 15 / 31.f}, {0, 0, 2 / 31.f}}};
  compare(
      shaders::SHADE,
      [&](Shader& shader) {
        for (int i = 0; i < 4; ++i) EXPECT_TRUE(shader.send("c" + std::to_string(i), {colors[i].r, colors[i].g, colors[i].b, 1}));
      },
      [&](Color texel, Color tint) { return shaders::shade(texel, tint, colors); });
}

TEST_F(Shaders, PaletteTakesTheFirstChannelAsAPlace) {
  std::array<Color, 16> colors;
  // Blue jumps about, as in 6 · 6 % 32 = 4, so a neighbouring entry taken by mistake shows up.
  // Entry 0 is the transparent one.
  for (int i = 0; i < 16; ++i) colors[i] = {float(i * 2) / 31, float(31 - i) / 31, float(i * i % 32) / 31, i ? 1.f : 0.f};
  // The palette goes over as 16 × 4 floats read from the first red onwards, which needs Color to
  // be four floats in a row without gaps.
  compare(
      shaders::PALETTE, [&](Shader& shader) { EXPECT_TRUE(shader.send("pal", std::span(&colors[0].r, 64))); },
      [&](Color texel, Color tint) { return shaders::palette(texel, tint, colors); });
}

TEST_F(Shaders, BlendMovesInWhole31sts) {
  for (float coeff : {0, 5, 16})
    for (bool first : {false, true})
      compare(
          shaders::BLEND,
          [&](Shader& shader) {
            // The step and the target colour are plain whole numbers on the scale of 31, not
            // fractions of one.
            shader.send("coeff", {coeff});
            shader.send("target", {31, 0, 12});
            shader.send("first", {float(first)});
          },
          [&](Color texel, Color tint) {
            return shaders::blend(texel, tint, coeff, {31, 0, 12}, first);
          });
}

TEST_F(Shaders, TiltShowsTheTexelThatLiesThere) {
  auto shader = g.newShader(shaders::TILT);
  ASSERT_TRUE(shader) << shader.error();
  ImageData flat(64, 48);
  // 63 · 4 = 252 and 47 · 5 = 235 still fit in a byte, so the colour of a texel tells its place.
  for (int y = 0; y < 48; ++y)
    for (int x = 0; x < 64; ++x) flat.set(x, y, {uint8_t(x * 4), uint8_t(y * 5), 0, 255});
  float angle = .6f;
  (*shader)->send("size", {64, 48});
  (*shader)->send("angle", {angle});
  g.setShader(*shader);
  g.draw(g.newImage(flat), 0, 0);
  ImageData drawn = g.capture();
  int outside = 0;
  for (int y = 0; y < 48; ++y)
    for (int x = 0; x < 64; ++x) {
      // A centre within a hair of a texel's edge may fall on either side.
      bool found = false;
      for (float off : {-.001f, .001f}) {
        // .484375 is half a pixel less 1/64, the same sampling point that the other picture tests
        // use.
        auto [u, v] = shaders::tilt(float(x) + .484375f + off, float(y) + .484375f + off, 64, 48, angle);
        Pixel expected = flat.at(int(u), int(v));
        // What lies outside the picture shows the window's opaque black, so alpha is set to match
        // that.
        expected.a = 255;
        found |= expected == drawn.at(x, y);
      }
      EXPECT_TRUE(found) << x << ", " << y;
      outside += drawn.at(x, y) == Pixel{0, 0, 0, 255};
    }
  // Enough black must remain around the tilted picture; one that was drawn flat would fill the
  // window.
  EXPECT_GT(outside, 200);
  // Where the renderer stands people upright: forwards, then back again.
  float u = 20 - 32, v = 40 - 24, far = 128, s = far / (far - v * std::sin(angle));
  // Texel (20, 40) lies 12 left of the centre and 16 below it. With s ≈ 1.076 it lands near (19.1,
  // 38.2), and tilt has to lead back to the whole numbers. The .01 keeps rounding from ending in
  // the texel before.
  EXPECT_EQ(shaders::tilt(32 + u * s + .01f, 24 + v * std::cos(angle) * s + .01f, 64, 48, angle), std::pair(20.f, 40.f));
}

TEST_F(Shaders, TexturesPixelPlacesAndOwnVertexStage) {
  auto shader = g.newShader(R"(
uniform sampler2D other;
uniform mat4 turn;
#ifdef VERTEX
vec4 position(vec4 clip, vec4 vertex) { return turn * clip; }
#else
vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) {
  return vec4(texelFetch(other, ivec2(1, 0), 0).r, floor(pixel) / 255.0, 1.0);
}
#endif
)");
  ASSERT_TRUE(shader) << shader.error();
  ImageData data(2, 1);
  data.set(1, 0, {200, 0, 0, 255});
  Ref<Canvas> canvas = g.newCanvas({.width = 64, .height = 48});
  Ref<Surface> other = g.newImage(data);
  EXPECT_TRUE((*shader)->send("other", other));
  EXPECT_FALSE((*shader)->has("missing"));
  EXPECT_FALSE((*shader)->send("missing", {1}));
  // By rows: one pixel to the right.
  EXPECT_TRUE((*shader)->send("turn", {1, 0, 0, 2 / 64.f, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}));
  // Clip space is 2 wide, so 2/64 moves the rectangle from columns 5–8 to 6–9. Red comes from
  // texel 1 of `other`; green and blue are the pixel's place in the target, counted from the top
  // left after the move.
  ImageData expected(64, 48, {0, 0, 0, 255});
  for (int y = 3; y < 7; ++y)
    for (int x = 6; x < 10; ++x) expected.set(x, y, {200, uint8_t(x), uint8_t(y), 255});
  g.setShader(*shader);
  for (auto target : {Ref<Canvas>(), canvas}) {
    g.setTarget(target);
    g.clear({0, 0, 0, 1});
    g.rectangle(true, {5, 3, 4, 4});
    EXPECT_EQ(difference(expected, target ? canvas->read() : g.capture()), "");
  }
  (*shader)->send("other", canvas);  // reading what is drawn on
  // The canvas is still the target from the last round. A shader that would read it draws nothing,
  // and the earlier picture stays.
  g.rectangle(true, {20, 20, 9, 9});
  EXPECT_EQ(difference(expected, canvas->read()), "");
}

}  // namespace host
