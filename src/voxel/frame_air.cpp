/*
 * Gives the scene its sky, daylight, wind, clouds and particles. `settleAir` takes the places of
 * animals, smoke and falls from a height grid, and `fillAir` then moves everything on by one
 * shared `AirStep` per frame. The fill functions reuse the buffers `first` and `second`, so each
 * clears them and hands them to its layer before the next one runs. Daylight is set first and the
 * weather's tint is multiplied in later, so the order within `fillAir` decides which colours a
 * step sees.
 */
#include "gen3/field/field.hpp"
#include "gen3/field/weather.hpp"
#include "voxel/diorama.hpp"

namespace voxel {

// --- the sky

const DayNight* dayOf(Diorama& b, const gen3::MapDef* def) {
  // Null means that there is no time of day to show, and callers then use fixed values. Otherwise
  // the pointer leads into `b.air`, where a later call may overwrite the value.
  const Settings::DayNight from = b.settings.daynight;
  if (from == Settings::DayNight::Off || !b.outdoors(def)) return nullptr;
  Air& air = b.air;
  // The clock is read again after a second at the earliest, or at once when the setting changes.
  if (!air.day || air.dayFrom != from || b.now() - air.dayAt >= 1) {
    const gen3::Rtc::Time time = gen3::Rtc::calcLocalTime(b.clock);  // generation 3 uses the device's clock
    // Half past six in the evening becomes 18.5.
    air.day = DayNight::at(time.hours + time.minutes / 60.);
    air.dayAt = b.now();
    air.dayFrom = from;
  }
  return &*air.day;
}

std::string sunKeyOf(Diorama& b, const gen3::MapDef* def) {
  const DayNight* day = dayOf(b, def);
  return day ? sunKey(day->hour) : std::string(NOON);
}

// Leaves the `weather3d` setting to `precipitationOn`, so that `windOn` still follows the weather
// when its particles are switched off.
static std::optional<Precipitation> outdoorPrecipitation(Diorama& b, const gen3::MapDef* def) {
  const gen3::Field* field = gen3::Field::of(b.game);
  return field && b.outdoors(def) ? precipitationOf(field->weatherService->get()) : std::nullopt;
}
std::optional<Precipitation> precipitationOn(Diorama& b, const gen3::MapDef* def) {
  return b.settings.weather3d ? outdoorPrecipitation(b, def) : std::nullopt;
}
double windOn(Diorama& b, const gen3::MapDef* def) { return b.settings.sway && b.outdoors(def) ? windOf(outdoorPrecipitation(b, def)) : 0; }

SkyColours skyOf(Diorama& b, const gen3::MapDef* def) {
  if (!b.outdoors(def)) return {};  // indoors the background is black
  const DayNight* day = dayOf(b, def);
  return day ? SkyColours{day->skyTop, day->skyBottom} : SkyColours{{.52f, .76f, .96f}, {.86f, .93f, .99f}};
}

// --- particles and animals

void settleAir(Diorama& b, const HeightGrid& grid, const std::string& map) {
  b.air.critters.setSpots(grid);
  b.air.smoke.setStacks(grid);
  // The flag is true if the last call was for the same map; the exchange also remembers this map
  // for the next call.
  b.air.falls.setFalls(grid, std::exchange(b.air.fallsMap, map) == map);
}

// Only near the player, and within the ground's picture: further away the land fades into the sky.
static WorldRect particleArea(Diorama& b, const Frame& frame, const Camera& camera) {
  constexpr double NORTH = 320, SOUTH = 160, EDGE = 8, SOUTH_EDGE = 24;
  WorldRect seen = camera.visibleRect(40 * b.settings.heightScale, b.preset().view);
  const CapturedFrame& captured = frame.captured;
  // With the focus at y = 1000, the area reaches from 680 at most to 1160, unless the view or the
  // captured picture ends sooner.
  seen.y1 = std::max({seen.y1, frame.focus.y - NORTH, captured.corner.y + EDGE});
  seen.y2 = std::min({seen.y2, frame.focus.y + SOUTH, captured.corner.y + captured.h - SOUTH_EDGE});
  seen.x1 = std::max(seen.x1, captured.corner.x + EDGE);
  seen.x2 = std::min(seen.x2, captured.corner.x + captured.w - EDGE);
  return seen;
}

// Also runs outdoors when animals are switched off, so it checks for a cave itself. Elsewhere the
// layer is filled with nothing.
static void fillCave(Diorama& b, const Frame& frame, const AirStep& step) {
  Air& air = b.air;
  air.first.clear();
  if (b.settings.caveFx && isCave(*frame.map.def)) {
    // Particles of one cave have no meaning in another map's coordinates, so they are dropped when
    // the id changes.
    if (std::exchange(air.caveMap, frame.map.id) != frame.map.id) air.caves.reset();
    auto ground = [&](double x, double y) {
      const CellInfo cell = frame.map.cell(int(std::floor(x / CELL)), int(std::floor(y / CELL)));
      return CaveAir::Ground{b.land.floor(x, y), cell.kind == CellKind::Water};
    };
    air.caves.update(step, {frame.focus.x, frame.focus.y + 8}, ground, b.game.cosmetic());
    air.caves.build(air.first);
  }
  b.scene.fill(Layer::CaveAir, air.first);
}

static void fillCritters(Diorama& b, const AirStep& step, double night, bool wet) {
  Air& air = b.air;
  air.first.clear();
  air.second.clear();
  // While something falls, night counts as 0 and the last condition is false, whatever the hour.
  // On a dry evening with night at .5, the values are .5 and false.
  air.critters.update(step, wet ? 0 : night, !wet && night < .3, b.game.cosmetic());
  air.critters.build(step.shiftX, step.shiftY, air.first, air.second);
  b.scene.fill(Layer::Flies, air.first);
  b.scene.fill(Layer::Birds, air.second);
}

static void fillSmoke(Diorama& b, const AirStep& step, bool wet) {
  Air& air = b.air;
  air.first.clear();
  air.second.clear();
  air.smoke.update(step, wet, b.game.cosmetic());
  air.smoke.build(step.shiftX, step.shiftY, air.first, air.second);
  b.scene.fill(Layer::Chimneys, air.first);
  b.scene.fill(Layer::Puffs, air.second);
}

static void fillFalls(Diorama& b, const AirStep& step, const Colour& tint) {
  Air& air = b.air;
  air.first.clear();
  air.falls.update(step, b.game.cosmetic());
  air.falls.build(step.shiftX, step.shiftY, tint, air.first);
  b.scene.fill(Layer::FallSpray, air.first);
}

// Cloud shadows drift with the wind; at night the moon casts fainter ones.
static void driftClouds(Diorama& b, double night, SceneFrame& scene) {
  constexpr double AROUND = 4096;
  Air& air = b.air;
  // This does not run indoors or in rain, so much time may have passed since the last call. The
  // limit keeps the clouds from leaping ahead afterwards.
  const double dt = std::clamp(b.now() - air.cloudsAt, 0., AirStep::LONGEST), speed = 7 * air.wind.value_or(.9);
  air.cloudsAt = b.now();
  // Adding `AROUND` before the remainder keeps the position from 0 up to 4096: from 1, a step of 3
  // leads to 4094 and not to -2.
  auto drift = [&](double& at, double px) { at = std::fmod(at - px * dt + AROUND, AROUND); };
  drift(air.cloudX, speed);
  drift(air.cloudY, .35 * speed);
  auto lit = [](float tint) { return std::min(1.f, .55f + .5f * tint); };
  // The last value, the shadows' strength, goes from .2 by day to .12 at full night, with .16
  // halfway.
  scene.clouds = {float(air.cloudX), float(air.cloudY), 560, float(.2 * (1 - night) + .12 * night)};
  scene.sky.clouds = float(1 - night);
  // Stars begin to show when night passes .4; at .7 they have half their strength.
  scene.sky.stars = float(std::max(0., (night - .4) / .6));
  scene.sky.drift = float(air.skyDrift += speed * dt);  // accumulated, so that clouds do not jump when the wind changes
  scene.sky.cloud = {lit(scene.tint.r), lit(scene.tint.g), lit(scene.tint.b)};
}

static Colour times(const Colour& a, const Colour& b) { return {a.r * b.r, a.g * b.g, a.b * b.b}; }

void fillAir(Diorama& b, const Frame& frame, SceneFrame& scene) {
  constexpr Layer ALL[] = {Layer::Chimneys, Layer::Puffs, Layer::Birds, Layer::Flies, Layer::CaveAir, Layer::FallSpray};
  // Several fills below depend on settings and place. Without this, a skipped layer would keep the
  // particles of an earlier frame.
  for (const Layer layer : ALL) b.scene.fill(layer, {});
  const Settings& chosen = b.settings;
  const gen3::MapDef* def = frame.map.def.get();
  const DayNight* day = dayOf(b, def);
  const SkyColours sky = skyOf(b, def);
  const bool outdoors = b.outdoors(def);
  const auto falling = precipitationOn(b, def);
  const double night = day ? day->night() : 0;
  // The scene's camera must be set by now, because the particle area is worked out from it.
  const AirStep step{.dt = b.frameState.elapsed,
                     .view = particleArea(b, frame, scene.camera),
                     .shiftX = double(b.land.shiftX),
                     .shiftY = double(b.land.shiftY),
                     .budget = b.preset().minimal ? .5 : 1,
                     .wind = b.air.wind.value_or(windOn(b, def))};
  scene.sky.top = sky.top;
  scene.sky.bottom = sky.bottom;
  if (day) {
    scene.tint = day->tint;
    scene.desat = day->desat;
  }
  scene.night = chosen.nightlights ? float(night) : 0;

  if (!outdoors) b.air.weather.reset();  // rain must not go on indoors
  // Runs without precipitation too, since `falling` may be empty; the weather layer is then filled
  // with whatever is left.
  b.air.weather.update(step, falling, b.game.cosmetic());
  b.air.first.clear();
  b.air.weather.build(b.air.first);
  b.scene.fill(Layer::Weather, b.air.first);
  if (chosen.smoke && outdoors) fillSmoke(b, step, falling.has_value());
  if (chosen.critters && outdoors)
    fillCritters(b, step, night, falling.has_value());
  else
    fillCave(b, frame, step);
  // The spray gets the daylight's tint only, as the weather's is multiplied in afterwards.
  if (chosen.falls && b.air.falls.isActive()) fillFalls(b, step, scene.tint);

  if (const auto tint = b.air.weather.tint()) {
    for (Colour* colour : {&scene.tint, &scene.sky.top, &scene.sky.bottom}) *colour = times(*colour, *tint);
  }
  // Must follow the weather's tint, so that distant land fades into the sky's final lower colour.
  scene.fog.colour = scene.sky.bottom;
  if (chosen.clouds && outdoors && !falling) driftClouds(b, night, scene);

  const double goal = windOn(b, def);
  // The first frame takes the goal as it is. Later ones close a fiftieth of the gap: from 1
  // towards 2, the wind goes to 1.02 and then 1.0396. The particles and clouds above have used the
  // value from before this step.
  double& wind = b.air.wind ? *b.air.wind : b.air.wind.emplace(goal);
  wind += .02 * (goal - wind);
  scene.wind = float(wind);
}

}  // namespace voxel
