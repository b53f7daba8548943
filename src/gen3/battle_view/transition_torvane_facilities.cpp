// Transitions into the battles of the facilities: their sign in waves, squares that come and go, three circles that meet.
#include "gen3/battle_view/transition_torvane.hpp"

namespace gen3::torvane {
namespace {

using namespace handheld;

// The sign fades in over the field while its rows ripple, and the ripple dies down before the
// whole fades out.
struct LogoWave final : Effect {
  using Effect::Effect;
  void tick() override {
    if (!phase++) return;
    // The wave is recorded before it moves on, so the drawing shows the state from before this
    // step.
    shown_ = {amplitude_ >> 8, wave_ & 0xFFFF};
    wave_ = s16(wave_ - slows_);
    // The amplitude starts at 32 rows and, from frame 70 on, needs 22 steps to reach 0.
    if (timer_ >= 70) amplitude_ = std::max(0, amplitude_ - 384);
    // One step every third frame: first 16 to bring in the sign, then 16 to take away the field.
    // The last falls on frame 93, before the fade at 101.
    if (timer_ % 3 == 0) {
      if (own_ < 16)
        ++own_;
      else if (below_ > 0)
        --below_;
    }
    if (++timer_ == 101) fadeOut(0);
    // The end is looked for only from the frame after the fade was started.
    if (timer_ > 101 && !stage.pal.fadeActive()) done = true;
    slows_ -= 17;
  }
  void draw(host::Graphics& g, const TransitionView&) const override {
    if (!timer_) return;
    // 384 per row is one and a half of the wave's 256 steps.
    const auto ripple = [this](int row) { return Sin((shown_.second + 384 * row) >> 8 & 255, shown_.first); };
    drawBlended(g, art.image("frontier_logo", {}), own_, below_, 1, still, ripple);
  }

 private:
  int own_ = 0, below_ = 16, timer_ = 0, amplitude_ = 8192, wave_ = 0x7FFF, slows_ = 2560;
  std::pair<int, int> shown_;  // how far, and from where in the wave
};

// --- squares of four tiles by four, on a layer that wraps around

constexpr int SPIRAL[] = {28, 29, 30, 31, 32, 33, 34, 27, 20, 13, 6,  5, 4, 3,  2,  1,  0, 7,
                          14, 21, 22, 23, 24, 25, 26, 19, 12, 11, 10, 9, 8, 15, 16, 17, 18};

constexpr uint8_t SCATTERED[] = {0,  16, 41, 22, 44, 2,  43, 21, 46, 27, 9,  48, 38, 5,  57, 59, 12, 63, 35, 28, 10, 53,
                                 7,  49, 39, 23, 55, 1,  62, 17, 61, 30, 6,  34, 15, 51, 32, 58, 13, 45, 37, 52, 11, 24,
                                 60, 19, 56, 33, 29, 50, 40, 54, 14, 3,  47, 20, 18, 25, 4,  36, 26, 42, 31, 8};
static_assert(std::size(SCATTERED) == 64);

// Holds a map of 32 by 32 tiles, a layer of 256 by 256 pixels, which the effects below fill and
// erase in squares. They change the map, the colours, the look and the offsets, and `post` draws
// whatever these hold.
struct Squares : Effect {
  explicit Squares(const TransitionStage& stage) : Effect(stage) {
    for (int which : {0, 1}) colours[size_t(which)] = art.colours("frontier_squares_filled", 1, 0);
  }
  void post(host::Graphics& g, const TransitionView& view) const override {
    // The squares follow the fade of palette slot 15, so they vanish with it unless that slot is
    // kept lit.
    const float light = lightOf(stage.pal, 15);
    if (light <= 0) return;
    g.setColor({light, light, light, 1});
    const std::string key = "frontier_squares_" + std::string(look);
    constexpr host::Quad BLANK{0, 32, 8, 8};
    for (const auto kind : {Cell::Square, Cell::Blank})  // the blank frame extends to the edges, over squares that have wrapped around
      for (int cell = 0; cell < 32 * 32; ++cell) {
        const Cell& it = cells[size_t(cell)];
        if (it.kind != kind) continue;
        const Ref<host::Image>& tiles = art.image(key, colours[it.dim]);
        // The mask keeps a tile within the layer whichever way it has scrolled: column 0 with
        // `right` at 8 lands at 248.
        const int x = (8 * (cell % 32) - right) & 255, y = (8 * (cell / 32) - down) & 255;
        const bool blank = kind == Cell::Blank;
        const host::Quad tile = blank ? BLANK : host::Quad{float(it.sx * 8), float(it.sy * 8), 8, 8};
        // Nine copies, 256 pixels apart, surround the layer, and those outside the view are
        // skipped. They fill a view larger than the handheld's picture.
        for (int copy = 0; tiles && copy < 9; ++copy) {  // it wraps around, sideways and up and down
          const int top = y + (copy / 3 - 1) * 256;
          int from = x + (copy % 3 - 1) * 256, to = from + 8;
          // Blank tiles that touch the left or right edge of the handheld's picture are stretched
          // out to the edge of the view.
          if (framed && blank && from == 0) from = view.x0;
          if (framed && blank && to == TransitionView::W) to = view.x1;
          if (to <= view.x0 || from >= view.x1 || top <= view.y0 - 8 || top >= view.y1) continue;
          g.draw(tiles, tile, float(from), float(top), {.sx = float(to - from) / 8});
        }
      }
    const Ref<host::Image>& frame = art.image(key, colours[0]);
    // The same blank tile also covers the strips above and below the handheld's picture, if the
    // view has them.
    for (const auto& [top, bottom] : {std::pair(view.y0, 0), {TransitionView::H, view.y1}})
      if (framed && frame && top < bottom)
        g.draw(frame, BLANK, float(view.x0), float(top), {.sx = float(view.x1 - view.x0) / 8, .sy = float(bottom - top) / 8});
    g.setColor({});
  }

