// The field falls into a hole, or apart: discs that tremble and grow, rows that slide away, lines of tiles that wind inwards.
#include "gen3/battle_view/transition_torvane.hpp"

namespace gen3::torvane {
namespace {

using namespace handheld;

// Shared by the two round effects: they change radius and call show(), which puts the circle into
// rows, and window() hands these on as spans to be painted black. Until the first show() there are
// no spans and the field stays whole.
struct Disc : Effect {
  using Effect::Effect;
  bool inWindow() const override { return true; }
  Spans window(int row) const override {
    Spans spans;
    if (open) {
      const auto [from, to] = windowSpan(rows[size_t(row)]);
      spans.add(from, to);
    }
    return spans;
  }

 protected:
  void show() {
    open = true;
    circle(rows, W / 2, H / 2, radius);
  }
  WindowRows rows{};
  bool open = false;
  int radius = 1;
};

struct BlackHole final : Disc {
  using Disc::Disc;
  void tick() override {
    switch (phase) {
      case 0:
        radius = 48;
        phase = 1;
        return;
      case 1:
        // exchange yields the old value, so the first step is -6: 48, 42, 46, 40, 44 and so on,
        // two pixels less every two ticks. The 35th step gives 8 and ends the phase.
        radius += std::exchange(grows_, !grows_) ? 4 : -6;
        show();
        if (radius < 9) phase = 2;
        return;
      case 2:
        // Speed is in 256ths of a pixel and grows before use, so the steps are 1, 2, 2, 3, 3 and
        // then 4 pixels.
        if (speed_ < 1024) speed_ += 128;
        radius = std::min(160, radius + (speed_ >> 8));
        show();
        if (radius == 160) {
          stage.pal.blend(PalFade::ALL, 16, PalFade::BLACK);
          phase = 3;
        }
        return;
      default:
        done = true;
    }
  }

 private:
  bool grows_ = false;
  int speed_ = 256;
};

struct Pulse final : Disc {  // each beat is stronger than the last
  using Disc::Disc;
  void tick() override {
    if (!phase++) return;
    radius = std::min(radius, 160);
    show();
    if (radius == 160) return goBlack();
    const int index = index_ & 255;
    const bool rises = index <= 128;
    // The sine is positive up to index 128 and negative beyond. The way back has one less strength
    // and half as many steps, so a beat takes back less than it gave. The floor of 1 keeps the
    // disc from vanishing.
    radius = std::max(1, int(s16(radius + Sin(index, rises ? strength_ : strength_ - 1))));
    index_ = s16(index_ + (rises ? 8 : 16));
    // In the first beat index_ grows the disc from 2 to 122, shrinks it from 130 to 242 and
    // arrives at 258. The shift turns that into 1 for the next beat.
    if (index_ >= 255) {
      index_ >>= 8;
      ++strength_;
    }
  }

 private:
  int index_ = 2, strength_ = 2;
};

// Odd rows leave to the left and even ones to the right, from four of them outwards.
struct Shred final : Effect {
  using Effect::Effect;
  void tick() override {
    if (phase == 1) {
      phase = 2;
      return;
    }
    if (phase == 2) return goBlack();
    // Counts the rows that are wholly gone. With twenty rings the loops visit each of the 160 rows
    // exactly once, so away reaches H only when the last has left.
    int away = 0;
    for (int i = 0; i <= rings_; ++i)
      for (int line : {39, 119})
        for (int right : {0, 1}) {
          // 39 + 2 * 20 and 119 - 2 * 20 both give 79, and 40 and 120 meet at 80 in the same way.
          // Without the skip that row would slide twice a tick and be counted twice.
          const int shared = line == 119 ? 79 + right : -1;  // both halves reach it
          for (int way : {-2, 2}) {
            const int row = line + right + way * i;
            if (row < 0 || row >= H || row == shared || (!i && way > 0)) continue;
            away += slide(rows_[size_t(row)]);
          }
        }
    if (delay_ > 0) --delay_;
    if (!delay_ && rings_ < 20) {
      delay_ = 7;
      ++rings_;
    }
    if (away >= H) phase = 1;
  }
  bool redraws() const override { return true; }
  Offset shift(int row, const TransitionView& view) const override {
    const int moved = view.stretched(at(row).moved);
    return {isOdd(row) ? moved : -moved, 0};
  }
  Spans black(int row, const TransitionView& view) const override {
    Spans spans;
    const int moved = at(row).moved;
    if (moved) {
      if (isOdd(row))
        spans.add(view.at(W - moved), view.x1);
      else
        spans.add(view.x0, view.at(moved));
    }
    return spans;
  }

 private:
  struct Row {
    int moved = 0, speed = 256, push = 1;
  };
  // Rows above or below the handheld's picture follow its first or last row, in distance and in
  // parity.
  static int inside(int row) { return std::clamp(row, 0, H - 1); }
  static bool isOdd(int row) { return inside(row) % 2; }
  const Row& at(int row) const { return rows_[size_t(inside(row))]; }
  // Distance is in pixels, speed in 256ths. push doubles from 1 to 128, and speed stops growing
  // once past 0xFFF, at about 16 pixels a tick. True comes only on the tick after the row has
  // reached W.
  static bool slide(Row& row) {
    if (row.moved >= W) {
      row.moved = W;
      return true;
    }
    row.moved += row.speed >> 8;
    if (row.push <= 0x7F) row.push *= 2;
    if (row.speed <= 0xFFF) row.speed += row.push;
    return false;
  }

