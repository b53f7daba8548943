// `Objects`: people and things of the current map, who stand, wander, follow a script's track, and are in the way.
#pragma once

#include <functional>
#include <map>

#include "gen3/field/map.hpp"
#include "gen3/session/field_port.hpp"

namespace gen3 {

class Field;

// The people of one map. Whoever draws or asks reads them in `order`.
struct ObjectEventPool {
  std::string mapId;
  std::vector<Ref<ObjectEvent>> order;
  Cell bounds;  // of the map's cells

  ObjectEvent* find(const Value& localId) const;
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

  explicit Objects(Field& field) : field_(field) {}

  void loadMap(std::string_view id, const MapDef& def);
  bool hasMap() const { return !live_.mapId.empty(); }
  const std::string& mapId() const { return live_.mapId; }
  void reset();
  void update();  // a step of the clock

  ObjectEvent* find(const Value& localId) const;
  ObjectEvent* at(int x, int y) const;  // hidden and passable ones are not there
  const std::vector<Ref<ObjectEvent>>& forDraw() const;
  const ObjectEventPool& live() const { return live_; }

  bool blocks(int x, int y, const Value& exceptId = {}, std::optional<int> elevation = {}) const;
  bool playerBlocks(int x, int y) const;
  void freeze(const Value& localId);
  void release();  // all that were frozen
  void facePlayer(const Value& localId);
  void startTrack(const Value& localId, std::vector<MovementAction> actions, std::function<void()> done);
  bool tracking(const Value& localId) const;  // a script's track still runs
  void removeObject(const Value& localId);    // its flag is set, too
  void addObject(const Value& localId);
  void setObjectXY(const Value& localId, int x, int y);
  void copyObjectXYToPerm(const Value& localId);
  void syncFlagVisibility(int flag, bool value);
  Carried carryOut(int dx, int dy);  // those whom a script moves, in cells of the next map

  int walkPhase(const ObjectEvent& object) const;
  std::optional<double> fadeAlpha(const ObjectEvent& object) const;

  // --- people of other maps (objects_pools.cpp)
  std::shared_ptr<ObjectEventPool> spawnFromDefs(const Table& defs, const MapDef& def, std::string_view mapId);
  void poolForDraw(const ObjectEventPool& pool, std::vector<Ref<ObjectEvent>>& into) const;
  void tickPool(ObjectEventPool& pool, const MovementContext& context);
  ObjectEventPool snapshotPool() const { return live_; }
  void adoptPool(ObjectEventPool pool);
  bool prefetchMap(std::string_view mapId, const MapDef& def, int priority);  // false: it cannot be prepared apart
  bool preparationReady(std::string_view mapId, const MapDef& def) const;

 private:
  Field& field_;
  ObjectEventPool live_;
};

}  // namespace gen3
