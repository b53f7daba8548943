// The songs of the practice editions, in `songs_*.cpp`. All of them were written for Tarnwick.
#pragma once

#include <span>

#include "practice/sound/score.hpp"

namespace practice {

std::span<const Song> placeSongs();   // towns and houses
std::span<const Song> roadSongs();    // roads, the title, the opening
std::span<const Song> battleSongs();  // battles and victories
std::span<const Song> sceneSongs();   // people who are met; the healing jingle
std::span<const Song> laterSongs();   // songs that the first generation does not have

}  // namespace practice
