/*
 * Draws the pad into an offscreen window and reads single pixels back, to check that held controls
 * are lighter than idle ones, that a disabled pad still shows faintly in preview, and that drawing
 * a further time allocates nothing. It needs a window with graphics and stops at once without one.
 */
#include "core/frame_allocations.hpp"
#include "host/window.hpp"
#include "pad.hpp"

namespace touch {

// On black ground the pale shape behind a control shows exactly as strong as it was drawn.
TEST(TouchPictureTest, AHeldControlLightsUp) {
  auto window = host::Window::open("touch", {.width = 800, .height = 400}, host::Window::Driver::Offscreen);
  ASSERT_TRUE(window && (*window)->graphics());
  host::Graphics& g = *(*window)->graphics();
  Pad pad(&g);
  TouchControls& controls = pad.open(table({{"generation", 3}}));
  host::ImageData picture;
  auto frame = [&](const char* name) {
    g.reset();
    g.clear({0, 0, 0, 1});
    g.scale(3, 3);  // a transform that a game left behind
    controls.draw();
    picture = g.capture();
    if (const char* folder = std::getenv("TARNWICK_PICTURES"))
      (void)host::NativeFiles::write(std::string(folder) + "/" + name, picture.encodePng());
    g.present();
  };
  auto behind = [&](PadControl control) {  // just right of the art
    // The art ends at half the width, so 0.525 lands a fortieth of the width outside it.
    const PadZone& zone = controls.layout()[control];
    return picture.at(int(zone.cx + 0.525 * zone.w), int(zone.cy)).r;
  };
  frame("pad-idle.png");
  for (PadControl control : {DPAD, BUTTON_A, BUTTON_B, START, SELECT, SHOULDER_L, SHOULDER_R})
    EXPECT_NEAR(behind(control), 61, 1) << control;
  EXPECT_NEAR(behind(HOTBAR), 21, 1);
  EXPECT_EQ(picture.at(400, 100), host::Pixel());

  pad.press(1, HOTBAR);
  pad.press(2, BUTTON_A);
  pad.press(3, DPAD, 40);
  frame("pad-held.png");
  // 97 of 255 is a strength of about 0.38, against 0.24 for the 61 of an idle control.
  EXPECT_NEAR(behind(BUTTON_A), 97, 1);
  EXPECT_NEAR(behind(DPAD), 97, 1);
  EXPECT_NEAR(behind(BUTTON_B), 61, 1);
  // Counted after a first frame in the same state, so one-time work is not included.
  const size_t before = tests::allocations;
  controls.draw();
  EXPECT_EQ(tests::allocations, before);
  g.present();

  controls.applyOptions(table({{"touchControls", table({{"enabled", false}})}}));
  controls.setPreview(true);
  frame("pad-off.png");
  EXPECT_NEAR(behind(BUTTON_A), 28, 1);
}

}  // namespace touch
