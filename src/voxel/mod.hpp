// The diorama: a three-dimensional view of generation 3, as a mod that ships with the program.
#pragma once

#include "mods/handle.hpp"

namespace voxel {

void enter(mods::ModHandle& mod);

}  // namespace voxel
