/*
 * Looks creatures up in the shared list, by number or by id, and derives what the list does not
 * store: the share of females and the id made from the number. Both searches go through the list
 * from its start and throw when nothing fits, so callers never get a placeholder.
 */
#include "practice/words/words.hpp"

#include <algorithm>
#include <stdexcept>

namespace practice {

const CreatureInfo& creatureInfo(int number) {
  auto all = creatureInfo();
  auto found = std::ranges::find(all, number, &CreatureInfo::number);
  if (found == all.end()) throw std::runtime_error("no creature has the number " + std::to_string(number));
  return *found;
}

// Species that are not half male and half female.
struct Share {
  // A row with fewer than 16 numbers is filled up with zeros, so 0 cannot serve as the number of a
  // creature here.
  int ratio, numbers[16];
};
static constexpr Share SHARES[] = {
    {0, {23, 24, 32, 52, 53}},
    {31, {1, 2, 3, 4, 5, 6, 19, 22, 26, 27, 28}},
    {63, {63}},
    {191, {35, 183}},
    {254, {29, 113}},
    {255, {31, 34, 36, 38, 39, 41, 60, 61, 72, 132, 137, 170, 201, 211, 212, 213}},
};

// The first row with the number decides, so a number belongs in one row only. Number 29 gives 254,
// number 63 gives 63, and a number in no row, such as 25, gives 127.
int CreatureInfo::genderRatio() const {
  for (const Share& share : SHARES)
    if (std::ranges::find(share.numbers, number) != std::end(share.numbers)) return share.ratio;
  return 127;
}

// Adding 1000 and cutting off the first digit keeps the leading zeros: 7 becomes 1007, then "007".
// This holds from 0 to 999; 1000 would become "000".
std::string speciesId(int number) { return "DEZ_" + std::to_string(1000 + number).substr(1); }

int numberOf(std::string_view id) {
  for (const CreatureInfo& words : creatureInfo())
    if (id == words.role || id == speciesId(words.number)) return words.number;
  throw std::runtime_error("no creature is called " + std::string(id));
}

}  // namespace practice
