// Draws the pictures of the on-screen pad: `draw_touch FOLDER`. They are dark grey on a transparent background and lit from above; the
// program draws a pale shape behind each. Coordinates start at the picture's middle; 1 is half its width.
#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iostream>

#include "host/image_data.hpp"

using host::ImageData;
using host::Pixel;

namespace {

// Draws the cross in five states and six buttons, each from distance functions for a rim, a body
// and a sign. Small functions return shapes as functions, others such as either() and grown()
// build new ones from them, and only paint() turns a shape into pixels, blended over those already
// there. So the order of the paint() calls matters: rim first, then the smaller body, then the
// sign.
struct Point {
  float x, y;
};
using Shape = std::function<float(Point)>;  // distance to the edge, negative inside
struct Shade {
  float top, bottom;  // 0 … 1
  float alpha = 1;
};

constexpr Shade BODY{0.24f, 0.13f}, RIM{0.46f, 0.17f}, SIGN{0.86f, 0.74f}, LIT{1, 1}, GLOW{0.62f, 0.62f, 0.45f};

Shape disc(Point at, float radius) {
  return [=](Point p) { return std::hypot(p.x - at.x, p.y - at.y) - radius; };
}
Shape plate(Point at, float halfWidth, float halfHeight, float corner) {
  return [=](Point p) {
    float dx = std::abs(p.x - at.x) - halfWidth + corner, dy = std::abs(p.y - at.y) - halfHeight + corner;
    return std::hypot(std::max(dx, 0.f), std::max(dy, 0.f)) + std::min(std::max(dx, dy), 0.f) - corner;
  };
}
Shape either(Shape a, Shape b) {
  return [=](Point p) { return std::min(a(p), b(p)); };
}
Shape within(Shape shape, Shape border) {
  return [=](Point p) { return std::max(shape(p), border(p)); };
}
// A negative `by` shrinks the shape; button() leaves a rim of .05 that way.
Shape grown(Shape shape, float by) {
  return [=](Point p) { return shape(p) - by; };
}
Shape outline(Shape shape, float thickness) {
  return [=](Point p) { return std::abs(shape(p)) - thickness / 2; };
}

// A line through the points; `filled`: a closed shape with round corners.
Shape stroke(std::vector<Point> points, float thickness, bool filled = false) {
  return [=](Point p) {
    float nearest = 1e9f;
    bool inside = false;
    // `from` starts at the last point, so the first edge is the closing one. With no points the
    // loop does not run, and the huge distance paints nothing.
    for (size_t i = 0, from = points.size() - 1; i < points.size(); from = i++) {
      const Point &a = points[from], &b = points[i];
      // Each edge that crosses the row to the right of p flips `inside`. The first test also rules
      // out level edges, which would divide by 0.
      if ((a.y > p.y) != (b.y > p.y) && p.x < (b.x - a.x) * (p.y - a.y) / (b.y - a.y) + a.x) inside = !inside;
      if (i == 0 && !filled) continue;
      float dx = b.x - a.x, dy = b.y - a.y, length = dx * dx + dy * dy;
      // `length` is squared. The clamp keeps to the ends of the edge, which makes them round, and
      // a doubled point counts as a dot.
      float along = length > 0 ? std::clamp(((p.x - a.x) * dx + (p.y - a.y) * dy) / length, 0.f, 1.f) : 0;
      nearest = std::min(nearest, std::hypot(p.x - a.x - along * dx, p.y - a.y - along * dy));
    }
    return (filled && inside ? -nearest : nearest) - thickness / 2;
  };
}

void paint(ImageData& picture, const Shape& shape, Shade shade) {
  float half = float(picture.width()) / 2, middle = float(picture.height()) / 2;
  for (int y = 0; y < picture.height(); ++y) {
    for (int x = 0; x < picture.width(); ++x) {
      // Both axes are divided by half the width, so a picture of 256 by 128 reaches only from -.5
      // to .5 in y.
      Point at{(float(x) + 0.5f - half) / half, (float(y) + 0.5f - middle) / half};
      float cover = std::clamp(0.5f - shape(at) * half, 0.f, 1.f) * shade.alpha;
      // Also keeps `alpha` above 0 for the division below.
      if (cover <= 0) continue;
      float light = std::lerp(shade.top, shade.bottom, (float(y) + 0.5f) / float(picture.height())) * 255;
      Pixel under = picture.at(x, y);
      // Colours are weighted by alpha: a cover of .5 on a clear pixel gives alpha .5 and the full
      // colour, with no dark fringe.
      float below = float(under.a) / 255 * (1 - cover), alpha = cover + below;
      auto mixed = [&](float top, uint8_t bottom) { return uint8_t(std::lround((top * cover + float(bottom) * below) / alpha)); };
      // A touch more blue, capped at 255 because LIT times 1.06 would not fit the byte.
      picture.set(x, y,
                  {mixed(light, under.r), mixed(light, under.g), mixed(light * 1.06f > 255 ? 255 : light * 1.06f, under.b),
                   uint8_t(std::lround(alpha * 255))});
    }
  }
}

ImageData button(int width, int height, const Shape& body, const Shape& sign) {
  ImageData picture(width, height);
  paint(picture, body, RIM);
  paint(picture, grown(body, -0.05f), BODY);
  paint(picture, sign, SIGN);
  return picture;
}

// A letter around the picture's middle, about `size` high.
Shape letter(char name, float size) {
  constexpr float PI = 3.14159265f;
  std::vector<Point> pen;
  // Appends 17 points from the top of the bow to its bottom, so calls and push_backs must follow
  // the path of the pen.
  auto bow = [&](float middle, float radius, float reach) {  // the round part of B and R
    for (int i = 0; i <= 16; ++i) {
      float angle = -PI / 2 + PI * float(i) / 16;
      pen.push_back({reach + radius * std::cos(angle), middle + radius * std::sin(angle)});
    }
  };
  auto scaled = [&](std::vector<Point> points) {
    for (Point& p : points) p = {p.x * size, p.y * size};
    return stroke(std::move(points), size * 0.17f);
  };
  switch (name) {
    case 'A':
      return either(scaled({{-0.38f, 0.46f}, {0, -0.46f}, {0.38f, 0.46f}}), scaled({{-0.24f, 0.14f}, {0.24f, 0.14f}}));
    case 'B':
      // Up the stem, then the upper bow from -.46 to -.02, back to the stem, and the lower one
      // from -.02 to .46.
      pen = {{-0.28f, 0.46f}, {-0.28f, -0.46f}};
      bow(-0.24f, 0.22f, 0.04f);
      pen.push_back({-0.28f, -0.02f});
      bow(0.22f, 0.24f, 0.08f);
      pen.push_back({-0.28f, 0.46f});
      return scaled(pen);
    case 'L':
      return scaled({{-0.24f, -0.46f}, {-0.24f, 0.46f}, {0.28f, 0.46f}});
    // Any other name is drawn as an R.
    default:
      pen = {{-0.28f, 0.46f}, {-0.28f, -0.46f}};
      bow(-0.2f, 0.26f, 0.04f);
      pen.push_back({-0.28f, 0.06f});
      return either(scaled(pen), scaled({{0.02f, 0.06f}, {0.3f, 0.46f}}));
  }
}

struct Way {
  const char* name;
  float x, y;
};
constexpr Way WAYS[] = {{"up", 0, -1}, {"down", 0, 1}, {"left", -1, 0}, {"right", 1, 0}};

Shape arrow(const Way& way) {
  // Turns the arrow: for up, 0.6 ahead and 0.13 aside is (0.13, -0.6).
  auto at = [&](float ahead, float aside) { return Point{way.x * ahead - way.y * aside, way.y * ahead + way.x * aside}; };
  return stroke({at(0.8f, 0), at(0.6f, 0.13f), at(0.6f, -0.13f)}, 0.05f, true);
}

// `pressed` must point into WAYS or be null, since it is compared by address.
ImageData cross(const Way* pressed) {
  ImageData picture(512, 512);
  Shape body = either(plate({0, 0}, 0.32f, 0.96f, 0.1f), plate({0, 0}, 0.96f, 0.32f, 0.1f));
  paint(picture, body, RIM);
  paint(picture, grown(body, -0.03f), BODY);
  // The glowing square covers .32 to 1 along the arm, and the body cuts it off at the arm's own
  // end and round corners.
  if (pressed) paint(picture, within(grown(body, -0.03f), plate({pressed->x * 0.66f, pressed->y * 0.66f}, 0.34f, 0.34f, 0.1f)), GLOW);
  paint(picture, outline(disc({0, 0}, 0.17f), 0.03f), {0.1f, 0.34f});
  for (const Way& way : WAYS) paint(picture, arrow(way), pressed == &way ? LIT : SIGN);
  return picture;
}

}  // namespace

