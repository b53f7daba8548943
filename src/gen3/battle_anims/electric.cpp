#include "gen3/battle_anims/routines.hpp"

namespace gen3 {

// Sparks from all sides fly into a battler, ever faster. args: 0 whom, 1 how many, 2 frames between them, 3 how many of a speed
static void charge(TaskFlow& f) {
  static constexpr Spot FROM[] = {{58, -60}, {-56, -36}, {8, -56}, {-16, 56}, {58, -10}, {-58, 10}, {48, -18}, {-8, 56},
                                  {16, -56}, {-58, -42}, {58, 30}, {-48, 40}, {12, -48}, {48, -12}, {-56, 18}, {48, 48}};
  const Spot middle = f.middle(f.either(f.args[0]));
  for (int made = 0; f.frame(), made < f.args[1];) {
    for (int wait = f.args[2]; wait > 0; --wait) f.frame();
    const auto [x, y] = FROM[made % 16];
    const int frames = 40 - 5 * std::min(made / std::max<int>(f.args[3], 1), 6);
    made += f.make({.look = "gElectricChargingParticlesSpriteTemplate", .at = {middle.x + x, middle.y + y}, .subpriority = 2},
                   [=](AnimSprite&, SpriteFlow& f) {
                     f.untilPlayed();
                     f.play(1);
                     f.fly({.to = middle, .frames = frames});
                   }) != nullptr;
  }
  f.untilAlone();
}

void addElectric(AnimNames& names) { add(names, {}, {{"ElectricChargingParticles", task<charge>}}); }

}  // namespace gen3
