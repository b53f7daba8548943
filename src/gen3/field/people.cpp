#include "gen3/field/people.hpp"

#include "gen3/field/field.hpp"
#include "gen3/field/field_actor.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // nothing here is built yet

namespace gen3 {

auto TrainerSight::check() -> bool { return {}; }
auto Follower::actor() const -> std::optional<FieldActor> { return {}; }

}  // namespace gen3
