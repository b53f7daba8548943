#include "practice/words/words.hpp"

#include <algorithm>
#include <stdexcept>

namespace practice {

const CreatureWords& creatureWords(int number) {
  auto all = creatureWords();
  auto found = std::ranges::find(all, number, &CreatureWords::number);
  if (found == all.end()) throw std::runtime_error("no creature has the number " + std::to_string(number));
  return *found;
}

std::string speciesId(int number) { return "DEZ_" + std::to_string(1000 + number).substr(1); }

int numberOf(std::string_view id) {
  for (const CreatureWords& words : creatureWords())
    if (id == words.role || id == speciesId(words.number)) return words.number;
  throw std::runtime_error("no creature is called " + std::string(id));
}

}  // namespace practice
