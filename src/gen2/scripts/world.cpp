/*
 * Makes the map, the camera and the world usable by name through tables of operations and fields,
 * and answers the simple questions about them: who has a name, who stands on a cell, which warp
 * lies there. The operations take the object itself from the arguments and read their operands
 * from index 1. Moving, drawing and warping are left to the virtual methods of `World`.
 */
#include "gen2/scripts/world.hpp"

#include "gen2/scripts/script_machine.hpp"

namespace gen2 {

// The size is also part of the declaration in the header, so a new entry needs a change in both.
constexpr Operation Map::OPERATIONS[4] = {
    {"inBounds", [](Args a) { return Results(self<Map>(a).grid->inBounds(argument(a, 1).whole(), argument(a, 2).whole())); }},
    {"isWalkableCell", [](Args a) { return Results(self<Map>(a).grid->isWalkable(argument(a, 1).whole(), argument(a, 2).whole())); }},
    {"blockAt", [](Args a) { return Results(self<Map>(a).grid->blockAt(argument(a, 1).whole(), argument(a, 2).whole())); }},
    {"setBlock",
     [](Args a) { return Results(self<Map>(a).grid->setBlock(argument(a, 1).whole(), argument(a, 2).whole(), argument(a, 3).whole())); }},
};
FIELDS(Map, id, def)
FIELDS(Camera, x, y)

Map::Map(std::unique_ptr<core::MapGrid> ground) : grid(std::move(ground)), id(grid->id), def(grid->def) {}

constexpr Operation World::OPERATIONS[8] = {
    {"acceptsMenuInput", [](Args a) { return Results(self<World>(a).acceptsMenuInput()); }},
    {"landmarkName", [](Args a) { return Results(self<World>(a).landmarkName()); }},
    {"warpToMapId",
     [](Args a) {
       self<World>(a).warpToMapId(argument(a, 1).text(), argument(a, 2).whole(), argument(a, 3).whole(), argument(a, 4).text("down"));
       return Results();
     }},
    {"warpAt", [](Args a) { return Results(self<World>(a).warpAt(argument(a, 1).whole(), argument(a, 2).whole())); }},
    {"cellCollision", [](Args a) { return Results(self<World>(a).cellCollision(argument(a, 1).whole(), argument(a, 2).whole())); }},
    {"isWalkable", [](Args a) { return Results(self<World>(a).isWalkable(argument(a, 1).whole(), argument(a, 2).whole())); }},
    {"restoreMapMusic", [](Args a) { self<World>(a).restoreMapMusic(); }},
    {"useItem", [](Args a) { return Results(self<World>(a).useItem(argument(a, 1).text()).outcome); }},
};
FIELDS(World, map, player, npcs, camera, vm, events, objectMasks, mapScenes, variableSprites, playerState, backupWarp, flashUsed)

World::World(Game& owner) : game(owner), events(table()), objectMasks(table()), mapScenes(table()), variableSprites(table()) {}
World::~World() = default;

Ref<Actor> World::npcByName(std::string_view name) const {
  // The name "player" is tested first, so it means the player even if a person on the map is
  // called that.
  if (name == "player") return player;
  for (const Ref<Actor>& npc : npcs)
    if (npc->name() == name) return npc;
  return nullptr;
}

Ref<Actor> World::npcAtCell(int x, int y) const {
  // A walking person counts on two cells: on the way from (4, 5) to (5, 5) it is found at both.
  // The player is not among `npcs`, so not found here.
  for (const Ref<Actor>& npc : npcs)
    if ((npc->cellX == x && npc->cellY == y) || (npc->targetX == x && npc->targetY == y)) return npc;
  return nullptr;
}

// Writing and reading `objectMasks` need the same key, so the place must be counted alike wherever
// an object has no name.
Value World::objectMaskKey(const Table& object, int place) {
  Value name = object.get("name");
  return name.isText() ? name : Value(place);
}

Value World::warpAt(int x, int y) const {
  int number = map ? map->grid->warpAt(x, y) : 0;
  // Warp number 0 means that there is none, as does a missing map; the result is then an empty
  // value and not a table.
  return number ? Value(table({{"def", map->grid->warp(number)}})) : Value();
}

}  // namespace gen2
