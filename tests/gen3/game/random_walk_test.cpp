// A player who presses random buttons, on every map of both practice worlds. He never ends up on a blocked cell, never gets stuck, and
// loses no save. WANDER=<steps> and WANDER_SEED=<first seed> make him walk further.
#include "base/save_serializer.hpp"
#include "gen3/battle/battle.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/forced_movement.hpp"
#include "gen3/field/map.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/field/player.hpp"
#include "gen3/field/warp.hpp"
#include "gen3/game/owner_fixture.hpp"
#include "gen3/items/bag.hpp"

namespace gen3 {
namespace {

// Sends a player through the maps of the catalog with presses drawn from a seeded generator, and
// checks where he stands after each step. wander() starts a game, puts him on one map after
// another, and for each step lets goOn() play until he is free, has look() compare field, player
// and session, and then draws what he does next. The presses are collected in last, so that
// where() can tell in a failure message how he got there. A fatal assertion leaves just the helper
// it stands in, so the callers ask for failures themselves. The second test plays one fixed script
// at two speeds and compares the traces.
struct RandomWalkTest : OwnerTest {
  SeededRandom thumb{1};
  std::string last;  // the latest presses

  // Both ends of the range can come up: draw(4) gives 0 to 3. The count must be at least 1.
  int draw(int count) { return int(thumb.draw(0, count - 1)); }
  // A button that is listed more than once is more likely: with three "a" among nine entries it
  // comes up one time in three.
  std::string_view any(std::initializer_list<std::string_view> buttons) { return buttons.begin()[draw(int(buttons.size()))]; }
  Field& field() { return *Field::of(*game); }
  // Each of these states takes the controls from the player or leaves him between two cells.
  // look() relies on that, since it expects his pixels to lie exactly on a cell.
  bool free() {
    return game->phase == "field" && !field().isLocked() && !field().uiBusy() && !field().warp->isBusy() && !game->fade->isActive() &&
           !field().forcedMovement->isForced() && field().player->atRest();
  }
  void hold(std::string_view button, int steps) {
    last += std::string(button) + " ";
    // Beyond 400 characters the oldest 200 go, so a long walk still reports its latest presses
    // without an endless message.
    if (last.size() > 400) last.erase(0, 200);
    input->sourcePress(button, "thumb");
    frames(steps);
    input->sourceRelease(button, "thumb");
    // One step with the button up, so that holding the same button again counts as a new press.
    frames(1);
  }
  std::string where() {
    const Ref<core::ScreenState> top = game->stack->top();
    return (game->session ? game->session->map : std::string(game->phase)) + " " + std::to_string(game->player->cellX) + "," +
           std::to_string(game->player->cellY) + " " + std::string(game->player->facing) + " on " +
           std::to_string(field().behavior(game->player->cellX, game->player->cellY).value_or(-1)) + " " + (top ? top->screenId : "") +
           " after " + last;
  }

  // Plays through whatever has begun. A battle that random presses don't end is run to its end.
  void goOn() {
    // Six rounds take 5 * 4 + 2 = 22 steps and hold one press, so he gets 500 presses before this
    // counts as stuck. After round 1500 it is just "b", which backs out of menus that random
    // presses keep opening.
    for (int i = 0; i < 3000 && !free(); ++i) {
      // Comes at rounds 599, 1199 and so on, five times at most, so a battle has had about a
      // hundred presses before it is cut short.
      if (i % 600 == 599) game->battle->runToEnd();
      if (i % 6 < 5)
        frames(4);
      else
        hold(i > 1500 ? "b" : any({"a", "a", "a", "b", "b", "up", "down", "left", "right"}), 1);
    }
    // This ends goOn() but not its caller, which has to look at HasFatalFailure() before it goes
    // on.
    ASSERT_TRUE(free()) << "he cannot go on: " << where();
  }

  // Call it after goOn(), while the player is at rest. The bounds come first and are fatal,
  // because the checks below ask the map about his cell.
  void look() {
    const PlayerState& at = *game->player;
    const Collision& cells = *field().collision;
    ASSERT_TRUE(cells.inBounds(at.cellX, at.cellY)) << where();
    EXPECT_TRUE(cells.isWalkable(at.cellX, at.cellY) || (at.surfing && cells.isWater(at.cellX, at.cellY))) << "in a wall: " << where();
    // The message follows the pointer of whoever stands there. That works because the streamed
    // part is evaluated just when the check fails, and then there is somebody.
    EXPECT_FALSE(field().objects->at(at.cellX, at.cellY)) << "in somebody: " << where() << ", on level " << at.currentElevation << " with "
                                                          << field().objects->at(at.cellX, at.cellY)->elevation;
    EXPECT_TRUE(!at.surfing || cells.isWater(at.cellX, at.cellY)) << "swims ashore: " << where();
    EXPECT_TRUE(at.visible) << where();
    EXPECT_EQ(game->session->map, game->map.current);
    // A cell is 16 pixels wide, so cell 5 begins at pixel 80. The session keeps its own copy of
    // the cell, which must not lag behind the player.
    EXPECT_TRUE(at.px == at.cellX * 16 && at.py == at.cellY * 16 && at.cellX == game->session->x && at.cellY == game->session->y)
        << where();
  }

