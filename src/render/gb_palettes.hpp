// The catalogue of ramps in which a player may see the whole game.
#pragma once

#include "render/palette_fx.hpp"

namespace render {

struct GbPalette {
  std::string group, name;
  Palette colors;  // lightest first
};
std::vector<GbPalette> gbPalettes();  // in the order of menus
std::optional<Palette> gbPalette(std::string_view name);

}  // namespace render
