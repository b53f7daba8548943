#include "gen1/overworld/field_defaults.hpp"

#include <gtest/gtest.h>

#include "core/ids/gen1_trainers.hpp"

namespace gen1 {
namespace {

// The cartridge knows the old chief, but nobody who fights for him.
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

  party[1].table()->set("level", 7);  // somebody else's idea
  seedFieldDefaults(*dataset, edition);
  EXPECT_EQ(chief->get("parties")[1][1]["level"], 7);
}

}  // namespace
}  // namespace gen1
