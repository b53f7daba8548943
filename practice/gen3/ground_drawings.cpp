// The drawings of ground that no letter of a plan stands for.
#include <array>

#include "import/cell_codes.hpp"
#include "practice/brush.hpp"
#include "practice/gen3/metatiles.hpp"

namespace practice::gen3 {
namespace {

// Draws one cell of ground from the name of its behaviour. drawGround first picks out the kinds
// that block the way and the impassable ones, which get a cupboard or a fence; for the rest it
// takes the first look whose word is in the name and lays that look's coats one over the other.
// Each coat is one of the drawings here with a dye, and where the look says so the last is turned
// to the direction in the name. The blanks in a drawing let the coat below show through.
constexpr std::string_view WATER = R"(
++++++++++++++++
++----++++----++
+-++++-++-++++-+
++++++++++++++++
++++++++++++++++
++++++++++++++++
----++++----++++
++++-++-++++-++-
++++++++++++++++
++++++++++++++++
++----++++----++
+-++++-++-++++-+
++++++++++++++++
++++++++++++++++
----++++----++++
++++-++-++++-++-)";
constexpr std::string_view DEPTH = R"(
++++++++++++++++
+++##++++++++++#
++####++++++####
++++++++++++++++
+++++++##+++++++
+++++######+++++
++++++++++++++++
##++++++++++++++
####++++++++++++
++++++++++##++++
++++++++######++
++++++++++++++++
+++##+++++++++++
+######+++++++##
++++++++++++####
++++++++++++++++)";
// Only ever a second coat: over water, grass or the bumps of a slope. It points up as drawn, which
// the turn counts on for currents and for grass that pulls.
constexpr std::string_view FLOW = R"(
       ..
      .--.
     .-  -.
    .-    -.
    -      -


       ..
      .--.
     .-  -.
    .-    -.
    -      -)";
constexpr std::string_view FALL = R"(
.-.-+..-.-+-..-.
.--.+-.-..+-.-..
..-.+-.--.+--.-.
..-.-+..-.-+-.-.
-.-.-+-.-.-+..--
-..--+-.-.--+.-.
--.-.+-.--.-+.-.
.-.-.+-..-.-+.-.
.-.--+--.-.-+..-
.-.-.-+-.-.-+-.-
.-.-.-+..-..+-.-
.-..--+..--.+-..
--.-.+-.--.-+.-.
.-.-.+-..-.-+.-.
.-.--+--.-.-+..-
.--.-.+-..-.-+..)";
constexpr std::string_view SHEET = R"(
------..-------+
-----..--------+
----..----.----+
---..----..----+
--------..-----+
-------..------+
---------------+
-.-------------+
..-------..----+
.-------..-----+
-------..------+
------..-------+
----------.----+
---------..----+
--------..-----+
++++++++++++++++)";
constexpr std::string_view CRACKS = R"(



   +
    ++   ++
      + +
       +
      + +
     +   ++
    +      +
   +       +
            +)";
constexpr std::string_view DEEP_CRACKS = R"(

  #       #
   ##   ##
     # #   ##
      ##  #
   ### # #
  #    ###
 #    #  ##
     #     #
   ##       #
  #     #
       #
      ##)";
constexpr std::string_view PIT = R"(


     ######
   ##########
  ####++++####
 ###++++++++###
 ##++------++##
 ##+--------+##
  ##--------##
   ##------##
     ######)";
constexpr std::string_view BLACK_PIT = R"(


     ------
   --++++++--
  -++######++-
 -+##########+-
 -############-
 -############-
  -##########-
   --######--
     ------)";
constexpr std::string_view RUNGS = R"(
   ##      ##
  #.-######.-#
  #.-......-+#
  #.-######.-#
  #.-#    #.-#
  #.-######.-#
  #.-......-+#
  #.-######.-#
  #.-#    #.-#
  #.-######.-#
  #.-......-+#
  #.-######.-#
  #.-#    #.-#
  #.-######.-#
  #.-......-+#
   ##########)";
constexpr std::string_view TREADS = R"(
################
#..............#
#--------------#
################
#..............#
#--------------#
################
#..............#
#--------------#
################
#..............#
#--------------#
################
#..............#
#++++++++++++++#
################)";
constexpr std::string_view RING = R"(

     ######
   ##......##
  #..------..#
 #.--######--.#
 #.-#++++++#-.#
