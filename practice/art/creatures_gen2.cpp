// Creatures of the second generation: the small ones of meadow, shelf and kitchen. The others are in `creatures_gen2_evolved.cpp`.
#include "practice/art/draw_lists.hpp"
#include "practice/art/pen.hpp"

namespace practice {
namespace {

// Shared figure behind `saltina` and `pepperin`, which differ in coat and letter; `saltina` adds
// one more mark of its own. The ball at (17.5, 14) stays white whatever the coat. The letter is
// drawn last and starts at (14, 25), so a new one has to fit a body that narrows from 29 wide at
// the foot to 21 at the top.
void shaker(Pen& pen, const Coat& coat, std::string_view letter) {
  pen.paint(limb({{30, 33, 1.2}, {37, 30, 1.2}, {36, 22, 1.2}}), coat);
  pen.paint(ball(7, 10, 5), coat);
  pen.paint(ball(28, 10, 5), coat);
  pen.paint(shape({{7, 19, 1}, {28, 19, 1}, {32, 37, 1}, {3, 37, 1}}), coat);
  pen.paint(ball(17.5, 14, 12, 9), WHITE);
  // Just the first point names `std::pair`: the bare braces after it take their type from that
  // one, and without it the list would have no type to deduce.
  for (auto [x, y] : {std::pair{13, 8}, {17, 7}, {21, 8}, {17, 10}}) pen.face(x, y, "#");
  pen.face(11, 13, SMALL_EYE);
  pen.face(20, 13, SMALL_EYE);
  pen.face(15, 18, "####\n ##");
  pen.face(14, 25, letter);
}
void saltina(Pen& pen) {
  shaker(pen, WHITE, " ####\n##\n ###\n   ##\n####");
  pen.face(24, 2, "##  ##\n#-##-#\n##  ##");
}
void pepperin(Pen& pen) { shaker(pen, DARK, "#### \n## ##\n#### \n##\n##"); }

void topplet(Pen& pen) {
  pen.paint(box(18, 1, 21, 12), GREY);
  pen.paint(ball(19.5, 3, 4, 2.4), DARK);
  const Form body = shape({{3, 15}, {19.5, 9}, {36, 15}, {30, 27}, {19.5, 38, 1}, {9, 27}});
  pen.paint(body, WHITE);
  // The box is as wide as the picture and `&` cuts it to the body, so the band ends at the
  // slanting sides without having to know where they run. The stripe from 22 to 23 is cut the same
  // way.
  pen.pattern(body & box(0, 25, 40, 29), "##--\n##--");
  pen.mark(body & box(0, 22, 40, 23), 2);
  pen.face(11, 13, EYE);
  pen.face(22, 13, EYE);
  pen.face(16, 19, SMILE);
  pen.paint(ball(3, 25, 3), GREY);
  pen.paint(ball(36, 25, 3), GREY);
  pen.face(2, 33, "### ##\n   #");
  pen.face(30, 35, "## ###");
}

void tickowlet(Pen& pen) {
  pen.paint(ball(19.5, 4, 4.4) - ball(19.5, 4, 2.2), DARK);
  // A mirrored pair: the two x add up to 39, twice the middle of 19.5, and the two angles add up
  // to 180. Change one leaf and the other needs the matching change.
  pen.paint(leaf(6, 22, 120, 13, 5), DARK);
  pen.paint(leaf(33, 22, 60, 13, 5), DARK);
  pen.paint(ball(19.5, 23, 15), DARK);
  pen.paint(ball(19.5, 23, 11.5), WHITE);
  // 0.5236 is about pi / 6, one hour on a dial in radians, and steps of 3 give the four quarters.
  // Hour 0 lands at (19.5, 13.4), at the top because y grows downwards, and hour 3 at (29.1, 23).
  // With their radius of 1 the dots end 10.6 from the centre, inside the white disc of 11.5.
  for (int hour = 0; hour < 12; hour += 3) pen.mark(ball(19.5 + std::sin(hour * 0.5236) * 9.6, 23 - std::cos(hour * 0.5236) * 9.6, 1), 3);
  pen.face(11, 17, EYE);
  pen.face(23, 17, EYE);
  pen.face(17, 22, "######\n #++#\n  ##");
  pen.face(18, 27, "#\n ##\n   #");
  pen.face(12, 37, "# # #   # # #\n ###     ###");
}

void crumblet(Pen& pen) {
  // Four overlapping balls joined into one form, so that the coat and the grit share a single
  // outline. The loose specks at the end lie apart from it and are drawn as faces.
  const Form body = ball(19, 25, 14, 12) + ball(9, 29, 7) + ball(30, 28, 8) + ball(22, 16, 8);
  pen.paint(body, {0, 1, 2, 2, 3});
  pen.pattern(body, GRIT, 3, 2);
  pen.face(12, 21, EYE);
  pen.face(22, 21, EYE);
  pen.face(16, 30, SMILE);
  pen.face(0, 35, "##\n##");
  pen.face(36, 36, "##\n##");
  pen.face(4, 14, "##\n##");
}

void tinling(Pen& pen) {
  pen.paint(box(13, 1, 26, 13), INKY);
  pen.paint(limb({{23, 2, 1.6}, {29, 0.5, 1.6}}), WHITE);
  pen.paint(box(13, 13, 26, 22), WHITE);
  pen.paint(box(10, 22, 29, 33), DARK);
  pen.mark(limb({{11, 23, 1}, {28, 32, 1}}) + limb({{28, 23, 1}, {11, 32, 1}}), 0);
  pen.paint(limb({{9, 24, 2}, {6, 31, 2}}), DARK);
  pen.paint(limb({{30, 24, 2}, {34, 20, 2}, {30, 14, 2}}), DARK);
  pen.paint(box(12, 33, 18, 38), INKY);
  pen.paint(box(21, 33, 27, 38), INKY);
  pen.face(15, 15, "##   ##\n##   ##");
  pen.face(17, 19, "####");
}

void sootlet(Pen& pen) {
  pen.paint(limb({{30, 30, 3}, {37, 26, 3}, {35, 16, 2}}), INKY);
  pen.paint(shape({{5, 18, 1}, {7, 3, 1}, {16, 11, 1}}), INKY);
  pen.paint(shape({{31, 18, 1}, {29, 3, 1}, {20, 11, 1}}), INKY);
  pen.paint(ball(18, 30, 13, 8), INKY);
  pen.paint(ball(18, 17, 14, 11), INKY);
  pen.face(7, 12, " ....\n..##..\n..##..\n..##..\n ....");
  pen.face(22, 12, " ....\n..##..\n..##..\n..##..\n ....");
  pen.face(16, 20, "-..-\n -- ");
  pen.face(9, 35, ".. ..");
  pen.face(20, 35, ".. ..");
}

void thimblug(Pen& pen) {
  pen.paint(limb({{4, 34, 4}, {18, 35, 5}, {36, 36, 2}}), GREY);
  pen.paint(limb({{8, 30, 4}, {8, 22, 5}}), GREY);
  pen.paint(limb({{5, 17, 1}, {3, 10, 1}}), GREY);
  pen.paint(limb({{11, 17, 1}, {14, 10, 1}}), GREY);
  const Form thimble = shape({{15, 32, 1}, {18, 15}, {25, 11}, {31, 15}, {35, 32, 1}});
  pen.paint(thimble, WHITE);
  // The thimble limits the dots at the sides and the box limits them in height: they stop at y 27,
  // short of the plain band painted from 30 to 33.
  pen.pattern(thimble & box(14, 12, 36, 27), "#   \n    \n  # \n    ");
  pen.paint(box(13, 30, 36, 33), WHITE);
  pen.face(1, 6, SMALL_EYE);
  pen.face(12, 6, SMALL_EYE);
  pen.face(5, 24, "#   #\n ###");
}

void kitelet(Pen& pen) {
  pen.paint(limb({{20, 30, 0.8}, {26, 34, 0.8}, {18, 37, 0.8}, {30, 39, 0.8}}), GREY);
  const Form kite = shape({{19.5, 1, 1}, {35, 14, 1}, {19.5, 32, 1}, {4, 14, 1}});
  pen.paint(kite, WHITE);
  // Two opposite quarters of the kite get a tone of their own. The triangles reach past the
  // outline (x 37 against 35, y 0 against 1), so the cut with `kite` decides the outer edge, and
  // they meet at (19.5, 14), where the two lines cross.
  pen.mark(kite & shape({{19.5, 0, 1}, {37, 14, 1}, {19.5, 14, 1}}), 2);
  pen.mark(kite & shape({{2, 14, 1}, {19.5, 14, 1}, {19.5, 35, 1}}), 1);
  pen.line({{19.5, 2}, {19.5, 31}}, 3);
  pen.line({{5, 14}, {34, 14}}, 3);
  pen.face(9, 9, EYE);
  pen.face(25, 9, EYE);
  pen.face(16, 19, SMILE);
  pen.paint(leaf(25, 35, 20, 7, 5), DARK);
  pen.paint(leaf(25, 35, 200, 7, 5), DARK);
  pen.paint(leaf(4, 14, 150, 5, 4), DARK);
  pen.paint(leaf(35, 14, 30, 5, 4), DARK);
}

void moppet(Pen& pen) {
  pen.paint(limb({{19.5, 14, 1.6}, {26, 0.5, 1.6}}), DARK);
  Form strands = ball(19.5, 17, 12, 8);
  // Eight strands that fan out: they start 2.8 apart and end 4.8 apart, from (10, 14) to (3, 35)
  // for the first and from (29.6, 14) to (36.6, 37) for the last. Odd strands hang 2 lower. The
  // dot in `35.` is needed, because `35 + i % 2 * 2` would be a non-constant int, which braces
  // refuse to narrow to a floating-point field.
  for (int i = 0; i < 8; ++i) strands = strands + limb({{10. + i * 2.8, 14, 2.4}, {3. + i * 4.8, 35. + i % 2 * 2, 2}});
  pen.paint(strands, WHITE);
  for (int i = 1; i < 8; ++i) pen.line({{8.5 + i * 2.8, 18}, {0.8 + i * 4.8, 36}}, 1 + i % 2);
  pen.face(11, 20, EYE);
  pen.face(23, 20, EYE);
  pen.face(17, 27, "######\n #--#\n  ##");
}

void hushling(Pen& pen) {
  pen.paint(shape({{6, 36, 1}, {8, 15}, {19, 3}, {31, 14}, {33, 37, 1}, {27, 33}, {22, 38, 1}, {16, 33}, {11, 38, 1}}), {0, 0, 1, 2, 4});
  const Form cap = shape({{8, 14, 1}, {16, 2}, {31, 3}, {38, 16, 1}, {30, 12}});
  pen.paint(cap, DARK);
  pen.paint(ball(37, 18, 3), WHITE);
  pen.face(10, 17, SHUT);
  pen.face(22, 17, SHUT);
  pen.face(17, 23, " ##\n#++#\n ##");
  // Painted after the mouth on purpose: the tip at (21, 24) reaches into the mouth's right edge,
  // so the order decides which of the two shows there.
  pen.paint(limb({{30, 31, 2.4}, {24, 28, 2}, {21, 24, 1.4}}), {0, 0, 1, 1, 2});
}

void plumplow(Pen& pen) {
  const Form pillow = shape({{2, 8, 1}, {28, 13}, {53, 7, 1}, {49, 28}, {54, 50, 1}, {28, 45}, {2, 51, 1}, {7, 29}});
  pen.paint(pillow, {0, 0, 1, 2, 5});
  // Both balls are centred on corner points of the pillow, (2, 8) and (54, 50), and would stick
  // out beyond them without the cut.
  pen.mark(pillow & (ball(2, 8, 9) + ball(54, 50, 9)), 1);
  pen.face(15, 20, SHUT);
  pen.face(34, 20, SHUT);
  pen.face(24, 27, SMILE);
  pen.face(11, 26, "+ +\n + +");
  pen.face(40, 26, "+ +\n + +");
  pen.paint(limb({{8, 33, 3}, {17, 38, 3.4}}), WHITE);
  pen.paint(limb({{48, 33, 3}, {39, 38, 3.4}}), WHITE);
  const Form hearts = ball(25, 38, 4) + ball(31, 38, 4) + shape({{21.5, 40, 1}, {34.5, 40, 1}, {28, 47, 1}});
  pen.paint(hearts, DARK);
}

void doughlet(Pen& pen) {
  const Form body = shape({{3, 36}, {5, 24}, {13, 13}, {21, 9}, {29, 14}, {35, 25}, {37, 36}, {20, 38}});
  pen.paint(body, {0, 0, 1, 3, 5});
  pen.paint(limb({{7, 28, 3}, {2.5, 22, 2.5}}), WHITE);
  pen.paint(limb({{33, 28, 3}, {37, 21, 2.5}}), WHITE);
  pen.face(12, 20, "##\n##");
  pen.face(25, 20, "##\n##");
  pen.face(14, 26, "#          #\n ##########");
  pen.face(17, 4, " ##\n#--#\n ##");
}

void frostool(Pen& pen) {
  pen.paint(ball(20, 28, 18, 10), GREY);
  pen.paint(ball(10, 17, 6), GREY);
  pen.paint(ball(26, 17, 6), GREY);
  const Form bottle = box(30, 12, 38, 32) + box(32, 5, 36, 12);
  pen.paint(bottle, WHITE);
  pen.mark(box(31, 20, 37, 31), 0);
  // Overlaps the neck of the bottle between y 5 and 6, so no gap opens between the two.
  pen.paint(box(31, 3, 37, 6), DARK);
  pen.face(7, 14, EYE);
  pen.face(23, 14, EYE);
  pen.face(6, 26, "#                   #\n ###################");
  pen.face(3, 35, "# # #          # # #");
  pen.face(10, 30, "..  .\n  .  ..");
}

void driplet(Pen& pen) {
  pen.paint(shape({{19.5, 2, 1}, {27, 15}, {32, 26}, {20, 37}, {7, 26}, {12, 15}}), {0, 1, 2, 3, 4});
  pen.mark(ball(13, 24, 2.4, 4.5, 15), 0);
  // The same eye twice, 8 apart and not mirrored, so the light spot sits on the same side in both.
  pen.face(14, 19, "####\n#..#\n#.##\n#.##\n ##");
  pen.face(22, 19, "####\n#..#\n#.##\n#.##\n ##");
  pen.face(17, 28, "#####\n ###");
}

void snailjug(Pen& pen) {
  pen.paint(limb({{3, 33, 4}, {16, 35, 4}, {37, 37, 1.6}}), GREY);
  pen.paint(limb({{5, 30, 3}, {6, 22, 4}}), GREY);
  pen.paint(limb({{3, 17, 1}, {1.5, 10, 1}}), GREY);
  pen.paint(limb({{9, 17, 1}, {11, 10, 1}}), GREY);
  // A ring, made by taking a smaller ball out of a larger one. It has to come before the jug,
  // which then covers the ring's inner side and leaves the outer part as a handle.
  pen.paint(ball(35, 20, 5, 7) - ball(35, 20, 2.4, 4.4), DARK);
  const Form jug = shape({{15, 7, 1}, {30, 7, 1}, {29, 13}, {36, 23}, {31, 34}, {17, 34}, {12, 23}, {17, 13}});
  pen.paint(jug, {0, 1, 2, 2, 4});
  pen.mark(jug & box(10, 20, 38, 22), 3);
  pen.pattern(jug & box(10, 23, 38, 27), "#  #\n ## \n    ");
  pen.paint(box(14, 5, 31, 8), WHITE);
  pen.face(0, 6, SMALL_EYE);
  pen.face(9, 6, SMALL_EYE);
  pen.face(3, 24, "#   #\n ###");
}

void grumpine(Pen& pen) {
  Form bush = ball(28, 32, 24, 18);
  for (int i = 0; i < 11; ++i) {
    // Eleven leaves over half a turn, both ends included, hence the division by 10. The
    // multiplication comes first and makes it a floating-point division; `i / 10` by itself would
    // be 0 for the first ten leaves.
    double angle = 3.1416 * i / 10;
    // Position and direction turn together, so the leaves point away from the middle: leaf 0 sits
    // at (8, 32) with 180 degrees, leaf 5 at (28, 19) with 270 and leaf 10 at (48, 32) with 360.
    bush = bush + leaf(28 - std::cos(angle) * 20, 32 - std::sin(angle) * 13, 180 + 18. * i, 14, 7);
  }
  pen.paint(bush, {1, 2, 2, 1, 6});
  pen.pattern(bush, GRIT, 1, 1);
  pen.paint(ball(28, 38, 15, 12), {0, 1, 1, 2, 2});
  pen.face(17, 30, "##\n ####\n  ####\n  #.##\n  ####");
  pen.face(33, 30, "    ##\n  ####\n ####\n ##.#\n ####");
  pen.face(23, 42, "  ######\n ##    ##\n##      ##");
  pen.face(12, 50, "# # # #\n ######");
  pen.face(36, 50, "# # # #\n ######");
}

// The drawing functions are local to this file, so a creature gets out only through its row here.
// The number has to suit the coordinates its function uses: `plumplow` and `grumpine` draw beyond
// 50 and stand at 56, the others at 40.
constexpr Newcomer MEADOW[] = {NEWCOMER("dez_029", 40, saltina),   NEWCOMER("dez_032", 40, pepperin), NEWCOMER("dez_052", 40, topplet),
                               NEWCOMER("dez_055", 40, tickowlet), NEWCOMER("dez_058", 40, crumblet), NEWCOMER("dez_060", 40, tinling),
                               NEWCOMER("dez_062", 40, sootlet),   NEWCOMER("dez_067", 40, thimblug), NEWCOMER("dez_072", 40, kitelet),
                               NEWCOMER("dez_074", 40, moppet),    NEWCOMER("dez_104", 40, hushling), NEWCOMER("dez_113", 56, plumplow),
                               NEWCOMER("dez_132", 40, doughlet),  NEWCOMER("dez_161", 40, frostool), NEWCOMER("dez_183", 40, driplet),
                               NEWCOMER("dez_066", 40, snailjug),  NEWCOMER("dez_070", 56, grumpine)};

}  // namespace

// Meadow creatures come first, then those of the tower, whose table is local to its own file and
// is reached through `towerNewcomers`. Both lists go through `bothSides`, so a new row in either
// table needs no change here.
std::vector<Artwork> gen2CreatureArt() {
  std::vector<Artwork> art = bothSides(MEADOW), more = bothSides(towerNewcomers());
  art.insert(art.end(), more.begin(), more.end());
  return art;
}

}  // namespace practice
