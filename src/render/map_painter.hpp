// `MapPainter`: draws the map, its neighbours and its border in the colours of the chosen mode. The cells in view are kept in one picture
// that wraps around, so a frame draws only those that changed or came into view.
#pragma once

#include <cmath>

#include "core/game.hpp"
#include "core/map_grid.hpp"
#include "render/atlas_prefetch.hpp"

namespace render {

// A position of an actor in whole px; 0 for the impossible ones that mods may set.
inline int wholePx(double px) { return std::abs(px) < 1e6 ? int(std::floor(px)) : 0; }

struct VisibleMap {  // a map in view, and where its first cell lies
  const core::MapGrid* grid;
  core::Cell at;
  bool holds(int x, int y) const { return grid->inBounds(x - at.x, y - at.y); }
};

class MapPainter {
 public:
  MapPainter(core::Game& game, Value tilesets, AtlasPrefetch::Colours colours);

  // Draws the map plane, from this px on. The first area is the player's map; its border fills what no map covers.
  void draw(std::span<const VisibleMap> areas, int x, int y, int width, int height);
  // Draws only the dark pixels of a part of the ground again, in px of the map: tall grass in front of a person's feet.
  void drawOver(std::span<const VisibleMap> areas, const host::Rect& part, float camX, float camY);
  void prepare(std::string_view tileset);  // loads ahead a tile set that may be needed soon
  // Roofs by map, {`image`, `first`}: tiles that replace the tile set's own ones from `first` on.
  void setRoofs(Value roofs) { roofs_ = std::move(roofs); }
  void seamCrossed(core::Cell by);  // the player went on to a neighbouring map: the same ground now has other coordinates
  void rebuild() { std::fill(shown_.begin(), shown_.end(), 0); }

 private:
  struct Sheet {
    std::string tileset, roofOf;  // a map with roofs of its own; empty: as the tile set has them
    Ref<host::Image> tiles, clear;
    std::vector<std::array<uint16_t, 16>> blocks;
  };
  struct Source {  // where the picture of a cell comes from
    uint32_t sheet = 0, block = 0, quarter = 0;
    uint32_t key() const { return (sheet << 18 | block << 2 | quarter) + 1; }
  };

  Source sourceAt(std::span<const VisibleMap> areas, int x, int y);
  uint32_t sheetOf(const core::MapGrid& grid);
  Ref<host::Image> sheetImage(const Sheet& sheet, bool clear);
  void layRoofs(host::ImageData& art, const Value& roof);
  void drawCell(const Source& source, float x, float y);
  bool ready(int columns, int rows);

  core::Game& game_;
  const Value tilesets_;
  Value roofs_;
  const AtlasPrefetch::Colours colours_;
  AtlasPrefetch coloured_;
  std::vector<Sheet> sheets_;  // the first one is the black beyond the edges
  Ref<host::Canvas> canvas_;
  std::vector<uint32_t> shown_;  // the key of what each cell of the canvas shows; 0: nothing yet
  int columns_ = 0, rows_ = 0;
  core::Cell origin_;
  core::Caches::Entry entry_;
};

}  // namespace render
