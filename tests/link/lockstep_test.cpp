// Two games of the same generation play each other, each with its own screens and input.
#include "link/lockstep.hpp"

#include <gtest/gtest.h>

#include <cstdlib>

#include "gallery.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/battle_setup.hpp"
#include "gen1/screens/screen.hpp"
#include "gen2/battle/battle_state.hpp"
#include "gen2/battle/small_rules.hpp"
#include "link/packers.hpp"
#include "practice/imported.hpp"
#include "tests_support.hpp"

namespace links {
namespace {

using namespace gen1;

// Text that does not start with a number gives 0, so no battle is played and the closing
// expectation on wins and losses fails.
uint32_t battles(uint32_t usual) {  // BATTLES=2000 plays that many
  const char* asked = std::getenv("BATTLES");
  return asked ? uint32_t(std::atoi(asked)) : usual;
}

// A whole machine with its own clock, input and screens. Whatever the battles agree on has to come
// from equal data, an equal battle seed or the link.
struct LockstepPlayer {
  tests::Bench bench;
  Ref<Game> game;
  // Two separate streams: chance feeds the battle and starts from the same seed on all machines of
  // that battle, while dice only decides what this player does. Pressing other buttons thus never
  // uses up a draw of the battle.
  SeededRandom chance, dice;
  Ref<BattleState> battle;
  std::optional<std::string> result;
  int steps = 0;

