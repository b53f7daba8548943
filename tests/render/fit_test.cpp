// Where a picture lies in a window: one answer for drawing, pointer and HUD.
#include "renderer_fixture.hpp"

namespace render {

// The scale is the largest whole number that fits, and the rest is shared out on both sides. In
// the first case 800/160 is 5 and 600/144 is above 4, so k is 4, x is (800 - 640) / 2 = 80 and y
// is (600 - 576) / 2 = 12. It does not fall below 1, so a small window gives negative offsets.
TEST(Fit, PlacesThePictureOfEveryGeneration) {
  struct Case {
    const char* why;
    int w, h, uiW, uiH, generation;
    float k, x, y;
    // k counts device pixels, x and y window units: 500 by 350 at density 2 has room for 4 device
    // pixels, the picture is 240 * 4 / 2 = 480 wide, and x is 10.
    double density = 1;
    const char* position = "center";
    // In a skin the picture is centred in the cutout whatever the position says: 100 + (500 - 320)
    // / 2 = 190.
    std::optional<host::Rect> safe = {}, skin = {};
    bool skinFills = false, fill = false;
  } cases[] = {
      {"as large as whole steps allow", 800, 600, 160, 144, 1, 4, 80, 12},
      {"dense pixels", 500, 350, 240, 160, 3, 4, 10, 15, 2},
      {"half a pixel goes left", 1001, 700, 240, 160, 3, 4, 20, 30},
      {"too small a window", 200, 100, 240, 160, 3, 1, -20, -30},
      {"upright, above the controls", 400, 800, 240, 160, 3, 1, 80, 112},
      {"upright and short", 260, 300, 240, 160, 3, 1, 10, 4},
      {"below the notch", 400, 800, 240, 160, 3, 1, 80, 137, 1, "center", host::Rect{0, 40, 400, 740}},
      {"higher", 640, 800, 160, 144, 2, 4, 0, 56, 1, "upper"},
      {"at the top", 640, 800, 160, 144, 1, 4, 0, 0, 1, "top"},
      {"at the top, below the notch", 640, 800, 160, 144, 1, 4, 0, 40, 1, "top", host::Rect{0, 40, 640, 760}},
      {"in a skin", 800, 600, 160, 144, 1, 2, 190, 106, 1, "top", {}, host::Rect{100, 50, 500, 400}},
      {"stretched to it", 800, 600, 160, 144, 1, 2.7777778f, 100, 50, 1, "top", {}, host::Rect{100, 50, 500, 400}, true},
      {"generation 3 is never stretched", 800, 600, 240, 160, 3, 2, 110, 90, 1, "top", {}, host::Rect{100, 50, 500, 400}, true},
      {"a wide battle that fills", 1216, 700, 304, 144, 1, 4, 0, 62, 1, "center", {}, {}, false, true},
      {"no window", 0, 0, 160, 144, 1, 1, 0, 0},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.why);
    Stage stage(c.w, c.h, Stage::Drawing::None);
    stage.frameWindow.density = c.density;
    stage.playfield.measure();
    stage.frameWindow.safe = c.safe;
    stage.display.screenPosition.setMode(c.position);
    if (c.skin) {
      stage.playfield.links.skinRect = [&](float, float, float, float) { return SkinRect{*c.skin, c.skinFills}; };
      stage.display.screenPosition.setSkin([&](float w, float h) { return bool(stage.playfield.cutout(w, h)); });
    }
    Fit fit = stage.playfield.fit(float(c.w), float(c.h), c.uiW, c.uiH, c.generation, c.fill);
    EXPECT_FLOAT_EQ(fit.k, c.k);
    EXPECT_FLOAT_EQ(fit.ox, c.x);
    EXPECT_FLOAT_EQ(fit.oy, c.y);
    // The width follows `sx`, since a stretched picture has different scales across and down; k is
    // then the one down, 400/144.
    EXPECT_FLOAT_EQ(fit.vpw, float(c.uiW) * fit.sx);
  }
}

TEST(Fit, HoldsTheExactScaleOfAFixedDisplay) {
  Stage stage(1080, 2400, Stage::Drawing::None);
  stage.system.variables["VASTREL_FORCE_MOBILE"] = "1";
  display::Display phone(stage.frameWindow, stage.bench.clock, stage.system, stage.bench.pacing);
  Playfield playfield(stage.frameWindow, &phone);
  phone.faithfulRes.apply(1);
  Fit fit = playfield.fit(1080, 2400, 160, 144, 1);
  // 1080/160 allows 6 whole steps; the picture is 960 by 864, which leaves 60 at the side and 768
  // above.
  EXPECT_EQ(std::tuple(fit.k, fit.ox, fit.oy), std::tuple(6, 60, 768));
  EXPECT_EQ(playfield.fit(1080, 2400, 304, 144, 1).k, 3) << "a wide battle is never cut off";
  stage.frameWindow.now = {.width = 2400, .height = 1080};
  // Turned on its side, the window has to be measured anew. Now the height decides: 1080/144 gives
  // 7.
  playfield.measure();
  fit = playfield.fit(2400, 1080, 160, 144, 1);
  EXPECT_EQ(std::tuple(fit.k, fit.ox, fit.oy), std::tuple(7, 640, 36));
}

TEST(Fit, InscribesThePictureInAWatch) {
  Stage stage(480, 384, Stage::Drawing::None);
  WatchLinks& watch = stage.playfield.links.watch;
  watch.active = true;
  watch.screenRect = [](float, float) { return host::Rect{48, 0, 384, 384}; };
  // Only the 240 wide picture gets a scale of its own, and it need not be whole.
  watch.uiScale = [](double, double, int uiW, int) -> std::optional<double> {
    if (uiW == 160) return {};
    return 335 / 240.0;
  };
  watch.worldScale = [](double, double) { return 2; };
  Fit fit = stage.playfield.fit(480, 384, 240, 160, 3);
  EXPECT_FLOAT_EQ(fit.vpw, 335);
  // Centred in the watch's rectangle and rounded down: 48 + (384 - 335) / 2 = 72.5 becomes 72, and
  // the height of about 223.3 leaves 80.
  EXPECT_EQ(std::pair(fit.ox, fit.oy), std::pair(72.f, 80.f));
  EXPECT_EQ(stage.playfield.fit(480, 384, 160, 144, 1).k, 2) << "without an answer as on any screen";
  EXPECT_EQ(stage.renderer->worldScale(), 2);
}

TEST(Fit, PlayfieldsNest) {
  Stage stage(800, 600, Stage::Drawing::None);
  Playfield& field = stage.playfield;
  field.links.skinRect = [](float, float, float, float) { return SkinRect{{100, 50, 500, 400}}; };
  EXPECT_EQ(field.push(nullptr, 800, 600), (host::Rect{100, 50, 500, 400}));
  field.enter({140, 60, 320, 288});
  EXPECT_EQ(field.rect(800, 600), (host::Rect{140, 60, 320, 288}));
  // Takes away the entered rectangle alone; the one pushed before it is in force again.
  field.pop(nullptr);
  EXPECT_EQ(field.rect(800, 600), (host::Rect{100, 50, 500, 400}));
  // With density 2 there are 1000 by 700 device pixels, and 700/144 allows 4.
  EXPECT_EQ(Playfield::pixelScale(500, 350, 160, 144, 2), 4);
  EXPECT_EQ(Playfield::pixelScale(50, 50, 160, 144), 1);
}

}  // namespace render