  void saveAndReturn() {
    const auto saved = game->saveGame();
    ASSERT_TRUE(saved) << saved.error() << " " << where();
    const std::string before = where();
    // Holds on to the old session, which the game itself lets go, so that the loaded one can be
    // compared with it.
    const Ref<Gen3Session> left = game->session;
    // Three times in four he goes by way of the title, otherwise through a full reset and load.
    if (draw(4)) {
      game->returnToTitle();
    } else {  // after a save, on another day
      game->reset();
      game->load({});
    }
    game->speedOverride = 1;
    game->continueGame();
    // Another object must have taken the place of the old session. If it were the same one,
    // nothing would have been loaded and the comparisons below would prove nothing.
    ASSERT_TRUE(game->session && game->session != left) << "the save is lost: " << before;
    // Stops at the first free moment, so the position can still be compared with the saved one.
    goOn();
    const Gen3Session& now = *game->session;
    EXPECT_EQ(std::tuple(now.map, now.x, now.y, now.surfing, now.biking),
              std::tuple(left->map, left->x, left->y, left->surfing, left->biking))
        << before;
    // The loaded parts are other objects than the old ones, so their written text is compared
    // instead.
    for (const char* part : {"party", "bag", "flags", "storage"})
      EXPECT_EQ(base::SaveSerializer::encode(now.get(part)), base::SaveSerializer::encode(left->get(part))) << part << " " << before;
  }

  void begin(const std::string& edition) {
    boot(edition);
    game->newGame({.action = BootAction::NewGame, .name = "ANA"});
    game->speedOverride = 1;  // the presses may have changed the speed in the options
    for (const Badge& badge : game->flags.forVersion(edition).BADGES) game->flags.setFlag(Value(game->session), badge.flag, true);
    // The editions have different constants. A flag that this one doesn't know is skipped, and so
    // are unknown items below.
    for (const char* open :
         {"FLAG_SYS_ROCK_GOLEM_PUZZLE_COMPLETED", "FLAG_SYS_STEEL_GOLEM_PUZZLE_COMPLETED", "FLAG_SYS_BRAILLE_ICE_GOLEM_COMPLETED"})
      if (const auto flag = game->constantSet().flag(open)) game->flags.setFlag(Value(game->session), int(*flag), true);
    const auto numbers = [&](std::string_view name) { return game->constantSet().id("items", name); };
    for (const char* name :
         {"ITEM_BICYCLE", "ITEM_MACH_BIKE", "ITEM_ACRO_BIKE", "ITEM_SUPER_ROD", "ITEM_ESCAPE_ROPE", "ITEM_REPEL", "ITEM_ITEMFINDER"})
      if (const auto item = numbers(name)) Bag::add(*game->itemsData, *game->session->bag, int(*item), 5, game.get());
    Party::giveDez(*game, *game->session, 7, 30, "PIP", {.moves = {15, 57, 249, 70}});
    Party::giveDez(*game, *game->session, 4, 30, "POP", {.moves = {19, 127, 148, 291}});
  }

