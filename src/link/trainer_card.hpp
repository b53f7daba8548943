// What players of generation 3 show each other of themselves.
#pragma once

#include "gen3/session/game.hpp"

namespace links {

Ref<Table> cardOf(gen3::Game& game);                        // as it travels
Ref<Table> readCard(gen3::Game& game, const Table& hello);  // a record for the page "trainer_card"

}  // namespace links
