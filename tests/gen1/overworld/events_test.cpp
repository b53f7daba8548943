/*
 * Plays what can happen on a map, from talk and trainers to poison, the safari and field moves, by
 * buttons and steps alone where possible. Village gives Stage its rows and two maps; a test enters
 * a map, walks or presses, and compares what read() collects from the texts. Random values are
 * queued before the step that draws them, so their order has to match the order of the draws.
 * battle() waits for a battle and end() finishes it without a fight. Many tests close with a walk,
 * because a script or lock left behind would hold the player.
 */
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_trainers.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/overworld/stage.hpp"
#include "gen1/scripts/victories.hpp"
#include "gen1/session/item_actions.hpp"

namespace gen1 {
namespace {

using base::list;
using base::table;
using base::Value;

struct Village : Stage {
  Village()
      : Stage(R"(return {
          kivvet = { MOSS = { name = "MOSS", types = { "GRASS" }, learnset = { { level = 1, move = "TACKLE" } }, growthRate = "GROWTH_MEDIUM_FAST",
                              baseStats = { hp = 50, attack = 50, defense = 50, speed = 50, special = 50 }, catchRate = 100, baseExp = 60 } },
          moves = { TACKLE = { id = "TACKLE", name = "TACKLE", type = "NORMAL", power = 35, accuracy = 95, pp = 35 } },
          items = { POTION = { name = "POTION" }, TM_X = { name = "TM34" } },
          trainers = { OPP_BOY = { id = "OPP_BOY", name = "BOY", baseMoney = 10, parties = { { { species = "MOSS", level = 3 } } } },
                       OPP_LEADER1 = { id = "OPP_LEADER1", name = "MOLE", baseMoney = 10, parties = { { { species = "MOSS", level = 3 } } } } },
          text = { _Hello = "Hello,\n{PLAYER}!", _Sign = "Nookton", _Battle = "Fight!", _Won = "Oh no!", _After = "You again.",
                   _Town3GymLeader1WaitTakeThisText = "Wait!", _Town3GymLeader1ReceivedTm34Text = "Got {RAM:wStringBuffer}!",
                   _Town3GymLeader1Tm34ExplanationText = "It digs." },
          text_pointers = { YARD = { TEXT_BOY = { text = "_Hello" }, TEXT_SIGN = { text = "_Sign" }, TEXT_TRAINER = { text = "_After" } } },
          trainer_headers = { YARD = { [2] = { range = 4, battle = "_Battle", won = "_Won", after = "_After", event = "EVENT_BEAT_BOY" } } } })") {
    // Rows of cells, divided by spaces; c is a counter at 3,2, between BOY and whoever stands at
    // 3,1. TRAINER looks left along the top row and sees four cells far. He is the second object,
    // which is why his header has the number 2.
    map("YARD", "........ ........ ...c.... ........",
        {{"signs", list({table({{"x", 6}, {"y", 3}, {"text", "TEXT_SIGN"}})})},
         {"hiddenItems", list({table({{"x", 0}, {"y", 3}, {"item", "POTION"}})})},
         {"objects", list({table({{"name", "BOY"}, {"x", 3}, {"y", 3}, {"facing", "left"}, {"text", "TEXT_BOY"}}),
                           table({{"name", "TRAINER"},
                                  {"x", 7},
                                  {"y", 0},
                                  {"facing", "left"},
                                  {"text", "TEXT_TRAINER"},
                                  {"trainerClass", "OPP_BOY"},
                                  {"party", 1}}),
                           table({{"name", "POT"}, {"x", 2}, {"y", 3}, {"item", "POTION"}})})}});
    map("HOME", ".... ....");
    game->save->set("money", 100);
    // Where a lost battle or TELEPORT takes the player.
    game->save->set("lastHeal", table({{"map", "HOME"}, {"x", 2}, {"y", 1}}));
  }
  // The creature returned is the one in the party, so a test can change its hp later. 20 is its
  // maximum at level 5.
  Ref<Creature> join(int hp = 20) {
    chance.add({8, 8, 8, 8});
    Ref<Creature> creature = Kivvet::make(game->data, "MOSS", 5, chance);
    creature->hp = hp;
    game->save->child("party").append(creature);
    return creature;
  }

