/*
 * Draws thirteen pictures: front and back views of six creatures, and one front view of a shape in
 * fog. Every function fills its own Sketch, mostly from back to front, and returns the result of
 * done(). Speckles, moss and flowers are constant text shared by several pictures, so an edit to
 * one of them shows up in each picture that uses it. The table at the end ties names to functions,
 * and the accessor returns a view of it without drawing anything.
 */
#include "practice/art/draw_lists.hpp"
#include "practice/art/pen.hpp"

namespace practice {
namespace {

// Sparse speckles for stone. The blanks at the ends of the rows and the blank rows count, because
// they set the distance between speckles; keep every row at the same width.
constexpr std::string_view SPECKS = R"(
    +            
            -    
                 
                 
  -      +       
 -               
               + 
      -          
                 
           -     
   +             )";
constexpr std::string_view MOSS = R"(
 # # ##  # #
#+#+#++##+#+#
 #+++-++++++#
  ##++##+##)";

Picture cobbload() {
  Sketch sketch(40, 40);
  // The order left, right, low matters: the big lower stone is painted last and overlaps the
  // bottoms of the two upper ones. Moss then covers the place where the three meet.
  const Form left = ball(10.5, 16, 9.5, 9), right = ball(28.5, 14.5, 10, 9.5), low = ball(19.5, 29, 18.5, 9.5);
  for (const Form& stone : {left, right, low}) {
    sketch.paint(stone, STONE);
    sketch.pattern(stone, SPECKS);
  }
  sketch.put(12, 19, MOSS);
  sketch.put(5, 11, R"(
 #######
#+++++++#
#########
 #.###.#
  #####)");
  sketch.put(22, 9, R"(
 ########
#++++++++#
##########
 #.####.#
  ######)");
  sketch.line({{3, 28}, {10, 31}, {20, 30}, {30, 31}, {35, 27}}, 3);
  sketch.put(2, 36, R"(
 ####         ####
#.-+#        #.-++#
#######     #########)");
  return sketch.done();
}

Picture cobbloadBack() {
  Sketch sketch(32, 32);
  // The pattern is shifted by 4 and 2 here, so the speckles fall differently than they would
  // without an offset.
  for (const Form& stone : {ball(7, 8, 6.5, 6.5), ball(20, 7.5, 7, 7), ball(13.5, 24, 14.5, 12)}) {
    sketch.paint(stone, STONE);
    sketch.pattern(stone, SPECKS, 4, 2);
  }
  sketch.put(5, 11, MOSS);
  sketch.put(15, 24, "# # #\n+#+#+#\n##+##");
  return sketch.done();
}

Picture cathetoad() {
  Sketch sketch(56, 56);
  // The hill is the farthest layer. The church stands on its top edge at row 17, the path runs
  // down it, and the three stones of the toad are painted over its left side.
  const Form hill = shape({{16, 34, 1}, {26, 22}, {33, 17}, {44, 17}, {49, 26}, {53, 40}, {55.4, 55.4, 1}, {14, 55.4, 1}});
  sketch.paint(hill, STONE);
  sketch.pattern(hill, SPECKS);
  sketch.put(32, 0, R"(
      #
     ###
      #
     #.#
    #.-+#
    #.-+#
   #.--++#
   #.#-#+#
   #.#-#+#
   #.--++#####
   #.--++#+++##
   #.--++#++++##
   #.##++#######
   #.##++#.##.-#
   #.--++#.##.-#
   #.--++#.--.-#
  ###############)");
  // Each step of the path is the same three characters. Only the first pair is spelled out, and
  // the remaining braces take their type from it.
  for (auto [x, y] :
       {std::pair{39, 18}, {43, 20}, {46, 23}, {45, 27}, {42, 30}, {42, 34}, {45, 37}, {49, 40}, {50, 45}, {47, 49}, {48, 53}})
    sketch.put(x, y, "..+");
  // Same order as in cobbload: the lower stone closes over the two upper ones, and the moss and
  // the eyes follow once all three are down.
  const Form left = ball(9, 31, 9, 8.5), right = ball(26, 29, 10, 9.5), low = ball(19, 43, 19, 11.5);
  for (const Form& stone : {left, right, low}) {
    sketch.paint(stone, STONE);
    sketch.pattern(stone, SPECKS, 5, 3);
  }
  sketch.put(9, 33, R"(
 # # ##  #  # #
#+#+#++##+##+#+#
 #+++-+++-+++++#
  ##++###++###+#
    ##    ##  #)");
  sketch.put(2, 27, R"(
  #######
 #+++++++#
#+++++++++#
###########
 #.####.##
  #######)");
  sketch.put(19, 24, R"(
   ########
  #++++++++#
 #++++++++++#
#++++++++++++#
##############
 #..####..###
  ##########)");
  // The mouth is one line in tone 3 with a second in tone 2 just beneath it, which gives the lip a
  // shadow.
  sketch.line({{1, 42}, {7, 47}, {18, 46}, {30, 47}, {37, 41}}, 3);
  sketch.line({{2, 44}, {8, 48}, {18, 47}, {30, 48}, {35, 45}}, 2);
  // The feet end at 55.4, at the bottom of the canvas, whose last row is 55. The short lines that
  // divide the toes lie inside them: 4 and 8 in the left foot, 32 and 37 in the right.
  sketch.paint(shape({{0, 55.4, 1}, {1, 51}, {6, 50}, {12, 52}, {14, 55.4, 1}}), STONE);
  sketch.paint(shape({{26, 55.4, 1}, {28, 50}, {35, 49}, {42, 51}, {44, 55.4, 1}}), STONE);
  for (double x : {4., 8., 32., 37.}) sketch.line({{x, 53}, {x, 55}}, 3);
  return sketch.done();
}

Picture cathetoadBack() {
  Sketch sketch(32, 32);
  // This ball precedes the hill, which hides its lower left part.
  sketch.paint(ball(21, 13, 6.5, 6), STONE);
  const Form hill = shape({{0, 31.4, 1}, {0, 20}, {6, 12}, {12, 10}, {19, 15}, {26, 23}, {28, 31.4, 1}});
  sketch.paint(hill, STONE);
  sketch.pattern(hill, SPECKS, 6, 1);
  sketch.put(4, 0, R"(
   ##
   #-#
  #.-+#
  #.#+####
 #..-+#++##
 #.#-+#++++#
 #.#-+######
 #..-+#.#.+#
 #..-+#.#.+#
############)");
  for (auto [x, y] : {std::pair{12, 12}, {14, 15}, {12, 18}, {9, 21}, {11, 24}, {14, 27}}) sketch.put(x, y, "..+");
  return sketch.done();
}

Picture lamperon() {
  Sketch sketch(56, 56);
  const Coat iron{1, 2, 3, 1, 1}, plume{0, 1, 2, 1, 2};
  // Light falls from the lantern as four dashed rays. x is where a ray crosses row 24: 3, 8, 13
  // and 18, which is 7.5 or 2.5 to either side of the lantern's middle at 10.5.
  for (int i = 0; i < 4; ++i) {
    double x = 3 + i * 5;
    // Both ends of a dash are on the same ray from (10.5, 8), since the second uses y + 3 - 8 = y
    // - 5. For x = 3 and y = 20 the dash runs from about (4.9, 20) to (3.5, 23). Steps of 6 leave
    // a gap of 3. The outer left ray leaves the canvas further down (about x = -6.4 at y = 44), so
    // line has to accept points outside.
    for (double y = 20; y < 50; y += 6) sketch.line({{10.5 + (x - 10.5) * (y - 8) / 16, y}, {10.5 + (x - 10.5) * (y - 5) / 16, y + 3}}, 1);
  }
  sketch.put(32, 49, R"(
    ###
    #+#
   #-++#
  #-+++##
 #-+++++##
###########)");
  sketch.paint(limb({{37, 36, 1.4}, {37, 49, 1.4}}), iron);
  sketch.paint(limb({{41, 36, 1.4}, {46, 42, 1.4}, {39, 45, 1.2}}), iron);
  sketch.paint(shape({{27, 30}, {32, 23}, {42, 23}, {50, 30}, {55, 40, 1}, {46, 38}, {36, 39}}), plume);
  sketch.line({{38, 27}, {46, 31}, {53, 38}}, 3);
  sketch.line({{34, 31}, {42, 35}, {49, 38}}, 3);
  sketch.line({{12, 4}, {15, 1}, {22, 1}, {28, 5}, {30, 10}}, 3);
  sketch.line({{12, 5}, {16, 2}, {22, 2}, {27, 6}, {30, 12}}, 3);
  sketch.paint(limb({{32, 29, 4.5}, {25, 25, 3.4}, {24, 19, 2.8}, {29, 14, 2.8}, {28, 9, 3}}), plume);
  // The beak goes before the head, which then covers its broad end.
  sketch.paint(shape({{21, 8, 1}, {25, 13, 1}, {13, 24, 1}}), {0, 1, 2, 1, 1});
  sketch.paint(ball(26.5, 9, 5.5, 5), plume);
  sketch.put(21, 6, R"(
 ###
#..##
#.###
#####
 ###)");
  // The lantern is put last, over the tip of the beak, and it has to stay around x = 10.5 for the
  // rays above to start from it.
  sketch.put(6, 5, R"(
    ###
   #-++#
  #--+++#
 #########
 #...-..+#
 #..-+-.+#
 #..+#+.+#
 #..-+-.+#
  #.....#
  #######
    ###)");
  return sketch.done();
}

Picture lamperonBack() {
  Sketch sketch(32, 32);
  const Coat plume{0, 1, 2, 1, 2};
  // The outer rays spread and the middle one stays upright: 17 goes to 15.5, 22 stays, 27 goes to
  // 28.5.
  for (int x : {17, 22, 27}) sketch.line({{double(x), 15}, {double(x) + (x - 22) * 0.3, 19}}, 1);
  sketch.line({{9, 5}, {12, 1}, {18, 0}, {22, 2}}, 3);
  sketch.paint(shape({{0, 31.4, 1}, {1, 24}, {8, 19}, {18, 22}, {22, 31.4, 1}}), plume);
  sketch.line({{5, 23}, {6, 27}, {4, 31}}, 3);
  sketch.line({{12, 22}, {14, 27}, {12, 31}}, 3);
  sketch.paint(limb({{13, 26, 3.6}, {17, 21, 2.8}, {14, 15, 2.4}, {11, 10, 2.4}, {12, 7, 2.6}}), plume);
  sketch.paint(shape({{14, 5, 1}, {14, 9, 1}, {21, 15, 1}}), {0, 1, 2, 1, 1});
  sketch.paint(ball(11.5, 6.5, 4.5, 4), plume);
  sketch.put(18, 2, R"(
   ###
  #-++#
 #######
 #..-.+#
 #.-+.+#
 #.+#.+#
 #..-.+#
  #####
   ###)");
  return sketch.done();
}

Picture peggeist() {
  Sketch sketch(48, 48);
  const Form cloth = shape(
      {{8, 8, 1}, {23, 11}, {39, 8, 1}, {40, 22}, {43, 40, 1}, {37, 44}, {30, 41}, {23, 45}, {16, 42}, {10, 46}, {4, 41, 1}, {7, 24}});
  // The washing line is drawn before the cloth, which hides the middle of it. The pegs come later
  // and lie over both.
  sketch.line({{0, 4}, {12, 7}, {23, 8}, {35, 7}, {47, 4}}, 3);
  sketch.paint(cloth, {0, 0, 1, 1, 4});
  sketch.line({{13, 30}, {12, 37}, {10, 44}}, 1);
  sketch.line({{24, 33}, {24, 39}, {23, 44}}, 1);
  sketch.line({{33, 32}, {35, 38}, {37, 43}}, 2);
  sketch.line({{6, 38}, {10, 42}, {16, 39}, {23, 42}, {30, 38}, {37, 41}, {42, 37}}, 1);
  for (int x : {9, 34})
    sketch.put(x, 1, R"(
 ####
#.-+#
#.-+#
#.#+#
##.+#
#.-+#
#.#+#
#.#+#
#.#+#
 # #)");
  // It looks aside.
  sketch.put(12, 18, R"(
  ####       ####
 #..###     #..###
 #..###     #..###
 ######     ######
 ######     ######
  ####       ####

- - -    #    - - -
 - -    ###    - -)");
  // A corner that it holds before its mouth.
  sketch.paint(shape({{7, 27}, {14, 27}, {19, 30, 1}, {15, 34}, {6, 35}}), {0, 0, 1, 1, 1});
  return sketch.done();
}

Picture peggeistBack() {
  Sketch sketch(32, 32);
  sketch.line({{0, 3}, {13, 6}, {31, 2}}, 3);
  // A corner of it waves.
  sketch.paint(shape({{22, 15, 1}, {27, 9}, {27.4, 14}, {25, 21, 1}}), WHITE);
  // Painted after the waving corner, so the cloth covers the place where that corner is attached.
  sketch.paint(shape({{3, 6, 1}, {13, 8}, {23, 6, 1}, {25, 20}, {26, 31.4, 1}, {0, 31.4, 1}, {2, 18}}), {0, 0, 1, 1, 3});
  sketch.line({{4, 11}, {13, 13}, {22, 11}}, 1);
  sketch.line({{9, 21}, {8, 26}, {5, 31}}, 1);
  sketch.line({{18, 22}, {19, 27}, {21, 31}}, 2);
  sketch.put(9, 15, " ++ ++\n+--+--+\n+-----+\n +---+\n  +-+\n   +");
  for (int x : {4, 19})
    sketch.put(x, 0, R"(
#.+#
#.+#
#.+#
#.#+#
##.+#
#.#+#
#.#+#
#.#+#
 # #)");
  return sketch.done();
}

// The flowers painted on both creatures of the tea set.
constexpr std::string_view POSY = R"(
    ++  ++
   +--++--+
   +--++--+
 ++ ++..++ ++
+--++.##.++--+
+--++.##.++--+
 ++ ++..++ ++
   +--++--+
   +--++--+
    ++  ++)";

Picture teacuppy() {
  Sketch sketch(40, 40);
  // The handle goes first, and the cup then hides both of its ends.
  sketch.paint(limb({{31, 23, 1.7}, {37, 24, 1.7}, {36, 31, 1.7}, {29, 32, 1.7}}), WHITE);
  sketch.paint(shape({{13, 8, 1}, {17, 1}, {26, 2, 1}, {25, 9, 1}}), DARK);
  sketch.line({{19, 2}, {17, 6}}, 3);
  sketch.line({{22, 2}, {21, 6}}, 3);
  sketch.paint(ball(17.5, 14, 12.5, 10), GREY);
  sketch.mark(ball(14, 18, 8, 5), 0);
  sketch.put(7, 9, R"(
 ####       ####
#..###     #..###
#..###     #..###
######     ######
######     ######
 ####  ##   ####
      #..#
       ##)");
  // The cup comes after the face, so the creature sits in it and its lower half disappears. The
  // foot is painted between the two: it starts at row 37, slightly above the cup's lower edge at
  // 37.4, so no gap can open.
  const Form cup = shape({{3, 20, 1}, {33, 20, 1}, {31, 30}, {24, 37.4, 1}, {12, 37.4, 1}, {5, 30}});
  sketch.paint(box(11, 37, 25, 39), {0, 0, 1});
  sketch.paint(cup, WHITE);
  // POSY is 14 columns by 10 rows. Four pictures use it, each with its own position, so a change
  // of size means moving all four.
  sketch.put(11, 25, POSY);
  sketch.put(3, 19, R"(
#############   ##############
..............##.............-#
###############################)");
  // Paws come after the rim so that they grip it. x is an int, and adding 1. or 3.5 makes the
  // coordinates doubles, as the braces require.
  for (int x : {4, 24}) sketch.paint(limb({{x + 1., 18, 2}, {x + 3.5, 22, 2.4}}), GREY);
  return sketch.done();
}

Picture teacuppyBack() {
  Sketch sketch(32, 32);
  sketch.paint(limb({{3, 19, 1.6}, {1, 23, 1.6}, {5, 28, 1.6}}), WHITE);
  sketch.paint(ball(15.5, 10, 9, 8.5), GREY);
  sketch.paint(shape({{9, 12, 1}, {7, 3}, {10, 0}, {15, 3, 1}, {16, 12, 1}}), DARK);
  sketch.line({{10, 3}, {12, 10}}, 3);
  sketch.line({{13, 4}, {14, 10}}, 3);
  sketch.put(21, 8, R"(
 ##
#.##
####
 ##)");
  sketch.paint(shape({{3, 16, 1}, {27, 16, 1}, {26, 25}, {22, 31.4, 1}, {8, 31.4, 1}, {4, 25}}), WHITE);
  sketch.put(9, 20, POSY);
  sketch.put(3, 15, R"(
############## ##########
#.............#.........-#
##########################)");
  return sketch.done();
}

Picture sauceray() {
  Sketch sketch(56, 56);
  sketch.paint(limb({{38, 26, 2}, {48, 22, 1.4}, {49, 14, 1.4}}), WHITE);
  sketch.paint(ball(49.5, 7, 4.5, 6.5, 8), WHITE);
  sketch.mark(ball(50, 7.5, 2.5, 4.2, 8), 1);
  const Form plate = shape({{0, 31, 1}, {12, 24}, {27, 21}, {43, 24}, {55, 31, 1}, {45, 40}, {34, 46}, {27, 47}, {21, 46}, {10, 40}});
  sketch.paint(plate, WHITE);
  // A thin ring: the inner ellipse is smaller by 1.2 across and 1.1 down, and that difference is
  // what stays visible. Shrinking both by the same factor instead would make the ring uneven.
  sketch.mark(ball(27.5, 33.5, 21, 10.5) - ball(27.5, 33.5, 19.8, 9.4), 2);
  // Six dots, three on each side of 27.5. The test on y picks out the pair at 33.5, which gets
  // tone 2; those at 29 and 37.5 get tone 1.
  for (int side : {-1, 1})
    for (auto [x, y] : {std::pair{14.5, 33.5}, {12, 29}, {10, 37.5}}) sketch.mark(ball(27.5 + side * x, y, 1.5), y > 33 && y < 34 ? 2 : 1);
  sketch.put(21, 25, POSY);
  for (int x : {16, 33}) {
    sketch.paint(ball(x + 2.5, 38, 4.5, 4.5), WHITE);
    sketch.put(x, 36, R"(
 ####
#..###
#..###
######
 ####)");
  }
  sketch.line({{24, 42}, {27.5, 43}, {31, 42}}, 3);
  return sketch.done();
}

Picture saucerayBack() {
  Sketch sketch(32, 32);
  const Form plate = shape({{0, 17, 1}, {7, 12}, {15, 10}, {23, 12}, {31, 16, 1}, {26, 24}, {20, 29}, {14, 31}, {7, 28}});
  sketch.paint(plate, WHITE);
  sketch.mark(ball(15, 20, 12, 8) - ball(15, 20, 10.8, 6.9), 2);
  sketch.put(9, 15, POSY);
  for (int x : {9, 18}) sketch.paint(ball(x + 1.5, 10.5, 2.8, 2.8), {0, 0, 2});
  // Seen from behind, the tail is nearer than the plate, so it is painted after it. The front view
  // does the opposite.
  sketch.paint(limb({{13, 31, 1.4}, {6, 25, 1.3}, {3, 14, 1.3}, {4, 8, 1.2}}), WHITE);
  sketch.paint(ball(4.5, 5, 3.4, 4.6, 8), WHITE);
  sketch.mark(ball(4.8, 5.2, 1.6, 2.6, 8), 1);
  return sketch.done();
}

// A creature that has not been identified yet: fog.
Picture somebody() {
  Sketch sketch(56, 56);
  // Builds the same cloud of seven balls with every radius reduced by less, which gives nested
  // outlines. The smallest radius is 8, so less has to stay below that; the largest value used is
  // 5, which leaves 3.
  auto fog = [](double less) {
    return ball(27, 24, 16 - less) + ball(14, 36, 11 - less) + ball(41, 34, 11 - less) + ball(24, 43, 11 - less) + ball(38, 45, 8 - less) +
           ball(36, 13, 9 - less) + ball(15, 20, 9 - less);
  };
  const Coat mist{1, 1, 2, 1, 3, 1};
  // The fog thickens inwards: the full cloud, a checkerboard 2.5 further in, an even tone 5 in,
  // then a checkerboard ellipse and a plain one in tone 3 inside it. The checkerboards soften the
  // step between two tones. Each layer covers the middle of the one before, so the order can't be
  // changed.
  sketch.paint(fog(0), mist);
  sketch.pattern(fog(2.5), "+-\n-+");
  sketch.mark(fog(5), 2);
  sketch.pattern(ball(27, 29, 14.5, 16), "+#\n#+");
  sketch.mark(ball(27, 29, 12, 13.5), 3);
  sketch.put(17, 23, R"(
 ...
.....      ....
.....     ......
.....     ......
 ...       ....)");
  return sketch.done();
}

// Six creatures with a front and a back entry each. The last name has a front view and no partner,
// so code that looks for a back view of it in this table finds none.
constexpr Drawing ODD_DRAWINGS[] = {
    {"battle/front/dez_013", cobbload},     {"battle/back/dez_013", cobbloadBack}, {"battle/front/dez_014", cathetoad},
    {"battle/back/dez_014", cathetoadBack}, {"battle/front/dez_015", lamperon},    {"battle/back/dez_015", lamperonBack},
    {"battle/front/dez_016", peggeist},     {"battle/back/dez_016", peggeistBack}, {"battle/front/dez_017", teacuppy},
    {"battle/back/dez_017", teacuppyBack},  {"battle/front/dez_018", sauceray},    {"battle/back/dez_018", saucerayBack},
    {"battle/front/ghost", somebody},
};

}  // namespace

// Refers to the constant array above, which lives as long as the program. Nothing is copied.
std::span<const Drawing> oddDrawings() { return ODD_DRAWINGS; }

}  // namespace practice
