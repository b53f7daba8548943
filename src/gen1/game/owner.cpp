// Starts an edition: loads its dataset, shows the title, enters the world; `reset` tears it all down.
#include "gen1/game/owner.hpp"

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "core/dataset_hydration.hpp"
#include "display/display.hpp"
#include "gen1/battle/battle_look.hpp"
#include "gen1/overworld/field_defaults.hpp"
#include "gen1/overworld/overworld_controller.hpp"
#include "gen1/screens/screen.hpp"
#include "host/host.hpp"
#include "render/text_box.hpp"
#include "save/save_data.hpp"
#include "sound/sound.hpp"

namespace gen1 {

using events::Event;

// Brings an edition from nothing to a playable state and back. load fills the dataset, then makes
// the mod loader, graphics, strings and screens, and builds a fresh save before the overworld
// state; at the end it chooses an arena, direct entry into the world or the splash. The title's
// actions lead to startNewGame or to continuing a stored game, and both go through enterWorld,
// which pushes the state kept in `overworld`. alive_ is set when load begins and cleared by reset,
// so the destructor knows whether a teardown is still due.
Owner::Owner(const core::Services& lent, OwnerParts parts) : Game(lent), parts_(std::move(parts)) {}

Owner::~Owner() {
  if (!alive_) return;
  refs = 1;  // references taken and dropped while it resets must not destroy it a second time
  reset();
}

Value Owner::boot() const {
  Value boot = dataset["field"]["boot"];
  // The edition is written only into a table; if the dataset has no boot table, the value goes out
  // as it is.
  if (boot.isTable()) boot.table()->set("version", services.versions.get());
  return boot;
}

std::string Owner::bootScreen(const char* which, std::string_view usual) const {
  return std::string(dataset["field"]["boot"]["screens"][which].text(usual));
}

void Owner::load(const core::LoadOptions& given) {
  alive_ = true;
  onExit = given.onExit;
  auto env = [&](const char* name) { return services.system ? services.system->env(name) : std::nullopt; };
  sessionStartedAt = services.clock.wall();

  core::HostPaths paths;
  auto folder = env("VASTREL_DATA_DIR");
  core::DataFolder tables{paths, folder.value_or("")};
  auto read = dataset.load(services.cache, services.versions.active(), {.overworld = parts_.fieldDefaults, .heldItems = {}},
                           folder ? &tables : nullptr);
  // alive_ is already true here, so the destructor still runs reset after this throw, although no
  // loader was made yet.
  if (!read) throw std::runtime_error(read.error());

  options = services.saves->loadOptions();
  loadMods(given);
  services.input.init(false);
  connectTouch();
  startGraphics();
  strings.load(*data);
  registerOwnScreens();
  stack->init();
  // Gives save and options a live record even at the title, because step adds to playTime whatever
  // screen is up. It has to follow loadMods and startGraphics: adoptSave calls the loader, and
  // applyOptions reaches the music, the theme and the renderer.
  newSkeleton(true);
  time_.start([this](double dt) { step(dt); }, [this] { return !speedLock().empty(); });
  overworld = parts_.overworld(*this);
  if (runtime.wants(Event::GameReady)) runtime.emit(Event::GameReady, table({{"game", Ref<Object>(this)}}));

  // An arena wins over the autopilot variable. The autopilot skips the title and enters the world
  // with the skeleton save made above, without an entry table.
  if (given.arena.isTable())
    enterArena(given.arena);
  else if (env("VASTREL_AUTOPILOT"))
    enterWorld(*save, save->get("player")["facing"].text(), nullptr);
  else
    showSplash();

  Logger::info("game loaded");
  if (!renderer_) return;
  const render::WindowSize& window = renderer_->viewport.playfield.window();
  // Pixels are units times the dpi factor: 640x576 units at a factor of 2 are logged as 1280x1152
  // px. A window without a width gets no display line.
  if (window.w > 0)
    Logger::info("display: %dx%d units, %dx%d px, fit scale %d px/GB px", int(window.w), int(window.h), int(window.w * window.dpiX),
                 int(window.h * window.dpiY), renderer_->fitScale());
}

void Owner::startGraphics() {
  sound = services.sound;
  music = services.music;
  if (music)
    music->place = [this](Table& context) {
      if (!world() || !world()->player) return;
      context.set("x", world()->player->cellX);
      context.set("y", world()->player->cellY);
      context.set("mapId", world()->map->id);
    };
  // Without a viewport renderer_ stays null and the edition runs without a picture, which is why
  // code elsewhere tests it before use.
  if (services.viewport) {
    renderer_ = std::make_unique<render::Renderer>(services, *services.viewport);
    renderer = renderer_.get();
    renderer_->pipelines.install(*data);
    services.viewport->playfield.links.bottomVisible = [this](const core::ScreenState& state, bool query) {
      return bottomVisible(runtime, *stack, state, query);
    };
  }
  render::Theme& theme = render::Theme::of(*this);
  // Both callbacks look `loader` up when they are called, so loadMods must have run before
  // theme.load asks for its assets.
  theme.assets.installLoader({[this](std::string_view path) { return loader->findAsset(path); }, [this] { return loader->overrides(); }});
  theme.load();
}

void Owner::showSplash() {
  Ref<core::ScreenState> title = makeTitleState();
  // The title is built before the splash and waits in this callback. If no splash screen could be
  // pushed, nobody would call it, so the title is pushed directly.
  Value done = function([this, title](Args) { stack->push(title); });
  bool third = services.versions.get() == "vessik";
  if (!screens.push(*this, bootScreen("splash", third ? "VessikIntro" : "IntroMovie"), done)) stack->push(title);
}

Ref<core::ScreenState> Owner::makeTitleState() {
  Value exit;
  if (onExit) exit = function([this](Args) { onExit(); });
  const Value actions = table({{"newGame", function([this](Args) { startNewGame({}); })},
                               {"continue", function([this](Args) { continueGame({.freshBoot = true, .continued = true}); })},
                               {"exit", exit}});
  std::string id = bootScreen("title", "TitleState");
  Ref<core::ScreenState> title = screens.build(*this, id, std::span(&actions, 1));
  // A title named by the dataset may fail to build; the standard one then takes its place with the
  // same actions.
  if (!title) title = screens.build(*this, "TitleState", std::span(&actions, 1));
  if (title->screenId == id) title->screenId = "TitleState";  // other code knows the title by this id, also one that a mod made
  return title;
}

void Owner::newSkeleton(bool seed) {
  // The record is adopted before SaveCreated goes out, so listeners already find it live; the
  // options follow last, so they include what listeners changed in them.
  adoptSave(services.saves->newGen1Game(boot()), seed);
  if (runtime.wants(Event::SaveCreated)) runtime.emit(Event::SaveCreated, table({{"save", save}}));
  applyOptions();
}

void Owner::enterWorld(const Table& from, std::string_view facing, const Ref<Table>& entry) {
  const Value& player = from.get("player");
  // The overworld state receives these by position: map, x, y, facing, entry. The order must match
  // what it reads.
  const Value place[] = {player["map"], player["x"], player["y"], facing, entry};
  stack->push(overworld, place);
}

void Owner::startNewGame(const StartOptions& start) {
  stack->clear();
  sessionStartedAt = services.clock.wall();
  newSkeleton(false);
  enterWorld(*save, save->get("player")["facing"].text("down"), table({{"via", "boot"}, {"freshBoot", true}}));
  // The intro lies on top of a world that has already been entered, so the game is ready beneath
  // it when it closes.
  if (start.intro) screens.push(*this, bootScreen("newGame", "IntroSpeech"), Value());
}

void Owner::returnToTitle() {
  if (music) music->stop();
  stack->clear();
  stack->push(makeTitleState());
}

// At the title the last map is still loaded, but it is not on the stack.
std::string Owner::currentMapId() {
  const auto& states = stack->states;
  // The world counts anywhere on the stack, so the map id is still returned while a menu lies over
  // it.
  bool begun = world() && world()->player && std::find(states.begin(), states.end(), overworld) != states.end();
  return begun ? world()->map->id : "";
}

void Owner::enterArena(const Value& arena) {
  save::SaveData& saves = *services.saves;
  if (Value slot = arena["slotId"]; slot.isText()) (void)guard([&] { saves.setActiveSlot(saves.edition(), slot.text()); });
  // Migrations run before adoptLoaded validates the record. If nothing could be loaded, the
  // skeleton save from load stays live and the arena still opens.
  if (Ref<Table> loaded = saves.load().record) {
    saves.runMigrations(*loaded, loader->migrations, loader->status->get("loaded"));
    adoptLoaded(loaded);
    stampOwners(false);
  } else {
    Logger::warn("arena: save slot %s could not be loaded", toText(arena["slotId"]));
  }
  // From here speedLock answers "link": logic runs at speed 1, and an error in a stack update ends
  // in breakLink.
  linkSession = true;
  screens.push(*this, "ArenaState", arena);
}

void Owner::connectTouch() {
  if (services.touch) services.touch->init(this, [this](std::string_view action, bool pressed) { touchSkinHotkey(action, pressed); });
}

void Owner::touchSkinHotkey(std::string_view action, bool pressed) {
  // Handled before the test for releases, because letting go of the button has to end the fast
  // forward.
  if (action == "fast_forward_hold") return time_.hold(pressed);
  if (!pressed) return;
  if (action == "fast_forward_toggle") return cycleSpeed(1);
  if (action == "soft_reset") {
    services.input.reset();
    services.touch->reset();
    return returnToTitle();
  }
  Ref<core::ScreenState> top = stack->top();
  // The mark set on the menu below is tested here, so a second press does not stack another menu
  // on the first.
  if (action != "menu" || (top && top->get("isTouchSkinMenu").truthy())) return;
  if (Ref<core::ScreenState> menu = screens.build(*this, "OptionsMenu", {})) {
    menu->set("isTouchSkinMenu", true);
    stack->push(menu);
  }
}

void Owner::breakLink(std::string_view error, bool ofEngine) {
  Logger::error(ofEngine ? "link: engine error, link torn down\n%s" : "link: torn down after an error\n%s", error);
  linkSession = {};
  // linkNet is emptied before close runs, so code called from close finds no link any more; an
  // error in close does not stop the teardown.
  if (auto net = std::exchange(linkNet, nullptr); net && net->close) (void)guard(net->close);
  if (runtime.wants(Event::LinkEnded)) runtime.emit(Event::LinkEnded, table({{"reason", "error"}}));
  // Stops at the overworld or at the last screen: world, battle, menu takes two pops. The limit of
  // 64 ends the loop even if a pop keeps failing without removing its screen.
  for (int pops = 0; pops < 64 && stack->states.size() > 1 && stack->top() != overworld; ++pops) (void)guard([&] { stack->pop(); });
  (void)guard([&] {
    stack->push(make<render::TextBox>(*this, strings(ofEngine ? "Something broke\nduring the link." : "The link was\nbroken.")));
  });
}

// Mods still hear the screens close; afterwards neither they nor the edition are alive.
void Owner::reset() {
  alive_ = false;
  services.pacing.writes.flush();
  (void)guard([&] { stack->clear(); });
  services.pacing.fixedStep.init([](double) {});
  if (services.touch) services.touch->init(nullptr);
  // This callback and bottomVisible capture `this` but sit in services that were only lent; left
  // in place, they could be called after the owner is gone.
  if (music) music->place = nullptr;
  if (services.viewport) services.viewport->playfield.links.bottomVisible = nullptr;
  set("theme", {});
  overworld = nullptr;
  renderer = nullptr;
  renderer_ = nullptr;
  (void)guard([&] { services.caches.releaseSession(); });

  runtime.reset();
  if (loader) loader->endSession();
  loader = nullptr;
  mods = nullptr;
  dataset.unloadGenerated();
  // Empty tables instead of null, so that code which still reads save or options finds something
  // to read.
  save = table();
  options = table();
  extraFields = nullptr;
  modStatus = saveReport = linkSession = inputSeat = {};
  linkNet = nullptr;
  unionPresence = nullptr;
  fieldItems = nullptr;
  battleItems = nullptr;
  useFieldMove = nullptr;
  printPage = nullptr;
  onExit = nullptr;
  time_.hold(false);
  speedOverride = driverSpeed = {};
  presses_.releaseAll();
}

Ref<core::ServiceOwner> makeOwner(const core::Services& services) {
  return make<Owner>(services, OwnerParts{makeOverworld, seedFieldDefaults});
}

}  // namespace gen1
