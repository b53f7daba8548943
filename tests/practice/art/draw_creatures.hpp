// The creatures, family by family.
#pragma once

#include <span>

#include "practice/art/draw_forms.hpp"

namespace practice {

struct Drawing {
  std::string_view name;  // of `Artwork`
  Picture (*draw)();
};

std::span<const Drawing> starterDrawings();
std::span<const Drawing> meadowDrawings();  // birds, mice, bugs
std::span<const Drawing> oddDrawings();     // toads, heron, ghost, fish

std::vector<Artwork> iconArt();

inline constexpr Coat FUR{0, 1, 2}, DARK_FUR{1, 2, 2}, WHITE{0, 0, 1}, IRON{1, 2, 3, 1, 1};

}  // namespace practice
