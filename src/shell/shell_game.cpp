// Running a game, from its start to the return to the launcher.
#include <algorithm>
#include <cmath>
#include <iostream>

#include "base/budget.hpp"
#include "base/guard.hpp"
#include "base/logger.hpp"
#include "base/save_serializer.hpp"
#include "host/process.hpp"
#include "mods/platform_hooks.hpp"
#include "owner/save_tracker.hpp"
#include "shell/owners.hpp"
#include "shell/shell.hpp"

namespace shell {

// Carries a game through its life inside the shell. `bootGame` sets the edition and the save scope
// and creates the owner, `updateGame` and `drawGame` serve it frame by frame, and `endGameSession`
// takes it down, both for a reload and for the way back to the launcher. Wishes to leave or reload
// are kept in members and carried out from the update, so that no game or drawer is destroyed
// inside its own callback. `carried_` holds a playthrough while one owner replaces another, and
// the questions about unsaved progress read it first.
static constexpr double FRAME_TIME = 1 / 60.0;  // of a scripted run

// Finishes interrupted transfers of the storage box, before the game reads a save.
bool Shell::transfersEnded() {
  // False tells the caller to stop: either an exit value has been posted or the launcher shows the
  // error.
  const auto ended = m_.transfers.recover();
  if (ended) return true;
  Logger::error("save recovery failed: %s", ended.error());
  // A scripted run has nobody to read a notice, so it ends with 1.
  if (m_.env("VASTREL_DRIVER")) {
    post(1);
    return false;
  }
  // Leaves a launcher in `launcher_` in either case, which the next line relies on.
  showLauncher("");
  launcher_->notice = ended.error();
  return false;
}

void Shell::bootGame(const std::string& asked, const std::string& cart, const Value& arena) {
  if (!transfersEnded()) return;
  launcher_ = nullptr;
  importing_ = nullptr;
  if (!drawer_) drawer_ = make<launcher::Overlay>(m_.launcherServices(), m_.launcherLinks());
  // Only records the wish: carrying it out drops the drawer, and this call may come from the
  // drawer itself.
  drawer_->host = {.leave =
                       [this](const Value& shell) {
                         returnAsked_ = table({{"shell", shell}, {"tab", shell["screen"]}});
                       },
                   .quit =
                       [this] {
                         // With this flag the posted exit neither asks again in `askBeforeClosing`
                         // nor, by default, leads back to the launcher in `quit`.
                         quitting_ = true;
                         post({});
                       },
                   .unsaved = [this] { return unsaved(); }};

  // A failing translation is ignored here, so that the game starts without it.
  if (m_.watch.active) {
    m_.gestures->openDrawer = [this] { drawer_->open(); };
    // Must happen before the game looks for its mods.
    const std::string edition = asked.empty() ? touch::WatchTranslate::EDITION : asked;
    (void)guard([&] { m_.watchText.applyTranslationMods(m_.saves, edition); });
    (void)guard([&] { m_.watchTranslate.start(edition); });
  }

  // An empty name falls back to the environment, then to "tobrin". A failed mount is only logged,
  // and the boot goes on.
  const core::Edition& edition = m_.versions.set(asked.empty() ? m_.env("VASTREL_VERSION").value_or("tobrin") : asked);
  m_.importer.cache().setPrefix(edition.cachePrefix());
  if (auto mounted = m_.importer.cache().mount(edition.id); !mounted) Logger::warn("%s: %s", edition.id, mounted.error());

  // An empty cart id takes the same path as a cart that cannot be read: `played` stays null and
  // the plain edition runs.
  auto installed = cart.empty() ? fail("") : guard([&] { return m_.carts.get(cart); });
  Ref<Table> played = installed ? installed->cart : nullptr;
  // Without a valid save scope the cart cannot be played.
  if (played && !m_.saves.setCart(cart, installed->hash)) played = nullptr;
  // Also reached by a cart that was found but refused as a save scope. `cartId` is then empty
  // below, so game and saves agree that no cart is played.
  if (!played) m_.saves.setCart("");
  if (Value defaults = played ? played->get("options") : Value(); defaults.isTable()) m_.saves.seedCartOptions(*defaults.table());
  m_.pacing.speed.setAllowed(played ? played->get("speeds") : Value());
  if (played) m_.saves.adoptCartSeal(m_.saves.cart(cart));

  if (m_.host.window()) m_.host.window()->setTitle(m_.version.title(std::string(edition.displayName) + " (Tarnwick)"));
  if (m_.start.driven && m_.host.audio()) m_.host.audio()->useTicks();
  // The callbacks are set between creating the owner and `load`, so that they are in place when
  // the game first runs.
  game_ = makeOwner(m_, edition.generation, islands_);
  // Anything but a table becomes an empty one, so the later return can read its fields as usual.
  if (edition.generation == 3 || arena.isTable())
    game_->returnToLauncher = [this](const Value& options) { returnAsked_ = options.isTable() ? options : Value(table()); };
  // Driven runs get no `askFirst`. `confirmLeaving` then proceeds at once, and closing the window
  // asks nothing.
  if (!m_.start.driven)
    game_->askFirst = [this](const core::ServiceOwner::Loss& loss, std::function<void()> then) {
      if (unsaved())
        drawer_->ask(loss, std::move(then));
      else
        then();
    };
  m_.presence.init(game_);
  // Leaving from inside the game uses the drawer's own path, and so is delayed to the next update
  // as well.
  game_->load({.arena = arena, .cartId = played ? cart : "", .onExit = [this] { drawer_->host.leave(table({{"screen", "games"}})); }});
  if (auto* game = dynamic_cast<core::Game*>(game_.get())) drawer_->host.strings = &game->strings;
  // Comes after `load`, so that the script meets a loaded game, and before the speed is set, which
  // depends on `driver_`.
  if (m_.env("VASTREL_DRIVER")) startDriver(game_);
  // A driver repeats whole frames instead, so the game's own speed must stay 1.
  game_->speedOverride = driver_ ? std::optional(1.0) : m_.start.speed;
}

// Boots the game again, with mods and tables read from the disk, and goes on with the same playthrough. The save stays as it is.
void Shell::reloadGame() {
  // Looked up at each use, because `bootGame` replaces the owner and a stored pointer would then
  // dangle.
  auto tracker = [this] { return dynamic_cast<owner::SaveTracker*>(game_.get()); };
  if (!tracker()) return;
  // `bootGame` would show the launcher instead, and this playthrough would be gone.
  if (const auto ended = m_.transfers.recover(); !ended) {
    game_->notice = "Not reloaded: " + ended.error();
    return;
  }
  // At the title there is nothing to record, but a playthrough left from a failed reload stays in
  // `carried_`, so this reload tries it again.
  if (!game_->currentMapId().empty()) {
    const bool unsaved = tracker()->unsaved();
    auto record = guard([&] { return tracker()->carry(); });
    if (!record) {
      game_->notice = "Not reloaded: " + record.error();
      return;
    }
    carried_ = {std::move(*record), unsaved};
  }
  // Copied before the session ends, since `bootGame` sets both anew.
  const std::string edition(m_.versions.get()), cart = m_.saves.getCart();
  endGameSession();
  bootGame(edition, cart);
  // `bootGame` can return without a game, when the transfers fail after all.
  if (!game_) return;
  notices_.forget();
  auto goesOn = guard([&]() -> Result<> {
    if (!carried_) return {};  // nobody was playing
    auto record = SaveSerializer::decode(carried_->record);
    if (!record) return fail(record.error());
    // An accepted record is not enough: without a map afterwards the reload counts as failed.
    tracker()->carryOn(*record);
    return game_->currentMapId().empty() ? fail("no way back onto the map") : Result<>();
  });
  // `carried_` is kept on this path, so `unsaved` still answers for the waiting playthrough and
  // the next reload can use it.
  if (!goesOn) {
    Logger::error("reload: %s", goesOn.error());
    game_->notice.clear();
    notices_.update(*game_);  // tells which mod has failed
    game_->notice = (notices_.text().empty() ? goesOn.error() : notices_.text()) + "\n" + std::string(WAITING);
    return;
  }
  game_->notice = "Reloaded";
  // Forgets the last save's digest, so that progress which was unsaved before the reload does not
  // pass for saved after it.
  if (carried_ && carried_->unsaved) tracker()->lastSavedDigest.clear();
  carried_.reset();
}

// The speed set by the game wins over the one from the start. A clamped speed of 4 gives four
// steps in an update, and 0 still gives one.
int Shell::scriptedIterations() const {
  if (!driver_) return 1;
  std::optional<double> speed = game_ && game_->driverSpeed ? game_->driverSpeed : m_.start.speed;
  return std::max(1, m_.pacing.speed.clamp(speed ? Value(*speed) : Value()));
}

// A script that ends posts an empty exit value, one that fails posts 1. `guard` turns the failure
// into a result, so the profiler's section is closed in both cases.
bool Shell::resumeDriver() {
  core::FrameProfiler& profiler = m_.pacing.profiler;
  profiler.push("driver");
  auto running = guard([&] { return driver_->resume(); });
  profiler.pop("driver");
  if (running && *running) return true;
  if (!running) std::cout << "driver error: " << running.error() << std::endl;
  post(running ? Value() : Value(1));
  return false;
}

void Shell::updateGame(double dt) {
  // The flag is cleared before the reload, so a failed one is not repeated in each frame.
  if (std::exchange(reloadAsked_, false)) return reloadGame();
  if (carried_ && !game_->currentMapId().empty()) carried_.reset();  // another playthrough has begun since a reload failed
  m_.presence.update();
  // Scripted steps ignore `dt`: four steps advance the game by 4/60 s however long the frame took,
  // which keeps runs repeatable. Notices, drawer and console are left out.
  if (driver_) {
    int steps = scriptedIterations();
    for (int done = 0; done < steps; ++done) {
      if (!resumeDriver()) return;
      game_->update(FRAME_TIME);
      islands_.switchToShownGame(game_);
      // For example, with 4 steps planned and the speed lowered to 2 during the second, the loop
      // ends after that one.
      steps = std::min(steps, scriptedIterations());  // slower at once, faster from the next frame on
    }
    return;
  }
  notices_.update(*game_);
  drawer_->poll();
  // An open drawer or console holds the game still, as both return before its update.
  if (drawer_->isOpen()) return drawer_->update(dt);
  if (console_ && console_->isOpen()) return;
  // The title keeps running but gets no input, or a new game could begin there and the first check
  // above would discard the waiting playthrough.
  if (playthroughWaits()) m_.input->reset();  // pads are also asked directly
  mods::PlatformHooks::update(m_.runtime, *game_, dt);
  islands_.switchToShownGame(game_);
}

void Shell::drawGame() {
  // A drawer without a picture is drawn over the game instead, at the end.
  if (drawer_->isOpen() && drawer_->hasPicture()) return drawer_->draw();
  game_->draw();
  host::Graphics* graphics = m_.host.graphics();
  if (!graphics) return;
  // The path is taken even without a driver, so that it does not linger. The picture is captured
  // before profiler, notices and console are drawn, and so shows only the game.
  if (std::string path = std::exchange(game_->capturePath, {}); driver_ && !path.empty())  // mods can set it too
    if (auto written = host::NativeFiles::write(path, graphics->capture().encodePng()); !written) Logger::warn("%s", written.error());
  m_.pacing.profiler.draw(*graphics, m_.playfield.window().h);
  notices_.draw(*graphics, m_.playfield.window().w, m_.playfield.window().h);
  if (console_ && console_->isOpen()) console_->draw(*graphics, m_.playfield.window().w, m_.playfield.window().h);
  if (drawer_->isOpen()) drawer_->draw();
}

// For the log of slow frames: the current screen and map.
std::string Shell::currentScreenAndMap() const {
  auto* game = dynamic_cast<core::Game*>(game_.get());
  if (!game) return "";
  Ref<core::ScreenState> top = game->stack->top();
  // The first name that is set wins. A state with the id "bag" on map "12" gives "bag map=12";
  // without any state it is "map=12".
  std::string moment = !top                     ? ""
                       : !top->screenId.empty() ? top->screenId
                       : !top->name.empty()     ? top->name
                       : top->isOverworld       ? "overworld"
                                                : "state";
  if (std::string map = game_->currentMapId(); !map.empty()) moment += (moment.empty() ? "map=" : " map=") + map;
  return moment;
}

// Stores the mods' messages and errors for the launcher's mods page, for players without a terminal.
void Shell::writeModReport() {
  Value loaded = Value(game_)["modStatus"];
  auto errors = list(), lines = list();
  if (const Table* all = loaded["errors"].table())
    for (const auto& [i, error] : *all)  // mods can write to this list, so its length is limited
      if (errors->length() < 1000)
        errors->append(table({{"mod", error["mod"]},
                              {"message", budget::cut(error["message"].text(), budget::MESSAGE)},
                              {"foreign", error["foreign"].truthy()}}));
  for (const std::string& line : Logger::history())
    if (line.find("] [") != line.npos) lines->append(line);
  // If encoding fails, the former report stays.
  if (auto text = SaveSerializer::encode(table({{"errors", errors}, {"lines", lines}})))
    (void)m_.persistence.write(launcher::MOD_REPORT, *text);
}

// The report needs the game and is written before it goes. The steps after it are guarded one by
// one, so that a failure in the music cannot keep the game from being reset.
void Shell::endGameSession() {
  islands_.end(game_);
  writeModReport();
  driver_ = nullptr;
  drawer_ = nullptr;
  auto quietly = [](const char* what, auto&& step) {
    if (auto done = guard(step); !done) Logger::warn("%s: %s", what, done.error());
  };
  quietly("music", [&] { m_.music.stop(); });
  quietly("sound", [&] {
    m_.sound.stop();
    m_.sound.setRate(1);
  });
  quietly("song", [&] {
    m_.chip.stopMusic();
    m_.music.place = {};
  });
  if (m_.host.audio()) m_.host.audio()->stopAll();
  quietly("game", [&] { game_->reset(); });
  game_ = nullptr;
  m_.input->reset();
}

// Returning to the launcher restarts the process, so that no state of the game remains.
void Shell::returnToLauncher(const Value& options, const core::LaunchRequest* request, bool restarting) {
  // `leaving_` stays set, so a second request during the restart does nothing.
  if (!game_ || leaving_) return;
  leaving_ = true;
  Ref<Table> handoff =
      table({{"tab", options["tab"]}, {"invite", options["invite"]}, {"result", options["result"]}, {"shell", options["shell"]}});
  // The field names must match those in `requestFrom`. An unset `sync` is stored as none, which
  // differs from false.
  if (request)
    handoff->set("request", table({{"game", request->game},
                                   {"cart", request->cart},
                                   {"cartSpecified", request->cartSpecified},
                                   {"slot", request->slot},
                                   {"launcher", request->launcher},
                                   {"tasks", table({{"sync", request->tasks.sync ? Value(*request->tasks.sync) : Value()},
                                                    {"update", request->tasks.update},
                                                    {"mods", request->tasks.mods}})}}));
  if (!m_.host.files().write(RELAUNCH_MARKER, SaveSerializer::encode(handoff).value_or("return {}\n")))
    host::setEnvironment("VASTREL_FORCE_LAUNCHER", "1");  // otherwise the command line would start the same game again
  endGameSession();
  m_.saves.resetSlotState();
  endProcess();
  // When a restart is already under way, `quit` passes `restarting`, and no second one is asked
  // for.
  if (!restarting) m_.restart();
}

void Shell::endProcess() {
  // `quit` can get here after `returnToLauncher` already has, so only the first call acts.
  if (std::exchange(processEnded_, true)) return;
  m_.presence.shutdown();
  m_.lifecycle.endProcess();
  m_.chip.shutdown();
}

bool Shell::unsaved() const {
  // The owner now at the title knows nothing of a waiting playthrough. An owner that tracks no
  // saves counts as unsaved whenever it is on a map.
  if (carried_) return carried_->unsaved;
  auto* tracker = dynamic_cast<owner::SaveTracker*>(game_.get());
  return tracker ? tracker->unsaved() : !game_->currentMapId().empty();
}

bool Shell::playthroughWaits() const { return carried_ && carried_->unsaved && game_->askFirst; }

// Unlike `ServiceOwner::confirmLoss`, it also asks at the title, behind which a playthrough can wait.
void Shell::confirmLeaving(std::function<void()> then) {
  if (game_->askFirst)
    game_->askFirst(LEAVING, std::move(then));
  else
    then();
}

// Closing the window is an exit like any other. True: the player is being asked, and the program continues.
bool Shell::askBeforeClosing() {
  // `mayClose_` lets the exit posted after the player's answer pass without another question.
  if (!gameHasWindow() || leaving_ || quitting_ || mayClose_ || m_.hostShell.restarting || !game_->askFirst || !unsaved()) return false;
  confirmLeaving([this] {
    mayClose_ = true;
    post({});
  });
  return true;
}

bool Shell::quit() {
  if (m_.platform.nx) {
    m_.pacing.profiler.finish();
    endProcess();
    return false;
  }
  bool bench = core::FrameProfiler::benchRequested([this](const std::string& name) { return m_.env(name); });
  // The game's question comes first; an editor is asked only if the game lets the window close.
  if (!bench && (askBeforeClosing() || (editor_ && !editor_->mayClose()))) return true;
  // The default answer, which the hook may use or replace. Off mobile, a game started directly
  // closes the program instead of opening the launcher.
  auto vanilla = [&] {
    return gameHasWindow() && !m_.watch.active && !leaving_ && !m_.start.scripted && !bench && !quitting_ &&
           (m_.platform.mobile || !launchedIntoGame_);
  };
  if (game_ && !leaving_ && mods::PlatformHooks::quitToLauncher(m_.runtime, vanilla)) {
    bool restarting = m_.hostShell.restarting;
    returnToLauncher({}, nullptr, restarting);
    // True keeps the program alive for the restart just requested. If one was already under way,
    // the exit continues below, with `game_` null and its report written.
    if (!restarting) return true;
  }
  if (game_) writeModReport();
  m_.pacing.profiler.finish();
  endProcess();
  return false;
}

}  // namespace shell
