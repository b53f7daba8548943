// Saving, and options with what they change.
#include "base/guard.hpp"
#include "display/display.hpp"
#include "gen2/game/owner.hpp"
#include "gen2/session/save.hpp"
#include "owner/options.hpp"
#include "owner/saving.hpp"
#include "render/theme.hpp"
#include "sound/sound.hpp"

namespace gen2 {

// Ties the live save record, the options table and their stored forms together. Writing and
// carrying a game both go through snapshotSave, which brings the live record up to date, and
// atRest, which copies it with the party in its out-of-battle form. Changed options are put into
// the record and stored separately by writeOptions, while applyOptions hands them to sound,
// colours, theme, touch and display.
void Owner::adoptSave(const Ref<Table>& record, bool seed) {
  save = record;
  save->child("modData");
  if (loader) loader->adoptSave(save, seed);
}

// Returns the live record itself, not a copy. Without a map or a player only the options are
// refreshed.
Ref<Table> Owner::snapshotSave() {
  if (isMapLoaded() && overworld()->player) overworld()->snapshot(*save);
  save->set("options", options);
  return save;
}

bool Owner::unsaved() { return !currentMapId().empty() && ::owner::unsaved(*this, *snapshotSave()); }

// A copy in which the party is as it is outside of battle.
static Ref<Table> atRest(Table& record) {
  auto party = list();
  Table& live = record.child("party");
  // Party places count from 1, and the first empty one ends the loop.
  for (int i = 1; Ref<Dez> dez = Dez::at(live, i); ++i) party->append(Dez::atRest(dez));
  auto stored = table();
  for (const auto& [key, value] : record) stored->set(key, key == "party" ? Value(party) : value);
  return stored;
}

Result<> Owner::writeSave() {
  return ::owner::writeSave(
      *this, loader.get(), [&]() -> Result<Ref<Table>> { return snapshotSave(); },
      [&](Table& record) { return Save::save(*this, *atRest(record)); });
}

Result<std::string> Owner::carry() {
  if (!quickSaveAllowed()) return fail(BUSY);
  return ::owner::carried(*this, loader.get(), atRest(*snapshotSave()));
}

// Also true without a map, so a caller that needs a running game must check for the map itself.
bool Owner::quickSaveAllowed() { return !isMapLoaded() || !overworld()->player || overworld()->acceptsMenuInput(); }

void Owner::writeOptions() {
  // This call stores the options now, so a write still waiting under that name is dropped.
  services.pacing.writes.cancel("options");
  save->set("options", options);
  (void)guard([&] { Save::saveOptions(services, *options); });
}

void Owner::applyOptions() {
  const Value all = options;
  if (music) music->applyOptions(all);
  if (sound) sound->applyOptions(all);
  if (colours_) colours_->applyOptions(all);
  render::Theme::of(*this).applyOptions(all);
  if (services.touch) services.touch->applyOptions(all);
  if (::owner::applyOptions(*this, render::Renderer::WIDTH, render::Renderer::HEIGHT)) save->set("options", options);
  if (World* here = overworld(); here && here->map) here->dropBakes();
}

void Owner::applyPerformanceOptions() { ::owner::applyPerformance(*this); }

}  // namespace gen2
