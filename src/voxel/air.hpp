// Everything in the air and on the ground of a frame: time of day, weather, smoke, small animals, waterfalls, clouds, footprints.
#pragma once

#include "voxel/caves.hpp"
#include "voxel/critters.hpp"
#include "voxel/day_night.hpp"
#include "voxel/footprints.hpp"
#include "voxel/scene.hpp"
#include "voxel/settings.hpp"
#include "voxel/smoke.hpp"
#include "voxel/waterfall_effects.hpp"
#include "voxel/weather3d.hpp"

namespace voxel {

struct Diorama;
struct Frame;

struct Air {
  static constexpr double LONG_AGO = -1e9;

  std::optional<DayNight> day;  // read once a second
  double dayAt = LONG_AGO;
  Settings::DayNight dayFrom = Settings::DayNight::Off;

  std::optional<double> wind;  // rises and falls gradually
  Weather3d weather;
  Smoke smoke;
  Critters critters;
  CaveAir caves;
  std::string caveMap;
  WaterfallEffects falls;
  std::string fallsMap;
  double cloudsAt = LONG_AGO, cloudX = 0, cloudY = 0, skyDrift = 0;

  Footprints prints;
  double printsAt = LONG_AGO;
  bool gameDrawsTracks = false;                  // the game itself draws the player's tracks
  size_t walkers = 0, walking = 0, effects = 0;  // in this frame

  Shape first, second;  // reused buffers
};

// The time of day of an outdoor map; null: indoors, or switched off by the player.
const DayNight* dayOf(Diorama& b, const gen3::MapDef* def);
std::string sunKeyOf(Diorama& b, const gen3::MapDef* def);
std::optional<Precipitation> precipitationOn(Diorama& b, const gen3::MapDef* def);  // precipitation that the diorama draws itself
double windOn(Diorama& b, const gen3::MapDef* def);                                 // px that the top of a tree sways
struct SkyColours {
  Colour top, bottom;
};
SkyColours skyOf(Diorama& b, const gen3::MapDef* def);

void settleAir(Diorama& b, const HeightGrid& grid, const std::string& map);        // after a new landscape was built
void fillAir(Diorama& b, const Frame& frame, SceneFrame& scene);                   // frame_air.cpp
void leavePrints(Diorama& b, const Frame& frame, std::span<const Figure> people);  // frame_prints.cpp

}  // namespace voxel
