// `Objects`: people and things of the current map, who stand, wander, follow a script's track, and are in the way.
#pragma once

#include <functional>
#include <map>

#include "gen3/field/map.hpp"
#include "gen3/session/field_port.hpp"
#include "gen3/session/rng.hpp"

namespace gen3 {

class Field;
struct Person;

// The people of one map. For drawing and for questions `order` counts.
struct ObjectEventPool {
  std::string mapId;
  std::vector<Ref<ObjectEvent>> order;
  Cell bounds;  // of the map's cells

  ObjectEvent* find(const Value& localId) const;
  // Who stands there, or steps there; hidden and passable ones are nowhere.
  ObjectEvent* takes(int x, int y, const Value& exceptId = {}) const;
};

// What a pool of another map needs to know of the world around it.
struct MovementContext {
  int ox = 0, oy = 0;  // where the map lies, in cells of the current one
  std::function<bool(int tx, int ty, Cell from, std::string_view dir)> canEnter;
  std::function<bool(int tx, int ty, const Value& exceptId)> blocks;
};

class Objects {
 public:
  static constexpr int AVATAR = 255, CAMERA = 127;

  explicit Objects(Field& field);
  ~Objects();

  void loadMap(std::string_view id, const MapDef& def);
  void makeRoom(Cell taken);  // for the avatar
  bool hasMap() const { return !live_.mapId.empty(); }
  const std::string& mapId() const { return live_.mapId; }
  void reset();
  void update();  // a step of the clock

  ObjectEvent* find(const Value& localId) const;  // the avatar's is a picture of him: to be read only
  ObjectEvent* at(int x, int y) const;            // hidden and passable ones are not there
  const std::vector<Ref<ObjectEvent>>& forDraw() const { return live_.order; }
  const ObjectEventPool& live() const { return live_; }

  bool blocks(int x, int y, const Value& exceptId = {}, std::optional<int> elevation = {}) const;
  bool playerBlocks(int x, int y, std::optional<int> elevation = {})
      const;  // for somebody who comes at this elevation; a player under a bridge blocks nobody above
  void freeze(const Value& localId);
  void release();  // all that were frozen
  void facePlayer(const Value& localId);
  void removeObject(const Value& localId);  // its flag is set, too
  void addObject(const Value& localId);
  void setObjectXY(const Value& localId, int x, int y);  // and from now on it begins there
  void copyObjectXYToPerm(const Value& localId);
  void setMovementType(const Value& localId, int type);  // from the next load on
  void syncFlagVisibility(int flag, bool value);
  void catchUp();  // much may have happened since the current map's people were made

  // --- that no map has (mods' characters, the camera)
  ObjectEvent* spawn(const Value& def);                                       // replaces the one with the same id
  void keep(const Ref<ObjectEvent>& object);                                  // the same for one that exists
  bool drop(const Value& localId);                                            // false: there is none
  const Table* definitions(std::string_view mapId, const MapDef& def) const;  // null: nobody was ever there

  // --- tracks (objects_tracks.cpp)
  void startTrack(const Value& localId, const std::vector<MovementAction>& actions, std::function<void()> done);
  void endTrack(const Value& localId);  // callbacks that wait for it are called
  Carried carryOut(int dx, int dy);     // those whom a script moves, in cells of the next map

  int walkPhase(const ObjectEvent& object) const;
  std::optional<double> fadeAlpha(const ObjectEvent& object) const;

  // --- people of other maps (objects_pools.cpp)
  std::shared_ptr<ObjectEventPool> spawnFromDefs(const Table& defs, const MapDef& def, std::string_view mapId);
  void poolForDraw(const ObjectEventPool& pool, std::vector<Ref<ObjectEvent>>& into) const;
  void tickPool(ObjectEventPool& pool, const MovementContext& context);
  ObjectEventPool snapshotPool() const { return live_; }
  void adoptPool(ObjectEventPool pool);
  // Their pictures are made ready one by one, as many steps with graphics as without. False: there is nobody to prepare.
  bool prefetchMap(std::string_view mapId, const MapDef& def, int priority);
  bool preparationReady(std::string_view mapId, const MapDef& def) const;

 private:
  struct Track;
  struct Action;
  Ref<ObjectEvent> make(const Value& row, std::string_view mapId, int place) const;
  Value definition(const Value& localId) const;  // of the current map
  Value kept(std::string_view mapId, const char* what, const Value& localId) const;
  void remember(const char* what, const Value& localId, const Value& value);
  void forgetFarMaps();
  bool mayEnter(const Person& person, Cell to, std::string_view dir) const;
  void age(Person& person, const MapDef* def) const;
  void settle(Person& person, const MapDef* def, Cell before) const;
  bool mayBegin() const;
  void copyAvatar() const;
  void prepare();

  void stepTracks();
  bool stepTrack(Track& track);  // → it has come to its end
  bool stepAvatar(Track& track);
  void begin(Person& person, const Action& action);
  void begin(const Action& action);  // the avatar
  static void end(Track& track);

  Field& field_;
  ObjectEventPool live_;
  Ref<ObjectEvent> avatar_;
  std::vector<std::shared_ptr<Track>> tracks_;
  struct Preparing {
    std::string mapId;
    std::vector<int> looks;
  };
  std::vector<Preparing> preparing_;
  // Of people next door. They come over with the player, so what they do must not depend on what was drawn meanwhile.
  GbaRandom beyond_;
};

}  // namespace gen3
