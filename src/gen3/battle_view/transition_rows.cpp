// Transitions into a battle that move whole rows of the field.
#include "gen3/battle_view/transition_ids.hpp"
#include "gen3/battle_view/transition_kit.hpp"

namespace gen3 {
namespace {

using namespace handheld;

// The picture gets coarser up to level 15, with `blurDelay` frames of waiting between levels. The
// fade starts at level 10, so it is under way before its end is looked for.
struct Blur final : TransitionEffect {
  using TransitionEffect::TransitionEffect;
  void tick() override {
    if (level_ > 14) {
      done = !stage.pal.fadeActive();
    } else if (delay_) {
      --delay_;
    } else {
      delay_ = stage.timing.blurDelay;
      if (++level_ == 10) fadeOut(-1);
    }
  }
  bool redraws() const override { return true; }
  int mosaic() const override { return level_ & 15; }

 private:
  int delay_ = 0, level_ = 0;
};

// Rows sway sideways, ever farther.
struct Swirl final : TransitionEffect {
  using TransitionEffect::TransitionEffect;
  void tick() override {
    // The fade must have been started before its end is asked for, so the first frame does nothing
    // else.
    if (!begun_) {
      begun_ = true;
      return fadeOut(4);
    }
    phase_ += 4;
    amplitude_ = s16(amplitude_ + 8);
    done = !stage.pal.fadeActive();
  }
  bool redraws() const override { return true; }
  // Two steps of the wave per row make one full wave span 128 rows.
  Offset shift(int row, const TransitionView&) const override { return {Sin(phase_ + 2 * row, amplitude_), 0}; }

 private:
  int phase_ = 0, amplitude_ = 0;
  bool begun_ = false;
};

// Rows change places, up and down. Phases and amplitudes have eight fraction bits.
struct Ripple final : TransitionEffect {
  struct Kind {
    int phase, perRow, most;
    bool late;  // it darkens only after a while
  };
  Ripple(const TransitionStage& stage, const Kind& kind) : TransitionEffect(stage), kind_(kind) {}
  void tick() override {
    const int darkensAt = kind_.late ? stage.timing.rippleFadeAt : 1;
    if (++clock_ == darkensAt) fadeOut(kind_.late ? stage.timing.rippleFadeDelay : 4);
    // When the fade starts at once, the first frame only starts it and the rows stay in place.
    if (clock_ == 1 && !kind_.late) return;
    // The values shown are taken before the step, so the first moving frame still has an amplitude
    // of 0.
    shownPhase_ = u16(phase_);
    shownAmplitude_ = amplitude_ >> 8;
    phase_ = s16(phase_ + kind_.phase);
    // The limit is tested before adding: `RIPPLE` stops at 8448, just over 0x1FFF, which moves
    // rows by up to 33. Any 16-bit value passes the limit of `SHUFFLE`, so its amplitude keeps
    // growing and wraps to negative.
    if (amplitude_ <= kind_.most) amplitude_ = s16(amplitude_ + 384);
    done = clock_ > darkensAt && !stage.pal.fadeActive();
  }
  bool redraws() const override { return true; }
  Offset shift(int row, const TransitionView&) const override {
    return {0, Sin(u16(shownPhase_ + kind_.perRow * row) >> 8, shownAmplitude_)};
  }

 private:
  // Only a reference is kept, so the kind must outlive the effect, as the constants below do.
  const Kind& kind_;
  int clock_ = 0, phase_ = 0, amplitude_ = 0, shownPhase_ = 0, shownAmplitude_ = 0;
};
constexpr Ripple::Kind SHUFFLE{4224, 4224, 0x7FFF, false}, RIPPLE{0x400, 384, 0x1FFF, true};

// A dark wave rolls in from the left.
struct Wave final : TransitionEffect {
  using TransitionEffect::TransitionEffect;
  void tick() override {
    if (covered_) return goBlack();
    index_ = u8(16 * (x_ / 8));
    x_ += 8;
    covered_ = true;
    // The picture is covered when the front has passed the right edge in every row. Black follows
    // a frame later, so the full cover is seen first.
    for (int row = 0; row < TransitionView::H; ++row) covered_ &= front(row) >= TransitionView::W;
  }
  Spans black(int row, const TransitionView& view) const override {
    Spans spans;
    // Before the first frame the wave alone would already give some rows a front, so nothing is
    // drawn while `x_` is 0.
    if (const int to = front(row); x_ && to > 0) spans.add(view.x0, view.right(to));
    return spans;
  }

 private:
  int front(int row) const { return std::clamp(x_ + Sin(u8(index_ + 4 * row), 40), 0, TransitionView::W); }
  int x_ = 0, index_ = 0;
  bool covered_ = false;
};

// Every other row leaves to the other side.
struct Slice final : TransitionEffect {
  using TransitionEffect::TransitionEffect;
  void tick() override {
    if (x_ >= TransitionView::W) return goBlack();
    x_ = std::min(x_ + (speed_ >> 8), TransitionView::W);
    // The speed has eight fraction bits and starts at one pixel a frame. The gain doubles from 1
    // to 128, so the speed goes 256, 257, 259, 263 and on, until it passes 0xFFF.
    if (speed_ <= 0xFFF) speed_ += gain_;
    if (gain_ < 128) gain_ *= 2;
  }
  bool redraws() const override { return true; }
  Offset shift(int row, const TransitionView& view) const override { return {(row & 1 ? 1 : -1) * view.stretched(x_), 0}; }
  Spans black(int row, const TransitionView& view) const override {
    Spans spans;
    // This must be the same distance as in `shift`, so that the black strip is exactly as wide as
    // the gap the row leaves.
    const int away = view.stretched(x_);
    if (row & 1)
      spans.add(view.x1 - away, view.x1);
    else
      spans.add(view.x0, view.x0 + away);
    return spans;
  }

 private:
  int x_ = 0, speed_ = 256, gain_ = 1;
};

}  // namespace

std::unique_ptr<TransitionEffect> rowEffect(int id, const TransitionStage& stage) {
  switch (id) {
    case TRANSITION_BLUR:
      return std::make_unique<Blur>(stage);
    case TRANSITION_SWIRL:
      return std::make_unique<Swirl>(stage);
    case TRANSITION_SHUFFLE:
      return std::make_unique<Ripple>(stage, SHUFFLE);
    case TRANSITION_RIPPLE:
      return std::make_unique<Ripple>(stage, RIPPLE);
    case TRANSITION_WAVE:
      return std::make_unique<Wave>(stage);
    case TRANSITION_SLICE:
      return std::make_unique<Slice>(stage);
    default:
      return nullptr;
  }
}

}  // namespace gen3
