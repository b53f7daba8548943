// Light that is baked into a landscape once, when it is built: sun and shadow, what lies in corners, and the pools around lamps at night.
#pragma once

#include "host/image_data.hpp"
#include "voxel/height_grid.hpp"

namespace voxel {

struct Sun {  // how far a shadow goes, in px for each of height
  double x = .7, y = .45;
};
struct LightOptions {
  std::optional<Sun> sun = Sun{};  // none: no shadows
  bool room = false;               // darker towards the walls
  std::function<void()> tick = [] {};
};

void bakeLight(HeightGrid& grid, const LightOptions& options = {});  // sun, ao, glow
std::vector<float> glowOf(const HeightGrid& grid);                   // empty where there are no lamps

struct LightAt {
  float sun = 1, ao = 1;
};
LightAt lightAt(const HeightGrid* grid, double x, double y);

// A pixel for each column: sun, ao, darkness of the night, distance from the shore.
host::ImageData lightImage(
    const HeightGrid& grid, const std::function<void()>& tick = [] {});

}  // namespace voxel
