// Drawings of the girl whom one edition offers as player: from the front for her card, from behind for battles.
#include "practice/art/draw_forms.hpp"
#include "practice/gen2/tables.hpp"

namespace practice::gen2 {

static constexpr Coat SKIN{0, 1, 1, 1.5, 1.5, 3, 3, Dye::Skin};

// Painted from back to front: legs, bunches, dress and arms, then scarf, face and hair. A part
// that is moved up in this order would be covered by those after it. The middle is x = 28.5, and
// what comes in pairs lies evenly around it, such as the legs at 24 and 33.
Picture girl() {
  Sketch sketch(56, 56);
  for (double x : {24., 33.}) {
    sketch.paint(limb({{x, 39, 4.2}, {x, 51, 3.4}}), DARK);
    sketch.paint(shape({{x + 3.6, 55.4, 1}, {x + 3.6, 52, 1}, {x - 1, 51.5}, {x - 5, 53.5}, {x - 5, 55.4, 1}}), BLACK);
  }
  // Drawn for the left side and mirrored at 28.5 for the right, so one outline serves both. The
  // head comes later and covers the inner ends.
  const Form bunch = shape({{19, 10}, {13, 8.5}, {9, 13}, {10, 19}, {7.5, 25, 1}, {13, 23.5}, {18, 16}});
  for (const Form& side : {bunch, bunch.mirrored(28.5)}) sketch.paint(side, DARK);
  sketch.paint(shape({{20, 25, 1}, {37, 25, 1}, {39, 41, 1}, {18, 41, 1}}), GREY);
  // The sign picks the side: the hands are at 28.5 - 10 = 18.5 and 28.5 + 10 = 38.5.
  for (double side : {-1., 1.}) {
    sketch.paint(limb({{28.5 + side * 8.5, 28, 3.4}, {28.5 + side * 12, 34, 3}, {28.5 + side * 10, 40, 2.6}}), GREY);
    sketch.paint(ball(28.5 + side * 10, 41, 2.4), SKIN);
  }
  sketch.put(21, 38, "###############\n.-.-.-.-.-.-.-.");
  sketch.paint(limb({{22, 25, 2.4}, {28.5, 26.4, 2.8}, {35, 25, 2.4}}), WHITE);  // her scarf
  sketch.paint(shape({{32, 26, 1}, {37, 26, 1}, {38, 36, 1}, {33, 36, 1}}), WHITE);
  sketch.paint(ball(28.5, 15.5, 8.8, 9), SKIN);
  sketch.put(22, 14, R"(
 ##     ##
#.##   #.##
####   ####
 ##     ##

     ##

  #     #
   #####)");
  // Comes after the face, whose upper part it covers. The zigzag of the last points is the lower
  // edge of the fringe.
  sketch.paint(shape({{19, 16, 1},
                      {18.5, 9},
                      {22, 4},
                      {28.5, 2.5},
                      {35, 4},
                      {38.5, 9},
                      {38, 16, 1},
                      {35.5, 12, 1},
                      {33, 13.2, 1},
                      {30, 11.4, 1},
                      {27, 13.2, 1},
                      {24, 11.6, 1},
                      {21.5, 13, 1}}),
               DARK);
  for (double x : {18.5, 38.5}) sketch.paint(ball(x, 10.5, 1.9, 2.4), WHITE);
  return sketch.done();
}

// The middle is x = 13.5 here, and again the back of the head follows the bunches to cover their
// inner ends.
Picture girlBack() {
  Sketch sketch(32, 32);
  sketch.paint(limb({{13.5, 13, 3.4}, {13.5, 17, 3.6}}), SKIN);
  // The lowest points are at 33 on a sheet 32 high, so the body runs off the lower edge without an
  // outline there.
  sketch.paint(shape({{2, 33, 1}, {2.4, 22}, {6, 16.8}, {13, 15.4}, {20.5, 16.8}, {24, 22}, {24.4, 33, 1}}), GREY);
  sketch.line({{5, 24}, {5.4, 32}}, 3);
  sketch.line({{22, 24}, {21.6, 32}}, 3);
  sketch.paint(shape({{8.5, 19, 1}, {18.5, 19, 1}, {19.2, 32, 1}, {7.8, 32, 1}}), DARK);
  sketch.put(12, 23, "####\n#--#\n####");
  sketch.paint(limb({{8, 16.6, 1.6}, {13.5, 17.6, 2}, {19, 16.6, 1.6}}), WHITE);
  const Form bunch = shape({{7, 5}, {4, 5}, {2, 8}, {3, 12}, {1.4, 17, 1}, {5.5, 15.5}, {8, 10}});
  for (const Form& side : {bunch, bunch.mirrored(13.5)}) sketch.paint(side, DARK);
  sketch.paint(ball(13.5, 8, 7.4, 7.6), DARK);
  sketch.line({{13.5, 1}, {13.5, 14}}, 3);  // the parting
  for (double x : {6.5, 20.5}) sketch.paint(ball(x, 6, 1.6, 2), WHITE);
  return sketch.done();
}

}  // namespace practice::gen2
