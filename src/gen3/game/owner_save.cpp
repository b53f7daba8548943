// What lasts: saving, and options and where they act.
#include "base/guard.hpp"
#include "gen3/game/owner.hpp"
#include "gen3/session/options.hpp"
#include "owner/options.hpp"
#include "owner/saving.hpp"
#include "save/save_data.hpp"

namespace gen3 {

bool Owner::quickSaveAllowed() {
  return phase == "field" && !hud_->busy() && hud_->startButtonAllowed() &&
         screens.call(*this, "start_menu", "saveOffered", {})[0].truthy();
}

Result<> Owner::saveGame() {
  if (phase != "field" || !session || !services.saves) return fail(strings("Nobody plays."));
  return ::owner::writeSave(
      *this, loader.get(),
      [&]() -> Result<Ref<Table>> {
        if (FieldModules::enabled("questLog", profile())) small.questLog->save();
        const PlayerState& at = *player;
        if (!at.moving && at.cellX == session->x && at.cellY == session->y) {  // between two cells he keeps what he had
          session->facing = at.facing;
          session->surfing = at.surfing, session->underwater = at.underwater, session->biking = at.biking;
          session->bikeType = at.bikeType;
          session->elevation = at.elevation;
        }
        rng.captureToSession(*session);
        return SaveSchema::toSaveTable(*session, options);
      },
      [&](Table& record) -> Result<> {
        save = Ref<Table>(&record);
        session->meta = record.get("meta").table();
        if (services.saves->save(record)) return {};
        return fail(strings("The disk refused."));
      });
}

void Owner::writeOptions() {
  services.pacing.writes.cancel("options");
  if (services.saves) (void)guard([&] { services.saves->saveSessionOptions(*options); });
}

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

// Switch and skin belong to the machine; where the controls lie may be this generation's own.
void Owner::applyTouchOptions() {
  if (!services.touch) return;
  Table& own = Options::block(*options);
  const Ref<Table> machine(&options->child("touchControls")),
      layout(own.get("touchControls").isTable() ? own.get("touchControls").table() : machine.get());
  own.set("haptics", {}), own.set("hotbar", {});
  const bool moves = layout != machine && (layout->has("enabled") || layout->has("skin"));
  if (moves) {
    if (layout->get("enabled").is(false)) machine->set("enabled", false);
    machine->insert("skin", layout->get("skin"));
    layout->set("enabled", {}), layout->set("skin", {});
  }
  auto controls = table({{"enabled", machine->get("enabled")}, {"skin", machine->get("skin")}});
  for (const char* key : {"layouts", "positions", "scale"}) controls->set(key, layout->get(key));
  services.touch->applyOptions(
      table({{"touchControls", controls}, {"haptics", options->get("haptics")}, {"hotbar", options->get("hotbar")}, {"generation", 3}}));
  if (moves) writeOptions();
}

}  // namespace gen3
