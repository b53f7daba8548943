/*
 * Builds the party copy that a battle works on, hands menus the party as it now stands, and sums
 * levels for the transition. `fromSession` copies each creature, lays the overlay's moves over the
 * copy and notes them in `remaps`. `currentParty` writes the player's battlers back into the
 * running battle's party before handing it out.
 */
#include "gen3/battle/party_view.hpp"

#include "gen3/battle/positions.hpp"

namespace gen3::party_view {

BattleParty fromSession(const Value& party, const Value& overlay, const Kivvet& creatures) {
  constexpr int UNKNOWN_PP = 5;
  BattleParty made{base::list(), {}};
  Table* from = party.table();
  for (int slot = 1; from; ++slot) {
    const Ref<Creature> own = Creature::at(*from, slot, &creatures);
    if (!own) break;
    const Ref<Creature> dez = own->copy();
    made.party->append(dez);
    for (int place = 1; place <= Creature::MOVES; ++place) {
      const Value beside = overlay[slot][place];
      const int move = beside["kestmarMoveId"].whole();
      // A place without a move id in the overlay keeps the copied move and its PP.
      if (!move || !dez->moves) continue;
      if (!dez->pp) dez->pp = base::list({0, 0, 0, 0});
      dez->moves->set(place, move);
      // The overlay's PP come first, then those of the creature's own record, then 5.
      dez->pp->set(place, beside["pp"].whole(own->pp ? own->pp->get(place).whole(UNKNOWN_PP) : UNKNOWN_PP));
      made.remaps.push_back({slot, place, move});
    }
  }
  return made;
}

Ref<Table> currentParty(const Game& game) {
  if (const Gen3BattleState* st = game.battle ? game.battle->running() : nullptr) {
    for (int position : {0, 2})
      if (const Gen3Battler* who = st->at(position)) syncBattlerToParty(*st, *who);
    return st->playerParty;
  }
  return game.session && game.session->party ? game.session->party : base::list();
}

std::pair<int, int> doubleTransitionLevels(Table& player, Table& foe, const Kivvet& creatures) {
  auto sum = [&](Table& party, bool ableOnly) {
    int levels = 0, count = 0;
    for (int slot = 1; slot <= int(party.length()) && count < 2; ++slot) {
      const Ref<Creature> dez = Creature::at(party, slot, &creatures);
      if (!dez || (ableOnly && (!dez->able() || dez->species == Kivvet::SPECIES_EGG))) continue;
      // The sum wraps like a byte: levels 200 and 100 give 44.
      levels = (levels + dez->level) % 256;
      ++count;
    }
    return levels;
  };
  // Fainted creatures and eggs are passed over for the player only; the foe's first two count in
  // whatever state they are.
  return {sum(player, true), sum(foe, false)};
}

}  // namespace gen3::party_view