  // Steps only until a battle is on top, so calling it again during the battle changes nothing. It
  // gives null when none comes within 400 steps.
  BattleState* battle() {
    for (int i = 0; i < 400 && !game->stack->top()->isBattle; ++i) steps(1);
    return dynamic_cast<BattleState*>(game->stack->top().get());
  }
  // The end of a battle, as its screen leaves the stack.
  void end(const std::string& result) {
    // The reference keeps the battle alive after it has left the stack, since onFinish is still to
    // be called on it.
    Ref<BattleState> over(battle());
    ASSERT_TRUE(over);
    core::leave(*game->stack, over.get());
    // A lost battle leaves the picture dark, and what follows asks for that; it is reset so that
    // it does not reach the next battle.
    game->blackoutFaded = result == "lose";
    over->onFinish(result, *over);
    game->blackoutFaded = false;
  }
};

TEST(Events, APressTalksReadsAndFinds) {
  Village s;
  s.enter("YARD", 3, 1, "down");
  s.press("a");
  EXPECT_EQ(s.world->npcByName("BOY")->facing, "up") << "across the counter";
  EXPECT_EQ(s.read(), "Hello, ANA!");
  EXPECT_EQ(s.world->npcByName("BOY")->facing, "left") << "as he stood before";

  s.enter("YARD", 6, 2, "down");
  s.press("a");
  EXPECT_EQ(s.read(), "Nookton");

  s.enter("YARD", 2, 2, "down");
  // With no room the item has to stay on the map, or it would be lost.
  s.game->data->child("constants").set("bagSize", 0);
  s.press("a");
  EXPECT_EQ(s.read(), "ANA found POTION! / But there is no room for it!");
  EXPECT_TRUE(s.world->npcByName("POT"));
  s.game->data->child("constants").set("bagSize", 20);
  s.press("a");
  EXPECT_EQ(s.read(), "ANA found POTION!");
  EXPECT_FALSE(s.world->npcByName("POT"));
  s.enter("YARD", 0, 2, "down");
  s.press("a");
  EXPECT_EQ(s.read(), "ANA found POTION!");
  // One from POT and one from the hidden place.
  EXPECT_EQ(s.game->save->get("inventory")["POTION"], 2);
  s.press("a");
  EXPECT_EQ(s.words(), "") << "once is enough";
  // The last press found nothing, and it must not have locked the player either.
  s.walk("right");
  EXPECT_EQ(s.cell(), std::pair(1, 2));
}

TEST(Events, ATrainerSeesWalksUpAndIsBeatenOnce) {
  Village s;
  s.join();
  s.enter("YARD", 2, 1, "up");
  s.walk("up");
  EXPECT_FALSE(s.world->emote) << "five cells are too far";
  // From 2,0 to 3,0: four cells from the trainer at 7,0, which is just within his range. A cell
  // takes 16 steps, so 20 are enough for one.
  s.hold("right", 20);
  ASSERT_TRUE(s.world->emote);
  EXPECT_EQ(s.world->emote->object->name(), "TRAINER");
  EXPECT_TRUE(s.world->engaging.truthy());
  // 60 steps for the sign above his head, then three cells of 16 from x = 7 to 4, next to the
  // player, and one step more.
  s.steps(60 + 3 * 16 + 1);
  EXPECT_EQ(s.world->npcByName("TRAINER")->cellX, 4);
  s.chance.add({8, 8, 8, 8});
  EXPECT_EQ(s.read(), "Fight!");
  ASSERT_TRUE(s.battle());
  EXPECT_EQ(s.battle()->checkpointOrigin["kind"], "trainer_encounter");
  s.end("win");
  EXPECT_EQ(s.read(), "Oh no!");
  EXPECT_TRUE(s.game->save->get("flags")["EVENT_BEAT_BOY"].truthy());
  // The key is made of the map and his place in the list of objects.
  EXPECT_TRUE(s.game->save->get("defeatedTrainers")["YARD_obj_2"].truthy());
  EXPECT_TRUE(s.world->engaging.isNone());
  s.press("a");
  EXPECT_EQ(s.read(), "You again.");
  // In his sight once more, at the same four cells, but already beaten.
  s.enter("YARD", 3, 1, "up");
  s.walk("up");
  EXPECT_FALSE(s.world->emote);
}

