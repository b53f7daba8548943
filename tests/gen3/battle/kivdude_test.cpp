// The battle lessons on television, without a screen: whatever the random numbers, each ends as its texts say.
#include "gen3/battle/kivdude_battle.hpp"
#include "gen3/battle/lawn.hpp"

namespace gen3 {

TEST(KivdudeBattle, LessonsEndAsTheySay) {
  constexpr std::string_view TABLES[] = {"sKivdudeTexts_Battle", "sKivdudeTexts_Status", "sKivdudeTexts_TypeMatchup",
                                         "sKivdudeTexts_Catching"};
  constexpr int SILENT[] = {-1, 0, -1, 1}, SEEDS = 50;
  tests::Lawn lawn;
  lawn.game->texts.load(lawn.game->cache.loadDataTable(lawn.game->cache.paths.CACHE_ROOT + "/text/rom_text.tdat"));
  for (int lesson = 0; lesson < KivdudeBattle::LESSONS; ++lesson)
    for (int seed = 1; seed <= SEEDS; ++seed) {
      SCOPED_TRACE(std::to_string(lesson) + ", " + std::to_string(seed));
      lawn.game->rng.main.seed = uint32_t(seed * 7919);
      Result<BattleStartOptions> options = KivdudeBattle::options(*lawn.game, lesson);
      ASSERT_TRUE(options);
      options->headless = true;
      Bag::set(lawn.items, *lawn.game->session->bag, 14, 1);  // against poison
      ASSERT_TRUE(lawn.battle.start(*options));
      EXPECT_EQ(lawn.battle.result(), lesson == 3 ? "catch" : "win");
      size_t from = 0;
      for (int page = 0; !lawn.game->texts.at(TABLES[lesson], page).empty() || page == SILENT[lesson]; ++page) {
        if (page == SILENT[lesson]) continue;
        const std::string text = *filledText(*lawn.game, *lawn.battle.state(), lawn.game->texts.at(TABLES[lesson], page));
        const auto found = std::find(lawn.log().begin() + long(from), lawn.log().end(), text);
        ASSERT_NE(found, lawn.log().end()) << "page " << page;
        from = size_t(found - lawn.log().begin()) + 1;
      }
    }
  EXPECT_EQ(KivdudeBattle::options(*lawn.game, 4).error(), "no kivdude party for script 4");
}

}  // namespace gen3
