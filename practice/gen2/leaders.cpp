// Drawings of the hall's eight leaders and the clockmaker above them, each with a typical thing.
#include "practice/art/draw_lists.hpp"
#include "practice/gen2/tables.hpp"

namespace practice::gen2 {
namespace {

// Faces, ears and hands share this coat, so a change to it shows in all nine drawings.
constexpr Coat SKIN{0, 0, 1, 1, 1.5, 3, 3, Dye::Skin};

// Eyes are in rows 2 and 3 and the nose in rows 4 and 5, counted from 0, as in the other two
// faces. That lets head() place them all with one offset.
constexpr std::string_view CALM = R"(
 ###   ###

 ##     ##
 ##     ##
     #
    ##

  #     #
   #####)";
// The widest row has 11 columns, from x 21 to 31 under the default head, which reaches from about
// 19 to 37.
constexpr std::string_view MERRY = R"(
 ###   ###

 ###   ###
#   # #   #
     #
    ##
 ########
 #......#
  ######)";
// The two empty rows at the top hold the closed eyes at the height of the other faces' eyes;
// without them the face would slip up.
constexpr std::string_view ASLEEP = R"(


###    ###
 ###   ###
     #
    ##

    ###
)";

// Helpers for a standing figure that is turned to the left. Later paint covers earlier paint, so
// each drawing works from the back to the front: legs, body, arms, head, then hair or hat.
struct Figure {
  Sketch sketch{56, 56};

