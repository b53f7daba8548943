#include "creatures/letter_form.hpp"

namespace creatures {

// The middle two bits of each, in a row.
int LetterForm::letterFromDVs(int attack, int defense, int speed, int special) {
  auto middle = [](int dv) { return dv >> 1 & 3; };
  return (middle(attack) << 6 | middle(defense) << 4 | middle(speed) << 2 | middle(special)) / 10 + 1;
}

}  // namespace creatures
