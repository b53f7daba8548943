// `BallOpen`: what is seen when a ball opens: sparks in the pattern of its kind, its colour on the creature that comes out or goes in, and
// a flash over the landscape. A thrown ball is stepped with them.
#pragma once

#include "gen3/battle_view/anim_machine.hpp"
#include "gen3/video/palette.hpp"

namespace gen3 {

class DatasetCache;
struct Ui;

// A flight in whole pixels with the handheld's rounding, and the height that an arc adds.
class Flight {
 public:
  using Point = AnimPlaces::Point;
  Flight() = default;
  Flight(Point from, Point to, int frames, int height);
  bool step();                 // false: it had arrived before
  int x = 0, y = 0, arcY = 0;  // from where it began

 private:
  int left_ = 0, speedX_ = 0, speedY_ = 0, height_ = 0, turn_ = 0, turned_ = 0;
  uint16_t farX_ = 0, farY_ = 0;
};

class BallOpen {
 public:
  using Point = AnimPlaces::Point;
  enum class Way { Out, In };  // the way of the creature: out of the ball, or into it

  explicit BallOpen(AnimVm& vm) : vm_(vm) {}
  DatasetCache* cache = nullptr;  // has the colours and the sparks of balls; null: neither is shown

  static int kindOf(int item);                          // its column in the sheet of balls
  int open(int position, Point at, int item, Way way);  // returns the kind of ball
  void add(std::function<bool()> stepper);              // runs in each frame until it answers false
  void star(Point at, Point to, int height);

  // One fade at a time: false while another runs.
  bool fadeLandscape(int from, int to);  // of the landscape, towards white
  bool fadeThrownBall(int from, int to, uint16_t color, int delay = 0);
  bool isFading() const { return fade_.active; }

  void reset();
  void tick();
  void draw(Ui& ui);
  size_t sparks() const { return sparks_.size(); }
  bool isOpening() const { return !bursts_.empty() || !tints_.empty(); }

 private:
  struct Spark {
    Point at;
    int look, shown = 0;
    bool (*move)(Spark&);  // false: it is gone
    int angle = 0, wide = 0, high = 0, turn = 0, growX = 0, growY = 0, age = 0;
    int x = 0, y = 0;  // from `at`
    bool hidden = false;
    Flight flight{};
  };
  struct Ring {
    int frame, count, apart;
    bool (*move)(Spark&);
    int turn = 0, growX = 0, growY = 0;
  };
  struct Pattern {
    int look;
    std::array<Ring, 2> rings;
  };
  static const std::array<Pattern, 12> PATTERNS;
  struct Burst {
    int kind;
    Point at;
    int age = 0;
  };
  struct Tint {
    int position, kind;
    Way way;
    bool waits;  // for the flash to be at its brightest
    int steps = 0;
  };
  struct Art {
    std::vector<uint16_t> colors;  // by kind
    std::string sheet;
    int w, h;
  };

  static bool growing(Spark& s);
  static bool fan(Spark& s);
  static bool repeat(Spark& s);
  static bool premier(Spark& s);
  static bool falling(Spark& s);
  bool spawn(Burst& burst);
  bool step(Tint& tint);
  void show(const Tint& tint, int level);
  bool begin(uint32_t rows, int from, int to, uint16_t color, int delay);
  void stepFade();
  const Art& art();

  AnimVm& vm_;
  std::vector<std::function<bool()>> steppers_;
  std::vector<Spark> sparks_;
  std::vector<Burst> bursts_;
  std::vector<Tint> tints_;
  Palette::FadeControl fade_;
  std::optional<Art> art_;  // none: not read yet
};

}  // namespace gen3
