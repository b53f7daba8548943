// Dark moves: battlers that fade, bites, claws, and black shadows that leave a battler.
#include "gen3/battle_anims/routines.hpp"
#include "gen3/battle_view/anim_painter.hpp"

namespace gen3 {
using namespace handheld;

// --- the attacker fades. args: 0 frames between steps

static void fade(TaskFlow& f, bool appears) {
  BattlerPresent* who = f.shown(f.attacker());
  auto mix = [&](int own) {
    f.vm->share = {own, 16 - own};
    if (who && (appears || who->monbg)) who->alpha = float(own) / 16;
  };
  if (who && appears) who->visible = true;
  mix(appears ? 0 : 16);
  for (int n = 1; n <= 16; ++n) {
    for (int left = u8(f.args[0]); left >= 0; --left) f.frame();
    mix(appears ? n : 16 - n);
  }
  if (who) {
    who->visible = appears;
    who->alpha = 1;
  }
  if (appears) f.vm->share.reset();
}
static void fadeOut(TaskFlow& f) { fade(f, false); }
static void fadeIn(TaskFlow& f) { fade(f, true); }
static void beforeFadeIn(TaskFlow& f) {
  f.vm->share = {0, 16};
  if (BattlerPresent* who = f.shown(f.attacker())) {
    who->visible = true;
    who->alpha = 0;
  }
}

// --- particles

// Jaws that close and open. args: 0, 1 offset, 2 list, 3, 4 speed (1/256 px), 5 frames
static void bite(AnimSprite& s, SpriteFlow& f) {
  s.x += f.args[0];
  s.y += f.args[1];
  f.turn(f.args[2]);
  int16_t x = 0, y = 0;
  for (int way : {1, -1})
    for (int left = f.args[5]; left > 0; --left) {
      f.frame();
      x = s16(x + way * f.args[3]);
      y = s16(y + way * f.args[4]);
      f.offset(x >> 8, y >> 8);
    }
}

// args: 0 battler, 1 at which corner of its picture: two to the right, two to the left
static void tear(AnimSprite&, SpriteFlow& f) {
  const AnimFlow::Box box = f.box(f.attackerOrTarget(f.args[0]));
  const Spot CORNERS[] = {
      {box.right - 8, box.top + 8}, {box.right - 14, box.top + 16}, {box.left + 8, box.top + 8}, {box.left + 14, box.top + 16}};
  const int corner = f.args[1];
  const bool left = corner == 2 || corner == 3;
  f.addTiles(4);
  if (left) f.turn(1);
  if (corner >= 0 && corner < 4) f.place(CORNERS[corner]);
  f.fly({.to = {f.spot().x + (left ? -20 : 20), f.spot().y + 12}, .frames = 32, .height = -12});
}

// args: 0, 1 offset, 2 list
static void claws(AnimSprite& s, SpriteFlow& f) {
  s.x += f.args[0];
  s.y += f.args[1];
  f.play(f.args[2]);
  f.untilPlayed();
}

// --- a battler's black shadow, between two lines of the screen and in a narrow window

struct Shadow {
  Shadow(TaskFlow& f, int position, int width, BlendWeights share)
      : f(f), first(f.box(position).top - 7), last(f.feet(position).y + 31), stop(f.isFoe(position) ? -64 : -12), share(share) {
    const int x = f.feet(position).x;
    left = x - width / 2;
    right = x + width / 2;
    top = first;
    bottom = last;
    f.show(float(f.vm->places.behind(position) + 10), [this, position](AnimPainter& painter) {
      if (left >= right) return;
      painter.rows(position, {.of = [this](int line) { return row(line); },
                              .share = BlendWeights{16 - this->share.evb, this->share.evb},
                              .colors = PalAffine{.m = 0},
                              .left = left,
                              .right = right});
    });
  }
  void mix(int own, int below) {  // the two weights in turn, by a sixteenth every other frame
    for (int n = 1; share.eva != own || share.evb != below; ++n) {
      f.frame();
      f.frame();
      int& part = n % 2 ? share.eva : share.evb;
      const int goal = n % 2 ? own : below;
      part += (goal > part) - (goal < part);
      f.vm->share = share;
    }
  }
  std::optional<Spot> row(int line) const {  // the whole picture, squeezed or stretched between `top` and `bottom`
    if (line > last) return Spot{0, line};
    if (line < top || line > bottom || top == bottom) return {};
    return Spot{0, first + ((line - top) * cdiv((last - first) * 256, bottom - top) >> 8)};
  }