int main(int count, char** words) {
  if (count != 2) {
    std::cerr << "draw_touch FOLDER\n";
    return 1;
  }
  std::filesystem::path folder = words[1];
  std::filesystem::create_directories(folder);
  auto save = [&](const std::string& name, const ImageData& picture) {
    std::ofstream(folder / (name + ".png"), std::ios::binary) << picture.encodePng();
  };
  save("dpad", cross(nullptr));
  // These names are the ones draw_skin asks for as pressed pictures.
  for (const Way& way : WAYS) save(std::string("dpad_") + way.name, cross(&way));

  Shape round = disc({0, 0}, 0.97f), shoulder = plate({0, 0}, 0.97f, 0.47f, 0.3f);
  save("a", button(256, 256, round, letter('A', 1)));
  save("b", button(256, 256, round, letter('B', 1)));
  save("start", button(256, 256, round, stroke({{0.42f, 0}, {-0.24f, 0.38f}, {-0.24f, -0.38f}}, 0.12f, true)));
  save("select", button(256, 256, round, outline(plate({0, 0}, 0.38f, 0.38f, 0.1f), 0.15f)));
  save("l", button(256, 128, shoulder, letter('L', 0.56f)));
  save("r", button(256, 128, shoulder, letter('R', 0.56f)));
}
