// The creatures that appear in the later story.
#include <numbers>

#include "practice/art/draw_lists.hpp"
#include "practice/art/pen.hpp"

namespace practice {
namespace {

// Calls run from back to front: a form painted later covers what is under it, so the cap follows
// the body, its brim follows the cap, and the face comes last. Moving a call changes what lies in
// front.
void bouldoze(Pen& pen) {
  // The two balls are joined before painting so that one outline runs round both. Painted one by
  // one, the second would draw its rim across the first.
  const Form body = ball(28, 39, 27, 16.4) + ball(22, 31, 18, 14);
  pen.paint(body, STONE);
  pen.pattern(body, GRIT);
  pen.paint(ball(11, 50, 9, 5), STONE);
  pen.paint(ball(41, 51, 10, 4.4), STONE);
  // In a shape, a third value other than zero makes the dot a sharp corner; the curve runs
  // smoothly through the dots without one.
  const Form cap = shape({{9, 22, 1}, {15, 9}, {29, 4}, {44, 12}, {47, 20, 1}, {39, 16}, {35, 23, 1}});
  pen.paint(cap, {0, 2, 2, 1, 1});
  // The limb reaches past the lower edge of the cap, so it is cut with the cap; otherwise the mark
  // would recolour the body below as well.
  pen.mark(cap & limb({{17, 7, 1.6}, {24, 13, 1.6}, {25, 24, 1.6}}), 0);
  pen.mark(cap & limb({{31, 3, 1.6}, {34, 10, 1.6}, {34, 24, 1.6}}), 0);
  // The brim hides the lower edge of the cap and the ends of both stripes, so it has to come after
  // them.
  pen.paint(limb({{9, 23, 2.6}, {22, 21, 2.6}, {36, 24, 2.6}}), WHITE);
  pen.paint(ball(47, 22, 4), WHITE);
  pen.face(9, 30, SHUT);
  pen.face(24, 30, SHUT);
  pen.face(14, 37, R"(
  #####
 #+++++#
#++###++#
 #+++++#
  #####)");
  // Two letters Z, six and four pixels wide. The larger fills x 48 to 53 and so still fits the 56
  // pixels of this picture.
  pen.face(48, 1, R"(
######
    #
   #
  #
 ######)");
  pen.face(41, 0, R"(
####
  #
 #
####)");
}

// The tail and the upper fin are painted before the body, which hides their roots. The other fin
// comes after the body and its pattern and lies in front of both.
void flopple(Pen& pen) {
  pen.paint(shape({{28, 22, 1}, {39, 9, 1}, {36, 21}, {39.4, 33, 1}, {28, 29, 1}}), {1, 2, 2});
  pen.paint(leaf(19, 17, -50, 12, 5), {1, 2, 2});
  pen.paint(ball(17, 25, 16, 11, -6), GREY);
  pen.mark(ball(15, 33, 14, 6), 0);
  // The tile is four wide and three high; its blank last row keeps the repeats apart from top to
  // bottom.
  pen.pattern(ball(22, 23, 8, 6), " + +\n  + \n    ");
  pen.paint(leaf(20, 27, 35, 11, 4), {1, 2, 2});
  pen.face(5, 16, R"(
  ####
 #....#
#...##.#
#...##.#
#......#
 #....#
  ####)");
  pen.face(0, 27, R"(
 #####
#+++++#
#+###+#
 #####)");
  pen.face(31, 2, " #\n#.#\n#-#\n #");
  pen.face(24, 4, "#\n#");
  pen.face(8, 7, " #\n#.#\n#-#\n #");
}

void ferryfin(Pen& pen) {
  pen.paint(ball(36, 4, 4.5, 3.4), WHITE);
  pen.paint(ball(44, 6, 6, 4), WHITE);
  // The box runs down to y 20, although the next one starts at 17. The overlap leaves no gap, and
  // the later box covers the lower end.
  pen.paint(box(23, 8, 30, 20), DARK);
  pen.mark(box(23, 12, 30, 14), 0);
  pen.paint(box(17, 17, 36, 25), WHITE);
  pen.paint(box(11, 24, 42, 34), WHITE);
  // The tile is five wide and starts at x 20: three dark pixels, two free. Between 19 and 34 that
  // gives windows at 20 to 22, 25 to 27 and 30 to 32. The tile has one row, so they are as high as
  // the box, three pixels.
  pen.pattern(box(19, 20, 34, 22), "###  ", 20, 20);
  // Same rhythm from x 14. The box ends at 40, so the last window, which starts at 39, is only two
  // pixels wide.
  pen.pattern(box(14, 28, 40, 30), "###  ", 14, 28);
  pen.paint(shape({{43, 44, 1}, {48, 33}, {43, 25, 1}, {53, 28}, {55.4, 36}, {52, 45}, {46, 50, 1}}), GREY);
  const Form hull = shape({{0.5, 38}, {7, 32}, {20, 33}, {44, 34}, {51, 41}, {45, 52}, {28, 55.4}, {9, 53}});
  pen.paint(hull, GREY);
  // The ball is wider than the lower hull; the cut keeps the pale belly inside the hull.
  pen.mark(hull & ball(20, 56, 26, 9), 0);
  pen.paint(leaf(25, 44, 60, 14, 5), {1, 2, 2});
  pen.face(7, 38, EYE);
  pen.line({{1, 46}, {8, 49}, {17, 47}}, 3);
}

// The tail and feet come before the body so that it covers where they join. The roof comes after
// the body and overhangs it.
void tilepip(Pen& pen) {
  pen.paint(limb({{29, 34, 1.5}, {35, 35, 1.8}, {37, 28, 1.5}}), GREY);
  pen.paint(ball(11, 37, 5, 2.4), GREY);
  pen.paint(ball(26, 37, 5, 2.4), GREY);
  pen.paint(ball(19, 26, 13, 11.5), GREY);
  pen.mark(ball(18, 32, 8, 6), 0);
  const Form roof = shape({{0.5, 19, 1}, {18, 1, 1}, {38.4, 18, 1}, {36, 22, 1}, {19, 19}, {3, 23, 1}});
  pen.paint(roof, {1, 2, 2, 2, 2});
  // The first row sets the width of the tile, so its trailing spaces count: without them the tile
  // would be five wide instead of eight and the rows would no longer fit.
  pen.pattern(roof, R"(
#   #   
 ###  ##
   # #  
##  ### )");
  pen.face(9, 23, SMALL_EYE);
  pen.face(22, 23, SMALL_EYE);
  pen.face(15, 27, "####\n #+#\n  #");
}

// One arm is painted before the body and one after it, which puts the first behind and the second
// in front. Each leg is painted just before its clog, so the clog covers the ankle.
void clogget(Pen& pen) {
  // One outline serves both feet; moved and turned return changed copies and leave this one as it
  // is.
  const Form clog = shape({{1, 43, 1}, {8, 48}, {13, 44}, {21, 43, 1}, {23, 54, 1}, {7, 54.4}, {2, 50}});
  pen.paint(limb({{32, 27, 2.2}, {40, 33, 2.2}, {39, 43, 2.2}}), GREY);
  pen.paint(clog.moved(25, 1), {0, 1, 2});
  pen.line({{33, 48}, {45, 47}}, 3);
  pen.paint(limb({{24, 27, 2.2}, {15, 30, 2.2}, {15, 37, 2.2}}), GREY);
  // The clog turns about its own middle first and is lifted afterwards, so the point (12, 48) ends
  // at (12, 40). The tip at (1, 43) comes to about (2.3, 32.8), a raised toe.
  pen.paint(clog.turned(12, 12, 48).moved(0, -8), {0, 1, 2});
  pen.paint(limb({{37, 20, 2}, {46, 21, 2}, {50, 12, 2.4}}), GREY);
  pen.paint(ball(28, 18, 11.5, 12), GREY);
  pen.mark(ball(26, 25, 7, 4), 0);
  pen.paint(limb({{19, 20, 2}, {10, 22, 2}, {5, 15, 2.4}}), GREY);
  pen.paint(leaf(27, 8, -115, 8, 3), DARK);
  pen.paint(leaf(29, 8, -60, 8, 3), DARK);
  pen.face(19, 12, EYE);
  pen.face(29, 12, EYE);
  pen.face(22, 20, SMILE);
}

void mittenk(Pen& pen) {
  pen.paint(ball(19, 52, 8, 3.4), DARK);
  pen.paint(ball(37, 52, 8, 3.4), DARK);
  pen.paint(ball(28, 38, 15, 14), GREY);
  pen.mark(ball(27, 42, 9, 8), 0);
  pen.paint(ball(28, 19, 12, 11), GREY);
  // The cord ends at x 8 and 47, where the cuffs painted further down cover it, so the loop over
  // the hands must stay after it.
  pen.line({{8, 27}, {16, 29}, {28, 32}, {40, 29}, {47, 27}}, 3);
  // The box cuts the ball off below y 13, which leaves a dome with a flat lower edge for the white
  // band to cover.
  const Form hat = ball(28, 12, 12, 9) & box(10, 0, 46, 13);
  pen.paint(hat, {1, 2, 2});
  // A tile of one row gives upright stripes. Counted from x 0, they fall on each x that leaves 2
  // when divided by 4, such as 18, 22 and 26.
  pen.pattern(hat, "  # ", 0, 0);
  pen.paint(limb({{16, 14, 2}, {28, 12, 2}, {40, 14, 2}}), WHITE);
  pen.paint(ball(28, 3, 3.5, 3), WHITE);
  // The picture is 56 wide, so its middle lies at 27.5, between pixels 27 and 28. Mirroring there
  // takes x to 55 - x: the hand at 10 comes to 45.
  for (bool right : {false, true}) {
    Form hand = ball(10, 36, 9.5, 10) + ball(18, 31, 4, 5, 30), cuff = box(3, 24, 15, 28);
    if (right) {
      hand = hand.mirrored(27.5);
      cuff = cuff.mirrored(27.5);
    }
    pen.paint(hand, {0, 1, 2, 2, 3});
    // The pattern is laid after mirroring, so it keeps the same direction on both hands. The cuff
    // then covers it at the wrist.
    pen.pattern(hand, "+   \n + +\n  + \n    ");
    pen.paint(cuff, WHITE);
  }
  pen.face(20, 17, SMALL_EYE);
  pen.face(31, 17, SMALL_EYE);
  pen.face(25, 23, "#   #\n ###");
}

void curlicue(Pen& pen) {
  const Form foot = limb({{5, 36, 2.4}, {16, 36.5, 2.6}, {33, 37, 2.2}, {38, 37, 1}});
  pen.paint(foot, WHITE);
  pen.line({{4, 20}, {1, 15}, {4, 12}}, 3);
  pen.line({{10, 20}, {11, 14}, {8, 12}}, 3);
  pen.paint(ball(7.5, 27, 7, 8), WHITE);
  const Form shell = ball(23.5, 20, 14.5, 15);
  pen.paint(shell, {0, 1, 2, 2, 4});
  Dots curl;
  // Ten steps make a full turn, and the radius grows by 0.47 a step, so the windings lie 4.7
  // pixels apart. The last step, 26, is 2.6 turns in at radius 13.2. That stays within the shell,
  // about 14.5 wide, which matters because a line is not cut to a form.
  for (int i = 0; i <= 26; ++i) {
    const double turn = i * std::numbers::pi / 5, far = 1 + i * 0.47;
    curl.push_back({24 - far * std::cos(turn), 20 + far * std::sin(turn)});
  }
  pen.line(curl, 3);
  pen.face(2, 24, SMALL_EYE);
  pen.face(8, 24, SMALL_EYE);
  pen.face(4, 30, "#  #\n ##");
}

void puddold(Pen& pen) {
  pen.paint(limb({{2, 36.5, 1.8}, {19, 37, 2}, {37, 36.5, 1.8}}), WHITE);
  const Form pudding = shape({{4, 36, 1}, {7, 20}, {12, 9}, {27, 9}, {32, 20}, {35, 36, 1}});
  pen.paint(pudding, {0, 1, 2, 2, 3});
  // The grooves follow the widening sides: the left one goes from x 11 to 9, the right one from 28
  // to 30. The syrup painted next hides their upper ends.
  for (double x : {11., 28.}) pen.line({{x, 17}, {x + (x < 19 ? -2 : 2), 34}}, 2);
  // The lower edge alternates between dots near y 17 to 19 and dots near 14, which makes the
  // drips.
  const Form syrup =
      shape({{10, 9, 1}, {19, 6}, {29, 9, 1}, {31, 17}, {27, 19}, {25, 14}, {21, 13}, {18, 17}, {14, 14}, {11, 19}, {8, 17}});
  pen.paint(syrup, DARK);
  pen.paint(ball(19, 4.5, 4, 4), DARK);
  pen.line({{20, 1}, {23, 0}}, 3);
  pen.face(10, 21, EYE);
  pen.face(22, 21, EYE);
  pen.face(16, 28, SMILE);
}

// The wings meet behind the body: their inner edges reach x 26, and the drop painted after the
// loop covers them.
void amberly(Pen& pen) {
  const Form wing =
      shape({{26, 19, 1}, {14, 11}, {1, 3, 1}, {3, 14}, {0.5, 23, 1}, {7, 25}, {6, 34, 1}, {14, 33}, {16, 41, 1}, {26, 35, 1}});
  for (bool right : {false, true}) {
    const Form side = right ? wing.mirrored(27.5) : wing;
    pen.paint(side, GREY);
    for (double y : {14., 22., 30.}) {
      // The outer end of each vein follows the edge of the wing, which is not equally wide at each
      // height. Comparing doubles with == works here because y takes exactly the values listed in
      // the loop.
      const double outer = y == 14 ? 6 : y == 22 ? 5 : 11;
      // A line takes dots and not a form, so the right side is mirrored by hand: 22 becomes 33,
      // and outer becomes 55 - outer.
      if (right)
        pen.line({{33, y + 4}, {55 - outer, y - 3}}, 2);
      else
        pen.line({{22, y + 4}, {outer, y - 3}}, 2);
    }
  }
  const Form drop = shape({{27.5, 12, 1}, {35, 26}, {40, 40}, {36, 51}, {27.5, 55}, {19, 51}, {15, 40}, {20, 26}});
  pen.paint(drop, {0, 1, 2, 4, 4});
  // With y growing downward, -90 degrees points up: the leaf starts at (27, 50) and its tip is at
  // (27, 33).
  pen.mark(leaf(27, 50, -90, 17, 3), 2);
  for (double y : {39., 44.}) {
    pen.line({{22, y - 2}, {27, y + 2}}, 2);
    pen.line({{33, y - 2}, {28, y + 2}}, 2);
  }
  pen.mark(ball(22, 35, 1.5, 2.5, 20), 0);
  pen.paint(ball(26, 14, 8, 7), GREY);
  pen.paint(leaf(30, 8, -35, 14, 3), {1, 2, 2});
  pen.face(6, 13, R"(
       #######
   ####------#
###----+++++##
 #############
  #.#.#.#++#
   # # ####)");
  pen.face(20, 9, SMALL_EYE);
}

// The ball is painted after the striped cap and covers the middle of its lower rows, so the cap
// seems to sit behind the curve.
void fizzball(Pen& pen) {
  pen.paint(box(13, 1, 25, 8), WHITE);
  pen.pattern(box(13, 1, 25, 8), "#  ", 0, 0);
  pen.paint(ball(19, 22.5, 17.5, 16.5), {0, 1, 2, 3, 3});
  pen.line({{4, 27}, {11, 34}, {22, 36}}, 2);  // as in a marble
  pen.line({{7, 26}, {14, 32}, {25, 34}}, 0);
  pen.face(9, 15, EYE);
  pen.face(23, 15, EYE);
  pen.face(14, 23, R"(
##########
 #+++++++#
  #+---+#
   #####)");
  // Only the first pair names its type; the others take theirs from it. Whole numbers there make x
  // and y ints.
  for (auto [x, y] : {std::pair{30, 26}, {5, 18}, {26, 31}}) pen.face(x, y, " ##\n#..#\n#..#\n ##");
  pen.face(31, 2, " #\n# #\n #");
  pen.face(5, 4, " #\n# #\n #");
}

// The four strokes at the top stay clear of the bottle. The end at (14, 14), for example, lies
// 1.05 radii from its middle, so painting the bottle later does not shorten them.
void bangball(Pen& pen) {
  const Form bottle = ball(27.5, 33, 22.5, 22);
  pen.line({{19, 10}, {15, 3}}, 3);
  pen.line({{37, 10}, {41, 3}}, 3);
  pen.line({{14, 14}, {7, 10}}, 3);
  pen.line({{42, 14}, {49, 10}}, 3);
  pen.paint(box(23, 8, 33, 16), {0, 1, 2});
  // This box shares rows 8 and 9 with the neck and is painted over it, which gives a wider cap
  // with its own outline.
  pen.paint(box(21, 2, 35, 9), {0, 1, 2});
  pen.paint(bottle, {1, 2, 2, 3, 3});
  pen.mark(bottle & ball(12, 22, 3, 5, 35), 0);
  const Form label = shape({{13, 40, 1}, {27, 43}, {42, 40, 1}, {41, 50, 1}, {27, 53}, {14, 50, 1}});
  pen.paint(label, WHITE);
  pen.face(15, 24, R"(
##
###.##
#..####
#..####
 #.###
  ###)");
  pen.face(32, 24, R"(
      ##
 ##.####
##..###
##..###
 ##.##
  ###)");
  pen.face(20, 33, R"(
 ###############
#...#...#...#...#
 ###############)");
  pen.face(26, 44, "###\n###\n ##\n\n ##");
}

// Drawn four times by chandelark. It is five wide, so a copy at x matches one at 51 - x on the
// other side: 3 and 48, 12 and 39.
constexpr std::string_view CANDLE = R"(
  #
 #.#
#..-#
#.--#
 ###
 #.#
 #.#
 #-#
#####
#+++#
 ###)";

void chandelark(Pen& pen) {
  // Two lines side by side, because the middle at 27.5 falls between two pixels and a single line
  // would sit off centre.
  pen.line({{27, 0}, {27, 8}}, 3);
  pen.line({{28, 0}, {28, 8}}, 3);
  const Form arm = limb({{26, 39, 2}, {14, 43, 2}, {5, 36, 1.8}, {5, 30, 1.8}}),
             inner = limb({{26, 33, 1.8}, {18, 34, 1.8}, {14, 27, 1.6}});
  // The arms come before the body, which covers the inner ends of all four.
  for (const Form& each : {arm, arm.mirrored(27.5), inner, inner.mirrored(27.5)}) pen.paint(each, GREY);
  for (int x : {3, 48}) pen.face(x, 19, CANDLE);
  for (int x : {12, 39}) pen.face(x, 15, CANDLE);
  // The back view gets plain white candles. A box from x - 2 to x + 2 fills the same five columns
  // as the drawing in front: 5 gives 3 to 7.
  if (pen.behind)
    for (double x : {5., 14., 41., 50.}) pen.paint(box(x - 2, x == 14 || x == 41 ? 17 : 21, x + 2, 30), WHITE);
  pen.paint(ball(27.5, 35, 9, 12), GREY);
  pen.mark(ball(26, 39, 6, 7), 0);
  for (auto [x, y] : {std::pair{20., 46.}, {27.5, 48.}, {35., 46.}}) pen.paint(ball(x, y + 3, 2.6, 4), WHITE);
  pen.paint(ball(27.5, 16, 9, 8.5), GREY);
  pen.face(11, 15, R"(
      ###
   ###--#
###---+++#
 ########
   #+++#
    ###)");
  pen.face(21, 11, EYE);
  pen.paint(leaf(32, 10, -50, 9, 3), {1, 2, 2});
}

// From back to front: cone, far wing, body, near wing, head. The body hides the upper rim of the
// cone and the root of the far wing.
void sorbetern(Pen& pen) {
  const Form cone = shape({{22, 41, 1}, {44, 41, 1}, {36, 55.4, 1}, {32, 55.4, 1}});
  pen.paint(cone, {1, 1, 2});
  pen.pattern(cone, "+  +\n ++ \n ++ ");
  const Form far = shape({{30, 30, 1}, {24, 16}, {12, 3, 1}, {28, 7}, {37, 18}, {40, 30, 1}}),
             near = shape({{31, 32, 1}, {36, 16}, {46, 6}, {55.4, 1, 1}, {53, 14}, {47, 26}, {42, 36, 1}});
  pen.paint(far, {0, 1, 2});
  pen.paint(ball(33, 36, 13, 9), WHITE);
  pen.paint(near, WHITE);
  // Only the corner of the wing nearest the top right lies within this ball, so just the tip
  // changes shade.
  pen.mark(near & ball(56, 0, 14), 1);
  pen.line({{36, 30}, {40, 20}, {47, 12}}, 1);
  pen.paint(ball(18, 26, 9.5, 9), WHITE);
  pen.mark(ball(18, 26, 9.5, 9) & ball(20, 20, 12, 5, 8), 2);
  pen.paint(limb({{24, 35, 1.6}, {19, 37, 1.8}, {16, 42, 1.4}}), WHITE);  // it melts a little
  pen.paint(box(21, 7, 24, 18).turned(25, 22, 18), {1, 1, 2});
  pen.face(1, 25, R"(
      ####
   ###---#
###---++##
 #########
   #++#
    ##)");
  pen.face(12, 23, SMALL_EYE);
}

// Shared by the wings and the crest of chimnest, so a change here recolours both.
constexpr Coat FLAME{0, 0, 1, 1, 2};

void chimnest(Pen& pen) {
  for (bool right : {false, true}) {
    Form wing = shape({{24, 30, 1}, {13, 30}, {4, 22}, {1, 7, 1}, {7, 13}, {9, 5, 1}, {14, 14}, {18, 8, 1}, {21, 18}, {28, 24, 1}});
    if (right) wing = wing.mirrored(27.5);
    pen.paint(wing, FLAME);
    // The ball for the right wing is the left one mirrored by hand: 17 becomes 38 and the tilt
    // changes sign.
    pen.mark(wing & (right ? ball(38, 25, 9, 6, -30) : ball(17, 25, 9, 6, 30)), 2);
  }
  const Form pot = shape({{14, 39, 1}, {41, 39, 1}, {44, 55.4, 1}, {11, 55.4, 1}});
  pen.paint(pot, {1, 2, 2});
  // Bricks: the tile is eight by six and starts at (2, 42). Level joints fall on y 42, 45, 48 and
  // so on. Upright joints stand at x 10, 18 and so on in one course, and four pixels further on in
  // the next.
  pen.pattern(pot, "########\n#       \n#       \n########\n    #   \n    #   ", 2, 42);
  // The body reaches down to y 42, over the top of the pot. The rim painted after it covers the
  // body again, so the bird sits in the pot.
  pen.paint(ball(27.5, 31, 10.5, 11), GREY);
  pen.mark(ball(26, 34, 7, 7), 0);
  pen.paint(limb({{11, 39, 2.6}, {27, 40, 2.6}, {44, 39, 2.6}}), {1, 1, 2});
  pen.paint(shape({{24, 9, 1}, {21, 3}, {24, 0, 1}, {27, 4}, {31, 0, 1}, {34, 6}, {31, 10, 1}}), FLAME);
  pen.paint(ball(26.5, 15, 8.5, 8), GREY);
  pen.face(10, 14, R"(
      ###
   ###--#
###---++#
 ########
   #++#
    ##)");
  pen.face(20, 11, EYE);
}

void nobody(Pen& pen) {
  const Coat cloth{1, 2, 2, 1.5, 1};
  // This sleeve comes before the coat and the other one after it, so one arm is partly hidden and
  // the other lies in front.
  pen.paint(limb({{39, 27, 4.4}, {47, 37, 4}, {46, 47, 4}}), cloth);
  const Form coat = shape({{17, 22, 1}, {38, 22, 1}, {45, 54, 1}, {37, 51}, {28, 55}, {19, 51}, {10, 54, 1}});
  pen.paint(coat, cloth);
  pen.paint(limb({{16, 27, 4.4}, {8, 36, 4}, {7, 46, 4}}), cloth);
  pen.paint(ball(7, 51, 4, 2), BLACK);
  pen.paint(ball(46, 52, 4, 2), BLACK);
  // The seam and the three buttons belong to the front of the coat only.
  if (!pen.behind) {
    pen.line({{27, 27}, {28, 53}}, 3);
    for (int y : {32, 39, 46}) pen.face(30, y, " #\n#.#\n #");
  }
  // The collar, hat and brim that follow each cover a part of this dark ball, which leaves the
  // middle of it showing as the face.
  pen.paint(ball(27.5, 18, 9, 8), {3, 3, 3});
  pen.paint(shape({{14, 28, 1}, {15, 19, 1}, {22, 25}, {33, 25}, {40, 19, 1}, {41, 28, 1}, {28, 31}}), {0, 1, 2});
  pen.paint(shape({{17, 11, 1}, {19, 1}, {27, 3}, {36, 1}, {38, 11, 1}}), cloth);
  // The box is wider than the hat, but a mark skips pixels of shade 3 and above, so the dark head
  // under the hat keeps its shade.
  pen.mark(box(17, 8, 39, 10), 0);
  pen.paint(limb({{10, 13, 1.8}, {27.5, 11.5, 2}, {45, 13, 1.8}}), cloth);
  pen.face(21, 16, "..\n...\n ..");
  pen.face(30, 16, "  ..\n ...\n ..");
}

void lullamum(Pen& pen) {
  // The hem alternates between sharp dots at y 54 and smooth ones at y 50, which gives pointed
  // tips with round hollows between them.
  const Form shawl = shape(
      {{27, 2}, {41, 12}, {44, 30}, {51, 54, 1}, {44, 50}, {37, 54, 1}, {29, 50}, {21, 54, 1}, {13, 50}, {5, 54, 1}, {11, 30}, {13, 12}});
  pen.paint(shawl, GREY);
  // The box limits the pattern to rows 42 to 46. The tile starts at y 42 too, so the band begins
  // with its first row.
  pen.pattern(shawl & box(0, 42, 55, 46), "+   \n++ +\n  + ", 0, 42);
  if (!pen.behind) pen.paint(ball(27, 17, 10.5, 10.5), WHITE);
  pen.face(19, 15, SHUT);
  pen.face(29, 15, SHUT);
  pen.face(25, 21, " ##\n#++#\n ##");
  // What follows is held in front of the body and must not show from behind. The arm comes last so
  // that it lies over the bundle.
  if (pen.behind) return;
  pen.paint(ball(28, 37, 13, 7.5, -12), WHITE);
  pen.paint(ball(19, 38, 5.5, 5.5), WHITE);
  pen.face(16, 37, "# #\n # ");
  pen.face(20, 37, "# #\n # ");
  pen.paint(limb({{40, 26, 3.4}, {41, 37, 3.4}, {31, 43, 3}}), GREY);
  pen.face(46, 3, R"(
  ####
  #  #
  #  #
### ##
### ##)");
}

void spoonet(Pen& pen) {
  // The limb starts inside the bowl, which is painted next and covers that end.
  pen.paint(limb({{18, 24, 2}, {18, 32, 2}, {24, 37, 2}, {33, 35, 2}, {36, 28, 2.6}}), GREY);
  pen.paint(ball(18, 13.5, 12, 12.8), {0, 1, 2, 3, 3});
  pen.mark(ball(18, 14, 8.5, 9), 0);
  pen.face(11, 9, EYE);
  pen.face(21, 9, EYE);
  pen.face(15, 18, R"(
 ####
#++++#
 ####)");
  for (auto [x, y] : {std::pair{2, 27}, {26, 25}, {33, 3}, {1, 2}}) pen.face(x, y, "  #\n  #\n## ##\n  #\n  #");
}

void moonpuff(Pen& pen) {
  pen.paint(leaf(30, 22, -20, 10, 4), WHITE);
  // An angle of 200 is 180 + 20, the mirror image of the -20 above; the roots at 30 and 8 lie
  // equally far from x 19.
  pen.paint(leaf(8, 22, 200, 9, 4), WHITE);
  pen.paint(ball(12, 36, 5, 3), GREY);
  pen.paint(ball(26, 36, 5, 3), GREY);
  // Joined into one form, the four balls get a single outline and shared light and shadow instead
  // of a rim each.
  const Form puff = ball(19, 25, 13.5, 11.5) + ball(10, 20, 6) + ball(28, 20, 6) + ball(19, 16, 7);
  pen.paint(puff, {0, 0, 1, 2, 3});
  // Taking the second ball, set up and to the right, out of the first leaves a crescent open on
  // that side.
  pen.paint(ball(19, 7, 8, 7.4) - ball(23.5, 4, 7, 6.4), {0, 1, 2, 1, 1});
  pen.face(11, 20, SMALL_EYE);
  pen.face(23, 20, SMALL_EYE);
  pen.face(16, 25, "#    #\n ####");
  pen.face(8, 26, "+ +\n + ");
  pen.face(27, 26, "+ +\n + ");
}

constexpr std::string_view BERRY = R"(
 ####
#.-##
#-+##
####
 ##)";

void bramblet(Pen& pen) {
  pen.line({{6, 26}, {1, 20}, {3, 11}, {0, 6}}, 3);
  pen.line({{32, 26}, {37, 20}, {35, 11}, {39, 6}}, 3);
  for (auto [x, y] : {std::pair{0, 15}, {4, 9}}) pen.face(x, y, "##");
  for (auto [x, y] : {std::pair{37, 15}, {33, 9}}) pen.face(x, y, "##");
  pen.paint(ball(12, 37, 5, 2.4), DARK);
  pen.paint(ball(26, 37, 5, 2.4), DARK);
  const Form bush = ball(19, 25, 14, 12) + ball(9, 19, 7) + ball(29, 19, 7) + ball(19, 12, 9, 8);
  pen.paint(bush, {0, 1, 2, 2, 4});
  pen.pattern(bush, R"(
   ++      
  +        
        ++ 
       +   
           
 ++        
+      +   )");
  // Negative angles lie above the middle, since y grows downward. The root of the leaf at -150
  // degrees is at about (8.6, 11.5). cos and sin need radians, while leaf takes the angle in
  // degrees.
  for (double angle : {-150., -115., -70., -30.}) {
    const double way = angle * std::numbers::pi / 180;
    pen.paint(leaf(19 + 12 * std::cos(way), 17 + 11 * std::sin(way), angle, 6, 1.6), WHITE);
  }
  pen.face(7, 29, BERRY);
  pen.face(27, 30, BERRY);
  pen.face(24, 7, BERRY);
  pen.face(11, 18, EYE);
  pen.face(22, 18, EYE);
  pen.face(16, 26, SMILE);
}

void burrble(Pen& pen) {
  // Fifteen spines, 24 degrees apart, close the full circle. Their roots lie at radius 11, under
  // the ball of 12.5 painted afterwards, and their tips at 19.5, which just fits the 40 pixels of
  // the picture.
  for (int i = 0; i < 15; ++i) {
    const double turn = (i * 24 + 6) * std::numbers::pi / 180, x = 19.5 + 11 * std::cos(turn), y = 20 + 11 * std::sin(turn);
    pen.paint(leaf(x, y, i * 24 + 6, 8.5, 2.2), {1, 2, 2});
  }
  const Form burr = ball(19.5, 20, 12.5, 12.5);
  pen.paint(burr, {0, 1, 2, 2, 3});
  pen.pattern(burr, " +    \n+ +   \n    + \n   + +");
  pen.face(11, 14, EYE);
  pen.face(23, 14, EYE);
  pen.face(15, 22, R"(
###########
 #.#.#.#.#
  #######)");
}

void draglet(Pen& pen) {
  // The radii shrink from 4.4 to 1 toward the tail. As a single form, the ribbon has no outline
  // between its bends where they touch.
  const Form ribbon =
      limb({{17, 16, 4}, {29, 15, 4.4}, {35, 21, 4.4}, {27, 27, 4.4}, {14, 27, 4.2}, {8, 32, 4}, {18, 36, 3.2}, {31, 36, 2}, {38, 32, 1}});
  pen.paint(ribbon, {0, 1, 2});
  pen.pattern(ribbon, "++    ");
  pen.paint(leaf(20, 10, -20, 12, 4.4), DARK);
  pen.paint(leaf(20, 10, -75, 11, 4.4), DARK);
  pen.paint(ball(10, 13, 9, 7.5), {0, 1, 2});
  pen.mark(ball(5, 16, 5, 3), 0);
  pen.paint(ball(20, 11, 3, 3), DARK);
  pen.face(7, 8, EYE);
  pen.face(2, 15, "#\n ####");
  pen.line({{3, 11}, {0, 6}}, 3);
}

void snipper(Pen& pen) {
  pen.paint(leaf(38, 32, 48, 25, 6.5), {0, 1, 2});
  for (double y : {0., 4., 8.}) pen.line({{37 + y, 41 + y}, {43 + y, 34 + y}}, 2);
  // Each leg bends one pixel to the right of halfway between its ends: from 33 to 24 the bend is
  // at 29.5. The body painted next covers the upper ends.
  for (auto [x, to] : {std::pair{33., 24.}, {36., 34.}, {40., 52.}}) pen.line({{x, 37}, {(x + to) / 2 + 1, 43}, {to, 55}}, 3);
  pen.paint(limb({{28, 18, 4}, {32, 27, 4.4}, {37, 35, 4.6}}), GREY);
  for (bool upper : {true, false}) {  // the blades cross where the screw sits
    // Mirrors y about 26, the height of the screw: 22 becomes 30 for the lower half. The lower
    // half is drawn second and lies on top.
    auto at = [&](double y) { return upper ? y : 52 - y; };
    pen.paint(limb({{30, 25, 1.8}, {22, at(22), 1.8}, {17, 26, 1.8}}), GREY);
    pen.paint(shape({{19, at(22), 1}, {20, at(28), 1}, {9, at(24), 1}, {0.5, at(16), 1}, {9, at(13)}}), WHITE);
  }
  pen.paint(ball(18, 26, 3, 3), GREY);
  pen.paint(ball(33, 10, 9, 6.5, 20), GREY);
  pen.line({{34, 4}, {39, 0}, {44, 1}}, 3);
  pen.line({{30, 4}, {30, 0}, {26, 0}}, 3);
  pen.face(25, 6, EYE);
  pen.face(35, 9, SMALL_EYE);
}

void tongson(Pen& pen) {
  for (bool right : {false, true}) {
    // Mirrors a single x for the lines, as mirrored(27.5) does for the arm; the two must use the
    // same middle or the sides drift apart.
    auto side = [&](double x) { return right ? 55 - x : x; };
    for (double y : {36., 42., 48.}) pen.line({{side(14), y}, {side(6), y - 3}, {side(3), y + 6}}, 3);
    Form arm = limb({{20, 23, 2.4}, {11, 15, 2.6}, {12, 5, 2.4}, {20, 4, 2}});
    pen.paint(right ? arm.mirrored(27.5) : arm, {0, 0, 1, 1, 1});
  }
  pen.paint(box(23, 1, 32, 9), WHITE);
  pen.paint(ball(27.5, 41, 16.5, 14), {0, 1, 2, 2.5, 4});
  pen.line({{27, 30}, {27, 54}}, 3);
  pen.mark(ball(18, 38, 2.5, 5, 20), 0);
  pen.paint(ball(27.5, 25, 12, 8), GREY);
  pen.face(18, 21, EYE);
  pen.face(33, 21, EYE);
  pen.face(25, 27, "#    #\n ####");
}

void buttone(Pen& pen) {
  // The thread starts inside the edge of the button, so the ball painted later covers that end.
  pen.line({{31, 8}, {37, 4}, {33, 1}, {39, 0}}, 3);
  pen.paint(ball(12, 37, 5, 2.4), DARK);
  pen.paint(ball(26, 37, 5, 2.4), DARK);
  pen.paint(ball(19, 19.5, 18, 17), {0, 1, 2, 2.5, 3});
  const Form dish = ball(19, 19.5, 13.5, 12.5);
  pen.mark(dish, 2);
  // This ball is smaller and lies 0.7 further right and down. At the right and the bottom it meets
  // the edge of the dish, so the darker shade stays only as a crescent at the upper left, as in a
  // hollow.
  pen.mark(ball(19.7, 20.2, 12.8, 11.8), 1);
  pen.line({{13, 15}, {25, 25}}, 0);
  pen.line({{25, 15}, {13, 25}}, 0);
  pen.face(10, 12, EYE);
  pen.face(23, 12, EYE);
  pen.face(12, 24, " ##\n####\n ##");
  pen.face(23, 24, " ##\n####\n ##");
}

// Each row ties a name and a picture size to a drawing function. The coordinates in a function are
// made for its size: those that mirror at 27.5 need 56. A new function is drawn only once it has a
// row here.
constexpr Newcomer NEWCOMERS[] = {
    NEWCOMER("sleeper", 56, bouldoze),   NEWCOMER("flopfish", 40, flopple),    NEWCOMER("seasteed", 56, ferryfin),
    NEWCOMER("roofling", 40, tilepip),   NEWCOMER("kickfighter", 56, clogget), NEWCOMER("punchfighter", 56, mittenk),
    NEWCOMER("helix_dez", 40, curlicue), NEWCOMER("dome_dez", 40, puddold),    NEWCOMER("resin_dez", 56, amberly),
    NEWCOMER("sparkball", 40, fizzball), NEWCOMER("blastball", 56, bangball),  NEWCOMER("volt_bird", 56, chandelark),
    NEWCOMER("ice_bird", 56, sorbetern), NEWCOMER("fire_bird", 56, chimnest),  NEWCOMER("lone_dez", 56, nobody),
    NEWCOMER("dez_105", 56, lullamum),   NEWCOMER("dez_063", 40, spoonet),     NEWCOMER("dez_035", 40, moonpuff),
    NEWCOMER("dez_030", 40, bramblet),   NEWCOMER("dez_033", 40, burrble),     NEWCOMER("dez_147", 40, draglet),
    NEWCOMER("dez_123", 56, snipper),    NEWCOMER("dez_127", 56, tongson),     NEWCOMER("dez_137", 40, buttone),
};

}  // namespace

// Gives two pictures for each row, front before back, in the order of the rows.
std::vector<Artwork> bothSides(std::span<const Newcomer> rows) {
  std::vector<Artwork> art;
  for (const Newcomer& row : rows)
    for (bool behind : {false, true}) {
      // A fresh pen for each side, so nothing painted for the front is left on the back; the
      // drawing function runs twice and asks pen.behind where the sides differ.
      Pen pen{row.size, behind};
      row.draw(pen);
      art.push_back({behind ? row.back : row.front, pen.sketch.done()});
    }
  return art;
}

std::vector<Artwork> storyCreatureArt() { return bothSides(NEWCOMERS); }

}  // namespace practice
