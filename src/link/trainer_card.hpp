// Trainer cards that players of generation 3 show each other.
#pragma once

#include "gen3/session/game.hpp"

namespace links {

Ref<Table> cardOf(gen3::Game& game);                        // packed for the hello message
Ref<Table> readCard(gen3::Game& game, const Table& hello);  // a record for the page "trainer_card"

}  // namespace links
