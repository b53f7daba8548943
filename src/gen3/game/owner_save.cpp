// Saving the game, and storing and applying options.
#include "base/guard.hpp"
#include "gen3/game/owner.hpp"
#include "gen3/screens/add_screens.hpp"
#include "gen3/session/options.hpp"
#include "owner/options.hpp"
#include "owner/saving.hpp"
#include "save/save_data.hpp"
#include "touch/touch_controls_config.hpp"

namespace gen3 {

bool Owner::quickSaveAllowed() { return phase == "field" && !hud_->busy() && hud_->startButtonAllowed() && saveOffered(*this); }

// Brings the session up to date and turns it into a save record, without writing to the disk.
// Needs a session. The random streams are captured in any case, even while the player is moving.
Ref<Table> Owner::snapshot() {
  const PlayerState& at = *player;
  if (!at.moving && at.cellX == session->x && at.cellY == session->y) {  // during a step the session keeps the state of the last cell
    session->facing = at.facing;
    session->surfing = at.surfing;
    session->underwater = at.underwater;
    session->biking = at.biking;
    session->bikeType = at.bikeType;
    session->elevation = at.elevation;
  }
  rng.captureToSession(*session);
  Ref<Table> record = SaveSchema::toSaveTable(*session, options);
  // A game saved in a link room continues at the desk outside, since the link will be gone.
  if (const Table* desk = session->dynamicWarp.get(); desk && desk->get("map").isText() && linkPlayers && linkPlayers->inLinkRoom()) {
    // Only the record is moved to the desk. The session keeps its place, so play goes on in the
    // link room.
    for (const char* field : {"map", "x", "y"}) record->set(field, desk->get(field));
    record->set("facing", "down");
  }
  return record;
}

// A visit counts as unsaved without comparing. Without a current map there is nothing to lose.
bool Owner::unsaved() { return !currentMapId().empty() && (visit || ::owner::unsaved(*this, *snapshot())); }

Result<> Owner::saveGame() {
  // A visitor is saved by the visit, not in this game's slots.
  if (visit) {
    rng.captureToSession(*session);
    return visit->save();
  }
  if (phase != "field" || !session || !services.saves) return fail(strings("Nobody plays."));
  return ::owner::writeSave(
      *this, loader.get(),
      [&]() -> Result<Ref<Table>> {
        // Before the snapshot, so that the record can include what the quest log stores.
        if (FieldModules::enabled("questLog", profile())) small.questLog->save();
        return snapshot();
      },
      [&](Table& record) -> Result<> {
        save = Ref<Table>(&record);
        session->meta = record.get("meta").table();
        // The save is written only if the slot could be settled first; either failure is reported
        // as refused by the disk.
        if (services.saves->moveToOwnSlotIfNeeded(record) && services.saves->save(record)) return {};
        return fail(strings("The disk refused."));
      });
}

Result<std::string> Owner::carry() {
  if (visit || !quickSaveAllowed()) return fail(BUSY);
  return ::owner::carried(*this, loader.get(), snapshot());
}

void Owner::writeOptions() {
  // This call writes at once, so a delayed write of the same options is no longer needed.
  services.pacing.writes.cancel("options");
  if (visit) return visit->writeOptions();
  // A failure is ignored on purpose here: the options still hold for the running program.
  if (services.saves) (void)guard([&] { services.saves->saveSessionOptions(*options); });
}

// Needs the audio and the interface; the display and the renderer may be missing. Options that
// were corrected on the way are written back at the end, after all parts have received them.
void Owner::applyOptions() {
  const Table& own = Options::block(*options);
  audio_->applyEngineOptions(options);
  ui_->chrome.setFrameType(own.get("frameType").whole());
  if (display_) display_->applyOptions(options);
  const bool cleaned = ::owner::applyOptions(*this, Display::W, Display::H);
  if (renderer_) renderer_->voidFill.setMode(own.get("voidFill"));
  applyTouchOptions();
  if (cleaned) writeOptions();
}

void Owner::applyTouchOptions() {
  if (!services.touch) return;
  const touch::PadOptions pad = touch::padOptions(*options, 3);
  services.touch->applyOptions(pad.record);
  // Written only when the pad options report a move, not at every call.
  if (pad.moved) writeOptions();
}

}  // namespace gen3
