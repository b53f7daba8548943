/*
 * Checks how the player and the people on a map get from one map to another: over the seam between
 * connected maps, through doors, and down holes, along with spinners and currents that carry the
 * player. The tests draw tiny maps with one character a cell, put the player down with enter, run
 * a counted number of steps and compare map, cell and facing. Walking takes 16 steps a cell. A
 * seam changes the map in the middle of a walk, whereas a warp swaps it after 32 steps of fade, so
 * a wait of 40 is past it.
 */
#include "gen1/overworld/stage.hpp"

namespace gen1 {
namespace {

using base::list;
using base::table;
using base::Value;

Value door(int x, int y, const char* map, int warp) { return table({{"x", x}, {"y", y}, {"destMap", map}, {"destWarp", warp}}); }

TEST(Travel, AcrossASeamWithoutAHitch) {
  Stage s;
  // Offset -2 means that column 1 here meets column 3 of NORTH (1 + 2), hence the 3,0 expected
  // below. The connection back has the opposite sign.
  s.map("SOUTH", "...... ......", {{"outdoor", true}, {"connections", table({{"north", table({{"map", "NORTH"}, {"offset", -2}})}})}});
  s.map("NORTH", "........ .......#", {{"outdoor", true}, {"connections", table({{"south", table({{"map", "SOUTH"}, {"offset", 2}})}})}});
  std::vector<std::string> entered;
  auto listening = s.runtime.on(
      events::Event::MapEntered, [&](const Value& payload) { entered.emplace_back(payload["mapId"].text()); }, 0, "test");
  s.enter("SOUTH", 1, 1, "up");
  s.input->sourcePress("up", "test");
  double last = s.world->player->py;
  // 48 steps are three cells: from row 1 to row 0, then rows 1 and 0 of NORTH. NORTH is two cells
  // high, so taking 32 px off its coordinates continues those of SOUTH, and the walk runs from 16
  // down to -32.
  for (int i = 0; i < 48; ++i) {
    s.steps(1);
    const double now = s.world->player->py + (s.world->map->id == "NORTH" ? -32 : 0);
    ASSERT_EQ(now, last - 1) << i;  // one px a step, in coordinates of the southern map
    last = now;
  }
  EXPECT_EQ(s.where(), "NORTH 3,0 up");
  EXPECT_EQ(entered, (std::vector<std::string>{"SOUTH", "NORTH"}));
  EXPECT_FALSE(s.world->transitioning);
  s.input->sourceRelease("up", "test");

  // A wall or a person on the next map is in the way as well.
  s.enter("SOUTH", 5, 0, "up");
  // Column 5 meets column 7 of NORTH, whose lower row ends in the wall.
  s.hold("up", 40);
  EXPECT_EQ(s.where(), "SOUTH 5,0 up");
  s.game->data->get("maps")["NORTH"].table()->set("objects", list({table({{"name", "BOY"}, {"x", 3}, {"y", 1}})}));
  s.enter("SOUTH", 1, 0, "up");
  s.hold("up", 40);
  EXPECT_EQ(s.where(), "SOUTH 1,0 up");
  // The toggle counts without another enter: the cell that BOY blocked is free at once, and 16
  // steps are enough to reach it.
  s.game->save->child("objectToggles").child("NORTH").set("BOY", false);
  s.hold("up", 16);
  EXPECT_EQ(s.where(), "NORTH 3,1 up");
}

// People neither freeze nor jump back when the player walks from one map to the next.
TEST(Travel, PeopleGoOnWhereTwoMapsMeet) {
  Stage s;
  auto stander = [](const char* name) { return list({table({{"name", name}, {"x", 4}, {"y", 1}, {"move", "stay"}})}); };
  s.map("SOUTH", "........ ........",
        {{"objects", stander("BOY")}, {"connections", table({{"north", table({{"map", "NORTH"}, {"offset", 0}})}})}});
  s.map("NORTH", "........ ........",
        {{"objects", stander("GIRL")}, {"connections", table({{"south", table({{"map", "SOUTH"}, {"offset", 0}})}})}});
  s.enter("SOUTH", 1, 0, "up");
  // SOUTH is the current map, so the girl is found through beyond(), among the people of the
  // neighbour. Both references are taken before the crossing, because the test asks whether the
  // very same actors live on after it.
  const Ref<Actor> boy = s.world->npcs[0], girl = s.world->beyond()[0].npcs[0];
  girl->place(6, 0);
  // His one cell is stretched over 32 steps. After the 17 of the crossing he is still on his way,
  // though no longer among the npcs of the current map; 16 more make 33, and he has arrived.
  boy->startWalk("right", 32);
  s.hold("up", 17);
  EXPECT_EQ(s.where(), "NORTH 1,1 up");
  ASSERT_EQ(s.world->npcs.size(), 1u);
  EXPECT_EQ(s.world->npcs[0], girl);
  EXPECT_TRUE(boy->moving);
  s.steps(16);
  EXPECT_FALSE(boy->moving);
  EXPECT_EQ(boy->cellX, 5);
}

// The water that the player faces from 1,0 belongs to the neighbouring map, so surfing has to
// begin over a seam, and walking back over it has to end it.
TEST(Travel, OntoTheWaterBeyondTheEdge) {
  Stage s(
      R"(return { kivvet = { MOSS = { baseStats = {}, learnset = { { level = 1, move = "SURF" } } } }, moves = { SURF = { pp = 15 } } })");
  s.map("SHORE", ".... ....", {{"outdoor", true}, {"connections", table({{"north", table({{"map", "SEA"}, {"offset", 0}})}})}});
  s.map("SEA", "~~~~ ~~~~", {{"outdoor", true}, {"connections", table({{"south", table({{"map", "SHORE"}, {"offset", 0}})}})}});
  s.chance.add({8, 8, 8, 8});
  // Made at level 5, the creature knows SURF, which its learnset gives at level 1.
  s.game->save->child("party").append(Kivvet::make(s.game->data, "MOSS", 5, s.chance));
  s.game->save->child("inventory").set("R1_BADGE_5", 1);
  s.enter("SHORE", 1, 0, "up");
  s.press("a");
  s.read();
  s.press("a");
  s.steps(40);
  EXPECT_EQ(s.where(), "SEA 1,1 up");
  EXPECT_TRUE(s.world->player->surfing);
  s.walk("down");
  EXPECT_EQ(s.where(), "SHORE 1,0 down");
  EXPECT_FALSE(s.world->player->surfing);
}

// An outdoor map and a house joined by a door. Warps are numbered from 1: the door in YARD leads
// to warp 1 of HALL, the mat at 1,3. The mats lead to LAST_MAP, which is looked up in the save's
// lastOutdoor, and the warp at 0,0 names a map that does not exist.
struct House : Stage {
  House() {
    map("YARD", "...... .D.... ...... ......", {{"outdoor", true}, {"warps", list({door(1, 1, "HALL", 1)})}});
    map("HALL", "...... ...... ...... .mm...",
        {{"warps", list({door(1, 3, "LAST_MAP", 1), door(2, 3, "LAST_MAP", 1), door(0, 0, "GONE", 1)})}});
  }
};

TEST(Travel, ThroughADoorAndBackOverTheMat) {
  House s;
  s.enter("YARD", 1, 2, "up");
  s.hold("up", 16);
  EXPECT_TRUE(s.world->transitioning);
  // The map is swapped on the 32nd step of the fade, so 31 steps must still show the old one.
  s.steps(31);
  EXPECT_EQ(s.where(), "YARD 1,1 up") << "still getting dark";
  s.steps(1);
  EXPECT_EQ(s.where(), "HALL 1,3 up");
  EXPECT_FALSE(s.world->transitioning);
  EXPECT_EQ(s.game->save->get("lastOutdoor")["id"], "YARD");

  s.walk("up");
  s.walk("down");
  EXPECT_EQ(s.where(), "HALL 1,3 down") << "a mat waits until one walks on";
  // Standing on the mat is not enough; it takes a fresh press towards the edge of the map.
  s.hold("down", 2);
  s.steps(40);
  EXPECT_EQ(s.where(), "YARD 1,1 down");
  s.steps(100);
  EXPECT_EQ(s.where(), "YARD 1,1 down") << "the door under the arriving player stays shut";
}

// A player who keeps the button down is not sent back through the door.
TEST(Travel, AHeldButtonDoesNotBounceBetweenDoors) {
  House s;
  s.game->data->get("maps")["HALL"]["warps"][1].table()->set("y", 3);
  s.enter("YARD", 0, 0, "down");
  s.world->startWarpTo("HALL", 1, 3, "down");
  s.hold("down", 200);
  EXPECT_EQ(s.where(), "HALL 1,3 down");
  // One step with the button up is what makes the next press a new one.
  s.steps(1);
  s.hold("down", 2);
  s.steps(40);
  EXPECT_EQ(s.world->map->id, "YARD") << "pressed anew, he wants to leave";
}

TEST(Travel, ADoorToNowhereIsJustAFloor) {
  House s;
  s.enter("HALL", 1, 0, "left");
  s.hold("left", 16);
  s.steps(40);
  EXPECT_EQ(s.where(), "HALL 0,0 left");
  int arrived = 0;
  // The callback has to run even though there is no map to go to, or a script waiting for the
  // arrival would hang.
  s.world->startWarpTo("GONE", 1, 1, "down", [&] { ++arrived; });
  s.steps(40);
  EXPECT_EQ(arrived, 1) << "a script that waits goes on";
  s.walk("right");
  EXPECT_EQ(s.cell(), std::pair(1, 0));
}

TEST(Travel, ScriptsOfAMapWaitForTheFade) {
  House s;
  s.enter("YARD", 1, 2, "up");
  std::vector<std::string> order;
  // The callback of the warp comes before scripts queued during the fade, and those run in the
  // order they were queued.
  s.world->startWarpTo("HALL", 2, 2, "left", [&] { order.push_back("arrived in " + s.world->map->id); });
  s.world->queueScript([&](Scene&) { order.push_back("first"); });
  s.world->queueScript([&](Scene&) { order.push_back("second"); });
  s.steps(31);
  EXPECT_TRUE(order.empty());
  s.steps(3);
  EXPECT_EQ(order, (std::vector<std::string>{"arrived in HALL", "first", "second"}));
}

TEST(Travel, AReplacedBlockStaysWithItsSession) {
  House s;
  const int wall = s.atlas.of("####");
  s.enter("YARD", 0, 3);
  // A block is two by two cells, so YARD is three blocks wide. Block 1,1 is entry 5 of the list (1
  // * 3 + 1, counted from 1), and its upper left cell is 2,2.
  const Value original = s.game->data->get("maps")["YARD"]["blocks"][5];
  s.world->replaceBlock(1, 1, wall);
  EXPECT_FALSE(s.world->map->isWalkableCell(2, 2));
  s.world->startWarpTo("HALL", 1, 1, "up");
  s.steps(40);
  EXPECT_TRUE(s.game->save->get("mapBlocks").isNone()) << "the save knows those of the map one stands on";
  s.world->startWarpTo("YARD", 0, 3, "up");
  s.steps(40);
  EXPECT_FALSE(s.world->map->isWalkableCell(2, 2));

  // A checkpoint puts the blocks on a map that is as the cartridge has it; another save has none of them.
  auto saved = base::make<Table>();
  s.world->captureSave(*saved);
  // A deep copy, so that nothing done to the save's own table later can change what is put back.
  Value blocks = base::deepCopy(s.game->save->get("mapBlocks"));
  s.game->stack->clear();
  s.game->save->set("mapBlocks", blocks);
  const Value place[] = {"YARD", 0, 3, "up", table({{"via", "checkpoint"}, {"checkpoint", true}})};
  s.game->stack->push(s.world, place);
  EXPECT_FALSE(s.world->map->isWalkableCell(2, 2));
  auto again = base::make<Table>();
  s.world->captureSave(*again);
  EXPECT_TRUE(base::deepEqual(saved, again));
  EXPECT_TRUE(base::deepEqual(blocks, s.game->save->get("mapBlocks")));
  s.game->stack->clear();
  s.enter("YARD", 0, 3);
  EXPECT_TRUE(s.world->map->isWalkableCell(2, 2));
  // Replacing a block must leave the shared map data alone, or the change would leak into every
  // other session.
  EXPECT_EQ(s.game->data->get("maps")["YARD"]["blocks"][5], original);
}

TEST(Travel, PeopleComeAndGoInTheOrderOfTheMap) {
  House s;
  s.game->data->get("maps")["YARD"].table()->set(
      "objects", list({table({{"name", "A"}, {"x", 0}, {"y", 0}}), table({{"name", "B"}, {"x", 1}, {"y", 0}, {"hidden", true}}),
                       table({{"name", "C"}, {"x", 2}, {"y", 0}})}));
  s.enter("YARD", 0, 3);
  auto names = [&] {
    std::string all;
    for (const auto& npc : s.world->npcs) all += npc->name();
    return all;
  };
  EXPECT_EQ(names(), "AC");
  // B has to land between A and C, not at the end, so the names come out as BC once A is gone.
  showObject(*s.world, "YARD", "B");
  hideObject(*s.world, "YARD", "A");
  EXPECT_EQ(names(), "BC");
  // An index is the place in the map's object list, counted from 1, not the place in npcs. The
  // hidden A leaves a gap at 1, and B keeps 2.
  EXPECT_FALSE(s.world->npcByIndex(1));
  EXPECT_EQ(s.world->npcByIndex(2)->name(), "B");
  s.world->startWarpTo("HALL", 1, 1, "up");
  s.steps(40);
  s.world->startWarpTo("YARD", 0, 3, "up");
  s.steps(40);
  EXPECT_EQ(names(), "BC");
}

TEST(Travel, SpinnersCurrentsAndHoles) {
  Stage s;
  s.map("CAVE", ".>...... ...^.... ######## ~w~~~~~#",
        {{"objects", list({table({{"name", "BOULDER"}, {"x", 5}, {"y", 1}, {"move", "push"}})})}});
  s.map("BELOW", "~~.... ......", {{"objects", list({table({{"name", "FALLEN"}, {"x", 2}, {"y", 0}, {"hidden", true}})})}});
  s.enter("CAVE", 0, 0, "right");
  s.hold("right", 16);
  // Six cells remain from the spinner at 1,0 to the edge at column 7, which is 96 steps at walking
  // pace; 128 leave room to spare.
  s.steps(16 * 8);
  EXPECT_EQ(s.where(), "CAVE 7,0 right") << "off a spinner until something stops it";
  s.enter("CAVE", 0, 3, "right");
  EXPECT_TRUE(s.world->player->surfing);
  // One cell by hand onto the current at 1,3, which carries the player one further. The water
  // beyond is still, so the remaining steps change nothing.
  s.hold("right", 16);
  s.steps(40);
  EXPECT_EQ(s.where(), "CAVE 2,3 right") << "a current carries no further than it flows";

  // The hole lies just behind the boulder: one push from 5,1 to 6,1 drops it, sets the flag and
  // brings out the hidden FALLEN on BELOW.
  s.game->data->child("field").set(
      "boulderHoles",
      table({{"CAVE", list({table({{"x", 6}, {"y", 1}, {"map", "BELOW"}, {"object", "FALLEN"}, {"flag", "EVENT_HOLE"}})})}}));
  s.enter("CAVE", 4, 1, "right");
  s.hold("right", 20);
  EXPECT_EQ(s.world->npcs[0]->cellX, 5) << "only with strength";
  auto strong = base::make<Creature>();
  strong->species = "MOSS";
  s.world->fieldMove("STRENGTH", strong);
  EXPECT_EQ(s.read(), "No! A new badge is required.");
  // The first attempt was refused for want of this badge; with it the same call works.
  s.game->save->child("inventory").set("R1_BADGE_4", 1);
  s.world->fieldMove("STRENGTH", strong);
  s.read();
  s.hold("right", 20);
  EXPECT_TRUE(s.world->npcs.empty());
  EXPECT_TRUE(s.game->save->get("flags")["EVENT_HOLE"].truthy());
  s.world->fallThroughHole("BELOW", 0, 0, "left");
  s.steps(20);
  EXPECT_FALSE(s.world->flyHidden.isNone()) << "nobody stands on the hole while the map fades";
  s.steps(40);
  EXPECT_TRUE(s.world->flyHidden.isNone());
  EXPECT_EQ(s.where(), "BELOW 0,0 left");
  EXPECT_TRUE(s.world->player->surfing) << "it landed on water";
  // After the landing the button has no effect for a while: 30 steps of holding it move nobody,
  // and only after 12 more does a press count.
  s.hold("right", 30);
  EXPECT_EQ(s.where(), "BELOW 0,0 left") << "nobody gets up at once";
  s.steps(12);
  s.hold("right", 20);
  EXPECT_EQ(s.where(), "BELOW 1,0 right");
  EXPECT_TRUE(s.world->npcByName("FALLEN"));
}

}  // namespace
}  // namespace gen1
