// `Owner`: a running edition of generation 3. It loads the dataset and the mods, shows the titles, starts the field, turns frames into
// logic steps, draws the picture, saves and loads. Lower layers see it as `gen3::Game`.
#pragma once

#include "gen3/creatures/dex.hpp"
#include "gen3/creatures/dez_anim.hpp"
#include "gen3/creatures/dez_pics.hpp"
#include "gen3/creatures/kivvet.hpp"
#include "gen3/creatures/learn_move.hpp"
#include "gen3/creatures/trainers.hpp"
#include "gen3/field/runtime.hpp"
#include "gen3/game/edition_battle.hpp"
#include "gen3/game/mods.hpp"
#include "gen3/game/save_schema.hpp"
#include "gen3/items/item_use.hpp"
#include "gen3/screens/boot.hpp"
#include "gen3/scripts/space.hpp"
#include "gen3/video/ow_sprites.hpp"
#include "gen3/video/tileset_native.hpp"
#include "mods/loader.hpp"
#include "owner/frame_time.hpp"
#include "owner/input_router.hpp"
#include "owner/save_tracker.hpp"

namespace gen3 {

struct ArenaScreen {  // a link battle started by the launcher; implemented in `gen3/link`
  virtual ~ArenaScreen() = default;
  virtual void update(double dt) = 0;
  virtual void draw() = 0;
};

struct LinkPlay {  // link play on the field; implemented in `gen3/link`
  virtual ~LinkPlay() = default;
  virtual void update() = 0;  // before the game's own step
  virtual void leave() = 0;   // the player returns to the title or quits
};

// Set when the edition runs within another generation's game: uses that game's save and options, and has no titles or mods of its own.
struct Visit {
  Ref<Table> options;
  std::function<void()> writeOptions;
  std::function<Result<>()> save;
  std::function<void()> giveUp;  // back to the title
  std::function<bool(std::string_view map, int x, int y, std::string_view facing)> goHome;
};

struct Owner final : Game, ::owner::GameKeys, ::owner::SaveTracker {
  Owner(const core::Services& services, import::Importer& importer);
  ~Owner() override;

  std::function<std::unique_ptr<ArenaScreen>(Owner& owner, const Value& arena)> makeArena;  // empty: no link play

  std::function<std::unique_ptr<LinkPlay>(Owner& owner)> makeLinkPlay;  // empty: no link play

  bool skipsIntro = false;                          // for watches; set before `load`
  std::function<void(Table& bundle)> patchScripts;  // replaces texts for another language, before mods do; set before `load`

  // --- loading and reset (owner.cpp)
  void load(const core::LoadOptions& options) override;
  void reset() override;
  void restartWithMods() override;
  std::string currentMapId() override { return phase == "field" && session ? session->map : std::string(); }
  bool unsaved() override;

  // --- titles, starting a game, returning to the title (owner_boot.cpp)
  void showBoot(bool atTitle);
  void handleBootAction(const BootAction& action);
  void continueGame();
  void carryOn(const Ref<Table>& record) override { goOn(record, false); }
  void newGame(const BootAction& player);
  void enterArena(const Value& arena);
  void returnToTitle();
  Result<> receive(const Ref<Gen3Session>& visitor, std::string_view reason);
  const SaveSchema& schema() const { return schema_; }

  // --- time and the picture (owner_frame.cpp)
  void update(double dt) override;
  void step(double dt);
  void draw() override;
  double logicSpeed() override;
  std::string_view speedCategory() const;  // "menu", "battle", "overworld"
  bool speedLocked() const;                // during link play and minigames

  // --- keys (owner_keys.cpp)
  void handle(const host::Event& event) override;
  void onResume() override;
  void press(std::string_view key) override;
  bool chord(std::string_view digit) override { return hotkey(digit); }
  void cycleSpeed(int direction) override;
  void wheel(int direction) override;

  // --- saves and options (owner_save.cpp)
  Result<> saveGame() override;
  Result<std::string> carry() override;
  bool quickSaveAllowed() override;
  void writeOptions() override;
  void applyOptions() override;

  Ref<mods::Loader> loader;
  std::function<void()> onExit;
  std::optional<Visit> visit;  // set before `load`
  std::unique_ptr<Boot> boot;  // while the titles show

 private:
  struct Stored {  // the save of the active slot
    Ref<Table> record;
    Boot::SaveStatus status = Boot::SaveStatus::Ok;
  };
  Stored readSave();
  bool canContinue(const Table* record) const;
  void goOn(const Ref<Table>& record, bool tellsLately);
  void loadMods(const core::LoadOptions& options);
  void startAudio();
  Ref<Table> snapshot();
  void loadSongs();
  void adoptSession(const Ref<Gen3Session>& entered);
  void enterField(std::string_view reason, bool truck = false);
  void startRandom(std::string_view reason);
  void tearDownField();
  void applyTouchOptions();
  void touchHotkey(std::string_view action, bool pressed);
  bool hotkey(std::string_view key);
  bool worldKeysAllowed();
  void stepQuestLog();
  void useRegisteredItem();

  std::unique_ptr<render::Renderer> renderer_;
  std::optional<Fx> fx_;
  std::optional<Bg> bg_;
  std::optional<Display> display_;
  std::unique_ptr<Ui> ui_;
  std::unique_ptr<GameHud> hud_;
  Warm warm_;
  std::unique_ptr<AudioField> audioField_;
  std::unique_ptr<Audio> audio_;
  std::unique_ptr<Kivvet> kivvet_;
  std::unique_ptr<Dex> dex_;
  SaveSchema schema_;
  std::unique_ptr<DezPics> dezPics_;
  std::unique_ptr<DezAnim> dezAnim_;
  std::unique_ptr<Trainers> trainers_;
  std::unique_ptr<ItemsData> itemsData_;
  std::unique_ptr<Stream> streams_;
  std::unique_ptr<OwSprites> owSprites_;
  std::unique_ptr<NativeTileset> tilesets_;
  std::unique_ptr<Space> space_;
  std::unique_ptr<ModTables> modTables_;
  std::unique_ptr<EditionBattle> battle_;
  std::unique_ptr<Runtime> field_;
  std::unique_ptr<LinkPlay> linkPlay_;
  std::unique_ptr<ArenaScreen> arena_;
  std::unique_ptr<QuestLog::Playback> playback_;
  bool arriving_ = false;  // a loaded game is still fading in: nothing has changed since the save
  ::owner::InputRouter presses_{*this, *this, [this] {
                                  if (loader) loader->releaseModInput();
                                }};
  ::owner::FrameTime time_{*this};
  bool alive_ = false, adopted_ = false;  // `adopted_`: a session has taken over what mods stored before it existed
  int frames_ = 0;
};

// The function with which the shell creates an edition of this generation.
Ref<core::ServiceOwner> makeOwner(const core::Services& services, import::Importer& importer);

}  // namespace gen3
