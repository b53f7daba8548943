// What mods get of a running edition, and the screens that need the owner itself.
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/status.hpp"
#include "gen1/battle/trainer_ai.hpp"
#include "gen1/battle/type_chart.hpp"
#include "gen1/game/checkpoint.hpp"
#include "gen1/game/owner.hpp"
#include "gen1/screens/kivdex.hpp"
#include "gen1/session/printer.hpp"
#include "host/host.hpp"
#include "render/manager_state.hpp"
#include "save/cart_store.hpp"
#include "sound/chip_asm.hpp"

namespace gen1 {

void Owner::loadMods(const core::LoadOptions& given) {
  loader = make<mods::Loader>(services, modLinks());
  mods = loader;
  loader->game = Weak<Object>(this);
  mods::LoadMode mode;
  if (given.arena.isTable()) mode = {given.arena["profile"]["kind"] == "cart" ? "cartOnly" : "disableAll", given.cartId};
  loader->load(data, mode);
  modStatus = loader->status;
}

static void addBuiltIns(mods::Registries& registries, Table& data, std::string_view edition) {
  auto into = [&](const char* name) {
    return [&registry = registries[name]](std::string_view id, const Value& record) { registry.add(id, record, "base"); };
  };
  TypeChart::registerInto(Ref<Table>(&data), into("type_chart"));
  TrainerAI::registerInto(edition, into("ai_classes"));
  MoveEffects::registerInto(into("move_effects"));
  Catching::registerInto(into("balls"));
  const std::pair<const char*, Ref<Table>> whole[] = {{"statuses", Status::builtIns()}, {"rulesets", Ruleset::builtIns()}};
  for (const auto& [name, records] : whole)
    for (const auto& [id, record] : *records) registries[name].add(id, record, "base");
}

static Value chipTools() {
  auto tool = [](Result<Value> (*assemble)(const Value&)) {
    return function([assemble](Args a) -> Results {
      auto made = assemble(argument(a, 0));
      if (!made) return {Value(), made.error()};
      return *made;
    });
  };
  return table({{"song", tool(sound::ChipAsm::song)}, {"sfx", tool(sound::ChipAsm::sfx)}});
}

mods::ModLinks Owner::modLinks() {
  mods::ModLinks links;
  if (services.host) links.files = &services.host->files();
  if (services.viewport) links.graphics = services.viewport->graphics;
  links.natives = services.nativeMods;
  links.options = [this] { return options; };
  links.playthrough = [this] { return world() && world()->player ? services.saves->ensurePlaythroughId(*save) : std::string(); };
  links.builtIns = [this](mods::Registries& registries, Table& data) { addBuiltIns(registries, data, services.versions.get()); };
  links.plan = [this](const mods::LoadMode& mode, const Table& installed) {
    save::SaveData& saves = *services.saves;
    std::string id = mode.cartId.empty() ? saves.getCart() : mode.cartId;
    Ref<Table> cart;
    if (!id.empty() && services.carts)
      if (auto found = services.carts->get(id)) cart = found->cart;
    save::ModPlan plan = save::planMods(*options, services.versions.get(), cart.get(), installed, mode.mode);
    if (!plan.missing.empty()) saves.breakSeal();
    return plan;
  };
  links.lend = [this](std::string_view name, const std::string&) -> Value {
    if (name == "checkpoints") return Checkpoint::operations(*this);
    if (name == "chip") return chipTools();
    if (name == "world")
      return table({{"warpTo", function([this](Args a) {
                       if (world() && world()->player)
                         world()->warpToMapId(argument(a, 0).text(), argument(a, 1).whole(), argument(a, 2).whole());
                       return Results();
                     })}});
    return {};
  };
  return links;
}

void Owner::registerOwnScreens() {
  registerScreens(*this);
  auto manager = [this](core::Game&, Args) -> Ref<core::ScreenState> {
    render::ManagerLinks links{.installed = loader->installed(), .optionRows = loader->optionRows(), .status = modStatus};
    links.writeOptions = [this] { writeOptions(); };
    links.restart = [this] { restartWithMods(); };
    return make<render::ManagerState>(*this, std::move(links));
  };
  screens.builtIn("ManagerState", {.make = manager});
  if (services.versions.get() == "vessik") printPage = [this](const std::string& species) { printDexPage(species); };
}

void Owner::printDexPage(const std::string& species) {
  render::Theme& theme = render::Theme::of(*this);
  auto printed = Printer::save(*this, "kivdex", 160, 144, [&] {
    theme.graphics->setColor({0, 0, 0});
    DexEntryMenu::render(*this, theme, species, save->get("kivdex")["owned"][species].truthy(), 0);
  });
  stack->push(make<render::TextBox>(*this, printed ? strings("Printed!") + "\f" + Printer::savedWhereText(*this, *printed)
                                                   : strings("The printer does\nnot answer.\f%s", printed.error())));
}

void Owner::restartWithMods() {
  writeOptions();
  if (services.restart) services.restart();
}

}  // namespace gen1
