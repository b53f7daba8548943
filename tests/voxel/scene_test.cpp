// Renders a few shapes, and checks which of them hide each other, and their light.
#include "voxel/scene.hpp"

#include "../host/graphics_fixture.hpp"
#include "voxel/mesher.hpp"
#include "voxel/scene_pictures.hpp"

namespace voxel {
namespace {

using host::Pixel;

// Draws small scenes into a 64 by 48 canvas and compares single pixels with expected colours. A
// test changes frame and the scene, then calls render(), which reads the canvas back into drawn.
// After that it asks at() for the pixel under a place in the world, so at() shows the last render.
// The tests at the end need no canvas: they pin the rhythm of breath and blinking, the corners of
// the figure cards and the cloud pattern.
struct SceneTest : host::Drawn {
  static constexpr int W = 64, H = 48;
  Scene scene{g};
  Ref<host::Canvas> target = g.newCanvas({.width = W, .height = H});
  SceneFrame frame{.target = target,
                   .camera = Camera{.focus = {100, 100}, .pitch = 45, .width = W, .height = H}.solve(),
                   .sky = {.top = {0, 0, 1}, .bottom = {0, 0, .5f}},
                   .fog = {.start = 1000, .end = 2000},
                   .ground = picture(200, 200, {100, 200, 50, 255})};

