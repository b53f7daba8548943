// `Ghosts`: the people of the maps around the current one. They are visible across the edge, move, and block cells. When the player crosses
// an edge, the people of the old map become a pool here, and the new map's pool becomes the current one.
#pragma once

#include "gen3/field/objects.hpp"

namespace gen3 {

class Ghosts {
 public:
  static constexpr int FADE_WINDOW = 3;
  static constexpr int TICK_MARGIN_SCREENS = 1;

  explicit Ghosts(Field& field) : field_(field) {}

  void sync();                                                                 // once a step: a pool for each map of the world
  void update();                                                               // those near the view move
  const std::vector<Ref<ObjectEvent>>* forDraw(std::string_view mapId) const;  // null: that map has no pool
  bool blocksOn(std::string_view mapId, const MapDef& def, int tx, int ty);
  void capture(std::string_view mapId);
  bool adopt(std::string_view mapId);  // false: there is no such pool
  void hide(int flag);                 // removes people who disappear when this flag is set
  void openFadeWindow() { fadeWindow_ = FADE_WINDOW; }
  void clear();
  bool has(std::string_view mapId) const { return pools_.find(mapId) != pools_.end(); }

 private:
  struct Entry {
    std::shared_ptr<ObjectEventPool> pool;
    mutable std::vector<Ref<ObjectEvent>> drawn;
    // Valid for this layout and this position in the world.
    MovementContext context = {};
    const LayoutNative* layout = nullptr;
    const MapDef* def = nullptr;
  };
  bool placed(std::string_view mapId) const;
  bool upToDate() const;
  void rebuild();
  bool canSpawnLater(const MapState::Placed& map) const;
  void fadeIn(const ObjectEventPool& pool, Cell corner) const;
  Entry* spawn(std::string_view mapId, const MapDef& def);
  const MovementContext& contextFor(const MapState::Placed& map, Entry& entry) const;
  void forgetPreviousMap();

  Field& field_;
  std::map<std::string, Entry, std::less<>> pools_;
  std::string previousMap_;  // the map that was captured last; its pool is kept for a moment even if the map is not a neighbour
  int previousMapGrace_ = 0, fadeWindow_ = 0;
  std::shared_ptr<const MapState::World> synced_;  // the world at the last rebuild
  bool changed_ = false;                           // pools have come or gone since
};

}  // namespace gen3
