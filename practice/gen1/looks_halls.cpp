/*
 * Paints the cells of indoor places: laboratory, shop, healing centre and gym. Each painter takes
 * the scene and a cell, and draws at that cell's place in the shared picture; most cover one cell,
 * while the healer and the couch are two wide. The four lists at the end tie the letters of a plan
 * to a code and a painter. Things that stand on bare ground call earth() first and draw over it,
 * and the counter and the rails look at neighbouring letters to join up.
 */
#include "practice/gen1/places.hpp"
#include "practice/gen1/rooms.hpp"

namespace practice::gen1 {
namespace {

void flags(Scene& scene, int x, int y) {
  fill(scene.picture, x * CELL, y * CELL, CELL, CELL, 0);
  put(scene, x, y, R"(
---------------+
-
-
-
-
-
-
-
-
-
-
-
-
-
-
+)");
  // Must come after the fill and the pattern, as the fill covers the whole cell and would wipe the
  // shadow out.
  shadow(scene, x, y);
}

void checks(Scene& scene, int x, int y) {
  fill(scene.picture, x * CELL, y * CELL, CELL, CELL, 0);
  // Two of the four quarters, on the diagonal, are darkened. Neighbouring cells repeat this, so
  // the chequers run on across the floor without a break.
  fill(scene.picture, x * CELL, y * CELL, 8, 8, 1);
  fill(scene.picture, x * CELL + 8, y * CELL + 8, 8, 8, 1);
  shadow(scene, x, y);
}

// The gym's floor, and also the ground under its heap, hole, statue, lantern, glowcaps, crystals
// and rails. A change here shows beneath all of them.
void earth(Scene& scene, int x, int y) {
  fill(scene.picture, x * CELL, y * CELL, CELL, CELL, 0);
  put(scene, x, y, R"(

  --
 -  +      -
          --+


     -
    --+

             --
 -          -  +
--+


       --
      -  + )");
  shadow(scene, x, y);
}

void panels(Scene& scene, int x, int y) {
  put(scene, x, y, R"(
################
++++++++++++++++
################
----------------
................
................
................
................
................
................
----------------
................
################
++++++++++++++++
++++++++++++++++
################)");
}

void panelWindow(Scene& scene, int x, int y) {
  // The panelling goes first, since the window is drawn over it.
  panels(scene, x, y);
  put(scene, x, y, SASH);
}

void rockWall(Scene& scene, int x, int y) {
  put(scene, x, y, R"(
+#+++++##+++++#+
++#++++#++++++#+
#++####++++##+##
+##-..-##+#-.-#+
+#-...--##-...-#
#-..---+#-..--+#
#-.---++#-.--++#
#----++##---++##
#+--++#++#+++##+
+####++-.-###-.-
#-.-##-..--#-..-
-..-+#-.--+#-.--
-.--+#---++#--++
--++##+++###+++#
+###++####++###+
################)");
}

void poster(Scene& scene, int x, int y) {
  panels(scene, x, y);
  put(scene, x, y, R"(


  ###########
  #.........#
  #..#+#.--.#
  #.#+++#...#
  #.#++-#.-.#
  #..###..-.#
  #.-------.#
  #.........#
  ###########)");
}

void globe(Scene& scene, int x, int y) {
  // The drawing leaves its corners open, so the cell is cleared to the lightest shade first.
  fill(scene.picture, x * CELL, y * CELL, CELL, CELL, 0);
  put(scene, x, y, R"(
     ######
   ##..-+-+##
  #.-++-.-+++#
 #.-++++-.-+++#
 #.-+++-..--++#
 #..-+-...-+++#
 #-...-..-++-+#
  #-.--.-+++-#
   ##-..-++##
  # ######## #
   ##  ##  ##
     ######
       ##
     ##--##
    #------#
    ########)");
}

// Jars with something swimming in them.
void jars(Scene& scene, int x, int y) {
  put(scene, x, y, R"(
################
#.-##-.##.-##-.#
#.############+#
#.#.-+##.-+##++#
##..--##..--##+#
#.-#--#.--+#--+#
#.-##+#-#-+#+#+#
#--++-#--++#-++#
################
#..............#
################
#-+-+-+-+-+-+-+#
#+############+#
#++++++++++++++#
################
++++++++++++++++)");
}

void shelf(Scene& scene, int x, int y) {
  put(scene, x, y, R"(
################
#..............#
################
##.##+##.##-##+#
#.-##+#.-##-#++#
#.-#++#.-#--#++#
################
#-+.-#-+.-#-+.-#
#+##+#+##+#+##+#
#+--+#+--+#+--+#
################
#.##-.##-.##-.##
#-+-+-+-+-+-+-+#
#++++++++++++++#
################
++++++++++++++++)");
}

// Neighbouring 'C' cells merge into one counter: an outline is drawn only on sides where the next
// letter is a different one. The letter is fixed in here, so the lists that use this painter have
// to keep it.
void counter(Scene& scene, int x, int y) {
  Picture& p = scene.picture;
  int left = x * CELL, top = y * CELL;
  // The lowest cell of a counter shows its front panel; cells with more counter below them show
  // just the top.
  bool front = scene.at(x, y + 1) != 'C';
  fill(p, left, top, CELL, CELL, 0);
  // Stays visible only in cells without a front, because the panel covers rows 8 to 15.
  fill(p, left, top + 12, CELL, 1, 1);
  if (front)
    stamp(p, left, top + 8, R"(
################
-+++-+++-+++-+++
-+++-+++-+++-+++
-+++-+++-+++-+++
-+++-+++-+++-+++
################
++++++++++++++++
----------------)");
  if (scene.at(x, y - 1) != 'C') fill(p, left, top, CELL, 1, 3);
  // With a front, the side lines stop after row 13, where the panel's lower edge is, and leave the
  // last two rows to the shade at its foot.
  if (scene.at(x - 1, y) != 'C') fill(p, left, top, 1, front ? 14 : CELL, 3);
  if (scene.at(x + 1, y) != 'C') fill(p, left + 15, top, 1, front ? 14 : CELL, 3);
}

// The healing machine: six places for balls, and a bell jar above.
void healer(Scene& scene, int x, int y) {
  // The drawing is 32 pixels wide and covers two cells in one go. Cells that yield no extent must
  // not draw it again, or a second copy would start in the middle of the first.
  if (!scene.extent(x, y).width) return;
  put(scene, x, y, R"(
################################
#..............................#
#.##########################.--#
#.#.##..##..##--##--##--##-#.-+#
#.##..##..##--##--##--##-+##.-+#
#.##..##..##--##--##--##-+##.-+#
#.#.##..##..##--##--##--##-#.-+#
#.##########################.-+#
#............................-+#
################################
#-.-.#-------------------#+#+++#
#-.-.#--#-#-#-#-#-#-#-#--#+#+++#
#-----------------------------+#
#++++++++++++++++++++++++++++++#
################################
++++++++++++++++++++++++++++++++)");
}

void couch(Scene& scene, int x, int y) {
  // Two cells wide like the healer, and drawn once for the same reason.
  if (!scene.extent(x, y).width) return;
  put(scene, x, y, R"(
 ##############################
#..............................#
#.----------------------------+#
#.-+-----+-----+-----+-----+--+#
#------------------------------#
################################
#.-#...........##...........#-+#
#.-#..........-##..........-#-+#
#.-#.--------++##.--------++#-+#
#.-#############-############-+#
#--#------------------------#-+#
#--#++++++++++++++++++++++++#-+#
################################
 #+#                        #+#
 +++++++++++++++++++++++++++++++)");
}

void heap(Scene& scene, int x, int y) {
  earth(scene, x, y);
  Picture& p = scene.picture;
  int left = x * CELL, top = y * CELL;
  fill(p, left, top + 13, CELL, 3, 2);
  // The two lower lumps come first, so that the third one, higher up and in the middle, lies on
  // top of them.
  clump(p, left + 4, top + 9, 5);
  clump(p, left + 12, top + 9, 5);
  clump(p, left + 8, top + 6, 5.5);
}

void hole(Scene& scene, int x, int y) {
  // The rim is round and leaves the corners of the cell open, where this ground shows.
  earth(scene, x, y);
  put(scene, x, y, R"(


    -.-..-.-
  --..-.--..--
 -.-########+-+
 .-##########-+
-.############+-
-+############++
-+############++
+-+##########+-+
 ++-########-++
  +++-+--+-+++
    ++++++++)");
}

void statue(Scene& scene, int x, int y) {
  earth(scene, x, y);
  put(scene, x, y, R"(
     ######
    #..--++#
   #.#.-#-++#
   #..##--++#
  ###.--++###
 #.#.----++#+#
 #.-#----+#-+#
  ##-----++##
 ##############
 #...........+#
 ##############
  #.--####-++#
  #.--#++#-++#
  #.--####-++#
 ##############
 ++++++++++++++)");
}

void lantern(Scene& scene, int x, int y) {
  earth(scene, x, y);
  put(scene, x, y, R"(
      ####
     ##  ##
    ########
    #.#..#-#
    #.#..#-#
    #.#.-#-#
    #.#--#-#
    ########
     #-++#
     #-++#
     #-++#
     #-++#
    #--+++#
   #########
   +++++++++)");
}

void glowcaps(Scene& scene, int x, int y) {
  earth(scene, x, y);
  put(scene, x, y, R"(

      #####
    ##.+..+##
   #..+++..+.#
   #+..+.....#
    ##########
      #.-#
   ####.-#
  #.+.#.-# ###
 #..+..##-##.+#
  #####.-######
    #.##--##-#
    #.-####.-#
   +##########+
     ++++++++)");
}

void crystals(Scene& scene, int x, int y) {
  earth(scene, x, y);
  put(scene, x, y, R"(
       ##
      #..#
      #.-+#
   #  #.-+#
  #.# #.-+# #
  #.-##.-+##.#
  #.-+#.-+#.-+#
  #.-+#.-+#.-+#
  #.-+#.-+#.-+#
 ##.-+#.-+#.-+##
 #+#-+#--+#-+#+#
 #-+##-#+##-##-#
  #############
   +++++++++++)");
}

// Rails for the miners' carts: across where they continue to a side, else along.
void rails(Scene& scene, int x, int y) {
  earth(scene, x, y);
  // A neighbour on either side decides, so a cell with rails both beside and below it is drawn
  // across. The letter must match the one for rails in gymLooks().
  bool across = scene.at(x - 1, y) == 't' || scene.at(x + 1, y) == 't';
  // Takes measures for rails that run along and swaps both axes for rails that run across: the
  // sleeper at (1, 2), 14 wide and 4 high, then lies at (2, 1), 4 wide and 14 high.
  auto part = [&](int i, int j, int width, int height, uint8_t shade) {
    if (across) {
      std::swap(i, j);
      std::swap(width, height);
    }
    fill(scene.picture, x * CELL + i, y * CELL + j, width, height, shade);
  };
  // Two sleepers to a cell, 8 pixels apart. The next cell's first one falls at 18, so the spacing
  // stays even over the seam.
  for (int sleeper : {2, 10}) {
    part(1, sleeper, 14, 4, 2);
    part(1, sleeper + 3, 14, 1, 3);
  }
  // The rails lie on the sleepers and therefore come after them. They run the full length of the
  // cell to meet those of the next one.
  for (int rail : {4, 10}) {
    part(rail, 0, 1, CELL, 1);
    part(rail + 1, 0, 1, CELL, 3);
  }
}

}  // namespace

// A letter has a meaning only within its own list: 't' is a table here, a couch in centreLooks()
// and rails in gymLooks().
std::vector<Look> laboratoryLooks() {
  return {{'X', BROWN, outside}, {'.', FLOOR, flags},      {'W', BROWN, panels},    {'P', BROWN, poster},
          {'c', BLUE, computer}, {'t', COUNTER, tableTop}, {'b', BROWN, bookshelf}, {'j', BLUE, jars},
          {'g', BLUE, globe},    {'p', GREY, plant},       {'m', MAT, mat}};
}

std::vector<Look> shopLooks() {
  return {{'X', BROWN, outside}, {'.', FLOOR, checks},    {'W', BROWN, panels}, {'o', BROWN, panelWindow},
          {'h', BROWN, shelf},   {'C', COUNTER, counter}, {'m', MAT, mat}};
}

// Shares the floor, walls, windows and counter with the shop, so a change to one of those painters
// alters both places.
std::vector<Look> centreLooks() {
  return {{'X', BROWN, outside}, {'.', FLOOR, checks},  {'W', BROWN, panels}, {'o', BROWN, panelWindow},
          {'n', BLUE, healer},   {'c', BLUE, computer}, {'r', RUG, rug},      {'C', COUNTER, counter},
          {'t', RED, couch},     {'p', GREY, plant},    {'m', MAT, mat}};
}

// The floor and the wall have the usual letters '.' and 'W' but painters of their own, and nothing
// here uses the panelling.
std::vector<Look> gymLooks() {
  return {{'X', BROWN, outside}, {'.', FLOOR, earth},   {'W', BROWN, rockWall}, {'r', BROWN, heap},
          {'Y', GREY, statue},   {'q', BROWN, hole},    {'l', RED, lantern},    {'m', MAT, mat},
          {'k', RED, glowcaps},  {'i', BLUE, crystals}, {'t', FLOOR, rails}};
}

}  // namespace practice::gen1
