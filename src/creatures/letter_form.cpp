/*
 * Finds the letter of a creature: a valid one kept with it comes first, else it is calculated from
 * the DVs.
 */
#include "creatures/letter_form.hpp"

namespace creatures {

static constexpr std::string_view LETTERS = "ABCDEFGHIJKLMNOPQRSTUVWXYZ!?";

// The middle two bits of each, in a row.
int LetterForm::letterFromDVs(int attack, int defense, int speed, int special) {
  auto middle = [](int dv) { return dv >> 1 & 3; };
  // Four pairs of bits make 0 to 255, and a tenth of that, plus one, gives 1 to 26. With all four
  // DVs at 10 the pairs are 01 01 01 01, so 85 / 10 + 1 = 9, an I.
  return (middle(attack) << 6 | middle(defense) << 4 | middle(speed) << 2 | middle(special)) / 10 + 1;
}

int LetterForm::dezLetter(const Value& dez) {
  if (auto kept = index(dez["formLetter"])) return *kept;
  const Value dvs = dez["dvs"];
  const Value special = dvs["special"].isNone() ? dvs["specialAttack"] : dvs["special"];
  return letterFromDVs(dvs["attack"].whole(), dvs["defense"].whole(), dvs["speed"].whole(), special.whole());
}

std::optional<int> LetterForm::index(const Value& letter) {
  if (letter.isText() && letter.text().size() == 1)
    if (size_t place = LETTERS.find(letter.text()); place != LETTERS.npos) return int(place) + 1;
  const int number = letter.whole();
  return number >= 1 && number <= int(LETTERS.size()) ? std::optional(number) : std::nullopt;
}

}  // namespace creatures
