/*
 * Creates the game object for a generation and lends it the machine's modules. `makeOwner` takes
 * the common services from `servicesFor`, adds link play, and gives generations 1 and 2 a way into
 * an island through their mods' services. The other two functions let the save shelf reach options
 * and facts of a generation while no game of it runs. The callbacks made here refer to the
 * machine, which must outlive them.
 */
#include "shell/owners.hpp"

#include "gen1/game/owner.hpp"
#include "gen2/game/owner.hpp"
#include "gen2/session/save.hpp"
#include "gen3/game/owner.hpp"
#include "link/arena_gen3.hpp"
#include "link/cable_club.hpp"
#include "mods/loader.hpp"
#include "shell/islands.hpp"
#include "voxel/mod.hpp"

namespace shell {
namespace {

const mods::NativeMods NATIVE_MODS{{"voxel_world_gen3", voxel::enter}};

// Works on a copy, so the additions for games do not reach the machine's own `services`. Without
// graphics the viewport is null, although the machine always has one.
core::Services servicesFor(Machine& m) {
  core::Services lent = m.services;
  lent.system = &m.system;
  lent.saves = &m.saves;
  lent.carts = &m.carts;
  lent.sound = &m.sound;
  lent.music = &m.music;
  lent.chip = &m.chip;
  lent.viewport = m.host.graphics() ? &m.viewport : nullptr;
  lent.lifecycle = &m.lifecycle;
  lent.optionRows = &m.options;
  lent.nativeMods = &NATIVE_MODS;
  lent.restart = [&m] { m.restart(); };
  return lent;
}

// Adds the islands to the services for mods of generations 1 and 2.
template <class Owner, class World>
Ref<core::ServiceOwner> withIslands(const Ref<core::ServiceOwner>& made, int generation, Islands& islands, World worldOf) {
  // The cast is unchecked: `Owner` must be the type that `made` really has.
  auto& owner = static_cast<Owner&>(*made);
  // The callback is stored in the owner itself and so holds a plain reference. A counted one would
  // make the owner keep itself alive. `islands` must exist for as long as the callback can be
  // called.
  owner.extraModServices = [&owner, &islands, generation, worldOf](std::string_view service) {
    if (service != "game3") return Value();
    Islands::Home home{.game = owner,
                       .generation = generation,
                       .save = [&owner] { return owner.writeSave(); },
                       .title = [&owner] { owner.returnToTitle(); },
                       .resume =
                           [&owner] {
                             // Input is set up anew and touch connected again before the game's
                             // own `onResume` runs.
                             owner.services.input.init(false);
                             owner.connectTouch();
                             owner.applyOptions();
                             owner.onResume();
                           },
                       .arrive =
                           [&owner, generation, worldOf](const gen3::HostBridge::Landing& at) {
                             const Value maps = owner.data->get(generation == 2 ? "gen2Maps" : "maps");
                             // An unknown map is ignored, and the player stays where they were.
                             if (!maps[at.map].isNone()) worldOf(owner)->warpToMapId(at.map, at.x, at.y, at.facing);
                           },
                       .tidy =
                           [&owner] {
                             if (owner.loader) owner.loader->collectStep();
                           }};
    if (generation == 2) {
      home.exposeToGuestGame = gen2::Save::exposeToGuestGame;
      home.reclaimFromGuestGame = gen2::Save::reclaimFromGuestGame;
    }
    return islands.serviceFor(std::move(home));
  };
  return made;
}

}  // namespace

// Any generation other than 1 or 2 gives a game of generation 3, so the caller must pass a valid
// number.
Ref<core::ServiceOwner> makeOwner(Machine& machine, int generation, Islands& islands) {
  if (generation == 1) {
    Ref<core::ServiceOwner> made = gen1::makeOwner(servicesFor(machine));
    machine.online.addLinkPlay(static_cast<gen1::Owner&>(*made), 1);
    return withIslands<gen1::Owner>(made, 1, islands, [](gen1::Owner& owner) { return owner.world(); });
  }
  if (generation == 2) {
    Ref<core::ServiceOwner> made = gen2::makeOwner(servicesFor(machine));
    machine.online.addLinkPlay(static_cast<gen2::Owner&>(*made), 2);
    return withIslands<gen2::Owner>(made, 2, islands, [](gen2::Owner& owner) { return owner.overworld(); });
  }
  Ref<gen3::Owner> owner = make<gen3::Owner>(servicesFor(machine), machine.importer);
  owner->skipsIntro = machine.watch.active;
  owner->makeLinkPlay = [&machine](gen3::Owner& game) { return std::make_unique<links::CableClub>(game, machine.online); };
  owner->makeArena = [&machine](gen3::Owner& game, const Value& spec) { return links::arenaOfGen3(game, machine.online, spec); };
  if (machine.watchTranslate.active) owner->patchScripts = [&machine](Table& bundle) { machine.watchTranslate.patchBundle(bundle); };
  return owner;
}

// The services are put together at each call, so pointers filled in after this store was made,
// such as `touch`, are included.
save::Gen2OptionsStore gen2Options(Machine& machine) {
  return {.load = [&machine] { return gen2::Save::loadOptions(servicesFor(machine)); },
          .save = [&machine](Table& options) { return gen2::Save::saveOptions(servicesFor(machine), options); }};
}

// For saves on the shelf, while no game runs.
save::Gen3SaveFacts gen3Facts(Machine& machine) {
  // The order of the members matters: `dex` and `schema` are built from `constants`, which must
  // therefore be declared first.
  struct Facts {
    explicit Facts(Machine& m)
        : constants(&m.importer.manifests()),
          dex({.versions = m.versions, .constants = constants, .caches = &m.importer.cache()}),
          schema(constants) {}
    gen3::Constants constants;
    gen3::Dex dex;
    gen3::SaveSchema schema;
  };
  // Both callbacks share one set of facts, which is freed when the last of them is gone.
  auto facts = std::make_shared<Facts>(machine);
  return {.dexCount = [facts](Table& save) { return facts->dex.summaryCount(Ref<Table>(&save)); },
          .badgeCount = [facts](Table& save) { return facts->schema.badgeCount(Ref<Table>(&save)); }};
}

}  // namespace shell
