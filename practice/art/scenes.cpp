// The title, and the three scenes of the opening: 160 × 144, from a few pieces and the creatures themselves. The third edition has
// the follower in them.
#include "practice/art/draw_lists.hpp"
#include "practice/brush.hpp"

namespace practice {
namespace {

constexpr int WIDTH = 160, HEIGHT = 144;
constexpr Coat CLOUD{0, 0, 1, 1, 2, 1, 1};

Picture figure(std::string_view name) {
  for (auto family : {starterDrawings(), meadowDrawings(), oddDrawings(), followerDrawings(), peopleDrawings(), battleTileDrawings()})
    for (const Drawing& drawing : family)
      if (drawing.name.ends_with(name)) return drawing.draw();
  return {};
}

// Cut out along its outline with a rim of white, like a picture in an album. Paper that is joined to its edge lets the view through.
void place(Sketch& sketch, const Picture& figure, int x, int y) {
  Picture seen(figure.width, figure.height, 1);
  std::vector<std::pair<int, int>> open;
  for (int i = 0; i < figure.width; ++i) open.insert(open.end(), {{i, 0}, {i, figure.height - 1}});
  for (int i = 0; i < figure.height; ++i) open.insert(open.end(), {{0, i}, {figure.width - 1, i}});
  while (!open.empty()) {
    auto [i, j] = open.back();
    open.pop_back();
    if (!seen.at(i, j) || figure.at(i, j) != 0) continue;
    seen.set(i, j, 0);
    open.insert(open.end(), {{i - 1, j}, {i + 1, j}, {i, j - 1}, {i, j + 1}});
  }
  for (bool rim : {true, false})
    for (int j = 0; j < figure.height; ++j)
      for (int i = 0; i < figure.width; ++i)
        if (seen.at(i, j)) rim ? fill(sketch.picture, x + i - 1, y + j - 1, 3, 3, 0) : sketch.picture.set(x + i, y + j, figure.at(i, j));
}

// From one shade to the next in ever denser dots.
void fade(Sketch& sketch, int top, int bottom, uint8_t from, uint8_t to) {
  constexpr int ORDER[4][4] = {{0, 8, 2, 10}, {12, 4, 14, 6}, {3, 11, 1, 9}, {15, 7, 13, 5}};
  for (int y = top; y < bottom; ++y)
    for (int x = 0; x < WIDTH; ++x) sketch.picture.set(x, y, (y - top) * 16 > ORDER[y % 4][x % 4] * (bottom - top) ? to : from);
}

void tree(Sketch& sketch, double x, double y, double size) {
  sketch.paint(box(x - 1, y - size, x + 1, y), {1, 2, 2, 1, 1});
  clump(sketch.picture, x + 0.5, y - size * 1.6, size);
}

void house(Sketch& sketch, int x, int y, int width) {
  double ridge = width * 0.28;
  sketch.paint(box(x + width - 9, y - 30, x + width - 5, y - 18), {0, 1, 2, 1, 1});
  sketch.paint(box(x, y - 14, x + width, y), {0, 0, 1, 1, 3});
  const Form roof = shape({{x - 3., y - 13., 1}, {x + ridge, y - 26., 1}, {x + width - ridge, y - 26., 1}, {x + width + 3., y - 13., 1}});
  sketch.paint(roof, {1, 2, 2, 1, 1});
  sketch.pattern(roof, "        \n        \n  #   # \n        ");
  sketch.put(x + 4, y - 10, "#####\n#.#.#\n#####\n#.#.#\n#####");
  sketch.put(x + width - 11, y - 10, "######\n#++++#\n#++++#\n#++++#\n#++#+#\n#++++#\n#++++#\n#++++#\n#++++#\n#++++#\n######");
}

// A row of tufts that stand on y.
void grass(Sketch& sketch, int y, int step, uint8_t shade) {
  constexpr std::string_view TUFTS[] = {"  #\n  #  #\n# ## #\n #####", "#   #\n##  ##\n ## ##\n #####", "\n   #\n# ## #\n #####"};
  for (int x = -3, i = 0; x < WIDTH; x += step, ++i) {
    Picture tuft = drawn(TUFTS[i * 2 % 3]);
    for (uint8_t& each : tuft.shades) each = each ? shade : 0;
    sketch.picture.paste(tuft, x + i * 5 % 3, y - 3 + i * 7 % 2, true);
  }
}

struct Cushion {
  char letter;
  double wide;
  Form form;
  std::string_view cloth;
};

std::vector<Cushion> cushions() {
  const double r = 4.6;
  return {
      {'T', 25, limb({{4, 5, r}, {20, 5, r}}) + limb({{12, 5, r}, {12, 29, r}}), "-   \n    \n  - \n    "},
      {'O', 26, ball(12, 17, 12.5, 16.5) - ball(12, 17, 3.4, 7), "++  \n++  \n  ++\n  ++"},
      {'B', 25,
       limb({{5, 5, r}, {5, 29, r}}) + limb({{5, 5, r}, {15, 7, r}, {14, 14, r}, {6, 17, r}}) +
           limb({{6, 17, r}, {17, 20, r}, {16, 28, r}, {5, 29, r}}),
       "+  \n+  "},
      {'R', 26, limb({{5, 5, r}, {5, 29, r}}) + limb({{5, 5, r}, {16, 7, r}, {15, 15, r}, {6, 18, r}}) + limb({{9, 17, r}, {18, 29, r}}),
       "--  \n--  "},
      {'I', 13, limb({{5, 5, r}, {5, 29, r}}), "++\n++\n  \n  "},
      {'N', 26, limb({{5, 29, r}, {5, 5, r}}) + limb({{5, 5, r}, {19, 29, r}}) + limb({{19, 29, r}, {19, 5, r}}),
       "  -  \n -+- \n  -  \n     "},
      {'V', 25, limb({{4, 5, r}, {12, 29, r}}) + limb({{12, 29, r}, {20, 5, r}}), "-   \n    \n  - \n    "},
      {'E', 23,
       limb({{5, 5, r}, {5, 29, r}}) + limb({{5, 5, r}, {17, 5, r}}) + limb({{5, 17, 4}, {14, 17, 4}}) + limb({{5, 29, r}, {17, 29, r}}),
       "++  \n++  \n  ++\n  ++"},
      {'S', 24, limb({{18, 7, r}, {9, 5, r}, {6, 12, r}, {12, 17, r}, {18, 22, r}, {15, 29, r}, {5, 28, r}}), "+  \n+  "},
      {'K', 25, limb({{5, 5, r}, {5, 29, r}}) + limb({{18, 5, r}, {7, 18, r}}) + limb({{9, 16, r}, {19, 29, r}}),
       "  -  \n -+- \n  -  \n     "},
      {'M', 32,
       limb({{5, 29, r}, {5, 5, r}}) + limb({{5, 5, r}, {15, 21, r}}) + limb({{15, 21, r}, {25, 5, r}}) + limb({{25, 5, r}, {25, 29, r}}),
       "--  \n--  "},
  };
}

// An edition's name in letters like cushions, each from another cloth.
void nameInCushions(Sketch& sketch, std::string_view edition, double y) {
  std::vector<Cushion> name;
  double wide = 0;
  for (char letter : edition)
    for (const Cushion& each : cushions())
      if (each.letter == std::toupper(letter)) wide += name.emplace_back(each).wide;
  double x = std::floor((WIDTH - wide) / 2);
  int i = 0;
  for (const Cushion& each : name) {
    const Form form = each.form.moved(x, y + (i++ % 2 ? 2 : 0));
    sketch.paint(form.moved(2, 2), {3, 3, 3});
    sketch.paint(form, {0, 0, 1, 1, 2});
    sketch.pattern(form, each.cloth);
    x += each.wide;
  }
}

void words(Sketch& sketch, std::string_view text, int x, int y) {
  const Picture sheet = letters();
  for (char letter : text) {
    sketch.picture.paste(sheet.part(letter % 16 * 8, letter / 16 * 8, 8, 8), x, y, true);
    x += 8;
  }
}

Sketch view() {
  Sketch sketch(WIDTH, HEIGHT);
  sketch.picture = Picture(WIDTH, HEIGHT);
  return sketch;
}

Picture titlePicture(std::string_view edition) {
  const bool third = edition == "vessik";
  Sketch sketch = view();
  sketch.paint(ball(80, 74, 25), {0, 0, 0, 1, 1, 1, 1});
  for (int ray = 0; ray < 9; ++ray) {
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
  fill(sketch.picture, 0, 112, WIDTH, 1, 3);
  words(sketch, "PRACTICE", 9, 133);
  sketch.picture.paste(figure("battle/anim0").part(0, 0, 16, 16), 76, 128);
  words(sketch, "EDITION", 96, 133);
  return sketch.picture;
}

Picture homeTown(std::string_view) {
  Sketch sketch = view();
  fade(sketch, 0, 36, 2, 1);
  fade(sketch, 36, 76, 1, 0);
  for (auto [x, y] : {std::pair{14, 8}, {47, 15}, {71, 5}, {103, 12}, {139, 6}, {152, 20}, {28, 24}}) sketch.put(x, y, " .\n...\n .");
  sketch.paint(ball(112, 74, 17), {0, 0, 0, 1, 1, 2, 2});
  sketch.paint(ball(30, 112, 70, 38), {1, 2, 2, 2, 1});
  sketch.paint(ball(130, 116, 66, 36), {1, 2, 2, 2, 1});
  sketch.paint(ball(80, 180, 140, 80), {0, 1, 1, 2, 1});
  // Somebody has lit the stove.
  sketch.paint(limb({{81, 76, 1}, {79, 69, 2}, {83, 62, 2.6}, {79, 54, 3}, {83, 47, 2}}), CLOUD);
  sketch.paint(limb({{149, 88, 1}, {147, 81, 2}, {151, 74, 2.6}, {148, 67, 2}}), CLOUD);
  house(sketch, 56, 109, 32);
  tree(sketch, 98, 108, 6);
  tree(sketch, 116, 114, 7);
  house(sketch, 124, 121, 32);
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

Picture meeting(std::string_view edition) {
  Sketch sketch = view();
  fade(sketch, 0, 60, 1, 0);
  for (auto [x, y, r] : {std::tuple{28., 20., 8.}, {118., 12., 6.}})
    sketch.paint(ball(x, y, r * 1.4, r) + ball(x + r * 1.5, y + 2, r, r * 0.7) + ball(x - r * 1.5, y + 3, r, r * 0.6), CLOUD);
  sketch.paint(ball(40, 96, 90, 40), {1, 1, 1, 1, 1, 2, 2});
  for (double x = 4; x < WIDTH; x += 19) tree(sketch, x, 78 - std::fmod(x * 3, 7), 7 + std::fmod(x, 3));
  fill(sketch.picture, 0, 78, WIDTH, 66, 1);
  fill(sketch.picture, 0, 78, WIDTH, 1, 3);
  grass(sketch, 92, 5, 2);
  sketch.paint(shape({{-4, 96, 1}, {60, 93}, {164, 97, 1}, {164, 122, 1}, {80, 119}, {-4, 123, 1}}), {0, 0, 0, 1, 1, 2});
  for (auto [x, y] : {std::pair{18, 112}, {70, 100}, {88, 114}, {140, 104}, {52, 116}}) sketch.put(x, y, " --\n-  +\n ++");
  place(sketch, figure("front/starter_grass").mirrored(), 34, 76);
  place(sketch, figure(edition == "vessik" ? "front/follower" : "front/starter_water"), 82, 74);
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
  const double rows[] = {62, 68, 77, 90, 110, 144};
  int field = 0;
  for (int row = 0; row < 5; ++row) {
    double top = rows[row], bottom = rows[row + 1], wide = 18 + row * 9;
    auto fan = [](double x, double y) { return 80 + (x - 80) * (y - 30) / 60; };
    for (double x = -160 + row * 11; x < 330; x += wide * 60 / (bottom - 30) * 1.4) {
      double next = x + wide * 60 / (bottom - 30) * 1.4;
      const Form patch =
          shape({{fan(x, top), top, 1}, {fan(next, top), top, 1}, {fan(next, bottom), bottom, 1}, {fan(x, bottom), bottom, 1}});
      sketch.paint(patch, {0, 0, 0, 1, 1, 2, 2});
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
  fill(sketch.picture, 32, 119, 64, 5, 1);
  grass(sketch, 121, 5, 3);
  grass(sketch, 136, 13, 2);
  return sketch.picture;
}

struct View {
  std::string_view name;
  Picture (*draw)(std::string_view edition);
};
constexpr View VIEWS[] = {{"title/title", titlePicture}, {"intro/scene1", homeTown}, {"intro/scene2", meeting}, {"intro/scene3", outlook}};

}  // namespace

std::vector<Artwork> sceneArt(std::string_view edition) {
  std::vector<Artwork> art;
  for (const View& view : VIEWS) art.push_back({view.name, view.draw(edition)});
  for (const Drawing& drawing : battleTileDrawings()) art.push_back({drawing.name, drawing.draw()});
  return art;
}

}  // namespace practice
