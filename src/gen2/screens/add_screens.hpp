// Registers the screens of generation 2 by their ids, a function for each group.
#pragma once

#include "gen2/screens/screens.hpp"

namespace gen2 {

template <class S>
void add(Game& game, const char* id) {
  game.screens.builtIn(id, {.make = [](core::Game& g, Args a) -> Ref<core::ScreenState> { return make<S>(g, argument(a, 0)); }});
}

void addBootScreens(Game& game);
void addMenuScreens(Game& game);      // START, saving, options, names
void addPartyScreens(Game& game);     // lists of creatures, summary, moves
void addCreatureScreens(Game& game);  // evolution, eggs, trades, the KIVDEX
void addLetterScreens(Game& game);
void addPlaceScreens(Game& game);  // bag, shop, computer, map, gear, card

}  // namespace gen2
