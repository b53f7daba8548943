// Travel between maps: doors, edges, holes, and the way home.
#include "base/logger.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "gen1/overworld/follower.hpp"
#include "gen1/overworld/map_view.hpp"
#include "gen1/overworld/overworld_controller.hpp"
#include "gen1/scripts/commands.hpp"
#include "mods/loader.hpp"
#include "render/transition.hpp"
#include "sound/music.hpp"

namespace gen1 {

using core::Cell;

// Brings the player from one map to another and builds the map that is reached. Doors, holes and
// the way home go through travel, which runs one transition at a time and lets enterMap replace
// the map in the middle of it. Walking over an edge goes through crossSeam instead, which swaps in
// an already loaded neighbour without a fade. Both meet in setUpMap, which resets what belongs to
// a single map, starts its music and runs its scripts. Changed blocks are written into the
// dataset, with the originals kept in replacedBlocks_ and the current map's changes in the save's
// mapBlocks.
static constexpr std::string_view LAST_MAP = "LAST_MAP";

// --- warps

void OverworldController::startWarpTo(std::string_view id, int x, int y, std::string_view facing, Done arrive, bool keep) {
  Journey journey{.map = std::string(id), .cell = {x, y}, .facing = std::string(facing), .keepMusic = keep};
  // doorWarp counts for one warp only, so it is cleared while it is read. When it was set and the
  // player isn't standing on a warp, one step forward comes before the journey.
  if (!std::exchange(doorWarp, false) || map->grid->warpAt(player->cellX, player->cellY))
    return travel(std::move(journey), std::move(arrive));
  scriptMove(player, player->facing, 1, [this, journey, arrive = std::move(arrive)] { travel(journey, arrive); });
}

// A journey asked for during another waits in nextJourney_, which has room for one: a later
// request takes the place of the waiting one.
void OverworldController::travel(Journey journey, Done arrive, int fadeOut) {
  if (transitioning) {  // one journey after the other
    nextJourney_ = [=, this] { travel(journey, arrive, fadeOut); };
    return;
  }
  const Value destination = game.dataset["maps"][journey.map];
  if (!destination.isTable()) {
    Logger::warn("no way from %s to %s", map->id, journey.map);
    // Even without a destination the caller's chain goes on, or whatever waits for the arrival
    // would hang.
    if (arrive) arrive();
    return;
  }
  transitioning = true;
  if (fadeOut > 0) sound(destination["outdoor"].truthy() ? sounds::Go_Outside : sounds::Go_Inside);
  // The order matters. transitioning is cleared first, so a journey begun by arrive starts at
  // once. The waiting one is taken out of its slot before it is called; if arrive has just set
  // off, travel puts it back to wait again.
  auto end = [this, arrive = std::move(arrive)] {
    transitioning = false;
    if (arrive) arrive();
    if (auto next = std::exchange(nextJourney_, nullptr)) next();
  };
  // Without a fade-out, as after a lost battle, the screen is black already and the map fades in slowly.
  const render::TransitionOptions fade{.fadeOut = fadeOut, .fadeIn = fadeOut > 0 ? 0 : 24};
  game.stack->push(make<render::Transition>(
      game, [this, journey = std::move(journey)] { enterMap(journey); }, std::move(end), fade));
}

void OverworldController::takeWarp(const Value& warp) {
  // Held in a local because id may be a view of its text.
  const Value outside = game.save->get("lastOutdoor");
  std::string_view id = warp["destMap"].text();
  const bool back = id == LAST_MAP;
  if (back) id = outside["id"].text();
  // A way back looks up the numbered door on the map that was left.
  Value door = game.dataset["maps"][id]["warps"][warp["destWarp"].whole()];
  // If that map has no such door, the saved record serves as the door, since it has an x and y of
  // its own: the player comes out where they went in.
  if (!door.isTable() && back) door = outside;
  if (!door.isTable()) return Logger::warn("a door of %s leads nowhere: %s, %d", map->id, id, warp["destWarp"].whole());
  travel({.map = std::string(id),
          .cell = {door["x"].whole(), door["y"].whole()},
          .facing = player->facing,
          .warp = map->grid->warpAt(warp["x"].whole(), warp["y"].whole())},
         nullptr);
}

void OverworldController::warpToHealPoint() { toHealPoint(EndOfTalk{this}); }

// A heal point whose map isn't in the dataset is replaced by the starting place of the game. That
// one has no outdoor record, so enterMap decides what lastOutdoor becomes.
void OverworldController::toHealPoint(Done arrive) {
  Value point = game.save->get("lastHeal"), boot = game.dataset["field"]["boot"];
  if (!game.dataset["maps"][point["map"].text()].isTable())
    point = table({{"map", boot["startMap"]}, {"x", boot["startX"]}, {"y", boot["startY"]}});
  // When the screen is already dark, the fade-out is 0 and travel chooses the slow fade-in;
  // otherwise it takes 32.
  travel({.map = std::string(point["map"].text()), .cell = {point["x"].whole(), point["y"].whole()}, .outdoor = point["outdoor"]},
         std::move(arrive), game.blackoutFaded ? 0 : 32);
}

// After a lost battle, or when poison has defeated the party: heals it, takes half the money, and brings the player home.
void OverworldController::returnAfterBlackout() {
  Table& save = *game.save;
  Table& party = save.child("party");
  // The party is counted from 1 and ends at the first place without a creature.
  for (int i = 1; Ref<Creature> creature = Creature::at(party, i, game.data); ++i) Kivvet::heal(game.data, *creature);
  // Whole numbers, so an odd coin is lost: 501 becomes 250.
  save.set("money", save.get("money").whole() / 2);
  save.set("safari", {});
  // Must be off before the journey, because setUpMap takes the walking pace and the music from it.
  save.set("onBike", false);
  warpToHealPoint();
}

void OverworldController::fallThroughHole(std::string_view id, int x, int y, std::string_view facing) {
  Journey journey{.map = std::string(id), .cell = {x, y}, .facing = std::string(facing)};
  play(&Overworld::flyHidden, 16, [this, journey] {
    // Stays set for the whole transition and is cleared in the arrival callback, which travel also
    // calls when the destination doesn't exist.
    flyHidden = true;
    travel(journey, [this] {
      flyHidden = {};
      emote = make<Emote>();  // without a bubble: a moment to get up
      emote->frames = 50;
    });
  });
}

// --- arriving

bool OverworldController::enterMap(const Journey& journey) {
  auto grid = core::MapGrid::load(game.dataset["maps"], game.dataset["tilesets"], journey.map);
  if (!grid) return false;
  const std::string from = map ? map->id : "";
  // The journey's own record wins. Otherwise leaving an outdoor map notes the cell the player
  // left, and leaving an indoor one changes nothing: after entering a house at (10,7) and climbing
  // its stairs, lastOutdoor is still (10,7). This has to precede the new map and place.
  Value outside = journey.outdoor;
  if (!outside.isTable() && map && map->def->get("outdoor").truthy())
    outside = table({{"id", map->id}, {"x", player->cellX}, {"y", player->cellY}});
  if (outside.isTable()) game.save->set("lastOutdoor", outside);
  map = make<Map>(std::move(grid));
  // Keeps a cell from outside the map on its border: x 25 on a map 20 cells wide becomes 19.
  player->place(std::clamp(journey.cell.x, 0, map->widthCells - 1), std::clamp(journey.cell.y, 0, map->grid->heightCells() - 1));
  player->facing = journey.facing;
  player->walkPhase = 0;
  // Surfing follows from the cell of arrival, so it must be read after the player has been placed.
  player->surfing = core::CollPermissions::isWater(map->grid->codeAt(player->cellX, player->cellY));
  steering_.keptWalking = true;
  forcedDirection_.clear();
  // Without scripts the map is being restored, and mapBlocks is the source. With them, setUpMap
  // writes mapBlocks anew instead.
  if (!journey.scripts) restoreChangedBlocks();
  npcs = createActors(*map);
  // Nothing is handed over, so the neighbours are loaded afresh; only crossSeam has maps to reuse.
  loadNeighbours({});
  follower_->enter();
  setUpMap({from, journey.warp}, journey);
  return true;
}

// Sets up everything that changes with the map, however it was reached.
void OverworldController::setUpMap(const Arrival& from, const Journey& journey) {
  Table& save = *game.save;
  save.set("poisonSteps", 0);
  canPushBoulders_ = noNpcFacePlayer = false;
  // Cleared outdoors only, so a light lit in a cave lasts from floor to floor. It comes before
  // isBareCave is asked.
  if (map->def->get("outdoor").truthy()) save.set("flashUsed", {});
  bareCave_ = isBareCave();
  // The bicycle is taken away before the pace and the music are chosen from the same flag.
  if (save.get("onBike").truthy() && !canRide()) save.set("onBike", false);
  player->stepFrames = save.get("onBike").truthy() ? BICYCLE_PACE : PACE;
  if (game.dataset["field"]["townMap"]["locations"][map->id]["fly"].isTable()) save.child("visited").set(Value(map->id), true);
  // From here on mapBlocks describes this map; the entries of the one just left are dropped from
  // the save.
  if (journey.scripts) saveChangedBlocks();
  map->renderer->redraw = [this] {
    if (view_) view_->rebuild();
  };
  if (view_) view_->rebuildLooks();
  // The member stands on the left so that it is always read and cleared. With the operands
  // swapped, a journey that keeps its music would leave the flag set for the next map.
  const bool keep = std::exchange(keepMusic, false) || journey.keepMusic;
  if (game.music && !keep) game.music->playMap(game.data, map->id, save.get("onBike").truthy(), player->surfing);
  guarded("arriving", [&] {
    if (journey.scripts)
      scripts.onEnter(*this, from);
    else
      scripts.onRestore(*this);
  });
  if (!map) return;
  // Comes after the scripts, so the save holds the place where they left the player.
  captureSave(save);
  if (game.runtime.wants(events::Event::MapEntered))
    game.runtime.emit(events::Event::MapEntered, table({{"mapId", map->id}, {"map", map->def}}));
}

// known offers maps that are already loaded; those that still border are reused together with
// their people, and the rest are let go.
void OverworldController::loadNeighbours(std::vector<NeighbourMap> known) {
  neighbours_.clear();
  for (const core::MapGrid::Neighbour& next : map->grid->neighbours()) {
    auto same = std::find_if(known.begin(), known.end(), [&](const NeighbourMap& one) { return one.map && one.map->id == next.map; });
    if (same != known.end()) {
      // Emptying the map pointer marks the entry as used. A map that borders on two sides is thus
      // reused once and loaded afresh for the other side, as its people have been moved out.
      neighbours_.push_back({std::exchange(same->map, nullptr), next.at, std::move(same->npcs)});
      continue;
    }
    auto grid = core::MapGrid::load(game.dataset["maps"], game.dataset["tilesets"], next.map);
    if (!grid) continue;
    auto land = make<Map>(std::move(grid));
    neighbours_.push_back({land, next.at, createActors(*land)});
  }
}

// The player has walked over the edge: the next map becomes this one, and everybody on it stays in place.
void OverworldController::crossSeam() {
  // This cell lies outside the current map. With a western neighbour at (-20,0), the player at
  // (-1,5) is at (19,5) in its terms, which is the cell set below.
  const Cell cell{player->cellX, player->cellY};
  auto next = std::find_if(neighbours_.begin(), neighbours_.end(),
                           [&](const NeighbourMap& one) { return one.map->inBounds(cell.x - one.at.x, cell.y - one.at.y); });
  if (next == neighbours_.end()) return;
  // These are copied out because next points into neighbours_, which is about to be moved away and
  // extended.
  const Cell at = next->at;
  const std::string from = map->id;
  const Ref<Map> entered = next->map;
  const std::vector<Ref<Actor>> people = next->npcs;
  std::vector<NeighbourMap> known = std::move(neighbours_);
  // The map just left joins the known ones, so it becomes a neighbour with its people where they
  // stood.
  known.push_back({map, {}, std::move(npcs)});
  map = entered;
  player->place(cell.x - at.x, cell.y - at.y);
  if (view_) view_->seamCrossed(at);
  follower_->seamCrossed(at);
  // Going through createActors again drops people whose toggle now hides them and adds those it
  // shows, while the others keep their actors.
  npcs = createActors(*map, people);
  loadNeighbours(std::move(known));
  setUpMap({from, 0}, {});
  game.services.pacing.fixedStep.discardCatchup();
}

// --- the people and objects of a map

bool OverworldController::shown(std::string_view mapId, const Table& object) const {
  Value toggle = game.save->get("objectToggles")[mapId][object.get("name").text()];
  return toggle.isNone() ? !object.get("hidden").truthy() : toggle.truthy();
}

Ref<Actor> OverworldController::actorOf(const Ref<Table>& object) const {
  auto made = make<Actor>();
  made->def = object;
  made->place(object->get("x").whole(), object->get("y").whole());
  made->facing = object->get("facing").text("down");
  return made;
}

std::vector<Ref<Actor>> OverworldController::createActors(const Map& of, const std::vector<Ref<Actor>>& known) const {
  std::vector<Ref<Actor>> people;
  Value objects = of.def->get("objects");
  for (int i = 1; objects[i].isTable(); ++i) {
    Ref<Table> object = objects[i].table();
    // Counts from 1 and includes objects that aren't shown, so an index doesn't shift when
    // somebody disappears. Trainer headers and the keys of defeated trainers depend on that.
    object->set("index", i);
    if (!shown(of.id, *object)) continue;
    if (const Value& sprite = object->get("sprite"); !game.dataset["sprites"][sprite.text()].isTable())
      mods::blame(game.mods, "maps", of.id, of.id + ": '" + toText(object->get("name")) + "' has no sprite '" + toText(sprite) + "'");
    // People are the same when they share the object's table; such an actor keeps its position and
    // facing.
    auto same = std::find_if(known.begin(), known.end(), [&](const Ref<Actor>& one) { return one->def == object; });
    people.push_back(same == known.end() ? actorOf(object) : *same);
  }
  return people;
}

void OverworldController::objectToggled(std::string_view name, bool visible) {
  Ref<Actor> there = npcByName(name);
  // Nothing to do if the object already is as wanted, which also prevents a second actor for it.
  if (visible == bool(there)) return;
  if (!visible) {
    std::erase(npcs, there);
    return;
  }
  Value objects = map->def->get("objects");
  for (int i = 1; objects[i].isTable(); ++i) {
    if (objects[i]["name"] != name) continue;
    // Keeps npcs in the order of the map's list: with 1, 2 and 5 present, object 4 goes in before
    // 5.
    auto behind = std::find_if(npcs.begin(), npcs.end(), [&](const Ref<Actor>& npc) { return npc->index() > i; });
    npcs.insert(behind, actorOf(objects[i].table()));
    return;
  }
}

// A boulder that falls into a hole appears on the floor below.
void OverworldController::fallInHole(const Ref<Actor>& boulder) {
  Value holes = game.dataset["field"]["boulderHoles"][map->id];
  for (int i = 1; holes[i].isTable(); ++i) {
    Value hole = holes[i];
    if (hole["x"] != boulder->cellX || hole["y"] != boulder->cellY) continue;
    hideObject(*this, map->id, std::string(boulder->name()));
    showObject(*this, hole["map"].text(), hole["object"].text());
    if (hole["flag"].isText()) flags().set(hole["flag"], true);
    return;
  }
}

// --- blocks. A changed one stays in the dataset until the edition is closed; the save keeps those of the map on which it was made.

void OverworldController::replaceBlock(int bx, int by, int block) {
  if (!map->setBlock(bx, by, block)) return;
  Ref<Table> blocks = map->def->get("blocks").table();
  if (!blocks) return;
  // Blocks are stored in one row counted from 1: at a width of 10, block (3,2) has place 24.
  const int place = by * map->grid->width + bx + 1;
  auto known = std::find_if(replacedBlocks_.begin(), replacedBlocks_.end(),
                            [&](const ReplacedBlock& one) { return one.def == map->def && one.place == place; });
  // The original is noted at the first change only and before the table is written, so later
  // changes still lead back to it.
  if (known == replacedBlocks_.end()) known = replacedBlocks_.insert(known, {map->def, place, blocks->get(place)});
  blocks->set(place, block);
  const bool asMade = known->original == block;
  // A block back in its original state is taken out of the save's list, and no list is created
  // just for that.
  if (!asMade || game.save->get("mapBlocks").isTable()) game.save->child("mapBlocks").set(place, asMade ? Value() : Value(block));
}

bool OverworldController::undoBlock(int bx, int by) {
  const int place = by * map->grid->width + bx + 1;
  for (const ReplacedBlock& one : replacedBlocks_)
    if (one.def == map->def && one.place == place) {
      // The entry is already known, so replaceBlock doesn't add to the list that this loop is
      // walking through.
      replaceBlock(bx, by, one.original.whole());
      return true;
    }
  return false;
}

// Covers the changes on every map, but only in the dataset: the loaded map's grid and the save are
// left alone.
void OverworldController::undoChangedBlocks() {
  for (const ReplacedBlock& one : replacedBlocks_) one.def->get("blocks").table()->set(one.place, one.original);
  replacedBlocks_.clear();
}

// Collects anew from replacedBlocks_, so changes from an earlier visit, which are still in the
// dataset, get back into the save. Blocks that are again as they were are left out.
void OverworldController::saveChangedBlocks() {
  Ref<Table> changed;
  for (const ReplacedBlock& one : replacedBlocks_) {
    Value now = one.def->get("blocks")[one.place];
    if (one.def != map->def || now == one.original) continue;
    if (!changed) changed = table();
    changed->set(one.place, now);
  }
  game.save->set("mapBlocks", changed);
}

void OverworldController::restoreChangedBlocks() {
  // A copy, because replaceBlock writes to mapBlocks while this loop reads from it.
  Value kept = deepCopy(game.save->get("mapBlocks"));
  if (!kept.isTable()) return;
  // Reverses the sum in replaceBlock: place 24 at a width of 10 gives 23, so x is 3 and y is 2.
  for (const auto& [place, block] : *kept.table())
    if (int at = place.whole() - 1; at >= 0) replaceBlock(at % map->grid->width, at / map->grid->width, block.whole());
}

// --- surfing and cycling

void OverworldController::setSurfing(bool surfing) {
  player->surfing = surfing;
  if (game.music) game.music->setSurfing(game.data, surfing);
}

// Sets the flag and the pace together, as setUpMap does on arrival, and picks the map's music
// again for the new way of moving.
void OverworldController::setCycling(bool riding) {
  game.save->set("onBike", riding);
  player->stepFrames = riding ? BICYCLE_PACE : PACE;
  if (game.music) game.music->playMap(game.data, map->id, riding, player->surfing);
}

// save may be the game's own or another table. What isn't kept on the player, the bicycle and
// lastOutdoor, comes from the game's save, and lastOutdoor is copied deeply so that the two share
// no table.
void OverworldController::captureSave(Table& save) {
  if (!map || !player) return;
  Table& place = save.child("player");
  place.set("map", map->id);
  place.set("x", player->cellX);
  place.set("y", player->cellY);
  place.set("facing", player->facing);
  place.set("surfing", player->surfing);
  save.set("onBike", game.save->get("onBike").truthy());
  if (&save != game.save.get()) save.set("lastOutdoor", deepCopy(game.save->get("lastOutdoor")));
}

}  // namespace gen1
