/*
 * Joins the game's own map modules with what mods add, and answers the overworld's calls for
 * talks, values and events of a map. The constructor attaches the module sets that fit the running
 * edition; base_ then gives a list of modules per map, which is read from its end, so a later
 * module wins over an earlier one. Talks and values come from the mods first and from the modules
 * only if the mods have none. Events without an answer run the built-in hook and then tell the
 * mods, except onRestore, which stays built-in. Hooks with a yes or no ask the mods first and stop
 * at a yes.
 */
#include "gen1/scripts/map_scripts.hpp"

#include "gen1/scripts/modules.hpp"
#include "gen1/scripts/scene.hpp"

namespace gen1 {

// A set for all editions is attached in any case. A Vessik set needs vessik to be true, and a set
// of any other kind needs it to be false, which is what comparing the two truth values does.
MapScripts::MapScripts(Game& game) : game_(game), mods_(game.runtime, *game.data) {
  bool vessik = game.services.versions.get() == "vessik";
  for (const ModuleSet& set : moduleSets())
    if (set.edition == Editions::All || (set.edition == Editions::Vessik) == vessik)
      for (const MapModule& module : set.maps()) attachBase(module);
}

// Each hook is searched for by itself, and modules without it are passed over. So two modules can
// share a map, as homeMaps and labEscortMaps do with HOME_TOWN, one giving the talk and the other
// the hooks. If several have the same hook, only the last one runs; null means none has it.
template <class T>
T MapScripts::latest(std::string_view map, T MapModule::*hook) const {
  auto found = base_.find(map);
  if (found == base_.end()) return nullptr;
  for (auto module = found->second.rbegin(); module != found->second.rend(); ++module)
    if ((*module)->*hook) return (*module)->*hook;
  return nullptr;
}

// --- talks

// A mod's function gets the game, the overworld, the object, and a callback for its end. One that fails has ended. The runner is idle
// meanwhile, so the function may run rows.
static Script calling(const Value& function) {
  return [function](Scene& scene) {
    scene.endWith([&game = scene.game, &ow = scene.ow, npc = scene.npc, function](Scene::Done done) {
      // Shared, because the callback may be copied while done must be called once. The exchange
      // empties it, so a second call from the mod does nothing.
      auto waiting = std::make_shared<Scene::Done>(std::move(done));
      auto end = [waiting](Args) {
        if (auto over = std::exchange(*waiting, nullptr)) over();
        return Results();
      };
      const Value arguments[] = {Ref<Object>(&game), Ref<Object>(&ow), npc, base::function(end)};
      // A function that ran without failing has to call the callback itself, possibly much later;
      // until then the talk stays open.
      if (!game.runtime.run(function, arguments)) end({});
    });
  };
}

// A mod's entry may be a function or a table of rows; anything else falls back to the modules. Its
// keepFacing counts even then, also when no module has the text. In a module's row, scene goes
// before rows.
Talk MapScripts::talk(std::string_view map, std::string_view text) const {
  mods::MapLayers::Talk own = mods_.talk(map, text);
  if (own.entry.isFunction()) return {calling(own.entry), own.source, own.keepFacing};
  if (own.entry.isTable()) return {Script(Ref<Table>(own.entry.table())), own.source, own.keepFacing};
  Talk none{.keepFacing = own.keepFacing};
  auto found = base_.find(map);
  if (found == base_.end()) return none;
  for (auto module = found->second.rbegin(); module != found->second.rend(); ++module)
    for (const TalkRow& row : (*module)->talk)
      if (row.text == text) return {row.scene ? Script(row.scene) : Script(row.rows), {}, row.keepFacing || own.keepFacing};
  return none;
}

// A mod's value hides the built-in one with the same key; with neither, the result is an empty
// value.
Value MapScripts::get(std::string_view map, std::string_view key) const {
  if (Value own = mods_.get(map, key); !own.isNone()) return own;
  auto found = base_.find(map);
  if (found == base_.end()) return {};
  for (auto module = found->second.rbegin(); module != found->second.rend(); ++module)
    for (const MapEntry& entry : (*module)->entries)
      if (entry.key == key) return entry.value.value(&game_);
  return {};
}

// --- hooks

void MapScripts::onEnter(Overworld& ow, const Arrival& from) const {
  if (auto hook = latest(ow.map->id, &MapModule::onEnter)) hook(ow, from);
  // Mods get an empty value in place of a map or warp that the arrival doesn't name.
  const Value arguments[] = {Ref<Object>(&game_), Ref<Object>(&ow), from.map.empty() ? Value() : Value(from.map),
                             from.warp ? Value(from.warp) : Value()};
  mods_.tell(ow.map->id, "onEnter", arguments);
}

void MapScripts::onRestore(Overworld& ow) const {
  if (auto hook = latest(ow.map->id, &MapModule::onRestore)) hook(ow);
}

void MapScripts::onBoulderMoved(Overworld& ow, const Ref<Actor>& boulder) const {
  if (auto hook = latest(ow.map->id, &MapModule::onBoulderMoved)) hook(ow, boulder);
  const Value arguments[] = {Ref<Object>(&game_), Ref<Object>(&ow), boulder};
  mods_.tell(ow.map->id, "onBoulderMoved", arguments);
}

void MapScripts::onVictory(Overworld& ow) const {
  if (auto hook = latest(ow.map->id, &MapModule::onVictory)) hook(ow);
  const Value arguments[] = {Ref<Object>(&game_), Ref<Object>(&ow)};
  mods_.tell(ow.map->id, "onVictory", arguments);
}

// Shared by the hooks that ask for a yes or no; the hook's name picks the mods' functions.
bool MapScripts::modsAnswer(Overworld& ow, std::string_view hook, int x, int y) const {
  const Value arguments[] = {Ref<Object>(&game_), Ref<Object>(&ow), x, y};
  return mods_.ask(ow.map->id, hook, arguments);
}

// A yes from a mod keeps the built-in hook from running, so its script or warp doesn't start. A no
// can't switch that hook off, as it only passes the question on.
bool MapScripts::onStep(Overworld& ow, int x, int y) const {
  if (modsAnswer(ow, "onStep", x, y)) return true;
  auto hook = latest(ow.map->id, &MapModule::onStep);
  return hook && hook(ow, x, y);
}

bool MapScripts::onInteract(Overworld& ow, int x, int y) const {
  if (modsAnswer(ow, "onInteract", x, y)) return true;
  auto hook = latest(ow.map->id, &MapModule::onInteract);
  return hook && hook(ow, x, y);
}

// One yes is enough, so a mod can add cells without battles but can't take away those a module
// names.
bool MapScripts::noBattles(Overworld& ow, int x, int y) const {
  if (modsAnswer(ow, "noBattles", x, y)) return true;
  auto hook = latest(ow.map->id, &MapModule::noBattles);
  return hook && hook(ow, x, y);
}

}  // namespace gen1
