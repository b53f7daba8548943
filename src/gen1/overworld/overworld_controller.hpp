// `OverworldController`: the map on which the player walks. One for each session, at the bottom of the stack; it moves the player and
// everyone else, calls the maps' scripts, and starts battles and screens. A file for each of its tasks; `MapView` draws it.
#pragma once

#include "base/guard.hpp"
#include "gen1/scripts/overworld.hpp"
#include "gen1/session/screen_look.hpp"

namespace gen1 {

class Follower;
class MapView;
struct Wild;

struct OverworldController final : Overworld, ScreenLook {
  static constexpr int SPIN = 48;                                      // steps that `teleportOut` lasts
  static constexpr int PACE = 16, BICYCLE_PACE = 8, OBJECT_PACE = 32;  // steps of the clock for a cell

  explicit OverworldController(Game& game);
  ~OverworldController() override;

  // --- as a screen of the stack: pushed with map, x, y, facing and {`via` "boot" or "checkpoint", `keepMusic`}
  void enter(Args arguments) override;
  void exit() override;
  void update(double dt) override;
  void draw() override;
  std::optional<std::span<const render::Zone>> sgbPalettes() override;
  std::span<const render::Zone> sgbWorldZones() override;

  // --- walking.cpp
  void scriptMove(const Ref<Actor>& actor, std::string_view direction, int cells, Done done = {}, bool collide = false) override;
  void marchInPlace(const Ref<Actor>& object) override;
  bool checkLedgeHop(std::string_view direction) override;

  // --- travel.cpp
  void startWarpTo(std::string_view map, int x, int y, std::string_view facing, Done arrive = {}, bool keepMusic = false) override;
  void takeWarp(const Value& warp) override;
  void refreshStandingOnWarp() override { steering_.keptWalking = false; }
  void warpToHealPoint() override;
  void fallThroughHole(std::string_view map, int x, int y, std::string_view facing) override;
  void replaceBlock(int bx, int by, int block) override;
  void objectToggled(std::string_view name, bool shown) override;
  void captureSave(Table& save) override;

  // --- talks.cpp
  void interact() override;
  void talkTo(const Ref<Actor>& object) override;
  void showMapText(std::string_view text, const Ref<Actor>& object, Done after) override;
  void badgeGuardCheck(std::string_view badge, std::string_view flag, Done done) override;
  void queueScript(Script script, RunOptions options = {}) override;

  // --- trainers.cpp
  bool trainerDefeated(const Actor& object) override;
  void engageTrainer(const Ref<Actor>& object, Done done, Engagement engagement = {}) override;
  void offerGymTm(const Victory& victory, Done done) override;
  void pushBattle(const Ref<BattleState>& battle, const Ref<Actor>& object = {}) override;
  void afterBattle(const std::string& result, BattleState& battle) override;
  void playTrainerMusic(std::string_view trainerClass) override;
  bool restoreBattleContinuation(const Ref<BattleState>& battle, const Value& origin) override;

  // --- field_moves.cpp
  void useFieldItem(std::string_view item) override;
  void fieldMove(std::string_view move, const Ref<creatures::Creature>& creature) override;

  // --- follower.cpp
  void spawnFollower() override;
  Ref<Actor> followerActor() const override;
  void followerMakeWay() override;
  void followerSees(FollowerMoment moment) override;

  // --- read by `MapView`
  struct NeighbourMap {  // a map next to this one
    Ref<Map> map;
    core::Cell at;  // the position of its first cell on this map
    std::vector<Ref<Actor>> npcs;
  };
  const std::vector<NeighbourMap>& beyond() const { return neighbours_; }
  bool dark() const { return map->def->get("dark").truthy() && !game.save->get("flashUsed").truthy(); }
  bool shown(std::string_view mapId, const Table& object) const;  // whether scripts show that object
  bool landing() const { return landing_; }                       // `teleportOut` plays an arrival
  bool isPoisonFlashing() const {
    return poisonFlashLeft_ > 0 && game.stack->top() == this;
  }                                         // poison hurts the party in this moment, and the map is dim
  int hopLeft() const { return hopLeft_; }  // steps of the clock until the player lands
  const Follower& follower() const { return *follower_; }

