// `Overworld`: the map on which the player walks, as its scripts, battles and screens know it. `OverworldController` implements it; tests
// use a stand-in. Mods and checkpoints read the fields by name.
#pragma once

#include "core/map_grid.hpp"
#include "gen1/scripts/map_scripts.hpp"
#include "gen1/scripts/script_runner.hpp"
#include "gen1/session/game.hpp"

namespace creatures {
struct Creature;
}

namespace gen1 {

struct Victory;

struct MapRenderer : Object {
  RECORD(MapRenderer)
  static const Operation OPERATIONS[1];
  std::function<void()> redraw;  // empty: nothing is drawn
  void rebuild() const {         // after blocks were changed one by one
    if (redraw) redraw();
  }
};

struct Map : Object {
  RECORD(Map)
  static const Operation OPERATIONS[8];
  explicit Map(std::unique_ptr<core::MapGrid> grid);

  const std::unique_ptr<core::MapGrid> grid;
  std::string id;
  Ref<Table> def;  // the dataset's record, shared by every visit; scripts rewrite its `warps` and `signs`
  int widthCells;
  Ref<Table> signAt;  // the sign of cell (x, y) at y · widthCells + x
  Ref<MapRenderer> renderer;

  void readSigns();  // anew, after `def.signs` was changed
  Value sign(int x, int y) const { return signAt->get(y * widthCells + x); }
  bool inBounds(int x, int y) const { return grid->inBounds(x, y); }
  bool isWalkableCell(int x, int y) const { return grid->isWalkable(x, y); }  // the ground alone: people are ignored
  Value warpAtCell(int x, int y) const;
  int blockAt(int bx, int by) const { return grid->blockAt(bx, by); }
  bool setBlock(int bx, int by, int block) { return grid->setBlock(bx, by, block); }  // on this visit only, see `Overworld::replaceBlock`
};

// A bubble over a person or an object; without one it is just a pause. Mods write a table {`frames`, `object`, `bubble`, `done`} into
// `emote`.
struct Emote : Object {
  RECORD(Emote)
  static constexpr Alias ALIASES[] = {{"done", "doneByMod"}};
  static constexpr int EXCLAMATION = 1;
  int frames = 0;
  Ref<Actor> object;
  std::optional<int> bubble;
  std::function<void()> done;
  Ref<Function> doneByMod;
};

struct ScriptMove : Object {  // a walk that a script asked for, until it has ended
  RECORD(ScriptMove)
  Ref<Actor> actor;
  std::string direction;
  int cells = 0;  // cells left
  bool collide = false;
  std::function<void()> done;
};

struct PendingScript : Object {
  RECORD(PendingScript)
  Script script;
  RunOptions options;
};

struct ScreenFade : Object {  // covers the map, but no boxes
  RECORD(ScreenFade)
  double level = 0;  // 1: nothing of the map shows
  bool white = false;
};

struct Engagement {       // how a trainer's battle begins and ends, where that differs from the trainer's own row
  std::string endText{};  // what the beaten trainer says on the battle screen
  bool skipOwnText = false;
  std::string jingle{};
  std::optional<bool> rewardShown{};  // `endText` contains the victory's own lines. Absent: true if there is an `endText`
  int jinglePage = 0;                 // the jingle follows this page of `endText`
};

struct Overworld : core::ScreenState {
  RECORD(Overworld)
  static const Operation OPERATIONS[24];
  using Done = std::function<void()>;
  explicit Overworld(Game& game);

  Game& game;
  const MapScripts scripts;

  Ref<Map> map;
  Ref<Actor> player;             // none before the first map is entered
  std::vector<Ref<Actor>> npcs;  // the visible ones, in the order of the map's objects
  Value prizeWindow;  // {`prizes`, `index`}. Declared before the runner, which is destroyed first: its scripts clear this when they end
  Ref<ScriptRunner> runner;

