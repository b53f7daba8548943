// What a battle stands on and is told in: country behind it, boxes, small balls, and its balls as they open.
#include <cmath>

#include "practice/brush.hpp"
#include "practice/gen3/tables.hpp"

namespace practice::gen3 {
namespace {

constexpr uint16_t rgb(int r, int g, int b) { return uint16_t(r | g << 5 | b << 10); }
constexpr int WIDE = 240, SKY = 112;

// --- the country

struct Terrain {
  std::string_view look, keys;  // all that look like it
  uint16_t above, far, near, floor, edge;
  bool indoors = false;
};
constexpr Terrain TERRAINS[] = {
    {"meadow", "grass long_grass", rgb(20, 27, 31), rgb(13, 23, 14), rgb(20, 28, 15), rgb(16, 26, 12), rgb(9, 18, 8)},
    {"heath", "plain mountain", rgb(22, 27, 31), rgb(20, 19, 14), rgb(27, 25, 18), rgb(24, 21, 14), rgb(15, 12, 8)},
    {"beach", "sand", rgb(24, 28, 31), rgb(28, 23, 13), rgb(31, 28, 18), rgb(29, 25, 15), rgb(21, 16, 9)},
    {"sea", "water pond", rgb(22, 28, 31), rgb(10, 19, 28), rgb(14, 24, 30), rgb(12, 21, 29), rgb(27, 30, 31)},
    {"deep", "underwater", rgb(4, 12, 20), rgb(3, 9, 17), rgb(7, 16, 24), rgb(6, 14, 22), rgb(12, 22, 26)},
    {"cave", "cave", rgb(8, 7, 10), rgb(12, 10, 12), rgb(18, 15, 15), rgb(16, 13, 13), rgb(8, 6, 7)},
    {"hall", "building indoor_1 indoor_2 link tower frontier", rgb(25, 22, 18), rgb(28, 26, 22), rgb(24, 18, 12), rgb(22, 16, 11),
     rgb(13, 9, 6), true},
    {"stage", "gym leader champion elite_four_1 elite_four_2 elite_four_3 elite_four_4 land_team sea_team", rgb(19, 15, 24),
     rgb(23, 19, 28), rgb(17, 12, 22), rgb(15, 10, 20), rgb(28, 24, 14), true},
    {"crater", "land_titan sea_titan sky_titan", rgb(22, 12, 12), rgb(14, 6, 9), rgb(20, 10, 10), rgb(17, 8, 9), rgb(29, 18, 9)},
};

// First what lies behind: hills or a wall, then ground in ever wider stripes; it joins at the edges, since it passes by when a battle
// begins. Then where the two stand: the foe above, the player below. Each comes in by itself.
Picture country(const Terrain& terrain) {
  enum : uint8_t { ABOVE = 1, FAR, NEAR, FLOOR, EDGE };
  constexpr int GROUND = 42;
  Picture made(WIDE, SKY * 2);
  for (int y = 0; y < SKY; ++y)
    for (int x = 0; x < WIDE; ++x) {
      const double hill = 30 + 5 * std::sin(x * 4 * M_PI / WIDE) + 3 * std::sin(x * 10 * M_PI / WIDE);
      const bool wall = terrain.indoors ? x % 40 > 1 && y > 5 && y < GROUND - 4 : y > hill;
      made.set(x, y, y >= GROUND ? int(std::sqrt((y - GROUND) * 3.)) % 2 ? NEAR : FLOOR : wall ? FAR : ABOVE);
    }
  struct Stand {
    double x, y, rx, ry;
  };
  for (const auto& [mx, my, rx, ry] : {Stand{176, 72, 62, 13}, {66, 112, 84, 16}})
    for (int y = 0; y < SKY; ++y)
      for (int x = 0; x < WIDE; ++x)
        if (const double far = std::hypot((x - mx) / rx, (y - my) / ry); far < 1)
          made.set(x, SKY + y, far > .92 ? EDGE : far > .8 ? FLOOR : NEAR);
  return made;
}

// --- boxes

// Clear, ink, cream, its shadow, deep, light.
const std::vector<uint16_t> PAPER = {0, rgb(8, 8, 8), rgb(31, 31, 27), rgb(27, 26, 22), rgb(7, 11, 17), rgb(14, 20, 28)};
enum : uint8_t { INK = 1, CREAM, SHADOW, DEEP, LIGHT };

void plate(Picture& picture, int x, int y, int w, int h, uint8_t inside) {
  fill(picture, x + 1, y, w - 2, h, INK), fill(picture, x, y + 1, w, h - 2, INK);
  fill(picture, x + 2, y + 2, w - 4, h - 4, inside);
}

// The player's, the foe's, each again for two beside each other, and the one that counts balls.
Picture boxes() {
  constexpr int W = 128, H = 64;
  struct Box {
    int x, w, h;
  };
  constexpr Box BOXES[] = {{10, 104, 41}, {2, 104, 28}, {10, 104, 28}, {2, 104, 28}, {10, 104, 41}};
  Picture made(W, H * int(std::size(BOXES)));
  for (size_t i = 0; i < std::size(BOXES); ++i) {
    const auto [x, w, h] = BOXES[i];
    plate(made, x, int(i) * H, w, h, CREAM);
    fill(made, x + 3, int(i) * H + h - 4, w - 6, 2, SHADOW);
  }
  return made;
}

// Below the picture: words; words and four things to do; four moves and what there is to say of one.
Picture panels() {
  constexpr int H = 48;
  Picture made(WIDE, H * 3);
  for (int i = 0; i < 3; ++i) plate(made, 0, i * H, WIDE, H, DEEP), fill(made, 3, i * H + 3, WIDE - 6, 1, LIGHT);
  plate(made, 120, H, 120, H, CREAM);
  plate(made, 0, H * 2, 162, H, CREAM), plate(made, 160, H * 2, 80, H, CREAM);
  return made;
}

Picture trays() {  // the player's, the foe's: a line that balls lie on
  Picture made(104, 24);
  for (int x = 0; x < 104; ++x)
    for (int y = 0; y < 3; ++y) made.set(x, 9 + y, y == 1 ? LIGHT : INK), made.set(103 - x, 21 + y, y == 1 ? LIGHT : INK);
  return made;
}

// Well, unwell, out, nobody there, and the sign of one that was caught before.
Picture smallBalls() {
  Picture made(8, 40);
  constexpr uint8_t INSIDE[] = {CREAM, LIGHT, DEEP, 0, SHADOW};
  for (int i = 0; i < 5; ++i)
    for (int y = 0; y < 8; ++y)
      for (int x = 0; x < 8; ++x) {
        const double far = std::hypot(x - 3.5, y - 3.5);
        if (far < 4) made.set(x, i * 8 + y, far > 2.9 ? uint8_t(INK) : INSIDE[i]);
      }
  return made;
}

// --- balls: wicker baskets in twelve colours, shut, ajar, open; and sparks

void writeBalls(Cartridge& cartridge) {
  constexpr uint16_t KINDS[] = {rgb(26, 12, 8), rgb(8, 14, 27),  rgb(10, 20, 9), rgb(12, 12, 12), rgb(20, 9, 24),  rgb(9, 23, 24),
                                rgb(6, 12, 22), rgb(14, 22, 12), rgb(27, 18, 6), rgb(29, 29, 26), rgb(25, 20, 10), rgb(30, 22, 24)};
  constexpr int KIND_COUNT = int(std::size(KINDS)), CELL = 16, FRAMES = 3;
  std::vector<uint16_t> colours = {0, rgb(5, 4, 4), rgb(24, 19, 12)};
  colours.insert(colours.end(), std::begin(KINDS), std::end(KINDS));
  Picture balls(CELL * KIND_COUNT, CELL * FRAMES), sparks(64, 8);
  auto tints = list(), sine = list();
  for (int kind = 0; kind < KIND_COUNT; ++kind) {
    for (int frame = 0; frame < FRAMES; ++frame)
      for (int y = 0; y < CELL; ++y)
        for (int x = 0; x < CELL; ++x) {
          const int gap = frame * 2, lid = y < 7;
          const double far = std::hypot(x - 7.5, lid ? y - 6.5 + gap / 2. : y - 7.5);
          if (far > 6 || (!lid && y < 7 + gap / 2)) continue;
          const bool weave = (x + y) % 3 == 0;
          balls.set(kind * CELL + x, frame * CELL + y, far > 5 ? 1 : lid ? uint8_t(3 + kind) : weave ? 2 : uint8_t(3 + kind));
        }
    tints->append(table({{"r", KINDS[kind] & 31}, {"g", KINDS[kind] >> 5 & 31}, {"b", KINDS[kind] >> 10}}));
  }
  for (int i = 0; i < 320; ++i) sine->append(int(std::floor(256 * std::sin(i * 2 * M_PI / 256) + .5)));
  for (int frame = 0; frame < 8; ++frame)
    for (int y = 0; y < 8; ++y)
      for (int x = 0; x < 8; ++x)
        if (std::abs(x - 3.5) + std::abs(y - 3.5) < 1.5 + frame % 4) sparks.set(frame * 8 + x, y, 1);
  const std::string folder = ROOT + "kivvet/battle/ball_open/";
  cartridge.sheet(folder + "balls.rgba", balls, colours);
  cartridge.sheet(folder + "particles.rgba", sparks, {0, rgb(31, 31, 24)});
  cartridge.data(folder + "manifest.tdat", table({{"sheet", "particles.rgba"},
                                                  {"sheetW", sparks.width},
                                                  {"sheetH", sparks.height},
                                                  {"ballSheet", "balls.rgba"},
                                                  {"ballSheetW", balls.width},
                                                  {"ballSheetH", balls.height},
                                                  {"fadeColors", tints},
                                                  {"sine", sine}}));
}

// --- ways into a battle

class Folder {  // of pictures; frames lie one above the other
 public:
  Folder(Cartridge& cartridge, std::string_view name) : cartridge_(cartridge), path_(ROOT + "ui/" + std::string(name) + "/") {}
  void add(std::string_view name, const Picture& picture, int height, const std::vector<uint16_t>& colours) {
    const std::string file = std::string(name) + ".rgba";
    cartridge_.sheet(path_ + file, picture, colours);
    rows->set(name, table({{"file", file}, {"w", picture.width}, {"h", height}, {"frames", picture.height / height}}));
  }
  void finish() const { cartridge_.data(path_ + "manifest.tdat", rows); }
  Ref<Table> rows = table();

