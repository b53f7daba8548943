// Every move of the table runs to its end, in single and double battles and by the rules of each family; the same seed gives the same
// result.
#include "gen3/battle/battle_fixture.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/residuals.hpp"

using namespace gen3;
using tests::BattleFixture;

namespace {

// All events of a move, and the state after it.
std::string account(BattleFixture& fixture, const MoveResolution& made) {
  // This string is what two runs are compared by, so whatever may differ between them has to go
  // into it.
  std::string all;
  for (const BattleEvent& event : made.events)
    all += std::to_string(int(event.kind)) + event.id + event.name + ":" + std::to_string(event.moveId + event.to) + " ";
  // A single battle leaves positions 2 and 3 empty, and they add nothing.
  for (int position = 0; position < 4; ++position)
    if (const Gen3Battler* who = fixture.st->at(position)) {
      const int hp = Adapter::hp(who);
      EXPECT_TRUE(hp >= 0 && hp <= Adapter::maxHp(who));
      // The flag and the hp must agree after each move: fainted at 0 hp, and not before.
      EXPECT_EQ(who->fainted, hp == 0) << position;
      all += std::to_string(hp) + who->status + " ";
    }
  // The generator's state comes last, so a run that drew one number more is told apart even if its
  // events and hp are the same.
  return all + fixture.st->rng->state();
}

// Gives the fixture a new battle state, so nothing of an earlier run can change this one. The old
// state is dropped first, since the fixture loses its reference to it in the next step. The state
// borrows `draws`, which lives only as long as the caller's run, so each run has to begin here.
void begin(BattleFixture& fixture, Random& draws, bool isDouble) {
  fixture.st->drop();
  fixture.st = base::make<Gen3BattleState>();
  fixture.st->env = &fixture.env;
  fixture.st->rng = &draws;
  fixture.st->session = fixture.game->session;
  // Positions 2 and 3 count as absent in a single battle.
  for (int position = 2; position < 4 && !isDouble; ++position) fixture.st->absent[size_t(position)] = true;
}

std::string once(BattleFixture& fixture, int move, bool isDouble) {
  SCOPED_TRACE("move " + std::to_string(move) + (isDouble ? " of two" : ""));
  // The move's own number is the seed, so both runs of one move get the same draws.
  base::SeededRandom draws{uint64_t(move)};
  begin(fixture, draws, isDouble);
  for (int position = 0; position < (isDouble ? 4 : 2); ++position) fixture.enter(position, 7 + position, 40, {move, 33});
  Adapter adapter(*fixture.st);
  std::string all;
  // The second turn meets what the first has left behind, such as a lock or a charge.
  for (int turn = 0; turn < 2; ++turn) {
    const MoveResolution made = resolveMove(fixture.at(0), &fixture.at(1), move, 1, adapter);
    EXPECT_FALSE(made.events.empty() || made.texts.empty());
    // Nothing here turns on interactive choices, so a move must not stop to wait for an answer.
    EXPECT_FALSE(made.pendingChoice);
    all += account(fixture, made);
    for (int position = 0; position < 4; ++position)
      if (fixture.st->at(position)) clearTurnFlags(fixture.at(position));
    if (fixture.at(0).fainted || fixture.at(1).fainted) break;
  }
  return all;
}

// Some turns of random moves, with random statuses and abilities.
std::string brawl(BattleFixture& fixture, int seed) {
  base::SeededRandom draws{uint64_t(seed)};
  // Odd seeds are double battles: 20 of the 40 seeds.
  const bool isDouble = seed % 2;
  begin(fixture, draws, isDouble);
  auto anyMove = [&] {
    int move;
    // Draws again until the table has a row of that number, because the numbers may have gaps.
    do {
      move = draws.draw(1, 354);
    } while (!fixture.moves.find(move));
    return move;
  };
  auto come = [&](int position) {
    Gen3Battler& who = fixture.enter(position, draws.draw(1, 12), draws.draw(20, 60), {anyMove(), anyMove(), anyMove(), anyMove()});
    who.ability = draws.draw(0, 77);
    who.item = draws.draw(130, 225);
  };
  for (int position = 0; position < (isDouble ? 4 : 2); ++position) come(position);
  Adapter adapter(*fixture.st);
  std::string all;
  for (int turn = 0; turn < 12 && !fixture.st->over; ++turn) {
    for (int position = 0; position < (isDouble ? 4 : 2) && !fixture.st->over; ++position) {
      Gen3Battler& who = fixture.at(position);
      if (Adapter::isFainted(&who)) continue;
      // In a double battle the offset of 1 to 3 reaches anyone but the user, his partner included:
      // position 2 with offset 3 aims at (2 + 3) % 4 = 1.
      const int slot = draws.draw(1, 4), target = isDouble ? (position + draws.draw(1, 3)) % 4 : oppositeOf(position);
      SCOPED_TRACE("brawl " + std::to_string(seed) + ", turn " + std::to_string(turn) + ": " + std::to_string(who.move(slot)));
      all += account(fixture, resolveMove(who, &fixture.at(target), who.move(slot), slot, adapter));
      // Whoever fell is marked absent at once, so the moves left in this turn already find the
      // place empty. In a single battle the fainted check above is enough.
      for (int fallen = 0; fallen < 4 && isDouble; ++fallen)
        if (Adapter::isFainted(&fixture.at(fallen))) fixture.st->absent[size_t(fallen)] = true;
    }
    // What happens at the end of a turn enters the account as the number of events and the name of
    // each step.
    for (const ResidualStep& step : collectResiduals(adapter)) all += std::to_string(step.events.size()) + std::string(step.phase);
    for (int position = 0; position < 4; ++position) {
      if (!fixture.st->at(position)) continue;
      clearTurnFlags(fixture.at(position));
      if (!Adapter::isFainted(fixture.st->at(position))) continue;
      // The fallen battler is dropped before another enters in his place, and only then does the
      // place stop being absent.
      fixture.at(position).drop();
      come(position);
      fixture.st->absent[size_t(position)] = false;
    }
  }
  return all;
}

}  // namespace

TEST(MoveTable, EveryMoveEnds) {
  for (const char* edition : {"brakken", "torvane", "garrith"}) {
    SCOPED_TRACE(edition);
    BattleFixture fixture(edition);
    int moves = 0;
    for (int move = 1; move < 512; ++move) {
      if (!fixture.moves.find(move)) continue;
      ++moves;
      for (bool isDouble : {false, true}) EXPECT_EQ(once(fixture, move, isDouble), once(fixture, move, isDouble)) << move;
    }
    // Without this bound, a table that failed to load would pass, as the loop would skip each
    // number.
    EXPECT_GT(moves, 200);
    for (int seed = 0; seed < 40; ++seed) EXPECT_EQ(brawl(fixture, seed), brawl(fixture, seed));
    // Each `begin` drops the state before its own, so the last one is left to be dropped here.
    fixture.st->drop();
  }
}
