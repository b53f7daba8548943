/*
 * Draws blocks, lettered stamps and shaded balls straight into a picture, pixel by pixel. There is
 * no check of the sides here, so whatever reaches beyond them is left to Picture::set.
 */
#include "practice/brush.hpp"

#include <cmath>

namespace practice {

void fill(Picture& picture, int x, int y, int width, int height, uint8_t shade) {
  for (int j = y; j < y + height; ++j)
    for (int i = x; i < x + width; ++i) picture.set(i, j, shade);
}

void stamp(Picture& picture, int x, int y, std::string_view rows) {
  if (rows.starts_with('\n')) rows.remove_prefix(1);
  int left = x;
  for (char letter : rows) {
    size_t shade = std::string_view(".-+#").find(letter);
    if (letter == '\n') {
      ++y;
      x = left;
      continue;
    }
    if (shade != std::string_view::npos) picture.set(x, y, uint8_t(shade));
    ++x;
  }
}

void clump(Picture& picture, double x, double y, double radius) {
  for (int j = int(y - radius) - 1; j <= int(y + radius) + 1; ++j) {
    for (int i = int(x - radius) - 1; i <= int(x + radius) + 1; ++i) {
      // `light` runs from about -1 to 1, since 1.56 is the length of (1, 1.2), and is highest at
      // the upper left. The rim is about 1.1 pixels thick at any radius: with 7 it begins at 0.84
      // of the way out.
      double dx = (i + 0.5 - x) / radius, dy = (j + 0.5 - y) / radius, far = std::hypot(dx, dy), light = -(dx + dy * 1.2) / 1.56;
      if (far > 1) continue;
      bool rim = far > 1 - 1.1 / radius;
      picture.set(i, j, rim ? (light > 0.45 ? 2 : 3) : light > 0.42 ? 0 : light > -0.25 ? 1 : 2);
    }
  }
}

}  // namespace practice
