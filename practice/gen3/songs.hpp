#pragma once

#include <span>

#include "practice/sound/score.hpp"

namespace practice::gen3 {

std::span<const Song> isleSongs();  // what only the third generation sings

}  // namespace practice::gen3
