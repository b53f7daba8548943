// The effects of the practice editions, their drums and the voices that cries are made of.
#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "base/value.hpp"

namespace practice {

// A channel's text is a row of "length/volume.fade/pitch": frames, envelope, and a note ("e6", "f+4") or hertz; on the noise channel
// the noise's parameter in hexadecimal; "r4" rests, "d1" is a duty, "s2.-3" a sweep. "&12 …" is a tune at 12 frames a quarter.
struct EffectPart {
  int channel = 0;  // 5, 6 square, 7 wave, 8 noise
  std::string_view text;
};
struct Effect {
  std::string_view name;
  EffectPart parts[3];
};

std::span<const Effect> effects();  // in order of priority, the highest first
std::span<const Effect> drums();    // the instruments from 1 on
std::span<const Effect> voices();

std::vector<base::Value> channelsOf(const Effect& effect);  // channel records of `ChipAsm`

}  // namespace practice
