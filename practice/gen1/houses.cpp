/*
 * Paints the buildings of a town into the scene's picture, in shades that run from 0 for light to
 * 3 for dark. house() asks the scene for the extent of the building at a cell, looks up the Style
 * for its letter and paints from back to front: roof, wall, door and windows, then emblem and
 * chimney. stall() reuses drawRoof() for its awning and crates() for what stands below. Later
 * strokes cover earlier ones, so the order of the calls is part of the picture.
 */
#include "practice/gen1/houses.hpp"

#include "practice/brush.hpp"

namespace practice::gen1 {
namespace {

// All in pixels. The wall takes the lowest WALL rows of a house and the roof gets the rest, so a
// house three cells high has 48 - 24 = 24 rows of roof. RIDGE is the row of the ridge, counted
// from the roof's top edge, and HIP is the width of the sloping end on either side.
constexpr int CELL = 16, WALL = 24, RIDGE = 10, HIP = 8;

// Eight by eight pixels of roof, again and again.
constexpr std::string_view SHINGLES = R"(
+.-----+
+.-----+
-+----+-
--++++--
---++.--
---++.--
--+--+--
++----++)";
constexpr std::string_view THATCH = R"(
-+--.-+-
-+--.-+-
--+-.--+
--+-.--+
+--+-.--
+--+-.--
-+--+-.-
-+--+-.-)";
constexpr std::string_view SLATES = R"(
#-------
#-++++++
#-++++++
########
----#---
++++#-++
++++#-++
########)";
constexpr std::string_view STONES = R"(
#.......
#.-----+
#.-----+
#-++++++
########
....#...
---+#.--
++++#-++)";
constexpr std::string_view BOARDS = R"(
........
--------
........
........
........
--------
........
........)";
constexpr std::string_view STRIPES = R"(
....++++
....++++
....++++
....++++
....++++
....++++
....++++
....++++)";

constexpr std::string_view WINDOW = R"(


   ##########
   #-.-##-.-#
   #.--##.--#
   #--+##--+#
   ##########
   #-.-##-.-#
   #.--##--+#
   #--+##-++#
  ############
  #.+.+..+.+.#
  ############)";
constexpr std::string_view ROUND_WINDOW = R"(


     ######
    #--##-.#
   #---##..-#
   #--.##.--#
   ##########
   #-..##--+#
   #..-##-++#
    #--##++#
     ######)";

constexpr std::string_view WOOD_DOOR = R"(
    ########
  ##++++++++##
 #++--++++--++#
 #+-..-++-..-+#
 #+-..-++-..-+#
 #++--++++--++#
 #++++++++++++#
 #+++#++++#+++#
 #+++#++++#+++#
 #+++#++++#.++#
 #+++#++++#+++#
 #+++#++++#+++#
 #+++#++++#+++#
 ##############
-..............-
################)";
constexpr std::string_view GLASS_DOOR = R"(
################
#-------------+#
#.####..####..+#
#.#-.+#.#.-+#.+#
#.#.-+#.#--+#.+#
#.#--+#.#-.+#.+#
#.#-.+#.#.-+#.+#
#.#.-+###.-+#.+#
#.#--+#.#--+#.+#
#.#-.+#.#-.+#.+#
#.#.-+#.#.-+#.+#
#.#--+#.#--+#.+#
#.####..####..+#
################
-..............-
################)";
constexpr std::string_view TUNNEL = R"(
   ##########
 ##..-.##.-..##
#.-.########-.+#
#-##########+#+#
##############-#
#.############+#
#-############+#
################
#.############+#
#-############+#
################
#.####++++####+#
#-##++----++##+#
##++--------++##
+--..........--+
################)";

constexpr std::string_view HEART = R"(
    ########
  ##........##
 #............#
 #..###..###..#
#..#+-+##+++#..#
#..#-+++++++#..#
#..#++++++++#..#
#...#++++++#...#
#....#++++#....#
 #....#++#....#
 #.....##.....#
  ##........##
    ########)";
constexpr std::string_view BASKET = R"(
    ########
  ##........##
 #....####....#
 #...#....#...#
