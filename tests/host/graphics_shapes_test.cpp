// Shapes on a canvas, where edges are hard: a pixel belongs to a shape when its centre does.
#include "graphics_fixture.hpp"

namespace host {
namespace {

// Even-odd rule.
bool inside(std::span<const float> points, double x, double y) {
  bool in = false;
  size_t count = points.size() / 2;
  // j trails i by one and starts at the last point, which closes the outline.
  for (size_t i = 0, j = count - 1; i < count; j = i++) {
    double ax = points[i * 2], ay = points[i * 2 + 1], bx = points[j * 2], by = points[j * 2 + 1];
    // An edge counts when its ends lie on different sides of y. Level edges therefore drop out,
    // and by − ay is never zero in the division.
    if ((ay > y) != (by > y) && x < (bx - ax) * (y - ay) / (by - ay) + ax) in = !in;
  }
  return in;
}

}  // namespace

// Draws on a canvas of its own, then asks a formula for each pixel whether the shape should cover
// it.
class Shapes : public Drawn {
 protected:
  void SetUp() override {
    Drawn::SetUp();
    canvas = g.newCanvas({.width = 64, .height = 48});
    g.setTarget(canvas);
  }
  void TearDown() override {
    canvas = {};
    Drawn::TearDown();
  }
  // Counts the pixels whose alpha disagrees with `covers`. Where the answer changes within `rim`
  // of the centre the pixel is passed over, as curves are drawn from straight pieces. At the end
  // the canvas is cleared to transparent, so a test can draw its next shape straight away.
  void expectShape(const std::function<bool(double x, double y)>& covers, double rim = 0) {
    ImageData drawn = canvas->read();
    int wrong = 0;
    for (int y = 0; y < 48; ++y)
      for (int x = 0; x < 64; ++x) {
        // The point lies 1/64 up and left of the centre, which settles the case of an edge that
        // runs exactly through centres.
        bool in = covers(x + .5 - 1 / 64., y + .5 - 1 / 64.);
        bool near = false;
        for (double dx : {-rim, rim})
          for (double dy : {-rim, rim}) near |= covers(x + .5 + dx, y + .5 + dy) != in;
        wrong += !near && (drawn.at(x, y).a == 255) != in;
      }
    EXPECT_EQ(wrong, 0) << "pixels";
    g.clear({0, 0, 0, 0});
  }
  Ref<Canvas> canvas;
};

TEST_F(Shapes, PolygonsMayBeHollow) {
  const std::vector<float> comb{2,  40, 5, 4,  9,  30, 15, 3,  20, 33, 26, 8,  30, 38, 37, 2,  42,
                                36, 50, 5, 53, 40, 60, 6,  61, 45, 40, 42, 30, 44, 20, 41, 11, 46};
  std::vector<float> backwards;
  // Takes the points from the end but keeps x before y, so the same outline runs the other way
  // round and must fill alike.
  for (size_t i = comb.size(); i > 0; i -= 2) backwards.insert(backwards.end(), {comb[i - 2], comb[i - 1]});
  for (const auto& points : {comb, backwards}) {
    g.polygon(true, points);
    expectShape([&](double x, double y) { return inside(points, x, y); }, .02);
  }
  g.polygon(true, std::array<float, 8>{0, 0, 40, 40, 40, 0, 0, 40});  // crosses itself: any result but a hang
  g.polygon(true, std::array<float, 4>{0, 0, 40, 40});
}

TEST_F(Shapes, RoundOnes) {
  g.ellipse(true, 30, 20, 17.3f, 9.6f);
  expectShape([](double x, double y) { return std::hypot((x - 30) / 17.3, (y - 20) / 9.6) < 1; }, .1);
  g.setLineWidth(2.5f);
  g.ellipse(false, 30, 20, 12, 12, 64);
  expectShape([](double x, double y) { return std::abs(std::hypot(x - 30, y - 20) - 12) < 1.25; }, .1);
  for (float to : {2.f, 5.f}) {  // a slice, and all but a slice
    g.arc(true, 30, 20, 15, .3f, to);
    expectShape(
        [&](double x, double y) {
          double angle = std::atan2(y - 20, x - 30);
          // atan2 gives −π to π, while the slice counts from 0 to 2π: −1.5 becomes 4.78 and lies
          // in the slice that ends at 5.
          if (angle < 0) angle += 2 * M_PI;
          return std::hypot(x - 30, y - 20) < 15 && angle > .3 && angle < to;
        },
        .1);
  }
  g.rectangle(true, {10, 10, 30, 20}, 6);
  // A rounded rectangle is what lies within 6 of a smaller core. The half sizes 15 and 10 less the
  // radius leave 9 and 4 around the centre (25, 20).
  expectShape([](double x, double y) { return std::hypot(std::max(std::abs(x - 25) - 9, 0.), std::max(std::abs(y - 20) - 4, 0.)) < 6; },
              .1);
}

TEST_F(Shapes, LinesOfOnePixelAreOnePixelWide) {
  g.line(std::array<float, 6>{5, 5, 20, 5, 20, 15});  // whole numbers: the pixels right of and below them
  expectShape([](double x, double y) { return (y > 5 && y < 6 && x > 5 && x < 21) || (x > 20 && x < 21 && y > 5 && y < 15); });
  g.rectangle(false, {10.5f, 10.5f, 19, 9});
  // The outline is centred on its path: 10.5 ± .5 and 29.5 ± .5 give columns 10 and 29 whole.
  expectShape([](double x, double y) { return x > 10 && x < 30 && y > 10 && y < 20 && !(x > 11 && x < 29 && y > 11 && y < 19); });
}

TEST_F(Shapes, SoftEdgesOnTheScreenKeepTheArea) {
  g.setTarget({});
  g.ellipse(true, 30, 20, 10, 10);
  ImageData drawn = g.capture();
  double area = 0;
  int between = 0;
  for (Pixel p : drawn.pixels()) {
    // White on black makes green the share of the pixel that is covered, so the sum is the area: π
    // · 10² ≈ 314.
    area += p.g / 255.;
    between += p.g > 0 && p.g < 255;
  }
  EXPECT_NEAR(area, M_PI * 100, 4);
  // A hard edge would leave no grey pixel at all.
  EXPECT_GT(between, 30);
  EXPECT_EQ(drawn.at(30, 20), (Pixel{255, 255, 255, 255}));
}

}  // namespace host
