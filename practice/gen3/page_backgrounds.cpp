/*
 * Paints the backdrops and wallpapers of pages as pictures of palette numbers, and makes the
 * palette that goes with both. A scene is a function that only answers, pixel by pixel, whether a
 * spot has the darker tone of one hue; VIEWS pairs it with that hue, and backdrops() asks it for a
 * whole screen. No state is shared, but the parts must agree on HUES: tone() numbers a hue by its
 * place there, and pastels() adds the colours in the same order.
 */
#include "practice/gen3/page_backgrounds.hpp"

#include <cmath>

#include "practice/gen3/metatiles.hpp"

namespace practice::gen3 {
namespace {

constexpr std::string_view HUES = "gbyrswv";

bool within(int x, int y, double cx, double cy, double radius) { return std::hypot(x - cx, y - cy) < radius; }
int ridgeLine(int x, double level, double size, double shift) {
  return int(std::lround(level + size * std::sin(x * 0.026 + shift) + size * 0.4 * std::sin(x * 0.061 + shift * 2)));
}

// Each function says which pixels are darker.
bool hills(int x, int y) {
  for (int tree : {24, 44, 128, 186, 204, 222}) {
    // A tree takes the height of the ridge at its own x, so crown and trunk follow if the ridge is
    // changed.
    const int ground = ridgeLine(tree, 104, 14, 0);
    if (within(x, y, tree, ground - 15, 10) || (std::abs(x - tree) < 2 && y > ground - 8 && y < ground + 2)) return true;
  }
  return y > ridgeLine(x, 104, 14, 0) && y < ridgeLine(x, 140, 8, 2) + 4 ? true : within(x, y, 84, 42, 15);
}
bool openSea(int x, int y) {
  if (y > 100) return !(y % 9 == 0 && (x + y * 7) % 41 < 16);
  if (within(x, y, 190, 52, 18)) return true;
  const int mast = x - 78;  // a sailing boat
  if (y > 52 && y < 88 && mast > 0 && mast < (y - 52) * 2 / 3) return true;
  if (y > 60 && y < 88 && mast < -2 && mast > -(y - 60) / 2 - 2) return true;
  return y > 91 && std::abs(mast) < 26 - (y - 91);
}
bool street(int x, int y) {
  constexpr int WIDE = 40;
  // Roofs get their height from the house number: houses 0, 1 and 2 begin at 62, 70 and 78. The
  // chimney is tested before the sky, since it rises above the slope of the roof.
  const int house = x / WIDE, in = x % WIDE, roof = 62 + house * 37 % 29, gable = std::abs(in - WIDE / 2);
  if (in > 28 && in < 34 && y > roof - 12 && y < roof + 20) return true;  // a chimney
  if (y < roof + gable * 3 / 4) return false;
  const bool window =
      (in / 9 == 1 || in / 9 == 3) && in % 9 > 1 && in % 9 < 8 && (y - roof) / 22 > 0 && (y - roof) % 22 > 6 && (y - roof) % 22 < 17;
  return !window;
}
bool wood(int x, int y) {
  for (int row = 0; row < 2; ++row) {
    const int width = 30, in = std::abs((x + row * 15) % width - width / 2), tree = (x + row * 15) / width,
              top = 34 + row * 46 + tree * 23 % 19;
    // Half the width of the tree in this row; it swells over 18 rows and then falls back, as
    // boughs do. At 17 rows below the top it is 8 + 2 = 10, one row further 0 + 3 = 3.
    const int step = (y - top) % 18 / 2 + (y - top) / 6;
    if (y > top && y < top + 66 && in < step) return (y + row) % 2 || row == 0;
  }
  return y > 146;
}
bool peaks(int x, int y) {
  const int far = std::abs(x % 96 - 48), near = std::abs((x + 40) % 130 - 65);
  if (y > 70 + near) return y > 70 + near + 14 + (x / 4 % 2) * 5;  // snow lies on top
  return y > 44 + far * 5 / 4 + 10 + (x / 3 % 2) * 4 && (x + y) % 2;
}
bool shelves(int x, int y) {
  constexpr int TALL = 52, EACH = 30;
  const int up = TALL - 1 - y % TALL, in = x % EACH - EACH / 2, kind = (x / EACH + y / TALL * 2) % 4;
  if (up < 4) return true;
  if (kind == 0)
    return up < 18 && std::abs(in) < 8 + up / 8 ? true : up > 7 && up < 15 && in > 8 && in < 13 && !(up > 9 && up < 13 && in < 11);
  if (kind == 1) return up < 28 ? std::abs(in) < 8 : up < 32 && std::abs(in) < 10;
  if (kind == 2)
    return within(in, up, 0, 14, 10) || (up > 22 && up < 28 && std::abs(in) < 2) || (up > 12 && up < 19 && in < -8 && in > -14);
  return up < 30 && (in > -11 && in < 11) && (in + 11) % 6 != 5 && up < 22 + (in + 11) / 6 * 5 % 9;
}
bool clockwork(int x, int y) {
  struct Cog {
    int x, y, size;
  };
  constexpr Cog COGS[] = {{46, 48, 32}, {118, 96, 44}, {204, 48, 36}, {26, 134, 24}, {206, 136, 28}};
  for (const Cog& cog : COGS) {
    // turn passes through size / 2 whole units round the cog, one for each tooth, so size 32 has
    // 16 teeth. With an even size the teeth also meet properly where atan2 jumps from π to −π.
    const double far = std::hypot(x - cog.x, y - cog.y), turn = std::atan2(y - cog.y, x - cog.x) * cog.size / 4 / M_PI;
    const double rim = cog.size - (turn - std::floor(turn) < 0.5 ? 0 : 5);
    if (far < rim) return far > cog.size * 0.55 || (far > cog.size * 0.18 && far < cog.size * 0.32);
  }
  return false;
}
bool night(int x, int y) {
  if (within(x, y, 188, 40, 22) && !within(x, y, 179, 34, 20)) return false;
  // One number for each field of 24 × 20 decides whether it has a star, where, and how big: 3
  // gives a small cross at (9, 7), 7 gives none.
  const int star = (x / 24 * 7 + y / 20 * 13) % 11, sx = x % 24 - 6 - star, sy = y % 20 - 4 - star;
  return !(star < 6 && std::abs(sx) + std::abs(sy) < (star % 2 ? 2 : 1)) || y > 150;
}

struct View {
  char hue;
  bool (*darker)(int x, int y);
};
constexpr View VIEWS[] = {{'g', hills}, {'b', openSea}, {'y', street},    {'r', wood},
                          {'b', peaks}, {'w', shelves}, {'s', clockwork}, {'v', night}};

// 'y' is third in HUES, so its light tone is 1 + 2 * 2 = 5 and its darker one 6. The hue has to be
// in HUES, or find() gives npos.
constexpr uint8_t tone(char hue, bool darker) { return uint8_t(1 + HUES.find(hue) * 2 + darker); }

}  // namespace

Picture backdrops() {
  Picture made(SCREEN_WIDTH, SCREEN_HEIGHT * int(std::size(VIEWS)));
  int top = 0;
  for (const View& view : VIEWS) {
    for (int y = 0; y < SCREEN_HEIGHT; ++y)
      for (int x = 0; x < SCREEN_WIDTH; ++x) made.set(x, top + y, tone(view.hue, view.darker(x, y)));
    top += SCREEN_HEIGHT;
  }
  return made;
}

// Small things strewn about, rows shifted against each other.
Picture wallpapers() {
  constexpr std::string_view MOTIFS[] = {"  #\n ###\n#####\n ###\n  #",   " # #\n#####\n#####\n ###\n  #",
                                         "   ##\n  ###\n ###\n##\n#",     "  ###\n #   #\n #   #\n #   #\n  ###",
                                         "#   #\n # #\n  #\n # #\n#   #", "  #\n  #\n#####\n  #\n  #"};
  constexpr int WIDE = 168, TALL = 136, COUNT = 16, EACH = 14;
  Picture made(WIDE, TALL * COUNT);
  for (int n = 0; n < COUNT; ++n) {
    const Picture motif = drawn(MOTIFS[size_t(n) % std::size(MOTIFS)]);
    for (int y = 0; y < TALL; ++y)
      for (int x = 0; x < WIDE; ++x) {
        const int row = y / EACH, in = (x + row % 2 * EACH / 2) % EACH;
        made.set(x, n * TALL + y, tone(HUES[size_t(n) % HUES.size()], motif.at(in - 4, y % EACH - 4) == 3));
      }
  }
  return made;
}

std::vector<uint16_t> pastels() {
  // Halves both colours and adds them. The mask clears the bits that the shift pushes from one
  // five-bit channel into the next.
  auto between = [](uint16_t one, uint16_t other) { return uint16_t((one >> 1 & 0x3DEF) + (other >> 1 & 0x3DEF)); };
  std::vector<uint16_t> made = {0};
  for (char hue : HUES) {
    const uint16_t light = between(dye(hue)[0], dye(hue)[1]);
    made.push_back(light);
    made.push_back(between(light, dye(hue)[1]));
  }
  return made;
}

}  // namespace practice::gen3
