// Triangles in three dimensions: what stands in front, and where it lies on a canvas.
#include "graphics_fixture.hpp"

namespace host {
namespace {

// A square that lies back: far at its top (−1), near at its bottom (+1). `extra` moves it sideways, in px.
constexpr std::string_view SLANTED = R"(
#ifdef VERTEX
layout(location = 3) in vec2 extra;
uniform mat4 view;
vec4 position(vec4 clip, vec4 vertex) { return view * (vertex + vec4(extra, 0.0, 0.0)); }
#else
vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel) { return texture(image, uv) * color; }
#endif
)";

// SetUp puts the slanted shader, the canvas and its depth buffer in place, so a test can draw at
// once. The matrix takes pixel 0 to −1 and pixel 16 to 1 (16 · 2/16 − 1) and leaves z alone, so
// the z given to square() is what the depth test compares.
struct MeshTest : Drawn {
  static constexpr int SIZE = 16;
  Ref<Canvas> canvas = g.newCanvas({.width = SIZE, .height = SIZE});
  Ref<DepthBuffer> depth = g.newDepthBuffer(SIZE, SIZE);
  Ref<Shader> shader = *g.newShader(SLANTED);
  ImageData dot{1, 1, {255, 255, 255, 255}};
  Ref<Image> white = g.newImage(dot);

  void SetUp() override {
    Drawn::SetUp();
    ASSERT_TRUE(canvas && depth && shader && white);
    // px → clip, rows first; z as it is.
    shader->send("view", {2.f / SIZE, 0, 0, -1, 0, 2.f / SIZE, 0, -1, 0, 0, 1, 0, 0, 0, 0, 1});
    g.setShader(shader);
    g.setTarget(canvas, depth);
    g.clear({0, 0, 0, 1});
  }
  // Covers the whole canvas unless `aside` shifts it. The shift travels in the vertex as `extra`
  // and is added in the shader, before the matrix, so it counts in pixels.
  Ref<Mesh> square(float top, float bottom, Pixel c, float aside = 0) {
    Ref<Mesh> mesh = g.newMesh(4);
    const float s = SIZE;
    const MeshVertex corners[] = {{0, 0, top, 0, 0, aside, 0, c.r, c.g, c.b, c.a},
                                  {s, 0, top, 1, 0, aside, 0, c.r, c.g, c.b, c.a},
                                  {s, s, bottom, 1, 1, aside, 0, c.r, c.g, c.b, c.a},
                                  {0, s, bottom, 0, 1, aside, 0, c.r, c.g, c.b, c.a}};
    // Two triangles that share the diagonal from corner 0 to corner 2.
    const uint32_t triangles[] = {0, 1, 2, 0, 2, 3};
    mesh->setVertices(0, corners);
    mesh->setIndices(triangles);
    return mesh;
  }
  ImageData halves(Pixel above, Pixel below) {
    ImageData both(SIZE, SIZE, above);
    for (int y = SIZE / 2; y < SIZE; ++y) std::fill_n(both.row(y), SIZE, below);
    return both;
  }
};

constexpr Pixel RED{255, 0, 0, 255}, BLUE{0, 0, 255, 255}, GREEN{0, 255, 0, 255};
constexpr DepthTest SOLID{DepthTest::Show::NearOrEqual, true};

}  // namespace

TEST_F(MeshTest, WhatIsNearerCoversTheRestInAnyOrder) {
  // The two planes cross at half height, between pixel centres: row 7 of the leaning one lies at
  // .5 − 7.5/16 = .03, behind the blue 0, and row 8 at −.03, in front of it. No pixel is a tie, so
  // the order cannot matter.
  auto leaning = square(.5f, -.5f, RED), upright = square(0, 0, BLUE);
  for (bool first : {true, false}) {
    g.clear({0, 0, 0, 1});
    g.draw(first ? leaning : upright, white, SOLID);
    g.draw(first ? upright : leaning, white, SOLID);
    EXPECT_EQ(difference(halves(BLUE, RED), canvas->read()), "");
  }
  // The depth left by the loop is 0 in the upper half and below 0 in the lower one, so .25 is
  // hidden everywhere and Behind shows it on the whole canvas.
  auto behind = square(.25f, .25f, GREEN);
  g.draw(behind, white, {DepthTest::Show::Behind});  // only what something else hides
  EXPECT_EQ(difference(ImageData(SIZE, SIZE, GREEN), canvas->read()), "");
  g.clear({0, 0, 0, 1});
  behind->setIndices({});  // no triangle is left
  g.draw(behind, white);
  EXPECT_EQ(difference(ImageData(SIZE, SIZE, {0, 0, 0, 255}), canvas->read()), "");
}

TEST_F(MeshTest, FlatPicturesKnowNoDistance) {
  // −1 is the near end of the clip range. The rectangle drawn next must cover it all the same,
  // which it could not do if it were tested against this depth.
  g.draw(square(-1, -1, RED), white, SOLID);
  g.setShader(nullptr);
  g.setColor({0, 0, 1, 1});
  g.rectangle(true, {0, float(SIZE) / 2, float(SIZE), float(SIZE) / 2});
  EXPECT_EQ(difference(halves(RED, BLUE), canvas->read()), "");
  g.setColor({});
  g.setTarget(canvas);  // without depth the last one wins
  g.setShader(shader);
  g.draw(square(1, 1, GREEN), white, SOLID);
  EXPECT_EQ(difference(ImageData(SIZE, SIZE, GREEN), canvas->read()), "");
}

TEST_F(MeshTest, OneDepthServesManyCanvasesAndTheirShadersOwnNumbers) {
  auto other = g.newCanvas({.width = SIZE, .height = SIZE});
  g.draw(square(0, 0, RED), white, SOLID);
  g.setTarget(other, depth);
  // This clear has to empty the shared depth as well: the red square left 0 there, and the blue
  // one at .5 would stay hidden.
  g.clear({0, 0, 0, 1});
  g.draw(square(.5f, .5f, BLUE, SIZE / 2), white, SOLID);
  EXPECT_EQ(difference(ImageData(SIZE, SIZE, RED), canvas->read()), "");
  // Moved by 8 pixels, the square begins at column 8, so column 7 keeps the cleared black.
  EXPECT_EQ(other->read().at(SIZE / 2 - 1, 3), (Pixel{0, 0, 0, 255}));
  EXPECT_EQ(other->read().at(SIZE / 2, 3), BLUE);
  depth->release();  // everything draws nothing, and nothing fails
  g.draw(square(0, 0, GREEN), white, SOLID);
  EXPECT_EQ(difference(ImageData(SIZE, SIZE, RED), canvas->read()), "");
}

}  // namespace host
