// The tile sets: generation 1's looks in more colours, and the ground that only this generation knows.
#include <array>
#include <stdexcept>

#include "practice/brush.hpp"
#include "practice/cartridge.hpp"
#include "practice/gen1/houses.hpp"
#include "practice/gen1/places.hpp"
#include "practice/gen2/places.hpp"
#include "practice/gen3/places.hpp"

namespace practice::gen3 {
namespace {

// Collision codes for the looks below. FLOOR also serves drawing functions as a colour code, for
// cells whose ground should look like floor whatever their own code is.
constexpr uint8_t FLOOR = 0, WALL = 7, TURF = 0x13, GRASS = 0x18, GREY = 0x0F, ROCK = 0x91, DOOR = 0x71;

constexpr std::string_view CROWN = R"(
    ########
  ##-------+##
 #---------++ #
 #--------+--+++#
#-----+-----+++#
#---+----+--+++#
#-----------+++#
 #--+----+-+++#
 #------+--+++#
  #---+--+-++#
  ##------+##
    ##++###)";
constexpr std::string_view SHORT_BLADES = R"(



   +      .+
  .+ +   .+ +
   ++     ++
         .
  .    .+
 .+ +   ++ +
  ++

      .+    .+
  .  .+ +  .+ +
 .+   ++    ++
  ++ +)";
constexpr std::string_view LONG_BLADES = R"(
 .+  .+  .+  .+
-.+ -.+ -.+ -.+
-.+#-.+#-.+#-.+#
-.+#-.+#-.+#-.+#
-.++-.++-.++-.++
.-+#.-+#.-+#.-+#
.-+#.-+#.-+#.-+#
.-++.-++.-++.-++
-.+#-.+#-.+#-.+#
-.+#-.+#-.+#-.+#
-.++-.++-.++-.++
.-+#.-+#.-+#.-+#
.-+#.-+#.-+#.-+#
.+##.+##.+##.+##
+###+###+###+###
################)";
constexpr std::string_view TUFTS = R"(

  .    .
 .-+  .-+   .
 -+#  -+#  .-+
.-+#+.-+#+ -+#
 +##  +## .-+#+
           +##
    .    .
   .-+  .-+   .
   -+#  -+#  .-+
  .-+#+.-+#+ -+#
   +##  +## .-+#+
             +##)";
// Fills the whole cell without a gap, so that a mark drawn with it needs no ground below; GLOW
// does the same.
constexpr std::string_view FLAKES = R"(
----------------
--.-------------
-...------.-----
--.------...----
----------.-----
----------------
-----+----------
--------------.-
-.-----------...
...----.------.-
-.----...-------
-------.----+---
----------------
---+------------
-----------.----
----------...---)";
constexpr std::string_view GLOW = R"(
++++++++++++++++
++---+++++++--++
+-...-++++--..-+
+-...-+++-....-+
++---++++-...-++
++++++++++---+++
++++++++++++++++
++++--++++++++++
+++-..-++++++--+
++-....-++++-..-
+++-..-++++++--+
++++--++++++++++
+--++++++---++++
-..-++++-...-+++
+--++++++---++++
++++++++++++++++)";
constexpr std::string_view DOORWAY = R"(
  ############
 ##..........##
##.##########.##
#.############.#
#.############.#
#.############.#
#.############.#
#.############.#
#.############.#
#.############.#
#.############.#
#.############.#
#.############.#
#.############.#
#.############.#
#.############.#)";
constexpr std::string_view STOOL = R"(


    ########
  ##........##
 #..--------..#
 #.----------.#
 #------------#
 #+----------+#
  ##++++++++##
  #+########+#
  #+#      #+#
  #+#      #+#
  ###      ###)";
constexpr std::string_view BOARD = R"(

 ##############
 #............#
 #.###.####.#.#
 #............#
 #.####.#.###.#
 #............#
 ##############
   #.#    #.#
   #.#    #.#
   #.#    #.#
   ###    ###)";
constexpr std::string_view LETTER_BOX = R"(

  #############
 #...##......-+#
 #..#..#.....-+#
 #..#..#..##.-+#
 #...##...##.-+#
 #...........-+#
 ###############
      #-++#
      #-++#
      #-++#
      #-++#
      #-++#
      #####)";
constexpr std::string_view BENCH = R"(




 ##############
 #............#
 ##############
 #------------#
 ##############
 #............#
 #------------#
 ##############
 #-#        #-#
 #-#        #-#
 ###        ###)";
constexpr std::string_view SCREEN = R"(
 ##############
 #............#
 #.##########.#
 #.#........#.#
 #.#.--..--.#.#
 #.#........#.#
 #.##########.#
 #............#
 ##############
    #.----+#
  ############
  #.--------+#
  #.-##-##-.+#
  #++++++++++#
  ############)";

constexpr std::string_view REELS = R"(
 ############
#............#
#.##########-#
#.#..#..#..#-###
#.#-+#-+#-+#-#.#
#.#++#++#++#-###
#.#..#..#..#-##
#.##########-##
#------------##
##############
#.--------++#
#.-######-++#
#.-#....#-++#
#.-######-++#
#+++++++++++#
 ############)";
constexpr std::string_view BOX_TOP = R"(
################
................
.--------------.
.--------------.
.--------------.
.--------------.
.--------------.
.--------------.
................
################
-+----+--+----+-
-+----+--+----+-
-+----+--+----+-
-+----+--+----+-
++++++++++++++++
################)";
constexpr std::string_view PRIZE_WHEEL = R"(
     ######
   ##..##--##
  #....##----#
 #-#...##---#.#
 #--#..##--#..#
#----#.##-#....#
#-----####.....#
################
#.....####-----#
#....#-##.#----#
 #..#--##..#--#
 #.#---##...#-#
  #----##....#
   ##--##..##
     ######
    ########)";

// Four pixels wide, like a block of the diorama, which then shows it as it is drawn.
constexpr std::string_view LAMP = R"(
    ####
    #--#
    #--#
    #--#
    #--#
    ####
    #+-#
    #+-#
    #+-#
    #+-#
    #+-#
    #+-#
    #+-#
    #+-#
    #+-#
    ####)";
