// Every move of the table runs to its end once, with few and with many on the field, by the rules of each family; and again from the same
// seed.
#include "gen3/battle/engine.hpp"
#include "gen3/battle/ring.hpp"

using namespace gen3;
using tests::Ring;

namespace {

// All that happened, and what it left.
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

std::string twice(Ring& ring, int move, bool isDouble) {
  SCOPED_TRACE("move " + std::to_string(move) + (isDouble ? " of two" : ""));
  base::SeededRandom draws{uint64_t(move)};
  ring.st->drop();
  ring.st = base::make<Gen3BattleState>();
  ring.st->env = &ring.env, ring.st->rng = &draws, ring.st->session = ring.game->session;
  for (int position = 0; position < (isDouble ? 4 : 2); ++position) ring.enter(position, 7 + position, 40, {move, 33});
  for (int position = 2; position < 4 && !isDouble; ++position) ring.st->absent[size_t(position)] = true;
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

}  // namespace

TEST(MoveTable, EveryMoveEnds) {
  for (const char* edition : {"brakken", "torvane", "garrith"}) {
    SCOPED_TRACE(edition);
    Ring ring(edition);
    int moves = 0;
    for (int move = 1; move < 512; ++move) {
      if (!ring.moves.find(move)) continue;
      ++moves;
      for (bool isDouble : {false, true}) EXPECT_EQ(twice(ring, move, isDouble), twice(ring, move, isDouble)) << move;
    }
    EXPECT_GT(moves, 200);
    ring.st->drop();
  }
}
