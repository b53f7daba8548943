/*
 * Checks what a MapGrid tells about cells, blocks, doors and neighbouring maps. dataset() decodes
 * a small set of records, and loadMap() builds one grid by id from the maps and tile sets in it.
 * Each test decodes its own dataset, so a record changed in one test leaves the others alone.
 * Positions come in two units: a block covers 2 × 2 cells.
 */
#include "core/map_grid.hpp"

#include <gtest/gtest.h>

#include "base/save_serializer.hpp"

namespace core {
namespace {

// A field of 2 × 1 blocks; north of it, one cell further to the right, a lake of 1 × 2; east a map that does not exist.
Ref<Table> dataset() {
  base::SaveSerializer::Limits limits;
  // The records hold plain lists such as blocks = { 0, 2 }, so arrays are switched on before
  // decoding.
  limits.allowArray = true;
  return *base::SaveSerializer::decode(R"(return {
    maps = {
      FIELD = { tileset = "T", width = 2, height = 1, borderBlock = 1, blocks = { 0, 2 },
                connections = { north = { map = "LAKE", offset = 1 }, east = { map = "GONE", offset = 0 } },
                warps = { { x = 0, y = 0, destMap = "LAKE", destWarp = 1 }, { x = 3, y = 1, destMap = "LAKE", destWarp = 2 } } },
      LAKE = { tileset = "T", width = 1, height = 2, borderBlock = 1, blocks = { 3 }, connections = { south = { map = "FIELD", offset = -1 } } },
      BROKEN = { tileset = "T", width = 300, height = 2 } },
    tilesets = { T = { collision = { { 0, 0, 0, 0 }, { 7, 7, 7, 7 }, { 24, 163, 41, 113 } } } } })",
                                       limits);
}

std::unique_ptr<MapGrid> loadMap(const Ref<Table>& data, std::string_view id) {
  return MapGrid::load(data->get("maps"), data->get("tilesets"), id);
}

TEST(MapGrid, KnowsEachCellAndChangesWithItsBlocks) {
  auto data = dataset();
  auto field = loadMap(data, "FIELD");
  ASSERT_TRUE(field);
  std::vector<int> codes;
  for (int y = -1; y < 2; ++y)
    for (int x = 0; x < 5; ++x) codes.push_back(field->codeAt(x, y));
  // Block 2 covers x 2 and 3. Its codes run left to right, then down: 24 and 163 in row 0, 41 and
  // 113 in row 1. Row -1 and column 4 lie outside and give -1.
  EXPECT_EQ(codes, (std::vector<int>{-1, -1, -1, -1, -1, 0, 0, 24, 163, -1, 0, 0, 41, 113, -1}));
  EXPECT_TRUE(field->isWalkable(2, 0));
  EXPECT_FALSE(field->isWalkable(3, 0)) << "a ledge is hopped, not walked";
  EXPECT_FALSE(field->isWalkable(4, 0));
  EXPECT_EQ(field->blockAt(1, 0), 2);
  // Beyond the edge the record's borderBlock answers, here 1.
  EXPECT_EQ(field->blockAt(2, 0), 1);

  EXPECT_TRUE(field->setBlock(1, 0, 0));
  EXPECT_TRUE(field->isWalkable(3, 0));
  EXPECT_TRUE(field->setBlock(1, 0, 99));
  EXPECT_FALSE(field->isWalkable(3, 0)) << "a block that no tile set knows is a wall";
  EXPECT_FALSE(field->setBlock(2, 0, 0));
}

TEST(MapGrid, DoorsAreThoseOfTheRecordNow) {
  auto data = dataset();
  auto field = loadMap(data, "FIELD");
  // Doors count from 1, which leaves 0 for "no door here".
  EXPECT_EQ(field->warpAt(3, 1), 2);
  EXPECT_EQ(field->warpAt(1, 1), 0);
  field->warp(2).table()->set("x", 1);
  EXPECT_EQ(field->warpAt(1, 1), 2);
}

TEST(MapGrid, NeighboursAgreeAboutTheSeam) {
  auto data = dataset();
  auto field = loadMap(data, "FIELD"), lake = loadMap(data, "LAKE");
  ASSERT_EQ(field->neighbours().size(), 1u) << "a map that is not there is no neighbour";
  const MapGrid::Neighbour& north = field->neighbours()[0];
  EXPECT_EQ(north.map, "LAKE");
  // The lake is 2 blocks high, that is 4 cells, so it begins at y = -4; offset 1 gives x = 1.
  EXPECT_EQ(north.at, (Cell{1, -4}));
  EXPECT_EQ(lake->neighbours()[0].at, (Cell{-1, 4})) << "there and back is the same place";
}

TEST(MapGrid, AMapWithoutAPlaceIsNone) {
  auto data = dataset();
  EXPECT_FALSE(loadMap(data, "NOWHERE"));
  EXPECT_FALSE(loadMap(data, "BROKEN"));
  EXPECT_FALSE(loadMap(table(), "FIELD"));
}

}  // namespace
}  // namespace core