constexpr std::string_view CLIFF_FACE = R"(
-++-+++-+++#+++-
++++-++#+++--++-
-++-+++#++++-++-
+#++-++-+++--+++
+#+--++-#+++-++-
-++-+++-#+++++#-
-+++-+++#++--+#-
-++-+++-+++-+++#
+++++++-+++--++#
#++--+++-++-+++-
#++-+++--+++-++-
-+++-+#++++--++-
-++--+#-+++-++++
-+++-++-+#+--++-
-++-+++++#++-++-
++++-++-+++--+++)";
constexpr std::string_view CLIFF_TOP = R"(
................
.......--.......
................
...-............
..+-........--..
...............
................
.........-......
........+-......
................
................
.--.........-...
...........+-...
.....-..........
................
................)";
// Just six rows: cliff() stamps them over CLIFF_FACE, so that the highest cell of a steep side
// begins with a strip of the flat ground above it.
constexpr std::string_view CLIFF_EDGE = R"(
................
................
................
----------------
-++-++--++-+--+-
++++++++++++++++)";
// The pattern repeats every four rows, so that steps in cells one above the other join without a
// seam.
constexpr std::string_view STEPS = R"(
................
-..............-
++++++++++++++++
################
................
-..............-
++++++++++++++++
################
................
-..............-
++++++++++++++++
################
................
-..............-
++++++++++++++++
################)";

// A letter in a plan that this generation adds. drawMark() builds its picture from the bottom up:
// the letter `under` it, the grounds in `like`, then the coats. add() turns the same row into a
// look and a ground of a style.
struct Mark {
  char letter;
  uint8_t code;  // its collision code: which colours it has, and whether it can be walked on
  std::string_view behaviour;
  char under = 0;                      // the letter below it
  // Stamped in this order, the second over the first; one without rows is skipped.
  std::array<DyedRows, 2> coats = {};  // what lies on that
  std::string_view like = {};          // or: ground drawn as a `Patch` is
  // Not drawn by drawMark(): add() passes it on with the ground.
  std::string_view above = {};
};

// For both families. Several names in `like` are drawn one over the other, so "SAND PUDDLE" is a
// puddle on sand. 'O' lies on 'R', which drawMark() treats as a case of its own.
constexpr Mark OUTDOOR_MARKS[] = {
    {'p', FLOOR, "PUDDLE", 0, {}, "SAND PUDDLE"},  {'~', FLOOR, "SHALLOW_WATER", 0, {}, "HOT_SPRINGS"},
    {'y', FLOOR, "SAND", 0, {}, "SAND"},           {'^', TURF, "NORMAL", ',', {}, {}, CROWN},
    {'P', FLOOR, "NORMAL", 0, {}, "PLANK_BRIDGE"}, {'O', DOOR, "CAVE_DOOR", 'R', {}, "CAVE_DOOR"},
};
// Marks for grass that can be cut: each kind, and what is left of it.
constexpr Mark KESTMAR_MARKS[] = {
    {'1', WALL, "KIVVET_CENTER_SIGN", ',', {{{BOARD, 'r'}}}},
    {'2', WALL, "KIVMART_SIGN", ',', {{{BOARD, 'b'}}}},
    {'3', WALL, "ULTIMATE_GOAL_SIGN", ',', {{{BOARD, 'v'}}}},
    {'4', WALL, "HIGHEST_AUTHORITY_SIGN", ',', {{{BOARD, 'y'}}}},
    {'5', GRASS, "TALL_GRASS", 'g', {}, {}, CROWN},
    {'6', GRASS, "TALL_GRASS", 'g', {{{TUFTS, 'g'}}}, {}, CROWN},
    {'7', GRASS, "TALL_GRASS", 'g', {{{SHORT_BLADES, 'g'}}}, {}, CROWN},
    {'8', GRASS, "TALL_GRASS", ',', {{{TUFTS, 'y'}}}},
    {'9', GRASS, "TALL_GRASS", ',', {{{TUFTS, 'g'}}}},
    {'<', GRASS, "TALL_GRASS", ',', {{{LONG_BLADES, 'g'}}}, {}, CROWN},
    {'=', GRASS, "TALL_GRASS", ',', {{{TUFTS, 'v'}}}, {}, CROWN},
    {'>', GRASS, "TALL_GRASS", ',', {{{LONG_BLADES, 'y'}}}, {}, CROWN},
    {'(', TURF, "NORMAL", ',', {{{SHORT_BLADES, 'g'}}}, {}, CROWN},
    {')', TURF, "NORMAL", ',', {{{SHORT_BLADES, 'y'}}}, {}, CROWN},
    {'[', TURF, "NORMAL", ',', {{{SHORT_BLADES, 'v'}}}, {}, CROWN},
    {']', TURF, "NORMAL", ',', {{{SHORT_BLADES, 'y'}}}},
    {'{', TURF, "NORMAL", ',', {{{SHORT_BLADES, 'r'}}}, {}, CROWN},
    {'_', TURF, "NORMAL", ',', {{{SHORT_BLADES, 'b'}}}, {}, CROWN},
    {'}', TURF, "NORMAL", ',', {{{SHORT_BLADES, 's'}}}, {}, CROWN},
    {'%', TURF, "NORMAL", ',', {{{SHORT_BLADES, 'g'}}}},
};
// Many letters mean something else in KESTMAR_MARKS; a set gets one of the two tables, not both.
// Marks may lie on marks of the same table: 'a' lies on '%' and '5' on '7', wherever these stand
// in the list.
constexpr Mark DUNMERE_MARKS[] = {
    {'k', GRASS, "LONG_GRASS", 0, {{{LONG_BLADES, 'g'}}}},
    {'j', TURF, "SHORT_GRASS", ',', {{{SHORT_BLADES, 'g'}}}},
    {'d', FLOOR, "DEEP_SAND", 0, {}, "FOOTPRINTS"},
    {'n', FLOOR, "FOOTPRINTS", 0, {}, "SAND"},
    {'i', FLOOR, "ICE", 0, {}, "ICE"},
    {';', FLOOR, "NORMAL", 0, {{{FLAKES, 'n'}}}},
    {'!', GRASS, "LONG_GRASS", 0, {{{LONG_BLADES, 'y'}}}},
    {'<', GRASS, "LONG_GRASS_SOUTH_EDGE", ',', {{{TUFTS, 'g'}}}},
    {'=', GRASS, "LONG_GRASS_SOUTH_EDGE", ',', {{{TUFTS, 'y'}}}},
    {'>', GRASS, "LONG_GRASS_SOUTH_EDGE", ',', {{{TUFTS, 'v'}}}},
    {'{', TURF, "NORMAL", ',', {{{SHORT_BLADES, 'y'}}}},
    {'_', TURF, "NORMAL", ',', {{{SHORT_BLADES, 'v'}}}},
    {'}', TURF, "NORMAL", ',', {{{SHORT_BLADES, 's'}}}},
    {'(', GRASS, "TALL_GRASS", 'g', {}, {}, CROWN},
    {')', GRASS, "TALL_GRASS", 'g', {{{SHORT_BLADES, 'y'}}}, {}, CROWN},
    {'|', GRASS, "TALL_GRASS", 'g', {{{TUFTS, 'g'}}}, {}, CROWN},
    {'[', TURF, "NORMAL", ',', {{{SHORT_BLADES, 'b'}}}, {}, CROWN},
    {']', TURF, "NORMAL", ',', {{{SHORT_BLADES, 'r'}}}, {}, CROWN},
    {'/', TURF, "NORMAL", ',', {{{SHORT_BLADES, 'g'}}}, {}, CROWN},
    {'a', TURF, "ASHGRASS", '%', {{{TUFTS, 'a'}}}},
    {'+', GRASS, "TALL_GRASS", '%', {{{TUFTS, 'g'}}}},
    {'%', FLOOR, "NORMAL", 0, {{{GLOW, 'l'}}}},
    {'5', TURF, "ASHGRASS", '7', {{{TUFTS, 'a'}}}},
    {'6', GRASS, "TALL_GRASS", '7', {{{TUFTS, 'g'}}}},
    {'7', FLOOR, "NORMAL", 0, {{{FLAKES, 'a'}}}},
};
// Added to the shop as well as to the centre; in both, the floor below the stools is the one from
// the centre's looks.
constexpr Mark CENTRE_MARKS[] = {{'u', FLOOR, "UP_ESCALATOR", 0, {}, "UP_ESCALATOR"},
                                 {'d', FLOOR, "DOWN_ESCALATOR", 0, {}, "DOWN_ESCALATOR"},
                                 {'1', FLOOR, "NORMAL", '.', {{{STOOL, 'r'}}}},
                                 {'2', FLOOR, "NORMAL", '.', {{{STOOL, 'b'}}}}};
