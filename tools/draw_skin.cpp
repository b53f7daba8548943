// Makes the touch skin that ships with the program: `draw_skin FOLDER`. `Places` positions the controls, both for the background drawn
// here and for the skin file. The controls' own pictures are those of the on-screen pad.
#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iostream>

#include "host/image_data.hpp"
#include "touch/touch_skin.hpp"

using host::ImageData;
using touch::SkinBox;

namespace {

// Draws the background pictures of a portrait and a landscape page and writes the skin file that
// places the controls on them. page() fills a new Sheet, paints the shell round the hole for the
// game, then paints hollows and signs while it appends the controls, so picture and skin use the
// same numbers. Shapes are distance functions, blended over what is there; transparent pixels stay
// so, which keeps the hole open. main() must save the sheet after each page(), since the next call
// replaces it.
struct Tone {
  float r, g, b;
};
constexpr Tone LIGHT{214, 208, 196}, SHADE{172, 165, 152}, WELL{128, 121, 110}, EDGE{38, 38, 42}, INK{84, 78, 70};

struct Sheet {
  ImageData image;
  double w, h;

  // `distance`: to the shape's edge in px, negative inside. `depth`: how many px the soft edge is wide.
  void paint(const std::function<double(double x, double y)>& distance, Tone tone, double strength = 1, double depth = 1) {
    for (int y = 0; y < image.height(); ++y)
      for (int x = 0; x < image.width(); ++x) {
        host::Pixel& at = image.row(y)[x];
        // On the edge the cover is half of `strength`. With a depth of 16 it is full from 8 px
        // inside and nothing from 8 px outside.
        double cover = std::clamp(0.5 - distance(x + 0.5, y + 0.5) / depth, 0.0, 1.0) * strength;
        if (cover <= 0 || at.a == 0) continue;
        auto mixed = [&](uint8_t under, float over) { return uint8_t(std::lround(under + (over - under) * cover)); };
        at = {mixed(at.r, tone.r), mixed(at.g, tone.g), mixed(at.b, tone.b), at.a};
      }
  }

  // The background: everything but the hole for the game's picture, lit from above.
  void shell(const SkinBox& hole) {
    SkinBox px{hole.x * w, hole.y * h, hole.w * w, hole.h * h};
    for (int y = 0; y < image.height(); ++y)
      for (int x = 0; x < image.width(); ++x) {
        if (px.contains(x + 0.5, y + 0.5)) continue;
        // Below a hole that is not full height the shading starts at its lower edge. The factor 2
        // fits a hole of half the page: in portrait y 960 to 1920 gives 0 to 1.
        float down = float((y - (px.h < h ? px.y + px.h : 0)) / h) * (px.h < h ? 2 : 1);
        auto lit = [&](float a, float b) { return uint8_t(std::lround(std::lerp(a, b, std::clamp(down, 0.f, 1.f)))); };
        image.row(y)[x] = {lit(LIGHT.r, SHADE.r), lit(LIGHT.g, SHADE.g), lit(LIGHT.b, SHADE.b), 255};
      }
    // This plate covers the whole hole, but only the 12 px round it are opaque and take the
    // colour.
    paint(plate({px.x + px.w / 2, px.y + px.h / 2}, px.w / 2 + 12, px.h / 2 + 12, 4), EDGE);
  }

  struct Point {
    double x, y;
  };
  static std::function<double(double, double)> plate(Point at, double halfW, double halfH, double corner) {
    return [=](double x, double y) {
      // Measures from a box smaller by `corner` and takes `corner` off the result, which rounds
      // the corners. With half sizes 20 and 3 and corner 3, the point 20 to the right has dx 3, dy
      // 0 and so distance 0.
      double dx = std::abs(x - at.x) - halfW + corner, dy = std::abs(y - at.y) - halfH + corner;
      return std::hypot(std::max(dx, 0.0), std::max(dy, 0.0)) + std::min(std::max(dx, dy), 0.0) - corner;
    };
  }

