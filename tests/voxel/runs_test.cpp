// Heights of runs, on small maps drawn in letters.
#include <gmock/gmock.h>

#include "plan.hpp"

namespace voxel {
namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;

// The height at the centre of each cell of one column.
std::vector<float> column(const HeightGrid& grid, int cx) {
  std::vector<float> heights;
  for (int cy = 0; cy < grid.rows; ++cy) heights.push_back(grid.H[grid.at(cx * PER + 2, cy * PER + 2)]);
  return heights;
}

TEST(Runs, StandAsHighAsTheirDepthAndSurroundingsSay) {
  // There is one height for each row of the plan, from north to south. The comparison also checks
  // the length, so a row added to a plan needs a number too.
  struct Case {
    const char* what;
    std::vector<std::string> plan;
    int column;
    BuildOptions options;
    std::vector<float> heights;
  };
  const BuildOptions plain{.lumps = false}, cave{.lumps = false, .cave = true, .rock = true}, rock{.lumps = false, .rock = true};
  // Depth is counted in rows: three rows of house are 32 high and two are 16, five rows of rock
  // are 32 and six are 48. The surroundings can overrule it, as the fountain on paving is three
  // rows deep but only 16 high. On a cave's floors the elevation counts, 16 for each step above 3,
  // so 4, 5 and 6 lie at 16, 32 and 48.
  const Case CASES[] = {
      {"a house", {"......", ".####.", ".####.", ".####.", "......"}, 2, plain, {0, 32, 32, 32, 0}},
      {"a wall", {"......", ".####.", ".####.", "......"}, 2, plain, {0, 16, 16, 0}},
      {"one as high as a player wants it", {"......", "######", "......"}, 2, {.heightScale = 1.25, .lumps = false}, {0, 12, 0}},
      {"a fence that goes north", {"...", ".#.", ".#.", ".#.", ".#.", "..."}, 1, plain, {0, 8, 8, 8, 8, 0}},
      {"rocks in the sea", {"~~~", "~o~", "~o~", "~o~", "~~~"}, 1, rock, {-6, 8, 8, 8, -6}},
      {"a mountain",
       {"......", "oooooo", "oooooo", "oooooo", "oooooo", "oooooo", "oooooo", "......"},
       2,
       rock,
       {0, 48, 48, 48, 48, 48, 48, 0}},
      {"a cliff", {"......", "oooooo", "oooooo", "oooooo", "oooooo", "oooooo", "......"}, 2, rock, {0, 32, 32, 32, 32, 32, 0}},
      {"a tower", {"#####", "#####", "#####", "#####", "#####", "#####", "##D##", "....."}, 1, plain, {64, 64, 64, 64, 64, 64, 64, 0}},
      {"a long house", {".....", "#####", "#####", "#####", "#####", "#####", "##D##", "....."}, 1, plain, {0, 32, 32, 32, 32, 32, 32, 0}},
      {"a statue", {",,,,,", ",,o,,", ",,o,,", ",,o,,", ",,,,,"}, 2, {.lumps = false, .indoor = false}, {0, 8, 8, 8, 0}},
      {"a fountain", {",,,,,,", ",,oo,,", ",,oo,,", ",,oo,,", ",,,,,,"}, 2, plain, {0, 16, 16, 16, 0}},
      {"a mound with a cave in it", {".....", "ooooo", "ooooo", "ooMoo", "....."}, 0, plain, {0, 16, 16, 16, 0}},
      {"a house before a hill",
       {"ooooo", "ooooo", "ooooo", "ooooo", "ooooo", "ooooo", "#####", "#####", "##D##", "....."},
       1,
       rock,
       {48, 48, 48, 48, 48, 48, 32, 32, 32, 0}},
      {"a house of stone, at its door", {"......", "oooooo", "oooooo", "ooDooo", "......"}, 2, plain, {0, 32, 32, 32, 0}},
      {"a wood above a cliff", {"ttttt", "ttttt", "ttttt", "ooooo", "ooooo", "....."}, 2, plain, {32, 32, 32, 16, 16, 0}},
      {"a house before a hedge",
       {"......", "tttttt", "tttttt", "######", "######", "##D###", "......"},
       2,
       plain,
       {0, 16, 16, 32, 32, 32, 0}},
      {"a ledge", {"...", "___", "..."}, 1, plain, {0, 4, 0}},
      {"lawn that nobody enters", {"::::#", "::::#", "::::#", "...:#"}, 0, plain, {0, 0, 0, 0}},
      {"the same far from any other", {".####::", ".####::", ".####::", ".####::"}, 6, plain, {32, 32, 32, 32}},
      {"the border beside another map's sea", {"BBB~", "BBB~", "BBB~"}, 1, plain, {-6, -6, -6}},
      {"a cave's levels", {"555", "###", "###", "###", "333"}, 1, cave, {32, 32, 32, 32, 0}},
      {"a boulder on one of them", {"4444", "4##4", "4##4", "4444"}, 1, cave, {16, 32, 32, 16}},
      {"stairs between two", {"444", "4/4", "666"}, 1, cave, {16, 16, 48}},
  };
  for (const Case& test : CASES) {
    SCOPED_TRACE(test.what);
    // Each case gets a new Plan, as the verdicts in a shared one would carry what was learnt from
    // one map's art over to the next.
    EXPECT_THAT(column(*Plan(test.plan).build(test.options), test.column), ElementsAreArray(test.heights));
  }
}

// A top shows row K·y + C of the flat picture.
TEST(Runs, DrawOutTheirArtAtTheNorthEndAlone) {
  // Placed at row -30, the plan begins at pixel -480, so K and C are checked against rows of the
  // world and not of the window.
  std::vector<std::string> deep(20, "####");
  deep.push_back("....");
  const auto grid = Plan(deep, -7, -30).build();
  auto k = [&](int cy) { return grid->K[grid->at(0, cy * PER)]; };
  auto shown = [&](int cy) { return k(cy) * float(grid->py + cy * CELL) + grid->C[grid->at(0, cy * PER)] - float(grid->py); };
  // The house is 32 high and its front needs the last 32 rows of the picture, so the top must do
  // with 32 fewer. The northern 12 cells, 192 pixels deep, make up for all of them by showing just
  // 160 rows.
  EXPECT_FLOAT_EQ(k(0), 160.f / 192);
  EXPECT_NEAR(shown(0), 0, 1e-3);
  EXPECT_NEAR(shown(11), 11 * 16 * 160 / 192., 1e-3);
  // Row 12 begins at 192 - 32 = 160, exactly where the stretched part ends, so the picture goes on
  // without a jump.
  EXPECT_NEAR(shown(12), 12 * 16 - 32, 1e-3);
  EXPECT_FLOAT_EQ(k(20), 1);

  const auto house = Plan({"....", "####", "####", "####", "....", "____"}).build();
  // Three cells are 48 pixels deep and 32 rows go to the front, which leaves 16 / 48. The ledge, 4
  // high and 16 deep, keeps 12 / 16 = .75.
  EXPECT_FLOAT_EQ(house->K[house->at(0, PER)], 1 / 3.f);
  EXPECT_FLOAT_EQ(house->S[house->at(0, PER)], 32);
  EXPECT_FLOAT_EQ(house->K[house->at(0, 5 * PER)], .75f);
}

TEST(Runs, PostsAreCutOutOfTheGroundAroundThem) {
  const auto grid = Plan({",,,", ",i,", ",,,"}).build();
  std::vector<float> across;
  for (int i = 0; i < PER; ++i) across.push_back(grid->H[grid->at(PER + i, PER + 1)]);
  EXPECT_THAT(across, ElementsAre(0, 8, 8, 0));
}

TEST(Runs, AStreetLampOnTheLawnIsNoBush) {
  Plan plan({"...", ".h.", "..."});
  // The outline covers pixels 4 to 7 from west to east, which is voxel 1 alone. The source hands
  // out a pointer to it, so it must outlive the build.
  const Outline post{.n = 48, .rows = 12, .cols = 4, .medW = 4, .minX = 4, .maxX = 7, .minY = 2, .maxY = 13};
  const CellSource source{.cell = [&](int x, int y) { return plan.cell(x, y); },
                          .colour = [&](double x, double y) { return plan.colour(x, y); },
                          .shape = [&](const CellInfo& cell) { return cell.kind == CellKind::Solid ? &post : nullptr; }};
  // With an outline of its own, or painted into the lawn.
  for (const bool drawn : {true, false}) {
    // With drawn set, the shape is handed in; otherwise the source has none, and the post has to
    // be found by its colours. Both ways must lead to the same heights.
    const auto grid = drawn ? buildHeights(source, 0, 0, 3, 3, {.lumps = false}, plan.verdicts) : Plan(plan.rows).build();
    std::vector<float> across;
    for (int i = 0; i < PER; ++i) across.push_back(grid->H[grid->at(PER + i, PER + 1)]);
    EXPECT_THAT(across, ElementsAre(0, 8, 0, 0));
  }
  EXPECT_EQ(column(*Plan({"...", ".t.", "..."}).build(), 1)[1], 12);
}

TEST(Runs, BuildingsHaveARoofForEachColour) {
  auto roofs = [](bool eastWest) {
    const auto grid =
        Plan({".......", ".###$$.", ".###$$.", ".###$$.", "......."}).build({.lumps = false, .roofs = true, .ridgeEastWest = eastWest});
    std::vector<std::pair<double, double>> found;
    for (const Roof& roof : grid->roofs) found.push_back({roof.x1, roof.x2});
    return found;
  };
  // The two colours meet at cell 4, which is pixel 64. With its ridge from east to west, one roof
  // runs across both.
  EXPECT_THAT(roofs(false), ElementsAre(std::pair(16., 64.), std::pair(64., 96.)));
  EXPECT_THAT(roofs(true), ElementsAre(std::pair(16., 96.)));
}

TEST(Runs, TreesHaveRoundCrowns) {
  const auto grid = Plan({"...", "ccc", "TTT", "TTT", "TTT", "..."}).build({.lumps = false, .round = BuildOptions::Round::Full});
  const size_t corner = grid->at(PER, PER), middle = grid->at(PER + 1, PER + 3), below = grid->at(PER + 1, 2 * PER + 3);
  EXPECT_EQ(grid->H[corner], 22);
  EXPECT_EQ(grid->L[corner], 24 / 32.f);
  EXPECT_EQ(grid->H[middle], 32);
  EXPECT_TRUE(grid->W[middle] && !grid->W[below]);  // people can walk under the top row
  EXPECT_TRUE(grid->F[below]);
}

// A tile that was seen once keeps its shape where it is not visible.
TEST(Runs, RememberWhatTheirTilesLookLike) {
  Plan plan({"......", "oooooo", "oooooo", "oooooo", "oooooo", "oooooo", "oooooo", "......"});
  const BuildOptions rock{.lumps = false, .rock = true};
  // The order of these three builds matters. Without colours the six rows of rock are 32 high. The
  // second build, whose grid is dropped, sees the art and leaves its verdicts in the plan. The
  // third has no colours either, but now gives 48.
  EXPECT_EQ(column(*plan.build(rock, false), 2)[1], 32);
  plan.build(rock);
  EXPECT_EQ(column(*plan.build(rock, false), 2)[1], 48);
}

}  // namespace
}  // namespace voxel
