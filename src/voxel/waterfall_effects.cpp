/*
 * Makes and moves the particles at the feet of waterfalls. `setFalls` turns the grid's falls into
 * sources, `update` lets each visible source save up a debt that `rise` pays off in particles,
 * then moves and removes old ones, and `build` draws all three kinds into one shape. The step's
 * budget scales both the rate and the limits.
 */
#include "voxel/waterfall_effects.hpp"

#include <cmath>

namespace voxel {

// The sources are made anew even on the same map, so what they owed starts at 0 again.
void WaterfallEffects::setFalls(const HeightGrid& grid, bool sameMap) {
  if (!sameMap) reset();
  falls.clear();
  for (const Waterfall& fall : grid.falls) falls.push_back({fall});
}

void WaterfallEffects::reset() {
  falls.clear();
  mist.clear();
  spray.clear();
  froth.clear();
}

static bool isSeen(const Waterfall& fall, const AirStep& step) {
  const WorldRect& view = step.view;
  return fall.x2 + step.shiftX >= view.x1 - 32 && fall.x1 + step.shiftX <= view.x2 + 32 && fall.y1 + step.shiftY >= view.y1 - 32 &&
         fall.y0 + step.shiftY <= view.y2 + 48;
}

// One call tries for one puff of mist, a drop with a chance of .8 and a patch of froth with .35.
// Each kind has its own limit: at a budget of .5, mist stops at 45 puffs while the others may go
// on.
void WaterfallEffects::rise(const Source& source, double power, double budget, Random& chance) {
  constexpr double MIST = 90, SPRAY = 70, FROTH = 40;  // the most of each kind
  const Waterfall& fall = source.fall;
  // A random point along the foot, 2 px in from either end.
  const Vector foot{fall.x1 + 2 + randomFraction(chance) * (fall.x2 - fall.x1 - 4), fall.y1, fall.z1};
  if (double(mist.size()) < MIST * budget) {
    Puff puff{.at = foot};
    puff.at.y += 3 + randomFraction(chance) * 8;
    puff.at.z += 6 + randomFraction(chance) * 6;
    puff.speed.x = (randomFraction(chance) - .5) * 6;
    puff.speed.z = 4 + randomFraction(chance) * 6 * power;
    puff.life = 1.8 + randomFraction(chance) * 1.6;
    puff.size = 6 + randomFraction(chance) * 5;
    puff.phase = phase(chance);
    mist.push_back(puff);
  }
  if (randomFraction(chance) < .8 && double(spray.size()) < SPRAY * budget) {
    Drop drop{.at = foot + Vector{0, 0, 2}, .ground = fall.z1};
    drop.at.y += randomFraction(chance) * 3;
    drop.speed.x = (randomFraction(chance) - .5) * 18;
    drop.speed.y = 4 + randomFraction(chance) * 14;
    drop.speed.z = 14 + randomFraction(chance) * 26 * power;
    spray.push_back(drop);
  }
  if (randomFraction(chance) < .35 && double(froth.size()) < FROTH * budget) {
    Puff patch{.at = foot + Vector{0, 2, .6}, .speed = {0, 4}};
    patch.at.y += randomFraction(chance) * 4;
    patch.life = 1.2 + randomFraction(chance);
    patch.size = 3 + randomFraction(chance) * 3;
    froth.push_back(patch);
  }
}

void WaterfallEffects::update(const AirStep& step, Random& chance) {
  constexpr double GRAVITY = 120;
  const double dt = step.seconds();
  time_ += dt;
  for (Source& source : falls) {
    const Waterfall& fall = source.fall;
    // An unseen fall saves up nothing, so it does not burst out when it comes into view.
    if (!isSeen(fall, step)) continue;
    // A drop of 40 px gives a power of 1, and from 60 px on it stays at 1.5.
    const double power = std::min(1.5, (fall.z0 - fall.z1) / 40);
    // A fall two cells wide with power 1 and a full budget owes 2 * 6 = 12 calls per second, or .2
    // per frame at 60 frames per second. The fraction is carried over, so the rate does not depend
    // on the frame rate.
    source.owed += dt * (fall.x2 - fall.x1) / CELL * (3 + 3 * power) * step.budget;
    for (; source.owed >= 1; --source.owed) rise(source, power, step.budget, chance);
  }
  std::erase_if(mist, [&](Puff& puff) {
    puff.age += dt;
    puff.at.z += puff.speed.z * dt;
    puff.speed.z *= 1 - .8 * dt;
    puff.at.x += (puff.speed.x + 3 * step.wind + 2 * std::sin(1.4 * time_ + puff.phase)) * dt;
    puff.at.y += 3 * dt;
    return puff.age >= puff.life;
  });
  // Drops start 2 px above their ground. Even the fastest, 14 + 26 * 1.5 = 53 px per second
  // upwards, is down after about .9 s, so the age limit is a backstop.
  std::erase_if(spray, [dt](Drop& drop) {
    drop.age += dt;
    drop.speed.z -= GRAVITY * dt;
    drop.at = drop.at + drop.speed * dt;
    return drop.at.z <= drop.ground || drop.age > 2;
  });
  std::erase_if(froth, [dt](Puff& patch) {
    patch.age += dt;
    patch.at = patch.at + patch.speed * dt;
    return patch.age >= patch.life;
  });
}

void WaterfallEffects::build(double shiftX, double shiftY, const Colour& tint, Shape& glow) const {
  glow.clear();
  const Vector shift{shiftX, shiftY};
  for (const Puff& patch : froth) {
    // Froth spreads to twice its size while it fades from .75 to 0.
    const double k = patch.age / patch.life;
    addLying(glow, patch.at + shift, patch.size * (1 + k), {.96 * tint.r, .99 * tint.g, tint.b, (1 - k) * .75});
  }
  for (const Puff& puff : mist) {
    // Mist is strongest at 15 % of its life, where both formulas give 1, and grows to 2.6 times
    // its size.
    const double k = puff.age / puff.life, size = puff.size * (1 + 1.6 * k), there = k < .15 ? k / .15 : (1 - k) / .85;
    addStanding(glow, puff.at + shift - Vector{0, 0, size}, size, 2 * size, {.95 * tint.r, .98 * tint.g, tint.b, .6 * there});
  }
  for (const Drop& drop : spray) addStanding(glow, drop.at + shift - Vector{0, 0, 2}, 2.2, 4.4, {.98 * tint.r, tint.g, tint.b});
}

}  // namespace voxel