// '7' has no coat: it is the bare floor under a letter of its own, so that it can be given a name
// of its own in commonPairs().
constexpr Mark HOUSE_MARKS[] = {{'j', FLOOR, "SECRET_BASE_JUMP_MAT", '.', {}, "SECRET_BASE_JUMP_MAT"},
                                {'z', FLOOR, "SECRET_BASE_SPIN_MAT", '.', {}, "SECRET_BASE_SPIN_MAT"},
                                {'1', WALL, "PC", '.', {{{SCREEN, 's'}}}},
                                {'2', WALL, "PC", '.', {{{SCREEN, 'l'}}}},
                                {'3', WALL, "NORMAL", 'W', {{{DOORWAY, 'y'}}}},
                                {'4', WALL, "NORMAL", '.', {{{BOARD, 'y'}}}},
                                {'5', FLOOR, "NORMAL", '.', {{{SHORT_BLADES, 'y'}}}},
                                {'6', WALL, "NORMAL", 'W', {{{SHORT_BLADES, 'y'}}}},
                                {'7', FLOOR, "NORMAL", '.'}};
// What appears in the wall after the player has read it.
constexpr Mark CHAMBER_MARKS[] = {
    {'1', FLOOR, "NORMAL", 'W', {{{SHORT_BLADES, 'y'}}}}, {'2', FLOOR, "NORMAL", 'W', {{{TUFTS, 'y'}}}},
    {'3', FLOOR, "NORMAL", 'W', {{{SHORT_BLADES, 'v'}}}}, {'4', FLOOR, "NORMAL", 'W', {{{SHORT_BLADES, 's'}}}},
    {'5', DOOR, "CAVE_DOOR", 'W', {{{DOORWAY, 's'}}}},    {'6', FLOOR, "NORMAL", 'W', {{{SHORT_BLADES, 'b'}}}}};

// For the tent, which begins as a copy of the house, so these things stand on the house's floor.
constexpr Mark MACHINE_MARKS[] = {{'$', WALL, "NORMAL", '.', {{{REELS, 'r'}}}},
                                  {'?', WALL, "NORMAL", '.', {{{REELS, 's'}}}},
                                  {'C', WALL, "COUNTER", '.', {{{BOX_TOP, 'w'}}}},
                                  {'@', WALL, "NORMAL", '.', {{{PRIZE_WHEEL, 'l'}}}}};

// A template argument below: mark<KIND> can then be stored as a drawing function that takes
// nothing but scene, x and y, and still knows which table it belongs to.
enum PairKind { Outdoors, KestmarLand, DunmereLand, Centre, House, Games, Chamber };

// A new kind needs a case here, or it would silently get the marks of the chamber.
std::span<const Mark> marksOf(PairKind kind) {
  switch (kind) {
    case Outdoors:
      return OUTDOOR_MARKS;
    case KestmarLand:
      return KESTMAR_MARKS;
    case DunmereLand:
      return DUNMERE_MARKS;
    case Centre:
      return CENTRE_MARKS;
    case House:
      return HOUSE_MARKS;
    case Games:
      return MACHINE_MARKS;
    default:
      return CHAMBER_MARKS;
  }
}

// The looks of the older generations that a mark of this kind may lie on; the three outdoor kinds
// share the land. They are built at the first call and kept, so the returned reference stays
// valid.
const std::vector<Look>& looksBelow(PairKind kind) {
  static const std::vector<Look> land = gen1::outdoorLooks(), house = gen1::indoorLooks(), cave = gen2::looksOf("CAVES"),
                                 centre = gen1::centreLooks();
  return kind == House || kind == Games ? house : kind == Centre ? centre : kind == Chamber ? cave : land;
}

