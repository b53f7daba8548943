// The title, and the three scenes of the opening: 160 × 144, from a few pieces and the creatures themselves. The third edition has
// the follower in them.
#include "practice/art/draw_lists.hpp"
#include "practice/art/scene_parts.hpp"
#include "practice/brush.hpp"

namespace practice {
namespace {

using namespace scenes;

// The edition is compared as written, in lower case, and chooses the three creatures. Sun and
// hills come first, then the name, then the white ground that cuts the hills off at row 112.
Picture titlePicture(std::string_view edition) {
  const bool third = edition == "vessik";
  Sketch sketch = view();
  sketch.paint(ball(80, 74, 25), {0, 0, 0, 1, 1, 1, 1});
  for (int ray = 0; ray < 9; ++ray) {
    // Nine rays stand 20 degrees apart, from 10 to 170, and y is subtracted so that they point up.
    // Ray 4 is upright, from (80, 45) to (80, 36); odd rays end at 34 from the centre instead of
    // 38.
    double turn = 3.1416 * (ray + 0.5) / 9, x = std::cos(turn), y = std::sin(turn);
    sketch.line({{80 - x * 29, 74 - y * 29}, {80 - x * (ray % 2 ? 34 : 38), 74 - y * (ray % 2 ? 34 : 38)}}, 1);
  }
  for (const Form& hill : {ball(16, 122, 60, 42), ball(146, 124, 58, 46)}) sketch.paint(hill, {1, 1, 1, 1, 1, 2, 2});
  sketch.paint(ball(80, 150, 96, 52), {0, 0, 0, 1, 1, 2, 2});
  for (auto [x, y] : {std::pair{53, 99}, {102, 98}, {48, 108}, {108, 107}, {146, 107}}) sketch.put(x, y, "- -\n -");
  nameInCushions(sketch, edition, 5);
  fill(sketch.picture, 0, 112, WIDTH, HEIGHT - 112, 0);
  place(sketch, figure(third ? "front/dez_009" : "front/starter_fire"), 6, 72);
  place(sketch, figure(third ? "front/follower" : "front/starter_grass"), 60, 72);
  place(sketch, figure(third ? "front/dez_007" : "front/starter_water"), 114, 72);
  // The ground line follows the creatures, so a white rim that reaches down to row 112 cannot
  // break it.
  fill(sketch.picture, 0, 112, WIDTH, 1, 3);
  words(sketch, "PRACTICE", 9, 133);
  // The 16 pixel picture fills the gap between the words: "PRACTICE" ends before x = 73 and
  // "EDITION" starts at 96.
  sketch.picture.paste(figure("battle/anim0").part(0, 0, 16, 16), 76, 128);
  words(sketch, "EDITION", 96, 133);
  return sketch.picture;
}

// The edition makes no difference here; the parameter is there because the table of views calls
// its painters with one signature.
Picture homeTown(std::string_view) {
  Sketch sketch = view();
  // The two fades meet at row 36 in shade 1, so no seam shows between them.
  fade(sketch, 0, 36, 2, 1);
  fade(sketch, 36, 76, 1, 0);
  for (auto [x, y] : {std::pair{14, 8}, {47, 15}, {71, 5}, {103, 12}, {139, 6}, {152, 20}, {28, 24}}) sketch.put(x, y, " .\n...\n .");
  sketch.paint(ball(112, 74, 17), {0, 0, 0, 1, 1, 2, 2});
  sketch.paint(ball(30, 112, 70, 38), {1, 2, 2, 2, 1});
  sketch.paint(ball(130, 116, 66, 36), {1, 2, 2, 2, 1});
  sketch.paint(ball(80, 180, 140, 80), {0, 1, 1, 2, 1});
  // Smoke from the chimneys.
  sketch.paint(limb({{81, 76, 1}, {79, 69, 2}, {83, 62, 2.6}, {79, 54, 3}, {83, 47, 2}}), CLOUD);
  // Each plume starts 3 pixels above its chimney, whose middle is at x + width - 7 and whose top
  // is at y - 30. For the house at 124, 121 that is (149, 91), and the smoke begins at (149, 88).
  // Move a house and its smoke has to move too.
  sketch.paint(limb({{149, 88, 1}, {147, 81, 2}, {151, 74, 2.6}, {148, 67, 2}}), CLOUD);
  house(sketch, 56, 109, 32);
  tree(sketch, 98, 108, 6);
  tree(sketch, 116, 114, 7);
  house(sketch, 124, 121, 32);
  // The path begins right under the first house's door, which spans x = 77 to 82, and widens from
  // 8 pixels to 28 on its way to the viewer.
  sketch.paint(
      shape({{76, 110, 1}, {84, 110, 1}, {84, 118}, {98, 126}, {92, 134}, {98, 150, 1}, {70, 150, 1}, {74, 136}, {80, 127}, {75, 118}}),
      {0, 0, 0, 1, 1, 2, 2});
  sketch.paint(ball(130, 135, 16, 5), {0, 0, 1, 1, 1});
  sketch.line({{121, 134}, {127, 134}}, 1);
  sketch.line({{132, 137}, {139, 137}}, 1);
  grass(sketch, 141, 19, 2);
  // The first letter of the day.
  for (int x = -2; x < 58; x += 10) sketch.paint(box(x, 128, x + 3, 150), {0, 0, 1});
  sketch.paint(box(-5, 131, 60, 134), {0, 0, 1, 1, 1});
  place(sketch, figure("front/dez_007"), 6, 92);
  return sketch.picture;
}

// The hill and the trees are painted before the ground, whose fill from row 78 cuts the hill off
// in a straight line. The last two rows of grass come after everything else and so stand in front.
Picture meeting(std::string_view edition) {
  Sketch sketch = view();
  fade(sketch, 0, 60, 1, 0);
  for (auto [x, y, r] : {std::tuple{28., 20., 8.}, {118., 12., 6.}})
    sketch.paint(ball(x, y, r * 1.4, r) + ball(x + r * 1.5, y + 2, r, r * 0.7) + ball(x - r * 1.5, y + 3, r, r * 0.6), CLOUD);
  sketch.paint(ball(40, 96, 90, 40), {1, 1, 1, 1, 1, 2, 2});
  // Plain arithmetic on x makes the trees uneven yet the same on every run. At x = 4 the foot is
  // at 78 - 5 = 73 and the size is 7 + 1 = 8. Feet lie between rows 72 and 78, so the ground does
  // not cut them.
  for (double x = 4; x < WIDTH; x += 19) tree(sketch, x, 78 - std::fmod(x * 3, 7), 7 + std::fmod(x, 3));
  fill(sketch.picture, 0, 78, WIDTH, 66, 1);
  fill(sketch.picture, 0, 78, WIDTH, 1, 3);
  grass(sketch, 92, 5, 2);
  sketch.paint(shape({{-4, 96, 1}, {60, 93}, {164, 97, 1}, {164, 122, 1}, {80, 119}, {-4, 123, 1}}), {0, 0, 0, 1, 1, 2});
  for (auto [x, y] : {std::pair{18, 112}, {70, 100}, {88, 114}, {140, 104}, {52, 116}}) sketch.put(x, y, " --\n-  +\n ++");
  place(sketch, figure("front/starter_grass").mirrored(), 34, 76);
  place(sketch, figure(edition == "vessik" ? "front/follower" : "front/starter_water"), 82, 74);
  // The bubble follows the two figures so that their white rims cannot cut into it, and its heart
  // follows the bubble.
  sketch.paint(ball(78, 60, 10, 8) + shape({{74, 64, 1}, {82, 64, 1}, {77, 74, 1}}), {0, 0, 0});
  sketch.put(74, 56, " ## ##\n#--#-+#\n#----+#\n #--+#\n  #+#\n   #");
  grass(sketch, 134, 6, 3);
  grass(sketch, 144, 4, 3);
  return sketch.picture;
}

Picture outlook(std::string_view edition) {
  Sketch sketch = view();
  fade(sketch, 0, 58, 1, 0);
  // Far off, a mountain with a chapel on it.
  sketch.paint(shape({{90, 64, 1}, {108, 40}, {118, 33}, {127, 34}, {140, 50}, {158, 64, 1}}), {0, 1, 2, 1, 4});
  sketch.put(118, 23, "  #\n  #\n #.#\n #.#\n#.-####\n#.-#+++#\n#.-#####\n#.-#.-.#\n#.-#.-.#\n########");
  sketch.paint(ball(30, 84, 50, 28), {1, 1, 2, 1, 2, 2, 2});
  // Fields like a quilt.
  fill(sketch.picture, 0, 62, WIDTH, HEIGHT - 62, 0);
  constexpr std::string_view CLOTHS[] = {"-   \n    \n  - \n    ", "--\n--", "+   \n   +", "-- \n-- ", "- \n -", "    \n----"};
  // The edges of the five rows of fields. The rows grow from 6 to 34 pixels in height, which makes
  // the near ones look near.
  const double rows[] = {62, 68, 77, 90, 110, 144};
  int field = 0;
  for (int row = 0; row < 5; ++row) {
    double top = rows[row], bottom = rows[row + 1], wide = 18 + row * 9;
    // Lines run together at (80, 30), and x is true to scale at y = 90. Edges in `rows` must stay
    // below 30, as the width of a field is divided by bottom - 30.
    auto fan = [](double x, double y) { return 80 + (x - 80) * (y - 30) / 60; };
    // That division undoes the fan at the lower edge, where a field is wide * 1.4 on the screen:
    // about 25 pixels in the first row and 76 in the last. The shift by row * 11 keeps the borders
    // of two rows from lining up.
    for (double x = -160 + row * 11; x < 330; x += wide * 60 / (bottom - 30) * 1.4) {
      double next = x + wide * 60 / (bottom - 30) * 1.4;
      const Form patch =
          shape({{fan(x, top), top, 1}, {fan(next, top), top, 1}, {fan(next, bottom), bottom, 1}, {fan(x, bottom), bottom, 1}});
      sketch.paint(patch, {0, 0, 0, 1, 1, 2, 2});
      // Steps of 5 through six cloths go 0, 5, 4, 3, 2, 1, so neighbours in a row differ. The
      // count runs on from row to row.
      sketch.pattern(patch, CLOTHS[field++ * 5 % 6]);
    }
  }
  sketch.paint(limb({{96, 62, 0.8}, {84, 68, 1.4}, {104, 77, 2.4}, {100, 90, 4}, {134, 108, 7}, {150, 140, 12}}), {0, 0, 0, 1, 1, 2, 2});
  place(sketch, figure("front/dez_008"), 6, 2);
  const Form hill = ball(64, 262, 240, 154);
  sketch.paint(hill, {0, 1, 2, 2, 3});
  place(sketch, figure("back/player").part(0, 0, 28, 28), 34, 91);
  place(sketch, figure(edition == "vessik" ? "back/follower" : "back/starter_fire").part(0, 0, 28, 28), 66, 93);
  sketch.mark(hill & box(30, 118, 100, 150), 1);
  // The two backs are cut off at rows 118 and 120, with a rim one row lower. This band from 119 to
  // 123 hides those edges, and the grass after it breaks up the straight line.
  fill(sketch.picture, 32, 119, 64, 5, 1);
  grass(sketch, 121, 5, 3);
  grass(sketch, 136, 13, 2);
  return sketch.picture;
}

// One picture of the set: the name it is stored under and the function that paints it.
struct View {
  std::string_view name;
  Picture (*draw)(std::string_view edition);
};
constexpr View VIEWS[] = {{"title/title", titlePicture}, {"intro/scene1", homeTown}, {"intro/scene2", meeting}, {"intro/scene3", outlook}};

}  // namespace

// The views come first, in the order of the table, then the battle tiles, which are the same for
// each edition. The names of the views also occur in gen2SceneArt, so the two results cannot share
// one set of names.
std::vector<Artwork> sceneArt(std::string_view edition) {
  std::vector<Artwork> art;
  for (const View& view : VIEWS) art.push_back({view.name, view.draw(edition)});
  for (const Drawing& drawing : battleTileDrawings()) art.push_back({drawing.name, drawing.draw()});
  return art;
}

}  // namespace practice
