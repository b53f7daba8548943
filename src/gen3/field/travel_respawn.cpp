// Clears temporary flags when the map changes, and brings the player back to the last healer.
#include "base/logger.hpp"
#include "gen3/creatures/field_moves.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/field/battle_bridge.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/heal_locations.hpp"
#include "gen3/field/map.hpp"
#include "gen3/field/player.hpp"
#include "gen3/field/travel.hpp"
#include "gen3/field/warp.hpp"
#include "gen3/scripts/space.hpp"
#include "gen3/video/fade.hpp"

namespace gen3 {

using events::Event;

// --- temporary flags

bool Travel::pollMapChange() {
  // Compares names, so entering the same map again without another in between does not count as a
  // change and keeps its temporary flags.
  const std::string& map = field_.session().map;
  if (map == tempFlagMap) return false;
  tempFlagMap = map;
  clearTempFieldEventData(map);
  return true;
}

void Travel::clearTempFieldEventData(std::string_view map) {
  const Game& game = field_.game;
  const Value store(game.session);
  for (int flag : FieldMoves::tempSysFlags(game)) game.flags.setFlag(store, flag, false);
  // The light goes out only on an outdoor map. Going from one indoor map to the next keeps it on.
  const Ref<MapDef> def = field_.map->defOf(map);
  const auto light = FieldMoves::sysFlag(game, "FLASH_ACTIVE");
  if (light && def && FieldMoves::isOutdoors(def->mapType)) game.flags.setFlag(store, *light, false);
}

bool Travel::pollSafariBalls() {
  // Waits until the field is idle, so that the end of the safari does not cut into a battle, a
  // script or a warp. The condition is polled, so nothing is lost by answering false for now.
  if (field_.isLocked() || field_.battles->isActive() || field_.scriptRunning() || field_.warp->isBusy()) return false;
  Safari& safari = *field_.game.small.safari;
  Gen3Session& session = field_.session();
  // `outOfBalls` is reached only in a running safari with no balls left, and its result decides.
  return safari.isActive(session) && safari.balls(session) <= 0 && safari.outOfBalls(session);
}

// Clears flags and a variable by name. Names that the edition lacks are logged and skipped.
void Travel::clearFlagsAndVar(std::initializer_list<std::string_view> flags, std::string_view var) {
  const Game& game = field_.game;
  auto warnMissing = [&](std::string_view name) {
    // `emplace` reports true only when the name is new to the set, which keeps a repeated reset
    // from filling the log.
    if (missing_.emplace(name).second) Logger::warn("[game3/travel] this edition has no %s", name);
  };
  for (std::string_view name : flags)
    if (const auto id = game.constantSet().flag(name))
      game.flags.setFlag(game.session, int(*id), false);
    else
      warnMissing(name);
  // An empty name means that there is no variable to clear.
  if (var.empty()) return;
  if (const auto id = game.constantSet().var(var))
    game.flags.setVar(game.session, int(*id), 0);
  else
    warnMissing(var);
}

// Also puts the player back on foot. The bike is noted both in the avatar and in the session, so
// both are cleared. `landAt` and `respawnAtHeal` call this before they load the map.
void Travel::resetBikeRoadAfterTravel() {
  const Game& game = field_.game;
  if (!game.session) return;
  const bool dunmere = game.profile().dunmere();
  // The two editions name the flag differently, and one of them has no variable to go with it,
  // hence the empty name.
  clearFlagsAndVar({dunmere ? "FLAG_SYS_BIKE_ROAD" : "FLAG_SYS_ON_BIKE_ROAD"}, dunmere ? "" : "VAR_MAP_SCENE_BIKE_ROAD_ROUTE");
  PlayerState& avatar = *game.player;
  avatar.biking = avatar.surfing = avatar.surfHopping = false;
  avatar.bikeType.reset();
  game.session->biking = false;
  game.session->bikeType.reset();
}

// After a defeat in the league the player has to beat all of its trainers again.
void Travel::resetEliteFour() {
  // These are numbers of trainers, not of flags; `trainerFlagId` turns each into its flag below.
  static constexpr int CHAMPION_TRAINERS[] = {438, 439, 440, 739, 740, 741};
  const Game& game = field_.game;
  if (!game.space || !game.space->active()) return;
  clearFlagsAndVar({"FLAG_DEFEATED_ELITE_FOUR_1", "FLAG_DEFEATED_ELITE_FOUR_2", "FLAG_DEFEATED_ELITE_FOUR_3", "FLAG_DEFEATED_ELITE_FOUR_4",
                    "FLAG_DEFEATED_CHAMP"},
                   "VAR_MAP_SCENE_KIVVET_LEAGUE");
  for (int trainer : CHAMPION_TRAINERS) game.flags.setFlag(game.session, Flags::trainerFlagId(trainer), false);
}

// --- back to the healer

void Travel::setHealPoint(std::string_view map, int x, int y) {
  if (!field_.game.session) return;
  Gen3Session& session = field_.session();
  session.healMap = map;
  session.healX = x;
  session.healY = y;
}

bool Travel::setRespawn(int healLocation) {
  // Without a session the result is false and the heal locations are not asked.
  return field_.game.session && field_.healLocations->applyToSession(field_.session(), healLocation);
}

bool Travel::continueAtHealer() {
  Gen3Session& session = field_.session();
  // Reading the mark also removes it, so a second call returns false and the game continues where
  // it was.
  if (!std::exchange(session.continueWarpDeferred, false)) return false;
  // Empty options mean the stored heal point. Only the session is changed here; no map is loaded.
  const Place place = respawnPlace({});
  session.map = place.map;
  session.x = place.x;
  session.y = place.y;
  session.facing = "down";
  session.surfing = session.underwater = session.biking = false;
  session.bikeType.reset();
  return true;
}

// Picks the place in order of preference: the session's heal point, else the healer of a new game,
// else its start. `options` then replaces the map and the cell separately, so a caller that gives
// only a map keeps the x and y found so far. If the map that results has no layout, the start of a
// new game is used instead.
auto Travel::respawnPlace(const Respawn& options) const -> Place {
  const Gen3Session& session = field_.session();
  const auto start = field_.game.catalog.newGameStart().value_or(MapCatalog::Start{});
  Place place{session.healMap.value_or(std::string()), session.healX, session.healY};
  if (place.map.empty()) place = start.healMap ? Place{*start.healMap, start.healX, start.healY} : Place{start.map, start.x, start.y};
  if (!options.map.empty()) place.map = options.map;
  if (options.cell) {
    place.x = options.cell->x;
    place.y = options.cell->y;
  }
  if (!field_.map->ensureMidLayout(place.map)) place = {start.map, start.x, start.y};
  return place;
}

// Effects of a white-out besides the money: the script and the safari end, the league starts over, the party is healed.
void Travel::resetAfterWhiteOut(const Place& healer) {
  Game& game = field_.game;
  Gen3Session& session = field_.session();
  // Ends a warp in progress first, so that its fiber cannot go on and load its own map after the
  // player was brought to the healer.
  field_.warp->clear();
  if (game.space) {
    // The running script is halted before another is started. With the "heal_row" model a script
    // does the resetting; otherwise `resetEliteFour` does it here.
    game.space->vm.halt(true);
    if (field_.healLocations->model() == "heal_row")
      game.space->vm.runImmediately("EventScript_WhiteOut");
    else
      resetEliteFour();
  }
  game.small.safari->reset(session);
  // Announced before `healAll` below.
  if (game.runtime.wants(Event::WorldBlackedOut))
    game.runtime.emit(Event::WorldBlackedOut,
                      table({{"save", game.session}, {"healTarget", table({{"map", healer.map}, {"x", healer.x}, {"y", healer.y}})}}));
  if (game.kivvet) Party::healAll(*session.party, *game.kivvet);
}

void Travel::respawnAtHeal(const Respawn& options) {
  Game& game = field_.game;
  if (!game.session) return;
  const Gen3Session& session = field_.session();
  resetBikeRoadAfterTravel();
  // Must come before the heal point is read below; `session` refers to the same object and so sees
  // the corrected values.
  field_.healLocations->normalizeSession(field_.session());
  // Without a field move this is a white-out, which costs more than an escape: an escape only ends
  // the safari.
  const bool lost = !options.fieldMove, healRow = field_.healLocations->model() == "heal_row";
  if (lost)
    resetAfterWhiteOut({session.healMap.value_or(std::string()), session.healX, session.healY});
  else
    game.small.safari->reset(field_.session());

  const Place place = respawnPlace(options);
  const std::string_view facing = lost && !healRow ? "up" : "down";  // towards the healer
  // If the map does not load, the player stays where he was, and the field is unlocked so that he
  // can move.
  if (!field_.map->load(place.map, {.x = place.x, .y = place.y, .facing = facing, .depth1Connections = true, .heal = true}))
    return field_.unlock();
  field_.player->reset(place.x, place.y, facing);
  // `resetBikeRoadAfterTravel` has cleared `surfing`, so it is set again from the cell of arrival.
  game.player->surfing = field_.collision->isWater(place.x, place.y);  // an escape may lead back to a cell on water
  field_.player->syncSavePosition();
  field_.player->syncToHost();
  // An escape is complete here. What follows belongs to a white-out.
  if (!lost) return;

  if (session.healHealerLocalId && game.space) game.flags.setVar(game.space->store(), Flags::VAR_LAST_TALKED, *session.healHealerLocalId);
  const HealLocation* home = field_.healLocations->get(1);
  const Value why = table({{"home", home && home->map == place.map}, {"healerLocalId", session.healHealerLocalId.value_or(0)}});
  // If the screen opens, it takes over and no fade is begun here. Otherwise the code below
  // uncovers the picture.
  if (!healRow && game.screens.push(game, "whiteout_rush", why)) return;
  // Fades in only if a fade is running or the picture is at least partly covered. Starting from
  // black over a clear picture would make it flash dark.
  if (!game.fade || (!game.fade->isActive() && game.fade->cover().a <= 0)) return;
  game.fade->clear();
  game.fade->begin(Fade::FROM_BLACK);
}

}  // namespace gen3
