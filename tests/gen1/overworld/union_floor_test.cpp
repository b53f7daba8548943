// The floor above the healing centres, on foot: up, to the desk, back from the union room, and down to the same centre.
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/union_centers.hpp"
#include "gen1/overworld/journey.hpp"

namespace gen1 {
namespace {

// All the centres share one upper floor, so its way down must remember which of them the player
// came from.
TEST(UnionFloor, EveryCenterLeadsThereAndBack) {
  Journey journey;
  Walker& walker = journey.walker;
  const Overworld& ow = walker.world();
  std::vector<std::string> centers;
  for (const auto& [id, map] : *journey.game->data->get("maps").table())
    if (map["tileset"] == "CENTRE" && id != maps::KIVCENTER_2F && id != maps::UNION_ROOM) centers.emplace_back(id.text());
  // Too short a list would let the loop prove little, and centers.back() below needs at least one
  // entry.
  ASSERT_GT(centers.size(), 8u);
  for (const std::string& center : centers) {
    journey.begin(center, 4, 6);
    journey.along({maps::KIVCENTER_2F});
    // Stopping at 3,7 first makes the last move onto 2,7 a step to the left.
    walker.to(3, 7);
    walker.to(2, 7);
    walker.settle();
    EXPECT_EQ(ow.map->id, center) << walker.where();
  }

  walker.to(4, 6);
  journey.along({maps::KIVCENTER_2F});
  walker.talkTo(objects::KIVCENTER2F_UNION_RECEPTIONIST);
  EXPECT_EQ(walker.heard.back(), "lanterns. Do come another time!") << "nobody plays online here";
  EXPECT_FALSE(walker.finds(6, 3));

  // The player starts in the union room this time, yet the way down must still lead to the last
  // centre visited.
  journey.begin(maps::UNION_ROOM, 9, 13);
  walker.talkTo(core::UnionCenters::ATTENDANT);
  EXPECT_EQ(walker.where(), "KIVCENTER_2F 6,4 (OverworldController)");
  EXPECT_FALSE(walker.finds(6, 3)) << "the gate closes behind the player";
  walker.to(2, 7);
  walker.settle();
  EXPECT_EQ(ow.map->id, centers.back());
}

}  // namespace
}  // namespace gen1
