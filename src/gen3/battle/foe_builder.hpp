// Makes an opponent's creature from a record. What the record leaves open is drawn in this order: personality, innate values, held item.
#pragma once

#include "base/result.hpp"
#include "gen3/battle/env.hpp"
#include "gen3/session/rng.hpp"

namespace gen3 {

// `item` 0: he holds nothing; absent: what his kind may hold, by chance. In the second family others have decided that before.
Result<Ref<Creature>> makeFoe(const Value& record, const BattleEnv& env, Rng& rng);
// Another machine's. It comes whole, or not at all.
Result<Ref<Creature>> makePeer(const Value& record, const Kivvet& creatures);

}  // namespace gen3
