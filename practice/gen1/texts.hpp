// All that the practice edition of generation 1 says. Written as prose; `page` breaks it into lines.
#pragma once

#include <span>
#include <string_view>

namespace practice::gen1 {

struct Line {
  std::string_view label, prose;
};

std::span<const Line> storyLines();
std::span<const Line> placeLines();
std::span<const Line> battleLines();
std::span<const Line> thirdLines();  // of the third edition, in place of others with the same label

}  // namespace practice::gen1
