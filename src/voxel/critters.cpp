/*
 * Lets fireflies hover and flocks of birds fly off over a landscape, and turns both into shapes.
 * `setSpots` collects the swaying places from the height grid, and both kinds start from these, so
 * nothing appears before it has run. `update` advances the clock and the glow before it moves
 * anything; `build` only reads the result. Positions stay relative to the landscape, and `build`
 * adds the shift.
 */
#include "voxel/critters.hpp"

#include <cmath>

namespace voxel {

// The clock, the glow and the wait for the next flock carry over.
void Critters::reset() {
  trees_.clear();
  low_.clear();
  flies.clear();
  birds.clear();
}

void Critters::setSpots(const HeightGrid& grid) {
  constexpr int EVERY = 3;
  constexpr float TREE = 10;
  reset();
  if (grid.SW.empty()) return;
  // Looks at every third voxel in both directions and leaves out the outermost ones: with 10 rows,
  // at rows 1, 4 and 7.
  for (int vy = 1; vy <= grid.vrows - 2; vy += EVERY)
    for (int vx = 1; vx <= grid.vcols - 2; vx += EVERY) {
      const size_t at = grid.at(vx, vy);
      if (!grid.SW[at]) continue;
      const Vector spot{grid.px + (vx + .5) * VOXEL, grid.py + (vy + .5) * VOXEL, grid.H[at]};
      low_.push_back(spot);
      // High spots are in both lists, so fireflies hover over trees too.
      if (grid.H[at] >= TREE) trees_.push_back(spot);
    }
}

// Prefers places near the player: distant ones are hidden by fog, and birds from there soon leave the picture.
const Vector* Critters::pick(const std::vector<Vector>& spots, const AirStep& step, bool spread, Random& chance) const {
  // The values are indices into `counts`.
  enum Place { Away, Far, Near };
  const WorldRect& view = step.view;
  const double wide = view.x2 - view.x1, high = view.y2 - view.y1;
  auto placeOf = [&](const Vector& spot) {
    if (!step.sees(spot.x, spot.y)) return Away;
    const double x = spot.x + step.shiftX - (view.x1 + view.x2) / 2, y = spot.y + step.shiftY - (view.y1 + .62 * high);
    return std::abs(x) <= .3 * wide && std::abs(y) <= .25 * high ? Near : Far;
  };
  constexpr int CROWDED = 8;  // with fewer near spots than this, `spread` always picks a far one
  std::array<int, 3> counts{};
  for (const Vector& spot : spots) ++counts[placeOf(spot)];
  const bool away = counts[Near] == 0 || (spread && (counts[Near] < CROWDED || randomFraction(chance) < .5));
  // Near is also the answer when there are no far spots, so it may be empty. With `spread`, 5 near
  // and 20 far spots give a far one; 5 near and no far ones give a near one.
  const Place wanted = counts[Far] > 0 && away ? Far : Near;
  if (counts[wanted] == 0) return nullptr;
  int before = chance.draw(0, counts[wanted] - 1);
  // Counts down on matching spots only. The result points into `spots`, so it is valid only until
  // the list changes.
  for (const Vector& spot : spots)
    if (placeOf(spot) == wanted && before-- == 0) return &spot;
  return nullptr;
}

void Critters::moveFlies(const AirStep& step, Random& chance) {
  constexpr int MOST = 60, AT_ONCE = 4, ON_A_SPOT = 3;  // more would merge into one glaring patch
  const double dt = step.seconds();
  const auto spots = std::ranges::count_if(low_, [&](const Vector& spot) { return step.sees(spot.x, spot.y); });
  // Five visible spots allow 15 fireflies at most, even at full glow and budget.
  const size_t wanted = std::min(size_t(MOST * step.budget * glow_ + .5), ON_A_SPOT * size_t(spots));
  // Cuts from the end of the list, so the newest go first as the glow fades.
  if (flies.size() > wanted) flies.resize(wanted);
  for (int made = 0; made < AT_ONCE && flies.size() < wanted; ++made) {
    const Vector* spot = pick(low_, step, true, chance);
    if (!spot) break;
    Fly fly{.at = *spot};
    fly.at.x += (randomFraction(chance) - .5) * 10;
    fly.at.y += (randomFraction(chance) - .5) * 6;
    fly.at.z += 4 + randomFraction(chance) * 14;
    fly.phase = phase(chance);
    fly.speed = .6 + randomFraction(chance) * .8;
    fly.life = 6 + randomFraction(chance) * 10;
    flies.push_back(fly);
  }
  std::erase_if(flies, [&](Fly& fly) {
    fly.life -= dt;
    fly.at.x += std::sin(.7 * fly.speed * time_ + fly.phase) * 6 * dt;
    fly.at.y += std::cos(.5 * fly.speed * time_ + 1.3 * fly.phase) * 4 * dt;
    fly.at.z += std::sin(1.1 * fly.speed * time_ + fly.phase) * 3 * dt;
    return fly.life <= 0 || !step.sees(fly.at.x, fly.at.y);
  });
}

void Critters::sendFlock(const AirStep& step, Random& chance) {
  constexpr size_t ENOUGH = 12;
  nextFlock_ -= step.seconds();
  // While there are enough birds the wait stays used up, so the next flock leaves as soon as there
  // are fewer than 12.
  if (nextFlock_ > 0 || birds.size() >= ENOUGH) return;
  // Set before the search for a tree, so a search without success also waits 3 to 8 seconds.
  nextFlock_ = 3 + randomFraction(chance) * 5;
  const Vector* tree = pick(trees_, step, false, chance);
  if (!tree) return;
  ++flocks;
  const double heading = phase(chance);
  const int size = 3 + int(randomFraction(chance) * 3);
  for (int i = 0; i < size; ++i) {
    // The birds leave one after the other: the fourth waits .36 seconds.
    Bird bird{.at = *tree + Vector{0, 0, 2}, .delay = .12 * i};
    bird.at.x += (randomFraction(chance) - .5) * 12;
    bird.at.y += (randomFraction(chance) - .5) * 8;
    bird.speed.x = std::cos(heading) * (30 + randomFraction(chance) * 8);
    bird.speed.y = .6 * std::sin(heading) * (30 + randomFraction(chance) * 8);
    bird.speed.z = 9 + randomFraction(chance) * 5;
    bird.phase = phase(chance);
    birds.push_back(bird);
  }
}

void Critters::update(const AirStep& step, double night, bool birdsMayLeave, Random& chance) {
  const double dt = step.seconds();
  time_ += dt;
  // Approaches 0 or 1 by a share of the remaining gap; the limit of 1 keeps a long step from
  // overshooting.
  glow_ += ((night > .5 ? 1 : 0) - glow_) * std::min(1., .8 * dt);
  moveFlies(step, chance);
  if (birdsMayLeave && !trees_.empty()) sendFlock(step, chance);
  std::erase_if(birds, [&](Bird& bird) {
    // A waiting bird neither ages nor moves, and `build` leaves it out.
    if (bird.delay > 0) {
      bird.delay -= dt;
    } else {
      bird.age += dt;
      bird.at = bird.at + bird.speed * dt;
      bird.speed.z = std::max(1., bird.speed.z - 3 * dt);  // the climb levels off
    }
    return bird.age > 9 || bird.at.z > 260 || !step.sees(bird.at.x, bird.at.y, 24);
  });
}

void Critters::build(double shiftX, double shiftY, Shape& glow, Shape& plain) const {
  glow.clear();
  plain.clear();
  const Vector shift{shiftX, shiftY};
  for (const Fly& fly : flies) {
    // The light fades during the last 1.5 seconds of life: with .75 left it is at half.
    const double pulse = .5 + .5 * std::sin(2.2 * time_ + 3 * fly.phase), there = std::min(1., fly.life / 1.5) * glow_;
    addStanding(glow, fly.at + shift - Vector{0, 0, 8}, 8, 16, {.85, 1, .3, (.25 + .75 * pulse) * there});
    addStanding(glow, fly.at + shift - Vector{0, 0, 3}, 3, 6, {1, 1, .6, there});
  }
  for (const Bird& bird : birds) {
    if (bird.delay > 0) continue;
    const Vector at = bird.at + shift;
    const double flap = 5 * std::sin(12 * time_ + bird.phase);
    // Two wings, each from the body to a tip 9 px to the side; only the tips move up and down.
    for (int side : {-1, 1})
      addPlain(plain, {at, at + Vector{9. * side, 0, flap}, at + Vector{9. * side, 0, flap + 2.2}, at + Vector{0, 0, 3}}, {.16, .16, .16});
  }
}

}  // namespace voxel
