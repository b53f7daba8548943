// Places the people of the flat map on the landscape, lit like the ground there.
#include "voxel/diorama.hpp"
#include "voxel/lighting.hpp"

namespace voxel {

constexpr Colour SHADE{.58f, .62f, .76f};  // the light in full shadow outdoors

// The player in mid-jump over a ledge: the flat map draws a jump as a shift up, which would mean further north here.
static const Figure* findJumpingPlayer(std::span<const Figure> people, const Vector& focus, double ground) {
  constexpr double HIGHEST = 28;
  const Figure* lowest = nullptr;
  for (const Figure& one : people) {
    if (std::abs(one.x - focus.x) > 1) continue;
    const double lift = ground - one.y;
    if (std::abs(lift) <= .5) return nullptr;  // not jumping
    if (lift > .5 && lift <= HIGHEST && (!lowest || one.y > lowest->y)) lowest = &one;
  }
  return lowest;
}

static Colour lightOn(const Diorama& b, const Figure& one) {
  const LightAt light = lightAt(b.land.grid.get(), one.x - b.land.shiftX, one.y - 2 - b.land.shiftY);
  const float clear = .5f + .5f * light.ao;  // keeps people visible in dark corners
  auto lit = [&](float shade) { return (shade + (1 - shade) * light.sun) * clear; };
  return {lit(SHADE.r), lit(SHADE.g), lit(SHADE.b)};
}

std::vector<Figure> placePeople(Diorama& b, Frame& frame) {
  const Land& land = b.land;
  const double ground = frame.focus.y + CELL / 2. - Capture::FOOT_INSET;
  const Figure* hopper = findJumpingPlayer(frame.captured.people, frame.focus, ground);
  const std::optional<int> dark = b.darkness();
  const bool outdoors = b.outdoors(frame.map.def.get());
  auto cell = [](double px) { return int(std::floor(px / CELL)); };

  std::vector<Figure> shown;
  for (const Figure& seen : frame.captured.people) {
    Figure one = seen;
    double lift = 0;
    if (&seen == hopper) {
      lift = ground - one.y;
      one.y = ground;
    }
    if (frame.map.cell(cell(one.x), cell(one.y)).kind == CellKind::Ledge) one.y = (cell(one.y) + 1) * CELL + .5;  // before its edge
    if (dark && std::hypot(one.x - frame.focus.x, one.y - 8 - frame.focus.y) > *dark) continue;
    if (land.built && (cell(one.y) <= land.built->cells.y0 || cell(one.y) >= land.built->cells.y1)) continue;  // outside there is only sky
    if (outdoors && land.inside(one.x, one.y)) continue;                                                       // inside a building
    one.ground = land.floor(one.x, one.y);
    one.z = *one.ground + lift;
    if (b.settings.sunShadows) one.light = lightOn(b, one);
    shown.push_back(one);
  }
  return shown;
}

// Tall grass bends away from people, and swings back behind them.
void partGrass(Diorama& b, Frame& frame, std::span<const Figure> people) {
  constexpr double LASTS = .7, APART = 6;  // seconds; px between two points of a trail
  constexpr size_t MOST = 12, TRAIL = 16, RECENT = 7;
  if (!b.settings.sway || !b.outdoors(frame.map.def.get())) return;
  std::vector<Framing::Trail>& trail = b.framing.trail;
  const double now = b.now();
  for (const Figure& one : people) {
    const double x = one.x - b.land.shiftX, y = one.y - 2 - b.land.shiftY;
    if (one.effect || frame.map.cell(int(std::floor(one.x / CELL)), int(std::floor((one.y - 2) / CELL))).kind != CellKind::Grass) continue;
    if (frame.parters.size() < MOST) frame.parters.push_back({float(x), float(y), 13, 1});
    const std::span<Framing::Trail> recent = std::span(trail).last(std::min(RECENT, trail.size()));
    if (std::ranges::none_of(recent, [&](const auto& p) { return std::abs(p.x - x) + std::abs(p.y - y) < APART; }))
      trail.push_back({x, y, now});
  }
  std::erase_if(trail, [&](const auto& p) { return now - p.at < 0 || now - p.at > LASTS; });
  if (trail.size() > TRAIL) trail.erase(trail.begin(), trail.end() - TRAIL);
  for (auto p = trail.rbegin(); p != trail.rend() && frame.parters.size() < MOST; ++p) {
    const double age = now - p->at, left = 1 - age / LASTS, weight = left * left * (1 + .25 * std::sin(18 * age));
    frame.parters.push_back({float(p->x), float(p->y), 10, float(.8 * weight)});
  }
}

void setPeople(Diorama& b, const Frame& frame, std::span<const Figure> people) {
  static constexpr double BREATHS[] = {0, .022, .04};
  b.scene.setActors(people,
                    {.depth = b.settings.solid, .breath = BREATHS[int(b.settings.breath)], .blink = b.settings.blink, .now = b.now()});
  const CapturedFrame& captured = frame.captured;
  b.scene.setBackdrop({double(captured.corner.x), double(captured.corner.y), double(captured.corner.x + captured.w),
                       double(captured.corner.y + captured.h)});
}

}  // namespace voxel
