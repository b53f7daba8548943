/*
 * Checks doors on the home town map: where one is found, how its animation and callbacks run from
 * update to update, and which sound belongs to it. Door starts a journey in one edition and holds
 * on to that field's doors. Time passes only through update, so the expected lengths are counts of
 * calls, and starting an animation replaces the one before it.
 */
#include "gen3/field/doors.hpp"

#include "tests/gen3/field/journey_fixture.hpp"

namespace gen3 {
namespace {

using Mode = Doors::Active::Mode;

// The members depend on their order: doors and map are both taken from way, so it has to be
// declared first.
struct Door {
  tests::Journey way;
  Doors& doors = *way.field().doors;
  std::string map;
  explicit Door(const std::string& edition = "brakken") : way(edition), map(way.id("HOME_TOWN")) {}
};

TEST(Doors, AreWhereTheManifestAndTheCellAgree) {
  struct {
    const char* edition;
    int x, y;
    std::string_view sound, size;
  } const HOUSES[] = {{"brakken", 5, 5, "normal", "1x1"}, {"torvane", 16, 5, "sliding", "1x2"}};
  for (const auto& house : HOUSES) {
    Door at(house.edition);
    at.way.begin("HOME_TOWN", house.x, house.y + 1);
    const auto entry = at.doors.getDoorEntryAt(at.map, house.x, house.y);
    ASSERT_TRUE(entry) << house.edition;
    EXPECT_EQ(entry->sound, house.sound);
    EXPECT_EQ(entry->size, house.size);
    EXPECT_FALSE(entry->sheet.isNone());
    EXPECT_FALSE(at.doors.getDoorEntryAt(at.map, house.x, house.y + 1));
    // A lookup for another map finds the current map's door at the same place.
    EXPECT_TRUE(at.doors.getDoorEntryAt(at.way.id("MEADOW"), house.x, house.y));
  }
}

// Counted in steps after the start.
TEST(Doors, OpenAndCloseInTheirTime) {
  Door at;
  at.way.begin("HOME_TOWN", 5, 6);
  int done = 0;
  auto over = [&] { ++done; };
  auto run = [&](int calls) {
    while (calls-- > 0) at.doors.update();
  };
  at.doors.open(at.map, 5, 5, {}, over);
  // The first frame shows for three updates, the second for four. The door counts as open from the
  // eighth, when the last frame appears, yet it stays busy until the twelfth, which calls back.
  const int frames[] = {0, 0, 0, 1, 1, 1, 1, 2, 2, 2, 2, 2};
  for (int call = 1; call <= 12; ++call) {
    EXPECT_EQ(done, 0);
    run(1);
    EXPECT_EQ(at.doors.getActiveAnim()->frame, frames[call - 1]) << call;
    EXPECT_EQ(at.doors.isOpen(), call >= 8);
    EXPECT_EQ(at.doors.isBusy(), call < 12);
  }
  EXPECT_EQ(done, 1);
  // Closing takes twelve updates after the delay, and a delay of 0 counts as 1: 1 + 12 = 13 and 10
  // + 12 = 22. Unlike an open door, a closed one leaves no animation behind.
  for (auto [delay, calls] : {std::pair(0, 13), {1, 13}, {10, 22}}) {
    done = 0;
    at.doors.closeAfterDelay(at.map, 5, 5, delay, {}, over);
    run(calls - 1);
    EXPECT_EQ(done, 0) << delay;
    run(1);
    EXPECT_EQ(done, 1) << delay;
    EXPECT_FALSE(at.doors.getActiveAnim());
  }
  // Without a door nothing moves and nothing waits; the callback of a replaced animation is not called.
  done = 0;
  at.doors.open(at.map, 5, 5, {}, over);
  // The callback starts an opening while the closing is just ending, so the update must not clear
  // the new animation afterwards.
  at.doors.closeAfterDelay(at.map, 1, 1, 10, {}, [&] { at.doors.open(at.map, 1, 1, {}, {}); });
  run(1);
  ASSERT_TRUE(at.doors.getActiveAnim());
  EXPECT_EQ(at.doors.getActiveAnim()->mode, Mode::Open);
  run(1);
  EXPECT_TRUE(at.doors.isOpen());
  EXPECT_EQ(done, 0);
}

TEST(Doors, SoundAsTheirKind) {
  for (const char* edition : {"brakken", "torvane"}) {
    Door at(edition);
    at.way.begin("HOME_TOWN", 5, 6);
    EXPECT_EQ(at.doors.getSoundForWarp(at.map, 5, 5, false).kind, "exit");
    EXPECT_EQ(at.doors.getSoundForWarp(at.map, 5, 5).effect, at.doors.soundFor("normal"));
    // No door stands at 1, 1, so the edition's default is heard. The std::string makes this a
    // comparison of text; two char pointers would compare addresses.
    EXPECT_EQ(at.doors.getSoundForWarp(at.map, 1, 1).effect, at.doors.soundFor(edition == std::string("torvane") ? "normal" : "sliding"));
    EXPECT_NE(at.doors.soundFor("normal"), at.doors.soundFor("sliding"));
  }
}

}  // namespace
}  // namespace gen3
