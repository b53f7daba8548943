// What weather does to a picture of which every pixel is known.
#include <gtest/gtest.h>

#include "gen3/field/dunmere_weather_view.hpp"
#include "gen3/field/field.hpp"
#include "host/window.hpp"
#include "practice/imported.hpp"
#include "tests/gen3/session/bench.hpp"

namespace gen3 {
namespace {

using Colors = DunmereWeatherColors;

// Draws weather over a painted ground on a canvas of its own and reads the pixels back. The order
// of the members matters: graphics comes from the window, the canvas from graphics, and weather
// from the field, so each must be declared after its source.
struct WeatherPictureTest : testing::Test, tests::PracticeGame {
  std::unique_ptr<host::Window> window =
      std::move(*host::Window::open("tests", {.width = 240, .height = 160, .swapInterval = 0}, host::Window::Driver::Offscreen));
  host::Graphics& graphics = *window->graphics();
  Ref<host::Canvas> canvas = graphics.newCanvas({.width = 240, .height = 160});
  Field field{*game};
  Weather& weather = *field.weatherService;

  WeatherPictureTest() : PracticeGame("torvane") {}

  // Widens a five-bit colour part to eight bits; the 15 rounds to the nearest: 16 gives 4095 / 31
  // = 132, and 31 gives 255.
  static int eight(int five) { return (five * 255 + 15) / 31; }
  // Whole-number division gives each square of 8 pixels one five-bit colour: at (80, 40) it is 10,
  // 5 and 120 / 16 = 7. Red ends at 29 and green at 19, so neither leaves the range.
  static host::Color ground(int x, int y) { return {float(x / 8) / 31, float(y / 8) / 31, float((x + y) / 16 % 32) / 31, 1}; }

  void paintGround() {
    graphics.setTarget(canvas);
    for (int y = 0; y < 160; y += 8)
      for (int x = 0; x < 240; x += 8) {
        graphics.setColor(ground(x, y));
        graphics.rectangle(true, {float(x), float(y), 8, 8});
      }
    graphics.setColor({});
  }
  // Keeps the order of a frame: ground, the weather below the actors, the actors, then the weather
  // over them. Actors must write their mask before the last call, which colours the picture by it.
  host::ImageData shot(FunctionRef<void()> actors = [] {}) {
    graphics.reset();
    paintGround();
    weather.drawBelow(graphics, 0, 1000, 240, 160);
    actors();
    weather.draw(nullptr, graphics, 0, 1000, 240, 160);
    host::ImageData taken = canvas->read();
    graphics.setTarget(nullptr);
    graphics.present();
    return taken;
  }
  void settle(int id, int steps = 1) {
    weather.setCurrentAndNextWeather(id);
    for (int i = 0; i < steps; ++i) weather.update();
  }
};

TEST_F(WeatherPictureTest, ShadeMapsEveryColourAndLeavesPeopleBright) {
  settle(Weather::SHADE);
  auto person = [&] { graphics.rectangle(true, {100, 60, 16, 32}); };
  const host::ImageData taken = shot([&] {
    graphics.setColor({1, 16 / 31.f, 0, 1});
    person();
    ASSERT_TRUE(weather.maskActive());
    weather.writeActorMask(graphics, weather.actorMaskCode(0), person);
    graphics.setColor({});
    // Code 0 gives these rows back to the ground. The mask does not change the picture itself, so
    // the person's colour stays there but is mapped like the ground's.
    weather.writeActorMask(graphics, 0, [&] { graphics.rectangle(true, {100, 84, 16, 8}); });  // grass in front of the player's feet
  });
  // One sample from the middle of each square, away from its borders.
  for (int y = 4; y < 160; y += 8)
    for (int x = 4; x < 240; x += 8) {
      const bool inside = x >= 100 && x < 116 && y >= 60 && y < 92;
      const Colors::Rgb before = inside ? Colors::Rgb{31, 16, 0} : Colors::Rgb{x / 8, y / 8, (x / 8 * 8 + y / 8 * 8) / 16 % 32};
      // The person is 31, 16, 0. Down to y = 76 the samples stay so, as pixels 255, 132, 0; at y =
      // 84, under the grass, they become 25, 13, 0, which is 206, 107, 0.
      const auto kind = inside && y < 84 ? Colors::COLOR_MAP_CONTRAST : Colors::COLOR_MAP_DARK_CONTRAST;
      const Colors::Rgb c = weather.dunmereEngine()->colors.mapColor(before, 3, kind);
      ASSERT_EQ(taken.at(x, y), (host::Pixel{uint8_t(eight(c.r)), uint8_t(eight(c.g)), uint8_t(eight(c.b)), 255})) << x << ", " << y;
    }
}

// A caller that lends its canvas gets the same picture, on another canvas.
TEST_F(WeatherPictureTest, ACanvasMayBeExchanged) {
  settle(Weather::RAIN, 60);
  const host::ImageData copied = shot();
  const DunmereWeatherView::Cover nothing;
  // A second view of the same engine, which is not stepped in between, so the rain stands where it
  // stood in the first picture.
  DunmereWeatherView view(*weather.dunmereEngine(), nothing);
  const Ref<host::Canvas> first = canvas;
  for (int frame = 0; frame < 3; ++frame) {
    graphics.reset();
    paintGround();
    view.drawBelow(graphics, 0, 1000, 240, 160);
    graphics.translate(5, 5);  // the caller's transform, which must stay
    // The caller gives its canvas away and takes the spare as its own; true says that it did. The
    // view has to finish on the new canvas.
    view.draw(graphics, 0, 1000, 240, 160, [&](const Ref<host::Canvas>& target, const Ref<host::Canvas>& spare) {
      EXPECT_EQ(target.get(), canvas.get());
      graphics.setTarget(canvas = spare);
      return true;
    });
    EXPECT_EQ(graphics.target().get(), canvas.get());
    EXPECT_EQ(graphics.transformPoint(0, 0), std::pair(5.f, 5.f));
    // After frame 0 the caller holds the second canvas, after frame 1 the first again, after frame
    // 2 the second.
    EXPECT_EQ(canvas.get() == first.get(), frame == 1) << "two canvases take turns";
    if (frame == 0) {
      const host::ImageData exchanged = canvas->read();
      for (int x = 4; x < 240; x += 8) EXPECT_EQ(exchanged.at(x, 4), copied.at(x, 4)) << x;
    }
  }
  graphics.setTarget(nullptr);
}

}  // namespace
}  // namespace gen3
