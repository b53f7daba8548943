/*
 * Tilts, shifts or deforms a battler's own picture from tasks, and lets a particle drift off the
 * screen; `addGestures` enters these routines by name in the lists for particles and tasks.
 */
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// A Z that floats out of the picture. args: 0 offset, 2, 3 speed (1/2 px)
static void letterZ(AnimSprite&, SpriteFlow& f) {
  f.place(f.offsetTowardsTarget(f.middle(f.attacker()), f.args[0], 0));
  int16_t x = 0, y = 0;
  for (int angle = 20;; angle += 20, f.frame()) {
    x = s16(x + f.mirrorForFoe(f.args[2]));
    y = s16(y + f.mirrorForFoe(f.args[3]));
    f.offset(x / 2, Sin(angle, 5) + y / 2);
    // Read as an unsigned word, a place left of 0 turns huge (−1 becomes 65535), so one test
    // catches both edges.
    if (u16(f.spot().x + x / 2) > 240) return;
  }
}

static void curlUp(TaskFlow& f) { f.deform(f.attacker(), "-12,20*8 12,-20*8 *2"); }

// args: 0 battler
static void flail(TaskFlow& f) {
  const int position = f.attackerOrTarget(f.args[0]);
  int angle = 0, far = 0x800;
  bool back = false;
  for (int frame = 1; f.frame() && frame < 42; ++frame) {
    angle += back ? -0x200 : 0x200;
    if (back ? angle <= -far : angle >= far) {
      const int way = far - angle, rest = way % (2 * far);
      const bool turns = way / (2 * far) % 2 == 0;
      angle = turns != back ? far - rest : rest - far;
      back ^= turns;
    }
    f.tilt(position, angle);
    const int aside = -(angle / 64);
    if (BattlerPresent* who = f.shown(position)) who->ox = float(aside);
    // The swing narrows from frame 9 on, from 0x800 down to 16 in frame 40.
    if (frame > 8) far = std::max(far - 64, 16);
  }
  f.shape(position, {});
}

void addGestures(AnimNames& names) {
  add(names, {{"LetterZ", sprite<letterZ>}}, {{"DefenseCurlDeformDez", task<curlUp>}, {"FlailMovement", task<flail>}});
}

}  // namespace gen3
