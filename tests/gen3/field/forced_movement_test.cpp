// Floors that carry the player along.
#include "gen3/field/forced_movement.hpp"

#include "gen3/field/walker.hpp"

namespace gen3 {

struct ForcedMovementTest : Walker {};

TEST_F(ForcedMovementTest, RowsByFamily) {
  in->enter("CRAG_1F", 14, 12);
  const ForcedMovement& kestmar = *in->field().forcedMovement;
  EXPECT_EQ(kestmar.activeTable().size(), 21u);
  EXPECT_TRUE(kestmar.isForcedMovementTile(0x54));
  EXPECT_TRUE(kestmar.isForcedMovementTile(0x48));
  EXPECT_FALSE(kestmar.isForcedMovementTile(0x58));
  EXPECT_FALSE(kestmar.isForcedMovementTile({}));

  in = std::make_unique<FieldBench>("torvane");
  // The first bench is gone by now, and with it the object that kestmar refers to. Nothing below
  // may use that name.
  in->enter("HOME_HOUSE_1F", 6, 5);
  const ForcedMovement& dunmere = *in->field().forcedMovement;
  EXPECT_EQ(dunmere.activeTable().size(), 18u);
  EXPECT_FALSE(dunmere.isForcedMovementTile(0x54)) << "it has no spinners";
  in->field().forcedMovement->tryDoMetatileBehaviorForcedMovement(0x40);
  EXPECT_TRUE(in->field().forcedMovement->isForced());
  // The step must be over before the next question, because a call while he moves does not start
  // anything. Then 0x54, which has no row in this family, gives row 0 and clears the forced state.
  finish();
  EXPECT_EQ(in->field().forcedMovement->tryDoMetatileBehaviorForcedMovement(0x54).row, 0);
  EXPECT_FALSE(in->field().forcedMovement->isForced()) << "and such a cell ends what went before";
}

TEST_F(ForcedMovementTest, StepsTakeTheirTime) {
  struct Row {
    int behaviour, steps;
    std::string_view dir;
    bool keepsFacing;
  };
  // A cell takes 16 steps on some floors and 8 on others. With 0x40 he goes from (6, 5) to (7, 5)
  // in 16 steps and turns right; with 0x46 he goes up in 8 but keeps looking down.
  for (const Row& row : {Row{0x42, 16, "up", false}, {0x46, 8, "up", true}, {0x23, 8, "down", false}, {0x40, 16, "right", false}}) {
    in->enter("PLAYERS_HOUSE_1F", 6, 5, "down");
    EXPECT_TRUE(in->field().forcedMovement->tryDoMetatileBehaviorForcedMovement(row.behaviour).moved);
    EXPECT_FALSE(in->field().forcedMovement->tryDoMetatileBehaviorForcedMovement(0x41).moved) << "he is on his way";
    EXPECT_EQ(until([&] { return !in->avatar().moving; }), row.steps) << row.behaviour;
    EXPECT_EQ(cell(), (Cell{6, 5} + deltaOf(row.dir)));
    EXPECT_EQ(in->avatar().facing, row.keepsFacing ? "down" : row.dir);
  }
}

TEST_F(ForcedMovementTest, AWallEndsTheSlip) {
  in->enter("PLAYERS_HOUSE_1F", 6, 2, "up");
  // Movement and facing differ on purpose. When the wall stops the slip, moveDir must fall back to
  // where he looks, and animDisabled must not stay set, or he would go on without his walking
  // picture.
  in->avatar().moveDir = "up";
  in->avatar().facing = "left";
  EXPECT_FALSE(in->field().forcedMovement->tryDoMetatileBehaviorForcedMovement(0x23).moved);
  EXPECT_FALSE(in->field().forcedMovement->isForced());
  EXPECT_FALSE(in->avatar().animDisabled);
  EXPECT_EQ(in->avatar().moveDir, "left");
}

TEST_F(ForcedMovementTest, SpinsUntilAPlateStopsHim) {
  in->enter("CRAG_1F", 19, 5, "right");
  hold({"right"}, 1);
  std::string way;
  until([&] {
    const std::string at = std::to_string(cell().x) + "," + std::to_string(cell().y) + " ";
    // Writes a cell down once, however many steps he spends in it.
    if (!way.ends_with(at)) way += at;
    // One entry such as "19,5 " has five characters, so a length above 8 means that he has reached
    // a second cell. Without this the wait could end before he starts, when he is neither moving
    // nor spinning.
    return in->avatar().moving == false && !in->avatar().spinning && way.size() > 8;
  });
  // Right to the next spinner, down past it, left, and up onto the plate.
  EXPECT_EQ(way, "19,5 20,5 21,5 22,5 22,6 22,7 22,8 21,8 20,8 20,7 20,6 ");
}

TEST_F(ForcedMovementTest, APadOnTheSameMapEndsTheSpin) {
  in->enter("CRAG_1F", 19, 5, "right");
  hold({"right"}, 1);
  ASSERT_GE(until([&] { return in->avatar().spinning; }), 0);
  // Puts him back on the same map in the middle of a spin. If the reset left the spin running, it
  // would carry him off again within the 30 steps.
  in->field().resetPlayer(19, 5, "right");
  in->steps(30);
  EXPECT_EQ(cell(), (Cell{19, 5}));
}

TEST_F(ForcedMovementTest, CurrentsCarrySwimmers) {
  in->enter("BAY", 14, 5, "left");
  // Getting onto the water already takes him one cell to the left, so the current is tried from
  // (13, 5): he swims to (12, 5) and is carried down to (12, 7).
  in->field().startSurfing([] {});
  finish();
  EXPECT_EQ(cell(), (Cell{13, 5}));
  go("left", 1);
  EXPECT_EQ(cell(), (Cell{12, 7})) << "two cells down, as far as it flows";
  EXPECT_TRUE(in->avatar().surfing);
}

TEST_F(ForcedMovementTest, TheSpinMatTurnsTheAvatar) {
  in = std::make_unique<FieldBench>("torvane");
  in->enter("HOME_HOUSE_1F", 6, 5, "down");
  ASSERT_TRUE(in->field().forcedMovement->tryDoMetatileBehaviorForcedMovement(0x134).moved);
  // Starts at 1 for the direction he has after the call, which the loop below cannot notice as a
  // change.
  int turns = 1;
  std::string facing = in->avatar().facing;
  const int steps = until([&] {
    if (in->avatar().facing != facing) {
      ++turns;
      facing = in->avatar().facing;
    }
    return in->avatar().moving;
  });
  EXPECT_EQ(turns, 18);
  // The pauses grow from turn to turn: 14 + 12 + 20 + 18 = 64 steps, and one more until he moves
  // off, 65 in all.
  EXPECT_EQ(steps, 7 * 2 + 4 * 3 + 4 * 5 + 2 * 9 + 1);
  EXPECT_EQ(facing, "up");
  finish();
  EXPECT_EQ(cell(), (Cell{6, 4}));
}

// Ice that holds for one step.
TEST_F(ForcedMovementTest, ThinIceCracksAndBreaks) {
  in->enter("CRAG_1F", 3, 6, "right");
  // A small puzzle of two cells: cracked ice is 5, a hole is 6. The place of a cell in "coords",
  // counted from 1, is also the number of its flag, so (4, 6) belongs to flag 2. The maps are
  // passed along because the catalog is loaded anew.
  Ref<Table> puzzle = table({{"cracked", 5}, {"hole", 6}, {"coords", table()}});
  puzzle->get("coords").table()->append(Value(table({{"x", 5}, {"y", 6}})));
  puzzle->get("coords").table()->append(Value(table({{"x", 4}, {"y", 6}})));
  const Ref<Table> registry = table({{"icePuzzle", puzzle}, {"maps", in->game->catalog["maps"]}});
  in->game->catalog.load(registry);
  in->space.setStepCallback("ice");
  in->step();
  const LayoutNative& floor = *in->game->map.def->midLayout.get();
  const int thin = floor.midAt(4, 6);
  hold({"right"}, 1);
  // The flag is set at once, but the floor follows a few steps later: after three steps it still
  // looks whole, after six it is cracked.
  in->steps(3);
  EXPECT_EQ(floor.midAt(4, 6), thin);
  EXPECT_TRUE(in->flag(2));
  EXPECT_FALSE(in->flag(1));
  in->steps(3);
  EXPECT_EQ(floor.midAt(4, 6), 5) << "it cracks under him";
  finish();
  // (6, 7) is not in "coords" and does not crack first: stepping on it makes a hole and sets
  // VAR_TEMP_1 to 1.
  in->field().player->place({5, 7});
  in->avatar().facing = "right";
  in->steps(8);
  hold({"right"}, 8);
  EXPECT_EQ(floor.midAt(6, 7), 6) << "cracked ice breaks";
  EXPECT_EQ(in->game->flags.getVar(Value(in->game->session), int(in->game->constantSet().require("vars", "VAR_TEMP_1"))), 1);

  // Setting the callback again rebuilds the floor from the flags, so a cell whose flag is cleared
  // gets its whole ice back.
  in->setFlag(2, false);  // as if on another map
  in->space.setStepCallback("ice");
  in->steps(2);
  EXPECT_EQ(floor.midAt(4, 6), thin) << "whoever comes back finds it whole";
}

TEST_F(ForcedMovementTest, WhoeverBreaksTheIceFalls) {
  in->enter("CRAG_1F", 6, 5, "down");
  in->field().player->scriptStep("down");  // onto ice that is cracked already
  for (int i = 0; i < 400 && in->game->map.current != "BK_CRAG_B1F"; ++i) in->step();
  EXPECT_EQ(in->game->map.current, "BK_CRAG_B1F");
}

}  // namespace gen3
