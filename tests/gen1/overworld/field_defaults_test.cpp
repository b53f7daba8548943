#include "gen1/overworld/field_defaults.hpp"

#include <gtest/gtest.h>

#include "core/ids/gen1_trainers.hpp"

namespace gen1 {
namespace {

// The cartridge has the old chief, but no party for him.
TEST(FieldDefaults, TheOldChiefHasAParty) {
  auto member = [](int level) { return table({{"species", "MOSS"}, {"level", level}}); };
  auto boss = list({list({member(20)}), list({member(50), member(95)})});
  auto chief = table({{"parties", list()}});
  auto dataset = table({{"trainers", table({{classes::OPP_BOSS, table({{"parties", boss}})}, {classes::OPP_CHIEF, chief}})}});
  const core::Edition& edition = *core::GameVersion::find("tobrin");
  seedFieldDefaults(*dataset, edition);
  Value party = chief->get("parties")[1];
  EXPECT_EQ(party[1]["level"], 60);
  EXPECT_EQ(party[2]["level"], 100);
  EXPECT_EQ(boss->get(2)[2]["level"], 95) << "the boss keeps his own";

  party[1].table()->set("level", 7);  // a mod's own party
  seedFieldDefaults(*dataset, edition);
  EXPECT_EQ(chief->get("parties")[1][1]["level"], 7);
}

// Cabins 2 and 3 have each other's door. Correct doors, such as a doorway of two cells, stay as they are.
TEST(FieldDefaults, OneLeavesACabinByTheDoorOneCameBy) {
  auto door = [](std::string_view map, int warp) { return table({{"destMap", map}, {"destWarp", warp}}); };
  auto cabins = list({door("SHIP_1F", 1), door("SHIP_1F", 4), door("SHIP_1F", 3), door("SHIP_2F", 3)});
  auto corridor = list({door("CABINS", 1), door("CABINS", 1), door("CABINS", 2), door("CABINS", 3), door("CABINS", 4)});
  auto dataset = table({{"maps", table({{"SHIP_1F", table({{"warps", corridor}})}, {"CABINS", table({{"warps", cabins}})}})}});
  seedFieldDefaults(*dataset, *core::GameVersion::find("tobrin"));
  std::vector<int> back;
  for (int i = 1; i <= 4; ++i) back.push_back(cabins->get(i)["destWarp"].whole());
  EXPECT_EQ(back, (std::vector<int>{1, 3, 4, 3}));
}

}  // namespace
}  // namespace gen1
