// Every move of the table runs to its end, in single and double battles and by the rules of each family; the same seed gives the same
// result.
#include "gen3/battle/engine.hpp"
#include "gen3/battle/residuals.hpp"
#include "gen3/battle/ring.hpp"

using namespace gen3;
using tests::Ring;

namespace {

// All events of a move, and the state after it.
std::string account(Ring& ring, const MoveResolution& made) {
  std::string all;
  for (const BattleEvent& event : made.events)
    all += std::to_string(int(event.kind)) + event.id + event.name + ":" + std::to_string(event.moveId + event.to) + " ";
  for (int position = 0; position < 4; ++position)
    if (const Gen3Battler* who = ring.st->at(position)) {
      const int hp = Adapter::hp(who);
      EXPECT_TRUE(hp >= 0 && hp <= Adapter::maxHp(who));
      EXPECT_EQ(who->fainted, hp == 0) << position;
      all += std::to_string(hp) + who->status + " ";
    }
  return all + ring.st->rng->state();
}

void begin(Ring& ring, Random& draws, bool isDouble) {
  ring.st->drop();
  ring.st = base::make<Gen3BattleState>();
  ring.st->env = &ring.env, ring.st->rng = &draws, ring.st->session = ring.game->session;
  for (int position = 2; position < 4 && !isDouble; ++position) ring.st->absent[size_t(position)] = true;
}

std::string once(Ring& ring, int move, bool isDouble) {
  SCOPED_TRACE("move " + std::to_string(move) + (isDouble ? " of two" : ""));
  base::SeededRandom draws{uint64_t(move)};
  begin(ring, draws, isDouble);
  for (int position = 0; position < (isDouble ? 4 : 2); ++position) ring.enter(position, 7 + position, 40, {move, 33});
  Adapter adapter(*ring.st);
  std::string all;
  for (int turn = 0; turn < 2; ++turn) {
    const MoveResolution made = resolveMove(ring.at(0), &ring.at(1), move, 1, adapter);
    EXPECT_FALSE(made.events.empty() || made.texts.empty());
    EXPECT_FALSE(made.pendingChoice);
    all += account(ring, made);
    for (int position = 0; position < 4; ++position)
      if (ring.st->at(position)) clearTurnFlags(ring.at(position));
    if (ring.at(0).fainted || ring.at(1).fainted) break;
  }
  return all;
}

// Some turns of random moves, with random statuses and abilities.
std::string brawl(Ring& ring, int seed) {
  base::SeededRandom draws{uint64_t(seed)};
  const bool isDouble = seed % 2;
  begin(ring, draws, isDouble);
  auto anyMove = [&] {
    int move;
    do move = draws.draw(1, 354);
    while (!ring.moves.find(move));
    return move;
  };
  auto come = [&](int position) {
    Gen3Battler& who = ring.enter(position, draws.draw(1, 12), draws.draw(20, 60), {anyMove(), anyMove(), anyMove(), anyMove()});
    who.ability = draws.draw(0, 77);
    who.item = draws.draw(130, 225);
  };
  for (int position = 0; position < (isDouble ? 4 : 2); ++position) come(position);
  Adapter adapter(*ring.st);
  std::string all;
  for (int turn = 0; turn < 12 && !ring.st->over; ++turn) {
    for (int position = 0; position < (isDouble ? 4 : 2) && !ring.st->over; ++position) {
      Gen3Battler& who = ring.at(position);
      if (Adapter::isFainted(&who)) continue;
      const int slot = draws.draw(1, 4), target = isDouble ? (position + draws.draw(1, 3)) % 4 : oppositeOf(position);
      SCOPED_TRACE("brawl " + std::to_string(seed) + ", turn " + std::to_string(turn) + ": " + std::to_string(who.move(slot)));
      all += account(ring, resolveMove(who, &ring.at(target), who.move(slot), slot, adapter));
      for (int fallen = 0; fallen < 4 && isDouble; ++fallen)
        if (Adapter::isFainted(&ring.at(fallen))) ring.st->absent[size_t(fallen)] = true;
    }
    for (const ResidualStep& step : collectResiduals(adapter)) all += std::to_string(step.events.size()) + std::string(step.phase);
    for (int position = 0; position < 4; ++position) {
      if (!ring.st->at(position)) continue;
      clearTurnFlags(ring.at(position));
      if (!Adapter::isFainted(ring.st->at(position))) continue;
      ring.at(position).drop();
      come(position);
      ring.st->absent[size_t(position)] = false;
    }
  }
  return all;
}

}  // namespace

TEST(MoveTable, EveryMoveEnds) {
  for (const char* edition : {"brakken", "torvane", "garrith"}) {
    SCOPED_TRACE(edition);
    Ring ring(edition);
    int moves = 0;
    for (int move = 1; move < 512; ++move) {
      if (!ring.moves.find(move)) continue;
      ++moves;
      for (bool isDouble : {false, true}) EXPECT_EQ(once(ring, move, isDouble), once(ring, move, isDouble)) << move;
    }
    EXPECT_GT(moves, 200);
    for (int seed = 0; seed < 40; ++seed) EXPECT_EQ(brawl(ring, seed), brawl(ring, seed));
    ring.st->drop();
  }
}
