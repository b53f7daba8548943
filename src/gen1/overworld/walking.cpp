// Walking: the player by the buttons, actors by scripts, and people who wander about.
#include "core/ids/gen1_sounds.hpp"
#include "gen1/overworld/follower.hpp"
#include "gen1/overworld/overworld_controller.hpp"

namespace gen1 {

using core::Cell;
using core::CollPermissions;

static constexpr int DUST = 16;  // steps for which dust shows behind a pushed boulder

// --- cells

OverworldController::Spot OverworldController::spotAt(Cell cell) const {
  // The current map is asked first, then the neighbours, with the cell shifted by their offset:
  // for a neighbour at {20, 0}, cell {21, 3} becomes {1, 3}. A cell on none of them gives a Spot
  // without a grid, which blocked() treats as closed.
  if (map->grid->inBounds(cell.x, cell.y)) return {map->grid.get(), nullptr, cell};
  for (const NeighbourMap& next : neighbours_) {
    Cell there{cell.x - next.at.x, cell.y - next.at.y};
    if (next.map->grid->inBounds(there.x, there.y)) return {next.map->grid.get(), &next, there};
  }
  return {};
}

// A walking actor holds two cells, the one it leaves and the one it is heading for. blocked()
// refuses both to others, so two walkers do not end up in one cell.
static bool at(const Actor& actor, Cell cell) {
  return (actor.cellX == cell.x && actor.cellY == cell.y) || (actor.targetX == cell.x && actor.targetY == cell.y);
}

// `except` is the walker itself, which its own cell would otherwise stop. The player is looked for
// on the current map only, and people on a neighbouring map count only if shown() agrees.
bool OverworldController::taken(const Spot& spot, const Actor* except) const {
  if (!spot.beyond && player.get() != except && at(*player, spot.cell)) return true;
  for (const Ref<Actor>& npc : spot.beyond ? spot.beyond->npcs : npcs)
    if (npc.get() != except && at(*npc, spot.cell) && !npc->def->get("thin").truthy() &&
        (!spot.beyond || shown(spot.beyond->map->id, *npc->def)))
      return true;
  return false;
}

bool OverworldController::blocked(const Actor& walker, std::string_view direction) const {
  const Cell from{walker.cellX, walker.cellY}, to = from + core::towards(direction);
  const Spot here = spotAt(from), there = spotAt(to);
  const bool mayLeave = &walker == player.get();
  if (!there.grid || (there.beyond && !mayLeave) || core::MapGrid::walledOff(here.code(), there.code(), direction)) return true;
  const bool water = CollPermissions::isWater(there.code());
  if (CollPermissions::isWall(there.code()) || CollPermissions::isLedge(there.code())) return true;
  // Stepping from land to water or back is refused to all but a surfing player, whose surfing
  // startWalk() ends as the step towards land begins.
  if (water != CollPermissions::isWater(here.code()) && !(mayLeave && walker.surfing)) return true;
  if (!mayLeave && map->grid->warpAt(to.x, to.y)) return true;  // people never stand on a warp
  return taken(there, &walker);
}

// --- a cell at a time

void OverworldController::startWalk(Actor& walker, std::string_view direction, int cells) {
  const bool isPlayer = &walker == player.get();
  walker.startWalk(direction, walker.stepFrames.value_or(isPlayer ? PACE : OBJECT_PACE), cells);
  if (!isPlayer) return;
  follower_->playerLeaves({walker.cellX, walker.cellY}, *walker.stepFramesCur * cells);
  if (walker.surfing && CollPermissions::isLand(spotAt({*walker.targetX, *walker.targetY}).code())) setSurfing(false);
}

// --- walks that scripts ask for

void OverworldController::scriptMove(const Ref<Actor>& actor, std::string_view direction, int cells, Done done, bool collide) {
  if (!actor) {
    if (done) done();
    return;
  }
  auto move = make<ScriptMove>();
  move->actor = actor;
  move->direction = direction;
  // Two cells asked for in mid-step are stored as 3: the end of the current step takes one off and
  // two full cells remain. Marching gets no extra, because there `cells` is a time and not a
  // distance.
  move->cells = cells + (actor->moving && !direction.empty() && !scripted(*actor));  // the step that has begun ends first
  move->collide = collide;
  move->done = std::move(done);
  scriptMoves.push_back(move);
}

void OverworldController::marchInPlace(const Ref<Actor>& object) { scriptMove(object, {}, object->stepFrames.value_or(OBJECT_PACE)); }

// True: the move has ended.
bool OverworldController::continueScriptMove(ScriptMove& move) {
  Actor& actor = *move.actor;
  if (move.direction.empty()) {  // marching in place: `cells` counts steps of the clock
    // The count is lowered before it is tested. Starting at 16 it runs from 15 to 0, and walkPhase
    // is true from 11 down to 4, eight steps in the middle; the last step leaves it false.
    actor.walkPhase = --move.cells > 0 && move.cells % 16 >= 4 && move.cells % 16 < 12;
    return move.cells <= 0;
  }
  // Reached at the start and between cells, so collision is checked again for each cell. A blocked
  // walk ends early but still counts as finished, and its callback runs.
  if (!actor.moving) {
    if (move.cells <= 0) return true;
    if (move.collide && blocked(actor, move.direction)) {
      actor.facing = move.direction;
      return true;
    }
    startWalk(actor, move.direction);
  }
  if (!actor.advance()) return false;
  if (&actor == player.get() && !map->inBounds(actor.cellX, actor.cellY)) crossSeam();
  return --move.cells <= 0;
}

void OverworldController::moveScripted() {
  if (scriptMoves.empty()) return;
  // These are copies, since callbacks may queue moves of their own. Finished moves leave the list
  // before the callbacks run, so scripted() no longer reports them, and a newly queued move first
  // advances in the next call.
  std::vector<Ref<ScriptMove>> all = scriptMoves, over;
  for (const Ref<ScriptMove>& move : all)
    if (continueScriptMove(*move)) over.push_back(move);
  // All actors move before the first callback runs, so that those who started together stay in step.
  std::erase_if(scriptMoves, [&](const Ref<ScriptMove>& move) { return std::find(over.begin(), over.end(), move) != over.end(); });
  for (const Ref<ScriptMove>& move : over)
    if (auto done = std::exchange(move->done, nullptr)) done();
}

bool OverworldController::scripted(const Actor& actor) const {
  return std::any_of(scriptMoves.begin(), scriptMoves.end(), [&](const Ref<ScriptMove>& move) { return move->actor.get() == &actor; });
}

// --- people who wander about

void OverworldController::wander() {
  for (const NeighbourMap& next : neighbours_)  // people on neighbouring maps finish the step in which the player left their map
    for (const Ref<Actor>& npc : next.npcs)
      if (npc->moving && !scripted(*npc)) npc->advance();
  // Asked once for the whole round: while something else is going on, people finish the step they
  // are in but begin no new one.
  const bool still = busy();
  for (const Ref<Actor>& npc : npcs) {
    if (npc->moving) {
      if (!scripted(*npc)) npc->advance();
      continue;
    }
    if (still) continue;
    if (std::string_view way = npc->strollDirection(wandering_); !way.empty() && !blocked(*npc, way)) startWalk(*npc, way);
  }
}

// --- the player

void OverworldController::walk() {
  steering_.tick();
  if (player->moving) {
    if (scripted(*player)) return;
    menuWanted_ = menuWanted_ || game.input->wasPressed("start");
    if (hopLeft_ > 0) --hopLeft_;
    if (!player->advance()) return;
    afterStep();
    if (player && busy()) menuWanted_ = false;  // the step has started something else
    return;
  }
  // From here on the player stands still. A waiting message comes before the menu, the menu before
  // A, and A before walking; a call handles one of them at most.
  if (busy() || !pendingScripts.empty()) return;
  if (!pendingMessages_.empty()) {
    std::string line = std::move(pendingMessages_.front());
    pendingMessages_.erase(pendingMessages_.begin());
    return say(line);
  }
  if (std::exchange(menuWanted_, false) || game.input->wasPressed("start")) {
    sound(sounds::Start_Menu);
    captureSave(*game.save);
    game.screens.push(game, "StartMenu");
    return;
  }
  if (game.input->wasPressed("a")) return interact();
  if (std::string_view direction = steering_.step(*game.input, *player); !direction.empty()) tryWalk(direction);
}

// The warp of a mat, the ledge and the boulder are tried before the plain step. To blocked() a
// ledge is a wall and a boulder takes up its cell, so asking it first would turn hops and pushes
// into bumps.
void OverworldController::tryWalk(std::string_view direction) {
  const Cell here{player->cellX, player->cellY};
  const Spot ahead = spotAt(here + core::towards(direction));
  const bool edge = !ahead.grid || CollPermissions::isWall(ahead.code());
  if (edge && !steering_.keptWalking && map->grid->codeAt(here.x, here.y) == CollPermissions::MAT)
    if (Value warp = map->warpAtCell(here.x, here.y); !warp.isNone()) return takeWarp(warp);
  if (checkLedgeHop(direction)) return;
  if (canPushBoulders_ && !ahead.beyond && ahead.grid)
    if (Ref<Actor> boulder = npcAtCell(ahead.cell.x, ahead.cell.y); boulder && pushBoulder(boulder, direction)) return;
  if (blocked(*player, direction)) return bump();
  startWalk(*player, direction);
  player->advance();
}

void OverworldController::bump() {
  if (steering_.bumpSoundDue()) sound(sounds::Collision);
}

bool OverworldController::checkLedgeHop(std::string_view direction) {
  const Cell from{player->cellX, player->cellY};
  const int code = spotAt(from + core::towards(direction)).code();
  const Spot landing = spotAt(from + core::towards(direction, 2));
  if (player->moving || !CollPermissions::isLedge(code) || !CollPermissions::points(code, direction)) return false;
  // If the landing is not land, is another ledge or is taken, there is no hop; tryWalk() goes on
  // to blocked(), which refuses the ledge, and the player bumps.
  if (!CollPermissions::isLand(landing.code()) || CollPermissions::isLedge(landing.code()) || taken(landing, player.get())) return false;
  sound(sounds::Ledge_Jump);
  startWalk(*player, direction, 2);
  // tryWalk() does not advance the player after a hop, so walk() lowers this count beside each
  // advance: at 16 steps a cell, both take 32.
  hopLeft_ = 2 * *player->stepFramesCur;
  return true;
}

// --- boulders

bool OverworldController::pushBoulder(const Ref<Actor>& boulder, std::string_view direction) {
  if (!boulder->def || boulder->def->get("move") != "push" || blocked(*boulder, direction)) return false;
  sound(sounds::Push_Boulder);
  boulder->stepFrames = PACE;
  // The rest waits until moveScripted() reports the end of the push. The callback holds a
  // reference to the boulder meanwhile, and it tests the player last, since the script before it
  // may have changed the world.
  scriptMove(boulder, direction, 1, [this, boulder] {
    fallInHole(boulder);
    guarded("a boulder", [&] { scripts.onBoulderMoved(*this, boulder); });
    if (player) play(&Overworld::dustAnim, DUST, nullptr);
  });
  return true;
}

}  // namespace gen1
