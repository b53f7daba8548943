// How a particle's picture changes by itself: a list of frames, and a list of sizes and turns. Both have the same commands to go on, loop
// and jump.
#pragma once

#include <span>

#include "gen3/battle_view/sprite_template.hpp"

namespace gen3 {

constexpr int operand(const FrameCmd& loopOrJump) { return loopOrJump.tile; }
constexpr int operand(const AffineCmd& loopOrJump) { return loopOrJump.xs; }

template <class Command>
struct AnimList {
  enum Now { Rests, Goes, Begins };

  std::span<const Command> commands{};
  size_t at = 0;
  int left = 0, rounds = 0;
  bool begun = false, ended = false, paused = false;

  const Command& command() const { return commands[at]; }
  Now step() {
    // A list that begins with its end is empty, and never counts as ended.
    if (paused || commands.empty() || commands[0].op == Command::End) return Rests;
    if (std::exchange(begun, true)) {
      if (left > 0) {
        --left;
        return Goes;
      }
      ++at;
    }
    while (at < commands.size() && command().op == Command::Loop) {
      rounds = rounds ? rounds - 1 : operand(command());
      if (rounds <= 0) ++at;
      while (rounds > 0 && at > 0 && commands[at - 1].op != Command::Loop) --at;  // to the command after the previous loop
    }
    if (at < commands.size() && command().op == Command::Jump) at = size_t(operand(command()));
    if (at >= commands.size() || command().op == Command::End) {
      at = std::min(at, commands.size()) - 1;
      ended = true;
      return Rests;
    }
    left = std::max(command().frames - 1, 0);
    return Begins;
  }
};

struct AnimShape {  // sizes: 0x100 = 1, 0x200 = half; turns: 65536 = a whole one
  int16_t xs = 0x100, ys = 0x100;
  uint16_t turn = 0;

  void add(const AffineCmd& by) {
    xs = int16_t(xs + by.xs);
    ys = int16_t(ys + by.ys);
    turn = uint16_t((turn + by.rot * 256) & 0xFF00);
  }
  bool step(AnimList<AffineCmd>& list) {  // false: nothing has changed
    if (list.step() == list.Rests) return false;
    const AffineCmd& c = list.command();
    if (c.frames) {
      add(c);
    } else {  // without frames it is set, not added
      xs = c.xs;
      ys = c.ys;
      turn = uint16_t(c.rot * 256);
    }
    return true;
  }
};

}  // namespace gen3