  std::array<Row, H> rows_{};
  int rings_ = 0, delay_ = 0;
};

// Four lines of tiles, two of them mirrored, wind to the middle and out again.
struct TileSpiral final : Effect {
  using Effect::Effect;
  void tick() override {
    if (!phase++) return;
    bool moved = false;
    for (int pass = 0; pass < 2; ++pass)
      for (Runner& line : lines_)
        if (step(line)) {
          moved = true;
          // Subtracting from 637 is a half turn about the middle of 30 by 20 tiles: tile 0 at the
          // top left becomes 637 at the bottom right. The mask keeps a negative difference inside
          // the bitset.
          marked_.set(size_t((line.mirrored ? 637 - line.position : line.position) & 0x3FF));
        }
    if (over_) return goBlack();
    over_ = !moved;
  }
  void draw(host::Graphics& g, const TransitionView& view) const override {
    const UiSheet& grid = stage.ui.pictures.sheet("transitions", "grid");
    if (!grid.image) return;
    for (int tile = 0; tile < 20 * 32; ++tile) {
      if (!marked_[size_t(tile)]) continue;
      const int column = tile % 32, row = tile / 32;
      // The outer tiles are stretched to the edges of a larger view.
      const int from = column == 0 ? view.x0 : view.at(column * 8), to = column >= 29 ? view.x1 : view.at(column * 8 + 8);
      const int top = row == 0 ? view.y0 : row * 8, bottom = row == 19 ? view.y1 : row * 8 + 8;
      g.draw(grid.image, grid.frame(13), float(from), float(top), {.sx = float(to - from) / 8, .sy = float(bottom - top) / 8});
    }
  }

 private:
  enum : int { END = -1, REBOUND = -2 };
  struct Leg {
    int way;
    std::array<int, 3> targets;
  };
  static constexpr int RIGHT = 1, LEFT = -1, UP = -32, DOWN = 32;
  // Tiles are row * 32 + column. MAJOR starts at -1 and goes right to 27, down to 507, left to
  // 486, up to 262, then right again to 275 with the second targets. Legs 0 to 3 lead inwards, 4
  // to 7 outwards.
  static constexpr Leg MAJOR[] = {{RIGHT, {27, 275, END}}, {DOWN, {507, REBOUND}}, {LEFT, {486, END}}, {UP, {262, END}},
                                  {UP, {244, 28, END}},    {LEFT, {229, END}},     {DOWN, {517, END}}, {RIGHT, {540, END}}};
  static constexpr Leg MINOR[] = {{DOWN, {573, 309, END}}, {LEFT, {548, REBOUND}}, {UP, {196, END}},    {RIGHT, {213, END}},
                                  {LEFT, {295, 32, END}},  {DOWN, {455, END}},     {RIGHT, {474, END}}, {UP, {58, END}}};
  struct Runner {
    const Leg* legs;
    int position, rebound;
    bool mirrored;
    int leg = 0, target = 0;
    bool outwards = false;
  };
  static bool step(Runner& line) {
    const Leg& leg = line.legs[line.leg];
    const int target = leg.targets[size_t(line.target)];
    if (target == END) return false;
    line.position += leg.way;
    if (line.position >= 640) return false;
    // The tile just entered is replaced by rebound, for MAJOR 307 by 308, and the outward legs
    // take over. leg still refers to the inward leg, whose first target is far away, so the
    // comparison below does not match in this step.
    if (!line.outwards && target == REBOUND) {
      line.outwards = true;
      line.target = 0;
      line.position = line.rebound;
      line.leg = 4;
    }
    if (line.position == leg.targets[size_t(line.target)] && ++line.leg == (line.outwards ? 8 : 4)) {
      line.leg -= 4;
      ++line.target;
    }
    return true;
  }

  std::array<Runner, 4> lines_{Runner{MAJOR, -1, 308, false}, Runner{MAJOR, -1, 308, true}, Runner{MINOR, -3, 307, false},
                               Runner{MINOR, -3, 307, true}};
  std::bitset<1024> marked_;
  bool over_ = false;
};

}  // namespace

// The name must match exactly; an unknown one gives nullptr.
std::unique_ptr<TransitionEffect> holeEffect(std::string_view name, const TransitionStage& stage) {
  if (name == "BLACKHOLE") return std::make_unique<BlackHole>(stage);
  if (name == "BLACKHOLE_PULSATE") return std::make_unique<Pulse>(stage);
  if (name == "SHRED_SPLIT") return std::make_unique<Shred>(stage);
  if (name == "RECTANGULAR_SPIRAL") return std::make_unique<TileSpiral>(stage);
  return nullptr;
}

}  // namespace gen3::torvane
