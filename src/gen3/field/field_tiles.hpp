// `FieldTiles`: draws the ground of the current map and its neighbours, and the layer that covers people's heads. A window of cells follows
// the camera. Each cell's slot is its position modulo the window's size, so that a step changes only one row or column.
#pragma once

#include "gen3/field/field_plan.hpp"
#include "gen3/field/map.hpp"
#include "gen3/video/tileset_native.hpp"
#include "gen3/video/void_fill.hpp"

namespace gen3 {

class FieldTiles {
 public:
  static constexpr int VOID_FADE_FRAMES = 20;

  explicit FieldTiles(Field& field) : field_(field), plan_(field) {}

  // False: this map has no tileset of its own, and nothing was drawn.
  bool draw(host::Graphics& graphics, const MapDef& def, int camX, int camY, int w, int h);
  void drawOver(host::Graphics& graphics);
  bool drawn() const { return drawn_; }  // since the last `invalidate`

  void invalidate();                                          // drops every picture
  void refill() { dirty_ = true; }                            // places every cell again
  void refillCell(const LayoutNative& layout, int x, int y);  // places this one again
  int placed() const { return placed_; }                      // cells that the last frame had to place

 private:
  using Batch = Ref<host::SpriteBatch>;
  struct Layer {
    Batch under, over;  // null: no cell has needed it yet
  };
  struct Sheet {  // cells of one tileset pair
    std::string pair;
    Ref<host::Image> image;
    Layer maps, beyond;  // cells on a map; border cells outside of all maps, which may fade
    int cells = 0;       // visible ones
  };
  struct Place {
    int x = 0, y = 0, sheet = -1;  // −1: nothing is drawn there
    bool beyond = false, over = false, stale = true;
  };
  struct Fade {  // the border around the previous map, which fades out
    std::vector<Layer> layers;
    Cell base;
    float dx = 0, dy = 0;
    int t = 0;
  };

  int indexOf(int x, int y) const { return (y % rows_ + rows_) % rows_ * cols_ + (x % cols_ + cols_) % cols_; }
  std::string_view pairOf(const MapDef& def) const;
  bool updateWindow(const MapDef& def, std::string_view pair, int w, int h);  // → every cell is stale
  void beginFade(const MapDef& def, int camX, int camY);
  void fill(const MapDef& def, Cell origin, bool all);
  struct Sample {
    int mid;
    std::string_view pair;
    bool outside, skip;
  };
  Sample sample(int x, int y, const MapDef& def) const;
  void place(Place& place, int index, const MapDef& def);
  int sheetFor(std::string_view pair);
  Batch& batchOf(Batch& batch, const Ref<host::Image>& image);
  void drawLayer(host::Graphics& graphics, Batch Layer::*which);
  void updateVisiblePairs();

  Field& field_;
  FieldPlan plan_;
  const PreparedCellWindow* preparedCells_ = nullptr;  // set while cells are placed: the window that a worker prepared
  std::vector<Sheet> sheets_;
  std::vector<Place> places_;
  int cols_ = 0, rows_ = 0;
  Cell base_, origin_;  // corner of the batches; corner of the window
  Ref<LayoutNative> layout_;
  std::string pair_;
  std::string_view mode_;
  VoidPattern pattern_;
  std::shared_ptr<const MapState::World> world_;
  Ref<MapDef> def_;  // the map whose border is drawn
  std::optional<Fade> fade_;
  int generation_ = -1, camX_ = 0, camY_ = 0, placed_ = 0;
  bool dirty_ = true, stale_ = false, drawn_ = false, toldOn_ = false, toldOff_ = false, visibleChanged_ = false;
};

}  // namespace gen3
