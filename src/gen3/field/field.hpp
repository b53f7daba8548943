// `Field`: the running map, its services, and the order in which they act in each step. Lower layers only see its interface `FieldPort`.
#pragma once

#include <memory>
#include <set>

#include "gen3/creatures/field_moves.hpp"
#include "gen3/session/cells.hpp"
#include "gen3/session/field_port.hpp"
#include "gen3/session/game.hpp"

namespace gen3 {

class AmbientCry;
class BattleBridge;
class Braille;
class Bike;
class CameraObject;
class Collision;
class CoordWeather;
class Daycare;
class Dive;
class Doors;
class Encounters;
class FieldEffects;
class FieldMoveShowDez;
class FieldView;
class Follower;
class ForcedMovement;
class Ghosts;
class HealLocations;
class HideAndSeekIsland;
class Itemfinder;
class LeagueLighting;
class Map;
class Objects;
class Player;
class RockPuzzle;
class FixtureAnimations;
class StepEvents;
class TrainerSight;
class Travel;
class Warp;
class Weather;

class Field final : public FieldPort {
 public:
  explicit Field(Game& game);
  ~Field() override;
  static Field* of(const Game& game);  // null: no game is on a field

  Game& game;

  // Made in this order. None is ever null.
  const std::unique_ptr<Map> map;
  const std::unique_ptr<Collision> collision;
  const std::unique_ptr<Doors> doors;
  const std::unique_ptr<Travel> travel;
  const std::unique_ptr<HealLocations> healLocations;
  const std::unique_ptr<Warp> warp;
  const std::unique_ptr<Player> player;
  const std::unique_ptr<ForcedMovement> forcedMovement;
  const std::unique_ptr<Bike> bike;
  const std::unique_ptr<StepEvents> stepEvents;
  const std::unique_ptr<Objects> objects;
  const std::unique_ptr<Ghosts> ghosts;
  const std::unique_ptr<TrainerSight> trainerSight;
  const std::unique_ptr<Follower> follower;
  const std::unique_ptr<CameraObject> camera;
  const std::unique_ptr<Weather> weatherService;
  const std::unique_ptr<CoordWeather> coordWeather;
  const std::unique_ptr<FieldEffects> effects;
  const std::unique_ptr<FixtureAnimations> fixtures;
  const std::unique_ptr<FieldMoveShowDez> moveShow;
  const std::unique_ptr<FieldView> view;
  const std::unique_ptr<Encounters> encounters;
  const std::unique_ptr<BattleBridge> battles;
  const std::unique_ptr<Dive> dive;
  const std::unique_ptr<Braille> braille;
  const std::unique_ptr<AmbientCry> ambientCry;
  const std::unique_ptr<LeagueLighting> leagueLighting;
  const std::unique_ptr<Itemfinder> itemfinder;
  const std::unique_ptr<Daycare> daycare;
  const std::unique_ptr<RockPuzzle> rockPuzzle;
  const std::unique_ptr<HideAndSeekIsland> hideAndSeek;

  Gen3Session& session() const { return *game.session; }

  // --- locks and the step (field.cpp)
  void start();
  void stop();
  void update(double dt);  // one step of the clock
  bool running() const { return running_; }
  // Tags of whatever locks the field. `stop` begins a new set, so code that remembers the set it locked can tell that the field was
  // restarted.
  using Locks = std::set<std::string, std::less<>>;
  const std::shared_ptr<Locks>& locks() const { return locks_; }
  bool isLocked() override { return !locks_->empty(); }
  void lock(std::string_view tag) override;
  void lock() { lock("default"); }
  void unlock(std::string_view tag) override;  // "default" stays locked while the player is still arriving
  void unlock() { unlock("default"); }
  void holdInput(bool on) { holdInput_ = on; }  // true: buttons do not move the player
  bool callbackPending() const;
  void addFrameTask(std::function<bool()> task);                     // once a step, until it returns true
  bool flyLanding = false, fallWarp = false, fieldCallback = false;  // arrivals: meanwhile "default" stays locked
  Cell facingCell() const;
  bool scriptRunning() const;

  // --- the A button (field_interact.cpp, field_talks.cpp)
  bool interact();  // → something began
  bool tryWalkIntoSign(std::string_view dir, bool probe = false);

  void ask(std::string_view question, std::function<void(bool yes)> answer);  // yes or no is asked once the whole text is shown
  void say(std::string_view text, Done done = {});                            // `done`: the player has closed the text

  // --- events of cells (field_events.cpp)
  Value bgEvents(std::string_view map = {}) const;  // of the current map
  Value coordEvents() const;
  Value hiddenItemAt(int x, int y) const;  // none: no item, or it was found already
  bool pickUpHiddenItem(const Value& hidden);
  struct ItemfinderAnswer {
    bool found = false;
    std::string text;
    int x = 0, y = 0;  // the item's cell
    bool underfoot = false;
  };
  ItemfinderAnswer scanForItems();      // without sound and picture
  bool useItemfinder() override;        // with chimes and pictures
  bool tryCoordEvents(int cx, int cy);  // → a script began
  bool onBoulderMoved(ObjectEvent& boulder);

  // --- moves outside of battle (field_moves.cpp, field_fishing.cpp)
  FieldMoveContext moveContext(const Ref<Creature>& dez = nullptr);  // for `FieldMoves::fromMenu`; null: any member who knows the move
  void runFieldMove(const FieldMoveResult& result);
  void installFieldMoveEffects();                // registers the moves that scripts start by number
  void afterScript(std::function<void()> step);  // calls `step` when the running script has ended, and keeps the field locked until then
  std::string_view waterScript(int x, int y, std::optional<int> behaviour) const;  // of the second family; empty: none
  void finishSweetScent(const FieldMoveResult& result);
  bool tryRockSmashEncounter();  // → a battle began
  bool startFishing(std::string_view rod) override;
  bool isFishing() const { return fishing_.has_value(); }
  struct FishingPose {
    int frame = 0, x = 0, y = 0;
  };
  std::optional<FishingPose> fishingPose() const;
  bool openDottedHoleDoor();