  void well(const touch::SkinControl& control) {  // the hollow around a control
    // 14 px beyond the control's range on each side, and 3 px lower; with the smaller half as
    // corner, equal halves give a circle.
    double halfW = control.rangeX * w + 14, halfH = control.rangeY * h + 14;
    paint(plate({control.x * w, control.y * h + 3}, halfW, halfH, std::min(halfW, halfH)), WELL, 0.55, 16);
  }
  void sign(const touch::SkinControl& control) {
    Point at{control.x * w, control.y * h};
    paint(plate(at, control.rangeX * w, control.rangeY * h, control.rangeY * h), WELL, 0.4, 3);
    if (control.spec == "menu_toggle") {
      for (int line = -1; line <= 1; ++line) paint(plate({at.x, at.y + line * 12}, 20, 3, 3), INK);
      return;
    }
    // Two arrowheads side by side for any other control: each runs from a back 28 px high to its
    // tip 20 px to the right, the second starting where the first ends.
    for (int arrow = 0; arrow < 2; ++arrow)
      paint([=](double x, double y) { return std::max(at.x + arrow * 20 - 20 - x, (x - at.x - arrow * 20) * 0.7 + std::abs(y - at.y)); },
            INK);
  }
};

struct Places {  // centres and widths, as fractions of the page
  double padX, padY, pad, aX, aY, bX, bY, face, selectX, startX, smallY, small, lX, rX, shoulderY, shoulder, menuX, speedX, signY, sign;
};

touch::SkinPage page(const std::string& name, int width, int height, const SkinBox& hole, const Places& at, Sheet& sheet) {
  sheet = {ImageData(width, height), double(width), double(height)};
  sheet.shell(hole);
  touch::SkinPage page;
  page.name = name;
  // main() must save the sheet under this same name.
  page.imagePath = name + ".png";
  page.viewport = hole;
  page.aspect = double(width) / height;
  // In portrait it is .5625: a width of .19 is 205.2 px, and .19 * .5625 of 1920 is 205.2 too.
  double square = page.aspect;  // a width times this is the height of a square

  auto art = [](const std::string& piece) { return "/assets/touch/" + piece + ".png"; };
  // Not put on the page itself: it only shapes the hollow and is the source of the sectors, so its
  // area and reach must be set before expandSectors().
  touch::SkinControl pad = touch::newControl("nul", at.padX, at.padY, at.pad, at.pad * square);
  pad.areaKind = "dpad_area";
  pad.areaNames = touch::AreaNames{"up", "down", "left", "right"};
  pad.reachUp = pad.reachDown = pad.reachLeft = pad.reachRight = 1.15;
  sheet.well(pad);
  // A control of the pad's size that carries the picture of the whole cross.
  page.controls.push_back(touch::newControl("nul", at.padX, at.padY, at.pad, at.pad * square));
  page.controls.back().imagePath = art("dpad");
  for (touch::SkinControl& sector : touch::expandSectors(pad, *pad.areaNames)) {
    // A sector with more than one button gets no pressed picture here; draw_touch makes them for
    // the four single ways only.
    if (sector.buttons.size() == 1) sector.pressedImagePath = art("dpad_" + std::string(sector.buttons[0]));
    page.controls.push_back(std::move(sector));
  }

  auto button = [&](const std::string& name, double x, double y, double w, double h, bool round) {
    touch::SkinControl control = touch::newControl(name, x, y, w, h, round);
    control.imagePath = art(name);
    control.alphaMod = 0.6;
    control.reachUp = control.reachDown = control.reachLeft = control.reachRight = 1.2;
    control.rangeMod = 1.2;
    // Must come before the move below, which may leave control without its contents.
    sheet.well(control);
    page.controls.push_back(std::move(control));
  };
  button("a", at.aX, at.aY, at.face, at.face * square, true);
  button("b", at.bX, at.bY, at.face, at.face * square, true);
  button("select", at.selectX, at.smallY, at.small, at.small * square, true);
  button("start", at.startX, at.smallY, at.small, at.small * square, true);
  button("l", at.lX, at.shoulderY, at.shoulder, at.shoulder * square / 2, false);
  button("r", at.rX, at.shoulderY, at.shoulder, at.shoulder * square / 2, false);
  for (auto [spec, x] : {std::pair("menu_toggle", at.menuX), std::pair("hold_fast_forward", at.speedX)}) {
    page.controls.push_back(touch::newControl(spec, x, at.signY, at.sign, at.sign * square * 0.55));
    sheet.sign(page.controls.back());
  }
  return page;
}

}  // namespace

int main(int count, char** words) {
  if (count != 2) {
    std::cerr << "draw_skin FOLDER\n";
    return 1;
  }
  std::filesystem::path folder = words[1];
  std::filesystem::create_directories(folder);
  auto save = [&](const std::string& name, const std::string& bytes) { std::ofstream(folder / name, std::ios::binary) << bytes; };

  touch::Skin skin;
  skin.name = "Pebble";
  skin.author = "Tarnwick";
  Sheet sheet;
  // In portrait the game's picture fills the upper half; in landscape it stands between the controls.
  skin.pages.push_back(page("portrait", 1080, 1920, {0, 0, 1, 0.5},
                            {.padX = 0.265,
                             .padY = 0.715,
                             .pad = 0.42,
                             .aX = 0.855,
                             .aY = 0.67,
                             .bX = 0.645,
                             .bY = 0.745,
                             .face = 0.19,
                             .selectX = 0.4,
                             .startX = 0.6,
                             .smallY = 0.925,
                             .small = 0.105,
                             .lX = 0.13,
                             .rX = 0.87,
                             .shoulderY = 0.55,
                             .shoulder = 0.2,
                             .menuX = 0.42,
                             .speedX = 0.58,
                             .signY = 0.55,
                             .sign = 0.11},
                            sheet));
  save("portrait.png", sheet.image.encodePng());
  // The hole is 1200 px wide from x 360, which leaves 360 px on each side; the pad takes 307 of
  // the left one.
  skin.pages.push_back(page("landscape", 1920, 1080, {0.1875, 0, 0.625, 1},
                            {.padX = 0.09,
                             .padY = 0.56,
                             .pad = 0.16,
                             .aX = 0.952,
                             .aY = 0.49,
                             .bX = 0.87,
                             .bY = 0.62,
                             .face = 0.078,
                             .selectX = 0.09,
                             .startX = 0.91,
                             .smallY = 0.86,
                             .small = 0.046,
                             .lX = 0.075,
                             .rX = 0.925,
                             .shoulderY = 0.1,
                             .shoulder = 0.115,
                             .menuX = 0.09,
                             .speedX = 0.91,
                             .signY = 0.27,
                             .sign = 0.05},
                            sheet));
  save("landscape.png", sheet.image.encodePng());
  // Both pictures are already written when this fails; only the skin file is then missing.
  auto text = touch::serialize(skin);
  if (!text) {
    std::cerr << text.error() << '\n';
    return 1;
  }
  save("skin.tdat", *text);
}
