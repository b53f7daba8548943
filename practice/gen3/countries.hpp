// What lies behind the battles of the practice cartridges.
#pragma once

#include <array>
#include <span>
#include <string_view>

#include "practice/art/art.hpp"

namespace practice::gen3 {

struct Country {
  std::string_view look, keys;  // all places that look like it
  std::array<uint16_t, 12> colours;
};
std::span<const Country> countries();

// 240 × 224: first what lies behind; it joins at the edges, since it passes by when a battle begins. Then where the two stand, the foe
// above, the player below: each comes in by itself.
Picture paint(const Country& country);
// 240 × 80: what one passes close by meanwhile; it joins at the edges, too.
Picture foreground(const Country& country);

}  // namespace practice::gen3
