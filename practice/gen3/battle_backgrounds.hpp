// The country behind the battles of the practice cartridges.
#pragma once

#include <array>
#include <span>
#include <string_view>

#include "practice/art/art.hpp"

namespace practice::gen3 {

struct BattleBackground {
  std::string_view look, keys;  // all places that look like it
  std::array<uint16_t, 12> colours;
};
std::span<const BattleBackground> battleBackgrounds();

// 240 × 224: first the background, which repeats sideways, since it passes by when a battle begins. Then the ground on which the two sides
// stand, the foe's above, the player's below: each slides in by itself.
Picture paint(const BattleBackground& country);
// 240 × 80: the foreground that passes by meanwhile; it repeats sideways, too.
Picture foreground(const BattleBackground& country);

}  // namespace practice::gen3
