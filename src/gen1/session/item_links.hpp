// What a running battle and the map lend to items: they know their battlers and their surroundings, the items only say what
// they want.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "base/rooms.hpp"

namespace creatures {
struct Creature;
}

namespace gen1 {

struct BattleItems {
  std::function<bool(std::string_view stat, int stages)> changeStage{};  // of the player's battler
  std::function<bool(std::string_view field)> setField{};                // "xAccuracy" "mist" "focusEnergy"; false: set already
  std::function<void(const creatures::Creature& cured)> cured{};         // drops the penalties of a status on the battler
  std::function<std::string()> playFlute{};                              // wakes everybody; what to say
  std::function<bool()> escapeWithDoll{};                                // false: not from this battle
};

struct FieldItems {
  std::function<std::string(std::string_view item)> useFieldItem{};  // "BICYCLE", rods …; a refusal, or empty: it is under way
  std::function<bool()> escape{};                                    // with the rope; false: not here
  std::function<std::string()> playFlute{};
};

}  // namespace gen1
