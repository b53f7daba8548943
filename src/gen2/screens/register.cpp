#include "gen2/screens/make.hpp"

namespace gen2 {

void registerScreens(Game& game) {
  addBootScreens(game);
  addMenuScreens(game);
  addPartyScreens(game);
  addCreatureScreens(game);
  addPlaceScreens(game);
}

}  // namespace gen2
