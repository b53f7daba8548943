/*
 * Drives the people on a map frame by frame and checks where they stand, what they block and when
 * their callbacks come. The first test feeds MovementTypes scripted draws without a field; the
 * others run a whole field through the People fixture. Tracks given to startTrack() run while the
 * field is locked, and the avatar and the camera take them under ids of their own. Many tests lock
 * the field first, so that nobody's own wandering mixes with the track.
 */
#include "gen3/field/objects.hpp"

#include "base/random.hpp"
#include "gen3/field/field_bench.hpp"
#include "gen3/field/movement_types.hpp"
#include "gen3/field/people.hpp"
#include "gen3/field/player.hpp"

namespace gen3 {

// A pause of 32 to 128 steps, then a direction: nothing is drawn in between, and people who only stand draw nothing at all.
TEST(MovementTypes, DrawAPauseThenADirection) {
  struct Case {
    int type;
    // The first draw picks the pause, 32 * (n + 1) steps, and the second the direction. A draw of
    // 3 means 128 steps, and the direction follows on step 129.
    std::initializer_list<int> draws;
    int steps;  // until the direction is drawn
    std::string_view facing;
    Cell to;
  };
  for (const Case& c : {Case{0, {}, 300, "down", {5, 5}}, Case{1, {0, 2}, 33, "left", {5, 5}}, Case{2, {3, 1}, 129, "up", {5, 4}},
                        Case{2, {1, 3}, 65, "right", {5, 5}},  // too far from home
                        Case{3, {0, 0}, 33, "down", {5, 6}}, Case{6, {0, 0}, 33, "left", {4, 5}}, Case{9, {}, 300, "left", {5, 5}}}) {
    Person person;
    person.movement = c.type;
    person.range = 1;
    person.home = {4, 5};
    person.place({5, 5});
    person.facing = MovementTypes::initialFacing(c.type);
    base::ScriptedRandom chance(c.draws);
    // Every cell is open here, so only the range around home can hold a step back.
    const auto free = [](const Person&, Cell, std::string_view) { return true; };
    const MovementTypes::Ground ground{free, chance};
    for (int i = 0; i < c.steps; ++i) {
      // Checked before each think(), so a step that begins even one round early fails.
      EXPECT_FALSE(person.moving) << c.type;
      MovementTypes::think(person, ground);
    }
    // Nothing may be left over: each scripted draw was asked for within the given number of steps.
    EXPECT_EQ(chance.left(), 0u) << c.type;
    EXPECT_EQ(person.facing, c.facing) << c.type;
    EXPECT_EQ((Cell{person.targetX, person.targetY}), c.to) << c.type;
  }
}

struct People : testing::Test {
  FieldBench in{"brakken"};
  Objects& objects() { return *in.field().objects; }
  // Adds a person of the test, wherever the practice maps may put theirs.
  ObjectEvent& stranger(int id, Cell at, int movement = 8) {
    return *objects().spawn(Value(table({{"localId", id}, {"x", at.x}, {"y", at.y}, {"movementType", movement}, {"graphicsId", 1}})));
  }
  // Finds a cell with two open cells on each side in all four directions, so that the tracks
  // below, which go at most two cells from it, meet no obstacle.
  Cell freeCell() {
    for (int y = 4; y < 16; ++y)
      for (int x = 4; x < 16; ++x) {
        bool open = true;
        for (int d = -2; d <= 2; ++d)
          open &= in.field().canEnter(x + d, y) && in.field().canEnter(x, y + d) && !objects().playerBlocks(x + d, y);
        if (open) return {x, y};
      }
    // The failure is recorded, but the test goes on with the cell (0, 0).
    ADD_FAILURE() << "no room here";
    return {};
  }
};

TEST_F(People, StandInTheWayAndGoWhenTheyAreTaken) {
  in.enter("HOME_TOWN", 10, 10);
  const Value row = in.game->map.def->objects->get(3);  // the ball
  const int x = row["x"].whole(), y = row["y"].whole(), flag = row["flag"].whole();
  ASSERT_GT(flag, 0);
  ASSERT_TRUE(objects().at(x, y));
  EXPECT_TRUE(objects().blocks(x, y));
  // The third argument names a person to leave out, so that nobody is blocked by their own body.
  EXPECT_FALSE(objects().blocks(x, y, 3));
  EXPECT_FALSE(in.field().canEnter(x, y));
  objects().removeObject(3);
  EXPECT_FALSE(objects().at(x, y));
  // Taking the ball sets its flag, and this is what keeps it away when the map is entered again.
  EXPECT_TRUE(in.flag(flag));
  in.enter("HOME_TOWN", 10, 10);
  EXPECT_FALSE(objects().find(3));
  // Clearing the flag this way brings the person back at once, without a new entry to the map.
  objects().syncFlagVisibility(flag, false);
  EXPECT_TRUE(objects().at(x, y));
}

TEST_F(People, FollowATrackToTheStep) {
  in.enter("HOME_TOWN", 10, 10);
  const Cell at = freeCell();
  ObjectEvent& who = stranger(50, at);
  in.field().lock();
  int first = 0, second = 0, missing = 0;
  objects().startTrack(50, {{.kind = "walk", .dir = "up", .frames = 16}, {.kind = "face", .dir = "left"}, {.kind = "delay", .frames = 4}},
                       [&] { ++first; });
  in.steps(8);
  EXPECT_EQ(who.py, at.y * CELL - 8);
  // In mid-step both the cell being left and the one being entered are blocked, so nobody can slip
  // into either.
  EXPECT_TRUE(objects().blocks(at.x, at.y) && objects().blocks(at.x, at.y - 1));
  in.steps(12);
  // Walking takes 16 frames, turning none and the delay 4. After these 8 + 12 = 20 steps the track
  // is used up, and the callback comes on the next one.
  EXPECT_EQ(first, 0);
  in.step();
  EXPECT_EQ(first, 1);
  EXPECT_EQ(who.facing, "left");
  EXPECT_EQ(who.cellY, at.y - 1);

  // A new track takes over as soon as the step is done; the callback of the first one is called at once.
  objects().startTrack(50, {{.kind = "walk", .dir = "down", .frames = 16}}, [&] { ++first; });
  // A single step puts the walk under way, so the jump has to wait for the remaining 15 frames.
  in.step();
  objects().startTrack(50, {{.kind = "jump", .dir = "right", .frames = 32, .cells = 2}}, [&] { ++second; });
  EXPECT_EQ(first, 2);
  // 15 frames finish the walk back to the starting cell, and 16 more reach the middle of the
  // 32-frame jump, where the person is off the ground.
  in.steps(15 + 16);
  EXPECT_LT(who.raiseY, 0);
  in.steps(16);
  EXPECT_EQ(second, 1);
  EXPECT_EQ((Cell{who.cellX, who.cellY}), (at + Cell{2, 0}));
  EXPECT_TRUE(who.raiseY == 0 && who.jumpArc.isNone());
  // Nobody has the id 51. The callback still comes at once, or a script waiting for it would never
  // go on.
  objects().startTrack(51, {}, [&] { ++missing; });
  EXPECT_EQ(missing, 1);
}

TEST_F(People, TheAvatarFollowsTracksToo) {
  in.enter("HOME_TOWN", 10, 10);
  const Cell at = freeCell();
  // The chosen cell may be on land, so surfing is switched off before the player is put there.
  in.avatar().surfing = false;
  in.field().player->place(at);
  in.field().lock();
  int done = 0;
  objects().startTrack(
      Objects::AVATAR,
      {{.kind = "walk", .dir = "up", .frames = 16}, {.kind = "walk", .dir = "up", .frames = 8}, {.kind = "face", .dir = "left"}},
      [&] { ++done; });
  for (int i = 0; i < 40 && !done; ++i) in.step();
  EXPECT_EQ(done, 1);
  EXPECT_EQ(in.avatar().cellY, at.y - 2);
  EXPECT_EQ(in.avatar().facing, "left");
  // The entry under the AVATAR id has to agree with the player's own state, as scripts may look at
  // either.
  EXPECT_EQ(objects().find(Objects::AVATAR)->cellY, at.y - 2);
}

// A person who is spoken to in mid-step comes to rest first; nobody else begins a step while the field is locked.
TEST_F(People, HoldStillForATalk) {
  in.enter("HOME_TOWN", 10, 10);
  const Cell at = freeCell();
  ObjectEvent& who = stranger(50, at, 25);
  in.steps(4);
  ASSERT_TRUE(who.moving);
  in.field().lock();
  objects().freeze(50);
  // The player stands beside the cell in which the step will end, not the one where it began.
  // Facing right is therefore correct only after the step is done; until then the person keeps
  // facing up.
  in.field().player->place({at.x + 1, at.y - 1});
  objects().facePlayer(50);
  EXPECT_EQ(who.facing, "up");
  in.steps(40);
  EXPECT_FALSE(who.moving);
  EXPECT_EQ(who.cellY, at.y - 1);
  EXPECT_EQ(who.facing, "right");
  // Unlocking the field does not end the freeze. Only release() lets the person walk again.
  in.field().unlock();
  in.steps(4);
  EXPECT_FALSE(who.moving);
  objects().release();
  in.steps(2);
  EXPECT_TRUE(who.moving);
}

// A script leads the player and another person over the edge: both go on in the cells of the next map.
TEST_F(People, GoAlongOverTheEdge) {
  in.enter("HOME_TOWN", 10, 1);
  in.field().lock();
  // The Ref keeps the person alive over the change of map, so the last checks can show that it is
  // the same object and not a new copy.
  const Ref<ObjectEvent> who(&stranger(50, {11, 1}));
  int done = 0;
  for (int id : {50, int(Objects::AVATAR)})
    objects().startTrack(id, std::vector<MovementAction>(4, {.kind = "walk", .dir = "up", .frames = 16}), [&] { ++done; });
  for (int i = 0; i < 80 && done < 2; ++i) {
    in.step();
    // Checked in every frame: if one of the two were moved to the next map's coordinates earlier
    // than the other, the gap of one cell would break.
    EXPECT_EQ(who->px, in.avatar().px + CELL);
  }
  EXPECT_EQ(done, 2);
  EXPECT_TRUE(in.game->map.current.ends_with("ROUTE_1"));
  EXPECT_EQ(objects().find(50), who.get());
  EXPECT_EQ((Cell{who->cellX, who->cellY}), (Cell{in.avatar().cellX + 1, in.avatar().cellY}));
}

TEST_F(People, StayWhereScriptsPutThemAlsoInASave) {
  in.enter("HOME_TOWN", 10, 10);
  const Cell at = freeCell();
  // The new place outlasts another entry to the same map, but is dropped once the player has been
  // on a different one.
  objects().setObjectXY(1, at.x, at.y);
  EXPECT_EQ(objects().at(at.x, at.y), objects().find(1));
  in.enter("HOME_TOWN", 10, 10);
  EXPECT_EQ(objects().at(at.x, at.y), objects().find(1));
  in.enter("MENTORS_LAB", 5, 9);
  in.enter("HOME_TOWN", 10, 10);
  EXPECT_FALSE(objects().at(at.x, at.y));
}

TEST_F(People, TheCameraLeavesAndStaysWhereItWasLeft) {
  in.enter("HOME_TOWN", 10, 10);
  CameraObject& camera = *in.field().camera;
  const PlayerState& avatar = in.avatar();
  EXPECT_EQ(camera.offset(), Cell{});
  ASSERT_TRUE(camera.spawn());
  // The camera starts on the player's cell but must not be found there as a person.
  EXPECT_FALSE(objects().at(avatar.cellX, avatar.cellY));
  in.field().lock();
  int done = 0;
  objects().startTrack(Objects::CAMERA, {{.kind = "walk", .dir = "up", .frames = 32, .cells = 2}}, [&] { ++done; });
  in.steps(32);
  EXPECT_EQ(camera.offset(), (Cell{0, -32}));
  // This walk gets no frame before the camera is removed. remove() still calls its callback, and
  // the offset stays at the 32 pixels of the first track.
  objects().startTrack(Objects::CAMERA, {{.kind = "walk", .dir = "left", .frames = 16}}, [&] { ++done; });
  EXPECT_TRUE(camera.remove());
  EXPECT_EQ(done, 2);
  EXPECT_FALSE(camera.remove());
  EXPECT_EQ(camera.offset(), (Cell{0, -32}));
  const ObjectEvent* again = camera.spawn();
  // A new camera begins where the last one was left, two cells above the player. Only reset()
  // brings the view back.
  EXPECT_EQ(again->cellY, avatar.cellY - 2);
  EXPECT_EQ(camera.offset(), (Cell{0, -32}));
  camera.reset();
  EXPECT_EQ(camera.offset(), Cell{});
}

}  // namespace gen3