#...#......#...#
#..##########..#
#..#-+-+-+-+#..#
#..#+-+-+-+-#..#
#...#-+-+-+#...#
 #...######...#
 #............#
  ##........##
    ########)";
constexpr std::string_view SPADE = R"(
    ########
  ##........##
 #....####....#
 #.....##.....#
#......##......#
#......##......#
#.....####.....#
#....#-+++#....#
#....#-+++#....#
 #...#-+++#...#
 #....####....#
  ##........##
    ########)";
constexpr std::string_view LEAF = R"(
    ########
  ##........##
 #......####..#
 #....##--+#..#
#....#--+-+#...#
#...#--+-++#...#
#...#-+--+#....#
#...#+-++#.....#
#...#####......#
 #.##.........#
 #.#..........#
  ##........##
    ########)";
constexpr std::string_view BELL = R"(
    ########
  ##........##
 #.....##.....#
 #....#..#....#
#....#..-+#....#
#....#..-+#....#
#....#..-+#....#
#...#..--++#...#
#...########...#
 #.....##.....#
 #............#
  ##........##
    ########)";
constexpr std::string_view CHIMNEY = R"(
########
#..--++#
########
 #.-+##
 ##-#+#
 #.-++#
 #-##+#
 #.-++#
 ######)";

struct Style {
  char letter;
  std::string_view roof, window, door, emblem, chimney;
  bool awning = false;  // hangs straight down, without a ridge
};
// house() finds its entry by letter, but stall() takes the last one for its awning, so the shop
// has to stay at the end.
constexpr Style STYLES[] = {
    {'A', SHINGLES, WINDOW, WOOD_DOOR, "", CHIMNEY},       {'B', THATCH, ROUND_WINDOW, WOOD_DOOR, "", CHIMNEY},
    {'L', SLATES, ROUND_WINDOW, WOOD_DOOR, LEAF, CHIMNEY}, {'S', SHINGLES, WINDOW, WOOD_DOOR, BELL, ""},
    {'G', STONES, ROUND_WINDOW, TUNNEL, SPADE, ""},        {'Q', STONES, WINDOW, WOOD_DOOR, "", ""},
    {'K', BOARDS, WINDOW, GLASS_DOOR, HEART, "", true},    {'M', STRIPES, WINDOW, GLASS_DOOR, BASKET, "", true},
};

// Seen from above: a ridge, and hips down to the corners. What faces the light is brighter.
void drawRoof(Picture& p, int left, int top, int width, int height, const Style& style) {
  // Cells are 16 pixels wide and a wall is 24 high, so width and height come out as multiples of 8
  // and whole tiles end flush with the roof's edges.
  for (int j = 0; j < height; j += 8)
    for (int i = 0; i < width; i += 8) stamp(p, left + i, top + j, style.roof);
  for (int j = 0; j < height && !style.awning; ++j) {
    for (int i = 0; i < width; ++i) {
      // side counts columns from the nearer end. In that column the hip spans the rows from..to
      // and narrows towards the ridge: with a height of 24, column 0 has rows 0 to 23, column 4
      // has rows 5 to 16 and column 7 has rows 8 to 11.
      int side = std::min(i, width - 1 - i), from = side * RIDGE / HIP, to = height - 1 - side * (height - RIDGE) / HIP;
      // Reads back the tile just painted and shifts it by one step, held within 0 to 3, so that
      // the pattern still shows through the light and shade.
      uint8_t shade = p.at(left + i, top + j), brighter = uint8_t(std::max(shade - 1, 0)), darker = uint8_t(std::min(shade + 1, 3));
      if (side < HIP && j >= from && j <= to)
        shade = j == to ? 3 : i < width / 2 ? brighter : darker;
      else if (j < RIDGE)
        shade = brighter;
      else if (j < RIDGE + 2)
        shade = j == RIDGE ? 0 : 3;
      p.set(left + i, top + j, shade);
    }
  }
  // The outline has to follow the tiles and the shading, which would both paint over it.
  fill(p, left, top, width, 1, 3);
  fill(p, left, top, 1, height, 3);
  fill(p, left + width - 1, top, 1, height, 3);
  fill(p, left, top + height - 2, width, 2, 3);
}

