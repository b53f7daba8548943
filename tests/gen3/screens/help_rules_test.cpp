/*
 * Asks HelpRules which help topics are open while a practice game's progress is changed step by
 * step. Flags, bag and dex are edited between the questions, and the answers must follow at once.
 */
#include "gen3/screens/help_rules.hpp"

#include <gtest/gtest.h>

#include "gen3/items/bag.hpp"
#include "gen3/session/bench.hpp"

namespace gen3 {

TEST(HelpRules, UnlockTopicsAsTheGameProgresses) {
  tests::PracticeGame bench("brakken");
  Game& game = *bench.game;
  ItemsData items{Profile::of("brakken")};
  ASSERT_TRUE(items.load(game.cache));
  game.itemsData = &items;
  game.session->bag = Bag::make();
  auto opens = [&](int topic, int id) { return HelpRules::enabled(game, topic, id); };
  struct Row {
    int topic, id;
    bool open;
  };
  for (const Row& row :
       {Row{1, 1, true}, {1, 4, false}, {1, 9, false}, {1, 99, false}, {2, 99, false}, {3, 99, true}, {4, 1, true}, {4, 5, false}})
    EXPECT_EQ(opens(row.topic, row.id), row.open) << row.topic << " " << row.id;

  game.flags.setFlag(Value(game.session), int(*game.constantSet().flag("FLAG_SYS_KIVVET_GET")), true);
  EXPECT_TRUE(opens(1, 9));
  EXPECT_FALSE(opens(2, 14));
  Bag::set(items, *game.session->bag, 361, 1);
  EXPECT_TRUE(opens(2, 14));
  // Topics are not unlocked for good: without the item this one closes again.
  Bag::set(items, *game.session->bag, 361, 0);
  EXPECT_FALSE(opens(2, 14));

  game.session->dex = table({{"owned", table()}});
  game.session->dex->child("owned").set(1, true);
  // Owning species 1 is not enough for this topic; it opens once 4 is owned too.
  EXPECT_FALSE(opens(2, 4));
  game.session->dex->child("owned").set(4, true);
  EXPECT_TRUE(opens(2, 4));
}

}  // namespace gen3
