#pragma once

#include <span>

#include "practice/sound/score.hpp"

namespace practice::gen3 {

std::span<const Song> isleSongs();     // songs that only the third generation has
std::span<const Song> fanfareSongs();  // by the names of its constants

}  // namespace practice::gen3
