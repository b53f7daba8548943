// The small pictures of the diorama, drawn by sums: soft dots, prints, shadows, and clouds that go on without a seam.
#pragma once

#include "host/image_data.hpp"

namespace voxel {

host::ImageData glowPicture();    // 16×16: a bright heart with a soft rim
host::ImageData puffPicture();    // 16×16
host::ImageData printPicture();   // 8×8
host::ImageData shadowPicture();  // 16×8
host::ImageData cloudPattern();   // 128×128: white under a cloud

double cloudHash(int x, int y, int octave);  // 0 … 1

}  // namespace voxel
