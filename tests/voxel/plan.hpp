// `Plan`: small maps drawn in letters.
#pragma once

#include "voxel/build_context.hpp"

namespace voxel {

constexpr Colour LAWN{.52f, .8f, .35f}, SAND{.95f, .85f, .4f}, SEA{.25f, .45f, .85f}, STONE{.7f, .6f, .5f}, VIOLET{.6f, .4f, .8f},
    LEAVES{.2f, .5f, .2f}, GREY{.5f, .55f, .6f};

struct Letter {
  char letter;
  CellKind kind;
  int mid;
  Colour colour;
  int elev = 3;
  bool CellInfo::*flag = nullptr;
  Colour thing{};  // an object painted on it, and its columns of pixels
  int from = 0, to = 0;
};
constexpr Letter LETTERS[] = {
    {'.', CellKind::Ground, 1, LAWN},
    {':', CellKind::Solid, 1, LAWN},  // lawn that cannot be entered
    {',', CellKind::Ground, 2, SAND},
    {'~', CellKind::Water, 3, SEA},
    {'^', CellKind::Grass, 4, LAWN},
    {'_', CellKind::Ledge, 5, STONE},
    {'#', CellKind::Solid, 6, VIOLET},
    {'$', CellKind::Solid, 7, {.8f, .4f, .5f}},  // a house of another colour
    {'D', CellKind::Door, 8, VIOLET},
    {'o', CellKind::Solid, 9, STONE},
    {'M', CellKind::Door, 10, {.05f, .05f, .05f}, 3, &CellInfo::caveDoor},
    {'T', CellKind::Solid, 11, LEAVES, 3, &CellInfo::tree},
    {'t', CellKind::Solid, 12, LEAVES},  // a tree known only by its art
    {'c', CellKind::Ground, 13, LEAVES, 3, &CellInfo::canopy},
    {'i', CellKind::Solid, 14, SAND, 3, nullptr, {.3f, .3f, .35f}, 4, 12},  // a post
    {'B', CellKind::Solid, 15, VIOLET, 3, &CellInfo::border},
    {'4', CellKind::Ground, 16, STONE, 4},
    {'5', CellKind::Ground, 16, STONE, 5},
    {'6', CellKind::Ground, 16, STONE, 6},
    {'3', CellKind::Ground, 16, STONE, 3},
    {'/', CellKind::Ground, 17, STONE, 15},                                    // stairs
    {'l', CellKind::Solid, 18, SAND, 3, nullptr, {.3f, .3f, .35f}, 4, 8},      // a street lamp
    {'g', CellKind::Ground, 19, LEAVES, 3, nullptr, {.1f, .25f, .1f}, 8, 16},  // treetops known only by their art
    {'p', CellKind::Solid, 20, GREY},  // with the next ones: a forest of trees that cover two by two cells
    {'q', CellKind::Solid, 21, GREY},
    {'r', CellKind::Solid, 22, GREY},
    {'s', CellKind::Solid, 23, GREY},
    {'V', CellKind::Water, 24, SEA, 3, &CellInfo::waterfall},
    {' ', CellKind::Solid, 25, {}},  // the black around rooms
    {'w', CellKind::Solid, 26, VIOLET},
    {'f', CellKind::Ground, 27, SAND},
    {'x', CellKind::Ground, 28, {.05f, .05f, .05f}},                       // the exit
    {'h', CellKind::Solid, 29, LAWN, 3, nullptr, {.3f, .3f, .35f}, 4, 8},  // a street lamp on the lawn
};

struct Plan {
  std::vector<std::string> rows;
  TileVerdicts verdicts;
  std::vector<CellInfo> cells;
  int left = 0, top = 0;  // position of its corner
  bool kestmar = false;

  explicit Plan(std::vector<std::string> plan, int x = 0, int y = 0) : rows(std::move(plan)), left(x), top(y) {
    for (const std::string& row : rows)
      for (char c : row) {
        CellInfo cell{.kind = letter(c).kind, .mid = letter(c).mid, .elev = letter(c).elev, .map = c == '~' ? 2 : 1, .pair = 1};
        if (letter(c).flag) cell.*letter(c).flag = true;
        cells.push_back(cell);
      }
  }
  static const Letter& letter(char c) { return *std::ranges::find(LETTERS, c, &Letter::letter); }
  int wide() const { return int(rows[0].size()); }
  int high() const { return int(rows.size()); }
  const CellInfo* cell(int cx, int cy) const {
    const int x = cx - left, y = cy - top;
    return x < 0 || y < 0 || x >= wide() || y >= high() ? nullptr : &cells[size_t(y * wide() + x)];
  }
  std::optional<Colour> colour(double x, double y) const {
    const int cx = int(std::floor(x / CELL)), cy = int(std::floor(y / CELL));
    if (!cell(cx, cy)) return {};
    const char c = rows[size_t(cy - top)][size_t(cx - left)];
    const double inX = x - cx * CELL;
    return inX >= letter(c).from && inX < letter(c).to ? letter(c).thing : letter(c).colour;
  }
  std::unique_ptr<HeightGrid> build(const BuildOptions& options = {.lumps = false}, bool art = true) {
    CellSource source{.cell = [this](int x, int y) { return cell(x, y); }, .kestmar = kestmar};
    if (art) source.colour = [this](double x, double y) { return colour(x, y); };
    return buildHeights(source, left, top, wide(), high(), options, verdicts);
  }
};

}  // namespace voxel
