// Makes an opponent's creature from a record. What the record leaves open is drawn in this order: personality, innate values, held item.
#pragma once

#include "base/result.hpp"
#include "gen3/battle/env.hpp"
#include "gen3/session/rng.hpp"

namespace gen3 {

// `item` 0: it holds nothing; absent: what its species may hold, by chance. In the second family absent means nothing, too: there a wild
// creature gets its item later, by `wildHeldItem`.
Result<Ref<Creature>> makeFoe(const Value& record, const BattleEnv& env, Rng& rng);
// A creature that another machine has sent. Nothing is filled in: a missing field is an error.
Result<Ref<Creature>> makePeer(const Value& record, const Kivvet& creatures);

}  // namespace gen3
