// Whole battles, from their first line to their result.
#include "gen3/battle/random_player.hpp"
#include "gen3/battle/secondary.hpp"
#include "gen3/creatures/dex.hpp"
#include "gen3/creatures/growth.hpp"
#include "gen3/creatures/storage.hpp"

using namespace gen3;
using base::list;
using base::table;
using Lines = std::vector<std::string>;

namespace {

// Each test gets a fixture of its own, so money, bag and party of one test don't reach the next.
// The creatures given to a battle are a separate list from the party in the session, which starts
// empty.
struct WholeBattle : testing::Test {
  // With the default of 50 the player's creature outclasses a wild one of level 5, so a test that
  // needs a quick win gets one; `against(90, 2)` turns this round for a defeat.
  BattleStartOptions against(int level, int own = 50) {
    return {.playerParty = fixture.party({fixture.creature(7, own, {33})}), .foe = table({{"species", 7}, {"level", level}}), .wild = true};
  }
  // Gives the table itself, not a copy, so a test can change the session through it. The field
  // must already hold a table.
  Table& session(const char* field) { return *base::Value(fixture.game->session)[field].table(); }
  int balls(int ball) { return Bag::get(fixture.items, *fixture.game->session->bag, ball); }
  tests::HeadlessBattle fixture;
};

}  // namespace

TEST_F(WholeBattle, AWildOneIsWonAndTeaches) {
  BattleStartOptions options = against(5);
  const base::Ref<Creature> own = Creature::at(*options.playerParty, 1, &fixture.kivvet);
  const int before = own->exp;
  EXPECT_EQ(fixture.fight(options), "win");
  // The end is reported once, not again by a later update.
  EXPECT_EQ(fixture.ends, Lines{"win"});
  // The whole log is compared, so an extra or a missing line fails too. It holds one attack
  // because the first hit is enough.
  EXPECT_EQ(fixture.log(),
            (Lines{"STRINGID_INTROMSG", "STRINGID_INTROSENDOUT", "STRINGID_USEDMOVE", "STRINGID_TARGETFAINTED", "STRINGID_KVVTGAINEDEXP"}));
  EXPECT_GT(own->exp, before);
}

TEST_F(WholeBattle, WhoeverCopiesAMoveLearnsAnotherAllTheSame) {
  constexpr int MIMIC = 82, BUMP = 33, GRUMBLE = 45;
  const int mimic = fixture.moveWith(MIMIC);
  const auto own = fixture.creature(7, 9, {mimic, BUMP});
  // One point short of level 10, so that any victory brings the level and with it the new move.
  own->exp = Growth::expForLevel(Growth::growthKey(fixture.kivvet.growthRate(7)), 10) - 1;
  auto use = [](int move, int slot) { return BattleAction::use(0, move, slot); };
  // The first turn is a plain hit, which gives the foe time to use its only move before it is
  // copied. The rest of the plan repeats the hit until the foe faints.
  std::vector plan{use(BUMP, 2), use(mimic, 1)};
  plan.resize(30, use(BUMP, 2));
  EXPECT_EQ(fixture.fight({.playerParty = fixture.party({own}), .foe = fixture.creature(7, 6, {GRUMBLE}), .wild = true}, plan), "win");
  EXPECT_TRUE(fixture.said("STRINGID_KVVTLEARNEDMOVE2"));
  // The copied move belonged to the battle alone: the creature still has its own move in the first
  // slot. The new one goes into the third, the first free one, with full points.
  EXPECT_EQ(own->move(1), mimic);
  ASSERT_NE(own->move(3), 0);
  EXPECT_EQ(own->pp->get(3), fixture.kivvet.movePp(own->move(3)));
}

