// The services that a running edition gives to mods, and the screens that need the owner itself.
#include "creatures/growth.hpp"
#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/status.hpp"
#include "gen1/battle/trainer_ai.hpp"
#include "gen1/battle/type_chart.hpp"
#include "gen1/game/battle_api.hpp"
#include "gen1/game/checkpoint.hpp"
#include "gen1/game/owner.hpp"
#include "gen1/screens/kivdex.hpp"
#include "gen1/session/printer.hpp"
#include "owner/mod_links.hpp"
#include "render/text_box.hpp"
#include "save/save_data.hpp"

namespace gen1 {

// Connects the running edition with its mods. loadMods makes the loader with the links from
// ownLinks and then loads into the dataset; through these links mods get the built-in rule
// records, the playthrough id and services such as battle or world. The links look at the owner's
// state when they are called, so they can be made before a world exists. registerOwnScreens adds
// the screens and, for one edition, the page printing done by printDexPage.
void Owner::loadMods(const core::LoadOptions& given) {
  loader = make<mods::Loader>(services, ownLinks());
  mods = loader;
  // Weak, because the owner already holds the loader; a strong reference back would keep both
  // alive for good.
  loader->game = Weak<Object>(this);
  mods::LoadMode mode;
  // An arena does not use the usual mode: a profile of kind "cart" gets "cartOnly", any other
  // "disableAll".
  if (given.arena.isTable()) mode = {given.arena["profile"]["kind"] == "cart" ? "cartOnly" : "disableAll", given.cartId};
  loader->load(data, mode);
  modStatus = loader->status;
}

static void addBuiltIns(mods::Registries& registries, Table& data, std::string_view edition) {
  auto into = [&](const char* name) {
    // The registry is bound by reference here, so records go straight into it, with "base" as
    // their source.
    return [&registry = registries[name]](std::string_view id, const Value& record) { registry.add(id, record, "base"); };
  };
  TypeChart::registerInto(Ref<Table>(&data), into("type_chart"));
  TrainerAI::registerInto(edition, into("ai_classes"));
  MoveEffects::registerInto(into("move_effects"));
  Catching::registerInto(into("balls"));
  creatures::Growth::registerInto(Ref<Table>(&data), into("growth_rates"));
  const std::pair<const char*, Ref<Table>> whole[] = {{"statuses", Status::builtIns()}, {"rulesets", Ruleset::builtIns()}};
  for (const auto& [name, records] : whole)
    for (const auto& [id, record] : *records) registries[name].add(id, record, "base");
}

mods::ModLinks Owner::ownLinks() {
  mods::ModLinks links = ::owner::modLinks(*this);
  // Without a player the answer is empty, so the skeleton save behind the title is not given an
  // id.
  links.playthrough = [this] { return world() && world()->player ? services.saves->ensurePlaythroughId(*save) : std::string(); };
  links.builtIns = [this](mods::Registries& registries, Table& data) { addBuiltIns(registries, data, services.versions.get()); };
  links.findService = [this](std::string_view name, const std::string&) -> Value {
    if (name == "battle") return ::owner::BattleAPI::operations(battleApiOf(*this), Weak<Object>(this));
    if (name == "checkpoints") return Checkpoint::operations(*this);
    if (name == "chip") return ::owner::chipTools();
    if (name == "world")
      return table({{"warpTo", function([this](Args a) {
                       // A warp asked for while no player is in a world does nothing and returns
                       // no results.
                       if (world() && world()->player)
                         world()->warpToMapId(argument(a, 0).text(), argument(a, 1).whole(), argument(a, 2).whole());
                       return Results();
                     })}});
    // Names not handled above go to the layer that set extraModServices; without it the mod gets
    // an empty value.
    return extraModServices ? extraModServices(name) : Value();
  };
  return links;
}

void Owner::registerOwnScreens() {
  registerScreens(*this);
  ::owner::addManager(*this, loader);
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

void Owner::restartWithMods() { ::owner::restartWithMods(*this); }

}  // namespace gen1
