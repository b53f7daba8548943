// Trainer classes. A party is called after its class and number: "RIVAL1_1".
#pragma once

#include <algorithm>
#include <array>
#include <string_view>

#include "core/ids/gen2.hpp"

namespace core::gen2::classes {
#define ID(name) inline constexpr std::string_view name = #name
ID(R1_LEADER_1);
ID(R1_LEADER_2);
ID(R1_LEADER_3);
ID(R1_LEADER_4);
ID(R1_LEADER_5);
ID(R1_LEADER_6);
ID(R1_LEADER_7);
ID(R1_LEADER_8);
ID(R2_LEADER_1);
ID(R2_LEADER_2);
ID(R2_LEADER_3);
ID(R2_LEADER_4);
ID(R2_LEADER_5);
ID(R2_LEADER_6);
ID(R2_LEADER_7);
ID(R2_LEADER_8);
ID(ELITE_1);
ID(ELITE_2);
ID(ELITE_3);
ID(ELITE_4);
ID(CHAMPION);
ID(TOBRIN);  // the last opponent, hidden on the mountain
ID(RIVAL1);
ID(RIVAL2);
ID(GRUNTM);
ID(GRUNTF);
#undef ID

// Both regions' leaders, the four of the league, its champion and the last opponent: their own songs, and happier creatures after a win.
inline constexpr std::array REGION1_GYM_LEADERS{R1_LEADER_1, R1_LEADER_2, R1_LEADER_3, R1_LEADER_4,
                                                R1_LEADER_5, R1_LEADER_6, R1_LEADER_7, R1_LEADER_8};
inline constexpr std::array REGION2_GYM_LEADERS{R2_LEADER_1, R2_LEADER_2, R2_LEADER_3, R2_LEADER_4, R2_LEADER_5, R2_LEADER_6, R2_LEADER_7,
                                                R2_LEADER_8, ELITE_1,     ELITE_2,     ELITE_3,     ELITE_4,     CHAMPION,    TOBRIN};
constexpr bool isRegion1GymLeader(std::string_view id) { return std::ranges::find(REGION1_GYM_LEADERS, id) != REGION1_GYM_LEADERS.end(); }
constexpr bool isGymLeader(std::string_view id) {
  return isRegion1GymLeader(id) || std::ranges::find(REGION2_GYM_LEADERS, id) != REGION2_GYM_LEADERS.end();
}

inline constexpr std::string_view RIVAL2_CHAMPION_MEMBER = "RIVAL2_2_1";  // from this party on the rival fights to the champion's song
}  // namespace core::gen2::classes