// Without a screen there is no player to choose a move to forget.
TEST_F(WholeBattle, WhoKnowsFourMovesIsToldThatHeLearnedNoFifth) {
  constexpr int BUMP = 33;
  // The level is looked up in the cartridge's data instead of being written here, so the test
  // holds for whatever species 7 learns first.
  int level = 2;
  while (fixture.kivvet.movesLearnedAt(7, level).empty()) ++level;
  const int taught = fixture.kivvet.movesLearnedAt(7, level).front();
  std::vector<int> known{BUMP};
  // Fills up to four moves, leaving out the one to be taught and the one already there. If the
  // creature knew the taught move already, nothing would have to be refused.
  for (int move = 1; known.size() < 4; ++move)
    if (move != taught && move != BUMP) known.push_back(move);
  const auto own = fixture.creature(7, level - 1, {known[0], known[1], known[2], known[3]});
  own->exp = Growth::expForLevel(Growth::growthKey(fixture.kivvet.growthRate(7)), level) - 1;
  // Enough HP that the battle can't be lost, however weak the moves picked above are.
  own->hp = own->maxHp = 500;
  EXPECT_EQ(fixture.fight({.playerParty = fixture.party({own}), .foe = fixture.creature(7, 2, {45}), .wild = true}), "win");
  EXPECT_EQ(own->level, level);
  EXPECT_EQ(fixture.count("STRINGID_DIDNOTLEARNMOVE"), 1);
  EXPECT_FALSE(fixture.said("STRINGID_KVVTLEARNEDMOVE"));
  // All four must be the old ones in their old order; a refused move may not push one out.
  for (int slot = 1; slot <= 4; ++slot) EXPECT_EQ(own->move(slot), known[size_t(slot - 1)]);
}

TEST_F(WholeBattle, WhoGrowsIntoSomebodyElseLearnsWhatThatOneDoes) {
  constexpr int BUMP = 33;
  // Looks for a species that fits instead of naming one. It must change at this level, and its new
  // form must learn a move at the very same level.
  for (int species = 1; species < 60; ++species)
    for (int level = 3; level < 50; ++level) {
      const auto grown = Evolution(*fixture.game).pending(*fixture.party({fixture.creature(species, level, {BUMP})}), nullptr);
      if (grown.empty() || fixture.kivvet.movesLearnedAt(grown[0].toSpecies, level).empty()) continue;
      // If the old form learned something here as well, the line at the end would not tell which
      // of the two had learned it.
      if (!fixture.kivvet.movesLearnedAt(species, level).empty()) continue;
      const int taught = fixture.kivvet.movesLearnedAt(grown[0].toSpecies, level).front();
      const auto own = fixture.creature(species, level - 1, {BUMP});
      // One point short of the level, so the change is caused by the victory and not by the way
      // the creature was made.
      own->exp = Growth::expForLevel(Growth::growthKey(fixture.kivvet.growthRate(species)), level) - 1;
      EXPECT_EQ(fixture.fight({.playerParty = fixture.party({own}), .foe = fixture.creature(7, 2, {45}), .wild = true}), "win");
      EXPECT_EQ(own->species, grown[0].toSpecies);
      EXPECT_TRUE(Kivvet::knowsMove(*own, taught));
      EXPECT_TRUE(fixture.said("STRINGID_KVVTLEARNEDMOVE"));
      // One example is enough. If the search ends without any, the test fails instead of passing
      // without having checked anything.
      return;
    }
  FAIL() << "nobody does";
}

TEST_F(WholeBattle, WhoeverKnowsHowToRunGetsAway) {
  EXPECT_EQ(fixture.fight(against(5), {fixture.does("run")}), "run");
  EXPECT_EQ(fixture.log().back(), "STRINGID_KVVTFLEDUSING") << "it is in his blood";
}

// Neither has any points left, and only what strikes home hurts them.
TEST_F(WholeBattle, EndsBetweenTwoWhomHardlyAnythingTouches) {
  constexpr int SHELL = 303;
  const auto own = fixture.creature(SHELL, 20, {33}), foe = fixture.creature(SHELL, 20, {33});
  // Without points the only thing left is to struggle, which the plan below asks for in each of
  // its thirty turns.
  own->pp->set(1, 0);
  foe->pp->set(1, 0);
  const std::vector plan(30, BattleAction::use(0, BattleAction::STRUGGLE, {}));
  // Either may win; all that counts is that there is a result.
  EXPECT_NE(fixture.fight({.playerParty = fixture.party({own}), .foe = foe, .wild = true}, plan), "it goes on");
}

