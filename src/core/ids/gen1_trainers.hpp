// Trainer classes. With `#` and the number of a party they name a victory: "OPP_LEADER1#1".
#pragma once

#include <string_view>

#include "core/ids/gen1.hpp"

namespace core::gen1::classes {
#define ID(name) inline constexpr std::string_view name = #name
ID(OPP_RIVAL1);
ID(OPP_RIVAL2);
ID(OPP_RIVAL3);
ID(OPP_PROF_MENTOR);
ID(OPP_LEADER1);
ID(OPP_LEADER2);
ID(OPP_LEADER4);
ID(OPP_LEADER5);
ID(OPP_LEADER6);
ID(OPP_LEADER7);
ID(OPP_LT_LEADER3);
ID(OPP_BOSS);
ID(OPP_ELITE1);
ID(OPP_ELITE2);
ID(OPP_ELITE3);
ID(OPP_ELITE4);
ID(OPP_GANG);
ID(OPP_BLACKBELT);
ID(OPP_CHIEF);
ID(OPP_COOLTRAINER_M);
ID(OPP_COOLTRAINER_F);
ID(OPP_JUGGLER);
#undef ID
}  // namespace core::gen1::classes