// A battle that a checkpoint restores ends as the original would have.
TEST(Events, ARestoredBattleGoesOnWhereItWas) {
  Village s;
  s.join();
  // Right beside him, so the battle begins by talking and nobody has to walk up.
  s.enter("YARD", 6, 0, "right");
  s.chance.add({8, 8, 8, 8, 8, 8, 8, 8});
  s.press("a");
  EXPECT_EQ(s.read(), "Fight!");
  ASSERT_TRUE(s.battle());
  // The copy has to be made before the stack is cleared, as the battle and its table may go with
  // it.
  const Value origin = base::deepCopy(s.battle()->checkpointOrigin);
  s.game->stack->clear();
  s.enter("YARD", 6, 0, "right");
  Ref<BattleState> again = newTrainer(*s.game, "OPP_BOY", 1);
  // For somebody who is not on the map there is nothing to go on with, and the answer is false.
  EXPECT_FALSE(s.world->restoreBattleContinuation(again, table({{"kind", "trainer_encounter"}, {"npcId", "TEXT_GONE"}})));
  ASSERT_TRUE(s.world->restoreBattleContinuation(again, origin));
  // The battle was never put on the stack; its end alone has to bring the text, the flag and the
  // player's freedom.
  again->onFinish("win", *again);
  EXPECT_EQ(s.read(), "Oh no!");
  EXPECT_TRUE(s.game->save->get("flags")["EVENT_BEAT_BOY"].truthy());
  s.walk("left");
  EXPECT_EQ(s.cell(), std::pair(5, 0));
}

// The same for a battle that began with a step or an item: there is no talk whose end it would have to wait for.
TEST(Events, ARestoredSceneLetsThePlayerGo) {
  // Static, so the rows stay valid however long the runner needs them.
  static constexpr ScriptRow ROWS[] = {{"static_battle", "MOSS", 3, "EVENT_ROAD_FREE"}};
  Village s;
  s.join();
  // Four values for the battle of the script and four for the one made by hand.
  s.chance.add({8, 8, 8, 8, 8, 8, 8, 8});
  s.enter("YARD", 4, 2, "left");
  s.world->runner->run(ROWS);
  ASSERT_TRUE(s.battle());
  const Value origin = base::deepCopy(s.battle()->checkpointOrigin);
  s.game->stack->clear();
  s.enter("YARD", 4, 2, "left");
  Ref<BattleState> again = newWild(*s.game, "MOSS", 3);
  ASSERT_TRUE(s.world->restoreBattleContinuation(again, origin));
  // Running away ends the scene as well, and the flag is set all the same.
  again->onFinish("run", *again);
  EXPECT_TRUE(s.game->save->get("flags")["EVENT_ROAD_FREE"].truthy());
  s.walk("right");
  EXPECT_EQ(s.cell(), std::pair(5, 2));
}

TEST(Events, SomebodyBetweenHidesThePlayer) {
  Village s;
  s.join();
  s.enter("YARD", 4, 1, "up");
  // The player will stand at 4,0, three cells from the trainer and within his range, so only BOY
  // at 5,0 can prevent the meeting.
  s.world->npcByName("BOY")->place(5, 0);
  s.walk("up");
  EXPECT_FALSE(s.world->emote);
}