  void wander(const std::string& edition, int seed, int steps) {
    // Starts the generator anew, so a walk depends on its own seed and not on the walks before it
    // in the same test.
    thumb = SeededRandom(uint32_t(seed));
    begin(edition);
    std::vector<std::string> maps;
    for (const auto& [id, map] : game->catalog.maps()) maps.emplace_back(id.text());
    // Shares the steps among the maps, rounded down: 400 steps on 150 maps are 2 each. With more
    // maps than steps each map still gets one.
    const int each = std::max(steps / int(maps.size()), 1);
    for (const std::string& map : maps) {
      goOn();
      if (HasFatalFailure()) return;
      // This first load just brings in the cells and people of the map, from which a start is
      // chosen. The second load puts him there.
      ASSERT_TRUE(field().map->load(map, {.x = 0, .y = 0})) << map;
      const Collision& cells = *field().collision;
      // A start on a warp or a forced tile would carry him off at once, and one on water or on
      // somebody would fail look() before he has pressed anything.
      auto fits = [&](int x, int y) {
        return cells.isWalkable(x, y) && !cells.isWater(x, y) && cells.warpAt(x, y).isNone() && !field().objects->at(x, y) &&
               !field().forcedMovement->isForcedMovementTile(cells.behavior(x, y));
      };
      std::vector<Cell> room;
      for (int y = 0; y < cells.height(); ++y)
        for (int x = 0; x < cells.width(); ++x)
          if (fits(x, y)) room.push_back({x, y});
      const Cell start = room[size_t(draw(int(room.size())))];
      ASSERT_TRUE(field().map->load(map, {.x = start.x, .y = start.y}));
      // He may walk on to other maps, so the message begins with the one he started from.
      last = map + ": ";
      for (int step = 0; step < each; ++step) {
        goOn();
        if (HasFatalFailure()) return;
        look();
        // Counts the plain expectations of look() too, so the walk ends while last still shows the
        // presses that led here.
        if (HasFailure()) return;
        // Of 200 values, 0 saves, 1 to 3 open the menu, 4 to 23 press "a", and the other 176 walk,
        // 56 of them with "b" held.
        const int whim = draw(200);
        if (whim == 0) {
          saveAndReturn();
        } else if (whim < 4) {
          hold("start", 1);
          // Up to 29 presses of 1 to 20 steps each. Whatever is still open afterwards is left to
          // goOn() in the next round.
          for (int i = draw(30); i > 0; --i) hold(any({"a", "a", "b", "up", "down", "down", "left", "right"}), 1 + draw(20));
        } else if (whim < 24) {
          hold("a", 1);
        } else {
          // A source of its own, so that "b" stays down while hold() presses and releases the
          // direction.
          if (whim < 80) input->sourcePress("b", "other thumb");
          hold(any({"up", "down", "left", "right"}), 4 + draw(40));
          input->sourceRelease("b", "other thumb");
        }
      }
    }
  }
};

// Text that is no number becomes 0 through atoi. WANDER=0 therefore still walks one step on each
// map.
int wanted(const char* name, int otherwise) {
  const char* given = std::getenv(name);
  return given ? std::atoi(given) : otherwise;
}

TEST_F(RandomWalkTest, RandomPressesNeverTrapThePlayer) {
  // Two seeds are walked in both editions: WANDER_SEED=5 runs 5 and 6, four walks in all.
  const int first = wanted("WANDER_SEED", 1);
  for (int seed = first; seed < first + 2; ++seed)
    for (const char* edition : {"brakken", "torvane"}) {
      SCOPED_TRACE(std::string(edition) + ", seed " + std::to_string(seed));
      wander(edition, seed, wanted("WANDER", 400));
      if (HasFailure()) return;
    }
}

// Two hundred steps in each frame lead to the same place as single ones.
TEST_F(RandomWalkTest, SpeedChangesNothing) {
  for (const char* edition : {"brakken", "torvane"}) {
    std::string slow;
    for (int speed : {1, 200}) {
      begin(edition);
      goOn();
      // Both speeds must begin with the same luck, whatever the start of the game has drawn.
      game->rng.main.seed = 99;
      ASSERT_TRUE(field().map->load(std::string(game->profile().map.enginePrefix) + "HOME_TOWN", {.x = 10, .y = 7, .facing = "up"}));
      while (!free()) frames(1);
      // where() writes these presses into the trace. Those of goOn() differ from run to run,
      // because thumb is not seeded again.
      last.clear();
      std::string trace;
      for (std::string_view button : {"right", "down", "left", "a", "b", "up", "left", "start", "b", "down", "right", "a", "b", "up", "up"})
        for (bool held : {true, false}) {
          if (held)
            input->sourcePress(button, "thumb");
          else
            input->sourceRelease(button, "thumb");
          // The button changes before the 200 steps begin. Speed 200 may take them in one update
          // and speed 1 in 200, yet both have to stop exactly here, or the traces would compare
          // different moments.
          const int until = game->logicStep + 200;
          game->speedOverride = speed;
          while (game->logicStep < until) game->update(1 / 60.0);
          ASSERT_EQ(game->logicStep, until);
          // The seed shows a random draw too many or too few even when the player stands in the
          // right place.
          trace += where() + " luck " + std::to_string(game->rng.main.seed) + "\n";
        }
      // Speed 1 runs first and gives the trace that the fast run is measured against.
      if (speed == 1)
        slow = trace;
      else
        EXPECT_EQ(trace, slow);
    }
  }
}

}  // namespace
}  // namespace gen3
