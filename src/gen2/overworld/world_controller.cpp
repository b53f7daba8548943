/*
 * Keeps the state of the map the player is on and drives it by two clocks. `tickFrameClocks` runs
 * the script machine, shakes, fades and the time of day, while `step` moves scripted actors, then
 * wanderers, then the player. Both leave things under way that `busy` reads, and while it is true
 * the player cannot begin anything new. `load` fills the state from the save before it enters the
 * map, and `snapshot` writes it back in the same form. Effects that others wait for hold a
 * callback, which is taken out of its field before it is called, so that it can start the next
 * effect.
 */
#include "gen2/overworld/world_controller.hpp"

#include <cmath>

#include "base/logger.hpp"
#include "gen2/creatures/kivrus.hpp"
#include "gen2/overworld/map_view.hpp"
#include "gen2/scripts/contest.hpp"
#include "gen2/session/clock.hpp"
#include "gen2/session/nests.hpp"
#include "render/gen2_palettes.hpp"
#include "render/renderer.hpp"
#include "render/theme.hpp"
#include "sound/music.hpp"

namespace gen2 {

static constexpr int FADE_STEPS = 16, SIGN_FRAMES = 60 + 2 * 8;

WorldController::WorldController(Game& owner) : World(owner) {
  player = make<Actor>();
  camera = make<Camera>();
  vm = make<ScriptMachine>(*this);
}
WorldController::~WorldController() = default;

Ref<World> makeWorld(Game& game) { return make<WorldController>(game); }

// --- loading and saving

static Ref<Table> copied(const Value& from) { return from.isTable() ? deepCopy(from).table() : table(); }

// On failure the reason is left in `game.status`. Without a saved position the place comes from
// the start entry of the field data.
bool WorldController::load() {
  const Table& save = *game.save;
  const Value start = game.data->get("gen2Field")["start"];
  Value place = save.get("position");
  if (!place.isTable()) place = start;
  const Table* maps = game.data->get("gen2Maps").table();
  if (!maps || maps->size() == 0) {
    game.status = "No map data.";
    return false;
  }
  std::string id(place["map"].text());
  if (id.empty()) id = std::string((*maps->begin()).key.text());
  if (!maps->get(std::string_view(id)).isTable()) {
    game.status = game.strings("Map %s is missing.", id);
    return false;
  }

  // The game plays on copies, so changes to these tables reach the save only through `snapshot`.
  events = copied(save.get("events"));
  mapScenes = copied(save.get("mapScenes"));
  variableSprites = copied(save.get("variableSprites"));
  // No saved events means a new game, which begins with the events and sprites from the data.
  if (!save.get("events").isTable()) {
    const Value initial = game.data->get("gen2InitialEvents");
    if (const Table* set = initial["events"].table())
      for (size_t i = 1; i <= set->length(); ++i) events->set(set->get(double(i)), true);
    // The list counts from 1 but the slots from 0, so the first sprite goes into slot 0.
    if (const Table* sprites = initial["variableSprites"].table())
      for (size_t i = 1; i <= sprites->length(); ++i) variableSprites->set(int(i) - 1, sprites->get(double(i)));
  }
  // Saved masks are numbered by an object's place in its map's list, so they mean something only
  // for the map they were saved on. They are turned into keys here, and `snapshot` turns them
  // back.
  if (Value masks = save.get("mapObjectMasks"); masks["map"] == id) {
    const Table* rows = maps->get(std::string_view(id))["objects"].table();
    for (size_t i = 1; rows && i <= rows->length(); ++i)
      if (const Table* row = rows->get(double(i)).table(); row && !masks["masks"][int(i)].isNone())
        objectMasks->set(objectMaskKey(*row, int(i)), masks["masks"][int(i)]);
  }
  playerState = save.get("playerState").text("walk");
  backupWarp = save.get("backupWarp");
  flashUsed = save.get("flashUsed").truthy();
  vm->restoreMem(save.get("scriptMem"));
  if (!game.save->get("lastHeal").isTable() && start["lastHeal"].isTable()) game.save->set("lastHeal", deepCopy(start["lastHeal"]));
  // Without graphics there is no view, so code that uses `view_` has to test it first.
  if (game.renderer && game.renderer->graphics) view_ = std::make_unique<MapView>(*this);
  if (!enterMap(id, {place["x"].whole(), place["y"].whole()}, place["facing"].text("down"), true)) {
    game.status = game.strings("Map %s is missing.", id);
    return false;
  }
  return true;
}

void WorldController::release() {
  vm->stop();
  walks_.clear();
  // Waiting callbacks are dropped here, not called: what they would continue is being taken down
  // as well.
  fade_.done = shakeDone_ = bubble_.done = nullptr;
  leader_ = follower_ = nullptr;
  view_ = nullptr;
}

void WorldController::snapshot(Table& save) const {
  save.set("position", table({{"map", map->id}, {"x", player->cellX}, {"y", player->cellY}, {"facing", player->facing}}));
  save.child("player").set("map", map->id);
  save.set("events", copied(events));
  auto masks = table();
  if (const Table* rows = map->def->get("objects").table())
    for (size_t i = 1; i <= rows->length(); ++i)
      if (const Table* row = rows->get(double(i)).table()) masks->set(double(i), objectMasks->get(objectMaskKey(*row, int(i))));
  const Value before = save.get("mapObjectMasks");
  // The `raw` part is carried over only if the earlier masks belong to this same map.
  save.set("mapObjectMasks", table({{"map", map->id}, {"masks", masks}, {"raw", before["map"] == map->id ? before["raw"] : Value()}}));
  save.set("mapScenes", copied(mapScenes));
  save.set("playerState", playerState);
  save.set("scriptMem", vm->serializeMem());
  save.set("variableSprites", copied(variableSprites));
  save.set("backupWarp", backupWarp);
  save.set("flashUsed", flashUsed ? Value(true) : Value());
}

// --- time

bool WorldController::busy() const {
  // A fade counts only while somebody waits for its end; one without a callback lets the player
  // walk on.
  return travelling_ || trainerApproaches_ || vm->running() || !walks_.empty() || bubble_.left > 0 || shakeLeft_ > 0 || fade_.done ||
         hopLeft_ > 0;
}

bool WorldController::acceptsMenuInput() const {
  const auto isPassive = [](const auto& screen) { return screen->isPassive; };  // a mod's picture may also lie over an open menu
  return map && std::ranges::all_of(game.stack->states, isPassive) && !busy() && !player->moving && forcedDirection_.empty();
}

void WorldController::sound(std::string_view name) const { render::Theme::of(game).play(name); }

std::string_view WorldController::daytime() const {
  return render::Palettes::daytimeFor(Value(map->def), Clock::now(game).hour, flashUsed);
}

// Effects that are counted in frames continue under any screen.
void WorldController::tickFrameClocks() {
  vm->step();
  if (poisonFlashLeft_ > 0) --poisonFlashLeft_;
  // The counter is already 0 when the callback runs, so a new shake begun by it is not disturbed.
  if (shakeLeft_ > 0 && --shakeLeft_ == 0)
    if (auto done = std::exchange(shakeDone_, nullptr)) done();
  if (fade_.by != 0) {
    fade_.level = std::clamp(fade_.level + fade_.by, 0.0, 1.0);
    if (fade_.level <= 0 || fade_.level >= 1) {
      // Cleared before the callback, which may begin the opposite fade and set a new direction.
      fade_.by = 0;
      if (auto done = std::exchange(fade_.done, nullptr)) done();
    }
  }
  Contest::tick(*game.save);
  const Clock::Now now = Clock::now(game);
  // The minute of the week: day 2 at 13:05 is (2 * 24 + 13) * 60 + 5 = 3665. `minute_` begins at
  // -1, so the first check always counts as a change and sets the daylight.
  if (const int minute = (now.day * 24 + now.hour) * 60 + now.minute; minute != std::exchange(minute_, minute)) {
    phoneMayRing_ = true;
    if (int days = Clock::newDays(game); days > 0) Kivrus::days(*game.save, days);
    if (view_) view_->updateDaytime();
  }
}

void WorldController::step() {
  if (bubble_.left > 0 && --bubble_.left == 0) {
    bubble_.over = nullptr;
    if (auto done = std::exchange(bubble_.done, nullptr)) done();
  }
  moveScripted();
  wander();
  if (player->moving) {
    const bool scripted = std::any_of(walks_.begin(), walks_.end(), [&](const Walk& walk) { return walk.actor == player; });
    // `moveScripted` has already advanced the player. Returning here avoids a second advance, and
    // `afterStep` does not run for steps made by a script.
    if (scripted) return;
    if (hopLeft_ > 0) --hopLeft_;
    if (player->advance()) afterStep();
    return;
  }
  steering_.tick();
  if (busy()) return;
  if (Contest::over(*game.save, map->id)) {
    const std::string end(game.save->get("contest")["over"].text());
    // If the closing script cannot start, the contest is cleared; otherwise this branch would
    // return in each step and the player could never walk again.
    if (!vm->start(end)) game.save->set("contest", {});
    return;
  }
  walkByButtons();
}

// --- screen effects of scripts

void WorldController::fade(bool out, bool white, Done done) {
  // A new fade replaces the old one, so whoever waits for the old one is let go first.
  if (auto waiting = std::exchange(fade_.done, nullptr)) waiting();
  // There is nothing to fade if the screen is already there, so the callback runs at once.
  if (fade_.level == (out ? 1 : 0)) {
    if (done) done();
    return;
  }
  fade_.white = white;
  fade_.by = (out ? 1.0 : -1.0) / FADE_STEPS;
  fade_.done = std::move(done);
}

void WorldController::shake(int steps, Done done) {
  // The callback is called when the counter drops to 0, which a shake of no steps would never do.
  if (steps <= 0) {
    if (done) done();
    return;
  }
  shakeLeft_ = steps;
  shakeDone_ = std::move(done);
}

void WorldController::draw() {
  if (view_ && map) view_->draw();
}

void WorldController::dropBakes() {
  if (view_) view_->recolor();
}

// --- the name of the place

std::string WorldController::landmarkName() const {
  if (!map) return "";
  const Value id = Nests::landmarkId(game.data, map->def->get("landmark"));
  return std::string(game.data->get("gen2Landmarks")["landmarks"][id.text()]["name"].text());
}

// The sign appears in a new place, but not for each of its buildings.
void WorldController::tickMapNameSign() {
  if (signLeft_ > 0) --signLeft_;
  std::string here = landmarkName();
  if (here == sign_ || travelling_) return;
  // The first place after loading is only remembered, not announced.
  const bool first = sign_.empty();
  sign_ = std::move(here);
  // `sign_` has changed even if no sign is shown, so a place first entered indoors is not
  // announced on stepping outside.
  if (!first && !sign_.empty() && map->def->get("environment") != "INDOOR") signLeft_ = SIGN_FRAMES;
}

void WorldController::restoreMapMusic() { playSong(); }

}  // namespace gen2
