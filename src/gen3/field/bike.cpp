#include "gen3/field/bike.hpp"

#include "gen3/field/field.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // nothing here is built yet

namespace gen3 {

auto Bike::has() const -> bool { return {}; }
void Bike::clearState() {}
void Bike::updateCounterSpeed(int counter) {}
auto Bike::playerSpeed() const -> Speed { return {}; }
void Bike::historyUpdate(const core::Input* input) {}
void Bike::update(const core::Input* input) {}
void Bike::stop() {}
auto Bike::getOnOff(std::string_view kind) -> bool { return {}; }
auto Bike::bikingDisallowedByPlayer() const -> bool { return {}; }
auto Bike::notUsingAcroOnBumpySlope() const -> bool { return {}; }
auto Bike::onRail() const -> bool { return {}; }
void Bike::beginCyclingRoadChallenge() {}
void Bike::resetCyclingRoadChallenge() {}
auto Bike::finishCyclingRoadChallenge() const -> Run { return {}; }

}  // namespace gen3
