// The creature book: what is marked, what counts, and what is carried into another generation's save.
#include "gen3/creatures/dex.hpp"

#include <gtest/gtest.h>

#include "gen3/session/bench.hpp"

namespace gen3 {

// Members are initialised in the order they stand, so the bench must come before the references
// and the dex that use it. The record is not the session's own until a test assigns it.
struct DexTest : testing::Test {
  tests::Gen3Bench bench{"brakken"};
  Game& game = *bench.game;
  Gen3Session& session = *game.session;
  Dex dex{{.versions = bench.versions, .constants = game.constants}};
  Ref<Table> record = Dex::record();
};

TEST_F(DexTest, KeepsThePersonalityOfTheFirstSeenAndCaught) {
  // The flag says whether the creature was caught. The first sighting stores 5 and the second
  // changes nothing; the first catch replaces it, and later catches don't. -1 is stored as the
  // unsigned 4294967295.
  const std::pair<bool, int64_t> meetings[] = {{false, 5}, {false, 6}, {true, -1}, {true, 8}};
  const uint32_t kept[] = {5, 5, 4294967295u, 4294967295u};
  for (size_t i = 0; i < std::size(kept); ++i) {
    dex.handleSetKivdexFlag(record.get(), 201, meetings[i].first, meetings[i].second);
    EXPECT_EQ(Dex::defaultPersonality(record.get(), 201), kept[i]);
  }
  EXPECT_EQ(Dex::defaultPersonality(record.get(), 200), 0u);
}

TEST_F(DexTest, RegistersNationalSpeciesOnlyOnceEnabled) {
  session.dex = record;
  // The result tells whether the species was already known: false the first time, true the second.
  EXPECT_FALSE(dex.registerEncounter(record.get(), 151, &session));
  EXPECT_TRUE(dex.registerEncounter(record.get(), 151, &session));
  // Before the national dex is enabled, species above 151 are reported as known and nothing is
  // marked, so nobody is shown a new entry.
  EXPECT_TRUE(dex.registerCapture(record.get(), 152, &session));  // as a species that exists
  EXPECT_FALSE(dex.isSeen(record.get(), 152));
  dex.enableNational(session);
  EXPECT_TRUE(dex.nationalEnabled(Ref<Object>(&session)));
  EXPECT_FALSE(dex.registerCapture(record.get(), 152, &session));
  dex.setSeen(record.get(), 400);
  EXPECT_EQ(Dex::countSeen(record.get()), 1);
  // 151, 152 and 400 count here, as the capture of 152 also marked it as seen. The count without a
  // name leaves out the latter two. The name's case doesn't matter.
  EXPECT_EQ(Dex::countSeen(record.get(), "National"), 3);
  EXPECT_EQ(Dex::countCaught(record.get(), "national"), 1);
  dex.setSeen(record.get(), "SOMEBODY");
  EXPECT_TRUE(dex.isSeen(record.get(), "SOMEBODY"));
  EXPECT_FALSE(dex.isSeen(nullptr, 1));
}

TEST_F(DexTest, CountsCaughtSpeciesOfASave) {
  auto index = table({{"caught", table()}, {"owned", table()}});
  for (const Value& key : {Value(25), Value("26"), Value(300)}) index->get("caught").table()->set(key, true);
  index->get("owned").table()->set(25, true);
  index->get("owned").table()->set(30, 0);
  auto save = table({{"version", "brakken"}, {"dex", index}});
  // The imported list holds species as values, while the other two sets hold them as keys. 25
  // stands in all three, and 300 twice in this one.
  save->child("modData").child("cartImport").set("dexOwned", list({25, 27, 300, 300}));
  EXPECT_EQ(dex.summaryCount(save), 3);
  index->set("national", true);
  EXPECT_EQ(dex.summaryCount(save), 6);
  // A value that isn't a save counts as nothing instead of failing.
  EXPECT_EQ(dex.summaryCount("no save"), 0);
}

TEST_F(DexTest, SplitsForTheHostSaveAndMergesBack) {
  for (int species : {251, 252}) dex.setCaught(record.get(), species);
  // 251 is the last species that goes into the host's part; 252 goes into the national part.
  const Dex::Split split = Dex::splitForHost(record.get());
  auto host = table({{"kivdex", split.host}});
  EXPECT_EQ(split.host->get("seen").table()->size(), 1u) << "it can't hold more";
  EXPECT_TRUE(split.host->get("caught")[251].truthy());

  host->get("kivdex")["caught"].table()->set(10, true);
  auto back = Dex::record();
  Dex::mergeFromHost(back.get(), host);
  // Both halves are needed: the merge brings back 251 and the host's new 10, the national part
  // brings 252.
  Dex::restoreNational(back.get(), table({{"national_dex", split.national}}));
  for (int species : {10, 251, 252}) EXPECT_TRUE(dex.isCaught(back.get(), species));
  // The host marked 10 only as caught, and the merge doesn't conclude from this that it was seen.
  EXPECT_FALSE(dex.isSeen(back.get(), 10));
}

TEST(DexOfAnEdition, ReadsTheRegionalOrderFromTheCache) {
  for (const char* edition : {"brakken", "torvane"}) {
    tests::PracticeGame practice(edition);
    Dex dex({.versions = practice.versions, .constants = practice.game->constants, .caches = &practice.importer.cache()});
    EXPECT_TRUE(dex.inRegional(3, edition));
    EXPECT_TRUE(dex.nationalInRegional(3, edition));
    EXPECT_FALSE(dex.inRegional(400, edition));
  }
  tests::Gen3Bench bare("torvane");
  Dex dex({.versions = bare.versions, .constants = bare.game->constants});
  // Without a cache there is no regional order to read, and this must throw rather than return a
  // made-up size.
  EXPECT_THROW(dex.regionalMax("torvane"), std::runtime_error);
}

}  // namespace gen3
