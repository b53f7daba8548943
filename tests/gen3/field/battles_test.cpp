// From the field into a battle and back: what the battle is given, what it costs, and which events are raised.
#include "gen3/audio/audio.hpp"
#include "gen3/battle/battle_money.hpp"
#include "gen3/field/fight_bench.hpp"
#include "gen3/field/warp.hpp"

namespace gen3 {
namespace {

// Callbacks append to heard, so one comparison checks which of them ran, how often and in what
// order. Places in the party count from 1, while the battle's fighters count from 0: 0 is the
// player's, 1 the foe.
struct Battles : testing::Test {
  FightBench in{"brakken"};
  std::vector<std::string> heard;

  void SetUp() override {
    in.enter("HOME_TOWN", 4, 14);
    in.give({33, 47}, 20);
  }
  Gen3Session& session() { return *in.game->session; }
  Creature& own(int place) { return *Party::at(session(), place, &in.kivvet); }
  // The done callback notes the bare word and the other two put a prefix before it, so a cancelled
  // battle can't pass for a finished one.
  BattleRequest asked(Value facts = table()) {
    auto note = [this](std::string what) { return [this, what](std::string_view word) { heard.push_back(what + std::string(word)); }; };
    return {.facts = std::move(facts), .done = note(""), .cancel = note("cancelled: "), .failed = note("failed: ")};
  }
  Value trainer(int id) { return in.trainers.foeFromId(id); }
  BattleBridge& bridge() { return *in.field().battles; }
  using Heard = std::vector<std::string>;
};

}  // namespace

TEST_F(Battles, ResultsAreWrittenBackToTheParty) {
  own(1).friendship = 90;
  const int exp = own(1).exp;
  ASSERT_TRUE(bridge().startWild({.species = 7, .level = 3}, asked()));
  EXPECT_TRUE(in.field().isLocked());
  ASSERT_TRUE(in.arrive());
  Creature& fights = *in.battle.state()->at(0)->dez;
  // The battle works on a copy, so nothing done to it shows in the party until the battle ends and
  // is written back.
  EXPECT_NE(&fights, &own(1));
  fights.hp = 5;
  fights.heldItem = 13;
  fights.exp = exp + 9;
  // The status is set on the fighter, not on its creature, and has to be fetched from there.
  in.battle.state()->at(0)->status = "PSN";
  in.battle.abort("run");
  EXPECT_EQ(heard, Heard{"run"});
  EXPECT_TRUE(own(1).hp == 5 && own(1).heldItem == 13 && own(1).status == "PSN" && own(1).exp == exp + 9);
  EXPECT_EQ(session().battleOutcome, 4);
  EXPECT_FALSE(in.field().isLocked() || bridge().isActive());

  // Cured during the battle, and robbed of its item.
  ASSERT_TRUE(bridge().startWild({.species = 7, .level = 3}, asked()));
  ASSERT_TRUE(in.arrive());
  Creature& again = *in.battle.state()->at(0)->dez;
  // Empty values must overwrite as well: the party still holds PSN and item 13 from the battle
  // before.
  in.battle.state()->at(0)->status.clear();
  again.heldItem = 0;
  in.battle.abort("win");
  EXPECT_TRUE(own(1).status.empty() && !own(1).heldItem);

  // A creature that a mod removed from the battle's party comes home unchanged.
  ASSERT_TRUE(bridge().startWild({.species = 7, .level = 3}, asked()));
  ASSERT_TRUE(in.arrive());
  // A string now stands where the creature was. Writing back has to skip it, and the 5 hit points
  // left by the first battle remain.
  in.battle.state()->playerParty->set(1, "somebody");
  in.battle.abort("run");
  EXPECT_EQ(own(1).hp, 5);
}

// The tables of wild creatures do not mention held items: half of the creatures that may hold one do.
TEST_F(Battles, WildCreaturesMayHoldItems) {
  // This changes the species' own entry, which the battles below then read.
  const Value like = in.kivvet.speciesMeta(7);
  like.table()->set("itemCommon", 13);
  like.table()->set("itemRare", 14);
  const Ref<Table> wild = table();
  wild->set(std::string_view(session().map), table({{"land", list({table({{"species", 7}, {"level", 3}})})}}));
  in.game->data->set("gen3Encounters", wild);
  int holding = 0;
  for (int i = 0; i < 12; ++i) {
    const auto met = in.field().encounters->rollSweetScent(session().map, "land");
    ASSERT_TRUE(met && bridge().startWild(*met, asked()) && in.arrive());
    holding += in.battle.state()->at(1)->dez->heldItem != 0;
    in.battle.abort("run");
  }
  // Only the extremes fail. At an even chance, twelve alike would come up about once in 2048 runs.
  EXPECT_TRUE(holding > 0 && holding < 12) << holding;
}

TEST_F(Battles, TheFieldIsUnlockedAfterASweetScentBattle) {
  in.enter("ROUTE_1", 15, 2);
  // The field is already locked when the battle is asked for, so the end of the battle has to
  // release this lock too.
  in.field().lock();
  in.field().finishSweetScent({});
  ASSERT_TRUE(in.arrive());
  EXPECT_TRUE(in.field().isLocked());
  in.battle.abort("run");
  EXPECT_FALSE(in.field().isLocked());
}

TEST_F(Battles, ChosenOnesFightAndComeBackToTheirPlaces) {
  in.give({33}, 30);
  in.give({33}, 40);
  // The party has levels 20, 30 and 40 at places 1 to 3. The list {3, 1} therefore sends in level
  // 40 first and level 20 second.
  ASSERT_TRUE(bridge().start(trainer(1), asked(table({{"playerPartyIndices", list({3, 1})}}))));
  ASSERT_TRUE(in.arrive());
  const Table& party = *in.battle.state()->playerParty;
  ASSERT_EQ(party.length(), 2u);
  EXPECT_EQ(party.get(1).as<Creature>()->level, 40);
  party.get(1).as<Creature>()->hp = 7;
  in.battle.state()->at(0)->dez->hp = 7;
  in.battle.abort("win");
  // The damage belongs to place 3, where the first fighter came from. Writing back by battle order
  // would have hurt place 1.
  EXPECT_TRUE(own(3).hp == 7 && own(1).hpLeft() == own(1).maxHp);
  // A repeated place, a place beyond the party, an empty list and a table without a list are each
  // ignored as a whole, and all three creatures take part.
  for (const Value& odd : {Value(list({2, 2})), Value(list({9})), Value(list()), Value(table({{"a", 1}}))}) {
    ASSERT_TRUE(bridge().start(trainer(1), asked(table({{"playerPartyIndices", odd}}))));
    ASSERT_TRUE(in.arrive());
    EXPECT_EQ(in.battle.state()->playerParty->length(), 3u);
    in.battle.abort("win");
  }
}

TEST_F(Battles, ALostBattleCostsMoneyAndEndsAtTheHealer) {
  session().money = 1000;
  session().healMap = session().map;
  session().healX = 6;
  session().healY = 14;
  // Loses by knocking out the fighter first, so that the healing checked afterwards has something
  // to restore.
  auto lose = [&](Value facts) {
    EXPECT_TRUE(bridge().start(trainer(1), asked(std::move(facts))));
    EXPECT_TRUE(in.arrive());
    in.battle.state()->at(0)->dez->hp = 0;
    in.battle.abort("lose");
  };
  lose(table());
  // Level 20 times 4 times 2 is 160, which leaves 840.
  EXPECT_EQ(session().money, 1000 - 20 * 4 * 2);
  EXPECT_EQ(in.avatar().cellX, 6);
  EXPECT_EQ(own(1).hpLeft(), own(1).maxHp);
  in.game->map.mapSetup = false;  // as soon as the map shows
  in.steps(2);
  EXPECT_FALSE(in.field().isLocked());

  // With these facts a defeat costs nothing, yet the party is still healed.
  lose(table({{"earlyRival", true}, {"rivalFlags", 1}}));
  EXPECT_EQ(session().money, 840) << "that was for practice";
  EXPECT_EQ(own(1).hpLeft(), own(1).maxHp);
  // Here neither the payment nor the healing takes place, so the fighter comes home with no hit
  // points.
  lose(table({{"noWhiteout", true}, {"deferHeal", true}}));
  EXPECT_TRUE(session().money == 840 && own(1).hpLeft() == 0);
}

TEST_F(Battles, MoneyLossCountsLevelsGainedInTheBattle) {
  session().money = 1000;
  ASSERT_TRUE(bridge().start(trainer(1), asked()) && in.arrive());
  // Only the battle's copy reaches level 21; the party still says 20 until the battle ends.
  in.battle.state()->at(0)->dez->level = 21;
  Gen3BattleState& st = *in.battle.state();
  const int said = calcMoneyLossKestmar(*in.game, &st);
  EXPECT_EQ(said, 21 * 4 * 2);
  // With playerHalf set, the fighter's level 21 no longer counts and the sum falls back to the
  // party's level 20, so 160 instead of 168.
  st.playerHalf = 0;
  EXPECT_EQ(calcMoneyLossKestmar(*in.game, &st), 20 * 4 * 2) << "nobody pays for his partner's";
  in.battle.abort("lose");
  // The amount taken equals the amount announced before, 168, although playerHalf is still 0 when
  // the battle ends.
  EXPECT_EQ(session().money, 1000 - said);
}

TEST_F(Battles, TheCallerIsToldThatABattleNeverBegan) {
  // The party has a single creature, so a double battle is refused at once through the result,
  // before any lock or callback.
  const Result<> two = bridge().start(trainer(1), {.isDouble = true});
  ASSERT_FALSE(two);
  EXPECT_EQ(two.error(), "need two mons");
  ASSERT_TRUE(bridge().startWild({.species = 7, .level = 3}, asked()));
  EXPECT_EQ(bridge().start(trainer(1), asked()).error(), "battle already active");
  // Started directly on the battle, past the bridge, while the bridge's own request is still on
  // its way.
  BattleStartOptions first{.playerParty = list({own(1).copy()}), .foe = table({{"species", 7}, {"level", 2}}), .wild = true};
  ASSERT_TRUE(in.battle.start(first)) << "somebody else was faster";
  // Updates the field alone, so the other battle stays as it is while the bridge finds its place
  // taken. The limit keeps a missing callback from hanging the test.
  for (int i = 0; i < 300 && heard.empty(); ++i) in.field().update(0);
  EXPECT_EQ(heard, Heard{"draw"});
  // The bridge gives up its own request and must leave the other battle running. No outcome is
  // recorded either, since none of its fights took place.
  EXPECT_TRUE(in.battle.isActive());
  EXPECT_FALSE(in.field().isLocked());
  EXPECT_TRUE(session().battleOutcome.isNone());
  in.battle.reset();

  ASSERT_TRUE(bridge().start(trainer(1), asked()));
  in.steps(300);  // its flashes draw nothing from the game's random numbers
  EXPECT_EQ(heard, (Heard{"draw", "draw"}));
  EXPECT_FALSE(in.field().isLocked() || bridge().isActive());
}

// Towers list trainers by their looks, so such a number does not mean a champion. And the first family has no dark caves here.
TEST_F(Battles, TheTransitionDependsOnTrainerAndPlace) {
  const Value foe = table({{"trainerClass", 90}, {"party", list({table({{"species", 7}, {"level", 3}})})}});
  // Counts the steps for which the transition is active, at most 300. The queued zeros are the
  // same for each call, so that chance does not make two transitions differ.
  auto frames = [&](Value facts) {
    EXPECT_TRUE(bridge().start(foe, asked(std::move(facts))));
    for (int i = 0; i < 100; ++i) in.chance.add({0});
    int count = 0;
    for (; bridge().transition.isActive() && count < 300; ++count) in.step();
    in.battle.abort("win");
    return count;
  };
  const int champion = frames(table()), anybody = frames(table({{"trainerTower", true}}));
  // Comparing the difference, 103 steps, leaves out whatever both transitions have in common.
  EXPECT_EQ(champion - anybody, 171 - 68);
  session().flashLevel = 1;
  EXPECT_EQ(frames(table({{"trainerTower", true}})), anybody);
}

TEST_F(Battles, ARestartedFieldDropsTheRunningBattle) {
  // The first round restarts the field before the battle has begun, the second in the middle of
  // it.
  for (bool fights : {false, true}) {
    ASSERT_TRUE(bridge().startWild({.species = 7, .level = 3}, asked()));
    EXPECT_TRUE(!fights || in.arrive());
    in.enter("HOME_TOWN", 4, 14);
    in.steps(300);
    EXPECT_FALSE(in.battle.isActive() || bridge().isActive() || in.field().isLocked());
  }
  // The requests belonged to the old field. Their callbacks must not run in the new one, not even
  // as a cancellation.
  EXPECT_TRUE(heard.empty());
}

TEST_F(Battles, AModMayDelayATrainersBattle) {
  Value go;
  bool keeps = true;
  // The hook returns true to hold the battle back and keeps its third argument, the function that
  // later lets the battle go or calls it off.
  in.runtime.wrap(
      events::Hook::TrainerBeforeBattle,
      [&](events::Next, Args a) {
        go = a[2];
        return Results(keeps);
      },
      "mod");
  const Value foe = trainer(1);
  auto resume = [&](Value how) {
    const Value arguments[] = {std::move(how)};
    return go.function()->call(arguments)[0].truthy();
  };

  ASSERT_TRUE(bridge().start(foe, asked()));
  in.steps(3);
  EXPECT_TRUE(in.field().isLocked() && !in.battle.isActive());
  // Asking again for the waiting foe counts as success but adds no second battle; another trainer
  // is refused. The single cancellation noted below confirms it.
  EXPECT_TRUE(bridge().start(foe, asked())) << "it is the same";
  EXPECT_EQ(bridge().start(trainer(2), asked()).error(), "trainer battle pending");
  EXPECT_TRUE(resume(table({{"cancel", true}, {"reason", "no time"}})));
  EXPECT_EQ(std::exchange(heard, {}), Heard{"cancelled: no time"});
  // The resume function works once. A second call returns false and must not start the battle that
  // was called off.
  EXPECT_FALSE(in.field().isLocked() || resume({}));

  ASSERT_TRUE(bridge().start(foe, asked()));
  EXPECT_TRUE(resume({}));
  ASSERT_TRUE(in.arrive());
  in.battle.abort("win");
  EXPECT_EQ(std::exchange(heard, {}), Heard{"win"});

  ASSERT_TRUE(bridge().start(foe, asked()));
  // With the mod gone nobody could call resume any more, so the waiting battle is cancelled and
  // the field released.
  in.runtime.remove("mod");
  in.steps(2);
  EXPECT_EQ(std::exchange(heard, {}), Heard{"cancelled: mod removed"});
  EXPECT_FALSE(in.field().isLocked());
}

TEST_F(Battles, TheFieldReappearsAfterAnInvalidatedBattle) {
  in.runtime.wrap(
      events::Hook::TrainerBeforeBattle, [](events::Next next, Args a) { return next(a); }, "mod");
  ASSERT_TRUE(bridge().start(trainer(1), asked()) && in.arrive());
  // The copy has equal values but is another object, so the creature that went into battle is no
  // longer in the party.
  session().party = list({own(1).copy()});  // another creature took its place meanwhile
  // The screen is fully black when the battle ends. No callback runs that could lift it, so the
  // bridge has to clear the cover and the lock itself.
  in.ui.fade.begin(Fade::TO_BLACK);
  in.steps(60);
  in.battle.abort("win");
  in.steps(60);
  EXPECT_TRUE(heard.empty());
  EXPECT_EQ(in.ui.fade.cover().a, 0);
  EXPECT_FALSE(in.field().isLocked());
}

TEST_F(Battles, RemovingTheModRestoresTheMapSong) {
  Warm warm(in.clock);
  const AudioField nowhere;
  // No sound device is needed, because the test looks only at which song is current.
  Audio audio({.audio = nullptr, .mix = nullptr, .warm = warm, .field = nowhere});
  in.game->audio = &audio;
  audio.playMapSong(300);
  in.runtime.wrap(
      events::Hook::TrainerBeforeBattle, [](events::Next next, Args a) { return next(a); }, "mod");
  ASSERT_TRUE(bridge().start(trainer(1), asked()));
  in.steps(3);
  // The battle's song has already replaced song 300, so cancelling has to bring the map's song
  // back.
  EXPECT_NE(audio.currentSong()->id, 300);
  in.runtime.remove("mod");
  in.steps(2);
  EXPECT_EQ(heard, Heard{"cancelled: mod removed"});
  EXPECT_EQ(audio.currentSong()->id, 300);
  // The audio is local to this test and is destroyed before the bench, which must not keep a
  // pointer to it.
  in.game->audio = nullptr;
}

TEST_F(Battles, ModsChangeTrainersPartiesButNotAnotherPlayers) {
  in.runtime.wrap(
      events::Hook::TrainerParty,
      [](events::Next, Args) {
        return Results(list({table({{"species", 7}, {"level", 66}})}));
      },
      "mod");
  for (bool link : {false, true}) {
    BattleRequest request = asked();
    request.link = link;
    ASSERT_TRUE(bridge().start(trainer(1), std::move(request)));
    // A link battle need not arrive here, so this is no assertion. The check of fights below also
    // keeps the state from being read when there is no battle.
    const bool fights = in.arrive();
    EXPECT_TRUE(fights || link);
    EXPECT_EQ(fights && in.battle.state()->at(1)->dez->level == 66, !link);
    // Both are reset because a link request may still be waiting in the bridge and would block the
    // next round.
    in.battle.reset();
    bridge().reset();
  }
}

TEST(OlderPair, CountsBattlesInItsStatistics) {
  FightBench in{"garrith"};
  in.enter("HOME_TOWN", 4, 14);
  in.give({33}, 20);
  for (bool wild : {true, false, true}) {
    BattleBridge& bridge = *in.field().battles;
    ASSERT_TRUE(wild ? bridge.startWild({.species = 7, .level = 3}) : bridge.start(in.trainers.foeFromId(1), {}));
    ASSERT_TRUE(in.arrive());
    in.battle.abort("win");
  }
  const Table& counted = *in.game->session->gameStats;
  // Entry 7 counts all three battles, entry 8 the two wild ones and entry 9 the one against a
  // trainer.
  EXPECT_TRUE(counted.get(7) == 3 && counted.get(8) == 2 && counted.get(9) == 1);
}

}  // namespace gen3
