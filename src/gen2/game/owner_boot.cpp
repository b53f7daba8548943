// The screens before the game: splashes, intro, title, main menu. Each is alone on the stack and calls back when it is over.
#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen2/creatures/dez.hpp"
#include "gen2/game/owner.hpp"
#include "gen2/scripts/union_desk.hpp"
#include "gen2/session/clock.hpp"
#include "gen2/session/save.hpp"
#include "owner/saving.hpp"
#include "save/save_data.hpp"
#include "save/save_meta.hpp"
#include "sound/sound.hpp"

namespace gen2 {

using events::Event;

// Chains the screens before play: each gets a table of callbacks, and the one it calls picks the
// next screen, from the notice through splash and intro to the title and the main menu. From there
// newGame and continueGame both make a save the live one before startWorld runs; a new game hears
// the speech in between. The wrapper here turns a C++ body into such a callback and answers the
// screen with no results.
template <class F>
static Value bootCallback(F body) {
  return function([body = std::move(body)](Args a) {
    body(a);
    return Results();
  });
}

// Leaving the "play" phase makes currentMapId answer an empty string and freeRoaming false for as
// long as these screens run.
void Owner::boot(std::string_view screen, const Ref<Table>& given) {
  stack->clear();
  phase = "boot";
  screens.push(*this, screen, given);
}

// In silence: the title's song ends, and also one that a closing screen has restored.
void Owner::showCopyright() {
  // boot clears the stack too, but only after the music has stopped; a song restored by a screen
  // closing there would play on.
  stack->clear();
  if (music) music->stop();
  boot("Gen2CopyrightSplash", table({{"title", titleData_}, {"onDone", bootCallback([this](Args) { showMakersSplash(); })}}));
}

void Owner::showMakersSplash() {
  const bool nevrin = services.versions.active().engine == "nevrin";
  boot(nevrin ? "Gen2NevrinSplash" : "Gen2OrlenbyPresents",
       table({{"title", titleData_}, {"introSpeech", speechData_}, {"onDone", bootCallback([this](Args a) {
                                                                      // Only a first argument of exactly true skips the
                                                                      // intro; a missing one or any other value plays it.
                                                                      if (argument(a, 0).is(true))
                                                                        showTitle();
                                                                      else
                                                                        showIntro();
                                                                    })}}));
}

void Owner::showIntro() {
  const bool nevrin = services.versions.active().engine == "nevrin";
  boot(nevrin ? "Gen2NevrinIntro" : "Gen2PellanIntro", table({{"onDone", bootCallback([this](Args) { showTitle(); })}}));
}

void Owner::showTitle() {
  boot("Gen2TitleState", table({{"title", titleData_},
                                {"onContinue", bootCallback([this](Args) { showMainMenu(); })},
                                {"onTimeout", bootCallback([this](Args) { showCopyright(); })}}));
}

void Owner::showMainMenu() {
  Value exit;
  if (onExit) exit = bootCallback([this](Args) { onExit(); });
  boot("Gen2MainMenu", table({{"onNewGame", bootCallback([this](Args) { newGame(); })},
                              {"onContinue", bootCallback([this](Args a) { continueGame(argument(a, 0).table()); })},
                              {"onOption", bootCallback([this](Args) { showOptions([this] { showMainMenu(); }); })},
                              {"onExit", exit}}));
}

void Owner::showIntroSpeech() {
  boot("Gen2IntroSpeech", table({{"data", speechData_}, {"font", data->get("font")}, {"onDone", bootCallback([this](Args) {
                                                                                        stack->clear();
                                                                                        startWorld();
                                                                                      })}}));
}

void Owner::showOptions(std::function<void()> then) {
  // Pushed on top of the stack instead of through boot, so what lies below survives; the main menu
  // passes a `then` that builds it anew.
  screens.push(*this, "Gen2OptionsMenu", table({{"options", options}, {"onDone", bootCallback([this, then = std::move(then)](Args a) {
                                                                         // If the screen hands back no table, the present
                                                                         // options stay and are still stored, applied and
                                                                         // written.
                                                                         if (Table* edited = argument(a, 0).table()) options = edited;
                                                                         save->set("options", options);
                                                                         applyOptions();
                                                                         writeOptions();
                                                                         if (then) then();
                                                                       })}}));
}

// Every new game begins at the same hour, or the same grass would hold other creatures on another machine.
void Owner::anchorNewGameClock() {
  if (Clock::isSet(*save)) return;
  // An hour pinned for this game wins over the default one; the minute is the default in both
  // cases.
  Clock::setTime(*this, Clock::pinnedHour(*this).value_or(Clock::DEFAULT_HOUR), Clock::DEFAULT_MINUTE);
}

void Owner::newGame() {
  NewGame start;
  // Read from the save still live at this point, before adoptSave replaces it; a value of another
  // type leaves the default of NewGame.
  if (Value name = save->get("player")["name"]; name.isText()) start.playerName = name.text();
  const Value boot = data->get("field")["boot"];
  if (Value money = boot["startMoney"]; money.isNumber()) start.startMoney = money.whole();
  if (Value rival = boot["rivalName"]; rival.isText()) start.rivalName = rival.text();
  Ref<Table> fresh = Save::newGame(*this, start);
  fresh->set("options", options);
  // A new id at once: with the old one its first save would take over that of the game in its slot.
  fresh->child("meta").set("playthroughId", services.saves->newPlaythroughId());
  sessionStartedAt = services.clock.wall();
  adoptSave(fresh);
  // Works on the live save, so it has to follow adoptSave; earlier it would test the clock of the
  // previous game.
  anchorNewGameClock();
  if (runtime.wants(Event::SaveCreated)) runtime.emit(Event::SaveCreated, table({{"save", save}}));
  showIntroSpeech();
}

// Leaves the world, or the speech of a new game. Dialogues that still wait for an answer are dropped, too.
static void leaveWorld(Owner& owner) {
  owner.autoInput.disarm();
  owner.dialogues.clear();
  owner.stack->clear();
  if (World* old = owner.overworld()) old->release();
  owner.world = nullptr;
}

void Owner::continueGame(const Ref<Table>& loaded) {
  if (!loaded) return newGame();
  Ref<Table> diff = ::owner::receive(*this, loader.get(), loaded);
  sessionStartedAt = services.clock.wall();
  leaveUnionRoom(*loaded);
  adoptSave(loaded);
  Dez::syncSaveIdentity(*this, *save);
  save->set("options", options);
  applyOptions();
  leaveWorld(*this);
  startWorld();
  if (std::string text = save::modsDiffNotice(diff, save->get("meta")); !text.empty()) {
    Logger::warn("%s", text);
    notice = text;
  }
  // Listeners run before the last snapshot is taken for markAsSaved, so what they change in the
  // save does not count as unsaved progress.
  if (runtime.wants(Event::SaveLoaded))
    runtime.emit(Event::SaveLoaded, table({{"save", save}, {"meta", save->get("meta")}, {"modsDiff", diff}}));
  ::owner::markAsSaved(*this, *snapshotSave());
}

void Owner::returnToTitle() {
  if (music) music->stop();
  leaveWorld(*this);
  showTitle();
}

void Owner::softReset() {
  leaveWorld(*this);
  showCopyright();
}

}  // namespace gen2