// The wall of the caves, drawn first and dyed afterwards. The caves' set must have a 'W', since
// the search is not checked.
void rocks(Scene& scene, int x, int y) {
  static const std::vector<Look> looks = gen2::looksOf("CAVES");
  std::ranges::find(looks, 'W', &Look::letter)->draw(scene, x, y);
  dyeOver(scene, x, y, 1, 1, 's');
}

// A cliff of earth: flat on top, steep where it ends, in the colours of a path. '&' is a way into it.
void cliff(Scene& scene, int x, int y) {
  // So many cells at the foot of a cliff show its steep side; cells further up are its flat top.
  constexpr int FACE = 3;
  auto goesOn = [&](int cells) { return scene.at(x, y + cells) == '@' || scene.at(x, y + cells) == '&'; };
  // Counts the cliff cells directly below, up to FACE. In a column of six, the upper three have at
  // least three below them and are flat, the fourth has two and gets the brink, and the last two
  // are plain rock. A column of two cells has no brink at all.
  int below = 0;
  while (below < FACE && goesOn(below + 1)) ++below;
  stamp(scene.picture, x * CELL, y * CELL, below == FACE ? CLIFF_TOP : CLIFF_FACE);
  if (below == FACE - 1) stamp(scene.picture, x * CELL, y * CELL, CLIFF_EDGE);
  // Colour codes are set by half cells, so a whole cell is two by two of them.
  scene.setColourCode(x * 2, y * 2, 2, 2, FLOOR);
  // Comes last, because the rock would cover the opening.
  if (scene.at(x, y) == '&') drawGround(scene, x, y, "CAVE_DOOR");
}

template <PairKind KIND>
void mark(Scene& scene, int x, int y);

// Calls itself for a mark that lies on another mark, so `under` letters must not lead round in a
// circle. Each chain has to end at a mark without one, at 'R', or at a look of an older
// generation.
template <PairKind KIND>
void drawMark(Scene& scene, int x, int y, const Mark& mark) {
  // commonPairs() adds 'R' by itself, so neither of the two lists searched below can be relied on
  // to have it.
  if (mark.under == 'R') {
    rocks(scene, x, y);
  } else if (mark.under) {
    // Marks of the same kind go before the older looks. The look is used only if no mark was
    // found, and then it must exist.
    auto other = std::ranges::find(marksOf(KIND), mark.under, &Mark::letter);
    auto below = std::ranges::find(looksBelow(KIND), mark.under, &Look::letter);
    if (other != marksOf(KIND).end())
      drawMark<KIND>(scene, x, y, *other);
    else
      below->draw(scene, x, y);
  }
  for (const std::string& ground : split(mark.like, ' ')) drawGround(scene, x, y, ground);
  for (const DyedRows& coat : mark.coats)
    if (!coat.rows.empty()) stampDyed(scene, x, y, coat.rows, coat.dye);
  // Things in a room often have the code WALL; without this, the floor that shows around them
  // would be coloured like a wall.
  if (mark.under == '.') scene.setColourCode(x * 2, y * 2, 2, 2, FLOOR);
}

template <PairKind KIND>
void mark(Scene& scene, int x, int y) {
  // The loop does not stop at a match, so a letter must occur once in a table, or both rows would
  // be drawn over each other.
  for (const Mark& one : marksOf(KIND))
    if (one.letter == scene.at(x, y)) drawMark<KIND>(scene, x, y, one);
}

// Adds the marks of a kind to a set.
template <PairKind KIND>
void add(TilesetPair::Style& style) {
  for (const Mark& one : marksOf(KIND)) {
    // A mark takes the place of an older look with the same letter. Grounds are just added to, so
    // a style's own list of them must be set before its marks are added.
    std::erase_if(style.looks, [&](const Look& look) { return look.letter == one.letter; });
    style.looks.push_back({one.letter, one.code, mark<KIND>});
    // The 3 is the elevation; all marks have the same one.
    style.grounds.push_back({one.letter, one.behaviour, 3, one.above});
  }
}

// --- things that generation 1 drew in the colours of the lawn, now in dyes of their own

// Colours everything within an outline.
void dyeThing(Scene& scene, int x, int y, char dye) {
  // The shade of outlines, which holds back the fill below.
  constexpr uint8_t INK = 3;
  // The points reached from the edge of the cell without crossing ink. What remains is the thing
  // together with its outline; a gap in the outline would let the fill in and leave the inside
  // without its dye.
  std::array<bool, CELL * CELL> outside{};
  std::vector<int> open;
  // The bounds must be tested first, as the next test uses the point as an index. A point is
  // marked when it is put on the list, so it gets there once.
  auto visit = [&](int i, int j) {
    if (i < 0 || j < 0 || i >= CELL || j >= CELL || outside[size_t(j * CELL + i)] || scene.picture.at(x * CELL + i, y * CELL + j) == INK)
      return;
    outside[size_t(j * CELL + i)] = true;
    open.push_back(j * CELL + i);
  };
  for (int i = 0; i < CELL; ++i) {
    visit(i, 0);
    visit(i, CELL - 1);
    visit(0, i);
    visit(CELL - 1, i);
  }
  // Spreads in four directions and not across corners, so an outline whose points touch only at
  // their corners still holds.
  while (!open.empty()) {
    const int at = open.back(), i = at % CELL, j = at / CELL;
    open.pop_back();
    visit(i + 1, j);
    visit(i - 1, j);
    visit(i, j + 1);
    visit(i, j - 1);
  }
  for (int at = 0; at < CELL * CELL; ++at) {
    const int px = x * CELL + at % CELL, py = y * CELL + at / CELL;
    // Dyes the four plain shades, 0 to 3; a point with any higher value keeps its colour.
    if (uint8_t shade = scene.picture.at(px, py); !outside[size_t(at)] && shade < 4) scene.picture.set(px, py, dyed(dye, shade));
  }
}

// The dye of a roof by the letter of its house; 'A' and 'K' share one, and a letter without a case
// here gets 's'.
char roofOf(char house) {
  switch (house) {
    case 'A':
      return 'r';
    case 'B':
      return 'y';
    case 'L':
      return 'v';
    case 'S':
      return 'l';
    case 'K':
      return 'r';
    case 'M':
      return 'b';
    default:
      return 's';
  }
}

