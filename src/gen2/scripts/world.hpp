// `World`: the map on which the player of generation 2 walks, as its scripts, screens and the owner know it. `WorldController` implements
// it; tests use a stand-in. It is no screen: while the stack is empty the player walks about. Mods read the fields by name.
#pragma once

#include "core/actor.hpp"
#include "core/map_grid.hpp"
#include "gen2/creatures/dez.hpp"

namespace gen2 {

using core::Actor;
struct ScriptMachine;

struct Map : Object {
  RECORD(Map)
  static const Operation OPERATIONS[4];
  explicit Map(std::unique_ptr<core::MapGrid> grid);

  const std::unique_ptr<core::MapGrid> grid;
  std::string id;
  Ref<Table> def;  // the dataset's record, shared by every visit
};

struct Camera : Object {  // px of the map at the picture's upper left corner
  RECORD(Camera)
  double x = 0, y = 0;
};

struct BattleRequest {
  enum class Cause { Script, Grass, Water, Rod, Tree, Roamer, Contest, Trainer };
  Cause cause = Cause::Script;
  Ref<Dez> wild;                     // a wild creature, or …
  Value trainer;                     // … a trainer, from `TrainerRecord::build`
  std::optional<int> type, roaming;  // `type`: a `BATTLETYPE_…`; `roaming`: which of the three
  bool tutorial = false;
};

struct World : Object {
  RECORD(World)
  static const Operation OPERATIONS[8];
  using Done = std::function<void()>;
  explicit World(Game& game);
  ~World() override;

  Game& game;
  Ref<Map> map;  // none before `load` has succeeded
  Ref<Actor> player;
  std::vector<Ref<Actor>> npcs;  // the visible ones, in the order of the map's objects
  Ref<Camera> camera;
  Ref<ScriptMachine> vm;

  // What a save keeps besides the player's position.
  Ref<Table> events;                 // set of names
  Ref<Table> objectMasks;            // of this map: true hides, false shows, whatever the object's `event` says
  Ref<Table> mapScenes;              // map → number of its scene
  Ref<Table> variableSprites;        // 0 to 8 → sprite
  std::string playerState = "walk";  // "bike" "surf"
  Value backupWarp;                  // {`map`, `warp`}: where a "LAST_MAP" leads
  bool flashUsed = false;

  bool has(std::string_view event) const { return events->get(event).truthy(); }
  void set(std::string_view event, bool on = true) { events->set(event, on ? Value(true) : Value()); }
  Ref<Actor> npcByName(std::string_view name) const;  // "player" too; null for hidden ones
  Ref<Actor> npcAtCell(int x, int y) const;
  static Value objectMaskKey(const Table& object, int place);  // its name, else the place
  int scene() const { return mapScenes->get(std::string_view(map->id)).whole(); }

  // --- called by the owner (in this order in a step, and only without a screen)
  virtual bool load() = 0;             // false: `game.status` says why
  virtual void release() = 0;          // frees the pictures and ends the running script
  virtual void tickFrameClocks() = 0;  // under any screen
  virtual void tickMapNameSign() = 0;  // 60 times a second of real time
  virtual void pollInput(const core::Input& input) = 0;
  virtual void interact() = 0;
  virtual void step() = 0;
  virtual bool acceptsMenuInput() const = 0;     // the player stands still, and nothing else is under way
  virtual void snapshot(Table& save) const = 0;  // writes place, events, scenes … into a record
  struct ItemUse {
    std::string outcome;  // "not_registered" "cant_use" "nowhere" "repel_active" "repel_used" "trophy_sent" "done"
    std::string item;
  };
  virtual ItemUse useSelectItem() = 0;
  virtual ItemUse useItem(std::string_view item) = 0;
  virtual std::string landmarkName() const = 0;
  virtual void restoreMapMusic() = 0;
  virtual void cancelMapNameSign() = 0;

  // --- drawing; `draw` fills the area that the playfield gives, the sign of a place lies over it
  virtual void draw() = 0;
  virtual void dropBakes() = 0;  // after the colours or the hour have changed

  // --- travel and the ground
  virtual void warpTo(std::string_view map, int x, int y, std::string_view facing, Done arrived = {}) = 0;
  void warpToMapId(std::string_view id, int x, int y, std::string_view facing = "down") { warpTo(id, x, y, facing); }
  virtual void takeWarp(const Value& warp, Done arrived = {}) = 0;  // {`destMap`, `destWarp`}
  virtual void warpToKivvetCenter(Done arrived = {}) = 0;           // to where the player was healed last
  virtual void replaceBlock(int bx, int by, int block) = 0;         // lasts for this visit
  Value warpAt(int x, int y) const;
  int cellCollision(int x, int y) const { return map->grid->codeAt(x, y); }
  bool isWalkable(int x, int y) const { return map->grid->isWalkable(x, y); }

  // --- people
  virtual void objectToggled(const Actor* object, std::string_view name, bool shown) = 0;          // also stores it in `objectMasks`
  virtual void walk(const Ref<Actor>& actor, std::vector<std::string> directions, Done done) = 0;  // passes through everything
  virtual void follow(const Ref<Actor>& leader, const Ref<Actor>& follower) = 0;                   // both null: nothing follows any more
  virtual void emote(const Ref<Actor>& over, std::string_view kind, Done done) = 0;
  virtual void variableSprite(int slot, std::string_view sprite) = 0;
  virtual void moveObject(const Ref<Actor>& object, int x, int y) = 0;

  // --- screen effects of scripts
  virtual void fade(bool out, bool white, Done done) = 0;
  virtual void shake(int steps, Done done) = 0;
  virtual bool faded() const = 0;

  // --- battles. `done` is called once the player is on the map again, and not after a white-out.
  virtual void startBattle(BattleRequest request, std::function<void(std::string_view outcome)> done) = 0;
  virtual void engage(const Ref<Actor>& trainer) = 0;
  virtual void whiteOut() = 0;

  // --- field moves, from the party menu: returns a refusal; empty: the menus close
  virtual std::string useFieldMove(std::string_view move, const Ref<Dez>& dez) = 0;
};

Ref<World> makeWorld(Game& game);  // defined in `gen2/overworld`

// Null outside of play.
inline World* worldOf(const Game& game) { return static_cast<World*>(game.world.get()); }

}  // namespace gen2
