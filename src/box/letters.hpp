// `Letters`: what names of generations 1 and 2 are written with. Some signs hold two letters, and the longest that fits is taken.
#pragma once

#include <optional>
#include <string>

#include "base/rooms.hpp"

namespace box {

struct Letters {
  static constexpr uint8_t END = 0x50;
  static std::string_view of(int generation, uint8_t code);                         // empty: no letter
  static std::optional<std::string> encode(std::string_view name, int generation);  // a byte for each sign; none: one has no code
  static bool fit(std::string_view name, size_t most, int generation);              // generation 3 too
};

}  // namespace box
