// The other edition of the first pair: its own file names, its own wild creatures, and otherwise the same game.
#include "gen2/game/edition_fixture.hpp"
#include "practice/imported.hpp"

namespace gen2 {
namespace {

struct SisterTest : EditionTest {
  SisterTest() {
    bench.cache.files.clear();
    for (const auto& [path, bytes] : practice::importedFiles("lirrow").files)
      if (path.starts_with("lirrow/")) bench.cache.files[path.substr(7)] = bytes;
    bench.versions.set("lirrow");
    saves = std::make_unique<save::SaveData>(services());
  }
};

TEST_F(SisterTest, BootsWalksTalksAndGoesOn) {
  boot();
  EXPECT_EQ(top(), "Gen2CopyrightSplash");
  frames(151);
  EXPECT_EQ(top(), "Gen2OrlenbyPresents");
  play();
  const int x = world().player->cellX;
  walk("right");
  ASSERT_EQ(world().player->cellX, x + 1);
  key("f1");
  ASSERT_TRUE(bench.persistence.files.contains("save_lirrow.tdat"));
  EXPECT_FALSE(bench.persistence.files.contains("save_ostrel.tdat"));
  walk("right");
  key("f2");
  EXPECT_EQ(world().player->cellX, x + 1);
  // The people in the houses answer.
  int spoken = 0;
  for (const char* map : {"HOUSE", "SHOP"}) {
    stand(map, 3, 3);
    for (const auto& [n, person] : *world().map->def->get("objects").table()) {
      const int px = person["x"].whole(), py = person["y"].whole();
      if (person["script"].isNone()) continue;
      stand(map, px, py + 1, "up");
      press("a", 30);
      spoken += !free();
      for (int i = 0; i < 200 && !free(); ++i) press("b", 12);
      ASSERT_TRUE(free()) << map << " " << n.text();
    }
  }
  EXPECT_GT(spoken, 0);
}

}  // namespace
}  // namespace gen2
