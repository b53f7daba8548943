// Battlers and particles that leave copies of themselves behind.
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

struct Trace {
  int frames, priority = 2;
  std::optional<Blend> blend{};
};
// Leaves one copy of the battler, which goes by itself after how.frames - 1 frames. The number is
// captured by value because the copy lives on after this call, when `how` may be gone. Without a
// copy nothing happens.
static void leave(TaskFlow& f, int position, const Trace& how) {
  AnimSprite* s = f.copy(position, [frames = how.frames](AnimSprite&, SpriteFlow& f) {
    for (int left = frames; left > 1; --left) f.frame();
  });
  if (!s) return;
  s->followsPriority = true;
  s->priority = how.priority;
  s->subpriority = AnimPlaces::SUBPRIORITY[size_t(position)];
  s->blend = how.blend;
}

// args: 0 colour of the copies, 1 its strength
static void punch(TaskFlow& f) {
  const int position = f.attacker(), by = f.mirrorForFoe(8);
  BattlerPresent* who = f.shown(position);
  if (!who) return;
  const Trace trace{8, AnimPlaces::LAYER[size_t(position)] == 1 ? 2 : 3, Blend{f.args[1], uint16_t(f.args[0])}};
  // The copy is left before the step, so it marks where the attacker was. Five steps out and four
  // back leave 8 px, which the reset below takes away.
  for (int n = 1; n <= 9; ++n) {
    f.frame();
    leave(f, position, trace);
    who->ox += float(n <= 5 ? by : -by);
  }
  who->ox = 0;
  f.frame();
  f.waitForChildren();
}

// args: 0 battler, 1 frames between copies, 2 frames that each stays, 3 how many
static void trail(TaskFlow& f) {
  const int position = f.battler(f.args[0]);
  if (!f.shown(position)) return;
  for (int made = 0; made < f.args[3]; ++made) {
    // The first copy doesn't wait. With args[1] = 3 the copies come at frames 1, 5 and 9, since
    // each also takes the frame below.
    for (int wait = made ? f.args[1] : 0; wait > 0; --wait) f.frame();
    f.frame();
    leave(f, position, {std::max<int>(f.args[2], 0) + 1, f.args[0] ? 1 : 2});
  }
  f.frame();
  f.waitForChildren();
}

// Two dark copies sway apart, ever further and faster.
static void doubleTeam(TaskFlow& f) {
  // The copies start half a circle apart (128 of 256), so they sway to opposite sides. Both the
  // width and the speed follow a quarter of a sine: at the end 256 / 6 = 42 px and 256 / 13 = 19
  // parts of the circle a frame.
  for (const int first : {0, 128}) {
    AnimSprite* s = f.copy(f.attacker(), [first](AnimSprite&, SpriteFlow& f) {
      int angle = first;
      for (int n = 1; n / 2 <= 64; ++n, f.frame()) {
        const int grown = sine(n / 2);
        angle = u8(angle + grown / 13);
        f.offset(Sin(angle, grown / 6), 0);
      }
    });
    if (!s) break;
    s->blend = {11, Palette::BLACK};
  }
  f.frame();
  f.waitForChildren();
}

// --- a leaf cuts seven times around the target

static void leaveLeaf(const AnimSprite& blade, SpriteFlow& f, int list, int phase) {
  f.make({.look = "gLeafBladeSpriteTemplate", .at = {int(blade.x + blade.ox), int(blade.y + blade.oy)}, .subpriority = blade.subpriority},
         [=](AnimSprite& s, SpriteFlow& f) {
           f.play(list);
           // It turns visible or invisible every second frame and ends at the ninth change. Phase
           // 1 begins one pass earlier, so two leaves made a frame apart, with phases 0 and 1,
           // change together.
           for (int n = phase + 1, blinks = 0;; ++n, f.frame()) {
             if (n % 2) continue;
             s.visible = !s.visible;
             if (++blinks > 8) return;
           }
         });
}

static void cutAround(AnimSprite& s, SpriteFlow& f) {
  const int position = f.target(), side = f.isFoe(position) ? 1 : -1;
  const AnimPlaces::Figure& figure = f.vm->places.figures[size_t(position)];
  const auto [x, y] = f.middle(position);
  const int wide = (figure.w / 2 + 10) * side, high = (figure.h / 2 + 10) * side, top = 56 - 64 * side;
  // As far to the side of the middle as above or below it, so the blade comes in on a slant of 45
  // degrees: with the middle at (176, 48) and top = -8 it starts at (232, -8).
  const Spot start{y - top + x, top};
  const struct {
    Spot to;
    int deeper;
  } LEGS[] = {{{x - wide, y + high}, 0}, {{x, y}, 2}, {{x - wide, y - high}, 0}, {{x + wide, y + high}, -2}, {{x, y}, 2},
              {{x - wide, y + high}, 0}, {start, -2}};
  f.place(start);
  s.subpriority = AnimPlaces::SUBPRIORITY[size_t(position)] - 1;
  int left = 0;
  for (int n = 0; n < 7; ++n) {
    const auto& [to, deeper] = LEGS[n];
    // The last leg left its way in the offset. It is moved into the place first, or the blade
    // would jump back.
    f.place({int(s.x + s.ox), int(s.y + s.oy)});
    f.offset(0, 0);
    f.play(n);
    s.subpriority += deeper;
    Arc way(f.spot(), to, 10, float(to.y) < s.y ? -8 : 8);
    for (f.frame(); way.move(s); f.frame()) leaveLeaf(s, f, n, left++ % 2);
    for (int wait = n < 6 ? 7 : 0; wait > 0; --wait) f.frame();
  }
  s.visible = false;
  f.frame();
  // The blade stays, invisible, until its last leaves are gone; `leafBlade` in turn waits for the
  // blade.
  f.waitForChildren();
}

static void leafBlade(TaskFlow& f) {
  f.make({.look = "gLeafBladeSpriteTemplate"}, cutAround);
  f.frame();
  f.waitForChildren();
}

void addTraces(AnimNames& names) {
  add(names, {},
      {{"AttackerPunchWithTrace", task<punch>},
       {"TraceDezBlended", task<trail>},
       {"DoubleTeam", task<doubleTeam>},
       {"LeafBlade", task<leafBlade>}});
}

}  // namespace gen3
