// What is in the air and on the ground of a frame: the time of day, weather, smoke, small animals, falls, clouds, and prints of those who
// walk.
#pragma once

#include "voxel/caves.hpp"
#include "voxel/critters.hpp"
#include "voxel/day_night.hpp"
#include "voxel/falls_fx.hpp"
#include "voxel/footprints.hpp"
#include "voxel/scene.hpp"
#include "voxel/settings.hpp"
#include "voxel/smoke.hpp"
#include "voxel/weather3d.hpp"

namespace voxel {

struct Bridge;
struct Frame;

struct Air {
  static constexpr double LONG_AGO = -1e9;

  std::optional<DayNight> day;  // read once in a second
  double dayAt = LONG_AGO;
  Settings::DayNight dayFrom = Settings::DayNight::Off;

  std::optional<double> wind;  // it rises and falls slowly
  Weather3d weather;
  Smoke smoke;
  Critters critters;
  CaveAir caves;
  std::string caveMap;
  FallsFx falls;
  std::string fallsMap;
  double cloudsAt = LONG_AGO, cloudX = 0, cloudY = 0, skyDrift = 0;

  Footprints prints;
  double printsAt = LONG_AGO;
  bool gameDrawsTracks = false;                  // the player's own
  size_t walkers = 0, walking = 0, effects = 0;  // of this frame

  Shape first, second;  // memory that is used again
};

// The time of day of a map under the sky; none: rooms, and players who want none.
const DayNight* dayOf(Bridge& b, const gen3::MapDef* def);
std::string sunKeyOf(Bridge& b, const gen3::MapDef* def);
std::optional<Falling> fallingOn(Bridge& b, const gen3::MapDef* def);  // as the diorama draws it
double windOn(Bridge& b, const gen3::MapDef* def);                     // px that the top of a tree sways
struct SkyColours {
  Colour top, bottom;
};
SkyColours skyOf(Bridge& b, const gen3::MapDef* def);

void settleAir(Bridge& b, const HeightGrid& grid, const std::string& map);         // on a land that was built anew
void fillAir(Bridge& b, const Frame& frame, SceneFrame& scene);                    // frame_air.cpp
void leavePrints(Bridge& b, const Frame& frame, std::span<const Stander> people);  // frame_prints.cpp

}  // namespace voxel
