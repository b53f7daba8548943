// A saved game of generation 3 is loaded unchanged.
#include "gen3/game/save_schema.hpp"

#include <gtest/gtest.h>

#include "base/save_serializer.hpp"
#include "gen3/creatures/dex.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/session/bench.hpp"

namespace gen3 {

// Takes a saved table through fromSaveTable() into a live session and back through toSaveTable(),
// and checks that nothing is lost or altered on the way. The tables are compared as encoded text
// from written(), so a difference at any depth shows. The other tests hand in damaged saves, which
// must be refused, and make the session of a new game. The schema works with the constants of the
// bench, which therefore has to be built before it.
struct SaveSchemaTest : testing::Test {
  tests::Gen3Bench bench{"brakken"};
  SaveSchema schema{bench.game->constants};

  // Returns a string, so the ASSERT macros can't be used here. A failure to encode is noted and
  // gives an empty text.
  static std::string written(const Value& save) {
    auto text = SaveSerializer::encode(save);
    EXPECT_TRUE(text) << text.error();
    return text.value_or("");
  }
};

TEST_F(SaveSchemaTest, KeepsEverythingThatFilesBring) {
  // Keys may be text or numbers and may leave gaps: "1" and 3 become places 1 and 2. The second
  // creature brings both atk and attack, and attack counts.
  auto party = table();
  party->set("1", table({{"speciesId", 4}, {"level", 7}, {"hat", "red"}}));
  party->set(3, table({{"species", 5}, {"atk", 11}, {"attack", 12}, {"moves", list({table({{"id", 33}, {"pp", 3}}), 45})}}));
  // "0x820" is 2080, so the first two keys are neighbours, one written in hexadecimal and one in
  // decimal. Both turn up in the badge count below.
  auto flags = table();
  flags->set("0x820", true);
  flags->set("2081", true);
  flags->set("FLAG_TEMP_A", true);
  flags->set("FLAG_OF_A_MOD", true);
  auto seen = table();
  seen->set("4", true);
  seen->set(5, true);
  auto storage = table();
  storage->child("boxes").set("2", table({{"name", "MINE"}, {"mons", table({{"30", table({{"species", 9}})}})}}));
  // The trainer's number holds two halves of 16 bits: 0xFFFF0001 gives trainerId 1 and secretId
  // 0xFFFF. Where name and playerName differ, name wins, and money may be text. The unknown key
  // "tomorrow" has to survive.
  const Ref<Table> save = table({{"engine", "game3"},
                                 {"version", "brakken"},
                                 {"playerName", "OLD"},
                                 {"name", "ANNA"},
                                 {"trainerId", 0xFFFF0001u},
                                 {"money", "1200"},
                                 {"party", party},
                                 {"flags", flags},
                                 {"vars", table({{"VAR_STARTER_DEZ", 2}})},
                                 {"dex", table({{"seen", seen}})},
                                 {"storage", storage},
                                 {"modData", table({{"brakken_daycare", table({{"daycare", table({{"stepCounter", 3}})}})}})},
                                 {"tomorrow", list({1, table({{"x", 2}})})},
                                 {"store", table({{"special", table()}})}});
  const std::string before = written(save);
  const auto session = schema.fromSaveTable(save);
  ASSERT_TRUE(session) << session.error();
  Gen3Session& live = **session;
  EXPECT_EQ(written(save), before);  // reading must not change it
  EXPECT_EQ(live.name, "ANNA");
  EXPECT_EQ(live.money, 1200);
  EXPECT_EQ(live.trainerId, 1);
  EXPECT_EQ(live.secretId, 0xFFFF);
  EXPECT_EQ(live.daycare->get("stepCounter"), 3);
  // Compares addresses: the store and the session must share one table of flags, or a flag set
  // through one would be missing in the other.
  EXPECT_EQ(live.store->get("flags").table(), live.flags.get());
  EXPECT_EQ(schema.badgeCount(Ref<Object>(&live)), 2);
  ASSERT_EQ(live.party->length(), 2u);
  Kivvet kivvet;
  EXPECT_EQ(Party::at(live, 1, &kivvet)->get("hat"), "red");
  EXPECT_EQ(Party::at(live, 2, &kivvet)->attack, 12);
  EXPECT_EQ(Storage::at(live, {2, 30}, kivvet)->species, 9);

  const std::string first = written(SaveSchema::toSaveTable(live));
  // Loading tidies up keys and fields, so the second save is compared with the first one written,
  // not with the table above.
  const auto again = schema.fromSaveTable(*SaveSerializer::decode(first));
  ASSERT_TRUE(again) << again.error();
  EXPECT_EQ(written(SaveSchema::toSaveTable(**again)), first);
  // Lists count from 1, so this is the table behind the number 1.
  EXPECT_EQ((*again)->get("tomorrow")[2]["x"], 2);
}

TEST_F(SaveSchemaTest, RefusesWhatIsDamaged) {
  // In turn: no table at all, a table without a version, a version that isn't known, and a party
  // that is text.
  for (const Value& save :
       {Value(), Value(table()), Value(table({{"version", "tobrin"}})), Value(table({{"version", "brakken"}, {"party", "six of them"}}))})
    EXPECT_FALSE(schema.fromSaveTable(save));
}

TEST_F(SaveSchemaTest, MakesASessionForANewGame) {
  bench.chance.add({5, 6});
  const Ref<Gen3Session> session = SaveSchema::newGame(
      *bench.game, {.name = "ANNA", .rivalName = "KIM", .start = {.map = "HOME", .x = 3, .y = 4}, .trainerIdLower = 77});
  EXPECT_EQ(session->trainerId, 77);
  EXPECT_EQ(session->money, 3000);
  EXPECT_EQ(session->healMap, "HOME");
  // The first entry of the item storage, since lists count from 1.
  EXPECT_EQ(session->storage->get("items")[1]["id"], 13);
}

}  // namespace gen3
