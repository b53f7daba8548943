/*
 * Gives each tileset of this generation its looks, which tie a map letter to a colour code and a
 * drawing function. looksOf() copies a set of the first generation, which firstSets() builds once,
 * then swaps or adds single looks. The drawing functions paint cells of 16 pixels into a scene,
 * and some also set colour codes for squares of 8 pixels. slotOf() later turns such a code into a
 * palette slot, so a new code has to fit its cases.
 */
#include <numbers>

#include "practice/gen1/houses.hpp"
#include "practice/gen1/rooms.hpp"
#include "practice/gen1/story_places.hpp"
#include "practice/gen2/places.hpp"

namespace practice::gen2 {
namespace {

using gen1::put;

// The upper four bits choose the palette slot in slotOf(): 0x24 and 0x33 both lead to slot 3,
// while 0xB3 has no case there and falls to slot 1.
constexpr uint8_t HEADBUTT_TREE = 0x15, WHIRLPOOL = 0x24, WATERFALL = 0x33, LOW_WALL = 0xB3;
// Codes that no cell has, for parts that share their colours with nothing else.
constexpr uint8_t ROOF = 0xE0, WINDOW = 0xF0;

// Only a quarter is stored. Odd columns mirror it sideways and odd rows upside down, so two by two
// cells make a full whirl, and larger waters repeat it.
void whirl(Scene& scene, int x, int y) {
  static constexpr std::string_view QUARTERS[] = {R"(
------..........
---....-------..
--..---+++++++--
-.--+++++------+
-.-+++----......
.-++--...-------
.-+--..--+++++++
.-+-..-+++####++
.-+-.-++##++++##
.-+-.-+##+-----#
.-+-.-+#+--....-
.-+-.-+#+-..----
.-+-.-+#+-.-++++
.-+-.-+#+-.-+###
.-+-.-+#+-.-+###
.-+-.-+#+-.-++##)"};
  Scene::Extent size = scene.extent(x, y);
  // A width of 0 means that there is nothing to draw from this cell.
  if (!size.width) return;
  Picture quarter(16, 16);
  stamp(quarter, 0, 0, QUARTERS[0]);
  for (int j = 0; j < size.height; ++j) {
    for (int i = 0; i < size.width; ++i) {
      for (int p = 0; p < 256; ++p) {
        int px = p % 16, py = p / 16;
        scene.picture.set((x + i) * 16 + px, (y + j) * 16 + py, quarter.at(i % 2 ? 15 - px : px, j % 2 ? 15 - py : py));
      }
    }
  }
}

void fall(Scene& scene, int x, int y) {
  put(scene, x, y, R"(
.-.-+..-.-+-..-.
.-.-+..-.-+-..-.
.-..+-.-.-+-.--.
.--.+-.-..+-.-..
..-.+-.--.+--.-.
..-.-+..-.-+-.-.
-.-.-+..-.-+..-.
-.-.-+-.-.-+..--
-..--+-.-.--+.-.
--.-.+-.--.-+.-.
.-.-.+-..-.-+.-.
.-.--+--.-.-+..-
.-.-.-+-.-.-+-.-
.-.-.-+..-..+-.-
.-..--+..--.+-..
.--.-.+-..-.-+..)");
}

// A wall that can be passed downwards only.
void lowWall(Scene& scene, int x, int y) {
  put(scene, x, y, R"(
--.---.-----.---
.-----------.---
----.-----------
---------.------
################
#..-..#.-..#..-#
#.--++#--++#--+#
#-+++##++++#+++#
################
+#..-..-#.-..-#+
+#-++-++#-++-+#+
+##############+
++++++++++++++++
--+--+-++-+--+--
-----.-------.--
--.-------.-----)");
}

// The tower clock from behind: its great wheel, and daylight through the dial.
void wheel(Scene& scene, int x, int y) {
  Scene::Extent size = scene.extent(x, y);
  if (!size.width) return;
  // Half the width in pixels, used as the centre for both directions, so the wheel needs a square
  // area.
  const double middle = size.width * 8;
  for (int j = 0; j < size.height * 16; ++j) {
    for (int i = 0; i < size.width * 16; ++i) {
      double dx = i + 0.5 - middle, dy = j + 0.5 - middle, far = std::hypot(dx, dy), turn = std::atan2(dy, dx), light = -(dx + dy);
      // The cosine is positive in twelve sectors, which become teeth; between them the edge lies
      // 2.5 pixels further in. Four cells give a middle of 32 and edges at 31 and 28.5.
      double edge = middle - (std::cos(turn * 12) > 0 ? 1 : 3.5);
      // The remainder is the distance to the nearest twelfth of a turn, on either side of it, so a
      // mark is drawn evenly around each hour.
      bool hour = far > 6.5 && far < 8.5 && std::abs(std::remainder(turn, std::numbers::pi / 6)) < 0.1;
      // Tested from the outside in, and the first match wins: surroundings, outline, the body lit
      // from the top left, the inner ring, then hub, hour marks and dial.
      uint8_t shade = far > edge ? 2 : far > edge - 1.2 ? 3 : far > 10 ? (light > 0 ? 1 : 2) : far > 9 ? 3 : far < 2 ? 3 : hour ? 2 : 0;
      if (far < 7 && (std::abs(dx) < 0.8 || std::abs(dy) < 0.8)) shade = 3;
      scene.picture.set(x * 16 + i, y * 16 + j, shade);
    }
  }
}

constexpr std::string_view CLOCK = R"(
    ########
  ##........##
 #.....##.....#
 #............#
#.......#......#
#......#.......#
#.##..#.....##.#
#.....#........#
#......#.......#
 #............#
 #.....##.....#
  ##........##
    ########)";

// Roofs and windows have colours of their own: roofs follow the town, windows are lit at night.
void house(Scene& scene, int x, int y) {
  Scene::Extent size = scene.extent(x, y);
  gen1::house(scene, x, y);
  if (!size.width) return;
  // Centres the 16 pixels of the clock: a hall 6 cells wide has it 40 pixels in, with 40 left on
  // the other side.
  if (scene.at(x, y) == 'G') stamp(scene.picture, x * 16 + (size.width - 1) * 8, y * 16 + 17, CLOCK);  // the hall has a clock, too
  // Counted in half cells. A house 4 cells high has 8 rows: 5 of roof, 2 of windows and one left
  // as it was.
  int rows = size.height * 2 - 3, row = y + size.height - 1, door = 0;
  scene.setColourCode(x * 2, y * 2, size.width * 2, rows, ROOF);
  while (door < size.width && scene.at(x + door, row) != 'D') ++door;
  // Every second column gets a window, starting beside the door and leaving out both ends. With a
  // width of 5 and the door in column 2, these are 1 and 3.
  for (int i = 1; i < size.width - 1; ++i)
    if ((i + door) % 2) scene.setColourCode((x + i) * 2, y * 2 + rows, 2, 2, WINDOW);
}

// A mat covers half a cell; below it the floor goes on, in its own colours.
void mat(Scene& scene, int x, int y) {
  constexpr uint8_t FLOOR = 0;
  constexpr int CELL = 16, HALF = 8;
  gen1::mat(scene, x, y);
  // Looks backwards for a floor cell, from the end of the row above, so y has to be at least 1.
  // The lower half of that cell is copied, so that the floor's pattern goes on unbroken.
  int drawn = y * scene.width - 1;
  while (drawn > 0 && scene.at(drawn % scene.width, drawn / scene.width) != '.') --drawn;
  const int fromX = drawn % scene.width * CELL, fromY = drawn / scene.width * CELL + HALF;
  scene.picture.paste(scene.picture.part(fromX, fromY, CELL, HALF), x * CELL, y * CELL + HALF);
  scene.setColourCode(x * 2, y * 2 + 1, 2, 1, FLOOR);
}

// In a hall it is as pale as the ground that it stands on.
void lantern(Scene& scene, int x, int y) {
  constexpr uint8_t FLOOR = 0;
  // The set that looksOf() returns has this function under 'l', so the first generation's drawing
  // is fetched from its own set.
  static const std::vector<Look> looks = gen1::gymLooks();
  std::ranges::find(looks, 'l', &Look::letter)->draw(scene, x, y);
  scene.setColourCode(x * 2, y * 2, 2, 2, FLOOR);
}

// Built on the first call and then shared. Only three sets are named here; others, such as
// OUTDOORS_2, have to come from addStory().
const gen1::TileSets& firstSets() {
  static const gen1::TileSets sets = [] {
    gen1::TileSets sets = {{"HOUSE", gen1::indoorLooks()}, {"SHOP", gen1::shopLooks()}, {"CENTRE", gen1::centreLooks()}};
    std::vector<gen1::Place> places;
    for (auto group : {gen1::homeTown(), gen1::secondTown(), gen1::roads()}) places.insert(places.end(), group.begin(), group.end());
    gen1::addStory(places, sets);
    return sets;
  }();
  return sets;
}

// An empty code or a null function keeps what the look has. A letter that isn't in the set changes
// nothing.
void change(std::vector<Look>& looks, char letter, std::optional<uint8_t> code, void (*draw)(Scene&, int, int) = nullptr) {
  for (Look& look : looks) {
    if (look.letter != letter) continue;
    look.code = code.value_or(look.code);
    if (draw) look.draw = draw;
  }
}

}  // namespace

std::vector<Look> looksOf(std::string_view tileset) {
  std::string_view first = tileset == "OUTDOORS" ? "OUTDOORS_2" : tileset;
  // A copy, so the changes below never reach the shared sets. The name has to exist there, as the
  // result of the search is used unchecked.
  std::vector<Look> looks = std::ranges::find(firstSets(), first, &gen1::TileSets::value_type::first)->second;
  // Found by function and not by letter, so it catches each look that draws a mat.
  for (Look& look : looks)
    if (look.draw == gen1::mat) look.draw = mat;
  if (tileset == "OUTDOORS") {
    change(looks, 'o', HEADBUTT_TREE);
    looks.push_back({'i', gen1::MAT, std::ranges::find(looks, '.', &Look::letter)->draw});  // a path that leaves the map
    for (char letter : gen1::HOUSES) change(looks, letter, {}, house);
  }
  if (tileset == "GYMS") change(looks, 'l', {}, lantern);
  if (tileset == "HALLS") looks.push_back({'G', gen1::BROWN, wheel});
  if (tileset == "CAVES") {
    looks.push_back({'N', WHIRLPOOL, whirl});
    looks.push_back({'F', WATERFALL, fall});
    looks.push_back({'_', LOW_WALL, lowWall});
  }
  return looks;
}

// Code 7 is tested before the switch, where its upper bits of 0 would give slot 1. Slot 7 for
// roofs has to agree with ROOFS in repaint().
int slotOf(uint8_t colourCode) {
  if (colourCode == 7 || colourCode >> 4 == 1) return 2;  // all that grows; walls of rooms
  switch (colourCode >> 4) {
    case 2:
    case 3:
      return 3;
    case 6:
      return 4;
    case 7:
      return 5;
    case 9:
      return 6;
    case ROOF >> 4:
      return 7;
    case WINDOW >> 4:
      return 8;
    default:
      return 1;
  }
}

}  // namespace practice::gen2
