// Whole battles, from their first line to their result.
#include "gen3/battle/hand.hpp"
#include "gen3/battle/secondary.hpp"
#include "gen3/creatures/dex.hpp"
#include "gen3/creatures/growth.hpp"
#include "gen3/creatures/storage.hpp"

using namespace gen3;
using base::list;
using base::table;
using Lines = std::vector<std::string>;

namespace {

struct WholeBattle : testing::Test {
  BattleStartOptions against(int level, int own = 50) {
    return {.playerParty = lawn.party({lawn.creature(7, own, {33})}), .foe = table({{"species", 7}, {"level", level}}), .wild = true};
  }
  Table& session(const char* field) { return *base::Value(lawn.game->session)[field].table(); }
  int balls(int ball) { return Bag::get(lawn.items, *lawn.game->session->bag, ball); }
  tests::Lawn lawn;
};

}  // namespace

TEST_F(WholeBattle, AWildOneIsWonAndTeaches) {
  BattleStartOptions options = against(5);
  const base::Ref<Creature> own = Creature::at(*options.playerParty, 1, &lawn.kivvet);
  const int before = own->exp;
  EXPECT_EQ(lawn.fight(options), "win");
  EXPECT_EQ(lawn.ends, Lines{"win"});
  EXPECT_EQ(lawn.log(),
            (Lines{"STRINGID_INTROMSG", "STRINGID_INTROSENDOUT", "STRINGID_USEDMOVE", "STRINGID_TARGETFAINTED", "STRINGID_KVVTGAINEDEXP"}));
  EXPECT_GT(own->exp, before);
}

TEST_F(WholeBattle, WhoeverCopiesAMoveLearnsAnotherAllTheSame) {
  constexpr int MIMIC = 82, BUMP = 33, GRUMBLE = 45;
  const int mimic = lawn.moveWith(MIMIC);
  const auto own = lawn.creature(7, 9, {mimic, BUMP});
  own->exp = Growth::expForLevel(Growth::growthKey(lawn.kivvet.growthRate(7)), 10) - 1;
  auto use = [](int move, int slot) { return BattleAction::use(0, move, slot); };
  std::vector plan{use(BUMP, 2), use(mimic, 1)};
  plan.resize(30, use(BUMP, 2));
  EXPECT_EQ(lawn.fight({.playerParty = lawn.party({own}), .foe = lawn.creature(7, 6, {GRUMBLE}), .wild = true}, plan), "win");
  EXPECT_TRUE(lawn.said("STRINGID_KVVTLEARNEDMOVE2"));
  EXPECT_EQ(own->move(1), mimic);
  ASSERT_NE(own->move(3), 0);
  EXPECT_EQ(own->pp->get(3), lawn.kivvet.movePp(own->move(3)));
}

// Without a screen there is no player to choose a move to forget.
TEST_F(WholeBattle, WhoKnowsFourMovesIsToldThatHeLearnedNoFifth) {
  constexpr int BUMP = 33;
  int level = 2;
  while (lawn.kivvet.movesLearnedAt(7, level).empty()) ++level;
  const int taught = lawn.kivvet.movesLearnedAt(7, level).front();
  std::vector<int> known{BUMP};
  for (int move = 1; known.size() < 4; ++move)
    if (move != taught && move != BUMP) known.push_back(move);
  const auto own = lawn.creature(7, level - 1, {known[0], known[1], known[2], known[3]});
  own->exp = Growth::expForLevel(Growth::growthKey(lawn.kivvet.growthRate(7)), level) - 1;
  own->hp = own->maxHp = 500;
  EXPECT_EQ(lawn.fight({.playerParty = lawn.party({own}), .foe = lawn.creature(7, 2, {45}), .wild = true}), "win");
  EXPECT_EQ(own->level, level);
  EXPECT_EQ(lawn.count("STRINGID_DIDNOTLEARNMOVE"), 1);
  EXPECT_FALSE(lawn.said("STRINGID_KVVTLEARNEDMOVE"));
  for (int slot = 1; slot <= 4; ++slot) EXPECT_EQ(own->move(slot), known[size_t(slot - 1)]);
}

