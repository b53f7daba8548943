// Story flags: keys of the save's `flags`, true or absent.
#pragma once

#include <string_view>

#include "core/ids/gen1.hpp"

namespace core::gen1::flags {
#define ID(name) inline constexpr std::string_view name = #name
#include "core/ids/gen1_flags.inc"
#undef ID
}  // namespace core::gen1::flags
