// Transitions into a battle that cover the picture with the handheld's window masks.
#include "gen3/battle_view/transition_ids.hpp"
#include "gen3/battle_view/transition_kit.hpp"

namespace gen3 {
namespace {

using namespace handheld;
constexpr int CENTER_X = 120, CENTER_Y = 80;

struct Windowed : TransitionEffect {
  using TransitionEffect::TransitionEffect;
  bool inWindow() const override { return true; }
};

// A clock's hand goes round once. The last quarter goes dark only when it has arrived.
struct Clockwise final : Windowed {
  // 243 to 244 lies to the right of the picture, so no row is dark at first.
  explicit Clockwise(const TransitionStage& stage) : Windowed(stage) { rows_.fill(windowOf(243, 244)); }
  // Each tick draws a line from the middle to the hand's tip and sets a span for the rows it
  // crosses; rows it has left behind keep theirs. side_ tells which edge the tip is on.
  void tick() override {
    const int stepX = stage.timing.wipeStepX, stepY = stage.timing.wipeStepY;
    switch (side_) {
      case TopRight:
        // toEdge() leaves out the end point, so the line aims one row above the picture to cover
        // row 0 as well.
        toEdge(x_, -1, [](const LineStepper& at) { return windowOf(CENTER_X, at.x + 1); });
        if ((x_ += stepX) >= W) {
          x_ = W;
          y_ = 0;
          side_ = Right;
        }
        break;
      case Right: {
        const bool below = y_ >= CENTER_Y;
        const auto last = along(y_, W, [&](const LineStepper& at) { return below ? windowOf(at.x, W) : windowOf(CENTER_X, at.x + 1); });
        if ((y_ += stepY) >= H) {
          x_ = W;
          side_ = Bottom;
        } else {
          // In the upper half the next line no longer crosses the rows that the tip jumps over, so
          // they get its last value. With the tip at 0 and a step of 8, rows 1 to 8 become 120 to
          // 241.
          for (int row = last.first; row < y_;) put(++row, last.second);
        }
        break;
      }
      case Bottom:
        toEdge(x_, H, [](const LineStepper& at) { return windowOf(at.x, W); });
        if ((x_ -= stepX) <= 0) {
          y_ = H;
          side_ = Left;
        }
        break;
      case Left: {
        const bool above = y_ <= CENTER_Y;
        // Below the middle only the left border follows the hand; the right one is read back from
        // the row's low byte.
        const auto last = along(
            y_, 0, [&](const LineStepper& at) { return above ? windowOf(CENTER_X, at.x) : windowOf(at.x, rows_[size_t(at.y)] & 255); });
        if ((y_ -= stepY) <= 0) {
          x_ = 0;
          side_ = TopLeft;
        } else {
          for (int row = last.first; row > y_;) put(--row, last.second);
        }
        break;
      }
      case TopLeft: {
        // A row goes wholly dark where the hand is at the middle or right of it. With the tip
        // beyond 120 that holds for the whole line, and the round is over.
        const int end = toEdge(x_, 0, [](const LineStepper& at) { return at.x >= CENTER_X ? windowOf(0, W) : windowOf(CENTER_X, at.x); });
        x_ += stepX;
        if (end > CENTER_X) side_ = Round;
        break;
      }
      case Round:
        goBlack();
    }
  }
  Spans window(int row) const override {
    Spans spans;
    const auto [from, to] = windowSpan(rows_[size_t(row)]);
    spans.add(from, to);
    return spans;
  }