  LockstepPlayer(const Table& data, uint64_t battleSeed, uint64_t diceSeed) : chance(battleSeed), dice(diceSeed) {
    game = make<Game>(bench.services());
    for (const auto& [name, table] : data) game->data->set(name, table);
    registerScreens(*game);
    game->save->child("player").set("name", "ANA");
    game->save->child("inventory");
    game->options->set("textSpeed", 1);
  }
  // Depends on the seed and the loaded data alone, so two machines that ask for the same seed
  // build equal parties. That is how a machine knows the peer's team without being sent it.
  Ref<Table> party(uint64_t seed) {
    SeededRandom random(seed);
    std::vector<std::string> species, moves;
    for (const auto& [id, row] : *game->data->get("kivvet").table())
      if (row["dex"].isNumber()) species.emplace_back(id.text());
    for (const auto& [id, row] : *game->data->get("moves").table())
      if (row["pp"].isNumber() && !(id == "STRUGGLE")) moves.emplace_back(id.text());
    auto any = [&](const std::vector<std::string>& from) { return from[size_t(random.draw(0, int(from.size()) - 1))]; };
    auto made = list();
    for (int i = 0; i < 3; ++i) {
      const std::string id = any(species);  // drawn before the level, whatever the compiler
      Ref<Creature> dez = Kivvet::make(game->data, id, random.draw(20, 40), random);
      // The moves from make give way to four drawn ones, and the same move may come up twice.
      dez->moves = list();
      for (int m = 0; m < 4; ++m) dez->moves->append(Kivvet::newMove(game->data, any(moves)));
      made->append(dez);
    }
    return made;
  }
  // Each machine passes its own team first, so the two players give the same teams in opposite
  // order; seat 1 is mirrored to make up for that. The finish callback keeps a pointer to this
  // player, which must therefore stay where it is.
  void begin(const Ref<Table>& own, const Ref<Table>& peers, std::shared_ptr<Link> link) {
    const bool mirrored = link->seat() == 1;
    battle = newLinked(*game, own, peers, mirrored ? "BEN" : "EVE", chance, mirrored);
    battle->peer = peerOfGen1(std::move(link), bench.clock);
    battle->onFinish = [this](const std::string& how, BattleState&) { result = how; };
    game->stack->push(battle);
  }
  // One frame of a sixtieth of a second with at most one button. top is read before anything is
  // chosen, so it tells what was on the screen when the frame began.
  void step() {
    const char* button = nullptr;
    const bool top = game->stack->top() == battle;
    ++steps;
    // With no hp left the menu is not used, and the plain buttons below take over. The dice give 0
    // to 9 and only 0 opens the party, so nine picks in ten are a fight.
    if (top && !battle->awaitsPeer && battle->phase == BattlePhase::Menu && battle->player->dez->hp > 0) {
      chooseMenu(*battle, dice.draw(0, 9) ? "fight" : "party");
    } else if (top && !battle->awaitsPeer && battle->phase == BattlePhase::MoveSelect) {
      if (dice.draw(0, 2))
        chooseMove(*battle, dice.draw(1, 4));
      else
        button = dice.draw(0, 1) ? "select" : "down";
    } else if (steps % 2) {
      // Only odd steps get here with a press, which leaves a frame without one in between. On
      // other screens a third of the presses go down, so that more than the first entry is tried.
      button = top || dice.draw(0, 2) ? "a" : "down";
    }
    // A way out of screens that the other buttons do not leave. 60 is even, so this never replaces
    // a button from the odd steps above.
    if (!top && steps % 60 == 0) button = "b";
    // The press must come before the input steps and last until the stack is updated, or the
    // screens would run the frame without it.
    if (button) game->input->sourcePress(button, "test");
    game->input->step();
    game->stack->update(1 / 60.0);
    if (button) game->input->sourceRelease(button, "test");
  }
};

TEST(Lockstep, TwoPlayersOfGeneration1FightToTheEnd) {
  practice::Imported edition("tobrin");
  std::map<std::string, int> results;
  int late = 0;
  const uint32_t last = battles(12);
  for (uint64_t seed = 1; seed <= last && !HasFailure(); ++seed) {
    SCOPED_TRACE(seed);
    const Table& data = *edition.data.tables();
    LockstepPlayer ana(data, seed, seed + 100), ben(data, seed, seed + 200), eve(data, seed, seed + 300), ivy(data, seed, seed + 400);
    const auto link = gallery(uint32_t(seed));
    ana.begin(ana.party(seed), ana.party(seed + 50), link[0]);
    ben.begin(ben.party(seed + 50), ben.party(seed), link[1]);
    eve.begin(eve.party(seed), eve.party(seed + 50), link[2]);
    ivy.begin(ivy.party(seed), ivy.party(seed + 50), link[3]);
    for (int i = 0; i < 400000 && !(ana.result && ben.result && eve.result && ivy.result); ++i) {
      if (!eve.result && i > 5000) eve.step();  // one spectator joins late
      // Adds one for each round in which eve's linkSession is a number. The expectation after the
      // loop needs this to happen at least once, or joining late was never really tried.
      late += eve.game->linkSession.isNumber();
      if (!ivy.result) ivy.step();
      if (!ana.result) ana.step();
      if (!ben.result && i % 3) ben.step();  // a slower machine
    }
    ASSERT_TRUE(ana.result && ben.result) << ana.battle->turnCount.value_or(0);
    ++results[*ana.result];
    EXPECT_EQ(*ben.result, *ana.result == "win" ? "lose" : *ana.result == "lose" ? "win" : *ana.result);
    EXPECT_EQ(eve.result, ana.result) << "who watches sees the same";
    EXPECT_EQ(ivy.result, ana.result);
    // Machines that disagree also end in a draw, so a draw only counts as a real one when ana has
    // nobody healthy left.
    EXPECT_TRUE(ana.result != "draw" || !Party::firstHealthy(*ana.battle->playerPartyView(), ana.game->data)) << "the games do not agree";
  }
  // Above 0 only if both outcomes occurred, so a run of a single battle cannot meet it.
  EXPECT_GT(results["win"] * results["lose"], 0);
  EXPECT_GT(late, 0) << "who came later never had anything to catch up with";
}

TEST(Lockstep, WhoDoesNotChooseForFiveMinutesLoses) {
  practice::Imported edition("tobrin");
  LockstepPlayer ana(*edition.data.tables(), 1, 2), ben(*edition.data.tables(), 1, 3);
  auto link = Link::pair();
  ana.begin(ana.party(1), ana.party(2), link[0]);
  ben.begin(ben.party(2), ben.party(1), link[1]);
  while (ben.battle->phase != BattlePhase::Menu) ben.step();
  for (int i = 0; i < 4000 && !ana.result; ++i) {
    // Both clocks jump to 301 seconds, one past the five minutes. The 2000 frames before that give
    // ana time to choose and become the one who waits.
    if (i == 2000) ana.bench.clock.time = ben.bench.clock.time = 5 * 60 + 1;
    ana.step();
    // Only the screens of ben run here, with no button and no choice, so his machine goes on but
    // never answers.
    ben.game->stack->update(1 / 60.0);
  }
  EXPECT_EQ(ana.result, "win");
  for (int i = 0; i < 2000 && !ben.result; ++i) ben.step();
  EXPECT_EQ(ben.result, "lose");
}

// --- generation 2

struct Player2 {
  gen2::SmallRules rules;
  SeededRandom dice;
  std::unique_ptr<gen3::CountedRandom> chance;
  Ref<gen2::BattleState> battle;
  std::string result;

