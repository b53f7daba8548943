// Cells, warps and edges of maps that the tests build, cell by cell.
#include "gen3/field/collision.hpp"

#include "gen3/field/travel.hpp"
#include "gen3/field/walker.hpp"

namespace gen3 {

// Lays out small maps from the fair's metatiles. The pointer to the fair is borrowed from the
// loaded map, so maps are to be laid before another one is entered.
struct CollisionTest : Walker {
  Collision& cells() { return *in->field().collision; }
  const MapDef* fair = nullptr;

  void SetUp() override {
    in->enter("FAIR", 18, 60);
    fair = in->game->map.def.get();
  }
  // A metatile of the fair with this behaviour; without one, an unknown metatile.
  int mid(Behaviors::Id behaviour) {
    if (!behaviour) return 0x3FF;
    for (int y = 0; y < fair->midLayout->height; ++y)
      for (int x = 0; x < fair->midLayout->width; ++x)
        if (cells().behaviorOn(fair, x, y) == behaviour) return fair->midLayout->midAt(x, y);
    // Stops the test rather than laying some other ground under a wrong behaviour.
    throw std::runtime_error("the fair has no such ground");
  }
  // A behaviour of 0 and an empty one differ: 0 looks for plain ground in the fair, while {} gives
  // the unknown metatile.
  struct Ground {
    Behaviors::Id behaviour = 0;
    int code = 0, elevation = 3;
  };
  // The height follows from the number of cells, which must therefore be a multiple of the width.
  Ref<MapDef> lay(const char* id, int width, const std::vector<Ground>& ground) {
    DecodedLayout layout{.width = width, .height = int(ground.size()) / width, .borderMids = {0}};
    for (const Ground& g : ground) layout.cells.push_back({uint16_t(mid(g.behaviour)), uint8_t(g.code), uint8_t(g.elevation)});
    auto def = make<MapDef>();
    def->id = id;
    def->pair = fair->pair;
    def->midLayout = LazyLayout(LayoutNative::fromDecoded(std::move(layout), id, fair->pair));
    // Entered among the game's maps so that it can be found by its name. A second map with the
    // same name replaces the entry.
    in->game->data->get("maps").table()->set(id, Value(def));
    return def;
  }
};

TEST_F(CollisionTest, HeightsAndWater) {
  constexpr int WATER = 0x29;
  const Ref<MapDef> map =
      lay("BK_TEST", 8, {{}, {0, 0, 4}, {0, WATER, 4}, {0x16, 0, 1}, {0x16, 0, 3}, {0, 0, 0}, {0, 7, 3}, {0, WATER, 1}});
  ASSERT_TRUE(cells().bindMap("BK_TEST", map));
  using R = Collision::Refusal;
  struct Row {
    const char* what;
    int x;
    bool surfing;
    std::optional<int> elevation;
    R refusal;
  };
  // The x of a row is the column laid above. From water at height 1 one may land at height 3 but
  // not at 4. Columns 3 and 4 have the same behaviour, and only the one at height 1 is refused on
  // foot as water.
  for (const Row& row : {Row{"ashore at 3", 0, true, 1, R::None},
                         {"ashore at 4", 1, true, 1, R::Elevation},
                         {"water at another height", 2, true, 1, R::Elevation},
                         {"a puddle at the water's level", 3, false, {}, R::Water},
                         {"a puddle on land", 4, false, {}, R::None},
                         {"up a step, on foot", 1, false, 3, R::Elevation},
                         {"cells of no height fit all", 5, false, 7, R::None},
                         {"a wall", 6, false, 3, R::Tile},
                         {"a wall, from the water", 6, true, 1, R::Tile},
                         {"on along the water", 7, true, 1, R::None},
                         {"beyond", 8, true, 1, R::Bounds}})
    EXPECT_EQ(cells().refusal(row.x, 0, {.surfing = row.surfing, .elevation = row.elevation}), row.refusal) << row.what;

  EXPECT_EQ(cells().nextElevation(map.get(), 3, {1, 0}, {0, 0}).remembered, 4);
  // A cell of height 0 becomes the current height but leaves nothing to remember, unlike the cell
  // of height 4 before it.
  const auto lowered = cells().nextElevation(map.get(), 3, {5, 0}, {0, 0});
  EXPECT_EQ(lowered.current, 0);
  EXPECT_FALSE(lowered.remembered);
  EXPECT_TRUE(cells().isSurfDismount(0, 0, 1));
  EXPECT_FALSE(cells().isSurfDismount(1, 0, 1));
}

TEST_F(CollisionTest, BlockedSidesOfCells) {
  constexpr int NORTHEAST = 0x34;
  ASSERT_TRUE(cells().bindMap("BK_TEST", lay("BK_TEST", 3, {{}, {}, {}, {}, {NORTHEAST}, {}, {}, {}, {}})));
  for (const Direction& way : DIRECTIONS) {
    // The special cell is the middle one. The first check leaves it towards next, the second
    // enters it from before.
    const Cell next = Cell{1, 1} + way.delta, before = Cell{1, 1} - way.delta;
    const bool out = way.name == "up" || way.name == "right";
    EXPECT_EQ(cells().directionallyImpassable(Cell{1, 1}, next.x, next.y, way.name), out) << way.name;
    // Moving down enters through the upper side, which is closed, while moving up enters through
    // the open lower one. So entering is blocked in just those directions in which leaving is
    // free.
    EXPECT_EQ(cells().directionallyImpassable(before, 1, 1, way.name), !out) << way.name;
  }
}

TEST_F(CollisionTest, WarpsAreActiveOnlyOnFittingCells) {
  constexpr int WALL = 7, DOOR = 0x71, LADDER = 0x61;
  // The first two cells are both walls, but the first is plain ground and the second an unknown
  // metatile. That is why the first stays a wall with a dead warp and the second becomes a door.
  const Ref<MapDef> map = lay("BK_TEST", 6, {{0, WALL}, {{}, WALL}, {LADDER}, {}, {0x66}, {LADDER, WALL}});
  map->warps = table();
  for (int x = 0; x < 6; ++x) map->warps->append(Value(table({{"x", x}, {"y", 0}, {"destMap", "BK_HOME_TOWN"}, {"destWarp", 1}})));
  ASSERT_TRUE(cells().bindMap("BK_TEST", map));
  struct Row {
    int code;
    bool alive;
  };
  int x = 0;
  for (const Row& row : {Row{WALL, false}, {DOOR, true}, {0x70, true}, {0, false}, {0x76, true}, {DOOR, true}}) {
    EXPECT_EQ(cells().cell(x, 0), row.code) << x;
    EXPECT_EQ(!cells().warpAt(x, 0).isNone(), row.alive) << x;
    ++x;
  }
  // Binding writes the resolved code back into the layout, so collision and view agree.
  EXPECT_EQ(map->midLayout->collAt(1, 0), DOOR) << "the view sees it too";

  // The cell has a warp that isn't active. Its mere presence in the list is enough to refuse the
  // patch, and once the list is gone the same patch goes through.
  map->midLayout->applyOverride(3, 0, {.mid = 1, .coll = WALL, .elev = 3});
  EXPECT_FALSE(cells().patchCell("BK_TEST", map.get(), 3, 0)) << "a dead warp is one too";
  map->warps = nullptr;
  EXPECT_TRUE(cells().patchCell("BK_TEST", map.get(), 3, 0));
  EXPECT_EQ(cells().cell(3, 0), WALL);
  // The bound map is recognised by its object, not by its name.
  EXPECT_FALSE(cells().patchCell("BK_TEST", lay("BK_TEST", 6, std::vector<Ground>(6)).get(), 3, 0)) << "another map of that name";
}

TEST_F(CollisionTest, WhereWarpsLead) {
  auto lead = [&](Value row) {
    const auto to = cells().resolveWarpDestination(row);
    return to ? to->map + " " + std::to_string(to->x) + " " + std::to_string(to->y) : std::string("nowhere");
  };
  const std::string town = "BK_HOME_TOWN";
  EXPECT_EQ(lead(table({{"destMap", town}, {"destWarp", 2}})), "BK_HOME_TOWN 5 14");
  // The town has no warp 99, so the coordinates of the row are used, and a missing one counts as
  // 0.
  EXPECT_EQ(lead(table({{"destMap", town}, {"destWarp", 99}, {"destX", 3}})), "BK_HOME_TOWN 3 0");
  EXPECT_EQ(lead(table({{"destMap", town}, {"destWarp", 99}})), "BK_HOME_TOWN 0 0");
  EXPECT_EQ(lead(table({{"x", 1}})), "nowhere");

  // A reference into the session, so the assignments below change what the resolver reads.
  Ref<Table>& dynamic = in->game->session->dynamicWarp;
  // With this map number the destination comes from the session's dynamic warp. Without one it
  // leads nowhere, although destMap is filled in.
  const Value back = table({{"mapNum", 0x7F}, {"destMap", town}});
  EXPECT_EQ(lead(back), "nowhere");
  dynamic = table({{"map", town}, {"warpId", 2}, {"x", 1}, {"y", 1}});
  // The number 2 led to 5 14 as destWarp and leads to 12 11 as warpId, so the two must not be
  // exchanged.
  EXPECT_EQ(lead(back), "BK_HOME_TOWN 12 11");
  // This number stands for no warp, so x and y decide.
  dynamic->set("warpId", 0xFF);
  EXPECT_EQ(lead(back), "BK_HOME_TOWN 1 1");
  dynamic->set("x", Value());
  EXPECT_EQ(lead(back), "BK_HOME_TOWN 12 10") << "its middle";

  // An escalator leads up and down again.
  in->enter("SECOND_TOWN_KIVVET_CENTER_1F", 1, 8, "left");
  const auto up = cells().isEscalatorWarp(0, 8);
  ASSERT_TRUE(up);
  EXPECT_EQ(up->escDir, "up");
  // Notes the cell where the escalator was entered, replacing the dynamic warp set above, so that
  // the way back ends on that cell.
  ASSERT_TRUE(cells().noteDynamicWarpEntry(up->destMap, up->destX, up->destY, Cell{0, 8}));
  EXPECT_EQ(lead(back), "BK_SECOND_TOWN_KIVVET_CENTER_1F 0 8");
}

TEST_F(CollisionTest, KindsOfWarpsByBehavior) {
  EXPECT_EQ(Collision::stairSpeeds(0x6C), (Cell{16, -10}));
  EXPECT_EQ(Collision::stairSpeeds(0x6D), (Cell{-17, -10}));
  EXPECT_EQ(Collision::stairSpeeds(0x65), (Cell{}));
  // The old facing, left, survives only for 0x61; the other two set their own.
  EXPECT_EQ(Collision::arrivalFacing(0x65, "left"), "up");
  EXPECT_EQ(Collision::arrivalFacing(0x61, "left"), "left");
  EXPECT_EQ(Collision::arrivalFacing(0x60, "left"), "down");
  EXPECT_EQ(Collision::stairArrivalFacing(0x65), "");
}

TEST_F(CollisionTest, MapsThatJoin) {
  const Ref<MapDef> source = lay("BK_SOURCE", 20, std::vector<Ground>(20)), small = lay("BK_SMALL", 10, std::vector<Ground>(90)),
                    wide = lay("BK_WIDE", 30, std::vector<Ground>(30));
  // Connections come keyed by direction, as a bare name or a table, and also as list entries. Up,
  // down and right are translated to compass names, an offset that isn't a number counts as 0, and
  // dive is left out because it is no edge.
  source->connections = table({{"up", "BK_SMALL"}, {"down", table({{"map", "BK_WIDE"}, {"offset", "far"}})}});
  source->connections->append(Value(table({{"dir", "right"}, {"map", "BK_SMALL"}, {"offset", 2}})));
  source->connections->append(Value(table({{"direction", "dive"}, {"map", "BK_SMALL"}})));
  std::string list;
  for (const Connection& edge : Connections::of(source.get())) list += std::string(edge.dir) + edge.map + std::to_string(edge.offset) + " ";
  EXPECT_EQ(list, "eastBK_SMALL2 southBK_WIDE0 northBK_SMALL0 ");

  struct Row {
    const char* map;
    int offset;
    std::vector<int> match, miss;
  };
  // The range includes its upper end: ten columns at offset 5 accept 5 to 15. The wide map at -4
  // would reach from -4 to 26, but is cut to 0 to 20 by the width of the source.
  for (const Row& row : {Row{"BK_SMALL", 5, {5, 15}, {4, 16}}, {"BK_WIDE", -4, {0, 20}, {21}}}) {
    source->connections = table({{"north", table({{"map", row.map}, {"offset", row.offset}})}});
    auto leads = [&](int x) {
      return Connections::incoming(*source, "up", x, 0, [&](std::string_view id) { return in->field().map->defOf(id); }).has_value();
    };
    for (int x : row.match) EXPECT_TRUE(leads(x)) << x;
    for (int x : row.miss) EXPECT_FALSE(leads(x)) << x;
  }

  // The first neighbour has no definition and must be passed over for the second in the same
  // direction.
  const std::vector<MapState::Neighbour> around{{.dir = "north", .map = "BK_NOWHERE"}, {.dir = "north", .map = "BK_SMALL", .def = small}};
  const auto at = Connections::atPos(around, 3, -1, {20, 1});
  ASSERT_TRUE(at);
  // One row above the map is the last row of the small one: -1 plus its height of 9 is 8.
  EXPECT_EQ(at->cell, (Cell{3, 8}));
  EXPECT_FALSE(Connections::atPos(around, 3, 0, {20, 1}));
  // Column 12 lies beyond the small map's ten columns, though still within the twenty of the map
  // below.
  EXPECT_FALSE(Connections::atPos(around, 12, -1, {20, 1}));
}

}  // namespace gen3
