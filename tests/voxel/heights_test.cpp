// Landscapes built from small maps drawn in letters, and from the practice town.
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

// Builds landscapes from the maps of a booted game and compares heights, tile shapes and cell
// facts with known values. A test first calls enter(), which starts the edition, loads a map and
// takes its cells. Then build() turns those cells into a height grid, with colours read from the
// game's tilesets. The order matters, as build() and draw() dereference the cells that enter()
// fills.
struct PracticeHeights : gen3::OwnerTest {
  std::unique_ptr<MapMemory> memory;
  std::optional<MapCells> cells;
  TileVerdicts verdicts;

  void enter(const std::string& edition, std::string_view map, int x, int y) {
    // The game is booted again only for another edition. The three maps of the first test
    // therefore share one game and one memory, while a new edition also gets a new memory, made
    // from its own game.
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
      // floor() rounds down on both sides of zero, where a cast alone would round towards it: 21.7
      // becomes 22, and -3 becomes -2, which is pixel 14 of cell -1.
      auto block = [](double at) { return int(std::floor(at / VOXEL)) * VOXEL + 2; };  // the pixel that a build reads for each voxel
      const int px = block(x), py = block(y);
      const CellInfo cell = cells->cell(px >> 4, py >> 4);
      game->tilesets->get(memory->names.name(cell.pair));
      return cells->tilePixel(cell, px & 15, py & 15);
    };
    auto grid = buildHeights(source, 0, 0, cells->layout->trueWidth, cells->layout->trueHeight, options, verdicts);
    // With PICTURES set to a folder, each build also leaves a picture there, named after the map.
    // A second build of the same map replaces it.
    if (const char* folder = std::getenv("PICTURES")) draw(*grid, folder);
    return grid;
  }
  // The left half shows heights and the right half the flat art at the same place and scale.
  // Colours are laid over one another, so their order is a ranking: R hides F, F hides the shade
  // of the height, and the raster of the roofs hides them all.
  void draw(const HeightGrid& grid, const std::string& folder) {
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
        // Roofs are kept in pixels of the world, so the picture's pixel is first brought there. A
        // raster line every 16 picture pixels is one every 8 pixels of the map.
        for (const Roof& roof : grid.roofs)
          if (const int px = grid.px + x / ZOOM, py = grid.py + y / ZOOM;
              px >= roof.x1 && px < roof.x2 && py >= roof.y0 && py < roof.y1 && (x % 16 == 0 || y % 16 == 0))
            p = {255, 60, 60};
        if (x % 32 == 0 || y % 32 == 0) p = {uint8_t(p.r * 3 / 4), uint8_t(p.g * 3 / 4), uint8_t(p.b * 3 / 4)};
        picture.set(x, y, p);
        const int px = grid.px + x / ZOOM, py = grid.py + y / ZOOM;
        const auto art = cells->tilePixel(cells->cell(px >> 4, py >> 4), px & 15, py & 15);
        if (art) picture.set(w + x, y, {uint8_t(art->r * 255), uint8_t(art->g * 255), uint8_t(art->b * 255)});
      }
    std::ofstream(std::filesystem::path(folder) / (cells->id + ".png"), std::ios::binary) << picture.encodePng();
  }
};

TEST_F(PracticeHeights, EverythingStandsWhereItIs) {
  struct Place {
    const char* what;
    int x, y;
    float low, high;
  };
  struct Land {
    std::string_view map;
    int x, y;
    BuildOptions options;
    std::vector<Place> places;
  };
  const BuildOptions outdoors{.rock = true, .roofs = true}, cave{.cave = true, .rock = true};
  const Land LANDS[] = {
      {"BK_HOME_TOWN",
       8,
       9,
       outdoors,
       {{"the way out", 10, 0, 0, 0},
        {"the wood", 0, 8, 28, 36},
        {"one's own house", 4, 4, 32, 32},
        {"the path before it", 5, 6, 0, 0},
        {"the academy", 13, 9, 32, 32},
        {"the pond", 18, 15, -6, -6}}},
      {"BK_BARROW_CLIFF", 11, 8, outdoors, {{"the cliff", 16, 2, 42, 54}, {"the mound with the cave", 8, 2, 12, 22}}},
      {"BK_BARROW_CLIFF_CAVE",
       7,
       10,
       cave,
       {{"below", 8, 9, 0, 0}, {"one floor up", 8, 5, 16, 16}, {"two", 8, 1, 32, 32}, {"the wall between them", 6, 3, 32, 32}}}};
  for (const Land& land : LANDS) {
    enter("brakken", land.map, land.x, land.y);
    const auto grid = build(land.options);
    for (const Place& place : land.places) {
      SCOPED_TRACE(place.what);
      // The build starts at cell 0, 0, so a cell's first voxel is its position times four, and two
      // more lead to its middle: cell 10 is read at voxel 42.
      const float height = grid->H[grid->at(place.x * PER + 2, place.y * PER + 2)];
      EXPECT_TRUE(height >= place.low && height <= place.high) << height;
    }
  }
}

