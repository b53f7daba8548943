// `FieldTiles`: the ground of the map and of those around it, and what lies over people's heads. A window of cells follows the camera: each
// cell has its place in it, modulo the window's size, so that a step touches one row or column.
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

  // False: this map has no pictures, and nothing was drawn.
  bool draw(host::Graphics& graphics, const MapDef& def, int camX, int camY, int w, int h);
  void drawOver(host::Graphics& graphics);
  bool drawn() const { return drawn_; }  // since the last `invalidate`

  void invalidate();                                          // forgets every picture
  void refill() { dirty_ = true; }                            // looks at every cell again
  void refillCell(const LayoutNative& layout, int x, int y);  // at this one
  int placed() const { return placed_; }                      // cells that the last frame looked at

 private:
  using Batch = Ref<host::SpriteBatch>;
  struct Layer {
    Batch under, over;  // null: nothing of it was there yet
  };
  struct Sheet {  // cells of one pair
    std::string pair;
    Ref<host::Image> image;
    Layer maps, beyond;  // on a map; beyond all of them, where the border may fade
    int cells = 0;       // in sight
  };
  struct Place {
    int x = 0, y = 0, sheet = -1;  // −1: nothing is drawn there
    bool beyond = false, over = false, stale = true;
  };
  struct Fade {  // of the border around the map that was left
    std::vector<Layer> layers;
    Cell base;
    float dx = 0, dy = 0;
    int t = 0;
  };

  int indexOf(int x, int y) const { return (y % rows_ + rows_) % rows_ * cols_ + (x % cols_ + cols_) % cols_; }
  std::string_view pairOf(const MapDef& def) const;
  bool follow(const MapDef& def, std::string_view pair, int w, int h);  // → every cell is stale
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
  void noteVisible();

  Field& field_;
  FieldPlan plan_;
  const PreparedCellWindow* ahead_ = nullptr;  // while cells are placed: who looked them up before
  std::vector<Sheet> sheets_;
  std::vector<Place> places_;
  int cols_ = 0, rows_ = 0;
  Cell base_, origin_;  // the batches' own corner; the window's
  Ref<LayoutNative> layout_;
  std::string pair_;
  std::string_view mode_;
  VoidPattern pattern_;
  std::shared_ptr<const MapState::World> world_;
  Ref<MapDef> def_;  // whose border lies around
  std::optional<Fade> fade_;
  int generation_ = -1, camX_ = 0, camY_ = 0, placed_ = 0;
  bool dirty_ = true, stale_ = false, drawn_ = false, toldOn_ = false, toldOff_ = false, visibleChanged_ = false;
};

}  // namespace gen3
