// Transitions into a battle with pictures of their own: a great ball, small ones that roll, bars of light, squares that grow.
#include "gen3/battle_view/transition_ids.hpp"
#include "gen3/battle_view/transition_kit.hpp"

namespace gen3 {
namespace {

using namespace handheld;
constexpr std::string_view PICTURES = "transitions";

// A picture of a ball fades in while its rows sway, then the field below it darkens, and at last a
// black surround closes in as a shrinking circle.
struct BigBall final : TransitionEffect {
  using TransitionEffect::TransitionEffect;
  void tick() override {
    switch (phase_) {
      case Begins:
        phase_ = Appears;
        break;
      case Appears:
        if (due(1)) ++own_;
        if (own_ > 15) phase_ = Darkens;
        sway();
        break;
      case Darkens:
        if (due(2)) --below_;
        if (!below_) phase_ = Settles;
        sway();
        break;
      // The sway needs 43 calls to die down from 0x4000 in steps of 384. Appearing takes 16 frames
      // and darkening 31, so it is normally over by now and this phase lasts a single frame.
      case Settles:
        sway();
        if (amplitude_ <= 0) phase_ = Closes;
        break;
      case Closes:
        // The speed has eight fraction bits and grows before it is used, so the radius shrinks by
        // 2, 3, 4 and so on up to 8 pixels a frame. From 160 it reaches 0 in the 23rd frame.
        if (speed_ < 2048) speed_ += 256;
        radius_ = std::max(0, radius_ - (speed_ >> 8));
        circle(rows_, W / 2, H / 2, radius_);
        if (!radius_) goBlack();
    }
  }
  bool inWindow() const override { return true; }
  Spans window(int row) const override {  // all but the circle
    Spans spans;
    // The phase changes one frame before the first circle is computed. With the speed still at 256
    // the rows are all empty, and without this test the whole picture would be black for that
    // frame.
    if (phase_ != Closes || speed_ == 256) return spans;
    const auto [from, to] = windowSpan(rows_[size_t(row)]);
    // An empty span means that the circle misses this row, which is then black from side to side.
    spans.add(0, from == to ? W : from);
    if (from != to) spans.add(to, W);
    return spans;
  }
  void draw(host::Graphics& g, const TransitionView&) const override {
    const UiSheet& ball = stage.ui.pictures.sheet(PICTURES, "ball");
    if (phase_ == Begins || !ball.image) return;
    // The blend takes two passes: a black copy of the layer dims what lies below to `below_`
    // sixteenths, then the layer is added at `own_` sixteenths.
    if (below_ < 16) {
      g.setColor({0, 0, 0, 1 - float(below_) / 16});
      rows(g, ball);
    }
    const float share = float(own_) / 16;
    g.setBlend(host::Blend::Add);
    if (share > 0) {
      g.setColor({share, share, share, 1});
      rows(g, ball);
    }
    g.setBlend(host::Blend::Alpha);
    g.setColor({});
  }

 private:
  enum Phase { Begins, Appears, Darkens, Settles, Closes };
  // Tells whether a step is due, and then waits anew. With a rest of 1 it is due in every frame,
  // with 2 in every other one.
  bool due(int rest) {
    if (delay_ && --delay_) return false;
    delay_ = rest;
    return true;
  }
  void sway() {
    if (amplitude_ <= 0) {
      amplitude_ = 0;
      return;
    }
    index_ = s16(index_ + 12);
    amplitude_ -= 384;
  }
  // A layer of 256 columns that wraps around; the last 16 are empty.
  void rows(host::Graphics& g, const UiSheet& ball) const {
    for (int y = 0; y < H; ++y) {
      // A step of 132 is just over half a wave of 256, so neighbouring rows sway in nearly
      // opposite directions.
      const int by = phase_ == Closes ? 0 : u8(Sin(index_ + 132 * y, amplitude_ >> 8));
      const float row = float(y), seen = float(W - by);
      // With an offset of 20, columns 20 to 239 land at 0 to 219, and columns 0 to 3 return at 236
      // to 239. The gap between them is the empty part of the layer.
      if (by < W) g.draw(ball.image, {float(by), row, seen, 1}, 0, row);
      if (by > 16) g.draw(ball.image, {0, row, float(by - 16), 1}, float(256 - by), row);
    }
  }