 protected:
  struct Cell {
    enum : uint8_t { Nothing, Blank, Square } kind = Nothing;
    uint8_t sx = 0, sy = 0;
    bool dim = false;
  };
  // The squares of `put` cover columns 1 to 28, so columns 0 and 29 are what remains of the 30
  // that are seen.
  void margins() {
    framed = true;
    for (int row = 0; row < 32; ++row)
      for (int column : {0, 29}) cells[size_t(row) * 32 + size_t(column)] = {Cell::Blank};
  }
  // Columns and rows wrap at 32, so a square begun at column 29 ends in column 0. Neither may be
  // negative.
  void fill(int column, int row, bool erase, bool dim = false) {
    for (int y = 0; y < 4; ++y)
      for (int x = 0; x < 4; ++x)
        cells[size_t((row + y) % 32 * 32 + (column + x) % 32)] =
            erase ? Cell{Cell::Blank} : Cell{Cell::Square, uint8_t(x), uint8_t(y), dim};
  }
  // Seven squares to a row: number 34 starts at column 25 and row 16, so numbers 0 to 34 fill the
  // picture.
  void put(int number, bool erase, bool dim = false) { fill(4 * (number % 7) + 1, 4 * (number / 7), erase, dim); }
  void dimTo(int share) {  // the second palette is the first, so many sixteenths nearer to black
    // It starts again from the first palette each time, so repeated calls do not add up.
    colours[1] = colours[0];
    if (colours[1])
      for (uint16_t& colour : *colours[1]) colour = blend5(colour, 0, share);
  }
  static uint16_t blend5(int colour, int to, int share) {
    int made = 0;
    for (int shift : {0, 5, 10}) {
      const int channel = colour >> shift & 31;
      // The shift rounds down: a channel of 31 taken 8 sixteenths towards 0 gives 31 - 16 = 15.
      made |= (channel + ((to - channel) * share >> 4)) << shift;
    }
    return uint16_t(made);
  }
  // Blends every palette slot to black except those whose bits are set in `lit`.
  void fieldGoesDark(uint32_t lit) { stage.pal.blend(PalFade::ALL & ~lit, 16, PalFade::BLACK); }

