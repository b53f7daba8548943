/*
 * Describes the creatures that only this generation has and draws them from simple shapes.
 * allCreatures puts their texts behind those of the shared creatures, while gen3CreatureArt turns
 * the table ART, one drawing function for each picture, into artwork. Each function paints from
 * back to front, so the order of its calls decides what is hidden. Two kinds of creature stand
 * outside that table because they have several looks: weatherCreature makes one picture for each
 * hat, and letterCreature builds its picture from a glyph of the font.
 */
#include "practice/gen3/new_creatures.hpp"

#include "practice/art/pen.hpp"
#include "practice/brush.hpp"

namespace practice::gen3 {
namespace {

// The first number is the one that the names in ART use; the number inside the braces may differ,
// as with LETTERKIN, 288 outside and 263 inside. HATTERCAST, 385, is the only row without an entry
// in ART, since weatherCreature draws it. A bar parts each description in two.
constexpr Gen3Creature STRANGERS[] = {
    {43,
     {43, "", "CRESSPOT", "ball", "GRASS, POISON", "WINDOWSILL", 1, 9,
      "Somebody watered it and forgot about it.|It has been on television. It asks every visitor whether he saw it."}},
    {172,
     {172, "", "PARCELET", "ball", "NORMAL", "PARCEL", 3, 20,
      "It arrives a day early and waits on the mat.|Whoever shakes it is asked politely to stop."}},
    {288,
     {263, "", "LETTERKIN", "ball", "NORMAL", "ENVELOPE", 4, 1,
      "It has been forwarded so often that it knows every street.|Nobody has read it yet."}},
    {290,
     {265, "", "KNOTTLE", "bug", "BUG", "KNOT", 3, 24,
      "A piece of string that could not decide which way to go.|It will. One morning it simply knows."}},
    {291,
     {266, "", "BOWTINE", "bug", "BUG, FLYING", "BOW", 8, 71, "It always looks as if it were going to a party.|It is. It is the party."}},
    {293,
     {268, "", "TANGLOTH", "bug", "BUG, DARK", "TANGLE", 9, 118,
      "Headphones, kites and washing lines fear it.|It only wants to hold hands."}},
    {301,
     {290, "", "TICKADA", "bug", "BUG, STEEL", "CLOCKWORK", 4, 55,
      "Somebody wound it up and put it down. It has been digging since.|The key turns by itself on warm days."}},
    {302,
     {291, "", "WHIRRADA", "bug", "BUG, FLYING", "WHIRRING", 8, 120,
      "Faster than one can say it.|It left something behind. It knows what, but not where."}},
    {303,
     {292, "", "HUSKADA", "bug", "BUG, GHOST", "EMPTY", 8, 12,
      "An empty case with the key still in the back.|Do not turn it. It has just dropped off."}},
    {308,
     {327, "", "DOTTLE", "bear", "NORMAL", "DOMINO", 11, 50,
      "No two have the same spots. They compare them all day.|Where one falls over, the rest follow."}},
    {315,
     {300, "", "TEASPUN", "ball", "NORMAL", "TEASPOON", 6, 3,
      "It stirs things up and is gone before they settle.|There is always one missing from the drawer. This is it."}},
    {329,
     {350, "", "BALLERAY", "fish", "WATER", "ENCORE", 22, 620,
      "It practised the one trick until people stopped laughing.|Now they throw flowers. It catches every one."}},
    {350,
     {298, "", "DAMPLET", "ball", "WATER", "DEW", 1, 2,
      "The first drop of the morning. It is in no hurry.|It has never met the afternoon."}},
    {358,
     {333, "", "BOBBALOON", "bird", "NORMAL, FLYING", "BALLOON", 4, 1,
      "It came off a child's wrist and has seen the world since.|It would go back, if somebody held the string."}},
    {360,
     {360, "", "COSYLET", "ball", "PSYCHIC_TYPE", "TEA COSY", 4, 90,
      "It sits on the teapot and thinks warm thoughts.|Some of them are its own."}},
    {373,
     {366, "", "SEWCLAM", "shell", "WATER", "WORKBOX", 4, 525,
      "It keeps needles, buttons and its opinion shut away.|Open it gently. It pricks."}},
    {374,
     {367, "", "NEEDLEEL", "fish", "WATER, STEEL", "NEEDLE", 17, 270,
      "It mends nets before the fishermen are up.|The holes it leaves in are for friends."}},
    {375, {368, "", "TRIMERMA", "fish", "WATER", "TRIMMINGS", 18, 226, "It hems the tide twice a day.|Foam is what is left over."}},
    {385,
     {351, "", "HATTERCAST", "ghost", "NORMAL", "FORECAST", 3, 8,
      "It puts on a hat, and an hour later the weather agrees.|On still days it wears none and waits."}},
    {386,
     {313, "", "WICKET", "bug", "BUG", "CANDLE", 7, 177,
      "It draws slow circles in the dark until somebody answers.|It has very good handwriting."}},
    {387,
     {314, "", "FLICKA", "bug", "BUG", "TAPER", 6, 177, "It answers. It always answers.|The conversation has been going on for years."}},
    {407,
     {380, "", "PARASOLA", "bird", "DRAGON, FIRE", "PARASOL", 14, 400,
      "Where it opens, there is a summer afternoon underneath.|It would like her brother to stop dripping."}},
    {408,
     {381, "", "UMBRELLO", "bird", "DRAGON, WATER", "UMBRELLA", 20, 600,
      "It is never there when it rains. It is the rain that is never there without it.|It would like his sister to stop glaring."}},
    {410,
     {386, "", "PERHAPSO", "ghost", "PSYCHIC_TYPE", "PERHAPS", 17, 608,
      "You are sure you know it from somewhere.|So is it. It tries on faces until one of you remembers."}},
};

constexpr Coat PLAIN_COAT{0, 1, 2, 2, 3};

void eyes(Pen& pen, int left, int right, int y) {
  pen.face(left, y, SMALL_EYE);
  pen.face(right, y, SMALL_EYE);
}
// For canvases 56 wide: 20 and 36 lie equally far from the middle, 28, and the angles 215 and 325
// mirror each other, as they add up to 540. Call this before painting the body, which then covers
// the roots.
void wings(Pen& pen, double y, double length, const Coat& coat) {
  pen.paint(leaf(20, y, 215, length, length * 0.6), coat);
  pen.paint(leaf(36, y, 325, length, length * 0.6), coat);
}

// The two lines come last because they cross the finished body; painted earlier, they would vanish
// under it.
void knottle(Pen& pen) {
  pen.paint(limb({{4, 34, 2}, {10, 28, 3}, {16, 32, 3}}), PLAIN_COAT);
  pen.paint(ball(27, 28, 6, 6), DARK);
  pen.paint(ball(20, 24, 7, 8, -20), PLAIN_COAT);
  pen.paint(ball(17, 15, 8), PLAIN_COAT);
  pen.paint(limb({{26, 30, 2}, {33, 34, 2}, {37, 28, 1.4}}), PLAIN_COAT);
  eyes(pen, 12, 19, 13);
  pen.line({{22, 22}, {30, 32}}, 3);
  pen.line({{16, 26}, {28, 24}}, 3);
}
void bowtine(Pen& pen) {
  pen.paint(shape({{27, 26, 1}, {4, 10}, {3, 40}}), PLAIN_COAT);
  pen.paint(shape({{29, 26, 1}, {52, 10}, {53, 40}}), PLAIN_COAT);
  // The patterned shapes lie a few pixels inside the two loops, so a plain border stays around
  // them.
  pen.pattern(shape({{27, 26, 1}, {7, 14}, {6, 37}}) + shape({{29, 26, 1}, {49, 14}, {50, 37}}), "+   \n    \n  + \n    ");
  pen.paint(limb({{24, 32, 2}, {20, 50, 3}}) + limb({{32, 32, 2}, {36, 50, 3}}), DARK);
  // Painted after the loops, the body hides the spot where they meet.
  pen.paint(ball(28, 25, 8, 9), WHITE);
  eyes(pen, 23, 31, 22);
  pen.face(25, 29, SMILE);
}
void cresspot(Pen& pen) {
  // The angles run 210, 240, 270, 300, 330, a fan that is even on both sides of 270. The pot is
  // painted afterwards and covers the stems.
  for (int i = 0; i < 5; ++i) pen.paint(leaf(20, 19, 210 + i * 30, 15, 8), i % 2 ? DARK : PLAIN_COAT);
  pen.paint(shape({{9, 20, 1}, {31, 20, 1}, {28, 35, 1}, {12, 35, 1}}), STONE);
  pen.paint(box(7, 17, 33, 21), STONE);
  eyes(pen, 14, 22, 24);
}
void tangloth(Pen& pen) {
  wings(pen, 28, 24, DARK);
  // A winding body: the balls sink 6 pixels at a time, shrink in width from 9 to 5 and turn by 35
  // degrees each, while the sine moves them sideways. Their x runs about 28, 33.8, 31.1, 23.9,
  // 22.7. The colours alternate, beginning with DARK.
  for (int i = 0; i < 5; ++i) pen.paint(ball(28 + std::sin(i * 1.3) * 6, 22 + i * 6, 9 - i, 6, i * 35), i % 2 ? PLAIN_COAT : DARK);
  pen.line({{14, 30}, {28, 40}, {40, 26}, {48, 44}}, 3);
  pen.paint(ball(28, 18, 9), DARK);
  eyes(pen, 22, 31, 16);
}
// The point given is the foot of the shaft, and the key rises from there to about 12 pixels above
// it. Callers paint it before the shell and put the foot just below the shell's upper edge, so
// that it seems to be stuck in.
void key(Pen& pen, double x, double y) {
  pen.paint(limb({{x, y, 1.4}, {x, y - 7, 1.4}}), GREY);
  pen.paint(ball(x - 4, y - 9, 3.4) + ball(x + 4, y - 9, 3.4), GREY);
}
void tickada(Pen& pen) {
  key(pen, 24, 16);
  pen.paint(ball(22, 24, 13, 10), STONE);
  pen.paint(ball(10, 25, 7), PLAIN_COAT);
  // The points hold doubles, and an int variable inside braces would be a narrowing conversion
  // that does not compile; hence the casts.
  for (int x : {14, 21, 28}) pen.paint(limb({{double(x), 32, 1.6}, {double(x) - 2, 38, 1.6}}), DARK);
  eyes(pen, 5, 11, 22);
  pen.line({{24, 15}, {24, 33}}, 3);
}
void whirrada(Pen& pen) {
  // Two pairs of wings, at 200 and 340, then 225 and 315 degrees. Both angles of a pair add up to
  // 540, which keeps them mirrored.
  for (int i = 0; i < 2; ++i) {
    pen.paint(leaf(26, 20, 200 + i * 25, 26, 9), WHITE);
    pen.paint(leaf(32, 20, 340 - i * 25, 26, 9), WHITE);
  }
  pen.paint(ball(29, 33, 8, 15), STONE);
  pen.paint(ball(29, 18, 10, 9), DARK);
  pen.face(21, 14, EYE);
  pen.face(32, 14, EYE);
  pen.line({{22, 34}, {36, 34}}, 3);
  pen.line({{23, 41}, {35, 41}}, 3);
}
void huskada(Pen& pen) {
  key(pen, 30, 14);
  pen.paint(ball(28, 31, 15, 18), WHITE);
  pen.paint(ball(28, 36, 4, 9), BLACK);
  pen.line({{16, 24}, {40, 24}}, 2);
  pen.paint(leaf(14, 30, 200, 12, 6), WHITE);
  pen.paint(leaf(42, 30, 340, 12, 6), WHITE);
  pen.face(20, 18, SHUT);
  pen.face(31, 18, SHUT);
  // The ring above the head comes last, because it overlaps the top of the key, which would
  // otherwise cover it.
  pen.paint(ball(28, 4, 7, 2), WHITE);
}
void dottle(Pen& pen) {
  pen.paint(ball(14, 9, 6) + ball(42, 9, 6), DARK);
  pen.paint(limb({{18, 44, 4}, {14, 53, 4}}) + limb({{38, 44, 4}, {42, 53, 4}}), DARK);
  pen.paint(box(15, 30, 41, 50), WHITE);
  pen.line({{16, 40}, {40, 40}}, 3);
  pen.paint(ball(28, 20, 17, 15), WHITE);
  // Two spots lie above the line at 40 and three below it, like the halves of a domino. Only the
  // first pair names its type; the others take theirs from it, so it must stay a std::pair.
  for (auto [x, y] : {std::pair{21, 35}, {35, 35}, {28, 45}, {20, 45}, {36, 45}}) pen.mark(ball(x, y, 1.8), 3);
  pen.face(18, 18, EYE);
  pen.face(33, 18, EYE);
  pen.face(25, 26, SMILE);
}
void balleray(Pen& pen) {
  pen.paint(shape({{10, 34, 1}, {28, 26}, {46, 34, 1}, {53, 42, 1}, {28, 46}, {3, 42, 1}}), WHITE);
  pen.paint(limb({{28, 40, 5}, {30, 50, 3}, {40, 53, 2}}), PLAIN_COAT);
  pen.paint(ball(28, 24, 11, 15), PLAIN_COAT);
  pen.paint(limb({{18, 24, 3}, {8, 12, 2}}) + limb({{38, 24, 3}, {48, 10, 2}}), PLAIN_COAT);
  pen.paint(ball(28, 8, 4), DARK);
  pen.face(21, 16, SHUT);
  pen.face(30, 16, SHUT);
  pen.face(25, 22, SMILE);
}
void damplet(Pen& pen) {
  pen.paint(shape({{20, 6, 1}, {31, 24}, {20, 35}, {9, 24}}), PLAIN_COAT);
  pen.mark(ball(15, 23, 2, 4), 0);
  eyes(pen, 15, 22, 23);
}
void cosylet(Pen& pen) {
  pen.paint(limb({{32, 26, 2}, {37, 22, 2}, {36, 30, 2}}), GREY);
  // The outline is kept in a variable because it is used twice: the pattern has to end exactly
  // where the coat does.
  const Form cosy = shape({{8, 34, 1}, {8, 18}, {20, 8}, {32, 18}, {32, 34, 1}});
  pen.paint(cosy, PLAIN_COAT);
  pen.pattern(cosy, "+ + \n + +\n    \n    ", 0, 2);
  pen.paint(ball(20, 7, 4), WHITE);
  pen.face(13, 22, SHUT);
  pen.face(22, 22, SHUT);
}
void sewclam(Pen& pen) {
  pen.paint(ball(20, 27, 15, 9), DARK);
  pen.paint(ball(20, 22, 10, 6), WHITE);
  pen.paint(shape({{5, 20, 1}, {10, 6}, {30, 6}, {35, 20, 1}}), PLAIN_COAT);
  // The seams stand 6 apart at the top and 7 at the bottom, so they spread: from 11, 17, 23, 29 to
  // 9, 16, 23, 30. The points after 11 and 9 make the sums doubles, which the braces require.
  for (int i = 0; i < 4; ++i) pen.line({{11. + i * 6, 9}, {9. + i * 7, 18}}, 2);
  eyes(pen, 14, 22, 20);
  pen.paint(limb({{30, 12, 0.8}, {36, 4, 0.8}}), GREY);
}
void needleel(Pen& pen) {
  pen.paint(limb({{46, 52, 2}, {34, 48, 4}, {24, 40, 5}, {30, 30, 6}, {38, 20, 6}, {28, 12, 6}}), PLAIN_COAT);
  pen.paint(limb({{22, 12, 3}, {10, 8, 1.4}, {2, 5, 0.8}}), GREY);
  pen.paint(ball(29, 11, 7), PLAIN_COAT);
  pen.face(25, 8, SMALL_EYE);
  // Taking the small ball out of the larger one leaves a ring, the eye of the needle at the end of
  // the tail.
  pen.paint(ball(49, 51, 4, 3) - ball(49, 51, 1.6, 1), GREY);
}
void trimerma(Pen& pen) {
  pen.paint(limb({{28, 30, 6}, {34, 42, 5}, {26, 50, 4}}), PLAIN_COAT);
  pen.paint(leaf(25, 50, 150, 16, 9) + leaf(27, 50, 40, 16, 9), WHITE);
  // A frill from x 13 to 43, centred on 28. Every second ball sits 2 pixels lower, and with a
  // radius of 4 and steps of 6 they overlap without gaps.
  for (int i = 0; i < 6; ++i) pen.paint(ball(13 + i * 6, 31 + i % 2 * 2, 4), WHITE);
  pen.paint(ball(28, 19, 12, 13), PLAIN_COAT);
  pen.paint(ball(28, 6, 8, 4), WHITE);
  eyes(pen, 21, 31, 17);
  pen.face(25, 24, SMILE);
}
// Both candles share this drawing. `tall` only raises the upper edge of the wax by 4 pixels and
// the eyes by 2; flame, wings and drops stay where they are.
void light(Pen& pen, bool tall) {
  pen.paint(leaf(20, 24, 205, 16, 9) + leaf(20, 24, 335, 16, 9), WHITE);
  pen.paint(box(15, tall ? 16 : 20, 25, 34), WHITE);
  pen.paint(shape({{20, 2, 1}, {25, 10}, {20, 15}, {15, 10}}), PLAIN_COAT);
  pen.mark(ball(20, 11, 1.6, 2.4), 0);
  eyes(pen, 16, 21, tall ? 22 : 24);
  pen.paint(ball(15, 34, 3) + ball(26, 35, 2.4), WHITE);
}
// ART takes functions with a pen as their only argument, so the flag is fixed here.
void wicket(Pen& pen) { light(pen, true); }
void flicka(Pen& pen) { light(pen, false); }
// Only the roof depends on `open`. The stick comes first so that the roof hides its top, and the
// body comes after the ribs so that it covers their lower ends around the middle.
void umbrella(Pen& pen, bool open) {
  pen.paint(limb({{28, 16, 1.6}, {28, 50, 1.6}, {34, 54, 1.6}, {38, 49, 1.6}}), GREY);
  const Form roof =
      open ? shape({{2, 26, 1}, {10, 8}, {28, 1}, {46, 8}, {54, 26, 1}, {44, 21, 1}, {36, 26, 1}, {28, 21, 1}, {20, 26, 1}, {11, 21, 1}})
           : shape({{4, 30, 1}, {14, 6}, {28, 2}, {42, 6}, {52, 30, 1}, {40, 24, 1}, {28, 31, 1}, {16, 24, 1}});
  pen.paint(roof, PLAIN_COAT);
  for (int x : {16, 28, 40}) pen.line({{28, 3}, {double(x), 21}}, 2);
  pen.paint(ball(28, 34, 9, 11), WHITE);
  pen.paint(leaf(20, 36, 160, 13, 6) + leaf(36, 36, 20, 13, 6), PLAIN_COAT);
  eyes(pen, 23, 31, 30);
  pen.face(25, 38, SMILE);
}
void parasola(Pen& pen) { umbrella(pen, true); }
void umbrello(Pen& pen) { umbrella(pen, false); }
void parcelet(Pen& pen) {
  pen.paint(limb({{12, 33, 2}, {11, 38, 2}}) + limb({{28, 33, 2}, {29, 38, 2}}), DARK);
  pen.paint(box(6, 13, 34, 34), PLAIN_COAT);
  pen.paint(leaf(20, 12, 205, 13, 7) + leaf(20, 12, 335, 13, 7), WHITE);
  pen.paint(ball(20, 12, 3), WHITE);
  pen.line({{20, 14}, {20, 34}}, 2);
  eyes(pen, 11, 25, 20);
  pen.face(16, 27, SMILE);
}
void letterkin(Pen& pen) {
  pen.paint(limb({{12, 32, 1.6}, {10, 38, 1.6}}) + limb({{28, 32, 1.6}, {30, 38, 1.6}}), DARK);
  pen.paint(box(3, 11, 37, 33), WHITE);
  pen.line({{4, 12}, {20, 23}, {36, 12}}, 3);
  // The seal is painted over the lowest point of the flap, which lies at 20, 23.
  pen.paint(ball(20, 22, 3.4), PLAIN_COAT);
  eyes(pen, 10, 27, 23);
}
void teaspun(Pen& pen) {
  pen.paint(limb({{20, 18, 1.6}, {20, 33, 1.6}, {20, 37, 2.6}}), GREY);
  pen.paint(ball(20, 12, 9, 11), GREY);
  // The inner ball is 2.6 smaller in both directions, so a grey rim of even width remains around
  // the bowl.
  pen.paint(ball(20, 12, 6.4, 8.4), PLAIN_COAT);
  eyes(pen, 16, 22, 9);
  pen.face(17, 15, SMILE);
}
void bobbaloon(Pen& pen) {
  pen.line({{20, 29}, {22, 33}, {18, 36}, {21, 39}}, 3);
  pen.paint(leaf(10, 18, 200, 10, 6) + leaf(30, 18, 340, 10, 6), WHITE);
  pen.paint(shape({{20, 25}, {24, 31, 1}, {16, 31, 1}}), DARK);
  // The balloon comes after its string, side leaves and knot and covers their upper or inner ends.
  pen.paint(ball(20, 15, 12, 13), PLAIN_COAT);
  pen.mark(ball(14, 9, 2, 3), 0);
  eyes(pen, 14, 23, 14);
  pen.face(17, 20, SMILE);
}
void perhapso(Pen& pen) {
  pen.paint(shape({{16, 26}, {40, 26}, {46, 52, 1}, {38, 47, 1}, {32, 54, 1}, {25, 47, 1}, {17, 54, 1}, {10, 50, 1}}), PLAIN_COAT);
  pen.paint(ball(28, 19, 15, 16), WHITE);
  // Cutting away everything from x 28 on leaves the left half of the head, which gets the other
  // colour. The line at the end runs along this seam.
  pen.paint(ball(28, 19, 15, 16) - box(28, 0, 56, 56), PLAIN_COAT);
  pen.face(19, 16, EYE);
  pen.face(33, 17, SHUT);
  pen.face(24, 27, "#  # #\n ## #");
  pen.line({{28, 4}, {28, 34}}, 3);
}

// The digits in a name are the outer number in STRANGERS. The size is the side of the canvas and
// has to suit the function: drawings for 40 are built around x 20, those for 56 around x 28.
constexpr Newcomer ART[] = {NEWCOMER("dez_043", 40, cresspot), NEWCOMER("dez_172", 40, parcelet),  NEWCOMER("dez_288", 40, letterkin),
                            NEWCOMER("dez_315", 40, teaspun),  NEWCOMER("dez_358", 40, bobbaloon), NEWCOMER("dez_290", 40, knottle),
                            NEWCOMER("dez_291", 56, bowtine),  NEWCOMER("dez_293", 56, tangloth),  NEWCOMER("dez_301", 40, tickada),
                            NEWCOMER("dez_302", 56, whirrada), NEWCOMER("dez_303", 56, huskada),   NEWCOMER("dez_308", 56, dottle),
                            NEWCOMER("dez_329", 56, balleray), NEWCOMER("dez_350", 40, damplet),   NEWCOMER("dez_360", 40, cosylet),
                            NEWCOMER("dez_373", 40, sewclam),  NEWCOMER("dez_374", 56, needleel),  NEWCOMER("dez_375", 56, trimerma),
                            NEWCOMER("dez_386", 40, wicket),   NEWCOMER("dez_387", 40, flicka),    NEWCOMER("dez_407", 56, parasola),
                            NEWCOMER("dez_408", 56, umbrello), NEWCOMER("dez_410", 56, perhapso)};

// The hats for the weather: none, a sun hat, a rain hat, a woollen one.
void hat(Pen& pen, int which) {
  // 0 and any number above 3 leave the head bare. The hats are placed for the body in
  // weatherCreature, whose top is at y 9.
  if (which == 1) {
    pen.paint(ball(20, 11, 15, 3), WHITE);
    pen.paint(ball(20, 8, 8, 5), WHITE);
  }
  if (which == 2) pen.paint(shape({{4, 15, 1}, {12, 4}, {28, 4}, {36, 17, 1}, {20, 12, 1}}), DARK);
  if (which == 3) {
    pen.paint(ball(20, 9, 11, 6), PLAIN_COAT);
    pen.paint(ball(20, 2, 3.4), WHITE);
    pen.paint(box(9, 11, 31, 14), WHITE);
  }
}

}  // namespace

// The shared creatures use their own number for both places; only the strangers have two different
// ones. They are appended, so the shared ones keep their order.
std::vector<Gen3Creature> allCreatures() {
  std::vector<Gen3Creature> all;
  for (const CreatureInfo& words : creatureInfo()) all.push_back({words.number, words});
  all.insert(all.end(), std::begin(STRANGERS), std::end(STRANGERS));
  return all;
}

std::vector<Artwork> gen3CreatureArt() { return bothSides(ART); }

// Returns HATS pictures, and the position in the list is the number of the hat. Body, eyes and
// smile are the same in all of them.
std::vector<Picture> weatherCreature(bool behind) {
  std::vector<Picture> made;
  for (int which = 0; which < HATS; ++which) {
    Pen pen{40, behind};
    pen.paint(shape({{9, 20}, {20, 9}, {31, 20}, {33, 34, 1}, {26, 30, 1}, {20, 36, 1}, {14, 30, 1}, {7, 34, 1}}), WHITE);
    // The hat must follow the body, which would cover it, and it comes before the face, so that no
    // brim hides the eyes.
    hat(pen, which);
    eyes(pen, 14, 22, 19);
    pen.face(17, 26, SMILE);
    made.push_back(pen.sketch.done());
  }
  return made;
}

// A creature in the shape of a letter, with eyes.
Picture letterCreature(int letter) {
  constexpr int GLYPH = 8, SCALE = 5, BANG = 0x21, QUESTION = 0x3F, ALPHABET = 26;
  // Static, so the font is fetched once, at the first call, and not for every letter.
  static const Picture type = letters();
  // 0 to 25 are A to Z and 26 is the exclamation mark; any other number from 27 on gives the
  // question mark.
  const int code = letter < ALPHABET ? 'A' + letter : letter == ALPHABET ? BANG : QUESTION;
  // The font has 16 glyphs in a row. C is code 67, so its column is 67 % 16 = 3 and its row 67 /
  // 16 = 4, and the cut starts at 24, 32.
  const Picture glyph = type.part(code % 16 * GLYPH, code / 16 * GLYPH, GLYPH, GLYPH);
  // The glyph grows to 40 by 40, and one more pixel on each side makes 42.
  Picture made(GLYPH * SCALE + 2, GLYPH * SCALE + 2);
  auto inked = [&](int x, int y) {
    // The bounds must be tested first: -1 / 5 is 0 in C++, so a pixel left of the glyph would
    // otherwise read the first column. As everything outside counts as empty, a letter that
    // touches the edge still gets an outline there.
    return x >= 0 && y >= 0 && x < GLYPH * SCALE && y < GLYPH * SCALE && glyph.at(x / SCALE, y / SCALE) == 3;
  };
  int eyeX = 0, eyeY = 0;
  for (int y = -1; y <= GLYPH * SCALE; ++y)
    for (int x = -1; x <= GLYPH * SCALE; ++x) {
      const bool edge = !inked(x - 1, y) || !inked(x + 1, y) || !inked(x, y - 1) || !inked(x, y + 1);
      // Outlines get shade 3. Inside, the first two of every five columns get shade 1 and the
      // other three shade 2, which gives upright stripes.
      if (inked(x, y)) made.set(x + 1, y + 1, edge ? 3 : x % SCALE < 2 ? 1 : 2);
      // Finds the first inked pixel, from the top and then from the left, whose neighbour 4 to the
      // right and 4 down is inked too, so that the eye sits on a stroke. `eyeY` doubles as the
      // sign that a place was found; it is y + 1, and therefore not zero even in the top row.
      if (!eyeY && inked(x, y) && inked(x + 4, y + 4) && y >= 0) {
        eyeX = x;
        eyeY = y + 1;
      }
    }
  // `eyeY` already includes the margin, `eyeX` does not. A place found at 5, 0 puts the eye at 6,
  // 1. It is stamped after the loops, or later rows would paint over it.
  stamp(made, eyeX + 1, eyeY, " ###\n#...#\n#.##.#\n#.##.#\n ####");
  return made;
}

}  // namespace practice::gen3