  // --- `FieldPort` (field_port.cpp)
  bool uiBusy() override;
  bool defer(Done) override;
  void startSurfing(Done) override;
  void setVisible(bool) override;
  void scriptFace(std::string_view dir) override;
  void syncSavePosition() override;
  bool getOnOff(std::string_view bicycle) override;
  void resetPlayer(int x, int y, std::string_view facing) override;
  ObjectEvent* find(const Value& localId) override;
  ObjectEvent* objectAt(int x, int y) override;
  void freeze(const Value& localId) override;
  void release() override;
  void facePlayer(const Value& localId) override;
  void startTrack(const Value& localId, const std::vector<MovementAction>& actions, Done done) override;
  void removeObject(const Value& localId) override;
  void addObject(const Value& localId) override;
  void setObjectXY(const Value& localId, int x, int y) override;
  void copyObjectXYToPerm(const Value& localId) override;
  void syncFlagVisibility(int flag, bool value) override;
  void setObjectType(const Value& localId, int movementType) override;
  LayoutNative* ensureMidLayout(std::string_view map) override;
  void setMetatile(int x, int y, int mid, bool impassable) override;
  std::optional<int> behavior(int x, int y) override;
  bool canEnter(int x, int y) override;
  void openDoor(int x, int y) override;
  void closeDoor(int x, int y) override;
  bool doorBusy() override;
  bool warpBusy() override;
  void request(std::string_view map, int x, int y, std::string_view facing, const WarpOptions& options) override;
  bool startTeleport(std::string_view map, int x, int y) override;
  bool startFall(std::string_view map, int x, int y) override;
  void respawnAtHeal(const Value& options) override;
  void setHealPoint(std::string_view map, int x, int y) override;
  bool setRespawn(int healLocation) override;
  bool flyTo(const Value& section, const Value& dez, const Value& pick) override;
  void executeFieldMove(const FieldMoveResult& result) override { runFieldMove(result); }
  int weather() override;
  void setWeather(int id) override;
  void applyWeather(int id) override;
  int getFlashLevel() override;
  void setFlashLevel(int level) override;
  void animateFlashLevel(int from, int to) override;
  void setFieldEffectArgument(int slot, int value) override;
  bool doFieldEffect(int number) override;
  bool isFieldEffectActive(int number) override;
  void waitFieldEffect(int number, Done done) override;
  Result<> startBattle(const Value& foe, const Value& request) override;
  Result<> startWild(const Value& encounter, const Value& request) override;
  std::optional<int> wildHeldItem(int species, bool variantCave) override;
  Result<> startFirstBattle(const Value& request) override;
  std::pair<bool, std::string> listenForItems() override;
  bool canFish() override;
  bool onRail() override;
  bool bikingDisallowed() override;
  void leaveByRope(std::string_view map, int x, int y) override;
  bool startScript(std::string_view label, const Value& localId) override;
  void setWildBattle(int species, int level, int item) override;
  Value takePendingWild() override;

 private:
  void runFrameTasks();
  void runOnFrame();
  void updateFishing();
  void pollObtainSequence();

  // The talk of an NPC that a mod added. It has a lock of its own, and ends with the text, or when the map or the mod is left.
  struct RuntimeTalk;
  bool interactRuntimeNpc(ObjectEvent& object, int dir);
  bool talkToRuntimeNpc(const std::shared_ptr<RuntimeTalk>& talk, int dir);
  bool runtimeTalkValid(const RuntimeTalk& talk) const;
  void finishRuntimeTalk(const std::shared_ptr<RuntimeTalk>& talk);
  void pollRuntimeTalk();

  bool interactBuiltIn();
  std::optional<bool> interactObject(const Cell& ahead, int dir);  // none: nothing to interact with, try the next kind
  bool talkTo(ObjectEvent& object, int dir);
  bool interactWater(const Cell& ahead, std::optional<int> behaviour);
  void emitInteracted(const Cell& at, std::string_view kind, const Value& target);
  int elevationHere() const;
  std::string savedScript(const Value& localId, std::string_view otherwise) const;

  void showObtained(const Value& hidden, std::string_view found, std::string_view put, const std::array<std::string, 3>& words, int delay);
  bool obtainItem(const Value& hidden, int quantity, std::string_view foundText, int delay);
  bool obtainCoins(const Value& hidden, int quantity);
  bool digUpUnderfootItem(const Value& hidden);

  struct Fishing {
    int rod = 0;
    enum class Step { Wait, Dots, Bite, Result } step = Step::Wait;
    int timer = 0, dots = 0, required = 0;
    std::string_view anim = "takeout";
    int animT = 0;
  };
  void decideBite();
  void stopFishing();
  bool tryFishingEncounter(int rod);

  struct Obtained {  // a found item: the first message stays until the fanfare is over
    int message = 0, delay = 0;
    std::string after;
  };

  void runDeferred();

  bool running_ = false, holdInput_ = false;
  std::shared_ptr<Locks> locks_ = std::make_shared<Locks>();
  std::vector<std::function<bool()>> frameTasks_;
  std::vector<Done> deferred_;
  std::optional<Fishing> fishing_;
  std::optional<Obtained> obtained_;
  std::shared_ptr<RuntimeTalk> talk_;
  bool startingTalk_ = false, inInteractHook_ = false;  // a mod's hook is running, from which it may call `interact` again
  friend class Runtime;
};

}  // namespace gen3
