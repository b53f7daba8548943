#include "shell/owners.hpp"

#include "gen1/game/owner.hpp"
#include "gen2/game/owner.hpp"
#include "gen2/session/save.hpp"
#include "gen3/game/owner.hpp"

namespace shell {
namespace {

core::Services lentBy(Machine& m) {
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
  lent.restart = [&m] { m.restart(); };
  return lent;
}

}  // namespace

Ref<core::ServiceOwner> makeOwner(Machine& machine, int generation) {
  if (generation == 1) return gen1::makeOwner(lentBy(machine));
  if (generation == 2) return gen2::makeOwner(lentBy(machine));
  Ref<gen3::Owner> owner = make<gen3::Owner>(lentBy(machine), machine.importer);
  if (machine.watchTranslate.active) owner->patchScripts = [&machine](Table& bundle) { machine.watchTranslate.patchBundle(bundle); };
  return owner;
}

bool plays(int generation) { return generation <= 3; }

save::Gen2OptionsStore gen2Options(Machine& machine) {
  return {.load = [&machine] { return gen2::Save::loadOptions(lentBy(machine)); },
          .save = [&machine](Table& options) { return gen2::Save::saveOptions(lentBy(machine), options); }};
}

// Of saves that lie on the shelf, while no game runs.
save::Gen3SaveFacts gen3Facts(Machine& machine) {
  struct Facts {
    explicit Facts(Machine& m)
        : constants(&m.importer.manifests(), false),
          dex({.versions = m.versions, .constants = constants, .caches = &m.importer.cache()}),
          schema(constants) {}
    gen3::Constants constants;
    gen3::Dex dex;
    gen3::SaveSchema schema;
  };
  auto facts = std::make_shared<Facts>(machine);
  return {.dexCount = [facts](Table& save) { return facts->dex.summaryCount(Ref<Table>(&save)); },
          .badgeCount = [facts](Table& save) { return facts->schema.badgeCount(Ref<Table>(&save)); }};
}

}  // namespace shell
