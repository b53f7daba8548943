// The twin islands' cave: boulders that have not reached their place are back at the top when the player leaves.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_objects.hpp"
#include "gen1/scripts/stage.hpp"

namespace gen1 {
namespace {

TEST(Riptide, UnfinishedChainsStartAgain) {
  struct Visit {
    std::vector<std::string_view> down;
    bool first, second;  // whether each chain starts again
  };
  // A chain is finished when both of its boulders are down. One down, as in the second row, still
  // starts it again; in the third the first chain is finished and the second has just one of two.
  const Visit visits[] = {
      {{}, true, true},
      {{flags::EVENT_RIPTIDE3_BOULDER1_DOWN_HOLE}, true, true},
      {{flags::EVENT_RIPTIDE3_BOULDER1_DOWN_HOLE, flags::EVENT_RIPTIDE3_BOULDER2_DOWN_HOLE, flags::EVENT_RIPTIDE4_BOULDER2_DOWN_HOLE},
       false,
       true},
      {{flags::EVENT_RIPTIDE4_BOULDER1_DOWN_HOLE, flags::EVENT_RIPTIDE4_BOULDER2_DOWN_HOLE}, true, false}};
  for (const Visit& visit : visits) {
    Stage stage;
    for (std::string_view map : {maps::RIPTIDE_ISLANDS_1F, maps::RIPTIDE_ISLANDS_B3F, maps::ROUTE_20}) stage.addMap(map);
    Table& toggles = stage.game->save->child("objectToggles");
    // The boulder at the top must be shown and the one below hidden by an explicit false; a toggle
    // that was never written does not count.
    auto begunAgain = [&](std::string_view map, std::string_view top, std::string_view belowMap, std::string_view below) {
      return toggles.child(map).get(top).truthy() && toggles.child(belowMap).get(below).is(false);
    };
    auto first = [&] {
      return begunAgain(maps::RIPTIDE_ISLANDS_1F, objects::RIPTIDEISLANDS1F_BOULDER2, maps::RIPTIDE_ISLANDS_B3F,
                        objects::RIPTIDEISLANDSB3F_BOULDER6);
    };
    auto second = [&] {
      return begunAgain(maps::RIPTIDE_ISLANDS_B3F, objects::RIPTIDEISLANDSB3F_BOULDER3, maps::RIPTIDE_ISLANDS_B4F,
                        objects::RIPTIDEISLANDSB4F_BOULDER2);
    };
    for (std::string_view flag : visit.down) stage.set(flag);
    stage.ow->enter(maps::ROUTE_20, 3, 3, "up");
    EXPECT_FALSE(first() || second()) << "nobody was in the cave";
    stage.ow->enter(maps::RIPTIDE_ISLANDS_1F, 17, 6, "left");
    EXPECT_TRUE(stage.ow->scripts.onStep(*stage.ow, 17, 6));
    // The overworld here just writes the fall down, so the player is still on 1F and leaves the
    // cave from there.
    EXPECT_EQ(stage.ow->log.back(), "fall to RIPTIDE_ISLANDS_B1F 18 7");
    stage.ow->enter(maps::ROUTE_20, 3, 3, "up");
    EXPECT_EQ(first(), visit.first);
    EXPECT_EQ(second(), visit.second);
    // Wipes one trace of the new start. The next entry comes from the route itself and not from
    // the cave, so it must not be written again.
    toggles.set(maps::RIPTIDE_ISLANDS_1F, {});
    stage.ow->enter(maps::ROUTE_20, 3, 3, "up");
    EXPECT_FALSE(first()) << "once for each visit";
  }
}

}  // namespace
}  // namespace gen1
