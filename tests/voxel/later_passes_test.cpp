// Later passes of a landscape: forests, roofs, lamps, rooms and waterfalls, on small maps drawn in letters.
#include <gmock/gmock.h>

#include "plan.hpp"

namespace voxel {
namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;

// Builds maps of letters into height grids and checks what is laid over the plain heights: woods,
// roofs, lights, rooms and waterfalls. A Plan turns each letter into a cell and keeps its tile
// verdicts from one build to the next, so tests can change a switch and build the same plan again.
// Roofs, lights and waterfalls are placed in pixels, 16 to a cell, while heights are read by
// voxel, four to a cell. PLAIN, like a Plan's default, leaves out lumps.
const BuildOptions PLAIN{.lumps = false};

// Of the cell's central voxel.
size_t middle(const HeightGrid& grid, int cx, int cy) { return grid.at((cx - grid.x0) * PER + 2, (cy - grid.y0) * PER + 2); }

TEST(Woods, AreKnownByTheirPattern) {
  std::vector<std::string> wood;
  // Four tiles that repeat every two cells in both directions. Only with kestmar set do they count
  // as a forest, and then all 8 * 8 cells do; one tile repeated, as in the wall below, is no
  // pattern.
  for (int i = 0; i < 4; ++i) wood.insert(wood.end(), {"pqpqpqpq", "rsrsrsrs"});
  Plan plan(wood);
  EXPECT_EQ(plan.build()->counts.patternTrees, 0);
  plan.kestmar = true;
  const auto grid = plan.build();
  EXPECT_EQ(grid->counts.patternTrees, 64);
  EXPECT_TRUE(grid->F[middle(*grid, 3, 3)]);

  Plan wall(std::vector<std::string>(8, "pppppppp"));
  wall.kestmar = true;
  EXPECT_EQ(wall.build()->counts.patternTrees, 0);
}

TEST(Woods, HaveTopsThatOneWalksBeneath) {
  const auto grid = Plan({".....", ".ggg.", ".ttt.", ".ggg.", ".ttt.", "....."}).build();
  for (int cy = 1; cy <= 4; ++cy) EXPECT_EQ(grid->H[middle(*grid, 2, cy)], 16) << cy;
  EXPECT_TRUE(grid->W[middle(*grid, 2, 1)] && grid->SW[middle(*grid, 2, 1)]);
}

TEST(Woods, HaveNoHolesButPaths) {
  struct Case {
    std::vector<std::string> plan;
    int filled;
  };
  // The first gap is closed in on all sides and gets filled. The second runs from edge to edge and
  // stays open as a path.
  const Case CASES[] = {
      {{"TTTTT", "TTTTT", "TT.TT", "TTTTT", "TTTTT"}, 1},
      {{"TT.TT", "TT.TT", "TT.TT", "TT.TT", "TT.TT"}, 0},
      {{"TT,TT", "TT.TT", "TT,TT", "TT,TT", "TT,TT"}, 1},  // the lawn leads only to paving
  };
  for (const Case& test : CASES) {
    const auto grid = Plan(test.plan).build();
    EXPECT_EQ(grid->counts.gapFills, test.filled);
  }
}

TEST(Woods, HaveCrownsAsTheirArtPaintsThem) {
  std::vector<std::string> rows(8, "..TTTTTT..");
  const auto grid = Plan(rows).build({.lumps = false, .treesFromArt = true, .round = BuildOptions::Round::Full});
  std::vector<float> across;
  for (int vx = 7; vx < 13; ++vx) across.push_back(grid->H[grid->at(vx, 16)]);
  EXPECT_THAT(across, ElementsAre(0, 27, 30, 32, 32, 32));
  // Voxel 8 is the western edge of the wood, where the crown is 27 high. The light follows that
  // height: 27 + 2 of the full 32.
  EXPECT_EQ(grid->L[grid->at(8, 16)], 29 / 32.f);
}

TEST(Roofs, AreOneForEachBuilding) {
  struct Case {
    const char* what;
    std::vector<std::string> plan;
    bool eastWest;
    std::vector<std::pair<double, double>> roofs;
  };
  // Each pair is a roof's western and eastern end in pixels: a house from cell 1 to cell 5 spans
  // 16 to 96. An empty list demands that there is no roof. The last plan is eight cells wide and
  // gets two roofs that meet at 80.
  const Case CASES[] = {
      {"a mouth beside it", {".......", ".####M.", ".####o.", ".####o.", "......."}, false, {}},
      {"a narrow end of another colour", {".......", ".####$.", ".####$.", ".####$.", "......."}, false, {{16, 96}}},
      {"another house", {".......", ".###$$.", ".###$$.", ".###$$.", "......."}, false, {{16, 64}, {64, 96}}},
      {"an end of stone", {".......", ".####o.", ".####o.", ".####o.", "......."}, false, {{16, 96}}},
      {"a shallower wing", {"........", ".###....", ".###....", ".######.", ".######.", ".######.", "........"}, true, {{16, 112}}},
      {"a slope of steps",
       {"..........", ".##.......", ".##.......", ".####.....", ".####.....", ".######...", ".######...", ".########.", ".########.",
        ".########.", ".........."},
       true,
       {{16, 80}, {80, 144}}},
  };
  for (const Case& test : CASES) {
    const auto grid = Plan(test.plan).build({.lumps = false, .roofs = true, .ridgeEastWest = test.eastWest});
    std::vector<std::pair<double, double>> found;
    for (const Roof& roof : grid->roofs) found.push_back({roof.x1, roof.x2});
    EXPECT_THAT(found, ElementsAreArray(test.roofs)) << test.what;
  }
}

TEST(Lamps, AreLitOnDoorstepsAndInStreets) {
  Plan town({",,,,,,,,,,", ",###,,,l,,", ",###,,,,,,", ",#D#,,,,,,", ",,,,,,,,,,", ",,,,,##,,,", ",,,,,,,,,,"});
  for (CellInfo& cell : town.cells) cell.town = true;
  LampMemory memory;
  BuildOptions options{.lumps = false, .lampMemory = &memory};
  const auto grid = town.build(options);
  ASSERT_EQ(grid->lights.size(), 2u);
  const Light &lamp = grid->lights[0], &door = grid->lights[1];
  // The lamp stands in cell 7, 1, so its light is at 7 * 16 + 8 and 16 + 12. The door in cell 2, 3
  // lights the ground below it: 70 is six pixels into row 4.
  EXPECT_THAT((std::array{lamp.x, lamp.y, lamp.r}), ElementsAre(120, 28, 34));
  EXPECT_THAT((std::array{door.x, door.y, door.r}), ElementsAre(40, 70, 26));
  EXPECT_TRUE(grid->B[middle(*grid, 1, 1)]);
  EXPECT_FALSE(grid->B[middle(*grid, 5, 5)]);  // a block without a door
  EXPECT_THAT(memory.tiles, ElementsAre(18));

  // Only the cells are forgotten, while tile 18 stays remembered as a lamp; outside a town even
  // that finds none.
  memory.cells.clear();
  for (CellInfo& cell : town.cells) cell.town = false;
  EXPECT_EQ(town.build(options)->counts.lampsByArt, 0);
}

TEST(Rooms, AreDollHouses) {
  Plan house(
      {"          ", " wwwwwwww ", " wwwwwwww ", " ffffffff ", " ffffwfff ", " ffffffff ", " fffffff  ", "  x       ", "          "});
  const auto grid = house.build({.lumps = false, .indoor = true});
  ASSERT_TRUE(grid->room);
  EXPECT_EQ(grid->room->back, 2);
  EXPECT_EQ(grid->room->things, 1);
  EXPECT_EQ(grid->room->edges, 10);
  std::vector<float> down;
  for (int cy = 0; cy < 7; ++cy) down.push_back(grid->H[middle(*grid, 5, cy)]);
  EXPECT_THAT(down, ElementsAre(0, 48, 48, 0, 12, 0, 0));
  EXPECT_EQ(grid->CAP[middle(*grid, 5, 1)], 16);
  EXPECT_EQ(grid->H[grid->at(3, 4 * PER)], 48);  // a thin wall in the west, which shows a column of the back wall
  EXPECT_EQ(grid->U[grid->at(3, 4 * PER)], 2 * CELL + 8 - 14);
  EXPECT_EQ(grid->counts.exitFloors, 1);
  EXPECT_EQ(grid->counts.exitNote, "ground 0.05/0.83");
  EXPECT_EQ(grid->C[middle(*grid, 2, 7)], -CELL);  // it shows the floor in front of it
}

TEST(Waterfalls, RunDownFromTheCliffsBesideThem) {
  Plan river({"##VV##", "##VV##", "..~~..", "~~~~~~", "~~~~~~"});
  const auto grid = river.build();
  ASSERT_EQ(grid->falls.size(), 1u);
  const Waterfall& fall = grid->falls[0];
  EXPECT_THAT((std::array{fall.x1, fall.x2, fall.y0, fall.y1, fall.z0, fall.z1}), ElementsAre(32, 64, 0, 32, 16, -6));
  // The floor sinks by 22 over the 32 pixels of the fall. y = 1 is taken at the middle of its
  // voxel, 2, which gives 14.625.
  EXPECT_EQ(floorAt(*grid, 40, 1), 16 - 22 * 2 / 32.);
  EXPECT_EQ(floorAt(*grid, 40, 40), -6);
  EXPECT_EQ(floorAt(*grid, -1, 40), 0);
  EXPECT_TRUE(insideAt(*grid, 8, 8) && !insideAt(*grid, 40, 8));
  std::vector<float> shore;
  // Voxel 11 is still lawn, and 12 to 15 are the first cell of water, where the value grows by a
  // quarter per voxel; at 16 it is NONE.
  for (int vy = 11; vy < 17; ++vy) shore.push_back(grid->shore[grid->at(0, vy)]);
  EXPECT_THAT(shore, ElementsAre(0, .25f, .5f, .75f, 1, HeightGrid::NONE));

  // If the cliffs are outside the window, the waterfall keeps its height.
  const auto narrow = buildHeights({.cell = [&river](int x, int y) { return river.cell(x, y); }}, 2, 0, 2, 5, PLAIN, river.verdicts);
  // Only columns 2 and 3 are built, but the source still answers for the cliffs beside them.
  EXPECT_EQ(narrow->falls[0].z0, 16);
}

}  // namespace
}  // namespace voxel
