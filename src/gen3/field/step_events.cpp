#include "gen3/field/step_events.hpp"

#include "gen3/field/field.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // nothing here is built yet

namespace gen3 {

void StepEvents::update() {}
auto StepEvents::step() -> bool { return {}; }
void StepEvents::flush() {}

}  // namespace gen3
