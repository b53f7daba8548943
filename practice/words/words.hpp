// What all practice editions share: the names and descriptions of creatures, moves and items in all generations. Creatures travel between
// editions by number, moves and items by name, so none may be there twice.
#pragma once

#include <span>
#include <string>
#include <string_view>

namespace practice {

struct CreatureInfo {
  int number;                                // the national one
  std::string_view role, name, icon, types;  // `role`: its id in the first generation, when its story has a role for it
  std::string_view kind;
  int height, weight;     // in tenths of a metre and of a kilogram
  std::string_view text;  // of the book of creatures; "|" begins a new page

  int genderRatio() const;  // how many of 254 are female; 255: it has no gender
};
std::span<const CreatureInfo> creatureInfo();  // by number
const CreatureInfo& creatureInfo(int number);
std::string speciesId(int number);         // "DEZ_007"
int numberOf(std::string_view speciesId);  // roles of the first generation too

struct MoveInfo {
  int number;  // the same everywhere
  std::string_view id, name, type;
  int power, accuracy, pp;
  std::string_view first, second;  // its effect in generations 1 and 2; empty: it came later
  int third;
  int chance;  // chance of its additional effect, in percent
};
std::span<const MoveInfo> moveInfo();  // by number

struct ItemInfo {
  std::string_view id, name;
  int price;
  int third;  // its number in the third generation; 0: it has none
};
std::span<const ItemInfo> itemInfo();

}  // namespace practice
