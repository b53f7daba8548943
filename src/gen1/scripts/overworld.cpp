/*
 * Makes the map and the overworld usable by name for mods: `FIELDS` lists what can be read, and
 * the `OPERATIONS` tables map names to calls. An operation takes its object with `self`, reads its
 * arguments by position from 1 on, and passes them to the C++ method of the object. Small helpers
 * turn arguments into actors, directions and callbacks, with a fallback where one is missing. The
 * rest builds a map's lookup of signs and finds people among the visible ones.
 */
#include "gen1/scripts/overworld.hpp"

#include "creatures/creature.hpp"
#include "gen1/scripts/commands.hpp"

namespace base {
// A specialization must be declared before anything uses `As` for this type, so it stands ahead of
// the `FIELDS` lists.
template <>
struct As<Ref<gen1::Emote>> {
  static Value get(const Ref<gen1::Emote>& emote) { return Value(emote); }
  // Accepts an `Emote`, a table of its fields, or none, which clears it. A table becomes a new
  // `Emote`: one with just `frames` = 30 keeps the other defaults, so it has no bubble and is a
  // pause of 30 frames. The target is assigned only at the end, so an unknown key or a wrong value
  // leaves the old emote in place.
  static bool set(Ref<gen1::Emote>& emote, const Value& v) {
    Ref<gen1::Emote> made(v.as<gen1::Emote>());
    if (const Table* written = v.table()) {
      made = make<gen1::Emote>();
      for (const auto& [key, value] : *written)
        if (!made->set(key.text(), value)) return false;
    }
    // Tells a deliberate none from a value of some other type, which also leaves `made` null but
    // is refused.
    if (!made && !v.isNone()) return false;
    emote = std::move(made);
    return true;
  }
};
}  // namespace base