TEST_F(WholeBattle, WhoHasNobodyLeftLoses) {
  fixture.game->session->money = 100;
  EXPECT_EQ(fixture.fight(against(90, 2)), "lose");
  const Lines& said = fixture.log();
  // The last three lines are compared in their order: first the creature faints, then the two
  // lines of the defeat.
  EXPECT_EQ(Lines(said.end() - 3, said.end()), (Lines{"STRINGID_TARGETFAINTED", "STRINGID_PLAYERWHITEOUT", "STRINGID_PLAYERWHITEDOUT"}))
      << "his party at home is empty, so it costs nothing";
}

TEST_F(WholeBattle, ATrainerSendsOneAfterTheOther) {
  Dex dex{{.versions = fixture.versions, .constants = fixture.game->constants, .running = &fixture.game->cache, .names = &fixture.kivvet}};
  // The game only holds a pointer to this local object, so it is set back to null at the end of
  // the test.
  fixture.game->dex = &dex;
  fixture.game->session->dex = Dex::record();
  fixture.game->session->name = "ADA";
  BattleStartOptions options = against(5);
  options.wild = false;
  options.foe = fixture.trainers.foeFromId(1);  // two creatures, both at level 4
  // Neither running nor throwing a ball is allowed against a trainer. Both are refused with a line
  // of their own, and the battle still goes on to a victory.
  EXPECT_EQ(fixture.fight(options, {fixture.does("run"), fixture.does("bag", 4)}), "win");
  EXPECT_EQ(fixture.log()[0], "KITE BOY PIP\nwould like to battle!");
  EXPECT_EQ(fixture.count("STRINGID_NORUNNINGFROMTRAINERS"), 1);
  EXPECT_EQ(fixture.count("STRINGID_TRAINERBLOCKEDBALL"), 1);
  EXPECT_EQ(fixture.count("STRINGID_TARGETFAINTED"), 2);
  // Two creatures faint, but only one is sent in during the battle: the other came with the start.
  EXPECT_EQ(fixture.count("STRINGID_SWITCHINMON"), 1);
  EXPECT_EQ(fixture.count("STRINGID_PLAYERDEFEATEDTRAINER1"), 1);
  EXPECT_GT(fixture.game->session->money, 0);
  // Both of the trainer's creatures were on the field, so both must be noted as seen, including
  // the one that came in later.
  for (int species : {7, 9}) EXPECT_TRUE(dex.isSeen(fixture.game->session->dex.get(), species));
  fixture.game->dex = nullptr;
}

// The first creature faints from poison at the end of a turn, its replacement from spikes: the battle is over without another turn.
TEST_F(WholeBattle, SpikesMayFellWhoeverComes) {
  constexpr int GRUMBLE = 45;
  // Four cases: single and double, with the losing party on either side. The number in the trace
  // is the side, plus 2 for a double battle.
  for (bool isDouble : {false, true})
    for (Side side : {Side::Player, Side::Enemy}) {
      SCOPED_TRACE(int(side) + 2 * isDouble);
      auto party = [&](std::initializer_list<int> left) {
        auto made = list();
        for (int hp : left) {
          const auto dez = fixture.creature(9, 20, {GRUMBLE});
          // With 100 HP at most the numbers are easy to follow: poison fells whoever has 1 left,
          // and three layers of spikes take a quarter, 25, which is one more than the 24 of the
          // replacement.
          dez->maxHp = 100;
          dez->hp = hp;
          made->append(dez);
        }
        return made;
      };
      // A double battle has two creatures to lose before the third comes in, a single one has one
      // before the second.
      const auto falling = isDouble ? party({1, 1, 24}) : party({1, 24}), others = party({100, 100});
      BattleStartOptions options{.playerParty = side == Side::Player ? falling : others,
                                 .foe = table({{"trainerId", 1}}),
                                 .isDouble = isDouble,
                                 .headless = true,
                                 .facts = table({{"foeParty", side == Side::Player ? others : falling}, {"aiFlags", 0}})};
      options.onStarted = [&](Gen3BattleState& st) {
        // The two positions of a side lie two apart: 0 and 2, or 1 and 3. The status is kept both
        // by the battler and by its creature, so both are set.
        for (int position : {int(side), int(side) + 2})
          if (Gen3Battler* who = st.at(position)) who->status = who->dez->status = "PSN";
        setSpikes(st.sideOf(side), 3);
      };
      // Without a screen the battle runs to its end inside `start`, so the result can be read at
      // once.
      ASSERT_TRUE(fixture.battle.start(options));
      EXPECT_EQ(fixture.battle.result(), side == Side::Player ? "lose" : "win");
      EXPECT_EQ(fixture.battle.state()->turn, 1);
      EXPECT_EQ(fixture.count("STRINGID_KVVTHURTBYSPIKES"), 1);
      // Whoever stood there falls to poison and the replacement to spikes: 2 + 1 in a double
      // battle, 1 + 1 in a single one.
      EXPECT_EQ(fixture.count("STRINGID_ATTACKERFAINTED"), isDouble ? 3 : 2);
    }
}

