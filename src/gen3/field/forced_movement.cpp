#include "gen3/field/forced_movement.hpp"

#include "gen3/field/field.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // nothing here is built yet

namespace gen3 {

auto ForcedMovement::isForcedMovementTile(Behaviors::Id id) const -> bool { return {}; }
auto ForcedMovement::tryDoMetatileBehaviorForcedMovement(Behaviors::Id id) -> Tried { return {}; }
auto ForcedMovement::applyTileForcedMovement(Behaviors::Id id) -> bool { return {}; }
auto ForcedMovement::tryUpdatePlayerSpinDirection() -> bool { return {}; }
void ForcedMovement::registerStepCallback(std::string_view name, StepCallback callback) {}
auto ForcedMovement::runStepCallback() -> bool { return {}; }
void ForcedMovement::reset() {}
auto ForcedMovement::isForced() -> bool { return {}; }
auto ForcedMovement::fieldControlsLocked() const -> bool { return {}; }
void ForcedMovement::onStepFinished() {}

}  // namespace gen3
