#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// --- bones and dirt

// A bone flies there and back.
static void bonemerang(AnimSprite&, SpriteFlow& f) {
  f.place(f.middle(f.attacker()));
  f.fly({.to = f.middle(f.target()), .frames = 20, .height = -40});
  f.settle();
  f.fly({.to = f.middle(f.attacker()), .frames = 20, .height = 40});
}

// args: 0, 1 offset, 2, 3 offset at the end, 4 frames
static void bone(AnimSprite&, SpriteFlow& f) {
  const auto [x, y] = f.middle(f.target());
  f.startAt(f.target());
  f.glide({.to = {x + f.mirrorForFoe(f.args[2]), y + f.args[3]}, .frames = f.args[4]});
}

// Dirt flies to somewhere near the target. args: 0, 1 offset, 2 frames
static void dirtScatter(AnimSprite&, SpriteFlow& f) {
  f.startAt(f.attacker());
  auto near = [&](int middle) {
    const int aside = f.chance(32);
    return middle + (aside > 16 ? 16 - aside : aside);
  };
  const auto [x, y] = f.middle(f.target());
  const int toX = near(x), toY = near(y);
  f.glide({.to = {toX, toY}, .frames = f.args[2]});
}

// Mud flies up, or comes down. args: 0 comes down, 1, 2 offset from the attacker, or the place where it lands
static void mud(AnimSprite& s, SpriteFlow& f) {
  f.addTiles(1);
  if (f.args[0] == 0) {
    const auto [x, y] = f.middle(f.attacker());
    f.place({x + f.args[1], y + f.args[2]});
    for (int n = 1; s.y >= -4; ++n) {
      f.frame();
      if (n % 2 == 0) s.x += f.args[1] > 0 ? 1 : -1;
      s.y -= 4;
    }
    return;
  }
  f.place({f.args[1], f.args[2]});
  for (s.oy = -f.args[2]; s.oy < 0;) {
    f.frame();
    s.oy = std::min(s.oy + 4, 0.f);
  }
  for (int n = 1; f.frame() && n < 10; ++n) s.visible = !s.visible;
}

// args: 0 battler, 1 on its left, 2, 3 how far, 4 height of the arc, 5 frames
static void dirtPlume(AnimSprite&, SpriteFlow& f) {
  const int who = f.attackerOrTarget(f.args[0]), side = f.args[1] == 1 ? -1 : 1;
  const Spot from{f.feet(who).x + 24 * side, f.floatingFeetY(who) + 30};
  f.place(from);
  f.fly({.to = {from.x + side * f.args[2], from.y + f.args[3]}, .frames = f.args[5], .height = f.args[4]});
}

// args: 0 battler, 1 the right half of the mound, 2 frames
static void dirtMound(AnimSprite&, SpriteFlow& f) {
  const int who = f.attackerOrTarget(f.args[0]);
  f.place({f.feet(who).x - 16 + f.args[1] * 32, f.floatingFeetY(who) + 32});
  f.addTiles(f.args[1] * 8);
  f.wait(f.args[2]);
}

// --- poison

// args: 0, 1 offset, 2 frames, 3 which list
static void sludge(AnimSprite&, SpriteFlow& f) {
  if (f.args[3] == 0) f.play(2);
  f.startAt(f.attacker());
  f.fly({.to = f.middle(f.target()), .frames = f.args[2], .height = -30});
}

// args: as above, 4, 5 offset at the end
static void acidBubble(AnimSprite&, SpriteFlow& f) {
  if (f.args[3] == 0) f.play(2);
  f.startAt(f.attacker());
  const auto [x, y] = f.pairMiddle(f.target());
  f.fly({.to = {x + f.mirrorForFoe(f.args[4]), y + f.args[5]}, .frames = f.args[2], .height = -30});
}

// It bursts away and slows down. args: 0, 1 how far, 2 frames
static void sludgeBurst(AnimSprite&, SpriteFlow& f) {
  struct Axis {
    int16_t speed, slows, way = 0;
    Axis(int far, int frames) : speed(s16(cdiv(s16(far * 256), frames))), slows(s16(cdiv(speed, frames))) {}
    int step() {
      way = s16(way + speed);
      speed = s16(speed - slows);
      return way >> 8;
    }
  };
  Axis x(f.args[0], f.args[2]), y(f.args[1], f.args[2]);
  for (int left = f.args[2]; f.frame() && left > 1; --left) {
    const int toX = x.step(), toY = y.step();
    f.offset(toX, toY);
  }
}

// It falls by as many px as it takes frames. args: 0, 1 offset, 2 how far aside, 4 frames
static void acidDroplet(AnimSprite&, SpriteFlow& f) {
  const auto [x, y] = f.pairMiddle(f.target());
  const Spot from{x + f.mirrorForFoe(f.args[0]), y + f.args[1]};
  f.place(from);
  f.glide({.to = {from.x + f.args[2], from.y + f.args[4]}, .frames = f.args[4]});
}

