// Story flags: names in the save's `events`, and numbers in its `engineFlags`.
#pragma once

#include <string_view>

#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen2.hpp"

namespace core::gen2::flags {
#define ID(name) inline constexpr std::string_view name = #name
#define SAME(name) using core::gen1::flags::name
// Rows of the menu and cards of the gear
SAME(EVENT_GOT_KIVDEX);
ID(EVENT_GOT_KIVGEAR);
ID(EVENT_GOT_MAP_CARD);
ID(EVENT_GOT_PHONE_CARD);
ID(EVENT_GOT_RADIO_CARD);
#undef ID
#undef SAME
inline constexpr int ENGINE_REACHED_R2_CITY = 21;
}  // namespace core::gen2::flags
