// `Objects`: people and things (object events) of the current map: they stand, wander, follow tracks of scripts, and block cells.
#pragma once

#include <functional>
#include <map>

#include "gen3/field/map.hpp"
#include "gen3/session/field_port.hpp"
#include "gen3/session/rng.hpp"

namespace gen3 {

class Field;
struct Person;

// The people of one map, in the order in which they are drawn and searched.
struct ObjectEventPool {
  std::string mapId;
  std::vector<Ref<ObjectEvent>> order;
  Cell bounds;  // of the map's cells

  ObjectEvent* find(const Value& localId) const;
  // The person that stands on the cell or steps onto it. Hidden and passable ones do not count.
  ObjectEvent* occupying(int x, int y, const Value& exceptId = {}) const;
};

// What people on a neighbouring map need to know about their surroundings.
struct MovementContext {
  int ox = 0, oy = 0;  // the map's corner, in cells of the current one
  std::function<bool(int tx, int ty, Cell from, std::string_view dir)> canEnter;
  std::function<bool(int tx, int ty, const Value& exceptId)> blocks;
};

class Objects {
 public:
  static constexpr int AVATAR = 255, CAMERA = 127;

  explicit Objects(Field& field);
  ~Objects();

  void loadMap(std::string_view id, const MapDef& def);
  void makeRoom(Cell taken);  // moves a person away from the avatar's cell
  bool hasMap() const { return !live_.mapId.empty(); }
  const std::string& mapId() const { return live_.mapId; }
  void reset();
  void update();  // a step of the clock

  ObjectEvent* find(const Value& localId) const;  // for the avatar a read-only copy
  ObjectEvent* at(int x, int y) const;            // hidden and passable ones do not count
  const std::vector<Ref<ObjectEvent>>& forDraw() const { return live_.order; }
  const ObjectEventPool& live() const { return live_; }

  bool blocks(int x, int y, const Value& exceptId = {}, std::optional<int> elevation = {}) const;
  bool playerBlocks(int x, int y, std::optional<int> elevation = {}) const;  // not across the levels of a bridge
  void freeze(const Value& localId);
  void release();  // unfreezes everybody
  void facePlayer(const Value& localId);
  void removeObject(const Value& localId);  // also sets its flag
  void addObject(const Value& localId);
  void setObjectXY(const Value& localId, int x, int y);  // also its starting position from now on
  void copyObjectXYToPerm(const Value& localId);
  void setMovementType(const Value& localId, int type);  // from the next load on
  void syncFlagVisibility(int flag, bool value);
  void applyChangedFlags();  // applies flags that have changed since the current pool was made, and adds people of mods

  // --- objects that are not in the map's definition (characters of mods, the camera)
  ObjectEvent* spawn(const Value& def);                                       // replaces the one with the same id
  void addExtra(const Ref<ObjectEvent>& object);                              // the same for an existing object
  bool removeExtra(const Value& localId);                                     // false: there is none
  const Table* definitions(std::string_view mapId, const MapDef& def) const;  // null: the map has none

  // --- tracks (objects_tracks.cpp)
  void startTrack(const Value& localId, const std::vector<MovementAction>& actions, std::function<void()> done);
  void endTrack(const Value& localId);     // calls the callbacks that wait for its end
  CarriedPeople carryOut(int dx, int dy);  // people whom a script is moving, converted to cells of the next map

  int walkPhase(const ObjectEvent& object) const;
  std::optional<double> fadeAlpha(const ObjectEvent& object) const;

  // --- people of other maps (objects_pools.cpp)
  std::shared_ptr<ObjectEventPool> spawnFromDefs(const Table& defs, const MapDef& def, std::string_view mapId);
  void poolForDraw(const ObjectEventPool& pool, std::vector<Ref<ObjectEvent>>& into) const;
  void tickPool(ObjectEventPool& pool, const MovementContext& context);
  ObjectEventPool snapshotPool() const { return live_; }
  void adoptPool(ObjectEventPool pool);
  // Prepares their sprites one by one, in as many steps with graphics as without. False: the map has no people.
  bool prefetchMap(std::string_view mapId, const MapDef& def, int priority);
  bool preparationReady(std::string_view mapId, const MapDef& def) const;

 private:
  struct Track;
  struct Action;
  Ref<ObjectEvent> make(const Value& row, std::string_view mapId, int place) const;
  Value definition(const Value& localId) const;  // a row of the current map's definitions
  Value savedObjectState(std::string_view mapId, const char* what, const Value& localId) const;
  void saveObjectState(const char* what, const Value& localId, const Value& value);
  void forgetFarMaps();
  bool mayEnter(const Person& person, Cell to, std::string_view dir) const;
  void advancePerson(Person& person, const MapDef* def) const;
  void updateElevation(Person& person, const MapDef* def, Cell before) const;
  bool canPeopleMove() const;
  void refreshAvatarCopy() const;
  void prefetchNextSprite();

  void stepTracks();
  bool stepTrack(Track& track);  // → the track is finished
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
  // Random numbers for people on neighbouring maps. These people may become the current map's, so their movements must not depend on how
  // often anything was drawn.
  GbaRandom neighbourRandom_;
};

}  // namespace gen3
