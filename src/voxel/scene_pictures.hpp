// The diorama's small textures, all computed: soft dots, prints, shadows, and a seamless cloud pattern.
#pragma once

#include "host/image_data.hpp"

namespace voxel {

host::ImageData glowPicture();    // 16×16: a bright centre with a soft edge
host::ImageData puffPicture();    // 16×16
host::ImageData printPicture();   // 8×8
host::ImageData shadowPicture();  // 16×8
host::ImageData cloudPattern();   // 128×128: white where there is a cloud

double cloudHash(int x, int y, int octave);  // 0 … 1

}  // namespace voxel
