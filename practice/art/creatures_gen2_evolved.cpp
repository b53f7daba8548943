// The evolved creatures of the second generation, and the three figures of the tower clock.
#include "practice/art/draw_lists.hpp"
#include "practice/art/pen.hpp"

namespace practice {
namespace {

// Draws a white disc with twelve dots, hour 0 at the top and the rest clockwise. The ring of dots
// scales with the disc, at 0.78 of its radius, but the dots do not: 1.1 for hours 0, 3, 6 and 9,
// where `hour % 3` is 0, and 0.6 for the others. With size 17 around (28, 31), hour 3 lands at
// about (41.3, 31).
void clockFace(Pen& pen, double x, double y, double size) {
  pen.paint(ball(x, y, size), WHITE);
  for (int hour = 0; hour < 12; ++hour)
    pen.mark(ball(x + std::sin(hour * 0.5236) * size * 0.78, y - std::cos(hour * 0.5236) * size * 0.78, hour % 3 ? 0.6 : 1.1), 3);
}

void spinette(Pen& pen) {
  pen.paint(shape({{20, 26, 1}, {36, 26, 1}, {47, 47, 1}, {9, 47, 1}}), DARK);
  const Form keys = box(10, 41, 46, 48);
  pen.paint(keys, WHITE);
  // The last two numbers repeat the top left corner of `keys`, so whoever moves the keyboard has
  // to change both places. The tile is 4 wide and the keyboard 36, which makes nine whole tiles.
  pen.pattern(keys, "..#+\n..#+\n..#+\n...+", 10, 41);
  pen.paint(limb({{21, 28, 2}, {10, 22, 2}, {6, 12, 2}}), WHITE);
  pen.paint(limb({{35, 28, 2}, {46, 22, 2}, {50, 12, 2}}), WHITE);
  pen.paint(ball(28, 16, 11), WHITE);
  pen.paint(shape({{16, 14, 1}, {20, 3}, {36, 3}, {40, 14, 1}, {28, 9}}), DARK);
  pen.paint(ball(28, 2, 4), DARK);
  pen.face(21, 14, SHUT);
  pen.face(30, 14, SHUT);
  pen.face(25, 20, SMILE);
  pen.paint(limb({{22, 48, 1.6}, {22, 54, 1.6}, {18, 54, 1.6}}), DARK);
  pen.paint(limb({{34, 48, 1.6}, {34, 54, 1.6}, {38, 54, 1.6}}), DARK);
}

void alarmowl(Pen& pen) {
  pen.paint(limb({{28, 6, 1.4}, {28, 2, 1.4}}), DARK);
  pen.paint(ball(28, 2, 4, 2.4), DARK);
  // The box takes away what lies below y 14 and leaves a dome. Left and right parts mirror about x
  // 28: each x becomes 56 minus x (14 and 42), the tilt changes sign, and for the leaves below an
  // angle becomes 180 minus itself (120 and 60).
  pen.paint(ball(14, 10, 9, 7, -30) - box(0, 14, 30, 30), {0, 1, 2, 2, 3});
  pen.paint(ball(42, 10, 9, 7, 30) - box(26, 14, 56, 30), {0, 1, 2, 2, 3});
  pen.paint(leaf(10, 28, 120, 22, 10), DARK);
  pen.paint(leaf(46, 28, 60, 22, 10), DARK);
  pen.paint(ball(28, 31, 21), {1, 2, 2, 2, 3});
  // Has to come before the eyes. They are painted over the dial and cover the dots of hours 1, 2,
  // 10 and 11; hour 10, for example, lies at about (16.5, 24.4), well within 7 of the eye at (20,
  // 25).
  clockFace(pen, 28, 31, 17);
  pen.paint(ball(20, 25, 7), {0, 0, 0, 1, 1, 3, 2});
  pen.paint(ball(36, 25, 7), {0, 0, 0, 1, 1, 3, 2});
  pen.face(17, 22, " ###\n#..##\n#.###\n#####\n ###");
  pen.face(35, 22, " ###\n#..##\n#.###\n#####\n ###");
  pen.face(25, 29, "######\n#-++#\n #+#\n  #");
  // Both hands start at (28, 36), 5 below the middle of the dial, because the beak takes up the
  // rows from 29 to 32.
  pen.line({{28, 36}, {28, 43}}, 3);
  pen.line({{28, 36}, {33, 39}}, 3);
  pen.paint(limb({{17, 50, 2}, {14, 54, 2}}), DARK);
  pen.paint(limb({{39, 50, 2}, {42, 54, 2}}), DARK);
}

void cuckowl(Pen& pen) {
  // The two pendulums are of unequal length, with bobs at y 53 and 51. Their rods start at 46,
  // exactly where the case painted further down ends, so a shorter case would leave them hanging
  // free.
  pen.paint(limb({{19, 46, 0.8}, {19, 54, 0.8}}), GREY);
  pen.paint(limb({{37, 46, 0.8}, {37, 52, 0.8}}), GREY);
  pen.paint(ball(19, 53, 2, 2.8), DARK);
  pen.paint(ball(37, 51, 2, 2.8), DARK);
  pen.paint(leaf(11, 26, 140, 15, 9), DARK);
  pen.paint(leaf(45, 26, 40, 15, 9), DARK);
  pen.paint(box(11, 18, 45, 46), {1, 2, 2, 1, 3});
  const Form roof = shape({{28, 1, 1}, {53, 20, 1}, {48, 25, 1}, {28, 11, 1}, {8, 25, 1}, {3, 20, 1}});
  pen.paint(roof, DARK);
  pen.pattern(roof, "#   \n    \n  # \n    ");
  pen.paint(ball(20, 25, 7.4), {0, 0, 0, 1, 1});
  pen.paint(ball(36, 25, 7.4), {0, 0, 0, 1, 1});
  pen.face(17, 22, EYE);
  pen.face(34, 22, EYE);
  pen.face(25, 27, "######\n#-++#\n #+#\n  #");
  pen.paint(box(21, 33, 35, 45), {0, 0, 1, 1, 2});
  pen.face(24, 36, "#    #\n #  #\n  ##\n  #\n  #");
}

void crumphant(Pen& pen) {
  pen.paint(box(12, 38, 20, 54) + box(36, 38, 44, 54), GREY);
  pen.paint(ball(29, 36, 21, 14), {0, 1, 1, 2, 4});
  // The ears are one form so that coat and pattern treat them together. The head follows and
  // covers their inner edges, and the trunk follows the head.
  const Form ears = ball(11, 21, 10.5, 12) + ball(45, 21, 10.5, 12);
  pen.paint(ears, {0, 0, 1, 2, 3});
  pen.pattern(ears, "+    \n     \n  +  \n     \n    +");
  pen.paint(ball(28, 20, 13, 13), {0, 1, 1, 2, 3});
  pen.paint(limb({{28, 24, 4}, {28, 36, 3.6}, {22, 44, 3}, {16, 42, 2.6}}), {0, 1, 1, 1, 2});
  pen.face(19, 15, EYE);
  pen.face(32, 15, EYE);
  pen.face(7, 33, " ++\n++++\n +");
  pen.face(45, 34, "+++\n ++\n +");
  // The row is 7 wide and starts one to the right of each leg: x 13 to 19 on the leg from 12 to
  // 20.
  for (int x : {13, 37}) pen.face(x, 52, "#.#.#.#");
}

void drumajor(Pen& pen) {
  pen.paint(limb({{36, 4, 2}, {44, 1, 2}}), WHITE);
  pen.paint(box(19, 1, 36, 16), INKY);
  pen.paint(box(17, 15, 38, 18), GREY);
  pen.paint(box(20, 18, 35, 28), WHITE);
  pen.paint(limb({{12, 30, 2.6}, {6, 38, 2.6}, {12, 43, 2}}), DARK);
  pen.paint(limb({{44, 30, 2.6}, {51, 22, 2.6}, {48, 10, 2}}), DARK);
  pen.paint(limb({{42, 4, 1}, {54, 14, 1}}), GREY);
  const Form drum = box(10, 28, 46, 48);
  pen.paint(drum, {0, 1, 1, 2, 4});
  pen.paint(box(8, 27, 48, 31), WHITE);
  pen.paint(box(8, 45, 48, 49), WHITE);
  // Five V shapes that join into one zigzag, since each ends where the next begins: the first runs
  // 11, 14.5, 18 and the last 39, 42.5, 46. They keep between the two white rims, which end at y
  // 31 and begin at 45. The dots in `11.` and `18.` keep the values out of int, which braces would
  // refuse to narrow.
  for (int i = 0; i < 5; ++i) pen.line({{11. + i * 7, 32}, {14.5 + i * 7, 44}, {18. + i * 7, 32}}, 3);
  pen.paint(box(15, 49, 23, 54), INKY);
  pen.paint(box(33, 49, 41, 54), INKY);
  pen.face(22, 20, "###   ###\n#.#   #.#");
  pen.face(22, 24, "#### ####\n   # #");
}

void sootfox(Pen& pen) {
  pen.paint(shape({{38, 44}, {48, 40}, {55, 24}, {50, 10}, {44, 2, 1}, {45, 16}, {38, 26}, {36, 36}}), {0, 0, 1, 2, 4});
  pen.paint(shape({{41, 40}, {49, 30}, {46, 20, 1}, {41, 30}}), {0, 0, 1, 1, 1, 2, 2});
  pen.paint(ball(27, 42, 15, 10), INKY);
  pen.paint(limb({{17, 44, 3}, {16, 53, 2.6}}), INKY);
  pen.paint(limb({{35, 46, 3}, {37, 53, 2.6}}), INKY);
  pen.paint(shape({{6, 20, 1}, {5, 2, 1}, {18, 12, 1}}), INKY);
  pen.paint(shape({{34, 20, 1}, {37, 2, 1}, {24, 12, 1}}), INKY);
  pen.paint(shape({{4, 18}, {20, 9}, {37, 18}, {33, 28, 1}, {20, 38, 1}, {8, 28, 1}}), INKY);
  pen.face(9, 18, "....\n .##..\n  .##.\n   ..");
  pen.face(25, 18, "   ....\n ..##.\n .##.\n ..");
  pen.face(17, 32, " ---\n --- \n  -");
  pen.face(11, 47, "-\n --\n  -");
}

void bathseal(Pen& pen) {
  pen.paint(ball(14, 12, 3.6), WHITE);
  pen.paint(ball(46, 10, 4.6), WHITE);
  pen.paint(ball(39, 5, 2.6), WHITE);
  pen.paint(limb({{40, 34, 4}, {50, 25, 3}, {54, 18, 3}}), DARK);
  pen.paint(limb({{26, 36, 11}, {25, 20, 10}}), DARK);
  pen.mark(ball(26, 33, 7, 9), 1);
  // Painted after the body, which reaches down to y 47, so that the tub hides all of it below the
  // rim at 33. Anything that should show in front of the tub has to come later, as its feet do.
  const Form tub = shape({{2, 33, 1}, {54, 33, 1}, {49, 49}, {28, 52}, {7, 49}});
  pen.paint(tub, WHITE);
  pen.paint(limb({{2, 33, 2.4}, {54, 33, 2.4}}), WHITE);
  pen.paint(ball(11, 52, 3), DARK);
  pen.paint(ball(45, 52, 3), DARK);
  pen.face(17, 14, EYE);
  pen.face(28, 14, EYE);
  pen.face(22, 20, "  ###\n #-++#\n  ###\n#  #  #\n ## ##");
  pen.face(12, 23, "###\n\n###");
  pen.face(35, 23, "###\n\n###");
}

void lamprey(Pen& pen) {
  pen.paint(limb({{50, 52, 2}, {38, 52, 5}, {24, 50, 6}, {13, 42, 6}, {14, 31, 5}, {25, 24, 4}, {30, 15, 3.4}}), {0, 1, 2, 2, 3});
  pen.paint(shape({{50, 48, 1}, {55, 44, 1}, {54, 54, 1}}), DARK);
  pen.paint(shape({{25, 4, 1}, {37, 2, 1}, {46, 19, 1}, {19, 23, 1}}), WHITE);
  // The upper edge, from (19, 23) to (46, 19), is the lower edge of the shade above. Move one and
  // the other has to follow, or a gap opens between them.
  pen.mark(shape({{19, 23, 1}, {46, 19, 1}, {54, 34, 1}, {20, 38, 1}}), 0);
  pen.paint(ball(32, 21, 4, 3), {0, 0, 0, 1, 1});
  pen.face(24, 10, EYE);
  pen.face(34, 9, EYE);
  // The dots follow the underside of the body in a slight slope, from (14, 47) to (40, 51.8).
  for (int i = 0; i < 5; ++i) pen.mark(ball(14 + i * 6.5, 47 + i * 1.2, 1.4), 0);
  pen.face(43, 26, "-  -\n  -\n-   -");
}

void hikehog(Pen& pen) {
  Form quills = ball(32, 28, 18, 17);
  // Nine quills from one centre, at 200 to 400 degrees in steps of 25. They are 25 long and the
  // ball measures 18 by 17, so some 7 or 8 of each stands out. The range from 40 round to 200
  // stays bare, because the face and belly are painted on that side.
  for (int i = 0; i < 9; ++i) quills = quills + leaf(32, 28, 200 + i * 25., 25, 8);
  pen.paint(quills, {1, 2, 2, 1, 5});
  pen.pattern(quills, "#    \n #   \n     \n   # \n    #");
  pen.paint(ball(24, 35, 13, 13), WHITE);
  pen.paint(ball(18, 24, 12, 10), WHITE);
  pen.paint(shape({{8, 20, 1}, {1, 25}, {8, 30, 1}}), GREY);
  pen.paint(ball(1.6, 25, 2.6), INKY);
  pen.paint(shape({{5, 16, 1}, {10, 7}, {26, 7}, {32, 15, 1}}), DARK);
  pen.face(11, 19, EYE);
  pen.face(20, 20, EYE);
  pen.face(9, 28, SMILE);
  pen.paint(limb({{5, 54, 1.2}, {10, 18, 1.2}, {8, 10, 1.2}}), DARK);
  pen.paint(limb({{15, 38, 2.4}, {8, 36, 2.4}}), WHITE);
  pen.paint(ball(18, 52, 6, 3), DARK);
  pen.paint(ball(33, 52, 6, 3), DARK);
}

void hatstag(Pen& pen) {
  pen.paint(limb({{28, 20, 1.6}, {28, 3, 1.6}}), DARK);
  pen.paint(limb({{28, 13, 1.4}, {16, 10, 1.4}, {11, 3, 1.4}}), DARK);
  pen.paint(limb({{28, 13, 1.4}, {40, 10, 1.4}, {45, 3, 1.4}}), DARK);
  pen.paint(ball(11, 4, 8, 2.4) + ball(11, 1, 4.4, 3.4), GREY);
  pen.paint(ball(46, 5, 6, 5), WHITE);
  pen.paint(box(15, 38, 20, 54) + box(36, 38, 41, 54), GREY);
  pen.paint(ball(29, 37, 16, 10), GREY);
  pen.paint(limb({{28, 33, 6}, {28, 24, 7}}), GREY);
  // Mirrored like the rest of the head: 22 and 34 add up to 56, the angles 200 and -20 to 180. The
  // head comes after the ears and covers where they start.
  pen.paint(leaf(22, 20, 200, 11, 5), GREY);
  pen.paint(leaf(34, 20, -20, 11, 5), GREY);
  pen.paint(ball(28, 25, 8, 9), GREY);
  pen.face(21, 20, SMALL_EYE);
  pen.face(31, 20, SMALL_EYE);
  pen.face(25, 28, "#####\n#+++#\n ###");
  // Loop and hanging end are joined before painting, so the checks run over both as one cloth.
  const Form scarf = limb({{19, 34, 2.6}, {28, 37, 2.6}, {37, 34, 2.6}}) + limb({{34, 36, 2.6}, {36, 46, 2.4}});
  pen.paint(scarf, WHITE);
  pen.pattern(scarf, "##  \n##  ");
}

void dragsash(Pen& pen) {
  const Form sash = limb({{46, 52, 3}, {34, 49, 5}, {39, 38, 5}, {25, 32, 5}, {13, 39, 5}, {8, 28, 5}, {18, 19, 5}, {28, 15, 5}});
  pen.paint(sash, {0, 1, 2, 1, 4});
  pen.pattern(sash, "      \n .    \n      \n    . ");
  pen.paint(shape({{43, 47, 1}, {55, 44, 1}, {51, 51}, {55, 55, 1}, {43, 55, 1}}), DARK);
  // The horns start at y 8, inside the outline of the head painted next, which hides their roots.
  // The same head also covers the end of the sash at (28, 15).
  pen.paint(leaf(28, 8, -60, 11, 4), WHITE);
  pen.paint(leaf(37, 8, -40, 11, 4), WHITE);
  pen.paint(ball(34, 14, 10, 8), {0, 1, 1, 2, 3});
  pen.paint(ball(42, 17, 5, 4), GREY);
  pen.face(30, 9, EYE);
  pen.face(41, 15, "# #");
  pen.face(34, 19, "#        #\n ########");
  const Form rosette = ball(15, 29, 7);
  pen.paint(rosette, WHITE);
  pen.face(13, 26, "  #\n ##\n# #\n  #\n  #\n###");
}

void gongoon(Pen& pen) {
  pen.paint(box(5, 4, 9, 53), DARK);
  pen.paint(box(47, 4, 51, 53), DARK);
  pen.paint(box(2, 2, 54, 7), DARK);
  pen.paint(box(1, 51, 14, 55) + box(42, 51, 55, 55), DARK);
  // The cords end at y 14, but at x 18 and 38 the edge of the gong lies at about 12.8. The gong is
  // painted afterwards and covers the rest, so the cords seem to end at its rim.
  pen.line({{18, 8}, {18, 14}}, 3);
  pen.line({{38, 8}, {38, 14}}, 3);
  pen.paint(ball(28, 29, 19), {0, 1, 2, 2, 5});
  // A smaller ball on the same centre leaves a rim 5 wide around it.
  pen.paint(ball(28, 29, 14), {0, 0, 1, 2, 3});
  pen.face(18, 23, "###\n#..##\n #.###\n  ####");
  pen.face(32, 23, "    ###\n  ##..#\n ###.#\n ####");
  pen.face(22, 35, "#############\n#+++++++++++#\n ###########");
  pen.paint(limb({{50, 32, 2.4}, {44, 44, 2.4}}), DARK);
  pen.paint(ball(41, 48, 4.4), WHITE);
}

void sulkettle(Pen& pen) {
  pen.paint(limb({{12, 17, 2}, {17, 4, 2}, {39, 4, 2}, {44, 17, 2}}), DARK);
  pen.paint(limb({{44, 34, 3.6}, {52, 25, 2.6}, {54, 17, 2.2}}), GREY);
  // Handle and spout come before the body and the lid after it, so the body covers where the first
  // two are attached and the lid lies on top.
  const Form body = shape({{28, 13}, {44, 20}, {49, 36}, {44, 51, 1}, {12, 51, 1}, {7, 36}, {12, 20}});
  pen.paint(body, {0, 1, 1, 3, 6});
  pen.paint(ball(28, 15, 13, 3.6), GREY);
  pen.paint(ball(28, 10, 3), DARK);
  pen.face(15, 29, "########\n      ##\n  ####");
  pen.face(33, 29, "########\n##\n  ####");
  pen.face(21, 41, "   #######\n ##       ##\n#           #");
  pen.face(47, 6, " #\n#\n #\n  #\n #");
}

void dawndoodle(Pen& pen) {
  const Form sun = ball(30, 25, 19);
  Form rays = sun;
  // Twelve rays 30 degrees apart close the full circle. The extra 8 turns them, so that none
  // points straight up, down or sideways. They start in the middle and are 28 long, which leaves 9
  // beyond the disc of 19.
  for (int i = 0; i < 12; ++i) rays = rays + leaf(30, 25, i * 30. + 8, 28, 5);
  pen.paint(rays, {0, 0, 0, 1, 1, 2, 2});
  pen.paint(shape({{34, 40}, {44, 34}, {54, 18, 1}, {52, 34}, {55, 46}, {44, 48}}), DARK);
  pen.paint(shape({{40, 44}, {50, 44}, {55, 54, 1}, {42, 52}}), GREY);
  pen.paint(ball(27, 40, 15, 11), {0, 1, 1, 2, 3});
  pen.paint(limb({{20, 37, 7}, {17, 21, 6}}), {0, 1, 1, 2, 3});
  pen.paint(ball(12, 6, 3.4) + ball(17, 4, 3.6) + ball(22, 7, 3.4), DARK);
  pen.paint(ball(17, 14, 8), {0, 1, 1, 1, 2});
  pen.paint(shape({{10, 11, 1}, {1, 10, 1}, {9, 15, 1}}), WHITE);
  pen.paint(shape({{10, 16, 1}, {2, 19, 1}, {11, 19, 1}}), WHITE);
  pen.paint(ball(11, 23, 2.6, 4), DARK);
  pen.face(14, 9, EYE);
  pen.paint(leaf(24, 37, 15, 18, 10), DARK);
  pen.paint(limb({{22, 50, 1.2}, {21, 54, 1.2}, {15, 54, 1.2}}), GREY);
  pen.paint(limb({{32, 50, 1.2}, {32, 54, 1.2}, {27, 54, 1.2}}), GREY);
}

void noonewt(Pen& pen) {
  pen.paint(limb({{36, 48, 5}, {48, 46, 3.4}, {53, 36, 2.4}, {48, 30, 1.6}}), {0, 1, 1, 2, 3});
  pen.paint(limb({{15, 44, 3}, {8, 52, 2.6}}), GREY);
  pen.paint(limb({{37, 46, 3}, {42, 53, 2.6}}), GREY);
  pen.paint(ball(26, 42, 17, 9), {0, 1, 1, 2, 3});
  const Form dial = ball(31, 28, 20, 8);
  // The thickness of the dial: a dark copy 3 lower, of which the white one painted next leaves
  // just the lower edge in view. In the other order the dark copy would cover the face.
  pen.paint(dial.moved(0, 3), DARK);
  pen.paint(dial, WHITE);
  for (int i = 0; i < 9; ++i) {
    // Nine marks over the far half of the dial, 22.5 degrees apart. Each runs between two
    // flattened circles, 15 by 5.6 and 18 by 7, to match the dial of 20 by 8: mark 4 goes from
    // (31, 22.4) to (31, 21). Mark 0, at y 28 from x 16 to 13, disappears under the head painted
    // later.
    double angle = 3.1416 * i / 8;
    pen.line({{31 - std::cos(angle) * 15, 28 - std::sin(angle) * 5.6}, {31 - std::cos(angle) * 18, 28 - std::sin(angle) * 7}}, 3);
  }
  pen.paint(shape({{23, 28, 1}, {38, 28, 1}, {38, 9, 1}}), {1, 2, 2, 1, 2});
  pen.paint(ball(12, 34, 11, 9), {0, 1, 1, 2, 3});
  pen.face(4, 28, EYE);
  pen.face(14, 28, EYE);
  pen.face(5, 37, SMILE);
  for (auto [x, y] : {std::pair{3, 8}, {10, 15}, {48, 12}}) pen.face(x, y, "  #\n ##\n####\n ##\n #");
}

void midnitten(Pen& pen) {
  // The ball taken away lies 7 to the left and 3 higher, so a crescent remains at the lower right,
  // about 8.6 thick at its widest.
  pen.paint(ball(38, 16, 15) - ball(31, 13, 14), {0, 0, 0, 1, 1, 2, 2});
  pen.paint(limb({{40, 44, 3.4}, {51, 40, 3}, {52, 27, 2.6}, {46, 22, 2}}), INKY);
  pen.paint(ball(27, 42, 16, 11), INKY);
  pen.paint(shape({{7, 23, 1}, {6, 5, 1}, {19, 15, 1}}), INKY);
  pen.paint(shape({{37, 23, 1}, {38, 5, 1}, {25, 15, 1}}), INKY);
  pen.paint(ball(22, 25, 16, 13), INKY);
  pen.face(10, 20, "  ...\n ..#..\n ..#..\n ..#..\n  ...");
  pen.face(27, 20, "  ...\n ..#..\n ..#..\n ..#..\n  ...");
  pen.face(20, 29, "-..-\n --");
  for (auto [x, y] : {std::pair{33, 39}, {26, 45}, {38, 46}, {30, 35}}) pen.face(x, y, " .\n...\n .");
  pen.paint(ball(15, 52, 6, 3), WHITE);
  pen.paint(ball(30, 52, 6, 3), WHITE);
}

// A letter that fell out of its case: four times as large as it is printed, with eyes.
void inklet(Pen& pen) {
  const Picture sheet = letters();
  // A form less itself is empty, so the loop can add to it without a speck that is not part of the
  // letter.
  Form form = box(0, 0, 0, 0) - box(0, 0, 0, 0);
  for (int y = 0; y < 8; ++y)
    for (int x = 0; x < 8; ++x)
      if (sheet.at('A' % 16 * 8 + x, 'A' / 16 * 8 + y) == 3) form = form + box(x * 5, y * 5, x * 5 + 4, y * 5 + 4);
  pen.paint(form, {1, 2, 2, 2, 2});
  pen.face(12, 17, EYE);
  pen.face(21, 17, EYE);
}

// Rows go by number, not by the order of the functions, which is why `inklet` stands in the
// middle. It is the one drawing here made for 40 instead of 56.
constexpr Newcomer TOWER[] = {NEWCOMER("dez_053", 56, spinette),  NEWCOMER("dez_056", 56, alarmowl),  NEWCOMER("dez_057", 56, cuckowl),
                              NEWCOMER("dez_059", 56, crumphant), NEWCOMER("dez_061", 56, drumajor),  NEWCOMER("dez_064", 56, sootfox),
                              NEWCOMER("dez_065", 56, bathseal),  NEWCOMER("dez_077", 56, lamprey),   NEWCOMER("dez_083", 56, hikehog),
                              NEWCOMER("dez_090", 56, hatstag),   NEWCOMER("dez_148", 56, dragsash),  NEWCOMER("dez_170", 56, gongoon),
                              NEWCOMER("dez_201", 40, inklet),    NEWCOMER("dez_202", 56, sulkettle), NEWCOMER("dez_211", 56, dawndoodle),
                              NEWCOMER("dez_212", 56, noonewt),   NEWCOMER("dez_213", 56, midnitten)};

}  // namespace

// Returns a view, not a copy. It stays valid for the whole run because `TOWER` has static storage,
// and it is the way to the table from outside, where the name `TOWER` cannot be seen.
std::span<const Newcomer> towerNewcomers() { return TOWER; }

}  // namespace practice
