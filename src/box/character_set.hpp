// `CharacterSet`: the character sets of generations 1 and 2. Some characters stand for two letters; encoding takes the longest match.
#pragma once

#include <optional>
#include <string>

#include "base/rooms.hpp"

namespace box {

struct CharacterSet {
  static constexpr uint8_t END = 0x50;
  static std::string_view of(int generation, uint8_t code);                         // empty: the code has no letter
  static std::optional<std::string> encode(std::string_view name, int generation);  // a byte per character; none: one has no code
  static bool fit(std::string_view name, size_t most, int generation);              // also for generation 3
};

}  // namespace box
