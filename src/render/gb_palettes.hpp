// The catalogue of ramps in which a player may see the whole game.
#pragma once

#include "render/palette_fx.hpp"

namespace render {

std::optional<Palette> gbPalette(std::string_view name);  // lightest first. Those of the first group may end in " - Inverted"

}  // namespace render