#.-#+......+#-.#
#.-#+.----.+#-.#
#.-#+.----.+#-.#
#.-#+......+#-.#
 #.-#++++++#-.#
 #.--######--.#
  #..------..#
   ##......##
     ######)";
constexpr std::string_view ARCH = R"(
    ########
  ##--------##
 #-+########+-#
 #-##########-#
#-+##########+-#
#-############-#
#-############-#
#-############-#
#-############-#
#-############-#
#-############-#
#-############-#
#-############-#
#-############-#
#-+##########+-#
################)";
// Used as the first of two coats, so it is never turned; the arrow, chevrons, spring or knob on
// top carries the sense.
constexpr std::string_view PLATE = R"(
################
#..............#
#.------------+#
#.------------+#
#.------------+#
#.------------+#
#.------------+#
#.------------+#
#.------------+#
#.------------+#
#.------------+#
#.------------+#
#.------------+#
#.------------+#
#.++++++++++++##
################)";
// Must point up, since turnOf takes that for granted: WALK_NORTH leaves it as it is and WALK_EAST
// turns it to the right.
constexpr std::string_view ARROW = R"(


       ##
      #..#
     #.--.#
    #.----.#
   #.--..--.#
   ##.#..#.##
     # .. #
      #..#
      #..#
      #..#
      ####)";
constexpr std::string_view CHEVRONS = R"(


       ##
      #..#
     #.##.#
    #.#  #.#
    ##    ##
       ##
      #..#
     #.##.#
    #.#  #.#
    ##    ##)";
constexpr std::string_view KNOB = R"(


     ######
   ##......##
  #..----..-+#
  #.------.-+#
 #.---------++#
 #.---------++#
 #.---------++#
 #-.-------+++#
  #-------+++#
  ##++++++++##
   ##########
     ######)";
constexpr std::string_view BOARDS = R"(
-----#------#---
..---#..----#..-
-----#------#---
---+-#-+----#--+
-----#------#---
-----#------#---
-----#------#---
+++++#++++++#+++
-----#------#---
..---#..----#..-
-----#------#---
-+---#---+--#---
-----#------#---
-----#------#---
-----#------#---
+++++#++++++#+++)";
constexpr std::string_view LOG = R"(
   ##########
  #..........#
 #.----+-----+#
 #.--------+-+#
 #.-+--------+#
 #.----------+#
 #.------+---+#
 #.--+-------+#
 #.----------+#
 #.--------+-+#
 #.----+-----+#
 #.-+--------+#
 #.----------+#
 #.------+---+#
  #++++++++++#
   ##########)";
// Upright as drawn, for the vertical rail; HORIZONTAL in the name lays it on its side.
constexpr std::string_view BEAM = R"(
     ######
     #.--+#
     #.--+#
     #.--+#
    ##.--+##
    #+.--++#
    ##.--+##
     #.--+#
     #.--+#
     #.--+#
     #.--+#
    ##.--+##
    #+.--++#
    ##.--+##
     #.--+#
     ######)";
constexpr std::string_view BUMPS = R"(
----------------
---++++---++++--
--+....+-+....+-
----------------
----------------
++++---++++---++
...+--+...+--+..
----------------
----------------
---++++---++++--
--+....+-+....+-
----------------
----------------
++++---++++---++
...+--+...+--+..
----------------)";
constexpr std::string_view GRAINS = R"(
----------------
---.-------+----
----------------
-------.--------
--+-------------
------------.---
----------------
---------+------
-.--------------
----------------
----.--------+--
----------------
-----------.----
--+-------------
----------------
-------+--------)";
constexpr std::string_view DUNES = R"(
----------------
..----------....
--...----...----
++---....---++++
--+++----+++----
-----++++-------
----------------
---........-----
...--------.....
---++++++++-----
+++--------+++++
----------------
------......----
......------....
------++++++----
++++++------++++)";
constexpr std::string_view GRASS_BLADES = R"(
.+..-+..-+..-+..
.+-.-+-.-+-.-+-.
-+#+-+#+-+#+-+#+
+#-++#-++#-++#-+
.#+.-#+.-#+.-#+.
-+..-+..-+..-+..
-+-.-+-.-+-.-+-.
-+#+-+#+-+#+-+#+
+#-++#-++#-++#-+
.#+.-#+.-#+.-#+.
-+..-+..-+..-+..
-+-.-+-.-+-.-+-.
-+#+-+#+-+#+-+#+
+#-++#-++#-++#-+
##+###+###+###+#
################)";
constexpr std::string_view WEEDS = R"(
   .+      +
   +       .+
    +     .+
  . .+     +
  .+ +   . .+
   + .+  .+ +
  .+ +    +.+
   +.+   .+ +)";