  Phase phase_ = Begins;
  int own_ = 0, below_ = 16, delay_ = 0, index_ = 0, amplitude_ = 0x4000, radius_ = 160, speed_ = 256;
  WindowRows rows_{};
};

// Each lane of 32 rows has a ball that leaves black behind. Lanes outside the handheld's picture fill a larger window; the effect does not
// wait for them.
struct Trail final : TransitionEffect {
  // Lanes run from -16 to 20. Lanes 0 to 4 are the ones whose balls decide when the effect ends.
  static constexpr int FIRST = -16, LANES = 37, LANE = 32, SEEN = 5;
  explicit Trail(const TransitionStage& stage) : TransitionEffect(stage) {}
  void tick() override {
    if (!clock_++) return;
    if (clock_ == 2) begin();
    // `over_` was found in the frame before, so the last state is still shown for a frame before
    // all goes black.
    if (over_) return goBlack();
    over_ = true;
    for (Ball& ball : balls_) {
      if (!ball.rolls) continue;
      ball.turn += ball.speed < 0 ? 4 : -4;
      if (ball.delay)
        --ball.delay;
      else
        roll(ball);
      if (ball.rolls && ball.lane >= 0 && ball.lane < SEEN) over_ = false;
    }
  }
  void draw(host::Graphics& g, const TransitionView& view) const override {
    g.setColor({0, 0, 0, 1});
    for (const Ball& ball : balls_) {  // all that it has passed is one rectangle
      if (ball.reached == NOWHERE) continue;
      // A ball going right blackens from the left edge of the view through its column, one going
      // left from its column to the right edge.
      const int from = ball.speed > 0 ? view.x0 : view.left(8 * ball.reached),
                to = ball.speed > 0 ? view.right(8 * (ball.reached + 1)) : view.x1;
      g.rectangle(true, {float(from), float(LANE * ball.lane), float(to - from), float(LANE)});
    }
    g.setColor({});
    const UiSheet& rolling = stage.ui.pictures.sheet(PICTURES, "rolling");
    // `turn` counts 256 steps to a full circle, hence the division of pi by 128.
    for (const Ball& ball : balls_)
      if (ball.rolls && rolling.image)
        g.draw(rolling.image, float(view.at(ball.x)), float(LANE * ball.lane + 16),
               {.angle = -float(ball.turn) * float(M_PI) / 128, .ox = 16, .oy = 16});
  }

 private:
  // Column 0 is a real value of `reached`, so a ball that has passed nothing needs a number that
  // no column has.
  static constexpr int NOWHERE = -1000;
  struct Ball {
    int lane = 0, x = 0, speed = 0, delay = 0, turn = 0, reached = NOWHERE;  // `reached`: the last column of 8 pixels that it has passed
    bool rolls = false;
  };
  void begin() {
    // The delays repeat every five lanes. The remainder of a negative lane is negative, so 5 is
    // added: lane -1 gets entry 4, a delay of 24.
    static constexpr int DELAYS[] = {0, 16, 32, 8, 24};
    const int side = int(stage.chance.draw(0, 65535)) & 1;
    for (int i = 0; i < LANES; ++i) {
      const int lane = FIRST + i;
      // Neighbouring lanes start from opposite sides, and one random bit decides which lanes start
      // from the right.
      const bool fromRight = (side ^ (lane & 1)) != 0;
      balls_[size_t(i)] = {
          .lane = lane, .x = fromRight ? 256 : -16, .speed = fromRight ? -8 : 8, .delay = DELAYS[(lane % 5 + 5) % 5], .rolls = true};
    }
  }
  static void roll(Ball& ball) {
    if (ball.x >= 0 && ball.x <= W) ball.reached = ball.x >> 3;
    ball.x += ball.speed;
    // The starting places -16 and 256 are themselves outside this range, so the test has to come
    // after the move. A ball stops on arriving at the other one.
    ball.rolls = ball.x >= -15 && ball.x <= 255;
  }
  std::array<Ball, LANES> balls_;
  int clock_ = 0;
  bool over_ = false;
};

// Six bars brighten at different times until all is white, then the picture fades to black. Light
// and darkness have eight fraction bits, so `FULL` is 16 whole steps.
struct WhiteBars final : TransitionEffect {
  static constexpr int BARS = 6, HEIGHT = 27, FULL = 4096;
  using TransitionEffect::TransitionEffect;
  void tick() override {
    if (++clock_ < 2) return;
    if (dark_ >= 0) {
      dark_ += 480;
      // At 480 a frame, nine frames give 4320, still 16 whole steps, and the tenth goes beyond and
      // ends the effect.
      if (dark_ >> 8 > 16) goBlack();
      return;
    }
    if (white_) {
      dark_ = 0;
      return;
    }
    if (finished_ == BARS) {
      white_ = true;
      return stage.pal.blend(PalFade::ALL, 16, PalFade::WHITE);
    }
    for (int i = 0; i < BARS; ++i) step(i);
  }
  void post(host::Graphics& g, const TransitionView& view) const override {
    if (dark_ >= 0) {
      g.setColor({0, 0, 0, float(std::min(dark_ >> 8, 16)) / 16});
      g.rectangle(true, {float(view.x0), float(view.y0), float(view.x1 - view.x0), float(view.y1 - view.y0)});
      return g.setColor({});
    }
    // Rounding down matters above the picture, where y is negative: with a top of -10 the first
    // bar is number -1, which is drawn as bar 5.
    const int first = int(std::floor(double(view.y0) / HEIGHT));
    for (int n = first; n * HEIGHT < view.y1; ++n) {  // beyond the handheld's picture they repeat
      const int level = std::min(bars_[size_t((n % BARS + BARS) % BARS)].shown >> 8, 16);
      g.setColor({1, 1, 1, float(level) / 16});
      if (level) g.rectangle(true, {float(view.x0), float(n * HEIGHT), float(view.x1 - view.x0), float(HEIGHT)});
    }
    g.setColor({});
  }

