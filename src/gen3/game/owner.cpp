// Starts an edition: loads its dataset and its mods; `reset` tears all of it down.
#include "gen3/game/owner.hpp"

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen3/creatures/kivvet.hpp"
#include "gen3/field/battle_bridge.hpp"
#include "gen3/field/encounters.hpp"
#include "gen3/game/autoplay.hpp"
#include "gen3/game/battle_api.hpp"
#include "gen3/session/dataset.hpp"
#include "gen3/session/options.hpp"
#include "host/host.hpp"
#include "import/importer.hpp"
#include "owner/mod_links.hpp"
#include "save/save_data.hpp"

namespace gen3 {

using events::Event;

Owner::Owner(const core::Services& lent, import::Importer& importer) : Game(lent, &importer), warm_(services.clock), schema_(constants) {}

Owner::~Owner() {
  // After a `reset` there is nothing left to tear down.
  if (!alive_) return;
  refs = 1;  // references that are taken and dropped during `reset` must not destroy it a second time
  reset();
}

// Creates the parts in the order in which they need each other. The members with a trailing
// underscore own them, and the plain pointers of `Game` are set right after each, since later
// constructors reach the parts through the game.
void Owner::load(const core::LoadOptions& given) {
  // Set first, so that the destructor also cleans up after a load that stopped halfway.
  alive_ = true;
  onExit = given.onExit;
  stack->init();
  services.input.init();
  kivvet_ = std::make_unique<Kivvet>();
  kivvet = kivvet_.get();
  kivvet->ids = &constantSet();
  dex_ = std::make_unique<Dex>(Dex::Sources{
      .versions = services.versions, .constants = constants, .running = &cache, .caches = &importer->cache(), .names = kivvet});
  dex = dex_.get();
  // Without a viewport there is no renderer and no display, so later code has to check for both.
  if (services.viewport) {
    renderer_ = std::make_unique<render::Renderer>(services, *services.viewport);
    renderer = renderer_.get();
    fx_.emplace(renderer_->graphics);
    bg_.emplace(*fx_);
    display_.emplace(*renderer_, *bg_);
  }
  startAudio();
  itemsData_ = std::make_unique<ItemsData>(profile());
  itemsData = itemsData_.get();
  itemsData_->running = this;
  dezPics_ = std::make_unique<DezPics>(*this);
  trainers_ = std::make_unique<Trainers>(*this);
  trainers = trainers_.get();
  kivvet->pics = dezPics_.get();
  // An unknown item has hold effect 0. The callback reads `itemsData_` at the time of the call, so
  // it can be set before the items are loaded.
  kivvet->holdEffect = [this](int item) {
    const auto known = itemsData_->info(item);
    return known ? known->holdEffect : 0;
  };
  easyChat.speciesName = [this](int species) { return kivvet_->name(species).value_or(""); };
  easyChat.moveName = [this](int move) { return kivvet_->moveName(move).value_or(""); };
  schema_.migrateBag = [this](const Value& bag) { return Bag::migrate(*itemsData_, bag); };
  streams_ = std::make_unique<Stream>(services);
  streams = streams_.get();
  owSprites_ = std::make_unique<OwSprites>(*this);
  owSprites = owSprites_.get();
  tilesets_ = std::make_unique<NativeTileset>(*this);
  tilesets = tilesets_.get();
  space_ = std::make_unique<Space>(*this);
  // Handed over before the dataset is loaded and long before `ModTables::publish` asks for the
  // bundle.
  space_->patchBundle = patchScripts;
  // The two initializers run from left to right, so `hydrate` has finished before events are
  // attached to the maps.
  const int laid = Dataset::hydrate(*this), lively = space_->attachEventsToMaps(*data->get("maps").table());
  const auto start = catalog.newGameStart();
  Logger::info("[game3/dataset] hydrated %d maps midLayouts=%d eventMaps=%d (start=%s)", data->get("maps").table()->size(), laid, lively,
               start ? start->map : "nil");
  space_->interactions.load(*this);
  // A failed install is logged and loading goes on; the same holds for the items.
  if (auto read = kivvet_->install(cache); !read) Logger::error("[game3/kivvet] install failed: %s", read.error());
  if (auto read = itemsData_->load(cache); !read) Logger::warn("[game3] items: %s", read.error());
  trainers_->load();
  dezAnim_ = std::make_unique<DezAnim>(DezAnim::load(cache), &tasks, dezPics_.get());
  dezAnim = dezAnim_.get();
  loadSongs();
  Encounters::load(*this);
  data->set("generation", 3);

  // A visit shares the options of the other game. Otherwise the saved ones are used, or the
  // defaults if there is no storage.
  options = visit ? visit->options : services.saves ? services.saves->loadOptions() : save::defaultOptions();
  Options::block(*options);
  ui_ = std::make_unique<Ui>(*this, renderer_ ? renderer_->graphics : nullptr);
  ui_->sound = [this](std::string_view effect) { audio_->playSe(effect); };
  hud_ = std::make_unique<GameHud>(*this);
  battle_ = std::make_unique<EditionBattle>(*this);
  battle = &battle_->battle;
  if (makeLinkPlay) linkPlay_ = makeLinkPlay(*this);
  if (display_) {
    // The display asks these functions while it draws, so they check for parts that come and go,
    // such as the field.
    display_->links = {.battle = [this] { return battle->isActive(); },
                       .fullscreen =
                           [this] {
                             // The base can lie past the end, for instance with no states, so the
                             // size is checked before the access.
                             const size_t base = stack->visibleBase();
                             return base < stack->states.size() && stack->states[base]->isOpaque;
                           },
                       .shop = [this] { return hud_->besideShop(); },
                       .drawField =
                           [this](const FieldPass& pass) {
                             if (field_ && renderer_->graphics) field_->draw(pass);
                           },
                       .drawBattle = [this] { battle->draw(); },
                       .drawUi =
                           [this] {
                             // The order sets what covers what: the HUD, then the battle's
                             // overlay, then the transition on top.
                             hud_->drawUi();
                             if (battle->isActive()) battle->drawOverlay();
                             if (field_) field_->field.battles->transition.draw();
                           }};
  }
  registerScreens(*this);
  set("ground", autoplayFunctions(*this, battle_->screen.faces().ui));
  if (services.touch)
    services.touch->init(
        this, [this](std::string_view action, bool pressed) { touchHotkey(action, pressed); }, [this] { return worldKeysAllowed(); });
  applyOptions();
  // Comes late because `ModTables::publish` needs the creatures, items, trainers and scripts. A
  // visit loads no mods of its own.
  if (!visit) loadMods(given);

  time_.start([this](double dt) { step(dt); }, [this] { return speedLocked(); });
  if (visit) return;
  // An arena battle starts directly, without titles and without the `GameReady` event.
  if (given.arena.isTable()) return enterArena(given.arena);
  showBoot(false);
  if (skipsIntro) {
    // A save with any status but `Ok` also leads to the menu, not just one that can be continued.
    const bool saved = boot->continueInfo || boot->saveStatus != Boot::SaveStatus::Ok;
    if (saved)
      boot->enterMenu();
    else
      boot->enterTitle();
  }
  // The table is built only if somebody listens.
  if (runtime.wants(Event::GameReady)) runtime.emit(Event::GameReady, table({{"game", Ref<Object>(this)}}));
  Logger::info("game loaded");
}

void Owner::loadMods(const core::LoadOptions& given) {
  modTables_ = std::make_unique<ModTables>(*this);
  mods::LoadMode mode;
  // An arena of the kind `cart` loads the mods of that cartridge alone, any other arena none.
  // Without an arena the default mode stays.
  if (given.arena.isTable()) mode = {given.arena["profile"]["kind"] == "cart" ? "cartOnly" : "disableAll", given.cartId};
  auto merged = guard([&] {
    mods::ModLinks links = ::owner::modLinks(*this);
    // Empty until there are both a session and a save.
    links.playthrough = [this] { return session && save ? services.saves->ensurePlaythroughId(*save) : std::string(); };
    modTables_->publish(links);
    // Must follow `publish`, which sets the function wrapped here. The capture takes the old one
    // before the new one replaces it.
    links.findService = [this, findService = links.findService](std::string_view name, const std::string& mod) {
      return name == "battle" ? ::owner::BattleAPI::operations(battleApiOf(*this, battle_->screen.screen()), Weak<Object>(this))
                              : findService(name, mod);
    };
    loader = make<mods::Loader>(services, links);
    // The game owns the loader, so a strong reference back would keep both alive forever.
    loader->game = Weak<Object>(this);
    loader->load(data, mode);
  });
  if (merged) {
    set("mods", loader);
    set("modStatus", loader->status);
  } else {
    // The game goes on without mods; code below and elsewhere must expect a null `loader`.
    Logger::error("mods failed to load, continuing without them: %s", merged.error());
    loader = nullptr;
  }
  // Read after the mods, so that their changes to the data are included.
  strings.load(*data);
  if (loader)
    ui_->assets.installLoader({[this](std::string_view path) { return loader->findAsset(path); }, [this] { return loader->overrides(); }});
  if (!renderer_) return;
  renderer_->pipelines.install(*data);
  renderer_->pipelines.applyOptions(options);
}

void Owner::restartWithMods() { ::owner::restartWithMods(*this); }

// Closes screens while mods can still react, then releases the mods and everything of the edition.
void Owner::reset() {
  // Cleared first, so that the destructor does not start a second `reset`.
  alive_ = adopted_ = false;
  // Writes options that are still waiting before anything is released.
  services.pacing.writes.flush("options");
  (void)guard([&] { tearDownField(); });
  // An empty step takes the place of the old one, so none runs on parts that are being released.
  services.pacing.fixedStep.init([](double) {});
  if (services.touch) services.touch->init(nullptr);
  // An error here is dropped, because the rest must be released in any case.
  if (audio_) (void)guard([&] { audio_->endSession(); });
  boot = nullptr;
  arena_ = nullptr;
  linkPlay_ = nullptr;
  // Plain pointers are cleared before their owners, so none is left dangling while a destructor
  // runs.
  battle = nullptr;
  battle_ = nullptr;
  hud_ = nullptr;
  ui_ = nullptr;
  // The reverse of the order in `load`: the display refers to the renderer and `bg_`, and `bg_` to
  // `fx_`.
  display_.reset();
  bg_.reset();
  fx_.reset();
  renderer = nullptr;
  renderer_ = nullptr;
  (void)guard([&] { services.caches.releaseSession(); });

  space_ = nullptr;
  trainers = nullptr;
  dezAnim = nullptr;
  trainers_ = nullptr;
  // Was given a pointer to `dezPics_`, so it goes first.
  dezAnim_ = nullptr;
  dezPics_ = nullptr;
  tilesets = nullptr;
  owSprites = nullptr;
  streams = nullptr;
  itemsData = nullptr;
  tilesets_ = nullptr;
  owSprites_ = nullptr;
  streams_ = nullptr;
  itemsData_ = nullptr;

  fieldPainter = nullptr;
  if (!visit) runtime.reset();  // during a visit the mods belong to the other game
  // The loader's links call into `modTables_`, so the loader ends and is dropped before the
  // tables.
  if (loader) loader->endSession();
  loader = nullptr;
  // Before the audio, since the destructor of `ModTables` detaches the mods' sounds from it.
  modTables_ = nullptr;
  audio = nullptr;
  audio_ = nullptr;
  audioField_ = nullptr;
  dex = nullptr;
  // Was created with a pointer to `kivvet_`, which therefore goes after it.
  dex_ = nullptr;
  kivvet = nullptr;
  kivvet_ = nullptr;
  dataset.unloadGenerated();
  // Empty tables instead of null, so that code reading them between two loads still finds a table.
  save = table();
  options = table();
  extraFields = nullptr;
  linkSession = {};
  linkNet = nullptr;
  onExit = nullptr;
  speedOverride = driverSpeed = {};
  presses_.releaseAll();
}

Ref<core::ServiceOwner> makeOwner(const core::Services& services, import::Importer& importer) { return make<Owner>(services, importer); }

}  // namespace gen3
