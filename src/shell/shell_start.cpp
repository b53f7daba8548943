// The program's start, and later requests to start a game or an editor.
#include "base/guard.hpp"
#include "base/logger.hpp"
#include "base/save_serializer.hpp"
#include "launcher/save_editor.hpp"
#include "launcher/skin_studio.hpp"
#include "launcher/touch_editor.hpp"
#include "mods/loader.hpp"
#include "render/renderer.hpp"
#include "shell/shell.hpp"
#include "shell/updater.hpp"

namespace shell {

using core::LaunchRequest;

// Chooses what the program opens, from the environment, the arguments and the record left by a
// previous process, and handles requests that come later. `load` makes the first choice; requests
// then go through `startLaunchRequest`, which may delay, refuse or confirm them before
// `bootRequest` picks the save slot and calls `bootGame`. A `Prelaunch` can come in between and is
// followed by `updatePrelaunch`. Editors take the window while the launcher, if there is one,
// waits behind them, and `closeEditor` gives it back. A running driver is then started anew for
// whatever has the window.
static std::string textOf(const Value& value) { return std::string(value.text()); }

// Reads back what `returnToLauncher` wrote. Flags must be exactly true, so missing or odd fields
// count as false.
static LaunchRequest requestFrom(const Value& record) {
  LaunchRequest request{.game = textOf(record["game"]), .cart = textOf(record["cart"]), .slot = textOf(record["slot"])};
  request.cartSpecified = record["cartSpecified"].is(true);
  request.launcher = record["launcher"].is(true);
  Value tasks = record["tasks"];
  // Has three states: without a flag in the record `sync` stays unset, so a plain false still
  // counts as a choice.
  if (tasks["sync"].isFlag()) request.tasks.sync = tasks["sync"].truthy();
  request.tasks.update = tasks["update"].is(true);
  request.tasks.mods = tasks["mods"].is(true);
  return request;
}

// The launcher opens in place of a cart that is not here, or that was named without its game.
static void warnOfCart(save::CartStore& carts) {
  // Lists for each installed cart the command that would start it, joined by commas, so that the
  // player can copy one from the log.
  std::string possible;
  for (const Ref<Table>& cart : carts.list())
    possible += (possible.empty() ? "" : ", ") + core::LaunchOptions::commandFor(textOf(cart->get("base")), "", {}) +
                " --cart=" + textOf(cart->get("id"));
  Logger::warn("There is no such cart%s", possible.empty() ? ": none is installed" : " for this game. Possible: " + possible);
}

// The callbacks set here outlive single games, so they look up `game_` when they run and cope with
// there being none.
Shell::Shell(Machine& machine) : m_(machine), notices_(machine.clock), mouseTouch_(machine.env("VASTREL_TOUCH") == "1") {
  m_.pacing.profiler.setLinks({.context = [this] { return currentScreenAndMap(); },
                               .heap = [this] { return double(m_.system.memoryInUse()) / 1024; },
                               .refresh =
                                   [this] {
                                     display::RefreshRate& rate = m_.display.presentSync.refreshRate;
                                     // A measured rate of 0 means none yet, and the nominal one is
                                     // used.
                                     return rate.measuredHz() ? rate.measuredHz() : rate.hz();
                                   },
                               .quit = [this] { post({}); }});
  m_.pacing.profiler.init([this](const std::string& name) { return m_.env(name); });
  if (m_.env("VASTREL_DEV") == "1")
    console_ = std::make_unique<Console>(m_.host.events(), [this](const std::string& line) {
      // The loader is looked up for each line, because a reload replaces it together with the
      // game. Without one the line is dropped.
      if (auto* mods = Value(game_)["mods"].as<mods::Loader>()) mods->runTyped(line);
    });
  m_.issues.panelError = [this] {
    auto* game = dynamic_cast<core::Game*>(game_.get());
    return game && game->renderer ? game->renderer->shaderFx.lastError().value_or("") : std::string();
  };
}
Shell::~Shell() {
  // The same order as in `endGameSession`: the islands end while the game still exists. A failing
  // reset is swallowed, as a destructor must not throw.
  islands_.end(game_);
  // Mods and the game keep each other alive, so the cycle must be broken.
  if (game_) (void)guard([&] { game_->reset(); });
}

// The order of the checks decides: a lone editor first, then a scripted run, the return from a
// game, a requested game, and finally the launcher.
void Shell::load() {
  if (m_.env("VASTREL_BACKGROUND") == "1" && m_.host.audio()) m_.host.audio()->setVolume(0);
  m_.hostShell.hideHostConsole();
  m_.display.nx.sync();
  Ref<Table> options = m_.saves.loadOptions();
  // Anything but "game_only", a missing option included, turns this on.
  m_.mix.set(!(options->get("audioMode") == "game_only"));
  m_.turnScreen(options);
  if (!m_.start.scripted) m_.display.videoMode.applyOptions(options);

  LaunchRequest request = m_.launch.resolveRequest(m_.start.arguments);
  // Used only for the editor and scripted runs. With the variable unset and a request for "x" it
  // is "x"; with neither it is "tobrin".
  std::string edition = m_.env("VASTREL_VERSION").value_or(request.game.empty() ? "tobrin" : request.game);
  auto driver = m_.env("VASTREL_DRIVER");
  // Read only when a driver is set. A specification that fails or is not a table stops the start
  // with an exception, since the scripted run would have nothing valid to play.
  if (auto path = m_.env("VASTREL_ARENA_SPEC"); path && driver) {
    auto arena = guard([&] { return FrameDriver::run(*path, m_.clock); });
    if (!arena) throw std::runtime_error("VASTREL_ARENA_SPEC: " + arena.error());
    if (!arena->isTable()) throw std::runtime_error("VASTREL_ARENA_SPEC must return an ArenaSpec table");
    arena_ = *arena;
  }

  if (m_.env("VASTREL_AUTOPILOT") && !driver) {
    Logger::error("The autopilot is not part of this version.");
    return post(1);
  }
  // Returns before the marker is read, so a waiting handoff is left for the next start.
  if (m_.start.editor) return startEditor(edition);
  // Reading also deletes the marker, so this must happen once and the result be kept for the
  // checks below.
  Ref<Table> handoff = readRelaunchHandoff();
  if (m_.watch.active && !m_.start.scripted) {  // a watch continues its game, or starts at the first page
    // A game whose data is not ready is dropped from the request, which then ends at the launcher.
    if (!request.game.empty() && !m_.importer.cacheReady(request.game)) request.game.clear();
    request.launcher = false;
  }
  // A driven run that has just returned from a game goes on in the launcher. Starting its game
  // again here would repeat the run from the beginning.
  if (m_.start.scripted && !(handoff && driver)) return startScripted(edition, m_.env("VASTREL_CART").value_or(""));
  if (handoff) {
    relaunched_ = true;
    Value shell = handoff->get("shell");
    // A stored `shell` table restores the launcher as it was. Otherwise only the tab's name is
    // known, and the handoff supplies its invite and result.
    makeLauncher(shell.isTable() ? shell : screenNamed(handoff->get("tab").text(), handoff));
    launcher_->ignoreReturningPointer();
    if (driver) startDriver(launcher_);
    // Comes last, because starting the request may drop the launcher made above.
    if (Value carried = handoff->get("request"); carried.isTable()) startLaunchRequest(requestFrom(carried));
    return;
  }
  if (!request.game.empty() && !request.launcher) return startLaunchRequest(std::move(request));
  if (!request.game.empty()) m_.launch.pendingTab = request.game;
  if (request.cartSpecified && request.game.empty()) warnOfCart(m_.carts);
  makeLauncher({});
}

// Opens only the save editor, and ends the program with it. The launcher is created only if that fails, because it would move saves from
// the folder used before there were slots, possibly this very file.
void Shell::startEditor(const std::string& edition) {
  // If the editor cannot open, this makes a launcher showing the reason, so one of the two exists
  // for the driver below.
  openSaveEditor(edition, "", m_.start.save);
  // Tells `closeEditor` to end the program, as no launcher waits behind the editor.
  editorAlone_ = bool(editor_);
  if (m_.env("VASTREL_DRIVER")) {
    if (editor_)
      startDriver(editor_);
    else
      startDriver(launcher_);
  }
}

// With ready data the game starts at once, unless an import is forced. For example, with
// `VASTREL_IMPORT_ONLY` at 1 and ready data, the program ends straight away; if an image is named
// too, it is imported again first.
void Shell::startScripted(const std::string& edition, const std::string& cart) {
  bool only = m_.env("VASTREL_IMPORT_ONLY") == "1", ready = m_.importer.cacheReady(edition);
  auto image = m_.env("VASTREL_IMPORT_ROM");
  bool asked = m_.env("VASTREL_FORCE_IMPORT") == "1" || (only && image);
  if (ready && !asked) {
    if (only)
      post({});
    else
      bootGame(edition, cart, arena_);
    return;
  }
  if (!image && m_.env("VASTREL_DRIVER")) {  // a script cannot drop a cartridge on the window
    Logger::error("no cartridge of '%s' was added by this version, and VASTREL_IMPORT_ROM names none", edition);
    return post(1);
  }
  // An empty `found` means failure, with the reason in `message`, and the run ends with 1.
  job_ = m_.importer.newImportJob([this, edition, only](const std::string& found, const std::string& message) {
    if (found.empty()) Logger::error("import failed: %s", message);
    // Handled in the next update, as the job is still running here.
    if (only || found.empty()) return post(found.empty() ? Value(1) : Value());
    deferred_ = LaunchRequest{.game = found};
  });
  // Works on the job by reference. `job_` is declared before `importing_` in the class and so is
  // destroyed after it.
  importing_ = std::make_unique<launcher::HeadlessLauncher>(*job_, m_.host.graphics());
  // Without an image the job stays idle here until a cartridge arrives.
  if (image) job_->start(*image);
}

// "about" opens that page with the invite and result of `more`; a name outside the list, such as
// an empty one, opens "games" without them.
Value Shell::screenNamed(std::string_view tab, const Value& more) {
  for (std::string_view known : {"games", "inbox", "about", "online"})
    if (tab == known) return table({{"screen", tab}, {"invite", more["invite"]}, {"result", more["result"]}});
  return table({{"screen", "games"}});
}

void Shell::makeLauncher(const Value& shell) {
  auto play = [this](const std::string& edition, const std::string& cart, const Value& options) {
    launcher_ = nullptr;
    // Cleared before `bootGame`, which may make a new launcher when transfers fail; clearing it
    // afterwards would remove that launcher's handler.
    m_.presence.joinHandler = nullptr;
    bootGame(edition, cart, options["arena"]);
  };
  launcher::LauncherLinks links = m_.launcherLinks();
  // On a watch none of the three editor links is set.
  if (!m_.watch.active) links.openEditor = [this](const std::string& edition, const std::string& slot) { openSaveEditor(edition, slot); };
  if (!m_.watch.active) links.openTouchControlsEditor = [this](const std::string& edition) { openTouchEditor(edition); };
  if (!m_.watch.active && launcher::SkinStudio::available(m_.system, m_.host.files()))
    links.openSkinStudio = [this](const std::string& edition, const std::string& skin) { openSkinStudio(edition, skin); };
  launcher_ = make<launcher::Launcher>(m_.launcherServices(), std::move(links), play, shell);
  m_.presence.joinHandler = [this](const std::string& invite) {
    // The check is needed because `startLaunchRequest` drops the launcher and leaves this handler
    // in place.
    if (launcher_) launcher_->invited(invite);
  };
}

// The launcher is told first, while it still has the window. It stays alive, and
// `launcherHasWindow` is false as long as `editor_` is set.
void Shell::openEditor(Ref<launcher::Editor> editor) {
  if (launcher_) launcher_->prepareOverlayHandoff();
  editor_ = std::move(editor);
  if (driver_) startDriver(editor_);
}

// A second call does nothing.
void Shell::closeEditor() {
  if (!editor_) return;
  editor_->unload();
  editor_ = nullptr;
  // Must return before the lines below, which need a launcher: an editor opened alone has none.
  if (std::exchange(editorAlone_, false)) return post({});
  restoreWindowAfterEditor();
  launcher_->resumeAfterOverlay();
  if (driver_) startDriver(launcher_);
}

// The editor's lists need space. The window is never made smaller, and keeps its size in scripted runs.
void Shell::enlargeWindowForEditor() {
  auto mode = m_.window.mode();
  const auto desktop = m_.window.desktopSize();
  if (!mode || !desktop || mode->fullscreen || m_.platform.mobile || m_.platform.console || m_.start.editor || m_.start.driven) return;
  const std::pair now(mode->width, mode->height);
  // Example: a window of 1000x700 on a desktop of 1920x1080 becomes 1360x860. On 1280x720 the
  // shares are 1177 and 633, so the width grows to 1177 and the height stays at 700.
  const std::pair wanted(std::max(now.first, std::min(1360, int(desktop->first * 0.92))),
                         std::max(now.second, std::min(860, int(desktop->second * 0.88))));
  if (wanted == now) return;
  const host::WindowMode before = *mode;
  std::tie(mode->width, mode->height) = wanted;
  // The mode is read back, since the system may place or size the window differently from what was
  // asked. The restore compares with what really came out.
  if (m_.window.setMode(*mode)) enlargedWindow_ = {before, m_.window.mode().value_or(before)};
}

// Restores size and position, unless the player has moved the window.
void Shell::restoreWindowAfterEditor() {
  // Taking the value makes a restore happen once. It is empty after the other editors, which do
  // not enlarge the window, and nothing changes then.
  const auto grown = std::exchange(enlargedWindow_, {});
  auto mode = m_.window.mode();
  if (!grown || !mode) return;
  const auto& [before, then] = *grown;
  // If enlarging moved the window from 100,100 to 40,60 and it is still there, it goes back to
  // 100,100. If the player has dragged it elsewhere, it keeps that place and only its size is
  // restored.
  if (std::pair(mode->x, mode->y) == std::pair(then.x, then.y)) {
    mode->x = before.x;
    mode->y = before.y;
  }
  mode->width = before.width;
  mode->height = before.height;
  (void)m_.window.setMode(*mode);
}

// Interrupted transfers are finished first.
void Shell::openSaveEditor(const std::string& edition, const std::string& slot, const std::string& file) {
  // Puts the reason with this edition's saves in the launcher, which is made here if the editor
  // was to open alone.
  auto refuse = [&](const std::string& why) {
    if (!launcher_) makeLauncher({});
    launcher_->saveNotice->set(std::string_view(edition), table({{"ok", false}, {"text", why}}));
  };
  const auto ended = m_.transfers.recover();
  if (!ended) return refuse(ended.error());
  if (!ended->notice.empty() && launcher_) launcher_->notice = ended->notice;
  // An empty slot skips this check, as when a file is opened directly.
  if (!slot.empty() && m_.saves.slotDiskPath(m_.saves.edition(edition), slot).empty())
    return refuse("Could not resolve that save slot on disk.");
  launcher::SaveEditor::Links links{
      .catalog = m_.catalog, .onClose = [this] { closeEditor(); }, .padNavigation = m_.platform.padNavigation, .file = file};
  // The editor is built before the window is touched, so a failure leaves the window's size and
  // the launcher as they were.
  auto opened = guard([&] { return make<launcher::SaveEditor>(m_.launcherServices(), edition, slot, links); });
  if (!opened) return refuse("Could not open the save editor (" + opened.error() + ").");
  enlargeWindowForEditor();
  openEditor(*opened);
}

void Shell::openTouchEditor(const std::string& edition) {
  const core::Edition* known = core::GameVersion::find(edition);
  // An edition that is not known gets the smaller picture of 160x144.
  const bool third = known && known->generation == 3;
  // Computed at each call and not once, so the rectangle follows the window's current size.
  auto picture = [this, third] {
    render::Fit fit = m_.playfield.fit(0, 0, third ? 240 : 160, third ? 160 : 144, third ? 3 : 1);
    return host::Rect{fit.ox, fit.oy, fit.vpw, fit.vph};
  };
  launcher::TouchEditor::Links links{.pad = m_.pad, .picture = picture};
  if (launcher::SkinStudio::available(m_.system, m_.host.files()))
    links.studio = [this, edition](const std::string& skin) {
      // This editor is closed before the studio opens, because `editor_` holds only one and the
      // launcher must be resumed before it is handed off again.
      closeEditor();
      openSkinStudio(edition, skin);
    };
  links.onClose = [this] { closeEditor(); };
  links.padNavigation = m_.platform.padNavigation;
  openEditor(make<launcher::TouchEditor>(m_.launcherServices(), edition, links));
}

void Shell::openSkinStudio(const std::string& edition, const std::string& skin) {
  launcher::SkinStudio::Links links{.skins = m_.skins, .onClose = [this] { closeEditor(); }};
  // Playing from the studio is offered only for a known edition whose data is ready, so `bootGame`
  // has something to mount.
  if (core::GameVersion::find(edition) && m_.importer.cacheReady(edition))
    links.onPlay = [this](const std::string& edition) {
      // Closing comes first, since `closeEditor` still needs the launcher that the next line
      // drops.
      closeEditor();
      launcher_ = nullptr;
      bootGame(edition, "");
    };
  links.pickFile = m_.launcherLinks().pickFile;
  links.gameTypePrefix = m_.importer.manifests().code("skinGameTypes")[1].text();
  links.padNavigation = m_.platform.padNavigation;
  openEditor(make<launcher::SkinStudio>(m_.launcherServices(), edition, skin, links));
}

void Shell::showLauncher(const std::string& edition) {
  // Set also when a launcher already exists; that one is kept with its state.
  m_.launch.pendingTab = edition;
  if (!launcher_) makeLauncher(screenNamed(edition.empty() ? "games" : "inbox"));
}

// Each check that returns early leaves the request deferred, dropped or shown in the launcher;
// only one that passes them all leads to a game.
void Shell::startLaunchRequest(LaunchRequest request) {
  // Kept until the editor is closed or the launcher is free. A later request replaces one still
  // waiting.
  if (editor_ || (launcher_ && launcher_->busy())) {
    deferred_ = std::move(request);
    return;
  }
  if (game_ && m_.watch.active && request.game == m_.versions.get()) return;  // the system repeats the request for the running game
  // The request is copied, as the player may answer much later. An empty `Value` still fills
  // `returnAsked_`, which is what marks the return as wanted.
  if (game_)
    return confirmLeaving([this, request] {
      returnFor_ = request;
      returnAsked_ = Value();
    });
  if (request.launcher || request.game.empty()) return showLauncher(request.game);

  // While one start is being prepared, another request for a game is ignored.
  if (prelaunch_) return;
  if (request.cartSpecified) {
    auto installed = guard([&] { return m_.carts.get(request.cart); });
    // The cart must be installed and belong to the requested game: a cart based on "a" is refused
    // in a request for "b".
    if (!installed || !(installed->cart->get("base") == request.game)) {
      warnOfCart(m_.carts);
      return showLauncher(request.game);
    }
  } else {
    // A cart that was not expressly specified is dropped, and the plain game starts.
    request.cart.clear();
  }
  if (!m_.importer.cacheReady(request.game)) return showLauncher(request.game);
  launcher_ = nullptr;
  // There is no save sync yet.
  prelaunch_ = Prelaunch::plan({.folder = m_.userFolder, .checker = m_.updater.get(), .restart = [this] { m_.restart(); }}, request.tasks);
  // No plan means that there is nothing to do first. Otherwise the request waits in `prelaunched_`
  // for `updatePrelaunch`.
  if (!prelaunch_) return bootRequest(request);
  prelaunched_ = std::move(request);
}

void Shell::updatePrelaunch(double dt) {
  using Outcome = Prelaunch::Outcome;
  prelaunch_->update(dt);
  std::optional<Outcome> outcome = prelaunch_->outcome();
  // After `Restart` the object is kept and nothing is started, because the process is about to be
  // replaced.
  if (!outcome || *outcome == Outcome::Restart) return;
  // Released before the next step, since `gameHasWindow` is false while it exists.
  prelaunch_ = nullptr;
  if (*outcome == Outcome::Launcher)
    showLauncher(prelaunched_.game);
  else
    bootRequest(prelaunched_);
}

void Shell::bootRequest(const LaunchRequest& request) {
  if (!request.slot.empty()) {
    // A cart has its own saves, so the slot is looked for there and not among those of its game.
    save::Scope scope = request.cart.empty() ? m_.saves.edition(request.game) : m_.saves.cart(request.cart);
    // Passed as a function, so the slots are read only when the selection asks for them.
    auto list = [&] {
      std::vector<std::string> ids;
      for (const save::SlotListing& slot : m_.saves.listSlots(scope)) ids.push_back(slot.id);
      return ids;
    };
    const std::string chosen =
        core::LaunchOptions::selectSlot(request.slot, list, [&](const std::string& id) { m_.saves.setActiveSlot(scope, id); });
    // An unknown slot does not stop the start.
    if (chosen.empty()) Logger::warn("There is no save '%s': the game uses its last one", request.slot);
  }
  // Makes `quit` close the program after this game, except on mobile, where it can still return to
  // the launcher.
  launchedIntoGame_ = true;
  bootGame(request.game, request.cart);
}

void Shell::launchUri(const std::string& text) {
  // Other text is ignored. A launch address that cannot be parsed leaves the request empty, which
  // leads to the launcher, or to the question about leaving if a game runs.
  if (!core::LaunchOptions::isLaunchURI(text)) return;
  LaunchRequest request;
  if (auto uri = core::LaunchOptions::parseURI(text)) {
    request = {.game = uri->game, .cart = uri->cart, .slot = uri->slot, .cartSpecified = uri->cartSpecified};
    request.launcher = uri->launcher.value_or(false);
  }
  startLaunchRequest(std::move(request));
}

// Null means an ordinary start. A fresh marker with unreadable content gives an empty table
// instead, so the launcher still opens and the game just left does not start again.
Ref<Table> Shell::readRelaunchHandoff() {
  host::Files& files = m_.host.files();
  const auto marker = files.info(RELAUNCH_MARKER);
  if (!marker) return nullptr;
  auto text = files.read(RELAUNCH_MARKER);
  // Removed before its content is judged, so that even a broken or old marker counts only once.
  files.remove(RELAUNCH_MARKER);
  // Watches may end a program at any time. An old marker must not keep the next start from the game.
  static constexpr int64_t FRESH = 30;
  // A marker 45 seconds old is ignored on a watch, one 10 seconds old is used. Scripted runs
  // accept both.
  if (m_.watch.active && !m_.start.scripted && m_.clock.wall() - marker->modified > FRESH) return nullptr;
  SaveSerializer::Limits limits;
  limits.maxBytes = 65536;
  auto record = text ? SaveSerializer::decode(*text, limits) : fail("");
  return record ? *record : table();
}

// The functions a driver's script can call. Input goes through `handle`, the same way as real
// events, so whatever has the window receives it.
Value Shell::driverHost() {
  using Kind = host::Event::Kind;
  auto back = [this](Args a) {
    // Handled in a later update, since the script runs inside the game's own step.
    returnAsked_ = argument(a, 0).isTable() ? a[0] : Value(table());
    return Results();
  };
  // Arguments: "pressed", "moved" or "released", the finger's number, and its position. Handled at once, since a frame has many steps in a
  // fast run.
  auto touch = [this](Args a) {
    std::string_view phase = argument(a, 0).text();
    // Any other word counts as a movement.
    Kind kind = phase == "pressed" ? Kind::TouchPressed : phase == "released" ? Kind::TouchReleased : Kind::TouchMoved;
    handle(host::Event::touch(kind, argument(a, 1).whole(), argument(a, 2).number(), argument(a, 3).number()));
    return Results();
  };
  auto placeOf = [this](Args a) {  // an on-screen button's position
    auto at = m_.pad.placeOf(argument(a, 0).text());
    // Returns nothing for a button without a place, so the script can tell that it is missing.
    return at ? Results(at->x, at->y) : Results();
  };
  auto key = [this](Args a) {
    // Press and release follow each other at once, so a key cannot be held this way.
    handle(host::Event::key(argument(a, 0).text()));
    handle(host::Event::key(argument(a, 0).text(), false));
    return Results();
  };
  auto type = [this](Args a) {
    handle(host::Event::text(argument(a, 0).text()));
    return Results();
  };
  return table({{"returnToLauncher", function(back)},
                {"touch", function(touch)},
                {"placeOf", function(placeOf)},
                {"key", function(key)},
                {"type", function(type)}});
}

void Shell::startDriver(const Value& game) {
  // Replaces a driver that is already running. `VASTREL_DRIVER` must be set, as its value is used
  // unchecked; callers test it or already have a driver.
  driver_ = std::make_unique<FrameDriver>(*m_.env("VASTREL_DRIVER"), m_.clock, game, driverHost());
}

}  // namespace shell
