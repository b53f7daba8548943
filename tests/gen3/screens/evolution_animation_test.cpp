// Two forms in one light: which one is visible, and how white it has become.
#include "gen3/screens/evolution_animation.hpp"

#include "host/files.hpp"
#include "host/graphics_fixture.hpp"
#include "tests_support.hpp"

namespace gen3 {
namespace {

struct EvolutionAnimationTest : host::Drawn {
  tests::Bench bench;
  std::optional<render::Assets> assets;

  EvolutionAnimationTest() {
    // A picture that can't be read becomes an empty file here, and would show up later as a
    // failing draw.
    for (const char* name : {"assets/evolution/light.png", "assets/evolution/sparks.png"})
      bench.cache.files[name] = host::NativeFiles::read(name).value_or("");
    assets.emplace(bench.services(), &g);
  }
  host::ImageData frame(EvolutionAnimation& light) {
    const Ref<host::Canvas> canvas = g.newCanvas({.width = 240, .height = 160});
    g.setTarget(canvas);
    EXPECT_TRUE(light.draw());
    // The pixels are read before the target is reset, and the copy outlives the canvas.
    host::ImageData taken = canvas->read();
    g.setTarget(nullptr);
    return taken;
  }
};

TEST_F(EvolutionAnimationTest, BothFormsAlternateUntilTheyAreWhite) {
  const host::ImageData red(64, 64, {255, 0, 0, 255}), blue(64, 64, {0, 0, 255, 255});
  EvolutionAnimation light(*assets, red, blue);
  EXPECT_FALSE(light.draw()) << "it has not begun";
  std::vector<host::Pixel> middles;
  for (int step = 1; step <= 240; ++step) {
    light.step();
    // These four steps become middles[0] to middles[3]. Step 8 is still mostly red, step 40 shows
    // blue with red mixed in on its way to white, and step 239 is pure white. Step 130 is checked
    // only around the edges.
    if (step != 8 && step != 40 && step != 130 && step != 239) continue;
    const host::ImageData picture = frame(light);
    middles.push_back(picture.at(120, 60));
    EXPECT_EQ(picture.at(2, 2), picture.at(237, 2)) << "all around it is dark";
    EXPECT_EQ(picture.at(5, 66), picture.at(2, 2)) << "the light trembles, but stays where it is";
  }
  EXPECT_EQ(middles[0].r, 255);
  EXPECT_EQ(middles[0].b, middles[0].g);
  EXPECT_LT(middles[0].g, 40);
  EXPECT_EQ(middles[1].b, 255);
  EXPECT_GT(middles[1].r, 60);
  EXPECT_EQ(middles[3], (host::Pixel{255, 255, 255, 255}));
}

TEST_F(EvolutionAnimationTest, RefusesPicturesWithTooManyColours) {
  EvolutionAnimation light(*assets, host::chart(64, 64), host::ImageData(64, 64));
  // Before its first step draw() returns false anyway, so without this line the refusal would
  // prove nothing about the colours.
  light.step();
  EXPECT_FALSE(light.draw());
}

}  // namespace
}  // namespace gen3
