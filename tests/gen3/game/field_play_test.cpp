// What the A button starts, in a whole running edition of each family.
#include "gen3/creatures/party.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/field_actor.hpp"
#include "gen3/field/map.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/field/people.hpp"
#include "gen3/field/warp.hpp"
#include "gen3/game/owner_fixture.hpp"
#include "gen3/items/bag.hpp"

namespace gen3 {

// Starts a new game in an edition, puts the player on a chosen cell and lets a button or a field
// move act on the map around him. begin gives him the badges and a creature with four moves, and
// stand loads a map and waits until the field is free. The tests then wait for the change itself
// and, where they go on, for the field to be unlocked, because input during a script would not
// reach the player.
struct FieldPlay : OwnerTest {
  Field& field() { return *Field::of(*game); }
  void begin(const std::string& edition) {
    boot(edition);
    game->newGame({.action = BootAction::NewGame, .name = "ANA"});
    for (int badge = 0; badge < 8; ++badge)
      game->flags.setFlag(Value(game->session), game->flags.forVersion(edition).BADGES.at(size_t(badge)).flag, true);
    Party::giveDez(*game, *game->session, 7, 30, "PIP", {.moves = {15, 57, 249, 70}});
    frames(60);
  }
  void stand(std::string_view map, int x, int y, std::string_view facing) {
    const std::string id = std::string(game->profile().map.enginePrefix) + std::string(map);
    ASSERT_TRUE(field().map->load(id, {.x = x, .y = y, .facing = facing}));
    // Loading may start something on the map, so he is given up to 200 frames to become free.
    for (int i = 0; i < 200 && (field().isLocked() || field().uiBusy()); ++i) frames(1);
    ASSERT_FALSE(field().isLocked());
  }
  // Searches row by row for a dry, walkable cell with water right below and no object on it, so
  // that a player who faces down looks at the sea.
  Cell shore() {  // the sea begins one cell below
    const Collision& cells = *field().collision;
    // Stops one row early, because the cell below is looked at too.
    for (int y = 0; y + 1 < cells.height(); ++y)
      for (int x = 0; x < cells.width(); ++x)
        if (cells.isWalkable(x, y) && !cells.isWater(x, y) && cells.isWater(x, y + 1) && !field().objects->at(x, y)) return {x, y};
    throw std::runtime_error("no water here");
  }
};

TEST_F(FieldPlay, CutsATreeAndSurfs) {
  struct Row {
    const char* edition;
    Cell tree;
  };
  for (const Row& row : {Row{"brakken", {20, 7}}, {"torvane", {18, 10}}}) {
    SCOPED_TRACE(row.edition);
    begin(row.edition);
    // One cell below the tree, facing up, so that A is aimed at it.
    stand("HOME_TOWN", row.tree.x, row.tree.y + 1, "up");
    ASSERT_TRUE(field().objects->at(row.tree.x, row.tree.y)) << row.edition;
    press("a");
    readUntil([&] { return !field().objects->at(row.tree.x, row.tree.y); });
    // The tree is gone before the script is over; only then can he be put elsewhere.
    readUntil([&] { return !field().isLocked() && !field().uiBusy(); });

    SCOPED_TRACE("the sea");
    const Cell at = shore();
    stand("HOME_TOWN", at.x, at.y, "down");
    press("a");
    readUntil([&] { return game->player->surfing; });
    readUntil([&] { return !field().isLocked() && !field().uiBusy(); });
  }
}

TEST_F(FieldPlay, FindsWhatLiesHidden) {
  struct Row {
    const char* edition;
    Cell at;
  };
  for (const Row& row : {Row{"brakken", {3, 9}}, {"torvane", {12, 13}}}) {
    begin(row.edition);
    stand("HOME_TOWN", row.at.x, row.at.y + 1, "up");
    // Kept from before the press, as the same question must give nothing once the item is taken.
    const Value hidden = field().hiddenItemAt(row.at.x, row.at.y);
    ASSERT_FALSE(hidden.isNone()) << row.edition;
    press("a");
    readUntil([&] { return !field().isLocked() && !field().uiBusy(); });
    EXPECT_EQ(Bag::get(*game->itemsData, *game->session->bag, hidden["item"]), 1) << row.edition;
    EXPECT_TRUE(field().hiddenItemAt(row.at.x, row.at.y).isNone()) << row.edition;
  }
}

// Hidden items can be found only with the itemfinder, from the bag.
TEST_F(FieldPlay, TheItemfinderDigsUpWhatLiesUnderfoot) {
  begin("brakken");
  stand("HOME_TOWN", 3, 15, "down");
  // Asked for the very cell on which he stands, not the one before him as in the test above.
  const Value hidden = field().hiddenItemAt(3, 15);
  ASSERT_TRUE(hidden["underfoot"].truthy());
  Bag::add(*game->itemsData, *game->session->bag, ItemsData::ITEM_ITEMFINDER, 1, game.get());
  ASSERT_TRUE(game->screens.push(*game, "bag_menu", table()));
  frames(60);
  // Puts the itemfinder to use from the open bag; the wait below ends when the item is in the bag.
  press("right");
  readUntil([&] { return Bag::has(*game->itemsData, *game->session->bag, hidden["item"]); });
  readUntil([&] { return !field().isLocked() && !field().uiBusy(); });
}

// An item may fill several rows of the bag: the chosen row is the one that is sold.
TEST_F(FieldPlay, TheRowThatOnePointsAtGrowsShorter) {
  begin("torvane");
  Table& bag = *game->session->bag;
  Bag::clear(*game->itemsData, bag);
  // More than one row holds: 150 become 99 and 51.
  Bag::add(*game->itemsData, bag, 13, 150, game.get());
  ASSERT_TRUE(game->screens.push(*game, "bag_menu", table({{"mode", "sell"}})));
  frames(60);
  // Moves to the second row, the one with 51.
  press("down");
  readUntil([&] { return Bag::get(*game->itemsData, bag, 13) < 150; });
  // The first row is untouched, so the pieces came out of the row that was pointed at.
  EXPECT_EQ(Bag::listPocket(*game->itemsData, bag)[0].qty, 99);
}

// After every field move the player can walk again.
TEST_F(FieldPlay, ThePlayerCanWalkAfterEveryFieldMove) {
  for (const char* edition : {"brakken", "torvane"}) {
    begin(edition);
    const Ref<Creature> dez = Creature::at(*game->session->party, 1, game->kivvet);
    // The place that is handed to each move lies on the same map, so the check after it holds for
    // those that warp, too.
    const std::string home = std::string(game->profile().map.enginePrefix) + "HOME_TOWN";
    for (const char* action : {"cut_tree", "cut_grass", "valley_door", "rock_smash", "strength", "flash", "sweet_scent", "waterfall", "dig",
                               "teleport", "fly", "dive", "braille_rock_golem"}) {
      SCOPED_TRACE(std::string(edition) + " " + action);
      stand("HOME_TOWN", 10, 9, "down");
      // Goes straight to the field as a move already allowed, so neither a tree nor water has to
      // be there.
      field().runFieldMove({.ok = true, .action = action, .dez = dez, .slot = 0, .warp = FieldMoveResult::Place{home, 10, 10}});
      // If the field were not locked at once, the loop below would end without having waited for
      // anything.
      EXPECT_TRUE(field().isLocked());
      int steps = 0;
      for (; steps < 2000 && (field().isLocked() || field().uiBusy() || field().warp->isBusy()); ++steps) {
        frames(1);
        // Answers messages on the way, one press in thirty frames.
        if (steps % 30 == 29) press("b");
      }
      EXPECT_LT(steps, 2000);
      EXPECT_TRUE(game->player->visible);
      EXPECT_EQ(game->session->map, home);
      // The next move has to begin on foot, whatever this one did.
      game->player->surfing = false;
    }
  }
}

// A follower that a mod adds walks in the player's steps, also over the edge of a map.
TEST_F(FieldPlay, WhoeverFollowsEntersTheCellThatHeLeaves) {
  begin("brakken");
  // Set before the map is loaded, so that the follower is known when the player arrives.
  game->data->child("field").child("follower").set("graphics", 16);
  stand("ROUTE_1", 9, 9, "right");
  EXPECT_FALSE(field().follower->actor()) << "behind him at first";
  Cell before{game->player->cellX, game->player->cellY};
  int steps = 0;
  for (const char* way : {"right", "left", "down", "up", "left", "down", "right", "up"}) {
    input->sourcePress(way, "test");
    frames(20);
    // Held for twenty frames and released for twenty more, so that a step is finished before the
    // cells are compared.
    input->sourceRelease(way, "test");
    frames(20);
    const Cell now{game->player->cellX, game->player->cellY};
    // The way was blocked, so there is no step to follow.
    if (now == before) continue;
    const auto actor = field().follower->actor();
    ASSERT_TRUE(actor);
    // The actor's position is divided by CELL to get its cell. The sum is 1 only for a neighbour
    // straight beside him: 8, 9 and 9, 9 give 1, a diagonal gives 2 and the same cell 0.
    const int apart = std::abs(int(actor->x) / CELL - now.x) + std::abs(int(actor->y) / CELL - now.y);
    EXPECT_EQ(apart, 1) << way;
    before = now;
    ++steps;
  }
  // Guards against a walk in which he was blocked everywhere and nothing was checked.
  EXPECT_GE(steps, 2);
}

}  // namespace gen3
