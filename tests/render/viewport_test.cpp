// The game's rectangle in the window, and the way back from a point of the window to one of the picture.
#include "renderer_fixture.hpp"

namespace render {

// Answers the placement hook without calling the next one, so `answer` alone is what the viewport
// has to judge.
static void place(Stage& stage, Value answer) {
  stage.bench.runtime.wrap(
      events::Hook::RenderViewport, [answer](events::Next, Args) { return Results(answer); }, "mod");
}

// In a window of 800 × 600 the 160 × 144 picture fits four times, as 640 × 576, with 80 px to its
// left and 12 above. So 719 gives (719 - 80) / 4 = 159.75, still inside, and 79 gives -0.25,
// outside. The mod's 320 × 288 doubles the picture: (402 - 400) / 2 = 1. A width of zero, or an
// answer that is no table, falls back to the first placing.
TEST(GameViewport, PointsFallOnThePictureThatWasPresented) {
  struct {
    Value answer;        // of a mod that places the game's picture
    float x, y;          // in the window
    float gameX, gameY;  // handheld px
    bool inside;
  } cases[] = {
      {{}, 80, 12, 0, 0, true},
      {{}, 82, 14, .5f, .5f, true},
      {{}, 719, 587, 159.75f, 143.75f, true},
      {{}, 79, 12, -.25f, 0, false},
      {table({{"x", 400}, {"y", 300}, {"width", 320}, {"height", 288}}), 402, 304, 1, 2, true},
      {table({{"x", 0}, {"y", 0}, {"width", 0}, {"height", 300}}), 82, 14, .5f, .5f, true},
      {"nonsense", 82, 14, .5f, .5f, true},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << "case " << &c - cases);
    Stage stage(800, 600, Stage::Drawing::None);
    EXPECT_FALSE(stage.viewport->toLocal(400, 300).inside) << "nothing was shown yet";
    if (!c.answer.isNone()) place(stage, c.answer);
    stage.viewport->begin(1);
    EXPECT_TRUE(stage.viewport->active());
    stage.renderer->beginFrame(false);
    stage.renderer->endFrame();
    stage.viewport->finish({});
    EXPECT_FALSE(stage.viewport->active());
    auto point = stage.viewport->toLocal(c.x, c.y);
    EXPECT_EQ(std::tuple(point.x, point.y, point.inside), std::tuple(c.gameX, c.gameY, c.inside));
    // Forgets the presented picture, so even a point that lay on it is outside again.
    stage.viewport->reset();
    EXPECT_FALSE(stage.viewport->toLocal(c.x, c.y).inside);
  }
}

TEST(GameViewport, ASmallerGameLiesWhereTheModPutsIt) {
  Stage stage(400, 320);
  place(stage, table({{"x", 30}, {"y", 20}, {"width", 160}, {"height", 144}}));
  bool composed = false;
  Value answer = false;
  stage.bench.runtime.wrap(
      events::Hook::RenderWindow,
      [&](events::Next, Args a) {
        composed = a[1]["canvas"]["width"] == 160 && a[1]["ww"] == 400 && a[1]["x"] == 30;
        stage.g().setColor({0, 0, 1, 1});  // the renderer resets it afterwards
        return Results(answer);
      },
      "mod");
  // The answer true means that the mod has drawn the window itself; 1 does not count, and the
  // picture still appears. The hook holds `answer` by reference and so sees the change.
  for (bool taken : {false, true}) {
    answer = taken ? Value(true) : Value(1);
    stage.viewport->begin(1);
    // The safe area begins at y = 40 and the picture spans 20 to 164, so 20 px are cut off its top
    // and 164 - 40 = 124 remain.
    EXPECT_EQ(stage.viewport->localSafeRect({0, 40, 400, 280}), (host::Rect{0, 20, 160, 124}));
    stage.renderer->beginFrame(false);
    stage.renderer->endFrame();
    stage.viewport->finish({});
    EXPECT_TRUE(composed);
    host::ImageData expected(400, 320, {0, 0, 0, 255});
    for (int y = 20; y < 164 && !taken; ++y) std::fill_n(expected.row(y) + 30, 160, host::Pixel{255, 255, 255, 255});
    EXPECT_EQ(host::difference(expected, stage.g().capture()), "");
    // Wipes the window, so that no white of the first pass is left where the second expects black.
    stage.g().clear({0, 0, 0, 1});
    stage.g().present();
  }
}

}  // namespace render
