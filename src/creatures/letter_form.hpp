// `LetterForm`: the species that comes in 26 shapes, one for each letter.
#pragma once

#include "base/object.hpp"

namespace creatures {

struct LetterForm {
  static constexpr std::string_view SPECIES = "DEZ_201";
  static int letterFromDVs(int attack, int defense, int speed, int special);  // 1 to 26
};

}  // namespace creatures
