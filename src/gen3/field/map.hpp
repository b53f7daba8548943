// `Map`: brings the player onto a map and keeps the seamless world around it. What is current stands in `game.map`.
#pragma once

#include "gen3/session/cells.hpp"
#include "gen3/session/map_state.hpp"

namespace gen3 {

class Field;
struct ObjectEvent;

struct Carried {  // people whom a script moves go along over the edge
  std::vector<Ref<ObjectEvent>> objects;
};

struct MapLoad {
  int x = 0, y = 0;
  std::string_view facing = "down";
  bool seamless = false;           // over an edge: nothing fades, nobody is locked
  bool depth1Connections = false;  // the neighbours are needed at once
  bool keepScript = false;         // the running script goes on
  const Carried* carry = nullptr;
  bool heal = false;  // after a white-out
};

class Map {
 public:
  static constexpr int WORLD_HOPS = 2;

  explicit Map(Field& field);
  MapState& state;

  MapDef* currentDef() const { return state.def.get(); }
  Ref<MapDef> defOf(std::string_view id) const;  // null: this edition has no such map
  // False: there is no such map, or no floor to stand on, and nothing has changed. Over an edge the caller places the avatar; else it
  // stands at `x`, `y`, and the field is held until the map's own scripts have had the first word.
  bool load(std::string_view id, const MapLoad& options);

  // The maps around `root`, whose corner is 0, 0; those within reach of a view of `w` × `h` cells.
  MapState::World computeWorld(std::string_view root, int hops, int w, int h) const;
  void refreshWorld(int cols, int rows, std::string_view id);
  struct Rect {  // the last column and row are no part of it
    int x0, y0, x1, y1;
  };
  std::optional<Rect> warmRect(std::optional<int> margin = {}) const;  // around what is seen, in cells; 0: just that
  bool warmNear(const MapState::Placed& map, const Rect& rect) const;
  void stepWarm();  // prepares a little of what lies near
  struct WorldMid {
    int mid = 0;
    std::string_view pair;
    bool outside = false;  // on no map: the border of the current one
  };
  WorldMid worldMidAt(int x, int y, const MapDef& def) const;
  LayoutNative* ensureMidLayout(std::string_view id) const;

  // Mods lay maps without cells of their own from `blocks`, which have their codes and pictures in a tileset.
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
  void hold();
  Cell viewCells() const;

  Field& field_;
  Cell reach_{};       // of the view for which the world was made
  int hops_ = 0;       // … and how far it goes
  size_t warmed_ = 0;  // maps of the world that are ready
  int setups_ = 0;     // loads behind a fade: only the last one's ends the setting up
};

}  // namespace gen3
