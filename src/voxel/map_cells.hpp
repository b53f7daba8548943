// `MapCells`: the cells of one map, of those that lie around it, and of the border beyond them all, in its own coordinates. It reads the
// living map and keeps nothing: callers that need the same cells often keep them.
#pragma once

#include "gen3/session/map_state.hpp"
#include "voxel/tiles.hpp"

namespace voxel {

// What a running game has learned of its maps.
struct MapMemory {
  explicit MapMemory(gen3::Game& game) : game(game), tiles(game, names) {}
  gen3::Game& game;
  Names names;
  Tiles tiles;
  std::map<std::string, int, std::less<>> types;  // by map: 1 a town, 2 a city, …
  bool typesDirty = false;                        // somebody should write them down
};

struct MapCells {
  using World = std::shared_ptr<const gen3::MapState::World>;

  // None: there is no map with cells, as on a title screen.
  static std::optional<MapCells> current(gen3::Game& game, MapMemory& memory);
  static std::optional<MapCells> of(gen3::Game& game, MapMemory& memory, std::string_view id, const Ref<gen3::MapDef>& def, World world);

  Ref<gen3::MapDef> def;
  Ref<gen3::LayoutNative> layout;
  std::string id;
  int revision = 0;  // of the layout, when this was made
  bool kestmar = false;

  CellInfo cell(int cx, int cy) const;
  const World& world() const { return world_; }
  std::optional<Colour> tilePixel(const CellInfo& cell, int x, int y) const { return memory_->tiles.pixel(cell.pair, cell.mid, x, y); }
  CellSource source() const;  // lives as long as this; without colours, which are those of the picture at hand

 private:
  struct Place {
    const gen3::MapDef* def = nullptr;  // null: beyond all maps
    std::string_view map;
    int x = 0, y = 0;
  };
  Place locate(int cx, int cy) const;
  void behave(CellInfo& cell, const Place& place) const;

  MapMemory* memory_ = nullptr;
  World world_;
  bool indoor_ = false;
};

}  // namespace voxel
