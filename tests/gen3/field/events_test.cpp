// Hidden items, cells that start a script, and boulders.
#include "gen3/field/collision.hpp"
#include "gen3/field/field_bench.hpp"
#include "gen3/field/itemfinder.hpp"

namespace gen3 {

// Each test has a practice field of its own, so flags, bag and added events don't reach the next
// one.
struct EventsTest : testing::Test {
  FieldBench in{"brakken"};
  Game& game = *in.game;
  Gen3Session& session = *game.session;

  int has(int item) { return Bag::get(in.items, *session.bag, item); }
  // Adds an event to the lists of the current map.
  Ref<Table> add(Ref<Table>& events, std::initializer_list<std::pair<std::string_view, Value>> fields) {
    auto event = table(fields);
    if (!events) events = list();
    events->append(event);
    return event;
  }
};

TEST_F(EventsTest, HiddenItemsAreFoundOnce) {
  // The player looks up from (3, 10), so the item at (3, 9) lies right in front and the button
  // reaches it.
  in.enter("HOME_TOWN", 3, 10, "up");
  const Value hidden = in.field().hiddenItemAt(3, 9);
  ASSERT_FALSE(hidden.isNone());
  const int item = hidden["item"].whole();
  in.press("a");
  EXPECT_EQ(has(item), 1);
  const int first = in.ui.message.number();
  ASSERT_TRUE(first);
  // The second message comes by itself, without a button. The change of number shows it, and 400
  // steps keep the wait from going on for ever.
  for (int i = 0; i < 400 && in.ui.message.number() == first; ++i) in.step();
  EXPECT_TRUE(in.ui.message.isOpen()) << "where it went";
  while (in.ui.message.isOpen()) {
    in.steps(8);
    in.press("a");
  }
  EXPECT_TRUE(in.field().hiddenItemAt(3, 9).isNone());
  EXPECT_FALSE(in.field().interact());

  in.field().resetPlayer(3, 16, "up");
  EXPECT_FALSE(in.field().hiddenItemAt(3, 15).isNone());
  EXPECT_FALSE(in.field().interact()) << "what lies underfoot is dug up, not seen";
}

TEST_F(EventsTest, CoinsNeedRoomInTheCoinCase) {
  in.enter("HOME_TOWN", 8, 10, "up");
  const Value coins = in.field().hiddenItemAt(8, 9);
  // The find is worth 10 coins, and 9995 + 10 would be too many. With or without flag 0x243 the
  // coins stay as they are and the find remains in place. The loop ends with the flag set, which
  // the success below needs.
  session.coins = 9995;
  for (bool purse : {false, true}) {
    in.setFlag(0x243, purse);
    EXPECT_TRUE(in.field().pickUpHiddenItem(coins));
    EXPECT_EQ(in.ui.message.pages(), 2);
    EXPECT_EQ(session.coins, 9995);
    EXPECT_FALSE(in.field().hiddenItemAt(8, 9).isNone());
  }
  session.coins = 5;
  EXPECT_TRUE(in.field().pickUpHiddenItem(coins));
  EXPECT_EQ(session.coins, 15);
  EXPECT_TRUE(in.field().hiddenItemAt(8, 9).isNone());
}

TEST_F(EventsTest, OldHiddenItemIdsStandForFlags) {
  in.enter("HOME_TOWN", 8, 8);
  // The old id 5 stands for flag 1000 + 5, so setting 1005 hides the item. The second event has
  // neither id nor flag and is never offered.
  add(game.map.def->bgEvents, {{"x", 1}, {"y", 1}, {"kind", 7}, {"hiddenItemId", 5}, {"item", 13}});
  add(game.map.def->bgEvents, {{"x", 2}, {"y", 1}, {"kind", 7}, {"item", 13}});
  EXPECT_FALSE(in.field().hiddenItemAt(1, 1).isNone());
  in.setFlag(1005);
  EXPECT_TRUE(in.field().hiddenItemAt(1, 1).isNone());
  EXPECT_TRUE(in.field().hiddenItemAt(2, 1).isNone()) << "without a flag it would be found for ever";
}

TEST_F(EventsTest, CellsBeginScripts) {
  in.enter("HOME_TOWN", 8, 8);
  Ref<Table>& events = game.map.def->coordEvents;
  // The script starts only when variable 0x4001 equals 2 and the field isn't locked. Each refusal
  // below lacks just one of the two.
  add(events, {{"x", 1}, {"y", 1}, {"scriptKey", "BK_HOME_TOWN.girl"}, {"var", 0x4001}, {"value", 2}});
  EXPECT_FALSE(in.field().tryCoordEvents(1, 1));
  game.flags.setVar(Value(game.session), 0x4001, 2);
  in.field().lock();
  EXPECT_FALSE(in.field().tryCoordEvents(1, 1));
  in.field().unlock();
  EXPECT_TRUE(in.field().tryCoordEvents(1, 1));
  EXPECT_TRUE(in.field().scriptRunning());
}

TEST_F(EventsTest, ABoulderFallsAndAnotherLiesBelow) {
  in.enter("CRAG_1F", 5, 5);
  std::optional<Cell> hole;
  const Collision& cells = *in.field().collision;
  // Searches row by row for the first cell that lets things fall, so the test doesn't depend on
  // where the map has its hole.
  for (int i = 0; i < cells.width() * cells.height() && !hole; ++i)
    if (const Cell at{i % cells.width(), i / cells.width()}; Behaviors::isFallWarp(cells.behavior(at.x, at.y))) hole = at;
  ASSERT_TRUE(hole);
  constexpr int BELOW = 0x2F0;
  in.setFlag(BELOW);
  auto boulder = make<ObjectEvent>();
  boulder->localId = 90;
  // For a boulder this field holds the number of the flag that hides its counterpart below. Away
  // from the hole nothing happens. On it the flag is cleared, so the other one appears.
  boulder->def = table({{"trainerType", BELOW}});
  EXPECT_FALSE(in.field().onBoulderMoved(*boulder));
  boulder->cellX = hole->x;
  boulder->cellY = hole->y;
  EXPECT_TRUE(in.field().onBoulderMoved(*boulder));
  EXPECT_FALSE(in.flag(BELOW));
}

}  // namespace gen3
