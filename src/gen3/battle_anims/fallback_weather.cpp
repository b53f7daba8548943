// Effects that are no particles: shapes over the field and behind the battlers; and tasks that throw particles.
#include "gen3/battle_anims/fallback.hpp"
#include "gen3/battle_view/anim_painter.hpp"

namespace gen3::fallback {
using namespace handheld;

// Pictures are sorted by these: low values lie behind the battlers, high ones in front. Thrown
// particles take the same front depth.
static constexpr float BEHIND = 10, BETWEEN = 150, OVER = 900;  // depths
static constexpr float W = 240, H = 112;                        // of the field

// --- shapes

namespace {
// Draws in colours that fade in and out together.
class Pen {
 public:
  // Drops a shader left by earlier drawing, which would otherwise apply to these shapes too. The
  // share is the strength of the whole picture for this frame and scales every colour chosen
  // through `in`.
  Pen(AnimPainter& painter, float share) : g(painter.graphics), share_(share) { g.setShader(nullptr); }
  // Line width and colour are state of the shared graphics, so they are put back for whatever is
  // drawn next.
  ~Pen() {
    g.setLineWidth(1);
    g.setColor({});
  }
  // A copy would reset that state a second time, at a moment when the first pen may still be
  // drawing.
  Pen(const Pen&) = delete;
  Pen& operator=(const Pen&) = delete;

  // The colour is multiplied by its own opacity, as premultiplied blending wants it. With a pen at
  // .5, white at .5 becomes .25 in all four channels. It returns the pen so that a shape can
  // follow in the same expression; the colour also holds for the shapes after it.
  Pen& in(const Rgb& color, float share) {
    share *= share_;
    g.setColor({color.r * share, color.g * share, color.b * share, share});
    return *this;
  }
  void field() { g.rectangle(true, {0, 0, W, H}); }
  void dot(double x, double y, double radius) { oval(x, y, radius, radius); }
  void oval(double x, double y, double wide, double high) { g.ellipse(true, float(x), float(y), float(wide), float(high)); }
  // The corners are x and y in turn, so their number must be even. The list lives until the call
  // is over, which is long enough for the view of it.
  void area(std::initializer_list<float> corners) { g.polygon(true, {corners.begin(), corners.size()}); }
  // The width stays set afterwards; outlines drawn directly through `g` set their own first.
  void line(std::initializer_list<float> points, float width = 1.5f) {
    g.setLineWidth(width);
    g.line({points.begin(), points.size()});
  }
  host::Graphics& g;

