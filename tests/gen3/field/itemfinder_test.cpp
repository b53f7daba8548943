// The itemfinder: what it finds, and when it chimes.
#include "gen3/field/itemfinder.hpp"

#include "gen3/field/field_bench.hpp"

namespace gen3 {

// Every test starts with the player on cell (10, 9) of HOME_TOWN, and the offsets in hide() and in
// the rows below count from there.
struct ItemfinderTest : testing::Test {
  FieldBench in{"brakken"};
  void SetUp() override { in.enter("HOME_TOWN", 10, 9); }
  // Replaces the map's whole list of background events, so nothing the practice map hides can turn
  // up in a scan. An offset of {-2, 0} becomes the cell (8, 9). Ids count up from 900 in list
  // order.
  void hide(std::initializer_list<Cell> fromPlayer, bool underfoot = false) {
    in.game->map.def->bgEvents = list();
    int id = 900;
    for (const Cell& at : fromPlayer)
      in.game->map.def->bgEvents->append(
          table({{"x", 10 + at.x}, {"y", 9 + at.y}, {"kind", 7}, {"hiddenItemId", id++}, {"item", 13}, {"underfoot", underfoot}}));
  }
};

TEST_F(ItemfinderTest, TheNearestWins) {
  struct Row {
    std::vector<Cell> hidden;
    Cell found;
    int dings;
  };
  // At equal distance the order in the list does not matter: {3, 0} beats {0, -3} whichever comes
  // first. {8, 0} is out of reach.
  for (const Row& row : {Row{{{7, 5}}, {7, 5}, 2},
                         {{{8, 0}}, {}, 0},
                         {{{3, 0}, {0, -3}}, {3, 0}, 4},
                         {{{0, -3}, {3, 0}}, {3, 0}, 4},
                         {{{2, -1}, {-2, 1}}, {-2, 1}, 4},
                         {{{4, 1}}, {4, 1}, 2},
                         {{{3, 3}}, {3, 3}, 4}}) {
    in.game->map.def->bgEvents = list();
    // These rows name the type and carry their flag directly, while hide() uses kind 7 with an id;
    // scan() has to understand both forms.
    for (const Cell& at : row.hidden)
      in.game->map.def->bgEvents->append(table({{"x", 10 + at.x}, {"y", 9 + at.y}, {"type", "hidden_item"}, {"flag", 900}, {"item", 13}}));
    const auto found = in.field().itemfinder->scan();
    EXPECT_EQ(found ? found->dings : 0, row.dings);
    // A miss is compared as the default Cell, which is what the empty braces in the row give.
    EXPECT_EQ((found ? Cell{found->itemX, found->itemY} : Cell{}), row.found);
  }
  hide({{1, 0}}, true);
  EXPECT_FALSE(in.field().itemfinder->scan()) << "one must stand on it";
  hide({{0, 0}}, true);
  EXPECT_TRUE(in.field().itemfinder->scan()->underfoot);
  // The flag of a hidden item is 0x3E8 plus its id, here that of the first item from hide(). Once
  // it is set the item counts as taken.
  in.setFlag(0x3E8 + 900);
  EXPECT_FALSE(in.field().itemfinder->scan());
}

TEST_F(ItemfinderTest, ChimesFourTimesAndSpeaks) {
  hide({{-2, 0}});
  std::vector<int> chimes;
  int message = -1, over = 0;
  std::function<void()> read;
  Itemfinder& finder = *in.field().itemfinder;
  // The callback given to onMessage is only stored, not called, so the finder has to stay active
  // until read() runs it.
  finder.start({.result = *finder.scan(),
                .onMessage = [&](std::string_view, std::function<void()> done) { read = std::move(done); },
                .onDone = [&] { ++over; }});
  int before = 0;
  for (int frame = 0; message < 0 && frame < 200; ++frame) {
    finder.update();
    // A chime shows as a rise in the animation number of the last sprite. Counting from 1 lets 0
    // stand for no sprite yet.
    const int shown = finder.sprites().empty() ? 0 : finder.sprites().back().anim + 1;
    if (shown > before) {
      chimes.push_back(frame);
      before = shown;
    }
    if (read) message = frame;
  }
  EXPECT_EQ(chimes, (std::vector{0, 25, 50, 75}));
  EXPECT_EQ(message, 100);
  EXPECT_TRUE(finder.isActive());
  read();
  EXPECT_FALSE(finder.isActive());
  EXPECT_EQ(over, 1);
}

TEST_F(ItemfinderTest, DigsUpWhatLiesUnderfoot) {
  hide({{0, 0}}, true);
  EXPECT_TRUE(in.field().useItemfinder());
  EXPECT_TRUE(in.field().isLocked());
  // The key is pressed only while a message waits for it, and the limit of 600 rounds turns a
  // field that stays locked into a failed check instead of an endless loop.
  for (int i = 0; i < 600 && in.field().isLocked(); ++i) {
    in.steps(2);
    if (in.ui.message.isWaiting()) in.press("a");
  }
  EXPECT_FALSE(in.field().isLocked());
  EXPECT_EQ(Bag::get(in.items, *in.game->session->bag, 13), 1);
}

}  // namespace gen3