constexpr std::string_view STEAM = R"(

    .      .
   .        .
    .      .
     .    .
    .      .

 .      .
  .    .
 .      .
.        .
 .      .)";
// Points down, unlike the other arrow, and turnOf makes up for that when the name ends with
// ARROW_WARP.
constexpr std::string_view MAT = R"(


 ##############
 #+#+#+#+#+#+##
 #.-----------#
 #.----..-----#
 #.----..-----#
 #.----..-----#
 #.-........--#
 #.--......---#
 #.---....----#
 #.----..-----#
 ##+#+#+#+#+#+#
 ##############)";
constexpr std::string_view SPRING = R"(


   ##########
  #..........#
 #.----------+#
 #.---####---+#
 #.--#....#--+#
 #.--#.++.#--+#
 #.--#.++.#--+#
 #.--#....#--+#
 #.---####---+#
 #.----------+#
  #++++++++++#
   ##########)";
// The edge is at the bottom, the side that a jump south crosses, so JUMP_SOUTH needs no turn. The
// blank rows above leave the cell as it was.
constexpr std::string_view LIP = R"(










................
----------------
+-++-+++-++-+++-
################
+++++++++++++++++)";
// Not in the table of looks: drawGround picks it for whatever blocks, and the dye tells
// neighbouring ids apart.
constexpr std::string_view CUPBOARD = R"(
################
#..............#
#.#####--#####+#
#.#-.-#--#-.-#+#
#.#.-.#--#.-.#+#
#.#-.-#--#-.-#+#
#.#####--#####+#
#.------------+#
#.#####--#####+#
#.#..-#--#..-#+#
#.#.-+#--#.-+#+#
#.#####--#####+#
#.------------+#
#++++++++++++++#
################
 ##          ##)";