namespace gen1 {

FIELDS(MapRenderer)
const Operation MapRenderer::OPERATIONS[] = {{"rebuild", [](Args a) {
                                                self<MapRenderer>(a).rebuild();
                                                return Results();
                                              }}};

// --- the map

FIELDS(Map, id, def, widthCells, signAt, renderer)

const Operation Map::OPERATIONS[] = {
    {"inBounds", [](Args a) { return Results(self<Map>(a).inBounds(whole(a, 1), whole(a, 2))); }},
    {"isWalkableCell", [](Args a) { return Results(self<Map>(a).isWalkableCell(whole(a, 1), whole(a, 2))); }},
    {"warpAtCell", [](Args a) { return Results(self<Map>(a).warpAtCell(whole(a, 1), whole(a, 2))); }},
    {"blockAt", [](Args a) { return Results(self<Map>(a).blockAt(whole(a, 1), whole(a, 2))); }},
    {"setBlock", [](Args a) { return Results(self<Map>(a).setBlock(whole(a, 1), whole(a, 2), whole(a, 3))); }},
    // The same under the names that generation 2's maps use.
    {"isWalkable", [](Args a) { return Results(self<Map>(a).isWalkableCell(whole(a, 1), whole(a, 2))); }},
    {"cellCollision", [](Args a) { return Results(self<Map>(a).grid->codeAt(whole(a, 1), whole(a, 2))); }},
    {"warpAt", [](Args a) {
       // Under this name the warp comes wrapped as `def`, while `warpAtCell` returns the bare
       // record. A cell without a warp gives none instead of a table, so a caller can test the
       // result directly.
       Value warp = self<Map>(a).warpAtCell(whole(a, 1), whole(a, 2));
       return warp.isNone() ? Results(Value()) : Results(table({{"def", warp}}));
     }}};

// Members are initialised in the order of their declaration, so `grid` takes over `ground` first
// and the others read from `grid`; the parameter is empty by then. `readSigns` needs `def` and
// `widthCells`, hence its place in the body.
Map::Map(std::unique_ptr<core::MapGrid> ground)
    : grid(std::move(ground)), id(grid->id), def(grid->def), widthCells(grid->widthCells()), renderer(make<MapRenderer>()) {
  readSigns();
}

// Starts with a fresh table, so signs removed from `def` disappear here too. The list is read from
// 1 up to the first gap, and of two signs on one cell the later counts. On a map 20 cells wide,
// the sign at (3, 2) gets the key 2 · 20 + 3 = 43, the same sum that `sign` uses.
void Map::readSigns() {
  signAt = table();
  Value signs = def->get("signs");
  for (int i = 1; !signs[i].isNone(); ++i) signAt->set(signs[i]["y"].whole() * widthCells + signs[i]["x"].whole(), signs[i]);
}

// The grid numbers its warps from 1, which leaves 0 to mean that the cell has none.
Value Map::warpAtCell(int x, int y) const {
  int number = grid->warpAt(x, y);
  return number ? grid->warp(number) : Value();
}

// --- the overworld

FIELDS(Emote, frames, object, bubble, doneByMod)
FIELDS(ScreenFade, level, white)
FIELDS(ScriptMove, actor, direction, cells, collide)
FIELDS(PendingScript)
FIELDS(Overworld, map, player, npcs, runner, transitioning, scriptMoves, pendingScripts, parallelRunners, parallelQueue, emote, screenFade,
       engaging, teleportOut, dustAnim, cutAnim, fishPose, followerHop, healAnim, flyAnim, flyArrive, flyHidden, noNpcFacePlayer, doorWarp,
       luckySlot, prizeWindow)

static Overworld::Done done(Args a, size_t i) {
  // The callback may run long after the operation has returned, so it holds its own copy of the
  // function instead of `a`. An argument that is no function gives a callback that does nothing,
  // so mods may leave it out.
  return [&game = self<Overworld>(a).game, function = argument(a, i)] {
    if (function.isFunction()) game.runtime.run(function, {});
  };
}
static std::string_view facing(Args a, size_t i) { return argument(a, i).text("down"); }
// Null if the argument is not an actor; operations that need one test for it first.
static Ref<Actor> actor(Args a, size_t i) { return argument(a, i).as<Actor>(); }

// Turns a lambda without captures, given as a template argument, into the plain function that an
// `Operation` holds. `acts` is for calls without a result, `answers` for those whose value goes
// back to the caller.
template <auto ACT>
static Results acts(Args a) {
  ACT(self<Overworld>(a), a);
  return Results();
}
template <auto ANSWER>
static Results answers(Args a) {
  return Results(ANSWER(self<Overworld>(a), a));
}

static constexpr auto warpTo = acts<[](Overworld& ow, Args a) { ow.warpToMapId(text(a, 1), whole(a, 2), whole(a, 3), facing(a, 4)); }>;

// The texts are copied into strings, as the engagement can outlast the arguments. The arguments
// are not read in order: the sixth is the optional flag below, the seventh the page of the jingle.
static void startEngagement(Overworld& ow, Args a) {
  Engagement how{.endText = std::string(text(a, 3)),
                 .skipOwnText = argument(a, 4).truthy(),
                 .jingle = std::string(text(a, 5)),
                 .jinglePage = whole(a, 7)};
  // Set only by a real true or false. Otherwise it stays absent, and the presence of `endText`
  // decides.
  if (Value shown = argument(a, 6); shown.isFlag()) how.rewardShown = shown.truthy();
  ow.engageTrainer(actor(a, 1), done(a, 2), std::move(how));
}

// The header declares this array with 24 entries, so adding an operation means raising that number
// as well.
const Operation Overworld::OPERATIONS[] = {
    {"npcByIndex", answers<[](Overworld& ow, Args a) { return ow.npcByIndex(whole(a, 1)); }>},
    {"npcByName", answers<[](Overworld& ow, Args a) { return ow.npcByName(text(a, 1)); }>},
    {"npcAtCell", answers<[](Overworld& ow, Args a) { return ow.npcAtCell(whole(a, 1), whole(a, 2)); }>},
    {"queueScript", acts<[](Overworld& ow, Args a) {
       // Anything but a table of rows is ignored without an error.
       if (Table* rows = argument(a, 1).table()) ow.queueScript(Script(rows), RunOptions::from(ow.game, argument(a, 2)));
     }>},

    {"scriptMove", acts<[](Overworld& ow, Args a) {
       // Without an options table `collide` is false, and the actor walks through everything.
       ow.scriptMove(actor(a, 1), text(a, 2), whole(a, 3), done(a, 4), argument(a, 5)["collide"].truthy());
     }>},
    {"marchInPlace", acts<[](Overworld& ow, Args a) {
       if (Ref<Actor> object = actor(a, 1)) ow.marchInPlace(object);
     }>},
    {"checkLedgeHop", answers<[](Overworld& ow, Args a) { return ow.checkLedgeHop(text(a, 1)); }>},

    {"startWarpTo", acts<[](Overworld& ow, Args a) {
       ow.startWarpTo(text(a, 1), whole(a, 2), whole(a, 3), facing(a, 4), done(a, 5), argument(a, 6).truthy());
     }>},
    {"warpToMapId", warpTo},
    {"setMap", warpTo},
    {"takeWarp", acts<[](Overworld& ow, Args a) { ow.takeWarp(argument(a, 1)); }>},
    {"refreshStandingOnWarp", acts<[](Overworld& ow, Args) { ow.refreshStandingOnWarp(); }>},
    {"warpToHealPoint", acts<[](Overworld& ow, Args) { ow.warpToHealPoint(); }>},
    {"fallThroughHole", acts<[](Overworld& ow, Args a) { ow.fallThroughHole(text(a, 1), whole(a, 2), whole(a, 3), facing(a, 4)); }>},
    {"replaceBlock", acts<[](Overworld& ow, Args a) { ow.replaceBlock(whole(a, 1), whole(a, 2), whole(a, 3)); }>},

    {"trainerDefeated", answers<[](Overworld& ow, Args a) {
       // A missing actor counts as not defeated, and the test also guards the dereference.
       const Ref<Actor> object = actor(a, 1);
       return object && ow.trainerDefeated(*object);
     }>},
    {"engageTrainer", acts<startEngagement>},
    {"showMapText", acts<[](Overworld& ow, Args a) { ow.showMapText(text(a, 1), actor(a, 2), done(a, 3)); }>},
    {"badgeGuardCheck", acts<[](Overworld& ow, Args a) { ow.badgeGuardCheck(text(a, 1), text(a, 2), done(a, 3)); }>},
    {"interact", acts<[](Overworld& ow, Args) { ow.interact(); }>},
    {"talkTo", acts<[](Overworld& ow, Args a) {
       if (Ref<Actor> object = actor(a, 1)) ow.talkTo(object);
     }>},
    {"useFieldItem", acts<[](Overworld& ow, Args a) { ow.useFieldItem(text(a, 1)); }>},
    {"fieldMove", acts<[](Overworld& ow, Args a) { ow.fieldMove(text(a, 1), argument(a, 2).as<creatures::Creature>()); }>},
    {"captureSave", acts<[](Overworld& ow, Args a) {
       if (Table* save = argument(a, 1).table()) ow.captureSave(*save);
     }>}};

// The runner receives a reference to an object that is still being built, whose virtual methods
// are not yet those of the implementing class, so it can do no more than keep it. The two parallel
// lists are created empty so that code reading them by name finds a list.
Overworld::Overworld(Game& owner)
    : game(owner), scripts(owner), runner(make<ScriptRunner>(*this)), parallelRunners(list()), parallelQueue(list()) {
  screenId = "OverworldController";
  isOverworld = isOpaque = true;
}

// Returns the first match in the order of the map's objects, or null. If two people share a cell
// or a name, the earlier one is found. `matches` gets a dereferenced actor, so `npcs` must hold no
// null entries.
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
