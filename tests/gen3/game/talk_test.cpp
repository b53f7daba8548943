// Talking to people, in a whole running edition of each family.
#include "core/coll_permissions.hpp"
#include "gen3/battle/battle.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/field/battle_bridge.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/daycare.hpp"
#include "gen3/field/fame_checker.hpp"
#include "gen3/field/map.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/game/owner_fixture.hpp"
#include "gen3/items/bag.hpp"
#include "gen3/scripts/space.hpp"

namespace gen3 {

// Talks to people through button presses and checks what the talk leaves behind in the session. A
// test begins an edition, uses meet() to stand before a person, and then presses A itself or lets
// read() do it. free() is the condition they share: no lock, no screen, no fade and no message
// box. settle() waits for it without a press, while read() presses until it holds again, so
// begin() and meet() hand over a player who can move.
struct TalkTest : OwnerTest {
  Field& field() { return *Field::of(*game); }
  void begin(const std::string& edition) {
    boot(edition);
    game->newGame({.action = BootAction::NewGame, .name = "ANA"});
    settle();
  }
  // Places the player in front of a person and facing him.
  Ref<ObjectEvent> meet(std::string_view map, int localId) {
    const std::string id = std::string(game->profile().map.enginePrefix) + std::string(map);
    // This first load only serves to find out where the person stands; the player is placed
    // properly by the second one.
    EXPECT_TRUE(field().map->load(id, {.x = 0, .y = 0}));
    const Ref<ObjectEvent> person(field().objects->find(localId));
    // An exception, because the ASSERT macros of googletest return without a value and cannot be
    // used in a method that returns one.
    if (!person) throw std::runtime_error("nobody there: " + id);
    const Cell at{person->cellX, person->cellY};
    for (const Direction& way : DIRECTIONS) {
      // The player stands on the side opposite to the way he looks. For a person at (5, 3) and the
      // way up, with delta (0, -1), that is cell (5, 4).
      const Cell beside = at - way.delta;
      // People behind a counter are spoken to across it, so the player steps back one cell more:
      // (5, 5) instead of (5, 4).
      const bool counter = field().collision->cell(beside.x, beside.y) == core::CollPermissions::COUNTER;
      const Cell stand = counter ? beside - way.delta : beside;
      // A blocked or occupied cell is passed over and the next direction is tried.
      if (!field().collision->isWalkable(stand.x, stand.y) || field().objects->at(stand.x, stand.y)) continue;
      EXPECT_TRUE(field().map->load(id, {.x = stand.x, .y = stand.y, .facing = way.name}));
      settle();
      // Looked up again, because the map has been loaded a second time since the person was first
      // found.
      return Ref<ObjectEvent>(field().objects->find(localId));
    }
    throw std::runtime_error("nowhere to stand");
  }
  bool free() { return !field().isLocked() && !field().uiBusy() && !game->fade->isActive() && !game->messageBox->isOpen(); }
  void settle() {
    // Waits for 400 frames at most, so that a field that stays locked fails the test and does not
    // hang it.
    for (int i = 0; i < 400 && !free(); ++i) frames(1);
    ASSERT_TRUE(free());
  }
  void read(std::string_view button = "a") {
    // The first press is A whatever the button, since it has to begin the talk. The four frames
    // after it give the field time to lock; otherwise free() could still hold and the loop would
    // end before the talk began.
    press("a");
    frames(4);
    for (int i = 0; i < 900 && !free(); ++i) {
      press(button);
      frames(6);
    }
    ASSERT_TRUE(free());
  }
};

// Presses that go on beyond the end of a battle must not begin a talk while the map fades in.
TEST_F(TalkTest, TheLastPressOfABattleStartsNoTalk) {
  begin("brakken");
  Party::giveDez(*game, *game->session, 7, 30);
  meet("SISTERS_HOUSE", 1);
  ASSERT_TRUE(field().battles->startWild({.species = 5, .level = 2}));
  for (int i = 0; i < 600 && !game->battle->isActive(); ++i) frames(1);
  game->battle->abort("win");
  for (int presses = 0; presses < 3; ++presses) press("a");
  // Proves that the three presses fell into the fade. Without this check the test could pass
  // although no press came too early.
  ASSERT_TRUE(game->fade->isActive());
  settle();
  press("a");
  frames(4);
  EXPECT_TRUE(game->messageBox->isOpen()) << "now he does";
}

TEST_F(TalkTest, PeopleTurnRoundSpeakAndLetGo) {
  struct Row {
    const char *edition, *map;
  };
  for (const Row& row : {Row{"brakken", "SISTERS_HOUSE"}, Row{"torvane", "HOME_HOUSE_1F"}}) {
    begin(row.edition);
    const Ref<ObjectEvent> person = meet(row.map, 1);
    press("a");
    frames(3);
    EXPECT_TRUE(game->messageBox->isOpen()) << row.edition;
    EXPECT_TRUE(field().isLocked());
    // The person has turned to the player: if the player looks up, the person looks down.
    EXPECT_EQ(person->facing, directionOf(game->player->facing)->opposite);
    // The talk is already open, so the A inside read() only moves it on, and B does the rest.
    read("b");
    EXPECT_FALSE(person->frozen);
  }
}

TEST_F(TalkTest, PeopleGiveFightSellAndWarp) {
  begin("brakken");
  const Value store(game->session);
  meet("PLAYERS_HOUSE_2F", 1);  // the trunk
  read();
  EXPECT_EQ(game->session->party->length(), 3u);
  EXPECT_GT(Bag::get(*game->itemsData, *game->session->bag, 13), 0);
  EXPECT_TRUE(game->flags.hasBadge(store, 8));

  meet("ROUTE_1", 1);
  read();
  bool beaten = false;
  // Which trainer stands on the route does not matter, so the numbers from 0 to 799 are searched
  // for one who is beaten.
  for (int trainer = 0; trainer < 800; ++trainer) beaten |= game->flags.isTrainerDefeated(store, trainer);
  EXPECT_TRUE(beaten);

  meet("SECOND_TOWN_MART", 1);
  press("a");
  // Reads on only until a screen lies on the stack, because further presses would already buy
  // something.
  for (int i = 0; i < 100 && game->stack->states.empty(); ++i) {
    press("a");
    frames(3);
  }
  ASSERT_FALSE(game->stack->states.empty());
  EXPECT_EQ(game->stack->top()->screenId, "shop_menu");
  read("b");

  meet("PLAYERS_HOUSE_2F", 2);  // the timetable
  // A copy, since the talk that follows changes the current map.
  const std::string here = game->map.current;
  read();
  EXPECT_NE(game->map.current, here);
}

TEST_F(TalkTest, TheDaycareTakesAndReturnsCreatures) {
  begin("brakken");
  Gen3Session& session = *game->session;
  session.party = list();
  Party::giveDez(*game, session, 1, 10);
  meet("MEADOW", 1);
  readUntil([&] { return game->shows("party_menu"); });
  frames(40);
  press("a");  // the only creature there
  read("b");
  // The only creature was offered and is still there: the player may not give away his last one.
  EXPECT_EQ(session.party->length(), 1u);
  Party::giveDez(*game, session, 4, 10);
  const Ref<Creature> first = Party::at(session, 1, game->kivvet);
  // The same creature is offered twice. As an egg it is refused and the party stays at 2; hatched,
  // it is taken and the party falls to 1.
  for (const bool egg : {true, false}) {
    first->isEgg = egg;
    readUntil([&] { return game->shows("party_menu"); });
    frames(40);
    press("a");
    read("b");
    ASSERT_EQ(session.party->length(), egg ? 2u : 1u);
  }

  Party::giveDez(*game, session, 7, 10);
  ASSERT_TRUE(field().daycare->deposit(2));
  // Taking one back costs 100. With 99 the party stays at 1 and the money at 99; with 250 the
  // party grows to 2 and 150 is left.
  for (auto [money, party] : {std::pair{99, 1u}, {250, 2u}}) {  // with two guests the player is asked which one to take back
    session.money = money;
    read();
    EXPECT_EQ(session.party->length(), party);
    EXPECT_EQ(session.money, party == 1 ? money : money - 100);
  }
}

TEST_F(TalkTest, TalksFillTheFameChecker) {
  clock.date += 10 * 3600;  // at night they yawn
  begin("brakken");
  meet("SISTERS_HOUSE", 1);
  read();
  meet("MENTORS_LAB", 2);
  read();
  int heard = 0;
  // Counts the persons about whom something was heard, not the single flags, so the two talks must
  // concern two different persons.
  for (int who = 0; who < FameChecker::NUM_PERSONS; ++who) heard += FameChecker::flavorTextFlags(*game->session, who) != 0;
  EXPECT_EQ(heard, 2);
}

TEST_F(TalkTest, FlashHoldsThePlayerUntilItIsLight) {
  begin("torvane");
  ASSERT_TRUE(field().map->load("TN_STEEL_GOLEM_CHAMBER", {.x = 8, .y = 8}));
  settle();
  // The chamber has to be dark at first, or the level of 1 after the script would prove nothing.
  ASSERT_GT(game->field->getFlashLevel(), 1);
  ASSERT_TRUE(game->space->startScript("EventScript_UseFlash"));
  for (int i = 0; i < 600 && field().scriptRunning(); ++i) frames(1);
  EXPECT_EQ(game->field->getFlashLevel(), 1);
  ASSERT_TRUE(field().map->load("TN_STEEL_GOLEM_CHAMBER", {.x = 8, .y = 8}));
  EXPECT_EQ(game->field->getFlashLevel(), 1) << "it is as light the next time";
}

}  // namespace gen3
