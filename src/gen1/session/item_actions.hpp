// The functions through which items act on a running battle and on the map.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "base/rooms.hpp"

namespace creatures {
struct Creature;
}

namespace gen1 {

struct BattleItemActions {
  std::function<bool(std::string_view stat, int stages)> changeStage{};  // on the player's battler
  std::function<bool(std::string_view field)> setField{};                // "xAccuracy" "mist" "focusEnergy"; false: set already
  std::function<void(const creatures::Creature& cured)> cured{};         // removes the status's penalties from the battler
  std::function<std::string()> playFlute{};                              // wakes all creatures; returns the message
  std::function<bool()> escapeWithDoll{};                                // false: this battle does not allow it
};

struct FieldItemActions {
  std::function<std::string(std::string_view item)> useFieldItem{};  // "BICYCLE", rods …; returns a refusal; empty: it has begun
  std::function<bool()> escape{};                                    // by the rope; false: not possible here
  std::function<std::string()> playFlute{};
};

}  // namespace gen1
