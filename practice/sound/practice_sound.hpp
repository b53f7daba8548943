// All sound of a practice edition: its program banks (`audio.bin`) and the `audio` table that names what lies in them.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/value.hpp"

namespace practice {

constexpr size_t BANK_SIZE = 0x4000;
constexpr int BANK_START = 0x4000, FIRST_BANK = 0x80;  // its address, and the number of ours

struct PracticeSound {
  std::string bytes;
  base::Value audio;

  // The cry of any species: `audio.cries[id] = cry(number)`.
  base::Value cry(int number) const;
  base::Value voices;  // headers of the voices that cries are made of
};

PracticeSound practiceSound(std::string_view edition);
std::vector<std::string> followerVoice();  // wave files, for the third edition

}  // namespace practice
