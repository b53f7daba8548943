// A pencil, rings that grow, an egg, dust behind a fast battler, a heart.
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

static void blink(AnimSprite& s) {
  for (int n = 1; n <= 17; ++n) {
    AnimFlow::frame();
    if (n % 2 == 0) s.visible = !s.visible;
  }
  s.visible = true;
}

// It draws the target from the feet up.
static void pencil(AnimSprite& s, SpriteFlow& f) {
  const int rows = f.figure(f.target()).h + 2;
  f.place({f.feet(f.target()).x - 16, f.floatingFeetY(f.target()) + 16});
  blink(s);
  int sway = 0, by = 16;
  for (int n = 1, row = 1; row < rows; ++n) {
    f.frame();
    if (n % 4 == 0) {
      --s.y;
      if (++row % 10 == 0) f.sound("SE_M_SKETCH", AnimVm::PAN_TARGET);
    }
    sway += by;
    if (sway > 31) {
      sway = 64 - sway;
      by = -by;
    } else if (sway <= -32) {
      sway = -64 - sway;
      by = -by;
    }
    s.ox = float(sway);
  }
  blink(s);
}

// --- rings

// args: as those of `standAtBattler`, 4 colour, 5 its strength
static void uproarRing(AnimSprite& s, SpriteFlow& f) {
  if (f.vm->pack)
    f.vm->tints.blend(AnimTints::bit(f.vm->tints.rowOf(f.vm->pack->tag("THIN_RING"))), std::max<int>(f.args[5], 0), uint16_t(f.args[4]));
  f.turn(1);
  standAtBattler(s, f);
}

// Rings from one battler to the other. args: 0, 1 offset, the first also the frames, 3, 4 offset at the end, 5 from the target to the
// attacker, 6 between the middles of their pictures
static void hyperVoice(AnimSprite& s, SpriteFlow& f) {
  const int from = f.attackerOrTarget(f.args[5]), to = f.attackerOrTarget(!f.args[5]);
  const bool foe = f.isFoe(from);
  const Spot start = f.args[6] ? f.middle(from) : f.feet(from), end = f.args[6] ? f.middle(to) : f.feet(to);
  s.subpriority = AnimPlaces::SUBPRIORITY[size_t(foe ? to : from)] - 1;
  f.place({start.x + (foe ? f.args[0] : -f.args[0]), start.y + f.args[1]});
  Line way(f.spot(), {end.x + (f.isFoe(to) ? f.args[3] : -f.args[3]), end.y + f.args[4]}, f.args[0]);
  while (way.move(s)) f.frame();
}

// --- an egg is thrown up, comes down, wobbles and opens. args: 0, 1 offset, 2 the part that stays, not the one that rises and fades

static void egg(AnimSprite& s, SpriteFlow& f) {
  const bool opens = f.args[2] == 0;
  f.startAtFeet(f.attacker());
  int16_t aside = 0;
  for (int up = 0x380; s.oy <= 0; up -= 32) {
    f.frame();
    aside = s16(aside + f.mirrorForFoe(160));
    f.offset(aside >> 8, int(s.oy) - (up >> 8));
  }
  f.settle();
  f.turn(1);
  for (int left = 21; left > 0; --left) f.frame();
  f.turn(2);
  do {
    f.frame();
  } while (!f.turns.ended);
  f.turn(1);
  f.addTiles(opens ? 16 : 32);
  if (opens) {
    for (int left = 9; left > 0; --left) {
      f.frame();
      s.oy -= 2;
    }
    f.vm->share = {16, 0};
    for (int n = 0; n < 46; ++n) {
      f.frame();
      if (n % 3 == 0) f.vm->share = {15 - n / 3, 1 + n / 3};
    }
  }
  do {
    f.frame();
  } while (!f.shouldEnd());
  s.visible = false;
  f.frame();
  if (opens) f.vm->share.reset();
}

// --- dust

static bool isSeen(int frame) {  // it flickers twice, then it is gone
  constexpr int FLICKERS = 42, RESTS = 21;
  if (frame > FLICKERS) frame = std::max(frame - FLICKERS - RESTS, 0);
  return frame <= FLICKERS && frame / 2 % 2 == 0;
}

static void speedDust(TaskFlow& f) {
  static constexpr Spot PLACES[] = {{30, 28}, {-20, 24}, {16, 26}, {-10, 28}};
  constexpr int CLOUDS = 24;
  const auto [x, y] = f.feet(f.attacker());
  const auto seen = std::make_shared<bool>(true);
  for (int n = 1, made = 0; made < CLOUDS || f.children() > 0; ++n) {
    f.frame();
    *seen = isSeen(n);
    if (made == CLOUDS || n % 5 != 1) continue;
    const Spot at = PLACES[made % 4];
    made += f.make({.look = "gSpeedDustSpriteTemplate", .at = {x + at.x, y + at.y}}, [seen](AnimSprite& s, SpriteFlow& f) {
      for (; !f.frames.ended; f.frame()) s.visible = *seen;
    }) != nullptr;
  }
}
static void dust(AnimSprite&, SpriteFlow& f) {
  do {
    f.frame();
  } while (!f.frames.ended);
}

// args: 0, 1 offset
static void heart(AnimSprite&, SpriteFlow& f) {
  f.startAtFeet(f.attacker());
  for (int n = 0; n < 59; ++n, f.frame()) f.offset(Sin(n * 7, 8), -n * 128 >> 8);
}

void addDrawings(AnimNames& names) {
  add(names,
      {{"Pencil", sprite<pencil>},
       {"BlendThinRing", sprite<standAtBattler>},
       {"UproarRing", sprite<uproarRing>},
       {"HyperVoiceRing", sprite<hyperVoice>},
       {"SoftBoiledEgg", sprite<egg>},
       {"SpeedDust", sprite<dust>},
       {"MagentaHeart", sprite<heart>}},
      {{"SpeedDust", task<speedDust>}});
}

}  // namespace gen3
