/*
 * Passes the map's weather to one of two engines, picked by the game's profile at each call, and
 * keeps the requested id in the session. A request either waits as pending while a script runs or
 * goes through `apply`, which chooses between a sudden and a gradual change by how much the fade
 * covers. Each update first follows the fade, which can start a pending weather as the picture
 * clears, and then steps the engine unless the weather is suspended. Both engines exist whatever
 * the profile is.
 */
#include "gen3/field/weather.hpp"

#include "gen3/field/battle_bridge.hpp"
#include "gen3/field/dunmere_weather_view.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/weather_light.hpp"
#include "gen3/session/dataset.hpp"
#include "gen3/video/fade.hpp"
#include "render/renderer.hpp"

namespace gen3 {

// The picture holds on to the engine, so `engine_` has to be declared before `picture_` in the
// class.
Weather::Weather(Field& field)
    : field_(field),
      engine_(std::make_unique<DunmereWeather>(field.game)),
      picture_(std::make_unique<DunmereWeatherView>(*engine_, coverWorldRect)),
      light_(std::make_unique<LightWeather>(field.game)) {}
// Defined here because the header only declares the engine types, and `unique_ptr` needs them
// complete to delete them.
Weather::~Weather() = default;

DunmereWeather* Weather::dunmereEngine() const { return field_.game.profile().dunmere() ? engine_.get() : nullptr; }

// Can differ from `getSaved`: the session may hold a cycle such as `ROUTE_CYCLE_A` while this
// gives the weather chosen from it, for example `RAIN`.
int Weather::get() const {
  if (DunmereWeather* engine = dunmereEngine()) return engine->getCurrentWeather();
  return light_->weather();
}

int Weather::getSaved() const { return field_.game.session ? field_.game.session->weather : NONE; }

// --- changes

// Turns weathers that only choose another one (by the day, or in turns) into that one.
int Weather::resolve(int id) {
  static constexpr int CYCLES[][4] = {{SUNNY, RAIN, SUNNY_CLOUDS, RAIN_THUNDERSTORM}, {SUNNY_CLOUDS, SUNNY, RAIN, SUNNY}};
  DunmereWeather* engine = dunmereEngine();
  // Calling this is not a mere lookup: it stops or starts the alternation of the abnormal weather
  // on the engine.
  if (engine && id != ABNORMAL) engine->stopAbnormal();
  if (id == ABNORMAL) return engine ? engine->startAbnormal() : int(DOWNPOUR);
  if (id != ROUTE_CYCLE_A && id != ROUTE_CYCLE_B) return id;
  // The lowest two bits of the day pick the column: on day 5, 5 & 3 = 1, so `ROUTE_CYCLE_A` gives
  // `RAIN`.
  return CYCLES[id - ROUTE_CYCLE_A][Rtc::calcLocalTime(field_.game.services.clock).days & 3];
}

void Weather::setWeather(int id) {
  // The id is stored unresolved, so that a cycle is chosen anew whenever it is applied again.
  if (field_.game.session) field_.game.session->weather = id;
  pending_ = field_.scriptRunning();  // a script applies it when it wants the change to show
  if (!pending_) apply(id);
}

float Weather::fadeCover() const { return field_.game.fade ? field_.game.fade->cover().a : 0; }

void Weather::apply(int id) {
  const DunmereWeather* engine = dunmereEngine();
  if (fadeCover() >= 1 || (engine && !engine->state.initialized))  // the change would not be visible
    setCurrentAndNextWeather(id);
  else
    setNextWeather(id);
}

void Weather::setNextWeather(int id) {
  pending_ = false;
  if (field_.game.session) field_.game.session->weather = id;
  id = resolve(id);
  DunmereWeather* engine = dunmereEngine();
  const int next = engine ? engine->state.nextWeather : light_->weather();
  // Compares with the weather being headed for, not the one still showing. An engine that has not
  // started needs the call even if the id is the same.
  if (id == next && (!engine || engine->state.started)) return;
  if (engine)
    engine->setNextWeather(id);
  else
    light_->setWeather(id);
}

void Weather::setCurrentAndNextWeather(int id) {
  pending_ = false;
  if (field_.game.session) field_.game.session->weather = id;
  DunmereWeather* engine = dunmereEngine();
  // Comes before `resolve`, which may start the abnormal weather on this same engine.
  if (engine) engine->restart();  // drops the old weather without its finish
  id = resolve(id);
  if (engine)
    engine->setCurrentAndNextWeather(id);
  else
    light_->setWeather(id);
}

// Converts the clouds' positions into the new map's coordinates.
void Weather::crossEdge(std::string_view left) {
  // Expects `world` to be laid out around the new map already. If the previous map is not placed
  // there, the clouds stay as they are.
  DunmereWeather* engine = dunmereEngine();
  const auto map = std::ranges::find(*field_.game.map.world, left, &MapState::Placed::id);
  if (!engine || map == field_.game.map.world->end()) return;
  for (CloudSprite& cloud : engine->state.cloudSprites) {
    // The previous map's offset is in cells: with `ox` = -20, each cloud moves 20 cells' worth of
    // pixels to the left.
    cloud.worldX += map->ox * CELL;
    cloud.worldY += map->oy * CELL;
  }
}

void Weather::readyForInit() {
  if (pending_) setCurrentAndNextWeather(getSaved());
  DunmereWeather* engine = dunmereEngine();
  if (engine && !engine->state.initialized) engine->readyForInit();
}

void Weather::fadingOut() { engine_->holdColors(true); }
void Weather::fadeEnded() { engine_->holdColors(false); }

// Whether a fade darkens or brightens follows from how its cover changed since the last step.
void Weather::followFade() {
  // An unchanged cover keeps the last direction, so a fade that holds still does not flip it: .4
  // to .6 darkens, .6 to .6 still counts as darkening, .6 to .5 brightens.
  const float before = std::exchange(cover_, fadeCover());
  if (!field_.game.fade || !field_.game.fade->isActive())
    darkening_ = false;
  else if (cover_ != before)
    darkening_ = cover_ > before;
  if (darkening_)
    fadingOut();
  else
    fadeEnded();
  // At full cover nothing is started yet; that waits for the first step at which the picture shows
  // again.
  if (cover_ >= 1) return;
  const WeatherState& state = engine_->state;
  const bool waits = state.started && !state.initialized && !state.readyForInit;
  // A pending weather needs full cover at the previous step, for example 1 and now .9, so the
  // sudden change is not seen.
  if (waits || (pending_ && before >= 1)) readyForInit();
}

bool Weather::isSuspended() const {
  const Game& game = field_.game;
  if (field_.battles->isActive()) return true;
  if (game.stack) {
    const size_t base = game.stack->visibleBase();
    if (base < game.stack->states.size() && game.stack->states[base]->isOpaque) return true;
  }
  // Indoors the weather stops only if none is saved; a map with its own weather keeps it.
  return game.map.def && Dataset::isIndoorMapType(game.map.def->mapType) && getSaved() == NONE;
}

// --- updating and drawing

void Weather::update() {
  // Runs even while suspended, so that the cover's history stays current and a pending weather is
  // not missed.
  followFade();
  const bool waited = std::exchange(suspended_, isSuspended());
  if (suspended_) return;
  DunmereWeather* engine = dunmereEngine();
  if (!engine) return light_->update();
  // True only at the first step after a suspension.
  if (waited) engine->resumeRainSound();
  engine->update();
}

void Weather::drawBelow(host::Graphics& graphics, float camX, float camY, int w, int h) {
  if (dunmereEngine() && !isSuspended()) picture_->drawBelow(graphics, camX, camY, w, h);
}

void Weather::draw(render::Renderer* renderer, host::Graphics& graphics, float camX, float camY, int w, int h) {
  if (isSuspended()) return;
  if (!dunmereEngine()) return light_->draw(graphics, w, h);
  picture_->draw(graphics, camX, camY, w, h, [&](const Ref<host::Canvas>& target, const Ref<host::Canvas>& spare) {
    // Without a renderer the exchange reports false.
    return renderer && renderer->exchangeWorldCanvas(target, spare);
  });
}

void Weather::invalidate() {
  picture_->invalidate();
  light_->invalidate();
}

bool Weather::maskActive() const { return picture_->maskActive(); }
int Weather::actorMaskCode(std::optional<int> paletteSlot) { return picture_->actorMaskCode(paletteSlot); }
void Weather::writeActorMask(host::Graphics& graphics, int code, FunctionRef<void()> draw) {
  picture_->writeActorMask(graphics, code, draw);
}

}  // namespace gen3
