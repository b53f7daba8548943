// What every game lends to its mods; a generation adds its own records and facades.
#pragma once

#include "mods/loader.hpp"

namespace owner {

mods::ModLinks modLinks(core::Game& game);                           // files, drawing, options, which mods run
Value chipTools();                                                   // for the sound chip of generations 1 and 2
void addManager(core::Game& game, const Ref<mods::Loader>& loader);  // the screen `ManagerState`

void restartWithMods(core::Game& game);  // another set of mods needs a new start; the player is asked first

}  // namespace owner
