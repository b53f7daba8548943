// Species that rules name, by national number. `LETTER_FORM` is the one that comes as a letter.
#pragma once

#include <string_view>

#include "core/ids/gen2.hpp"

namespace core::gen2::species {
#define ID(name) inline constexpr std::string_view name = #name
ID(DEZ_025);  // LIGHT_BALL
ID(DEZ_083);  // STICK
ID(DEZ_104);  // THICK_CLUB
ID(DEZ_105);  // THICK_CLUB
ID(DEZ_113);  // LUCKY_PUNCH
ID(DEZ_132);  // METAL_POWDER
ID(DEZ_201);
#undef ID
inline constexpr std::string_view LETTER_FORM = DEZ_201;
}  // namespace core::gen2::species
