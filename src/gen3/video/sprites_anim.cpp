// Animations of sprites: pictures, and the growing and turning of their matrices.
#include "gen3/video/sprites.hpp"

namespace gen3 {
namespace {

// Numbers out of range, negative ones included since the cast makes them huge, yield an `End`
// command. An empty table or a list without its own `End` therefore ends instead of being read
// past. `END` is static because a reference to it is returned.
template <class Command>
const Command& at(Animations<Command> animations, int number, int index) {
  static constexpr Command END{};
  if (size_t(number) >= animations.size() || size_t(index) >= animations[size_t(number)].size()) return END;
  return animations[size_t(number)][size_t(index)];
}

// At a loop command: while rounds are left, back to before the first command of its body.
template <class Command>
void loop(Animations<Command> animations, int number, int& index, int& rounds) {
  // No rounds left means the loop is met for the first time and takes its `count`. For a frame at
  // 0 and a loop of 2 at 1, `rounds` goes 2, 1, 0, so the frame plays three times; at 0 the
  // commands after the loop follow.
  rounds = rounds ? rounds - 1 : at(animations, number, index).count;
  if (!rounds) return;
  --index;
  while (index > 0 && at(animations, number, index - 1).op != AnimOp::Loop) --index;
  // One further back, even to -1, because the caller advances the index before it reads.
  --index;
}

void flip(SpriteRecord& s, const ObjAnimCmd& command) {
  if (s.oam.affineMode & 1) return;
  // Two flips cancel out: a mirrored command on a sprite with `hFlip` set shows unmirrored.
  s.oam.hFlip = command.hFlip != s.hFlip;
  s.oam.vFlip = command.vFlip != s.vFlip;
}

void show(SpriteRecord& s, const ObjAnimCmd& command) {
  // The current update counts too: a duration of 8 leaves 7 to wait, while 0 and 1 both last one
  // update.
  s.animDelayCounter = std::max(command.duration - 1, 0);
  flip(s, command);
  s.frame = command.frame;
}

void beginAnim(SpriteRecord& s) {
  s.animCmdIndex = s.animLoopCounter = 0;
  s.animEnded = false;
  const ObjAnimCmd& first = at(s.anims, s.animNum, 0);
  // `animBeginning` stays set here, so the next update tries again.
  if (first.op != AnimOp::Frame) return;
  s.animBeginning = false;
  show(s, first);
}

void continueAnim(SpriteRecord& s) {
  if (s.animDelayCounter) {
    if (!s.animPaused) --s.animDelayCounter;
    // Repeated while the picture waits, even when paused, so that a change to the sprite's own
    // flips shows without waiting for the next frame command.
    return flip(s, at(s.anims, s.animNum, s.animCmdIndex));
  }
  if (s.animPaused) return;
  // Loops cost no update: commands are run until one shows a picture or the animation ends.
  while (true) {
    const ObjAnimCmd& command = at(s.anims, s.animNum, ++s.animCmdIndex);
    switch (command.op) {
      case AnimOp::Loop:
        loop(s.anims, s.animNum, s.animCmdIndex, s.animLoopCounter);
        break;
      case AnimOp::Frame:
        return show(s, command);
      case AnimOp::Jump:
        s.animCmdIndex = command.target;
        return show(s, at(s.anims, s.animNum, command.target));
      case AnimOp::End:
        --s.animCmdIndex;  // so that the next update runs it again
        s.animEnded = true;
        return;
    }
  }
}

}  // namespace

// Takes effect at the next `animate`, where `beginAnim` resets the command index and loop counter.
void Sprites::startAnim(SpriteRecord& s, int n) {
  s.animNum = n;
  s.animBeginning = true;
  s.animEnded = false;
}

// Can be called every frame: the same number neither restarts a running animation nor revives an
// ended one.
void Sprites::startAnimIfDifferent(SpriteRecord& s, int n) {
  if (s.animNum != n) startAnim(s, n);
}

void Sprites::animate(SpriteRecord& s) {
  if (s.animBeginning)
    beginAnim(s);
  else
    continueAnim(s);
  if (s.affineAnimBeginning)
    beginAffineAnim(s);
  else
    continueAffineAnim(s);
}

void Sprites::startAffineAnim(SpriteRecord& s, int n) {
  // Replaces the whole state, so the new animation starts from natural size and no rotation, not
  // from where the last one stopped.
  affineStates[size_t(matrixNumOf(s))] = {.animNum = n};
  s.affineAnimBeginning = true;
  s.affineAnimEnded = false;
}

// The matrix is computed afresh from scale and rotation each time, so its rounding errors do not
// add up.
void Sprites::updateMatrix(int matrix) {
  const AffineAnimState& state = affineStates[size_t(matrix)];
  matrices[size_t(matrix)] =
      Affine::objAffineSet(Affine::convertScaleParam(state.xScale), Affine::convertScaleParam(state.yScale), state.rotation);
}

void Sprites::change(int matrix, const ObjAffineAnimCmd& command) {
  AffineAnimState& state = affineStates[size_t(matrix)];
  state.xScale = int16_t(state.xScale + command.xScale);
  state.yScale = int16_t(state.yScale + command.yScale);
  // Negative rotations work through the masks: -4 becomes 252, or 0xFC00, and a turn from 0 ends
  // 4/256 short of a full one.
  state.rotation = (state.rotation + ((command.rotation & 0xFF) << 8)) & 0xFF00;
  updateMatrix(matrix);
}

// A frame command; answers how many updates it still takes.
int Sprites::apply(int matrix, const ObjAffineAnimCmd& command) {
  // The first step happens at once, hence one less to wait. An `xScale` of 16 over 8 updates grows
  // 256 to 384.
  if (command.duration) {
    change(matrix, command);
    return command.duration - 1;
  }
  AffineAnimState& state = affineStates[size_t(matrix)];
  state.xScale = int16_t(command.xScale);
  state.yScale = int16_t(command.yScale);
  state.rotation = (command.rotation & 0xFF) << 8;
  updateMatrix(matrix);
  return 0;
}

void Sprites::beginAffineAnim(SpriteRecord& s) {
  if (!(s.oam.affineMode & 1) || at(s.affineAnims, 0, 0).op == AnimOp::End) return;
  // The state belongs to the matrix, not the sprite, so sprites with the same `matrixNum` advance
  // one animation together. Scale and rotation are not reset here; `startAffineAnim` or
  // `affineStateReset` does that beforehand.
  AffineAnimState& state = affineStates[size_t(s.oam.matrixNum)];
  state.animCmdIndex = state.loopCounter = 0;
  s.affineAnimBeginning = s.affineAnimEnded = false;
  state.delayCounter = apply(s.oam.matrixNum, at(s.affineAnims, state.animNum, 0));
}

void Sprites::continueAffineAnim(SpriteRecord& s) {
  if (!(s.oam.affineMode & 1) || s.affineAnims.empty()) return;
  const int matrix = s.oam.matrixNum;
  AffineAnimState& state = affineStates[size_t(matrix)];
  if (s.affineAnimPaused) return;
  if (state.delayCounter) {
    --state.delayCounter;
    // The index still points at the running command, so its step is added once more.
    return change(matrix, at(s.affineAnims, state.animNum, state.animCmdIndex));
  }
  while (true) {
    const ObjAffineAnimCmd& command = at(s.affineAnims, state.animNum, ++state.animCmdIndex);
    switch (command.op) {
      case AnimOp::Loop:
        loop(s.affineAnims, state.animNum, state.animCmdIndex, state.loopCounter);
        break;
      case AnimOp::Frame:
        state.delayCounter = apply(matrix, command);
        return;
      case AnimOp::Jump:
        state.animCmdIndex = command.target;
        state.delayCounter = apply(matrix, at(s.affineAnims, state.animNum, command.target));
        return;
      case AnimOp::End:
        // The next update meets the end again and rebuilds the matrix, so values put there by
        // `setMatrix` last only until then, unless the animation is paused.
        --state.animCmdIndex;
        s.affineAnimEnded = true;
        return updateMatrix(matrix);
    }
  }
}

}  // namespace gen3
