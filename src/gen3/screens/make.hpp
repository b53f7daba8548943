// Who adds which screens to a game; one function for each file.
#pragma once

#include "gen3/screens/screen.hpp"

namespace gen3 {

void addStartMenu(Game& game);
void addSaveMenu(Game& game);
void addNaming(Game& game);

}  // namespace gen3
