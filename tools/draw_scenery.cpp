// Draws the scenery of the storage box's stages: `draw_scenery FOLDER` writes `scenery-v1.png`, and the
// rectangle of each piece to `scenery-v1.json`.
#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <iostream>

#include "host/image_data.hpp"

using host::ImageData;
using host::Pixel;

namespace {

// Draws nine small pieces of scenery from shaded boxes and discs and lays them out in one sheet,
// three to a row. main() gives each entry of KINDS a fresh Piece, lets its function paint, adds
// the dark outline and pastes the result at the place its index gives, which it also writes to the
// JSON. Later shapes cover earlier ones, so the order of the calls within a function decides what
// lies in front.
constexpr int SIDE = 64;

// Clamped because light above 1 can leave the byte range: 236 * 1.1 is 259.6. The result is
// opaque, whatever color was.
Pixel shade(Pixel color, float light) {
  auto channel = [&](uint8_t value) { return uint8_t(std::clamp(float(value) * light, 0.f, 255.f)); };
  return {channel(color.r), channel(color.g), channel(color.b), 255};
}

constexpr Pixel STONE{188, 186, 196}, WOOD{168, 116, 70}, LEAF{84, 148, 76}, GRASS{104, 164, 84}, ROCK{140, 138, 150}, PAINT{236, 228, 210};

struct Piece {
  ImageData image{SIDE, SIDE};