// Coats are laid in order and end at the first one without rows, so an entry may fill fewer than
// three, or none.
struct SignLook {
  std::string_view word;  // the first that the name contains
  std::array<DyedRows, 3> coats;
  bool turns = false;  // the last coat, with the name's direction
};
// The order decides, for drawGround stops at the first word it finds. Longer words have to come
// before the shorter ones inside them: WATERFALL before WATER, CRACKED_FLOOR_HOLE before
// CRACKED_FLOOR and HOLE, STOP_SPINNING before SPIN. If WATER stood first, a waterfall would be
// drawn as still water. The entries without coats end the search and draw nothing, so the cell
// keeps what it had.
constexpr SignLook LOOKS[] = {
    {"CURRENT", {{{WATER, 'b'}, {FLOW, 'b'}}}, true},
    {"WATERFALL", {{{FALL, 'b'}}}},
    {"SPRINGS", {{{WATER, 'n'}, {STEAM, 'n'}}}},
    {"WATER_DOOR", {{{WATER, 'b'}, {ARCH, 's'}}}},
    {"WATER_SOUTH", {{{WATER, 'b'}, {ARROW, 'n'}}}, true},
    {"DEEP_SOUTH", {{{DEPTH, 'b'}, {ARROW, 'n'}}}, true},
    {"SEAWEED", {{{DEPTH, 'b'}, {WEEDS, 'g'}}}},
    {"NO_SURFACING", {{{DEPTH, 'b'}, {BOARDS, 'b'}}}},
    {"DEEP", {{{DEPTH, 'b'}}}},
    {"FAST", {{{WATER, 'b'}, {FLOW, 'n'}}}},
    {"PUDDLE", {{{PIT, 'b'}}}},
    {"WATER", {{{WATER, 'b'}}}},
    {"THIN_ICE", {{{SHEET, 'n'}, {CRACKS, 'n'}}}},
    {"CRACKED_ICE", {{{SHEET, 'n'}, {DEEP_CRACKS, 'b'}}}},
    {"ICE", {{{SHEET, 'n'}}}},
    {"SLIPPERY", {{{SHEET, 'v'}}}},
    {"ASHGRASS", {{{GRASS_BLADES, 'a'}}}},
    {"PULL_DOWN_GRASS", {{{GRASS_BLADES, 'g'}, {FLOW, 'y'}}}, true},
    {"PULL_DOWN", {{{PLATE, 'a'}, {CHEVRONS, 'y'}}}, true},
    {"GRASS", {{{GRASS_BLADES, 'g'}}}},
    {"SAND_CAVE", {{{DUNES, 'w'}}}},
    {"SAND", {{{GRAINS, 'y'}}}},
    {"FOOTPRINTS", {{{DUNES, 'y'}}}},
    {"MOUNTAIN_TOP", {{{GRAINS, 's'}}}},
    {"CRACKED_FLOOR_HOLE", {{{GRAINS, 's'}, {BLACK_PIT, 's'}}}},
    {"CRACKED_FLOOR", {{{GRAINS, 's'}, {DEEP_CRACKS, 's'}}}},
    {"HOLE", {{{BLACK_PIT, 'w'}}}},
    {"FALL_WARP", {{{BLACK_PIT, 'w'}}}},
    {"LADDER", {{{BLACK_PIT, 's'}, {RUNGS, 'w'}}}},
    {"STAIR", {{{TREADS, 's'}}}},
    {"ESCALATOR", {{{TREADS, 'v'}}}},
    {"ARROW_WARP", {{{MAT, 'r'}}}, true},
    {"INDOOR", {{{GRAINS, 'v'}}}},
    {"DOOR", {{{ARCH, 's'}}}},
    {"ENTRANCE", {{{WATER, 'b'}, {ARCH, 's'}}}},
    {"GYM", {{{RING, 'l'}}}},
    {"WARP", {{{RING, 'v'}}}},
    {"RAIL", {{{BEAM, 's'}}}, true},
    {"LOG", {{{WATER, 'b'}, {LOG, 'w'}}}, true},
    {"BRIDGE", {{{BOARDS, 'w'}}}},
    {"STOP_SPINNING", {{{PLATE, 'r'}, {SPRING, 'y'}}}},
    {"SPIN_MAT", {{{SPRING, 'v'}}}},
    {"JUMP_MAT", {{{SPRING, 'l'}}}},
    {"SPIN", {{{PLATE, 'r'}, {CHEVRONS, 'y'}}}, true},
    {"JUMP", {{{LIP, 'w'}}}, true},
    {"WALK", {{{PLATE, 's'}, {ARROW, 'g'}}}, true},
    {"SLIDE", {{{PLATE, 'n'}, {CHEVRONS, 'b'}}}, true},
    {"BUMPY", {{{BUMPS, 'w'}}}},
    {"SLOPE", {{{BUMPS, 'w'}, {FLOW, 'w'}}}},
    {"BUTTON", {{{PLATE, 's'}, {KNOB, 'r'}}}},
    {"REFLECTION", {{{WATER, 'v'}}}},
    {"NORMAL", {}},
    {"IMPASSABLE", {}},
};

// Most point upwards as drawn; ledges and mats point down.
char turnOf(std::string_view behaviour) {
  auto has = [&](std::string_view word) { return behaviour.find(word) != std::string_view::npos; };
  // True where the drawing itself points down. Arrow warps in water are left out, as they use the
  // upward arrow instead of the mat.
  const bool down = behaviour.starts_with("JUMP") || (behaviour.ends_with("ARROW_WARP") && !behaviour.starts_with("WATER"));
  if (has("HORIZONTAL")) return 'l';
  // A drawing that points down goes the other way round: to face east it is turned with l, which
  // puts its bottom edge on the right. East and west are tested before south, so a name with both
  // is turned sideways.
  if (has("EAST") || has("RIGHT")) return down ? 'l' : 'r';
  if (has("WEST") || has("LEFT")) return down ? 'r' : 'l';
  // Nothing is turned when name and drawing agree: JUMP_SOUTH and WALK_NORTH give u, WALK_SOUTH
  // and JUMP_NORTH give d. A name without a direction counts as north.
  return (has("SOUTH") || has("DOWN")) == down ? 'u' : 'd';
}

