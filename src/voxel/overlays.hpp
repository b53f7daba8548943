// Text that the diorama draws over a finished frame.
#pragma once

namespace voxel {

struct Diorama;

void drawOverlays(Diorama& b, bool again);  // `again`: this frame ends a second time

}  // namespace voxel
