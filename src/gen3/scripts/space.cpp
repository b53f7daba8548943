#include "gen3/scripts/space.hpp"

#pragma GCC diagnostic ignored "-Wunused-parameter"  // nothing here is built yet

namespace gen3 {

Space::Space(Game& game) : game(game) { game.space = this; }
Space::~Space() { game.space = nullptr; }

const Table& Space::ensureBundle() {
  if (!bundle) bundle = game.cache.loadDataTable(game.cache.paths.CACHE_ROOT + "/scripts/bundle.tdat");
  if (!bundle) bundle = table();
  return *bundle;
}

int Space::attachEventsToMaps(const Table& maps) {
  const Value events = ensureBundle().get("events");
  int count = 0;
  for (const auto& [id, entry] : maps) {
    auto* map = entry.as<MapDef>();
    const Value own = events[id.text()];
    if (!map || !own.isTable()) continue;
    if (!map->objects) map->objects = Ref<Table>(own["objects"].table());
    if (!map->bgEvents) map->bgEvents = Ref<Table>(own["bgEvents"].table());
    if (!map->coordEvents) map->coordEvents = Ref<Table>(own["coordEvents"].table());
    ++count;
  }
  return count;
}

void Space::begin() {
  ensureBundle();
  active_ = true;
}

void Space::finish() {
  vm.halt(true);
  active_ = false;
}

std::string Space::scriptKey(std::string_view label) {
  const Table& all = ensureBundle();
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
  const Value id = !def["graphicsId"].isNone() ? def["graphicsId"] : def["gfx"];
  static constexpr int FIRST = 240, LAST = 255, VAR_OBJ_GFX_ID_0 = 0x4010;
  if (!id.isNumber() || id.whole() < FIRST || id.whole() > LAST) return id;
  return game.flags.getVar(store(), VAR_OBJ_GFX_ID_0 + id.whole() - FIRST);
}

auto Space::hasScript(std::string_view key) -> bool { return {}; }
auto Space::text(std::string_view key) -> std::string { return {}; }
auto Space::startScript(std::string_view key, const Value& localId, int dir) -> bool { return {}; }
auto Space::runMapScript(std::string_view map, std::string_view kind) -> bool { return {}; }
auto Space::runOnFrame() -> bool { return {}; }
void Space::runOnReturnToField() {}
void Space::runOnDiveWarp(std::string_view map) {}
auto Space::stepCallbackFor(std::string_view map) const -> std::string { return {}; }
void Space::pollWalkaway(const core::Input& input) {}
void ScriptVm::tick() {}
void ScriptVm::halt(bool release) {}
auto ScriptVm::runImmediately(std::string_view label) -> bool { return {}; }

}  // namespace gen3
