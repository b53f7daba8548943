/*
 * Draws the human figures, from the front on 56 by 56 pixels and from behind on 32 by 32. Except
 * for duo(), each function fills a sketch of its own and ends with done(). Later calls cover
 * earlier ones, so their order decides what is in front: moving a call can bring a hidden edge to
 * light or bury a hand. duo() draws no forms but lays two finished figures over each other. The
 * table at the end ties names to functions, and both functions after it read that table.
 */
#include "practice/art/draw_lists.hpp"

namespace practice {
namespace {

// The dye has to be given: with a base of 1 it would otherwise follow as Dye::Coat.
constexpr Coat SKIN{0, 1, 1, 1.5, 1.5, 3, 3, Dye::Skin};

// A shoe with its heel at (x, y), toe to the left.
void shoe(Sketch& sketch, double x, double y) {
  // The sole lies at y + 0.4 because pixel centres are on whole numbers: with y 55 the row 55 is
  // still inside. A shoe reaches 8.5 to the left, so shoe(sketch, 26, 55) goes from x 17.5 to 26.
  sketch.paint(shape({{x, y + 0.4, 1}, {x, y - 3, 1}, {x - 4, y - 3.5}, {x - 8, y - 1.5}, {x - 8.5, y + 0.4, 1}}), BLACK);
}

Picture rival() {
  Sketch sketch(56, 56);
  // The scarf's end flies.
  const Form end = shape({{32, 21, 1}, {40, 17}, {47, 19}, {55, 14, 1}, {55, 22, 1}, {48, 26}, {40, 24}, {33, 27, 1}});
  sketch.paint(end, WHITE);
  // Two equal rows make upright stripes, two columns wide with four left free between them.
  sketch.pattern(end, "++    \n++    ", 40, 0);
  // The feet stand further apart than the hips, measured from x 29: the leg at 24 ends at 22, the
  // one at 34 ends at 36. The shoes have to follow when this changes.
  for (double x : {24., 34.}) sketch.paint(limb({{x, 38, 4.2}, {x + (x - 29) * 0.4, 51, 3.4}}), DARK);
  shoe(sketch, 26, 55);
  shoe(sketch, 40, 55);
  sketch.paint(shape({{20, 24, 1}, {37, 24, 1}, {38, 41, 1}, {19, 41, 1}}), GREY);
  // The arms are folded: both come after the jacket, the second lies over the first, and the hand
  // goes on top of both.
  sketch.paint(limb({{37, 27, 3.4}, {40, 33, 3.2}, {30, 34, 3}}), GREY);
  sketch.paint(limb({{20, 27, 3.4}, {17, 33, 3.2}, {27, 33, 3}}), GREY);
  sketch.paint(ball(29, 32, 2.6, 2.4), SKIN);
  // The ear comes before the head, which hides its inner half and leaves only the rim to be seen.
  sketch.paint(ball(37, 14, 2.4, 2.6), SKIN);
  sketch.paint(ball(28, 13, 8.5, 9), SKIN);
  sketch.paint(limb({{21, 22.5, 2.4}, {28, 24, 3}, {36, 22, 2.6}}), WHITE);
  // The box is larger than the scarf, so these stripes also fall on whatever else is painted
  // inside it by now. The face and hair come later and stay free of them.
  sketch.pattern(box(19, 18, 40, 28), "++    \n++    ", 24, 0);
  sketch.paint(shape({{35, 7, 1}, {38, 9}, {37, 13, 1}, {34, 11, 1}}), BLACK);
  sketch.put(20, 9, R"(
 ###   ####

 .##    .##
 ###    ###
 ###    ###
     #
    ##
         #
 #      ##
 ########
  #....#
   ####)");
  sketch.paint(shape({{18, 8, 1}, {21, 2}, {31, 0}, {39, 4}, {40, 9, 1}, {30, 8}}), GREY);
  sketch.paint(limb({{14, 10, 1.2}, {20, 8, 1.6}, {30, 8, 1}}), DARK);
  return sketch.done();
}

Picture mentor() {
  Sketch sketch(56, 56);
  // The net.
  const Form net = shape({{39, 8, 1}, {52, 4, 1}, {55, 14}, {53, 26, 1}, {45, 20}});
  sketch.paint(net, WHITE);
  sketch.pattern(net, "+   \n + +\n  + \n + +");
  sketch.paint(ball(45.5, 6.5, 7.5, 3.6, -18), WHITE);
  // Lies inside the white ball before it and leaves a rim of that. All its shades and outlines are
  // 2, so it looks flat, like an opening.
  sketch.paint(ball(45.5, 6.5, 6, 2.2, -18), {2, 2, 2, 1, 1, 2, 2});
  // The pole crosses the whole picture, but the body comes later and hides its middle. The hand at
  // (17.5, 37) is painted after both and closes around the lower part.
  sketch.paint(limb({{11, 43, 1}, {39, 9, 1}}), GREY);
  for (double x : {24., 34.}) {
    sketch.paint(limb({{x, 46, 3}, {x, 52, 3}}), WHITE);
    // The trouser leg comes after the lower leg and covers its upper end, since both have a
    // rounded end at y 46.
    sketch.paint(limb({{x, 41, 4.6}, {x, 46, 4.6}}), DARK);
  }
  shoe(sketch, 27, 55);
  shoe(sketch, 38, 55);
  sketch.paint(ball(29, 33, 11.5, 11), WHITE);
  // One button every four rows. They sit at x 28, in the strip that the two halves of the coat
  // below leave open.
  for (int y : {30, 34, 38}) sketch.put(28, y, "+");
  sketch.paint(shape({{18, 26, 1}, {23, 23}, {25, 34}, {24, 43, 1}, {18, 41}}), GREY);
  sketch.paint(shape({{40, 26, 1}, {35, 23}, {33, 34}, {34, 43, 1}, {41, 41}}), GREY);
  // Notes in every pocket.
  sketch.put(33, 32, R"(
 ##.##.#
 #.#..##
#########
#-------#
#-----++#
#########)");
  sketch.paint(limb({{39, 27, 3.2}, {44, 33, 3}, {40, 40, 2.8}}), WHITE);
  sketch.paint(limb({{20, 27, 3.2}, {15, 33, 3}, {17, 37, 2.6}}), WHITE);
  sketch.paint(ball(17.5, 37, 2.6), SKIN);
  sketch.paint(ball(37, 16, 2.2, 2.6), SKIN);
  sketch.paint(ball(28.5, 15, 8, 8.5), SKIN);
  sketch.put(18, 13, R"(
    ##     ##
    #####  ##
     #...-#
   ###...-###
 ##...####...##
#......##.....-#
#.-.......-.--+#
 ###.-###-.-###
   ###   ###)");
  // Brim first, then the crown over it, then the band as a mark, which adds no outline of its own
  // and can't spill into the empty background.
  sketch.paint(ball(28, 9, 17, 3.6, -4), {0, 0, 1, 1, 1});
  sketch.paint(shape({{19, 8, 1}, {20, 2}, {28, 0}, {36, 2}, {37, 7, 1}, {28, 9}}), {0, 0, 1});
  sketch.mark(limb({{20, 7, 1}, {28, 8, 1}, {36, 6, 1}}), 2);
  return sketch.done();
}

Picture boss() {
  Sketch sketch(56, 56);
  for (double x : {25., 35.}) sketch.paint(limb({{x, 40, 4}, {x, 52, 3.6}}), DARK);
  shoe(sketch, 29, 55);
  shoe(sketch, 40, 55);
  // These dots lie on the shoes, so they have to come after them.
  sketch.put(23, 53, "..");
  sketch.put(34, 53, "..");
  sketch.paint(shape({{23, 23, 1}, {37, 23, 1}, {37, 42, 1}, {23, 42, 1}}), GREY);
  // Shirt and tie go on before the coat, whose halves then cover the sides of the body and leave
  // the middle free.
  sketch.put(27, 24, R"(
#.....#
 #...#
 #.#.#
  ###
  #+#
  #+#
   #
   .

   .
.
 .. . ..
   .)");
  // The coat hangs from the shoulders.
  sketch.paint(shape({{38, 22, 1}, {45, 25}, {48, 36}, {49, 50, 1}, {37, 50, 1}, {36, 34}}), DARK);
  sketch.paint(shape({{23, 22, 1}, {16, 25}, {13, 36}, {12, 50, 1}, {23, 50, 1}, {24, 34}}), DARK);
  sketch.line({{43, 30}, {44, 40}, {43, 49}}, 3);
  sketch.line({{18, 34}, {17, 42}, {18, 49}}, 3);
  // The order of three steps makes the grip: the sleeve, then the long tool over it, then the hand
  // at (8.5, 23.5) over the handle. With the hand before the tool, the handle would run across the
  // fingers.
  sketch.paint(limb({{22, 30, 2.8}, {15, 31, 2.8}, {10, 27, 2.4}}), WHITE);
  sketch.put(2, 21, R"(
 ###########
#.-........+#
 ####.-+####
    #.-+#
    #.-+#
    #.-+#
    #.-+#
    #.-+#
    #.-+#
    #.-+#
    #.-+#
    #.-+#
    #.-+#
    #.-+#
    #.-+#
    #.-+#
    #.-+#
    #.-+#
  #########
 #...-----+#
 #..------+#
 #..------+#
 #.-------+#
 #.------++#
 #.------++#
 #.------++#
  #-----++#
  #----+++#
   #--+++#
    #+++#
     ###)");
  sketch.paint(ball(8.5, 23.5, 3.4, 2.8), SKIN);
  sketch.paint(shape({{20, 25, 1}, {22, 19, 1}, {30, 22}, {39, 19, 1}, {42, 25, 1}, {36, 27}, {30, 25}, {25, 27}}), WHITE);
  sketch.paint(ball(39, 13, 2.2, 2.8), SKIN);
  sketch.paint(ball(30, 12, 9, 9.5), SKIN);
  // A glint of 1 on a base of 3, two pixels wide, gives the hair its shine.
  sketch.paint(shape({{20, 10, 1}, {21, 3}, {30, 0}, {39, 3}, {41, 12, 1}, {38, 13, 1}, {36, 7}, {28, 6}}), {1, 3, 3, 2});
  sketch.put(22, 9, R"(
#####   #####
    #   #
 ##.     ##.
 ##      ##
    ##
   #  #
   ####
 ###########
 #-########+#

     ###)");
  return sketch.done();
}

Picture kiteBoy() {
  Sketch sketch(56, 56);
  // The kite, patched, and its tail.
  const Form kite = shape({{42, 0, 1}, {54, 12, 1}, {43, 30, 1}, {30, 12, 1}});
  // The tail and its bows come before the kite, which covers the upper end of the line at (43,
  // 30).
  sketch.line({{43, 30}, {48, 35}, {44, 40}, {49, 46}, {46, 51}}, 3);
  for (auto [x, y] : {std::pair{44, 33}, {43, 41}, {45, 48}}) sketch.put(x, y, "# #\n###\n# #");
  sketch.paint(kite, WHITE);
  // Only two opposite quarters are filled: the upper right with stripes, the lower left with shade
  // 1. The boxes meet the cross of lines drawn next, at about x 42 and y 12, so a change to one
  // has to be made to the others too.
  sketch.pattern(kite & box(43, 0, 56, 12), "+ \n+ ");
  sketch.mark(kite & box(30, 13, 42, 31), 1);
  sketch.line({{42, 1}, {43, 29}}, 3);
  sketch.line({{31, 12}, {53, 12}}, 3);
  sketch.put(34, 14, "######\n#-+-+#\n#+-+-#\n#-+-+#\n######");
  for (double x : {18., 26.}) {
    sketch.paint(limb({{x, 45, 2.4}, {x, 52, 2.4}}), SKIN);
    sketch.paint(limb({{x, 41, 3.6}, {x, 43, 3.8}}), DARK);
  }
  // The socks differ on purpose of the numbers: this one reaches from row 47 to 52, the other only
  // from 50 to 52 and is wider, as if it had slipped. Only the high one gets a stripe.
  sketch.paint(box(16, 47, 20, 52), WHITE);
  sketch.line({{17, 48}, {19, 48}}, 2);
  sketch.paint(box(23, 50, 29, 52), WHITE);
  shoe(sketch, 20, 55);
  shoe(sketch, 29, 55);
  const Form shirt = shape({{15, 30, 1}, {29, 30, 1}, {30, 41, 1}, {14, 41, 1}});
  // This arm comes before the shirt, which covers its shoulder; the raised arm comes after the
  // shirt and lies over it.
  sketch.paint(limb({{16, 32, 2.6}, {11, 37, 2.4}, {13, 42, 2.2}}), WHITE);
  sketch.paint(shirt, WHITE);
  // One column of four rows, repeated: two rows dark, two left free, which makes level stripes
  // across the shirt only.
  sketch.pattern(shirt, "+\n+\n \n ", 0, 32);
  sketch.paint(limb({{28, 32, 2.6}, {34, 31, 2.4}, {37, 26, 2.2}}), WHITE);
  sketch.paint(ball(37.5, 25, 2.6), SKIN);
  sketch.paint(ball(31, 23, 2.2, 2.4), SKIN);
  sketch.paint(ball(22, 22, 9, 8.5), SKIN);
  sketch.put(13, 17, R"(
 ############## #
 ## # #  # # ####

  #.       #.
 ##.      ##.
 ###      ###

--   ##     --
  #        #
   #.##.###
    #....#
     ####)");
  sketch.paint(shape({{11, 18, 1}, {14, 13}, {22, 3, 1}, {30, 12}, {34, 17, 1}, {22, 18}}), WHITE);
  sketch.line({{13, 16}, {22, 15}, {32, 15}}, 3);
  sketch.put(20, 8, "+ +\n++ +\n\n+ ++");
  return sketch.done();
}

Picture gardener() {
  Sketch sketch(56, 56);
  for (double x : {26., 35.}) sketch.paint(limb({{x, 45, 2.6}, {x, 51, 3}}), SKIN);
  // A loop of its own, so that both legs are done before any boot. The right boot's foot reaches
  // back to x 27 and so lies over the left boot, which ends at 29.
  for (double x : {26., 35.}) {
    sketch.paint(box(x - 4, 48, x + 3, 55), DARK);
    sketch.paint(box(x - 8, 52, x + 3, 55), DARK);
    // Wipes out the outline of the foot where it crosses the shaft, so that two boxes look like
    // one boot. With x 26 the shaft covers columns 22 to 29 and the foot starts at row 52; the
    // mark fills columns 23 to 28 in rows 51 to 53, in the base shade of DARK, and spares the
    // outline at both sides.
    sketch.mark(box(x - 3, 51, x + 2, 53), 2);
  }
  sketch.paint(shape({{24, 28, 1}, {37, 28, 1}, {43, 47, 1}, {19, 47, 1}}), GREY);
  sketch.paint(shape({{26, 32, 1}, {35, 32, 1}, {38, 44, 1}, {24, 44, 1}}), WHITE);
  sketch.put(27, 37, "########\n#-----+#\n #---+#\n  ####");
  sketch.paint(limb({{37, 30, 2.8}, {42, 35, 2.6}, {38, 39, 2.4}}), WHITE);
  // The can, and what comes out of it.
  sketch.put(0, 28, R"(
            #####
           #     #
  ##       #     #
 #-+#    #########
#-+++#   #..----+#
 #-++#  ##.-----+#
- ##-## #..-----+#
     #-##..----++#
- -   #-#.-----++#
       ##.-----++#
 - -    #.----+++#
         #########
-  -

 -  -
-
  - -)");
  // Arm and hand come after the can, so that the hand lies over its handle.
  sketch.paint(limb({{24, 30, 2.8}, {19, 32, 2.6}, {16, 29, 2.2}}), WHITE);
  sketch.paint(ball(15, 29, 2.4), SKIN);
  // The hair at the sides comes before the head, which spans x 22 to 40 and hides the inner part
  // of each ball. The small mark is a glint, up and to the left like the light.
  for (double x : {20., 42.}) {
    sketch.paint(ball(x, 23, 3, 4), BLACK);
    sketch.mark(ball(x - 1, 22, 0.8, 1.6), 1);
  }
  sketch.paint(ball(31, 18, 9, 8.5), SKIN);
  sketch.paint(shape({{22, 17, 1}, {22, 11}, {31, 8}, {40, 11}, {40, 17, 1}, {36, 13}, {30, 15}, {26, 13}}), BLACK);
  sketch.put(24, 16, R"(
 ##     ##
#.##   #.##
####   ####
 ##     ##
     #
--  ##   --
- #     # -
   #####)");
  // A leaf of cabbage for a hat.
  sketch.paint(
      shape({{15, 14, 1}, {17, 8}, {22, 8}, {24, 3}, {30, 4}, {35, 1}, {39, 5}, {44, 6}, {47, 13, 1}, {39, 11}, {31, 13}, {23, 11}}), GREY);
  // The veins are lines in shade 0 on the grey leaf. Three of them start close together near x 31,
  // the last one branches off the second.
  sketch.line({{31, 12}, {32, 8}, {34, 3}}, 0);
  sketch.line({{31, 10}, {26, 8}, {24, 6}}, 0);
  sketch.line({{32, 9}, {38, 9}, {42, 8}}, 0);
  sketch.line({{27, 9}, {21, 10}}, 0);
  return sketch.done();
}

Picture digger() {
  Sketch sketch(56, 56);
  // The shovel lies on the shoulder.
  sketch.paint(limb({{22, 34, 1.2}, {45, 15, 1.2}}), GREY);
  sketch.paint(shape({{42, 14, 1}, {46, 19, 1}, {54, 14}, {55, 4, 1}, {46, 7}}), GREY);
  // As with the rival, the feet move away from the middle, here x 28: 23 becomes 22 and 34 becomes
  // 35.2.
  for (double x : {23., 34.}) sketch.paint(limb({{x, 40, 4.8}, {x + (x - 28) * 0.2, 51, 4}}), DARK);
  shoe(sketch, 27, 55);
  shoe(sketch, 40, 55);
  sketch.paint(shape({{18, 24, 1}, {38, 24, 1}, {38, 42, 1}, {18, 42, 1}}), WHITE);
  // The trousers and their bib go over the shirt, then the straps, whose lower ends reach onto the
  // bib.
  sketch.paint(shape({{22, 30, 1}, {34, 30, 1}, {38, 36, 1}, {38, 43, 1}, {18, 43, 1}, {18, 36, 1}}), DARK);
  sketch.paint(limb({{21, 24, 1.2}, {23, 31, 1.2}}), DARK);
  sketch.paint(limb({{35, 24, 1.2}, {33, 31, 1.2}}), DARK);
  sketch.put(25, 33, "#######\n#-...-#\n#-----#\n #####");
  // Each arm is first painted bare down to the wrist, then its upper part again, a little wider,
  // as a short sleeve. The hand comes last. The second hand, at (23, 33), lies on the line of the
  // shovel's handle, which the body hides there.
  sketch.paint(limb({{37, 27, 3.6}, {43, 34, 3.2}, {40, 41, 2.8}}), SKIN);
  sketch.paint(limb({{37, 26, 3.6}, {41, 31, 3.8}}), WHITE);
  sketch.paint(ball(40, 42, 3), SKIN);
  sketch.paint(limb({{19, 27, 3.6}, {14, 34, 3.2}, {21, 34, 2.8}}), SKIN);
  sketch.paint(limb({{19, 26, 3.6}, {15, 31, 3.8}}), WHITE);
  sketch.paint(ball(23, 33, 3), SKIN);
  sketch.paint(ball(37, 15, 2.2, 2.6), SKIN);
  sketch.paint(ball(28, 15, 9, 9), SKIN);
  sketch.put(20, 12, R"(
 ####   ####
  ##     ##
  ##     ##
    ##
   #..#
    ###
-#########-
--#....#-----
-- -##-- ---
 - - - - -)");
  sketch.paint(shape({{17, 11, 1}, {18, 4}, {28, 0}, {38, 4}, {39, 11, 1}, {28, 10}}), GREY);
  sketch.paint(limb({{13, 11.5, 1.3}, {28, 10.5, 1.5}, {41, 11, 1.2}}), GREY);
  // The lamp has a single shade inside its outline, and its base of 0 makes its dye Dye::Pale.
  sketch.paint(ball(23, 6, 4, 3.8), {0, 0, 0});
  sketch.put(21, 4, "-..\n...\n..-");
  // The rays lie outside the figure, on empty ground, where a mark would leave nothing. They don't
  // touch the helmet.
  for (auto [x, y, toX, toY] : {std::tuple{14., 4., 9., 2.}, {13., 7., 7., 8.}}) sketch.line({{x, y}, {toX, toY}}, 1);
  return sketch.done();
}

Picture scout() {
  Sketch sketch(56, 56);
  for (double x : {25., 34.}) {
    sketch.paint(limb({{x, 44, 2.6}, {x, 52, 2.6}}), WHITE);
    // The stripe of the sock: a mark stays on the leg although the box may be wider, so it needs
    // no exact edges.
    sketch.mark(box(x - 3, 46, x + 3, 47), 2);
    sketch.paint(limb({{x, 38, 4.2}, {x, 43, 4.2}}), GREY);
  }
  shoe(sketch, 28, 55);
  shoe(sketch, 38, 55);
  sketch.paint(ball(41, 20, 4, 8, -20), DARK);
  sketch.paint(shape({{21, 25, 1}, {37, 25, 1}, {36, 40, 1}, {22, 40, 1}}), GREY);
  sketch.paint(limb({{22, 37, 1}, {36, 37, 1}}), DARK);
  // The strap runs down to the bag and comes before it, so that the bag covers its end. The arm
  // then lies over both.
  sketch.line({{23, 27}, {30, 33}, {40, 38}}, 3);
  sketch.put(36, 37, R"(
##########
#..-.-..-#
#########+#
#-------++#
#---##--++#
#-------++#
##########)");
  sketch.paint(limb({{37, 28, 2.8}, {42, 33, 2.6}, {37, 35, 2.4}}), GREY);
  sketch.paint(ball(30, 15, 8.5, 9), SKIN);
  sketch.paint(shape({{36, 8, 1}, {40, 11}, {39, 19, 1}, {36, 15}}), DARK);
  sketch.put(23, 12, R"(
####   ####
 ##     ##
 ##.    ##.
 ###    ###

    #
-   #     -
  #     #
   #####)");
  sketch.paint(shape({{22, 23, 1}, {30, 25}, {38, 22, 1}, {37, 26}, {31, 32, 1}, {24, 27}}), WHITE);
  sketch.line({{27, 26}, {31, 29}, {34, 26}}, 2);
  // The field glasses.
  sketch.paint(limb({{22, 28, 2.8}, {16, 32, 2.6}, {14, 27, 2.4}}), GREY);
  sketch.put(6, 21, R"(
 ####  ####
#.-+####.-+#
#.-+#+#+.-+#
#.-+####.-+#
#--+#  #--+#
####### ####)");
  sketch.paint(ball(13, 25.5, 2.6), SKIN);
  sketch.paint(ball(30, 8.5, 14, 2.8, -3), GREY);
  sketch.paint(shape({{22, 7, 1}, {23, 2}, {30, 0}, {37, 2}, {38, 7, 1}, {30, 8}}), GREY);
  sketch.mark(limb({{22, 6, 0.9}, {30, 7, 0.9}, {38, 6, 0.9}}), 3);
  return sketch.done();
}

// The gang's duo: one keeps watch, one digs.
Picture duo() {
  Picture both(56, 56);
  // Copies a figure into the shared picture, moved by x. In a finished picture both the background
  // and white paint read as 0, so the background has to be found first; copying every 0 would
  // punch a rectangle into the figure behind, and copying none would make white clothes
  // transparent.
  auto stand = [&](const Picture& who, int x) {
    std::vector<bool> around(56 * 56);  // what lies outside the outline
    std::vector<std::pair<int, int>> next;
    // The search starts from the top, left and right edges. The bottom edge is left out, so white
    // that can be reached only from below counts as part of the figure.
    for (int i = 0; i < 56; ++i) next.insert(next.end(), {{i, 0}, {0, i}, {55, i}});
    while (!next.empty()) {
      auto [px, py] = next.back();
      next.pop_back();
      // The limits are tested first, since around and at() are asked for that very place. A point
      // may wait in the list more than once; around drops the repeats, which also makes the loop
      // end.
      if (px < 0 || py < 0 || px > 55 || py > 55 || around[size_t(py * 56 + px)] || who.at(px, py)) continue;
      around[size_t(py * 56 + px)] = true;
      next.insert(next.end(), {{px + 1, py}, {px - 1, py}, {px, py + 1}, {px, py - 1}});
    }
    // The columns are cut so that px + x stays between 0 and 55. With x = -6 columns 6 to 55 are
    // copied to 0 to 49, with x = 12 columns 0 to 43 go to 12 to 55 and the rest of the shovel is
    // lost.
    for (int py = 0; py < 56; ++py)
      for (int px = std::max(0, -x); px < std::min(56, 56 - x); ++px)
        if (!around[size_t(py * 56 + px)]) both.set(px + x, py, who.at(px, py));
  };
  // The second figure covers the first wherever they meet, so the digger stands in front.
  stand(scout(), -6);
  stand(digger(), 12);
  return both;
}

Picture player() {
  Sketch sketch(56, 56);
  for (double x : {24., 33.}) sketch.paint(limb({{x, 39, 4.2}, {x, 51, 3.4}}), DARK);
  shoe(sketch, 27, 55);
  shoe(sketch, 37, 55);
  sketch.paint(shape({{20, 25, 1}, {37, 25, 1}, {38, 41, 1}, {19, 41, 1}}), GREY);
  sketch.paint(limb({{37, 28, 3.4}, {40, 34, 3}, {38, 40, 2.6}}), GREY);
  sketch.paint(limb({{20, 28, 3.4}, {17, 34, 3}, {19, 40, 2.6}}), GREY);
  for (double x : {18.5, 38.5}) sketch.paint(ball(x, 41, 2.4, 2.4), SKIN);
  for (double x : {23., 34.}) sketch.line({{x, 25}, {x, 37}}, 3);  // of the rucksack
  sketch.paint(limb({{25, 26, 1.6}, {32, 26, 1.6}}), WHITE);       // the collar
  sketch.paint(ball(28.5, 16, 8.5, 8.5), SKIN);
  sketch.put(22, 14, R"(
 ##     ##
#.##   #.##
####   ####
 ##     ##

     ##

  #     #
   #####)");
  sketch.paint(shape({{19, 12, 1}, {20, 6}, {28.5, 2.5}, {37, 6}, {38, 12, 1}}), GREY);
  const Form hem = limb({{19, 12, 2}, {28.5, 12.6, 2}, {38, 12, 2}});
  sketch.paint(hem, WHITE);
  // One row of two letters, repeated: every second column of the hem gets a darker shade, and the
  // pattern keeps to the hem.
  sketch.pattern(hem, " +", 0, 0);
  // With its middle at y 3 and a radius of 3 the bobble just reaches the top row; anything higher
  // would be cut off.
  sketch.paint(ball(28.5, 3, 3, 3), WHITE);
  return sketch.done();
}

Picture playerBack() {
  Sketch sketch(32, 32);
  sketch.paint(limb({{13.5, 13, 3.4}, {13.5, 17, 3.6}}), SKIN);
  // The corners at y 33 lie below the last row, 31, so the body runs out of the picture without an
  // outline at the bottom.
  sketch.paint(shape({{2, 33, 1}, {2.4, 22}, {6, 16.8}, {13, 15.4}, {20.5, 16.8}, {24, 22}, {24.4, 33, 1}}), GREY);
  sketch.line({{5, 24}, {5.4, 32}}, 3);  // his arms
  sketch.line({{22, 24}, {21.6, 32}}, 3);
  // The rucksack, with a flap and its buckle.
  sketch.paint(shape({{8.5, 18, 1}, {18.5, 18, 1}, {19.2, 32, 1}, {7.8, 32, 1}}), DARK);
  sketch.paint(shape({{8.5, 18, 1}, {18.5, 18, 1}, {19, 22, 1}, {13.5, 23.6}, {8, 22, 1}}), WHITE);
  sketch.put(12, 22, "####\n#--#\n####", Dye::Thing);
  for (double x : {6.8, 20.2}) sketch.paint(ball(x, 10, 2, 2.2), SKIN);
  // Letters give only shades, so each block names its dye: hair, cap and hem use the same letters
  // but belong to different dyes.
  sketch.put(8, 8, R"(
############
#-+++++++++#
#-+++++++++#
#++++++++++#
#+++++++++##
 #+#++#+#+#
  ########)",
             Dye::Dark);
  sketch.put(6, 0, R"(
      ####
     #..-+#
   ##########
  #...----+++#
 #...-------++#
#...--------+++#)",
             Dye::Coat);
  sketch.put(6, 6, R"(
################
#.+.+.+.+.+.+.+#
################)",
             Dye::Pale);
  return sketch.done();
}

Picture oldManBack() {
  Sketch sketch(32, 32);
  sketch.paint(limb({{14, 17, 4}, {14, 22, 4.4}}), SKIN);
  sketch.paint(ball(14, 31, 14, 11.5), WHITE);
  sketch.line({{6, 22}, {14, 28}, {15, 31}}, 3);
  sketch.line({{21, 22}, {14, 28}}, 3);
  const Form head = ball(14, 10.5, 8.5, 9);
  sketch.paint(head, SKIN);
  // The overlap with the box keeps the hair to rows 11 to 20 of the head, so the top stays bald.
  // The mark after it draws the hairline along that border.
  sketch.pattern(head & box(0, 11, 31, 20), "+.-+.\n+-.+-\n-+.-+");
  sketch.mark(limb({{6, 11, 0.6}, {14, 13, 0.6}, {23, 10.5, 0.6}}), 2);
  sketch.put(9, 5, " ..\n..\n.");
  // Unlike in the pictures from the front, the ears come after the head and are seen whole.
  sketch.paint(ball(5, 12, 2.6, 3.4), SKIN);
  sketch.paint(ball(22.5, 11.5, 2.6, 3.4), SKIN);
  return sketch.done();
}

Picture mentorBack() {
  Sketch sketch(32, 32);
  const Form net = shape({{20, 8, 1}, {25, 1}, {31, 1}, {31, 15}, {24, 15}});
  sketch.paint(net, WHITE);
  sketch.pattern(net, "+   \n + +\n  + \n + +");
  sketch.paint(ball(14, 31, 14, 11.5), WHITE);
  sketch.line({{14, 21}, {14, 31}}, 2);
  sketch.line({{7, 22}, {14, 24}, {21, 22}}, 2);
  // Seen from behind, the pole lies over the body, so it comes after it; in mentor() it comes
  // before.
  sketch.paint(limb({{2, 31, 1}, {23, 10, 1}}), GREY);
  const Form head = ball(13, 14, 7, 6.5);
  sketch.paint(head, SKIN);
  // Here the whole head gets the pattern of hair; the hat painted next covers the upper part.
  sketch.pattern(head, "+.-.\n.-+.\n-.+.");
  sketch.paint(ball(13, 12, 13.5, 3.6, -4), {0, 0, 1, 1, 1});
  sketch.paint(shape({{5, 11, 1}, {6, 4}, {13, 2}, {20, 4}, {21, 10, 1}, {13, 12}}), {0, 0, 1});
  sketch.mark(limb({{5, 9.5, 1}, {13, 10.5, 1}, {21, 9, 1}}), 2);
  return sketch.done();
}

// Holds functions, not pictures, so nothing is drawn until someone calls them.
constexpr Drawing PEOPLE_DRAWINGS[] = {
    {"battle/trainers/rival1", rival},     {"battle/trainers/mentor", mentor},     {"battle/trainers/boss", boss},
    {"battle/trainers/kite_boy", kiteBoy}, {"battle/trainers/gardener", gardener}, {"battle/trainers/digger", digger},
    {"battle/trainers/scout", scout},      {"battle/trainers/duo", duo},           {"battle/back/player", playerBack},
    {"battle/back/oldman", oldManBack},    {"battle/back/mentor", mentorBack},     {"battle/trainers/player", player}};

}  // namespace

// The span points into the table, which lasts as long as the program, so it may be kept.
std::span<const Drawing> peopleDrawings() { return PEOPLE_DRAWINGS; }

std::vector<Artwork> peopleArt() {
  std::vector<Artwork> art;
  // Draws everything anew on each call and in the order of the table. Scout and digger are drawn
  // twice, since duo() calls them as well.
  for (const Drawing& drawing : PEOPLE_DRAWINGS) art.push_back({drawing.name, drawing.draw()});
  return art;
}

}  // namespace practice
