// Passes that mods bring: their levels, keys and failures.
#include "renderer_fixture.hpp"

namespace render {

TEST(Pipelines, LevelsKeysAndTheTiltedWorld) {
  Stage stage(320, 288, Stage::Drawing::None);
  Pipelines& pipelines = stage.renderer->pipelines;
  Tilt& tilt = stage.renderer->tilt;
  auto nothing = function([](Args) { return Results(); });
  pipelines.install(
      *table({{"render_pipelines", table({{"solid", table({{"key", 5}, {"world", true}, {"levels", 2}, {"present", nothing}})},
                                          {"bloom", table({{"key", "6"}, {"present", nothing}})},
                                          {"junk", 7}})}}));
  // A tilt and a pass with world set exclude each other: turning solid on takes the tilt back to
  // 0.
  tilt.setLevel(2);
  pipelines.applyOptions(table({{"pipelines", table({{"solid", 1}, {"absent", 3}})}}));
  EXPECT_EQ(tilt.level(), 0);
  EXPECT_TRUE(pipelines.wantsPresent());

  Value world = table(), menu = table();
  // hotkey takes the key, what is on top and the world. solid needs the last two to be the same,
  // while bloom works over a menu too. The key may be given as a number or as a string.
  EXPECT_FALSE(pipelines.hotkey("5", menu, world)) << "the world is not on top";
  EXPECT_FALSE(pipelines.hotkey("9", world, world));
  EXPECT_TRUE(pipelines.hotkey("6", menu, world));
  EXPECT_TRUE(pipelines.hotkey("5", world, world));
  auto options = table({{"tilt", 2}});
  // absent was not installed, yet its level is written back as it came, so that the player's
  // options are not lost.
  pipelines.syncOptions(*options);
  EXPECT_TRUE(deepEqual(options, table({{"tilt", 0}, {"pipelines", table({{"solid", 2}, {"absent", 3}, {"bloom", 1}})}})));
  // solid goes from 1 to 2 to 0, and bloom, which names no levels, from 0 to 1 to 0: a press at
  // the last level turns the pass off.
  EXPECT_TRUE(pipelines.hotkey("5", world, world));
  EXPECT_TRUE(pipelines.hotkey("6", world, world));
  EXPECT_FALSE(pipelines.wantsPresent());
}

TEST(Pipelines, PresentTheFrameUntilTheyFail) {
  Stage stage(320, 288);
  Renderer& renderer = *stage.renderer;
  int calls = 0, reports = 0;
  stage.bench.runtime.setErrorSink([&](std::string_view, std::string_view) { ++reports; });
  auto red = function([&](Args a) {
    EXPECT_EQ(argument(a, 0)["width"], 320);
    EXPECT_EQ(argument(a, 1)["dpi"], 1);
    // The second call fails. That frame is shown as if there were no pass, the failure is reported
    // once, and the third frame does not call the pass again.
    if (++calls == 2) throw std::runtime_error("no more");
    stage.g().setTarget(nullptr);
    stage.g().setShader(nullptr);
    auto made = make<Picture>();
    auto canvas = stage.g().newCanvas({.width = 320, .height = 288});
    // The pass leaves its own canvas as the target, and its picture must reach the window all the
    // same.
    stage.g().setTarget(canvas);
    stage.g().clear({1, 0, 0, 1});
    made->surface = canvas;
    return Results(Value(made));
  });
  renderer.pipelines.install(*table({{"render_pipelines", table({{"red", table({{"present", red}})}})}}));
  renderer.pipelines.applyOptions(table({{"pipelines", table({{"red", 1}})}}));
  for (host::Pixel color : {host::Pixel{255, 0, 0, 255}, host::Pixel{255, 255, 255, 255}, host::Pixel{255, 255, 255, 255}}) {
    renderer.beginFrame(false);
    renderer.endFrame();
    EXPECT_EQ(host::difference(host::ImageData(320, 288, color), stage.g().capture()), "");
    stage.g().present();
  }
  EXPECT_EQ(std::pair(calls, reports), std::pair(2, 1));
}

}  // namespace render