TEST(Events, ALostBattleEndsAtHomeWithHalfTheMoney) {
  Village s;
  Ref<Creature> creature = s.join();
  s.enter("YARD", 4, 1, "up");
  s.walk("up");
  // 60 steps for the sign and 32 for the two cells from x = 7 to 5 make 92.
  s.steps(100);
  s.chance.add({8, 8, 8, 8});
  s.read();
  creature->hp = 0;
  s.end("lose");
  // Time for the way home.
  s.steps(60);
  EXPECT_EQ(s.where(), "HOME 2,1 down");
  EXPECT_EQ(s.game->save->get("money"), 50);
  EXPECT_EQ(creature->hp, creature->stats->hp);
  // He was not beaten and can be fought again.
  EXPECT_FALSE(s.game->save->get("flags")["EVENT_BEAT_BOY"].truthy());
  s.walk("left");
  EXPECT_EQ(s.cell(), std::pair(1, 1)) << "and the player can go";
}

TEST(Events, ALeaderHandsOverTheMachineWhenThereIsRoom) {
  Village s;
  const Victory& victory = *Victories::find(classes::OPP_LEADER1, 1);
  s.enter("YARD", 0, 0);
  // The first offer fails for lack of room: the flag stays unset, so the machine can still be had,
  // yet the callback is called and the scene goes on.
  s.game->data->child("constants").set("bagSize", 0);
  int done = 0;
  s.world->offerGymTm(victory, [&] { ++done; });
  EXPECT_EQ(s.read(), "Wait!");
  EXPECT_FALSE(s.game->save->get("flags")[victory.gotFlag].truthy());
  s.game->data->child("constants").set("bagSize", 20);
  s.world->offerGymTm(victory, [&] { ++done; });
  // The name in the second text is that of the item just given.
  EXPECT_EQ(s.read(), "Wait! / Got TM34! / It digs.");
  EXPECT_TRUE(s.game->save->get("flags")[victory.gotFlag].truthy());
  EXPECT_EQ(done, 2);
}

TEST(Events, WildOnesComeByTheRunningTotal) {
  Village s;
  s.map("FIELD", "\"\"\"\"\"\"\"\" \"\"\"\"\"\"\"\"");
  // The first draw has to be below the rate of 25. The second picks the first slot whose chance is
  // greater: up to 99 the one of level 3, from 100 the one of level 7.
  s.game->data->child("encounters")
      .set("FIELD", table({{"grass", table({{"rate", 25},
                                            {"slots", list({table({{"chance", 100}, {"species", "MOSS"}, {"level", 3}}),
                                                            table({{"chance", 256}, {"species", "MOSS"}, {"level", 7}})})}})}}));
  s.enter("FIELD", 0, 0, "right");
  s.walk("right");  // without a party there is no random draw
  s.join();
  // 25 is not below 25, so no second value is drawn.
  s.chance.add({25});
  s.walk("right");
  EXPECT_FALSE(s.world->transitioning);
  s.game->save->set("repelSteps", 3);
  // 24 brings an encounter and 99 the slot of level 3, which is below the level 5 of the party and
  // is kept off by the repellent.
  s.chance.add({24, 99});
  s.walk("right");
  EXPECT_EQ(s.game->stack->top(), s.world) << "a weak one keeps away";
  // Level 7 is not held back. The four eights are for the creature that is then made.
  s.chance.add({24, 100, 8, 8, 8, 8});
  s.walk("right");
  ASSERT_TRUE(s.battle());
  EXPECT_EQ(s.battle()->enemy->dez->level, 7);
  EXPECT_EQ(s.battle()->checkpointOrigin["kind"], "wild_encounter");
  s.end("run");
  // Too high for an encounter. This is the third step since the repellent was set, so it ends
  // here.
  s.chance.add({200});
  s.walk("right");
  s.steps(1);
  EXPECT_EQ(s.read(), "Wild creatures come near again.");
  // No value is left, so nothing was drawn less often than expected.
  EXPECT_EQ(s.chance.left(), 0u);
}

