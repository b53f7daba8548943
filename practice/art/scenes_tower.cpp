// The pictures of the second generation: a town that lives by its tower clock, and the clock has stopped.
#include "practice/art/scene_parts.hpp"
#include "practice/brush.hpp"

namespace practice {
namespace {

using namespace scenes;

// A wheel with teeth all round.
void cog(Sketch& sketch, double x, double y, double size, int teeth, const Coat& coat, double turn = 0) {
  // `turn` counts in teeth, not in circles: 0.5 moves the wheel on by half a tooth. The teeth are
  // limbs from the centre out to 1.22 of the size, so the hole has to be taken out after they are
  // joined on, or they would fill it again.
  Form wheel = ball(x, y, size);
  for (int i = 0; i < teeth; ++i) {
    double angle = 6.2832 * (i + turn) / teeth;
    wheel = wheel + limb({{x, y, size * 0.2}, {x + std::cos(angle) * size * 1.22, y + std::sin(angle) * size * 1.22, size * 0.2}});
  }
  sketch.paint(wheel - ball(x, y, size * 0.3), coat);
}

// Sine for x and minus cosine for y put hour 0 at the top and let the hours run clockwise. The
// dots at 12, 3, 6 and 9 are 2 pixels wide, the others 1.
void towerClock(Sketch& sketch, double x, double y, double size) {
  sketch.paint(ball(x, y, size), {0, 0, 1, 2, 2});
  for (int hour = 0; hour < 12; ++hour) {
    double angle = 6.2832 * hour / 12;
    fill(sketch.picture, int(x + std::sin(angle) * size * 0.76), int(y - std::cos(angle) * size * 0.76), hour % 3 ? 1 : 2, hour % 3 ? 1 : 2,
         3);
  }
  // Seven minutes past seven.
  auto hand = [&](double turn, double length) {
    sketch.line({{x, y}, {x + std::sin(6.2832 * turn) * size * length, y - std::cos(6.2832 * turn) * size * length}}, 3);
  };
  // `hand` takes a share of the full circle. The hour hand is a little past the seven, as 7 + 7 /
  // 60 is about 7.12, and the minute hand is at 7 of 60. Both end short of the dots, which sit at
  // 0.76 of the size.
  hand(7.12 / 12, 0.45);
  hand(7. / 60, 0.68);
}

// All parts follow from the foot and the width, and the spire's tip ends up at bottom - height -
// 0.9 * width - 7. In `stopped` that is 128 - 74 - 39.6 - 7, about row 7, so a taller or wider
// tower there would soon leave the sheet.
void tower(Sketch& sketch, double x, double bottom, double width, double height) {
  double left = x - width / 2, right = x + width / 2, top = bottom - height;
  const Form wall = box(left, top, right, bottom);
  sketch.paint(wall, {0, 1, 2, 2, 6});
  // The pattern is given the corner of the wall, so the courses of stone keep their place on the
  // tower wherever it stands.
  sketch.pattern(wall, "--------\n   -    \n   -    \n--------\n       -\n       -", int(left), int(top));
  sketch.paint(box(left - 3, top - 3, right + 3, top + 1), {0, 0, 1, 1, 1});
  const Form roof = shape({{left - 4, top - 3, 1}, {x, top - width * 0.9, 1}, {right + 4, top - 3, 1}});
  sketch.paint(roof, {1, 2, 2, 1, 3});
  sketch.pattern(roof, "  #   # \n        \n#   #   \n        ");
  sketch.line({{x, top - width * 0.9}, {x, top - width * 0.9 - 7}}, 3);
  // The clock comes last, on top of the stones. Its radius of 0.36 of the width leaves 0.14 of
  // bare wall on either side.
  towerClock(sketch, x, top + width * 0.5, width * 0.36);
}

// Dark above, lighter below: both fades reach shade 2 at half of `bottom`, so they join without a
// seam. The stars have fixed places down to about row 46, so `bottom` should lie below that. Rows
// from `bottom` on are left as they were, for the caller to cover.
void night(Sketch& sketch, int bottom) {
  fade(sketch, 0, bottom / 2, 3, 2);
  fade(sketch, bottom / 2, bottom, 2, 1);
  for (auto [x, y] : {std::pair{14, 12}, {47, 25}, {71, 9}, {103, 30}, {139, 14}, {152, 40}, {28, 44}, {120, 6}})
    sketch.put(x, y, " .\n...\n .");
}

// The wheels are painted before the tower and the houses and so stand behind them. Those buildings
// have their foot at 114, and the white ground from row 112 trims them to one level.
Picture title(std::string_view edition) {
  Sketch sketch = view();
  fade(sketch, 34, 100, 1, 0);
  for (double x : {18., 52., 110., 146.}) sketch.paint(ball(x, 126, 34, 30), {1, 1, 2, 1, 2, 2, 2});
  cog(sketch, 34, 62, 13, 9, {0, 1, 1, 1, 2, 2, 2});
  cog(sketch, 126, 60, 16, 11, {0, 1, 1, 1, 2, 2, 2}, 0.5);
  tower(sketch, 80, 114, 30, 50);
  house(sketch, 40, 114, 24);
  house(sketch, 98, 114, 26);
  nameInCushions(sketch, edition, 3);
  fill(sketch.picture, 0, 112, WIDTH, HEIGHT - 112, 0);
  fill(sketch.picture, 0, 112, WIDTH, 1, 3);
  // Here the creatures follow the ground line and may stand over it; titlePicture draws its line
  // after them.
  place(sketch, figure("front/dez_015"), 2, 61);
  place(sketch, figure("front/dez_009"), 116, 76);
  words(sketch, "PRACTICE", 9, 133);
  sketch.picture.paste(figure("battle/anim0").part(0, 0, 16, 16), 76, 128);
  words(sketch, "EDITION", 96, 133);
  return sketch.picture;
}

Picture stopped(std::string_view) {  // night over the roofs; the clock has stopped
  Sketch sketch = view();
  night(sketch, 110);
  sketch.paint(ball(128, 30, 13), {0, 0, 0, 1, 1, 2, 2});
  sketch.paint(ball(30, 140, 90, 44), {2, 2, 3, 2, 3});
  tower(sketch, 80, 128, 44, 74);
  // The remainder of x sets the houses at slightly different heights: 2, 30, 108 and 134 give a
  // foot at 134, 132, 135 and 136. The dark street from row 136 is filled in afterwards.
  for (int x : {2, 30, 108, 134}) house(sketch, x, 132 + x % 5, 24);
  fill(sketch.picture, 0, 136, WIDTH, 8, 3);
  return sketch.picture;
}

Picture works(std::string_view) {  // inside: eight axles, no wheels
  Sketch sketch = view();
  fill(sketch.picture, 0, 0, WIDTH, HEIGHT, 2);
  sketch.pattern(box(0, 0, WIDTH, HEIGHT), "########\n   #    \n   #    \n########\n       #\n       #");
  cog(sketch, 40, 52, 30, 14, {0, 1, 2, 2, 4});
  cog(sketch, 116, 40, 22, 12, {0, 1, 2, 2, 4}, 0.4);
  for (int i = 0; i < 8; ++i) {
    // Four to a row, two rows: number 5 is at x = 18 + 41 = 59, y = 96 + 28 = 124. The dark disc
    // has to go down before the small bright one in its middle.
    double x = 18 + i % 4 * 41, y = 96 + i / 4 * 28;
    sketch.paint(ball(x, y, 9), {3, 3, 3});
    sketch.paint(ball(x, y, 3), {0, 1, 2, 1, 1});
  }
  return sketch.picture;
}

// The hill is painted over the lower edge of the moon and of the sky, and the creatures follow it,
// so their white rims set them off from the dark ground.
Picture figures(std::string_view) {  // three shapes run off over the hill
  Sketch sketch = view();
  night(sketch, 100);
  sketch.paint(ball(80, 40, 30), {0, 0, 0, 1, 1, 2, 2});
  sketch.paint(ball(80, 190, 130, 96), {2, 3, 3, 1, 3});
  place(sketch, figure("front/dez_007"), 20, 58);
  place(sketch, figure("front/dez_013"), 62, 50);
  place(sketch, figure("front/dez_009"), 106, 58);
  grass(sketch, 136, 6, 3);
  return sketch.picture;
}

Picture diploma(std::string_view) {
  Sketch sketch = view();
  // A dark area and a white one that is a pixel smaller on each side leave a thin frame. The outer
  // frame must come first, since its white fill would wipe out the inner one.
  for (int inset : {2, 5}) {
    fill(sketch.picture, inset, inset, WIDTH - 2 * inset, HEIGHT - 2 * inset, 3);
    fill(sketch.picture, inset + 1, inset + 1, WIDTH - 2 * inset - 2, HEIGHT - 2 * inset - 2, 0);
  }
  for (int x : {16, 144})
    for (int y : {16, 128}) cog(sketch, x, y, 7, 8, {0, 1, 2, 1, 2});
  towerClock(sketch, 80, 112, 15);
  return sketch.picture;
}

Picture passing(std::string_view) {  // one basket each way, over the harbour
  Sketch sketch = view();
  fade(sketch, 0, 70, 1, 0);
  sketch.paint(box(-4, 96, 164, 150), {1, 1, 2, 1, 1});
  sketch.pattern(box(0, 100, 160, 144), "  --    \n--  ----\n        \n        ");
  for (int side : {0, 1}) house(sketch, side ? 124 : 4, 100, 32);
  // The ropes end at x = 20 and 140, over the middle of the two houses, so they have to move along
  // with them. The lower rope hangs 4 pixels below the upper one at its ends and 6 in the middle.
  sketch.line({{20, 70}, {80, 82}, {140, 70}}, 3);
  sketch.line({{20, 74}, {80, 88}, {140, 74}}, 3);
  return sketch.picture;
}

// A name and its painter, as in View; painters that do not care for the edition leave the
// parameter unnamed.
struct TowerView {
  std::string_view name;
  Picture (*draw)(std::string_view edition);
};
constexpr TowerView TOWER_VIEWS[] = {{"title/title", title},    {"intro/scene1", stopped}, {"intro/scene2", works},
                                     {"intro/scene3", figures}, {"diploma", diploma},      {"trade", passing}};

}  // namespace

// Pictures come out in the order of the table. Unlike sceneArt, this adds no battle tiles.
std::vector<Artwork> gen2SceneArt(std::string_view edition) {
  std::vector<Artwork> art;
  for (const TowerView& view : TOWER_VIEWS) art.push_back({view.name, view.draw(edition)});
  return art;
}

}  // namespace practice
