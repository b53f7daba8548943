// Battlers and backgrounds that shake, sink and slide.
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// Calls `change` `times` − 1 times, with so many frames between. Without any the first call comes at once.
template <class F>
static void shake(int times, int between, F&& change) {
  for (;; AnimFlow::frame()) {
    for (int wait = between; wait > 0; --wait) AnimFlow::frame();
    if (--times <= 0) return;
    change();
  }
}

// args: 0 battler, 1, 2 how far, 3 times, 4 frames between them
static void shakeOneWay(TaskFlow& f) {
  BattlerPresent* who = f.shown(f.battler(f.args[0]));
  if (!who) return;
  const float x = f.args[1], y = f.args[2];
  who->ox = x;
  who->oy = y;
  shake(f.args[3], f.args[4], [&] {
    who->ox = who->ox == 0 ? x : 0;
    who->oy = who->oy == 0 ? y : 0;
  });
  who->ox = who->oy = 0;
}

// To both sides. args: as above, 0 also by position, from 4 on
static void shakeBothWays(TaskFlow& f) {
  static constexpr int POSITIONS[] = {0, 2, 1, 3};
  const int word = f.args[0], position = word == 8 ? f.attacker() : word < 4 ? f.battler(word) : POSITIONS[std::min(word - 4, 3)];
  BattlerPresent* who = position < 2 || f.vm->isThere(position) ? f.shown(position) : nullptr;
  if (!who) return;
  const float x = f.args[1], y = f.args[2];
  who->ox = x;
  who->oy = y;
  shake(f.args[3], f.args[4], [&] {
    who->ox = who->ox == x ? -x : x;
    who->oy = who->oy == y ? -y : y;
  });
  who->ox = who->oy = 0;
}

// Around the place where it is. args: 0 to 4 as above
static void shakeInPlace(TaskFlow& f) {
  BattlerPresent* who = f.shown(f.battler(f.args[0]));
  if (!who) return;
  const int x = f.args[1], y = f.args[2], times = f.args[3];
  auto move = [&](int by) {
    who->ox += float(by * x);
    who->oy += float(by * y);
  };
  move(1);
  for (int made = 0;; f.frame()) {
    move(made % 2 ? 2 : -2);
    if (++made >= times) return move(made % 2 ? 1 : -1);
    for (int wait = f.args[4]; wait > 0; --wait) f.frame();
  }
}

// args: 0 battler, 1 how far, 2 frames between shakes, 3 speed down (1/256 px), 4 frames
static void sink(TaskFlow& f) {
  BattlerPresent* who = f.shown(f.battler(f.args[0]));
  if (!who) return;
  float step = f.args[1];
  who->ox = step;
  int16_t down = 0;
  for (int n = 0, wait = 0; n < f.args[4]; ++n) {
    if (n) f.frame();
    if (wait++ == f.args[2]) {
      wait = 0;
      if (who->ox == step) step = -step;
      who->ox += step;
    }
    down = s16(down + f.args[3]);
    who->oy = float(down >> 8);
  }
}

// The harder the hit, the further. args: 0 by damage, not by power, 1 frames between, 2 times, 3 sideways, 4 up and down
static void shakeByHitStrength(TaskFlow& f) {
  BattlerPresent* who = f.shown(f.target());
  if (!who) return;
  const AnimCtx& ctx = f.vm->now.ctx;
  const int far = std::clamp((f.args[0] ? ctx.moveDmg : ctx.movePower) / 12, 1, 16), half = far / 2;
  const float base = who->ox;
  for (int n = 1; n <= f.args[2]; ++n) {
    for (int wait = f.args[1]; wait >= 0; --wait) f.frame();
    if (f.args[3]) who->ox = base + float(n % 2 ? far - half : -half);
    if (f.args[4]) who->oy = float(n % 2 ? far : 0);
  }
  who->ox = who->oy = 0;
}

// args: 0 how far, 1 frames between, 2 frames, 3 the background (0, 1) or battlers (2, 3), sideways or up and down, 4 which battlers: the
// attacker (0), both (2), else the target
static void shakeAll(TaskFlow& f) {
  const bool ground = f.args[3] == 0 || f.args[3] == 1, sideways = f.args[3] == 0 || f.args[3] == 2;
  const int whom = f.args[4], x = f.vm->bg3X, y = f.vm->bg3Y;
  std::array<bool, 4> meant{};
  if (whom == 0 || whom == 2) meant[size_t(f.attacker())] = true;
  if (whom != 0) meant[size_t(f.target())] = true;
  int moved = 0;
  auto move = [&](int by) {
    moved += by;
    if (ground) {
      (sideways ? f.vm->bg3X : f.vm->bg3Y) += by;
      return;
    }
    for (int position = 0; position < 4; ++position)
      if (BattlerPresent* who = meant[size_t(position)] ? f.shown(position) : nullptr) (sideways ? who->ox : who->oy) += float(by);
  };
  int next = -f.args[0], wait = f.args[1];
  for (int left = f.args[2]; f.frame() && left > 0; --left) {
    if (wait-- > 0) continue;
    wait = f.args[1];
    move(std::exchange(next, -next));
  }
  if (ground) {
    f.vm->bg3X = x;
    f.vm->bg3Y = y;
  } else {
    move(-moved);
  }
}

// args: 0, 1 how far, 2 times, 3 frames between
static void shakeGround(TaskFlow& f) {
  AnimVm& vm = *f.vm;
  const int x = f.args[0], y = f.args[1];
  vm.bg3X = x;
  vm.bg3Y = y;
  shake(f.args[2], f.args[3], [&] {
    vm.bg3X = vm.bg3X == x ? -x : x;
    vm.bg3Y = vm.bg3Y == -y ? 0 : -y;
  });
  vm.bg3X = vm.bg3Y = 0;
}

// It goes on until the script signals the end. args: 0, 1 speed (1/256 px), 2 mirrored for a foe, 3 the signal
static void slideGround(TaskFlow& f) {
  AnimVm& vm = *f.vm;
  const int side = f.args[2] ? f.mirrorForFoe(1) : 1;
  int x = 0, y = 0;
  f.detach();
  do {
    f.frame();
    x += side * f.args[0];
    y += side * f.args[1];
    vm.bg3X += x >> 8;
    vm.bg3Y += y >> 8;
    x &= 255;
    y &= 255;
  } while (vm.args[AnimVm::RESULT] != f.args[3]);
  vm.bg3X = vm.bg3Y = 0;
}

void addShakes(AnimNames& names) {
  add(names, {},
      {{"ShakeDez", task<shakeOneWay>},
       {"ShakeDez2", task<shakeBothWays>},
       {"ShakeDezInPlace", task<shakeInPlace>},
       {"ShakeAndSinkDez", task<sink>},
       {"ShakeTargetBasedOnMovePowerOrDmg", task<shakeByHitStrength>},
       {"ShakeDezOrBattleTerrain", task<shakeAll>},
       {"ShakeBattleTerrain", task<shakeGround>},
       {"StartSlidingBg", task<slideGround>}});
}

}  // namespace gen3
