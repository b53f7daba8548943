/*
 * Holds the pieces that full pictures are built from: a blank sheet, creatures cut out to stand
 * over a background, dithered skies, trees, houses, grass and two kinds of lettering. The painters
 * draw straight onto the sketch they are given, so a later call covers an earlier one and a scene
 * has to be built from back to front. Coordinates may lie off the sheet: grass starts at -3, and
 * the rim in place reaches one pixel beyond the figure.
 */
#include "practice/art/scene_parts.hpp"

#include "practice/art/draw_lists.hpp"
#include "practice/brush.hpp"

namespace practice::scenes {

// Families are searched in the order listed and the first drawing whose name ends with `name`
// wins, so too short an ending can catch another drawing. Without a match the result is an empty
// picture, for which place draws nothing.
Picture figure(std::string_view name) {
  for (auto family : {starterDrawings(), meadowDrawings(), oddDrawings(), followerDrawings(), peopleDrawings(), battleTileDrawings()})
    for (const Drawing& drawing : family)
      if (drawing.name.ends_with(name)) return drawing.draw();
  return {};
}

// Cut out along its outline with a rim of white, like a picture in an album. Paper that is joined to its edge lets the view through.
void place(Sketch& sketch, const Picture& figure, int x, int y) {
  // In `seen`, 1 means the pixel will be drawn. The walk starts from all four sides and clears the
  // paper it can reach through shade 0, so white enclosed by an outline, such as an eye, stays
  // solid.
  Picture seen(figure.width, figure.height, 1);
  std::vector<std::pair<int, int>> open;
  for (int i = 0; i < figure.width; ++i) open.insert(open.end(), {{i, 0}, {i, figure.height - 1}});
  for (int i = 0; i < figure.height; ++i) open.insert(open.end(), {{0, i}, {figure.width - 1, i}});
  while (!open.empty()) {
    auto [i, j] = open.back();
    open.pop_back();
    // Neighbours are pushed without a look at the sides, so this leans on `at` and `set` to cope
    // with places outside. A cleared pixel is passed over when it turns up again, which is what
    // ends the walk.
    if (!seen.at(i, j) || figure.at(i, j) != 0) continue;
    seen.set(i, j, 0);
    open.insert(open.end(), {{i - 1, j}, {i + 1, j}, {i, j - 1}, {i, j + 1}});
  }
  // The whole rim goes down before the first pixel of the figure. In a single pass the 3 × 3 white
  // of one pixel would wipe out neighbours already drawn.
  for (bool rim : {true, false})
    for (int j = 0; j < figure.height; ++j)
      for (int i = 0; i < figure.width; ++i)
        if (seen.at(i, j)) {
          if (rim)
            fill(sketch.picture, x + i - 1, y + j - 1, 3, 3, 0);
          else
            sketch.picture.set(x + i, y + j, figure.at(i, j));
        }
}

// From one shade to the next in ever denser dots.
void fade(Sketch& sketch, int top, int bottom, uint8_t from, uint8_t to) {
  constexpr int ORDER[4][4] = {{0, 8, 2, 10}, {12, 4, 14, 6}, {3, 11, 1, 9}, {15, 7, 13, 5}};
  // A pixel turns to `to` once its threshold falls below the share of the way down, in sixteenths.
  // From 0 to 36, row 18 gives 288 > threshold * 36, so thresholds up to 7 pass: 3 and 1 in that
  // row, half the dots. Row `top` is wholly `from`.
  for (int y = top; y < bottom; ++y)
    for (int x = 0; x < WIDTH; ++x) sketch.picture.set(x, y, (y - top) * 16 > ORDER[y % 4][x % 4] * (bottom - top) ? to : from);
}

void tree(Sketch& sketch, double x, double y, double size) {
  // The crown is centred 1.6 sizes above the foot with a radius of one size, so it hides the upper
  // part of the trunk and leaves 0.6 of a size showing.
  sketch.paint(box(x - 1, y - size, x + 1, y), {1, 2, 2, 1, 1});
  clump(sketch.picture, x + 0.5, y - size * 1.6, size);
}

void house(Sketch& sketch, int x, int y, int width) {
  double ridge = width * 0.28;
  // The chimney comes before the roof, which then covers its foot.
  sketch.paint(box(x + width - 9, y - 30, x + width - 5, y - 18), {0, 1, 2, 1, 1});
  sketch.paint(box(x, y - 14, x + width, y), {0, 0, 1, 1, 3});
  const Form roof = shape({{x - 3., y - 13., 1}, {x + ridge, y - 26., 1}, {x + width - ridge, y - 26., 1}, {x + width + 3., y - 13., 1}});
  sketch.paint(roof, {1, 2, 2, 1, 1});
  sketch.pattern(roof, "        \n        \n  #   # \n        ");
  sketch.put(x + 4, y - 10, "#####\n#.#.#\n#####\n#.#.#\n#####");
  // The window takes 5 columns from x + 4 and the door 6 from x + width - 11, so a house narrower
  // than 20 would have them overlap.
  sketch.put(x + width - 11, y - 10, "######\n#++++#\n#++++#\n#++++#\n#++#+#\n#++++#\n#++++#\n#++++#\n#++++#\n#++++#\n######");
}

// A row of tufts that stand on y.
void grass(Sketch& sketch, int y, int step, uint8_t shade) {
  constexpr std::string_view TUFTS[] = {"  #\n  #  #\n# ## #\n #####", "#   #\n##  ##\n ## ##\n #####", "\n   #\n# ## #\n #####"};
  // `step` must be above 0 or the loop does not end. Shape, sideways shift and height run in
  // cycles of 3, 3 and 2, so the row repeats after six tufts.
  for (int x = -3, i = 0; x < WIDTH; x += step, ++i) {
    Picture tuft = drawn(TUFTS[i * 2 % 3]);
    for (uint8_t& each : tuft.shades) each = each ? shade : 0;
    sketch.picture.paste(tuft, x + i * 5 % 3, y - 3 + i * 7 % 2, true);
  }
}

namespace {

// `wide` is the step to the next letter, not the width of the form, which is drawn from the
// letter's own corner.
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
      {'L', 22, limb({{5, 5, r}, {5, 29, r}}) + limb({{5, 29, r}, {17, 29, r}}), "-   \n    \n  - \n    "},
      {'W', 34,
       limb({{4, 5, r}, {9, 29, r}}) + limb({{9, 29, r}, {16, 12, r}}) + limb({{16, 12, r}, {23, 29, r}}) + limb({{23, 29, r}, {28, 5, r}}),
       "+  \n+  "},
      {'M', 32,
       limb({{5, 29, r}, {5, 5, r}}) + limb({{5, 5, r}, {15, 21, r}}) + limb({{15, 21, r}, {25, 5, r}}) + limb({{25, 5, r}, {25, 29, r}}),
       "--  \n--  "},
  };
}

}  // namespace

