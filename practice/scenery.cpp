/*
 * Turns a plan of letters into a picture with collision codes, then cuts scenes into numbered
 * tiles and blocks without duplicates. A Scene is complete once its constructor returns: it checks
 * the plan, gives each cell its code and colours, has every letter drawn and refuses cells that
 * stay blank. A TileSet takes any number of scenes through cut and keeps growing, so maps share
 * its numbers. The sheet is made after the last scene, and the limit on tiles and blocks is
 * checked there.
 */
#include "practice/scenery.hpp"

#include <stdexcept>

namespace practice {

static constexpr size_t MOST = 256;  // tiles and blocks have numbers of one byte

// The rows are views into the plan, so its text must outlive the scene. Empty lines are skipped,
// and a plan without any row throws at the first access.
Scene::Scene(std::string_view plan, const std::vector<Look>& looks) {
  while (!plan.empty()) {
    std::string_view row = plan.substr(0, plan.find('\n'));
    plan.remove_prefix(std::min(plan.size(), row.size() + 1));
    if (!row.empty()) rows_.push_back(row);
  }
  width = int(rows_.at(0).size());
  height = int(rows_.size());
  if (width % 2 || height % 2) throw std::runtime_error("a plan needs whole blocks of 2 × 2 cells");
  picture = Picture(width * CELL, height * CELL);
  // Four for each cell: two halves across and two down.
  colourCode.resize(size_t(width) * size_t(height) * 4);
  auto look = [&](int x, int y) {
    auto found = std::find_if(looks.begin(), looks.end(), [&](const Look& l) { return l.letter == at(x, y); });
    if (found == looks.end()) throw std::runtime_error(std::string("a plan has the unknown letter ") + at(x, y));
    return *found;
  };
  // Codes and colours are set for the whole plan before anything is drawn. A drawing may recolour
  // cells to its right or below, and in a single pass their own codes would overwrite that.
  for (int y = 0; y < height; ++y) {
    if (int(rows_[size_t(y)].size()) != width) throw std::runtime_error("row " + std::to_string(y) + " of a plan has another length");
    for (int x = 0; x < width; ++x) {
      codes.push_back(look(x, y).code);
      setColourCode(x * 2, y * 2, 2, 2, codes.back());
    }
  }
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) look(x, y).draw(*this, x, y);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      std::vector<uint8_t> shades = picture.part(x * CELL, y * CELL, CELL, CELL).shades;
      if (std::count(shades.begin(), shades.end(), 0) == CELL * CELL)
        throw std::runtime_error(std::string("a plan has an invisible ") + at(x, y) + " at " + std::to_string(x) + "," + std::to_string(y));
    }
  }
}

void Scene::setColourCode(int x, int y, int w, int h, uint8_t code) {
  // A row has width * 2 halves: in a plan 4 cells wide, the half at 3,1 has index 11.
  for (int j = y; j < y + h; ++j)
    for (int i = x; i < x + w; ++i) colourCode[size_t(j * width * 2 + i)] = code;
}

char Scene::at(int x, int y) const { return rows_[size_t(std::clamp(y, 0, height - 1))][size_t(std::clamp(x, 0, width - 1))]; }

Scene::Extent Scene::extent(int x, int y) const {
  char letter = at(x, y);
  // The bounds are tested here because at() repeats the edge, and the loops below would then never
  // end.
  auto same = [&](int cx, int cy) {
    return cx >= 0 && cy >= 0 && cx < width && cy < height && (at(cx, cy) == letter || at(cx, cy) == 'D');
  };
  // An equal letter to the left or above means that the thing began earlier. Only the first row
  // and column are measured.
  if (same(x - 1, y) || same(x, y - 1)) return {};
  Extent extent{1, 1};
  while (same(x + extent.width, y)) ++extent.width;
  while (same(x, y + extent.height)) ++extent.height;
  return extent;
}

int TileSet::tile(const Picture& picture, uint8_t code) {
  // Growing things form one colour group, other codes are grouped by their upper four bits. Equal
  // shades with codes 0x12 and 7 share a tile, which keeps the code that came first; with 0x21 and
  // 0x35 they make two.
  bool green = code >> 4 == 1 || code == 7;  // all that grows
  auto [at, isNew] = numbers_.try_emplace({picture.shades, green ? 1 : code >> 4}, int(tiles_.size()));
  if (isNew) {
    tiles_.push_back(picture);
    colourCode.push_back(code);
  }
  return at->second;
}

std::vector<int> TileSet::cut(const Scene& scene) {
  std::vector<int> numbers;
  for (int y = 0; y < scene.height; y += 2) {
    for (int x = 0; x < scene.width; x += 2) {
      std::array<uint8_t, 4> cells{};
      for (int i = 0; i < 4; ++i) cells[size_t(i)] = scene.codes[size_t((y + i / 2) * scene.width + x + i % 2)];
      std::array<int, 16> made{};
      for (int i = 0; i < 16; ++i) {
        // A block is 4 × 4 tiles: for x = 2, y = 0 and i = 5 this is tile 5,1, at pixel 40,8.
        int left = x * 2 + i % 4, top = y * 2 + i / 4;
        made[size_t(i)] = tile(scene.picture.part(left * 8, top * 8, 8, 8), scene.colourCode[size_t(top * scene.width * 2 + left)]);
      }
      // The codes are part of the key, so blocks that look alike but differ in collision stay
      // apart.
      auto [at, isNew] = blockNumbers_.try_emplace({made, cells}, int(blocks.size()));
      if (isNew) {
        blocks.push_back(made);
        codes.push_back(cells);
      }
      numbers.push_back(at->second);
    }
  }
  return numbers;
}

Picture TileSet::sheet() const {
  if (std::max(tiles_.size(), blocks.size()) > MOST)
    throw std::runtime_error("too much for one set: " + std::to_string(tiles_.size()) + " tiles, " + std::to_string(blocks.size()) +
                             " blocks");
  // Rounded up to whole rows: 17 tiles need two rows, 16 pixels.
  Picture sheet(128, int(tiles_.size() + 15) / 16 * 8);
  for (size_t i = 0; i < tiles_.size(); ++i) sheet.paste(tiles_[i], int(i % 16) * 8, int(i / 16) * 8);
  return sheet;
}

}  // namespace practice
