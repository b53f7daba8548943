#include "gen3/battle_anims/routines.hpp"

namespace gen3 {
using namespace handheld;

// Two bubbles leave the ring on both sides.
static void shedBubbles(SpriteFlow& f, Spot at, Spot way, int spread) {
  auto near = [&](int v) { return int(s16(v + f.chance(10) - 5)); };
  const int along = near(way.y), apart = std::abs(near(-way.x));
  for (int side : {1, -1}) {
    const AnimFlow::Child bubble{.look = "gWaterPulseRingBubbleSpriteTemplate",
                                 .at = {at.x, at.y + side * spread},
                                 .subpriority = AnimPlaces::SUBPRIORITY[size_t(f.attacker())] - 1};
    f.make(bubble, [=](AnimSprite&, SpriteFlow& f) {
      int16_t x = 0, y = 0;
      for (int left = 20; left > 0; --left) {
        x = s16(x + along), y = s16(y + side * apart);
        f.offset(x >> 7, y >> 7);
        if (left > 1) f.frame();
      }
    });
  }
}

// A ring goes to the target. args: 0, 1 offset, 2 frames, 3 frames between bubbles
static void pulseRing(AnimSprite& s, SpriteFlow& f) {
  f.startAt(f.attacker());
  const auto [toX, toY] = f.middle(f.target());
  const auto [x, y] = f.spot();
  const Spot way{toX - x, toY - y};
  const int frames = f.args[2], between = f.args[3];
  for (int t = 0; t <= frames; ++t) {
    f.frame();
    f.offset(cdiv(t * way.x, frames), cdiv(t * way.y, frames));
    if (between && (t + 1) % between == 0) shedBubbles(f, {x + int(s.ox), y + int(s.oy)}, way, t / 2);
  }
}

void addWater(AnimNames& names) { add(names, {{"WaterPulseRing", sprite<pulseRing>}}); }

}  // namespace gen3
