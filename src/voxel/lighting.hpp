// Light that is baked into a landscape when it is built: sunlight and shadows, dark corners, and the light of lamps at night.
#pragma once

#include "host/image_data.hpp"
#include "voxel/height_grid.hpp"

namespace voxel {

struct Sun {  // shadow length in px for each px of height
  double x = .7, y = .45;
};
struct LightOptions {
  std::optional<Sun> sun = Sun{};  // none: no shadows
  bool room = false;               // darker near the walls
  std::function<void()> tick = [] {};
};

void bakeLight(HeightGrid& grid, const LightOptions& options = {});  // computes `sun`, `ao` and `glow`
std::vector<float> glowOf(const HeightGrid& grid);                   // empty: there are no lamps

struct LightAt {
  float sun = 1, ao = 1;
};
LightAt lightAt(const HeightGrid* grid, double x, double y);

// One pixel per column: sun, ambient occlusion, darkness at night, distance from the shore.
host::ImageData lightImage(
    const HeightGrid& grid, const std::function<void()>& tick = [] {});

}  // namespace voxel
