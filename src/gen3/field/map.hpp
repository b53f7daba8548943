// `Map`: loads the current map and keeps the seamless world of neighbouring maps around it. Its state is `game.map`.
#pragma once

#include "gen3/session/cells.hpp"
#include "gen3/session/map_state.hpp"

namespace gen3 {

class Field;
struct ObjectEvent;

struct CarriedPeople {  // people whom a script is moving, taken along over the edge
  std::vector<Ref<ObjectEvent>> objects;
};

struct MapLoad {
  int x = 0, y = 0;
  std::string_view facing = "down";
  bool seamless = false;           // over an edge: without a fade or a lock
  bool depth1Connections = false;  // places only the direct neighbours for now
  bool keepScript = false;         // the running script goes on
  const CarriedPeople* carry = nullptr;
  bool heal = false;  // after a white-out
};

class Map {
 public:
  static constexpr int WORLD_HOPS = 2;

  explicit Map(Field& field);
  MapState& state;

  MapDef* currentDef() const { return state.def.get(); }
  Ref<MapDef> defOf(std::string_view id) const;  // null: this edition has no such map
  // False: there is no such map, or it has no layout, and nothing has changed. With `seamless` the caller places the avatar. Otherwise it
  // stands at `x`, `y`, and the field is locked until the map's own scripts have run.
  bool load(std::string_view id, const MapLoad& options);

  // The maps around `root` that a view of `w` × `h` cells can reach, placed relative to the corner of `root`.
  MapState::World computeWorld(std::string_view root, int hops, int w, int h) const;
  void refreshWorld(int cols, int rows, std::string_view id);
  struct Rect {  // `x1` and `y1` are exclusive
    int x0, y0, x1, y1;
  };
  std::optional<Rect> warmRect(std::optional<int> margin = {}) const;  // the visible cells and a margin around them; 0: without margin
  bool warmNear(const MapState::Placed& map, const Rect& rect) const;
  void stepWarm();  // once a step: loads a little of the neighbouring maps
  struct WorldMid {
    int mid = 0;
    std::string_view pair;
    bool outside = false;  // on no map: a border cell of the current one
  };
  WorldMid worldMidAt(int x, int y, const MapDef& def) const;
  LayoutNative* ensureMidLayout(std::string_view id) const;

  // Maps of mods may have `blocks` instead of a layout; a tileset holds the blocks' collision codes and pictures.
  static bool isLaidFromBlocks(const MapDef& def);
  static int blockAt(const MapDef& def, int x, int y);
  Value tilesetOf(const MapDef& def) const;

 private:
  void leave(const MapLoad& options, bool continued);
  void enter(const std::string& id, const Ref<MapDef>& def, const MapLoad& options, bool placed);
  void placeWorld(const std::string& id, int hops, Cell reach);
  void people(const MapLoad& options);
  void sound(const std::string& from, const MapLoad& options, bool continued);
  void announce();
  void lockUntilShown();
  Cell viewCells() const;

  Field& field_;
  Cell reach_{};       // size of the view that the world was computed for
  int hops_ = 0;       // … and its depth in neighbours
  size_t warmed_ = 0;  // number of maps that `stepWarm` has prepared
  int setups_ = 0;     // counts loads behind a fade; only the latest one clears `mapSetup`
};

}  // namespace gen3
