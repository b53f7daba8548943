// The battle lessons on television, without a screen: whatever the random numbers, each ends as its texts say.
#include "gen3/battle/headless_battle.hpp"
#include "gen3/battle/kivdude_battle.hpp"

namespace gen3 {

// Plays each lesson with 50 seeds and checks its result and its words. The seed is set before the
// options are made, so that they and the battle draw from the same known start. The result is read
// straight after start, with no call of update, so a lesson has to be over by then. The pages of
// its text must turn up in the log in their order.
TEST(KivdudeBattle, LessonsEndAsTheySay) {
  constexpr std::string_view TABLES[] = {"sKivdudeTexts_Battle", "sKivdudeTexts_Status", "sKivdudeTexts_TypeMatchup",
                                         "sKivdudeTexts_Catching"};
  // For each lesson the page that isn't looked for; -1 stands for none, as pages count from 0.
  constexpr int SILENT[] = {-1, 0, -1, 1}, SEEDS = 50;
  tests::HeadlessBattle fixture;
  fixture.game->texts.load(fixture.game->cache.loadDataTable(fixture.game->cache.paths.CACHE_ROOT + "/text/rom_text.tdat"));
  for (int lesson = 0; lesson < KivdudeBattle::LESSONS; ++lesson)
    for (int seed = 1; seed <= SEEDS; ++seed) {
      SCOPED_TRACE(std::to_string(lesson) + ", " + std::to_string(seed));
      fixture.game->rng.main.seed = uint32_t(seed * 7919);
      Result<BattleStartOptions> options = KivdudeBattle::options(*fixture.game, lesson);
      ASSERT_TRUE(options);
      options->headless = true;
      // Given anew each time, since the battle before may have used it.
      Bag::set(fixture.items, *fixture.game->session->bag, 14, 1);  // against poison
      ASSERT_TRUE(fixture.battle.start(*options));
      EXPECT_EQ(fixture.battle.result(), lesson == 3 ? "catch" : "win");
      size_t from = 0;
      // An empty page ends the text, except for the silent one, which is passed over even when
      // empty.
      for (int page = 0; !fixture.game->texts.at(TABLES[lesson], page).empty() || page == SILENT[lesson]; ++page) {
        if (page == SILENT[lesson]) continue;
        const std::string text = *filledText(*fixture.game, *fixture.battle.state(), fixture.game->texts.at(TABLES[lesson], page));
        const auto found = std::find(fixture.log().begin() + long(from), fixture.log().end(), text);
        ASSERT_NE(found, fixture.log().end()) << "page " << page;
        // The search goes on behind the line found, so one line can't serve two pages.
        from = size_t(found - fixture.log().begin()) + 1;
      }
    }
  EXPECT_EQ(KivdudeBattle::options(*fixture.game, 4).error(), "no kivdude party for script 4");
}

}  // namespace gen3
