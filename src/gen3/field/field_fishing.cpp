#include "gen3/field/field.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // nothing here is built yet

namespace gen3 {

auto Field::startFishing(std::string_view rod) -> bool { return {}; }
auto Field::fishingPose() const -> std::optional<FishingPose> { return {}; }
void Field::updateFishing() {}
auto Field::openDottedHoleDoor() -> bool { return {}; }

}  // namespace gen3
