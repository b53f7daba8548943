/*
 * Copies, cuts and flips pictures pixel by pixel, and makes new ones from text with one letter for
 * each pixel. Shade 0 is the paper, which pasting can treat as clear.
 */
#include "practice/art/art.hpp"

namespace practice {

// With clear paper, pixels of shade 0 leave both shade and dye of the target alone.
void Picture::paste(const Picture& from, int x, int y, bool paperIsClear) {
  for (int row = 0; row < from.height; ++row)
    for (int column = 0; column < from.width; ++column)
      if (uint8_t shade = from.at(column, row); shade || !paperIsClear) {
        set(x + column, y + row, shade);
        setDye(x + column, y + row, from.dyeAt(column, row));
      }
}

Picture Picture::part(int x, int y, int w, int h) const {
  Picture part(w, h);
  for (int row = 0; row < h; ++row)
    for (int column = 0; column < w; ++column) {
      part.set(column, row, at(x + column, y + row));
      part.setDye(column, row, dyeAt(x + column, y + row));
    }
  return part;
}

Picture Picture::mirrored() const {
  Picture made(width, height);
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) made.set(width - 1 - x, y, at(x, y));
  return made;
}

// "-#\n+" gives a picture of 2 × 2: shades 1 and 3 above, 2 below. Any letter other than the three
// has shade 0.
Picture drawn(std::string_view rows) {
  // Lets a raw string start its drawing on a new line.
  if (rows.starts_with('\n')) rows.remove_prefix(1);
  std::vector<std::string_view> lines;
  size_t width = 0;
  while (!rows.empty()) {
    lines.push_back(rows.substr(0, rows.find('\n')));
    // The last line may have no line break, so no more is removed than is left.
    rows.remove_prefix(std::min(rows.size(), lines.back().size() + 1));
    width = std::max(width, lines.back().size());
  }
  Picture picture(int(width), int(lines.size()));
  auto shade = [](char letter) { return letter == '-' ? 1 : letter == '+' ? 2 : letter == '#' ? 3 : 0; };
  for (size_t y = 0; y < lines.size(); ++y)
    for (size_t x = 0; x < lines[y].size(); ++x) picture.set(int(x), int(y), uint8_t(shade(lines[y][x])));
  return picture;
}

}  // namespace practice
