// The twin islands' cave: the player can fall through the holes, too, and boulders return upstairs if he leaves with a chain of them
// unfinished.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "gen1/scripts/story.hpp"
#include "gen1/scripts/victories.hpp"

namespace gen1 {
namespace {

// Lets the player drop through holes from floor to floor and puts boulders back if a chain was
// left unfinished. A step on any of the four upper floors is looked up in the table of holes, and
// a match drops the player to the floor below. Entering the first floor sets a flag; the route
// outside reads and clears it, and then resets each chain that lacks a boulder. A gym's lock block
// is also set here on entry.
struct Hole {
  std::string_view map;
  int x, y;
  std::string_view below;
  int landsX, landsY;
};
// Landing cells are never holes themselves, so one fall doesn't set off the next. From 1F (17, 6)
// the player lands at B1F (18, 7), right beside the next hole at (18, 6).
constexpr Hole HOLES[] = {
    {maps::RIPTIDE_ISLANDS_1F, 17, 6, maps::RIPTIDE_ISLANDS_B1F, 18, 7},
    {maps::RIPTIDE_ISLANDS_1F, 24, 6, maps::RIPTIDE_ISLANDS_B1F, 23, 7},
    {maps::RIPTIDE_ISLANDS_B1F, 18, 6, maps::RIPTIDE_ISLANDS_B2F, 19, 7},
    {maps::RIPTIDE_ISLANDS_B1F, 23, 6, maps::RIPTIDE_ISLANDS_B2F, 22, 7},
    {maps::RIPTIDE_ISLANDS_B2F, 19, 6, maps::RIPTIDE_ISLANDS_B3F, 18, 7},
    {maps::RIPTIDE_ISLANDS_B2F, 22, 6, maps::RIPTIDE_ISLANDS_B3F, 19, 7},
    {maps::RIPTIDE_ISLANDS_B3F, 3, 16, maps::RIPTIDE_ISLANDS_B4F, 4, 14},
    {maps::RIPTIDE_ISLANDS_B3F, 6, 16, maps::RIPTIDE_ISLANDS_B4F, 5, 14},
};

bool fallInRiptide(Overworld& ow, int x, int y) {
  for (const Hole& hole : HOLES)
    if (hole.map == ow.map->id && hole.x == x && hole.y == y) {
      ow.fallThroughHole(hole.below, hole.landsX, hole.landsY, ow.player->facing);
      return true;
    }
  return false;
}

// A boulder is a separate map object on each floor it can reach, so falling means that one object
// is hidden and another shown. The first chain runs from 1F down to B3F, the second from B3F to
// B4F. The BELOW lists hold every later place of the two boulders in TOP.
constexpr MapObject FIRST_TOP[] = {{maps::RIPTIDE_ISLANDS_1F, objects::RIPTIDEISLANDS1F_BOULDER1},
                                   {maps::RIPTIDE_ISLANDS_1F, objects::RIPTIDEISLANDS1F_BOULDER2}},
                    FIRST_BELOW[] = {{maps::RIPTIDE_ISLANDS_B1F, objects::RIPTIDEISLANDSB1F_BOULDER1},
                                     {maps::RIPTIDE_ISLANDS_B1F, objects::RIPTIDEISLANDSB1F_BOULDER2},
                                     {maps::RIPTIDE_ISLANDS_B2F, objects::RIPTIDEISLANDSB2F_BOULDER1},
                                     {maps::RIPTIDE_ISLANDS_B2F, objects::RIPTIDEISLANDSB2F_BOULDER2},
                                     {maps::RIPTIDE_ISLANDS_B3F, objects::RIPTIDEISLANDSB3F_BOULDER5},
                                     {maps::RIPTIDE_ISLANDS_B3F, objects::RIPTIDEISLANDSB3F_BOULDER6}},
                    SECOND_TOP[] = {{maps::RIPTIDE_ISLANDS_B3F, objects::RIPTIDEISLANDSB3F_BOULDER2},
                                    {maps::RIPTIDE_ISLANDS_B3F, objects::RIPTIDEISLANDSB3F_BOULDER3}},
                    SECOND_BELOW[] = {{maps::RIPTIDE_ISLANDS_B4F, objects::RIPTIDEISLANDSB4F_BOULDER1},
                                      {maps::RIPTIDE_ISLANDS_B4F, objects::RIPTIDEISLANDSB4F_BOULDER2}};

void resetBoulders(Overworld& ow, std::span<const MapObject> top, std::span<const MapObject> below) {
  // Both loops are needed: showing the top objects without hiding the lower ones would leave the
  // same boulder on two floors.
  for (const MapObject& boulder : top) showObject(ow, boulder.map, boulder.object);
  for (const MapObject& boulder : below) hideObject(ow, boulder.map, boulder.object);
}

void resetUnfinishedChains(Overworld& ow, const Arrival&) {
  // The flag limits the reset to the first arrival on the route after a visit to the cave.
  // Clearing it below makes later entries return here.
  if (!hasFlag(ow, flags::EVENT_IN_RIPTIDE_ISLANDS)) return;
  ow.game.save->child("flags").set(flags::EVENT_IN_RIPTIDE_ISLANDS, {});
  // A chain is finished only when both its boulders are down. With just one down, both start again
  // from the top. The second chain is judged by itself, so a finished one stays as it is.
  if (!hasFlag(ow, flags::EVENT_RIPTIDE3_BOULDER1_DOWN_HOLE) || !hasFlag(ow, flags::EVENT_RIPTIDE3_BOULDER2_DOWN_HOLE))
    resetBoulders(ow, FIRST_TOP, FIRST_BELOW);
  if (!hasFlag(ow, flags::EVENT_RIPTIDE4_BOULDER1_DOWN_HOLE) || !hasFlag(ow, flags::EVENT_RIPTIDE4_BOULDER2_DOWN_HOLE))
    resetBoulders(ow, SECOND_TOP, SECOND_BELOW);
}

constexpr MapModule RIPTIDE_MAPS[] = {
    {.map = maps::RIPTIDE_ISLANDS_1F,
     .onEnter = [](Overworld& ow, const Arrival&) { setFlag(ow, flags::EVENT_IN_RIPTIDE_ISLANDS); },
     .onStep = fallInRiptide},
    {.map = maps::RIPTIDE_ISLANDS_B1F, .onStep = fallInRiptide},
    {.map = maps::RIPTIDE_ISLANDS_B2F, .onStep = fallInRiptide},
    {.map = maps::RIPTIDE_ISLANDS_B3F, .onStep = fallInRiptide},
    {.map = maps::ROUTE_20, .onEnter = resetUnfinishedChains},
    {.map = maps::TOWN5_GYM,
     .onEnter =
         [](Overworld& ow, const Arrival&) {
           // While the second lock is shut, its block is put in on each entry. Once the flag is
           // set, the map's own block is left alone.
           if (!hasFlag(ow, flags::EVENT_2ND_LOCK_OPENED)) ow.replaceBlock(2, 2, 0x24);
         }},
};

}  // namespace

std::span<const MapModule> riptideMaps() { return RIPTIDE_MAPS; }

}  // namespace gen1
