#pragma once

#include <span>

#include "practice/sound/score.hpp"

namespace practice::gen3 {

std::span<const Song> isleSongs();     // what only the third generation sings
std::span<const Song> fanfareSongs();  // by the names of its constants

}  // namespace practice::gen3