  // Each number is the x of a heel. The toe points left and ends 8.5 further on, and the sole at
  // 55.4 stays just inside the 56 rows.
  void shoes(double left, double right) {
    for (double x : {left, right}) sketch.paint(shape({{x, 55.4, 1}, {x, 52, 1}, {x - 4, 51.5}, {x - 8, 53.5}, {x - 8.5, 55.4, 1}}), BLACK);
  }
  // Legs start at y 39, where the body painted afterwards hides their tops. They spread a little
  // downwards: the one at 24 ends at 23, the one at 34 at 35, and the shoes cover both ends.
  void legs(const Coat& coat, double width = 4) {
    for (double x : {24., 34.}) sketch.paint(limb({{x, 39, width}, {x + (x - 29) * 0.2, 51, width - 0.6}}), coat);
    shoes(28, 39);
  }
  // The last dot is the wrist. The hand is centred one pixel below it and painted after the
  // sleeve, so it covers the cuff; a thing to be held has to be placed near that point.
  void arm(const Dots& dots, const Coat& sleeve) {
    sketch.paint(limb(dots), sleeve);
    sketch.paint(ball(dots.back().x, dots.back().y + 1, 2.6), SKIN);
  }
  // The ear goes first, so that the head covers its inner part and about two pixels stick out on
  // the right. The face goes last, at whole pixels: (21, 12) for the default position.
  void head(std::string_view face, double x = 28, double y = 15) {
    sketch.paint(ball(x + 8.5, y + 1, 2.2, 2.6), SKIN);
    sketch.paint(ball(x, y, 8.8, 9), SKIN);
    sketch.put(int(x) - 7, int(y) - 3, face);
  }
};

// A captain with a watch.
Picture anchor() {
  Figure f;
  Sketch& s = f.sketch;
  // Trousers come before the jacket, which reaches down to 44 and covers their tops.
  f.legs(WHITE, 4.6);
  s.paint(shape({{17, 24, 1}, {39, 24, 1}, {41, 44, 1}, {15, 44, 1}}), DARK);
  s.line({{28, 25}, {28, 44}}, 3);
  for (int y : {28, 33, 38}) {
    s.put(24, y, "..\n..");
    s.put(31, y, "..\n..");
  }
  f.arm({{39, 27, 3.6}, {44, 34, 3.4}, {41, 41, 3}}, DARK);
  f.arm({{18, 27, 3.6}, {12, 32, 3.4}, {8, 27, 3}}, DARK);
  // The watch chain, from the raised hand to the jacket.
  s.line({{9, 31}, {14, 39}, {22, 36}}, 1);
  // The hand below is centred at (8, 28), and the dial reaches down to 27.6. Painted later, it
  // lies in front of the fingers.
  s.paint(ball(8, 22, 5.6), WHITE);
  s.line({{8, 22}, {8, 19}}, 3);
  s.line({{8, 22}, {10, 23}}, 3);
  f.head(CALM);
  s.paint(shape({{20, 19, 1}, {28, 22}, {36, 19, 1}, {35, 26}, {28, 29}, {21, 26}}), WHITE);  // the beard
  s.put(26, 22, "###");
  // The crown comes after the head to cover its top. The band then hides the crown's lower edge,
  // and the peak sticks out to the left, where he looks.
  s.paint(shape({{17, 7, 1}, {16, 1}, {28, -1}, {41, 1}, {39, 7, 1}}), WHITE);
  s.paint(shape({{17, 7, 1}, {39, 7, 1}, {39, 10, 1}, {17, 10, 1}}), BLACK);
  s.paint(limb({{13, 11, 1}, {22, 10, 1.4}}), BLACK);
  s.put(26, 2, " #\n###\n #\n# #\n###");
  return s.done();
}

// With knitting needles and a ball of wool.
Picture bobbin() {
  Figure f;
  Sketch& s = f.sketch;
  s.paint(ball(47, 48, 7.5), GREY);  // the ball of wool, and its thread
  s.line({{41, 46}, {47, 42}, {53, 46}}, 3);
  s.line({{40, 50}, {47, 46}, {54, 50}}, 3);
  s.line({{42, 53}, {48, 50}, {53, 53}}, 3);
  // Painted before the legs and the dress, so the thread seems to come from behind them.
  s.line({{41, 50}, {36, 54}, {24, 52}, {20, 42}}, 2);
  f.legs(GREY, 3.2);
  s.paint(shape({{19, 25, 1}, {37, 25, 1}, {43, 46, 1}, {13, 46, 1}}), WHITE);
  s.pattern(box(13, 25, 43, 46), "+ + \n + +\n    \n    ");
  f.arm({{37, 28, 3.4}, {42, 34, 3.2}, {34, 37, 2.8}}, GREY);
  f.arm({{19, 28, 3.4}, {13, 34, 3.2}, {21, 37, 2.8}}, GREY);
  // The apron begins at 38, the height of both hands' centres, and so covers their lower halves.
  s.paint(shape({{19, 38, 1}, {36, 38, 1}, {34, 50, 1}, {21, 50, 1}}), GREY);
  s.pattern(box(19, 38, 36, 50), "#  \n  #");
  // The needles cross at about (27.5, 34.8). One passes through the left hand's centre at (21,
  // 38), the other through the right one's at (34, 38), so moving the arms means moving the
  // needles.
  s.paint(limb({{15, 41, 0.7}, {35, 31, 0.7}}), WHITE);
  s.paint(limb({{40, 41, 0.7}, {20, 31, 0.7}}), WHITE);
  f.head(CALM);
  // Glasses have to follow the head, or the face would be painted over them.
  s.put(20, 14, " ####  ####\n#    ##    #\n#    # #    #\n ####   ####");
  s.paint(shape({{18, 13, 1}, {18, 6}, {28, 3}, {38, 6}, {38, 13, 1}, {28, 9}}), GREY);
  s.paint(ball(28, 2.5, 5.5, 4.5), GREY);
  s.line({{23, 2}, {28, 5}, {33, 2}}, 3);
  return s.done();
}

// A baker with a rolling pin.
Picture crust() {
  Figure f;
  Sketch& s = f.sketch;
  f.legs(DARK, 4.6);
  // The belly is wider than the white coat painted on it, so grey shows at both sides.
  s.paint(ball(28, 35, 15, 12.5), GREY);
  s.paint(shape({{19, 28, 1}, {37, 28, 1}, {41, 47, 1}, {15, 47, 1}}), WHITE);
  s.put(24, 36, "#########\n#-......#\n #-----#\n  #####");
  f.arm({{41, 29, 3.8}, {48, 34, 3.6}, {46, 26, 3.2}}, WHITE);
  f.arm({{15, 29, 3.8}, {8, 34, 3.6}, {11, 42, 3.2}}, WHITE);
  // A thin grey bar first, then the thick white roll over its middle, which leaves a handle at
  // each end.
  s.paint(limb({{41, 27, 1}, {53, 22, 1}}), GREY);
  s.paint(limb({{44, 26, 2.8}, {51, 23, 2.8}}), WHITE);
  f.head(MERRY);
  s.put(21, 19, " ### ###\n#########\n ##   ##");
  // The three balls are joined into one form and painted in one go, so no ball's edge is drawn
  // across its neighbour.
  s.paint(ball(20, 4, 6, 5) + ball(28, 2.5, 7, 6) + ball(36, 4, 6, 5), WHITE);
  s.paint(shape({{19, 6, 1}, {37, 6, 1}, {37, 11, 1}, {19, 11, 1}}), WHITE);
  for (int x : {23, 28, 33}) s.line({{double(x), 7}, {double(x), 10}}, 1);
  return s.done();
}

// Asleep, in a cloak full of moths.
Picture vesper() {
  Figure f;
  Sketch& s = f.sketch;
  // The cloak reaches the floor at 55, so this figure has no legs or shoes.
  s.paint(shape({{20, 22, 1}, {38, 22, 1}, {44, 38}, {48, 55, 1}, {9, 55, 1}, {14, 38}}), BLACK);
  // Moths are put on before the grey front and the arm, which may cover parts of them.
  for (auto [x, y] : {std::pair{17, 44}, {24, 50}, {38, 47}, {33, 39}, {42, 53}, {14, 52}, {29, 46}}) s.put(x, y, " .\n...\n .");
  s.paint(shape({{25, 23, 1}, {33, 23, 1}, {34, 36}, {29, 40}, {24, 36}}), GREY);
  f.arm({{38, 27, 3.8}, {45, 31, 3.8}, {47, 24, 3}}, BLACK);
  s.line({{47, 24}, {47, 17}}, 3);  // a lamp for the moths
  // The middle of the lamp is column 5, which comes to x 47, right above the hand and the line
  // that holds the lamp.
  s.put(42, 6, R"(
    ###
   #   #
 #########
  #.....#
 #..-#-..#
 #.-##-..#
 #..###..#
 #...#...#
  #.....#
 #########)");
  f.head(ASLEEP);
  s.paint(shape({{19, 21, 1}, {17, 12}, {22, 5}, {33, 4}, {40, 11}, {39, 26, 1}, {36, 17}, {33, 9}, {24, 10}, {20, 15}}), BLACK);
  s.paint(shape({{18, 9, 1}, {22, 2}, {33, 0}, {40, 6}, {39, 10, 1}, {28, 7}}), DARK);
  return s.done();
}

// With a spoon.
Picture rivet() {
  Figure f;
  Sketch& s = f.sketch;
  f.legs(DARK, 5);
  s.paint(shape({{16, 24, 1}, {40, 24, 1}, {40, 45, 1}, {16, 45, 1}}), GREY);
  s.paint(shape({{21, 30, 1}, {35, 30, 1}, {37, 46, 1}, {19, 46, 1}}), DARK);
  for (int y : {33, 38, 43}) {
    s.put(22, y, ".");
    s.put(34, y, ".");
  }
  f.arm({{40, 27, 3.8}, {47, 33, 3.6}, {47, 26, 3}}, GREY);
  f.arm({{16, 27, 3.8}, {9, 34, 3.6}, {13, 40, 3}}, GREY);
  // The handle starts in the hand, centred at (47, 27), and ends at 10, under the bowl painted
  // next.
  s.paint(limb({{47, 28, 0.9}, {47, 10, 0.9}}), WHITE);  // the spoon
  s.paint(ball(47, 7, 4, 5.5), WHITE);
  s.mark(ball(48, 8, 1.6, 3), 1);
  // The dish is painted after the arm and so hides the lower part of the hand that holds it.
  s.paint(shape({{3, 40, 1}, {21, 40, 1}, {18, 48}, {12, 50}, {6, 48}}), WHITE);
  s.put(6, 35, "  -   -\n -   -\n  -   -\n -   -");
  f.head(MERRY);
  s.paint(shape({{19, 11, 1}, {20, 4}, {28, 1}, {36, 4}, {37, 11, 1}}), DARK);
  s.paint(limb({{15, 11, 1.2}, {28, 10.5, 1.6}, {41, 11, 1.2}}), DARK);
  s.put(25, 3, " # # #\n #####\n##...##\n #...#\n##...##\n #####\n # # #");
  return s.done();
}

// Upside down; the hat falls by itself.
Picture tumble() {
  Figure f;
  Sketch& s = f.sketch;
  // The helpers only draw upright figures, so limbs, hands and face are painted one by one here:
  // shoes at the top, head at 42 and hands at 52.
  s.paint(limb({{33, 24, 4}, {43, 18, 3.8}, {49, 9, 3.4}}), DARK);
  s.paint(limb({{24, 22, 4}, {20, 12, 3.8}, {27, 5, 3.4}}), DARK);
  s.paint(shape({{45, 8, 1}, {53, 9, 1}, {55, 4}, {52, 0}, {47, 1}}), BLACK);
  s.paint(shape({{24, 6, 1}, {30, 7, 1}, {33, 2}, {30, -1}, {25, 0}}), BLACK);
  s.paint(ball(28, 28, 11, 9.5, 20), WHITE);
  s.pattern(ball(28, 28, 11, 9.5, 20), "++  \n++  ");
  s.paint(limb({{37, 33, 3.2}, {44, 40, 3}, {43, 50, 2.8}}), WHITE);
  s.paint(limb({{19, 33, 3.2}, {11, 39, 3}, {12, 50, 2.8}}), WHITE);
  for (double x : {12., 43.}) s.paint(ball(x, 52, 3.2, 2.6), SKIN);
  s.paint(ball(27, 42, 9, 8.6), SKIN);
  // The face is turned over as well, with the mouth in the top rows and the eyes in the bottom
  // ones.
  s.put(20, 36, R"(
   #####
  #.....#
   #####
     #
    ##
 ##     ##
 ##     ##
 ##     ##)");
  s.paint(shape({{18, 46, 1}, {22, 50}, {27, 48}, {32, 51}, {36, 46, 1}, {34, 52}, {27, 54}, {20, 52}}), BLACK);
  s.paint(shape({{1, 20, 1}, {3, 13}, {10, 12}, {14, 18, 1}}), GREY);
  s.paint(limb({{-1, 22, 1}, {8, 20, 1.2}, {17, 18, 1}}), GREY);
  s.line({{2, 28}, {5, 30}, {9, 29}}, 2);
  return s.done();
}

// Standing on one leg.
Picture rima() {
  Figure f;
  Sketch& s = f.sketch;
  s.paint(shape({{35, 20, 1}, {43, 17}, {49, 21}, {55, 17, 1}, {54, 24, 1}, {48, 27}, {42, 24}, {35, 26, 1}}), WHITE);  // the scarf
  // The box also reaches over the ear and a sleeve, so the pattern has to be laid before those are
  // painted.
  s.pattern(box(35, 16, 55, 28), "++  ");
  s.paint(limb({{32, 40, 3.4}, {42, 44, 3.2}, {50, 40, 2.8}}), WHITE);
  s.paint(limb({{27, 40, 3.4}, {26, 50, 3}}), WHITE);
  s.paint(shape({{28, 52.5, 1}, {28, 48, 1}, {23, 48}, {19, 51}, {19, 52.5, 1}}), GREY);
  s.paint(shape({{48, 38, 1}, {53, 36, 1}, {55, 42}, {52, 46}, {49, 43, 1}}), GREY);
  // The skate's blade at 55, with two posts up to the sole of the boot.
  s.line({{16, 55}, {31, 55}}, 3);
  s.line({{20, 53}, {20, 55}}, 3);
  s.line({{27, 53}, {27, 55}}, 3);
  s.paint(shape({{21, 24, 1}, {36, 24, 1}, {44, 41, 1}, {15, 41, 1}}), DARK);
  s.pattern(box(14, 38, 45, 41), ".");
  f.arm({{36, 27, 3}, {43, 31, 2.8}, {50, 30, 2.4}}, DARK);
  f.arm({{21, 27, 3}, {13, 30, 2.8}, {6, 26, 2.4}}, DARK);
  f.head(CALM);
  // The scarf's loop follows the head and the dress, so that it lies in front of the neck.
  s.paint(limb({{20, 23, 2.4}, {28, 25, 2.8}, {37, 22, 2.4}}), WHITE);
  s.pattern(box(18, 20, 39, 28), "++  ");
  s.paint(shape({{18, 13, 1}, {19, 6}, {28, 3}, {37, 6}, {38, 13, 1}, {28, 10}}), WHITE);
  s.paint(ball(28, 2.6, 3.4), WHITE);
  s.paint(ball(38.5, 16, 3.2, 3.6), GREY);
  s.put(8, 42, "-\n\n  -\n    -\n\n-");
  return s.done();
}

// With a sash full of prizes.
Picture sasha() {
  Figure f;
  Sketch& s = f.sketch;
  s.paint(shape({{23, 24, 1}, {34, 24, 1}, {34, 34}, {46, 55, 1}, {11, 55, 1}, {23, 34}}), GREY);
  // Folds fan out from the waist, starting half as far from the middle at 28 as they end: the one
  // that ends at 17 starts at 22.5.
  for (double x : {17., 24., 33., 40.}) s.line({{28 + (x - 28) * 0.5, 40}, {x, 54}}, 3);
  f.arm({{34, 26, 2.8}, {42, 30, 2.6}, {36, 36, 2.2}}, WHITE);
  f.arm({{23, 26, 2.8}, {14, 25, 2.6}, {10, 16, 2.2}}, WHITE);
  s.paint(shape({{21, 25, 1}, {25, 23, 1}, {37, 35, 1}, {34, 38, 1}}), WHITE);  // the sash, and what she wears on it
  s.put(28, 30, " # #\n#####\n #.#\n#####\n # #");
  f.head(MERRY);
  s.paint(shape({{19, 16, 1}, {17, 8}, {24, 4}, {34, 4}, {40, 9}, {42, 20}, {46, 27, 1}, {38, 26}, {37, 14}, {29, 9}, {22, 11}}), BLACK);
  // The crown is put on after the hair, which would otherwise cover its lower rows.
  s.put(21, 0, R"(
#   #   #   #
##  ##  ##  #
#.##..##..###
#.....#....#
#############)");
  s.put(6, 6, "#   #\n#...#\n #.#\n  #\n ###");
  return s.done();
}

// The clockmaker, with a screwdriver.
Picture tilda() {
  Figure f;
  Sketch& s = f.sketch;
  const Form wheel = ball(45, 16, 10);
  // One tooth above the wheel, turned about its centre in steps of 45 degrees. Teeth reach 3
  // pixels beyond the rim at 6 and 2 below it, and the wheel painted next hides their roots.
  for (int tooth = 0; tooth < 8; ++tooth) s.paint(box(43, 3, 47, 8).turned(tooth * 45, 45, 16), GREY);
  s.paint(wheel, GREY);
  s.paint(ball(45, 16, 5.5), WHITE);
  s.line({{45, 16}, {45, 12}}, 3);
  s.line({{45, 16}, {48, 17}}, 3);
  f.legs(DARK, 3.6);
  s.paint(shape({{19, 25, 1}, {37, 25, 1}, {41, 47, 1}, {15, 47, 1}}), WHITE);
  s.paint(shape({{23, 29, 1}, {33, 29, 1}, {37, 46, 1}, {19, 46, 1}}), DARK);
  s.put(22, 37, "#############\n#-#.#..#.#--#\n#-#.#..#.#--#\n#-----------#\n ###########");
  f.arm({{37, 28, 3.2}, {44, 32, 3}, {45, 26, 2.6}}, WHITE);
  f.arm({{19, 28, 3.2}, {11, 33, 3}, {9, 26, 2.6}}, WHITE);
  s.paint(limb({{9, 27, 0.9}, {6, 14, 0.9}}), WHITE);  // a screwdriver
  // The thick handle covers the lower end of the thin blade.
  s.paint(limb({{9.5, 29, 1.8}, {8.7, 24, 1.8}}), BLACK);
  f.head(CALM, 27);
  s.paint(shape({{18, 18, 1}, {16, 9}, {22, 3}, {32, 3}, {38, 9}, {37, 19, 1}, {35, 11}, {27, 8}, {20, 11}}), GREY);
  s.paint(ball(36, 4, 4.6, 4), GREY);
  s.paint(limb({{18, 9, 1}, {27, 6.5, 1}, {36, 9, 1}}), BLACK);
  // Goggles, painted over the strap across her hair.
  for (double x : {22.5, 30.5}) s.paint(ball(x, 7, 3.6), WHITE);
  return s.done();
}

// Only function pointers are kept here; nothing is drawn until leaderArt() runs. The order here is
// the order of its result.
constexpr Drawing LEADER_DRAWINGS[] = {
    {"battle/trainers/anchor", anchor}, {"battle/trainers/bobbin", bobbin}, {"battle/trainers/crust", crust},
    {"battle/trainers/vesper", vesper}, {"battle/trainers/rivet", rivet},   {"battle/trainers/tumble", tumble},
    {"battle/trainers/rima", rima},     {"battle/trainers/sasha", sasha},   {"battle/trainers/tilda", tilda}};

}  // namespace

// Every call draws all the pictures anew, as nothing is stored between calls.
std::vector<Artwork> leaderArt() {
  std::vector<Artwork> art;
  for (const Drawing& drawing : LEADER_DRAWINGS) art.push_back({drawing.name, drawing.draw()});
  return art;
}

}  // namespace practice::gen2
