// Lighting and meshes of landscapes with a few columns.
#include <gtest/gtest.h>

#include "voxel/lighting.hpp"
#include "voxel/mesher.hpp"

namespace voxel {
namespace {

// Lights and meshes small hand-made height grids and checks the numbers that come out. lawn()
// gives flat ground at height 0 with K and L at 1; a test then raises voxels or adds roofs, lights
// and further layers before it hands the grid on. Sun and ao have to be baked again after a change
// of height. A voxel is four pixels wide, and a quad of a mesh is four corners in a row, whose
// alpha tells its cover.
HeightGrid lawn(int vcols, int vrows) {
  HeightGrid grid;
  grid.vcols = vcols;
  grid.vrows = vrows;
  const auto all = size_t(vcols * vrows);
  for (auto* zero : {&grid.H, &grid.S, &grid.C}) zero->assign(all, 0);
  for (auto* one : {&grid.K, &grid.L}) one->assign(all, 1);
  return grid;
}

// Corners that are not on a lit top get -100, so that a search for the highest top passes over
// walls and waterfalls.
double top(const host::MeshVertex& v) { return v.a == uint8_t(Cover::Lit) ? v.z : -100; }

// The number of quads whose corners have this cover.
int quadsOf(const Shape& shape, Cover cover) { return int(std::ranges::count(shape.corners, uint8_t(cover), &host::MeshVertex::a)) / 4; }

}  // namespace

// --- light

TEST(Lighting, AColumnThrowsItsShadowToTheSouthEastAndCrowdsInOnTheRest) {
  HeightGrid grid = lawn(24, 24);
  bakeLight(grid);
  EXPECT_EQ(std::ranges::count(grid.sun, 1), 24 * 24);
  EXPECT_EQ(std::ranges::count(grid.ao, 1), 24 * 24);

  grid.H[grid.at(8, 8)] = 32;
  bakeLight(grid);
  for (int y = 0; y < 24; ++y)
    for (int x = 0; x < 24; ++x) {
      // The eight voxels around the column lose the most light and the sixteen beyond them less;
      // from ring 3 on, and on the column itself, nothing is lost.
      const int ring = std::max(std::abs(x - 8), std::abs(y - 8));
      EXPECT_NEAR(grid.ao[grid.at(x, y)], ring == 1 ? .966 : ring == 2 ? .9881 : 1, 1e-6);
      EXPECT_TRUE(grid.sun[grid.at(x, y)] == 1 || (x > 8 && y >= 8)) << x << ", " << y;
    }
  EXPECT_EQ(grid.sun[grid.at(11, 10)], 0);
  EXPECT_EQ(grid.sun[grid.at(15, 12)], 1);  // the shadow is no longer than the column is high
  bakeLight(grid, {.sun = {}});
  EXPECT_EQ(std::ranges::count(grid.sun, 1), 24 * 24);

  std::ranges::fill(grid.H, 32);
  grid.H[grid.at(8, 8)] = 0;
  bakeLight(grid);
  EXPECT_FLOAT_EQ(grid.ao[grid.at(8, 8)], .6f);
}

TEST(Lighting, RoofsThrowTheShadowOfTheirRidge) {
  HeightGrid grid = lawn(30, 30);
  // With h at 0, the whole shadow comes from the rise of the roof. The roof ends at x = 48 and
  // voxel 13 begins at 52, so the dark voxel lies beyond its eastern edge.
  grid.roofs = {{.x1 = 16, .x2 = 48, .y0 = 16, .y1 = 64, .h = 0, .maxRise = 20, .eastWest = true}};
  bakeLight(grid);
  EXPECT_EQ(grid.sun[grid.at(13, 11)], 0);
  EXPECT_EQ(std::ranges::count(grid.H, 0), 900);
}

TEST(Lighting, RoomsAreDarkerTowardsTheirWalls) {
  HeightGrid grid = lawn(30, 20);
  for (int x = 0; x < 30; ++x) grid.H[grid.at(x, 0)] = 32;
  bakeLight(grid, {.sun = {}, .room = true});
  // Row 4 is beyond the two rings that a column darkens, so this .9 comes from the room option; at
  // row 12 it has faded out.
  EXPECT_FLOAT_EQ(grid.ao[grid.at(15, 4)], .9f);
  EXPECT_FLOAT_EQ(grid.ao[grid.at(15, 12)], 1);
}

TEST(Lighting, LampsLightTheirOwnCellAndTheGroundAround) {
  HeightGrid grid = lawn(24, 24);
  EXPECT_TRUE(glowOf(grid).empty());
  grid.H[grid.at(9, 9)] = 20;
  grid.H[grid.at(13, 9)] = 20;
  // Both lamps stand in the cell of voxels 8 to 11. Each takes away half of the darkness that is
  // left: 1 - .5 * .5 = .75.
  grid.lights = {{.x = 40, .y = 40, .r = 40, .s = .5}, {.x = 40, .y = 40, .r = 40, .s = .5}};
  EXPECT_FLOAT_EQ(glowOf(grid)[grid.at(9, 9)], .75f);  // the lamp's own cell is lit despite its height; two lights are not simply added
  EXPECT_EQ(glowOf(grid)[grid.at(13, 9)], 0);
  EXPECT_GT(glowOf(grid)[grid.at(13, 10)], 0);
  for (Light& light : grid.lights) light.door = true;
  EXPECT_EQ(glowOf(grid)[grid.at(9, 9)], 0);

  bakeLight(grid);
  // The shore ends up in alpha: .5 becomes 128, and NONE becomes 255.
  grid.shore.assign(grid.H.size(), HeightGrid::NONE);
  grid.shore[0] = .5f;
  const host::ImageData image = lightImage(grid);
  EXPECT_EQ(image.at(0, 0), (host::Pixel{255, 255, 255, 128}));
  EXPECT_LT(image.at(12, 12).b, 200);
  EXPECT_EQ(image.at(12, 12).a, 255);
}

// --- triangles

TEST(Mesher, FlatGroundIsOneFaceThatShowsItsOwnPixels) {
  HeightGrid grid = lawn(8, 6);
  grid.px = 160;
  grid.py = -32;
  const Shape shape = meshOf(grid);
  ASSERT_EQ(shape.corners.size(), 4u);
  EXPECT_EQ(shape.triangles, (std::vector<uint32_t>{0, 1, 2, 0, 2, 3}));
  // Eight voxels from 160 end at 192. Faces reach .08 past their edge, while u and v stay on exact
  // pixels.
  EXPECT_FLOAT_EQ(shape.corners[2].x, 192.08f);
  EXPECT_FLOAT_EQ(shape.corners[2].y, -7.92f);
  EXPECT_TRUE(shape.corners[0].u == 160 && shape.corners[0].v == -32 && shape.corners[2].u == 192 && shape.corners[2].v == -8);
}

TEST(Mesher, WallsAreCutWhereTheirArtTurns) {
  struct Row {
    float high, low, facade, cap;
    int strips;
    std::vector<double> heights;  // of the southern faces
  };
  // A wall is cut at the height of its facade and once more one cap below it: 20 and 4 give cuts
  // at 20 and 16, hence three strips. In the last row, ground at 0 stands amid -6.
  for (const Row& row : {Row{32, 0, 32, 0, 1, {-.08, 32.08}},
                         {32, 0, 20, 0, 2, {-.08, 20, 32.08}},
                         {32, 0, 20, 4, 3, {-.08, 16, 20, 32.08}},
                         {0, -6, 0, 0, 1, {-6.08, .08}}}) {
    HeightGrid grid = lawn(5, 5);
    std::ranges::fill(grid.H, row.low);
    const size_t i = grid.at(2, 2);
    grid.H[i] = row.high;
    grid.S[i] = row.facade;
    grid.CAP.assign(grid.H.size(), HeightGrid::NONE);
    if (row.cap > 0) grid.CAP[i] = row.cap;
    const Shape shape = meshOf(grid);
    EXPECT_EQ(quadsOf(shape, Cover::PlainWall), 3 * row.strips);  // no northern face, as it is never visible
    std::vector<double> heights;
    // The southern face lies at y = 12, where voxel 2 ends. One of its upright edges is enough to
    // find both ends of each strip; a cut shared by two strips appears twice and is reduced to one
    // below.
    for (const host::MeshVertex& v : shape.corners)
      if (v.a == uint8_t(Cover::PlainWall) && v.y == 12 && std::abs(v.x - 7.92f) < .01f) heights.push_back(v.z);
    std::ranges::sort(heights);
    heights.erase(std::unique(heights.begin(), heights.end()), heights.end());
    ASSERT_EQ(heights.size(), row.heights.size());
    for (size_t n = 0; n < heights.size(); ++n) EXPECT_NEAR(heights[n], row.heights[n], 1e-5);
    // Darker at the foot, and darker still towards water.
    const auto foot = std::ranges::find_if(shape.corners, [](const auto& v) { return v.a == uint8_t(Cover::PlainWall); });
    // 255 * .8 * .78 gives 159, and towards water 115. This needs a wall's first corner to be at
    // its foot.
    EXPECT_EQ(foot->r, std::lround(255 * .8 * .78 * (row.low < 0 ? .72 : 1)));
  }
}

TEST(Mesher, OnlyAFrontHasWindows) {  // at the sides an edge of the roof is visible, which may be as blue as glass
  HeightGrid grid = lawn(5, 5);
  const size_t i = grid.at(2, 2);
  grid.H[i] = grid.S[i] = 32;
  grid.B.assign(grid.H.size(), 0);
  grid.B[i] = 1;
  grid.roofs = {{.x1 = 8, .x2 = 12, .y0 = 8, .y1 = 12, .h = 32, .k = 1, .maxRise = 20}};
  const Shape shape = meshOf(grid);
  EXPECT_EQ(quadsOf(shape, Cover::BuildingWall), 1);
  EXPECT_EQ(quadsOf(shape, Cover::PlainWall), 4);
}

TEST(Mesher, AThingShowsItsOwnColourAndNotTheLawnAtItsEdge) {
  HeightGrid grid = lawn(3, 3);
  grid.H[grid.at(1, 1)] = 8;
  const Shape shape = meshOf(grid);
  int walls = 0;
  for (size_t i = 0; i < shape.corners.size(); i += 4) {
    const host::MeshVertex &from = shape.corners[i], &to = shape.corners[i + 1];
    if (from.a != uint8_t(Cover::PlainWall)) continue;
    ++walls;
    // A face's first two corners lie along its foot. Equal x therefore means a side, which keeps
    // to one column of the art; otherwise it is the front, which keeps to one row. Voxel 1 starts
    // at pixel 4, and the centre of its pixel 2 is 6.5.
    EXPECT_TRUE(from.x == to.x ? from.u == 6.5f : from.v == 6.5f) << from.u << ", " << from.v;  // the pixel that represents the voxel
  }
  EXPECT_EQ(walls, 3);
}

TEST(Mesher, TallGrassStaysInPiecesThatCanPart) {
  HeightGrid grid = lawn(4, 4);
  grid.SW.assign(16, 1);
  for (auto [height, pieces] : {std::pair(5.f, 4), {14.f, 1}}) {
    std::ranges::fill(grid.H, height);
    EXPECT_EQ(quadsOf(meshOf(grid), Cover::Swaying), pieces);
  }
}

TEST(Mesher, PiecesShowEverythingOnce) {
  HeightGrid grid = lawn(16, 16);
  for (int y = 4; y < 10; ++y)
    for (int x = 5; x < 12; ++x) grid.H[grid.at(x, y)] = grid.S[grid.at(x, y)] = float(16 + 4 * (x == 8));
  grid.roofs = {{.x1 = 20, .x2 = 48, .y0 = 16, .y1 = 40, .h = 16, .k = 1, .maxRise = 20}};
  grid.falls = {{.x1 = 36, .x2 = 52, .y0 = 44, .y1 = 62, .z0 = 32}};
  const auto area = [](const Shape& shape, bool upright) {
    double sum = 0;
    for (size_t i = 0; i < shape.corners.size(); i += 4) {
      const auto &a = shape.corners[i], &b = shape.corners[i + 1], &c = shape.corners[i + 2];
      const bool wall = a.a == uint8_t(Cover::PlainWall) || a.a == uint8_t(Cover::BuildingWall);
      if (wall == upright) sum += std::hypot(b.x - a.x, b.y - a.y) * std::hypot(c.x - b.x, c.y - b.y, c.z - b.z);
    }
    return sum;
  };
  const Shape whole = meshOf(grid);
  Shape parts;
  // The seams at voxel 8 run through both the box and the roof, and bounds of 99 reach past the
  // grid's 16.
  for (const Region& region : {Region{0, 0, 8, 8}, {8, 0, 99, 8}, {0, 8, 8, 16}, {8, 8, 16, 99}}) {
    const Shape part = meshOf(grid, {[] {}}, region);
    parts.corners.insert(parts.corners.end(), part.corners.begin(), part.corners.end());
  }
  for (bool upright : {false, true}) EXPECT_NEAR(area(parts, upright), area(whole, upright), .02 * area(whole, upright));
  EXPECT_EQ(quadsOf(parts, Cover::Waterfall), 1);
  double ridge = 0;
  for (const host::MeshVertex& v : parts.corners) ridge = std::max(ridge, top(v));
  // The columns reach only 20, so a top of 21 must be the roof's.
  EXPECT_EQ(ridge, 21);
}

}  // namespace voxel
