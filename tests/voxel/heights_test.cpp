// What a map's cells make of a landscape: small maps drawn in letters, and the practice town.
#include <filesystem>
#include <fstream>

#include "gen3/field/field.hpp"
#include "gen3/field/map.hpp"
#include "gen3/game/owner_fixture.hpp"
#include "gen3/video/tileset_native.hpp"
#include "voxel/build_context.hpp"
#include "voxel/map_cells.hpp"

namespace voxel {
namespace {

struct PracticeHeights : gen3::OwnerTest {
  std::unique_ptr<MapMemory> memory;
  std::optional<MapCells> cells;
  TileVerdicts verdicts;

  void enter(const std::string& edition, std::string_view map, int x, int y) {
    if (!game || game->version() != edition) {
      boot(edition);
      game->newGame({.action = gen3::BootAction::NewGame, .name = "ANA"});
      frames(60);
      memory = std::make_unique<MapMemory>(*game);
    }
    ASSERT_TRUE(gen3::Field::of(*game)->map->load(map, {.x = x, .y = y}));
    frames(60);
    cells = MapCells::current(*game, *memory);
    ASSERT_TRUE(cells);
  }
  std::unique_ptr<HeightGrid> build(BuildOptions options = {}) {
    CellSource source = cells->source();
    source.colour = [this](double x, double y) {
      auto block = [](double at) { return int(std::floor(at / VOXEL)) * VOXEL + 2; };  // as a build reads its picture
      const int px = block(x), py = block(y);
      const CellInfo cell = cells->cell(px >> 4, py >> 4);
      game->tilesets->get(memory->names.name(cell.pair));
      return cells->tilePixel(cell, px & 15, py & 15);
    };
    auto grid = buildHeights(source, 0, 0, cells->layout->trueWidth, cells->layout->trueHeight, options, verdicts);
    if (const char* folder = std::getenv("PICTURES")) draw(*grid, source, folder);
    return grid;
  }
  void draw(const HeightGrid& grid, const CellSource& source, const std::string& folder) {
    std::filesystem::create_directories(folder);
    constexpr int ZOOM = 2;
    const int w = grid.vcols * VOXEL * ZOOM, h = grid.vrows * VOXEL * ZOOM;
    host::ImageData picture(w * 2, h);
    for (int y = 0; y < h; ++y)
      for (int x = 0; x < w; ++x) {
        const size_t at = grid.at(x / VOXEL / ZOOM, y / VOXEL / ZOOM);
        const float top = grid.H[at];
        const auto light = uint8_t(std::clamp(40 + top * 3.2f, 0.f, 255.f));
        host::Pixel p{light, light, light};
        if (top < 0) p = {40, 80, 220};
        if (top > 0 && top < 9) p = {uint8_t(top * 20), 200, 90};
        if (grid.F[at]) p = {uint8_t(light / 2), light, uint8_t(light / 2)};
        if (grid.R[at]) p = {light, uint8_t(light * 3 / 4), uint8_t(light / 2)};
        for (const Roof& roof : grid.roofs)
          if (const int px = grid.px + x / ZOOM, py = grid.py + y / ZOOM;
              px >= roof.x1 && px < roof.x2 && py >= roof.y0 && py < roof.y1 && (x % 16 == 0 || y % 16 == 0))
            p = {255, 60, 60};
        if (x % 32 == 0 || y % 32 == 0) p = {uint8_t(p.r * 3 / 4), uint8_t(p.g * 3 / 4), uint8_t(p.b * 3 / 4)};
        picture.set(x, y, p);
        const auto art = source.colour(grid.px + x / ZOOM, grid.py + y / ZOOM);
        if (art) picture.set(w + x, y, {uint8_t(art->r * 255), uint8_t(art->g * 255), uint8_t(art->b * 255)});
      }
    std::ofstream(std::filesystem::path(folder) / (cells->id + ".png"), std::ios::binary) << picture.encodePng();
  }
};

float middle(const HeightGrid& grid, int cx, int cy) { return grid.H[grid.at((cx - grid.x0) * PER + 2, (cy - grid.y0) * PER + 2)]; }

TEST_F(PracticeHeights, HousesTreesAndWaterStandWhereTheyAre) {
  enter("brakken", "BK_HOME_TOWN", 8, 9);
  const auto grid = build({.rock = true, .roofs = true});
  struct Place {
    const char* what;
    int x, y;
    float low, high;
  };
  constexpr Place PLACES[] = {{"the way out", 10, 0, 0, 0},       {"the wood", 0, 8, 28, 36},     {"one's own house", 4, 4, 32, 32},
                              {"the path before it", 5, 6, 0, 0}, {"the academy", 13, 9, 32, 32}, {"the pond", 18, 15, -6, -6}};
  for (const Place& place : PLACES) {
    SCOPED_TRACE(place.what);
    EXPECT_GE(middle(*grid, place.x, place.y), place.low);
    EXPECT_LE(middle(*grid, place.x, place.y), place.high);
  }
}

TEST_F(PracticeHeights, CellsKnowDoorsNeighboursAndBorders) {
  enter("brakken", "BK_HOME_TOWN", 8, 9);
  const CellInfo door = cells->cell(5, 5), wood = cells->cell(0, 8), border = cells->cell(-60, 8), road = cells->cell(10, -1);
  EXPECT_TRUE(door.kind == CellKind::Door && door.warpDoor && door.town && !door.border);
  EXPECT_EQ(wood.kind, CellKind::Solid);
  EXPECT_TRUE(border.border && border.town && !border.elev && border.coll == 0xFF && border.mid == wood.mid);
  EXPECT_EQ(memory->names.name(road.map), "BK_ROUTE_1");
  EXPECT_FALSE(road.border || road.town);
  EXPECT_TRUE(memory->typesDirty);
  EXPECT_EQ(memory->types["BK_HOME_TOWN"], 1);

  // The same cell from next door, before one ever goes there.
  const auto route = gen3::Field::of(*game)->map->defOf("BK_ROUTE_1");
  const auto beyond = MapCells::of(*game, *memory, "BK_ROUTE_1", route, nullptr);
  const auto& placed = *std::ranges::find(*game->map.world, "BK_ROUTE_1", &gen3::MapState::Placed::id);
  EXPECT_EQ(beyond->cell(10 - placed.ox, -1 - placed.oy).mid, road.mid);
}

}  // namespace
}  // namespace voxel
