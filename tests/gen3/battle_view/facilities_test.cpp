// Battle houses with their own rules: how their referees judge, and what creatures do there without orders.
#include "gen3/battle_view/facilities.hpp"

#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/battle_fixture.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/prize.hpp"
#include "gen3/battle_view/arena.hpp"
#include "gen3/battle_view/dome.hpp"
#include "gen3/battle_view/palace.hpp"

namespace gen3 {

struct Draws final : Random {  // gives the draws that a test cares about; then the lowest
  std::vector<int> values;
  size_t next = 0;
  void are(std::vector<int> first) {
    values = std::move(first);
    next = 0;
  }
  // A value outside the asked range is moved to its nearer end, so 3 asked for between 0 and 2
  // gives 2. Once the queue is empty `next` stands still, and so it tells how many of the prepared
  // rolls were taken.
  int draw(int low, int high) override { return next < values.size() ? std::clamp(values[next++], low, high) : low; }
  std::string state() const override { return {}; }
  bool restore(std::string_view) override { return false; }
};

// Both sides stand without ability, item or type, so that none of these bends a result. The base
// class has made `st` and the battlers before `adapter` is bound to that same state.
struct FacilityFight : tests::BattleFixture {
  FacilityFight() : BattleFixture("torvane") {
    st->rng = &draws;
    for (int position : {0, 1}) {
      Gen3Battler& who = at(position);
      who.ability = 0;
      who.item = 0;
      who.type1 = 0;
      who.type2.reset();
      who.isFirstTurn = 0;
    }
  }
  void knows(int position, std::initializer_list<int> moves) {
    int slot = 0;
    for (int move : moves) {
      at(position).dez->moves->set(++slot, move);
      at(position).dez->pp->set(slot, 10);
    }
  }
  Draws draws;
  Adapter adapter{*st};
};

TEST(Arena, ARefereeDecidesOnTheThirdTurn) {
  using Result = Arena::Result;
  struct Case {
    Arena::Pair mind, skill, hp;  // `hp`: out of 50, with which both began
    Result result;
    int own, foe;
  };
  // Each of mind, skill and HP gives 2 points to the better side, or 1 to both when they are
  // equal. In the third row mind and skill go to the player and HP to the foe, hence 4 to 2; in
  // the second, mind and skill cancel each other out and equal HP make it 3 to 3.
  constexpr Case CASES[] = {{{1, 1}, {0, 0}, {50, 50}, Result::Tie, 3, 3},
                            {{3, 1}, {-2, 4}, {50, 50}, Result::Tie, 3, 3},
                            {{3, 1}, {5, 4}, {20, 50}, Result::PlayerWon, 4, 2},
                            {{1, 2}, {1, 1}, {49, 50}, Result::PlayerLost, 1, 5}};
  for (const Case& c : CASES) {
    FacilityFight fight;
    Arena arena(*fight.game, table(), {});
    arena.start(*fight.st);
    for (int position : {0, 1}) fight.at(position).dez->hp = 50;
    for (int turn = 0; turn < 3; ++turn) {
      fight.st->turn = turn;
      EXPECT_FALSE(arena.turnStart(*fight.st, fight.adapter, true));
      EXPECT_EQ(arena.counter, turn);
      // The third turn is left open here, so that the scores can be put in just before its end is
      // judged.
      if (turn == 2) break;
      EXPECT_FALSE(arena.endTurn(*fight.st, fight.adapter, true));
      EXPECT_FALSE(arena.lastJudgment);
    }
    arena.mind = c.mind;
    arena.skill = c.skill;
    for (int position : {0, 1}) fight.at(position).dez->hp = c.hp[size_t(position)];
    EXPECT_FALSE(arena.endTurn(*fight.st, fight.adapter, true));
    ASSERT_TRUE(arena.lastJudgment);
    EXPECT_EQ(arena.lastJudgment->result, c.result);
    EXPECT_EQ(arena.lastJudgment->totals[2], (Arena::Pair{c.own, c.foe}));
    // The judgment takes the loser's HP. Neither side of a tie is a winner, so there both must be
    // down to 0.
    EXPECT_EQ(Adapter::hp(&fight.at(0)) > 0, c.result == Result::PlayerWon);
    EXPECT_EQ(Adapter::hp(&fight.at(1)) > 0, c.result == Result::PlayerLost);

    fight.enter(1, 5, 20, {33});  // the next creature starts anew
    fight.st->turn = 3;
    arena.turnStart(*fight.st, fight.adapter, true);
    EXPECT_EQ(arena.counter, 0);
    EXPECT_EQ(arena.skill, Arena::Pair{});
  }
}

TEST(Arena, MovesAreWorthWhatTheyDo) {
  constexpr int BUMP = 33, PROTECT_EFFECT = 111, SLEEP = 47;
  FacilityFight fight;
  Arena arena(*fight.game, table({{"mindRatings", table()}}), {});
  arena.start(*fight.st);
  // Skill points add up over the calls, so the difference is what one move earned. The calls below
  // build on each other, because what a move leaves on the battlers changes the worth of the next.
  auto worth = [&](int position, int move) {
    const int before = arena.skill[size_t(position)];
    fight.knows(position, {move});
    arena.resolveMove(*fight.st, fight.adapter, *BattleAction::use(position, move, 1, 1 - position));
    return arena.skill[size_t(position)] - before;
  };
  EXPECT_EQ(worth(0, BUMP), 1);
  EXPECT_EQ(worth(0, fight.moveWith(PROTECT_EFFECT)), 0) << "it hides";
  EXPECT_EQ(worth(1, BUMP), 0) << "somebody hid";
  fight.at(0).expProtected = false;
  fight.at(1).status = "SLP";
  fight.at(1).sleepTurns = 4;
  EXPECT_EQ(worth(0, SLEEP), -2) << "it slept already";
  EXPECT_EQ(worth(1, BUMP), 0) << "it sleeps";
}

TEST(Dome, RemembersHowItEnded) {
  FacilityFight fight;
  Dome dome;
  dome.start(*fight.st);
  dome.resolveMove(*fight.st, fight.adapter, *BattleAction::use(0, 33, 1));
  fight.at(1).dez->hp = 0;
  dome.resolveMove(*fight.st, fight.adapter, *BattleAction::use(1, 47, 1));
  const Table& memory = *fight.st->session->frontierDomeLastMoves;
  EXPECT_EQ(memory.get("player"), 33);
  EXPECT_EQ(memory.get("opponent"), 0) << "who lies there moves nothing";
  // The foe lies at 0 HP already, but a loss turns into a draw only once the player's creature is
  // down too; a win stays a win even then. The stored outcome is read before the last call, which
  // ends differently.
  EXPECT_EQ(dome.finalResult(*fight.st, "lose"), "lose");
  fight.at(0).dez->hp = 0;
  EXPECT_EQ(dome.finalResult(*fight.st, "lose"), "draw");
  EXPECT_EQ(memory.get("outcome"), "draw");
  EXPECT_EQ(dome.finalResult(*fight.st, "win"), "win");
}

// Rolls below 50 attack, below 70 defend; with few HP it is the other way round.
Ref<Table> likings() {
  auto likes = table(), ids = table();
  for (int nature = 0; nature < 25; ++nature) {
    auto row = table();
    // The first two numbers are the bounds in good health: a roll of 49 attacks, 69 defends and 70
    // supports. The other two are for few HP: no roll is below 0 and every roll up to 99 is below
    // 100, so such a creature always defends.
    for (int i = 0; i < 4; ++i) row->set(i, std::array{50, 70, 0, 100}[size_t(i)]);
    likes->set(nature, row);
    ids->set(nature, 0);
  }
  auto lines = table(), refusals = table();
  lines->set(0, "DESPERATE");
  refusals->set(4, "LOST");
  return table({{"moveGroupLikelihood", likes},
                {"moveTarget", ids},
                {"flavorTextId", ids},
                {"flavorTextTable", lines},
                {"inobedientStringIds", refusals}});
}

TEST(Palace, CreaturesDoAsTheyPlease) {
  constexpr int BUMP = 33, TAIL = 45, HARDEN = 5, SLEEP = 47;  // attacks, supports, defends, supports
  struct Case {
    const char* what;
    std::array<int, 4> moves, pp;
    std::vector<int> draws;  // from the group on
    int move;                // 0: it does nothing
  };
  // In the fourth row 0 asks for an attack, but BUMP has no PP. The next 0 hits that same empty
  // slot and is passed over, 3 finds SLEEP, and 49 lets it act, while the 50 of the row after
  // makes it refuse. In the sixth row 60 asks for a defence that is not there; 1 and 3 hit
  // supporting moves and are passed over, 2 finds the second BUMP, and 0 lets it act.
  const Case CASES[] = {{"strikes", {TAIL, BUMP, HARDEN, 0}, {9, 9, 9, 0}, {49}, BUMP},
                        {"defends", {TAIL, BUMP, HARDEN, 0}, {9, 9, 9, 0}, {69}, HARDEN},
                        {"helps", {TAIL, BUMP, HARDEN, 0}, {9, 9, 9, 0}, {70}, TAIL},
                        {"has nothing to strike with, and takes any", {BUMP, HARDEN, TAIL, SLEEP}, {0, 9, 9, 9}, {0, 0, 3, 49}, SLEEP},
                        {"… or none", {BUMP, HARDEN, TAIL, SLEEP}, {0, 9, 9, 9}, {0, 0, 3, 50}, 0},
                        {"has two to strike with and none to defend", {BUMP, TAIL, BUMP, SLEEP}, {9, 9, 9, 9}, {60, 1, 3, 2, 0}, BUMP},
                        {"has nothing left at all", {BUMP, TAIL, 0, 0}, {0, 0, 0, 0}, {0}, 0}};
  for (const Case& c : CASES) {
    SCOPED_TRACE(c.what);
    FacilityFight fight;
    Palace palace(likings());
    palace.start(*fight.st);
    for (int slot = 1; slot <= 4; ++slot) {
      fight.at(0).dez->moves->set(slot, c.moves[size_t(slot - 1)]);
      fight.at(0).dez->pp->set(slot, c.pp[size_t(slot - 1)]);
    }
    palace.turnStart(*fight.st, fight.adapter, true);
    // Set after the start of the turn, so that the first value is the roll for the group.
    fight.draws.are(c.draws);
    Facility::Actions chosen{BattleAction::use(0, BUMP, 1)};
    palace.actions(*fight.st, chosen);
    // An empty answer lets the move in `chosen` go on, which `actions` may have exchanged for the
    // ordered BUMP; a filled one ends the attempt with its text.
    const std::optional<MoveResolution> done = palace.resolveMove(*fight.st, fight.adapter, *chosen[0]);
    EXPECT_EQ(done.has_value(), c.move == 0);
    EXPECT_EQ(done ? 0 : chosen[0]->move, c.move);
    EXPECT_EQ(done ? done->texts : std::vector<std::string>(), std::vector<std::string>(done ? 1 : 0, "LOST"));
    for (int slot = 1; slot <= 4; ++slot) EXPECT_EQ(fight.at(0).dez->pp->get(slot), c.pp[size_t(slot - 1)]);
  }
}

// The AI weighs all moves that the creature knows, also those outside of the group that its nature chose: where all are equally good, one
// of those may win.
TEST(Palace, HabitsMayWinOverAWish) {
  constexpr int TAIL = 45, BUMP = 33, HARDEN = 5;
  FacilityFight fight;
  const Value dear = list({table({{"op", "score"}, {"delta", 127}})});
  fight.minds = AiPack(table({{"table", list({"Dear"})}, {"scripts", table({{"Dear", dear}})}}));
  fight.st->aiFlags = 1;
  fight.knows(0, {TAIL, BUMP, HARDEN});
  Palace palace(likings());
  palace.start(*fight.st);
  palace.turnStart(*fight.st, fight.adapter, true);
  fight.draws.are({49, 0, 0, 0, 0, 3});  // it would attack; four rolls, and a choice among equals
  Facility::Actions chosen{BattleAction::use(0, BUMP, 2)};
  palace.actions(*fight.st, chosen);
  // The 49 wished for BUMP, the only attack; the closing 3 lands on HARDEN, which belongs to
  // another group.
  EXPECT_EQ(chosen[0]->move, HARDEN);
}

TEST(Palace, HalfOfTheHpChangesTheMind) {
  FacilityFight fight;
  std::string said;
  fight.adapter.sink = [&](const std::string& text) { said += text + " "; };
  Palace palace(likings());
  palace.start(*fight.st);
  Creature& dez = *fight.at(0).dez;
  dez.hp = dez.maxHp / 2;
  EXPECT_FALSE(palace.turnStart(*fight.st, fight.adapter, false)) << "nobody has moved yet";
  fight.st->turn = 1;
  EXPECT_TRUE(palace.turnStart(*fight.st, fight.adapter, false));
  dez.hp = dez.maxHp;
  fight.st->turn = 2;
  EXPECT_FALSE(palace.turnStart(*fight.st, fight.adapter, false)) << "once";
  EXPECT_EQ(said, "DESPERATE ");
  fight.knows(0, {33, 5, 45, 0});
  Facility::Actions chosen{BattleAction::use(0, 33, 1)};
  // No rolls are prepared, so the roll for the group is 0. In good health that is below 50 and
  // would mean the attack 33; here it is not below 0 but below 100, which means the defence 5.
  palace.actions(*fight.st, chosen);
  EXPECT_EQ(chosen[0]->move, 5) << "it stays so, however well it feels";
}

// In the pyramid even a faster creature may fail to flee, and Pickup finds the pyramid's items; in the pike fleeing works, and Pickup finds
// nothing.
TEST(WalkedFacilities, WhoRunsAndWhoFinds) {
  constexpr int POTION = 13;
  tests::PracticeGame isles("torvane");
  for (const std::string_view kind : {"pyramid", "pike"}) {
    SCOPED_TRACE(kind);
    FacilityFight fight;
    Gen3BattleState& st = *fight.st;
    st.facility = makeFacility(*isles.game, kind);
    st.wild = true;
    st.pyramid = kind == "pyramid";
    fight.at(0).dez->speed = 100;
    fight.at(1).dez->speed = 50;
    fight.draws.are({160});
    EXPECT_EQ(tryFlee(fight.adapter, fight.at(0)), kind == "pike");
    Creature& dez = *fight.at(0).dez;
    dez.ability = PICKUP;
    dez.heldItem = 0;
    fight.draws.are({0, 1});
    EXPECT_EQ(prize::pickup(*fight.game, st).size(), size_t(kind == "pyramid"));
    EXPECT_EQ(dez.heldItem, kind == "pyramid" ? POTION : 0);
    // The pyramid takes one of the two prepared rolls; the pike gives up before it rolls at all.
    EXPECT_EQ(fight.draws.next, size_t(kind == "pyramid"));
  }
}

}  // namespace gen3
