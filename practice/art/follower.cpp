/*
 * Draws one creature from the front on 40 by 40 pixels and from behind on 32 by 32, and lists both
 * under their names. Later forms cover earlier ones, so the order of the calls decides what lies
 * in front. Both pictures share the coats and the plug.
 */
#include "practice/art/draw_lists.hpp"

namespace practice {
namespace {

constexpr Coat DOWN{0, 1, 2, 2, 2.5}, WING{1, 1, 2, 1, 1.5};
constexpr std::string_view PLUG = R"(
 #  #
 #  #
######
#.--+#
#.--+#
 #-+#
  ##)";

Picture goslink() {
  Sketch sketch(40, 40);
  // Two lines one pixel apart make a cable two pixels wide; drawn first, it goes behind the body.
  sketch.line({{28, 33}, {34, 35}, {37, 29}, {35, 22}, {35, 17}}, 3);
  sketch.line({{28, 34}, {35, 36}, {38, 29}, {36, 22}, {36, 17}}, 3);
  sketch.put(32, 10, PLUG);
  sketch.put(12, 35, R"(
  #+#    #+#
  #+#    #+#
###+## ###+##
#++++# #++++#
###### ######)");
  sketch.paint(shape({{25, 24}, {31, 21, 1}, {30, 28}, {26, 33}}), DOWN);
  sketch.paint(ball(19, 27.5, 11, 9), DOWN);
  sketch.paint(ball(14, 13, 9.5, 9), DOWN);
  // In the base shade of DOWN, this covers the seam between head and body.
  sketch.mark(ball(16, 21.5, 6, 3), 1);
  sketch.paint(leaf(17, 26, 15, 12, 7), WING);
  sketch.put(12, 0, R"(
    ##
   #-#
  #-#
 #-####
  ##--#
   #--#)");
  sketch.put(0, 13, R"(
   ####
 ##+++-#
#++++++#
########
 #++++#
  ####)");
  sketch.put(10, 9, R"(
 ###
#..##
#.###
#####
 ###)");
  sketch.put(11, 16, "+ +\n +");
  return sketch.done();
}

Picture goslinkBack() {
  Sketch sketch(32, 32);
  sketch.paint(ball(13, 26, 12.5, 11), DOWN);
  sketch.paint(ball(13, 11, 9.5, 9), DOWN);
  sketch.mark(ball(13, 19.5, 6.5, 3), 1);
  sketch.paint(leaf(4, 20, 75, 10, 6), WING);
  sketch.paint(leaf(22, 20, 105, 10, 6), WING);
  sketch.put(11, 0, R"(
   ##
  #-#
 #-###
  ##-#)");
  // From behind, the cable comes after the body and lies over it.
  sketch.line({{13, 27}, {20, 25}, {24, 19}, {24, 12}}, 3);
  sketch.put(21, 5, PLUG);
  return sketch.done();
}

constexpr Drawing FOLLOWER_DRAWINGS[] = {{"battle/front/follower", goslink}, {"battle/back/follower", goslinkBack}};

}  // namespace

std::span<const Drawing> followerDrawings() { return FOLLOWER_DRAWINGS; }

}  // namespace practice
