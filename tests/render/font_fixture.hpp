// The handheld's screen with a small typeface made here, and the second calculation that pictures are compared with: glyphs
// put on plain pixels, one by one.
#pragma once

#include <cstdlib>

#include "core/allocations.hpp"
#include "host/files.hpp"
#include "host/graphics_fixture.hpp"
#include "render/renderer.hpp"
#include "text_box_fixture.hpp"

namespace render {

// Letters lie at their ASCII codes; the border is a thin line, cursors and arrow are triangles.
inline host::ImageData makeTypeface(host::Graphics& g) {
  // Sixteen glyphs of 8 by 8 to a row: 'A' is 65, so it lies in column 1, row 4, at pixel (8, 32).
  auto canvas = g.newCanvas({.width = 128, .height = 128});
  g.reset();
  g.setTarget(canvas);
  g.setFont(*host::Font::make("", {.size = 8, .mono = true, .linear = false}));
  g.setColor({0, 0, 0});
  for (int code = '!'; code < 127; ++code) {
    // Keeps a letter that is larger than its cell from running into the neighbours.
    g.setScissor(host::Rect{float(code % 16 * 8), float(code / 16 * 8), 8, 8});
    g.print(std::string(1, char(code)), float(code % 16 * 8 + 1), float(code / 16 * 8 - 1));
  }
  host::ImageData sheet = canvas->read();
  auto ink = [&](int code, int x, int y) { sheet.set(code % 16 * 8 + x, code / 16 * 8 + y, {0, 0, 0, 255}); };
  // The border's lines all run through pixel 3 of their cell, and corners start there, so
  // neighbouring pieces join without a gap.
  for (int i = 0; i < 8; ++i) {
    ink(0x81, i, 3);
    ink(0x83, 3, i);
    if (i >= 3) {
      ink(0x80, i, 3);
      ink(0x80, 3, i);
      ink(0x82, 3, i);
      ink(0x84, i, 3);
    }
    if (i <= 3) {
      ink(0x82, i, 3);
      ink(0x84, 3, i);
      ink(0x85, i, 3);
      ink(0x85, 3, i);
    }
    for (int j = 0; j < 8; ++j) {
      // Column j of the cursor has the rows within 3 - j of the middle: seven at j = 0, one at j =
      // 3, so it points right. The arrow swaps x and y and points down.
      if (j <= 3 && std::abs(i - 3) <= 3 - j) {
        ink(Font::CURSOR, j + 2, i);
        ink(Font::ARROW, i, j + 2);
      }
      if (j <= 3 && std::abs(i - 3) == 3 - j) ink(Font::HOLLOW_CURSOR, j + 2, i);
    }
  }
  // The loop drew only the two slanting edges; this closes the back.
  for (int i = 0; i < 7; ++i) ink(Font::HOLLOW_CURSOR, 2, i);
  return sheet;
}

// The space gets 0x7F, a cell in which `makeTypeface` draws nothing. Some keys are longer than one
// byte or letter: "'s" is a single glyph here.
inline Value typefaceTable() {
  auto chars = table({{" ", 0x7F}, {"¥", int('Y')}, {"×", int('x')}, {"'s", int('s')}, {"é", int('e')}});
  for (char code = '!'; code < 127; ++code) chars->set(std::string_view(&code, 1), int(code));
  return table({{"image", "assets/generated/font.png"},
                {"chars", chars},
                {"border", table({{"tl", 0x80}, {"h", 0x81}, {"tr", 0x82}, {"v", 0x83}, {"bl", 0x84}, {"br", 0x85}})}});
}

struct Paper {  // plain pixels
  // Borrowed, so the sheet has to outlive the paper.
  const host::ImageData& sheet;
  // The ground colour has to match the one `shot` clears with, or every comparison fails.
  host::ImageData image{160, 144, {80, 120, 200, 255}};

  void code(int code, int x, int y) {
    for (int dy = 0; dy < 8; ++dy)
      for (int dx = 0; dx < 8; ++dx)
        if (host::Pixel p = sheet.at(code % 16 * 8 + dx, code / 16 * 8 + dy); p.a) image.set(x + dx, y + dy, p);
  }
  // Goes byte by byte, so it is for ASCII only; x moves on by 8 after each glyph.
  void text(std::string_view text, int x, int y) {
    for (char c : text) code(c == ' ' ? Font::BLANK : c, std::exchange(x, x + 8), y);
  }
  void fill(int x, int y, int w, int h, host::Pixel color = {255, 255, 255, 255}) {
    for (int dy = 0; dy < h; ++dy)
      for (int dx = 0; dx < w; ++dx) image.set(x + dx, y + dy, color);
  }
  // Measured in tiles, not pixels. The inside stays white; only the rim gets glyphs, and corners
  // are chosen before edges.
  void box(int tx, int ty, int tw, int th) {
    fill(tx * 8, ty * 8, tw * 8, th * 8);
    for (int y = 0; y < th; ++y)
      for (int x = 0; x < tw; ++x) {
        bool top = y == 0, bottom = y == th - 1, left = x == 0, right = x == tw - 1;
        if (!top && !bottom && !left && !right) continue;
        int glyph = top ? (left ? 0x80 : right ? 0x82 : 0x81) : bottom ? (left ? 0x84 : right ? 0x85 : 0x81) : 0x83;
        code(glyph, (tx + x) * 8, (ty + y) * 8);
      }
  }
};

class Screen : public testing::Test {
 protected:
  // Window and typeface are made once and shared by the tests of a suite; the members below are
  // new for each test.
  static void SetUpTestSuite() {
    window = std::move(*host::Window::open("tests", {.width = 160, .height = 144, .resizable = false}, host::Window::Driver::Offscreen));
    sheet = makeTypeface(*window->graphics());
  }
  static void TearDownTestSuite() { window.reset(); }

  // The picture and its table are in place before the test's body can ask for the theme.
  Screen() {
    played.bench.cache.files["assets/generated/font.png"] = sheet.encodePng();
    game.data->set("font", typefaceTable());
    game.renderer = &renderer;
  }
  host::ImageData shot(const std::string& name) {  // what the screens of the stack draw
    g.reset();
    g.clear({80 / 255.f, 120 / 255.f, 200 / 255.f, 1});
    game.stack->draw();
    return keep(name);
  }
  host::ImageData keep(const std::string& name) {  // also as a file for people, in the folder that `PICTURES` names
    host::ImageData drawn = g.capture();
    g.present();
    // Without the variable nothing is written, and a failed write does not fail the test.
    if (const char* folder = std::getenv("PICTURES"))
      (void)host::NativeFiles::write(std::string(folder) + "/" + name + ".png", drawn.encodePng());
    return drawn;
  }

  static inline std::unique_ptr<host::Window> window;
  static inline host::ImageData sheet;
  host::Graphics& g = *window->graphics();
  Played played;
  core::Game& game = *played.game;
  core::FrameWindow noWindow;
  Playfield playfield{noWindow};
  GameViewport viewport{playfield, played.bench.runtime, &g};
  Renderer renderer{played.bench.services(), viewport};
  Paper paper{sheet};
};

}  // namespace render
