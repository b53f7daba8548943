// Choosing actions: what is allowed, the message when it is not, and running away.
#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/battle_fixture.hpp"
#include "gen3/battle/commands.hpp"

using namespace gen3;
using base::Args;
using base::Results;
using base::ScriptedRandom;
using base::table;
using base::Value;
using tests::BattleFixture;

// Several reasons are piled up on the same battler without removing the earlier ones, so each new
// message shows which check has the last word: the choice item over the taunt, and missing PP over
// the disabled move. Slots count from 1.
TEST(TurnCommands, TheLastReasonIsTold) {
  BattleFixture fixture("brakken");
  Adapter adapter(*fixture.st);
  Gen3Battler& who = fixture.at(0);  // knows 47, which puts to sleep, and 33, a bump
  EXPECT_FALSE(selectionError(adapter, 1));
  who.expTauntedTurns = 2;
  EXPECT_EQ(selectionError(adapter, 1), "STRINGID_KVVTCANTUSEMOVETAUNT");
  EXPECT_FALSE(selectionError(adapter, 2));
  who.item = 186;
  who.choicedMove = 33;
  EXPECT_EQ(selectionError(adapter, 1), "STRINGID_ITEMALLOWSONLYYMOVE");
  who.expDisabledMove = 33;
  EXPECT_EQ(selectionError(adapter, 2), "STRINGID_KVVTMOVEISDISABLED");
  // Move 47 is barred by taunt and choice, 33 is disabled, so nothing is left to choose and the
  // shortcut offers STRUGGLE with a message.
  EXPECT_TRUE(fightShortcut(adapter).action->move == BattleAction::STRUGGLE && !fightShortcut(adapter).message.empty());
  who.pp()->set(2, 0);
  EXPECT_EQ(selectionError(adapter, 2), "STRINGID_NOPPLEFT");
  // The taunt and the choice still forbid slot 1, yet it is taken: this fallback looks at PP
  // alone.
  EXPECT_EQ(playerAction(*fixture.st, 1, 2)->slot, 1) << "the first that has any PP";
  who.pp()->set(1, 0);
  EXPECT_EQ(playerAction(*fixture.st, 1, 2)->move, BattleAction::STRUGGLE);
}

TEST(TurnCommands, WhoMayNotGo) {
  BattleFixture fixture("brakken");
  Adapter adapter(*fixture.st);
  Gen3Battler& who = fixture.at(0);
  Table& party = *fixture.st->playerParty;
  // Three copies make a party of four: the lead in battle, one fainted, one egg, and one who is
  // fit.
  for (int i = 0; i < 3; ++i) party.append(Creature::at(party, 1, &fixture.kivvet)->copy());
  Creature::at(party, 2, &fixture.kivvet)->hp = 0;
  // Slot 2 is both fainted and an egg, and the expected text shows that the missing HP is reported
  // first.
  Creature::at(party, 2, &fixture.kivvet)->isEgg = Creature::at(party, 3, &fixture.kivvet)->isEgg = true;
  // The trap applies to the one on the field, so it is the reason against slot 4, who could
  // otherwise come in.
  who.expTrapped = true;
  who.ability = NO_ABILITY;
  const std::string_view WHY[] = {"gText_KvvtAlreadyInBattle", "gText_KvvtHasNoEnergy", "gText_EggCantBattle", "gText_KvvtCantSwitchOut"};
  for (int slot = 1; slot <= 4; ++slot) EXPECT_EQ(switchError(adapter, slot, false), WHY[slot - 1]);
  EXPECT_FALSE(switchError(adapter, 4, true)) << "he has to come";
  EXPECT_FALSE(switchError(adapter, 6, false));
  // canRun gives the reason against running, so an empty result means yes. The trainer is named
  // first, although the trap would forbid it as well.
  EXPECT_EQ(canRun(adapter, who).text, "STRINGID_NORUNNINGFROMTRAINERS");
  fixture.st->wild = true;
  EXPECT_EQ(canRun(adapter, who).text, "STRINGID_CANTESCAPE");
  who.ability = RUN_AWAY;
  EXPECT_TRUE(!canRun(adapter, who) && canSwitch(adapter, who)) << "whoever may run may not be called back";
}

TEST(TurnCommands, EachAttemptToFleeIsLikelier) {
  struct Row {
    int speed, foes, attempts, sum;
  };
  // The sum is speed × 128 / foe's speed + 30 for each earlier attempt: 60 × 128 / 100 = 76, and
  // 166 after three. It is kept to one byte, so 127 + 150 = 277 becomes 21, and the fifth attempt
  // is less likely than the fourth.
  for (const Row& row : {Row{60, 100, 0, 76}, {60, 100, 3, 166}, {127, 128, 4, 247}, {127, 128, 5, 21}})
    for (bool away : {false, true}) {
      BattleFixture fixture("brakken");
      Adapter adapter(*fixture.st);
      // Fleeing needs a draw below the sum, so the sum itself fails and one less succeeds. There
      // is just one number in the script, which the first attempt uses up.
      ScriptedRandom draws{row.sum - away};
      fixture.st->wild = true;
      fixture.st->fleeAttempts = row.attempts;
      fixture.st->rng = &draws;
      fixture.at(0).ability = NO_ABILITY;
      fixture.at(0).dez->speed = row.speed;
      fixture.at(1).dez->speed = row.foes;
      EXPECT_EQ(tryFlee(adapter, fixture.at(0)), away) << row.sum;
      EXPECT_EQ(fixture.st->fleeAttempts, row.attempts + 1);
      fixture.at(0).dez->speed = row.foes;
      EXPECT_TRUE(tryFlee(adapter, fixture.at(0))) << "equally fast: nothing is drawn";
    }
}

TEST(TurnCommands, ModsChooseForAFoe) {
  BattleFixture fixture("brakken");
  Adapter adapter(*fixture.st);
  Value answer;
  // The answer is captured by reference, so each check below can change what the handler returns;
  // while it is none, the game's own choice goes through.
  fixture.game->runtime.wrap(
      events::Hook::BattleEnemyAction, [&](events::Next next, Args a) { return answer.isNone() ? next(a) : Results(answer); }, "test");
  const int own = enemyAction(adapter)->move;
  EXPECT_TRUE(own == 47 || own == 33);
  answer = fixture.names.moveName(33);
  EXPECT_TRUE(enemyAction(adapter)->move == 33 && enemyAction(adapter)->slot == 2);
  // The foe does not know move 52, so it is used without a slot. The battler is set to the foe
  // himself and the impossible target is dropped.
  answer = table({{"id", 52}, {"slot", 1}, {"battler", 900}, {"target", 77}});
  const Ref<BattleAction> foreign = enemyAction(adapter);
  EXPECT_TRUE(foreign->move == 52 && !foreign->slot && foreign->battler == 1 && !foreign->target);
  // An unknown name, an action of another kind or a bare true is ignored, and the foe's own
  // choice, which has a slot, takes its place.
  for (const Value& nonsense : {Value("A MOVE THAT NOBODY KNOWS"), Value(table({{"kind", "switch"}, {"slot", 5}})), Value(true)}) {
    answer = nonsense;
    EXPECT_TRUE(enemyAction(adapter)->slot.has_value());
  }
}