// There is nobody else to take his place.
TEST_F(WholeBattle, WhoeverIsRevivedBesideSomebodyComesAgain) {
  // Static, so that the local class below can use it.
  static constexpr int REVIVE = 24;
  struct Medic : tests::RandomPlayer {
    using RandomPlayer::RandomPlayer;
    void openMenu(int position, const Ref<BattleAction>&) override {
      mode = Mode::Menu;
      active = position;
      // The usual choice for this position, kept as long as the second creature of the party can
      // stand. Otherwise it is replaced by the item, aimed at that creature.
      pendingCommand = playerAction(adapter->st, 1, 1, position);
      if (adapter->st.playerParty->get(2).as<Creature>()->hpLeft() > 0) return;
      pendingCommand = tests::HeadlessBattle::does("bag", REVIVE);
      pendingCommand->battler = position;
      pendingCommand->partySlot = 2;
    }
  };
  base::SeededRandom dice(1);
  Medic player(dice);
  Presentation faces = fixture.quiet.faces();
  Battle battle(
      *fixture.game, fixture.env,
      {player, faces.anim, faces.events, faces.intro, faces.switches, faces.catching, faces.exp, faces.evolution, faces.backdrop});
  Bag::add(fixture.items, *fixture.game->session->bag, REVIVE, 1);
  const auto ill = fixture.creature(7, 50, {33});
  // One point left and poisoned: it faints early, and since the party has only two creatures its
  // position stays empty until it is revived.
  ill->hp = 1;
  ill->status = "PSN";
  bool came = false;
  BattleStartOptions options{.playerParty = fixture.party({fixture.creature(7, 50, {33}), ill}),
                             .foe = table({{"trainerId", 1}}),
                             .isDouble = true,
                             .facts = table({{"foeParty", fixture.party({fixture.creature(9, 40, {45}), fixture.creature(9, 40, {45})})}})};
  // Asked at the end, while the state is still there: the third position, the player's second,
  // must be filled by somebody who has not fainted.
  options.onDone = [&](std::string_view, Gen3BattleState& st) { came = st.isPresent(2) && !Adapter::isFainted(st.at(2)); };
  ASSERT_TRUE(battle.start(options));
  for (int step = 0; battle.isActive() && step < 5000; ++step) battle.update(1 / 60.0);
  EXPECT_EQ(battle.result(), "win");
  // Reviving must also take away the poison, or it would faint again at the end of the turn.
  EXPECT_TRUE(came && ill->status.empty());
  EXPECT_EQ(balls(REVIVE), 0);
}

TEST_F(WholeBattle, SomebodyLooksOnInTheVeryFirstOne) {
  // Level 50 wins against the trainer and level 1 loses, so both endings of the scene are played.
  for (int own : {50, 1}) {
    BattleStartOptions options = against(5, own);
    options.wild = false;
    options.foe = fixture.trainers.foeFromId(3);
    options.facts = table({{"firstBattle", true}, {"earlyRival", true}, {"rivalFlags", 1}, {"victoryText", "Smell you later!"}});
    const bool won = own == 50;
    EXPECT_EQ(fixture.fight(options), won ? "win" : "lose");
    const auto at = std::ranges::find(fixture.log(), "gText_ForPetesSake");
    ASSERT_NE(at, fixture.log().end());
    // The three lines come together right after the first creatures are sent out. The check before
    // this one makes sure that they were found, as the range is taken relative to them.
    EXPECT_EQ(Lines(at - 1, at + 3), (Lines{"STRINGID_INTROSENDOUT", "gText_ForPetesSake", "gText_TheTrainerThat", "gText_TryBattling"}));
    EXPECT_EQ(fixture.count("gText_InflictingDamageIsKey"), 1);
    if (won)
      EXPECT_EQ(fixture.log().back(), "gText_WinEarnsPrizeMoney");
    else  // the rival heals the player's party: the defeat costs nothing
      EXPECT_EQ(Lines(fixture.log().end() - 2, fixture.log().end()), (Lines{"Smell you later!", "gText_HowDissapointing"}));
  }
}

