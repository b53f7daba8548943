// `Gender`: follows from the species' share of females and the creature's DVs, and from nothing else.
#pragma once

#include <string_view>

#include "base/rooms.hpp"

namespace gen2 {

struct Gender {
  static constexpr int NEITHER = 255, ALL_FEMALE = 254, ALL_MALE = 0;
  static constexpr std::string_view of(int ratio, int attack, int speed) {
    if (ratio == NEITHER) return "unknown";
    if (ratio == ALL_FEMALE) return "female";
    return ratio != ALL_MALE && 16 * attack + speed <= ratio ? "female" : "male";
  }
};

}  // namespace gen2
