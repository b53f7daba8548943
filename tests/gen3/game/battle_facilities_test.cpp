// Battle houses through which the player walks. In the pyramid he has only what he finds there, and outside everything is as it was.
#include "gen3/battle/battle.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/creatures/trainers.hpp"
#include "gen3/field/map.hpp"
#include "gen3/game/screens_fixture.hpp"

namespace gen3 {

// Runs battle houses from the script that lets the player in to the map he stands on afterwards.
// The tests compare the bag, the party and the written record before and after, all on one
// session, so each step builds on what the last one left. Between the checks, read presses its way
// to the command menu or to the end of the battle.
struct BattleFacilities : ScreensTest {
  int has(int item) { return Bag::get(*game->itemsData, *game->session->bag, item); }
  // Reads until the player is asked what to do.
  void read() {
    // One pass in twenty presses b, the others let a frame go by. Command alone is not enough to
    // stop: an open message or a screen on the stack would swallow the next buttons of the test.
    for (int i = 0; i < 20000 && game->battle->isActive(); ++i) {
      if (game->battle->phase() == BattlePhase::Command && !game->messageBox->isOpen() && game->stack->states.empty()) return;
      if (i % 20)
        frames(1);
      else
        press("b");
    }
  }
};

TEST_F(BattleFacilities, TheBagStaysOutsideThePyramid) {
  constexpr int POTION = 13, COFFEE = 77, BALL = 4, CANDY = 68;
  if (std::getenv("PICTURES")) open();
  boot("torvane");
  furnish();
  // Taken before the script starts, because this is what the end of the test compares with.
  const std::string mine = census();
  ASSERT_TRUE(game->space->startScript("TN_FAIR.house.pyramid"));
  readUntil([&] { return game->map.current == "TN_BATTLE_PYRAMID_FLOOR" && !game->field->isLocked(); });
  settle();
  EXPECT_EQ(has(POTION), 0);
  EXPECT_FALSE(Bag::remove(*game->itemsData, *game->session->bag, BALL));
  // Nine different items at 99 each, with COFFEE as the tenth row, fill the bag, so that the
  // POTION after them is refused.
  for (int item = 83; item < 92; ++item) EXPECT_TRUE(Bag::add(*game->itemsData, *game->session->bag, item, 99));
  EXPECT_TRUE(Bag::add(*game->itemsData, *game->session->bag, COFFEE, 2));
  EXPECT_FALSE(Bag::add(*game->itemsData, *game->session->bag, POTION)) << "ten things, no more";
  // Takes away 83 to 90 and leaves 91, so that with COFFEE, POTION and BALL four rows remain for
  // the battle.
  for (int item = 83; item < 91; ++item) EXPECT_TRUE(Bag::remove(*game->itemsData, *game->session->bag, item, 99));
  EXPECT_TRUE(Bag::add(*game->itemsData, *game->session->bag, POTION, 2));
  EXPECT_TRUE(Bag::add(*game->itemsData, *game->session->bag, BALL));

  play("open:start_menu =pyramid-menu close open:pyramid_bag =pyramid-bag close");
  Party::at(*game->session, 1, game->kivvet)->hp = 4;
  ASSERT_TRUE(game->field->startWild(table({{"species", 19}, {"level", 3}}), table()));
  for (int i = 0; i < 4000 && !game->battle->isActive(); ++i) frames(1);
  read();
  ASSERT_TRUE(game->battle->isActive());
  Gen3BattleState& st = *game->battle->state();
  ASSERT_TRUE(st.pyramid && st.facility);
  play("right a =pyramid-in-battle");
  ASSERT_TRUE(game->shows("pyramid_bag"));
  // Chooses an item by buttons: the row is looked up in the pocket as it is now, the ups bring the
  // cursor to the top, and the downs count from there. A row at index 3 gives down*3.
  auto take = [&](int item) {
    const auto& rows = Bag::listPocket(*game->itemsData, *game->session->bag, Bag::PYRAMID);
    const auto at = std::ranges::find(rows, item, [](const BagRow& row) { return row.id.whole(); });
    play("up*12 down*" + std::to_string(at - rows.begin()) + " a a");
  };
  take(BALL);
  ASSERT_TRUE(game->shows("pyramid_bag")) << "nobody is caught here";
  // The ball that was refused is not used up.
  EXPECT_EQ(has(BALL), 1);
  settle();
  press("a");
  settle();
  take(COFFEE);
  EXPECT_EQ((*st.at(0)->stages)[Stat::Speed], 1);
  // Two were put in and one was drunk, so the raised stage on the line above has cost exactly one.
  EXPECT_EQ(has(COFFEE), 1);
  read();
  EXPECT_EQ(st.turn, 1) << "it took a turn";
  game->battle->runToEnd();
  settle();

  ASSERT_TRUE(Field::of(*game)->map->load("TN_BATTLE_PYRAMID_FLOOR", {.x = 6, .y = 8, .facing = "down"}));
  settle();
  // Held down, not tapped, so that he keeps walking until the map changes, for 200 frames at most.
  input->sourcePress("down", "test");
  for (int i = 0; i < 200 && game->map.current != "TN_FAIR"; ++i) frames(1);
  input->sourceRelease("down", "test");
  settle();
  ASSERT_EQ(game->map.current, "TN_FAIR");
  // What was found inside must be gone and what was left outside must be back, or the two texts
  // differ.
  EXPECT_EQ(census(), mine);
  EXPECT_EQ(has(CANDY), 3);
}

// A defeat takes the player home and ends the talk with the referee, but the book knows of it. If both sides fall together, the player is
// taken home, too.
TEST_F(BattleFacilities, EveryEndIsWrittenDown) {
  boot("torvane");
  furnish();
  struct Row {
    const char *result, *home;
    int wins, losses, now, streak;
  };
  // The rows share one session, so their order matters. Two wins bring now and streak to 2; giving
  // up adds a loss and sets now to 0, but streak stays 2. The next win starts again at 1, the draw
  // changes no number, and the defeat sets now to 0 once more.
  for (const Row& row : {Row{"win", "", 1, 0, 1, 1}, Row{"win", "", 2, 0, 2, 2}, Row{"forfeited", "", 2, 1, 0, 2},
                         Row{"win", "", 3, 1, 1, 2}, Row{"draw", "home", 3, 1, 1, 2}, Row{"lose", "home", 3, 2, 0, 2}}) {
    SCOPED_TRACE(row.result);
    ASSERT_TRUE(Field::of(*game)->map->load("TN_FAIR", {.x = 14, .y = 32, .facing = "down"}));
    settle();
    ASSERT_TRUE(game->space->startScript("TN_FAIR.house.dome"));
    readUntil([&] { return game->battle->isActive(); });
    Gen3BattleState& st = *game->battle->state();
    EXPECT_FALSE(canRun(*game->battle->adapter(), *st.at(0))) << "the player may give up";
    // For a draw or a defeat the whole party has to be down when the battle ends, not only the
    // result be named so.
    if (*row.home)
      for (int slot = 1; slot <= int(st.playerParty->length()); ++slot) st.playerParty->get(slot).as<Creature>()->hp = 0;
    game->battle->abort(row.result);
    readUntil([&] { return !game->field->isLocked() && !game->fade->isActive(); });
    // An empty home means that he must still be at the fair, any other text that he must have left
    // it.
    EXPECT_EQ(game->map.current != "TN_FAIR", *row.home != 0);
    // Also after the rows that set hp to 0, the first creature has to be on its feet again.
    EXPECT_GT(Party::at(*game->session, 1, game->kivvet)->hp, 0);
    const Value record = game->session->frontier->get("records")["dome"];
    EXPECT_EQ(record["wins"].whole(), row.wins);
    EXPECT_EQ(record["losses"].whole(), row.losses);
    EXPECT_EQ(record["now"].whole(), row.now);
    EXPECT_EQ(record["streak"].whole(), row.streak);
  }
}

// The tower lists its trainers by their clothes.
TEST_F(BattleFacilities, TowerTrainersHaveTheirClass) {
  boot("brakken");
  furnish();
  BattleStartOptions how{
      .playerParty = game->session->party, .headless = true, .facts = table({{"trainerTower", true}, {"autoFight", false}})};
  const Ref<Table> foe = game->trainers->foeFromId(1);
  how.foe = foe;
  ASSERT_TRUE(game->battle->start(how));
  EXPECT_EQ(game->battle->state()->trainerClass, 1);
  game->battle->reset();
  // The options hold this same table, so the new class reaches the second start without being
  // assigned again.
  foe->set("trainerClass", 77);
  const Result<> refused = game->battle->start(how);
  ASSERT_FALSE(refused);
  EXPECT_EQ(refused.error(), "no trainer class for facility class 77");
}

}  // namespace gen3