 private:
  enum Side { TopRight, Right, Bottom, Left, TopLeft, Round };
  void put(int row, int value) {
    // Lines may start or end outside the picture. Row H is allowed, as rows_ has one row more.
    if (row >= 0 && row <= H) rows_[size_t(row)] = value;
  }
  template <class F>
  int toEdge(int x, int y, F value) {  // without the last point
    // step() reports the arrival, and the loop ends before that point is put. If a row has several
    // points, the last one stays.
    LineStepper line(CENTER_X, CENTER_Y, x, y);
    do {
      put(line.y, value(line));
    } while (!line.step());
    return line.x;
  }
  template <class F>
  std::pair<int, int> along(int y, int x, F value) {  // … including the last point; returns its row and value
    LineStepper line(CENTER_X, CENTER_Y, x, y);
    for (bool there = false;; there = line.step()) {
      const int made = value(line);
      put(line.y, made);
      if (there) return {line.y, made};
    }
  }

  std::array<int, H + 1> rows_;  // with the row below the picture: its value is copied upwards later
  Side side_ = TopRight;
  int x_ = CENTER_X, y_ = 0;
};

// Seven strokes of a broad brush.
struct Angled final : Windowed {
  // Here the rows hold what is still visible, and window() blackens the rest.
  explicit Angled(const TransitionStage& stage) : Windowed(stage) { rows_.fill(windowOf(0, W)); }
  void tick() override {
    if (ended_) {
      if (++stroke_ == std::size(STROKES)) return goBlack();
      line_ = lineOf(STROKES[stroke_]);
      there_ = ended_ = false;
    }
    const Stroke& stroke = STROKES[stroke_];
    for (int i = 0; i < 16; ++i) {
      if (line_.y >= 0 && line_.y < H) {
        int& row = rows_[size_t(line_.y)];
        int left = row >> 8, right = row & 255;
        if (stroke.right) {
          right = std::min(right, line_.x);
          // The borders never cross: a row open from 56 to 240 that a right stroke meets at 40
          // becomes 56 to 56, which window() takes as wholly dark.
          right = std::max(right, left);
        } else {
          left = std::max(left, line_.x);
          left = std::min(left, right);
        }
        row = windowOf(left, right);
      }
      // Checked after the point is applied, so the end of the stroke counts too. The next stroke
      // begins with the next tick.
      if (there_) {
        ended_ = true;
        return;
      }
      there_ = line_.step();
    }
  }
  Spans window(int row) const override {
    Spans spans;
    const auto [from, to] = windowSpan(rows_[size_t(row)]);
    spans.add(0, from == to ? W : from);
    if (from != to) spans.add(to, W);
    return spans;
  }

 private:
  struct Stroke {
    int x, y, endX, endY;
    bool right;  // its right side goes dark, not its left
  };
  static constexpr Stroke STROKES[] = {{56, 0, 0, 160, false},   {104, 160, 240, 88, true}, {240, 72, 56, 0, true},
                                       {0, 32, 144, 160, false}, {144, 160, 184, 0, true},  {56, 0, 168, 160, false},
                                       {168, 160, 48, 0, true}};
  static LineStepper lineOf(const Stroke& s) { return {s.x, s.y, s.endX, s.endY}; }

  WindowRows rows_;
  size_t stroke_ = 0;
  LineStepper line_ = lineOf(STROKES[0]);
  bool there_ = false, ended_ = false;
};

// A black disc whose rim winds outwards: the last whole turn, and the arm of the next.
struct Spiral final : Windowed {
  using Windowed::Windowed;
  void tick() override {
    if (!std::exchange(begun_, true)) return;
    // A turn takes 17 ticks, with part_ from 0 to 16. Then disc_ takes over the whole turn and
    // inner_ grows by 32, just what the radius gains in 256 steps, so the next arm starts where
    // this one ended. Five turns reach 160.
    turn(arm_, inner_, part_, true);
    if (++part_ < 17) return;
    turn(disc_, inner_, 16, false);
    inner_ += 32;
    part_ = 0;
    turn(arm_, inner_, 0, true);
    if (inner_ >= 160) goBlack();
  }
  Spans window(int row) const override {
    Spans spans;
    for (const WindowRows* rows : {&disc_, &arm_}) {
      const auto [from, to] = windowSpan((*rows)[size_t(row)]);
      spans.add(from, to);
    }
    return spans;
  }

