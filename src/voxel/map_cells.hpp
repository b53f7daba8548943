// `MapCells`: the cells of a map, of its neighbours, and of the border around them, in that map's coordinates. It reads the live map data
// without caching.
#pragma once

#include "gen3/session/map_state.hpp"
#include "voxel/tiles.hpp"

namespace voxel {

// What a running game has learned about its maps.
struct MapMemory {
  explicit MapMemory(gen3::Game& game) : game(game), tiles(game, names) {}
  gen3::Game& game;
  NameNumbers names;
  Tiles tiles;
  std::map<std::string, int, std::less<>> types;  // by map: 1 a town, 2 a city, …
  bool typesDirty = false;                        // must be saved
};

struct MapCells {
  using World = std::shared_ptr<const gen3::MapState::World>;

  // None: the current map has no cells, as on a title screen.
  static std::optional<MapCells> current(gen3::Game& game, MapMemory& memory);
  static std::optional<MapCells> of(gen3::Game& game, MapMemory& memory, std::string_view id, const Ref<gen3::MapDef>& def, World world);

  Ref<gen3::MapDef> def;
  Ref<gen3::LayoutNative> layout;
  std::string id;
  int revision = 0;  // of the layout, when this was created
  bool kestmar = false;

  CellInfo cell(int cx, int cy) const;
  const World& world() const { return world_; }
  std::optional<Colour> tilePixel(const CellInfo& cell, int x, int y) const { return memory_->tiles.pixel(cell.pair, cell.mid, x, y); }
  CellSource source() const;  // valid as long as this object; it has no colours, which come from the captured picture

 private:
  struct Place {
    const gen3::MapDef* def = nullptr;  // null: outside all maps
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
