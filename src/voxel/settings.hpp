// `Settings`: the player's options for the diorama, parsed. `Preset`: the level of detail for a quality setting.
#pragma once

#include "gen3/session/map_def.hpp"
#include "voxel/height_grid.hpp"

namespace mods {
struct ModHandle;
}

namespace voxel {

struct Preset {
  std::string_view name;
  int budget;       // px drawn in three dimensions, where the resolution follows the device
  int block, step;  // relief of leaves and rocks: voxels that share a height, and px between two heights
  int view;         // px of ground that are visible north of the player
  bool half;        // only every other frame is drawn
  BuildOptions::Round round;
  bool blur = true, minimal = false;  // `minimal`: fewer maps are kept, and there are fewer particles
};

// Enumerators are in the order of the menu.
struct Settings {
  enum class Quality : uint8_t { Auto, High, Balanced, Potato };
  enum class Resolution : uint8_t { Auto, Full, Half, Pixel };
  enum class IndoorZoom : uint8_t { Fit, Off };
  enum class DayNight : uint8_t { Game, Device, Off };
  enum class TreeStyle : uint8_t { Classic, Rounded, RoundedPlus };
  enum class Breath : uint8_t { Off, Subtle, Normal };
  enum class Rate : uint8_t { Auto, Full, Half };
  static constexpr std::array<double, 4> PITCH = {0, 30, 45, 55};  // degrees from straight down, by level
  static constexpr std::array<std::string_view, 4> LEVELS = {"OFF", "LOW", "MID", "HIGH"};

  int level = 0;
  double yaw = 0, heightScale = 1, zoom = 1, solid = 0;  // `solid`: thickness of bodies in px
  Quality quality{};
  Resolution resolution{};
  IndoorZoom indoorZoom{};
  DayNight daynight = DayNight::Off;
  TreeStyle treeStyle{};
  Breath breath{};
  Rate rate{};
  bool relief = false, sunShadows = false, weather3d = false, blur = false, roundTrees = false, roofs = false, blink = false,
       nightlights = false, reflect = false, sway = false, critters = false, smoke = false, footprints = false, clouds = false,
       waves = false, caveFx = false, falls = false, wholeMaps = true, nearMaps = false, prebuild = false, shadows = false, xray = false,
       perf = false;

  static Settings of(const mods::ModHandle& mod);
  static int levelOf(const mods::ModHandle& mod);

  const Preset& preset(int tier) const;  // `tier` is used where the quality is automatic
  BuildOptions::Round round(const Preset& preset) const { return roundTrees ? preset.round : BuildOptions::Round::None; }
  std::string reliefKey(const Preset& preset) const;  // changes whenever trees and rocks would get another shape
};

// Whether a map is outdoors. If the cartridge does not say, its ground decides.
class Outdoors {
 public:
  bool operator()(const gen3::MapDef* def);
  std::optional<double> green(const gen3::MapDef& def);  // the share of water and tall grass; none: the map has no cells

 private:
  std::unordered_map<std::string, double> known_;  // by map
};

}  // namespace voxel
