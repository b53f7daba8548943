// Items that change hands: they hop to the other battler, are knocked away or circle.
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// Coordinates are kept in bytes: an end at 0 or 255 lies outside the picture. `landed` is called after each hop.
static void hop(AnimSprite& s, SpriteFlow& f, Spot to, int frames, const std::function<void()>& landed = {}) {
  const Spot from{u8(f.spot().x), u8(f.spot().y)};
  to = {u8(to.x), u8(to.y)};
  if (to.x == 0) to.x = -32;
  if (to.x == 255) to.x = 272;
  for (int n = 0, hops = 0, phase = 0; n < frames; ++n) {
    f.frame();
    phase += 6;
    if (phase >= 128) {
      ++hops;
      phase = 0;
    }
    s.oy = float(Sin(phase + 128, 30 - 8 * hops));
    f.place({cdiv((to.x - from.x) * n, frames) + from.x, cdiv((to.y - from.y) * n, frames) + from.y});
    if (s.oy == 0 && landed) landed();
  }
  s.oy = 0;
}

static void lie(SpriteFlow& f) {
  for (int n = 0; n <= 50; ++n) {
    f.frame();
    if (n == 10) f.turn(1);
  }
}

// args: 0, 1 offset
static void present(AnimSprite& s, SpriteFlow& f) {
  f.startAtFeet(f.attacker());
  const auto [x, y] = f.feet(f.target());
  hop(s, f, {x, y + 10}, 60);
  lie(f);
}

static void steal(AnimSprite& s, SpriteFlow& f) {
  constexpr std::string_view LANDS = "SE_M_BUBBLE2";
  f.startAtFeet(f.target());
  const auto [x, y] = f.feet(f.attacker());
  hop(s, f, {x, y + 10}, 60, [&] { f.sound(LANDS, AnimVm::PAN_TARGET); });
  f.sound(LANDS);
  lie(f);
}

static void knockOff(AnimSprite& s, SpriteFlow& f) {
  const bool foe = f.isFoe(f.target());
  hop(s, f, {foe ? 255 : 0, f.feet(f.target()).y + 10}, 40);
  if (!foe) lie(f);
}

// args: 0, 1 offset, 2 speed
static void heal(AnimSprite& s, SpriteFlow& f) {
  f.startAtFeet(f.target());
  for (; !f.frames.ended; f.frame()) s.oy += f.args[2];
}

// Bags fall into the middle and circle there, to and fro. args: 0 first row, 1 angle
static void trickBag(AnimSprite& s, SpriteFlow& f) {
  static constexpr struct {
    int speed, frames;
  } TURNS[] = {{5, 24}, {0, 4}, {-8, 16}, {0, 2}, {8, 16}, {0, 2}, {8, 16}, {0, 2}, {8, 16}, {0, 16}};
  int angle = f.args[1];
  auto show = [&] {
    f.offset(Cos(angle, 60), Sin(angle, 20));
    s.subpriority = angle >= 1 && angle <= 191 ? 31 : 29;
  };
  f.place({120, f.args[0]});
  show();
  for (int speed = 20; f.frame() && s.y <= 78; speed += 3) s.y += float(speed / 10);
  f.turn(1);
  do {
    f.frame();
  } while (!f.turns.ended);
  for (const auto& [speed, frames] : TURNS) {
    for (int left = frames; left > 0; --left) {
      f.frame();
      angle = u8(angle + speed);
      show();
    }
    f.frame();
  }
  f.frame();
  for (int n = 1; n <= 20; ++n) {
    f.frame();
    s.visible = n % 2 == 0;
  }
}

void addItems(AnimNames& names) {
  add(names, {{"Present", sprite<present>},
              {"KnockOffItem", sprite<knockOff>},
              {"PresentHealParticle", sprite<heal>},
              {"ItemSteal", sprite<steal>},
              {"TrickBag", sprite<trickBag>}});
}

}  // namespace gen3
