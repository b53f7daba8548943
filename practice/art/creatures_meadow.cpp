/*
 * Draws twelve small pictures, a front and a back view of six creatures, from coordinates and
 * blocks of text art. Each picture function opens its own Sketch, adds forms, tones and text
 * roughly from the rearmost part to the foremost, and returns what done() gives, so the order of
 * the statements is the depth of the figure. The functions share no changing state; two helpers
 * draw on a Sketch passed to them. A constant table pairs every picture's name with its function
 * and the accessor hands that table out, so nothing is drawn until an entry's function is called.
 */
#include "practice/art/draw_lists.hpp"

namespace practice {
namespace {

Picture lettern() {
  Sketch sketch(40, 40);
  sketch.paint(shape({{29, 24, 1}, {39.4, 18, 1}, {35, 25}, {39.4, 30, 1}, {30, 31, 1}}), {1, 2, 2});
  sketch.put(11, 36, R"(
  #       #
  #       #
####    ####
 # #     # #)");
  // The body follows the tail and the legs, so it covers their inner ends and they seem to come
  // out from behind it. Moving it up would put them in front.
  sketch.paint(shape({{3, 18, 1}, {19, 15}, {34, 18, 1}, {34, 37.4, 1}, {19, 38}, {4, 37.4, 1}}), WHITE);
  sketch.line({{5, 36}, {15, 27}}, 1);
  sketch.line({{33, 36}, {23, 27}}, 2);
  // Two wings, folded over each other like the flap of an envelope.
  sketch.paint(shape({{34, 18, 1}, {32, 24}, {20, 31, 1}, {15, 27, 1}, {24, 18}}), {0, 1, 2, 1, 1});
  // Painted second, this wing lies on top where the two cross, between x 15 and 24.
  sketch.paint(shape({{3, 18, 1}, {7, 24}, {18, 31, 1}, {24, 27, 1}, {15, 18}}), {0, 1, 2, 1, 1});
  sketch.put(15, 25, R"(
  #####
 #-++++#
#-+#+#++#
#++###++#
#++#+#+##
 #+++++#
  #####)");
  sketch.paint(ball(18, 10, 8.5, 8), WHITE);
  sketch.mark(ball(20, 4, 11, 5.5, 10), 3);
  sketch.put(2, 9, R"(
      ###
   ###++#
 ##++++-#
#########
  ##--+#
    ###)");
  sketch.put(12, 8, R"(
 ##
#.##
####
 ##)");
  return sketch.done();
}

Picture letternBack() {
  Sketch sketch(32, 32);
  sketch.put(20, 9, R"(
 ####
#--++##
########
#-++#
####)");
  sketch.paint(ball(14, 9.5, 8, 8), WHITE);
  // The cap's ellipse is wider than the head, so it is cut with the head's own ball. That ball is
  // written out twice, and both copies have to move together.
  sketch.mark(ball(14, 9.5, 8, 8) & ball(12, 5, 10, 7, -10), 3);
  sketch.put(18, 8, "##\n.#\n##");
  sketch.paint(box(1, 17, 26, 31), WHITE);
  // The address on the envelope.
  sketch.put(18, 19, R"(
# # # #
#######
#.-++.#
#.+##.#
#######
# # # #)");
  sketch.line({{4, 22}, {13, 22}}, 2);
  sketch.line({{4, 25}, {15, 25}}, 2);
  sketch.line({{4, 28}, {11, 28}}, 2);
  return sketch.done();
}

Picture albapost() {
  Sketch sketch(56, 56);
  Coat wing{0, 0, 1, 1, 2};
  // The wings are named here but painted at different depths: far goes down at once, near waits
  // until the stamps and the body are there. Keeping each outline in a variable also lets its tip
  // be toned with the same shape, as in far & ball(3, 3, 14).
  Form far = shape({{26, 30, 1}, {15, 19}, {3, 3, 1}, {18, 7}, {28, 15}, {34, 28, 1}}),
       near = shape({{23, 32, 1}, {28, 18}, {38, 7}, {55, 1, 1}, {52, 12}, {44, 24}, {37, 34, 1}, {29, 36}});
  sketch.paint(far, {0, 1, 2});
  sketch.mark(far & ball(3, 3, 14), 2);
  constexpr std::string_view STAMP = R"(
 # # # # # # #
###############
 #...........##
##.---------.#
 #.---##----.##
##.--####+--.#
 #.-###+##+-.##
##.#########.#
 #...........##
###############
 # # # # # # #)";
  // The second stamp sits 2 to the left and 8 above the first. The art has 11 rows, so the two
  // overlap by 3 rows, and the upper one lies in front. Both come before the body, which hides
  // their inner ends.
  sketch.put(41, 39, STAMP);
  sketch.put(39, 31, STAMP);
  sketch.paint(ball(29, 33, 15, 8, 10), WHITE);
  sketch.paint(near, wing);
  sketch.mark(near & ball(56, 0, 19), 2);
  // The same feather line twice: it starts at (31, 32), then at (36, 32).
  for (double x : {0., 5.}) sketch.line({{31 + x, 32}, {36 + x, 20}, {43 + x, 12}}, 1);
  sketch.paint(limb({{19, 33, 0.9}, {23, 40, 0.9}, {28, 44, 0.9}}), {3, 3, 3});
  sketch.put(21, 41, R"(
   #####  ####
  #...#####..#
 #.##.#-.-.-.#
###############
#-++++++++++++#
#-+++++++++++##
#-##+++++++##+#
#-++#######+++#
#-++++#..#++++#
#-++++#.-#+++##
#-+++++##+++++#
#++++++++++++##
 #############)");
  sketch.paint(ball(15, 27, 8.5, 8), WHITE);
  sketch.mark(ball(15, 27, 8.5, 8) & ball(18, 21, 11, 5.5, 10), 3);
  sketch.put(0, 26, R"(
     ###
  ###--+#
##.---++#
#--######
#-#--+#
#+ ####)");
  sketch.put(9, 24, R"(
 ###
#..##
#.###
#####
 ###)");
  return sketch.done();
}

Picture albapostBack() {
  Sketch sketch(32, 32);
  const Coat wing{0, 0, 1, 1, 2};
  // The two wings are listed separately and are close to mirror images, not exact ones (22 against
  // 21 at one point), so a change to one has to be carried over to the other by hand.
  const Form left = shape({{11, 13, 1}, {6, 5}, {0, 0, 1}, {0, 12}, {4, 22}, {11, 27, 1}}),
             right = shape({{17, 13, 1}, {22, 5}, {27.4, 0, 1}, {27, 12}, {24, 21}, {17, 27, 1}});
  for (const Form& each : {left, right}) sketch.paint(each, wing);
  sketch.mark(left & ball(0, 0, 9), 2);
  sketch.mark(right & ball(28, 0, 9), 2);
  // The sign picks the side of the body's middle at x = 14: the left line runs from (8, 20) to (5,
  // 13), the right one from (20, 20) to (23, 13).
  for (int side : {-1, 1}) sketch.line({{14. + side * 6, 20}, {14. + side * 9, 13}}, 1);
  sketch.put(18, 7, R"(
 #####
#--++##
#######
#-+#
###)");
  sketch.paint(ball(14, 22, 6.5, 13), WHITE);
  sketch.paint(ball(13.5, 8, 6.5, 6.5), WHITE);
  sketch.mark(ball(13.5, 8, 6.5, 6.5) & ball(12, 5, 8, 6, -8), 3);
  sketch.put(16, 7, "##\n.#\n##");
  // Two lines one row apart make a strap of double thickness. The bag goes on after them and
  // covers their lower part.
  sketch.line({{9, 15}, {13, 20}, {19, 22}}, 3);
  sketch.line({{9, 16}, {13, 21}, {19, 23}}, 3);
  sketch.put(13, 21, R"(
########
#-+++++#
#+#++#+#
#++##++#
#+++++##
########)");
  return sketch.done();
}

// A dormouse's head around (x, y), with the dark mask that they all wear.
void dormouse(Sketch& sketch, double x, double y) {
  // Ears sit 9.5 to either side of x. For the call at (21, 12) that is 11.5 and 30.5. They are
  // painted before the head so that it hides their inner edges.
  for (int side : {-1, 1}) {
    sketch.paint(ball(x + side * 9.5, y - 6, 6, 6.5), GREY);
    sketch.mark(ball(x + side * 9.5, y - 5, 3.5, 4), 0);
  }
  // Skull and muzzle are joined into one form and painted once, which keeps them one piece. The
  // mask is made wider than the skull, 12 against 10.5, and then cut with the head, so it runs
  // from edge to edge.
  const Form head = ball(x, y, 10.5, 8) + ball(x - 1, y + 4, 6.5, 6);
  sketch.paint(head, GREY);
  sketch.mark(head & ball(x, y - 0.5, 12, 3), 2);
  sketch.mark(ball(x - 1, y + 6, 6, 3.5), 0);
}

// Uses fixed coordinates that suit the 32 by 32 back views. Callers run it first and then paint
// the sock or the boot over the lower edge of the head.
void dormouseFromBehind(Sketch& sketch) {
  sketch.paint(ball(4.5, 6, 5.5), GREY);
  sketch.paint(ball(23, 6, 5.5), GREY);
  sketch.paint(ball(14, 11, 9, 8.5), GREY);
}

Picture napsock() {
  Sketch sketch(40, 40);
  Form sock = shape({{12, 18, 1}, {30, 18, 1}, {30, 30}, {27, 37}, {22, 39.3, 1}, {8, 39.3, 1}, {3, 35}, {7, 29.5}, {12, 27}});
  sketch.paint(limb({{28, 33, 1}, {33, 35, 1.4}, {36, 31, 2.6}, {35, 28, 2}}), GREY);
  sketch.paint(sock, WHITE);
  // The toe is subtracted from the sock, so the stripes stay off it. The last three rows of the
  // pattern are blanks on purpose: they are the gaps between the stripes, and an editor that
  // strips trailing spaces would damage them.
  sketch.pattern(sock - box(0, 29, 9, 39), R"(
++++++++
++++++++
++++++++
        
        
        )",
                 0, 23);
  sketch.mark(sock & ball(2, 35, 7, 8), 2);
  sketch.put(25, 31, R"(
 # #
#####
 ###-
#####
 # #)");
  dormouse(sketch, 21, 12);
  // The empty rows are part of the layout. Removing one would pull everything below it up by a
  // row.
  sketch.put(13, 9, R"(

.   .    .   .
 ...      ...


     ###
      #
     # #)");
  // The cuff comes after the head and covers the chin, which puts the animal inside the sock. The
  // paws come after the cuff and hang over it, at x = 14.5 and 25.5.
  sketch.paint(box(11, 19, 31, 23), WHITE);
  sketch.pattern(box(12, 20, 30, 22), " -", 0, 0);
  for (int x : {13, 24}) sketch.paint(ball(x + 1.5, 19, 2.6, 2.2), GREY);
  return sketch.done();
}

Picture napsockBack() {
  Sketch sketch(32, 32);
  dormouseFromBehind(sketch);
  sketch.line({{14, 3}, {15, 6}, {13, 8}}, 2);
  const Form sock = shape({{4, 21, 1}, {24, 21, 1}, {25, 31.4, 1}, {3, 31.4, 1}});
  sketch.paint(sock, WHITE);
  sketch.mark(box(3, 24, 26, 26), 2);
  sketch.mark(box(3, 30, 26, 31), 2);
  sketch.paint(box(3, 16, 25, 21), WHITE);
  sketch.pattern(box(4, 17, 24, 20), " -", 0, 0);
  return sketch.done();
}

Picture bootnap() {
  Sketch sketch(48, 48);
  sketch.paint(limb({{38, 22, 2}, {45, 18, 3}, {44, 10, 3.4}}), GREY);
  // cap is built from boot within the same declaration; that works because declarators are
  // initialised from left to right. Its highlight below is cut with cap again, so it can't spill
  // onto the rest of the boot.
  Form boot = shape({{16, 23, 1}, {41, 23, 1}, {42, 44, 1}, {3, 44, 1}, {2.5, 37}, {7, 32}, {14, 30}, {16, 27}}),
       cap = boot & ball(3, 40, 10, 9.5);
  sketch.paint(boot, DARK);
  sketch.mark(cap, 1);
  sketch.mark(cap & ball(4, 35, 5, 2.5, -30), 0);
  sketch.line({{11, 32}, {13, 37}, {12, 43}}, 3);
  sketch.line({{23, 34}, {25, 39}, {24, 43}}, 3);
  sketch.line({{24, 41}, {33, 39}, {41, 40}}, 1);
  sketch.paint(box(2, 43, 43, 46), {0, 1, 2, 1, 1});
  sketch.pattern(box(3, 47, 42, 47), "###  ", 0, 0);
  sketch.put(11, 25, R"(
       .# #.
        ..
       .# #.
        ..
     .# #.
    . ..
   . # .
  .
 .
 .
.
..)");
  sketch.put(31, 30, R"(
########
#.-.-.-#
#-.-.-.#
#.-.-.-#
#-.-.-.#
#.-.-.-#
########)");
  dormouse(sketch, 28, 12);
  sketch.put(19, 10, R"(
#####    #####
 #..##    #..##
 #####    #####
  ###      ###
      ###
      ###
       #
    #  #  #
     ## ##)");
  // Three layers whose order matters: the rim covers the dormouse's chin, then both paws are
  // painted over the rim.
  sketch.paint(limb({{15, 23, 2.4}, {42, 23, 2.4}}), DARK);
  sketch.paint(limb({{17, 23, 2.6}, {15, 18, 2.4}, {20, 19, 2.2}}), GREY);
  sketch.paint(limb({{39, 23, 2.6}, {32, 23, 2.4}}), GREY);
  return sketch.done();
}

Picture bootnapBack() {
  Sketch sketch(32, 32);
  dormouseFromBehind(sketch);
  sketch.paint(limb({{5, 19, 2.2}, {1, 15, 2}}), GREY);
  sketch.paint(shape({{2, 20, 1}, {25, 20, 1}, {26, 31.4, 1}, {1, 31.4, 1}}), DARK);
  sketch.line({{14, 22}, {14, 31}}, 3);
  sketch.paint(limb({{2, 19.5, 2}, {25, 19.5, 2}}), DARK);
  sketch.paint(shape({{11, 15, 1}, {17, 15, 1}, {17, 26, 1}, {11, 26, 1}}), {0, 1, 1, 1, 1});
  sketch.put(13, 17, "###\n###\n\n\n# #\n\n# #");
  return sketch.done();
}

Picture bobbinch() {
  Sketch sketch(40, 40);
  Coat wood{0, 1, 2, 1, 1}, skin{0, 0, 1, 1, 2};
  sketch.paint(ball(24, 36, 13, 3.4), wood);
  sketch.paint(box(14, 14, 34, 33) + ball(24, 33, 10, 2.6), {1, 2, 2, 1, 1});
  // Each row moves the light band two columns to the right. After four rows it has moved eight,
  // the width of the pattern, so the winding continues without a jump.
  sketch.pattern(box(13, 13, 35, 36), R"(
--++++++
  --++++
    --++
      --)");
  sketch.paint(ball(24, 13, 13, 3.4), wood);
  sketch.paint(ball(24, 11.5, 13, 3.4), {0, 0, 1, 1, 1});
  sketch.paint(ball(24, 11.5, 2.6, 1), {3, 3, 3});
  // The worm comes around from behind, and up.
  sketch.paint(limb({{35, 21, 2.6}, {32, 25, 3.2}, {22, 27, 3.6}, {12, 25, 3.8}, {7, 19, 3.8}, {8, 12, 4}}), skin);
  // pair holds ints here, and braces refuse to narrow an int variable to double, hence the casts.
  // The second point needs none, since 1. and 5. already make it a double. The first line runs
  // from (33, 22) to (32, 27).
  for (auto [x, y] : {std::pair{33, 22}, {27, 23}, {21, 24}, {15, 23}}) sketch.line({{double(x), double(y)}, {x - 1., y + 5.}}, 1);
  sketch.line({{7, 24}, {12, 21}}, 1);
  sketch.line({{4, 18}, {10, 17}}, 1);
  sketch.paint(ball(9, 8, 8, 7.5), skin);
  sketch.put(2, 3, R"(
  ##   ##
 #..# #..##
 #.## #.###
 #### #####
  ##   ###

-    ##   -)");
  // The thread comes last, so it hangs in front of both the worm and the spool.
  sketch.line({{7, 11}, {3, 15}, {2, 22}, {6, 28}, {3, 34}, {9, 38}}, 3);
  return sketch.done();
}

Picture bobbinchBack() {
  Sketch sketch(32, 32);
  const Coat wood{0, 1, 2, 1, 1}, skin{0, 0, 1, 1, 2};
  sketch.paint(box(3, 15, 20, 31), {1, 2, 2, 1, 1});
  sketch.pattern(box(3, 15, 20, 31), "--++++++\n  --++++\n    --++\n      --");
  sketch.paint(ball(11.5, 14, 11, 3.2), wood);
  sketch.paint(ball(11.5, 12.5, 11, 3.2), {0, 0, 1, 1, 1});
  sketch.paint(ball(11.5, 12.5, 2.4, 0.9), {3, 3, 3});
  sketch.paint(limb({{0, 22, 2.6}, {8, 26, 3.2}, {17, 25, 3.4}, {22, 19, 3.4}, {20, 11, 3.4}}), skin);
  for (auto [x, y] : {std::pair{6, 23}, {12, 24}}) sketch.line({{double(x), double(y)}, {x + 1., y + 4.}}, 1);
  sketch.line({{17, 23}, {19, 27}}, 1);
  sketch.line({{19, 18}, {24, 20}}, 1);
  sketch.paint(ball(19.5, 7, 7, 6.5), skin);
  sketch.put(24, 4, "##\n.#\n##\n##");
  sketch.line({{26, 10}, {25, 15}, {27, 20}}, 3);
  return sketch.done();
}

Picture quiltoth() {
  Sketch sketch(56, 56);
  // Left wings only. The right ones are reflections about 27.5, the middle of columns 0 to 55,
  // which sends x to 55 - x.
  Form upper = shape({{26, 24, 1}, {17, 10}, {4, 4}, {1, 14}, {5, 27}, {14, 32}, {25, 31, 1}}),
       lower = shape({{26, 30, 1}, {14, 30}, {6, 36}, {7, 47}, {15, 52}, {22, 46}, {27, 38, 1}});
  struct Patch {
    Form where;
    std::string_view rows;
  };
  // One piece of cloth per quarter of a wing, described for the left side. The boxes of a wing
  // meet without sharing a column or a row, for example 0 to 12 and 13 to 27, and the seams drawn
  // later run along those joints.
  const Patch patches[] = {
      {upper & box(0, 0, 12, 16), "-   \n    \n  - \n    "},
      {upper & box(13, 0, 27, 16), "++  \n++  \n  ++\n  ++"},
      {upper & box(0, 17, 12, 33), "+ \n+ "},
      {upper & box(13, 17, 27, 33), "------\n--..--\n-....-\n--..--"},
      {lower & box(0, 30, 14, 41), "++\n++\n  \n  "},
      {lower & box(15, 30, 27, 41), "  -  \n -+- \n  -  \n     "},
      {lower & box(0, 42, 14, 55), "--\n--"},
      {lower & box(15, 42, 27, 55), "+   \n    \n  + \n    "},
  };
  // Lower wings come first so that the upper pair overlaps them. The list holds copies of the
  // forms, which live until the loop ends.
  for (const Form& wing : {lower, lower.mirrored(27.5), upper, upper.mirrored(27.5)}) {
    sketch.paint(wing, WHITE);
    for (const Patch& patch : patches) {
      // Tells the sides apart by position: left wings begin near x 1 and 6, mirrored ones near 28
      // and 29, so 20 lies between. Moving the wings a lot would need another limit.
      bool right = wing.bounds().left > 20;
      sketch.pattern((right ? patch.where.mirrored(27.5) : patch.where) & wing, patch.rows);
    }
  }
  for (const Dots& seam : {Dots{{13, 3, 0.6}, {12, 17, 0.6}, {13, 34, 0.6}},
                           {{0, 17, 0.6}, {12, 16, 0.6}, {26, 18, 0.6}},
                           {{15, 31, 0.6}, {14, 41, 0.6}, {15, 54, 0.6}},
                           {{4, 41, 0.6}, {15, 42, 0.6}, {26, 41, 0.6}}}) {
    sketch.mark(limb(seam), 3);
    sketch.mark(limb(seam).mirrored(27.5), 3);
  }
  sketch.paint(ball(27.5, 37, 5.5, 13), GREY);
  for (double y : {36., 40., 44.}) sketch.mark(limb({{23, y, 0.5}, {27.5, y + 1, 0.5}, {32, y, 0.5}}), 2);
  const Picture feeler = drawn(R"(
  ####
 #   ##
# # # ##
  # # ##
 # # # ##
   # # ##
    # # ##
       ###)");
  // The feeler is 10 columns wide and fills 14 to 23. Its mirror image belongs at 55 - 23 = 32, so
  // changing the width or the first position changes the second too. The head is painted
  // afterwards and covers their roots.
  sketch.picture.paste(feeler, 14, 1, true);
  sketch.picture.paste(feeler.mirrored(), 32, 1, true);
  sketch.paint(ball(27.5, 15, 8.5, 7.5), GREY);
  sketch.paint(ball(20.5, 25, 4, 4) + ball(34.5, 25, 4, 4) + ball(27.5, 26.5, 6, 5), WHITE);
  sketch.put(20, 12, R"(
 ####    ####
##..##  ##..##
##.###  ##.###
######  ######
 ####    ####

     #  #
      ##)");
  return sketch.done();
}

Picture quiltothBack() {
  Sketch sketch(32, 32);
  const Form upper = shape({{14, 15, 1}, {9, 6}, {1, 2}, {0, 10}, {2, 18}, {8, 22}, {14, 21, 1}}),
             lower = shape({{14, 20, 1}, {6, 21}, {2, 27}, {5, 34}, {14, 34, 1}}), inner = box(7, 0, 14, 40);
  for (bool mirror : {false, true}) {
    // Everything below is described for the left half and passed through side, which reflects it
    // about 13.5 on the second round. A form that skips side would be drawn twice in the same
    // place.
    auto side = [&](const Form& form) { return mirror ? form.mirrored(13.5) : form; };
    sketch.paint(side(lower), WHITE);
    sketch.pattern(side(lower - inner), "++\n++\n  \n  ");
    sketch.mark(side(lower & inner), 1);
    sketch.paint(side(upper), WHITE);
    sketch.pattern(side((upper - inner) & box(0, 0, 14, 11)), "-  \n   \n  -\n   ");
    sketch.pattern(side((upper - inner) & box(0, 12, 14, 31)), "+ ");
    sketch.pattern(side(upper & inner), "++  \n++  \n  ++\n  ++");
    for (const Form& seam : {limb({{7, 0, 0.6}, {6, 22, 0.6}}), limb({{8, 22, 0.6}, {8, 34, 0.6}}), limb({{0, 12, 0.6}, {7, 11, 0.6}})})
      sketch.mark(side(seam), 3);
  }
  // The two feelers lean 36 to either side of -90: -126 from x = 11.5 and -54 from x = 15.5.
  for (double side : {-1., 1.}) sketch.paint(leaf(13.5 + side * 2, 8, -90 + side * 36, 9, 2.4), WHITE);
  sketch.paint(ball(13.5, 25, 3.6, 10), GREY);
  sketch.paint(ball(13.5, 10, 5, 4.6), GREY);
  sketch.paint(ball(13.5, 16, 5.6, 3.6), WHITE);
  return sketch.done();
}

// Front and back stand next to each other for every creature. The functions are stored, not
// called, and the array is constant, so it is ready before any code runs.
constexpr Drawing MEADOW_DRAWINGS[] = {
    {"battle/front/dez_007", lettern},     {"battle/back/dez_007", letternBack}, {"battle/front/dez_008", albapost},
    {"battle/back/dez_008", albapostBack}, {"battle/front/dez_009", napsock},    {"battle/back/dez_009", napsockBack},
    {"battle/front/dez_010", bootnap},     {"battle/back/dez_010", bootnapBack}, {"battle/front/dez_011", bobbinch},
    {"battle/back/dez_011", bobbinchBack}, {"battle/front/dez_012", quiltoth},   {"battle/back/dez_012", quiltothBack},
};

}  // namespace

// The span refers to an array with static lifetime, so callers may keep it.
std::span<const Drawing> meadowDrawings() { return MEADOW_DRAWINGS; }

}  // namespace practice