 private:
  float share_;
};
}  // namespace

struct Picture {
  float depth;
  int frames, ramp = 6;  // `ramp`: the frames in which it fades in, and out
};
static constexpr auto idle = [](int) {};
// `draw` gets the number of frames before, `each` moves what it draws.
template <class D, class E = std::remove_const_t<decltype(idle)>>
static void picture(TaskFlow& f, const Picture& how, D&& draw, E each = {}) {
  // Shared by the two lambdas below: the frames advance it and the painter reads it. It must live
  // as long as the picture is shown, which is why the waiting happens in this same function.
  int now = 0;
  f.show(how.depth, [&](AnimPainter& painter) {
    // The smaller of the two ramps wins. With 36 frames and a ramp of 6, frame 3 draws at half
    // strength, 6 to 30 at full strength, and 36 at none. A picture shorter than two ramps doesn't
    // reach full strength.
    Pen pen(painter, std::clamp(std::min(part(now, how.ramp), part(how.frames - now, how.ramp)), 0.f, 1.f));
    draw(pen, now);
  });
  during(how.frames, [&](int n) {
    // Counted up before `each`, so the next drawing sees both the new number and the moved shapes.
    now = n + 1;
    each(n);
  });
}
static Spot userSpot(const TaskFlow& f) { return f.vm->center(f.attacker()); }
static Spot goal(const TaskFlow& f) { return f.vm->center(f.target()); }
// Goes in a straight line and cuts the result to whole pixels. A share above 1 would run past `b`,
// so callers that arrive early limit it.
static Spot between(Spot a, Spot b, float u) { return {int(float(a.x) + float(b.x - a.x) * u), int(float(a.y) + float(b.y - a.y) * u)}; }
// Wraps into 0 up to, but not including, `size`. Rounding down makes this hold for negative values
// too: around(-30, 128) is 98, where a plain remainder would give -30.
static float around(double value, double size) { return float(value - std::floor(value / size) * size); }

// --- behind the battlers

static void sky(TaskFlow& f) {
  picture(f, {BEHIND, 36}, [](Pen& pen, int n) {
    pen.in({.2f, .5f, .9f}, .85f).field();
    pen.in({.9f, .95f, 1}, .7f);
    for (int i = 0; i < 9; ++i) {
      // The lines climb 28 pixels a frame and the pattern repeats every 8 frames. The wrapped
      // height less 16 lets them start above the upper edge.
      const float x = around(28 * i + 14, W), y = around(32 * i - 2 * 14 * n % 224, 128) - 16;
      pen.line({x, y, x, y + 24}, 2);
    }
  });
}
static void space(TaskFlow& f) {  // faster and faster
  // The distance has to be summed up, as the speed changes: it grows from 2 to 17.6 pixels a
  // frame. It lives outside both lambdas because one moves it and the other draws it.
  float way = 0;
  picture(
      f, {BEHIND, 40},
      [&](Pen& pen, int) {
        const float at = around(way, H);
        pen.in({.04f, .08f, .22f}, .9f).field();
        // With y growing downwards, the angles from half a turn to a whole one are the upper half
        // of the disc. Its top lies at 40 and rises by half the distance travelled.
        pen.in({.18f, .55f, .85f}, .65f).g.arc(true, 120, 180 - at / 2, 140, float(M_PI), float(2 * M_PI));
        pen.in({1, .65f, .2f}, .8f);
        for (int i = 0; i < 7; ++i) {
          const float x = around(36 * i + 18, W), y = around(24 * i + 2 * at, 128) - 16;
          pen.line({x, y, x, y + 18}, 2);
        }
      },
      [&](int n) { way += 2 + .4f * float(n); });
}
static void fissure(TaskFlow& f) {
  picture(f, {BEHIND, 40}, [&](Pen& pen, int n) {
    const auto [tx, ty] = goal(f);
    // The crack opens by 1.5 pixels a frame to each side and is fully open, at 36, after 24
    // frames. It starts 20 below the target's centre and narrows to .7 of that at the field's
    // lower edge.
    const float x = float(tx), y = float(ty) + 20, wide = std::min(36.f, 1.5f * float(n));
    pen.in({.08f, .05f, .02f}, .95f).area({x - wide, y, x + wide, y, x + .7f * wide, H, x - .7f * wide, H});
    pen.in({.85f, .35f, .1f}, .8f).line({x - wide, y, x, y + 15, x + wide, y}, 2);
  });
}
static void psychic(TaskFlow& f) {
  picture(f, {BEHIND, 32}, [&](Pen& pen, int n) {
    const auto [x, y] = goal(f);
    pen.in({.35f, .05f, .45f}, .5f).field();
    pen.in({.85f, .35f, .95f}, .4f).g.setLineWidth(1.5f);
    for (int ring = 16; ring <= 80; ring += 16) {
      // The five rings lie 16 apart and wrap at 80, so they stay evenly spaced: a ring that
      // reaches 80 starts again at the centre just as the next one is 16 behind.
      const float radius = around(ring + 2 * n, 80);
      pen.g.ellipse(false, float(x), float(y), radius, radius);
    }
  });
}
static void hearts(TaskFlow& f) {
  picture(f, {BEHIND, 36}, [](Pen& pen, int n) {
    pen.in({.95f, .4f, .65f}, .3f).field();
    pen.in({1, .45f, .7f}, .75f);
    for (int i = 0; i < 7; ++i) {
      // The sideways drift of 2 a frame wraps at 250, ten more than the field, so hearts leave and
      // enter beyond the edges. The wave depends on x as well, so neighbours don't bob together.
      const float x = around(40 * i + 2 * n, 250) - 10, y = around(20 * i + Sin(int(x) + 4 * n, 8), 100) + 10;
      pen.dot(x - 3, y, 4);
      pen.dot(x + 3, y, 4);
      pen.area({x - 6, y + 2, x + 6, y + 2, x, y + 8});
    }
  });
}
static void curse(TaskFlow& f) {
  picture(f, {BEHIND, 32}, [](Pen& pen, int n) {
    // The band opens from the middle line, 56, by 2 pixels up and down each frame, and fills the
    // field after 28.
    const float high = std::min(H, 4.f * float(n));
    pen.in({.05f, .02f, .08f}, .75f).g.rectangle(true, {0, 56 - high / 2, W, high});
  });
}
static void whiteShadow(TaskFlow& f) {
  picture(f, {BEHIND, 30}, [&](Pen& pen, int n) {
    const double wide = std::min(32., 1.5 * n);
    pen.in({.95f, .98f, 1}, .65f).oval(userSpot(f).x, userSpot(f).y + 24, wide, .4 * wide);
  });
}

// --- between the battlers

static void scaryFace(TaskFlow& f) {
  picture(f, {BETWEEN, 32}, [&](Pen& pen, int n) {
    const auto [x, y] = goal(f);
    // Grows from .6 to 1.4. The eyes' places and radius use the same size, so the face keeps its
    // proportions.
    const double size = .6 + .8 * n / 32;
    pen.in({.1f, .02f, .15f}, .7f).dot(x, y, 32 * size);
    pen.in({.95f, .15f, .1f}, .95f);
    for (const int side : {-1, 1}) pen.dot(x + side * 12 * size, y - 6 * size, 4 * size);
  });
}
static void nightShade(TaskFlow& f) {
  picture(f, {BETWEEN, 32}, [&](Pen& pen, int n) {
    const auto [x, y] = userSpot(f);
    // Only the body grows, from a radius of 28 to 42; the eyes keep their place and size.
    pen.in({.08f, .04f, .12f}, .8f).dot(x + 6, y - 8, 28 * (1 + .5 * n / 32));
    pen.in({.85f, .1f, .1f}, .9f);
    for (const int aside : {-4, 14}) pen.dot(x + aside, y - 14, 3);
  });
}
static void memento(TaskFlow& f) {
  picture(f, {BETWEEN, 32}, [&](Pen& pen, int n) {
    // Reaches the target after 24 frames and rests there for the last 8; the limit keeps it from
    // going beyond.
    const auto [x, y] = between(userSpot(f), goal(f), std::min(1.f, part(n, 24)));
    pen.in({.06f, .02f, .08f}, .85f).oval(x, y + 20, 24, 10);
    pen.dot(x, y, 16);
  });
}
static void rolePlay(TaskFlow& f) {
  picture(f, {BETWEEN, 28}, [&](Pen& pen, int n) {
    // The same glide in the other direction: from the target to the user in 20 frames.
    const auto [x, y] = between(goal(f), userSpot(f), std::min(1.f, part(n, 20)));
    pen.in({.4f, .85f, .95f}, .5f).dot(x, y, 24);
  });
}
static void waterSpout(TaskFlow& f) {
  picture(f, {BETWEEN, 32}, [&](Pen& pen, int n) {
    const auto [x, y] = userSpot(f);
    // The top is worked out from the height so that the foot of the column stays 20 below the
    // user's centre while it shoots up by 6 a frame to the full 112.
    const float high = std::min(H, 6.f * float(n)), top = float(y) + 20 - high;
    pen.in({.2f, .55f, .95f}, .8f).g.rectangle(true, {float(x) - 24, top, 48, high});
    pen.in({.7f, .9f, 1}, .9f).g.rectangle(true, {float(x) - 16, top, 32, high});
  });
}
// args: 0 frames
static void fog(TaskFlow& f) {
  struct Puff {
    float x, y, speed, radius;
  };
  std::array<Puff, 8> puffs;
  // Chosen once before the picture starts; choosing while drawing would make the puffs jump about.
  // Centres start at 10 to 230 across and 35 to 100 down, and drift either way.
  for (Puff& puff : puffs) puff = {float(10 + f.chance(221)), float(35 + f.chance(66)), f.chance(2) ? .4f : -.4f, float(18 + f.chance(15))};
  picture(
      f, {BETWEEN, ScriptArgs(f).least(0, 16), 8},
      [&](Pen& pen, int) {
        pen.in({.92f, .94f, .98f}, .35f);
        for (const Puff& puff : puffs) pen.dot(puff.x, puff.y, puff.radius);
      },
      [&](int) {
        for (Puff& puff : puffs) puff.x += puff.speed;
      });
}

// --- over the battlers

struct Streak {
  // `length` counts frames of motion: the line reaches from the streak's place to where it will be
  // that many frames later. At -4 and 7 with 1.5 it is drawn 6 to the left and 10.5 down.
  float x, y, vx, vy, length;
};
// Streaks begin again as soon as they have left the field.
template <class N>
static void streaks(TaskFlow& f, const Picture& how, size_t count, const Rgb& color, N&& anew, float sand = 0) {
  // Room for 24, so `count` must not be larger; the rain of the spout and the hail use it all.
  // Entries beyond `count` are neither set nor read.
  std::array<Streak, 24> all;
  // `true` asks for a start anywhere, so the field is already full in the first frame; a streak
  // that begins again gets `false` and enters from an edge.
  for (size_t i = 0; i < count; ++i) all[i] = anew(true);
  picture(
      f, how,
      [&](Pen& pen, int) {
        // The veil goes first so that the streaks lie on top of it.
        if (sand > 0) pen.in({.78f, .65f, .4f}, sand).field();
        pen.in(color, .7f);
        for (size_t i = 0; i < count; ++i) {
          const Streak& s = all[i];
          pen.line({s.x, s.y, s.x + s.vx * s.length, s.y + s.vy * s.length});
        }
      },
      [&](int) {
        for (size_t i = 0; i < count; ++i) {
          Streak& s = all[i];
          s.x += s.vx;
          s.y += s.vy;
          // Only the lower and the left edge are tested, so `anew` must give streaks that go down
          // or left; one that rose or went right would not come back.
          if (s.y > 115 || s.x < -20) s = anew(false);
        }
      });
}
static void rain(TaskFlow& f) {
  streaks(f, {OVER, 36}, 18, {.6f, .8f, 1}, [&](bool first) -> Streak {
    // Later drops start further right, from 60 to 260, because they drift: the 19 frames down from
    // -15 carry them 76 to the left.
    return first ? Streak{float(f.chance(261) - 20), float(f.chance(121) - 20), -4, 7, 1.5f}
                 : Streak{float(60 + f.chance(201)), -15, -4, 7, 1.5f};
  });
}
static void spoutRain(TaskFlow& f) {
  streaks(f, {OVER, 36}, 24, {.35f, .7f, 1}, [&](bool first) -> Streak {
    return {float(10 + f.chance(221)), first ? float(f.chance(51) - 30) : -15, 0, float(5 + f.chance(5)), 1.7f};
  });
}
static void hail(TaskFlow& f) {
  streaks(f, {OVER, 32}, 24, {.85f, .95f, 1}, [&](bool first) -> Streak {
    // Falls at 6 to 8 pixels a frame, each stone at its own speed, and starts at -10 once the
    // first ones are gone.
    return {float(10 + f.chance(231)), first ? float(f.chance(120) - 10) : -10, -3.5f, 6 + float(f.chance(21)) / 10, 1.5f};
  });
}
static void sandstorm(TaskFlow& f) {
  streaks(
      f, {BETWEEN, 32}, 14, {.9f, .8f, .55f},
      [&](bool first) -> Streak {
        // Blows from right to left at 4 to 7 pixels a frame with a slight rise or fall. New grains
        // enter at 260, outside the field, and the length of 3 makes long lines.
        return {first ? float(f.chance(241)) : 260, float(20 + f.chance(91)), -4 - float(f.chance(31)) / 10, float(f.chance(16) - 8) / 10,
                3};
      },
      .3f);
}

static void iceCube(TaskFlow& f) {
  const uint32_t row = AnimTints::bit(AnimTints::BATTLERS + f.target());
  picture(
      f, {OVER, 32},
      [&](Pen& pen, int) {
        const float x = float(goal(f).x), y = float(goal(f).y);
        pen.in({.6f, .88f, 1}, .55f).g.rectangle(true, {x - 28, y - 28, 56, 56}, 4);
        pen.in({.9f, .98f, 1}, .85f).g.rectangle(false, {x - 28, y - 28, 56, 56}, 4);
        pen.line({x - 28, y - 12, x + 28, y - 20});
        pen.line({x - 12, y + 28, x + 18, y - 28});
      },
      [&](int n) { f.vm->tints.blend(row, int(8 + 3.2 * std::sin(M_PI * n / 8)), 12 | 25 << 5 | 31 << 10); });
  f.vm->tints.restore(row);
}
static void spotlight(TaskFlow& f) {
  picture(f, {OVER, 32}, [&](Pen& pen, int) {
    const float x = float(goal(f).x), y = float(goal(f).y) + 24;
    // All light comes from the middle of the upper edge and widens to 64 at the target's feet,
    // where the oval closes it with a rounded pool.
    pen.in({1, .95f, .6f}, .45f).area({120, -10, x - 32, y, x + 32, y});
    pen.oval(x, y, 32, 12);
  });
}
// A beam from above that widens.
static void beam(Pen& pen, Spot at, float top, float bottom, float down) {
  // `top` and `bottom` are half widths, so 10 and 36 make a beam 20 wide above and 72 wide below.
  // The caller has to choose the colour first.
  const float x = float(at.x), y = float(at.y) + down;
  pen.area({x - top, -10, x + top, -10, x + bottom, y, x - bottom, y});
}
static void morningSun(TaskFlow& f) {
  picture(f, {OVER, 32}, [&](Pen& pen, int) { beam(pen.in({1, .98f, .7f}, .5f), userSpot(f), 10, 36, 30); });
}
static void doom(TaskFlow& f) {
  picture(f, {OVER, 36}, [&](Pen& pen, int) {
    beam(pen.in({1, .95f, .4f}, .75f), goal(f), 8, 24, 24);
    // The narrow, paler core comes second so that it lies on the broad beam.
    beam(pen.in({1, 1, .9f}, .9f), goal(f), 3, 10, 24);
  });
}
static void glare(TaskFlow& f) {
  picture(f, {OVER, 28, 4}, [&](Pen& pen, int) {
    // First a red glow of radius 3 for both eyes, then a nearly white point of 1.2 on top; the
    // other order would bury the points.
    for (const auto& [radius, light] : {std::pair(3., .15f), {1.2, .85f}})
      for (const int side : {-6, 6}) pen.in({1, light, light}, .9f).dot(userSpot(f).x + side, userSpot(f).y - 10, radius);
  });
}
static void dust(TaskFlow& f) {
  picture(f, {OVER, 20, 1}, [&](Pen& pen, int n) {
    // The dust thins out on its own from the first frame on, which is why the ramp is only 1.
    pen.in({.85f, .8f, .7f}, .75f * (1 - part(n, 20)));
    for (int i = 0; i < 4; ++i) pen.dot(userSpot(f).x + 12 * i - 1.5 * n, userSpot(f).y + 22, 3 + .2 * n);
  });
}
static void airCutter(TaskFlow& f) {
  picture(f, {OVER, 20, 4}, [&](Pen& pen, int n) {
    const auto [x, y] = between(userSpot(f), goal(f), part(n, 20));
    pen.in({.7f, .95f, .9f}, .9f).g.setLineWidth(2);
    pen.g.arc(false, float(x), float(y), 18, float(-.4 * M_PI), float(.4 * M_PI));
  });
}
static void smallOrbs(TaskFlow& f) {
  picture(f, {OVER, 32}, [&](Pen& pen, int n) {
    pen.in({1, .9f, .3f}, .85f);
    for (int i = 0; i < 8; ++i) {
      // The eight orbs stand an eighth of a turn apart and circle while the ring closes from 36 to
      // 4 over the 32 frames.
      const double angle = M_PI * i / 4 + .1 * n, far = std::max(4, 36 - n);
      pen.dot(userSpot(f).x + far * std::cos(angle), userSpot(f).y + far * std::sin(angle), 2.5);
    }
  });
}
static void fallingLines(TaskFlow& f) {
  picture(f, {OVER, 24, 4}, [&](Pen& pen, int n) {
    const auto [ax, ay] = userSpot(f);
    pen.in({1, 1, 1}, .85f);
    for (int i = -2; i <= 2; ++i) {
      // Lines fall 3 pixels a frame through a band from 32 above to 32 below the user's centre and
      // begin again at its top; the 4 per column staggers them.
      const float x = float(ax + 10 * i), y = around(ay - 24 + 3 * n + 4 * i, 64) + float(ay) - 32;
      pen.line({x, y, x, y + 14});
    }
  });
}

// A wave rises from the attacker's side, breaks, and runs off. args: 0 muddy
static void surf(TaskFlow& f) {
  struct Colors {
    Rgb deep, body, foam;
  };
  static constexpr Colors WATER{{.05f, .3f, .65f}, {.12f, .52f, .9f}, {.94f, .97f, 1}},
      MUD{{.36f, .24f, .12f}, {.56f, .4f, .22f}, {.86f, .78f, .62f}};
  // Only exactly 1 means mud; other values give water.
  const Colors& colors = ScriptArgs(f)(0) == 1 ? MUD : WATER;
  const bool foe = f.isFoe(f.attacker());
  constexpr int POINTS = 33, LAST = 46;
  auto draw = [&](Pen& pen, int n) {
    // The smallest of full strength, rise and fall: .5 at frame 10, 1 from 20 to 34, and .5 again
    // at 40.
    const float swelled = std::min({1.f, part(n, 20), part(LAST - n, 12)});
    const int scroll = foe ? 2 * n - 226 : 2 - 2 * n;
    // The height of the surface, where smaller is higher. For an attacker on the near side it
    // climbs from 95 to -10, for a foe it goes from 15 down to 100, and both return as the swell
    // fades. The sine lets it bob by 4.
    const float base = (foe ? 15 + 85 * swelled : 95 - 105 * swelled) + float(Sin(2 * scroll, 4));
    // 33 points 7.5 apart reach exactly from 0 to 240, and two lower corners close the shape.
    std::array<float, 2 * POINTS + 4> wave{};
    for (size_t i = 0; i < POINTS; ++i) {
      const float x = 7.5f * float(i);
      // A large wave and a ripple of 3 that runs against it, so the crest changes its form as it
      // travels.
      const int high = Sin(int(3 * x) + 4 * scroll, 6 + int(8 * swelled) + Sin(6 * n, 3)) + Sin(int(6 * x) - 5 * scroll, 3);
      // Tilts the surface by up to 10 each way, higher on the side the wave runs towards. The tilt
      // shrinks to half over the first 18 frames.
      const float slope = (20 * (foe ? W - x : x) / W - 10) * (1 - std::min(1.f, part(n, 18)) / 2);
      wave[2 * i] = x;
      wave[2 * i + 1] = std::min(H, base + float(high) - slope);
    }
    // The lower right corner, then the lower left, whose x is the zero from the initialisation.
    // This order keeps the outline from crossing itself.
    wave[2 * POINTS] = W;
    wave[2 * POINTS + 1] = wave[2 * POINTS + 3] = H;
    pen.in(colors.deep, .75f).g.polygon(true, wave);
    // Lowers the surface by 4 before the second fill, so the deep colour stays visible as a rim
    // above it. The foam follows this lowered line.
    for (size_t i = 0; i < POINTS; ++i) wave[2 * i + 1] = std::min(H, wave[2 * i + 1] + 4);
    pen.in(colors.body, .85f).g.polygon(true, wave);
    pen.in(colors.foam, .95f).g.setLineWidth(2.5f);
    // Leaves out the two corners, or the foam would also be drawn down the side and along the
    // bottom.
    pen.g.line(std::span<const float>(wave).first(2 * POINTS));
  };
  picture(f, {OVER, LAST, 12}, draw, [&](int n) {
    if (BattlerPresent* who = f.shown(f.attacker())) who->ox = n < 12 ? down(8 * f.mirrorForFoe(1) * swell(n, 12)) : 0;
    BattlerPresent* hit = f.shown(f.target());
    if (!hit || n < 16) return;
    // The shaking begins at 5 in frame 16, weakens to 1, and stops after frame 37, before the
    // water is gone.
    const float far = n > 37 ? 0 : std::max(1.f, down(5 * (1 - part(n - 16, 22))));
    // The two offsets have opposite signs, so the target jerks along one diagonal and changes ends
    // every two frames.
    hit->ox = n % 4 == 0 || n % 4 == 3 ? far : -far;
    hit->oy = n % 4 == 1 || n % 4 == 2 ? far : -far;
  });
  for (const int position : {f.attacker(), f.target()})
    if (BattlerPresent* who = f.shown(position)) who->ox = who->oy = 0;
}

// --- tasks that throw particles

static void throwOne(TaskFlow& f, std::initializer_list<std::string_view> sheets, Spot at, ChildRoutine routine) {
  for (const std::string_view name : sheets) {
    AnimTag* tag = f.vm->pack ? f.vm->pack->tag(name) : nullptr;
    if (!tag || !tag->w) continue;
    // Moving the routine inside a loop is fine only because the loop returns right after the first
    // try, whether or not a sprite was made.
    AnimSprite* s = f.make({.at = at}, std::move(routine));
    if (s) {
      s->tag = tag;
      s->w = tag->frameW;
      s->h = tag->frameH;
      s->followsPriority = false;
      s->z = OVER;
    }
    return;
  }
}
static void stay(int frames) {
  // One frame less than asked, in keeping with the particles, whose last step only ends them.
  during(frames - 1, [](int) {});
}
// Even on both sides: about(f, 12) gives -12 to 12, zero included.
static int about(const TaskFlow& f, int far) { return f.chance(2 * far + 1) - far; }

static void drops(TaskFlow& f) {
  during(24, [&](int n) {
    // Three drops at a time in frames 0, 3, 6, 9, 12 and 15, so 18 in all; the remaining frames
    // let them fly.
    for (int i = 0; i < 3 && n % 3 == 0 && n < 16; ++i) {
      const float vx = float(about(f, 25)) / 10, vy = -3 - float(f.chance(21)) / 10;
      throwOne(f, {"WATER_DROPLET", "BUBBLE", "WATER_ORB"}, {userSpot(f).x + about(f, 12), userSpot(f).y + about(f, 8)},
               [=](AnimSprite& s, SpriteFlow&) {
                 during(19, [&](int n) {
                   const float t = float(n + 1);
                   s.ox = down(vx * t);
                   // Place worked out from the time: the upward speed of 3 to 5 is eaten up by the
                   // fall. At -3 a drop is highest after about 9 frames, some 13 pixels up.
                   s.oy = down(vy * t + .175 * t * t);
                   s.alpha = 1 - t / 20;
                 });
               });
    }
  });
}
static void eruption(TaskFlow& f) {
  during(36, [&](int n) {
    // Two rocks in frames 0, 4, 8, 12 and 16, ten in all.
    for (int i = 0; i < 2 && n % 4 == 0 && n < 17; ++i) {
      const float vx = float(about(f, 17)) / 10, vy = -4.5f - float(f.chance(21)) / 10;
      throwOne(f, {"ROCKS", "SMALL_ROCK", "IMPACT"}, {userSpot(f).x + about(f, 16), userSpot(f).y}, [=](AnimSprite& s, SpriteFlow&) {
        float speed = vy;
        during(23, [&](int) {
          // Here the speed itself is changed step by step, before the rock moves: from -4.5 the
          // first step is -4.2. It has to be a variable of the routine, so that each rock has its
          // own.
          speed += .3f;
          s.ox += vx;
          s.oy += speed;
          s.rotation += .2f;
        });
      });
    }
  });
}
static void bolt(TaskFlow& f) {
  during(20, [&](int n) {
    // Sparks come in the even frames from 0 to 14, the last at 14/16 of the way. Each stays longer
    // than the two frames to the next, so several show at once and form a line, jagged by up to 12
    // up or down.
    if (n % 2 || n > 15) return;
    Spot at = between(userSpot(f), goal(f), part(n, 16));
    at.y += about(f, 12);
    throwOne(f, {"LIGHTNING", "ELECTRICITY", "SPARK"}, at, [](AnimSprite&, SpriteFlow&) { stay(8); });
  });
}
// Across the screen. args: 0 which of five paths: 0 from the attacker, 1 to 3 to and fro, 4 onto the target
static void charge(TaskFlow& f) {
  const int run = ScriptArgs(f)(0), side = f.mirrorForFoe(1);
  // Odd runs go from right to left, even ones from left to right, each 10 pixels further along
  // from the attacker's height than the one before. Runs 0 and 4 replace ends and height below.
  int x = run % 2 ? 256 : -16, to = run % 2 ? -16 : 256, y = f.isFoe(f.attacker()) ? 40 + 10 * run : 80 - 10 * run;
  if (run == 0) {
    x = userSpot(f).x;
    y = userSpot(f).y;
    to = 120 + 128 * side;
  }
  if (run == 4) {
    x = 120 - 128 * side;
    y = goal(f).y;
    to = goal(f).x - 32 * side;
  }
  // Chosen after those replacements, since they may turn the direction round.
  const int step = x < to ? 16 : -16;
  for (;; f.frame()) {
    throwOne(f, {"ELECTRICITY", "SPARK", "LIGHTNING"}, {x, y + about(f, 8)}, [=](AnimSprite&, SpriteFlow& child) {
      child.hFlip = step < 0;
      stay(6);
    });
    x += step;
    // Tests for passing the end and not for meeting it, as the distance needn't be a multiple of
    // 16. A full crossing from -16 to 256 leaves 17 sparks.
    if (step > 0 ? x >= to : x <= to) return;
  }
}
// args: 0 battler, 1 frames between copies, 2 frames of each, 3 how many
static void traces(TaskFlow& f) {
  const ScriptArgs words(f);
  const int position = words.position(0), frames = words.least(2, 1);
  if (position == NOBODY) return;
  for (int left = words.least(3, 1); left > 0; --left) {
    f.copy(position, [=](AnimSprite&, SpriteFlow&) { stay(frames); });
    // At least two frames lie between copies, so each one shows the battler at a different moment
    // of its motion.
    during(words.least(1, 1) + 1, [](int) {});
  }
  // The task counts as running until the last copy has gone.
  f.waitForChildren();
}

// Several names share one picture: a change to `fog` or `memento` shows in every effect listed
// with it, four and five names here.
void addFallbackWeather(AnimNames& names) {
  add(names, {},
      {{"MoveSkyUppercutBg", task<sky>},
       {"MoveSeismicTossBg", task<space>},
       {"SeismicTossBgAccelerateDownAtEnd", task<space>},
       {"PositionFissureBgOnBattler", task<fissure>},
       {"SetPsychicBackground", task<psychic>},
       {"HeartsBackground", task<hearts>},
       {"CurseStretchingBlackBg", task<curse>},
       {"DestinyBondWhiteShadow", task<whiteShadow>},
       {"ScaryFace", task<scaryFace>},
       {"NightShadeClone", task<nightShade>},
       {"NightmareClone", task<nightShade>},
       {"InitMementoShadow", task<memento>},
       {"MoveAttackerMementoShadow", task<memento>},
       {"MementoHandleBg", task<memento>},
       {"MoveTargetMementoShadow", task<memento>},
       {"SpiteTargetShadow", task<memento>},
       {"RolePlaySilhouette", task<rolePlay>},
       {"TransparentCloneGrowAndShrink", task<rolePlay>},
       {"WaterSpoutLaunch", task<waterSpout>},
       {"MistBallFog", task<fog>},
       {"HazeScrollingFog", task<fog>},
       {"SporeDoubleBattle", task<fog>},
       {"SmokescreenImpact", task<fog>},
       {"CreateRaindrops", task<rain>},
       {"WaterSpoutRain", task<spoutRain>},
       {"Hail", task<hail>},
       {"LoadSandstormBackground", task<sandstorm>},
       {"FrozenIceCube", task<iceCube>},
       {"CreateSpotlight", task<spotlight>},
       {"MorningSunLightBeam", task<morningSun>},
       {"DoomDesireLightBeam", task<doom>},
       {"GlareEyeDots", task<glare>},
       {"SpeedDust", task<dust>},
       {"AirCutterProjectile", task<airCutter>},
       {"CreateSmallSolarBeamOrbs", task<smallOrbs>},
       {"DrawFallingWhiteLinesOnAttacker", task<fallingLines>},
       {"CreateSurfWave", task<surf>},
       {"WaterSport", task<drops>},
       {"Splash", task<drops>},
       {"EruptionLaunchRocks", task<eruption>},
       {"ShockWaveProgressingBolt", task<bolt>},
       {"ShockWaveLightning", task<bolt>},
       {"ElectricBolt", task<bolt>},
       {"VoltTackleBolt", task<charge>},
       {"TraceDezBlended", task<traces>}});
}

}  // namespace gen3::fallback
