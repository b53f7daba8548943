// Passes that are still to come: whoever writes one takes it out here.
#include "voxel/build_context.hpp"

namespace voxel {

void findForests(BuildContext&) {}
void joinRoofs(BuildContext&) {}
void shapeCrowns(BuildContext&) {}
void markBuildings(BuildContext&) {}
void furnishRooms(BuildContext&) {}
void pourFalls(BuildContext&) {}

std::optional<double> floorAt(const HeightGrid&, double, double) { return 0; }
bool insideAt(const HeightGrid&, double, double) { return false; }

}  // namespace voxel
