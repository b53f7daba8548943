// Parts for transitions into a battle. Each is a `TransitionEffect`: it works in the handheld's picture of 240×160 and says, row by row,
// what has gone black and how far the field has moved. The window may show a larger picture.
#pragma once

#include "gen3/video/handheld.hpp"
#include "gen3/video/ui.hpp"

namespace gen3 {

struct Spans {  // ranges of columns in one row, `to` excluded
  struct Span {
    int from = 0, to = 0;
    bool operator==(const Span&) const = default;
  };
  std::array<Span, 3> at{};
  int count = 0;

  void add(int from, int to) {
    if (to > from && size_t(count) < at.size()) at[size_t(count++)] = {from, to};
  }
  bool operator==(const Spans&) const = default;
};

struct TransitionView {  // the visible area around the handheld's picture; widths are stretched to fill it
  static constexpr int W = 240, H = 160;
  int x0 = 0, x1 = W, y0 = 0, y1 = H;

  int stretched(int length) const { return int(std::floor(double(length) * (x1 - x0) / W + .5)); }
  int at(int x) const { return x0 + stretched(x); }
  int left(int x) const { return x <= 0 ? x0 : at(x); }
  int right(int x) const { return x >= W ? x1 : at(x); }
};
inline constexpr int W = TransitionView::W, H = TransitionView::H;

struct TransitionTiming {  // where the two families differ
  int introFades, blurDelay, wipeStepX, wipeStepY, rippleFadeAt, rippleFadeDelay;
};

struct Mugshot {         // the opponent's face; pictures by number
  std::string_view key;  // empty: no faces are shown
  bool female = false;   // the player is female
  int pic = 0, playerPic = 0, x = 0, y = 0;
  float scale = 2;
};

Mugshot mugshotOf(const Game& game, int who, bool female);  // from 0: the elite four, the champion

struct TransitionStage {  // what an effect may use
  Ui& ui;
  PalFade& pal;
  const TransitionTiming& timing;
  Random& chance;
  Mugshot mugshot = {};
};

class TransitionEffect {
 public:
  struct Offset {
    int x = 0, y = 0;
    bool operator==(const Offset&) const = default;
  };

  explicit TransitionEffect(const TransitionStage& stage) : stage(stage) {}
  virtual ~TransitionEffect() = default;

  virtual void tick() = 0;  // one frame; the fade moves on after it
  bool done = false;        // all is black

  virtual bool redraws() const { return false; }  // the field itself is drawn anew, with `mosaic` or `shift`
  virtual int mosaic() const { return 0; }        // blocks have this many pixels more than one
  virtual Offset shift(int /*row*/, const TransitionView&) const { return {}; }

  virtual Spans black(int /*row*/, const TransitionView&) const { return {}; }  // the black columns of any visible row
  virtual bool inWindow() const { return false; }                               // true: `window` describes the handheld's picture alone …
  virtual Spans window(int /*row*/) const { return {}; }                        // … and its black continues outwards in rays

  virtual void draw(host::Graphics&, const TransitionView&) const {}  // below the black
  virtual void post(host::Graphics&, const TransitionView&) const {}  // above the fade

 protected:
  void goBlack() {
    stage.pal.blend(PalFade::ALL, 16, PalFade::BLACK);
    done = true;
  }
  void fadeOut(int delay) { stage.pal.beginFade(PalFade::ALL, delay, 0, 16, PalFade::BLACK); }

  const TransitionStage stage;
};

// --- rows of the handheld's windows: two edges in one number

constexpr int windowOf(int from, int to) { return (from << 8 | to) & 0xFFFF; }
Spans::Span windowSpan(int value);  // from > to reaches to the right end; from = to is nothing
using WindowRows = std::array<int, TransitionView::H>;
void circle(WindowRows& rows, int x, int y, int radius);

// Walks along a line, pixel by pixel, as the handheld does.
struct LineStepper {
  int x, y, endX, endY, moveX = 1, moveY = 1, distX, distY, rest = 0;
  LineStepper(int x, int y, int endX, int endY);
  bool step();  // true: it has arrived
};

// --- the effects, by file

std::unique_ptr<TransitionEffect> rowEffect(int id, const TransitionStage& stage);  // null: not one of these
std::unique_ptr<TransitionEffect> wipeEffect(int id, const TransitionStage& stage);
std::unique_ptr<TransitionEffect> patternEffect(int id, const TransitionStage& stage);
std::unique_ptr<TransitionEffect> mugshotEffect(const TransitionStage& stage);
std::unique_ptr<TransitionEffect> torvaneEffect(std::string_view name, const TransitionStage& stage);  // "SEA_TITAN"

}  // namespace gen3
