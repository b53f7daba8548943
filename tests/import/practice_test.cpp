/*
 * Imports practice editions and runs the world and story checks over them. Undamaged data has to
 * pass without a complaint, the numbered voice clips have to decode, and one edition has to give
 * the same image and manifest twice. The damage test turns this round: for each row it loads the
 * data, spoils one thing and expects worldFaults to name it, which shows that an empty list of
 * faults means something.
 */
#include "practice/practice.hpp"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/format.hpp"
#include "host/sound_data.hpp"
#include "practice/imported.hpp"
#include "practice/world_check.hpp"

namespace practice {
namespace {

using base::Table;
using base::Value;

TEST(PracticeEdition, IsAWholeWorld) {
  for (std::string edition : {"tobrin", "semmet", "vessik"}) {
    Imported practice(edition);
    // Paths are looked up below the edition's own folder, so a file of another edition does not
    // count.
    auto exists = [&](const std::string& path) { return practice.files.files.contains(edition + "/" + path); };
    EXPECT_THAT(worldFaults(practice.data, exists), testing::IsEmpty());
    EXPECT_THAT(storyFaults(practice.data), testing::IsEmpty());
  }
}

TEST(PracticeEdition, TheFollowersVoiceCanBePlayed) {
  Imported practice("vessik");
  const int clips = practice.data["audio"]["followerCries"].whole();
  EXPECT_GT(clips, 1);  // scripts ask for the second
  // Clips count from 1 and have two digits in their names: the third is cry_03.wav.
  for (int i = 1; i <= clips; ++i) {
    auto clip =
        host::SoundData::decode(practice.files.files[*base::format("vessik/assets/generated/audio/follower_cries/cry_%02d.wav", i)]);
    ASSERT_TRUE(clip) << clip.error();
    EXPECT_GT(clip->duration(), 0.1);
  }
}

TEST(PracticeEdition, IsTheSameEveryTime) {
  auto one = practiceImage("tobrin"), two = practiceImage("tobrin");
  EXPECT_TRUE(one.image == two.image && one.manifest == two.manifest);
  EXPECT_FALSE(one.image == practiceImage("semmet").image);  // a digest belongs to one edition
}

// The walk over the maps finds damage.
TEST(PracticeEdition, DamageIsFound) {
  using Damage = std::function<void(Table & maps, core::Data & data)>;
  // Each row pairs a piece of the expected complaint with the change that has to cause it.
  const std::pair<const char*, Damage> cases[] = {
      {"leads nowhere", [](Table& maps, core::Data&) { maps.get("HOME_TOWN")["warps"][1].table()->set("destMap", "NOWHERE"); }},
      {"no way back", [](Table& maps, core::Data&) { maps.get("ROUTE_2")["warps"][1].table()->set("destMap", "TOWN2_MART"); }},
      {"do not join", [](Table& maps, core::Data&) { maps.get("ROUTE_1")["connections"]["south"].table()->set("offset", 2); }},
      {"nobody can walk to ROUTE_1", [](Table& maps, core::Data&) { maps.get("HOME_TOWN")["connections"].table()->clear(); }},
      {"somebody else stands there",
       [](Table& maps, core::Data&) {
         // Only x is copied and y stays, so this row depends on where the map puts these people.
         Value people = maps.get("TOWN2_CITY")["objects"];
         people[1].table()->set("x", people[3]["x"]);
       }},
      {"no text called", [](Table&, core::Data& data) { data.tables()->child("text").set("_Route1SignText", {}); }},
      {"no kivvet called", [](Table&, core::Data& data) { data.tables()->child("kivvet").set("DEZ_007", {}); }},
      {"needs 2 slots", [](Table&, core::Data& data) { data.tables()->child("text").set("_TrainerSentOutText", "Off you go!"); }},
  };
  Imported practice;
  for (const auto& [complaint, damage] : cases) {
    // Loaded again for each row, so that a complaint cannot come from the damage of the row
    // before.
    practice.load();
    damage(practice.data.tables()->child("maps"), practice.data);
    // Every asset is reported as present, which keeps complaints about files out of the list. One
    // change may cause several complaints, so the test looks for one among them.
    auto faults = worldFaults(practice.data, [](const std::string&) { return true; });
    EXPECT_THAT(faults, testing::Contains(testing::HasSubstr(complaint)));
  }
}

}  // namespace
}  // namespace practice
