/*
 * Connects a game's services with its mods. `modLinks` collects what the loader needs,
 * `addManager` registers the screen that shows the loader's mods, and `restartWithMods` is what
 * that screen calls for a new start. Most links are functions that keep a reference to the game,
 * so the game must outlive them.
 */
#include "owner/mod_links.hpp"

#include "host/host.hpp"
#include "render/game_viewport.hpp"
#include "render/manager_state.hpp"
#include "save/cart_store.hpp"
#include "sound/chip_asm.hpp"

namespace owner {

mods::ModLinks modLinks(core::Game& game) {
  const core::Services& services = game.services;
  mods::ModLinks links;
  if (services.host) links.files = &services.host->files();
  if (services.viewport) links.graphics = services.viewport->graphics;
  links.natives = services.nativeMods;
  links.options = [&game] { return game.options; };
  links.plan = [&game](const mods::LoadMode& mode, const Table& installed) {
    save::SaveData& saves = *game.services.saves;
    // A cart named by the load mode goes before the one of the save. If neither is known to the
    // store, `cart` stays none and the plan is made without it.
    std::string id = mode.cartId.empty() ? saves.getCart() : mode.cartId;
    Ref<Table> cart;
    if (!id.empty() && game.services.carts)
      if (auto found = game.services.carts->get(id)) cart = found->cart;
    save::ModPlan plan = save::planMods(*game.options, game.services.versions.get(), cart.get(), installed, mode.mode);
    // Mods that the plan asks for but cannot find cost the save its seal.
    if (!plan.missing.empty()) saves.breakSeal();
    return plan;
  };
  return links;
}

Value chipTools() {
  auto tool = [](Result<Value> (*assemble)(const Value&)) {
    return function([assemble](Args a) -> Results {
      auto made = assemble(argument(a, 0));
      // An error becomes two results, none and the message, so a script can test the first.
      if (!made) return {Value(), made.error()};
      return *made;
    });
  };
  return table({{"song", tool(sound::ChipAsm::song)}, {"sfx", tool(sound::ChipAsm::sfx)}});
}

void addManager(core::Game& game, const Ref<mods::Loader>& loader) {
  // The lambda shares ownership of the loader and reads its lists each time the screen is made.
  auto make = [loader](core::Game& game, Args) -> Ref<core::ScreenState> {
    render::ManagerLinks links{.installed = loader->installed(), .optionRows = loader->optionRows(), .status = loader->status};
    links.writeOptions = [&game] { game.writeOptions(); };
    links.restart = [&game] { game.restartWithMods(); };
    return base::make<render::ManagerState>(game, std::move(links));
  };
  game.screens.builtIn("ManagerState", {.make = make});
}

void restartWithMods(core::Game& game) {
  // Written before the question, so the chosen mods are kept even if the player declines.
  game.writeOptions();
  if (game.services.restart)
    game.confirmLoss({core::Strings::source("Restart now, so that the mods change?"), core::Strings::source("Restart")},
                     game.services.restart);
}

}  // namespace owner