 private:
  struct EndOfTalk {  // a type of its own: by it a checkpoint knows that nothing else follows the battle
    OverworldController* world;
    void operator()() const { world->endTalk(); }
  };
  struct Journey {  // from one map to another
    std::string map;
    core::Cell cell;
    std::string facing = "down";
    int warp = 0;     // the warp that was taken; 0: none
    Value outdoor{};  // the last outdoor place to remember; none: the map that is left
    bool keepMusic = false;
    bool scripts = true;
  };
  struct ReplacedBlock {  // a block of the dataset that differs from the cartridge's
    Ref<Table> def;
    int place;  // in its list
    Value original;
  };

  // --- overworld_controller.cpp
  bool busy() const;  // the player cannot act: a script, a talk, a scripted walk or an animation is under way
  void tickEmote();
  void startPending();
  // Sets a field of `Overworld` for so many steps, then calls `done`.
  void play(Value Overworld::*field, int steps, Done done);
  void tickTimedEffect();
  void say(std::string_view text, Done then = {}, std::string_view sound = {});
  void ask(std::string_view question, std::function<void(bool)> answer);
  void open(std::string_view screen, std::initializer_list<Value> arguments, const std::function<void(const Value&)>& done);
  void sound(std::string_view name) const;
  // Runs a map's hook. If it fails, that is reported, the talk ends, and the player can walk on.
  template <class F>
  bool guarded(std::string_view what, F body) {
    auto done = guard(body);
    if (!done) report(what, done.error());
    return done.has_value();
  }
  void report(std::string_view what, const std::string& error);
  Table& flags() const { return game.save->child("flags"); }

  // --- walking.cpp
  struct Spot {                           // a cell, on this map or the next one
    const core::MapGrid* grid = nullptr;  // null: outside of every map
    const NeighbourMap* beyond = nullptr;
    core::Cell cell;
    int code() const { return grid ? grid->codeAt(cell.x, cell.y) : -1; }
  };
  Spot spotAt(core::Cell cell) const;
  bool taken(const Spot& spot, const Actor* except) const;  // someone stands there, or is on the way there
  bool blocked(const Actor& walker, std::string_view direction) const;
  void startWalk(Actor& walker, std::string_view direction, int cells = 1);
  void moveScripted();
  bool continueScriptMove(ScriptMove& move);
  bool scripted(const Actor& actor) const;
  void wander();
  void walk();
  void tryWalk(std::string_view direction);
  bool pushBoulder(const Ref<Actor>& boulder, std::string_view direction);
  void bump();

  // --- steps.cpp: what follows a step of the player
  void afterStep();
  void countSteps();
  void poison();
  bool continueForcedMove();
  bool areCurrentsStopped() const;
  bool stepOntoWarp();
  bool endOfSafari();
  bool blackOutIfAllFainted();
  bool stopAtBadgeGuard();
  void encounter();
  void startWildBattle(const Wild& wild, bool hooked);
  bool inSafari() const;
  bool isBareCave() const;

  // --- travel.cpp
  void travel(Journey journey, Done arrive, int fadeOut = 32);
  bool enterMap(const Journey& journey);
  void setUpMap(const Arrival& from, const Journey& journey);
  void loadNeighbours(std::vector<NeighbourMap> known);
  void crossSeam();
  std::vector<Ref<Actor>> createActors(const Map& map,
                                       const std::vector<Ref<Actor>>& known = {}) const;  // people in `known` stay where they are
  Ref<Actor> actorOf(const Ref<Table>& object) const;
  void returnAfterBlackout();
  void toHealPoint(Done arrive);
  void undoChangedBlocks();
  bool undoBlock(int bx, int by);
  void saveChangedBlocks();
  void restoreChangedBlocks();
  void setSurfing(bool surfing);
  void setCycling(bool riding);
  void fallInHole(const Ref<Actor>& boulder);