// Stamps the coat on a scratch cell first, then copies it turned into the scene. Here x and y
// count cells, not pixels.
void lay(Scene& scene, int x, int y, const DyedRows& coat, char turn) {
  constexpr uint8_t CLEAR = 255;
  constexpr int LAST = CELL - 1;
  Picture cell(CELL, CELL, CLEAR);
  stamp(cell, 0, 0, coat.rows);
  for (int j = 0; j < CELL; ++j)
    for (int i = 0; i < CELL; ++i) {
      // Looks back from each target pixel to its source, so no pixel is missed. With r the top row
      // lands in the right column, with l in the left one, and with d at the bottom. Only r is a
      // true quarter turn; l and d are mirror images.
      const uint8_t shade = turn == 'r'   ? cell.at(j, LAST - i)
                            : turn == 'l' ? cell.at(j, i)
                            : turn == 'd' ? cell.at(i, LAST - j)
                                          : cell.at(i, j);
      // Skipping the pixels still at 255 is what lets a second coat show the first, so 255 can't
      // serve as a shade.
      if (shade != CLEAR) scene.picture.set(x * CELL + i, y * CELL + j, dyed(coat.dye, shade));
    }
}

// A low fence on each side that the name forbids.
void fence(Scene& scene, int x, int y, std::string_view sides) {
  // The frame gets shade 3 and the inside shade 1, broken by slanting lines of shade 0 where px +
  // py divides by 5, such as at 2 and 3.
  auto rail = [&](int i, int j, int width, int height) {
    for (int py = 0; py < height; ++py)
      for (int px = 0; px < width; ++px) {
        const bool edge = px == 0 || py == 0 || px == width - 1 || py == height - 1;
        scene.picture.set(x * CELL + i + px, y * CELL + j + py, dyed('w', edge ? 3 : (px + py) % 5 ? 1 : 0));
      }
  };
  auto has = [&](std::string_view side) { return sides.find(side) != std::string_view::npos; };
  // The strips at 12 are 4 wide and so end at pixel 15, the last of a cell of 16. A name with two
  // sides, such as one with NORTHEAST in it, gets two strips, and the later one covers the corner.
  if (has("EAST")) rail(12, 0, 4, CELL);
  if (has("WEST")) rail(0, 0, 4, CELL);
  if (has("NORTH")) rail(0, 0, CELL, 4);
  if (has("SOUTH")) rail(0, 12, CELL, 4);
}

}  // namespace

// Ids from 0x80 up to and including 0xCF block, and so does one wall by name, whatever its id.
bool blocks(std::string_view behaviour) {
  int id = import::behaviourId(behaviour);
  return (id >= 0x80 && id < 0xD0) || behaviour == "SECRET_BASE_WALL";
}

void drawGround(Scene& scene, int x, int y, std::string_view behaviour) {
  // Seven letters for a remainder of 0 to 6: id 0x80 is 128, leaves 2 and gets b, and the next id
  // gets g. Blocking kinds have to be dealt with first, or a word in the name could match a look.
  if (blocks(behaviour)) return lay(scene, x, y, {CUPBOARD, "wrbgyvs"[import::behaviourId(behaviour) % 7]}, 'u');
  if (behaviour.starts_with("IMPASSABLE")) return fence(scene, x, y, behaviour);
  for (const SignLook& look : LOOKS) {
    if (behaviour.find(look.word) == std::string_view::npos) continue;
    for (size_t i = 0; i < look.coats.size() && !look.coats[i].rows.empty(); ++i) {
      // The last coat is the one before an empty coat or the end of the array. Only that one
      // turns, so the water stays put under an arrow.
      const bool last = i + 1 == look.coats.size() || look.coats[i + 1].rows.empty();
      lay(scene, x, y, look.coats[i], look.turns && last ? turnOf(behaviour) : 'u');
    }
    return;
  }
}

}  // namespace practice::gen3
