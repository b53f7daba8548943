// `LetterForm`: the species that comes in 26 shapes, one for each letter.
#pragma once

#include <optional>

#include "base/object.hpp"

namespace creatures {

struct LetterForm {
  static constexpr std::string_view SPECIES = "DEZ_201";
  static int letterFromDVs(int attack, int defense, int speed, int special);  // 1 to 26
  static int dezLetter(const Value& dez);                                     // for a record or table: the letter it keeps, else its DVs'
  // A letter by number or as people write it. Later generations have two more: "!" 27, "?" 28.
  static std::optional<int> index(const Value& letter);
};

}  // namespace creatures