  std::array<Cell, 32 * 32> cells{};
  std::array<std::optional<Colours>, 2> colours;
  std::string_view look = "filled";
  bool framed = false;
  int right = 0, down = 0, number = 0;
};
// Bits of palette slots 15 and 14. `post` takes its light from slot 15, so it has to stay lit for
// the squares to remain visible on a black field.
constexpr uint32_t FIRST = 1u << 15, SECOND = 1u << 14;

// Squares fill the picture one a frame, row after row, then shrink away in steps and leave black.
struct SquareRows final : Squares {
  explicit SquareRows(const TransitionStage& stage) : Squares(stage) { margins(); }
  void tick() override {
    if (phase == 0) {
      phase = 1;
    } else if (phase == 1) {
      put(number, false);
      if (++number == 35) phase = 2;
    } else if (phase == 2) {
      // Counting from 0 to 10 puts 11 frames between the steps, as `shrink` sets the timer back.
      if (timer_++ == 10) shrink();
    } else {
      goBlack();
    }
  }

 private:
  void shrink() {
    timer_ = 0;
    switch (shrunk_++) {
      case 0:
        // A changed palette is enough to recolour all squares, since `post` asks for the image by
        // its colours.
        if (colours[0]) std::fill(colours[0]->begin() + 10, colours[0]->begin() + 15, uint16_t(0));
        return;
      case 1:
        // The field turns black in the same step in which the squares change their look, so it
        // does not reappear around them.
        fieldGoesDark(FIRST);
        look = "empty";
        return;
      case 2:
        look = "shrink1";
        return;
      case 3:
        look = "shrink2";
        return;
      default:
        // With the map empty and the frame off, nothing more is drawn, and the next frame ends the
        // effect.
        cells.fill({});
        framed = false;
        phase = 3;
    }
  }
  int timer_ = 0, shrunk_ = 0;
};

// Squares fill the picture from the middle outwards, by reading `SPIRAL` backwards, and are then
// erased from the outside in.
struct SquareSpiral final : Squares {
  explicit SquareSpiral(const TransitionStage& stage) : Squares(stage) {
    margins();
    dimTo(8);
    number = 34;
  }
  void tick() override {
    switch (phase) {
      case 0:
        phase = 1;
        return;
      case 1:
        put(SPIRAL[number], false);
        if (--number < 0) phase = 2;
        return;
      case 2:
        dimTo(3);
        fieldGoesDark(FIRST | SECOND);
        number = 0;
        phase = 3;
        return;
      case 3:
        // Two frames per square: the first dims it, the second erases the one before it and moves
        // on. The last square is only dimmed, and the black that follows covers it.
        if ((dims_ = !dims_)) {
          put(SPIRAL[number], false, true);
        } else {
          if (number > 0) put(SPIRAL[number - 1], true);
          if (++number == 35) phase = 4;
        }
        return;
      default:
        goBlack();
    }
  }

 private:
  bool dims_ = false;
};

// Squares appear in scattered order on a layer that scrolls diagonally, and are erased in the same
// order.
struct SquareScroll final : Squares {
  explicit SquareScroll(const TransitionStage& stage) : Squares(stage) {
    static constexpr std::pair<int, int> WAYS[] = {{1, 1}, {-1, -1}, {1, -1}, {-1, 1}};  // down, right
    way_ = WAYS[stage.chance.draw(0, 65535) % 4];
  }
  void tick() override {
    switch (phase) {
      case 0:
        phase = 1;
        break;
      case 2:
        fieldGoesDark(FIRST);
        number = 0;
        phase = 3;
        break;
      case 1:
      case 3:
        // Eight by eight squares cover the whole layer, not just what is seen, because scrolling
        // brings the rest into view. Number 63 starts at column 29 and row 28. The order has every
        // number once, so no square is left out.
        fill(4 * (SCATTERED[number] / 8) + 1, 4 * (SCATTERED[number] % 8), phase == 3);
        // Filling leads from phase 1 to 2 and erasing from 3 to 4, each after 64 frames.
        if (++number == 64) ++phase;
        break;
      default:
        right = down = 0;
        return goBlack();
    }
    if (phase == 4 || (still_ = !still_)) return;  // once it is empty it stays where it is
    // The layer moves by one pixel every other frame. The offsets are copied before they advance,
    // so the first move is by 0.
    down = toDown_;
    right = toRight_;
    toDown_ += way_.first;
    toRight_ += way_.second;
  }

