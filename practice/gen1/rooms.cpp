/*
 * Paints furniture and floor details into a scene's picture, one map cell at a time. The functions
 * scale a cell's column and row by CELL to get pixels, then stamp a drawn pattern, fill rectangles
 * or do both, with later strokes covering earlier ones. Several ask the scene for the letters next
 * to them, so that neighbouring cells join into one shelf, mat or rug, while a table is painted
 * whole from a single cell.
 */
#include "practice/gen1/rooms.hpp"

namespace practice::gen1 {

static bool isWall(char letter) { return std::string_view("WoBP").find(letter) != std::string_view::npos; }

void put(Scene& scene, int x, int y, std::string_view rows) { stamp(scene.picture, x * CELL, y * CELL, rows); }

void outside(Scene& scene, int x, int y) { fill(scene.picture, x * CELL, y * CELL, CELL, CELL, 3); }

// Walls throw a shadow on the first boards.
void shadow(Scene& scene, int x, int y) {
  // Row 0 has no cell above it to ask about. Only the top two pixel rows take the shadow.
  if (y > 0 && isWall(scene.at(x, y - 1))) fill(scene.picture, x * CELL, y * CELL, CELL, 2, 1);
}

void bookshelf(Scene& scene, int x, int y) {
  // Counts the shelf cells directly above, so that a column is paired off from its top. Three in a
  // column count 0, 1 and 2: the first paints a tall piece over two cells, the second returns, and
  // the third, with no partner below, paints a low one.
  int above = 0;
  while (above < y && scene.at(x, y - above - 1) == 'b') ++above;
  if (above % 2) return;  // the lower half of a tall piece
  if (y + 1 == scene.height || scene.at(x, y + 1) != 'b') {
    put(scene, x, y, R"(
################
#..............#
################
#.#+.#-+#.#+-#.#
#.#+.#-+#.#+-#.#
#-#+.#-+#.#+-#-#
#-#+-#-+#-#+-#-#
################
#+#-+.#.#+#--.+#
#+#-+.#.#+#--.+#
#+#-+-#-#+#-#-+#
#+#-+-#-#+#-#-+#
################
#++++++++++++++#
################
++++++++++++++++)");
    return;
  }
  put(scene, x, y, R"(
################
#..............#
#--------------#
################
#.#+.#-+#.#+-#.#
#.#+.#-+#.#+-#.#
#.#+.#-+#.#+-#.#
#-#+-#-+#-#+-#-#
#-#+-#-+#-#+-#-#
################
#+#-+.#.#+#--.+#
#+#-+.#.#+#--.+#
#+#-+.#.#+#-#.+#
#+#-+-#-#+#-#-+#
#+#-+-#-#+#-#-+#
################
#-##..-+##.-+#-#
#-##..-+##.-+#-#
#-#+#--+#+#-+#-#
#-#+#--+#+#-+#-#
#-#+#--+#+#-+#-#
################
#.-+#+#-.#--#+.#
#.-+#+#-.#--#+.#
#.-+#+#-.#-+#+.#
#--+#+#--#-+#+-#
#--+#+#--#-+#+-#
################
#++++++++++++++#
#++++++++++++++#
################
++++++++++++++++)");
}

void computer(Scene& scene, int x, int y) {
  put(scene, x, y, R"(
################
#............-+#
#.##########.-+#
#.#--.--+++#.-+#
#.#-.--..++#.-+#
#.#--+++++##.-+#
#.##########.-+#
#.....#.#.--.-+#
################
#.-.-.-.-.-.--+#
#-.-.-.-.-.-.-+#
################
#++++++++++++++#
#+-++++++++++-+#
################
++++++++++++++++)");
}

// A table of any size: a top, a front, and something to eat.
void tableTop(Scene& scene, int x, int y) {
  Scene::Extent size = scene.extent(x, y);
  // No width means nothing to paint from this cell; otherwise the fills below cover the table's
  // other cells too.
  if (!size.width) return;
  Picture& p = scene.picture;
  int left = x * CELL, top = y * CELL, width = size.width * CELL, height = size.height * CELL;
  // Shade 3 goes down first and stays as the outline wherever later fills stop short. In a table
  // two cells high, 32 pixels, the top takes rows 1 to 24, row 25 remains as a dividing line, and
  // the front starts at row 26.
  fill(p, left, top, width, height, 3);
  fill(p, left + 1, top + 1, width - 2, height - 8, 0);
  fill(p, left + 2, top + height - 8, width - 3, 1, 1);
  fill(p, left + width - 2, top + 2, 1, height - 8, 1);
  fill(p, left + 1, top + height - 6, width - 2, 3, 2);
  fill(p, left + 1, top + height - 6, width - 2, 1, 1);
  fill(p, left, top + height - 1, width, 1, 2);
  fill(p, left + 3, top + height - 3, width - 6, 2, 2);
  if (size.height == 2 && size.width == 2)
    stamp(p, left + 8, top + 6, R"(
    ####
   #..-+#
 ##########
#..#.--+#..#
#-.#.--+#.-#
 ###.--+###
   #####
 ##     ###
#..#   #..-#
#--#   ####
 ##)");
}

void plant(Scene& scene, int x, int y) {
  fill(scene.picture, x * CELL, y * CELL, CELL, CELL, 0);
  Picture& p = scene.picture;
  clump(p, x * CELL + 5, y * CELL + 6, 4.5);
  clump(p, x * CELL + 11, y * CELL + 6, 4.5);
  clump(p, x * CELL + 8, y * CELL + 4, 4.5);
  // The pot comes after the leaves so that its rim covers them; the eight blank rows leave the
  // upper half as painted.
  put(scene, x, y, R"(








   ##########
   #.......+#
   ##########
    #....-+#
    #...--+#
     #.--+#
     ######
   ++++++++++)");
}

void mat(Scene& scene, int x, int y) {
  fill(scene.picture, x * CELL, y * CELL, CELL, CELL, 0);
  put(scene, x, y, R"(
################
----------------
-++.++.++.++.++-
-+++++++++++++++
-++.++.++.++.++-
----------------
################
++++++++++++++++)");
  // Only the ends of a run of mats get a side line, so mm reads as one wide mat.
  if (scene.at(x - 1, y) != 'm') fill(scene.picture, x * CELL, y * CELL, 1, 8, 3);
  if (scene.at(x + 1, y) != 'm') fill(scene.picture, x * CELL + 15, y * CELL, 1, 8, 3);
}

void rug(Scene& scene, int x, int y) {
  put(scene, x, y, R"(
----------------
----------------
--+--------+----
-+++------+++---
--+--------+----
----------------
----------------
------+--------+
-----+++------++
------+--------+
----------------
----------------
--+--------+----
-+++------+++---
--+--------+----
----------------)");
  Picture& p = scene.picture;
  int left = x * CELL, top = y * CELL;
  // A t counts as rug, so no border appears between the rug and a table standing on it.
  auto end = [&](int i, int j) { return scene.at(x + i, y + j) != 'r' && scene.at(x + i, y + j) != 't'; };
  if (end(0, -1)) {
    fill(p, left, top, CELL, 2, 3);
    fill(p, left, top + 1, CELL, 1, 2);
  }
  if (end(0, 1)) {
    fill(p, left, top + 14, CELL, 2, 3);
    fill(p, left, top + 14, CELL, 1, 2);
  }
  if (end(-1, 0)) {
    fill(p, left, top, 2, CELL, 3);
    fill(p, left + 1, top + 2, 1, CELL - 4, 2);
  }
  if (end(1, 0)) {
    fill(p, left + 14, top, 2, CELL, 3);
    fill(p, left + 14, top + 2, 1, CELL - 4, 2);
  }
}

const std::string_view SASH = R"(



   ##########
   #--.##-..#
   #-.-##..-#
   #.--##.--#
   ##########
   #.--##--.#
   #--.##-.-#
   ##########
  #..........#)";

}  // namespace practice::gen1
