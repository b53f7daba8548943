// A move from its announcement to its end: what is said and shown, in this order and with these draws.
#include "gen3/battle/ability_ids.hpp"
#include "gen3/battle/engine.hpp"
#include "gen3/battle/ring.hpp"

using namespace gen3;
using tests::Ring;

namespace {

// Joins the events into one string, one word for each, parted by spaces, so a test compares their
// order as well as their kinds. A message loses its nine leading characters "STRINGID_", a hit on
// battler 1 becomes "hit1", and a kind that has no word here becomes "?" and the battler. A Move
// event must carry a target, because targetId is read unchecked.
std::string trace(const std::vector<BattleEvent>& events) {
  std::string all;
  for (const BattleEvent& event : events) {
    using Kind = BattleEvent::Kind;
    const std::string who = event.battler ? std::to_string(*event.battler) : "";
    if (!all.empty()) all += ' ';
    if (event.kind == Kind::Msg)
      all += event.id.starts_with("STRINGID_") ? event.id.substr(9) : event.id;
    else if (event.kind == Kind::Move)
      all += "move" + std::to_string(event.moveId) + ">" + std::to_string(*event.targetId);
    else if (event.kind == Kind::Anim)
      all += event.name;
    else
      all += (event.kind == Kind::Hit           ? "hit"
              : event.kind == Kind::Hp          ? "hp"
              : event.kind == Kind::Faint       ? "faint"
              : event.kind == Kind::StatusApply ? "ill"
              : event.kind == Kind::StatusClear ? "well"
                                                : "?") +
             who;
  }
  return all;
}

constexpr int BUMP = 33;

struct Bout : Ring {
  explicit Bout(std::string_view edition = "brakken") : Ring(edition) {
    // The state keeps a pointer to this Bout's own script, so a copied Bout would still draw from
    // the first one's numbers.
    st->rng = &draws;
    for (int position : {0, 1}) at(position).ability = NO_ABILITY;
  }
  std::string use(int position, int slot, std::initializer_list<int> drawn) {
    draws.add(drawn);
    const MoveResolution made = resolveMove(at(position), &at(oppositeOf(position)), at(position).move(slot), slot, adapter);
    // Leftover numbers mean that the move drew less often than expected, which the events alone
    // would not show.
    EXPECT_EQ(draws.left(), 0u);
    return trace(made.events);
  }
  base::ScriptedRandom draws;
  Adapter adapter{*st};
};

}  // namespace

TEST(MoveRoad, ABump) {
  Bout bout;
  const int pp = bout.at(0).pp()->get(2).whole();
  EXPECT_EQ(bout.use(0, 2, {1, 1, 100}), "USEDMOVE move33>1 hit1") << "it hits, not critically, as hard as it can";
  EXPECT_EQ(bout.at(0).pp()->get(2), pp - 1);
  EXPECT_TRUE(bout.at(0).lastMoveId == BUMP && bout.at(1).expLastTakenMove == BUMP && bout.at(1).expLastLandedMove == BUMP);
  // One draw is enough here: a miss ends the move before the critical and damage draws, but the PP
  // is still spent.
  EXPECT_EQ(bout.use(0, 2, {100}), "USEDMOVE ATTACKMISSED");
  EXPECT_EQ(bout.at(0).pp()->get(2), pp - 2);
  bout.at(1).dez->hp = 1;
  EXPECT_EQ(bout.use(0, 2, {1, 1, 100}), "USEDMOVE move33>1 hit1 faint1 TARGETFAINTED well1");
  bout.at(0).pp()->set(2, 0);
  EXPECT_EQ(bout.use(0, 2, {}), "USEDMOVE BUTNOPPLEFT");
}
