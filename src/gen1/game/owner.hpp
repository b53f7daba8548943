// `Owner`: a running edition of generation 1. It boots the dataset and the mods, turns frames into logic steps, routes every press, frames
// every screen, saves and continues. Screens, scripts and battles know it as `gen1::Game`.
#pragma once

#include "gen1/scripts/overworld.hpp"
#include "gen1/session/screen_look.hpp"
#include "host/events.hpp"
#include "mods/loader.hpp"
#include "owner/frame_time.hpp"
#include "owner/input_router.hpp"
#include "owner/save_tracker.hpp"
#include "render/renderer.hpp"

namespace display {
struct PerformanceCaps;
}

namespace gen1 {

struct OwnerParts {  // what the layers above this one provide; tests pass a small world
  std::function<Ref<Overworld>(Game&)> overworld;
  std::function<void(Table& dataset, const core::Edition&)> fieldDefaults = nullptr;
};

struct Owner final : Game, ::owner::GameKeys, ::owner::SaveTracker {
  Owner(const core::Services& services, OwnerParts parts);
  ~Owner() override;

  // --- boot and titles (owner.cpp)
  void load(const core::LoadOptions& options) override;
  void startNewGame(const StartOptions& options) override;
  void returnToTitle() override;
  void restartWithMods() override;
  void reset() override;
  Ref<core::ScreenState> makeTitleState();
  void connectTouch();  // connects the controls on the screen to this game
  void touchSkinHotkey(std::string_view action, bool pressed);
  void breakLink(std::string_view error, bool ofEngine);
  std::string currentMapId() override;
  bool unsaved() override;
  std::function<void()> onExit;  // called by the title's last row

  // --- time (owner_frame.cpp)
  void update(double dt) override;
  void step(double dt);
  double logicSpeed() override;
  std::string_view speedLock();  // "link", "minigame"; empty: the player chooses
  void draw() override;

  // --- presses (owner_input.cpp)
  void handle(const host::Event& event) override { presses_.handle(event); }
  void onResume() override { presses_.restoreHeldButtons(); }
  void press(std::string_view key) override;
  bool chord(std::string_view digit) override {
    presses_.key(digit, true);
    return true;
  }
  void cycleSpeed(int direction) override;
  void wheel(int direction) override { zoomStep(direction); }

  // --- saves and options (owner_save.cpp)
  struct Entry {
    bool freshBoot = false, continued = false;  // continued from the title: facing down, the title's song fades over
    bool reloaded = false;                      // with F5: no report on changed mods
  };
  bool canContinue() override;
  Ref<Table> snapshot() const;  // what would be saved now
  Result<> writeSave() override;
  void writeOptions() override;
  void applyOptions() override;
  bool quickSaveAllowed() override;
  Result<std::string> carry() override;
  void carryOn(const Ref<Table>& record) override;
  void restoreSave(const Ref<Table>& loaded, const std::string& recovered, Entry entry);
  // For checkpoints: restores the world, without scripts, reports or events; then a battle on top of it.
  void restoreCheckpointSave(const Ref<Table>& loaded);
  void restoreCheckpointBattle(const Ref<core::ScreenState>& battle);
  void adoptSave(const Ref<Table>& save, bool seed = false);  // makes `save` the live record, also for mods

  Overworld* world() const { return static_cast<Overworld*>(overworld.get()); }
  Ref<mods::Loader> loader;
  std::function<Value(std::string_view service)> extraModServices;  // services for mods from the layer that knows the other generations

 private:
  // --- owner.cpp, owner_mods.cpp
  void loadMods(const core::LoadOptions& options);
  mods::ModLinks ownLinks();
  void startGraphics();
  void registerOwnScreens();
  void printDexPage(const std::string& species);
  void showSplash();
  void enterArena(const Value& arena);
  Value boot() const;  // the boot configuration, with the edition in it
  std::string bootScreen(const char* which, std::string_view usual) const;
  void newSkeleton(bool seed);
  void enterWorld(const Table& from, std::string_view facing, const Ref<Table>& entry);

  // --- owner_frame.cpp
  Value speedOption() const;
  void stepInput();
  void drawFrame(render::Renderer& renderer);
  std::span<const render::Zone> zonesOfFrame(float offset);

  // --- owner_input.cpp
  bool hotkey(std::string_view key);
  void toggleManager();
  void quickSave();
  bool worldBusy() const;
  void zoomStep(int direction);

  // --- owner_save.cpp
  bool continueGame(Entry entry);
  void adoptLoaded(const Ref<Table>& loaded, const Value& recovered = {}, const Value& modsDiff = {});
  void showReport(const Ref<Table>& modsDiff);
  void prewarmCommonAudio();
  void stampOwners(bool boxes);
  template <class F>
  void eachCreature(const Value& list, F body);

  const OwnerParts parts_;
  std::unique_ptr<render::Renderer> renderer_;
  ::owner::InputRouter presses_{*this, *this, [this] { loader->releaseModInput(); }};
  bool alive_ = false;
  ::owner::FrameTime time_{*this};
  int frames_ = 0;
  render::Zones zones_;  // of this frame, where they are not the screen's own
};

// The shell creates every edition of this generation with it.
Ref<core::ServiceOwner> makeOwner(const core::Services& services);

}  // namespace gen1