// Turns what small frames enclose into glass, which is lit at night where the picture is drawn so.
void glaze(Picture& picture, int left, int top, int right, int bottom) {
  constexpr uint8_t FRAME = 3;
  // The most points that a pane may have; the open wall between the windows is also an area
  // without frames, and this keeps a large one from becoming glass.
  constexpr size_t LARGEST = 32;
  std::vector<std::pair<int, int>> pane;
  // Shared by all the starting points of a call, so each point is counted into one area and no
  // area is looked at twice.
  std::vector<uint8_t> seen(size_t((right - left) * (bottom - top)));
  auto visit = [&](int i, int j) {
    if (i < left || j < top || i >= right || j >= bottom || picture.at(i, j) == FRAME) return;
    // Marks the point and adds it only if it was not marked before.
    if (uint8_t& known = seen[size_t((j - top) * (right - left) + i - left)]; !std::exchange(known, 1)) pane.emplace_back(i, j);
  };
  for (int j = top; j < bottom; ++j)
    for (int i = left; i < right; ++i) {
      pane.clear();
      visit(i, j);
      // The search goes down row by row, so the first point found of an area lies in its highest
      // row: `j` is the top, and no smallest y has to be kept.
      int lowest = j, west = i, east = i;
      // The list grows while it is read, so it is walked by index and each point is copied: adding
      // to it may move its contents.
      for (size_t n = 0; n < pane.size(); ++n) {
        const auto [x, y] = pane[n];
        lowest = std::max(lowest, y);
        west = std::min(west, x);
        east = std::max(east, x);
        visit(x + 1, y);
        visit(x - 1, y);
        visit(x, y + 1);
        visit(x, y - 1);
      }
      const size_t around = size_t((east - west + 1) * (lowest - j + 1));
      // Glass has at most 32 points, at least three rows, and fills half of the box around it or
      // more. A pane of 4 by 5 passes with 20 of 20; a rim of 12 points around a box of 6 by 6
      // fails, as 24 is less than 36. A start on a frame or on a known point leaves the list empty
      // and fails by its height.
      if (pane.size() > LARGEST || lowest < j + 2 || 2 * pane.size() < around) continue;  // the rim of an arch is no window
      for (auto [x, y] : pane) picture.set(x, y, dyed('n', picture.at(x, y)));
    }
}

// The ground below a lamp or a sign: grass, unless there is road or sand on both sides.
void roadside(Scene& scene, int x, int y) {
  static const std::vector<Look> looks = gen1::outdoorLooks();
  // True if this ground lies both above and below, or both left and right. One side alone is not
  // enough, so a lamp at the edge of a road stands on grass.
  auto amid = [&](char ground) {
    auto lies = [&](int i, int j) { return scene.at(x + i, y + j) == ground; };
    return (lies(0, -1) && lies(0, 1)) || (lies(-1, 0) && lies(1, 0));
  };
  // If there is road one way and sand the other, the road is drawn first and the sand covers it.
  const bool paved = amid('.'), beach = amid('y');
  std::ranges::find(looks, paved ? '.' : ',', &Look::letter)->draw(scene, x, y);
  if (beach) drawGround(scene, x, y, "SAND");
  if (paved || beach) scene.setColourCode(x * 2, y * 2, 2, 2, FLOOR);
}

// Draws the older look first and then changes its points, so each case works on plain shades.
// Letters that are bigger than a cell ask extent() for their size.
void recolour(Scene& scene, int x, int y) {
  const char letter = scene.at(x, y);
  static const std::vector<Look> looks = gen1::outdoorLooks();
  std::ranges::find(looks, letter, &Look::letter)->draw(scene, x, y);
  // Reads each point just before its change, so a change may see what an earlier one has written
  // further on in the cell.
  auto each = [&](auto change) {
    for (int j = y * CELL; j < (y + 1) * CELL; ++j)
      for (int i = x * CELL; i < (x + 1) * CELL; ++i) change(i, j, scene.picture.at(i, j));
  };
  switch (letter) {
    case 'f': {
      // The dye follows from the place alone and is the same in each build: x 1, y 0 gives 7 % 4 =
      // 3 and so 'n'; x 0, y 1 gives 'y'.
      const char dye = "ryvn"[(x * 7 + y * 5) % 4];
      each([&](int i, int j, uint8_t shade) {
        // Touches only the lightest and the darkest shade: the dark points become yellow, the
        // light ones get the dye chosen above.
        if (shade == 0 || shade == 3) scene.picture.set(i, j, shade ? dyed('y', 1) : dyed(dye, dye == 'n' ? 0 : 1));
      });
      return;
    }
    case 'o':
      each([&](int i, int j, uint8_t shade) {
        // A light point with ink to its right and below it becomes the corner of a dyed block of
        // two by two, from light at the upper left to dark at the lower right. The points written
        // ahead are no longer plain, so the scan does not begin another block on them.
        if (shade == 0 && scene.picture.at(i + 1, j) == 3 && scene.picture.at(i, j + 1) == 3)
          for (int k = 0; k < 4; ++k) scene.picture.set(i + k % 2, j + k / 2, dyed('r', k == 0 ? 0 : k == 3 ? 2 : 1));
      });
      return;
    case 'h':
      return dyeThing(scene, x, y, 'n');
    case 'l':
      roadside(scene, x, y);
      return stampDyed(scene, x, y, LAMP, 's');
    case 'r':
      return dyeThing(scene, x, y, 's');
    case 'z':
      // Three columns share a dye before it changes: x from 6 to 8 with y 1 gives (2 + 1) % 4 = 3
      // and so 'v'. Cells for which extent() gives no width are left alone.
      if (Scene::Extent size = scene.extent(x, y); size.width) dyeOver(scene, x, y, size.width, 1, "rbgv"[(x / 3 + y) % 4]);
      return;
    default:
      break;
  }
  // These get a new drawing instead of a dye: the ground is laid over the old one, and the thing
  // is stamped on that.
  if (letter == 's' || letter == 'b' || letter == 'm') {
    roadside(scene, x, y);
    return stampDyed(scene, x, y, letter == 's' ? BOARD : letter == 'b' ? BENCH : LETTER_BOX, letter == 'm' ? 'r' : 'w');
  }
  Scene::Extent size = scene.extent(x, y);
  if (!size.width || gen1::HOUSES.find(letter) == std::string_view::npos) return;
  // The lowest rows of a house are its wall, and all above them is roof. With cells of 16 pixels,
  // a house three cells high has 24 rows of each.
  constexpr int WALL_ROWS = 24;  // pixels
  const int bottom = (y + size.height) * CELL - WALL_ROWS;
  for (int j = y * CELL; j < bottom; ++j)
    for (int i = x * CELL; i < (x + size.width) * CELL; ++i)
      if (uint8_t shade = scene.picture.at(i, j); shade < 4) scene.picture.set(i, j, dyed(roofOf(letter), shade));
  // The dye of the roof stops above these rows, so the wall still has its plain shades and glaze()
  // can recognise the frames by theirs.
  glaze(scene.picture, x * CELL, bottom, (x + size.width) * CELL, bottom + WALL_ROWS);
}

