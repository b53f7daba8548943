// Changes the current map. Everything that belongs to a map changes within one call, so that no frame shows a mixture.
#include "gen3/field/map.hpp"

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen3/audio/audio.hpp"
#include "gen3/field/ambient_cry.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/doors.hpp"
#include "gen3/field/effects_dunmere.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_effects.hpp"
#include "gen3/field/field_view.hpp"
#include "gen3/field/ghosts.hpp"
#include "gen3/field/league_lighting.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/field/people.hpp"
#include "gen3/field/player.hpp"
#include "gen3/field/puzzles.hpp"
#include "gen3/field/warp.hpp"
#include "gen3/field/weather.hpp"
#include "gen3/scripts/space.hpp"
#include "gen3/video/fade.hpp"
#include "gen3/video/tileset_native.hpp"

namespace gen3 {

using events::Event;

Map::Map(Field& field) : state(field.game.map), field_(field) {}

Ref<MapDef> Map::defOf(std::string_view id) const { return Ref<MapDef>(field_.game.data->get("maps")[id].as<MapDef>()); }

LayoutNative* Map::ensureMidLayout(std::string_view id) const {
  const Ref<MapDef> def = defOf(id);
  return def ? def->midLayout.get() : nullptr;
}

// --- maps of mods, laid from blocks

Value Map::tilesetOf(const MapDef& def) const {
  const Game& game = field_.game;
  // The map's own tileset takes precedence over the one that the catalog lists for its pair.
  // Without either, the result is none.
  const std::string_view id = !def.tileset.empty() ? std::string_view(def.tileset) : game.catalog.tilesetOf(def.pair);
  const Value found = game.data->get("tilesets")[id];
  return id.empty() ? Value() : found.isTable() ? found : game.data->get("gen2Tilesets")[id];
}

// The cast only allows the definition to be wrapped and its fields read by name; nothing is
// written through it.
static Value asValue(const MapDef& def) { return Value(Ref<Object>(const_cast<MapDef*>(&def))); }

bool Map::isLaidFromBlocks(const MapDef& def) { return asValue(def)["blocks"].isTable(); }

int Map::blockAt(const MapDef& def, int x, int y) {
  const Value map = asValue(def), laid = map["blocks"];
  const bool inside = laid.isTable() && x >= 0 && y >= 0 && x < def.width && y < def.height;
  // The blocks lie row by row, counted from 1: on a map 10 wide, cell (3, 2) is entry 2 * 10 + 3 +
  // 1 = 24. Cells outside, and gaps in the list, show the border block.
  const Value block = inside ? laid[y * def.width + x + 1] : Value();
  return (block.isNone() ? map["borderBlock"] : block).whole();
}

bool Map::load(std::string_view wanted, const MapLoad& options) {
  const std::string id(wanted), from = state.current;  // copies: the caller's text may refer to state that changes here
  const Ref<MapDef> def = defOf(id);
  // Checked before anything changes, so after false the old map is still complete. `nextEnterVia`
  // is also used up only later and survives a failed attempt.
  if (!def || (!def->midLayout && !isLaidFromBlocks(*def))) {
    Logger::warn("[game3/map] there is no map %s", id);
    return false;
  }
  const std::string via = std::exchange(state.nextEnterVia, {});
  const bool continued = via == "continue";
  // Must precede `enter`: it needs the old map's id in `state.current`, for instance to capture
  // its people.
  leave(options, continued);
  enter(id, def, options, via == "continue" || via == "new_game");
  // Read before the map's default is set, so that a continued game gets its saved level back. A
  // saved 0 leaves the default in place.
  const int darkness = field_.session().flashLevel;
  field_.view->setDefaultFlashLevel(id);  // before the map's scripts, which may change it
  if (continued && darkness) field_.view->setFlashLevel(darkness);

  Game& game = field_.game;
  // Walking over an edge names the new weather only as the next one. Any other arrival sets it at
  // once, and a continued game takes the saved weather instead of the map's.
  if (options.seamless) {
    field_.weatherService->crossEdge(from);
    field_.weatherService->setNextWeather(def->weather);
  } else {
    field_.weatherService->setCurrentAndNextWeather(continued ? field_.weatherService->getSaved() : def->weather);
  }
  // A continued game has already entered this map, so only `onLoad` runs again. A script that
  // fails is logged and does not stop the change of map.
  for (std::string_view script : {"onEnter", "onLoad"})
    if (game.space && !(continued && script == "onEnter"))
      if (const auto ran = guard([&] { return game.space->runMapScript(id, script); }); !ran)
        Logger::error("[game3/map] %s of %s failed: %s", script, id, ran.error());
  people(options);
  sound(from, options, continued);
  if (!continued) game.small.roamer->onMapChange(field_.session(), id);
  announce();
  if (game.runtime.wants(Event::MapEntered)) game.runtime.emit(Event::MapEntered, table({{"mapId", id}, {"map", def}}));
  // Comes last, after people, music and the event. It is skipped at a seamless edge and when a
  // running script is to go on.
  if (!options.seamless && !options.keepScript) lockUntilShown();
  return true;
}

// Ends what belongs to the old map alone: its script, temporary flags and variables, people.
void Map::leave(const MapLoad& options, bool continued) {
  Game& game = field_.game;
  if (game.space && !options.keepScript && game.space->vm.isRunning()) game.space->vm.halt(true);
  if (FxDunmere* effects = field_.effects->dunmere()) effects->stopEffect("FLDEFF_WATER_SURFACING");  // it does not end by itself
  if (options.seamless)
    field_.ghosts->capture(state.current);
  else
    field_.ghosts->clear();
  // A continued game is still on the same visit, so its temporary flags and variables must
  // survive.
  if (continued) return;

  constexpr int TEMP_VARS_START = 0x4000, TEMP_VARS = 16;
  // Clears flags 1 to 31, or 1 to 32 for "garrith", and below them the variables 0x4000 to 0x400F.
  // Only those that are set get written.
  const int tempFlags = game.constantSet().game == "garrith" ? 0x20 : 0x1F;
  const Value store(game.session);
  field_.session().diveWarp = nullptr;
  for (int flag = 1; flag <= tempFlags; ++flag)
    if (game.flags.getFlag(store, flag)) game.flags.setFlag(store, flag, false);
  for (int var = TEMP_VARS_START; var < TEMP_VARS_START + TEMP_VARS; ++var)
    if (game.flags.getVar(store, var)) game.flags.setVar(store, var, 0);
}

void Map::enter(const std::string& id, const Ref<MapDef>& def, const MapLoad& options, bool placed) {
  Game& game = field_.game;
  Gen3Session& session = field_.session();
  state.current = id;
  state.def = def;
  session.map = id;
  session.x = options.x;
  session.y = options.y;
  session.facing = options.facing;
  field_.doors->reset();  // drops a door that a script left open
  if (!options.seamless) field_.camera->reset();
  field_.collision->bindMap(id, def);
  state.neighborList.clear();
  // An edge whose map has no definition is left out, so each neighbour in the list has one. The
  // definition is looked up before `edge.map` is moved away.
  for (Connection& edge : Connections::of(def.get()))
    if (Ref<MapDef> next = defOf(edge.map))
      state.neighborList.push_back(
          {.dir = std::string(edge.dir), .map = std::move(edge.map), .def = std::move(next), .offset = edge.offset});
  placeWorld(id, options.depth1Connections ? 1 : WORLD_HOPS, viewCells());
  if (game.tilesets) game.tilesets->get(def->pair);
  // Over a seamless edge the player keeps walking, so neither a reset nor a sync may interrupt the
  // step.
  if (options.seamless) return;
  // A continued or new game takes the player's state from the session, whose position and facing
  // were set above from the options.
  if (placed)
    field_.player->syncFromSession(session);
  else
    field_.player->reset(options.x, options.y, options.facing);
}

void Map::people(const MapLoad& options) {
  Objects& objects = *field_.objects;
  // At a seamless edge the people already visible as ghosts are taken over if possible; only if
  // that fails, or on any other arrival, are they loaded afresh.
  if (!options.seamless || !field_.ghosts->adopt(state.current)) objects.loadMap(state.current, *state.def);
  field_.rockPuzzle->placeRock();
  // Objects brought along are appended after the map's own have been loaded, and they keep their
  // order.
  if (options.carry && !options.carry->objects.empty()) {
    ObjectEventPool pool = objects.snapshotPool();
    for (const Ref<ObjectEvent>& object : options.carry->objects) pool.order.push_back(object);
    objects.adoptPool(std::move(pool));
  }
  if (options.seamless)
    field_.ghosts->openFadeWindow();
  else
    objects.makeRoom({options.x, options.y});
}

void Map::sound(const std::string& from, const MapLoad& options, bool continued) {
  Game& game = field_.game;
  // A map without music of its own changes nothing here, and neither does any map while music
  // changes are switched off.
  if (game.audio && state.disableMusicChange == MapState::MusicChange::Off && state.def->music) {
    const int own = *state.def->music;
    // The map's own song is recorded even if a special one is about to play.
    game.audio->setMapSong(own);
    game.audio->mapLoadMusic({.song = game.audio->specialMapSong(state.def->regionMapSectionId),  // such as that of surfing
                              .music = own,
                              .seamless = options.seamless,
                              .fromMapId = from,
                              .mapId = state.current,
                              .x = options.x,
                              .y = options.y});
  }
  field_.ambientCry->resetTask();
  if (!continued) field_.ambientCry->choose(state.current);
  // Matches names such as BK_KIVVET_LEAGUE_CHAMPIONS_ROOM. The effect reads the current map and
  // its pair, so it can start only after `enter`.
  if (state.current.starts_with("BK_KIVVET_LEAGUE_") && state.current.ends_with("_ROOM") &&
      FieldModules::enabled("leagueLighting", game.profile()))
    field_.leagueLighting->start(state.current);
}

// Shows the map's name if the player has entered another section of the region. A town's houses belong to its section.
void Map::announce() {
  Game& game = field_.game;
  const auto section = game.catalog.mapSection(state.current);
  // A map without a section never counts as the same one, and the first map after the start has
  // nothing to be compared with.
  if (section && !state.announced.empty() && section == game.catalog.mapSection(state.announced)) return;
  // Noted even if no name is shown below, so the next map of this section stays silent too.
  state.announced = state.current;
  if (!state.def->showMapName || !FieldModules::enabled("mapNamePopup", game.profile())) return;
  if (game.hud) game.hud->showMapName(state.current);
}

// Locks the field until the fade has ended and the avatar has arrived. Then the map's own scripts run before the player can act.
void Map::lockUntilShown() {
  Game& game = field_.game;
  field_.lock();
  // Without a script space no script could follow that would need the lock, so it is given back at
  // once.
  if (!game.space) return field_.unlock();
  game.space->pendingOnFrame = game.space->deferOnFrameForFade = true;
  state.mapSetup = true;
  // Each call takes a new number. If another map is loaded before the fade is over, the older task
  // sees the difference and ends without touching `mapSetup`.
  field_.addFrameTask([this, mine = ++setups_] {
    if (mine != setups_) return true;
    const Fade* fade = field_.game.fade;
    const core::StateStack& pages = *field_.game.stack;
    // A finished fade can still cover the screen, so its opacity counts as well as its activity.
    if (fade && (fade->isActive() || fade->cover().a > 0)) return false;
    // The same wait applies to a warp in progress and to an opaque page on top, behind which the
    // map would not be visible.
    if (field_.warp->isBusy() || (pages.top() && pages.top()->isOpaque)) return false;
    state.mapSetup = false;
    return true;
  });
}

}  // namespace gen3