TEST(Events, PoisonBitesEveryFourthStep) {
  Village s;
  Ref<Creature> creature = s.join(2);
  creature->status = "PSN";
  s.map("LANE", ".............. ..............");
  s.enter("LANE", 0, 0, "right");
  // Three steps do nothing. The fourth takes one of the 2 hp and the eighth the other; as nobody
  // else is in the party, the player blacks out.
  s.walk("right", 3);
  EXPECT_EQ(creature->hp, 2);
  s.walk("right");
  EXPECT_EQ(creature->hp, 1);
  s.walk("right", 4);
  EXPECT_EQ(s.read(), "MOSS fainted! / ANA is out of useable KIVVET! / ANA blacked out!");
  s.steps(60);
  EXPECT_EQ(s.world->map->id, "HOME");
  EXPECT_EQ(creature->hp, creature->stats->hp);
}

TEST(Events, TheSafariEndsAtTheGate) {
  Village s;
  s.map(std::string(maps::SAFARI_ZONE_CENTER), "...... ......");
  s.map(std::string(maps::SAFARI_ZONE_GATE), "...... ...... ...... ......",
        {{"warps", list({table({{"x", 3}, {"y", 3}, {"destMap", "YARD"}, {"destWarp", 1}}),
                         table({{"x", 2}, {"y", 0}, {"destMap", "YARD"}, {"destWarp", 1}})})}});
  s.game->save->set("safari", table({{"balls", 3}, {"steps", 2}}));
  s.game->save->set("safariNags", 1);
  s.enter(maps::SAFARI_ZONE_CENTER, 0, 0, "right");
  s.walk("right");
  EXPECT_EQ(s.game->save->get("safari")["steps"], 1);
  // The second and last step of the safari brings the announcement, and the way to the gate
  // follows its text.
  s.walk("right");
  EXPECT_NE(s.read(), "");
  s.steps(33);
  EXPECT_EQ(s.world->map->id, maps::SAFARI_ZONE_GATE);
  EXPECT_EQ(s.cell(), std::pair(2, 0));
  EXPECT_TRUE(s.game->save->get("safari").isNone());
}

// The safari game ends with any way out of the zone.
TEST(Events, NobodyTakesTheSafariAlong) {
  Village s;
  Ref<Creature> creature = s.join();
  s.map(std::string(maps::SAFARI_ZONE_CENTER), "...... ......", {{"outdoor", true}});
  // 200 steps are left, so only leaving the zone can end the game here.
  s.game->save->set("safari", table({{"balls", 3}, {"steps", 200}}));
  s.enter(maps::SAFARI_ZONE_CENTER, 0, 0, "right");
  EXPECT_EQ(s.game->useFieldMove("TELEPORT", creature), "");
  s.steps(100);
  EXPECT_EQ(s.world->map->id, "HOME");
  EXPECT_TRUE(s.game->save->get("safari").isNone());
}

// Whatever a mod's hook does, the player can walk on.
TEST(Events, AFailingHookHarmsNobody) {
  Village s;
  int talks = 0;
  // Counts before it throws, so the count at the end shows that the hooks were really called.
  auto fails = base::function([&](base::Args) -> base::Results {
    ++talks;
    throw std::runtime_error("broken");
  });
  s.game->data->child("map_scripts")
      .set("YARD", list({table({{"modId", "m"},
                                {"scripts", table({{"onStep", fails}, {"onEnter", fails}, {"talk", table({{"TEXT_BOY", fails}})}})}})}));
  s.enter("YARD", 2, 2, "down");
  // The cell to the right is the counter, so the player stays; the step to the left then calls
  // onStep.
  s.walk("right");
  EXPECT_EQ(s.cell(), std::pair(2, 2)) << "the counter";
  s.walk("left");
  // Next to BOY and facing him, so the press reaches the talk hook.
  s.enter("YARD", 4, 3, "left");
  s.press("a");
  s.steps(3);
  s.walk("right");
  EXPECT_EQ(s.cell(), std::pair(5, 3));
  EXPECT_GE(talks, 3);
}

