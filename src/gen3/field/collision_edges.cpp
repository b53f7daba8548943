// Jumping down ledges, and crossing the edge to a connected map.
#include "core/coll_permissions.hpp"
#include "gen3/audio/audio.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/field.hpp"
#include "gen3/field/field_effects.hpp"
#include "gen3/field/ghosts.hpp"
#include "gen3/field/map.hpp"
#include "gen3/field/objects.hpp"
#include "gen3/field/player.hpp"
#include "gen3/field/warp.hpp"

namespace gen3 {

using core::CollPermissions;

std::optional<Cell> Collision::ledgeLanding(int fromX, int fromY, std::string_view dir) const {
  const Direction* way = directionOf(dir);
  if (!way) return {};
  // The ledge is one step ahead and the landing two: from (5, 5) going down they are (5, 6) and
  // (5, 7).
  const Cell ledge = Cell{fromX, fromY} + way->delta, landing = ledge + way->delta;
  const int code = cell(ledge.x, ledge.y);
  // The ledge must point the way the avatar moves, and the cell behind it must be walkable.
  if (!CollPermissions::isLedge(code) || !CollPermissions::points(code, dir) || !isWalkable(landing.x, landing.y)) return {};
  if (field_.objects->hasMap() && field_.objects->blocks(landing.x, landing.y)) return {};  // the landing is occupied
  return landing;
}

std::optional<Cell> Collision::connectionLanding(const MapDef& dest, const Connection& connection, std::string_view dir, int fromX,
                                                 int fromY) {
  const Cell size = Connections::sizeOf(dest);
  // The offset shifts the position along the shared edge. Going up from x = 12 with offset 4 into
  // a map of 20 by 30 cells lands on (8, 29), its bottom row.
  const int along = connection.offset;
  Cell at;
  if (dir == "up")
    at = {fromX - along, size.y - 1};
  else if (dir == "down")
    at = {fromX - along, 0};
  else if (dir == "left")
    at = {size.x - 1, fromY - along};
  else if (dir == "right")
    at = {0, fromY - along};
  else
    return {};
  // The neighbour may be shorter than the edge: x = 2 with offset 4 gives -2, so there is no
  // landing.
  if (at.x < 0 || at.y < 0 || at.x >= size.x || at.y >= size.y) return {};
  return at;
}

auto Collision::findCrossing(int fromX, int fromY, std::string_view dir) const -> std::optional<Crossing> {
  const Direction* way = directionOf(dir);
  if (!way || !mapDef_ || !mapDef_->connections) return {};
  auto edge = Connections::incoming(*mapDef_, way->compass, fromX, fromY, [&](std::string_view map) { return field_.map->defOf(map); });
  if (!edge) return {};
  // Has to be computed before the moves below empty the connection and the definition.
  const auto landing = connectionLanding(*edge->def, edge->connection, dir, fromX, fromY);
  if (!landing) return {};
  return Crossing{std::move(edge->connection.map), std::move(edge->def), *landing, way->delta};
}

// Whether the avatar can enter the cell beyond the edge: floor, blocked sides, elevation, people.
bool Collision::canCross(const Crossing& crossing, Cell from, std::string_view dir) const {
  constexpr int LAND_LEVEL = 3, ANY_LEVEL = 15;
  const PlayerState& avatar = *field_.game.player;
  const MapDef* dest = crossing.def.get();
  const Cell to = crossing.landing;
  // The destination is not bound yet, so its layout is asked directly; `refusal` reads the grid of
  // the current map.
  const bool water = isWaterOn(dest, to.x, to.y);
  if (const LayoutNative* layout = dest->midLayout.get()) {
    const int code = layout->collAt(to.x, to.y);
    const bool walkable = !CollPermissions::isLedge(code) && CollPermissions::isWalkable(code);
    if (!walkable && !CollPermissions::isWater(code)) return false;
    if (water && !avatar.surfing) return false;
  }
  if (sidesBlock(dir, behavior(from.x, from.y), behaviorOn(dest, to.x, to.y))) return false;
  // For a surfing avatar, dry ground must be at `LAND_LEVEL` and water at the avatar's own height.
  // Water at 0 or 15, or an avatar at 0, passes.
  if (const auto height = elevationOn(dest, to.x, to.y); avatar.surfing && height) {
    if (!water && *height != LAND_LEVEL) return false;
    if (water && *height != 0 && *height != ANY_LEVEL && avatar.elevation != 0 && *height != avatar.elevation) return false;
  }
  return !field_.ghosts->blocksOn(crossing.map, *dest, to.x, to.y);
}

// The step over the edge begins on the old map and goes on, without a break, in the coordinates of the new one.
bool Collision::tryConnection(int fromX, int fromY, std::string_view dir, bool run) {
  // A running script or warp has control of the avatar, so no crossing may begin.
  if (field_.scriptRunning() || field_.warp->isBusy()) return false;
  const auto crossing = findCrossing(fromX, fromY, dir);
  if (!crossing || !canCross(*crossing, {fromX, fromY}, dir)) return false;
  const std::string facing(dir);  // the caller's text may be the avatar's own
  const Cell to = crossing->landing;
  PlayerState& avatar = *field_.game.player;
  // Saved before the load and put back after it, so that the walking animation carries on across
  // the edge.
  const int stepAnim = avatar.stepAnim;
  if (!field_.map->load(crossing->map, {.x = to.x, .y = to.y, .facing = facing, .seamless = true, .depth1Connections = true})) return false;

  const Player::StepTime time = field_.player->ordinaryStepFrames(run);
  avatar.stepAnim = stepAnim;
  // The step starts one cell outside the new map: landing on (8, 29) going up, it begins at (8,
  // 30).
  field_.player->placeForStep(to - crossing->delta, to, facing, time);
  // `to` is in the new map's coordinates, so these tests must follow the load.
  if (avatar.surfing && !isWater(to.x, to.y)) {
    avatar.dismounting = true;
    if (field_.game.audio) field_.game.audio->stopSurfMusic();
  }
  field_.player->syncSavePosition();
  if (isGrass(to.x, to.y)) field_.effects->tallGrassAt(to.x, to.y, false);
  return true;
}

std::optional<Cell> Collision::scriptConnection(int fromX, int fromY, std::string_view dir) {
  // Unlike `tryConnection`, this does not ask `canCross`: the script decides whether the avatar
  // goes.
  const auto crossing = findCrossing(fromX, fromY, dir);
  if (!crossing) return {};
  PlayerState& avatar = *field_.game.player;
  // `from` is the avatar's present cell in the new map's coordinates, and `shift` turns old
  // coordinates into new ones. From (12, 0) up to (8, 29), `from` is (8, 30) and `shift` is (-4,
  // 30).
  const Cell to = crossing->landing, from = to - crossing->delta, shift = from - Cell{fromX, fromY};
  // Must run before the load replaces the map; the load then receives these people through
  // `carry`.
  const CarriedPeople carried = field_.objects->carryOut(shift.x, shift.y);
  const std::string facing = avatar.facing;
  if (!field_.map->load(
          crossing->map,
          {.x = to.x, .y = to.y, .facing = facing, .seamless = true, .depth1Connections = true, .keepScript = true, .carry = &carried}))
    return {};
  // Puts the avatar where it already stood, now in new coordinates. The step to the returned
  // landing is left to the caller.
  field_.player->place(from);
  return to;
}

}  // namespace gen3