  void SetUp() override { ASSERT_FALSE(scene.trouble()); }
  Ref<host::Surface> picture(int w, int h, Pixel colour) { return g.newImage(host::ImageData(w, h, colour)); }
  Pixel at(double x, double y, double z = 0) {
    const auto seen = frame.camera.project({x, y, z});
    return drawn.at(int(seen->x), int(seen->y));
  }
  void render() {
    ASSERT_TRUE(scene.render(frame));
    drawn = target->read();
  }
  // All five arrays need vcols * vrows = 2500 entries. At 4 units a cell the land is 200 units
  // wide, like the ground picture's 200 pixels.
  static HeightGrid meadow() {
    HeightGrid grid;
    grid.vcols = grid.vrows = 50;
    for (auto* zero : {&grid.H, &grid.S, &grid.C}) zero->assign(2500, 0);
    for (auto* one : {&grid.K, &grid.L}) one->assign(2500, 1);
    return grid;
  }
  host::ImageData drawn;
};

bool near(Pixel a, Pixel b, int most = 2) { return std::max({std::abs(a.r - b.r), std::abs(a.g - b.g), std::abs(a.b - b.b)}) <= most; }

}  // namespace

TEST_F(SceneTest, GroundLiesUnderWhatIsBuiltAndWaterToo) {
  scene.setBackdrop({60, 60, 140, 140});
  render();
  EXPECT_TRUE(near(at(100, 100, -3), {92, 184, 46, 255})) << testing::PrintToString(at(100, 100, -3));
  EXPECT_EQ(drawn.at(0, 0).a, 255);

  HeightGrid grid = meadow();
  std::ranges::fill(grid.H, WATER);
  std::ranges::fill(grid.L, .5f);
  ASSERT_TRUE(scene.setTerrain(meshOf(grid)));
  render();
  EXPECT_TRUE(near(at(100, 100, WATER), {50, 100, 25, 255})) << testing::PrintToString(at(100, 100, WATER));
}

TEST_F(SceneTest, PeopleAreHiddenByWallsAndShineThrough) {
  HeightGrid grid = meadow();
  for (int x = 0; x < 50; ++x) grid.H[grid.at(x, 25)] = grid.S[grid.at(x, 25)] = 16;  // a wall at y 100 … 104
  ASSERT_TRUE(scene.setTerrain(meshOf(grid)));
  frame.atlas = picture(SLOT_W, SLOT_H, {250, 0, 0, 255});
  // Behind the wall its face shows, .8 of the ground colour. The ghost leaves .55 of that, {44,
  // 88, 22}, and adds 62 of red, less than the .45 * 250 = 112 of full light.
  struct Row {
    double y;
    bool xray;
    Pixel seen;
  };
  // In front of the wall, and behind it; there also as a ghost with an alpha of .45, in cool light.
  for (const Row& row : {Row{112, false, {250, 0, 0, 255}}, {96, false, {80, 160, 40, 255}}, {96, true, {106, 88, 22, 255}}}) {
    scene.setActors(std::array{Figure{.x = 90, .y = row.y}}, {.depth = 3});
    frame.xray = row.xray;
    render();
    EXPECT_TRUE(near(at(90, row.y, 6), row.seen, 12)) << row.y << ": " << testing::PrintToString(at(90, row.y, 6));
  }
}

TEST_F(SceneTest, LightFollowsTheLandAcrossASeam) {
  ASSERT_TRUE(scene.setTerrain(meshOf(meadow())));
  host::ImageData baked(2, 1, {255, 255, 255, 255});
  baked.set(1, 0, {0, 255, 255, 255});  // the eastern half is in shadow
  // Less this shift, x 92 and 108 are 72 and 88, in the western and the eastern half of the
  // light's rectangle from 70 to 90.
  frame.shiftX = 20;
  frame.shadowTint = {.5f, .5f, .5f};
  // The first two points below lie 8 from the centre; y 135 lies 35 away, past the radius, and
  // must be nearly black.
  frame.dark = SceneFrame::Dark{.x = 100, .y = 100, .radius = 30};
  scene.setLight(g.newImage(baked), {70, 0, 90, 200});
  render();
  EXPECT_TRUE(near(at(92, 100), {100, 200, 50, 255})) << testing::PrintToString(at(92, 100));
  EXPECT_TRUE(near(at(108, 100), {50, 100, 25, 255})) << testing::PrintToString(at(108, 100));
  EXPECT_LT(at(100, 135).g, 10);
}

TEST_F(SceneTest, PiecesOutOfSightAreNotDrawnAndTheOldLandStaysUntilTheNewOneIsThere) {
  const HeightGrid grid = meadow();
  std::vector<Piece> pieces;
  for (int x : {0, 25})
    pieces.push_back(scene.makePiece(meshOf(
                                         grid, [] {}, Region{x, 0, x + 25, 50}),
                                     {x * 4., 0, x * 4. + 100, 200}));
  // An empty mesh that covers everything: it meets cull too, yet must not count as drawn.
  pieces.push_back(scene.makePiece({}, {0, 0, 200, 200}));
  scene.setPieces(pieces);
  frame.cull = WorldRect{120, 80, 140, 120};
  render();
  EXPECT_EQ(scene.stats().piecesDrawn, 1);
  // x 110 lies outside cull, but pieces are dropped or drawn whole, and cull meets the eastern
  // one, 100 to 200.
  EXPECT_TRUE(near(at(110, 100), {100, 200, 50, 255}));
  // The callback expects the terrain layer still empty, so it must run before the new mesh is in
  // place.
  scene.setTerrain(meshOf(grid), [&] { EXPECT_EQ(scene.count(Layer::Terrain), 0u); });
  render();
  EXPECT_EQ(scene.stats().pieces, 0);
  EXPECT_TRUE(near(at(90, 100), {100, 200, 50, 255}));
}

TEST_F(SceneTest, WaterShowsWhatStandsBehindIt) {
  HeightGrid grid = meadow();
  for (int y = 0; y < 50; ++y)
    for (int x = 0; x < 50; ++x) grid.H[grid.at(x, y)] = y < 24 ? 40 : WATER;
  ASSERT_TRUE(scene.setTerrain(meshOf(grid)));
  host::ImageData art(200, 200, {0, 0, 200, 255});
  // The high land ends at 24 * 4 = 96, so y 104 is water over blue ground, and red there can only
  // come from the reflection.
  for (int y = 0; y < 97; ++y) std::fill_n(art.row(y), 200, Pixel{250, 0, 0, 255});
  frame.ground = g.newImage(art);
  frame.water = true;
  frame.reflectStrength = .5f;
  render();
  EXPECT_LT(at(100, 104, WATER).r, 10);
  frame.reflect = true;
  render();
  EXPECT_GT(at(100, 104, WATER).r, 60);
  EXPECT_EQ(scene.stats().reflections, 1);
}

// --- without a window

TEST(SceneCards, EverybodyBreathesAndBlinksInTheRhythmOfHisCell) {
  // At these moments the breath is at its extremes, and the eyes have just shut.
  for (auto [cx, cy, breath, blink] : {std::tuple(5, 6, .443, .393), {-3, 2, .047, .773}}) {
    const double x = cx * 16 + 8, y = cy * 16 + 8, turn = 2.8 + 1.4 * breath, period = 3.5 + 2.5 * blink;
    // Time / turn + breath is 1.25 here, a quarter into a wave and its peak; at 1.75 the scale is
    // at its lowest, 1.
    EXPECT_NEAR(breathScale(x, y, .04, (1.25 - breath) * turn), 1.04, 1e-9);
    EXPECT_NEAR(breathScale(x, y, .04, (1.75 - breath) * turn), 1, 1e-9);
    // For the first cell the blink starts at .607 * 4.4825 = 2.72: shut at 2.73, open at 2.71 and
    // again at 2.85.
    EXPECT_TRUE(isBlinking(x, y, (1 - blink) * period + .01));
    EXPECT_FALSE(isBlinking(x, y, (1 - blink) * period - .01));
    EXPECT_FALSE(isBlinking(x, y, (1 - blink) * period + .13));
  }
  EXPECT_EQ(breathScale(8, 8, 0, 3), 1);
}

TEST(SceneCards, ABodyIsThreeLayersToThePixelAndKeepsItsShadowOnTheGround) {
  Shape cards, shadows;
  const Figure people[] = {{.x = 8, .y = 20, .z = 12, .light = {.5f, 1, 1}, .ground = 0},
                           {.x = 40, .y = 20, .width = 16, .height = 32, .shadow = false}};
  makeCards(people, {.depth = 3}, cards, shadows);
  ASSERT_EQ(cards.corners.size(), 2u * 10 * 4);
  EXPECT_FLOAT_EQ(cards.corners[0].y, 17);
  EXPECT_EQ(cards.corners[0].g, 82);
  // Each figure has ten cards of four corners, so 36 to 39 are the first one's last card and 76 to
  // 79 the second's.
  const host::MeshVertex &first = cards.corners[36], &last = cards.corners[38];
  EXPECT_TRUE(first.y == 20 && first.z == 12 && first.r == 128 && first.extraX == -48 && first.extraY == 80);
  // From -48 to 112 are 160 pixels and from 80 to -16 are 96, the same numbers as u and v here, so
  // the picture is not scaled.
  EXPECT_TRUE(last.extraX == 112 && last.extraY == -16 && last.u == 160 && last.v == 96);
  EXPECT_TRUE(cards.corners[76].extraX == -8 && cards.corners[76].extraY == 32 && cards.corners[78].extraX == 8 &&
              cards.corners[78].extraY == 0);
  ASSERT_EQ(shadows.corners.size(), 4u);
  // Just above ground 0, though the figure itself is at 12.
  EXPECT_FLOAT_EQ(shadows.corners[0].z, .4f);
}

TEST(ScenePictures, CloudsGoOnWithoutASeam) {
  EXPECT_DOUBLE_EQ(cloudHash(0, 0, 1), .0122);
  EXPECT_DOUBLE_EQ(cloudHash(3, 2, 1), .8799);
  const host::ImageData clouds = cloudPattern();
  int steepest = 0, across = 0, seen = 0;
  for (int i = 0; i < 128; ++i) {
    // The step from the last column or row to the first may be no steeper than the steepest one
    // inside; otherwise repeated clouds would show an edge.
    for (int j = 1; j < 128; ++j) steepest = std::max(steepest, std::abs(clouds.at(j, i).r - clouds.at(j - 1, i).r));
    across = std::max({across, std::abs(clouds.at(127, i).r - clouds.at(0, i).r), std::abs(clouds.at(i, 127).r - clouds.at(i, 0).r)});
    seen += clouds.at(i, 64).r > 128;
  }
  EXPECT_LE(across, steepest);
  EXPECT_TRUE(seen > 10 && seen < 118) << seen;
}

}  // namespace voxel
