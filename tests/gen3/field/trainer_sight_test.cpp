/*
 * Checks how trainers notice the player, walk up to him and start their scripts. The parameterised
 * tests pick a suitable trainer from the edition's own map data, place the avatar by hand and call
 * check, which returns true when somebody has seen him. Frames are then stepped, up to a limit,
 * until a script runs. A map has to be entered first, because the objects, the avatar and the
 * sight are reached through the field. The last test uses a fixed pair of trainers in one edition.
 */
#include "gen3/field/people.hpp"
#include "gen3/field/walker.hpp"

namespace gen3 {

// The first trainer of a practice edition who is named by his own script, and the map where he stands.
static std::pair<std::string, Value> trainerOf(FieldBench& in) {
  for (const auto& [id, entry] : *in.game->data->get("maps").table()) {
    const auto* map = entry.as<MapDef>();
    // The object list counts from 1, and an entry that is no MapDef gives null and is passed over.
    // A range above 1 leaves room for a cell between trainer and player.
    for (int i = 1; map && map->objects && i <= int(map->objects->length()); ++i)
      if (const Value row = map->objects->get(i); row["trainerType"] == 1 && row["range"].whole() > 1) return {std::string(id.text()), row};
  }
  return {};
}

class TrainerSightTest : public testing::TestWithParam<std::string> {};

TEST_P(TrainerSightTest, SeesComesAndSpeaks) {
  FieldBench in(GetParam());
  const auto [map, row] = trainerOf(in);
  ASSERT_FALSE(map.empty());
  // Map ids carry the edition's prefix, but enter expects the name without it.
  const std::string place = map.substr(in.game->profile().map.enginePrefix.size());
  const Cell at{row["x"].whole(), row["y"].whole()};
  in.give({33});
  in.enter(place, at.x, at.y + 1);
  const Value id = row["localId"];
  ObjectEvent* trainer = in.field().objects->find(id);
  ASSERT_TRUE(trainer);
  const Cell ahead = deltaOf(trainer->facing);
  const int range = row["range"].whole();
  // Counts cells along the trainer's view: range + 1 is one cell too far, and -1 is behind his
  // back.
  auto stand = [&](int cells) { in.field().player->place(at + Cell{ahead.x * cells, ahead.y * cells}); };
  TrainerSight& sight = *in.field().trainerSight;

  stand(range + 1);
  EXPECT_FALSE(sight.check());
  stand(-1);
  EXPECT_FALSE(sight.check());
  // From here on the distance is right, so each refusal below comes from the one condition changed
  // before it, which is put back afterwards.
  stand(range);
  in.avatar().elevation = trainer->elevation + 1;
  EXPECT_FALSE(sight.check());
  in.avatar().elevation = trainer->elevation;
  const int number = sight.trainerOf(*trainer).value_or(-1), flag = Flags::trainerFlagId(number);
  ASSERT_GE(number, 0);
  in.setFlag(flag);
  EXPECT_FALSE(sight.check());
  in.setFlag(flag, false);
  // The range is at least 2, so this cell is never the player's own.
  const Cell between = at + ahead;
  in.field().objects->spawn(Value(table({{"localId", 60}, {"x", between.x}, {"y", between.y}, {"elevation", trainer->elevation}})));
  EXPECT_FALSE(sight.check());
  in.field().objects->removeExtra(60);

  ASSERT_TRUE(sight.check());
  EXPECT_TRUE(in.field().isLocked());
  int steps = 0;
  for (; steps < 300 && !in.field().scriptRunning(); ++steps) in.step();
  ASSERT_LT(steps, 300);
  // The trainer stops next to the player: with a range of 3 he walks 2 cells.
  EXPECT_EQ((Cell{trainer->cellX, trainer->cellY}), (at + Cell{ahead.x * (range - 1), ahead.y * (range - 1)}));
  EXPECT_EQ(in.avatar().facing, directionOf(trainer->facing)->opposite);
  EXPECT_EQ(in.game->flags.getVar(in.space.store(), Flags::VAR_LAST_TALKED), id.whole());
}
// Two trainers see the player at once: the second comes when the first has finished.
TEST_P(TrainerSightTest, OneAfterTheOther) {
  FieldBench in(GetParam());
  const auto [map, row] = trainerOf(in);
  const Cell at{row["x"].whole(), row["y"].whole()};
  in.enter(map.substr(in.game->profile().map.enginePrefix.size()), at.x, at.y + 1);
  ObjectEvent* first = in.field().objects->find(row["localId"]);
  const Cell stands = at + deltaOf(first->facing) + deltaOf(first->facing);
  // The second trainer looks across the first one's line of sight, so neither stands in the
  // other's way.
  const Direction& side = DIRECTIONS[first->facing == "left" || first->facing == "right" ? 0 : 2];
  in.field().player->place(stands);
  in.avatar().elevation = first->elevation;
  in.space.bundle->child("scripts").set("second", list({list({"trainer_battle", "single", 77, "Me too!", "Oh."}), list({"end"})}));
  // One cell from the player and facing him, so a range of 1 is just enough.
  const Cell from = stands - side.delta;
  const ObjectEvent* second = in.field().objects->spawn(Value(table({{"localId", 60},
                                                                     {"x", from.x},
                                                                     {"y", from.y},
                                                                     {"elevation", first->elevation},
                                                                     {"facing", side.name},
                                                                     {"trainerType", 1},
                                                                     {"range", 1},
                                                                     {"scriptKey", "second"}})));
  ASSERT_TRUE(second && in.field().trainerSight->check());
  for (int i = 0; i < 300 && !in.field().scriptRunning(); ++i) in.step();
  EXPECT_EQ(in.space.vm.scriptKey(), row["scriptKey"].text());
  // Halting ends the first script without a battle, which lets the second trainer set out.
  in.space.vm.halt(true);
  for (int i = 0; i < 300 && !in.field().scriptRunning(); ++i) in.step();
  EXPECT_EQ(in.space.vm.scriptKey(), "second");
  in.space.vm.halt(true);
  in.steps(2);
  EXPECT_FALSE(in.field().isLocked());
}

// Two trainers on both sides of the road come together, but only if the player has two creatures to send out.
TEST(TrainerPairs, ComeTogether) {
  FieldBench in("torvane");
  const Cell between{19, 9};
  in.give({33});
  in.game->flags.setVar(Value(in.game->session), int(*in.game->constantSet().id("vars", "VAR_MAP_SCENE_CRATER_CITY")),
                        1);  // the player has been there
  in.enter("CRATER_CITY", between.x, between.y);
  TrainerSight& sight = *in.field().trainerSight;
  // With a single creature in the party the pair must let him pass; the second one given below is
  // all that changes.
  EXPECT_FALSE(sight.check());
  in.give({35});
  ASSERT_TRUE(sight.check());
  for (int i = 0; i < 600 && !in.field().scriptRunning(); ++i) in.step();
  ASSERT_TRUE(in.field().scriptRunning());
  for (const Cell& side : {Cell{-1, 0}, {1, 0}}) EXPECT_TRUE(in.field().objects->at(between.x + side.x, between.y)) << side.x;
}

INSTANTIATE_TEST_SUITE_P(Editions, TrainerSightTest, testing::Values("brakken", "torvane"), [](const auto& info) { return info.param; });

}  // namespace gen3
