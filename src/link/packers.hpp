// Creatures on their way to another machine. What comes from there is checked against the running dataset, and what follows from the rest
// is worked out anew.
#pragma once

#include "base/result.hpp"
#include "creatures/creature.hpp"

namespace links {

Value packGen1(const Table& party);                                     // a list of `Creature`
Result<Ref<Table>> unpackGen1(const Value& packed, const Value& data);  // a failure is one word

}  // namespace links