// Wrapped in a function without arguments because standing() takes its room as one, and compares
// it with this to know a cave.
std::vector<Look> caveLooks() { return gen2::looksOf("CAVES"); }

// Stands for no shade: it marks points where the floor shows through, and has to be replaced
// before the picture is used.
constexpr uint8_t CUT_AWAY = 255;

// Marks the surroundings of a thing as empty: all that is joined to the edge of its cell and is white, or looks like the floor.
void cutOutThing(Picture& thing, const Picture& floor, bool white) {
  std::vector<std::pair<int, int>> open;
  // A point that is cut away no longer equals the floor or white, so it is not visited twice and
  // no list of known points is needed. Light parts inside the thing stay, as long as its outline
  // keeps them from the edge.
  auto visit = [&](int i, int j) {
    if (!thing.inside(i, j) || (thing.at(i, j) != floor.at(i, j) && !(white && thing.at(i, j) == 0))) return;
    thing.set(i, j, CUT_AWAY);
    open.emplace_back(i, j);
  };
  for (int i = 0; i < CELL; ++i) {
    visit(i, 0);
    visit(i, CELL - 1);
    visit(0, i);
    visit(CELL - 1, i);
  }
  while (!open.empty()) {
    const auto [i, j] = open.back();
    open.pop_back();
    visit(i + 1, j);
    visit(i - 1, j);
    visit(i, j + 1);
    visit(i, j - 1);
  }
}

// A thing in colours of its own, on the floor of any room; from some row on down it may have others.
template <std::vector<Look> (*ROOM)(), char DYE, int FOOT = CELL, char BELOW = DYE>
void standing(Scene& scene, int x, int y) {
  static const std::vector<Look> looks = ROOM();
  const char letter = scene.at(x, y);
  // Uses the cell in the scene as scratch paper and returns a copy; the loop below then writes
  // each of its points anew.
  auto draw = [&](char letter) {
    std::ranges::find(looks, letter, &Look::letter)->draw(scene, x, y);
    return scene.picture.part(x * CELL, y * CELL, CELL, CELL);
  };
  const Picture floor = draw('.');
  Picture thing = draw(letter);
  // In a cave white does not count as surroundings, so just the points that equal its floor are
  // cut away.
  cutOutThing(thing, floor, ROOM != caveLooks);
  for (int j = 0; j < CELL; ++j)
    for (int i = 0; i < CELL; ++i) {
      const uint8_t shade = thing.at(i, j);
      // With FOOT at 9, as for the plants, rows 0 to 8 take DYE and the rows from 9 on take BELOW.
      scene.picture.set(x * CELL + i, y * CELL + j, shade == CUT_AWAY ? floor.at(i, j) : dyed(j < FOOT ? DYE : BELOW, shade));
    }
  scene.setColourCode(x * 2, y * 2, 2, 2, FLOOR);
}

// A clock is as pale as the wall that it hangs on; only its foot stands on the boards.
void clock(Scene& scene, int x, int y) {
  static const std::vector<Look> looks = gen1::indoorLooks();
  auto draw = [&](char letter) { std::ranges::find(looks, letter, &Look::letter)->draw(scene, x, y); };
  draw('e');
  // The upper cell has no clock cell above it and stays as drawn, wall and all. Only the lower
  // cell goes on to have its floor put in.
  if (scene.at(x, y - 1) != 'e') return;
  Picture thing = scene.picture.part(x * CELL, y * CELL, CELL, CELL);
  draw('.');
  const Picture floor = scene.picture.part(x * CELL, y * CELL, CELL, CELL);
  // White is kept here, since the clock itself is pale and would be cut away with its
  // surroundings.
  cutOutThing(thing, floor, false);
  for (int j = 0; j < CELL; ++j)
    for (int i = 0; i < CELL; ++i) {
      const uint8_t shade = thing.at(i, j);
      // The other way round from standing(): the floor is dyed, and the clock keeps its plain
      // shades, which follow the colours of the cell as the wall does.
      scene.picture.set(x * CELL + i, y * CELL + j, shade == CUT_AWAY ? dyed('w', floor.at(i, j)) : shade);
    }
}

// Floors of a cave, one above the other, and the way up.
void caveFloor(Scene& scene, int x, int y) {
  // All storeys look alike; what sets '4', '5' and '/' apart is the elevation that commonPairs()
  // gives them.
  static const std::vector<Look> looks = caveLooks();
  std::ranges::find(looks, '.', &Look::letter)->draw(scene, x, y);
  if (scene.at(x, y) == '/') stampDyed(scene, x, y, STEPS, 'w');
}

void stackedBoxes(Scene& scene, int x, int y) {
  gen1::crates(scene, x, y);
  dyeOver(scene, x, y, 1, 1, 'w');
}

// The second family's name for a behaviour; many things that can be read have none there.
std::string_view dunmereName(std::string_view behaviour) {
  // Listed names become NORMAL, both kinds of stair warp become CAVE_DOOR, and the rest pass
  // through: UP_RIGHT_STAIR_WARP turns into CAVE_DOOR, while COUNTER stays.
  constexpr std::string_view NAMELESS[] = {
      "SIGNPOST", "KIVVET_CENTER_SIGN", "KIVMART_SIGN", "ULTIMATE_GOAL_SIGN", "HIGHEST_AUTHORITY_SIGN", "BOOKSHELF", "KITCHEN",
      "DRESSER",  "PAINTING",           "COMPUTER",     "KIVMART_SHELF"};
  if (std::ranges::find(NAMELESS, behaviour) != std::end(NAMELESS)) return "NORMAL";
  return behaviour.ends_with("STAIR_WARP") ? "CAVE_DOOR" : behaviour;
}

