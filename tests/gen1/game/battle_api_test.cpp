// What mods can read of a battle, and which of their choices it accepts.
#include "gen1/game/battle_api.hpp"

#include <gtest/gtest.h>

#include "base/save_serializer.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/screens/screen.hpp"
#include "practice/imported.hpp"
#include "tests_support.hpp"

namespace gen1 {
namespace {

// The game is built from the bench and from chance, and api is made from that game, so the order
// of the members matters. Tests change the battle through the battle pointer or by submitting
// intents, and read the result back through api. With battle unset, api has no battle to show.
struct BattleApi : testing::Test {
  practice::Imported edition{"tobrin"};
  tests::Bench bench;
  SeededRandom chance{3};
  Ref<Game> game = make<Game>(core::Services{bench.runtime, bench.versions, bench.version, bench.cache, bench.persistence, bench.caches,
                                             bench.clock, chance, bench.pacing, *bench.input});
  std::shared_ptr<owner::BattleAPI> api = battleApiOf(*game);
  Ref<BattleState> battle;

  BattleApi() {
    // The imported tables must be in the game's data before the creature is made, since make and
    // newMove are given that data.
    for (const auto& [name, table] : *edition.data.tables()) game->data->set(name, table);
    registerScreens(*game);
    game->options->set("textSpeed", 1);
    // A generator of its own keeps the making of the creature from drawing on chance, which the
    // game uses.
    SeededRandom random(5);
    Ref<Creature> dez = Kivvet::make(game->data, "STARTER_FIRE", 30, random);
    // Both slots hold the same move and only the second is emptied, so slot 1 can be used, slot 2
    // fails for want of PP alone, and slot 3 lies beyond the list.
    dez->moves = list({Kivvet::newMove(game->data, "TACKLE"), Kivvet::newMove(game->data, "TACKLE")});
    dez->move(2)->pp = 0;
    game->save->child("party").append(dez);
    game->save->child("inventory").set("KIV_BALL", 3);
    game->save->child("inventory").set("POTION", 2);
  }
  void begin(const Ref<BattleState>& made) { game->stack->push(battle = made); }
  // Steps input and stack by hand, without the owner's frame loop, until the battle reaches the
  // phase. The limit of 9000 steps, 150 seconds at 60 a second, turns a phase that is not reached
  // into a failed assertion instead of an endless loop.
  void wait(BattlePhase phase) {
    for (int i = 0; i < 9000 && battle->phase != phase; ++i) {
      // Pressing on odd passes only leaves a step with the button up in between, so that texts see
      // a new press each time.
      if (i % 2) game->input->sourcePress("a", "test");
      game->input->step();
      game->stack->update(1 / 60.0);
      game->input->sourceRelease("a", "test");
    }
    ASSERT_EQ(battle->phase, phase);
  }
  // Takes a table written with single quotes, so {id=2, kind='back'} is decoded as return {id=2,
  // kind="back"}. A missing revision is filled in from a new snapshot, so a test that leaves it
  // out is not refused as stale. The result is the reason for the refusal, empty if the intent was
  // accepted.
  std::string submit(const char* fields) {
    std::string text = "return " + std::string(fields);
    std::ranges::replace(text, '\'', '"');
    const Ref<Table> intent = *SaveSerializer::decode(text);
    if (intent->get("revision").isNone()) intent->set("revision", api->snapshot()["revision"]);
    return api->submit(intent);
  }
};

TEST_F(BattleApi, TakesWhatAButtonCouldDoAndRefusesTheRestInItsOrder) {
  EXPECT_TRUE(api->snapshot().isNone());
  EXPECT_EQ(api->submit(7), "intent must be a table");
  // Zero, a negative, a fraction, a string, a number too large and a missing id. No battle has
  // begun yet, so these answers also show that the id is checked before the battle is looked for.
  for (const char* id : {"{id=0}", "{id=-1}", "{id=2.5}", "{id='3'}", "{id=1e300}", "{}"})
    EXPECT_EQ(submit(id), "intent id must be a positive integer");
  EXPECT_EQ(submit("{id=1, revision=1}"), "no battle");

  begin(newWild(*game, "STARTER_WATER", 5));
  // The revision moves on when a snapshot finds something different from the one before. Two reads
  // in a row therefore agree, and the many steps taken by wait add just one.
  EXPECT_EQ(api->snapshot()["revision"], 1);
  EXPECT_EQ(api->snapshot()["revision"], 1) << "nothing has changed";
  wait(BattlePhase::Menu);
  const Value seen = api->snapshot();
  EXPECT_EQ(seen["revision"], 2) << "however much has changed";
  EXPECT_EQ(seen["prompt"], "menu");
  EXPECT_EQ(seen["moves"][1]["effectiveness"], 10);
  EXPECT_TRUE(seen["moves"][1]["hitChance"].number() > 90);
  // Of the two kinds of item in the bag only one is a ball. The sum leaves open in which order
  // they are listed.
  EXPECT_EQ(seen["items"][1]["ball"].truthy() + seen["items"][2]["ball"].truthy(), 1);
  EXPECT_TRUE(seen["catchable"].truthy());

  // Revision 1 was read before the menu came up and the current one is 2, so this choice was made
  // on an older view.
  EXPECT_EQ(submit("{id=1, revision=1, kind='menu', choice='fight'}"), "stale battle context");
  EXPECT_EQ(submit("{id=1, kind='move', slot=1}"), "move menu is not active");
  EXPECT_EQ(submit("{id=1, kind='menu', choice='sing'}"), "unknown battle menu choice");
  EXPECT_EQ(submit("{id=1, kind='safari', action='ball'}"), "safari menu is not active");
  EXPECT_EQ(submit("{id=1, kind='dance'}"), "unknown battle intent");
  EXPECT_EQ(submit("{id=1, kind='menu', choice='fight'}"), "") << "a refusal uses up no id";
  // Both the id and the revision are wrong here; the answer shows that a used id is noticed before
  // an old revision.
  EXPECT_EQ(submit("{id=1, revision=0, kind='back'}"), "replayed intent");
  EXPECT_EQ(api->snapshot()["prompt"], "moves");
  for (const char* slot :
       {"{id=2, kind='move', slot=0}", "{id=2, kind='move', slot=2.5}", "{id=2, kind='move', slot=3}", "{id=2, kind='move'}"})
    EXPECT_EQ(submit(slot), "invalid move slot");
  EXPECT_EQ(submit("{id=2, kind='move', slot=2}"), "move has no PP");
  // Slot 1 has PP left, so nothing but this mark can refuse it. The mark is taken away again
  // before the next obstacle is set, as each refusal should have one cause.
  battle->player->disabledSlot = 1;
  EXPECT_EQ(submit("{id=2, kind='move', slot=1}"), "move is disabled");
  battle->player->disabledSlot.reset();
  // A reorder in progress blocks the choice of a move but not the way back. After going back and
  // choosing fight again, slot 1 is accepted, so the reorder has ended with it.
  battle->moveSwapIndex = 1;
  EXPECT_EQ(submit("{id=2, kind='move', slot=1}"), "move reorder is active");
  EXPECT_EQ(submit("{id=2, kind='back'}"), "");
  EXPECT_EQ(submit("{id=3, kind='menu', choice='fight'}"), "");
  EXPECT_EQ(submit("{id=4, kind='move', slot=1}"), "");
  EXPECT_EQ(api->snapshot()["turn"], 1);
  // The battle is still on the stack below the box, so the answer speaks of a covered menu and not
  // of a missing battle.
  game->stack->push(make<render::TextBox>(*game, "Hello."));
  EXPECT_EQ(submit("{id=5, kind='move', slot=1}"), "battle menu is covered");
}

TEST_F(BattleApi, KeepsOutOfLessonsAndOfBattlesWithOthers) {
  begin(newWild(*game, "STARTER_WATER", 5));
  wait(BattlePhase::Menu);
  // The kind is changed only once the menu is up. Everything else is as in a wild battle that
  // takes this intent, so the kind alone locks it.
  battle->kind = "link";
  EXPECT_EQ(api->snapshot()["prompt"], "locked");
  EXPECT_EQ(submit("{id=1, kind='menu', choice='fight'}"), "battle kind is not controllable");
}

}  // namespace
}  // namespace gen1
