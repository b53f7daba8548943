// The cave before the league: boulders on switches open barriers, and one hole leads a floor down.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {
namespace {

// x and y are the cell a boulder must reach, while bx and by count in the map's blocks, as
// replaceBlock expects.
struct Switch {
  std::string_view map;
  int x, y;
  std::string_view flag;
  int bx, by, closed, open;  // the barrier's block, and its two states
};
// The blocks differ by barrier, so each row has its own pair: on the second floor the first switch
// turns 0x37 into 0x15, the second 0x25 into 0x1D. The third floor's other flag has no row, as it
// belongs to the hole.
constexpr Switch SWITCHES[] = {
    {maps::LEAGUE_ROAD_1F, 17, 13, flags::EVENT_LEAGUE_ROAD_1_BOULDER_ON_SWITCH, 4, 6, 0x25, 0x1D},
    {maps::LEAGUE_ROAD_2F, 1, 16, flags::EVENT_LEAGUE_ROAD_2_BOULDER_ON_SWITCH1, 3, 4, 0x37, 0x15},
    {maps::LEAGUE_ROAD_2F, 9, 16, flags::EVENT_LEAGUE_ROAD_2_BOULDER_ON_SWITCH2, 11, 7, 0x25, 0x1D},
    {maps::LEAGUE_ROAD_3F, 3, 5, flags::EVENT_LEAGUE_ROAD_3_BOULDER_ON_SWITCH1, 3, 5, 0x25, 0x1D},
};
constexpr int HOLE_X = 23, HOLE_Y = 15;  // on the third floor

// Closes barriers as well as opening them, since a replaced block stays.
void enterLeagueRoad(Overworld& ow, const Arrival&) {
  // Coming up to the second floor resets the first floor's switch, so its barrier is closed again
  // on the next visit there.
  if (ow.map->id == maps::LEAGUE_ROAD_2F) ow.game.save->child("flags").set(flags::EVENT_LEAGUE_ROAD_1_BOULDER_ON_SWITCH, {});
  for (const Switch& at : SWITCHES)
    if (at.map == ow.map->id) ow.replaceBlock(at.bx, at.by, hasFlag(ow, at.flag) ? at.open : at.closed);
}

// Called with the boulder in its new cell. A switch works once: with its flag set it is passed
// over, and pushing the boulder off again doesn't close the barrier.
void boulderMoved(Overworld& ow, const Ref<Actor>& boulder) {
  for (const Switch& at : SWITCHES) {
    if (at.map != ow.map->id || at.x != boulder->cellX || at.y != boulder->cellY || hasFlag(ow, at.flag)) continue;
    setFlag(ow, at.flag);
    ow.replaceBlock(at.bx, at.by, at.open);
  }
  bool fell = ow.map->id == maps::LEAGUE_ROAD_3F && boulder->cellX == HOLE_X && boulder->cellY == HOLE_Y;
  // Only the first boulder falls, until enterLeagueApproach clears the flag.
  if (!fell || hasFlag(ow, flags::EVENT_LEAGUE_ROAD_3_BOULDER_ON_SWITCH2)) return;
  setFlag(ow, flags::EVENT_LEAGUE_ROAD_3_BOULDER_ON_SWITCH2);
  // The boulder that was pushed is hidden by its own name, and a separate object on the floor
  // below stands for it from now on.
  hideObject(ow, maps::LEAGUE_ROAD_3F, std::string(boulder->name()));
  showObject(ow, maps::LEAGUE_ROAD_2F, objects::LEAGUEROAD2F_BOULDER3);
}

// The player lands on the second floor at (22, 16) and keeps his facing; true tells the caller
// that the step has been dealt with.
bool fallInLeagueRoad(Overworld& ow, int x, int y) {
  if (x != HOLE_X || y != HOLE_Y) return false;
  ow.fallThroughHole(maps::LEAGUE_ROAD_2F, 22, 16, ow.player->facing);
  return true;
}

constexpr MapModule LEAGUE_ROAD_MAPS[] = {
    {.map = maps::LEAGUE_ROAD_1F, .onEnter = enterLeagueRoad, .onBoulderMoved = boulderMoved},
    {.map = maps::LEAGUE_ROAD_2F, .onEnter = enterLeagueRoad, .onBoulderMoved = boulderMoved},
    {.map = maps::LEAGUE_ROAD_3F, .onEnter = enterLeagueRoad, .onStep = fallInLeagueRoad, .onBoulderMoved = boulderMoved},
};

}  // namespace

std::span<const MapModule> leagueRoadMaps() { return LEAGUE_ROAD_MAPS; }

}  // namespace gen1
