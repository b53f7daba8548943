#include "gen3/battle_anims/routines.hpp"

namespace gen3 {

// A rock falls and stays. args: 0, 1 where, 2 from how high, 3 frames, 4 list
static void rockTomb(AnimSprite& s, SpriteFlow& f) {
  f.play(f.args[4]);
  s.ox = f.args[0];
  s.visible = false;
  f.frame();
  s.visible = true;
  for (int high = f.args[2], speed = 3; high > 0; high -= speed++, f.frame()) s.oy = float(f.args[1] - high);
  for (int left = f.args[3]; left > 1; --left) f.frame();
}

// The attacker shrinks until he is gone.
static void shrinkAway(TaskFlow& f) {
  BattlerPresent* who = f.shown(f.attacker());
  if (who) who->visible = true;
  for (int16_t scale = 0x130; f.frame(), scale <= 0x2E0; scale += 0x30) {
    f.shape(f.attacker(), {scale, scale});
    f.keepFeet(f.attacker(), {scale, scale});
  }
  f.shape(f.attacker(), {});
  if (who) who->oy = 0, who->visible = false;
}

// args: 0 a sound for the flames on their way, 1 for the blast
static void fireBlastSound(TaskFlow& f) {
  int pan = f.vm->adjustPan(AnimVm::PAN_ATTACKER);
  const int to = f.vm->adjustPan(AnimVm::PAN_TARGET), by = to > pan ? 2 : to < pan ? -2 : 0;
  for (int frame = 1; frame <= 118; ++frame) {
    f.frame();
    if (frame <= 100 && frame % 11 == 1) f.vm->play(int(f.args[0]), pan);
    if (frame == 112 || frame == 118) f.vm->play(int(f.args[1]), to);
    pan = std::clamp(pan + by, AnimVm::PAN_ATTACKER, AnimVm::PAN_TARGET);
  }
}

void addRocks(AnimNames& names) {
  add(names, {{"RockTomb", sprite<rockTomb>}}, {{"SwitchOutShrinkDez", task<shrinkAway>}, {"SoundTask_FireBlast", task<fireBlastSound>}});
}

}  // namespace gen3