TEST_F(WholeBattle, WhoeverIsCaughtComesAlong) {
  constexpr int MASTER = 1;
  Bag::add(fixture.items, *fixture.game->session->bag, MASTER, 3);
  EXPECT_EQ(fixture.fight(against(5), {fixture.does("bag", MASTER)}), "catch");
  EXPECT_EQ(balls(MASTER), 2);
  // The session's party was empty, since the battle was fought with a list of its own; the caught
  // creature therefore takes the first place.
  ASSERT_EQ(session("party").length(), 1u);
  EXPECT_EQ(Creature::at(session("party"), 1, &fixture.kivvet)->species, 7);

  // Without room for the creature the ball stays in the bag, and the turn does not count.
  for (int slot = 2; slot <= 6; ++slot) session("party").append(fixture.creature(7, 5));
  // Deposits until the storage refuses, so that neither party nor boxes have room.
  while (Storage::deposit(*fixture.game->session, fixture.creature(7, 5), fixture.kivvet)) {
  }
  // The throw is refused and the battle goes on, so it ends with a victory. The count of balls
  // stays at the 2 that the first battle left.
  EXPECT_EQ(fixture.fight(against(5), {fixture.does("bag", MASTER)}), "win");
  EXPECT_TRUE(fixture.said("STRINGID_BOXISFULL"));
  EXPECT_EQ(balls(MASTER), 2);
}

// If the player enters the name that it already has, the creature keeps no nickname. The naming screen has told where it goes.
TEST_F(WholeBattle, WhoeverIsCaughtMayKeepHisName) {
  constexpr int MASTER = 1;
  base::Ref<core::ScreenState> page;
  Value written;
  // Stands in for the naming screen: it keeps the function to call with the name and gives an
  // empty page, so the test decides when the player is done.
  fixture.game->screens.builtIn("naming", {.make = [&](core::Game&, base::Args a) {
                                  written = a[0]["onDone"];
                                  return page = base::make<core::ScreenState>();
                                }});
  std::vector<Value> heard;
  fixture.runtime.listen(
      events::Event::KivvetCaught, [&](const Value& told) { heard.push_back(told); }, 0, "test");
  Bag::add(fixture.items, *fixture.game->session->bag, MASTER, 1);
  while (session("party").length() < 6) session("party").append(fixture.creature(7, 5));

  struct Watched : CatchSeq {  // as with a screen, the creature is stored only after its nickname
    explicit Watched(Game& game) : game(game) {}
    // Catches at once without any rolls. It stores the creature of position 1, the wild one, and
    // sets the result that the battle reads afterwards.
    bool begin(Adapter& adapter, const Throw& thrown, Say) override {
      stored = catching::storeCaught(game, adapter.st, *adapter.st.at(1), thrown.item, true);
      result = "catch";
      return true;
    }
    Game& game;
  } ball(*fixture.game);
  base::ScriptedRandom dice{90, MASTER, 1, 1, 1};  // a ball from the bag; yes, a nickname
  tests::RandomPlayer player(dice);
  const Presentation faces = fixture.quiet.faces();
  Battle battle(*fixture.game, fixture.env,
                {player, faces.anim, faces.events, faces.intro, faces.switches, ball, faces.exp, faces.evolution, faces.backdrop});
  ASSERT_TRUE(battle.start(against(5)));
  for (int step = 0; step < 100 && battle.isActive(); ++step) {
    battle.update(0);
    // Until the naming screen is asked for there is nothing to do but to let the battle go on.
    if (!page) continue;
    EXPECT_TRUE(heard.empty()) << "not before it has its name";
    // The page leaves the stack before the name is handed over. Emptying `page` at the same time
    // makes sure that the name is given only once.
    core::leave(*fixture.game->stack, std::exchange(page, nullptr).get());
    // The name entered is the species' own, which must count as no nickname at all.
    const Value shown = fixture.kivvet.name(7).value_or("");
    written.function()->call(std::span(&shown, 1));
  }
  EXPECT_EQ(battle.result(), "catch");
  EXPECT_EQ(player.log.back(), "STRINGID_GIVENICKNAMECAPTURED");
  ASSERT_EQ(heard.size(), 1u);
  // The party was filled up to six, so the creature goes to the first place of the first box, and
  // the event says so.
  EXPECT_TRUE(heard[0]["box"] == 1 && heard[0]["slot"] == 1);
  EXPECT_FALSE(Storage::at(*fixture.game->session, {1, 1}, fixture.kivvet)->nickname);
}

