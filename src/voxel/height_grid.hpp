// `HeightGrid`: a landscape of columns, four pixels wide. The flat map draws an object shifted north by its height; reversing that gives
// each column its height, and the rows of the picture that its top and its walls show.
#pragma once

#include <array>
#include <memory>
#include <set>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "voxel/cells.hpp"

namespace voxel {

constexpr int CELL = 16, VOXEL = 4, PER = CELL / VOXEL, WATER = -6, RUNX = 40, RAMP = 12 * CELL;

struct Roof {
  double x1 = 0, x2 = 0, y0 = 0, y1 = 0, h = 0, k = 0, c = 0, maxRise = 0;
  bool eastWest = false;      // direction of the ridge
  std::optional<Colour> hue;  // of the last column that joined it
  std::array<double, 4> hueSum{};
  int cx2 = 0;
  double step = 0;  // px between the back edges of its deepest and its shallowest column
};
struct Waterfall {
  double x1 = 0, x2 = 0, y0 = 0, y1 = 0, z0 = 0, z1 = WATER;
};
struct Light {
  double x = 0, y = 0, r = 0, s = 0;
  bool door = false;  // false: a street lamp
};
struct Room {
  double wall = 0;                                  // height
  int back = 0;                                     // depth of the back wall's art, in cells
  int walls = 0, sides = 0, things = 0, edges = 0;  // counts of what was built
};

struct HeightGrid {
  static constexpr float NONE = -1e9f;  // for columns without a value

  int x0 = 0, y0 = 0, cols = 0, rows = 0;  // cells
  int vcols = 0, vrows = 0, px = 0, py = 0;
  bool hasWater = false;
  std::optional<Room> room;

  // --- values by column, row by row from the north-west
  std::vector<float> H, S, K, C, L;        // top, facade, the art's row K·y + C, shade
  std::vector<float> FL, U, CAP, shore;    // optional: `NONE` for columns without a value
  std::vector<uint8_t> W, R, F, B, SW, V;  // walkable crown, rock, leaves, building, sways, void
  std::vector<float> sun, ao, glow;        // computed by the lighting

  std::vector<Roof> roofs;
  std::vector<Waterfall> falls;
  std::vector<Light> lights;
  struct Counts {
    int caveMounds = 0, patternTrees = 0, patternCand = 0, crownCells = 0, gapFills = 0, crownVoxels = 0, lampsByTile = 0, lampsByArt = 0,
        voidFlat = 0, exitFloors = 0;
    std::string exitNote;
  } counts;

  size_t at(int vx, int vy) const { return size_t(vy) * size_t(vcols) + size_t(vx); }
  bool inside(int vx, int vy) const { return vx >= 0 && vy >= 0 && vx < vcols && vy < vrows; }
};

struct LampMemory {                    // street lamps found on a map
  std::unordered_set<uint64_t> cells;  // by `cellKey`
  std::set<int> tiles;                 // their metatiles: all cells with the same ones are lamps
};
constexpr uint64_t cellKey(int cx, int cy) { return uint64_t(uint32_t(cx)) << 32 | uint32_t(cy); }

struct BuildOptions {
  enum class Round : uint8_t { None, Full, Soft, Ridge };
  double heightScale = 1;
  std::function<void()> tick = [] {};  // called wherever a build can be paused
  bool lumps = true, cave = false, indoor = false, rock = false, roofs = false, ridgeEastWest = false, treesFromArt = false, falls = true;
  int reliefBlock = 2, reliefStep = 2;
  Round round = Round::None;
  bool crownShade = false;  // crowns are lower where their art is dark
  std::unordered_map<uint64_t, CellKind>* kindMemo = nullptr;
  LampMemory* lampMemory = nullptr;
};

// Verdicts about tiles, kept between builds: once judged on screen, a tile keeps its shape wherever it is. One for each running game.
struct TileVerdicts {
  std::unordered_map<uint64_t, bool> borderWater, leaf, rock, tileRock;
  std::unordered_map<int, double> rooms;  // by map
  std::unordered_map<int, std::unordered_map<uint64_t, double>> falls;
  static uint64_t key(const CellInfo& cell) { return uint64_t(uint32_t(cell.pair ? cell.pair : -cell.map)) << 32 | uint32_t(cell.mid); }
};

std::unique_ptr<HeightGrid> buildHeights(const CellSource& source, int x0, int y0, int cols, int rows, const BuildOptions& options,
                                         TileVerdicts& verdicts);

}  // namespace voxel