 private:
  Cartridge& cartridge_;
  std::string path_;
};

// A round basket, woven, with a flap and a loop.
void basket(Picture& made, double mx, double my, double radius) {
  for (int y = 0; y < made.height; ++y)
    for (int x = 0; x < made.width; ++x) {
      const double dx = x + .5 - mx, dy = y + .5 - my, far = std::hypot(dx, dy) / radius;
      if (far >= 1) continue;
      const bool rim = far > .93, flap = std::abs(dx) < radius * .22 && std::abs(dy) < radius * .16;
      const bool over = (int(std::floor(dx / radius * 9)) + int(std::floor(dy / radius * 9))) & 1;
      made.set(x, y, rim ? INK : flap ? CREAM : over ? LIGHT : DEEP);
    }
}

void writeWays(Cartridge& cartridge, bool dunmere) {
  constexpr int LINES = 160, STAGES = 14, CELL = 8;
  Folder ways(cartridge, "transitions");
  Picture ball(WIDE, LINES), rolling(32, 32), grid(CELL, CELL * STAGES), banner(256, LINES);
  basket(ball, WIDE / 2., LINES / 2., 76);
  basket(rolling, 16, 16, 15);
  for (int stage = 0; stage < STAGES; ++stage)
    for (int i = 0; i < CELL * CELL; ++i) {
      const int x = i % CELL, y = i / CELL, fromMiddle = std::max(std::abs(2 * x - 7), std::abs(2 * y - 7));
      if (fromMiddle * STAGES <= (stage + 1) * 8) grid.set(x, stage * CELL + y, 1);
    }
  for (int y = 0; y < LINES; ++y)
    for (int x = 0; x < 256; ++x) banner.set(x, y, (x + y * 37 % 256) % 256 < 60 + y * 11 % 90 ? LIGHT : y % 5 ? DEEP : INK);
  ways.add("ball", ball, LINES, PAPER);
  ways.add("rolling", rolling, 32, PAPER);
  ways.add("grid", grid, CELL, {0, rgb(0, 0, 0)});
  for (std::string_view who : {"eliteFour1", "eliteFour2", "eliteFour3", "eliteFour4", "champion"})
    for (const char* player : {"F", "M"}) ways.add(std::string(who) + player, banner, LINES, PAPER);
  if (dunmere) {  // whose face, where, and how large in 1/256
    auto faces = list(), places = list(), sizes = list();
    for (int face : {112, 112, 112, 112, 125})
      faces->append(face), places->append(table({{"x", -6}, {"y", 4}})), sizes->append(list({384, 384}));
    ways.rows->set("mugshotTrainerPics", faces);
    ways.rows->set("mugshotCoords", places);
    ways.rows->set("mugshotRotationScales", sizes);
  }
  ways.finish();
}

}  // namespace

void writeBattle(Cartridge& cartridge, bool dunmere) {
  Folder folder(cartridge, "battle");
  for (const Terrain& terrain : TERRAINS) {
    folder.add(terrain.look, country(terrain), SKY, {0, terrain.above, terrain.far, terrain.near, terrain.floor, terrain.edge});
    for (const std::string& key : split(terrain.keys, ' ')) folder.rows->child("terrain").set(std::string_view(key), terrain.look);
  }
  folder.add("boxes", boxes(), 64, PAPER);
  folder.add("panels", panels(), 48, PAPER);
  folder.add("trays", trays(), 12, PAPER);
  folder.add("balls", smallBalls(), 8, PAPER);
  folder.finish();
  writeBalls(cartridge);
  writeWays(cartridge, dunmere);
}

}  // namespace practice::gen3