TEST_F(WholeBattle, AGhostCantBeCaught) {
  Bag::add(fixture.items, *fixture.game->session->bag, 1, 1);
  BattleStartOptions options = against(5);
  options.facts = table({{"ghost", true}});
  EXPECT_EQ(fixture.fight(options, {fixture.does("bag", 1), fixture.does("run")}), "run");
  EXPECT_TRUE(fixture.said("STRINGID_ITDODGEDBALL"));
  // The ghost dodges, but the ball is used up all the same; only running ends this battle.
  EXPECT_EQ(balls(1), 0);
}

TEST_F(WholeBattle, ASafariEndsWithTheLastBall) {
  fixture.game->session->safari = table({{"balls", 2}});
  BattleStartOptions options = against(5);
  options.foe.table()->set("species", 9);
  options.facts = table({{"safari", true}});
  // Builds one safari command. The command is made anew each time, since the kind of throw is
  // written into it.
  auto throws = [&](const char* what) {
    auto action = fixture.does("safari");
    action->action = what;
    return action;
  };
  // What the creature does is left to chance, so the battle is repeated with two fresh balls until
  // the wanted end comes up.
  for (int again = 0; again < 50; ++again) {  // until a creature neither flees nor is caught by either ball
    session("safari").set("balls", 2);
    const std::string end = fixture.fight(options, {throws("bait"), throws("ball"), throws("ball")});
    const int left = session("safari").get("balls").whole();
    // Being caught or fleeing is a valid end too, but running out is valid only if the count has
    // really reached zero.
    ASSERT_TRUE(end == "catch" || end == "run" || (end == "no_safari_balls" && !left)) << end << " with " << left;
    if (end != "no_safari_balls") continue;
    EXPECT_EQ(fixture.log().back(), "STRINGID_OUTOFSAFARIBALLS");
    return;
  }
  FAIL() << "never";
}

TEST_F(WholeBattle, BadInputIsRefused) {
  BattleStartOptions options = against(5);
  options.playerParty = list();
  // `fight` gives the reason instead of a result when the battle is refused.
  EXPECT_EQ(fixture.fight(options), "empty party");
  options = against(5);
  options.foe = table({{"species", 9999}, {"level", 5}});  // a species without data
  EXPECT_EQ(fixture.fight(options), "species 9999 has no moves at level 5");
  options = against(5);
  // A trainer without creatures.
  options.wild = false;
  options.foe = table({{"party", list()}, {"trainerId", 1}});
  // A trainer with an empty party is accepted at the start, so the battle must be aborted before
  // the next one can begin.
  EXPECT_TRUE(fixture.battle.start(options));
  fixture.battle.abort();
  options = against(5);
  options.isDouble = true;  // a wild battle is always a single one
  EXPECT_EQ(fixture.fight(options), "win");
  EXPECT_FALSE(fixture.battle.state()->isDouble);
}

TEST_F(WholeBattle, MayBeDroppedAnywhereAndTheNextOneStarts) {
  // The number of the round is also the number of updates before the battle is dropped, so each
  // round stops one step later than the last. Wild and trainer battles take turns, and each third
  // is asked to be double.
  for (int steps = 0; steps < 60; ++steps) {
    BattleStartOptions options = against(20, 20);
    options.wild = steps % 2;
    options.isDouble = steps % 3 == 0;
    if (!options.wild) options.foe = fixture.trainers.foeFromId(410);
    options.playerParty->append(fixture.creature(9, 20));
    options.autoFight = true;
    ASSERT_TRUE(fixture.battle.start(options));
    for (int i = 0; i < steps && fixture.battle.isActive(); ++i) fixture.battle.update(0);
    // There are two ways to drop a battle, and after both of them it must count as inactive and
    // allow the next start.
    if (steps % 4)
      fixture.battle.reset();
    else
      fixture.battle.abort();
    ASSERT_FALSE(fixture.battle.isActive());
  }
}