 private:
  std::pair<int, int> way_;
  int toDown_ = 0, toRight_ = 0;
  bool still_ = false;
};

// --- three circles find their places, and the sign appears between them

struct CirclesVariant {
  std::string_view name;
  bool inTurn, spiral;
  std::array<std::array<int, 7>, 3> circles;  // x y delayX delayY speedX speedY, or x y angle turn radius to by; then which piece
};
// The radius has to hit its end exactly: 128 to 0 by 4 and 131 to 35 by 3 both take 32 steps. A
// step that missed it would never stop.
constexpr std::array<std::array<int, 7>, 3> UNEVEN{
    {{120, 45, 12, 4, 128, 0, -4}, {89, 97, 252, 4, 128, 0, -4}, {151, 97, 132, 4, 128, 0, -4}}},
    EVEN{{{120, 80, 284, 8, 131, 35, -3}, {120, 80, 44, 8, 131, 35, -3}, {121, 80, 164, 8, 131, 35, -3}}};
// In the straight variants, both coordinates must reach the place in `slide` in the same frame. In
// "CROSS", the second circle needs 38 steps of 4 sideways and 19 steps of 2 downwards, the latter
// every other frame, so both take 38 frames.
constexpr CirclesVariant CIRCLES_VARIANTS[] = {
    {"MEET", false, false, {{{120, -51, 0, 0, 0, 2}, {-7, 193, 0, 0, 2, -2}, {247, 193, 0, 0, -2, -2}}}},
    {"CROSS", false, false, {{{120, 197, 0, 0, 0, -4}, {241, 59, 0, 1, -4, 2}, {-1, 59, 0, 1, 4, 2}}}},
    {"ASYMMETRIC_SPIRAL", false, true, UNEVEN},
    {"SYMMETRIC_SPIRAL", false, true, EVEN},
    {"MEET_IN_SEQ", true, false, {{{120, -51, 0, 0, 0, 4}, {-7, 193, 0, 0, 4, -4}, {247, 193, 0, 0, -4, -4}}}},
    {"CROSS_IN_SEQ", true, false, {{{120, 197, 0, 0, 0, -8}, {241, 78, 0, 0, -8, 1}, {-1, 78, 0, 0, 8, 1}}}},
    {"ASYMMETRIC_SPIRAL_IN_SEQ", true, true, UNEVEN},
    {"SYMMETRIC_SPIRAL_IN_SEQ", true, true, EVEN}};

// The circles move by `slide` or `wind` until all three are in place. Then the sign fades in
// between them, holds for 32 frames, and everything fades out.
struct Circles final : Effect {
  Circles(const TransitionStage& stage, const CirclesVariant& variant) : Effect(stage), variant_(variant) {}

  void tick() override {
    switch (phase) {
      case 0:
        phase = 1;
        return;
      case 1:
        if (!variant_.inTurn) made_ = 3;
        // In turn, the circles start at frames 0, 16 and 32 of this phase. Those already started
        // keep moving meanwhile.
        if (variant_.inTurn && timer_++ % 16 == 0) ++made_;
        if (made_ == 3) phase = 2;
        break;
      case 2:
        if (std::ranges::all_of(circles_, [](const Circle& circle) { return circle.there; })) phase = 3;
        break;
      case 3:
        if (own_ < 16) {
          ++own_;
        } else if (held_++ == 31) {
          fadeOut(-1);
          phase = 4;
        }
        break;
      default:
        done = !stage.pal.fadeActive();
    }
    for (int i = 0; i < made_; ++i)
      if (variant_.spiral)
        wind(i);
      else
        slide(i);
  }

