// `Collision`: what the cells of the current map are, whether they can be entered, and which warps and connections they have. It only
// answers: moving the avatar is up to the caller.
#pragma once

#include "gen3/field/connections.hpp"
#include "gen3/session/behaviors.hpp"
#include "gen3/session/layout_native.hpp"

namespace gen3 {

class Field;

struct DoorEntry;

struct WarpHit {  // a warp that may be taken
  Value warp;     // its row
  std::string destMap;
  int destX = 0, destY = 0, x = 0, y = 0;
  std::string_view escDir = {};  // "up", "down": of an escalator
  Behaviors::Id behavior = {};   // of an arrow or a stair
};

class Collision {
 public:
  explicit Collision(Field& field) : field_(field) {}

  // --- the grid of one map (collision.cpp)
  bool bindMap(std::string_view mapId, const Ref<MapDef>& def);
  bool patchCell(std::string_view mapId, const MapDef* def, int x, int y);  // false: bind the map anew
  void clear();
  const std::string& mapId() const { return mapId_; }
  const Ref<MapDef>& mapDef() const { return mapDef_; }
  int width() const { return width_; }
  int height() const { return height_; }

  bool inBounds(int cx, int cy) const { return cx >= 0 && cy >= 0 && cx < width_ && cy < height_; }
  int cell(int cx, int cy) const;  // its code; 0xFF: none
  Behaviors::Id behavior(int cx, int cy) const { return behaviorOn(mapDef_.get(), cx, cy); }
  Behaviors::Id behaviorOn(const MapDef* def, int cx, int cy) const;
  Behaviors::Id behaviorOf(std::string_view pair, int mid) const;  // of a metatile
  Behaviors::Id worldBehavior(int cx, int cy) const;               // also beyond the edges, in cells of the current map
  bool isWalkable(int cx, int cy) const;
  bool isGrass(int cx, int cy) const;
  bool isWater(int cx, int cy) const;
  bool isWaterOn(const MapDef* def, int cx, int cy, std::optional<int> code = {}) const;
  std::optional<int> elevationAt(int cx, int cy) const { return elevationOn(mapDef_.get(), cx, cy); }
  std::optional<int> elevationOn(const MapDef* def, int cx, int cy) const;
  bool elevationMismatchOn(const MapDef* def, std::optional<int> elevation, int cx, int cy) const;
  struct Elevations {
    int current;
    std::optional<int> remembered;  // absent: unchanged
  };
  Elevations nextElevation(const MapDef* def, int current, Cell now, Cell before) const;
  bool isSurfDismount(int cx, int cy, int elevation) const;
  bool directionallyImpassableOn(const MapDef* def, std::optional<Cell> from, int tx, int ty, std::string_view dir) const;
  bool directionallyImpassable(std::optional<Cell> from, int tx, int ty, std::string_view dir) const {
    return directionallyImpassableOn(mapDef_.get(), from, tx, ty, dir);
  }
  static bool sidesBlock(std::string_view dir, Behaviors::Id left, Behaviors::Id entered);
  bool rotatingGateCollision(std::string_view dir, int x, int y) const;

  enum class Refusal { None, Bounds, Tile, Elevation, Entity, Water };
  struct EnterOptions {
    std::optional<bool> surfing = {};  // absent: as the avatar is
    std::optional<Cell> from = {};
    std::string_view dir = {};
    std::optional<int> elevation = {};
  };
  Refusal refusal(int tx, int ty, const EnterOptions& options) const;  // why the cell cannot be entered
  bool canEnter(int tx, int ty, const EnterOptions& options) const { return refusal(tx, ty, options) == Refusal::None; }

  // --- warps, ledges, edges (collision_warps.cpp, collision_edges.cpp)
  void installWarps(const MapDef& def);
  Value warpAt(int cx, int cy) const;  // the row of an active warp, or none
  struct Destination {
    std::string map;
    int x = 0, y = 0;
  };
  std::optional<Destination> resolveWarpDestination(const Value& warp) const;
  bool noteDynamicWarpEntry(std::string_view destMap, int destX, int destY, std::optional<Cell> source);
  std::optional<WarpHit> isDoorWarp(int cx, int cy) const;
  std::optional<WarpHit> isExitWarp(int cx, int cy) const;
  std::optional<WarpHit> isEscalatorWarp(int cx, int cy) const;
  std::optional<WarpHit> isArrowWarp(int cx, int cy, std::string_view dir) const;
  std::optional<WarpHit> isStairWarp(int cx, int cy, std::string_view dir = {}) const;
  static std::string_view arrowWarpDir(Behaviors::Id id);  // empty: no arrow
  static std::string_view stairWarpDir(Behaviors::Id id);
  static std::string_view stairArrivalFacing(Behaviors::Id id);
  static std::string_view arrivalFacing(Behaviors::Id id, std::string_view storedDir);
  std::string_view destArrivalFacing(std::string_view destMap, int destX, int destY, std::string_view storedDir) const;
  static Cell stairSpeeds(Behaviors::Id id);
  bool tryWarpAt(int cx, int cy, std::string_view facing, bool arrow = false);  // → a warp began
  // Set for a visitor from another generation's game: takes him back there. Empty: warps to maps outside of this edition do nothing.
  std::function<bool(std::string_view map, int x, int y, std::string_view facing)> leave;
  std::optional<Cell> ledgeLanding(int fromX, int fromY, std::string_view dir) const;
  static std::optional<Cell> connectionLanding(const MapDef& dest, const Connection& connection, std::string_view dir, int fromX,
                                               int fromY);
  bool tryConnection(int fromX, int fromY, std::string_view dir, bool run);          // → the avatar is on the next map
  std::optional<Cell> scriptConnection(int fromX, int fromY, std::string_view dir);  // the landing

 private:
  bool buildGridFromBlocks(const MapDef& def);
  struct Crossing {
    std::string map;
    Ref<MapDef> def;
    Cell landing, delta;
  };
  std::optional<Crossing> findCrossing(int fromX, int fromY, std::string_view dir) const;
  bool canCross(const Crossing& crossing, Cell from, std::string_view dir) const;
  const std::string& currentMap() const;
  std::optional<WarpHit> warpHitAt(int cx, int cy) const;

  Field& field_;
  std::string mapId_;
  Ref<MapDef> mapDef_;
  int width_ = 0, height_ = 0;
  bool firstMapLogged_ = false;  // the log has been told about the first map
  std::vector<uint8_t> grid_;
  std::unordered_map<int64_t, Value> warps_;
};

}  // namespace gen3
