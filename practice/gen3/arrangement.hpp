#pragma once

#include "practice/gen3/instruments.hpp"
#include "practice/sound/score.hpp"

namespace practice::gen3 {

// `Band`: the instruments that play a song written for four voices: its parts, and long chords behind them.
struct Band {
  Instrument tune, second, bass = BASS, chords = NOBODY;
  int room = 36;  // strength of the reverb
};

base::Value arranged(const Song& song, const Band& band);
base::Value fanfare(const Song& song, const Band& band);  // played over the music, which waits

}  // namespace practice::gen3
