// The slanted and the zoomed world, as numbers.
#include "host/shaders.hpp"
#include "renderer_fixture.hpp"

namespace render {

// groundPoint leads from the ground to the screen and the shader from the screen back to the
// ground, so both together must return to the start. Whoever changes one formula has to change the
// other. The tolerance is half a pixel and a little.
TEST(Tilt, PeopleStandWhereTheirGroundIsDrawn) {
  Tilt tilt;
  for (int level = 1; level < 4; ++level) {
    tilt.setLevel(level);
    tilt.update(1);
    for (float x : {20.5f, 100.5f, 190.5f})
      for (float y : {10.5f, 80.5f, 150.5f}) {
        auto [px, py] = tilt.groundPoint(x, y, 200, 160);
        auto [u, v] = host::shaders::tilt(px, py, 200, 160, tilt.angle());
        EXPECT_NEAR(u + .5f, x, .51f) << x << ", " << y << " at level " << level;
        EXPECT_NEAR(v + .5f, y, .51f);
      }
    // The view lies in the middle of the covering canvas, hence the shift by half the difference
    // in size.
    auto [w, h] = tilt.covering(200, 160);
    for (float x : {0.5f, 199.5f})
      for (float y : {0.5f, 159.5f}) {  // the corners of the covered view show a place on the plane
        auto [u, v] = host::shaders::tilt(x + (w - 200) / 2, y + (h - 160) / 2, w, h, tilt.angle());
        EXPECT_TRUE(u >= -1 && v >= -1 && u <= w && v <= h) << u << ", " << v << " of " << w << "×" << h;
      }
  }
}

TEST(Tilt, LeansGradually) {
  Tilt tilt;
  EXPECT_EQ(tilt.groundPoint(3, 4, 160, 144), std::pair(3.f, 4.f));
  tilt.applyOptions(table({{"tilt", 2}}));
  tilt.update(0.1);
  EXPECT_NEAR(tilt.angle(), 9 * 3.14159265 / 180, 1e-5);
  auto before = tilt.covering(160, 144);
  tilt.update(0.01);
  EXPECT_EQ(tilt.covering(160, 144), before) << "no new canvas for each frame of the way";
  // A long update stops at the 35° of level 2 and does not lean beyond them.
  tilt.update(5);
  EXPECT_NEAR(tilt.angle(), 35 * 3.14159265 / 180, 1e-5);
  EXPECT_EQ(tilt.cycle(), 3);
  EXPECT_EQ(tilt.cycle(), 0);
  tilt.update(5);
  EXPECT_FALSE(tilt.active());
}

TEST(Zoom, StepsAndCyclesWithinWhatTheWindowAllows) {
  Zoom zoom;
  EXPECT_EQ(zoom.scale(4), 4);
  // The offset ends at the window's own scale above and where a scale of 1 is left below: for 4
  // that is +4 and -3.
  for (int i = 0; i < 9; ++i) zoom.step(1, 4);
  EXPECT_EQ(zoom.offset, 4);
  for (int i = 0; i < 19; ++i) zoom.step(-1, 4);
  EXPECT_EQ(std::pair(zoom.offset, zoom.scale(4)), std::pair(-3, 1));
  EXPECT_EQ(zoom.scale(1), 1) << "a smaller window";
  zoom.allowSurvey = false;
  zoom.offset = 0;
  std::string seen;
  for (int i = 0; i < 4; ++i) seen += std::to_string(zoom.cycle(3)) + " ";
  EXPECT_EQ(seen, "1 2 3 0 ");
  zoom.step(-1, 3);
  EXPECT_EQ(zoom.offset, 0);
  // The options set a negative offset even without allowSurvey, which holds back only step and
  // cycle.
  zoom.applyOptions(table({{"zoom", -2}}));
  EXPECT_EQ(zoom.offset, -2);
}

}  // namespace render
