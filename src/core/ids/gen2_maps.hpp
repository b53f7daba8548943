// Maps, landmarks and badges that rules name.
#pragma once

#include <array>
#include <string_view>

#include "core/ids/gen1_items.hpp"
#include "core/ids/gen2.hpp"

namespace core::gen2::maps {
inline constexpr std::string_view KIVCENTER_2F = "KIVCENTER_2F";  // above every healing centre; its stairs lead back to the right one
inline constexpr std::string_view R1_PORT = "R1_PORT";            // where the player returns to from a game that ran inside this one
inline constexpr std::string_view LAST_MAP = "LAST_MAP";          // the target of a warp back to where the player came from
}  // namespace core::gen2::maps

namespace core::gen2::landmarks {
inline constexpr std::string_view LANDMARK_CONTEST_PARK = "LANDMARK_CONTEST_PARK", LANDMARK_LEAGUE_ROAD = "LANDMARK_LEAGUE_ROAD",
                                  LANDMARK_FAST_SHIP = "LANDMARK_FAST_SHIP";
// Their numbers in the order of the landmarks, which saves keep. 0: none.
inline constexpr int CONTEST_PARK = 19, REGION1 = 46, LEAGUE_ROAD = 87, FAST_SHIP = 94;
inline constexpr int GIFT = 0x7E, EVENT = 0x7F;  // never on a map: the origin of gifts and of creatures from events
}  // namespace core::gen2::landmarks

namespace core::gen2::badges {
#define ID(name) inline constexpr std::string_view name = #name
#define SAME(name) using core::gen1::items::name
ID(R2_BADGE_1);
ID(R2_BADGE_2);
ID(R2_BADGE_3);
ID(R2_BADGE_4);
ID(R2_BADGE_5);
ID(R2_BADGE_6);
ID(R2_BADGE_7);
ID(R2_BADGE_8);
SAME(R1_BADGE_1);
SAME(R1_BADGE_2);
SAME(R1_BADGE_3);
SAME(R1_BADGE_4);
SAME(R1_BADGE_5);
SAME(R1_BADGE_6);
SAME(R1_BADGE_7);
SAME(R1_BADGE_8);
#undef ID
#undef SAME
inline constexpr std::array REGION2_BADGE_ORDER{R2_BADGE_1, R2_BADGE_2, R2_BADGE_3, R2_BADGE_4,
                                                R2_BADGE_5, R2_BADGE_6, R2_BADGE_7, R2_BADGE_8};
inline constexpr std::array REGION1_BADGE_ORDER{R1_BADGE_1, R1_BADGE_2, R1_BADGE_3, R1_BADGE_4,
                                                R1_BADGE_5, R1_BADGE_6, R1_BADGE_7, R1_BADGE_8};
}  // namespace core::gen2::badges
