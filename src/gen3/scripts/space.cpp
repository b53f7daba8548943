/*
 * Finds and starts the scripts of a session. `ensureBundle` loads scripts, texts, labels and map
 * events on first use, `scriptKey` turns a label into a script's key, and `startScript` hands that
 * key to `vm` if no script is running. Map scripts take another way: `runMapScript` executes them
 * within the step, even beside a waiting script, while `runOnFrame` starts an ordinary run.
 */
#include "gen3/scripts/space.hpp"

#include "creatures/text_ir.hpp"
#include "gen3/scripts/natives.hpp"
#include "gen3/session/cells.hpp"
#include "gen3/video/choice.hpp"

namespace gen3 {

Space::Space(Game& game) : game(game) {
  game.space = this;
  addOwnSpecials(*this);
}
Space::~Space() {
  game.small.dunmere.specials = {};
  game.space = nullptr;
}

// Entries of mods replace the cartridge's.
static void mergeRows(const Value& rows, Table& over) {
  if (!rows.isTable()) return;
  for (const auto& [key, row] : *rows.table()) over.set(key, row);
}

const Table& Space::ensureBundle() {
  if (bundle) return *bundle;
  bundle = game.cache.loadDataTable(game.cache.paths.CACHE_ROOT + "/scripts/bundle.tdat");
  // A missing file gives an empty bundle, so lookups find nothing and the file is not asked for
  // again.
  if (!bundle) bundle = table();
  // The language patch comes before the mods' entries, which it could otherwise overwrite.
  if (patchBundle) patchBundle(*bundle);
  if (game.data) {
    mergeRows(game.data->get("gen3Scripts"), bundle->child("scripts"));
    mergeRows(game.data->get("gen3Text"), bundle->child("text"));
  }
  return *bundle;
}

int Space::attachEventsToMaps(const Table& maps) {
  const Value events = ensureBundle().get("events");
  int count = 0;
  for (const auto& [id, entry] : maps) {
    auto* map = entry.as<MapDef>();
    const Value own = events[id.text()];
    if (!map || !own.isTable()) continue;
    // Lists that a map already has are kept; the map is counted even if none was taken over.
    if (!map->objects) map->objects = Ref<Table>(own["objects"].table());
    if (!map->bgEvents) map->bgEvents = Ref<Table>(own["bgEvents"].table());
    if (!map->coordEvents) map->coordEvents = Ref<Table>(own["coordEvents"].table());
    ++count;
  }
  return count;
}

// Drops what remains of the previous session: movements that scripts waited for, and step callbacks.
void Space::begin() {
  ensureBundle();
  vm.forget();
  stepCallbacks_.clear();
  pendingOnFrame = deferOnFrameForFade = false;
  active_ = true;
}

void Space::finish() {
  vm.halt(true);
  active_ = false;
}

std::string Space::scriptKey(std::string_view label) {
  const Table& all = ensureBundle();
  // A label comes before a script of the same name. Its target is not checked here; `startScript`
  // does that.
  if (const Value key = all.get("labels")[label]; key.isText()) return std::string(key.text());
  return all.get("scripts")[label].isTable() ? std::string(label) : std::string();
}

void Space::persistSession() {
  if (game.field) game.field->syncSavePosition();
}

bool Space::objectVisible(const Value& def) const {
  const int flag = def["flag"].whole();
  return !flag || !game.flags.getFlag(store(), flag);
}

Value Space::resolveObjectGraphicsId(const Value& def) const {
  Value id = !def["graphicsId"].isNone() ? def["graphicsId"] : def["gfx"];
  // Ids 240 to 255 stand for 16 variables: 243 reads 0x4010 + 243 - 240 = 0x4013. Another id is
  // used as it is.
  static constexpr int FIRST = 240, LAST = 255, VAR_OBJ_GFX_ID_0 = 0x4010;
  if (!id.isNumber() || id.whole() < FIRST || id.whole() > LAST) return id;
  return game.flags.getVar(store(), VAR_OBJ_GFX_ID_0 + id.whole() - FIRST);
}

// --- rows and texts

bool Space::hasScript(std::string_view key) { return ensureBundle().get("scripts")[key][1].isTable(); }

std::string Space::text(std::string_view key) {
  const Value own = ensureBundle().get("text")[key];
  if (own.isTable()) return creatures::TextIr::plain(own);
  if (own.isText()) return std::string(game.strings.lookup(own.text()));
  return game.texts.has(key) ? game.texts.plain(key) : std::string(key);
}

bool Space::isSign(std::string_view key) const {
  // Before the bundle is loaded, only the ending of the key counts.
  const Value signs = bundle ? bundle->get("events")[game.map.current]["bgEvents"] : Value();
  if (key.ends_with("Sign")) return true;
  if (signs.isTable())
    for (const auto& [place, sign] : *signs.table())
      if (sign["scriptKey"] == key) return true;
  return false;
}

// --- runs

bool Space::startScript(std::string_view key, const Value& localId, int dir) {
  if (vm.isRunning()) return false;
  if (!hasScript(key)) {
    // An empty key is what `startLabel` passes for an unknown label; it is refused without a
    // warning.
    if (!key.empty()) warnOnce("there is no script %s", key);
    return false;
  }
  vm.begin(std::string(key), localId, dir);
  return true;
}

// A map's `onEnter` script sets its step callback. A loaded game does not run that script, so the row is looked up in it here.
void Space::updateStepCallback(std::string_view map, std::string_view kind, const Value& onEnter) {
  const auto known = stepCallbacks_.find(map);
  if (kind == "onEnter" && known != stepCallbacks_.end()) stepCallbacks_.erase(known);
  const Value rows = ensureBundle().get("scripts")[onEnter.text()];
  // After the erasure `known` is invalid; `kind` is tested first, so the iterator is not looked at
  // then.
  if (kind != "onLoad" || known != stepCallbacks_.end() || !rows.isTable()) return;
  // `setStepCallback` files the name under the current map, so `map` has to be the current one by
  // now.
  for (const auto& [place, row] : *rows.table())
    if (row[1] == "step_callback") setStepCallback(row[2].text());
}

bool Space::runMapScript(std::string_view map, std::string_view kind) {
  const Value scripts = ensureBundle().get("mapScripts")[map], key = scripts[kind];
  // Must come before the script runs: erased afterwards, the callback that `onEnter` has just set
  // would be lost.
  updateStepCallback(map, kind, scripts["onEnter"]);
  return key.isText() && vm.runImmediately(key.text());
}

bool Space::runOnFrame() {
  const Value rows = ensureBundle().get("mapScripts")[game.map.current]["onFrame"];
  if (!rows.isTable() || vm.isRunning()) return false;
  // The first row whose variable has its value decides, even if its script cannot start. Unless
  // something changes the variable, the same row is chosen again at the next call.
  for (const auto& [place, row] : *rows.table())
    if (game.flags.getVar(store(), row["var"].whole()) == row["value"].whole()) return startLabel(row["script"].text());
  return false;
}

void Space::runOnReturnToField() { runMapScript(game.map.current, "onReturnToField"); }
void Space::runOnDiveWarp(std::string_view map) { runMapScript(map, "onDiveWarp"); }

std::string Space::stepCallbackFor(std::string_view map) const {
  const auto found = stepCallbacks_.find(map);
  return found == stepCallbacks_.end() ? std::string() : found->second;
}

void Space::setStepCallback(std::string_view name) {
  stepCallbacks_.insert_or_assign(game.map.current, std::string(name));
  ++stepCallbackSetting;
}

void Space::pollWalkaway(const core::Input& input) {
  ScriptContext& run = vm.ctx;
  if (!vm.isRunning() || !run.canWalkAway || !run.msgBoxIsCancelable) return;
  // While this is above 0, a call only counts it down: with 3, three calls ignore the keys and the
  // fourth looks at them.
  if (run.walkAwayFromSignInhibitTimer > 0) {
    --run.walkAwayFromSignInhibitTimer;
    return;
  }
  if (game.choice && game.choice->active()) return;
  const std::string_view facing = directionName(game.flags.getVar(store(), Flags::VAR_FACING));
  // Holding the key of the direction that the player already faces does not count as leaving.
  for (const Direction& way : DIRECTIONS)
    if (way.name != facing && input.isDown(way.name)) return vm.halt(true);
}

}  // namespace gen3
