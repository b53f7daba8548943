/*
 * Checks the people on maps around the player's own: they are kept in a pool for each map, can be
 * drawn and block cells there. When the player crosses an edge, the people he leaves go into such
 * a pool, and they come out of it as the same objects when he returns. sync() compares the pools
 * with the world around the current map and drops those that no longer belong to it. The tests
 * compare objects by identity, because local ids repeat from map to map. A pointer from forDraw()
 * is asked for again after each crossing or sync.
 */
#include "gen3/field/ghosts.hpp"

#include "gen3/field/field_view.hpp"
#include "gen3/field/walker.hpp"

namespace gen3 {

struct GhostsTest : Walker {
  Ghosts& ghosts() { return *in->field().ghosts; }
  std::string id(std::string_view map) { return std::string(in->game->profile().map.enginePrefix) + std::string(map); }
  // Replaces the surroundings of the current map with the given list. worldRoot has to name the
  // current map as well, so that the list belongs to it.
  void place(std::vector<MapState::Placed> world) {
    in->game->map.world = std::make_shared<const MapState::World>(std::move(world));
    in->game->map.worldRoot = in->game->map.current;
  }
};

// People who were moved stand in the same place when the player comes back over the edge, as the same records.
TEST_F(GhostsTest, PeopleKeepTheirPlaceWhileThePlayerIsOnTheNextMap) {
  in->enter("HOME_TOWN", 10, 1, "up");
  Objects& objects = *in->field().objects;
  const Ref<ObjectEvent> fisher(objects.find(2));
  ASSERT_TRUE(fisher);
  // Frozen before he leaves, to show that crossing the edge releases him: nothing on the next map
  // would do it.
  fisher->frozen = true;
  objects.startTrack(2, {{.kind = "walk", .dir = "up", .frames = 16}}, {});
  in->steps(16);
  // The cell after the walk, not the one from his definition. If he were built anew on the way
  // back, he would stand at his old place and the comparison below would fail.
  const Cell at{fisher->cellX, fisher->cellY};
  go("up", 2);
  ASSERT_EQ(map(), id("ROUTE_1"));
  EXPECT_NE(objects.find(2), fisher.get());
  EXPECT_FALSE(fisher->frozen);
  const auto* seen = ghosts().forDraw(id("HOME_TOWN"));
  ASSERT_TRUE(seen);
  EXPECT_NE(std::ranges::find(*seen, fisher), seen->end());
  EXPECT_TRUE(ghosts().blocksOn(id("HOME_TOWN"), *in->field().map->defOf(id("HOME_TOWN")), at.x, at.y));
  go("down", 2);
  ASSERT_EQ(map(), id("HOME_TOWN"));
  EXPECT_EQ(objects.find(2), fisher.get());
  EXPECT_EQ((Cell{fisher->cellX, fisher->cellY}), at);
  // Coming back empties the pool. Otherwise the same person would be there twice, on the map and
  // as a ghost.
  EXPECT_FALSE(ghosts().has(id("HOME_TOWN")));
}

// Also when they are two maps away, and however many steps pass before the next picture.
TEST_F(GhostsTest, PeopleBehindTheCornerStayWhenThePlayerCrossesAnEdge) {
  in->enter("SECOND_TOWN", 0, 10, "left");
  in->steps(60);
  const auto* people = ghosts().forDraw(id("MEADOW"));
  ASSERT_TRUE(people && !people->empty());
  // Holding a Ref keeps the object alive, so its address cannot be given to somebody new and the
  // comparison after the crossing stays meaningful.
  const Ref<ObjectEvent> somebody = people->front();
  go("left", 2);
  ASSERT_EQ(map(), id("BAY"));
  people = ghosts().forDraw(id("MEADOW"));
  ASSERT_TRUE(people);
  EXPECT_NE(std::ranges::find(*people, somebody), people->end());
}

// A guard whom a scene in town removed is gone, and one who was called is there.
TEST_F(GhostsTest, FlagsHideAndShowPeopleOnTheNextMap) {
  constexpr int SENT_AWAY = 0x2F0;
  in->enter("HOME_TOWN", 10, 1, "up");
  in->steps(2);
  const auto* people = ghosts().forDraw(id("ROUTE_1"));
  ASSERT_TRUE(people && !people->empty());
  // The id is kept and not the object, since the person is looked up on both sides of the edge and
  // is missing in between.
  const Value guard = people->front()->localId;
  // Gives the person a flag that hides him while it is set. It is set before the first crossing,
  // so he is missing on the road, and cleared before the second, so he is back.
  people->front()->def.table()->set("flag", SENT_AWAY);
  in->setFlag(SENT_AWAY);
  go("up", 2);
  ASSERT_EQ(map(), id("ROUTE_1"));
  EXPECT_FALSE(in->field().find(guard));
  go("down", 2);
  in->setFlag(SENT_AWAY, false);
  go("up", 2);
  EXPECT_TRUE(in->field().find(guard));
  go("down", 2);
  // Here the player stays in town, and the change must reach the pool of the next map without a
  // crossing.
  in->field().syncFlagVisibility(SENT_AWAY, true);
  people = ghosts().forDraw(id("ROUTE_1"));
  ASSERT_TRUE(people);
  EXPECT_TRUE(std::ranges::none_of(*people, [&](const auto& object) { return object->localId == guard; })) << "seen from here, too";
}

TEST_F(GhostsTest, PeopleOnTheNextMapBlockTheEdge) {
  in->enter("HOME_TOWN", 10, 0, "up");
  const MapDef& road = *in->field().map->defOf(id("ROUTE_1"));
  // The cell on the road where a step up from (10, 0) ends. It is free at first, so that the
  // person placed there below is what blocks it.
  const auto landing = Collision::connectionLanding(road, Connections::of(in->game->map.def.get())[0], "up", 10, 0);
  ASSERT_TRUE(landing);
  EXPECT_FALSE(ghosts().blocksOn(id("ROUTE_1"), road, landing->x, landing->y));
  const auto* people = ghosts().forDraw(id("ROUTE_1"));
  ASSERT_TRUE(people && !people->empty());
  ObjectEvent& somebody = *people->front();
  // Somebody who walks blocks the cell he is going to, before he gets there. This also stops the
  // player's step over the edge, and passable lifts it again.
  somebody.moving = true;
  somebody.targetX = landing->x;
  somebody.targetY = landing->y;
  EXPECT_TRUE(ghosts().blocksOn(id("ROUTE_1"), road, landing->x, landing->y));
  EXPECT_FALSE(in->field().collision->tryConnection(10, 0, "up", false));
  somebody.passable = true;
  EXPECT_FALSE(ghosts().blocksOn(id("ROUTE_1"), road, landing->x, landing->y));
}

TEST_F(GhostsTest, PoolsComeAndGoWithTheWorld) {
  in->enter("HOME_TOWN", 10, 10);
  const Ref<MapDef> road = in->field().map->defOf(id("ROUTE_1")), house = in->field().map->defOf(id("SISTERS_HOUSE"));
  // Asking about a map is enough to create its pool, even if the map is not around the player. The
  // next sync() drops it again.
  EXPECT_FALSE(ghosts().blocksOn(id("SISTERS_HOUSE"), *house, 0, 0));
  EXPECT_TRUE(ghosts().has(id("SISTERS_HOUSE")));
  ghosts().sync();
  EXPECT_FALSE(ghosts().has(id("SISTERS_HOUSE")));

  // A captured pool outlasts two syncs although the world is empty by then, and goes with the
  // third.
  ghosts().capture(id("HOME_TOWN"));
  place({});
  ghosts().sync();
  ghosts().sync();
  EXPECT_TRUE(ghosts().has(id("HOME_TOWN")));
  ghosts().sync();
  EXPECT_FALSE(ghosts().has(id("HOME_TOWN")));
}

TEST_F(GhostsTest, NewOnesFadeInNearThePlayer) {
  in->enter("HOME_TOWN", 10, 10);
  const Ref<MapDef> road = in->field().map->defOf(id("ROUTE_1"));
  Objects& objects = *in->field().objects;
  struct Case {
    Cell way;
    bool fades;
  };
  // Pairs on both sides of each border: people fade in from 9 cells left to 10 right of the player
  // and from 7 above to 9 below, and beyond that they are simply there.
  for (const Case& c : {Case{{10, 0}, true},
                        {{11, 0}, false},
                        {{-9, 0}, true},
                        {{-10, 0}, false},
                        {{0, -7}, true},
                        {{0, -8}, false},
                        {{0, 9}, true},
                        {{0, 10}, false}}) {
    // Only people who are new can fade in, so the pool of the case before has to go.
    ghosts().clear();
    const Value row = objects.definitions(id("ROUTE_1"), *road)->get(1);
    // Shifts the map so that its first person stands at the wanted distance. For {10, 0} he has to
    // be at (20, 10), so the map begins at that cell less his own x and y.
    const Cell at = Cell{10, 10} + c.way - Cell{row["x"].whole(), row["y"].whole()};
    place({{.id = id("ROUTE_1"), .def = road, .ox = at.x, .oy = at.y}});
    ghosts().openFadeWindow();
    ghosts().sync();
    const auto* people = ghosts().forDraw(id("ROUTE_1"));
    ASSERT_TRUE(people) << c.way.x << ' ' << c.way.y;
    EXPECT_EQ((*people)[0]->fadeIn.has_value(), c.fades) << c.way.x << ' ' << c.way.y;
  }
}

}  // namespace gen3
