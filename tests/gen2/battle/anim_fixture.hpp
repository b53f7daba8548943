// Animation data written in a test as a few rows, with single quotes for double ones.
#pragma once

#include <algorithm>

#include "gen2/battle/anim_functions.hpp"
#include "gen2/battle/anim_runner.hpp"
#include "gen2/bench.hpp"

namespace gen2 {

// Every frameset that functions ask for by name.
constexpr std::string_view FRAMESETS[] = {framesets::KIV_BALL_1,
                                          framesets::KIV_BALL_2,
                                          framesets::KIV_BALL_3,
                                          framesets::KIV_BALL_4,
                                          framesets::KIV_BALL_5,
                                          framesets::FLAMETHROWER,
                                          framesets::EMBER,
                                          framesets::BURNED,
                                          framesets::RAZOR_LEAF_1,
                                          framesets::RAZOR_LEAF_2,
                                          framesets::BIG_ROCK,
                                          framesets::PULSING_BUBBLE,
                                          framesets::MUSIC_NOTE_1,
                                          framesets::WATER_GUN_2,
                                          framesets::WATER_GUN_3,
                                          framesets::LEECH_SEED_2,
                                          framesets::LEECH_SEED_3,
                                          framesets::EGG_WOBBLE,
                                          framesets::EGG_CRACKED_BOTTOM,
                                          framesets::EGG_CRACKED_TOP,
                                          framesets::CONFUSE_RAY_1,
                                          framesets::THUNDER_WAVE_EXTRA,
                                          framesets::BITE_1,
                                          framesets::BITE_2,
                                          framesets::SOUND_1,
                                          framesets::AMNESIA_1,
                                          framesets::STRING_SHOT_1,
                                          framesets::PARALYZED_FLIPPED,
                                          framesets::SPEED_LINE_1,
                                          framesets::SLUDGE_BUBBLE_BURST};

// The text is taken by value because it is changed in place. Each single quote becomes a double
// one, wherever it stands, so an apostrophe inside a string would end that string early.
inline Value rows(std::string text) {
  std::ranges::replace(text, '\'', '"');
  // The outer braces make one table of the whole text, so callers write only what goes between
  // them. The text {'S',2,0},{'end'} becomes {{"S",2,0},{"end"}}, a list of two rows, while
  // flags=1,fixY=255 becomes a table with two keys. Callers also join such texts from pieces, and
  // a piece left empty can leave a comma before the closing brace, as Stage does when it gets no
  // extra data; the table syntax has to accept that.
  return Value(tests::rows("{" + text + "}"));
}

}  // namespace gen2
