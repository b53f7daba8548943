// A warp runs as a fiber in a task of the field, so that it can wait for doors, steps and fades. It takes the same steps with pictures and
// without.
#include "gen3/field/warp.hpp"

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen3/audio/audio.hpp"
#include "gen3/creatures/field_moves.hpp"
#include "gen3/field/bike.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/doors.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_effects.hpp"
#include "gen3/field/fixture_animations.hpp"
#include "gen3/field/map.hpp"
#include "gen3/field/player.hpp"
#include "gen3/scripts/space.hpp"

namespace gen3 {

// `clear` removes this lock by its name, while `unlockUnlessScriptRuns` releases the field's
// unnamed one.
static constexpr std::string_view WARP_LOCK = "warp";

// --- the flow

void Warp::begin(std::function<void()> body) {
  field_.lock(WARP_LOCK);
  flow_ = std::make_shared<Fiber>(std::move(body));
  // The task keeps its own reference to the fiber. If the body itself causes a call of `clear`,
  // the fiber is not destroyed while it runs.
  field_.addFrameTask([this, flow = flow_] {
    if (flow != flow_) return true;  // `clear` has ended this warp
    const Result<bool> goes = guard([&] { return flow->resume(); });
    // Checked again because resuming may have ended this warp or begun another, and this task must
    // not finish that one.
    if (flow != flow_) return true;
    if (goes && *goes) return false;
    if (!goes) Logger::error("[game3/warp] the way to another map failed: %s", goes.error());
    // A failure may come while the picture is covered, and nothing else would uncover it.
    if (!goes && field_.game.fade) field_.game.fade->clear();
    finish();
    return true;
  });
}

// If a map was loaded, its own scripts release the player. Otherwise that is done here.
void Warp::finish() {
  clear();
  unlockUnlessScriptRuns();
}

void Warp::unlockUnlessScriptRuns() {
  // A script that waits for the next frame counts as well, though it is not running yet.
  const Game& game = field_.game;
  if (!(game.space && game.space->pendingOnFrame) && !field_.scriptRunning()) field_.unlock();
}

// May be called at any time and does nothing without a warp. A warp can be cut off at any pause,
// so everything its scenes change on the avatar and the field is put back here.
void Warp::clear() {
  if (!flow_) return;
  flow_ = nullptr;
  if (std::exchange(escalator_, false)) field_.fixtures->stopEscalator();
  field_.fallWarp = false;
  PlayerState& avatar = *field_.game.player;
  avatar.spriteXOffset = avatar.spriteYOffset = 0;
  avatar.visible = true;
  field_.locks()->erase(std::string(WARP_LOCK));
}

// Waits at most ten seconds, so that no warp can lock the player for ever.
void Warp::until(FunctionRef<bool()> met) {
  // Tests before it pauses, so a condition already met costs no step. After 600 steps the caller
  // goes on as if it were met.
  for (int steps = 600; steps > 0 && !met(); --steps) Fiber::pause();
}

void Warp::pause(int steps) {
  while (steps-- > 0) Fiber::pause();
}

bool Warp::exists(std::string_view map) {
  if (field_.map->ensureMidLayout(map)) return true;
  Logger::warn("[game3/warp] a way leads to %s, which does not exist", map.empty() ? "nowhere" : map);
  // Releases a player who was locked for this way, unless a warp or a script still needs the lock.
  if (!isBusy() && !field_.scriptRunning()) field_.unlock();
  return false;
}

// Stores the warp that was used and, on leaving the open air, the cell to which an escape leads back.
void Warp::depart(const Journey& journey, std::optional<Cell> from) {
  // Must run before the new map is loaded, since it reads the map and the cell that are being
  // left.
  Game& game = field_.game;
  Gen3Session& session = field_.session();
  const MapDef* here = game.map.def.get();
  const PlayerState& avatar = *game.player;
  field_.bike->stop();
  field_.collision->noteDynamicWarpEntry(journey.map, journey.x, journey.y, from);
  if (game.audio) game.audio->tryFadeOutOldMapMusic(journey.map, journey.x, journey.y);
  if (journey.way != WarpKind::Door) play(field_.doors->getSoundForWarp(game.map.current, 0, 0, false).effect);

  int warpId = 0;
  if (from && here && here->warps)
    for (const auto& [place, warp] : *here->warps)
      if (warp["x"] == from->x && warp["y"] == from->y) warpId = place.whole() - 1;
  session.lastUsedWarp = table({{"map", game.map.current}, {"warpId", warpId}});

  const Ref<MapDef> there = field_.map->defOf(journey.map);
  // Only a way from an outdoor map to one that is not replaces the escape point. Going deeper,
  // from cave to cave, keeps the entrance by which the player came in.
  if (!here || !FieldMoves::isOutdoors(here->mapType) || FieldMoves::isOutdoors(there->mapType)) return;
  const bool on = from && *from == Cell{avatar.cellX, avatar.cellY};  // an escape leads to the cell in front of the entrance
  const bool came = on && field_.collision->inBounds(avatar.prevCellX, avatar.prevCellY);  // not on another map
  // With an entrance at (10, 5) entered from (10, 6), the player stands on it and (10, 6) is
  // stored, so an escape does not put him back on the warp. If he stands elsewhere, or came from
  // outside this map's bounds, his own cell is used.
  const Cell before = came ? Cell{avatar.prevCellX, avatar.prevCellY} : Cell{avatar.cellX, avatar.cellY};
  session.escapeWarp = table({{"map", game.map.current}, {"x", before.x}, {"y", before.y}});
}

bool Warp::land(const Journey& journey) {
  if (!field_.map->load(journey.map, {.x = journey.x, .y = journey.y, .facing = journey.facing, .depth1Connections = true})) return false;
  field_.player->syncSavePosition();
  return true;
}

void Warp::request(std::string_view map, int x, int y, std::string_view facing, const WarpOptions& options) {
  if (isBusy() || !exists(map)) return;
  const Cell from{options.doorX, options.doorY};
  const Journey journey{std::string(map), x, y, std::string(facing), warpKindFor(options), from, options.fade};
  // The door's cell is passed on only if a warp lies there; otherwise `depart` gets no cell.
  const bool known = !field_.collision->warpAt(from.x, from.y).isNone();
  depart(journey, known ? std::optional(from) : std::nullopt);
  // The body runs after this call has returned, so it holds a copy of the journey.
  begin([this, journey] {
    playDeparture(journey);
    if (journey.fade) fadeOut(journey.map);
    // If the map does not load, the player is shown and the picture uncovered where he was.
    if (land(journey)) return playArrival(journey, journey.way);
    field_.game.player->visible = true;
    fadeIn();
  });
}

bool Warp::startTeleport(std::string_view map, int x, int y, Cell from) {
  if (isBusy() || !exists(map)) return false;
  const Journey journey{.map = std::string(map), .x = x, .y = y, .facing = "down", .from = from};
  depart(journey, from);
  begin([this, journey] {
    spin(true);
    fadeOut(journey.map);
    land(journey);
    // Hidden while the picture fades in, before the arrival spin. `clear` shows the player at the
    // latest.
    field_.game.player->visible = false;
    fadeIn();
    spin(false);
  });
  return true;
}

bool Warp::startFall(std::string_view map, int x, int y, Cell from) {
  if (isBusy() || !exists(map)) return false;
  const Journey journey{.map = std::string(map), .x = x, .y = y, .facing = field_.game.player->facing, .from = from};
  depart(journey, from);
  begin([this, journey] {
    constexpr int SINKS = 8, ABOVE = 96;  // px above the cell, which is out of sight
    PlayerState& avatar = *field_.game.player;
    // Sinks by 2 px a step, 16 px in all, before the player disappears.
    for (int step = 1; step <= SINKS; ++step) {
      avatar.spriteYOffset = step * 2;
      Fiber::pause();
    }
    avatar.visible = false;
    fadeOut(journey.map);
    land(journey);
    // Set only between the landing and the end of the shake. `clear` resets it too, in case the
    // fall is cut off.
    field_.fallWarp = true;
    avatar.visible = false;
    fadeIn();
    avatar.visible = true;
    // Each step falls 1 px further than the one before: the heights are 96, 95, 93, 90 and so on
    // down to 5. That takes 14 steps, and the line after the loop puts the player exactly on the
    // cell.
    for (int height = ABOVE, speed = 1; height > 0; height -= speed++) {
      avatar.spriteYOffset = -height;
      Fiber::pause();
    }
    avatar.spriteYOffset = 0;
    play("SE_BANG");
    field_.effects->startLandingShake();
    pause(16);
    field_.fallWarp = false;
  });
  return true;
}

// Takes no `depart`, so the last used warp and the escape point stay as they are. `done` stands in
// for `land`: it runs under the covered picture and has to bring the player to the new place.
void Warp::startEscapeRope(std::string_view map, int x, int y, Arrival done) {
  if (isBusy() || !exists(map)) return;
  begin([this, map = std::string(map), x, y, done = std::move(done)] {
    spin(true);
    fadeOut(map);
    done(map, x, y);
    field_.game.player->visible = false;
    fadeIn();
    spin(false);
  });
}

void Warp::startDive(std::string_view map, int x, int y) {
  if (isBusy() || !exists(map)) return;
  const Journey journey{.map = std::string(map), .x = x, .y = y, .facing = field_.game.player->facing};
  // A dive uses no warp cell, so none is given, and the stored id is 0.
  depart(journey, {});
  begin([this, journey] {
    fadeOut(journey.map);
    land(journey);
    fadeIn();
  });
}

// --- fades and scenes between two maps

static bool isCave(const MapDef& map) { return map.mapType == 4; }

// Entering a cave fades to white, leaving one fades in from white; everything else is black.
auto Warp::fadeModes(std::string_view destMap) const -> FadeModes {
  // Compares the current map with the next, so it has to be asked before the new map is loaded. A
  // way from cave to cave stays black.
  const MapDef* here = field_.map->currentDef();
  const Ref<MapDef> there = field_.map->defOf(destMap);
  if (here && there && FieldMoves::isOutdoors(here->mapType) && isCave(*there)) return {Fade::TO_WHITE, Fade::FROM_BLACK};
  if (here && there && isCave(*here) && FieldMoves::isOutdoors(there->mapType)) return {Fade::TO_BLACK, Fade::FROM_WHITE};
  return {Fade::TO_BLACK, Fade::FROM_BLACK};
}

// Shows a screen and then calls `then`; without such a screen at once.
static void scene(Game& game, std::string_view screen, std::string_view about, const Value& what, std::function<void()> then) {
  // The callback is emptied before it is called, so `then` runs at most once even if the screen
  // reports twice. All copies of `goOn` share the one holder.
  auto next = std::make_shared<std::function<void()>>(std::move(then));
  auto goOn = [next](Args) {
    if (const auto go = std::exchange(*next, {})) go();
    return Results();
  };
  if (!game.screens.push(game, screen, table({{about, what}, {"onDone", function(goOn)}}))) goOn({});
}

// Runs up to two scenes in a row, the cave's and then the map's preview, and calls `onSetUp` last.
// Without either it is called before this returns.
void Warp::mapTransition(std::string_view destMap, std::function<void()> onSetUp) {
  Game& game = field_.game;
  const FadeModes modes = fadeModes(destMap);
  auto preview = [&game, map = std::string(destMap), onSetUp = std::move(onSetUp)] {
    const MapState& state = game.map;
    // No preview for a map in the section announced last, nor for the current map.
    const bool known = game.catalog.mapSection(map) == game.catalog.mapSection(state.announced) || map == state.current;
    if (known || !FieldModules::enabled("mapPreview", game.profile())) return onSetUp();
    scene(game, "map_preview_screen", "map", map, onSetUp);
  };
  const bool cave = modes.out == Fade::TO_WHITE || modes.in == Fade::FROM_WHITE;
  if (!cave) return preview();
  scene(game, "cave_transition", "entering", modes.out == Fade::TO_WHITE, preview);
}

void Warp::fadeOut(std::string_view destMap) {
  if (Fade* fade = field_.game.fade) {
    // Lets a fade that is already running finish, so that the cover is judged by its final value.
    until([&] { return !fade->isActive(); });
    if (fade->cover().a < 1) fade->begin(fadeModes(destMap).out);  // a script may have covered the picture already
    until([&] { return !fade->isActive(); });
  }
  // Shared with the callback, because `until` may give up and leave this function before a scene
  // calls back.
  auto ready = std::make_shared<bool>();
  mapTransition(destMap, [ready] { *ready = true; });
  until([&] { return *ready; });
}

// Fades in from whichever colour covers the picture.
void Warp::fadeIn() {
  Fade* fade = field_.game.fade;
  // A picture that is not covered needs no fade, which would only darken it first.
  if (!fade || fade->cover().a <= 0) return;
  until([&] { return !fade->isActive(); });
  // Red tells the two colours apart: it is high in a white cover and 0 in a black one.
  fade->begin(fade->cover().r > .5f ? Fade::FROM_WHITE : Fade::FROM_BLACK);
  until([&] { return !fade->isActive(); });
}

// Waits for the fade in a task of its own, outside any warp, and drops `fieldCallback` before it
// unlocks. A script that is running or pending keeps the lock.
void Warp::releaseField() {
  field_.addFrameTask([this] {
    if (field_.game.fade && field_.game.fade->isActive()) return false;
    field_.fieldCallback = false;
    unlockUnlessScriptRuns();
    return true;
  });
}

}  // namespace gen3
