// Packs creatures for another machine. Received ones are checked against the running dataset, and derived values are computed anew.
#pragma once

#include "base/result.hpp"
#include "creatures/creature.hpp"
#include "gen2/creatures/dez.hpp"

namespace links {

Value packGen1(const Table& party);                                     // a list of `Creature`
Result<Ref<Table>> unpackGen1(const Value& packed, const Value& data);  // a failure is one word
Value packOne(const creatures::Creature& dez);
Result<Ref<creatures::Creature>> unpackOne(const Value& entry, const Value& data);

Value packGen2(const Table& party);  // a list of `Dez`
Result<Ref<Table>> unpackGen2(const Value& packed, gen2::Game& game);
Value packOne(const gen2::Dez& dez);
Result<Ref<gen2::Dez>> unpackOne(const Value& entry, gen2::Game& game);

// --- shared checks
inline bool within(const Value& number, int low, int high) {  // a whole number
  return number.isNumber() && number == number.whole(low - 1) && number.whole() >= low && number.whole() <= high;
}
bool isName(const Value& name, size_t most);

}  // namespace links
