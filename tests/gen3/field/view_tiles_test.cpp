// The ground, pixel by pixel, against a picture put together from the cartridge's own files.
#include "gen3/field/field_tiles.hpp"
#include "gen3/video/asset_prepare.hpp"
#include "tests/gen3/field/view_bench.hpp"

namespace gen3 {
namespace {

// Compares what FieldTiles draws with the same pixels worked out from the prepared tile files, so
// a fault in either way shows up as a difference.
struct TilesTest : testing::Test, ViewBench {
  FieldTiles tiles;
  std::map<std::string, PreparedPair> files;

  // The comma expression enters the town first and evaluates field() after that, so tiles is built
  // over a map that is already loaded.
  TilesTest() : ViewBench("brakken"), tiles((enter("HOME_TOWN", 10, 10), field())) {}

  const MapDef& def() { return *game->map.def; }
  host::ImageData drawn(int camX, int camY, int w = 240, int h = 160) {
    return shot(w, h, [&] {
      EXPECT_TRUE(tiles.draw(graphics, def(), camX, camY, w, h));
      tiles.drawOver(graphics);
    });
  }
  // Finds the metatile at a world pixel and looks its colour up in the prepared files. The pairs
  // are kept in files by name, so each is prepared once in a test and not once for every pixel.
  host::Pixel expected(int x, int y, std::string_view beyond) {
    // Rounds down, also left of the map and above it: pixel -1 lies in cell -1, while whole-number
    // division would give cell 0.
    auto cell = [](int px) { return int(std::floor(px / 16.0)); };
    const Map::WorldMid at = field().map->worldMidAt(cell(x), cell(y), def());
    if (at.outside && beyond == "black") return {0, 0, 0, 255};
    auto known = files.find(std::string(at.pair));
    if (known == files.end())
      known = files
                  .emplace(at.pair,
                           *preparePair(AssetFiles::forMainThread(*game), game->cache.paths.NATIVE_ROOT + "/pairs/" + std::string(at.pair)))
                  .first;
    const PreparedPair& pair = known->second;
    const size_t slot = size_t(std::ranges::find(pair.ground.index.mids, at.mid) - pair.ground.index.mids.begin());
    // The mask holds for negative pixels, too: x = -1 gives column 15 of its cell.
    const size_t pixel = size_t((y & 15) * 16 + (x & 15));
    // Colour 0 of every 16 is see-through: an upper pixel of 32 lets the ground show, one of 33
    // covers it.
    const int over = pair.over ? pair.over->index.picture(slot)[pixel] : 0;
    return pair.colours[over % 16 ? over : pair.ground.index.picture(slot)[pixel]];
  }
  void check(const host::ImageData& picture, int camX, int camY, std::string_view beyond = "map") {
    for (int y = 0; y < picture.height(); ++y)
      for (int x = 0; x < picture.width(); ++x)
        ASSERT_EQ(picture.at(x, y), expected(camX + x, camY + y, beyond)) << x + camX << ", " << y + camY;
  }
};

TEST_F(TilesTest, ShowsTheWorldWhereverTheCameraGoes) {
  // These are moves, not places. From (40, 30) the camera goes by way of (72, 16) and (-228, 56)
  // to (455, 340): within a cell, over the borders of cells, and farther than a whole picture.
  const Cell ways[] = {{0, 0}, {1, 0}, {16, 3}, {15, -17}, {-300, 40}, {-1, -200}, {700, 500}, {-16, -16}};
  int x = 40, y = 30;
  for (const Cell& way : ways) {
    x += way.x;
    y += way.y;
    check(drawn(x, y), x, y);
  }
  check(drawn(x, y, 400, 96), x, y);  // another window
  renderer.voidFill.setMode("black");
  check(drawn(-120, -40), -120, -40, "black");
}

TEST_F(TilesTest, TouchesOnlyWhatChanged) {
  drawn(64, 64);
  // The picture is 15 by 10 cells, and three more are kept each way. At 79 the camera is still in
  // cell 4, so nothing is placed; at 80 it enters cell 5 and one column of 13 is new.
  EXPECT_EQ(tiles.placed(), 18 * 13);
  drawn(79, 64);
  EXPECT_EQ(tiles.placed(), 0);
  drawn(80, 64);
  EXPECT_EQ(tiles.placed(), 13);
  LayoutNative& layout = *def().midLayout.get();
  const int other = layout.midAt(0, 0);
  ASSERT_NE(layout.midAt(10, 8), other);
  game->tileLayer = nullptr;
  layout.applyOverride(10, 8, {uint16_t(other)});
  tiles.refillCell(layout, 10, 8);
  tiles.refillCell(layout, 200, 8);  // out of sight
  const host::ImageData after = drawn(80, 64);
  EXPECT_EQ(tiles.placed(), 1);
  check(after, 80, 64);
}

// The border of the map that the player left stays in place and fades.
TEST_F(TilesTest, TheOldBorderFades) {
  const host::ImageData before = drawn(-200, 0);
  const MapState::Neighbour next = game->map.neighborList.at(0);
  ASSERT_EQ(next.dir, "north");
  ASSERT_TRUE(field().map->load(next.map, {.x = 5, .y = 5, .seamless = true}));
  // World pixels count from the corner of the current map, so the same view gets new numbers: with
  // a neighbour 28 rows high, y = 0 becomes 448.
  const int x = -200 - next.offset * CELL, y = next.def->height * CELL;
  const host::ImageData first = drawn(x, y);
  EXPECT_EQ(first.at(3, 3), before.at(3, 3));
  for (int frame = 1; frame <= FieldTiles::VOID_FADE_FRAMES; ++frame) drawn(x, y);
  check(drawn(x, y), x, y);
}

TEST_F(TilesTest, RecoloursOneSlotAndPutsItBack) {
  const std::string pair = def().pair;
  const host::ImageData before = drawn(64, 64);
  std::array<host::Pixel, 16> red;
  red.fill({255, 0, 0, 255});
  // Which slot colours the pixel at (100, 100) is not known here, so all 16 turn red.
  for (int slot = 0; slot < 16; ++slot) ASSERT_TRUE(tilesets.setSlotPalette(pair, slot, red));
  EXPECT_EQ(drawn(64, 64).at(100, 100), red[0]);
  for (int slot = 0; slot < 16; ++slot) ASSERT_TRUE(tilesets.resetSlotPalette(pair, slot));
  EXPECT_EQ(drawn(64, 64), before);
  EXPECT_FALSE(tilesets.setSlotPalette("nowhere", 0, red));
}

TEST_F(TilesTest, WaterBeyondTheMapsMoves) {
  renderer.voidFill.setMode("water");
  const host::ImageData still = drawn(-999, -999);
  EXPECT_EQ(still.at(7, 7), still.at(39, 7));  // two cells, over and over
  EXPECT_NE(still, drawn(-999, 0));
  for (int step = 0; step < 16; ++step) tilesets.stepAnimations();
  EXPECT_NE(drawn(-999, -999), still);
  // 16 + 48 steps make a round of 64, after which the first picture is back.
  for (int step = 0; step < 48; ++step) tilesets.stepAnimations();
  EXPECT_EQ(drawn(-999, -999), still);
}

}  // namespace
}  // namespace gen3