 private:
  struct Bar {
    int delay, x = W, light = 0, shown = 0;
    bool gone = false;
  };
  void step(int i) {
    Bar& bar = bars_[size_t(i)];
    if (bar.gone) return;
    if (bar.delay) {
      --bar.delay;
      return;
    }
    // The level shown is the one from before this step. A bar is therefore already seen at full
    // light when it is marked as gone, and keeps that level.
    bar.shown = bar.light;
    const bool whole = !bar.x && bar.light == FULL, last = i == BARS - 1;
    bar.x = std::max(0, bar.x - 24);
    bar.light = std::min(FULL, bar.light + 192);
    // The last bar may finish only after the other five. It is stepped last, so it can still do so
    // in the same frame as the fifth.
    if (whole && (!last || finished_ > 4)) {
      bar.gone = true;
      ++finished_;
    }
  }
  std::array<Bar, BARS> bars_{{{0}, {9}, {15}, {6}, {12}, {3}}};
  int clock_ = 0, finished_ = 0, dark_ = -1;
  bool white_ = false;
};

struct Grid final : TransitionEffect {
  static constexpr int STAGES = 14, EACH = 3, HOLD = 15;
  using TransitionEffect::TransitionEffect;
  void tick() override {
    // The first stage shows at frame 2 and the 14th at 41. After 15 frames of holding, the effect
    // ends at frame 56.
    if (++clock_ == 2 + EACH * (STAGES - 1) + HOLD) goBlack();
  }
  void draw(host::Graphics& g, const TransitionView& view) const override {
    const int shown = clock_ < 2 ? 0 : std::min((clock_ - 2) / EACH + 1, STAGES);
    const UiSheet& tile = stage.ui.pictures.sheet(PICTURES, "grid");
    // Without a picture the side is 0, and the test below then also keeps the remainders from
    // dividing by zero.
    const int side = tile.w;
    // The tiles start at a multiple of their side at or before the view's edge, so the grid stays
    // aligned with the handheld's picture however large the view is.
    if (shown && side)
      for (int y = view.y0 - (view.y0 % side + side) % side; y < view.y1; y += side)
        for (int x = view.x0 - (view.x0 % side + side) % side; x < view.x1; x += side)
          g.draw(tile.image, tile.frame(shown - 1), float(x), float(y));
  }
  Spans black(int, const TransitionView& view) const override {  // all is black at the end, even without pictures of the squares
    Spans spans;
    if (clock_ >= 2 + EACH * (STAGES - 1)) spans.add(view.x0, view.x1);
    return spans;
  }

 private:
  int clock_ = 0;
};

}  // namespace

// Returns null for an id that has no pattern here.
std::unique_ptr<TransitionEffect> patternEffect(int id, const TransitionStage& stage) {
  if (id == TRANSITION_BIG_KIVBALL) return std::make_unique<BigBall>(stage);
  if (id == TRANSITION_KIVBALLS_TRAIL) return std::make_unique<Trail>(stage);
  if (id == TRANSITION_WHITE_BARS_FADE) return std::make_unique<WhiteBars>(stage);
  if (id == TRANSITION_GRID_SQUARES) return std::make_unique<Grid>(stage);
  return nullptr;
}

}  // namespace gen3
