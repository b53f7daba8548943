// How the avatar looks, computed from its state alone.
#include "gen3/field/player.hpp"
#include "gen3/video/ow_sprites.hpp"

namespace gen3 {

static constexpr int SHORTEST = 8;  // steps of the shortest stride that is drawn with both feet

// One foot is ahead in the first half of a stride. In quicker steps the feet alternate from cell to cell.
int Player::walkPhase() const {
  if (state.animDisabled || (!state.moving && !(action_ && action_->stride))) return 0;
  const int stride = state.moving ? state.stepFrames : action_->stride;
  if (stride < SHORTEST) return state.stepAnim & 1;
  return state.animClock % stride < stride / 2;
}

bool Player::drawFlip() const {
  if (state.moving && state.stepFrames < SHORTEST) return state.stepAnim & 2;
  const int strides = action_ && action_->stride ? state.animClock / action_->stride : 0;
  return (state.stepAnim + strides) & 1;
}

bool Player::runPose() const { return state.running && state.moving; }

std::optional<int> Player::surfJumpFrame() const { return {}; }  // no edition has a frame of its own for the jump onto the water

// Without a total the arm stays raised until the code that started the pose ends it.
std::optional<int> Player::fieldMoveFrame() const {
  constexpr int UP = 1000;
  if (state.fieldMoveAnim <= 0) return {};
  const int passed = state.fieldMoveTotal ? state.fieldMoveTotal - state.fieldMoveAnim : UP;
  return OwSprites::fieldMoveFrame(passed, state.fieldMoveKind.value_or("")).frame;
}

// After nine frames of riding the trick bicycle's sheet has the wheelies: wheel rising, wheel up, wheel up while pedalling; each from three
// sides.
std::optional<int> Player::acroFrame() const {
  if (!state.biking || !state.acroAnim) return {};
  constexpr int RIDING = 9, STAGES = 3, TICKS = 4;
  const Table& anim = *state.acroAnim;
  const std::string_view kind = anim.get("kind").text();
  const int clock = anim.get("clock").whole() + (anim.get("paused").truthy() ? 0 : state.animClock);
  const int way = state.facing == "down" ? 0 : state.facing == "up" ? 1 : 2;
  const bool early = clock < TICKS;
  const int stage = kind == "back" ? (early ? 0 : 1) : kind == "standBack" ? (early ? 1 : 0) : 1 + clock / TICKS % 2;
  return RIDING + way * STAGES + stage;
}

int Player::jumpSpriteY() const {
  if (!jump_) return 0;
  const double u = state.moving ? state.progress : action_ ? double(action_->elapsed) / action_->frames : 0;
  return -int(std::lround(4 * jump_ * u * (1 - u)));
}

}  // namespace gen3