TEST_F(WholeBattle, GoesOnAloneWhenNobodyLooksAnyMore) {
  for (int steps = 0; steps < 80; ++steps) {
    // A seed for each round makes the battle repeatable; a failure names the round.
    fixture.game->rng.main.seed = uint32_t(steps);
    BattleStartOptions options = against(24, 20);
    options.wild = steps % 2;
    options.isDouble = steps % 3 == 0;
    if (!options.wild) options.foe = fixture.trainers.foeFromId(1);
    for (int species : {9, 11, 5}) options.playerParty->append(fixture.creature(species, 20));
    ASSERT_TRUE(fixture.battle.start(options));
    // Only the first steps are watched. After that `runToEnd` has to take over from whatever phase
    // the battle is in, even in the middle of a turn.
    for (int i = 0; i < steps && fixture.battle.isActive(); ++i) {  // a battle that is watched; the choices do not come from a menu
      if (fixture.battle.phase() == BattlePhase::Command)
        fixture.quiet.faces().ui.pendingCommand = BattleAction::use(options.isDouble ? i % 2 * 2 : 0, 33, 1, 1);
      fixture.battle.update(0);
    }
    // It must also give the result if the battle was already over before the call.
    EXPECT_FALSE(fixture.battle.runToEnd().empty());
    EXPECT_FALSE(fixture.battle.isActive()) << steps << ", phase " << int(fixture.battle.phase());
  }
}

TEST_F(WholeBattle, WhoeverHearsOfTheEndMayBeginTheNextOne) {
  BattleStartOptions next = against(5), first = next;
  next.headless = first.headless = true;
  // `first` is a copy of `next` and shares its party, so the second battle gets one of its own;
  // otherwise it would start with creatures that have already fought.
  next.playerParty = fixture.party({fixture.creature(7, 50, {33})});
  std::string order;
  next.onDone = [&](std::string_view, Gen3BattleState&) { order += "second"; };
  first.onDone = [&](std::string_view result, Gen3BattleState& st) {
    // Starts a battle from within the report of the last one. Without a screen it runs to its end
    // right here, so "second" is written before " first".
    EXPECT_TRUE(fixture.battle.start(next));
    order += " first";
    // The state of the first battle must still be intact, although another one has been started
    // and finished in the meantime.
    EXPECT_EQ(st.result, result);
  };
  EXPECT_TRUE(fixture.battle.start(first));
  EXPECT_EQ(order, "second first");
}

// With and without a screen the random numbers and the lines are the same.
TEST_F(WholeBattle, GoesTheSameWayWhoeverWatches) {
  for (int seed = 1; seed <= 20; ++seed) {
    std::array<std::pair<Lines, std::string>, 2> runs;
    for (size_t watched : {0, 1}) {
      fixture.game->rng.main.seed = uint32_t(seed);
      // The prize of the run before must not carry over, as both runs need the same beginning.
      fixture.game->session->money = 0;
      BattleStartOptions options = against(20, 20);
      options.playerParty->append(fixture.creature(9, 24));
      options.playerParty->append(fixture.creature(11, 22));
      // Multiples of three stay wild; of the other seeds, those with remainder 1 are double and
      // those with remainder 2 single battles against a trainer.
      if (seed % 3) {
        options.wild = false;
        options.isDouble = seed % 3 == 1;
        options.foe = fixture.trainers.foeFromId(seed % 2 ? 410 : 221);
      }
      options.headless = !watched;
      options.autoFight = true;
      ASSERT_TRUE(fixture.battle.start(options));
      // The run without a screen is already over after `start` and skips this loop; the watched
      // one is driven by updates without any time passing.
      for (int step = 0; step < 5000 && fixture.battle.isActive(); ++step) fixture.battle.update(0);
      ASSERT_FALSE(fixture.battle.isActive());
      // The state of the generator is kept beside the lines: a single extra draw in one of the
      // runs shows there, even if every line is the same.
      runs[watched] = {fixture.log(), fixture.game->rng.main.state()};
    }
    EXPECT_EQ(runs[0], runs[1]) << "seed " << seed;
  }
}
