// Things that a player meets once a week or once in the story, played by buttons alone.
#include <set>

#include "creatures/bag.hpp"
#include "gen2/battle/battle_rules.hpp"
#include "gen2/battle/battle_state.hpp"
#include "gen2/creatures/day_care.hpp"
#include "gen2/creatures/item_effects.hpp"
#include "gen2/creatures/learn_move.hpp"
#include "gen2/creatures/roaming.hpp"
#include "gen2/game/edition_fixture.hpp"
#include "gen2/screens/letters.hpp"
#include "gen2/scripts/contest.hpp"
#include "gen2/scripts/decorations.hpp"
#include "gen2/scripts/script_machine.hpp"
#include "gen2/session/clock.hpp"

namespace gen2 {
namespace {

// Plays situations that come up seldom through button presses and frame steps, then checks the
// save table, the party or the battle state. Every test calls play() first, fills the party or the
// bag by hand, and then drives the game until a condition holds. Waiting is done by readUntil(),
// which goes on pressing a button, and by intoAFight(), which walks until a battle is at its menu.
// Where a situation needs a script of its own, the test puts one in the gen2Scripts table and
// starts it on the machine of the world. The clock of the bench is shared with the game, so
// later() is enough to let days pass.
constexpr int64_t DAY = 24 * 60 * 60;

struct RareEventsTest : EditionTest {
  // Looked up through the game at every call, so tests that call play() more than once work on the
  // save of the current game.
  Table& save() { return *game->save; }
  // Gives the amount held, and 0 for an item that is not in the inventory.
  int has(std::string_view item) { return save().get("inventory")[item].whole(); }
  void member(std::string_view species, int level) { save().child("party").append(Dez::make(*game, species, level)); }
  // A negative number puts the clock back. The two frames let the game notice the new time before
  // anything is checked.
  void later(int64_t seconds) {
    bench.clock.date += seconds;
    frames(2);
  }
  // Looks at the bottom of the stack, so a battle is found even while text or menus lie on top of
  // it. Null means that the stack is empty or that something else is at its bottom.
  BattleState* fight() {
    auto& states = game->stack->states;
    return states.empty() ? nullptr : dynamic_cast<BattleState*>(states[0].get());
  }
  // The condition is tested before the first press, so nothing is pressed if it already holds. It
  // is asked once more at the end and must therefore change nothing. A failed ASSERT leaves just
  // this helper, and the test itself goes on.
  void readUntil(FunctionRef<bool()> met, std::string_view button = "a") {
    for (int i = 0; i < 4000 && !met(); ++i) press(button, 6);
    ASSERT_TRUE(met()) << top() << " on " << world().map->id;
  }
  void talk() {  // and says yes to everything
    // The first press stands outside readUntil(), because the player is still free at this moment
    // and the wait would end at once.
    press("a", 4);
    readUntil([&] { return free(); });
  }
  void intoAFight() {  // walks up and down in the grass
    for (int i = 0; i < 2000 && !fight(); ++i) {
      // One step each way keeps the player on the same two cells of grass. 17 frames held and 3
      // released make 20 frames for a step.
      for (std::string_view way : {"up", "down"}) {
        bench.input->sourcePress(way, "test");
        frames(17);
        bench.input->sourceRelease(way, "test");
        frames(3);
      }
      // If control is taken away but no battle is there yet, up to 200 frames pass without a
      // button, so that nothing is pressed by accident.
      for (int wait = 0; wait < 200 && !free() && !fight(); ++wait) frames(1);
    }
    // Has to come before the wait below, whose condition follows the pointer from fight().
    ASSERT_TRUE(fight());
    readUntil([&] { return fight()->phase == "menu"; });
  }
};

TEST_F(RareEventsTest, TheHawkerKeepsHisWeekend) {
  play();
  save().child("player").set("money", 50000);
  world().set("EVENT_GOT_KIVDEX");
  std::set<int> open;
  // The day passes in the loop header, so it also passes on the rounds that end with continue.
  for (int day = 0; day < 7; ++day, later(DAY)) {
    stand("YARD", 20, 14, "right");
    if (world().npcByName("YARD_HAWKER")) open.insert(Clock::now(*game).day);
    // Buying happens in the first round alone. The test therefore has to begin on one of his days,
    // or the shelf never opens.
    if (day) continue;
    readUntil([&] { return top() == "Gen2Shelf"; });
    press("a", 6);  // buys the first item
    readUntil([&] { return has("FIRE_STONE") == 1; });
    // B leaves the shelf, where A would buy again.
    readUntil([&] { return free(); }, "b");
    EXPECT_EQ(save().get("player")["money"], 50000 - game->data->get("items")["FIRE_STONE"]["price"].whole());
  }
  // The set holds the day numbers on which he stood there, whichever day the test began with.
  EXPECT_EQ(open, (std::set{0, 6}));
}

// Carving takes until the next day, however long the player stays away.
TEST_F(RareEventsTest, AFruitIsABallTheDayAfter) {
  // A stay of one day and one of seven must give the same single ball.
  for (int days : {1, 7}) {
    SCOPED_TRACE(days);
    play();
    creatures::Bag::add(save(), "BERRY", 1, game->data);
    stand("SHOP", 4, 5, "right");
    talk();
    EXPECT_EQ(has("BERRY"), 0);
    // A second talk on the same day must not give the ball early.
    talk();
    later(-DAY);  // the clock is put back
    talk();
    later(DAY - 60 * 60);
    EXPECT_EQ(has("LEVEL_BALL"), 0);
    // The clock stood at minus 24 hours, then plus 23, which is one hour before the start. With
    // one day, 25 hours more make exactly 24 hours after the fruit was handed over.
    later(days * DAY + 60 * 60);
    talk();
    EXPECT_EQ(has("LEVEL_BALL"), 1);
    // The ball was handed over just now, so asking again must not give a second one.
    talk();
    EXPECT_EQ(has("LEVEL_BALL"), 1);
  }
}

TEST_F(RareEventsTest, WhatIsPutAwayLeavesTheRoom) {
  play();
  Decorations::own(save(), "DOLL");
  // The empty name puts the doll away. The second round matters, since the sprite that the first
  // round set must be cleared again.
  for (std::string_view placed : {"DOLL", ""}) {
    Decorations::set(save(), "doll", placed);
    // set() changes the save, and apply() brings the map in line with it, so the order cannot be
    // turned round.
    Decorations::apply(world());
    EXPECT_EQ(world().variableSprites->get(8), placed.empty() ? Value() : Value("BEAR"));
  }
}

// Mail is written on the letter board, follows its holder through changes of the party, goes into the mailbox, and is given to another
// creature there.
TEST_F(RareEventsTest, ALetterStaysWithWhoCarriesIt) {
  play();
  for (const char* species : {"DEZ_001", "DEZ_005", "DEZ_007"}) member(species, 20);
  // With an empty bag the mail is the first row of the pack, which choose(0) relies on.
  save().set("inventory", table());
  creatures::Bag::add(save(), "PLAIN_MAIL", 1, game->data);
  Table& party = save().child("party");
  // The reference stays with this creature while its place in the party changes from 3 to 2.
  const Ref<Dez> carrier = Dez::at(party, 3);
  for (int i = 1; i <= 4; ++i) carrier->moves->set(i, {});  // else its field moves come first in the menu
  auto choose = [&](int down) {                             // a row of the open menu
    for (int i = 0; i < down; ++i) press("down", 6);
    press("a", 6);
  };
  game->screens.push(*game, "Gen2PartyMenu", table({{"prompt", "choose"}, {"submenu", true}}));
  choose(2);  // the third creature
  choose(2);  // STATS, MOVE, ITEM
  choose(0);  // GIVE
  ASSERT_EQ(top(), "Gen2PackMenu");
  choose(0);
  ASSERT_EQ(top(), "Gen2NamingScreen");
  // "A", and the second line.
  press("a", 6);
  press("start", 6);
  press("right", 6);
  press("a", 6);
  press("start", 6);
  readUntil([&] { return top() == "Gen2PartyMenu"; });
  EXPECT_EQ(carrier->item, "PLAIN_MAIL");
  EXPECT_EQ(has("PLAIN_MAIL"), 0);
  // The text is kept in the save under the place in the party, not on the creature. Whatever moves
  // creatures has to move the letters too.
  const Value letter = save().get("mail")["party"][3];
  EXPECT_EQ(letter["text"], "A\nB");
  EXPECT_EQ(letter["author"], save().get("player")["name"]);

  // The first creature goes, the carrier moves from place 3 to 2, and its letter must be found
  // under 2.
  leaveParty(save(), 1);
  EXPECT_TRUE(Dez::at(party, 2) == carrier && party.length() == 2);
  EXPECT_EQ(save().get("mail")["party"][2]["text"], "A\nB");

  // Pressing A agrees to send the letter to the mailbox, so the item, the entry of the party and
  // the box all change together.
  Dialogue::start(*game, [&](Dialogue& talk) { Letters::takeOff(talk, carrier); });
  readUntil([&] { return top() == "Gen2PartyMenu"; });
  EXPECT_FALSE(carrier->item);
  EXPECT_TRUE(save().get("mail")["party"][2].isNone());
  ASSERT_EQ(save().get("mail")["box"].table()->length(), 1u);

  Dialogue::start(*game, Letters::mailbox);
  ASSERT_EQ(top(), "Gen2Shelf");
  choose(0);
  choose(2);  // GIVE
  readUntil([&] { return Dez::at(party, 1)->item.has_value(); });
  EXPECT_EQ(save().get("mail")["party"][1]["text"], "A\nB");
  // The letter is moved out of the box, not copied, or it could be given out again and again.
  EXPECT_EQ(save().get("mail")["box"].table()->length(), 0u);
}

TEST_F(RareEventsTest, AContestUpToItsPrizes) {
  play();
  member("DEZ_005", 20);
  Roaming::release(*game, save());
  // All three roamers are put where the contest is held, so that a meeting with one would be
  // possible if the contest did not rule it out.
  for (int slot = 1; slot <= 3; ++slot) save().get("roamers")[slot].table()->set("map", "PARK");
  stand("PARK", 12, 11, "right");
  talk();
  ASSERT_TRUE(Contest::running(save()));
  for (int fights = 0; fights < 40 && save().get("contest")["dez"].isNone(); ++fights) {
    for (const auto& [i, slot] : *save().get("roamers").table()) slot.table()->set("map", "PARK");
    // Goes left to column 8 and then up to row 8. From 12, 11 that is four steps and three steps,
    // within the ten allowed.
    for (int way = 0; way < 10 && world().player->cellY > 8; ++way) walk(world().player->cellX > 8 ? "left" : "up");
    intoAFight();
    EXPECT_FALSE(fight()->battle->roaming);
    while (fight() && fight()->phase != "end") {
      // Index 3 of the battle menu throws a ball. From an index below 3 the way is down, from 4 it
      // is left, and outside the menu A reads on.
      if (fight()->phase != "menu")
        press("a", 6);
      else if (fight()->menuIndex != 3)
        press(fight()->menuIndex < 3 ? "down" : "left");
      else
        press("a", 6);
    }
    readUntil([&] { return free() || !Contest::running(save()); });
    if (!Contest::running(save())) break;  // he has thrown all balls
  }
  ASSERT_FALSE(save().get("contest")["dez"].isNone());
  EXPECT_LT(save().get("contest")["balls"].whole(), 20);
  // A catch waits in the contest table and joins the party when the contest is over.
  EXPECT_EQ(save().child("party").length(), 1u);
  const std::string species = Dez::from(save().get("contest")["dez"])->species;
  // Held by reference, because the same table is put back into the save for the second round.
  const Ref<Table> contest = save().get("contest").table();
  contest->set("steps", 1);  // the twenty minutes are over
  readUntil([&] { return free() && !Contest::running(save()); });
  ASSERT_EQ(save().child("party").length(), 2u);
  EXPECT_EQ(Dez::at(save().child("party"), 2)->species, species);
  const int place = int(world().vm->result);
  // The sum must be 1 for a place above 0 and 0 without a place, so exactly one prize is given.
  EXPECT_EQ(has("SUN_STONE") + has("EVERSTONE") + has("BERRY"), place > 0) << place;

  // Once more, with the best catch of all and a full PACK.
  creatures::Bag::remove(save(), "SUN_STONE", 1);
  // Every other item of this pocket is added, which leaves no room for the prize.
  for (const auto& [id, item] : *game->data->get("items").table())
    if (item["pocket"] == "ITEM" && id != "SUN_STONE") creatures::Bag::add(save(), id.text(), 1, game->data);
  // Level 100 is there to win the first prize, which the checks below expect to be a SUN_STONE.
  Dez::from(contest->get("dez"))->level = 100;
  contest->set("steps", 1);
  // Putting the table back is what makes the contest run again. Its steps are already at 1, so it
  // ends at once.
  save().set("contest", contest);
  readUntil([&] { return free() && !Contest::running(save()); });
  EXPECT_EQ(has("SUN_STONE"), 0);
  // A prize that does not fit goes to the items in the PC and is not lost.
  EXPECT_EQ(save().get("pcItems")["SUN_STONE"], 1);
}

TEST_F(RareEventsTest, ARoamerFleesAndKeepsItsWounds) {
  play();
  member("DEZ_005", 30);
  Roaming::release(*game, save());
  Table& slot = *save().get("roamers")[1].table();
  // With the other two slots empty, a roaming battle can be with the first one alone.
  save().child("roamers").set(2, {});
  save().child("roamers").set(3, {});
  int before = 0;
  for (int meeting = 0; meeting < 2; ++meeting) {
    stand("LANE", 16, 8);
    slot.set("map", "LANE");
    // The grass also holds ordinary creatures. Those fights are played to their end and the search
    // goes on.
    while (!fight() || !fight()->battle->roaming) {
      intoAFight();
      if (!fight()->battle->roaming) readUntil([&] { return free(); });
    }
    const Ref<Dez> beast = fight()->battle->enemy;
    // The first meeting finds it unhurt, the second with the hit points that were left after the
    // first.
    EXPECT_EQ(beast->hpLeft(), meeting ? before : beast->maxHp);
    Dez& own = *fight()->battle->player;
    own.hp = own.maxHp;
    own.stats->speed = 999;  // one hit, before it flees
    own.move(1)->id = "TACKLE";
    own.move(1)->pp = 20;
    readUntil([&] { return free(); });
    EXPECT_LT(beast->hpLeft(), beast->maxHp);
    // The wounds are written back to the slot, from which the next meeting makes the creature
    // again.
    EXPECT_EQ(slot.get("hp"), beast->hpLeft());
    before = beast->hpLeft();
  }
  EXPECT_TRUE(Roaming::creature(*game, save(), 1));
}

// The machine's clock may jump anywhere.
TEST_F(RareEventsTest, AClockThatJumpsTakesNothing) {
  play();
  member("DEZ_005", 30);
  Dez& dez = *Dez::at(save().child("party"), 1);
  auto today = [&] { return save().get("daily")["of_the_test"].truthy(); };
  const Clock::Now start = Clock::now(*game);
  // The rows build on each other: day counts from the start of the test, and kivrus is the value
  // after all jumps so far.
  struct Jump {
    int64_t seconds;
    bool stays;  // whether things that last a day remain
    int kivrus, day;
  };
  // Going back takes nothing away. A day forward turns 0x34 into 0x33, and forty years forward
  // bring the last digit to 0 and not below, with the first digit kept.
  for (const Jump& jump : {Jump{-3 * DAY, true, 0x34, -3},
                           {60, true, 0x34, -3},
                           {DAY, false, 0x33, -2},
                           {-40 * 365 * DAY, true, 0x33, -2 - 40 * 365},  // as with an empty battery
                           {40 * 365 * DAY, false, 0x30, -2}}) {
    SCOPED_TRACE(jump.seconds);
    // The mark is set again only if the jump before removed it, so that each row has something to
    // lose or to keep.
    if (!today()) save().child("daily").set("of_the_test", true);
    if (dez.kivrus == 0) dez.kivrus = 0x34;
    later(jump.seconds);
    EXPECT_EQ(today(), jump.stays);
    EXPECT_EQ(dez.kivrus, jump.kivrus);
    // In C++ the remainder of a negative number is negative. Start day 0 and jump -3 give -3, then
    // 4 after adding 7, and the last remainder keeps other sums below 7.
    EXPECT_EQ(Clock::now(*game).day, ((start.day + jump.day) % 7 + 7) % 7);
    EXPECT_TRUE(free());
  }
}

// First comes the message about the step, then the event of the cell.
TEST_F(RareEventsTest, NoSceneIsPassedOverForARepelThatEnds) {
  play();
  // One step is left, so the step into the event's cell is also the one that ends the repel.
  save().set("repelSteps", 1);
  stand("YARD", 22, 10, "right");
  bench.input->sourcePress("right", "test");
  // The button is held until the first box is on the stack, at most 60 frames, and let go before
  // the box is read.
  for (int i = 0; i < 60 && !game->stack->top(); ++i) frames(1);
  bench.input->sourceRelease("right", "test");
  ASSERT_EQ(save().get("repelSteps"), 0);
  // The creature comes from the event of the cell, so the party grows only if the event still runs
  // after the message.
  readUntil([&] { return save().child("party").length() == 1; });
}

TEST_F(RareEventsTest, AnEggHatchesOnTheStepThatEndsARepel) {
  play();
  member("DEZ_005", 10);
  const Ref<Dez> egg = Eggs::make(*game, "DEZ_010");
  // The egg has one count left and the step counter stands one short of 256, so a single step is
  // due to hatch it and to end the repel.
  egg->happiness = 1;
  save().child("party").append(egg);
  save().set("repelSteps", 1);
  save().set("steps", 255);
  stand("YARD", 12, 9, "right");
  bench.input->sourcePress("right", "test");
  for (int i = 0; i < 60 && !game->stack->top(); ++i) frames(1);
  bench.input->sourceRelease("right", "test");
  readUntil([&] { return !egg->isEgg; });
}

// This edition's cartridge checks only the open box.
TEST_F(RareEventsTest, WhoseNumberIsLucky) {
  play();
  member("DEZ_005", 10);
  const Ref<Dez> stored = Dez::make(*game, "DEZ_010", 5);
  stored->otId = 12345;
  // The match lies in box 2, so it is found only by an edition that looks beyond the open box.
  save().child("boxes").set(2, list({Value(stored)}));
  save().child("daily").set("luckyNumber", 12345);
  game->data->get("gen2Scripts").table()->set("test.lucky", list({list({"special", "lucky_number"})}));
  // The edition that gives nothing comes first, because the ball from the other one would stay in
  // the bag and spoil a count of 0.
  for (const char* edition : {"ostrel", "nevrin"}) {
    bench.versions.set(edition);
    world().vm->start("test.lucky");
    readUntil([&] { return free(); });
    EXPECT_EQ(has("MASTER_BALL"), std::string_view(edition) == "nevrin") << edition;
  }
}

// What a battle changes on a creature for a while is not saved, and its own values are.
TEST_F(RareEventsTest, ASaveInAFightKeepsEverybodysOwnShape) {
  play();
  member("DEZ_005", 30);
  game->data->get("gen2Scripts").table()->set("test.fight", list({list({"start_battle", "wild", "DEZ_010", 5})}));
  ASSERT_TRUE(world().vm->start("test.fight"));
  readUntil([&] { return fight() && fight()->phase == "menu"; });
  Battle& battle = *fight()->battle;
  // Both values are taken before TRANSFORM, which replaces them on the fighting creature.
  const std::string first = battle.player->move(1)->id;
  const int attack = battle.player->stats->attack;
  useMove(battle, *battle.player, *battle.enemy, "TRANSFORM");
  ASSERT_EQ(battle.player->species, "DEZ_010");
  battle.player->hp = 7;
  // ownMoves() reaches the list that TRANSFORM put aside, while move(1) on the creature gives the
  // copied one.
  MoveEntry& own = *Dez::ownMoves(*battle.player)->get(1).as<MoveEntry>();
  own.pp = 0;
  EXPECT_TRUE(ItemEffects::usePpItem(*game, "ELIXIR", *battle.player, {}).used);
  // The item fills the creature's own move from 0 to 10 and leaves the copied move at its 5.
  EXPECT_EQ(own.pp, 10);
  EXPECT_EQ(battle.player->move(1)->pp, 5);
  ASSERT_TRUE(game->writeSave());
  // Writing the save must not turn the creature back in the middle of the fight.
  EXPECT_EQ(battle.player->species, "DEZ_010");
  // Read back from what was written, so the checks see the file and not the living creature.
  const Value stored = saves->load().record->get("party")[1];
  EXPECT_EQ(stored["species"], "DEZ_005");
  EXPECT_EQ(stored["moves"][1]["id"], first);
  EXPECT_EQ(stored["stats"]["attack"], attack);
  EXPECT_EQ(stored["hp"], 7);

  // Lives outside the callback, since the dialogue goes on over many frames and writes its answer
  // later.
  std::optional<int> forgotten;
  battle.player->volatiles->preTransform->moves->set(1, Dez::newMove(game->data, "CUT"));  // a move that cannot be forgotten
  Dialogue::start(*game, [&](Dialogue& talk) { forgotten = LearnMove::whichToForget(talk, battle.player, "POUND"); });
  readUntil([&] { return top() == "Gen2MoveDeleter"; });
  press("a", 6);
  EXPECT_FALSE(forgotten);
  // A refused move opens the same list again, so the player can choose another one.
  readUntil([&] { return top() == "Gen2MoveDeleter"; });
  press("down", 2);
  press("a", 6);
  EXPECT_EQ(forgotten, 2);
}

// An egg is neither shown nor entered as a champion. The script then leaves its own world.
TEST_F(RareEventsTest, TheHallOfFameEndsTheStory) {
  open();
  play();
  member("DEZ_005", 50);
  game->data->get("gen2Scripts").table()->set("test.end", list({list({"give_egg", "DEZ_010"}), list({"record_hall_of_fame"})}));
  ASSERT_TRUE(world().vm->start("test.end"));
  EXPECT_EQ(Dez::displayName(Dez::at(save().child("party"), 2).get()), "EGG");
  // Each round also draws, so that the pictures of the ending are gone through as well as its
  // logic.
  for (int i = 0; i < 2000 && game->phase != "boot"; ++i) {
    press("a", 6);
    game->draw();
  }
  EXPECT_EQ(top(), "Gen2TitleState");
  // Going on from the stored record shows that the entry was saved before the title came.
  game->continueGame(saves->load().record);
  rest();
  ASSERT_EQ(save().child("party").length(), 2u);
  // Two are in the party and one is in the entry, which means that the egg was left out.
  ASSERT_EQ(save().get("hallOfFame")[1].table()->length(), 1u);
  EXPECT_EQ(save().get("hallOfFame")[1][1]["species"], "DEZ_005");
}

TEST_F(RareEventsTest, NobodyTeachesAnEgg) {
  play();
  member("DEZ_005", 50);
  save().child("party").append(Eggs::make(*game, "DEZ_005"));
  // The move comes from the species' own list, and the egg is of that species, so a refusal can be
  // due to the egg alone.
  const Value machine = "TM_OF_THE_TEST", learns = game->data->get("kivvet")["DEZ_005"]["tmhm"][1];
  game->data->get("items").table()->set(machine, table({{"teaches", learns}}));
  const Ref<Dez> egg = Dez::at(save().child("party"), 2);
  const int moves = egg->moveCount();
  game->useFieldItem("TM_OF_THE_TEST");
  ASSERT_EQ(top(), "Gen2PartyMenu");
  press("down", 2);
  readUntil([&] { return free(); });
  EXPECT_EQ(egg->moveCount(), moves);
}

// Hours of play contain a thousand battles: each has to be freed completely.
TEST_F(RareEventsTest, NothingStaysOfAFight) {
  for (bool pictures : {false, true}) {
    if (pictures) open();
    play();
    member("DEZ_005", 50);
    creatures::Bag::add(save(), "MASTER_BALL", 9, game->data);
    for (const Value row : {list({"start_battle", "wild", "DEZ_010", 5}), list({"start_battle", "trainer", "YOUNGSTER", 1}),
                            list({"start_battle", "trainer", "CHAMPION", 1, "canlose"}), list({"start_battle", "wild", "DEZ_008", 90})}) {
      SCOPED_TRACE(std::string(row[2].text()) + (pictures ? " with pictures" : ""));
      // Healing is the first row, because the fights before may have left the party hurt or
      // beaten.
      game->data->get("gen2Scripts").table()->set("test.fight", list({list({"heal_party"}), row}));
      ASSERT_TRUE(world().vm->start("test.fight"));
      for (int i = 0; i < 200 && !fight(); ++i) frames(1);
      // Weak references do not keep the battle alive. They turn empty once the last owner lets go,
      // so two objects that hold each other would show up here.
      base::Weak<BattleState> state(fight());
      base::Weak<Battle> battle(fight()->battle);
      for (int i = 0; i < 6000 && !free(); ++i) {
        press("a", 4);
        if (pictures && i % 8 == 0) game->draw();
      }
      ASSERT_TRUE(free()) << top();
      // Lets the last frame's leftovers go before the references are looked at.
      frames(2);
      EXPECT_FALSE(state);
      EXPECT_FALSE(battle);
    }
  }
}

// As for a player who is ahead of the story, or with a faulty mod.
TEST_F(RareEventsTest, AFightWithoutFightersEnds) {
  play();
  auto start = [&](const Ref<Table>& row) {
    // The flag in the second row tells whether the script went on after the fight or was given up.
    game->data->get("gen2Scripts").table()->set("test.fight", list({row, list({"set_flag", "EVENT_OF_THE_TEST"})}));
    ASSERT_TRUE(world().vm->start("test.fight"));
    readUntil([&] { return free(); });
  };
  start(list({"start_battle", "trainer", "YOUNGSTER", 1}));
  // Without a creature of the player's own the script stops at the fight.
  EXPECT_FALSE(world().has("EVENT_OF_THE_TEST"));

  member("DEZ_005", 5);
  // Gives the trainer a species that does not exist. The player can fight now, so the script must
  // go on to its next row.
  for (const auto& [place, row] : *game->data->get("gen2Trainers")["YOUNGSTER"]["parties"][1]["party"].table())
    row.table()->set("species", "DEZ_999");
  start(list({"start_battle", "trainer", "YOUNGSTER", 1}));
  EXPECT_TRUE(world().has("EVENT_OF_THE_TEST"));
}

TEST_F(RareEventsTest, KindsOfFightsHaveNumbersAndNames) {
  play();
  auto start = [&](const Ref<Table>& row) {
    game->data->get("gen2Scripts").table()->set("test.fight", list({row}));
    ASSERT_TRUE(world().vm->start("test.fight"));
    readUntil([&] { return fight() && fight()->phase == "menu"; });
  };
  // A kind may be given by number or by name, and both must lead to the same fight.
  for (const Value& type : {Value(7), Value("ForceShiny")}) {
    play();
    member("DEZ_005", 50);
    start(list({"start_battle", "wild", "DEZ_010", 5, type}));
    EXPECT_TRUE(fight()->battle->enemy->shiny) << toText(type);
  }
  for (const Value& type : {Value("1"), Value("CANLOSE")}) {
    play();
    // Level 2 is sure to lose against the champion, and with this kind of fight the loss must cost
    // no money.
    member("DEZ_005", 2);
    save().child("player").set("money", 1000);
    start(list({"start_battle", "trainer", "CHAMPION", 1, type}));
    readUntil([&] { return free(); });
    EXPECT_EQ(save().get("player")["money"], 1000) << toText(type);
  }
}

TEST_F(RareEventsTest, KeysAndChordsChangeTheView) {
  open();
  play();
  save().set("registeredItem", "BICYCLE");
  creatures::Bag::add(save(), "BICYCLE", 1, game->data);
  stand("YARD", 12, 10);
  auto pad = [&](std::string_view button, bool down) {
    game->handle(host::Event::pad(button, down));
    frames(2);
  };
  auto view = [&](const char* option) { return game->options->get(option); };
  const Value tilt = view("tilt"), zoom = view("zoom"), color = view("color");
  // SELECT stays down during both chords. Letting it go afterwards must not count as a press of
  // its own, which would use the registered item.
  pad("back", true);  // SELECT and B, SELECT and A
  for (const char* button : {"b", "a"}) {
    pad(button, true);
    pad(button, false);
  }
  pad("back", false);
  EXPECT_NE(view("tilt"), tilt);
  EXPECT_NE(view("color"), color);
  EXPECT_EQ(world().playerState, "walk");  // and the player is not on a bicycle
  game->draw();
  // SELECT alone, pressed and released, does use the registered item.
  pad("back", true);
  pad("back", false);
  EXPECT_EQ(world().playerState, "bike");
  game->handle(host::Event::wheel(+1));
  EXPECT_NE(view("zoom"), zoom);
  press("start");
  game->draw();
  const Value there = view("zoom");
  game->handle(host::Event::wheel(-1));  // a menu does not zoom
  EXPECT_EQ(view("zoom"), there);
  // The key zooms even while the menu is open, unlike the wheel.
  key("4");
  EXPECT_NE(view("zoom"), there);
  game->draw();
}

}  // namespace
}  // namespace gen2