  // --- talks.cpp
  void beginTalk(const Ref<Actor>& object);
  void endTalk();
  void speak(std::string_view text, const Ref<Actor>& object, Done done);
  void pickUp(const Ref<Actor>& ball, Done done);
  void findHidden(const Value& item);
  Value hiddenItemAt(int x, int y) const;
  std::string hiddenFlag(const Value& item) const;
  void offerFieldMove(const Spot& ahead, const Ref<Actor>& object);
  void offerMove(std::string_view move, std::string_view question);  // `question`: with a place for the move's name
  void offerSurf(const Spot& ahead);                                 // also for water beyond the map's edge
  std::string statueText() const;
  bool searchTrashCan(std::string_view text, const Done& done);
  bool runSeparator(core::Cell cell);
  bool sitAtSlotMachine(core::Cell cell);

  // --- trainers.cpp
  bool seenByTrainer();
  int distanceInSight(const Actor& trainer) const;  // cells to the player; 0: the trainer does not see him
  void startTrainerBattle(const Ref<Actor>& object, Done done, const Engagement& engagement);
  struct Aftermath {
    bool ownEnd = true, rewardShown = false;  // `ownEnd`: the trainer's last line is due; `rewardShown`: the battle has shown the rewards
  };
  void afterTrainerBattle(const std::string& result, BattleState& battle, const Ref<Actor>& object, Aftermath after, const Done& done);
  void afterTrainerDefeat(const Ref<Actor>& object, const Victory* victory, Aftermath after, const Done& done);
  Value headerOf(const Actor& object) const;
  std::string line(const Value& label) const;
  void sayLines(std::span<const std::string_view> labels, std::string_view jingle, Done done);

  // --- field_moves.cpp: each returns a refusal; empty: it has begun
  std::string useMove(std::string_view move, const Ref<creatures::Creature>& creature);
  std::string useItem(std::string_view item);
  Ref<creatures::Creature> partyMemberFor(
      std::string_view move) const;  // the creature that knows it; null: none does, or the badge is missing
  std::string_view nameOf(std::string_view move) const { return game.dataset["moves"][move]["name"].text(move); }
  void playMoveSound(std::string_view move) const;
  std::string strength(const Ref<creatures::Creature>& user);
  std::string cut(), surf(), fly(), flash(), escape(), teleport(), rideBicycle(), findItems(), playFlute();
  std::string fish(std::string_view rod);
  std::string softboiled(const Ref<creatures::Creature>& giver);
  bool canEscape() const, canRide() const;
  void escapeToHealPoint();  // takes the player to where the party was last healed
  void hideUntilArrival();
  void afterMenus(Done act);  // runs `act` once all menus over the map have closed
  void provideFieldActions();

  std::vector<NeighbourMap> neighbours_;
  std::vector<ReplacedBlock> replacedBlocks_;
  Ref<ScriptRunner> retiredRunner_;
  std::unique_ptr<MapView> view_;
  Ref<ScreenState> prizes_;  // the counter of prizes stays in view while the player confirms one
  std::unique_ptr<Follower> follower_;
  SeededRandom wandering_{1};  // for people who wander about: nothing else may depend on it

  bool talking_ = false;
  Ref<Actor> talkedTo_;
  std::vector<std::string> pendingMessages_;  // messages of the last steps, shown as soon as the player may act
  Done nextJourney_;
  struct TimedEffect {
    Value Overworld::*field = nullptr;
    int left = 0;
    Done done;
  } timedEffect_;

  core::AskedScreen opened_;
  core::Steering steering_;
  bool menuWanted_ = false;  // START was pressed during a step
  int hopLeft_ = 0, poisonFlashLeft_ = 0;
  std::string forcedDirection_;  // the direction in which a spinner sends the player, until something stops him
  bool landing_ = false;
  bool canPushBoulders_ = false;  // boulders can be pushed on this map
  bool bareCave_ = false;         // no grass on this map: wild creatures are on every cell
};

Ref<Overworld> makeOverworld(Game& game);

}  // namespace gen1