  void box(int x, int y, int w, int h, Pixel color, float top = 1.08f, float bottom = 0.82f) {
    // With h at 1 the divisor is 1 instead of 0, and the row gets the light of `top`.
    for (int j = 0; j < h; ++j)
      for (int i = 0; i < w; ++i) image.set(x + i, y + j, shade(color, std::lerp(top, bottom, float(j) / float(std::max(1, h - 1)))));
  }
  void disc(float cx, float cy, float rx, float ry, Pixel color) {  // lit from the upper left
    for (int y = 0; y < SIDE; ++y)
      for (int x = 0; x < SIDE; ++x) {
        const float dx = (float(x) + 0.5f - cx) / rx, dy = (float(y) + 0.5f - cy) / ry;
        // The light goes in steps of an eighth, which gives flat bands: 1 in the middle, 1.375
        // where dx and dy are -0.7.
        if (dx * dx + dy * dy <= 1) image.set(x, y, shade(color, std::round((1 - 0.22f * (dx + 1.4f * dy)) * 8) / 8));
      }
  }
  void outline() {
    // Neighbours are looked up in a copy; in the image itself each new outline pixel would count
    // as a neighbour and the edge would spread.
    const ImageData before = image;
    for (int y = 0; y < SIDE; ++y)
      for (int x = 0; x < SIDE; ++x)
        if (before.at(x, y).a == 0)
          for (auto [dx, dy] : {std::pair(1, 0), {-1, 0}, {0, 1}, {0, -1}})
            if (const Pixel beside = before.at(x + dx, y + dy); beside.a != 0) image.set(x, y, shade(beside, 0.38f));
  }
};

void platform(Piece& p) {
  p.disc(32, 40, 30, 10, shade(STONE, 0.7f));
  p.box(2, 32, 60, 8, shade(STONE, 0.78f));
  p.disc(32, 32, 30, 10, STONE);
  p.disc(32, 32, 23, 7, shade(STONE, 1.12f));
}
void block(Piece& p) {
  p.box(10, 22, 44, 34, shade(STONE, 0.86f));
  p.box(10, 12, 44, 11, shade(STONE, 1.14f), 1, 1);
  for (int x : {10, 32}) p.box(x, 38, 1, 18, shade(STONE, 0.6f), 1, 1);
  p.box(10, 38, 44, 1, shade(STONE, 0.6f), 1, 1);
}
void steps(Piece& p) {
  for (int i = 0; i < 4; ++i) {
    // Tops at 46, 34, 22 and 10: each step reaches to the right end and covers the one before but
    // for 14 pixels on its left.
    const int top = 46 - 12 * i, left = 4 + 14 * i;
    p.box(left, top, 60 - left, 58 - top, shade(STONE, 0.8f + 0.05f * float(i)));
    p.box(left, top, 60 - left, 3, shade(STONE, 1.15f), 1, 1);
  }
}
void pillar(Piece& p) {
  p.box(22, 10, 20, 46, STONE);
  for (int x = 24; x < 42; x += 5) p.box(x, 12, 1, 42, shade(STONE, 0.72f));
  for (int y : {3, 54}) p.box(17, y, 30, 7, shade(STONE, 1.05f));
}
void arch(Piece& p) {
  p.disc(32, 30, 29, 26, STONE);
  for (int x : {3, 47}) p.box(x, 30, 14, 30, STONE);
  for (int y = 0; y < SIDE; ++y)
    for (int x = 0; x < SIDE; ++x) {
      // Cuts the opening, and with it the lower part of the disc between the legs. The last box
      // follows at y 3 to 16, above the opening's top.
      const float dx = (float(x) - 31.5f) / 15, dy = (float(y) - 32) / 14;
      if ((y >= 32 && x >= 17 && x < 47) || (y < 32 && dx * dx + dy * dy < 1)) p.image.set(x, y, {0, 0, 0, 0});
    }
  p.box(28, 3, 8, 14, shade(STONE, 1.15f));
}
void tree(Piece& p) {
  p.box(27, 40, 10, 20, WOOD);
  for (auto [x, y, r] : {std::tuple(18.f, 30.f, 14.f), {46.f, 30.f, 14.f}, {32.f, 34.f, 15.f}, {32.f, 17.f, 15.f}})
    p.disc(x, y, r, r * 0.9f, LEAF);
  for (auto [x, y] : {std::pair(24, 14), {39, 24}, {18, 28}, {46, 34}, {31, 30}}) p.box(x, y, 3, 2, shade(LEAF, 1.4f), 1, 1);
}
void flowers(Piece& p) {
  p.disc(32, 54, 27, 7, GRASS);
  struct Flower {
    float x, y;
    Pixel color;
  };
  for (const Flower& f : {Flower{14, 34, {232, 112, 120}},
                          {32, 22, {244, 204, 92}},
                          {49, 32, {152, 136, 228}},
                          {24, 44, {244, 244, 240}},
                          {42, 46, {232, 140, 180}}}) {
    p.box(int(f.x), int(f.y), 2, 54 - int(f.y), shade(GRASS, 0.8f), 1, 1);
    for (auto [dx, dy] : {std::pair(-5.f, 0.f), {5.f, 0.f}, {0.f, -5.f}, {0.f, 5.f}}) p.disc(f.x + 1 + dx, f.y + dy, 4.4f, 4.4f, f.color);
    p.disc(f.x + 1, f.y, 3, 3, {250, 226, 130});
  }
}
void rock(Piece& p) {
  p.disc(40, 42, 20, 15, shade(ROCK, 0.9f));
  p.disc(26, 38, 21, 19, ROCK);
  p.box(4, 56, 58, 8, ROCK);
  // The discs reach down to 57; this cuts them level at 56, before main() draws the outline round
  // the new edge.
  for (int y = 56; y < SIDE; ++y)
    for (int x = 0; x < SIDE; ++x) p.image.set(x, y, {0, 0, 0, 0});
  p.disc(20, 30, 6, 4, shade(ROCK, 1.2f));
}
void fence(Piece& p) {
  for (int y : {26, 42}) p.box(2, y, 60, 5, shade(PAINT, 0.85f));
  for (int x = 5; x < 60; x += 15) {
    p.box(x, 16, 9, 42, PAINT);
    p.box(x + 2, 13, 5, 3, PAINT, 1.1f, 1.1f);
  }
}

struct Kind {
  const char* name;
  void (*draw)(Piece&);
};
// The index is the place in the sheet: 4, Arch, goes to 64, 64. A tenth entry would start at y
// 192, below the 3 * SIDE of the sheet.
constexpr Kind KINDS[] = {{"Platform", platform}, {"Block", block},     {"Steps", steps}, {"Pillar", pillar}, {"Arch", arch},
                          {"Tree", tree},         {"Flowers", flowers}, {"Rock", rock},   {"Fence", fence}};

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) {
    std::cerr << "draw_scenery FOLDER\n";
    return 1;
  }
  ImageData all(3 * SIDE, 3 * SIDE);
  std::string rects;
  for (size_t i = 0; i < std::size(KINDS); ++i) {
    Piece piece;
    KINDS[i].draw(piece);
    piece.outline();
    const int x = int(i % 3) * SIDE, y = int(i / 3) * SIDE;
    all.paste(piece.image, x, y, 0, 0, SIDE, SIDE);
    // The comma goes before each entry but the first, as JSON allows none after the last. The 64s
    // must follow SIDE.
    rects += std::string(i ? ",\n" : "") + "    \"" + KINDS[i].name + "\": [" + std::to_string(x) + ", " + std::to_string(y) + ", 64, 64]";
  }
  const std::filesystem::path folder = arguments[1];
  std::ofstream(folder / "scenery-v1.png", std::ios::binary) << all.encodePng();
  std::ofstream(folder / "scenery-v1.json") << "{\n  \"rects\": {\n" << rects << "\n  }\n}\n";
}