TEST_F(WholeBattle, WhoGrowsIntoSomebodyElseLearnsWhatThatOneDoes) {
  constexpr int BUMP = 33;
  for (int species = 1; species < 60; ++species)
    for (int level = 3; level < 50; ++level) {
      const auto grown = Evolution(*lawn.game).pending(*lawn.party({lawn.creature(species, level, {BUMP})}), nullptr);
      if (grown.empty() || lawn.kivvet.movesLearnedAt(grown[0].toSpecies, level).empty()) continue;
      if (!lawn.kivvet.movesLearnedAt(species, level).empty()) continue;
      const int taught = lawn.kivvet.movesLearnedAt(grown[0].toSpecies, level).front();
      const auto own = lawn.creature(species, level - 1, {BUMP});
      own->exp = Growth::expForLevel(Growth::growthKey(lawn.kivvet.growthRate(species)), level) - 1;
      EXPECT_EQ(lawn.fight({.playerParty = lawn.party({own}), .foe = lawn.creature(7, 2, {45}), .wild = true}), "win");
      EXPECT_EQ(own->species, grown[0].toSpecies);
      EXPECT_TRUE(Kivvet::knowsMove(*own, taught));
      EXPECT_TRUE(lawn.said("STRINGID_KVVTLEARNEDMOVE"));
      return;
    }
  FAIL() << "nobody does";
}

TEST_F(WholeBattle, WhoeverKnowsHowToRunGetsAway) {
  EXPECT_EQ(lawn.fight(against(5), {lawn.does("run")}), "run");
  EXPECT_EQ(lawn.log().back(), "STRINGID_KVVTFLEDUSING") << "it is in his blood";
}

// Neither has any points left, and only what strikes home hurts them.
TEST_F(WholeBattle, EndsBetweenTwoWhomHardlyAnythingTouches) {
  constexpr int SHELL = 303;
  const auto own = lawn.creature(SHELL, 20, {33}), foe = lawn.creature(SHELL, 20, {33});
  own->pp->set(1, 0), foe->pp->set(1, 0);
  const std::vector plan(30, BattleAction::use(0, BattleAction::STRUGGLE, {}));
  EXPECT_NE(lawn.fight({.playerParty = lawn.party({own}), .foe = foe, .wild = true}, plan), "it goes on");
}

TEST_F(WholeBattle, WhoHasNobodyLeftLoses) {
  lawn.game->session->money = 100;
  EXPECT_EQ(lawn.fight(against(90, 2)), "lose");
  const Lines& said = lawn.log();
  EXPECT_EQ(Lines(said.end() - 3, said.end()), (Lines{"STRINGID_TARGETFAINTED", "STRINGID_PLAYERWHITEOUT", "STRINGID_PLAYERWHITEDOUT"}))
      << "his party at home is empty, so it costs nothing";
}

TEST_F(WholeBattle, ATrainerSendsOneAfterTheOther) {
  Dex dex{{.versions = lawn.versions, .constants = lawn.game->constants, .running = &lawn.game->cache, .names = &lawn.kivvet}};
  lawn.game->dex = &dex, lawn.game->session->dex = Dex::record();
  lawn.game->session->name = "ADA";
  BattleStartOptions options = against(5);
  options.wild = false;
  options.foe = lawn.trainers.foeFromId(1);  // two creatures, both at level 4
  EXPECT_EQ(lawn.fight(options, {lawn.does("run"), lawn.does("bag", 4)}), "win");
  EXPECT_EQ(lawn.log()[0], "KITE BOY PIP\nwould like to battle!");
  EXPECT_EQ(lawn.count("STRINGID_NORUNNINGFROMTRAINERS"), 1);
  EXPECT_EQ(lawn.count("STRINGID_TRAINERBLOCKEDBALL"), 1);
  EXPECT_EQ(lawn.count("STRINGID_TARGETFAINTED"), 2);
  EXPECT_EQ(lawn.count("STRINGID_SWITCHINMON"), 1);
  EXPECT_EQ(lawn.count("STRINGID_PLAYERDEFEATEDTRAINER1"), 1);
  EXPECT_GT(lawn.game->session->money, 0);
  for (int species : {7, 9}) EXPECT_TRUE(dex.isSeen(lawn.game->session->dex.get(), species));
  lawn.game->dex = nullptr;
}

