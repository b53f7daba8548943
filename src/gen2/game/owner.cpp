// Starts an edition: loads its dataset, graphics and world; `reset` tears it all down.
#include "gen2/game/owner.hpp"

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen2/screens/screens.hpp"
#include "gen2/session/clock.hpp"
#include "gen2/session/save.hpp"
#include "host/host.hpp"
#include "host/system.hpp"
#include "owner/mod_links.hpp"
#include "render/theme.hpp"
#include "save/save_data.hpp"
#include "sound/sound.hpp"

namespace gen2 {

using events::Event;

Owner::Owner(const core::Services& lent, OwnerParts parts) : Game(lent), parts_(std::move(parts)) {}

// `alive_` is set by `load` and cleared by `reset`, so an edition that was never loaded or is
// already reset is not torn down again.
Owner::~Owner() {
  if (!alive_) return;
  refs = 1;  // references taken and dropped while it resets must not destroy it a second time
  reset();
}

std::optional<std::string> Owner::env(const char* name) const { return services.system ? services.system->env(name) : std::nullopt; }

// The steps build on each other: the tables are read before strings and pipelines use `data`, the
// mods are loaded before `startGraphics` hooks in `loader`, and the screens are registered before
// the first one is shown. The opening screen comes last, when the new save is adopted and the
// ready event is out.
void Owner::load(const core::LoadOptions& given) {
  alive_ = true;
  onExit = given.onExit;
  sessionStartedAt = services.clock.wall();
  stack->init();
  options = Save::loadOptions(services);
  save = Save::skeleton();
  save->set("options", options);
  anchorNewGameClock();
  services.input.init(false);
  connectTouch();

  readTables();
  sound = services.sound;
  music = services.music;
  if (services.viewport) {
    renderer_ = std::make_unique<render::Renderer>(services, *services.viewport);
    renderer = renderer_.get();
    colours_.emplace(renderer_->palettes);
  }
  loadMods(given);
  startGraphics();
  strings.load(*data);
  parts_.screens(*this);
  applyOptions();
  prewarmSessionSfx();

  adoptSave(save, true);
  if (runtime.wants(Event::SaveCreated)) runtime.emit(Event::SaveCreated, table({{"save", save}}));
  if (runtime.wants(Event::GameReady)) runtime.emit(Event::GameReady, table({{"game", Ref<Object>(this)}}));

  time_.start([this](double dt) { step(dt); }, [this] { return !speedLock().empty(); });
  if (given.arena.isTable())
    enterArena(given.arena);
  else if (env("VASTREL_DRIVER") && env("VASTREL_BOOT_CINEMA") != "1")
    startWorld();
  else
    showCopyright();
  Logger::info("game loaded");
}

void Owner::startGraphics() {
  if (renderer_) renderer_->pipelines.install(*data);
  render::Theme& theme = render::Theme::of(*this);
  // The loader has to be in place before `theme.load()`, so that files supplied by mods are found
  // from the first read.
  if (loader)
    theme.assets.installLoader({[this](std::string_view path) { return loader->findAsset(path); }, [this] { return loader->overrides(); }});
  theme.load();
  theme.paper = [this]() -> std::optional<host::Color> {
    LookOf look(visibleBase(), runtime);
    return look ? look->paperColor() : std::nullopt;
  };
  if (music)
    music->place = [this](Table& context) {
      // The hook runs later, possibly with no map or player; the context then stays as it was.
      if (!isMapLoaded() || !overworld()->player) return;
      context.set("x", overworld()->player->cellX);
      context.set("y", overworld()->player->cellY);
      context.set("mapId", overworld()->map->id);
    };
}

// Renders the most common sounds in advance, so that none of them is late.
void Owner::prewarmSessionSfx() {
  static constexpr std::string_view SESSION_SFX[] = {
      "Sfx_Item",        "Sfx_KeyItem",      "Sfx_GetTm",         "Sfx_ReadText2", "Sfx_Menu",     "Sfx_Bump",
      "Sfx_EnterDoor",   "Sfx_ExitBuilding", "Sfx_JumpOverLedge", "Sfx_WarpTo",    "Sfx_WarpFrom", "Sfx_Save",
      "Sfx_Transaction", "Sfx_Wrong",        "Sfx_SwitchKivvet",  "Sfx_GetBadge",  "Sfx_Strength"};
  if (!sound || !services.chip) return;
  services.chip->prewarmPinned([&] {
    // Each sound has its own guard, so one that fails does not keep the rest from being rendered.
    for (std::string_view name : SESSION_SFX) (void)guard([&] { sound->prewarmSfx(data, name); });
  });
}

// A map that is already loaded is kept, so a second call only sets the phase. After a failed load
// the phase is `error` and the caller gets false.
bool Owner::startWorld() {
  if (!isMapLoaded()) {
    Ref<World> made = parts_.world(*this);
    world = made;
    if (!made->load()) {
      phase = "error";
      return false;
    }
  }
  phase = "play";
  return true;
}

void Owner::enterArena(const Value& arena) {
  save::SaveData& saves = *services.saves;
  if (Value slot = arena["slotId"]; slot.isText()) (void)guard([&] { saves.setActiveSlot(saves.edition(), slot.text()); });
  // The loaded data is migrated before it is adopted, and the current options replace its own.
  // `syncSaveIdentity` works on `save`, so it must follow `adoptSave`. If nothing loads, the arena
  // still opens with the save already in use.
  if (Ref<Table> loaded = Save::load(*this)) {
    saves.runMigrations(*loaded, loader ? Value(loader->migrations) : Value(), loader ? loader->status->get("loaded") : Value());
    loaded->set("options", options);
    adoptSave(loaded);
    Dez::syncSaveIdentity(*this, *save);
  } else {
    Logger::warn("arena2: save slot %s could not be loaded", arena["slotId"].isNone() ? "nil" : toText(arena["slotId"]));
  }
  stack->clear();
  phase = "boot";
  screens.push(*this, "ArenaState", arena);
}

void Owner::restartWithMods() { ::owner::restartWithMods(*this); }

// Mods still hear the screens close; afterwards neither they nor the edition are alive.
void Owner::reset() {
  alive_ = false;
  services.pacing.writes.flush();
  dialogues.clear();
  (void)guard([&] { stack->clear(); });
  services.pacing.fixedStep.init([](double) {});
  if (World* here = overworld()) (void)guard([&] { here->release(); });
  world = nullptr;
  if (services.touch) services.touch->init(nullptr);
  // The music service is only borrowed and lives on, so a hook that captures `this` must not stay
  // in it.
  if (music) music->place = nullptr;
  set("theme", {});
  canvases_ = {};
  offeredLayer_ = {};
  // `colours_` was built from the renderer's palettes, so it goes before the renderer.
  colours_.reset();
  renderer = nullptr;
  renderer_ = nullptr;
  (void)guard([&] { services.caches.releaseSession(); });

  runtime.reset();
  if (loader) loader->endSession();
  loader = nullptr;
  mods = nullptr;
  dataset.unloadGenerated();
  // Empty tables rather than null, so that a later read still finds a table.
  save = table();
  options = table();
  titleData_ = speechData_ = table();
  extraFields = nullptr;
  modStatus = linkSession = {};
  linkNet = nullptr;
  unionPresence = nullptr;
  onExit = nullptr;
  speedOverride = driverSpeed = {};
  autoInput.disarm();
  phase = "boot";
  presses_.releaseAll();
}

// Passes in the makers of the world and the screens, which `startWorld` and `load` call through
// `parts_`.
Ref<core::ServiceOwner> makeOwner(const core::Services& services) { return make<Owner>(services, OwnerParts{makeWorld, registerScreens}); }

}  // namespace gen2