// args: 0, 1 offset, 2 between both targets
static void poisonBubble(AnimSprite&, SpriteFlow& f) {
  if (f.args[2] == 0) {
    f.startAt(f.target());
  } else {
    const auto [x, y] = f.pairMiddle(f.target());
    f.place({x + f.mirrorForFoe(f.args[0]), y + f.args[1]});
  }
  for (int n = 1; f.frame() && !f.turns.ended; ++n) f.offset(Sin(n * 11, 4), -(s16(n * 48) >> 8));
}

// --- the scene shakes

// args: 0 battler; 4 all, 5 the background; 1 how far (0: by the move's power), 2 how often so far
static void shakeAside(TaskFlow& f) {
  const bool country = f.args[0] == 5;
  std::array<BattlerPresent*, 4> shaken{};
  for (int position = 0; position < 4 && !country; ++position)
    if (f.args[0] == 4 ? f.vm->isThere(position) && !f.vm->present[size_t(position)].hidden() : position == f.battler(f.args[0]))
      shaken[size_t(position)] = f.shown(position);
  if (!country && f.args[0] != 4 && std::ranges::count(shaken, nullptr) == 4) return;
  const int start = f.vm->bg3X;
  auto shake = [&](int far, int times) {
    for (int n = 0; n < times; ++n) {
      f.frame();
      f.frame();
      if (country) f.vm->bg3X = n % 2 ? start - far : start + far;
      for (BattlerPresent* who : shaken)
        if (who) who->ox = float(n % 2 ? -(far / 2) : far - far / 2);
    }
  };
  const int far = (f.args[1] ? f.args[1] : f.vm->now.ctx.movePower / 10) + 3;
  shake(far, f.args[2]);
  for (int less = far - 1; less > 0; --less) shake(less, 4);
  f.frame();
  if (country) f.vm->bg3X = start;
  for (BattlerPresent* who : shaken)
    if (who) who->ox = 0;
}

// The background is scrolled so that its fissure opens below a battler, until the script signals the end. args: 0 battler, 2 the signal
static void fissure(TaskFlow& f) {
  const auto [x, y] = f.middle(f.attackerOrTarget(f.args[0] & 1));
  f.detach();
  for (; f.vm->args[AnimVm::RESULT] != f.args[2]; f.frame()) {
    f.vm->bg3X = (32 - x) & 0x1FF;
    f.vm->bg3Y = (64 - y) & 0xFF;
  }
  f.vm->bg3X = f.vm->bg3Y = 0;
}

static void tossUp(TaskFlow& f) {
  for (int n = 0, speed = 200;; ++n, speed -= 3, f.frame()) {
    f.vm->bg3Y = s16(f.vm->bg3Y + speed / 10);
    if (n == 120) return;
  }
}
static void tossDown(TaskFlow& f) {
  constexpr int SIGN = 0xFFF;
  const int start = f.vm->bg3Y;
  for (int far = 80; f.vm->args[AnimVm::RESULT] != SIGN; far = (far + 80) & 255, f.frame()) f.vm->bg3Y = start + Cos(4, far);
  f.vm->bg3Y = 0;
}

static void isPowerOver99(TaskFlow& f) { f.vm->args[15] = f.vm->now.ctx.movePower > 99; }
static void tossDamage(TaskFlow& f) {
  const int damage = f.vm->now.ctx.moveDmg;
  f.answer(damage < 33 ? 0 : damage < 66 ? 1 : 2);
}

void addGround(AnimNames& names) {
  add(names,
      {{"BonemerangProjectile", sprite<bonemerang>},
       {"BoneHitProjectile", sprite<bone>},
       {"DirtScatter", sprite<dirtScatter>},
       {"MudSportDirt", sprite<mud>},
       {"DirtPlumeParticle", sprite<dirtPlume>},
       {"DigDirtMound", sprite<dirtMound>},
       {"SludgeProjectile", sprite<sludge>},
       {"AcidPoisonBubble", sprite<acidBubble>},
       {"SludgeBombHitParticle", sprite<sludgeBurst>},
       {"AcidPoisonDroplet", sprite<acidDroplet>},
       {"BubbleEffect", sprite<poisonBubble>}},
      {{"HorizontalShake", task<shakeAside>},
       {"PositionFissureBgOnBattler", task<fissure>},
       {"MoveSeismicTossBg", task<tossUp>},
       {"SeismicTossBgAccelerateDownAtEnd", task<tossDown>},
       {"IsPowerOver99", task<isPowerOver99>},
       {"GetSeismicTossDamageLevel", task<tossDamage>}});
}

}  // namespace gen3
