// The built-in templates of particles, for scripts and routines: sheet, size, and how they change by themselves.
#pragma once

#include "gen3/battle_view/sprite_template.hpp"

namespace gen3 {

const SpriteTemplate* templateOf(std::string_view name);    // null: unknown
std::vector<AffineCmd> parseShapes(std::string_view text);  // as the table writes them: "-12,8*4 20,-20*4"

}  // namespace gen3
