// Walking: the player by the buttons, actors by scripts, and people who wander about.
#include <algorithm>

#include "gen2/overworld/map_view.hpp"
#include "gen2/overworld/world_controller.hpp"
#include "sound/music.hpp"

namespace gen2 {

using core::Cell;
using core::CollPermissions;

static constexpr std::string_view WAYS[] = {"up", "down", "left", "right"};
// Frames for one cell, so a smaller number is faster: a wanderer takes twice as long as an actor
// moved by a script.
static constexpr int OBJECT_PACE = 16, STROLLING_PACE = 32;

// --- cells

WorldController::Spot WorldController::spotAt(Cell cell) const {
  // This map comes first, then its neighbours. A neighbour's cells are counted from its own
  // corner: if it lies at (20,-4), cell (21,3) here is (1,7) there. A cell on no map gives a spot
  // without a grid, whose code is -1.
  if (map->grid->inBounds(cell.x, cell.y)) return {map->grid.get(), cell};
  for (const NeighbourMap& next : neighbours_) {
    Cell there{cell.x - next.at.x, cell.y - next.at.y};
    if (next.grid->inBounds(there.x, there.y)) return {next.grid.get(), there, true};
  }
  return {};
}

// A walker holds both the cell it leaves and the one it enters, so nobody else can step into
// either before the step is over.
static bool stands(const Actor& actor, Cell cell) {
  return (actor.cellX == cell.x && actor.cellY == cell.y) || (actor.targetX == cell.x && actor.targetY == cell.y);
}

// `except` is the walker who asks, who must not stand in his own way. Objects marked `thin` can be
// walked through, and cells beyond the edges are not checked for people.
bool WorldController::taken(const Spot& spot, const Actor* except) const {
  if (spot.beyond) return false;
  if (player.get() != except && stands(*player, spot.cell)) return true;
  return std::any_of(npcs.begin(), npcs.end(), [&](const Ref<Actor>& npc) {
    return npc.get() != except && stands(*npc, spot.cell) && !npc->def->get("thin").truthy();
  });
}

bool WorldController::blocked(const Actor& walker, std::string_view direction) const {
  const Cell from{walker.cellX, walker.cellY}, to = from + core::towards(direction);
  const Spot here = spotAt(from), there = spotAt(to);
  const bool isPlayer = &walker == player.get();
  // Only the player may leave the map over an edge. The codes of both cells matter here, because a
  // wall may lie between two open cells.
  if (!there.grid || (there.beyond && !isPlayer) || core::MapGrid::walledOff(here.code(), there.code(), direction)) return true;
  const int code = there.code();
  if (CollPermissions::isWall(code) || CollPermissions::isLedge(code)) return true;
  // The shore stops movement both ways, from land to water and back. A surfing player may cross
  // it, and `startWalk` then ends the surfing.
  if (CollPermissions::isWater(code) != CollPermissions::isWater(here.code()) && !(isPlayer && player->surfing)) return true;
  if (!isPlayer && map->grid->warpAt(to.x, to.y)) return true;  // people never stand on a warp
  return taken(there, &walker);
}

// Does not ask whether the way is free; callers that care check `blocked` first.
void WorldController::startWalk(Actor& walker, std::string_view direction, int cells) {
  const bool isPlayer = &walker == player.get();
  // Noted before the walk begins, since this is the cell that a follower has to enter.
  const Cell left{walker.cellX, walker.cellY};
  walker.startWalk(direction, walker.stepFrames.value_or(isPlayer ? pace() : STROLLING_PACE), cells);
  if (isPlayer && player->surfing && CollPermissions::isLand(spotAt({*walker.targetX, *walker.targetY}).code())) setPlayerState("walk");
  if (follower_ && leader_.get() == &walker && !follower_->moving) {
    // With the leader leaving (5,5) and the follower at (4,5), the way is (1,0), which is "right".
    // If the follower is not right beside that cell, no direction matches and it stays where it
    // is. It takes the leader's current pace, so both arrive together.
    const Cell way{left.x - follower_->cellX, left.y - follower_->cellY};
    for (std::string_view direction2 : WAYS)
      if (core::towards(direction2) == way) follower_->startWalk(direction2, *walker.stepFramesCur);
  }
}

void WorldController::setPlayerState(std::string_view state) {
  // Setting the same state again must not rebuild the looks or call for the song anew.
  if (playerState == state) return;
  playerState = state;
  player->surfing = state == "surf";
  if (view_) view_->rebuildLooks();
  playSong();
}

// --- walks that scripts ask for

void WorldController::walk(const Ref<Actor>& actor, std::vector<std::string> directions, Done done) {
  // With nothing to walk the callback runs at once, so whoever waits for it is not left hanging.
  if (!actor || directions.empty()) {
    if (done) done();
    return;
  }
  walks_.push_back({actor, std::move(directions), 0, std::move(done)});
}

void WorldController::follow(const Ref<Actor>& leader, const Ref<Actor>& follower) {
  // Leader and follower are set as a pair; if either is missing, both are cleared and the
  // following ends.
  leader_ = leader && follower ? leader : nullptr;
  follower_ = leader_ ? follower : nullptr;
}

void WorldController::moveObject(const Ref<Actor>& object, int x, int y) { object->place(x, y); }

void WorldController::moveScripted() {
  if (walks_.empty()) return;
  std::vector<Done> over;
  for (Walk& walk : walks_) {
    Actor& actor = *walk.actor;
    if (!actor.moving) {
      // "turn_left" and its like only turn the actor.
      while (walk.next < walk.way.size() && walk.way[walk.next].starts_with("turn_")) actor.facing = walk.way[walk.next++].substr(5);
      if (walk.next < walk.way.size()) {
        const int own = actor.stepFrames.value_or(&actor == player.get() ? pace() : OBJECT_PACE);
        // `startWalk` would give an actor without a pace of its own the slow strolling pace. The
        // script's pace is lent for this one call, and the actor's own value, even an empty one,
        // is put back after it.
        const auto kept = std::exchange(actor.stepFrames, own);
        startWalk(actor, walk.way[walk.next++]);
        actor.stepFrames = kept;
      }
    }
    // A walk begun just above gets its first frame in the same step. An actor that only turned is
    // not moving and falls through, so its walk can end at once.
    if (actor.moving && !actor.advance()) continue;
    if (&actor == player.get() && !map->grid->inBounds(actor.cellX, actor.cellY)) crossSeam();
    if (walk.next < walk.way.size()) continue;
    over.push_back(std::move(walk.done));
    // An empty actor marks the walk for removal. It is removed before the callbacks run, because a
    // callback may call `walk` and add to the list.
    walk.actor = nullptr;
  }
  // All actors move before the first callback runs, so that those who started together stay in step.
  std::erase_if(walks_, [](const Walk& walk) { return !walk.actor; });
  for (const Done& done : over)
    if (done) done();
}

void WorldController::emote(const Ref<Actor>& over, std::string_view kind, Done done) {
  bubble_ = {over, std::string(kind), 60, std::move(done)};
}

// --- people who wander about

void WorldController::wander() {
  // While the game is busy no new stroll begins, but the loop still lets a person in the middle of
  // a step finish it.
  const bool still = busy();
  for (const Ref<Actor>& npc : npcs) {
    const bool scripted = std::any_of(walks_.begin(), walks_.end(), [&](const Walk& walk) { return walk.actor == npc; });
    // `moveScripted` has already moved this actor in this step; a second advance would double its
    // speed.
    if (scripted) continue;
    if (npc->moving) {
      npc->advance();
      continue;
    }
    if (still) continue;
    if (std::string_view way = npc->strollDirection(wandering_); !way.empty() && !blocked(*npc, way)) startWalk(*npc, way);
  }
}

// --- the player

void WorldController::walkByButtons() {
  if (!forcedDirection_.empty()) {
    // The direction is taken out before it is used, so it carries the player one cell at most and
    // is dropped if the way is blocked.
    const std::string direction = std::exchange(forcedDirection_, {});
    if (!blocked(*player, direction)) startWalk(*player, direction);
    return;
  }
  const std::string_view direction = steering_.step(*game.input, *player);
  if (direction.empty()) return;
  const Cell here{player->cellX, player->cellY};
  const Spot ahead = spotAt(here + core::towards(direction));
  const bool edge = !ahead.grid || CollPermissions::isWall(ahead.code());
  // A warp on a mat works when the player walks against a wall or the end of the map from it, not
  // when he steps onto it.
  if (edge && !steering_.keptWalking && map->grid->codeAt(here.x, here.y) == CollPermissions::MAT)
    if (int number = map->grid->warpAt(here.x, here.y)) return takeWarp(map->grid->warp(number), {});
  // This has to come before `blocked`, which treats a ledge as a wall.
  if (tryLedge(direction)) return;
  if (canPushBoulders_ && !ahead.beyond)
    if (Ref<Actor> boulder = npcAtCell(ahead.cell.x, ahead.cell.y); boulder && pushBoulder(boulder, direction)) return;
  if (blocked(*player, direction)) {
    if (steering_.bumpSoundDue()) sound("Sfx_Bump");
    return;
  }
  startWalk(*player, direction);
  // `step` has already passed its check for a moving player, so without this first advance each
  // cell would take one step longer.
  player->advance();
}

bool WorldController::tryLedge(std::string_view direction) {
  const Cell from{player->cellX, player->cellY};
  const int code = spotAt(from + core::towards(direction)).code();
  const Spot landing = spotAt(from + core::towards(direction, 2));
  if (!CollPermissions::isLedge(code) || !CollPermissions::points(code, direction)) return false;
  // The cell behind the ledge must be free land and no ledge itself. Otherwise the ledge is left
  // to `blocked`, and the player bumps into it.
  if (!CollPermissions::isLand(landing.code()) || CollPermissions::isLedge(landing.code()) || taken(landing, player.get())) return false;
  sound("Sfx_JumpOverLedge");
  startWalk(*player, direction, 2);
  // Two cells at the current pace: at 16 frames a cell the hop lasts 32 steps. `step` counts them
  // down along with the player's advance.
  hopLeft_ = 2 * *player->stepFramesCur;
  return true;
}

bool WorldController::pushBoulder(const Ref<Actor>& boulder, std::string_view direction) {
  // The boulder is checked as a walker other than the player, so it cannot leave the map, enter
  // water from land or stop on a warp.
  if (boulder->def->get("move") != "push" || blocked(*boulder, direction)) return false;
  sound("Sfx_Strength");
  // The push is an ordinary scripted walk, which keeps `busy` true until the boulder has arrived.
  // The player himself stays where he is.
  walk(boulder, {std::string(direction)}, {});
  return true;
}

}  // namespace gen2
