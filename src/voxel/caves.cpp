/*
 * Keeps the motes, falling drops and rings of a cave and draws them as light. `update` moves and
 * ages them by one step and turns each landed drop into a ring, while `build` only reads them and
 * fills the shape anew. `reset` empties the lists, but the clock behind the swaying runs on.
 */
#include "voxel/caves.hpp"

#include <cmath>

namespace voxel {

void CaveAir::reset() {
  motes.clear();
  drops.clear();
  rings.clear();
  nextDrop_ = FIRST_DROP;
}

// Most particles appear near the player.
static Vector spotFor(const AirStep& step, const Vector& feet, double spread, Random& chance) {
  // With a spread of 90 this gives up to 90 px to either side and 54 px up or down; the others
  // fall anywhere in the view.
  if (randomFraction(chance) < .7) {
    const double x = feet.x + (randomFraction(chance) - .5) * 2 * spread;
    return {x, feet.y - 8 + (randomFraction(chance) - .5) * 1.2 * spread};
  }
  const double x = step.view.x1 + randomFraction(chance) * (step.view.x2 - step.view.x1);
  return {x, step.view.y1 + randomFraction(chance) * (step.view.y2 - step.view.y1)};
}

void CaveAir::update(const AirStep& step, const Vector& feet, GroundAt ground, Random& chance) {
  constexpr int MOST = 44, AT_ONCE = 3;
  constexpr double GRAVITY = 260;
  const double dt = step.seconds();
  time_ += dt;

  // A budget of .5 asks for 22 motes. If it shrinks, surplus motes live out their time.
  const auto wanted = size_t(MOST * step.budget);
  for (int made = 0; made < AT_ONCE && motes.size() < wanted; ++made) {
    Mote mote{.at = spotFor(step, feet, 90, chance)};
    mote.at.z = ground(mote.at.x, mote.at.y).height + 4 + 30 * randomFraction(chance);
    mote.phase = phase(chance);
    mote.life = 5 + 6 * randomFraction(chance);
    mote.speed = .5 + .8 * randomFraction(chance);
    motes.push_back(mote);
  }
  std::erase_if(motes, [&](Mote& m) {
    m.age += dt;
    m.at.x += (2.2 * std::sin(.3 * m.speed * time_ + m.phase) + .6) * dt;
    m.at.y += 1.4 * std::cos(.25 * m.speed * time_ + 1.7 * m.phase) * dt;
    m.at.z += (1.2 * std::sin(.5 * m.speed * time_ + m.phase) - .4) * dt;
    return m.age >= m.life;
  });

  if ((nextDrop_ -= dt) <= 0) {
    nextDrop_ = (1.2 + 2.4 * randomFraction(chance)) / step.budget;
    Drop drop{.at = spotFor(step, feet, 70, chance)};
    // Looked up once: a drop falls straight down, so this stays the ground that it hits.
    drop.ground = ground(drop.at.x, drop.at.y);
    drop.at.z = drop.ground.height + 70 + 30 * randomFraction(chance);
    drops.push_back(drop);
  }
  std::erase_if(drops, [&](Drop& drop) {
    drop.speed += GRAVITY * dt;
    drop.at.z -= drop.speed * dt;
    if (drop.at.z > drop.ground.height + .5) return false;
    const Vector at{drop.at.x, drop.at.y, drop.ground.height + .6};
    // On water a ring lasts longer and grows wider than on dry ground.
    rings.push_back(drop.ground.water ? Ring{at, 1.1, 9} : Ring{at, .45, 4});
    return true;
  });
  std::erase_if(rings, [dt](Ring& ring) { return (ring.age += dt) >= ring.life; });
}

void CaveAir::build(Shape& glow) const {
  glow.clear();
  for (const Mote& m : motes) {
    // Fades in over the first fifth of its life and out over the last quarter: half strength at k
    // = .1 and at .875.
    const double k = m.age / m.life, there = k < .2 ? k / .2 : k > .75 ? (1 - k) / .25 : 1;
    const double light = there * (.6 + .4 * std::sin(1.7 * time_ + 3 * m.phase));
    addStanding(glow, m.at - Vector{0, 0, 7}, 7, 14, {1, .93, .78, .6 * light});
    addStanding(glow, m.at - Vector{0, 0, 3}, 3, 6, {1, 1, .92, 1.3 * light});
  }
  for (const Drop& drop : drops) addStanding(glow, drop.at, 2.2, std::min(10., 2 + .03 * drop.speed) + 4, {.85, .95, 1});
  for (const Ring& ring : rings) {
    const double k = ring.age / ring.life;
    addLying(glow, ring.at, 4 + 2 * k * ring.size, {.85, .95, 1, .8 * (1 - k)});
  }
}

}  // namespace voxel