// The lawn around the lamp is in the house's shadow, and must not be taken for a treetop.
TEST_F(PracticeHeights, AStreetLampBesideAHouseIsNoTree) {
  enter("torvane", "TN_HOME_TOWN", 21, 7);
  const auto grid = build({.rock = true, .roofs = true});
  std::vector<float> across;
  // Six voxels: the last one of the cell to the west, the four of the lamp's own cell and the
  // first one to the east. Only voxel 1 of the lamp's cell stands up.
  for (int i = -1; i <= PER; ++i) across.push_back(grid->H[grid->at(20 * PER + i, 5 * PER + 1)]);
  EXPECT_EQ(across, (std::vector<float>{32, 0, 8, 0, 0, 0}));
  EXPECT_EQ(grid->H[grid->at(20 * PER + 1, 4 * PER + 1)], 0);
}

TEST_F(PracticeHeights, TilesKnowTheThingsOnThem) {
  enter("brakken", "BK_SECOND_TOWN", 20, 17);
  auto shape = [&](int x, int y) {
    const CellInfo cell = cells->cell(x, y);
    return memory->tiles.shape(cell.pair, cell.mid);
  };
  EXPECT_TRUE(isPost(shape(19, 18)));  // a street lamp
  EXPECT_EQ(shape(20, 17)->n, 0);      // a path without an object
  const CellInfo lamp = cells->cell(19, 18), bridge = cells->cell(14, 14);
  EXPECT_EQ(memory->tiles.over(lamp.pair, lamp.mid), shape(19, 18)->n);
  EXPECT_EQ(memory->tiles.over(bridge.pair, bridge.mid), CELL * CELL);
  const int unseen = memory->names.number("no such pair");
  // A pair that was never seen gives -1 and empty answers, which keeps it apart from a known tile
  // with nothing on it, whose count is 0.
  EXPECT_EQ(memory->tiles.over(unseen, 1), -1);
  EXPECT_FALSE(memory->tiles.shape(unseen, 1) || memory->tiles.pixel(unseen, 1, 0, 0));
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

  // The same cell seen from the neighbouring map, before that map was ever entered.
  const auto route = gen3::Field::of(*game)->map->defOf("BK_ROUTE_1");
  const auto beyond = MapCells::of(*game, *memory, "BK_ROUTE_1", route, nullptr);
  // The neighbour's cells count from its own corner, so its place in the common world, ox and oy,
  // is taken off first. The dereference relies on the route being placed there while the town is
  // entered.
  const auto& placed = *std::ranges::find(*game->map.world, "BK_ROUTE_1", &gen3::MapState::Placed::id);
  EXPECT_EQ(beyond->cell(10 - placed.ox, -1 - placed.oy).mid, road.mid);
}

TEST_F(PracticeHeights, CellsAreToldEvenAfterTheirGameWasLeft) {  // a build may still be running then
  enter("brakken", "BK_HOME_TOWN", 8, 9);
  // This copy is asked twice: once when there is no field any more, and again when a second game
  // runs in the same object.
  const MapCells kept = *cells;
  game->set("softResetRequested", true);
  frames(2);
  EXPECT_FALSE(gen3::Field::of(*game));
  EXPECT_EQ(kept.cell(5, 5).kind, CellKind::Door);
  game->newGame({.action = gen3::BootAction::NewGame, .name = "BEN"});
  frames(60);
  EXPECT_TRUE(kept.cell(5, 5).warpDoor);
}

}  // namespace
}  // namespace voxel