// The same land under another sky: only its colours change. The second colour is that of plants.
struct Climate {
  std::string_view name, colours;
  bool underwater = false;
};
constexpr Climate KESTMAR_CLIMATES[] = {{"islands_outdoor", "yObrws"}, {"shore_outdoor", "egbrws"}};
// The last two have the same colours and differ in `underwater`.
constexpr Climate DUNMERE_CLIMATES[] = {{"general__cinder", "aAbrws"}, {"general__frost", "sNbrws"}, {"general__sun", "yObrws"},
                                        {"general__storm", "sGbrws"},  {"general__mist", "eMbrws"},  {"general__deep", "eMbrws", true}};

}  // namespace

// Makes the tile sets that a whole family shares. Styles are copied freely here, for the tent, the
// ice cave and each climate, so a change must be made before the copy that should have it.
std::vector<TilesetPair::Style> commonPairs(bool dunmere) {
  auto name = [&](std::string_view kestmar, std::string_view second) { return dunmere ? second : kestmar; };
  TilesetPair::Style outdoors{name("nookton_outdoor", "general__isles"), gen1::outdoorLooks(), {}, "egbrws"};
  // The letter and its collision code stay; just the drawing is replaced, by one that starts from
  // the old look.
  for (Look& look : outdoors.looks)
    if (std::string_view("fomlrzsbh").find(look.letter) != std::string_view::npos ||
        gen1::HOUSES.find(look.letter) != std::string_view::npos)
      look.draw = recolour;
  outdoors.looks.push_back({'R', ROCK, rocks});
  outdoors.looks.push_back({'@', WALL, cliff});
  outdoors.looks.push_back({'&', DOOR, cliff});
  // The look is no more than the ground: the lamp itself is the drawing above it, given with its
  // entry in the grounds.
  outdoors.looks.push_back({'$', WALL, roadside});
  // Replaces the whole list, so it has to stand before the calls of add(), which append to it.
  outdoors.grounds = {{'g', "TALL_GRASS"},
                      {'w', "POND_WATER"},
                      {'q', "POND_WATER"},
                      {'v', "JUMP_SOUTH"},
                      {'D', "WARP_DOOR"},
                      {'s', "SIGNPOST"},
                      {'&', "CAVE_DOOR"},
                      {'$', "NORMAL", 3, LAMP, 's'},
                      {'b', "NORMAL", 3, {}, 0, "BENCH"}};
  add<Outdoors>(outdoors);
  if (dunmere) {
    add<DunmereLand>(outdoors);
    outdoors.named = {{',', "General_Grass"},
                      {'g', "General_TallGrass"},
                      {'k', "General_LongGrass"},
                      {'(', "General_TallGrass_TreeLeft"},
                      {')', "General_TallGrass_TreeRight"},
                      {'|', "General_TallGrass_TreeUp"},
                      {'[', "General_Grass_TreeLeft"},
                      {']', "General_Grass_TreeRight"},
                      {'/', "General_Grass_TreeUp"},
                      {'!', "Canopy_LongGrass_Root"},
                      {'<', "Canopy_SecretBase_LongGrass_BottomLeft"},
                      {'=', "Canopy_SecretBase_LongGrass_BottomMid"},
                      {'>', "Canopy_SecretBase_LongGrass_BottomRight"},
                      {'{', "Canopy_SecretBase_LongGrass_TopLeft"},
                      {'_', "Canopy_SecretBase_LongGrass_TopMid"},
                      {'}', "Canopy_SecretBase_LongGrass_TopRight"},
                      {'a', "Cinderfoot_AshGrass"},
                      {'+', "Cinderfoot_NormalGrass"},
                      {'%', "Cinderfoot_LavaField"},
                      {'5', "Greyash_AshGrass"},
                      {'6', "Greyash_NormalGrass"},
                      {'7', "Greyash_AshField"}};
  } else {
    add<KestmarLand>(outdoors);
    // From ',' on, these go two by two: a grass and what is left when it is cut, as '5' and '(' or
    // '8' and ']'. 'O' at the end stands alone.
    outdoors.pins = {{',', 0x001}, {'g', 0x00D}, {'5', 0x00A}, {'(', 0x013}, {'6', 0x00B}, {')', 0x00E}, {'7', 0x00C},
                     {'[', 0x00F}, {'8', 0x352}, {']', 0x33E}, {'<', 0x300}, {'{', 0x310}, {'=', 0x301}, {'_', 0x311},
                     {'>', 0x302}, {'}', 0x312}, {'9', 0x284}, {'%', 0x281}, {'O', 0x358}};
  }

  TilesetPair::Style house{name("nookton_house", "building__house"), gen1::indoorLooks(), {}, name("wcbrws", "wnbrws")};
  house.looks.push_back({'n', GREY, stackedBoxes});
  house.grounds = {{'s', "UP_RIGHT_STAIR_WARP"},
                   {'S', "DOWN_RIGHT_STAIR_WARP"},
                   {'m', "SOUTH_ARROW_WARP"},
                   {'T', "TELEVISION"},
                   {'b', "BOOKSHELF"},
                   {'k', "KITCHEN"},
                   {'c', "PC"},
                   {'w', "DRESSER"},
                   {'t', "COUNTER"},
                   {'e', "NORMAL", 3, {}, 0, "CLOCK"}};
  if (dunmere) {
    add<House>(house);
    house.named = {{'1', "SecretBase_PC"},
                   {'2', "SecretBase_PC_On"},
                   {'3', "SecretBase_SandOrnament_TopWall"},
                   {'5', "SecretBase_SandOrnament_BrokenBase"},
                   {'6', "SecretBase_Wall_TopMid"},
                   {'7', "SecretBase_Ground"}};
  }
  TilesetPair::Style laboratory{name("nookton_laboratory", "building__laboratory"), gen1::laboratoryLooks(), {}, "scbrws"};
  laboratory.grounds = {{'m', "SOUTH_ARROW_WARP"}, {'c', "COMPUTER"}, {'b', "BOOKSHELF"},
                        {'P', "PAINTING"},         {'t', "COUNTER"},  {'g', "NORMAL", 3, {}, 0, "GLOBE"}};
  TilesetPair::Style shop{name("kivmart", "building__shop"), gen1::shopLooks(), {}, "ycbrws"};
  shop.grounds = {{'m', "SOUTH_ARROW_WARP"}, {'h', "KIVMART_SHELF"}, {'C', "COUNTER"}};
  add<Centre>(shop);
  TilesetPair::Style centre{name("kivvet_center", "building__centre"), gen1::centreLooks(), {}, "pcbvws"};
  centre.grounds = {{'m', "SOUTH_ARROW_WARP"}, {'c', "PC"}, {'C', "COUNTER"}};
  add<Centre>(centre);
  TilesetPair::Style cave{name("crag", "general__cave"), gen2::looksOf("CAVES"), {}, "kwbyws"};
  cave.grounds = {{'m', "SOUTH_ARROW_WARP"}, {'.', "CAVE"}, {'w', "POND_WATER"}};
  std::erase_if(cave.looks, [](const Look& look) { return std::string_view("sSvuNF_").find(look.letter) != std::string_view::npos; });
  // Higher floors for the first family only. The second needs '4' and '5' for the marks of its
  // chamber.
  for (auto [letter, elevation] : {std::pair('4', 4), {'5', 5}, {'/', BANK}})
    if (!dunmere) {
      cave.looks.push_back({letter, FLOOR, caveFloor});
      cave.grounds.push_back({letter, "CAVE", elevation});
    }
  cave.pins = {{'.', 0x3F0}};  // the floor where a wall has opened
  // Gives a look that exists a new way to be drawn; the letter must be in the style, since the
  // result of the search is used at once.
  auto draws = [](TilesetPair::Style& style, char letter, auto draw) {
    std::ranges::find(style.looks, letter, &Look::letter)->draw = draw;
  };
  // The row where the leaves of a plant end and its pot begins.
  constexpr int POT = 9;
  draws(house, 'p', standing<gen1::indoorLooks, 'g', POT, 'r'>);
  draws(house, 'T', standing<gen1::indoorLooks, 's'>);
  draws(house, 'c', standing<gen1::indoorLooks, 'b'>);
  draws(house, 'm', standing<gen1::indoorLooks, 'r'>);
  draws(house, 'e', clock);
  draws(laboratory, 'm', standing<gen1::laboratoryLooks, 'r'>);
  draws(shop, 'm', standing<gen1::shopLooks, 'r'>);
  draws(centre, 'm', standing<gen1::centreLooks, 'v'>);
  draws(laboratory, 'p', standing<gen1::laboratoryLooks, 'g', POT, 'r'>);
  draws(laboratory, 'g', standing<gen1::laboratoryLooks, 'b'>);
  draws(centre, 'p', standing<gen1::centreLooks, 'g', POT, 'r'>);
  draws(cave, 'r', standing<caveLooks, 'w'>);
  draws(cave, 'Y', standing<caveLooks, 's'>);
  draws(cave, 'l', standing<caveLooks, 'y'>);
  draws(cave, 'k', standing<caveLooks, 'y'>);
  draws(cave, 'i', standing<caveLooks, 'b'>);
  // Taken after the new drawings are set, so the tent has them too. The names are cleared, as they
  // belong to the house alone.
  TilesetPair::Style tent = house;  // of canvas, on sand
  tent.name = name("nookton_tent", "building__tent");
  tent.colours = "yrbrws";
  tent.named.clear();
  add<Games>(tent);
  // The cave must stay last: the second family finds it through back().
  std::vector<TilesetPair::Style> all = {outdoors, house, laboratory, shop, centre, tent, cave};
  if (dunmere) {
    TilesetPair::Style& rooms = all.back();
    add<Chamber>(rooms);
    constexpr std::string_view PARTS[] = {"TopLeft", "TopMid", "TopRight", "BottomLeft", "BottomMid", "BottomRight"};
    // Static, so that the strings are made once and views of them stay valid after the function
    // returns.
    static const std::array<std::string, 6> LABELS = [&] {
      std::array<std::string, 6> made;
      for (size_t i = 0; i < made.size(); ++i) made[i] = "Cave_BrailleChamberEntrance_" + std::string(PARTS[i]);
      return made;
    }();
    // '1' is the upper left part and '6' the lower right; '5' is the lower middle, where
    // CHAMBER_MARKS has the door.
    for (size_t i = 0; i < LABELS.size(); ++i) rooms.named.emplace_back(char('1' + i), LABELS[i]);
    // Copied once the chamber is complete, so both caves have it. `rooms` must not be used after
    // the push_back() below, which may move the styles.
    TilesetPair::Style ice = rooms;
    ice.name = "general__icecave";
    ice.colours = "nnbyws";
    all.push_back(ice);
  }
  // The two tables differ in length and so in type; as spans they can stand in one choice.
  for (const Climate& climate : dunmere ? std::span<const Climate>(DUNMERE_CLIMATES) : std::span<const Climate>(KESTMAR_CLIMATES)) {
    TilesetPair::Style land = outdoors;
    land.name = climate.name;
    land.colours = climate.colours;
    land.underwater = climate.underwater;
    all.push_back(land);
  }
  // Comes after the last style is added, so that each of them gets the second family's names.
  if (dunmere)
    for (TilesetPair::Style& style : all)
      for (Ground& ground : style.grounds) {
        const std::string_view name = dunmereName(ground.behaviour);
        // A thing that loses its behaviour keeps the old name as its `thing`: a bookshelf becomes
        // NORMAL but is still known as BOOKSHELF. Grounds that were NORMAL from the start keep
        // what they had, such as BENCH or CLOCK.
        if (name == "NORMAL" && name != ground.behaviour) ground.thing = ground.behaviour;
        ground.behaviour = name;
      }
  return all;
}

// Returns the plan as a string of its own, from the first place with this id among the towns and
// then the roads. An unknown id throws instead of giving an empty plan.
std::string planOf(std::string_view id) {
  for (auto group : {gen1::homeTown(), gen1::secondTown(), gen1::roads()})
    for (const gen1::Place& place : group)
      if (place.id == id) return place.plan;
  throw std::runtime_error("no plan of " + std::string(id));
}

}  // namespace practice::gen3