  // While one of these is set or holds something, no checkpoint is taken.
  bool transitioning = false;  // from the start of a warp until its fade in has ended
  std::vector<Ref<ScriptMove>> scriptMoves;
  std::vector<Ref<PendingScript>> pendingScripts;
  Ref<Table> parallelRunners, parallelQueue;  // always empty here
  Ref<Emote> emote;
  Ref<ScreenFade> screenFade;
  Value engaging, teleportOut, dustAnim, cutAnim, fishPose, followerHop, healAnim, flyAnim, flyArrive, flyHidden;  // 0 counts as playing

  bool noNpcFacePlayer = false;
  bool doorWarp = false;   // the next warp begins with a step into the door
  bool keepMusic = false;  // the next change of maps keeps the song
  std::optional<int> luckySlot;

  Ref<Actor> npcByIndex(int index) const;  // null for hidden ones, too
  Ref<Actor> npcByName(std::string_view name) const;
  Ref<Actor> npcAtCell(int x, int y) const;

  // Shows or hides an object of this map at once. `showObject` and `hideObject` of the commands also save it.
  virtual void objectToggled(std::string_view name, bool shown) = 0;

  // Runs the script in the first idle step after the running one and the transition; several run one after the other.
  virtual void queueScript(Script script, RunOptions options = {}) = 0;
  // Walks an actor with the buttons locked, and without step hooks, warps or encounters. It passes through everything; with `collide` it
  // ends early at a blocked cell. `done` is called in either case.
  virtual void scriptMove(const Ref<Actor>& actor, std::string_view direction, int cells, Done done = {}, bool collide = false) = 0;
  virtual void marchInPlace(const Ref<Actor>& object) = 0;     // for the length of one step
  virtual bool checkLedgeHop(std::string_view direction) = 0;  // true: the hop has begun

  virtual void startWarpTo(std::string_view map, int x, int y, std::string_view facing, Done arrive = {}, bool keepMusic = false) = 0;
  void warpToMapId(std::string_view map, int x, int y, std::string_view facing = "down") { startWarpTo(map, x, y, facing); }
  virtual void takeWarp(const Value& warp) = 0;  // {`x`, `y`, `destMap`, `destWarp`}
  virtual void refreshStandingOnWarp() = 0;
  virtual void warpToHealPoint() = 0;
  virtual void fallThroughHole(std::string_view map, int x, int y, std::string_view facing) = 0;
  virtual void replaceBlock(int bx, int by, int block) = 0;  // lasts until it is replaced again, also in the save

  virtual bool trainerDefeated(const Actor& object) = 0;
  virtual void engageTrainer(const Ref<Actor>& object, Done done, Engagement engagement = {}) = 0;
  virtual void offerGymTm(const Victory& victory, Done done) = 0;
  virtual void pushBattle(const Ref<BattleState>& battle, const Ref<Actor>& object = {}) = 0;
  virtual void afterBattle(const std::string& result, BattleState& battle) = 0;
  virtual void playTrainerMusic(std::string_view trainerClass) = 0;

  virtual void showMapText(std::string_view text, const Ref<Actor>& object, Done after) = 0;  // runs that talk, wherever its object stands
  virtual void badgeGuardCheck(std::string_view badge, std::string_view flag, Done done) = 0;
  virtual void interact() = 0;
  virtual void talkTo(const Ref<Actor>& object) = 0;
  virtual void useFieldItem(std::string_view item) = 0;
  virtual void fieldMove(std::string_view move, const Ref<creatures::Creature>& creature) = 0;

  virtual void captureSave(Table& save) = 0;  // into any record, not only the live one
  virtual bool restoreBattleContinuation(const Ref<BattleState>& battle, const Value& origin) = 0;

  // The third edition's follower; on the others these do nothing.
  virtual void spawnFollower() {}
  virtual void followerMakeWay() {}
  enum class FollowerMoment { TinkersHouseEntered, TinkerWalksAroundPlayer, TinkerEnteredMachine, FanClubEntered };
  virtual void followerSees(FollowerMoment) {}
  virtual Ref<Actor> followerActor() const { return nullptr; }  // null while it is not out
};

}  // namespace gen1
