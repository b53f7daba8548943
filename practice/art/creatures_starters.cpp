/*
 * Draws twelve pictures: front and back views of six creatures that belong to three families. Each
 * function builds a figure on its own Sketch, mostly from back to front, and returns done(). Boots
 * and rows of leaves recur often enough to have helpers, which paint straight onto the caller's
 * Sketch, so the place of the call decides what they cover. Some text is put with Dye::Thing to
 * set it apart from the animal's own colours. The table at the end links names to functions and
 * the accessor exposes it.
 */
#include "practice/art/draw_lists.hpp"

namespace practice {
namespace {

Picture embruin() {
  Sketch sketch(40, 40);
  // Ears first, so that the head painted near the end covers their lower halves. Paired parts
  // mirror each other about 19.5, the middle of a canvas 40 wide: 7.5 and 31.5 add up to 39.
  sketch.paint(ball(7.5, 7, 5), GREY);
  sketch.paint(ball(31.5, 7, 5), GREY);
  sketch.mark(ball(8.5, 8, 2.5), 2);
  sketch.mark(ball(30.5, 8, 2.5), 2);
  sketch.paint(ball(19.5, 27.5, 12, 11.5), GREY);
  sketch.put(13, 22, R"(
  ##########
 #++++++++++#
#+##########+#
#+#.-#..#-.#+#
##+-.#.-#.-#+#
#+#..#-.#..#+#
##+-.#..#.-#+#
#+##########+#
#++++++++-.++#
 ############)",
             Dye::Thing);
  sketch.paint(ball(8, 34, 6, 5), GREY);
  sketch.paint(ball(31, 34, 6, 5), GREY);
  sketch.mark(ball(8, 35, 3, 2.4), 2);
  sketch.mark(ball(31, 35, 3, 2.4), 2);
  // The arms are painted after the belly and its grate, so they reach around both. The points of
  // each pair again add up to 39, such as 9 and 30.
  sketch.paint(limb({{9, 21, 3}, {6.5, 25, 3.4}, {10, 29, 3}}), GREY);
  sketch.paint(limb({{30, 21, 3}, {32.5, 25, 3.4}, {29, 29, 3}}), GREY);
  sketch.paint(ball(19.5, 13, 13.5, 10.5), GREY);
  sketch.paint(ball(18, 17.5, 5.5, 4.2), {0, 0, 1, 1, 2, 3, 2});
  sketch.put(8, 10, R"(
  ###       ###
 #..##     #..##
 #.###     #.###
 #####     #####
  ###  ### ###
     #####
      ###
       #
    #  #  #
     ## ##)");
  return sketch.done();
}

Picture embruinBack() {
  Sketch sketch(32, 32);
  // The tip of the snout is painted before the head, which reaches to about x = 25.5 and leaves
  // just the outer part of it in view.
  sketch.paint(ball(25, 12, 3, 3), WHITE);
  sketch.put(25, 9, " ##\n###");
  sketch.paint(ball(8.5, 4.5, 4), GREY);
  sketch.paint(ball(22.5, 4, 4), GREY);
  sketch.paint(ball(16, 10, 9.5, 8.5), GREY);
  sketch.paint(ball(15, 28, 13, 12.5), GREY);
  sketch.paint(ball(20, 27, 2.6, 2.4), {0, 0, 1});
  sketch.put(1, 7, R"(
 #######
#.-++++##
#########
 #.--+#
 #.--+#
 #.--+#
 #.--+#
 #.--+#
 ######
 #.--+#
 #.--++##
 #-.--++#
  #-.---#
   ######)");
  return sketch.done();
}

Picture hearthur() {
  Sketch sketch(56, 56);
  sketch.paint(limb({{29, 4, 1.4}, {34, 2.5, 2}, {38, 5, 2.2}, {43, 3, 2.6}}), {0, 0, 1, 1, 1, 2, 2});
  sketch.paint(ball(15.5, 15, 4.5), GREY);
  sketch.paint(ball(39.5, 15, 4.5), GREY);
  sketch.mark(ball(16, 16, 2), 2);
  sketch.mark(ball(39, 16, 2), 2);
  // The lower ball would reach row 60, so the joined body is cut at 55, the last row of the
  // canvas.
  sketch.paint((ball(27.5, 42, 25, 18) + ball(27.5, 33, 20, 12)) & box(0, 0, 55, 55), GREY);
  sketch.paint(box(16, 36, 39, 55), {0, 1, 2, 1, 1});
  // Two courses of bricks. The upright joint is in column 3 in the first and in column 0 in the
  // second, half of the 6 columns of a brick apart. The origin (16, 36) is the corner of the
  // painted hearth, so the bricks keep their place in it if both are moved together.
  sketch.pattern(box(17, 37, 38, 54), R"(
   +
   +
++++++
+
+
++++++)",
                 16, 36);
  // The mantelpiece sticks out 3 columns beyond the hearth on each side: 13 to 42 over 16 to 39.
  sketch.paint(box(13, 32, 42, 35), {0, 0, 1, 1, 1});
  // The opening is a box joined to a ball whose centre lies on the box's top edge, which turns the
  // flat top into an arch. The fire is put on it afterwards.
  sketch.paint(box(20, 44, 35, 55) + ball(27.5, 44, 8, 5), {3, 3, 3});
  sketch.put(21, 41, R"(
       -
      -.
     -.-  -
  -  -..- --
  -- -..--.-
 -.---...-.-
 -.-.-...-..-
-..--.....-.-
-...-......-.-
--..........--
 ++#++++#++++
++++#++++#++++)",
             Dye::Thing);
  sketch.paint(ball(9, 50.5, 8.5, 5.2), GREY);
  sketch.paint(ball(46, 50.5, 8.5, 5.2), GREY);
  sketch.mark(ball(8.5, 51, 4, 2.6), 2);
  sketch.mark(ball(46.5, 51, 4, 2.6), 2);
  // Arms lie over the hearth's sides and the feet. Left and right points add up to 55, for example
  // 10 and 45, so a change on one side has its counterpart on the other.
  sketch.paint(limb({{10, 31, 5}, {6.5, 38, 5.5}, {11, 44, 4.5}}), GREY);
  sketch.paint(limb({{45, 31, 5}, {48.5, 38, 5.5}, {44, 44, 4.5}}), GREY);
  sketch.paint(ball(27.5, 21, 13.5, 10), GREY);
  sketch.paint(ball(26, 25, 6, 4.4), {0, 0, 1, 1, 2, 3, 2});
  sketch.put(21, 4, R"(
 ### ### ###
 #.# #-# #+#
 #.###-###+#
 #..-----++#
 #..-----++#
#############
 #..-----++#
 #..-----++#
 ###########)");
  sketch.put(16, 17, R"(
  ##          ##
 #  #        #  #
 ####        ####
 #.##        #.##
 ####  ###   ####
  ##  #####   ##
       ###
        #
     #  #  #
      ## ##)");
  return sketch.done();
}

Picture hearthurBack() {
  Sketch sketch(32, 32);
  sketch.paint(ball(24, 15, 2.6, 2.4), WHITE);
  sketch.paint(ball(7.5, 8, 3.2), GREY);
  sketch.paint(ball(22, 8, 3.2), GREY);
  sketch.paint(ball(15, 13, 9, 7.5), GREY);
  sketch.paint(ball(14, 30, 18, 12.5), GREY);
  sketch.put(10, 18, R"(
 #########
#...------#
###########
 #-+---+-#
 #++++++++#
 #---+---+#
 #++++++++#
 #-+---+-+#
 #++++++++#
 #---+---+#
 #++++++++#
 #-+---+-+#
 #++++++++#)");
  // The hat follows the head, since its brim has to cover the crown.
  sketch.put(10, 0, R"(
## ### ##
#.##-##+#
#..---++#
#########
 #.--++#
 #.--++#
 #######)");
  return sketch.done();
}

// Shared by the boots from wellington and by the cropped boots of drizzrewBack, so all of them
// look alike.
constexpr Coat RUBBER{0, 2, 3, 1, 1};

// A boot that stands at (x, y) with its heel, toe to the left.
void wellington(Sketch& sketch, double x, double y, double height, double turn = 0) {
  // All points are measured from the heel. With x = 33, y = 39 and height 13 the top is at row 26,
  // the shaft spans 23.5 to 33 and the toe reaches 17.5. The instep is fixed at y - 7, so height
  // has to be clearly more than 7 or the outline folds over itself.
  Form boot = shape({{x, y - height, 1},
                     {x + 0.5, y - 4},
                     {x, y, 1},
                     {x - 14, y, 1},
                     {x - 15.5, y - 3},
                     {x - 13, y - 6},
                     {x - 9, y - 7},
                     {x - 9.5, y - height, 1}});
  // The sole is a box wider than the boot on purpose; the intersection below trims it to the
  // boot's outline.
  Form cuff = limb({{x - 9.5, y - height + 0.5, 1.7}, {x, y - height + 0.5, 1.7}}), sole = box(x - 17, y - 1, x + 2, y + 1);
  // Boot, sole and cuff are all turned about the heel, so they stay joined at any angle. The sole
  // is cut out before the turn, while the boot still stands upright and a plain box fits it.
  sketch.paint(boot.turned(turn, x, y), RUBBER);
  sketch.mark((boot & sole).turned(turn, x, y), 1);
  sketch.paint(cuff.turned(turn, x, y), {0, 0, 1, 1, 1});
}

Picture drizzrew() {
  Sketch sketch(40, 40);
  sketch.paint(limb({{28, 24, 1.4}, {34, 24, 1.2}, {37, 19, 1.1}, {35, 14, 1}}), GREY);
  sketch.paint(ball(23, 22, 8, 9), GREY);
  sketch.mark(ball(20, 23, 4, 7), 0);
  // The boot on the right goes first. Its toe reaches 17.5 and the other heel is at 20, so the
  // second boot overlaps it and appears nearer.
  wellington(sketch, 33, 39, 13);
  wellington(sketch, 20, 39, 13);
  sketch.paint(ball(29, 7, 5.5), GREY);
  sketch.mark(ball(29.5, 8, 2.8), 2);
  // The snout is a limb whose radius shrinks from 7 to 1.5. It is joined to the skull and painted
  // in one call, so that no edge appears between them.
  sketch.paint(limb({{19, 12, 7}, {12, 14.5, 4}, {6, 14, 2.2}, {2.5, 12, 1.5}}) + ball(21.5, 12, 9.5, 8.5), GREY);
  sketch.mark(limb({{17, 17, 2}, {11, 16.5, 1}, {7, 15, 0.5}}), 0);
  sketch.put(14, 7, R"(
 ####
#..###
#..###
######
######
 ####)");
  sketch.put(0, 9, R"(
 ###
#.###
#####
 ###
  #
 #.#
#.-+#
#.-+#
#-++#
 ###)");
  sketch.line({{12, 18}, {15, 19}, {18, 17}}, 3);
  sketch.paint(limb({{23, 22, 2.2}, {16, 23, 2.2}}), WHITE);
  return sketch.done();
}

Picture drizzrewBack() {
  Sketch sketch(32, 32);
  sketch.paint(limb({{7, 21, 1.3}, {2, 19, 1.1}, {1, 13, 1}, {3, 9, 1}}), GREY);
  sketch.paint(ball(12, 20, 8, 8), GREY);
  sketch.paint(limb({{14, 9, 5.5}, {19, 11, 3.4}, {24, 10, 1.8}, {26, 8, 1.3}}) + ball(12, 9, 8, 7), GREY);
  sketch.put(24, 6, "###\n#.##\n####\n ###\n #.#\n#.-#\n#-+#\n ##");
  sketch.put(17, 5, " ##\n#.#\n###\n##");
  sketch.paint(ball(7, 5, 4.4), GREY);
  sketch.mark(ball(7.5, 5.5, 2), 2);
  // Boots from behind are plain shafts, 2 to 11 and 15 to 24, cut off by the bottom of the canvas.
  // The cuffs follow because they lie across the top edge.
  for (double x : {6., 19.}) {
    sketch.paint(shape({{x - 4, 21, 1}, {x + 5, 21, 1}, {x + 5, 31.4, 1}, {x - 4, 31.4, 1}}), RUBBER);
    sketch.paint(limb({{x - 4, 21, 1.6}, {x + 5, 21, 1.6}}), {0, 0, 1, 1, 1});
  }
  return sketch.done();
}

Picture galoshrew() {
  Sketch sketch(56, 56);
  // The tail curves up to the umbrella as its handle. It is painted before the canopy, which hides
  // the end at (29, 12).
  sketch.paint(limb({{33, 38, 1.8}, {42, 38, 1.6}, {45, 28, 1.5}, {37, 18, 1.4}, {29, 12, 1.4}}), GREY);
  sketch.paint(shape({{4, 15, 1},
                      {10, 6},
                      {27, 1},
                      {44, 6},
                      {51, 15, 1},
                      {46, 13},
                      {41, 16, 1},
                      {34, 13},
                      {27.5, 16, 1},
                      {20, 13},
                      {13, 16, 1},
                      {8, 13}}),
               GREY);
  // Three ribs leave the same point, (27, 2), and each ends at the rim.
  sketch.line({{27, 2}, {20, 7}, {13, 15}}, 3);
  sketch.line({{27, 2}, {28, 8}, {28, 15}}, 3);
  sketch.line({{27, 2}, {35, 7}, {41, 15}}, 3);
  sketch.paint(ball(27, 52, 25, 3.4), {0, 1, 1, 1, 1, 2, 2});
  // This leg is painted before its boot, so the boot covers the foot.
  sketch.paint(limb({{24, 38, 3}, {21, 41, 3}}), GREY);
  // The first 14 is the height and the second is the turn. This raised boot is the only one in the
  // file that uses a turn; the others keep the default 0.
  wellington(sketch, 20, 51, 14, 14);
  sketch.paint(ball(29, 33, 8.5, 8.5), GREY);
  sketch.mark(ball(26, 34, 4.5, 6.5), 0);
  wellington(sketch, 38, 53, 15);
  sketch.paint(ball(33, 19, 4), GREY);
  sketch.mark(ball(33.5, 20, 2), 2);
  sketch.paint(limb({{25, 25, 6}, {17, 27, 3.4}, {10, 26.5, 2}, {6, 24, 1.4}}) + ball(27.5, 24.5, 8, 7), GREY);
  sketch.mark(limb({{23, 29, 1.6}, {16, 29, 0.8}}), 0);
  sketch.put(20, 20, R"(
######
 #..##
 ##.##
 #####
  ###)");
  sketch.put(4, 22, R"(
 ##
#.##
####
 ##)");
  sketch.line({{17, 31}, {20, 32}, {24, 30}}, 3);
  sketch.paint(limb({{33, 34, 2}, {38, 37, 2}, {34, 40, 2}}), GREY);
  sketch.paint(limb({{27, 34, 2.4}, {20, 35, 2.2}}), WHITE);
  return sketch.done();
}

Picture galoshrewBack() {
  Sketch sketch(32, 32);
  sketch.paint(ball(12, 30, 8, 8), GREY);
  sketch.paint(limb({{14, 20, 5.5}, {20, 21.5, 3}, {24, 20, 1.7}, {26, 18, 1.3}}) + ball(12, 20, 7.5, 6.5), GREY);
  sketch.put(25, 16, " ##\n####\n###");
  sketch.put(16, 17, " ##\n#.#\n###\n##");
  // Its tail is an umbrella.
  sketch.paint(shape({{0, 12, 1}, {2, 5}, {13, 0}, {25, 4}, {27.4, 11, 1}, {24, 10}, {20, 13, 1}, {14, 11}, {9, 14, 1}, {4, 11}}), GREY);
  sketch.line({{13, 1}, {8, 6}, {9, 13}}, 3);
  sketch.line({{13, 1}, {19, 6}, {20, 12}}, 3);
  // From behind, the tail is nearer than the umbrella and is painted over it, the reverse of the
  // front view.
  sketch.paint(limb({{11, 31, 1.5}, {4, 28, 1.5}, {2, 21, 1.4}, {7, 13, 1.2}}), GREY);
  return sketch.done();
}

constexpr Coat LEAF{0, 1, 2, 1, 1};

// Position and angle of a single leaf; length and width belong to the whole row and are passed to
// leaves.
struct Leaf {
  double x, y, turn;
};
// Leaves are painted in list order, so a later one covers its neighbours, and the one meant to lie
// on top goes last. The list is read during the call and not kept.
void leaves(Sketch& sketch, double length, double width, std::initializer_list<Leaf> all) {
  for (const Leaf& each : all) sketch.paint(leaf(each.x, each.y, each.turn, length, width), LEAF);
}

Picture thistolin() {
  Sketch sketch(40, 40);
  // Rows run from the top down and overlap like shingles. In this first row the outer leaves stand
  // 7 to either side of x = 20 and lean 8 away from -90, and the upright one in the middle is
  // last, so it lies on top.
  leaves(sketch, 17, 6, {{13, 19, -98}, {27, 19, -82}, {20, 18, -90}});
  leaves(sketch, 17, 6, {{9, 25, -106}, {31, 25, -76}, {16, 24, -95}, {24, 24, -85}});
  leaves(sketch, 16, 6, {{32, 33, -74}, {27, 32, -82}, {20, 30, -90}});
  sketch.paint(ball(20, 33.5, 13, 6), LEAF);
  sketch.paint(limb({{17, 25, 6.5}, {10, 27, 4}, {5, 28.5, 2.2}, {2.5, 27.5, 1.6}}) + ball(18, 24.5, 7.5, 7), {0, 0, 1});
  sketch.put(11, 19, R"(
  ###
 #..##
##..##
######
######
 ####
  ##)");
  sketch.put(0, 24, R"(
 ##
#.##
####
 ##)");
  sketch.line({{9, 31}, {13, 32}, {16, 30}}, 3);
  // This row waits until the head is finished, so it hangs in front of the body. The foot is put
  // over it.
  leaves(sketch, 12, 5, {{32, 39, -80}, {25, 39.5, -86}, {18, 40, -90}});
  sketch.put(8, 33, R"(
  #####
 #....-#
#.#.#.-+#
########)");
  return sketch.done();
}

Picture thistolinBack() {
  Sketch sketch(32, 32);
  leaves(sketch, 13, 4.5, {{5, 14, -102}, {16, 14, -80}, {10.5, 13, -91}});
  // Painted between two rows of leaves: the row before it stands behind the head, and those after
  // it cover the neck.
  sketch.paint(limb({{17, 18, 6}, {22, 17, 3.8}, {26, 14, 1.8}}), WHITE);
  sketch.put(25, 11, " ##\n###\n###");
  sketch.put(17, 13, " ###\n#..#\n#.##\n ###");
  leaves(sketch, 13, 4.8, {{3, 22, -102}, {12, 23, -88}, {7.5, 21, -95}});
  leaves(sketch, 12, 4.8, {{1, 29, -98}, {18, 33, -80}, {6, 28, -95}, {12, 30, -89}});
  leaves(sketch, 11, 4.8, {{22, 37, -78}, {3, 35, -94}, {9, 35, -91}, {15, 36, -86}});
  return sketch.done();
}

constexpr std::string_view BLOOM = R"(
  #   #   #
# #+ #+# +# #
#+#+ #+# +#+#
 #+#+#+#+#+#
 #+#+#+#+#+#
 ##+#+#+#+##
  #+#+#+#+#
  #########
 #..-#-+-++#
 #.-#.-#-+##
 #-#.-+-#+##
 #+.--#--+##
  #--+-#-+#
   #-++++#
    #####)";

Picture panglobe() {
  // The leaves turn step by step from -93 to -14, which bends the tail from the bloom down towards
  // the body.
  Sketch sketch(56, 56);
  // The tail, and what blooms at its end.
  leaves(sketch, 12, 4, {{48, 28, -93}, {49.5, 36, -94}, {49, 44, -84}, {45, 50, -52}, {37, 52, -14}});
  sketch.put(41, 3, BLOOM);
  // Puts the top of the bloom again in the same place, this time with Dye::Thing. find stops at
  // the row of nine # that closes the petals, so the seven rows above it are repeated. If that row
  // is edited and no longer matches, find returns npos and substr yields the whole bloom, globe
  // included.
  sketch.put(41, 3, BLOOM.substr(0, BLOOM.find("  #########")), Dye::Thing);
  // A cloak of leaves.
  leaves(sketch, 18, 5.5, {{20, 19, -104}, {31, 20, -74}, {26, 18, -88}});
  leaves(sketch, 18, 5.5, {{34, 30, -70}, {23, 28, -94}, {29, 28, -82}});
  leaves(sketch, 17, 5.5, {{36, 39, -72}, {31, 37, -80}, {25, 37, -88}});
  leaves(sketch, 16, 5.5, {{37, 48, -74}, {27, 46, -86}, {33, 47, -80}});
  leaves(sketch, 13, 5.5, {{38, 55, -72}, {26, 54, -90}, {32, 55, -80}});
  sketch.paint(ball(22, 51.5, 8, 4), {0, 0, 1});
  sketch.paint(ball(18.5, 38, 9, 14), {0, 0, 1});
  sketch.line({{12, 44}, {17, 46}, {23, 44}}, 1);
  sketch.line({{11, 39}, {17, 41}, {24, 39}}, 1);
  sketch.paint(ball(13, 52, 8, 3.5), {0, 0, 1});
  // The additional empty row at the top lowers the claws by one row onto the foot.
  sketch.put(4, 51, R"(

#   #   #
.#  .#  .#)");
  sketch.paint(limb({{17, 29, 2.8}, {11, 32, 2.6}, {7, 30, 2.2}}), WHITE);
  // The blank row in the middle leaves the paw showing between two claws.
  sketch.put(3, 28, "##\n\n##");
  sketch.paint(limb({{23, 30, 3.2}, {16, 36, 2.8}, {9, 35, 2.4}}), WHITE);
  sketch.put(4, 33, "###\n\n###");
  sketch.paint(limb({{18, 17, 6}, {11, 19.5, 3.4}, {5, 21, 2.1}, {2, 20, 1.6}}) + ball(20, 16, 7.5, 7), WHITE);
  sketch.put(13, 11, R"(
 ####
#..###
#..###
 #####
  ###)");
  sketch.put(0, 17, R"(
 ##
#.##
####
 ##)");
  sketch.line({{8, 23}, {13, 24}, {17, 22}}, 3);
  return sketch.done();
}

Picture panglobeBack() {
  Sketch sketch(32, 32);
  leaves(sketch, 12, 4, {{13, 12, -98}, {18, 11, -82}});
  sketch.paint(limb({{18, 13, 5.5}, {23, 14, 3.2}, {26, 11, 1.8}}), WHITE);
  sketch.put(25, 8, " ##\n###\n###");
  sketch.put(18, 9, " ###\n#..#\n#.##\n ###");
  leaves(sketch, 13, 4.8, {{13, 23, -98}, {18, 26, -84}});
  leaves(sketch, 13, 4.8, {{23, 32, -74}, {12, 29, -97}, {18, 31, -86}});
  leaves(sketch, 12, 4.8, {{12, 35, -96}, {25, 38, -74}, {17, 36, -89}, {22, 37, -80}});
  leaves(sketch, 11, 4, {{4, 21, -92}, {4, 27, -92}, {5, 33, -86}});
  sketch.put(0, 1, R"(
 #  #  #
#+#+#+#+#
#+#+#+#+#
 #+#+#+#
 #######
#.-#-++#
#-#.-#+#
#.-#-++#
 #-+++#
  ####)");
  // Repeats the first four rows of the bloom above with another dye. Here the text is a copy, not
  // a piece cut from the first, so both have to be edited together. The opening newline is kept to
  // match the raw text, which starts with one as well.
  sketch.put(0, 1, "\n #  #  #\n#+#+#+#+#\n#+#+#+#+#\n #+#+#+#", Dye::Thing);
  return sketch.done();
}

// The first form of each family goes by a starter name and the second by a number. Keep a front
// name with its front function: fronts use canvases of 40 or 56, backs use 32.
constexpr Drawing STARTER_DRAWINGS[] = {
    {"battle/front/starter_fire", embruin},       {"battle/back/starter_fire", embruinBack}, {"battle/front/dez_002", hearthur},
    {"battle/back/dez_002", hearthurBack},        {"battle/front/starter_water", drizzrew},  {"battle/back/starter_water", drizzrewBack},
    {"battle/front/dez_004", galoshrew},          {"battle/back/dez_004", galoshrewBack},    {"battle/front/starter_grass", thistolin},
    {"battle/back/starter_grass", thistolinBack}, {"battle/front/dez_006", panglobe},        {"battle/back/dez_006", panglobeBack},
};

}  // namespace

// A view of the constant table; it stays valid for the whole run of the program.
std::span<const Drawing> starterDrawings() { return STARTER_DRAWINGS; }

}  // namespace practice
