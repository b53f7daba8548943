// Stats rise and fall: light runs up or down over the battler.
#include "gen3/battle_anims/pattern.hpp"
#include "gen3/battle_anims/routines.hpp"

namespace gen3 {

namespace {
struct Change {
  bool falls = false, sharply = false;
  int colors = 0;
};
}  // namespace

// From the one number in which a battle names a change: seven stats in four ways, then several stats at once.
static std::optional<Change> changeOf(int told) {
  static constexpr int COLORS[] = {2, 1, 4, 7, 8, 3, 6}, OF_SEVERAL = 5;
  for (const auto& [first, falls, sharply] : {std::tuple(15, false, false), {22, true, false}, {39, false, true}, {46, true, true}})
    if (told >= first && told < first + 7) return Change{falls, sharply, COLORS[told - first]};
  if (told < 55 || told > 58) return {};
  return Change{told > 56, told % 2 == 0, OF_SEVERAL};
}

static void statsChange(TaskFlow& f) {
  constexpr int RISES = 1, FALLS = 2;
  const std::optional<Change> change = changeOf(f.vm->now.ctx.animArg);
  if (!change) return;
  f.frame();
  f.frame();
  Pattern light(f, f.attacker(), {.layer = change->falls ? FALLS : RISES, .pal = change->colors, .x = change->falls ? 64 : 0});
  f.sound(change->falls ? "SE_M_STAT_DECREASE" : "SE_M_STAT_INCREASE");
  int level = 0;
  auto run = [&](int frames, int grows) {
    for (int n = 1; n <= frames; ++n) {
      f.frame();
      light.move(0, change->falls ? -3 : 3);
      if (n % 2 == 0) light.mix(level += grows);
    }
  };
  const int strongest = change->sharply ? 13 : 10;
  run(2 * strongest, 1);
  run(change->sharply ? 30 : 20, 0);
  run(2 * strongest, -1);
  f.frame();
}

void addStats(AnimNames& names) { add(names, {}, {{"StatsChange", task<statsChange>}}); }

}  // namespace gen3