 private:
  // `part`: sixteenths of a turn; the radius grows by a pixel every eight steps of 256.
  static void turn(WindowRows& rows, int radius, int part, bool isArm) {
    WindowRows left, right;
    // Rows that the rim does not reach stay at 120 to 120, an empty span.
    left.fill(CENTER_X);
    right.fill(CENTER_X);
    for (int step = 0; step < 16 * part; ++step) {
      const int s = step & 255, next = radius + ((s + 1) >> 3);
      int y1 = CENTER_Y - Sin(s, radius + (s >> 3)), x1 = CENTER_X + Cos(s, radius + (s >> 3));
      int y2 = CENTER_Y - Sin(s + 1, next), x2 = CENTER_X + Cos(s + 1, next);
      // Dropped before the clamping, which would otherwise draw these pieces along the edge row.
      if ((y1 < 0 && y2 < 0) || (y1 >= H && y2 >= H)) continue;
      y1 = std::clamp(y1, 0, H - 1);
      y2 = std::clamp(y2, 0, H - 1);
      x1 = std::clamp(x1, 0, 255);
      x2 = std::clamp(x2, 0, 255);
      // The angle runs against the clock from the right: 64 points up and 128 left, so 64 to 191
      // is the left half.
      WindowRows& side = s >= 64 && s < 192 ? left : right;
      side[size_t(y1)] = x1;
      if (y1 == y2) continue;
      if (x2 < x1 - 1 && x1 > 1) --x1;
      if (x2 > x1 + 1 && x1 < 255) ++x1;
      // Where the rim crosses several rows in one step, those between get x1 too: y1 = 50 and y2 =
      // 53 fill 53, 52 and 51.
      for (int y = y2; y != y1; y += y1 > y2 ? 1 : -1) side[size_t(y)] = x1;
    }
    if (isArm && part % 4) close(left, right, radius, part);
    for (int y = 0; y < H; ++y) rows[size_t(y)] = windowOf(left[size_t(y)], right[size_t(y)]);
  }
  static void close(WindowRows& left, WindowRows& right, int radius, int part) {  // from the middle to where the arm ends
    static constexpr int SLOPES[] = {0, 0x26E, 0x100, 0x69, 0, -0x69, -0x100, -0x266E};
    // Slopes are columns per row in 256ths. Part 2, an eighth of a turn, has 0x100, so ten rows up
    // the border is at 130. end is the height of the arm's tip; the limits 80 and -79 keep the row
    // between 0 and 159.
    const int quarter = part / 4, slope = SLOPES[part % 8], end = Sin(16 * part, radius + 2 * part);
    const int from = quarter < 2 ? std::min(end, 80) : 0, to = quarter < 2 ? 1 : std::max(end, -79);
    for (int i = from; i >= to; --i) {
      const int x = (i * slope >> 8) + CENTER_X;
      if (x < 0 || x > 255) continue;
      int &l = left[size_t(CENTER_Y - i)], &r = right[size_t(CENTER_Y - i)];
      // In the first quarter a row whose rim falls short of the slanted border is emptied.
      if (quarter == 0 && r < x)
        r = CENTER_X;
      else if (quarter < 2)
        l = std::max(l, x);
      else if (quarter == 2 && l >= x)
        l = CENTER_X;
      else
        r = std::min(r, x);
    }
  }

  WindowRows disc_{}, arm_{};
  int inner_ = 0, part_ = 0;
  bool begun_ = false;
};

}  // namespace

// An id of any other transition gives nullptr.
std::unique_ptr<TransitionEffect> wipeEffect(int id, const TransitionStage& stage) {
  if (id == TRANSITION_CLOCKWISE_WIPE) return std::make_unique<Clockwise>(stage);
  if (id == TRANSITION_ANGLED_WIPES) return std::make_unique<Angled>(stage);
  if (id == TRANSITION_SPIRAL) return std::make_unique<Spiral>(stage);
  return nullptr;
}

}  // namespace gen3