// The first creature faints from poison at the end of a turn, its replacement from spikes: the battle is over without another turn.
TEST_F(WholeBattle, SpikesMayFellWhoeverComes) {
  constexpr int GRUMBLE = 45;
  for (bool isDouble : {false, true})
    for (Side side : {Side::Player, Side::Enemy}) {
      SCOPED_TRACE(int(side) + 2 * isDouble);
      auto party = [&](std::initializer_list<int> left) {
        auto made = list();
        for (int hp : left) {
          const auto dez = lawn.creature(9, 20, {GRUMBLE});
          dez->maxHp = 100, dez->hp = hp;
          made->append(dez);
        }
        return made;
      };
      const auto falling = isDouble ? party({1, 1, 24}) : party({1, 24}), others = party({100, 100});
      BattleStartOptions options{.playerParty = side == Side::Player ? falling : others,
                                 .foe = table({{"trainerId", 1}}),
                                 .isDouble = isDouble,
                                 .headless = true,
                                 .facts = table({{"foeParty", side == Side::Player ? others : falling}, {"aiFlags", 0}})};
      options.onStarted = [&](Gen3BattleState& st) {
        for (int position : {int(side), int(side) + 2})
          if (Gen3Battler* who = st.at(position)) who->status = who->dez->status = "PSN";
        setSpikes(st.sideOf(side), 3);
      };
      ASSERT_TRUE(lawn.battle.start(options));
      EXPECT_EQ(lawn.battle.result(), side == Side::Player ? "lose" : "win");
      EXPECT_EQ(lawn.battle.state()->turn, 1);
      EXPECT_EQ(lawn.count("STRINGID_KVVTHURTBYSPIKES"), 1);
      EXPECT_EQ(lawn.count("STRINGID_ATTACKERFAINTED"), isDouble ? 3 : 2);
    }
}

// There is nobody else to take his place.
TEST_F(WholeBattle, WhoeverIsRevivedBesideSomebodyComesAgain) {
  static constexpr int REVIVE = 24;
  struct Medic : tests::Hand {
    using Hand::Hand;
    void openMenu(int position, const Ref<BattleAction>&) override {
      mode = Mode::Menu, active = position;
      pendingCommand = playerAction(adapter->st, 1, 1, position);
      if (adapter->st.playerParty->get(2).as<Creature>()->hpLeft() > 0) return;
      pendingCommand = tests::Lawn::does("bag", REVIVE);
      pendingCommand->battler = position, pendingCommand->partySlot = 2;
    }
  };
  base::SeededRandom dice(1);
  Medic hand(dice);
  Presentation faces = lawn.quiet.faces();
  Battle battle(*lawn.game, lawn.env,
                {hand, faces.anim, faces.events, faces.intro, faces.switches, faces.catching, faces.exp, faces.evolution, faces.backdrop});
  Bag::add(lawn.items, *lawn.game->session->bag, REVIVE, 1);
  const auto ill = lawn.creature(7, 50, {33});
  ill->hp = 1, ill->status = "PSN";
  bool came = false;
  BattleStartOptions options{.playerParty = lawn.party({lawn.creature(7, 50, {33}), ill}),
                             .foe = table({{"trainerId", 1}}),
                             .isDouble = true,
                             .facts = table({{"foeParty", lawn.party({lawn.creature(9, 40, {45}), lawn.creature(9, 40, {45})})}})};
  options.onDone = [&](std::string_view, Gen3BattleState& st) { came = st.isPresent(2) && !Adapter::isFainted(st.at(2)); };
  ASSERT_TRUE(battle.start(options));
  for (int step = 0; battle.isActive() && step < 5000; ++step) battle.update(1 / 60.0);
  EXPECT_EQ(battle.result(), "win");
  EXPECT_TRUE(came && ill->status.empty());
  EXPECT_EQ(balls(REVIVE), 0);
}

