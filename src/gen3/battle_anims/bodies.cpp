// Effects on whole battlers: they swell, rock, melt, transform, sweat.
#include "gen3/battle_anims/routines.hpp"
#include "gen3/battle_anims/shifted_rows.hpp"
#include "gen3/battle_view/anim_painter.hpp"

namespace gen3 {
using namespace handheld;

// --- by a list of the cartridge

static void stockpile(TaskFlow& f) { f.deformAs(f.attacker(), "sStockpileDeformDezAffineAnimCmds"); }
static void spitUp(TaskFlow& f) { f.deformAs(f.attacker(), "sSpitUpDeformDezAffineAnimCmds"); }
static void swallow(TaskFlow& f) { f.deformAs(f.attacker(), "sSwallowDeformDezAffineAnimCmds"); }
static void swellWithAnger(TaskFlow& f) { f.deformAs(f.attacker(), "sStrongFrustrationAffineAnimCmds"); }

// The battler trembles while its chest is full. args: 0 battler
static void deepInhale(TaskFlow& f) {
  const int position = f.attackerOrTarget(f.args[0]);
  // The list handles the change of size and the callback adds the trembling, so both run on the
  // same count of frames. The battler is looked up again at each call and may be null.
  f.deformAs(position, "sDeepInhaleAffineAnimCmds", [&](int frame) {
    BattlerPresent* who = f.shown(position);
    // Each sway lasts two frames: at 21 and 22 `shakes` is 1, so ox is 1; at 23 and 24 it is 2, so
    // ox is -1. Frame 20 leaves ox alone, and after frame 42 it is 0 again.
    const int shakes = (frame - 19) / 2;
    if (!who || frame == 20) return;
    who->ox = frame < 20 || frame > 42 ? 0 : shakes % 2 ? 1 : -1;
  });
}

// Three pairs of bubbles rise from the attacker's head, and burst together.
static void torment(TaskFlow& f) {
  const auto [x, y] = f.middle(f.attacker());
  // Each bubble holds its own copy of this pointer, so one write at the end frees all six from
  // their waiting loops, and the flag lives as long as the last of them.
  const auto burst = std::make_shared<bool>(false);
  f.frame();
  for (int n = 0; n < 6; ++n) {
    // n / 2 is the pair. Each pair sits 6 px further in and 6 px higher than the one before: 32
    // aside and 20 above, then 26 and 26, then 20 and 32. Odd n goes to the left and is mirrored.
    const int aside = 32 - n / 2 * 6, above = 20 + n / 2 * 6;
    const AnimFlow::Child look{
        .look = "gThoughtBubbleSpriteTemplate", .at = {n % 2 ? x - aside : x + aside, y - above}, .subpriority = 6 - n};
    AnimSprite* bubble = f.make(look, [=](AnimSprite&, SpriteFlow& f) {
      f.hFlip = n % 2;
      while (!*burst) f.frame();
      f.play(2);
      do {
        f.frame();
      } while (!f.frames.ended);
    });
    if (bubble) bubble->hFlip = n % 2;
    f.sound("SE_M_METRONOME");
    f.deformAs(f.attacker(), "sAffineAnims_Torment");
    f.wait(n < 2 ? 10 : n < 5 ? 0 : 8);
  }
  *burst = true;
  // The flag is set before this frame, so the bubbles can leave their loops and play animation 2;
  // the task stays until they are done.
  f.frame();
  f.waitForChildren();
}

// --- sweat

static void sweatDrop(AnimSprite&, SpriteFlow& f) {
  for (int n = 1; n < 7; ++n) f.frame();
}

static void sweat(TaskFlow& f, int position, int aside, int down) {
  const auto [x, y] = f.feet(position);
  for (int i = 0; i < 4; ++i) {
    // Two drops go left and two right, the odd one of each pair starting further out and lower.
    // With aside 30 and down 20 the left ones start at x - 30, y + 20 and x - 34, y + 26.
    const int way = i < 2 ? -1 : 1, further = i % 2;
    f.make({.look = "gFacadeSweatDropSpriteTemplate",
            .at = {x + way * (aside + further * 4), y + down + further * 6},
            .subpriority = AnimPlaces::SUBPRIORITY[size_t(position)] - 5},
           [way](AnimSprite& s, SpriteFlow& f) {
             // The first move comes before the first frame and the seventh ends the drop at once:
             // 14 px outwards and 7 px up, with six frames waited. `way` is captured by value
             // because the drop outlives its turn of the loop.
             for (int n = 1;; ++n, f.frame()) {
               s.x += float(way * 2);
               s.y -= 1;
               if (n == 7) return;
             }
           });
  }
}

// args: 0 battler, 1 times
static void squishAndSweat(TaskFlow& f) {
  const int position = f.attackerOrTarget(f.args[0]);
  if (f.args[1] == 0) return;
  for (int left = f.args[1]; left > 0; --left)
    f.deformAs(position, "sFacadeSquishAffineAnimCmds", [&](int frame) {
      // Each squish throws off two rounds of four drops, the first wide and low, the second closer
      // in and 40 px higher.
      if (frame == 5) sweat(f, position, 30, 20);
      if (frame == 17) sweat(f, position, 18, -20);
    });
  f.frame();
  f.waitForChildren();
}

// All colours of the rainbow, one a frame. args: 0 battler, 1 frames
static void rainbowBody(TaskFlow& f) {
  static constexpr uint8_t COLORS[][3] = {{28, 25, 1}, {28, 21, 5}, {27, 18, 8}, {27, 14, 11}, {26, 10, 15}, {26, 7, 18},
                                          {25, 3, 21}, {25, 0, 25}, {25, 0, 23}, {25, 0, 20},  {25, 0, 16},  {25, 0, 13},
                                          {26, 0, 10}, {26, 0, 6},  {26, 0, 3},  {27, 0, 0},   {27, 1, 0},   {27, 5, 0},
                                          {27, 9, 0},  {27, 12, 0}, {28, 16, 0}, {28, 19, 0},  {28, 23, 0},  {29, 27, 0}};
  const uint32_t row = AnimTints::bit(AnimTints::BATTLERS + f.attackerOrTarget(f.args[0]));
  for (int n = 0; f.frame() && n < f.args[1]; ++n) {
    // The index goes round after 24 frames, so the effect may last longer than the table.
    const auto& [r, g, b] = COLORS[n % 24];
    // Strength 8 of 16 mixes the colour in by half. Red lies in the lowest five bits: {28, 25, 1}
    // becomes 28 + 800 + 1024 = 0x73C.
    f.vm->tints.blend(row, 8, uint16_t(r | g << 5 | b << 10));
  }
  f.vm->tints.restore(row);
}

// --- moving and leaning

// args: 0 battler, 1 times, 2 how far (0 to 2)
static void rock(TaskFlow& f) {
  // More strength means fewer but bigger steps: strength 0 has 8 frames of 2 px, strength 2 has 4
  // frames of 4 px, both 16 px to a side; strength 1 has 6 frames of 3 px, so 18 px.
  const int position = f.attackerOrTarget(f.args[0]), strength = std::clamp<int>(f.args[2], 0, 2), frames = 8 - 2 * strength;
  const int side = f.isFoe(position) ? -1 : 1, aside = side * (strength + 2), lean = side * (0x100 + 128 * strength);
  BattlerPresent* who = f.shown(position);
  if (f.args[1] == 0) return;
  int turn = 0;
  // One round goes out, twice as far the other way and back again, so both ox and `turn` end where
  // they began. That is why ox needs no reset afterwards.
  for (int left = f.args[1]; left > 0; --left)
    for (const auto& [count, way] : {std::pair(frames, 1), {2 * frames, -1}, {frames, 1}})
      for (int n = 0; n < count; ++n) {
        f.frame();
        if (who) who->ox += float(way * aside);
        f.tilt(position, turn -= way * lean);
      }
  f.frame();
  f.shape(position, {});
}

// args: 0 battler, 1 which of three shapes
static void painSplit(TaskFlow& f) {
  // In 16 bits 0xF100 is -0xF00, so the last two shapes differ only in the sign of their third
  // number.
  static constexpr AnimShape SHAPES[] = {{0xE0, 0x140, 0}, {0xD0, 0x130, 0xF00}, {0xD0, 0x130, 0xF100}};
  const int position = f.attackerOrTarget(f.args[0]), which = std::clamp<int>(f.args[1], 0, 2);
  BattlerPresent* who = f.shown(position);
  f.shape(position, SHAPES[which]);
  f.keepFeet(position, SHAPES[which]);
  if (who) {
    // This is added after `keepFeet`, on top of the offset that is there by then. Shapes 1 and 2
    // put a battler on the player's side 16 px lower.
    who->oy += which && !f.isFoe(position) ? 16 : 0;
    who->ox = 2;
  }
  for (int n = 1; n <= 13; ++n) {
    f.frame();
    // The sign turns at frames 3, 6, 9 and 12, so the battler jerks between 2 px right and 2 px
    // left.
    if (who && n % 3 == 0) who->ox = -who->ox;
  }
  f.shape(position, {});
  if (who) who->ox = who->oy = 0;
}

// The attacker is pushed back and shivers. args: 0 frames, 1, 2 speed (1/256 px; the highest bit turns it round), 3 to 6 shivering:
// whether, how far, frames
static void focusBand(TaskFlow& f) {
  BattlerPresent* who = f.shown(f.attacker());
  // Motion along one direction: `way` is the distance slid in 1/256 px, `shiver` a jerk laid over
  // it. With speed 0x180 `way` is 0x180, 0x300 and 0x480 after three steps, which moves the
  // battler by 1, 3 and 4 px.
  struct Axis {
    int speed, far;
    int16_t shiver = 0;
    uint16_t way = 0;
    bool minus = false;
    int step() {
      way = uint16_t(way + speed);
      return at();
    }
    int at() const { return s16(minus ? shiver - (way >> 8) : shiver + (way >> 8)); }
    // Gives far, 0, -far, 0 and so on: `far` changes its sign whenever it is used, and every
    // second call goes back to rest.
    void shake() { shiver = shiver ? 0 : int16_t(std::exchange(far, -far)); }
  };
  // The sign chooses the direction and the lower 15 bits are the speed. On the player's side a
  // positive speed sets `minus`, so x falls and the battler slides left; a foe slides right.
  auto axis = [&](int speed, int far) { return Axis{.speed = speed & 0x7FFF, .far = far, .minus = (speed < 0) == f.isFoe(f.attacker())}; };
  Axis x = axis(f.args[1], f.args[4]), y = axis(f.args[2], f.args[5]);
  int countdown = 0;
  // First comes the slide, of at least one frame since the loop tests at its end. Then 30 frames
  // shiver on the spot: `at` is read without `step`, so the distance reached is kept.
  for (const bool slides : {true, false}) {
    int left = slides ? f.args[0] : 30;
    do {
      f.frame();
      // The countdown starts at 0, so the first shake comes at once and the next ones every
      // args[6] + 1 frames. In the second part, once the rest has run down, there is one in each
      // frame.
      if (f.args[3] && --countdown < 0) {
        x.shake();
        y.shake();
        countdown = slides ? f.args[6] : 0;
      }
      const int toX = slides ? x.step() : x.at(), toY = slides ? y.step() : y.at();
      if (who) {
        who->ox = float(toX);
        who->oy = float(toY);
      }
    } while (--left >= 1);
  }
}

// --- transforming

// The attacker is flattened into a ball, which flies off.
static void batonPass(AnimSprite& s, SpriteFlow& f) {
  f.place(f.middle(f.attacker()));
  AnimShape now;
  auto squeeze = [&](int high) {
    now.xs = s16(now.xs + 96);
    now.ys = s16(now.ys + high);
    f.shape(f.attacker(), now);
  };
  // Two squeezes without a frame between them are seen as one: xs grows by 192 and ys by 22 a
  // frame. In the next loop it is 96 and 48.
  for (int n = 0; n < 3; ++n) {
    f.frame();
    squeeze(-26);
    squeeze(48);
  }
  for (int n = 0; n < 3; ++n) {
    f.frame();
    squeeze(48);
  }
  f.shape(f.attacker(), {});
  if (BattlerPresent* who = f.shown(f.attacker())) who->visible = false;
  // The ball climbs from the attacker's middle. From y = 80 it takes 19 steps of 6 px to get above
  // -32.
  while (s.y + s.oy >= -32) {
    f.frame();
    s.oy -= 6;
  }
}

// `kind`: 0 it takes the shape of its target, 255 a ghost is unveiled, else its weather form changes.
static void becomeAnother(AnimFlow& f, int kind) {
  BattlerPresent* who = f.shown(f.attacker());
  if (!who) return;
  if (kind == 255) {
    who->ghostUnveiled = true;
  } else if (kind) {
    who->weatherForm = f.vm->now.ctx.animArg;
  } else if (const int species = f.vm->now.species[size_t(f.target())]) {
    // The species goes both into the running animation's state and into the battler on view, which
    // must agree. A target with species 0 changes nothing, and one that is not shown passes on no
    // weather form.
    f.vm->now.species[size_t(f.attacker())] = species;
    who->transformSpecies = species;
    who->pendingTransform = false;
    const BattlerPresent* other = f.shown(f.target());
    who->weatherForm = other ? other->weatherForm : std::nullopt;
    who->weatherFormDez = nullptr;
  }
}

// args: 0 kind of the change
static void transform(TaskFlow& f) {
  BattlerPresent* who = f.shown(f.attacker());
  f.frame();
  // The mosaic grows from 0 to 15, a step every three frames, so the switch below happens while
  // the picture is coarsest. The frames pass even if no battler is shown.
  for (int n = 1; n <= 45; ++n, f.frame())
    if (who) who->mosaic = n / 3;
  // The cast turns an argument of -1 into 255, the kind that unveils a ghost.
  becomeAnother(f, u8(f.args[0]));
  for (int n = 1; n <= 45; ++n) {
    f.frame();
    if (who) who->mosaic = 15 - n / 3;
  }
  f.frame();
}
static void weatherForm(TaskFlow& f) { becomeAnother(f, 1); }

// The target's shape appears in white beside the attacker, and is drawn out of sight.
static void silhouette(TaskFlow& f) {
  const int position = f.attacker();
  AnimSprite* shape = f.copy(
      position,
      [](AnimSprite&, SpriteFlow& f) {
        // The weights go from 0 and 16 to 10 and 6, so the shape stays partly transparent. After
        // that, eight frames deform it until it ends.
        for (int n = 1; n <= 30; ++n, f.frame()) f.vm->share = {n / 3, 16 - n / 3};
        AnimShape now;
        for (int n = 1; n < 9; ++n, f.frame()) {
          now.xs -= 16;
          now.ys += 128;
          f.shape(now);
        }
      },
      f.target());
  if (shape) {
    shape->x = float(f.feet(position).x - f.mirrorForFoe(20));
    shape->z += 10;
    shape->scaleX = shape->scaleY = 1;
    // Full strength with all 15 colour bits set leaves only the outline, in plain white.
    shape->blend = {16, 0x7FFF};
  }
  f.frame();
  f.waitForChildren();
  f.frame();
  // The copy writes `share` while it fades in, so the reset has to wait until it has ended.
  f.vm->share.reset();
}

// --- rows

// Row after row the battler vanishes or comes back, flickering where it happens. args: 0 battler, 1 rows a frame, 2 comes back
static void spinAway(TaskFlow& f) {
  // A row shifted by the whole 240 px width of the picture lies outside it, which hides it.
  constexpr int GONE = -240;
  const int position = f.attackerOrTarget(f.args[0]), speed = f.args[1];
  const bool back = f.args[2];
  const int bottom = f.floatingFeetY(position) + 36;
  const int highest = std::max(bottom - 69, 0), below = back ? 0 : GONE;
  ShiftedRows rows(f, position);
  auto set = [&](int from, int to, int by) {
    const BattlerPresent* who = f.shown(position);
    for (int line = from; who && who->monbg && line < to; ++line) rows.set(line, by);
  };
  set(highest, bottom + 1, back ? GONE : 0);
  int top = bottom, edge = bottom, band = 0;
  // Two edges climb from the bottom: `top` leads, `edge` follows from the ninth frame on. Rows
  // above `top` keep their old state, those between flicker, those from `edge` down have the new
  // one. At speed 3 all 69 rows are passed at n = 32. The speed must be above 0, or the loop does
  // not end.
  for (int n = 1;; ++n) {
    f.frame();
    top = std::max(top - speed, highest);
    if (n > 8) edge -= speed;
    // This is tested before `edge` is clamped, since afterwards it can no longer be less than
    // `highest`.
    const bool last = edge < highest;
    edge = std::max(edge, highest);
    // The flicker changes every two frames: 0 at n = 2 and 3, GONE at 4 and 5.
    if (n % 2 == 0) band = n % 4 ? 0 : GONE;
    set(top, edge, band);
    set(edge, bottom + 1, below);
    if (last) break;
  }
  if (!back) rows.keep();
}

// The battler melts, is gone for a while and comes back. args: 0 battler
static void acidArmor(TaskFlow& f) {
  struct Line {
    int aside = 0, below = 0;
    bool gone = false;
  };
  // The battler comes back through `show`, or through the destructor if the task goes away
  // earlier. Clearing `who` makes a second call harmless and also stops the painter.
  struct Unseen {  // hides the battler's own picture while its rows are drawn here
    BattlerPresent* who;
    ~Unseen() { show(); }
    void show() {
      if (who) std::exchange(who, nullptr)->visible = true;
    }
  };
  const int position = f.attackerOrTarget(f.args[0]);
  BattlerPresent* who = f.shown(position);
  // A battler that is hidden already or has no `monbg` is left alone, though the task still takes
  // its full time.
  if (who && !(who->monbg && who->visible)) who = nullptr;
  Unseen unseen{who};
  // The painter reads `shown` while the loop fills `next`, so a set of rows is seen only when
  // complete, one frame after it was worked out.
  std::array<Line, 160> shown, next;
  if (who) {
    who->visible = false;
    f.show(float(f.vm->places.behind(position) + 4), [&](AnimPainter& painter) {
      if (!unseen.who) return;
      painter.rows(position, {.of = [&](int line) -> std::optional<Spot> {
                                const Line& from = shown[size_t(line)];
                                if (from.gone) return {};
                                return Spot{-from.aside, line + from.below};
                              },
                              .share = f.vm->share});
    });
  }
  int first = 16, second = 0;
  auto mix = [&] {
    f.vm->share = {first, second};
    if (who) who->alpha = float(first) / 16;
  };
  const int top = std::max(f.floatingFeetY(position) - 34, 0), bottom = std::min(top + 66, 159);
  int shear = 0;
  for (int n = 1, squash = 32; second < 16; ++n) {
    f.frame();
    shown = next;
    // `bent` runs evenly from `shear` to its negative over `turnsOver` rows. With shear 744 and
    // squash 64 that is 31 rows at -48 each, from 744 to -744.
    const int turnsOver = cdiv(0x7E0, squash), step = s16(-cdiv(shear * 2, turnsOver));
    int wave = n * 2, bent = shear, sum = 0;
    for (int line = bottom; line > top; --line) {
      // `squash` counts 1/32 rows of the picture per line. At 32, the line k above the bottom gets
      // k - k = 0 and is unchanged; at 64 it gets k - 2k = -k, so it shows row 2k and the battler
      // is half as high.
      next[size_t(line)] = {.aside = (bent >> 5) + (sine(wave) >> 5), .below = bottom - line - (sum >> 5)};
      wave += 10;
      bent = s16(bent + step);
      sum = s16(sum + squash);
    }
    for (int line = 0; line <= top; ++line) next[size_t(line)].gone = true;
    // For 31 frames it only melts. Then the weights change by turns as well: 15 and 0 at n = 32,
    // 15 and 1 at n = 33, until `second` is 16 at n = 63.
    if (n < 32) {
      ++squash;
      shear += f.isFoe(position) ? -24 : 24;
    } else {
      squash = 64;
      if (n % 2)
        ++second;
      else
        --first;
      mix();
    }
  }
  for (int n = 0; n < 13; ++n) {
    f.frame();
    shown = next;
  }
  for (int n = 1; n <= 32; ++n) {
    f.frame();
    // From the first of these frames the battler's own, unmelted picture is back, and only its
    // alpha has still to grow.
    unseen.show();
    if (n % 2)
      ++first;
    else
      --second;
    mix();
  }
  f.frame();
  if (who) who->alpha = 1;
}

// --- questions

static void isTargetOnPlayersSide(TaskFlow& f) { f.answer(!f.isFoe(f.target())); }
// Damage of exactly 0 counts as healing too.
static void isHealingMove(TaskFlow& f) { f.answer(f.vm->now.ctx.moveDmg <= 0); }
static void isHidden(TaskFlow& f) {
  const BattlerPresent* who = f.shown(f.attacker());
  f.answer(who && !who->visible);
}

// The strings are the keys of the effects, sprites first, then tasks. They can differ from the
// function's name: "RapinSpinDezElevation" runs `spinAway`.
void addBodies(AnimNames& names) {
  add(names, {{"FacadeSweatDrop", sprite<sweatDrop>}, {"BatonPassKivball", sprite<batonPass>}},
      {{"StockpileDeformDez", task<stockpile>},
       {"SpitUpDeformDez", task<spitUp>},
       {"SwallowDeformDez", task<swallow>},
       {"StrongFrustrationGrowAndShrink", task<swellWithAnger>},
       {"DeepInhale", task<deepInhale>},
       {"TormentAttacker", task<torment>},
       {"SquishAndSweatDroplets", task<squishAndSweat>},
       {"FacadeColorBlend", task<rainbowBody>},
       {"RockDezBackAndForth", task<rock>},
       {"PainSplitMovement", task<painSplit>},
       {"SlideDezForFocusBand", task<focusBand>},
       {"TransformDez", task<transform>},
       {"WeatherFormGfxChange", task<weatherForm>},
       {"RolePlaySilhouette", task<silhouette>},
       {"RapinSpinDezElevation", task<spinAway>},
       {"AcidArmor", task<acidArmor>},
       {"IsTargetPlayerSide", task<isTargetOnPlayersSide>},
       {"IsHealingMove", task<isHealingMove>},
       {"IsDezInvisible", task<isHidden>}});
}

}  // namespace gen3
