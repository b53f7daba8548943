// The game's own map scripts: one file for each part of the story. Their order counts where two name the same map.
#pragma once

#include "gen1/scripts/map_scripts.hpp"

namespace gen1 {

enum class Editions { All, Vessik, Others };

struct ModuleSet {
  std::span<const MapModule> (*maps)();
  Editions edition = Editions::All;
};
std::span<const ModuleSet> moduleSets();

}  // namespace gen1