  void post(host::Graphics& g, const TransitionView&) const override {
    if (const float light = lightOf(stage.pal, 16); light > 0 && made_) {
      const Value rows = art.fact("logoCircles");
      const Ref<host::Image>& pieces = art.image("frontier_logo_circles", {});
      const int w = rows["w"].whole(64), h = rows["h"].whole(64);
      g.setColor({light, light, light, 1});
      // Drawn from the last to the first, so the first circle lies on top.
      for (int i = made_ - 1; i >= 0 && pieces; --i) {
        const Circle& circle = circles_[size_t(i)];
        const int frame = rows["frames"][i + 1].whole(i), x = circle.x + circle.x2 - w / 2, y = circle.y + circle.y2 - h / 2;
        g.draw(pieces, {0, float(frame * h), float(w), float(h)}, float(x), float(y));
      }
      g.setColor({});
    }
    // The sign comes in as the field goes out, their shares always making 16. Reading 5 rows
    // higher in the layer places the sign 5 rows lower.
    if (own_) drawBlended(g, art.image("frontier_logo_center", {}), own_, 16 - own_, lightOf(stage.pal, 15), still, [](int) { return -5; });
  }

 private:
  struct Circle {
    int x = 0, y = 0, x2 = 0, y2 = 0, timerX = 0, timerY = 0, angle = 0, radius = 0;
    bool begun = false, there = false;
  };
  // Puts a circle at its start when it is first moved. Angle and radius mean something only to
  // `wind`; for `slide` the same entries are a delay and a speed, read from the row itself.
  Circle& begun(int i) {
    Circle& circle = circles_[size_t(i)];
    const auto& row = variant_.circles[size_t(i)];
    if (!circle.begun) circle = {.x = row[0], .y = row[1], .angle = row[2], .radius = row[4], .begun = true};
    return circle;
  }
  void slide(int i) {
    static constexpr std::pair<int, int> PLACES[] = {{120, 45}, {89, 97}, {151, 97}};
    const auto& row = variant_.circles[size_t(i)];
    Circle& circle = begun(i);
    // The place is compared before moving, so a circle that has arrived stops there and does not
    // run past it.
    if (circle.there || (circle.there = std::pair(circle.x, circle.y) == PLACES[i])) return;
    auto move = [](int& at, int& timer, int delay, int speed) {
      // A delay of 0 moves in every frame, a delay of 1 in every other one.
      if (timer == delay) {
        at += speed;
        timer = 0;
      } else {
        ++timer;
      }
    };
    move(circle.x, circle.timerX, row[2], row[4]);
    move(circle.y, circle.timerY, row[3], row[5]);
  }
  void wind(int i) {
    const auto& row = variant_.circles[size_t(i)];
    Circle& circle = begun(i);
    if (circle.there) return;
    // The sine of degrees has twelve fraction bits, and 90 degrees more gives the cosine for the
    // height.
    circle.x2 = Sin2(circle.angle) * circle.radius >> 12;
    circle.y2 = Sin2(circle.angle + 90) * circle.radius >> 12;
    circle.angle = (circle.angle + row[3]) % 360;
    // The circle is placed before the radius shrinks, so the call that finds the final radius has
    // already put it there. In `EVEN` the first circle ends at 284 + 32 * 8 = 540, or 180 degrees,
    // with radius 35: 35 above 80, at y 45.
    if (circle.radius != row[5])
      circle.radius += row[6];
    else
      circle.there = true;
  }

  const CirclesVariant& variant_;
  std::array<Circle, 3> circles_{};
  int made_ = 0, timer_ = 0, own_ = 0, held_ = 0;
};

}  // namespace

std::unique_ptr<TransitionEffect> facilityEffect(std::string_view name, const TransitionStage& stage) {
  if (name == "FRONTIER_LOGO_WAVE") return std::make_unique<LogoWave>(stage);
  if (name == "FRONTIER_SQUARES") return std::make_unique<SquareRows>(stage);
  if (name == "FRONTIER_SQUARES_SPIRAL") return std::make_unique<SquareSpiral>(stage);
  if (name == "FRONTIER_SQUARES_SCROLL") return std::make_unique<SquareScroll>(stage);
  constexpr std::string_view CIRCLES = "FRONTIER_CIRCLES_";
  // The whole rest of the name has to match, so a name ending in "_IN_SEQ" is not taken for the
  // variant without it. An unknown rest gives null.
  if (name.starts_with(CIRCLES))
    for (const CirclesVariant& variant : CIRCLES_VARIANTS)
      if (variant.name == name.substr(CIRCLES.size())) return std::make_unique<Circles>(stage, variant);
  return nullptr;
}

}  // namespace gen3::torvane
