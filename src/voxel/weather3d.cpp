/*
 * Simulates falling rain, snow and ash in a layer above the visible ground. `update` fades the
 * weather in or out through `level_`, which sets both the number of flakes and the strength of the
 * tint, and lets `move` carry the flakes; `tint` and `build` then only read that state. Flakes are
 * placed directly in the view's coordinates, so `build` needs no shift.
 */
#include "voxel/weather3d.hpp"

#include <cmath>

namespace voxel {

namespace {

struct Kind {
  int weather, count;
  double fall, drift;    // px per second; `drift`: to the east
  double length, width;  // of a streak or flake
  Tone tone;
  Colour tint;  // of the land below
  double sway;  // sideways movement of flakes, in px; 0: a streak
  double wind;
};
// `precipitationOf` turns an entry's position into the enum and `of` indexes with it, so a new
// kind needs the same place in both.
constexpr Kind KINDS[] = {
    // in the order of `Precipitation`
    {3, 480, 300, -50, 14, 1.2, {.8, .88, 1, .65}, {.8f, .83f, .92f}, 0, 1.5},
    {5, 620, 340, -70, 16, 1.2, {.78, .86, 1, .6}, {.7f, .73f, .85f}, 0, 2.4},
    {13, 800, 380, -80, 18, 1.3, {.8, .88, 1, .6}, {.66f, .7f, .82f}, 0, 2.4},
    {4, 260, 26, 6, 3.5, 3.5, {1, 1, 1, .95}, {.96f, .98f, 1.04f}, 10, 1},
    {7, 380, 22, 12, 4, 4, {.88, .86, .82, 1}, {.9f, .88f, .84f}, 8, .7},
};
const Kind& of(Precipitation falling) { return KINDS[size_t(falling)]; }

constexpr double TOP = 150;  // px above the ground

// Wraps a value into a range: for 0 to 100, 105 becomes 5 and −3 becomes 97. `fmod` keeps the
// sign, hence the correction; a size of at least 1 prevents division by zero.
double into(double value, double from, double to) {
  const double size = std::max(1., to - from), rest = std::fmod(value - from, size);
  return from + (rest < 0 ? rest + size : rest);
}

Weather3d::Flake flakeIn(const WorldRect& view, double z, Random& chance) {
  const double x = view.x1 + randomFraction(chance) * (view.x2 - view.x1), y = view.y1 + randomFraction(chance) * (view.y2 - view.y1);
  const double begin = phase(chance);
  return {{x, y, z}, begin, .85 + .3 * randomFraction(chance)};
}

}  // namespace

std::optional<Precipitation> precipitationOf(int weather) {
  const auto* found = std::ranges::find(KINDS, weather, &Kind::weather);
  return found == std::end(KINDS) ? std::nullopt : std::optional(Precipitation(found - KINDS));
}
double windOf(std::optional<Precipitation> falling) { return falling ? of(*falling).wind : .9; }

void Weather3d::reset() {
  kind.reset();
  flakes.clear();
  level_ = flash_ = 0;
}

void Weather3d::update(const AirStep& step, std::optional<Precipitation> now, Random& chance) {
  const double dt = step.seconds();
  time_ += dt;
  if (now) {
    // Another kind starts with new flakes but keeps the level, so it does not fade in from
    // nothing.
    if (kind != now) flakes.clear();
    kind = now;
    // Fading in takes 2 s, fading out 1 s. `kind` stays set until the level reaches 0, so that the
    // last flakes can still be moved and drawn.
    level_ = std::min(1., level_ + dt / 2);
  } else if ((level_ = std::max(0., level_ - dt)) == 0) {
    kind.reset();
    flakes.clear();
  }
  if (!kind) return;
  move(step, chance);
  constexpr double FLASH = .35;
  // The countdown runs only in a storm; 6 to 15 s pass between lightnings.
  if (kind == Precipitation::Storm && (nextFlash_ -= dt) <= 0) {
    flash_ = FLASH;
    nextFlash_ = 6 + 9 * randomFraction(chance);
  }
  flash_ = std::max(0., flash_ - dt);
}

void Weather3d::move(const AirStep& step, Random& chance) {
  constexpr double MARGIN = 8;
  const Kind& rule = of(*kind);
  const WorldRect& view = step.view;
  const double dt = step.seconds();
  const auto wanted = size_t(rule.count * step.budget * level_ + .5);
  // Added flakes start at any height up to `TOP`, so rain does not arrive as one sheet.
  if (flakes.size() > wanted) flakes.resize(wanted);
  while (flakes.size() < wanted) flakes.push_back(flakeIn(view, TOP * randomFraction(chance), chance));
  for (Flake& flake : flakes) {
    Vector& at = flake.at;
    at.z -= rule.fall * flake.speed * dt;
    at.x += rule.drift * dt;
    if (at.z <= 0) {
      // A landed flake starts again at 120 to 180 px; the spread keeps those that land together
      // from falling together.
      flake = flakeIn(view, TOP * (.8 + .4 * randomFraction(chance)), chance);
    } else if (at.x < view.x1 - MARGIN || at.x > view.x2 + MARGIN || at.y < view.y1 - MARGIN || at.y > view.y2 + MARGIN) {
      // The view has moved on.
      at.x = into(at.x, view.x1, view.x2);
      at.y = into(at.y, view.y1, view.y2);
    }
  }
}

std::optional<Colour> Weather3d::tint() const {
  if (!kind) return {};
  // `flash_` runs down from .35: bright for .1 s, dark for .1 s, then bright again for .07 s.
  const bool bright = flash_ > .25 || (flash_ > .08 && flash_ < .15);  // two flashes for each lightning
  const auto level = float(level_), light = bright ? 1.7f : 1.f;
  const Colour full = of(*kind).tint;
  // At level .5 a component of .7 becomes .85, and 1.445 during a flash.
  auto faded = [&](float channel) { return (1 + (channel - 1) * level) * light; };
  return Colour{faded(full.r), faded(full.g), faded(full.b)};
}

void Weather3d::build(Shape& plain) const {
  plain.clear();
  if (!kind) return;
  const Kind& rule = of(*kind);
  // Rain drifts −50 for 300 of fall, so a streak of 14 has its top about 2.3 px further east than
  // its foot.
  const double half = rule.width / 2, slant = rule.drift / rule.fall * rule.length;  // the streak points along its path
  Tone tail = rule.tone;
  if (rule.sway == 0) tail.a *= .4;
  for (const Flake& flake : flakes) {
    // The sway is added only for drawing, so it does not build up in the flake's position. Snow
    // swings 3 px to either side.
    const Vector foot = flake.at + Vector{std::sin(1.3 * time_ + flake.phase) * rule.sway * .3};
    const Vector top = foot + Vector{-slant, 0, rule.length}, aside{half};
    plain.quad(cornerAt(foot - aside, .5, .5, rule.tone), cornerAt(foot + aside, .5, .5, rule.tone), cornerAt(top + aside, .5, .5, tail),
               cornerAt(top - aside, .5, .5, tail));
  }
}

}  // namespace voxel
