// The screens of generation 2. Each is opened by its id with one table of options, callbacks included; it calls back and stays on the stack
// until the caller removes it.
#pragma once

#include "gen2/scripts/world.hpp"
#include "gen2/session/screen_look.hpp"
#include "render/screen.hpp"

namespace gen2 {

void registerScreens(Game& game);

}  // namespace gen2
