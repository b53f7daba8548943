// Held items of the party, mail among them: giving and taking. Places from 1.
#pragma once

#include "gen3/items/item_use.hpp"
#include "gen3/screens/talk.hpp"

namespace gen3 {

void giveHeldItem(Talk& talk, const Value& item, int place, ItemUse::Source source);  // mail is written first
void showHeldItemMenu(Talk& talk, int place);
void showMailMenu(Talk& talk, int place);

}  // namespace gen3
