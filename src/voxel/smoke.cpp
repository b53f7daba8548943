/*
 * Turns the roofs of the height grid into chimneys and keeps the smoke above them moving.
 * `setStacks` chooses the roofs and places a stack on each, `update` lets stacks in view emit
 * puffs and ages the puffs, and `build` rewrites both shapes from that state. Stacks and puffs
 * stay relative to the landscape; the shift is added only to test visibility and to draw.
 */
#include "voxel/smoke.hpp"

#include <cmath>

#include "voxel/build_context.hpp"

namespace voxel {

void Smoke::reset() {
  stacks.clear();
  puffs.clear();
}

// Larger buildings are public.
static bool isHome(const Roof& roof) {
  const double wide = roof.x2 - roof.x1;
  return wide >= 2 * CELL && wide <= 7 * CELL && roof.y1 - roof.y0 >= 24;
}

// Hashes the cell of the roof's corner, so a rebuilt map gets the same chimneys. With `x1` in cell
// 1 and `y0` in cell 2 the sum is 73856093 + 38699326 = 112555419, which gives .419. A negative
// sum leaves a negative rest, hence the added 1000.
static double stableRandom(const Roof& roof) {  // 0 … 1, derived from its position
  const int64_t rest = (int64_t(std::floor(roof.x1 / CELL)) * 73856093 + int64_t(std::floor(roof.y0 / CELL)) * 19349663) % 1000;
  return double(rest < 0 ? rest + 1000 : rest) / 1000;
}

// The ridge runs along the middle of the roof: `aside` is 0 there and 1 at the eaves or beyond,
// where no rise is left.
static double slopeAt(const Roof& roof, double x, double y) {
  const double low = roof.eastWest ? roof.y0 : roof.x1, high = roof.eastWest ? roof.y1 : roof.x2;
  const double aside = std::abs((roof.eastWest ? y : x) - (low + high) / 2) / std::max(1., (high - low) / 2);
  return roof.h + roofRise(roof) * (1 - std::min(1., aside));
}

// On an `eastWest` roof `y` lies .12 of the depth off the ridge, so `aside` is .24 and the slope
// there is `h` plus .76 of the rise. The foot sinks 2 below it, and the top stands 7 above the
// ridge. `2 * lot` spreads the first puffs, so that chimneys do not smoke in step.
static Smoke::Stack stackOn(const Roof& roof, double lot) {
  const double wide = roof.x2 - roof.x1, deep = roof.y1 - roof.y0;
  const bool west = lot < .4;
  const double x = roof.x1 + wide * (roof.eastWest ? (west ? .24 : .76) : (west ? .3 : .7));
  const double y = roof.eastWest ? (roof.y0 + roof.y1) / 2 + .12 * deep : roof.y0 + .4 * deep;
  return {std::floor(x) + .5, std::floor(y) + .5, slopeAt(roof, x, y) - 2, roof.h + roofRise(roof) + 7, 2 * lot};
}

void Smoke::setStacks(const HeightGrid& grid) {
  constexpr double MOST_HOMES = .8;
  const std::vector<Stack> old = std::move(stacks);
  stacks.clear();
  // Puffs survive if there were no chimneys before or at least one is still at exactly the same
  // place.
  bool stays = old.empty();
  for (const Roof& roof : grid.roofs) {
    const double lot = stableRandom(roof);
    if (!isHome(roof) || lot >= MOST_HOMES) continue;
    Stack& stack = stacks.emplace_back(stackOn(roof, lot));
    const auto before = std::ranges::find_if(old, [&](const Stack& other) { return other.x == stack.x && other.y == stack.y; });
    if (before != old.end()) {
      stack.next = before->next;
      stays = true;
    }
  }
  if (!stays) puffs.clear();  // another map
}

void Smoke::update(const AirStep& step, bool wet, Random& chance) {
  constexpr size_t MOST = 160;
  const double dt = step.seconds(), pause = wet ? .3 : .5;
  const WorldRect& view = step.view;
  time_ += dt;
  seen = 0;
  for (Stack& stack : stacks) {
    const double x = stack.x + step.shiftX, y = stack.y + step.shiftY;
    const bool visible = x >= view.x1 - 16 && x <= view.x2 + 16 && y >= view.y1 - 16 && y <= view.y2 + 48;
    seen += visible;
    stack.next -= dt;
    // `next` keeps falling while a stack is out of view or the limit is reached, so it puffs as
    // soon as neither holds it back.
    if (!visible || stack.next > 0 || puffs.size() >= MOST) continue;
    // Dry, the pause is .35 to .65 s; wet, .21 to .39 s.
    stack.next = pause * (.7 + .6 * randomFraction(chance));
    Puff puff{.at = {stack.x, stack.y, stack.top + .5}};
    puff.at.x += (randomFraction(chance) - .5) * 1.5;
    puff.life = 3.2 + 1.6 * randomFraction(chance);
    puff.phase = phase(chance);
    puffs.push_back(puff);
  }
  std::erase_if(puffs, [&](Puff& puff) {
    puff.age += dt;
    // A puff lives less than 4.8 s, so its climb slows from 9 to about 2.3 px per second but does
    // not turn into sinking. The wind takes full hold after 1.5 s.
    puff.at.z += (9 - 1.4 * puff.age) * dt;
    puff.at.x += (5 * step.wind * std::min(1., puff.age / 1.5) + 1.2 * std::sin(1.3 * time_ + puff.phase)) * dt;
    return puff.age >= puff.life;
  });
}

// Of `at` only `x` and `y` count. There is no face on the side at `y1`.
static void addChimney(Shape& shape, const Vector& at, double foot, double top) {
  constexpr double HALF = 2.5;
  const double x1 = at.x - HALF, x2 = at.x + HALF, y1 = at.y - HALF, y2 = at.y + HALF;
  auto face = [&](const std::array<Vector, 4>& corners, double shade) {
    addPlain(shape, corners, {.62 * shade, .34 * shade, .26 * shade});
  };
  face({{{x1, y2, foot}, {x2, y2, foot}, {x2, y2, top}, {x1, y2, top}}}, 1);
  face({{{x2, y1, foot}, {x2, y2, foot}, {x2, y2, top}, {x2, y1, top}}}, .78);
  face({{{x1, y2, foot}, {x1, y1, foot}, {x1, y1, top}, {x1, y2, top}}}, .9);
  face({{{x1, y1, top}, {x2, y1, top}, {x2, y2, top}, {x1, y2, top}}}, .55);  // the opening, black with soot
}

void Smoke::build(double shiftX, double shiftY, Shape& chimneys, Shape& smoke) const {
  chimneys.clear();
  smoke.clear();
  for (const Stack& stack : stacks) addChimney(chimneys, {stack.x + shiftX, stack.y + shiftY}, stack.foot, stack.top);
  for (const Puff& puff : puffs) {
    // Opacity rises during the first 8 % of a puff's life, then falls evenly to 0; both formulas
    // give 1 at `k` = .08, so there is no jump.
    const double k = puff.age / puff.life, size = 4.5 + 12 * k, grey = .66 + .2 * k, there = k < .08 ? k / .08 : (1 - k) / .92;
    addStanding(smoke, puff.at + Vector{shiftX, shiftY, -size}, size, 2 * size, {grey, grey, grey, .95 * there});
  }
}

}  // namespace voxel
