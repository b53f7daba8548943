// Travel between maps: doors, edges, and the people on arrival.
#include "base/logger.hpp"
#include "gen2/creatures/roaming.hpp"
#include "gen2/overworld/map_view.hpp"
#include "gen2/overworld/world_controller.hpp"
#include "gen2/scripts/decorations.hpp"
#include "gen2/session/clock.hpp"
#include "mods/loader.hpp"
#include "render/transition.hpp"
#include "sound/music.hpp"

namespace gen2 {

using core::Cell;

// Brings the player from map to map and fills each map with its people. Doors and warps go through
// travel, whose transition calls enterMap; walking over an edge goes through crossSeam, which
// swaps the map in place. Both place the player, read the neighbours, run the "tiles" callback and
// end in arrived, which settles movement state, actors, music and the save. Scene scripts start
// only after that. Actors are rebuilt from the map's object rows by refreshActors, where
// objectMasks can overrule a row's own conditions.
static constexpr std::string_view LAST_MAP = "LAST_MAP";

// --- travel

void WorldController::travel(std::string id, Cell at, std::string facing, std::string_view noise, Done done) {
  // An unknown map leaves the player in place, but done still runs, so a caller waiting for it can
  // go on.
  if (!game.data->get("gen2Maps")[id].isTable()) {
    Logger::warn("no way from %s to %s", map ? map->id : "", id);
    if (done) done();
    return;
  }
  travelling_ = true;
  if (!noise.empty()) sound(noise);
  game.stack->push(make<render::Transition>(
      game, [this, id = std::move(id), at, facing = std::move(facing)] { enterMap(id, at, facing); },
      [this, done = std::move(done)] {
        // The flag is cleared before done runs. The scene script comes last and stays away if done
        // has left a script running.
        travelling_ = false;
        if (done) done();
        startSceneScript();
      }));
}

void WorldController::warpTo(std::string_view id, int x, int y, std::string_view facing, Done done) {
  travel(std::string(id), {x, y}, std::string(facing), "Sfx_WarpFrom", std::move(done));
}

// Resolves a door to a map and a place in that map's list of warps. LAST_MAP stands for the door
// remembered in backupWarp.
void WorldController::takeWarp(const Value& warp, Done done) {
  std::string_view id = warp["destMap"].text();
  int number = warp["destWarp"].whole();
  if (id == LAST_MAP) {
    id = backupWarp["map"].text();
    number = backupWarp["warp"].whole();
  }
  const Value there = game.data->get("gen2Maps")[id], door = there["warps"][number];
  if (!door.isTable()) {
    Logger::warn("a door of %s leads nowhere: %s, %d", map->id, id, number);
    if (done) done();
    return;
  }
  // Stairs that lead back to where the player came from need to know that place.
  if (const Table* doors = there["warps"].table())
    for (size_t i = 1; i <= doors->length(); ++i)
      if (doors->get(double(i))["destMap"] == LAST_MAP) {
        // Reached only if the target has a door to LAST_MAP. Entering a house by door 2 of a town
        // stores that town and 2, and the house's exit later leads there. The value 0 means that
        // the player stands on no door, and the old memory is kept.
        const int taken = map->grid->warpAt(player->cellX, player->cellY);
        if (taken) backupWarp = table({{"map", map->id}, {"warp", taken}});
        break;
      }
  const bool indoors = there["environment"] == "INDOOR" || there["environment"] == "CAVE";
  travel(std::string(id), {door["x"].whole(), door["y"].whole()}, player->facing, indoors ? "Sfx_EnterDoor" : "Sfx_ExitBuilding",
         std::move(done));
}

void WorldController::warpToKivvetCenter(Done done) {
  Value home = game.save->get("lastHeal");
  // Without a known map in lastHeal, the start place from the field data is used.
  if (!game.data->get("gen2Maps")[home["map"].text()].isTable()) home = game.data->get("gen2Field")["start"];
  travel(std::string(home["map"].text()), {home["x"].whole(), home["y"].whole()}, "down", "", std::move(done));
}

// --- arriving

bool WorldController::enterMap(std::string_view id, Cell at, std::string_view facing, bool fromSave) {
  auto grid = core::MapGrid::load(game.data->get("gen2Maps"), game.data->get("gen2Tilesets"), id);
  // Nothing has been changed yet, so a failed load leaves the old map in use.
  if (!grid) return false;
  map = make<Map>(std::move(grid));
  // Masks last for one visit; a continued game keeps those it already has.
  if (!fromSave) objectMasks = table();
  // Keeps the player on the grid: (-1, 30) on a map of 20 by 18 cells becomes (0, 17).
  player->place(std::clamp(at.x, 0, map->grid->widthCells() - 1), std::clamp(at.y, 0, map->grid->heightCells() - 1));
  player->facing = facing;
  player->walkPhase = 0;
  steering_.keptWalking = true;
  canPushBoulders_ = false;
  forcedDirection_.clear();
  readNeighbours();
  // Runs before arrived, which reads the collision code under the player, so tiles changed by the
  // script count there.
  runCallback("tiles");
  arrived(false);
  if (fromSave) startSceneScript();
  return true;
}

// Sets up everything that changes with the map, however it was reached.
void WorldController::arrived(bool seam) {
  Table& save = *game.save;
  const std::string_view environment = map->def->get("environment").text();
  const bool indoors = environment == "INDOOR";
  if (environment == "TOWN" || environment == "ROUTE") flashUsed = false;
  const bool water = core::CollPermissions::isWater(map->grid->codeAt(player->cellX, player->cellY));
  // Surfing must agree with the cell. Arriving on water gives "surf" even from the bike, leaving
  // it gives "walk", and a bike on land stays until the indoor check below.
  if (water != (playerState == "surf")) playerState = water ? "surf" : "walk";
  if (playerState == "bike" && indoors) playerState = "walk";
  player->surfing = playerState == "surf";
  refreshActors();
  runCallback("objects");
  if (map->id == game.data->get("gen2Field")["start"]["map"].text()) Decorations::apply(*this);
  if (view_) view_->rebuildLooks();
  playSong(seam ? std::optional(8) : std::nullopt);
  Table& owner = save.child("player");
  const bool travelled = owner.get("map") != map->id;  // false when a saved game is continued
  // Written after the comparison above; the other way round, travelled would always be false.
  owner.set("map", map->id);
  if (Value heal = map->def->get("healPoint"); heal.isTable())
    save.set("lastHeal", table({{"map", map->id}, {"x", heal["x"]}, {"y", heal["y"]}}));
  save.child("visited").set(std::string_view(map->id), true);
  if (travelled) Roaming::moved(game, save, map->id);
  runCallback("enter");
  if (game.runtime.wants(events::Event::MapEntered))
    game.runtime.emit(events::Event::MapEntered, table({{"mapId", map->id}, {"map", map}}));
}

void WorldController::playSong(std::optional<int> fade) {
  if (game.music && map) game.music->playMap(game.data, map->id, playerState == "bike", playerState == "surf", fade);
}

void WorldController::runCallback(std::string_view kind) {
  if (Value key = map->def->get("callbacks")[kind]; key.isText()) vm->runAtOnce(key.text());
}

// Does nothing while another script runs, so a caller need not check.
void WorldController::startSceneScript() {
  if (Value key = map->def->get("scenes")[scene()]; key.isText() && !vm->running()) run(key.text());
}

// --- the people and objects of a map

static bool isPresentAt(const Table& object, const Clock::Now& now) {
  // No list of days means every day; a list without today hides the object, whatever the hour.
  if (const Table* days = object.get("days").table()) {
    bool today = false;
    for (size_t i = 1; i <= days->length(); ++i) today |= days->get(double(i)) == now.day;
    if (!today) return false;
  }
  const Value& hours = object.get("hours");
  if (!hours.isTable()) return true;
  const int from = hours[1].whole(), to = hours[2].whole(24);
  // The end hour is excluded, and a range may pass midnight: 20 to 4 includes 23 and 3 but not 4.
  // Equal hours give an empty range.
  return from <= to ? now.hour >= from && now.hour < to : now.hour >= from || now.hour < to;
}

bool WorldController::isShown(const Table& object, int place) const {
  // A mask that is a flag decides alone, before event, sprite and time; true means hidden.
  if (Value mask = objectMasks->get(objectMaskKey(object, place)); mask.isFlag()) return !mask.truthy();
  // The event works in reverse: once it is set, the object is gone.
  if (const Value& event = object.get("event"); event.isText() && has(event.text())) return false;
  if (std::string_view sprite = object.get("sprite").text(); sprite.starts_with("VAR_"))
    if (!variableSprites->get(int(sprite.back() - '0')).isText()) return false;
  return isPresentAt(object, Clock::now(game));
}

void WorldController::blameMod(const Table& person, const std::string& what) const {
  mods::blame(game.mods, "maps", map->id, map->id + ": '" + toText(person.get("name")) + "' " + what);
}

// Names with VAR_ pass here, since their sprite comes from variableSprites and not from the data.
static bool hasSprite(const Game& game, const Table& person) {
  const std::string_view sprite = person.get("sprite").text();
  return sprite.starts_with("VAR_") || game.data->get("gen2Sprites")[sprite].isTable();
}

// Rebuilds npcs in the order of the rows. An actor whose row is still shown is kept as it is, so
// it does not jump back to its starting cell when something else is toggled.
void WorldController::refreshActors() {
  std::vector<Ref<Actor>> before = std::move(npcs);
  npcs.clear();
  const Table* rows = map->def->get("objects").table();
  for (size_t i = 1; rows && i <= rows->length(); ++i) {
    Table* row = rows->get(double(i)).table();
    if (!row || !isShown(*row, int(i))) continue;
    row->set("index", int(i));
    Ref<Actor> npc;
    // The row's address is the identity, so rows of another map do not match.
    for (const Ref<Actor>& old : before)
      if (old->def.get() == row) npc = old;
    if (!npc) {
      npc = make<Actor>();
      npc->def = row;
      // A missing sprite is reported, but the actor is still made.
      if (!hasSprite(game, *row)) blameMod(*row, "has no sprite '" + toText(row->get("sprite")) + "'");
      npc->place(row->get("x").whole(), row->get("y").whole());
      npc->facing = row->get("facing").text("down");
    }
    npcs.push_back(npc);
  }
}

void WorldController::objectToggled(const Actor* object, std::string_view name, bool shown) {
  const Table* rows = map->def->get("objects").table();
  for (size_t i = 1; rows && i <= rows->length(); ++i) {
    const Table* row = rows->get(double(i)).table();
    // With an object given its row decides, otherwise the name; the first match ends the search.
    if (!row || (object ? object->def.get() != row : row->get("name") != name)) continue;
    // Masks store "hidden", hence the negation. The key is built as in isShown, which reads it
    // back during the refresh.
    objectMasks->set(objectMaskKey(*row, int(i)), !shown);
    return refreshActors();
  }
  Logger::warn("%s has no '%s'", map->id, name);
}

// An empty sprite clears the slot, and the refresh then removes the objects that use it.
void WorldController::variableSprite(int slot, std::string_view sprite) {
  variableSprites->set(slot, sprite.empty() ? Value() : Value(sprite));
  refreshActors();
  if (view_) view_->rebuildLooks();
}

void WorldController::replaceBlock(int bx, int by, int block) {
  map->grid->setBlock(bx, by, block);
  if (view_) view_->rebuild();
}

// --- edges

void WorldController::readNeighbours() {
  // A neighbour whose grid cannot be loaded is left out.
  neighbours_.clear();
  for (const auto& next : map->grid->neighbours())
    if (auto grid = core::MapGrid::load(game.data->get("gen2Maps"), game.data->get("gen2Tilesets"), next.map))
      neighbours_.push_back({std::move(grid), next.at});
}

// The player has walked over the edge: the next map becomes this one, in the same step and without a change in the picture.
void WorldController::crossSeam() {
  const Spot there = spotAt({player->cellX, player->cellY});
  if (!there.beyond) return;
  const std::string id = there.grid->id;
  // The shift between both maps' coordinates: cell 20 here that is cell 0 there gives 20.
  const Cell moved{player->cellX - there.cell.x, player->cellY - there.cell.y};
  auto grid = core::MapGrid::load(game.data->get("gen2Maps"), game.data->get("gen2Tilesets"), id);
  if (!grid) return;
  map = make<Map>(std::move(grid));
  objectMasks = table();
  npcs.clear();
  // Only the coordinates change. Facing and walk phase are not reset as in enterMap, so the step
  // goes on across the edge.
  player->place(there.cell.x, there.cell.y);
  readNeighbours();
  runCallback("tiles");
  if (view_) view_->seamCrossed(moved);
  arrived(true);
  // Loading takes time, and the steps owed for it are dropped instead of being run in a burst.
  game.services.pacing.fixedStep.discardCatchup();
  startSceneScript();
}

}  // namespace gen2
