// GLSL sources of the diorama's shaders.
#pragma once

#include <string_view>

namespace voxel {

extern const std::string_view SCENE_SHADER;  // for everything in the scene
extern const std::string_view BLUR_SHADER;   // blurs the distance when the picture is copied

}  // namespace voxel
