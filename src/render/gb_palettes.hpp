// The catalogue of colour ramps that a player may choose for the whole game.
#pragma once

#include "render/palette_fx.hpp"

namespace render {

std::optional<Palette> gbPalette(std::string_view name);  // lightest first. Those of the first group may end in " - Inverted"

}  // namespace render
