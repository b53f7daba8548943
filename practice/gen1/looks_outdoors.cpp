/*
 * Paints the cells of towns, routes and the forest, and lists which letter stands for which
 * painter and code. Most things that stand on turf lay down lawn() first and stamp their shape on
 * it. Paths, water, ledges and washing lines read the letters around them to draw edges only where
 * a run ends. Trees, houses and the forest's mouth cover several cells from one of them, so the
 * other cells must draw nothing.
 */
#include <stdexcept>

#include "practice/brush.hpp"
#include "practice/gen1/houses.hpp"
#include "practice/gen1/places.hpp"

namespace practice::gen1 {
namespace {

// Codes given to cells in the lists below, next to the painter. Different painters may share one:
// a sign, a bench and a tree all carry TREE.
constexpr uint8_t TREE = 7, LEAVES = 0x1A, SAPLING = 0x12, LAWN = 0x13, GRASS = 0x18, WATER = 0x29, BUILT = 0x91, LEDGE = 0xA3;

// Whether a cell is turf, or holds something that stands on turf.
bool isLawn(char letter) { return std::string_view(",gfTxosvlhrbmukc").find(letter) != std::string_view::npos; }

void lawn(Scene& scene, int x, int y) {
  fill(scene.picture, x * CELL, y * CELL, CELL, CELL, 1);
  stamp(scene.picture, x * CELL, y * CELL, R"(


   . +
    +.







            . +
             +.)");
}

void path(Scene& scene, int x, int y) {
  int left = x * CELL, top = y * CELL;
  fill(scene.picture, left, top, CELL, CELL, 0);
  stamp(scene.picture, left, top, R"(



    --




            -

  -



          --)");
  // Turf lies a little higher and throws its shadow to the right and down.
  bool up = isLawn(scene.at(x, y - 1)), before = isLawn(scene.at(x - 1, y));
  if (up) {
    fill(scene.picture, left, top, CELL, 1, 2);
    fill(scene.picture, left, top + 1, CELL, 1, 1);
  }
  if (before) {
    fill(scene.picture, left, top, 1, CELL, 2);
    // up counts as 0 or 1 here. With turf above as well, the lighter column starts one row lower
    // and is 15 long, so it does not cut into the dark row at the top.
    fill(scene.picture, left + 1, top + up, 1, CELL - up, 1);
  }
}

void onLawn(Scene& scene, int x, int y, std::string_view rows) {
  lawn(scene, x, y);
  stamp(scene.picture, x * CELL, y * CELL, rows);
}

void tallGrass(Scene& scene, int x, int y) {
  static constexpr std::string_view TUFT = R"(
   .
 . +  .
 +.+.+.
.+.++.+.
 ++++++
 #++#+#
 +#+##+
  ####)";
  // Drawn on a picture of its own because the lower tufts hang over the sides, at -4 and 12. They
  // are cut off there instead of spilling into the neighbours, and the half that is missing at 12
  // is the one that the next cell draws at -4.
  Picture cell(CELL, CELL, 1);
  for (int i = 0; i < 2; ++i) {
    stamp(cell, i * 8, 0, TUFT);
    stamp(cell, i * 8 + 4, 8, TUFT);
    stamp(cell, i * 8 - 4, 8, TUFT);  // shifted by half a step, so that no rows can be seen
  }
  scene.picture.paste(cell, x * CELL, y * CELL);
}

void flowers(Scene& scene, int x, int y) {
  fill(scene.picture, x * CELL, y * CELL, CELL, CELL, 1);
  // Quarters are numbered row by row, so 0 is the upper left and 3 the lower right.
  for (int i : {0, 3})
    stamp(scene.picture, x * CELL + i % 2 * 8, y * CELL + i / 2 * 8, R"(

   ..
  .##.
  .#..
   ..+
  + +
  +++)");
}

// Trees take 2 × 2 cells, in step with the blocks.
bool isTreeHere(Scene& scene, int x, int y) {
  // x / 2 * 2 rounds down to the even column, so any cell of a block checks all four: (5, 2) looks
  // at (4, 2), (5, 2), (4, 3) and (5, 3). A tree that is out of step or incomplete stops with an
  // error, whichever of its cells is met first.
  for (int i = 0; i < 4; ++i)
    if (scene.at(x / 2 * 2 + i % 2, y / 2 * 2 + i / 2) != 'T')
      throw std::runtime_error("half a tree at " + std::to_string(x) + "," + std::to_string(y));
  // Only the upper left cell answers true, and the caller then paints the whole block from there.
  return x % 2 == 0 && y % 2 == 0;
}

void tree(Scene& scene, int x, int y) {
  if (!isTreeHere(scene, x, y)) return;
  Picture& p = scene.picture;
  int left = x * CELL, top = y * CELL;
  fill(p, left, top, 2 * CELL, 2 * CELL, 1);
  fill(p, left + 4, top + 28, 24, 3, 2);
  fill(p, left + 12, top + 22, 8, 9, 3);
  fill(p, left + 14, top + 22, 2, 8, 1);
  fill(p, left + 16, top + 22, 2, 8, 2);
  // The crown comes after the trunk and hides its upper end. Lower clumps are listed first, so the
  // higher ones overlap them.
  for (auto [cx, cy, r] :
       {std::array{8., 17., 7.5}, {24., 17., 7.5}, {16., 19., 8.}, {10., 9., 7.5}, {22., 9., 7.5}, {16., 12., 8.}, {16., 7., 6.}})
    clump(p, left + cx, top + cy, r);
}

void fruitTree(Scene& scene, int x, int y) {
  Picture& p = scene.picture;
  int left = x * CELL, top = y * CELL;
  lawn(scene, x, y);
  fill(p, left + 3, top + 14, 10, 2, 2);
  fill(p, left + 7, top + 11, 3, 4, 3);
  clump(p, left + 8, top + 7, 7);
  // The fruit goes on last, on top of the leaves.
  for (auto [i, j] : {std::pair{4, 6}, {8, 3}, {11, 6}, {7, 8}, {11, 10}, {5, 11}}) stamp(p, left + i, top + j, ".#\n##");
}

// A small tree that blocks the way until it is cut.
void sapling(Scene& scene, int x, int y) {
  lawn(scene, x, y);
  Picture& p = scene.picture;
  int left = x * CELL, top = y * CELL;
  fill(p, left + 4, top + 14, 9, 2, 2);
  fill(p, left + 7, top + 8, 3, 7, 3);
  fill(p, left + 8, top + 9, 1, 5, 1);
  // Leaves follow the stem, so that they cover its top.
  clump(p, left + 4.5, top + 7.5, 3.5);
  clump(p, left + 12, top + 7, 3.5);
  clump(p, left + 8, top + 4.5, 4);
}

void hedge(Scene& scene, int x, int y) {
  Picture& p = scene.picture;
  int left = x * CELL, top = y * CELL;
  lawn(scene, x, y);
  fill(p, left, top + 14, CELL, 2, 2);
  clump(p, left + 4, top + 8, 6);
  clump(p, left + 12, top + 8, 6);
}

void sign(Scene& scene, int x, int y) {
  onLawn(scene, x, y, R"(

 ############
 #..........#
 #.++.+++.+.#
 #..........#
 #.+++.+.++.#
 #..........#
 ############+
   #.#  #.#+
   #.#  #.#+
   #.#++#.#+
   ###++###)");
}

void lamp(Scene& scene, int x, int y) {
  onLawn(scene, x, y, R"(
      ####
     #....#
    #......#
    #..--..#
    #..--..#
     #....#
      ####
       ##
       ##
       ##
       ##
       ##
      #-+#
     #-+++#
   ++######++)");
}

// Socks, a shirt, and one sock missing. All of it is paper and ink: the two shades between are as green as the lawn.
void washing(Scene& scene, int x, int y) {
  // The line itself runs the full width of each cell; posts stand only where the run of 'h' ends.
  // A single cell is both first and last and gets two.
  bool first = scene.at(x - 1, y) != 'h', last = scene.at(x + 1, y) != 'h';
  onLawn(scene, x, y, R"(


################
  #  #   ####
 #.##.# #....##
 #.# #.##....##
 #.# #.# #..#
 #.# #.# #..#
#..# #.# #..#
### ###  ####


   ++++   ++++)");
  if (first) stamp(scene.picture, x * CELL, y * CELL, "##\n#.#\n#.#\n#.#\n#.#\n#.#\n#.#\n#.#\n#.#\n#.#\n#.#\n#.#\n###+");
  if (last) stamp(scene.picture, x * CELL + 13, y * CELL, " ##\n#.#\n#.#\n#.#\n#.#\n#.#\n#.#\n#.#\n#.#\n#.#\n#.#\n#.#\n###");
}

void well(Scene& scene, int x, int y) {
  onLawn(scene, x, y, R"(
     ######
   ##......##
  #..........#
 ##############
  #-#      #+#
  #-# #### #+#
  #-##+##+##+#
 ##-#++##++#+##
#..#############
#.-.#-.-#-.-#-+#
#####-.-#.-.####
#.-.####+###+-+#
#-.-#-.+#-+-#++#
 ##############
  ++++++++++++)");
}

void bench(Scene& scene, int x, int y) {
  onLawn(scene, x, y, R"(



##############
#............#
##############
#------------#
##############
#............#
#------------#
##############
 #-#      #-#
 #-#++++++#-#
 ###++++++###)");
}

void mailbox(Scene& scene, int x, int y) {
  onLawn(scene, x, y, R"(


    ######
   #......##
  #..##...-+#
  #.#..#..-+#
  #.#..#..-+#
  #..##...-+#
  ##########
      #-#
      #-#
      #-#
      #-#+++
      ###+++)");
}

void water(Scene& scene, int x, int y) {
  Picture& p = scene.picture;
  int left = x * CELL, top = y * CELL;
  fill(p, left, top, CELL, CELL, 2);
  stamp(p, left, top, R"(


    ..
  --  --
 -      -



            ..
          --  --
-        -)");
  // Both 'w' and 'q' count as water, so no shore is drawn around a teacup.
  auto dry = [&](int i, int j) { return scene.at(x + i, y + j) != 'w' && scene.at(x + i, y + j) != 'q'; };
  // The four shores are drawn in a fixed order, and at a corner the left or right one paints over
  // the upper or lower one.
  if (dry(0, -1)) {
    fill(p, left, top, CELL, 1, 3);
    fill(p, left, top + 1, CELL, 2, 1);
    fill(p, left, top + 3, CELL, 1, 3);
  }
  if (dry(0, 1)) {
    fill(p, left, top + 14, CELL, 1, 0);
    fill(p, left, top + 15, CELL, 1, 3);
  }
  if (dry(-1, 0)) {
    fill(p, left, top, 1, CELL, 3);
    fill(p, left + 1, top, 1, CELL, 1);
  }
  if (dry(1, 0)) {
    fill(p, left + 14, top, 1, CELL, 0);
    fill(p, left + 15, top, 1, CELL, 3);
  }
}

// A teacup on a lily leaf.
void teacup(Scene& scene, int x, int y) {
  // Uses the same water as its neighbours, shores included, so the cup may also float at the edge
  // of a pond.
  water(scene, x, y);
  stamp(scene.picture, x * CELL, y * CELL, R"(

    ######
   #......#
   ########
   #.....-###
   #.-+-.-# #
   #..-.--###
 ## #...-# ##
#--########--#
#------------#
 #----------#
  ##########)");
}

void ledge(Scene& scene, int x, int y) {
  lawn(scene, x, y);
  Picture& p = scene.picture;
  int left = x * CELL, top = y * CELL;
  // A cell is two by two tiles of 8 pixels. The upper two show nothing but lawn and take its
  // colours; the rock begins 8 pixels down.
  scene.setColourCode(x * 2, y * 2, 2, 1, LAWN);
  stamp(p, left, top + 8, R"(
++#+++++#++++#++
-.-++-.-+#-.--++
.--++.--++.---+#
---+#---+#---++#
+++##+++##++++##
################
++++++++++++++++
++++++++++++++++)");
  // Closes the rock face at the ends of a run of 'v'. Six rows reach down to its dark lower edge
  // and leave out the two rows of shadow.
  if (scene.at(x - 1, y) != 'v') fill(p, left, top + 8, 1, 6, 3);
  if (scene.at(x + 1, y) != 'v') fill(p, left + 15, top + 8, 1, 6, 3);
}

// The way into the forest. The upper row of cells hangs over the lower one.
void forestMouth(Scene& scene, int x, int y) {
  Picture& p = scene.picture;
  int left = x * CELL, top = y * CELL;
  // Fills two cells, this one and the one below. The plan should have an 'e' there, whose painter
  // leaves the picture as it is.
  fill(p, left, top, CELL, 2 * CELL, 3);
  for (double cx : {2., 8., 14.}) clump(p, left + cx, top + 5, 6);
  for (double cx : {5., 12.}) clump(p, left + cx, top + 11, 5);
  stamp(p, left, top + 16, R"(
+##+###+##+###+#
##+##+####+##+##
################






     ++    ++
 ++      ++
    ++++      ++
+++      ++++
  ++--++++--++++
++----++----++--
----..----..----)");
}

// For cells that need a code of their own while something else paints them: 'D' belongs to a house
// and 'e' to the forest's mouth.
void nothing(Scene&, int, int) {}

void fir(Scene& scene, int x, int y) {
  if (!isTreeHere(scene, x, y)) return;
  Picture& p = scene.picture;
  int left = x * CELL, top = y * CELL;
  fill(p, left, top, 2 * CELL, 2 * CELL, 1);
  for (int i = 0; i < 4; ++i) {
    // Between other trees it is dark. Seams lie behind the trunks.
    int cx = x + i % 2, cy = y + i / 2, dx = i % 2 * 2 - 1, dy = i / 2 * 2 - 1;
    if (scene.at(cx + dx, cy) != 'T' || scene.at(cx, cy + dy) != 'T' || scene.at(cx + dx, cy + dy) != 'T') continue;
    fill(p, cx * CELL, cy * CELL, CELL, CELL, 2);
    stamp(p, cx * CELL, cy * CELL, R"(
  -
 -



          -
         -




   -
  -)");
  }
  fill(p, left + 3, top + 30, 26, 2, 3);
  fill(p, left + 13, top + 26, 6, 5, 3);
  fill(p, left + 14, top + 26, 2, 4, 1);
  // Three skirts, the lowest first; each ends in points.
  for (auto [from, height, half] : {std::array{12, 16, 15}, {6, 14, 12}, {0, 12, 9}}) {
    for (int j = 0; j < height; ++j) {
      // Grows from 1 at the tip. In the last row of the lowest skirt it is 1 + 15 * 15 / 16 = 15,
      // which gives columns 1 to 30 and stays within the tree's 32 pixels.
      int wide = 1 + j * half / height;
      for (int i = -wide; i < wide; ++i) {
        // Pairs of columns take turns, one pair full length and the next two rows shorter, which
        // makes the points. i goes down to -15, so adding 16 keeps the remainder from turning
        // negative.
        int point = (i + 16) % 4 < 2 ? 0 : 2;
        if (j >= height - point) continue;
        bool rim = i == -wide || i == wide - 1 || j >= height - point - 1;
        // Darker towards the right and slightly towards the bottom, with a speckle on every fourth
        // diagonal. In the lowest skirt values below -7 give shade 0, those below 3 give 1 and the
        // rest 2: i = -12, j = 14 makes -12 + 4 = -8 and is light.
        int light = i + j / 3 + ((i + j) % 4 == 0 ? 2 : 0);
        p.set(left + 16 + i, top + from + j, rim ? 3 : light < -half / 2 ? 0 : light < half / 4 ? 1 : 2);
      }
    }
  }
}

void fern(Scene& scene, int x, int y) {
  fill(scene.picture, x * CELL, y * CELL, CELL, CELL, 1);
  for (int i = 0; i < 4; ++i)
    stamp(scene.picture, x * CELL + i % 2 * 8, y * CELL + i / 2 * 8, R"(
  .  .
.+ .+ +
 ++.+++.
+.++++.+
 +.##.+
+++##+++
 #+##+#
  ####)");
}

void toadstools(Scene& scene, int x, int y) {
  onLawn(scene, x, y, R"(


    ####
  ##.++.##
 #++++++.+#
 #.++.++++#
 ##########
   #.--# ####
   #.--##.++.#
   #.--#+++.++#
   #####+.++++#
   +++++#######
        #.-#
        #.-#++
        ####++)");
}

void stump(Scene& scene, int x, int y) {
  onLawn(scene, x, y, R"(


    ########
  ##........##
 #..------...-#
 #.-..++..-..-#
 #.-.+--+.-.-+#
 #..-.++.-..-+#
 ###......-###
 #-.########+#
 #-.+-.+-+--+#
 #-.+-.+-+--+#
 #.-+--+-++-+#
###-+--+-++-+###
 ##############
 ++++++++++++++)");
}

// The way out of the forest.
void clearing(Scene& scene, int x, int y) {
  // Starts as ordinary path, with its shadows, and gets its marks in the lower half only.
  path(scene, x, y);
  stamp(scene.picture, x * CELL, y * CELL + 8, R"(
  --        --
 ----      ----
------    ------
      ----
-------  -------


)");
}

}  // namespace

// Some letters differ from outdoorLooks(): 'T' is a fir, 'g' a fern, and 'm' the way out instead
// of a mailbox.
std::vector<Look> forestLooks() {
  return {{'.', PATH, path},    {',', LAWN, lawn},       {'g', GRASS, fern}, {'T', TREE, fir},      {'f', LAWN, flowers}, {'s', TREE, sign},
          {'x', LEAVES, hedge}, {'u', TREE, toadstools}, {'k', TREE, stump}, {'m', 0x70, clearing}, {'b', TREE, bench}};
}

std::vector<Look> outdoorLooks() {
  std::vector<Look> looks = {{'.', PATH, path},          {',', LAWN, lawn},      {'g', GRASS, tallGrass}, {'f', LAWN, flowers},
                             {'T', TREE, tree},          {'o', TREE, fruitTree}, {'c', SAPLING, sapling}, {'x', LEAVES, hedge},
                             {'s', TREE, sign},          {'l', TREE, lamp},      {'h', TREE, washing},    {'r', TREE, well},
                             {'b', TREE, bench},         {'m', TREE, mailbox},   {'C', BUILT, crates},    {'z', BUILT, stall},
                             {'w', WATER, water},        {'q', WATER, teacup},   {'v', LEDGE, ledge},     {'D', DOOR, nothing},
                             {'E', LEAVES, forestMouth}, {'e', DOOR, nothing}};
  // One painter serves all the houses and tells them apart by letter. The letters in HOUSES must
  // therefore not appear in the list above.
  for (char letter : HOUSES) looks.push_back({letter, BUILT, house});
  return looks;
}

}  // namespace practice::gen1
