// What is drawn in which file of this folder.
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
std::span<const Drawing> followerDrawings();
std::span<const Drawing> fossilDrawings();
std::span<const Drawing> peopleDrawings();
std::span<const Drawing> battleTileDrawings();
std::vector<Artwork> iconArt();

}  // namespace practice
