#pragma once

#include <string>

#include "base/table.hpp"

namespace practice::gen3 {

// The instruments. Each number is that of its sample.
enum Instrument {
  NOBODY,
  FLUTE,
  TRUMPET,
  CLARINET,
  ACCORDION,
  STRINGS,
  CHOIR,
  HARP,
  MUSIC_BOX,
  MARIMBA,
  PIANO,
  PLUCKED,
  BASS,
  KICK,  // the drums, in the order in which scores count them
  SNARE,
  HAT,
  OPEN_HAT,
  TOM,
  CRASH
};

base::Value voiceOf(Instrument instrument);
void recordBand(base::Table& samples, std::string& bytes);  // into an empty table

}  // namespace practice::gen3
