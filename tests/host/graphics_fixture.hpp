// A hidden window for pictures, and the second calculation that they are compared with, on plain pixels.
#pragma once

#include <gtest/gtest.h>

#include "host/window.hpp"

namespace host {

inline void PrintTo(Pixel p, std::ostream* out) { *out << int(p.r) << ',' << int(p.g) << ',' << int(p.b) << ',' << int(p.a); }

class Drawn : public testing::Test {
 protected:
  static void SetUpTestSuite() {
    auto opened = Window::open("tests", {.width = 64, .height = 48, .resizable = false}, Window::Driver::Offscreen);
    ASSERT_TRUE(opened) << opened.error();
    window = std::move(*opened);
    ASSERT_TRUE(window->graphics());
  }
  static void TearDownTestSuite() { window.reset(); }
  void SetUp() override { g.clear({0, 0, 0, 1}); }
  void TearDown() override { g.present(); }

  static inline std::unique_ptr<Window> window;
  Graphics& g = *window->graphics();
};

// A picture whose texels all differ, so that each can be recognised.
inline ImageData chart(int width, int height) {
  ImageData image(width, height);
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) image.set(x, y, {uint8_t(x * 16 + 8), uint8_t(y * 16 + 8), uint8_t((x ^ y) & 1 ? 255 : 0), 255});
  return image;
}

// The first pixel that differs by more than `most` in a channel, or none.
inline std::string difference(const ImageData& expected, const ImageData& drawn, int most = 0) {
  if (expected.width() != drawn.width() || expected.height() != drawn.height())
    return "size " + std::to_string(drawn.width()) + "×" + std::to_string(drawn.height());
  auto far = [&](uint8_t a, uint8_t b) { return std::abs(a - b) > most; };
  for (int y = 0; y < expected.height(); ++y)
    for (int x = 0; x < expected.width(); ++x) {
      Pixel a = expected.at(x, y), b = drawn.at(x, y);
      if (far(a.r, b.r) || far(a.g, b.g) || far(a.b, b.b) || far(a.a, b.a))
        return "at " + std::to_string(x) + ", " + std::to_string(y) + ": expected " + testing::PrintToString(a) + ", drawn " +
               testing::PrintToString(b);
    }
  return "";
}

inline uint8_t byte(float value) { return uint8_t(std::lround(std::clamp(value, 0.f, 1.f) * 255)); }
inline Pixel pixelOf(Color c) { return {byte(c.r), byte(c.g), byte(c.b), byte(c.a)}; }
inline Color colorOf(Pixel p) { return {float(p.r) / 255, float(p.g) / 255, float(p.b) / 255, float(p.a) / 255}; }

}  // namespace host
