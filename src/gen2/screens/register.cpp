/*
 * Hands the game to each group of screens in turn, so that they are added in one place.
 */
#include "gen2/battle/battle_start.hpp"
#include "gen2/screens/add_screens.hpp"

namespace gen2 {

void registerScreens(Game& game) {
  addBootScreens(game);
  addMenuScreens(game);
  addPartyScreens(game);
  addCreatureScreens(game);
  addLetterScreens(game);
  addPlaceScreens(game);
  BattleStart::addScreens(game);
}

}  // namespace gen2
