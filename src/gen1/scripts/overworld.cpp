#include "gen1/scripts/overworld.hpp"

namespace gen1 {

FIELDS(MapRenderer)
const Operation MapRenderer::OPERATIONS[] = {{"rebuild", [](Args a) {
                                                self<MapRenderer>(a).rebuild();
                                                return Results();
                                              }}};

// --- the map

FIELDS(Map, id, def, widthCells, signAt, renderer)

static int whole(Args arguments, size_t i) { return argument(arguments, i).whole(); }

const Operation Map::OPERATIONS[] = {
    {"inBounds", [](Args a) { return Results(self<Map>(a).inBounds(whole(a, 1), whole(a, 2))); }},
    {"isWalkableCell", [](Args a) { return Results(self<Map>(a).isWalkableCell(whole(a, 1), whole(a, 2))); }},
    {"warpAtCell", [](Args a) { return Results(self<Map>(a).warpAtCell(whole(a, 1), whole(a, 2))); }},
    {"blockAt", [](Args a) { return Results(self<Map>(a).blockAt(whole(a, 1), whole(a, 2))); }},
    {"setBlock", [](Args a) { return Results(self<Map>(a).setBlock(whole(a, 1), whole(a, 2), whole(a, 3))); }},
    // The same under the names that a hosted game uses.
    {"isWalkable", [](Args a) { return Results(self<Map>(a).isWalkableCell(whole(a, 1), whole(a, 2))); }},
    {"cellCollision", [](Args a) { return Results(self<Map>(a).grid->codeAt(whole(a, 1), whole(a, 2))); }},
    {"warpAt", [](Args a) {
       Value warp = self<Map>(a).warpAtCell(whole(a, 1), whole(a, 2));
       return warp.isNone() ? Results(Value()) : Results(table({{"def", warp}}));
     }}};

Map::Map(std::unique_ptr<core::MapGrid> ground)
    : grid(std::move(ground)), id(grid->id), def(grid->def), widthCells(grid->widthCells()), renderer(make<MapRenderer>()) {
  readSigns();
}

void Map::readSigns() {
  signAt = table();
  Value signs = def->get("signs");
  for (int i = 1; !signs[i].isNone(); ++i) signAt->set(signs[i]["y"].whole() * widthCells + signs[i]["x"].whole(), signs[i]);
}

Value Map::warpAtCell(int x, int y) const {
  int number = grid->warpAt(x, y);
  return number ? grid->warp(number) : Value();
}

// --- the overworld

FIELDS(Emote, frames, object, bubble)
FIELDS(ScriptMove, actor, direction, cells, collide)
FIELDS(PendingScript)
FIELDS(Overworld, map, player, npcs, runner, transitioning, scriptMoves, pendingScripts, parallelRunners, parallelQueue, emote, engaging,
       teleportOut, dustAnim, cutAnim, fishPose, followerHop, healAnim, flyAnim, flyArrive, flyHidden, noNpcFacePlayer, doorWarp, luckySlot,
       prizeWindow)

static Results warpTo(Args a) {
  self<Overworld>(a).warpToMapId(argument(a, 1).text(), whole(a, 2), whole(a, 3), argument(a, 4).text("down"));
  return Results();
}

static Overworld::Done done(Args a, size_t i) {
  return [&game = self<Overworld>(a).game, function = argument(a, i)] {
    if (function.isFunction()) game.runtime.run(function, {});
  };
}

static Results engage(Args a) {
  Engagement how{.endText = std::string(argument(a, 3).text()),
                 .skipOwnText = argument(a, 4).truthy(),
                 .jingle = std::string(argument(a, 5).text()),
                 .jinglePage = whole(a, 7)};
  if (Value shown = argument(a, 6); shown.isFlag()) how.rewardShown = shown.truthy();
  self<Overworld>(a).engageTrainer(argument(a, 1).as<Actor>(), done(a, 2), std::move(how));
  return Results();
}

const Operation Overworld::OPERATIONS[] = {
    {"npcByIndex", [](Args a) { return Results(self<Overworld>(a).npcByIndex(whole(a, 1))); }},
    {"npcByName", [](Args a) { return Results(self<Overworld>(a).npcByName(argument(a, 1).text())); }},
    {"npcAtCell", [](Args a) { return Results(self<Overworld>(a).npcAtCell(whole(a, 1), whole(a, 2))); }},
    {"queueScript",
     [](Args a) {
       auto& ow = self<Overworld>(a);
       if (Table* rows = argument(a, 1).table()) ow.queueScript(Script(rows), RunOptions::from(ow.game, argument(a, 2)));
       return Results();
     }},
    {"scriptMove",
     [](Args a) {
       self<Overworld>(a).scriptMove(argument(a, 1).as<Actor>(), argument(a, 2).text(), whole(a, 3), done(a, 4),
                                     argument(a, 5)["collide"].truthy());
       return Results();
     }},
    {"startWarpTo",
     [](Args a) {
       self<Overworld>(a).startWarpTo(argument(a, 1).text(), whole(a, 2), whole(a, 3), argument(a, 4).text("down"), done(a, 5),
                                      argument(a, 6).truthy());
       return Results();
     }},
    {"engageTrainer", engage},
    {"showMapText",
     [](Args a) {
       self<Overworld>(a).showMapText(argument(a, 1).text(), argument(a, 2).as<Actor>(), done(a, 3));
       return Results();
     }},
    {"replaceBlock",
     [](Args a) {
       self<Overworld>(a).replaceBlock(whole(a, 1), whole(a, 2), whole(a, 3));
       return Results();
     }},
    {"trainerDefeated",
     [](Args a) {
       const Actor* object = argument(a, 1).as<Actor>();
       return Results(object && self<Overworld>(a).trainerDefeated(*object));
     }},
    {"warpToMapId", warpTo},
    {"setMap", warpTo}};

Overworld::Overworld(Game& owner)
    : game(owner), scripts(owner), runner(make<ScriptRunner>(*this)), parallelRunners(list()), parallelQueue(list()) {
  screenId = "OverworldController";
  isOverworld = isOpaque = true;
}

template <class F>
static Ref<Actor> first(const std::vector<Ref<Actor>>& npcs, F matches) {
  auto found = std::find_if(npcs.begin(), npcs.end(), [&](const Ref<Actor>& npc) { return matches(*npc); });
  return found == npcs.end() ? nullptr : *found;
}
Ref<Actor> Overworld::npcByIndex(int index) const {
  return first(npcs, [&](const Actor& npc) { return npc.index() == index; });
}
Ref<Actor> Overworld::npcByName(std::string_view name) const {
  return first(npcs, [&](const Actor& npc) { return npc.name() == name; });
}
Ref<Actor> Overworld::npcAtCell(int x, int y) const {
  return first(npcs, [&](const Actor& npc) { return npc.cellX == x && npc.cellY == y; });
}

}  // namespace gen1
