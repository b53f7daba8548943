// Text that the diorama draws over a finished frame.
#pragma once

namespace voxel {

struct Bridge;

void drawOverlays(Bridge& b, bool again);  // `again`: this frame ends a second time

}  // namespace voxel
