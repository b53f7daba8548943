#pragma once

#include <string_view>

namespace voxel {

extern const std::string_view SCENE_SHADER;  // all that is drawn in the room
extern const std::string_view BLUR_SHADER;   // what is far away, when the picture is copied

}  // namespace voxel
