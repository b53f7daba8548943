// Packs creatures of generation 3 for another machine.
#pragma once

#include "gen3/creatures/kivvet.hpp"
#include "gen3/items/items_data.hpp"

namespace links {

Value packGen3(const gen3::Creature& dez, const gen3::Kivvet& kivvet);
// A failure is one word. `level`: the level at which everybody fights, instead of the creature's own.
Result<Ref<gen3::Creature>> unpackGen3(const Value& entry, const gen3::Kivvet& kivvet, const gen3::ItemsData& items,
                                       std::optional<int> level = {});

}  // namespace links
