// The dataset of an edition: read from its cache, merged with what mods bring, and collected into the registries.
#include "base/guard.hpp"
#include "base/logger.hpp"
#include "core/dataset_hydration.hpp"
#include "gen2/battle/ai.hpp"
#include "gen2/battle/catching.hpp"
#include "gen2/creatures/item_effects.hpp"
#include "gen2/game/battle_api.hpp"
#include "gen2/game/owner.hpp"
#include "gen2/session/kivdex_text.hpp"
#include "owner/mod_links.hpp"
#include "save/save_data.hpp"

namespace gen2 {
namespace {

// Builds the dataset an edition runs on: readTables copies the cached tables to the keys the game
// asks for, loadMods lets mods change them and registers the built-in records, and
// collectRegistries derives what depends on the merged result. The order is fixed, since loadMods
// notes the held effects that readTables prepared and collectRegistries compares against that
// note. A missing type chart stops the boot with an exception, while a failure of the mods is only
// logged and the game goes on without them.
struct CacheTable {
  std::string_view file, key;
  bool needed = false;  // if missing: an empty table, not an absent one
};

// File and key can differ: the file rom_text is stored under "text", while the file text goes to
// "gen2Text".
constexpr CacheTable TABLES[] = {
    {"font", "font"},
    {"audio", "audio", true},
    {"kivvet", "kivvet", true},
    {"items", "items", true},
    {"moves", "moves", true},
    {"type_chart", "type_chart"},
    {"palettes", "gen2Palettes"},
    {"icons", "gen2Icons"},
    {"kivdex", "gen2Kivdex"},
    {"landmarks", "gen2Landmarks"},
    {"sprites", "gen2Sprites"},
    {"menu_gfx", "gen2MenuGfx"},
    {"intro", "gen2Intro"},
    {"credits", "gen2Credits"},
    {"diploma", "gen2Diploma"},
    {"trade", "gen2Trade"},
    {"trainers", "gen2Trainers"},
    {"encounters", "gen2Encounters"},
    {"battle_anims", "gen2BattleAnims"},
    {"constants", "gen2Constants"},
    {"maps", "gen2Maps"},
    {"tilesets", "gen2Tilesets"},
    {"roofs", "gen2Roofs"},
    {"field", "gen2Field"},
    {"marts", "gen2Marts"},
    {"scripts", "gen2Scripts"},
    {"std_scripts", "gen2StdScripts"},
    {"text", "gen2Text"},
    {"rom_text", "text", true},
    {"events", "gen2EventTables"},
    {"initial_events", "gen2InitialEvents"},
};

}  // namespace

void Owner::readTables() {
  auto read = [&](std::string_view file) { return core::Data::readTable(services.cache, file); };
  auto orEmpty = [](const Ref<Table>& found) { return found ? found : table(); };
  titleData_ = orEmpty(read("title"));
  speechData_ = orEmpty(read("intro_speech"));
  for (const CacheTable& row : TABLES) {
    Ref<Table> found = read(row.file);
    if (found || row.needed) data->set(row.key, found ? found : table());
  }
  // Its row is not marked as needed, so a missing chart is caught here instead of passing as an
  // empty table.
  if (!data->get("type_chart").isTable())
    throw std::runtime_error("The type chart of this edition is missing. Import the cartridge again.");

  // Before the mods, since a held effect that they register is compared with the cartridge's own.
  core::DatasetHydration{.overworld = {}, .heldItems = [](const Value& items) { return Value(ItemEffects::heldItemsFrom(items)); }}
      .applyGen2(*data);
  data->set("trainers", data->get("gen2Trainers"));  // one table under both names
  core::DatasetHydration::seedGen2Field(*data);
}

void Owner::loadMods(const core::LoadOptions& given) {
  // Taken before the loader runs; afterwards a held effect changed by a mod could no longer be
  // told from the cartridge's.
  const Value heldBefore = ItemEffects::heldSnapshot(data->get("gen2HeldItems"));
  // A table of its own, so names that mods add or replace in gen2Scripts later do not show up in
  // ownScripts.
  auto scripts = table();
  if (const Table* own = data->get("gen2Scripts").table())
    for (const auto& [name, rows] : *own) scripts->set(name, rows);
  ownScripts = scripts;
  mods::LoadMode mode;
  // An arena of kind "cart" loads with "cartOnly" and the given cart, any other arena with
  // "disableAll"; outside an arena the mode keeps its defaults.
  if (given.arena.isTable()) mode = {given.arena["profile"]["kind"] == "cart" ? "cartOnly" : "disableAll", given.cartId};
  auto merged = guard([&] {
    mods::ModLinks links = ::owner::modLinks(*this);
    // Asked for at the time of each call: without a map it answers an empty string and requests no
    // id for the save.
    links.playthrough = [this] { return isMapLoaded() ? services.saves->ensurePlaythroughId(*save) : std::string(); };
    links.builtIns = [](mods::Registries& registries, Table& tables) {
      auto into = [&](const char* name) {
        return [&registry = registries[name]](std::string_view id, const Value& record) { registry.add(id, record, "base"); };
      };
      registerMoveEffectsInto(Ref<Table>(&tables), into("move_effects"));
      registerStatusesInto(into("statuses"));
      Ai::registerInto(into("ai_classes"));
      Catching::registerInto(into("balls"));
      Dez::registerInto(Ref<Table>(&tables),
                        [&](std::string_view id, const Value& record) { registries["growth_rates"].add(id, record, "base"); });
    };
    links.findService = [this](std::string_view name, const std::string&) -> Value {
      if (name == "battle") return ::owner::BattleAPI::operations(battleApiOf(*this), Weak<Object>(this));
      if (name == "chip") return ::owner::chipTools();
      if (name == "world") return world;
      return extraModServices ? extraModServices(name) : Value();
    };
    loader = make<mods::Loader>(services, links);
    // Weak, since this Owner holds the loader and a strong reference back would keep both alive.
    loader->game = Weak<Object>(this);
    loader->load(data, mode);
  });
  if (merged) {
    mods = loader;
    modStatus = loader->status;
    ::owner::addManager(*this, loader);
  } else {
    Logger::error("mods failed to load, continuing without them: %s", merged.error());
    // The loader was assigned before load could fail, so one that is only partly set up is dropped
    // here.
    loader = nullptr;
  }
  collectRegistries(heldBefore);
}

void Owner::collectRegistries(const Value& heldBefore) {
  ItemEffects::applyHeldItems(*data, heldBefore);
  if (Table* gfx = data->get("gen2MenuGfx").table()) gfx->set("emotes", data->get("field")["emotes"]);
  KivdexText::apply(*data);
}

}  // namespace gen2
