// What a worker finds for a cell is what the map says there.
#include <thread>

#include "gen3/field/field_plan.hpp"
#include "tests/gen3/field/view_bench.hpp"

namespace gen3 {
namespace {

// Runs a FieldPlan with a real Stream, so windows are prepared on a worker while the test asks for
// them. The services need their lifecycle before the Stream is made, and the game needs the Stream
// before the plan.
struct PlanTest : testing::Test, ViewBench {
  core::SessionLifecycle lifecycle;
  std::unique_ptr<Stream> streams;
  std::unique_ptr<FieldPlan> plan;
  VoidPattern none;

  PlanTest() : ViewBench("brakken") {
    game->services.lifecycle = &lifecycle;
    streams = std::make_unique<Stream>(game->services);
    game->streams = streams.get();
    enter("HOME_TOWN", 10, 3);
    plan = std::make_unique<FieldPlan>(field());
  }
  // The plan goes first because it uses the field and the stream. The game belongs to the base and
  // outlives the members here, so its pointer to the stream is cleared before the stream is
  // destroyed.
  ~PlanTest() override {
    plan = nullptr;
    world = nullptr;
    game->streams = nullptr;
  }

  // Asks again about every millisecond, up to 2000 times, and gives null if the window never
  // comes. The result still belongs to the plan and must not be kept over later changes.
  const PreparedCellWindow* wait(const FieldPlan::Window& seen) {
    for (int i = 0; i < 2000; ++i) {
      plan->prefetch(seen);
      if (const auto* window = plan->get(*game->map.def, seen)) return window;
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return nullptr;
  }
};

TEST_F(PlanTest, AgreesWithTheMap) {
  const VoidPattern trees = VoidPattern::of(*game, "trees", game->map.def->pair);
  ASSERT_TRUE(trees);
  for (const Cell origin : {Cell{2, -4}, {-14, 6}, {14, 12}})
    for (const char* mode : {"map", "black", "trees"}) {
      const VoidPattern& pattern = mode == std::string_view("trees") ? trees : none;
      const PreparedCellWindow* window = wait({origin, 18, 13, mode, pattern});
      ASSERT_TRUE(window) << plan->lastMiss();
      // The window is prepared with a margin of 4 cells on each side: 18 + 8 columns and 13 + 8
      // rows.
      EXPECT_EQ(window->cols, 26);
      EXPECT_EQ(window->rows, 21);
      for (int y = window->y0; y < window->y0 + window->rows; ++y)
        for (int x = window->x0; x < window->x0 + window->cols; ++x) {
          const PreparedCell& cell = *window->cell(x, y);
          const Map::WorldMid real = field().map->worldMidAt(x, y, *game->map.def);
          ASSERT_EQ(cell.outside, real.outside) << x << ", " << y;
          // A pattern replaces only cells outside all maps. For "map" and "black" it is the empty
          // one, so the map's own value counts there too.
          ASSERT_EQ(cell.mid, real.outside && pattern ? pattern.at(x, y) : real.mid) << x << ", " << y;
          // A cell holds an index into the window's list of pairs, not the pair itself.
          ASSERT_EQ(window->pairs[cell.pair], real.pair) << x << ", " << y;
          ASSERT_EQ(cell.skip, real.outside && mode == std::string_view("black"));
        }
      EXPECT_FALSE(window->cell(window->x0 - 1, window->y0));
    }
}

TEST_F(PlanTest, KnowsWhenItIsOutOfDate) {
  const FieldPlan::Window seen{{2, 2}, 18, 13, "map", none};
  ASSERT_TRUE(wait(seen));
  // Three cells to the side still lie within the margin of 4; five cells, in the next check, do
  // not.
  EXPECT_TRUE(plan->get(*game->map.def, {{5, 2}, 18, 13, "map", none}));
  EXPECT_FALSE(plan->get(*game->map.def, {{7, 2}, 18, 13, "map", none}));
  EXPECT_EQ(plan->lastMiss(), "window");
  LayoutNative& layout = *game->map.neighborList.at(0).def->midLayout.get();  // maps seen over the edge count, too
  // Changing one cell raises the layout's revision, so a window prepared before it is refused even
  // though it covers the right cells.
  layout.applyOverride(1, layout.height - 1, {uint16_t(layout.midAt(0, 0))});
  EXPECT_FALSE(plan->get(*game->map.def, seen));
  EXPECT_EQ(plan->lastMiss(), "layout_revision");
  ASSERT_TRUE(wait(seen));

  // The next map was looked up from here, before the player entered it.
  const MapState::Neighbour next = game->map.neighborList[0];
  // The same spot in the coordinates of the map to the north: row 2 here is row 2 + height there,
  // and the column is shifted by the offset.
  const Cell there{2 - next.offset, 2 + next.def->height};
  ASSERT_TRUE(field().map->load(next.map, {.x = 5, .y = 5, .seamless = true}));
  const FieldPlan::Window ahead{there, 18, 13, "map", none};
  // Only get() is called, never prefetch(), so a hit proves that the window was ordered before the
  // map changed. Any miss other than "pending" ends the wait at once.
  for (int i = 0; i < 2000 && !plan->get(*game->map.def, ahead) && plan->lastMiss() == "pending"; ++i)
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  EXPECT_TRUE(plan->get(*game->map.def, ahead)) << plan->lastMiss();
}

}  // namespace
}  // namespace gen3