TEST_F(WholeBattle, SomebodyLooksOnInTheVeryFirstOne) {
  for (int own : {50, 1}) {
    BattleStartOptions options = against(5, own);
    options.wild = false, options.foe = lawn.trainers.foeFromId(3);
    options.facts = table({{"firstBattle", true}, {"earlyRival", true}, {"rivalFlags", 1}, {"victoryText", "Smell you later!"}});
    const bool won = own == 50;
    EXPECT_EQ(lawn.fight(options), won ? "win" : "lose");
    const auto at = std::ranges::find(lawn.log(), "gText_ForPetesSake");
    ASSERT_NE(at, lawn.log().end());
    EXPECT_EQ(Lines(at - 1, at + 3), (Lines{"STRINGID_INTROSENDOUT", "gText_ForPetesSake", "gText_TheTrainerThat", "gText_TryBattling"}));
    EXPECT_EQ(lawn.count("gText_InflictingDamageIsKey"), 1);
    if (won)
      EXPECT_EQ(lawn.log().back(), "gText_WinEarnsPrizeMoney");
    else  // the rival heals the player's party: the defeat costs nothing
      EXPECT_EQ(Lines(lawn.log().end() - 2, lawn.log().end()), (Lines{"Smell you later!", "gText_HowDissapointing"}));
  }
}

TEST_F(WholeBattle, WhoeverIsCaughtComesAlong) {
  constexpr int MASTER = 1;
  Bag::add(lawn.items, *lawn.game->session->bag, MASTER, 3);
  EXPECT_EQ(lawn.fight(against(5), {lawn.does("bag", MASTER)}), "catch");
  EXPECT_EQ(balls(MASTER), 2);
  ASSERT_EQ(session("party").length(), 1u);
  EXPECT_EQ(Creature::at(session("party"), 1, &lawn.kivvet)->species, 7);

  // Without room for the creature the ball stays in the bag, and the turn does not count.
  for (int slot = 2; slot <= 6; ++slot) session("party").append(lawn.creature(7, 5));
  while (Storage::deposit(*lawn.game->session, lawn.creature(7, 5), lawn.kivvet)) {
  }
  EXPECT_EQ(lawn.fight(against(5), {lawn.does("bag", MASTER)}), "win");
  EXPECT_TRUE(lawn.said("STRINGID_BOXISFULL"));
  EXPECT_EQ(balls(MASTER), 2);
}

