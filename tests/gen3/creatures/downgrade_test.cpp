/*
 * Checks how a party of generation 3 is shown to a generation 2 battle, and how the PP spent there
 * finds its way back. Moves and species are translated one by one first. Then a party and its
 * overlay, which puts other moves over single slots, become a view for the battle. The lent
 * functions repeat this with plain values, and the PP changed in the view is written to both
 * sources.
 */
#include "gen3/creatures/downgrade.hpp"

#include <gtest/gtest.h>

using namespace gen3;
using base::list;
using base::table;
using base::Value;

TEST(Downgrade, ReplacesMovesAndSpeciesUnknownToGeneration2) {
  const std::pair<Value, Value> MOVES[] = {
      {338, "FRENZY_PLANT"}, {343, "STRUGGLE"}, {400, "STRUGGLE"}, {100, 100}, {"CUT", "CUT"}, {0, {}}};
  for (const auto& [move, there] : MOVES) EXPECT_EQ(Downgrade::moveToHost(move), there) << toText(move);
  const std::pair<Value, Value> SPECIES[] = {{25, 25}, {"25", 25}, {252, {}}, {"EEL", "EEL"}, {{}, {}}};
  for (const auto& [species, there] : SPECIES) EXPECT_EQ(Downgrade::speciesToHost(species), there) << toText(species);
  EXPECT_EQ(Downgrade::foePayload(table({{"species", 7}}))->get("level"), 5);
  EXPECT_FALSE(Downgrade::foePayload(table({{"species", 300}})));

  const Value party = list({table({{"species", 7}, {"moves", list({338, 33})}, {"pp", list({7})}})});
  const Value overlay = list({table()});
  overlay[1].table()->set(2, table({{"kestmarMoveId", 352}}));
  const Downgrade::View view = Downgrade::playerBattleView(party, overlay);
  // Only the overlay's move is listed; 338 is translated too, but came from the party itself.
  ASSERT_EQ(view.replaced.size(), 1u);
  EXPECT_TRUE(view.replaced[0].moveSlot == 2 && view.replaced[0].own == 352 && view.replaced[0].instead == "WATER_PULSE");
  const Value member = view.party->get(1);
  EXPECT_TRUE(member["moves"][1] == "FRENZY_PLANT" && member["pp"][1] == 7 && member["pp"][2] == 5 && member["species"] == 7);

  const Ref<Table> lent = Downgrade::lent();  // as a mod uses it on the way there and back
  const Value there[] = {party, overlay};
  const base::Results shown = lent->get("playerBattleView").function()->call(there);
  shown[0][1]["pp"].table()->set(2, 3);
  // The writeback takes the replaced list before the view, the reverse of the order in which they
  // were returned.
  const Value back[] = {party, overlay, shown[1], shown[0]};
  EXPECT_EQ(lent->get("writebackPlayerPp").function()->call(back)[0], overlay);
  EXPECT_TRUE(overlay[1][2]["pp"] == 3 && overlay[1][2]["kestmarMoveId"] == 352);
  EXPECT_TRUE(party[1]["pp"][2] == 3 && party[1]["pp"][1] == 7 && party[1]["moves"][2] == 33);
}
