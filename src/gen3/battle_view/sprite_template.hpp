// `SpriteTemplate`: how a particle of an animation looks and moves by itself. Some are built in, the others come from the cartridge.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "base/rooms.hpp"

namespace gen3 {

struct FrameCmd {
  enum Op : uint8_t { Frame, Jump, Loop, End } op = End;
  int16_t tile = 0;  // of a jump: where to; of a loop: how often
  uint8_t frames = 0;
  bool h = false, v = false;
};
struct AffineCmd {
  enum Op : uint8_t { Step, Jump, Loop, End } op = End;
  int16_t xs = 0, ys = 0;
  int8_t rot = 0;
  uint8_t frames = 0;
};

struct SpriteTemplate {
  std::string_view name, tag, pal;
  uint8_t w = 0, h = 0;  // 0: as the script or the sheet has it
  std::vector<std::vector<FrameCmd>> anims;
  std::vector<std::vector<AffineCmd>> affine;
  bool turns = false, blend = false, listsFromCartridge = false;  // `listsFromCartridge`: the lists below come from the cartridge
  int priority = -1;                                              // −1: the default of `AnimSprite`
  std::string_view callback;
};

}  // namespace gen3
