// `ChipAsm`: songs and effects written as lists of events become programs that the players take like the cartridge's own.
// Mods and the practice editions write their music with it. Needs no device, no files and keeps nothing between calls.
//
//   {tempo = 160, channels = {{hw = 1, program = {{notetype = {volume = 12, fade = 3}}, {octave = 4}, {note = "C", len = 4}, {loop = {to =
//   3}}}}}}
#pragma once

#include "base/result.hpp"
#include "base/value.hpp"

namespace sound {

struct ChipAsm {
  // Definitions {`chip`}: channels 1–4, with the record's tempo in front; and channels 5–8, without.
  static Result<Value> song(const Value& record);
  static Result<Value> sfx(const Value& record);
};

}  // namespace sound