// If the player enters the name that it already has, the creature keeps no nickname. The naming screen has told where it goes.
TEST_F(WholeBattle, WhoeverIsCaughtMayKeepHisName) {
  constexpr int MASTER = 1;
  base::Ref<core::ScreenState> page;
  Value written;
  lawn.game->screens.builtIn("naming", {.make = [&](core::Game&, base::Args a) {
                               written = a[0]["onDone"];
                               return page = base::make<core::ScreenState>();
                             }});
  std::vector<Value> heard;
  lawn.runtime.listen(
      events::Event::KivvetCaught, [&](const Value& told) { heard.push_back(told); }, 0, "test");
  Bag::add(lawn.items, *lawn.game->session->bag, MASTER, 1);
  while (session("party").length() < 6) session("party").append(lawn.creature(7, 5));

  struct Watched : CatchSeq {  // as with a screen, the creature is stored only after its nickname
    explicit Watched(Game& game) : game(game) {}
    bool begin(Adapter& adapter, const Throw& thrown, Say) override {
      stored = catching::storeCaught(game, adapter.st, *adapter.st.at(1), thrown.item, true), result = "catch";
      return true;
    }
    Game& game;
  } ball(*lawn.game);
  base::ScriptedRandom dice{90, MASTER, 1, 1, 1};  // a ball from the bag; yes, a nickname
  tests::Hand hand(dice);
  const Presentation faces = lawn.quiet.faces();
  Battle battle(*lawn.game, lawn.env,
                {hand, faces.anim, faces.events, faces.intro, faces.switches, ball, faces.exp, faces.evolution, faces.backdrop});
  ASSERT_TRUE(battle.start(against(5)));
  for (int step = 0; step < 100 && battle.isActive(); ++step) {
    battle.update(0);
    if (!page) continue;
    EXPECT_TRUE(heard.empty()) << "not before it has its name";
    core::leave(*lawn.game->stack, std::exchange(page, nullptr).get());
    const Value shown = lawn.kivvet.name(7).value_or("");
    written.function()->call(std::span(&shown, 1));
  }
  EXPECT_EQ(battle.result(), "catch");
  EXPECT_EQ(hand.log.back(), "STRINGID_GIVENICKNAMECAPTURED");
  ASSERT_EQ(heard.size(), 1u);
  EXPECT_TRUE(heard[0]["box"] == 1 && heard[0]["slot"] == 1);
  EXPECT_FALSE(Storage::at(*lawn.game->session, {1, 1}, lawn.kivvet)->nickname);
}

TEST_F(WholeBattle, AGhostCantBeCaught) {
  Bag::add(lawn.items, *lawn.game->session->bag, 1, 1);
  BattleStartOptions options = against(5);
  options.facts = table({{"ghost", true}});
  EXPECT_EQ(lawn.fight(options, {lawn.does("bag", 1), lawn.does("run")}), "run");
  EXPECT_TRUE(lawn.said("STRINGID_ITDODGEDBALL"));
  EXPECT_EQ(balls(1), 0);
}

TEST_F(WholeBattle, ASafariEndsWithTheLastBall) {
  lawn.game->session->safari = table({{"balls", 2}});
  BattleStartOptions options = against(5);
  options.foe.table()->set("species", 9);
  options.facts = table({{"safari", true}});
  auto throws = [&](const char* what) {
    auto action = lawn.does("safari");
    action->action = what;
    return action;
  };
  for (int again = 0; again < 50; ++again) {  // until a creature neither flees nor is caught by either ball
    session("safari").set("balls", 2);
    const std::string end = lawn.fight(options, {throws("bait"), throws("ball"), throws("ball")});
    const int left = session("safari").get("balls").whole();
    ASSERT_TRUE(end == "catch" || end == "run" || (end == "no_safari_balls" && !left)) << end << " with " << left;
    if (end != "no_safari_balls") continue;
    EXPECT_EQ(lawn.log().back(), "STRINGID_OUTOFSAFARIBALLS");
    return;
  }
  FAIL() << "never";
}

TEST_F(WholeBattle, BadInputIsRefused) {
  BattleStartOptions options = against(5);
  options.playerParty = list();
  EXPECT_EQ(lawn.fight(options), "empty party");
  options = against(5);
  options.foe = table({{"species", 9999}, {"level", 5}});  // a species without data
  EXPECT_EQ(lawn.fight(options), "species 9999 has no moves at level 5");
  options = against(5);
  options.wild = false, options.foe = table({{"party", list()}, {"trainerId", 1}});  // a trainer without creatures
  EXPECT_TRUE(lawn.battle.start(options));
  lawn.battle.abort();
  options = against(5);
  options.isDouble = true;  // a wild battle is always a single one
  EXPECT_EQ(lawn.fight(options), "win");
  EXPECT_FALSE(lawn.battle.state()->isDouble);
}

