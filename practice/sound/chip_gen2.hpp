// The sound of generation 2: the songs and effects of all practice editions in the byte code of its cartridges, with drum kits, in stereo,
// and with songs of its own.
#pragma once

#include <span>

#include "practice/sound/practice_sound.hpp"
#include "practice/sound/songs.hpp"

namespace practice {

// `audio` as the table of the edition begins: where the banks, waves and drums lie; `songs` and `sfx` by the names that they have here.
PracticeSound gen2Sound(std::span<const Song> own);

}  // namespace practice
