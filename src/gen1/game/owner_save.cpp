// Saving, continuing a saved game, and options with what they change.
#include "base/guard.hpp"
#include "base/logger.hpp"
#include "core/union_centers.hpp"
#include "gen1/creatures/kivvet.hpp"
#include "gen1/game/owner.hpp"
#include "owner/options.hpp"
#include "owner/saving.hpp"
#include "render/theme.hpp"
#include "save/gen1_new_game.hpp"
#include "save/gen1_validation.hpp"
#include "save/save_data.hpp"
#include "save/save_meta.hpp"
#include "sound/sound.hpp"

namespace gen1 {

using events::Event;

// Turns stored records into the live game and back. On the way in, restoreSave prepares a record,
// adoptLoaded validates it and adoptSave makes it live; then the stack is cleared and the world
// entered from it, while a checkpoint skips the preparation and validation. On the way out,
// captureSave writes the state of the world into the live record for writeSave, or into a copy for
// snapshot. `options` is the table inside the live record, so a changed option is part of the save
// at once.
void Owner::adoptSave(const Ref<Table>& record, bool seed) {
  save = record;
  options = &save->child("options");
  loader->adoptSave(save, seed);
}

bool Owner::canContinue() { return bool(services.saves->load().record); }

// Copies what is changed for the file: a saved game continues facing down, which must not turn the player now.
Ref<Table> Owner::snapshot() const {
  auto now = table();
  // Only `player` gets a deep copy below. The other entries still share their tables with the live
  // save, so a change inside one of them would reach the running game.
  for (const auto& [key, value] : *save) now->set(key, value);
  now->set("player", deepCopy(save->get("player")));
  if (world() && world()->player) world()->captureSave(*now);
  return now;
}

bool Owner::unsaved() { return !currentMapId().empty() && ::owner::unsaved(*this, *snapshot()); }

Result<> Owner::writeSave() {
  auto store = [&](Table& record) -> Result<> {
    // The move to an own slot comes first, and if it fails nothing is saved.
    if (!services.saves->moveToOwnSlotIfNeeded(record) || !services.saves->save(record)) return fail(strings("The disk refused."));
    return {};
  };
  return ::owner::writeSave(
      *this, loader.get(),
      [&]() -> Result<Ref<Table>> {
        if (world() && world()->player) world()->captureSave(*save);
        return save;
      },
      store);
}

Result<std::string> Owner::carry() {
  if (!quickSaveAllowed()) return fail(BUSY);
  services.saves->ensurePlaythroughId(*save);  // without one, the next save would take over the id of the game before
  return ::owner::carried(*this, loader.get(), snapshot());
}

void Owner::carryOn(const Ref<Table>& record) {
  bool failed = false;
  // A single error that is not marked foreign is enough. The validation below then works on a deep
  // copy, so the record is still as it was given when this throws.
  for (const auto& [i, error] : *loader->status->get("errors").table()) failed |= !error["foreign"].truthy();
  // The maps, items and creatures of a failed mod are missing only until it is mended: none is taken from the player for that.
  if (failed && !save::emptyReport(save::validateGen1(*deepCopy(record).table(), data)))
    throw std::runtime_error("this playthrough needs a mod that failed");
  // The session's options replace those in the record before it is restored, because adoptSave
  // takes `options` from the record.
  record->set("options", options);
  restoreSave(record, "", {.freshBoot = true, .reloaded = true});
}

// Without a player or any screen nothing stands in the way. With another screen on top the answer
// depends on what lies below: a menu over the world gives false, a title without the world gives
// true. With the world on top, the player must stand still and no script or transition may run.
bool Owner::quickSaveAllowed() {
  const Overworld* ow = world();
  Ref<core::ScreenState> top = stack->top();
  if (!ow || !ow->player || !top) return true;
  const auto& states = stack->states;
  if (top != overworld) return std::find(states.begin(), states.end(), overworld) == states.end();
  return !worldBusy() && !ow->player->moving;
}

void Owner::writeOptions() {
  // A delayed write of the options is dropped, since they are saved directly below.
  services.pacing.writes.cancel("options");
  if (save->get("options").isTable()) services.saves->saveLiveOptions(*save);
}

void Owner::prewarmCommonAudio() {
  static constexpr std::string_view COMMON_SFX[] = {"Press_AB",         "Start_Menu", "Collision", "Save",       "Go_Inside",  "Go_Outside",
                                                    "Heal_HP",          "Get_Item1",  "Get_Item2", "Level_Up",   "Tink",       "Ledge_Jump",
                                                    "Withdraw_Deposit", "Ball_Toss",  "Ball_Poof", "Faint_Fall", "Faint_Thud", "Run",
                                                    "Caught_Dez"};
  if (!sound || !services.chip) return;
  services.chip->prewarmPinned([&] {
    // Each sound has its own guard, so one that cannot be prepared does not keep the others from
    // being prepared.
    for (std::string_view name : COMMON_SFX) (void)guard([&] { sound->prewarmSfx(data, name); });
  });
  eachCreature(save->get("party"), [&](Creature& creature) { (void)guard([&] { sound->prewarmCry(data, creature.species); }); });
}

// Options reach only the parts that exist, as sound, renderer and touch controls may be missing.
// Preparing the audio is guarded, so a failure there does not keep the theme and the palettes from
// getting their options.
void Owner::applyOptions() {
  const Value all = options;
  if (music) music->applyOptions(all);
  if (sound) sound->applyOptions(all);
  (void)guard([&] { prewarmCommonAudio(); });
  render::Theme::of(*this).applyOptions(all);
  if (renderer_) renderer_->palettes.applyOptions(all);
  if (services.touch) services.touch->applyOptions(all);
  if (::owner::applyOptions(*this, 160, 144)) writeOptions();
}

template <class F>
void Owner::eachCreature(const Value& list, F body) {
  if (!list.isTable()) return;
  // Lists in a save count from 1. An entry from which no creature can be made is passed over.
  for (int i = 1; i <= int(list.table()->length()); ++i)
    if (Ref<Creature> creature = Creature::at(*list.table(), i, data)) body(*creature);
}

// For saves from before creatures knew their original trainer.
void Owner::stampOwners(bool boxes) {
  auto stamp = [&](Creature& creature) { Kivvet::stampOT(*save, creature, services.chance); };
  eachCreature(save->get("party"), stamp);
  // enterArena asks for the party alone, restoreSave for the boxes as well.
  if (!boxes) return;
  eachCreature(save->get("box"), stamp);  // the single box of old saves
  if (Value all = save->get("boxes"); all.isTable())
    for (const auto& [number, box] : *all.table()) eachCreature(box, stamp);
}

bool Owner::continueGame(Entry entry) {
  // Without a stored record nothing changes and the caller gets false.
  auto [record, recovered] = services.saves->load();
  if (record) restoreSave(record, recovered, entry);
  return bool(record);
}

// Shared by every way into a stored game: validates the save, makes it live and applies its options.
void Owner::adoptLoaded(const Ref<Table>& loaded, const Value& recovered, const Value& modsDiff) {
  // Validation comes before adoptSave, so neither the mods nor the screens see the record as live
  // before it was checked against the dataset.
  Ref<Table> report = save::validateGen1(*loaded, data);
  report->set("recovered", recovered);
  report->set("modsDiff", modsDiff);
  saveReport = report;
  // The remembered menu row is cleared both in the record and in the owner, so the start menu does
  // not open at a row from an earlier game.
  loaded->set("startMenuIndex", {});
  startMenuIndex.reset();
  adoptSave(loaded);
  applyOptions();
}

void Owner::restoreSave(const Ref<Table>& loaded, const std::string& recovered, Entry entry) {
  sessionStartedAt = services.clock.wall();
  Ref<Table> diff = ::owner::receive(*this, loader.get(), loaded);
  // The answer is kept because the rescue has two halves: the new place is written before the
  // record goes live, and the party is healed only after validation.
  const bool rescued = save::needsPostGameRescue(*loaded);
  if (rescued) save::applyPostGameHome(*loaded, boot());
  core::UnionCenters::leaveUnionRoom(*loaded, *data);
  adoptLoaded(loaded, recovered.empty() ? Value() : Value(recovered), entry.reloaded ? Value() : Value(diff));
  if (rescued) eachCreature(save->get("party"), [&](Creature& creature) { Kivvet::heal(data, creature); });
  stampOwners(true);

  stack->clear();
  const std::string song = music ? music->current() : "";
  // Only Continue at the title keeps the song, and only if one is playing; F2 and carryOn leave
  // `continued` false and also keep the saved facing.
  const bool keepMusic = entry.continued && !song.empty();
  enterWorld(*save, entry.continued ? "down" : save->get("player")["facing"].text("down"),
             table({{"via", "boot"}, {"freshBoot", entry.freshBoot}, {"keepMusic", keepMusic}}));
  // The song is compared again because entering the map may have started another one; only if the
  // title's song still plays is it faded over to the map's.
  if (keepMusic && music->current() == song)
    music->playMap(data, save->get("player")["map"], save->get("onBike").truthy(), world()->player && world()->player->surfing,
                   sound::Music::MAP_FADE);
  showReport(diff);
  // Sent after the world was entered, so listeners find map and player in place. The snapshot
  // below is taken last and includes what they changed in the save.
  if (runtime.wants(Event::SaveLoaded))
    runtime.emit(Event::SaveLoaded, table({{"save", save}, {"meta", save->get("meta")}, {"modsDiff", diff}}));
  ::owner::markAsSaved(*this, *snapshot());
}

// Tells the player what was quarantined, and the log if no screen can show it.
void Owner::showReport(const Ref<Table>& modsDiff) {
  if (save::emptyReport(saveReport)) return;
  // Both an error while the screen is made and a screen that could not be pushed lead to the log
  // below.
  auto shown = guard([&] { return screens.push(*this, "QuarantineReport", saveReport) != nullptr; });
  if (shown && *shown) return;
  auto count = [&](const char* key) { return saveReport[key].isTable() ? int(saveReport[key].table()->length()) : 0; };
  std::string recovered(saveReport["recovered"].text());
  if (!recovered.empty()) recovered = ", recovered from " + recovered;
  Logger::warn("load report: %d mons quarantined, %d items removed, %d maps remapped%s", count("lostMons"), count("lostItems"),
               count("remappedMaps"), recovered);
  if (std::string notice = save::modsDiffNotice(modsDiff, save->get("meta")); !notice.empty()) Logger::warn("%s", notice);
}

void Owner::restoreCheckpointSave(const Ref<Table>& loaded) {
  adoptSave(loaded);
  stack->clear();
  Value poisonSteps = save->get("poisonSteps");
  enterWorld(*save, save->get("player")["facing"].text("down"), table({{"via", "checkpoint"}, {"checkpoint", true}, {"freshBoot", true}}));
  save->set("poisonSteps", poisonSteps);  // entering a map clears it
}

void Owner::restoreCheckpointBattle(const Ref<core::ScreenState>& battle) {
  // The battle goes straight onto the list of states, so the world has to lie beneath it already:
  // restoreCheckpointSave comes first.
  if (stack->top() != overworld) throw std::runtime_error("battle checkpoint requires a reconstructed overworld base");
  stack->states.push_back(battle);  // not entered: the battle has long begun
  if (auto* look = dynamic_cast<ScreenLook*>(battle.get())) look->resumeCheckpoint();
}

}  // namespace gen1