TEST_F(WholeBattle, MayBeDroppedAnywhereAndTheNextOneStarts) {
  for (int steps = 0; steps < 60; ++steps) {
    BattleStartOptions options = against(20, 20);
    options.wild = steps % 2, options.isDouble = steps % 3 == 0;
    if (!options.wild) options.foe = lawn.trainers.foeFromId(410);
    options.playerParty->append(lawn.creature(9, 20));
    options.autoFight = true;
    ASSERT_TRUE(lawn.battle.start(options));
    for (int i = 0; i < steps && lawn.battle.isActive(); ++i) lawn.battle.update(0);
    steps % 4 ? lawn.battle.reset() : lawn.battle.abort();
    ASSERT_FALSE(lawn.battle.isActive());
  }
}

TEST_F(WholeBattle, GoesOnAloneWhenNobodyLooksAnyMore) {
  for (int steps = 0; steps < 80; ++steps) {
    lawn.game->rng.main.seed = uint32_t(steps);
    BattleStartOptions options = against(24, 20);
    options.wild = steps % 2, options.isDouble = steps % 3 == 0;
    if (!options.wild) options.foe = lawn.trainers.foeFromId(1);
    for (int species : {9, 11, 5}) options.playerParty->append(lawn.creature(species, 20));
    ASSERT_TRUE(lawn.battle.start(options));
    for (int i = 0; i < steps && lawn.battle.isActive(); ++i) {  // a battle that is watched; the choices do not come from a menu
      if (lawn.battle.phase() == BattlePhase::Command)
        lawn.quiet.faces().ui.pendingCommand = BattleAction::use(options.isDouble ? i % 2 * 2 : 0, 33, 1, 1);
      lawn.battle.update(0);
    }
    EXPECT_FALSE(lawn.battle.runToEnd().empty());
    EXPECT_FALSE(lawn.battle.isActive()) << steps << ", phase " << int(lawn.battle.phase());
  }
}

TEST_F(WholeBattle, WhoeverHearsOfTheEndMayBeginTheNextOne) {
  BattleStartOptions next = against(5), first = next;
  next.headless = first.headless = true;
  next.playerParty = lawn.party({lawn.creature(7, 50, {33})});
  std::string order;
  next.onDone = [&](std::string_view, Gen3BattleState&) { order += "second"; };
  first.onDone = [&](std::string_view result, Gen3BattleState& st) {
    EXPECT_TRUE(lawn.battle.start(next));
    order += " first";
    EXPECT_EQ(st.result, result);
  };
  EXPECT_TRUE(lawn.battle.start(first));
  EXPECT_EQ(order, "second first");
}

// With and without a screen the random numbers and the lines are the same.
TEST_F(WholeBattle, GoesTheSameWayWhoeverWatches) {
  for (int seed = 1; seed <= 20; ++seed) {
    std::array<std::pair<Lines, std::string>, 2> runs;
    for (size_t watched : {0, 1}) {
      lawn.game->rng.main.seed = uint32_t(seed);
      lawn.game->session->money = 0;
      BattleStartOptions options = against(20, 20);
      options.playerParty->append(lawn.creature(9, 24)), options.playerParty->append(lawn.creature(11, 22));
      if (seed % 3) options.wild = false, options.isDouble = seed % 3 == 1, options.foe = lawn.trainers.foeFromId(seed % 2 ? 410 : 221);
      options.headless = !watched, options.autoFight = true;
      ASSERT_TRUE(lawn.battle.start(options));
      for (int step = 0; step < 5000 && lawn.battle.isActive(); ++step) lawn.battle.update(0);
      ASSERT_FALSE(lawn.battle.isActive());
      runs[watched] = {lawn.log(), lawn.game->rng.main.state()};
    }
    EXPECT_EQ(runs[0], runs[1]) << "seed " << seed;
  }
}
