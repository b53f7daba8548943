#include "gen3/screens/hud.hpp"
#include "gen3/screens/make.hpp"

namespace gen3 {

void registerScreens(Game& game) {
  addStartMenu(game);
  addSaveMenu(game);
  addNaming(game);
}

}  // namespace gen3
