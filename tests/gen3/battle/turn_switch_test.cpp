// Switching: what a battler did to others ends when it leaves, and the new one takes over only what is passed on.
#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/battle_fixture.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/secondary.hpp"
#include "gen3/battle/types.hpp"

using namespace gen3;
using tests::BattleFixture;

namespace {

// Each party gets a copy of its first creature, not the same object again, so that the two can
// lose HP separately. The state is dropped before the adapter that was made for it.
struct Bench : BattleFixture {  // with a second creature in each party
  explicit Bench(std::string_view edition = "brakken") : BattleFixture(edition) {
    for (Table* party : {st->playerParty.get(), st->foeParty.get()}) party->append(Creature::at(*party, 1, &kivvet)->copy());
  }
  ~Bench() { st->drop(); }
  Adapter adapter{*st};
};

}  // namespace

TEST(TurnSwitch, NobodyIsHeldByWhoHasGone) {
  Bench bench;
  Gen3Battler& foe = bench.at(1);
  // Keeps the battler alive after he has been replaced, so that his references can be counted at
  // the end.
  const Ref<Gen3Battler> left(&bench.at(0));
  // The foe is bound to him in every way that the checks below look at; all but the seeds must end
  // when he goes.
  foe.expSeeded = foe.expTrapped = foe.expInfatuated = true;
  foe.expSeedSource = foe.expTrappedBy = foe.expTrapSource = foe.expInfatuatedWith = left;
  foe.expTrapTurns = 3;
  foe.expLockedOn = 2;
  foe.expLockedOnBy = Side::Player;
  left->expTrappedBy = Ref<Gen3Battler>(&foe);
  left->stages->attack = 2;
  left->substituteHP = 7;
  left->expPerishTurns = 1;
  left->rage = true;
  left->dez->hp = 9;
  bench.st->turnActions = {BattleAction::use(0, 33, 1, 1), BattleAction::use(1, 33, 1, 0)};

  Gen3Battler* came = performSwitch(bench.adapter, 0, 2, {.batonPass = true, .reason = "baton_pass"});
  ASSERT_TRUE(came && came == bench.st->at(0));
  EXPECT_TRUE(foe.expSeeded && foe.expSeedSource == came) << "seeds go on";
  EXPECT_FALSE(foe.expTrapped || foe.expTrapTurns || foe.expInfatuated || foe.expLockedOn);
  // Baton Pass hands over stages, substitute and perish count, but not the rage set above.
  EXPECT_TRUE(came->stages->attack == 2 && came->substituteHP == 7 && came->expPerishTurns == 1);
  EXPECT_FALSE(came->rage);
  EXPECT_TRUE(bench.st->turnActions[0]->finished) << "it was chosen for somebody else";
  EXPECT_FALSE(bench.st->turnActions[1]->finished);
  // One bit for each slot that has faced the foe: the lowest for slot 1, the next for slot 2.
  EXPECT_EQ(foe.participants, 0b11);
  // The one reference is the local one. Battlers point at each other, so a link that stayed behind
  // would keep him alive.
  EXPECT_EQ(left->refs, 1u) << "nobody holds him any more";
  const BattleEvent& event = bench.adapter.events.back();
  EXPECT_TRUE(event.kind == BattleEvent::Kind::Switch && event.from == 1 && event.to == 2 && event.reason == "baton_pass");

  // Without Baton Pass the newcomer starts afresh. His 9 HP belong to the creature in the party,
  // not to the battler, and so are still there.
  performSwitch(bench.adapter, 0, 1, {});
  EXPECT_TRUE(bench.at(0).stages->attack == 0 && !bench.at(0).substituteHP);
  EXPECT_EQ(Adapter::hp(&bench.at(0)), 9);
  // The party has two creatures: slot 5 gives null, and nobody is exchanged.
  EXPECT_FALSE(performSwitch(bench.adapter, 0, 5, {}));
}

TEST(TurnSwitch, Spikes) {
  Bench bench;
  Gen3Battler& who = bench.at(0);
  who.ability = NO_ABILITY;
  who.type1 = Type::NORMAL;
  who.type2.reset();
  // Of 100 HP, one layer takes an eighth, 12.5 cut to 12, two a sixth, 16.7 cut to 16, and three a
  // quarter. A fourth layer costs no more than the third.
  const std::pair<int, int> LAYERS[] = {{0, 0}, {1, 12}, {2, 16}, {3, 25}, {4, 25}};
  for (const auto& [layers, lost] : LAYERS) {
    who.dez->hp = who.dez->maxHp = 100;
    setSpikes(*bench.st->playerSide, layers);
    switchInEffects(bench.adapter, who, {.spikes = true});
    EXPECT_EQ(Adapter::hp(&who), 100 - lost) << layers;
  }
  who.ability = LEVITATE;
  switchInEffects(bench.adapter, who, {.spikes = true});
  // The 75 HP are left from the last round of the loop, with four layers still lying there:
  // Levitate passes over them.
  EXPECT_EQ(Adapter::hp(&who), 75);
}

TEST(TurnSwitch, WhoMayCome) {
  Bench bench;
  for (int position : {2, 3}) bench.enter(position, 7, 20, {33});
  Table& party = *bench.st->playerParty;
  while (party.length() < 6) party.append(Creature::at(party, 1, &bench.kivvet)->copy());
  Creature::at(party, 3, &bench.kivvet)->hp = 0;
  Creature::at(party, 5, &bench.kivvet)->isEgg = true;
  // Slots 1 and 2 are in battle, 3 has no HP, 5 is an egg and 4 is already promised to position 0.
  // That leaves 6.
  bench.st->dezToSwitchInto[0] = 4;
  EXPECT_EQ(replacementCandidates(*bench.st, 2), std::vector{6});
  EXPECT_EQ(replacementCandidates(*bench.st, 0), std::vector{6});
  // His own promise does not bind him while he is still choosing, whereas replacementCandidates
  // above leaves slot 4 out even for him.
  EXPECT_EQ(switchCandidates(*bench.st, 0), (std::vector{4, 6})) << "he may choose the same one again";

  bench.at(1).dez->hp = bench.at(3).dez->hp = bench.at(2).dez->hp = 0;
  bench.st->link = true;
  bench.st->linkMaster = false;
  // This is not the master, so the other side's 1 and 3 come first and the own 2 last: both
  // machines settle the fallen in the same order.
  EXPECT_EQ(faintedBattlers(*bench.st), (std::vector{1, 3, 2}));
  // Only fallen foes are worth experience; the own battler 2 is not in the list.
  EXPECT_EQ(expAwardOrder(*bench.st), (std::vector{1, 3}));
  markAbsent(*bench.st, 2);
  markAbsent(*bench.st, 3);
  EXPECT_EQ(faintedBattlers(*bench.st), std::vector{1}) << "nobody there is not somebody who lies there";
  // Gives the positions that are filled again: 2, because the player still has somebody on the
  // bench.
  EXPECT_EQ(refreshAbsent(*bench.st), std::vector{2}) << "the foe has nobody left";
  bench.st->playerHalf = 3;
  // With halves of three slots, slot 6 is out of reach for position 0, and none of the first three
  // can come.
  EXPECT_EQ(replacementCandidates(*bench.st, 0), std::vector<int>{});
}
