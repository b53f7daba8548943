// Sounds whose pan moves from one side to the other, and cries.
#include "gen3/audio/audio.hpp"
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

static int towards(int from, int to, int by) { return from < to ? std::abs(by) : from > to ? -std::abs(by) : 0; }
static int kept(int pan) { return std::clamp(pan, AnimVm::PAN_ATTACKER, AnimVm::PAN_TARGET); }

// args: 0 sound of the flames on their way, 1 of the blast
static void fireBlast(TaskFlow& f) {
  int pan = f.vm->adjustPan(AnimVm::PAN_ATTACKER);
  const int to = f.vm->adjustPan(AnimVm::PAN_TARGET), by = towards(pan, to, 2);
  for (int frame = 1; frame <= 118; ++frame) {
    f.frame();
    if (frame <= 100 && frame % 11 == 1) f.vm->play(int(f.args[0]), pan);
    if (frame == 112 || frame == 118) f.vm->play(int(f.args[1]), to);
    pan = kept(pan + by);
  }
}

// args: 0 sound, 1, 2 first and last pan, 3 step, 4 times, 5 frames between steps, 6 between sounds
static void loopWithMovingPan(TaskFlow& f) {
  int pan = f.vm->adjustPan(s8(f.args[1]));
  const int by = towards(pan, f.vm->adjustPan(s8(f.args[2])), s8(f.args[3]));
  const int stepFrames = u8(f.args[5]) + 1, soundFrames = u8(f.args[6]) + 1;
  for (int frame = 0, left = std::max<int>(u8(f.args[4]), 1);; ++frame, f.frame()) {
    if (frame % soundFrames == 0) {
      f.vm->play(int(u16(f.args[0])), pan);
      if (--left == 0) return;
    }
    if (frame % stepFrames == stepFrames - 1) pan = kept(pan + by);
  }
}

// args: 0 sound, 1 pan
static void playPanned(TaskFlow& f) { f.vm->play(int(u16(f.args[0])), f.vm->adjustPan(s8(f.args[1]))); }

// Moves the pan at which other routines play. args: 0, 1 first and last pan, 2 step, 3 frames between steps
static void movePan(TaskFlow& f) {
  int pan = f.vm->adjustPan(s8(f.args[0]));
  const int to = f.vm->adjustPan(s8(f.args[1])), by = towards(pan, to, s8(f.args[2])), frames = u16(f.args[3]) + 1;
  for (int frame = 1;; ++frame, f.frame()) {
    if (frame % frames == 0) pan = kept(pan + by);
    const bool there = by == 0 || (by > 0 ? pan >= to : pan <= to);  // a step may jump over it
    f.vm->customPan = there ? to : pan;
    if (there) return;
  }
}

// --- cries

static bool isCrying(const TaskFlow& f) { return f.vm->audio && f.vm->audio->isReady() && !f.vm->audio->isCryFinished(); }
static void cry(TaskFlow& f, int position, int mode) {
  const int species = f.vm->now.species[size_t(position)];
  if (f.vm->audio && species) f.vm->audio->playCry(species, mode, f.vm->adjustPan(AnimVm::PAN_ATTACKER));
}
static void waitForCry(TaskFlow& f) {
  constexpr int LONGEST = 300;  // the game may run faster than its sound: it waits no longer than this
  f.frame();
  f.frame();
  for (int left = LONGEST; left > 0 && isCrying(f); --left) f.frame();
}
// args: 0 battler. A target that is hidden does not cry.
static bool isHeard(const TaskFlow& f) {
  const BattlerPresent* who = f.args[0] == 0 || f.args[0] == 1 ? f.shown(f.attackerOrTarget(f.args[0])) : nullptr;
  return who && (f.args[0] == 0 || who->visible);
}

static void highCry(TaskFlow& f) {
  if (isHeard(f)) cry(f, f.attackerOrTarget(f.args[0]), 3);
}
// args: 1 a growl instead of a roar
static void doubleCry(TaskFlow& f) {
  const int who = f.attackerOrTarget(f.args[0]), first = f.args[1] == 255 || f.args[1] == -1 ? 9 : 7;
  if (!isHeard(f) || !f.vm->now.species[size_t(who)]) return;
  cry(f, who, first);
  f.frame();
  waitForCry(f);
  cry(f, who, first + 1);
}
static void echoingCry(TaskFlow& f) {
  const int who = f.attacker();
  if (!f.vm->now.species[size_t(who)]) return;
  cry(f, who, 4);
  f.frame();
  waitForCry(f);
  cry(f, who, 6);
}

// As on older cartridges: louder, on one side only, and a transformed battler keeps its own voice. args: 0 battler, 1 mode
static void loudCry(TaskFlow& f, int who, int mode) {
  constexpr double VOLUME = 125;
  const int species = f.vm->now.ownSpecies[size_t(who)], pan = f.isFoe(f.attacker()) ? AnimVm::PAN_TARGET : AnimVm::PAN_ATTACKER;
  if (f.vm->audio && species) f.vm->audio->playCry(species, {.mode = mode, .pan = pan, .volume = VOLUME});
}
static void anyonesCry(TaskFlow& f) {
  const int word = f.args[0];
  const bool his = word == 0 || word == 2;
  const int who = (his ? f.attacker() : f.target()) ^ (word == 0 || word == 1 ? 0 : 2);
  if (his || f.vm->isThere(who)) loudCry(f, who, f.args[1] == 255 ? 0 : u8(f.args[1]));
}
static void attackersCry(TaskFlow& f) { loudCry(f, f.attacker(), 4); }

void addSounds(AnimNames& names) {
  add(names, {},
      {{"SoundTask_FireBlast", task<fireBlast>},
       {"SoundTask_LoopSEAdjustPanning", task<loopWithMovingPan>},
       {"SoundTask_PlaySE1WithPanning", task<playPanned>},
       {"SoundTask_PlaySE2WithPanning", task<playPanned>},
       {"SoundTask_AdjustPanningVar", task<movePan>},
       {"SoundTask_PlayCryHighPitch", task<highCry>},
       {"SoundTask_PlayDoubleCry", task<doubleCry>},
       {"SoundTask_PlayCryWithEcho", task<echoingCry>},
       {"SoundTask_WaitForCry", task<waitForCry>},
       {"sub_812B18C", task<anyonesCry>},
       {"sub_812B2B8", task<attackersCry>}});
}

}  // namespace gen3