TEST(Events, FieldMovesAndItems) {
  Village s;
  s.map("LAKE", "......~~ ..t...~~", {{"outdoor", true}});
  auto learned = s.join();
  learned->moves->append(Kivvet::newMove(s.game->data, "SURF"));
  learned->moves->append(Kivvet::newMove(s.game->data, "CUT"));
  // A block is two by two cells, written row by row: "..t." has the tree at its lower left, which
  // is cell 2,1 of the map. Cutting replaces the whole block by the open one.
  const int tree = s.atlas.of("..t."), open = s.atlas.of("....");
  s.game->data->get("tilesets")["T"].table()->set("cutBlocks", table());
  s.game->data->get("tilesets")["T"]["cutBlocks"].table()->set(tree, open);
  // These cover CUT and SURF, which are used below; FLY needs another and is refused.
  for (const char* badge : {"R1_BADGE_2", "R1_BADGE_5"}) s.game->save->child("inventory").set(badge, 1);

  s.enter("LAKE", 1, 1, "right");
  EXPECT_EQ(s.game->useFieldMove("CUT", learned), "");
  s.steps(30);
  // The player can enter the cell of the tree only if the block was replaced.
  s.walk("right");
  EXPECT_EQ(s.cell(), std::pair(2, 1));
  EXPECT_EQ(s.game->useFieldMove("CUT", learned), "There isn't\nanything to cut!");
  EXPECT_EQ(s.game->useFieldMove("FLY", learned), "No! A new badge\nis required.");

  s.enter("LAKE", 1, 0, "right");
  EXPECT_EQ(s.game->fieldItems->useFieldItem("BICYCLE"), "");
  s.steps(1);
  // Four cells in 32 steps, from x = 1 to 5, twice as fast as on foot.
  s.hold("right", 32);
  EXPECT_EQ(s.cell(), std::pair(5, 0)) << "eight steps a cell";
  EXPECT_EQ(s.game->fieldItems->useFieldItem("OLD_ROD"), "");
  s.steps(70);
  EXPECT_EQ(s.read(), "Not even a nibble!");
  // Facing the water brings a question, which the second press answers with its first row.
  s.press("a");  // the cell with water
  s.read();
  s.press("a");
  s.steps(40);
  EXPECT_TRUE(s.world->player->surfing);
  EXPECT_EQ(s.where(), "LAKE 6,0 right");
  // Going onto the water ends the ride.
  EXPECT_FALSE(s.game->save->get("onBike").truthy());
  s.walk("left");
  EXPECT_FALSE(s.world->player->surfing);
  EXPECT_EQ(s.cell(), std::pair(5, 0));
}

// Hidden between the two maps, then on foot and free to walk.
TEST(Events, WhoeverSlipsAwayArrivesOnFoot) {
  Village s;
  s.map("LAWN", ".... ....", {{"outdoor", true}});
  s.game->save->set("lastHeal", table({{"map", "LAWN"}, {"x", 3}, {"y", 0}}));
  s.enter("LAWN", 1, 0, "right");
  EXPECT_EQ(s.game->fieldItems->useFieldItem("BICYCLE"), "");
  EXPECT_EQ(s.game->useFieldMove("TELEPORT", s.join()), "");
  // In the middle of the journey the player is hidden; 200 steps later the arrival is over and
  // both marks must be cleared, or he would stay unseen.
  s.steps(60);
  EXPECT_FALSE(s.world->flyHidden.isNone());
  s.steps(200);
  EXPECT_EQ(s.where(), "LAWN 3,0 down");
  EXPECT_FALSE(s.game->save->get("onBike").truthy());
  EXPECT_TRUE(s.world->flyHidden.isNone() && s.world->teleportOut.isNone());
  s.walk("left");
  EXPECT_EQ(s.cell(), std::pair(2, 0));
}

}  // namespace
}  // namespace gen1
