// The diorama: a mod of generation 3 that ships with the program.
#pragma once

#include "mods/handle.hpp"

namespace voxel {

void enter(mods::ModHandle& mod);

}  // namespace voxel
