// The flashes where hits land. Each plays a list of sizes and ends.
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

static void flash(SpriteFlow& f) {
  if (!f.turns.commands.empty()) return f.untilTurned();
  for (int left = 16; left > 0; --left) f.frame();  // for cartridges that have no list of sizes for it
}

// args: 0, 1 offset, 2 battler, 3 list
static void impact(AnimSprite&, SpriteFlow& f) {
  f.turn(f.args[3]);
  f.startAt(f.attackerOrTarget(f.args[2]));
  flash(f);
}

// args: as above, 4 frames that it stays afterwards
static void lasting(AnimSprite& s, SpriteFlow& f) {
  impact(s, f);
  for (int left = f.args[4]; left > 0; --left) f.frame();
}

static void mirrored(AnimSprite& s, SpriteFlow& f) {
  f.args[1] = int16_t(f.mirrorForFoe(f.args[1]));
  impact(s, f);
}

// args: 0 battler, 1 list, −1 for any
static void anywhere(AnimSprite&, SpriteFlow& f) {
  if (f.args[1] == -1) f.args[1] = int16_t(f.chance(4));
  f.turn(f.args[1]);
  f.startAtFeet(f.attackerOrTarget(f.args[0]));
  const int x = f.chance(48) - 24;
  f.offset(x, f.chance(24) - 12);
  flash(f);
}

// At the place where a battler's picture is now. args: 0 battler, 1, 2 offset, 3 list
static void onPicture(AnimSprite&, SpriteFlow& f) {
  const int position = f.attackerOrTarget(f.args[0]);
  const auto [x, y] = f.rest(position);
  const BattlerPresent* who = f.shown(position);
  f.place({x + int(who ? who->ox : 0), y + int(who ? who->oy : 0)});
  f.offset(f.args[1], f.args[2]);
  f.turn(f.args[3]);
  flash(f);
}

// args: 0, 1 offset, 2 battler, 3 frames
static void crossImpact(AnimSprite&, SpriteFlow& f) {
  f.startAt(f.attackerOrTarget(f.args[2]));
  f.wait(f.args[3]);
}

static void flashing(AnimSprite& s, SpriteFlow& f) {
  f.turn(f.args[3]);
  f.startAt(f.attackerOrTarget(f.args[2]));
  for (int left = 14; left > 0; --left) {
    f.frame();
    s.visible = !s.visible;
  }
}

// A duck circles a dizzy head. args: 0, 1 offset, 2 angle, 3 speed, 4 frames
static void circlingDuck(AnimSprite& s, SpriteFlow& f) {
  s.x += f.args[0];
  s.y += f.args[1];
  if (!f.isFoe(f.attacker())) f.play(1);
  int angle = f.args[2];
  for (int n = 1;; ++n, f.frame()) {
    f.offset(Cos(angle, 30), Sin(angle, 10));
    s.priority = u16(angle) < 128 ? 1 : 3;
    angle = u8(angle + f.mirrorForFoe(f.args[3]));
    if (n == f.args[4]) return;
  }
}

void addImpacts(AnimNames& names) {
  add(names, {{"HitSplatBasic", sprite<impact>},
              {"HitSplatPersistent", sprite<lasting>},
              {"HitSplatHandleInvert", sprite<mirrored>},
              {"HitSplatRandom", sprite<anywhere>},
              {"HitSplatOnDezEdge", sprite<onPicture>},
              {"CrossImpact", sprite<crossImpact>},
              {"FlashingHitSplat", sprite<flashing>},
              {"ConfusionDuck", sprite<circlingDuck>}});
}

}  // namespace gen3
