/*
 * Builds the one object that holds the program's long-lived modules and ties them together. The
 * helpers ahead of the constructor turn host, platform and watch objects into the small sets of
 * links that single modules take. The initializer list then creates the modules in dependency
 * order, and the constructor's body adds the links that need modules from both ends. Afterwards
 * the launcher borrows the result through `launcherServices` and `launcherLinks`; what they return
 * holds references and callbacks into this object, so it must not outlive it.
 */
#include "shell/machine.hpp"

#include "box/name_repair.hpp"
#include "core/platform_motion.hpp"
#include "launcher/shared_options.hpp"
#include "shell/owners.hpp"
#include "shell/project.hpp"
#include "shell/tickets.hpp"
#include "shell/updater.hpp"

namespace shell {

// A packaged program passes an empty source folder to `devEngine`; otherwise the real one goes
// along with a reader for files. A missing `build-info.json` is passed on as an empty optional,
// not as an error.
static core::Version versionOf(host::Host& host) {
  core::Version version;
  // A failed read becomes an empty optional, the form in which `devEngine` takes its reader's
  // answer.
  auto read = [](const std::string& path) -> std::optional<std::string> {
    auto text = host::NativeFiles::read(path);
    return text ? std::optional(std::move(*text)) : std::nullopt;
  };
  auto info = host.files().read("build-info.json");
  std::string source = host.files().packaged() ? "" : host.files().sourceFolder();
  version.engine = core::Version::devEngine(version.engine, source, info ? std::optional<std::string_view>(*info) : std::nullopt, read);
  return version;
}

// Development builds have the practice cartridges beside the program.
static host::Files& withPractice(host::Files& files) {
  // Both kinds of slash count as the end of the folder, so `/opt/game/app` gives
  // `/opt/game/practice`. The mount happens just when something exists at that path, so other
  // installations keep their files as they were.
  std::string executable = files.executable(), folder = executable.substr(0, executable.find_last_of("/\\")) + "/practice";
  if (host::NativeFiles::info(folder)) files.mount(folder, "");
  return files;
}

// The returned function keeps a reference to `source`, not a copy, so `source` must outlive it. In
// return, a hook that is set or replaced later is noticed, because it is tested anew at each call.
// An unset hook and a hook without a value both give an empty text.
static std::function<std::string()> textFrom(const std::function<std::optional<std::string>()>& source) {
  return [&source] { return source ? source().value_or("") : std::string(); };
}

// The hooks are members of `platform`, as `textFrom` needs: a temporary function passed there
// would leave a dangling reference.
static core::LaunchSources launchSources(host::System& system, host::Platform& platform) {
  core::LaunchSources sources{.environment = [&system](const std::string& name) { return system.env(name); }};
  sources.startUri = textFrom(platform.launchUri);
  sources.receivedUri = textFrom(platform.nextLaunchUri);
  // On other systems `intentGame` keeps its default, even if the platform has a `launchGame` hook.
  if (system.os() == "Android") sources.intentGame = textFrom(platform.launchGame);
  return sources;
}

// The link asks the platform at each call, so a change of mode while the program runs is seen.
// Mode 1 gives `Docked` and any other number `Handheld`; without a hook or an answer the result
// stays empty, so that "unknown" is not taken for `Handheld`.
static display::Device displayOf(host::Platform& platform, bool watch) {
  using Mode = display::NxDisplay::Mode;
  auto operation = [&platform]() -> std::optional<Mode> {
    auto mode = platform.operationMode ? platform.operationMode() : std::nullopt;
    return mode ? std::optional(*mode == 1 ? Mode::Docked : Mode::Handheld) : std::nullopt;
  };
  return {.watch = watch, .operationMode = operation, .backend = &platform.display};
}

// These callbacks refer to the watch itself. `Machine` declares `watch` before `playfield`, so the
// playfield that receives them is destroyed first.
static render::WatchLinks linksOf(touch::Watch& watch) {
  return {.active = watch.active,
          .screenRect = [&watch](float width, float height) { return watch.screenRect(width, height); },
          .uiScale = [&watch](double columns, double rows, int width, int height) { return watch.uiScale(columns, rows, width, height); },
          .worldScale = [&watch](double columns, double rows) { return watch.worldScale(columns, rows); },
          .config = [&watch, ambient = Value("ambient"), black = Value("black")](std::string_view key) -> Value {
            // `fill` answers with a text and `ambientDim` with the setting itself; any other key
            // gives an empty value. The two texts are made once and kept in the callback, so
            // asking does not build them again.
            if (key == "fill") return watch.config.ambient ? ambient : black;
            if (key == "ambientDim") return watch.config.ambientDim;
            return {};
          }};
}

// Runs from the constructor's initializer list, while `m` is only partly built. It may therefore
// use only members declared before `gestures`; `input`, `clock`, `system`, `host`, `window`,
// `watch` and `watchText` all are.
static std::unique_ptr<touch::WatchGestures> gesturesOf(Machine& m) {
  const touch::WatchGestures::Links links{
      .input = *m.input, .clock = m.clock, .system = m.system, .files = m.host.files(), .window = m.window, .graphics = m.host.graphics()};
  return std::make_unique<touch::WatchGestures>(m.watch, m.watchText, links);
}

// Members are created in the order of the header, not of this list, and those not listed, such as
// `runtime`, `caches` and `paths`, are default-constructed at their place in it. Moving a
// declaration can thus hand a module a reference to something not yet built. The callbacks here
// use members declared before their owner. `Tickets` and `Updater::of` receive the whole object:
// the first while sound, playfield and later members do not exist yet, the second when only
// `flushWrites_` is still to come. A driven start uses the fixed seed 1, so its random numbers can
// be repeated.
Machine::Machine(host::Host& host, const Start& start)
    : host(host),
      start(start),
      system(host::system()),
      clock(host::systemClock()),
      window(host),
      watch(system, host.files(), clock, window),
      platform(core::Platform::detect(system, host.platform(), watch.active)),
      version(versionOf(host)),
      chance(start.driven ? 1 : seedFromClock()),
      pacing(clock, core::FrameCap::prefersDisplay(system)),
      input(make<core::Input>(
          core::InputLinks{.devices = &host.events(),
                           .mods = &runtime,
                           .windowMinimized = [&host] { return host.window() && host.window()->isMinimized().value_or(false); },
                           .nx = platform.nx})),
      watchText(watch, system, host.files()),
      gestures(watch.active ? gesturesOf(*this) : nullptr),
      display(window, clock, system, pacing, displayOf(host.platform(), watch.active)),
      hostShell({system, host.platform(), host.files(), clock, &host.events(), start.arguments}),
      filePicker(hostShell, system),
      portable(save::Portable::find(save::ProgramPlace::of(host.files(), system), paths, clock, chance)),
      userFolder(paths, host.files().saveFolder()),
      persistence(paths, portable.base.empty() ? host.files().saveFolder() : portable.base),
      importer(withPractice(host.files()), versions, clock),
      watchTranslate(watch, watchText, {host.files(), clock, importer.manifests(), host.graphics()}),
      services{runtime, versions, version, importer.cache(), persistence, caches, clock, chance, pacing, *input, &host, &display},
      saves(services),
      carts(saves, userFolder),
      catalog([this](const std::string& path) { return importer.cache().readAt(path); },
              [this](std::string_view name) { return importer.manifests().code(name); }),
      transfers(persistence, clock,
                {.validateStore = [](const Ref<Table>& store) { return box::StoreCheck::state(store); },
                 .forgetOptions = [this] { saves.invalidateOptionsCache(); }}),
      tickets(std::make_unique<Tickets>(*this)),
      box({.fs = persistence, .saves = saves, .catalog = catalog, .transfers = transfers, .clock = clock, .events = &tickets->events}),
      soundServices{.audio = host.audio(),
                    .clock = clock,
                    .system = system,
                    .runtime = runtime,
                    .caches = caches,
                    .versions = versions,
                    .readFile =
                        [&files = host.files()](const std::string& prefix, const std::string& path) {
                          // The file under the prefix wins, and the plain path is the fallback:
                          // with prefix `a/`, `b.wav` is looked for as `a/b.wav` and then as
                          // `b.wav`. A file that is missing under both gives the empty result of
                          // the second read.
                          auto own = files.read(prefix + path);
                          return own ? own : files.read(path);
                        },
                    .performance = [this](std::string_view stored) { return std::string(display.performance.caps(stored).tier); },
                    .stalled =
                        [this](double seconds) {
                          // After a stall of one fixed step or more the time owed is dropped, so
                          // that the game does not run the missed steps in a burst. Shorter stalls
                          // are left to the normal pacing.
                          if (seconds >= pacing.fixedStep.STEP) pacing.fixedStep.discardCatchup();
                        }},
      chip(soundServices),
      mix(host.audio()),
      music(soundServices, chip, mix),
      sound(soundServices, chip, music),
      playfield(window, &display),
      viewport(playfield, runtime, host.graphics()),
      launch(launchSources(system, host.platform())),
      skins(host.files(), window, host.graphics()),
      boxMedia({.services = services,
                .importer = importer,
                .catalog = catalog,
                .files = host.files(),
                .chip = chip,
                .options = [this] { return saves.loadOptions(); },
                .graphics = host.graphics(),
                .audio = host.audio()}),
      pad({.input = *input,
           .versions = versions,
           .window = window,
           .safeArea = display.safeArea,
           .system = system,
           .files = host.files(),
           .skins = skins,
           .events = &host.events(),
           .graphics = host.graphics(),
           .watch = gestures.get()}),
      online(catalog,
             [this](int port) {
               // The program starts itself again as the relay. The port travels as decimal text,
               // so 7000 gives the arguments `--relay --port 7000`.
               return hostShell.spawnSelfDetached({"--relay", "--port", std::to_string(port)});
             }),
      presence(
          {.system = system, .clock = clock, .runtime = runtime, .versions = versions, .application = std::string(DISCORD_APPLICATION)}),
      issues({.system = system,
              .platform = host.platform(),
              .files = host.files(),
              .version = version,
              .machine = &host,
              .audio = [this] { return chip.stats().line(); }}),
      updater(Updater::of(*this)),
      flushWrites_(lifecycle.registerProcessShutdown([this] { pacing.writes.flush(); })) {
  // `services` is created long before `pad`, so this pointer can be filled in only now. It must
  // happen before `addSharedRows` below, which is told whether touch exists by testing this field.
  services.touch = &pad;
  playfield.links.watch = linksOf(watch);
  // The arguments arrive as size and then position, while `skins.viewport` takes position and then
  // size. An empty result means that the skin sets no place for the picture.
  playfield.links.skinRect = [this](float w, float h, float x, float y) -> std::optional<render::SkinRect> {
    auto place = skins.viewport({x, y, w, h});
    if (!place) return {};
    return render::SkinRect{{float(place->x), float(place->y), float(place->w), float(place->h)}, place->fill};
  };
  // `display` is built before `viewport`, `playfield` and `pad`, so these three questions to them
  // are connected afterwards. Each is answered at the time of the call, with the layout of that
  // moment.
  display.safeArea.setLocalise([this](host::Rect rect) { return viewport.localSafeRect(rect); });
  display.screenPosition.setSkin([this](float w, float h) { return playfield.cutout(w, h).has_value(); });
  display.screenPosition.setCovered([this](const host::Rect& part) { return pad.covers(part); });
  // The store needs to know only whether recovery worked, so a value from `recover` is dropped and
  // an error is passed on.
  saves.links.endTransfers = [this]() -> Result<> {
    const auto ended = transfers.recover();
    return ended ? Result<>() : fail(ended.error());
  };
  saves.links.repairJapaneseNames = [](Table& save) { box::NameRepair::save(Ref<Table>(&save)); };
  saves.links.gen2 = gen2Options(*this);
  saves.links.gen3 = gen3Facts(*this);
  // Both calls add to the same `options`, the core rows first.
  core::addCoreRows(options, pacing);
  // Sound from other programs is affected by one value alone: `game_only` sets the mix to false,
  // and everything else, a missing option included, sets it to true. A watch does not count as a
  // phone here, even though its platform may be mobile.
  launcher::addSharedRows(options, {.display = &display,
                                    .orientation = [this](const Value& o) { turnScreen(o); },
                                    .audioMode = [this](const Value& o) { mix.set(!(o["audioMode"] == "game_only")); },
                                    .phone = platform.mobile && !watch.active,
                                    .touch = services.touch != nullptr});
  core::initGamepadMappings(host.events(), system, [&](const std::string& name) { return host.files().read(name); });
  // The catalogue reads through the importer's cache and manifests. Both resets keep results
  // gathered before an import from being used after it.
  importer.onImported([this](const std::string&) {
    catalog.reset();
    boxMedia.reset();
  });
}

// The body of a destructor runs before any member is destroyed. The chip is thus shut down while
// the clock, caches and other services lent to it still exist.
Machine::~Machine() { chip.shutdown(); }

// The pending writes must come first, because the restarted program reads the same saves and
// options. The window's mode is kept just before the restart, as long as there is a window to ask;
// `hostShell.restart` comes last, since nothing after it can be relied on.
void Machine::restart() {
  pacing.writes.flush();
  if (updater) updater->confirmWorking();
  if (host.window()) Start::keepWindow(host.window()->mode());
  hostShell.restart();
}

void Machine::turnScreen(const Value& options) {
  if (!watch.active) core::lockOrientation(host.platform(), options["orientation"].text());
}

// Without a round screen `roundArea` is an empty function, so it must be tested before it is
// called.
launcher::LauncherServices Machine::launcherServices() {
  return {.core = services,
          .window = window,
          .files = host.files(),
          .system = system,
          .platform = host.platform(),
          .saves = saves,
          .carts = carts,
          .importer = importer,
          .launch = launch,
          .options = options,
          .graphics = host.graphics(),
          .events = &host.events(),
          .audio = host.audio(),
          .skins = &skins,
          .roundArea = watch.active ? std::function([this] { return watch.inscribed(); }) : nullptr};
}

// A link that is left unset stands for something this platform or package does not offer. Code
// that uses the links must therefore test the optional ones before calling them.
launcher::LauncherLinks Machine::launcherLinks() {
  launcher::LauncherLinks links;
  if (platform.canSpawnProcess)
    links.pickFile = [this](const std::string& prompt, const launcher::FileKind& kind) {
      return filePicker.pick(prompt, {kind.label, kind.extensions});
    };
  if (platform.canFetchRemote) links.fetch = [get = hostShell.getter()](const std::string& url) { return get(url, {.maxTime = 300}); };
  if (!REPOSITORY.empty()) links.reportIssue = [this](const Value& options, const Value& mods) { return issues.open(options, mods); };
  // The flag lives inside the callback: the first call runs `ensureLauncher` and `update`, later
  // ones only `update`. Another call of `launcherLinks` makes a callback with a fresh flag, so
  // `ensureLauncher` runs again there.
  links.presence = [this, begun = false](double) mutable {
    if (!std::exchange(begun, true)) presence.ensureLauncher();
    presence.update();
  };
  // Without an updater all three links stay unset, `restart` among them.
  if (updater) {
    links.lookForUpdate = [this] { updater->start(); };
    links.updateNews = [this] { return updater->news(); };
    links.restart = [this] { restart(); };
  }
  links.resetTouch = [this] { pad.reset(); };
  links.box = &box;
  links.boxMedia = &boxMedia;
  if (!watch.active) links.online = &online;
  links.invites = [this](std::string_view invite, int players, int most) { presence.setJoinSecret(invite, players, most); };
  links.romImportMode = platform.romImportMode;
  links.padNavigation = platform.padNavigation;
  links.inboxTransfer = platform.inboxTransfer;
  links.systemQuit = platform.systemQuit;
  links.watch = watch.active;
  // Reports a place that was marked for portable use but cannot be written, as path and reason,
  // for example `/media/stick: read-only`. If several places were refused, the last one is
  // reported.
  for (const save::Portable::Try& attempt : portable.tried)
    if (attempt.marker && !attempt.writable) links.portableRefusal = attempt.path + ": " + attempt.reason;
  return links;
}

}  // namespace shell