  TaskFlow& f;
  const int first, last, stop;  // lines of the battler's picture, and one out of sight
  int left, right, top, bottom;
  BlendWeights share;
};

// It darkens, and is drawn up and away.
static void shadowLeaves(TaskFlow& f) {
  Shadow shadow(f, f.attacker(), 64, {0, 16});
  shadow.mix(12, 8);
  do {
    f.frame();
    shadow.top -= 8;
  } while (shadow.top >= shadow.stop);
  while (shadow.left < shadow.right) {
    f.frame();
    shadow.top -= 8;
    shadow.left += 4;
    shadow.right -= 4;
  }
  f.frame();
  f.frame();
}

// It comes down on the target, and fades.
static void shadowComes(TaskFlow& f) {
  Shadow shadow(f, f.target(), 8, {12, 8});
  shadow.top = shadow.bottom = shadow.stop;
  for (int left = 4; left > 0; --left) f.frame();
  f.vm->share = {12, 8};
  do {
    f.frame();
    shadow.bottom = std::min(shadow.bottom + 8, shadow.last);
  } while (shadow.bottom < shadow.last);
  for (bool wide = false; !wide || shadow.top < shadow.first;) {
    f.frame();
    wide = shadow.right - shadow.left >= 64;
    if (!wide) {
      shadow.left -= 4;
      shadow.right += 4;
    }
    shadow.top = std::min(shadow.top + 8, shadow.first);
  }
  shadow.mix(0, 16);
  f.frame();
  f.frame();
}

static void showAttacker(TaskFlow& f) {
  if (BattlerPresent* who = f.shown(f.attacker())) who->visible = true;
}

// --- other dark effects

// args: 0 battler, from 4 on by position, 1 in colours again
static void turnGrey(TaskFlow& f) {
  static constexpr int POSITIONS[] = {0, 2, 1, 3};
  const int word = f.args[0];
  const int position = word == 0 || word == 1                                        ? f.attackerOrTarget(word)
                       : word >= 4 && word < 8 && f.vm->isThere(POSITIONS[word - 4]) ? POSITIONS[word - 4]
                                                                                     : NOBODY;
  const BattlerPresent* who = f.shown(position);
  if (!who || (word >= 4 && who->hidden())) return;
  const uint32_t row = AnimTints::bit(AnimTints::BATTLERS + position);
  if (f.args[1] == 0) {
    f.vm->tints.gray |= row;
    return;
  }
  f.vm->tints.gray &= ~row;
  f.vm->tints.restore(row);
}

static void doomTurn(TaskFlow& f) {
  if (f.vm->now.turn <= 2) f.answer(f.vm->now.turn == 2);
}

void addShadows(AnimNames& names) {
  add(names, {{"Bite", sprite<bite>}, {"TearDrop", sprite<tear>}, {"ClawSlash", sprite<claws>}},
      {{"AttackerFadeToInvisible", task<fadeOut>},
       {"AttackerFadeFromInvisible", task<fadeIn>},
       {"InitAttackerFadeFromInvisible", task<beforeFadeIn>},
       {"MoveAttackerMementoShadow", task<shadowLeaves>},
       {"MoveTargetMementoShadow", task<shadowComes>},
       {"InitMementoShadow", task<showAttacker>},
       {"MementoHandleBg", task<doNothing>},
       {"SetGrayscaleOrOriginalPal", task<turnGrey>},
       {"GetIsDoomDesireHitTurn", task<doomTurn>}});
}

}  // namespace gen3
