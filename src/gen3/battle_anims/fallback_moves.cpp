// Battlers that shake, lunge, bow and slide; cries.
#include "gen3/audio/audio.hpp"
#include "gen3/battle_anims/fallback.hpp"

namespace gen3::fallback {
using namespace handheld;

// --- shaking. args: 0 battler, 1, 2 how far, 3 times, 4 frames between them

template <class F>
static void shake(const ScriptArgs& words, F&& change) {
  // `change` comes after the wait, which is one frame longer than arg 4: 2 there means three
  // frames between changes, and 0 still lets one pass.
  for (int left = words.least(3, 1); left > 0; --left) {
    for (int wait = words.least(4, 0); wait >= 0; --wait) AnimFlow::frame();
    change();
  }
}
// Jumps between the full distance and `otherWay` times it: 0 goes out and back to the middle, -1
// swings from side to side. The offset is overwritten and ends at 0, unlike in shakeInPlace(),
// which keeps what was there.
static void jerk(TaskFlow& f, float otherWay) {
  const ScriptArgs words(f);
  BattlerPresent* who = f.shown(words.position(0));
  if (!who) return;
  const float x = float(words(1)), y = float(words(2));
  who->ox = x;
  who->oy = y;
  shake(words, [&] {
    // The comparison is exact on purpose: `ox` holds the very value that was put in, not a
    // computed one. The axes flip apart from each other, so one may be 0.
    who->ox = who->ox == x ? otherWay * x : x;
    who->oy = who->oy == y ? otherWay * y : y;
  });
  who->ox = who->oy = 0;
}
static void shakeOneWay(TaskFlow& f) { jerk(f, 0); }
static void shakeBothWays(TaskFlow& f) { jerk(f, -1); }

static void shakeInPlace(TaskFlow& f) {
  const ScriptArgs words(f);
  BattlerPresent* who = f.shown(words.position(0));
  if (!who) return;
  // Moves are added to the present offset, so a battler that stands out of place shakes around
  // that place. All the moves together have to sum to 0.
  auto move = [&](int by) {
    who->ox += float(by * words(1));
    who->oy += float(by * words(2));
  };
  const int times = words.least(3, 1);
  move(1);
  for (int n = 0; n < times; ++n) {
    for (int wait = n ? words.least(4, 0) : 0; wait >= 0; --wait) f.frame();
    // After the first step of 1, steps of -2 and 2 swing it between -1 and 1 times the distance.
    move(n % 2 ? 2 : -2);
  }
  // Undoes what is left over. With three times it goes 1, -1, 1, -1 and needs 1 more; with an even
  // number it stands at 1 and needs -1.
  move(times % 2 ? 1 : -1);
}

// args: 0 battler, 1 how far, 2 frames between, 3 speed down (1/256 px), 4 frames
static void sink(TaskFlow& f) {
  const ScriptArgs words(f);
  BattlerPresent* who = f.shown(words.position(0));
  if (!who) return;
  float step = float(words(1));
  who->ox = step;
  for (int frame = 1; frame <= words.least(4, 1); ++frame) {
    f.frame();
    if (frame % words.least(2, 1) == 0) {
      // The sign turns just when the battler is fully out, so it passes the middle in between:
      // with step 3 the offsets run 3, 0, -3, 0, 3.
      if (who->ox == step) step = -step;
      who->ox += step;
    }
    // Computed from the frame number, so slow speeds lose nothing: 128 sinks 1 px every two
    // frames. The offset is kept at the end, and a later slide starts from it.
    who->oy = float(frame * words(3) >> 8);
  }
}

// The ground under both sides alike. args: 0 how far, 1 frames between, 2 frames, 3 what shakes and how: only sideways (0, 2) is supported
static void shakeField(TaskFlow& f) {
  const ScriptArgs words(f);
  const bool moves = words(3) == 0 || words(3) == 2;
  BattleStage& stage = f.vm->stage;
  float far = float(words(0));
  // `left` counts frames here, not swings. `continue` still runs the loop's last part, so the
  // frame passes while it waits; with arg 1 at 2, the ground swings on every third turn of the
  // loop.
  for (int left = words.least(2, 1), wait = words.least(1, 1); left > 0; --left, f.frame()) {
    if (wait-- > 0) continue;
    wait = words.least(1, 1);
    far = -far;
    if (moves) stage.enemyBgOx = stage.playerBgOx = far;
  }
  stage.enemyBgOx = stage.playerBgOx = 0;
}

// The ground shakes, weaker and weaker. args: 1 how far (0: by the move's power), 2 times at full strength
static void quake(TaskFlow& f) {
  const ScriptArgs words(f);
  const int power = f.vm->now.ctx.movePower;
  // A tenth of the power plus 3: power 80, or none, gives 11 px. A distance from the script
  // replaces the tenth but gets the 3 as well.
  const int full = (words(1) ? words(1) : (power ? power : 80) / 10) + 3;
  auto swing = [&](int far, int times) {
    for (int n = 0; n < times; ++n) {
      f.frame();
      f.vm->stage.enemyBgOx = f.vm->stage.playerBgOx = float(n % 2 ? -far : far);
      f.frame();
    }
  };
  swing(full, words.least(2, 1));
  // Four half swings at each smaller distance, two frames each. From 11 px that is ten distances
  // and 80 frames, after those at full strength.
  for (int far = full - 1; far > 0; --far) swing(far, 4);
  f.vm->stage.enemyBgOx = f.vm->stage.playerBgOx = 0;
}

// The harder the hit, the further. args: 0 by damage, not by power, 1 frames between, 2 times, 3 sideways, 4 up and down
static void shakeByHitStrength(TaskFlow& f) {
  const ScriptArgs words(f);
  BattlerPresent* who = f.shown(f.target());
  if (!who) return;
  const AnimCtx& ctx = f.vm->now.ctx;
  // One pixel for every 12 points, from 1 to 16: 80 gives 6, and 192 or more gives 16.
  const int far = std::clamp((words(0) ? ctx.moveDmg : ctx.movePower) / 12, 1, 16);
  const float x = who->ox;
  for (int n = 1, times = words.least(2, 1); n <= times; ++n) {
    for (int wait = words.least(1, 1) - (n == 1); wait >= 0; --wait) f.frame();
    // The distance is split over both sides, and the odd pixel goes to the right: 7 swings between
    // 4 and -3. Up and down it is not split, but goes from 0 to the full distance below.
    if (words(3)) who->ox = x + float(n % 2 ? far / 2 + far % 2 : -(far / 2));
    if (words(4)) who->oy = float(n % 2 ? far : 0);
  }
  who->ox = who->oy = 0;
}

// --- there and back. args: 0 frames, 1 speed, 2 battler

static void dashPlainly(BattlerPresent* who, int frames, int x, int y) {
  if (!who) return;
  // The way back takes as many frames at the same speed, so a speed of 4 for 4 frames goes 16 px
  // out and returns.
  for (const int way : {1, -1})
    during(frames, [&](int) {
      who->ox += float(way * x);
      who->oy += float(way * y);
    });
  (x ? who->ox : who->oy) = 0;
}
static void lunge(TaskFlow& f) {
  const ScriptArgs words(f);
  dashPlainly(f.shown(f.attacker()), words.least(0, 1), f.mirrorForFoe(words(1)), 0);
}
static void dip(TaskFlow& f) {
  const ScriptArgs words(f);
  dashPlainly(f.shown(words.position(2)), words.least(0, 1), 0, words(1));
}

// --- slides

static void slide(BattlerPresent& who, float toX, float toY, int frames) {
  const float x = who.ox, y = who.oy;
  // The steps are in 1/256 px and rounded, so they may miss the goal a little: 10 px in 3 frames
  // gives 853, and the places 3 and 6. `frames` is a divisor and must not be 0.
  const int stepX = int(down((toX - x) * 256 / float(frames))), stepY = int(down((toY - y) * 256 / float(frames)));
  for (int n = 1; n < frames; ++n) {
    who.ox = x + float(n * stepX >> 8);
    who.oy = y + float(n * stepY >> 8);
    AnimFlow::frame();
  }
  // The last step sets the goal itself, which removes the rounding error. With one frame the loop
  // is skipped and the battler jumps there at once.
  who.ox = toX;
  who.oy = toY;
}
// args: 0 battler, 1 both axes, only sideways (1) or only up and down (2), 2 frames
static void slideBack(TaskFlow& f) {
  const ScriptArgs words(f);
  // An axis that is not to move gets its present offset as its goal, so its step is 0.
  if (BattlerPresent* who = f.shown(words.position(0)))
    slide(*who, words(1) == 2 ? who->ox : 0, words(1) == 1 ? who->oy : 0, words.least(2, 1));
}
// args: 0 battler, 1, 2 how far, 3 mirrored up and down too, 4 frames, 5 it is back in the end
static void slideAway(TaskFlow& f, bool mayReturn) {
  const ScriptArgs words(f);
  const int position = words.position(0), side = f.isFoe(position) ? -1 : 1;
  BattlerPresent* who = f.shown(position);
  if (!who) return;
  slide(*who, float(side * words(1)), float(words(3) == 1 ? side * words(2) : words(2)), words.least(4, 1));
  // A jump back, not a second slide: the offset is cleared in the same frame in which the goal is
  // reached.
  if (mayReturn && words(5) == 1) who->ox = who->oy = 0;
}
static void slideThere(TaskFlow& f) { slideAway(f, false); }
static void slideAndBack(TaskFlow& f) { slideAway(f, true); }

// args: 0 it steps back and bows (0), steps forward (1), or rises again (2)
static void bow(TaskFlow& f) {
  const int step = ScriptArgs(f)(0);
  BattlerPresent* who = f.shown(f.attacker());
  if (!who || step < 0 || step > 2) return;
  const float side = f.isFoe(f.attacker()) ? 1 : -1;
  // The steps belong together: 6 frames of 2 px back equal 4 frames of 3 px forward, and the tilt
  // from step 0 stays until step 2 clears it. Running one alone leaves the battler shifted or
  // tilted.
  if (step == 0) {
    during(6, [&](int) { who->ox += 2 * side; });
    during(3, [&](int) { who->rotation = -.05f * side; });
  } else if (step == 1) {
    during(4, [&](int) { who->ox -= 3 * side; });
  } else {
    during(8, [](int) {});
    who->rotation = 0;
  }
}

// The field goes dark for a moment.
static void darken(TaskFlow& f) {
  constexpr float DARKEST = .85f;
  // The smallest of the three wins: it darkens over 8 frames, holds until frame 24 and clears over
  // the last 8. Frame 4 is half as dark as the darkest.
  during(32, [&](int frame) { f.vm->stage.bgDim = DARKEST * std::min({1.f, part(frame, 8), part(32 - frame, 8)}); });
  f.vm->stage.bgDim = 0;
}

// --- cries

static void cry(const TaskFlow& f, int position, int mode) {
  // NOBODY is no index into `species`, so it is caught first; species 0 has no cry.
  const int species = position == NOBODY ? 0 : f.vm->now.species[size_t(position)];
  if (f.vm->audio && species) f.vm->audio->playCry(species, mode, f.vm->adjustPan(AnimVm::PAN_ATTACKER));
}
// Waits for the cry to end, and tells whether it did in time. The first frame passes unchecked.
// Without audio it returns true after two frames, so a script is not held up.
static bool isQuietWithin(const TaskFlow& f, int frames) {
  f.frame();
  for (int n = 2; n < frames; ++n) {
    f.frame();
    if (!f.vm->audio || !f.vm->audio->isReady() || f.vm->audio->isCryFinished()) return true;
  }
  return false;
}
static void waitForCry(TaskFlow& f) { isQuietWithin(f, 300); }
static void highCry(TaskFlow& f) { cry(f, ScriptArgs(f).position(0), 3); }
// args: 0 battler, 1 a growl instead of a roar
static void doubleCry(TaskFlow& f) {
  const ScriptArgs words(f);
  // 255 and -1 are the same byte, read without and with a sign. The second cry uses the next mode:
  // 7 then 8, or 9 then 10.
  const int who = words.position(0), first = words(1) == 255 || words(1) == -1 ? 9 : 7;
  if (who == NOBODY || !f.vm->now.species[size_t(who)]) return;
  cry(f, who, first);
  // A first cry that outlasts the wait gets no second one, so the two do not overlap.
  if (isQuietWithin(f, 150)) cry(f, who, first + 1);
}

// Several names share one function, so a change to quake(), for instance, reaches four of them.
void addFallbackMoves(AnimNames& names) {
  add(names, {},
      {{"ShakeDez", task<shakeOneWay>},
       {"ShakeDez2", task<shakeBothWays>},
       {"ShakeDezInPlace", task<shakeInPlace>},
       {"ShakeAndSinkDez", task<sink>},
       {"ShakeDezOrBattleTerrain", task<shakeField>},
       {"AnimShakeDezOrBattleTerrain", task<shakeField>},
       {"HorizontalShake", task<quake>},
       {"ShakeBattleTerrain", task<quake>},
       {"ShakeBattlers", task<quake>},
       {"ShakeTerrain", task<quake>},
       {"ShakeTargetBasedOnMovePowerOrDmg", task<shakeByHitStrength>},
       {"HorizontalLunge", task<lunge>},
       {"DoHorizontalLunge", task<lunge>},
       {"ReverseHorizontalLungeDirection", task<lunge>},
       {"VerticalDip", task<dip>},
       {"DoVerticalDip", task<dip>},
       {"ReverseVerticalDipDirection", task<dip>},
       {"SlideDezToOriginalPos", task<slideBack>},
       {"SlideDezToOffset", task<slideThere>},
       {"SlideDezToOffsetAndBack", task<slideAndBack>},
       {"SlideDez", task<slideAndBack>},
       {"BowDez", task<bow>},
       {"AnimBowDez", task<bow>},
       {"DarkenBattleAnimBg", task<darken>},
       {"SoundTask_PlayDoubleCry", task<doubleCry>},
       {"PlayDoubleCry", task<doubleCry>},
       {"SoundTask_WaitForCry", task<waitForCry>},
       {"SoundTask_PlayCryHighPitch", task<highCry>}});
}

}  // namespace gen3::fallback

// The fallbacks go into a table of their own that hangs on `names`, so they replace none of its
// entries.
void gen3::addFallbacks(AnimNames& names) {
  using namespace fallback;
  const auto fallback = std::make_shared<AnimNames>();
  // Order matters for sprite callbacks: addAll() overwrites, so a name given in both the particles
  // and the flights would end up with the flight.
  for (auto* add : {addFallbackMoves, addFallbackShapes, addFallbackColors, addFallbackParticles, addFallbackFlights, addFallbackWeather})
    add(*fallback);
  names.fallback = fallback;
}
