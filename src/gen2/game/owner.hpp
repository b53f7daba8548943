// `Owner`: a running edition of generation 2. It boots the dataset and the mods, shows the titles, turns frames into logic steps, composes
// the picture, saves and continues. Screens, scripts and battles know it as `gen2::Game`.
#pragma once

#include "gen2/scripts/world.hpp"
#include "gen2/session/screen_look.hpp"
#include "mods/loader.hpp"
#include "owner/frame_time.hpp"
#include "owner/input_router.hpp"
#include "owner/save_tracker.hpp"
#include "render/gbc_palette.hpp"
#include "render/gen2_chrome.hpp"

namespace display {
struct PerformanceCaps;
}

namespace gen2 {

struct OwnerParts {  // what the layers above this one provide; tests pass a small world
  std::function<Ref<World>(Game&)> world;
  std::function<void(Game&)> screens;
};

struct Owner final : Game, ::owner::GameKeys, ::owner::SaveTracker {
  Owner(const core::Services& services, OwnerParts parts);
  ~Owner() override;

  // --- boot and reset (owner.cpp, owner_data.cpp)
  void load(const core::LoadOptions& options) override;
  void restartWithMods() override;
  void reset() override;
  bool startWorld();
  std::string currentMapId() override { return phase == "play" && isMapLoaded() ? overworld()->map->id : std::string(); }
  bool unsaved() override;

  // --- notice, splash, movie, title, menu, speech (owner_boot.cpp)
  void showCopyright();
  void showMakersSplash();
  void showIntro();
  void showTitle();
  void showMainMenu();
  void showIntroSpeech();
  void showOptions(std::function<void()> then = {});
  void newGame();
  void continueGame(const Ref<Table>& loaded);  // null: a new game
  void returnToTitle() override;
  void softReset();

  // --- time (owner_time.cpp)
  void update(double dt) override;
  void step(double dt);
  bool selected();
  double logicSpeed() override;
  std::string_view speedLock() const;  // "link", "minigame"; empty: the player chooses

  // --- the picture (owner_frame.cpp, owner_scene.cpp)
  void draw() override;

  // --- presses (owner_keys.cpp)
  void handle(const host::Event& event) override;
  void onResume() override { presses_.restoreHeldButtons(); }
  void connectTouch() {  // connects the controls on the screen to this game
    if (services.touch) services.touch->init(this, [this](std::string_view action, bool pressed) { touchHotkey(action, pressed); });
  }
  void press(std::string_view key) override;
  bool chord(std::string_view digit) override {
    chorded_ = true;
    presses_.key(digit, true);
    return true;
  }
  void cycleSpeed(int direction) override;
  void wheel(int direction) override;

  // --- saves and options (owner_save.cpp)
  Ref<Table> snapshotSave();
  Result<> writeSave() override;
  bool quickSaveAllowed() override;
  Result<std::string> carry() override;
  void carryOn(const Ref<Table>& record) override { continueGame(record); }
  void writeOptions() override;
  void applyOptions() override;
  void applyPerformanceOptions() override;
  void adoptSave(const Ref<Table>& record, bool seed = false);  // makes `record` the live one, also for mods

  // --- START and SELECT (owner_menu.cpp, owner_items.cpp)
  void openStartMenu();
  void openStartMenuItem(const std::string& id);
  void pushStartMenuItem(const std::string& id);
  void closeStartMenuItem(const std::string& id);
  bool runKivgearCall(const Value& call);
  Value currentLandmark() const;
  void useFieldItem(const std::string& item);
  void useSelectItem();

  World* overworld() const { return worldOf(*this); }
  bool isMapLoaded() const { return overworld() && overworld()->map; }
  Ref<mods::Loader> loader;
  std::function<Value(std::string_view service)> extraModServices;  // services for mods from the layer that knows the other generations
  std::function<void()> onExit;

 private:
  std::optional<std::string> env(const char* name) const;
  void readTables();
  void loadMods(const core::LoadOptions& options);
  void collectRegistries(const Value& heldBefore);
  void startGraphics();
  void enterArena(const Value& arena);
  void boot(std::string_view screen, const Ref<Table>& options);
  void anchorNewGameClock();
  void prewarmSessionSfx();

  bool hotkey(std::string_view key);
  void touchHotkey(std::string_view action, bool pressed);  // from a skin of the touch controls
  void quickSave();
  bool freeRoaming() const { return phase == "play" && stack->states.empty() && isMapLoaded(); }

  // --- owner_frame.cpp
  struct Area {
    float w = 0, h = 0;
  };
  const Ref<host::Canvas>& canvas(size_t index, Area window, std::optional<host::Color> clear);
  void composeFrame(Area window);
  void publishPictureArea(Area window);
  std::span<const render::Zone> zonesOfFrame();
  bool modComposes(const Ref<host::Canvas>& scene, std::span<const render::Zone> zones, Area window);
  void blitZones(const Ref<host::Surface>& picture, std::span<const render::Zone> zones, Area window);
  void present(Ref<host::Surface> picture, const Ref<host::Surface>& screensLayer, bool output, Area window);
  void letterbox(Area area, bool world);
  void hud();
  std::optional<render::Gen2Chrome::Origin> worldOrigin() const;
  bool splitsScreens() const;
  float zoomScale() const;  // units of the window for each pixel of the world

  // --- owner_scene.cpp
  void drawContained(Area window);
  void drawScene(Area area);
  void drawBootScene(Area area);
  void drawWorldScene(Area area);
  void drawFailure(Area area);
  void drawStack(const render::Fit& at);
  void paintBattleSurround(Area area);
  void paintFade(Area area);
  LookOf widescreenLayer() const;
  render::Fit page() const { return render::Gen2Chrome::page(renderer_->viewport); }
  render::Fit panelPlace(Area area) const;
  std::optional<host::Rect> faithfulBox() const;
  const core::ScreenState* visibleBase() const;

  const OwnerParts parts_;
  Ref<Table> titleData_ = table(), speechData_ = table();
  std::unique_ptr<render::Renderer> renderer_;
  std::optional<render::GbcPalette> colours_;
  ::owner::InputRouter presses_{*this, *this, [this] {
                                  if (loader) loader->releaseModInput();
                                }};
  ::owner::FrameTime time_{*this};
  bool alive_ = false;
  int frames_ = 0;
  bool startHeld_ = false, selectHeld_ = false;  // pressed while the world accepted no buttons
  bool byPad_ = false, padSelect_ = false, chorded_ = false;

  std::array<Ref<host::Canvas>, 4> canvases_;  // the scene and its tinted copy, the screens' layer and its tinted copy
  std::vector<render::Zone> zones_;            // of this frame; a member so that its memory is reused
  int modeSerial_ = 0;
  Ref<host::Canvas> offeredLayer_;  // for screens over a zoomed world, while the scene is drawn
  bool layerDrawn_ = false, worldActive_ = false;
  Ref<render::FrameViewport> view_ = make<render::FrameViewport>();
};

// The shell creates every edition of this generation with it.
Ref<core::ServiceOwner> makeOwner(const core::Services& services);

}  // namespace gen2
