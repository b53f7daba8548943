// Two players in one contest: both machines build the same one, exchange moves, and end with the leader's result. The contest engine is a
// fake.
#include <gtest/gtest.h>

#include "gen3/creatures/ribbons.hpp"
#include "link/contest_link.hpp"

namespace links {
namespace {

// Computes everything from the species and the shared random numbers, so both machines get equal
// contests only if they agree on those. It also keeps the arguments of setLinkAIContestants for
// the test to check.
struct Engine final : ContestEngine {
  int players = 0, rank = -1;
  bool cleared = false;

  Ref<Table> buildContestDez(const Value& from) override {
    auto dez = table({{"species", from}, {"moves", table()}, {"secret", table()}});
    // Slot 1 is left open on purpose: the other machine must read it as 0.
    dez->child("moves").set(0, 7);
    dez->child("moves").set(2, 9);
    return dez;
  }
  Ref<Table> begin(const Start& start) override {
    auto contest = table({{"mons", table()}, {"round1", table()}, {"turnOrder", table()}, {"totals", table()}});
    contest->set("contest", table({{"appealNumber", 0}}));
    contest->set("category", start.category);
    // Puts the first random number into the contest, where it shows which seed was used.
    contest->set("first", start.chance.next());
    return contest;
  }
  void setLinkAIContestants(Table& contest, int already, int best, bool won, gen3::GbaRandom& chance) override {
    players = already;
    rank = best;
    cleared = won;
    // The players have the first seats and computers fill the rest: with two players, seats 2 and
    // 3.
    for (int who = already; who < 4; ++who) contest.child("mons").set(who, table({{"species", chance.next() % 300}}));
  }
  void calculateRound1Points(Table& contest) override {
    for (int who = 0; who < 4; ++who) contest.child("round1").set(who, contest.get("mons")[who]["species"].whole() % 50);
  }
  void sortContestants(Table& contest) override {
    for (int who = 0; who < 4; ++who) contest.child("turnOrder").set(who, who);
  }
};

struct Side {
  Engine engine;
  gen3::Rng rng;
  gen3::Creature dez;
  std::unique_ptr<ContestLink> link;
  std::optional<ContestLink::Outcome> outcome;

  void enter(const std::shared_ptr<Link>& end, int category, int rank, int species) {
    link = std::make_unique<ContestLink>(end, false);
    // The ribbon of the category sets the rank with which this side enters.
    gen3::Ribbons::set(dez, gen3::Ribbons::COUNTED[category], rank);
    link->enter(engine, rng, {.category = category, .dez = dez, .contestant = species, .gameCleared = true, .seed = 0u});
  }
};

TEST(ContestLink, BothSeeTheSameContest) {
  const auto ends = Link::pair();
  Side one, two;
  // The ranks are 3 and 1. The better is 3, so the engines must be given 2 for the computers.
  one.enter(ends[0], 0, 3, 25);
  two.enter(ends[1], 0, 1, 133);
  // Both sides advance in turn, because each needs what the other one sent before it can go on.
  for (int i = 0; i < 10; ++i) {
    one.outcome = one.link->step();
    two.outcome = two.link->step();
  }
  ASSERT_EQ(one.outcome, ContestLink::Outcome::Ok);
  ASSERT_EQ(two.outcome, ContestLink::Outcome::Ok);
  EXPECT_EQ(one.link->contest->get("first"), 0) << "the first number of seed 0";
  EXPECT_EQ(two.engine.players, 2);
  EXPECT_EQ(two.engine.rank, 2) << "one below the better of them";
  EXPECT_TRUE(two.engine.cleared);
  const Value mine = two.link->contest->get("mons")[1], his = two.link->contest->get("mons")[0];
  EXPECT_TRUE(mine["isPlayer"].truthy() && !his["isPlayer"].truthy());
  EXPECT_EQ(his["moves"][2], 9);
  EXPECT_EQ(his["moves"][1], 0);

  // A block sent in the leader's name is ignored.
  ends[1]->send(table({{"type", "game3_contest_block"}, {"key", "move:0"}, {"from", 0}, {"data", table({{"move", 66}})}}));
  // A call has three results: an error, nothing yet, or the moves. Here nothing has come from the
  // other side, and the forged move 66 must not count as an answer.
  EXPECT_FALSE(*one.link->exchangeMoves(5));
  // Changes one machine's copy, so that the states no longer match. The exchange still succeeds,
  // and the difference is just noted in desync.
  two.link->contest->child("totals").set(0, 1);
  two.link->contest->child("contest").set("applauseLevel", 3);
  const auto moves = two.link->exchangeMoves(6);
  ASSERT_TRUE(moves && *moves);
  EXPECT_EQ(**moves, (std::array{5, 6, 0, 0}));
  ASSERT_TRUE(two.link->desync) << "they do not applaud alike";
  EXPECT_EQ(two.link->desync->seat, 0);
  // The same call is repeated until the answer is there. Now it holds the other player's 6.
  EXPECT_EQ((**one.link->exchangeMoves(5))[1], 6);

  // The leader's total is the one that counts: 42 replaces the 1 that was set on the second
  // machine.
  one.link->contest->child("totals").set(0, 42);
  EXPECT_FALSE(*one.link->exchangeFinalStandings());
  EXPECT_TRUE(*two.link->exchangeFinalStandings());
  EXPECT_EQ(two.link->contest->get("totals")[0], 42);

  EXPECT_FALSE(*one.link->standby());
  EXPECT_TRUE(*two.link->standby());
}

TEST(ContestLink, WhoWantsAnotherOneOrGoesEndsIt) {
  {
    const auto ends = Link::pair();
    Side one, two;
    one.enter(ends[0], 0, 0, 25);
    // The two chose categories 0 and 4, so both get DiffContest instead of a contest.
    two.enter(ends[1], 4, 0, 133);
    for (int i = 0; i < 10; ++i) {
      one.outcome = one.link->step();
      two.outcome = two.link->step();
    }
    EXPECT_EQ(one.outcome, ContestLink::Outcome::DiffContest);
    EXPECT_EQ(two.outcome, one.outcome);
    two.link->abort();
    EXPECT_EQ(one.link->standby().error(), "closed");
  }
  const auto ends = Link::pair();
  Side alone;
  alone.enter(ends[0], 0, 0, 25);
  // Nobody answers for 3600 steps, which is a minute at 60 steps a second. The next step gives up.
  for (int i = 0; i < 3600; ++i) ASSERT_FALSE(alone.link->step());
  EXPECT_EQ(alone.link->step(), ContestLink::Outcome::Error);
}

}  // namespace
}  // namespace links
