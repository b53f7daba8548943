// Rain, snow, sand and the like over the second family's maps, and the fog of the first.
#include <cmath>

#include "practice/gen3/tables.hpp"

namespace practice::gen3 {
namespace {

// Side in pixels of the repeating pictures. As a multiple of four it lets the 4×4 pattern of
// dotted() join at the edges just as the waves do.
constexpr int TILE = 64;

// Waves that meet at the edges, so that the picture repeats.
double waves(int x, int y, int across, int down, double shift) { return std::sin((x * across + y * down) * 2 * M_PI / TILE + shift); }

// Whether this pixel is set when `share` of every sixteen are.
bool dotted(int x, int y, double share) {
  // Each number from 0 to 15 stands here once, and a pixel is set when the share passes its number
  // by more than a half. A share of 8 sets the pixels numbered 0 to 7, one of 0.5 or less sets
  // none.
  constexpr int ORDER[4][4] = {{0, 8, 2, 10}, {12, 4, 14, 6}, {3, 11, 1, 9}, {15, 7, 13, 5}};
  return share > ORDER[y % 4][x % 4] + 0.5;
}

constexpr int FOG_SHADES = 15;

// Three sines add up to between -3 and 3, so adding 3 and dividing by 6 gives 0 to 1. The last
// wave takes another wave as its shift; that one repeats over TILE too, so the bent wave still
// meets at the edges.
double fogAt(int x, int y, int across, int down) {  // 0 to 1
  return (3 + waves(x, y, 1, 1, 0) + waves(x, y, across, down, 2) + waves(x, y, 0, 2, waves(x, y, 1, 0, 1))) / 6;
}

Picture fog(int across, int down) {
  Picture made(TILE, TILE);
  for (int y = 0; y < TILE; ++y)
    for (int x = 0; x < TILE; ++x) made.set(x, y, uint8_t(1 + fogAt(x, y, across, down) * (FOG_SHADES - 1)));
  return made;
}

Picture wisps() {
  Picture made(TILE, TILE);
  for (int y = 0; y < TILE; ++y)
    for (int x = 0; x < TILE; ++x) {
      const double thick = fogAt(x, y, 1, 2);
      // A thickness of 0.5 gives a share of 6, so six of sixteen pixels are set. Below about 0.19
      // none are, and even at 1 one pixel in sixteen stays open.
      if (dotted(x, y, thick * 18 - 3)) made.set(x, y, uint8_t(1 + thick * (FOG_SHADES - 1)));
    }
  return made;
}

// Colours between two given ones, behind the transparent one.
std::vector<uint16_t> coloursBetween(std::array<int, 3> from, std::array<int, 3> to) {
  std::vector<uint16_t> made = {0};
  for (int i = 0; i < FOG_SHADES; ++i) {
    // Multiplies before it divides, or whole numbers would lose the small steps: from 20 to 28,
    // step 7 gives 20 + 8 * 7 / 14 = 24, and step 14 meets the end colour exactly.
    auto at = [&](size_t c) { return from[c] + (to[c] - from[c]) * i / (FOG_SHADES - 1); };
    made.push_back(rgb(at(0), at(1), at(2)));
  }
  return made;
}

// Six of 16×32: a drop, then splashes that open and sink.
Picture rain() {
  Picture made(16, 32 * 6);
  for (int i = 0; i < 12; ++i) made.set(8 + i / 2, 16 - i, i < 5 ? 3 : 2);
  for (int frame = 1; frame < 6; ++frame) {
    // Half the width of the splash runs 2, 3, 4, 3, 2 over frames 1 to 5. Its row is the one where
    // the drop of frame 0 ends.
    const int wide = frame < 4 ? 1 + frame : 7 - frame, top = frame * 32 + 16;
    for (int x = -wide; x <= wide; ++x) made.set(8 + x, top - (std::abs(x) == wide), std::abs(x) == wide ? 2 : 1);
    if (frame < 4) {
      made.set(8 - wide, top - 2 - frame, 3);
      made.set(8 + wide, top - 3, 3);
    }
  }
  return made;
}

Picture flake(bool large) {
  return large ? drawn(R"(
........
...#....
.#.#.#..
..###...
.#####..
..###...
.#.#.#..
...#....)")
               : drawn(R"(
........
........
...-....
..-#-...
...-....
........
........
........)");
}

Picture cloud() {
  Picture made(TILE, TILE);
  // Centre and radius of each puff. Where puffs overlap the larger number stays, so their order
  // does not matter: pixel (30, 32) is 2 in the second puff and 3 in the fourth, and ends as 3.
  constexpr int PUFFS[][3] = {{20, 36, 14}, {34, 28, 16}, {46, 38, 12}, {30, 42, 14}};
  for (int y = 0; y < TILE; ++y)
    for (int x = 0; x < TILE; ++x)
      for (const auto& [px, py, radius] : PUFFS)
        if (std::hypot(x - px, y - py) < radius) made.set(x, y, std::max(made.at(x, y), uint8_t(y < py ? 3 : 2)));
  return made;
}

Picture ash() {
  Picture made(TILE, TILE * 2);
  for (int i = 0; i < 44; ++i) {
    const int x = i * 37 % TILE, y = (i * 23 + i / 7 * 11) % TILE;
    for (int frame = 0; frame < 2; ++frame) {
      made.set((x + frame) % TILE, y + frame * TILE, uint8_t(1 + i % 3));
      // The row wraps before the frame is added, so a flake on the last row does not spill into
      // the other frame.
      if (i % 3 == frame) made.set((x + 1) % TILE, (y + 1) % TILE + frame * TILE, 1);
    }
  }
  return made;
}

// Below the layer a swirl of 32×32, its tiles one behind the other.
Picture sandstorm() {
  Picture made(TILE, TILE + 16), swirl(32, 32);
  for (int y = 0; y < TILE; ++y)
    for (int x = 0; x < TILE; ++x) {
      const double dust = waves(x, y, 1, 3, 0) + waves(x, y, 2, 5, waves(x, y, 1, 0, 1)) + waves(x, y, 1, -1, 2);
      if (dotted(x, y, dust * 3 + 5)) made.set(x, y, uint8_t(dust > 1 ? 3 : dust > 0 ? 2 : 1));
    }
  for (int i = 0; i < 160; ++i) {
    const double turn = i / 160. * 3 * M_PI, far = 3 + i / 13.;
    swirl.set(int(16 + far * std::cos(turn)), int(16 + far * std::sin(turn) / 2), uint8_t(1 + i % 3));
  }
  // Tile 5 is cut from (8, 8) and goes to (40, 64); tile 8 is cut from (0, 16) and starts the
  // second row at (0, 72).
  for (int tile = 0; tile < 16; ++tile) made.paste(swirl.part(tile % 4 * 8, tile / 4 * 8, 8, 8), tile % 8 * 8, TILE + tile / 8 * 8);
  return made;
}

Picture bubble() {
  return drawn(R"(
........
........
...##...
..#-.#..
..#..#..
...##...
........
........
..###...
.#-..#..
#-....#.
#.....#.
#.....#.
.#...#..
..###...
........)");
}

// The hotter, the paler and the more yellow.
std::string drought() {
  std::string made;
  for (int table = 1; table <= 6; ++table)
    for (int entry = 0; entry < 4096; ++entry) {
      // Doubles the four bits to the range of five and goes table/14 of the way to the goal. In
      // table 6 a red of 7 becomes 14 + 17 * 6 / 14 = 21, while a blue of 15 falls from 30 to 25.
      auto hot = [&](int four, int goal) { return four * 2 + (goal - four * 2) * table / 14; };
      const uint16_t colour = rgb(hot(entry & 15, 31), hot(entry >> 4 & 15, 29), hot(entry >> 8 & 15, 18));
      made += char(colour & 255);
      made += char(colour >> 8);
    }
  return made;
}

}  // namespace

void writeWeather(Cartridge& cartridge, bool dunmere) {
  if (!dunmere) return cartridge.sheet(ROOT + "weather/fog_horizontal.rgba", wisps(), coloursBetween({20, 22, 24}, {28, 29, 30}));

  const std::vector<uint16_t> WATER = {0, rgb(12, 18, 28), rgb(18, 24, 31), rgb(26, 30, 31)},
                              SNOW = {0, rgb(26, 28, 31), rgb(29, 30, 31), rgb(31, 31, 31)},
                              GREY = {0, rgb(10, 10, 11), rgb(16, 15, 15), rgb(22, 21, 20)},
                              SAND = {0, rgb(20, 14, 6), rgb(24, 18, 9), rgb(28, 23, 13)};
  const std::vector<uint16_t> CLOUD = {0, rgb(12, 13, 15), rgb(15, 16, 18), rgb(19, 19, 20)},
                              mist = coloursBetween({9, 10, 12}, {18, 19, 20});
  auto blobs = table();
  auto blob = [&](std::string_view name, const Picture& picture, const std::vector<uint16_t>& colours) {
    const std::string file = std::string(name) + ".rgba";
    cartridge.sheet(ROOT + "weather/" + file, picture, colours);
    blobs->set(name, table({{"file", file}, {"w", picture.width}, {"h", picture.height}}));
  };
  blob("rain", rain(), WATER);
  blob("snow_1", flake(false), SNOW);
  blob("snow_2", flake(true), SNOW);
  blob("cloud", cloud(), CLOUD);
  blob("ash", ash(), GREY);
  blob("sandstorm", sandstorm(), SAND);
  blob("fog_h", fog(2, 1), mist);
  blob("fog_d", fog(1, 3), mist);
  blob("bubble", bubble(), WATER);
  // The entries and tables given in the manifest below repeat the loop bounds of drought(), so
  // they must change together.
  cartridge.bytes(ROOT + "weather/drought.bin", drought());
  auto kinds = list();
  for (int palette = 0; palette < 32; ++palette) kinds->append(palette < 16 ? 1 : 2);  // people stay bright
  cartridge.data(ROOT + "weather/manifest.tdat", table({{"family", "dunmere"},
                                                        {"blobs", blobs},
                                                        {"drought", table({{"file", "drought.bin"}, {"entries", 4096}, {"tables", 6}})},
                                                        {"color_map_types", kinds}}));
}

}  // namespace practice::gen3
