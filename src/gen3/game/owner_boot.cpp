// Titles, starting and continuing a game, and returning to the title.
#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen3/audio/prewarm.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/field/ambient_cry.hpp"
#include "gen3/field/battle_bridge.hpp"
#include "gen3/field/collision.hpp"
#include "gen3/field/truck_ride.hpp"
#include "gen3/game/owner.hpp"
#include "gen3/session/options.hpp"
#include "host/host.hpp"
#include "owner/saving.hpp"
#include "save/save_data.hpp"
#include "save/save_meta.hpp"

namespace gen3 {

using events::Event;

// Separates three outcomes. A load that had to recover something gives Error, even if a record
// came with it; no record although the file exists gives Invalid; no record and no file keeps the
// default status, since a missing save is nothing to report.
Owner::Stored Owner::readSave() {
  if (!services.saves) return {};
  const auto read = guard([&] { return services.saves->load(); });
  Stored stored;
  if (read) stored.record = read->record;
  if (read && !read->recovered.empty())
    stored.status = Boot::SaveStatus::Error;
  else if (!stored.record && services.persistence.getInfo(services.saves->saveFilename()))
    stored.status = Boot::SaveStatus::Invalid;
  return stored;
}

// Accepts null, which means no save. The record must carry this engine's mark, and its map must be
// one that the catalog knows, otherwise there would be nowhere to enter.
bool Owner::canContinue(const Table* record) const {
  return record && record->get("engine") == SaveSchema::ENGINE && catalog.isGame3Map(record->get("map").text());
}

// Replaces whatever session was there by the boot screens. The status is passed on even when the
// record cannot be continued, so the menu can report a damaged save without offering a summary of
// it.
void Owner::showBoot(bool atTitle) {
  phase = "boot";
  session = nullptr;
  const Stored stored = readSave();
  boot = std::make_unique<Boot>(*this, *hud_, bg_ ? &*bg_ : nullptr);
  boot->saveStatus = stored.status;
  if (canContinue(stored.record.get())) boot->continueInfo = PlayerSummary::of(*this, stored.record);
  if (atTitle) boot->enterTitle();
}

void Owner::handleBootAction(const BootAction& action) {
  switch (action.action) {
    case BootAction::Continue:
      return continueGame();
    case BootAction::NewGame:
      return newGame(action);
    case BootAction::Exit:
      audio_->stopAll();
      // The launcher takes precedence; onExit is called only if there is no launcher to return to.
      if (returnToLauncher) return returnToLauncher({});
      if (onExit) onExit();
  }
}

// Reads the save again instead of keeping the record that showBoot saw. If it can no longer be
// continued, nothing happens and the boot screens stay.
void Owner::continueGame() {
  const Stored stored = readSave();
  if (canContinue(stored.record.get())) goOn(stored.record, true);
}

// A save that cannot be used leaves everything as it is, on the disk too.
void Owner::goOn(const Ref<Table>& record, bool tellsLately) {
  Table& meta = record->child("meta");
  // The mark is remembered for the notice below and taken out of the record, so that the session
  // is built without it.
  const bool newer = !meta.get("newerFormat").isNone();
  meta.set("newerFormat", {});
  Ref<Table> diff;
  auto made = guard([&]() -> Result<Ref<Gen3Session>> {
    diff = ::owner::receive(*this, loader.get(), record);
    return schema_.fromSaveTable(record);
  });
  // Nothing has been adopted yet, so the current session is still intact here. Without boot
  // screens they are created first, because the failure is shown in their menu, and the summary is
  // removed so that it no longer offers this save.
  if (!made) {
    Logger::error("load failed: %s", made.error());
    if (!boot) showBoot(true);
    boot->saveStatus = Boot::SaveStatus::Invalid;
    boot->continueInfo.reset();
    return boot->enterMenu();
  }
  adoptSession(*made);
  save = record;            // the quest log may come before the map
  arriving_ = tellsLately;  // a reload brings a playthrough that was not saved
  // If there is a playback, the field is not entered here. stepQuestLog does that when the
  // playback is done. A null result means there is nothing to play, and the field follows at once.
  playback_ = tellsLately && FieldModules::enabled("questLog", profile()) ? small.questLog->begin(*session) : nullptr;
  if (playback_) {
    phase = "quest_log";
    boot = nullptr;
    audio_->stopAll();
  } else {
    enterField("continue");
    // enterField reports failure by going back to the title, which clears the session.
    if (!session) return;  // the map could not be entered; the player has been told
  }
  if (std::string text = save::modsDiffNotice(diff, Value(session->meta)); !text.empty()) {
    Logger::warn("%s", text);
    notice = text;
  }
  // Replaces a notice about changed mods, which has then only been logged.
  if (newer) notice = strings("A newer version made this save. A copy of it is kept as it was.");
  if (runtime.wants(Event::SaveLoaded))
    runtime.emit(Event::SaveLoaded, table({{"save", session}, {"meta", session->meta}, {"modsDiff", diff}}));
  // While the quest log plays there is no field to compare with, so step marks the state later.
  // After an ordinary continue step also marks it again once the player can act, because arriving
  // may still change things.
  if (phase == "field") ::owner::markAsSaved(*this, *snapshot());
}

void Owner::newGame(const BootAction& player) {
  // A new game has not been saved, so step must not mark its first state as saved.
  arriving_ = false;
  auto start = catalog.newGameStart();
  // The ride's starting place replaces the normal one, but only if the catalog has a normal start
  // and the ride names a map. Otherwise the normal start is kept.
  if (player.truck)
    if (const Value ride = catalog["rideStart"]; start && ride["map"].isText()) {
      start->map = ride["map"].text();
      start->x = ride["x"].whole();
      start->y = ride["y"].whole();
    }
  // Without a starting place no session can be made. The notice is set before leaving, so that it
  // can be seen at the title.
  if (!start) {
    Logger::error("this edition does not say where a new game begins");
    notice = strings("This cartridge's data is damaged.");
    return returnToTitle();
  }
  Ref<Gen3Session> fresh =
      SaveSchema::newGame(*this, {.name = player.name, .rivalName = player.rivalName, .gender = player.gender, .start = *start});
  // Needs an id of its own at once, or the first save would take over the id of the previous game in this slot.
  fresh->meta = table();
  if (services.saves) fresh->meta->set("playthroughId", services.saves->newPlaythroughId());
  adoptSession(fresh);
  if (runtime.wants(Event::SaveCreated)) runtime.emit(Event::SaveCreated, table({{"save", session}}));
  enterField("new_game", player.truck);
}

// Makes a session the current one, for both new and loaded games. The session is set first because
// the options are bound to it. Entering the field is left to the caller.
void Owner::adoptSession(const Ref<Gen3Session>& entered) {
  session = entered;
  Options::bind(*session, *options);
  // The exchange returns the old value of adopted_, so the second argument is true for the first
  // session since the program began and false for every later one.
  if (loader) loader->adoptSave(session, !std::exchange(adopted_, true));
  sessionStartedAt = services.clock.wall();
  // Without an audio device there is no use in preparing the cries of the party.
  if (!services.host || !services.host->audio()) return;
  std::vector<prewarm::Crier> party;
  // Places count from 1, and empty ones are skipped.
  for (int place = 1; place <= Party::SIZE; ++place)
    if (const Ref<Creature> dez = Party::at(*session, place, kivvet)) party.push_back({dez->species});
  prewarm::session(*audio_, party);
}

// `SaveSchema` seeds the streams of a new game. In a loaded game the clock changes them, so that reloading does not repeat the same random
// numbers.
void Owner::startRandom(std::string_view reason) {
  const bool stored = rng.restoreFromSession(*session);
  if (!stored && reason == "continue") {
    // Two draws of 16 bits form one seed of 32: 0x1234 and 0xABCD give 0x1234ABCD. The lower half
    // of the returned id becomes the trainer id, but only if the save has none. Capturing at once
    // keeps the seed in the session.
    const uint32_t id = rng.seedNewGame(uint32_t(services.chance.draw(0, 0xFFFF)) << 16 | uint32_t(services.chance.draw(0, 0xFFFF)));
    if (!session->trainerId) session->trainerId = int(id & 0xFFFF);
    rng.captureToSession(*session);
  }
  if (stored) rng.perturb(services.clock.wall());
  if (reason != "continue") return;
  field_->field.ambientCry->choose(session->map);
  small.roamer->onContinue(*session, session->map);
}

// Starts a visit from another generation's game.
Result<> Owner::receive(const Ref<Gen3Session>& visitor, std::string_view reason) {
  // Checked before anything is changed, so a visitor with an unknown map leaves the current state
  // alone.
  if (!data->get("maps")[visitor->map].as<MapDef>()) return fail("there is no map " + visitor->map);
  session = visitor;
  // The visitor's own options replace the game's before they are bound and applied.
  if (session->options) options->set("game3", session->options);
  Options::bind(*session, *options);
  applyOptions();
  sessionStartedAt = services.clock.wall();
  // A visitor may come without random streams. They are captured into the session because
  // startRandom, called by enterField, restores them from there.
  if (!session->rng) {
    rng.seedNewGame(uint32_t(services.chance.draw(0, 0xFFFF)) << 16 | uint32_t(services.chance.draw(0, 0xFFFF)));
    rng.captureToSession(*session);
  }
  enterField(reason);
  // enterField returns nothing, so the phase has to tell whether the field really began.
  if (phase != "field") return fail("the map " + visitor->map + " cannot be entered");
  // Leaving the map's area now leads home instead of elsewhere in this game. Needs visit to be set
  // by this time.
  field_->field.collision->leave = visit->goHome;
  return {};
}

// Builds the field for the current session and starts it. The order matters: startRandom uses the
// new field_, and the save table is made after it because it may write a seed and a trainer id
// into the session. On failure everything ends at the title.
void Owner::enterField(std::string_view reason, bool truck) {
  field_ = std::make_unique<Runtime>(*this);
  if (display_) {
    // The display can outlive the field, so the link asks whether there still is one.
    display_->links.transition = [this] { return field_ && field_->field.battles->transition.isActive(); };
    display_->links.drawTransition = [this](const Ref<host::Canvas>& world, int w, int h) {
      field_->field.battles->transition.drawWorld(world, w, h);
    };
  }
  startRandom(reason);
  save = SaveSchema::toSaveTable(*session, options);
  boot = nullptr;
  if (bg_) bg_->reset();
  session->questNewScene = true;
  if (reason == "continue") session->questMap = session->map;
  hud_->reset();
  // The phase becomes "field" only after a successful start, which is what callers test.
  if (auto begun = field_->start(reason); !begun) {
    Logger::error("the field cannot begin: %s", begun.error());
    notice = strings("This cartridge's data is damaged.");
    return returnToTitle();
  }
  phase = "field";
  if (reason == "continue") {
    if (profile().dunmere()) small.dunmere.call("tv", "tryPutTodaysRivalTrainerOnAir");
    space->returnToField();
  }
  fade->clear();
  // The ride takes over here, so the normal fade from black is left out.
  if (truck) return rideTruck(field_->field);
  fade->begin(Fade::FROM_BLACK);
  // Keeps the player from acting before the picture is there.
  fade->lockInput = true;
}

// Ends the playthrough without saving. Link play is left first, while the phase still says
// "field", and the field is destroyed before the session is dropped. Most parts are tested for
// null, so this also works when they were not created.
void Owner::tearDownField() {
  presses_.releaseAll();
  if (linkPlay_ && phase == "field") linkPlay_->leave();
  playback_ = nullptr;
  boot = nullptr;
  if (audio_) {
    audio_->stopAll();
    audio_->clearSavedSong();
  }
  stack->clear();
  tasks.clear();
  if (hud_) hud_->reset();
  field_ = nullptr;
  clearCharacters(*this);
  if (ui_) ui_->fade.clear();
  session = nullptr;
  phase = "boot";
}

void Owner::returnToTitle() {
  // A guest does not belong to this title screen, so the visit decides how it ends.
  if (visit) return visit->giveUp();
  tearDownField();
  showBoot(true);
}

// Starts link play with the saved player if possible, otherwise with a blank one. Needs
// services.saves. Failing to switch the slot is tolerated, and whatever slot is active is then
// read.
void Owner::enterArena(const Value& arena) {
  save::SaveData& saves = *services.saves;
  if (const Value slot = arena["slotId"]; slot.isText()) (void)guard([&] { saves.setActiveSlot(saves.edition(), slot.text()); });
  const Stored stored = readSave();
  Ref<Gen3Session> entered;
  // Unlike canContinue this does not ask for a known map, since no map is entered. A record that
  // cannot be converted becomes null and leads to the blank session below.
  if (stored.record && stored.record->get("engine") == SaveSchema::ENGINE)
    entered = guard([&]() -> Result<Ref<Gen3Session>> {
                (void)::owner::receive(*this, loader.get(), stored.record);
                return schema_.fromSaveTable(stored.record);
              }).value_or(nullptr);
  else if (!(arena["role"] == "spectator"))
    Logger::warn("arena3: save slot %s could not be loaded", arena["slotId"].isNone() ? "nil" : toText(arena["slotId"]));
  if (!entered) {
    entered = make<Gen3Session>();
    entered->version = services.versions.get();
  }
  // A name from the save wins. A blank one is taken from the player whose seat is the same as
  // ours.
  if (const Table* players = arena["players"].table(); players && entered->name.empty())
    for (const auto& [place, player] : *players)
      if (player["seat"].isNumber() && player["seat"] == arena["seat"]) entered->name = player["name"].text();
  entered->openStore();
  session = entered;
  Options::bind(*session, *options);
  save = SaveSchema::toSaveTable(*session, options);
  phase = "arena";
  // An edition may have no arena maker, or the maker may give nothing. Both lead back to the
  // title.
  arena_ = makeArena ? makeArena(*this, arena) : nullptr;
  if (arena_) return;
  Logger::error("there is no link play in this edition yet");
  returnToTitle();
}

}  // namespace gen3