  explicit Player2(uint64_t seed) : dice(seed) { rules.game->options->set("textSpeed", 1); }
  Value party(uint64_t seed) {
    SeededRandom random(seed);
    static constexpr std::string_view SPECIES[] = {"MOSS", "EMBER", "PUDDLE", "GULL", "SHADE", "PEBBLE"};
    auto made = list();
    for (int i = 0; i < 3; ++i) {
      Ref<gen2::Dez> dez = rules.creature(SPECIES[random.draw(0, 5)], random.draw(20, 40), {"TACKLE", "SPIKES"});
      for (int left = 2; left > 0; --left) {
        const std::string& move = rules.moveIds[size_t(random.draw(0, int(rules.moveIds.size()) - 1))];
        // A move that is already known is skipped and not drawn again, so two tries add at most
        // two moves to the given ones.
        if (!gen2::findMove(*dez, move)) dez->moves->append(gen2::Dez::newMove(rules.game->data, move));
      }
      made->append(dez);
    }
    return packGen2(*made);
  }
  void begin(const Value& own, const Value& peers, const std::shared_ptr<Link>& link, uint32_t seed) {
    chance = std::make_unique<gen3::CountedRandom>(seed);
    auto mine = unpackGen2(own, *rules.game), theirs = unpackGen2(peers, *rules.game);
    ASSERT_TRUE(mine && theirs) << (mine ? theirs.error() : mine.error());
    const auto fight = gen2::linkedBattle(*rules.game, *mine, *theirs, "EVE", *chance, link->seat() == 1);
    gen2::BattleOptions options;
    options.driver = peerOfGen2(link, *fight, *chance);
    options.onDone = [this](std::string_view how, gen2::Battle&) { result = how; };
    rules.game->stack->push(battle = make<gen2::BattleState>(*rules.game, fight, std::move(options)));
  }
  void step() {
    if (battle->phase == "menu")
      battle->chooseMenu("fight");
    else if (battle->phase == "moves")
      battle->chooseMove(dice.draw(1, 4));
    rules.input->sourcePress("a", "test");
    rules.input->step();
    rules.game->stack->update(1 / 60.0);
    rules.input->sourceRelease("a", "test");
  }
};

TEST(Lockstep, TwoPlayersOfGeneration2FightToTheEnd) {
  std::map<std::string, int> results;
  int late = 0;
  const uint32_t last = battles(20);
  for (uint32_t seed = 1; seed <= last && !HasFailure(); ++seed) {
    SCOPED_TRACE(seed);
    Player2 ana(seed), ben(seed + 100), eve(seed + 200), ivy(seed + 300);
    const auto link = gallery(seed);
    // Packed once and handed to all four machines, so they start from the very same teams; ben
    // gets them the other way round.
    const Value first = ana.party(seed), second = ana.party(seed + 50);
    ana.begin(first, second, link[0], seed);
    ben.begin(second, first, link[1], seed);
    eve.begin(first, second, link[2], seed);
    ivy.begin(first, second, link[3], seed);
    for (int i = 0; i < 400000 && (ana.result.empty() || ben.result.empty() || eve.result.empty() || ivy.result.empty()); ++i) {
      if (eve.result.empty() && i > 5000) eve.step();
      late += eve.rules.game->linkSession.isNumber();
      if (ivy.result.empty()) ivy.step();
      if (ana.result.empty()) ana.step();
      if (ben.result.empty() && i % 3) ben.step();
    }
    ASSERT_FALSE(ana.result.empty() || ben.result.empty())
        << ana.battle->phase << " " << ben.battle->phase << " " << ana.battle->battle->turn;
    ++results[ana.result];
    EXPECT_EQ(ben.result, ana.result == "win" ? "lose" : ana.result == "lose" ? "win" : ana.result);
    EXPECT_EQ(eve.result, ana.result) << "who watches sees the same";
    EXPECT_EQ(ivy.result, ana.result);
    EXPECT_TRUE(ana.result != "draw" || !gen2::firstHealthy(*ana.battle->battle->party)) << "the games do not agree";
  }
  EXPECT_GT(results["win"] * results["lose"], 0);
  EXPECT_GT(late, 0) << "who came later never had anything to catch up with";
}

TEST(Lockstep, WhoLiesAboutABattleEndsItAsADraw) {
  struct Case {
    const char* what;
    std::function<void(Table& choice)> lie;
  };
  // Each lie spoils an otherwise true choice. The creatures know two moves, so slot 4 names none
  // of them, and with one creature a side there is no 99 to switch to.
  const Case cases[] = {{"another state", [](Table& c) { c.set("state", std::string(24, '0')); }},
                        {"a round that is over", [](Table& c) { c.set("round", 0); }},
                        {"a move that nobody knows", [](Table& c) { c.set("slot", 4); }},
                        {"somebody else in the midst of it",
                         [](Table& c) {
                           c.set("kind", "switch");
                           c.set("slot", 99);
                         }},
                        {"no such thing", [](Table& c) { c.set("kind", "win"); }}};
  for (const Case& c : cases) {
    SCOPED_TRACE(c.what);
    Player2 ana(1), ben(2);
    // The test sits in the middle and holds link[1] towards ana and middle[0] towards ben. Only
    // the b_choice messages of ben are passed on, after the lie, and nothing that ana sends
    // reaches him.
    auto link = Link::pair(), middle = Link::pair();
    Value teams[2];
    for (int i : {0, 1}) teams[i] = packGen2(*list({ana.rules.creature(i ? "MOSS" : "EMBER", 20, {"TACKLE", "SPIKES"})}));
    ana.begin(teams[0], teams[1], link[0], 7);
    ben.begin(teams[1], teams[0], middle[1], 7);
    for (int i = 0; i < 20000 && ana.result.empty(); ++i) {
      ana.step();
      ben.step();
      if (const Ref<Table> said = middle[0]->take("b_choice")) {
        c.lie(*said);
        link[1]->send(said);
      }
    }
    EXPECT_EQ(ana.result, "draw");
  }
}

}  // namespace
}  // namespace links