// An edition's name in letters like cushions, each from another cloth.
void nameInCushions(Sketch& sketch, std::string_view edition, double y) {
  std::vector<Cushion> name;
  double wide = 0;
  // Letters without a cushion are dropped and take no room. "vessik" adds up to 25 + 23 + 24 + 24
  // + 13 + 25 = 134, so it starts at x = 13.
  for (char letter : edition)
    for (const Cushion& each : cushions())
      if (each.letter == std::toupper(letter)) wide += name.emplace_back(each).wide;
  double x = std::floor((WIDTH - wide) / 2);
  int i = 0;
  for (const Cushion& each : name) {
    const Form form = each.form.moved(x, y + (i++ % 2 ? 2 : 0));
    // The same form, moved by 2 and dark, is the shadow and has to be painted before the letter.
    sketch.paint(form.moved(2, 2), {3, 3, 3});
    sketch.paint(form, {0, 0, 1, 1, 2});
    sketch.pattern(form, each.cloth);
    x += each.wide;
  }
}

void words(Sketch& sketch, std::string_view text, int x, int y) {
  const Picture sheet = letters();
  for (char letter : text) {
    // The sheet has 16 letters to a row, by character code: 'P' is 80, so its cell starts at x =
    // 0, y = 40. Nothing wraps; 20 letters fill the width.
    sketch.picture.paste(sheet.part(letter % 16 * 8, letter / 16 * 8, 8, 8), x, y, true);
    x += 8;
  }
}

Sketch view() {
  Sketch sketch(WIDTH, HEIGHT);
  sketch.picture = Picture(WIDTH, HEIGHT);
  return sketch;
}

}  // namespace practice::scenes