void drawWall(Picture& p, int left, int top, int width) {
  fill(p, left, top, width, WALL, 0);
  fill(p, left, top, width, 2, 2);  // the roof's shadow
  fill(p, left, top + 2, width, 1, 1);
  fill(p, left, top + WALL - 4, width, 4, 2);
  // Joints in the footing, one every 8 pixels. They are three rows high and not four, as the last
  // row becomes the ground line.
  for (int i = 3; i < width; i += 8) fill(p, left + i, top + WALL - 4, 1, 3, 3);
  fill(p, left, top + WALL - 1, width, 1, 3);
  fill(p, left, top, 1, WALL, 3);
  fill(p, left + width - 1, top, 1, WALL, 3);
  fill(p, left + width - 2, top, 1, WALL, 1);
}

}  // namespace

void house(Scene& scene, int x, int y) {
  Scene::Extent size = scene.extent(x, y);
  // outdoorLooks() ties this function to the letters of the houses, so it may be called for a cell
  // that yields no extent; nothing is drawn for that one.
  if (!size.width) return;
  // The search has to succeed, since its result is used at once: a letter added to HOUSES needs an
  // entry in STYLES too.
  const Style& style = *std::find_if(std::begin(STYLES), std::end(STYLES), [&](const Style& s) { return s.letter == scene.at(x, y); });
  Picture& p = scene.picture;
  int left = x * CELL, top = y * CELL, width = size.width * CELL, wall = top + size.height * CELL - WALL, row = y + size.height - 1;
  drawRoof(p, left, top, width, wall - top, style);
  drawWall(p, left, wall, width);
  // Finds the first 'D' in the bottom row. Without one, door ends up as size.width, and the
  // windows are spaced from there.
  int door = 0;
  while (door < size.width && scene.at(x + door, row) != 'D') ++door;
  // Windows stand at odd distances from the door and never in the end cells: five cells with the
  // door at 2 get windows at 1 and 3, four cells with the door at 1 get a single one at 2.
  for (int i = 0; i < size.width; ++i) {
    if (scene.at(x + i, row) == 'D')
      stamp(p, left + i * CELL, wall + WALL - CELL, style.door);
    else if ((i + door) % 2 && i > 0 && i < size.width - 1)
      stamp(p, left + i * CELL, wall, style.window);
  }
  // Emblems are 16 pixels wide, so this centres them: four cells leave 3 * 8 = 24 pixels on either
  // side. On a house three cells high the emblem crosses from roof to wall, so it must come after
  // both.
  stamp(p, left + (size.width - 1) * 8, top + 17, style.emblem);
  // Eight pixels wide, it ends 16 short of the right edge and so stays clear of the hip.
  stamp(p, left + width - 24, top + 1, style.chimney);
}

void crates(Scene& scene, int x, int y) {
  fill(scene.picture, x * CELL, y * CELL, CELL, CELL, 3);
  stamp(scene.picture, x * CELL, y * CELL, R"(
################
#.............-#
#.-##--##--##-+#
#.#+-##+-##+-#+#
#.-##--##--##-+#
#-------------+#
################
#.-----##-----+#
#.#####++#####+#
#.-----##-----+#
#.#####++#####+#
#.-----##-----+#
#.#####++#####+#
#-+++++##++++++#
################
++++++++++++++++)");
}

// Paints two rows of cells: the awning in row y and crates in row y + 1, whatever letters the plan
// has there.
void stall(Scene& scene, int x, int y) {
  Scene::Extent size = scene.extent(x, y);
  if (!size.width) return;
  const Style& shop = STYLES[std::size(STYLES) - 1];
  for (int i = 0; i < size.width; ++i) crates(scene, x + i, y + 1);
  drawRoof(scene.picture, x * CELL, y * CELL, size.width * CELL, CELL, shop);
}

}  // namespace practice::gen1
