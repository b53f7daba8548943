// Species that the story names. All others are `DEZ_` and their three digits in the national index.
#pragma once

#include <string_view>

#include "core/ids/gen1.hpp"

namespace core::gen1::species {
#define ID(name) inline constexpr std::string_view name = #name
ID(STARTER_FIRE);
ID(STARTER_WATER);
ID(STARTER_GRASS);
ID(FOLLOWER);
ID(SLEEPER);
ID(ROOFLING);
ID(KICKFIGHTER);
ID(PUNCHFIGHTER);
ID(FLOPFISH);
ID(SEASTEED);
ID(HELIX_DEZ);
ID(DOME_DEZ);
ID(RESIN_DEZ);
ID(SPARKBALL);
ID(BLASTBALL);
ID(VOLT_BIRD);
ID(ICE_BIRD);
ID(FIRE_BIRD);
ID(LONE_DEZ);
ID(ASSISTANT);
ID(DEZ_007);
ID(DEZ_008);
ID(DEZ_009);
ID(DEZ_030);
ID(DEZ_033);
ID(DEZ_035);
ID(DEZ_037);
ID(DEZ_040);
ID(DEZ_063);
ID(DEZ_105);
ID(DEZ_123);
ID(DEZ_127);
ID(DEZ_137);
ID(DEZ_147);
#undef ID
}  // namespace core::gen1::species
