/*
 * Draws the cells around the camera from sprite batches, grouped into one sheet for each tileset
 * pair. `draw` lets `updateWindow` decide whether the whole window must be refilled; `fill` then
 * visits the cells whose slot is stale or holds another cell, `sample` finds their tile and
 * `place` puts it into its batches. Cells outside the maps have layers of their own, so that they
 * can fade when the player crosses into a neighbouring map. `drawOver` uses the camera and batches
 * of the last `draw` and must follow it.
 */
#include "gen3/field/field_tiles.hpp"

#include "base/logger.hpp"
#include "gen3/field/field.hpp"
#include "render/renderer.hpp"

namespace gen3 {

// Rounds down for negative values too, where plain division rounds towards 0. With `by` 16, -1
// gives (-1 - 15) / 16 = -1 and -17 gives -2.
static int floorDiv(int value, int by) { return (value >= 0 ? value : value - by + 1) / by; }

void FieldTiles::invalidate() {
  plan_.invalidate();
  sheets_.clear();
  places_.clear();
  fade_.reset();
  def_ = nullptr;
  layout_ = nullptr;
  cols_ = rows_ = 0;
  drawn_ = toldOn_ = toldOff_ = false;
  dirty_ = true;
}

void FieldTiles::refillCell(const LayoutNative& layout, int x, int y) {
  // Nothing to mark: the next `draw` fills the whole window anyway.
  if (dirty_ || places_.empty()) return;
  const auto shares = [&](const MapState::Placed& map) { return map.def->midLayout.known() && map.def->midLayout.get() == &layout; };
  // The coordinates belong to the layout. If that is not the current one, or also appears
  // elsewhere in the world, one change can show in other cells, so everything is refilled.
  if (layout_ != &layout || std::ranges::any_of(*field_.game.map.world, shares)) return refill();
  Place& place = places_[size_t(indexOf(x, y))];
  // The slot may hold another cell by now; then the changed one is not in the window.
  if (place.x == x && place.y == y) place.stale = stale_ = true;
}

// The map's own pair goes before that of its layout. The view points into one of the two, so it
// must not outlive them.
std::string_view FieldTiles::pairOf(const MapDef& def) const {
  const LayoutNative* layout = def.midLayout.get();
  return !layout ? std::string_view() : def.pair.empty() ? layout->pair : def.pair;
}

// --- the window of cells

// Keeps the border around the previous map where it was, and fades it out.
void FieldTiles::beginFade(const MapDef& def, int camX, int camY) {
  // Has to run before `updateWindow` and `fill`, which may drop the sheets and move `base_`, both
  // needed for the fade.
  if (def_ == &def) return;
  const Ref<MapDef> before = std::exchange(def_, const_cast<MapDef*>(&def));
  fade_.reset();
  const auto& near = field_.game.map.neighborList;
  const bool beside = std::ranges::any_of(near, [&](const MapState::Neighbour& next) { return next.def == before; });
  if (!before || mode_ != "map" || !drawn_ || !beside) return;
  // The camera jumps when the coordinates change to those of the new map. If it goes from 320 to
  // 0, `dx` is 320, and `drawLayer` subtracts it, so the old border starts exactly where it was
  // last drawn.
  Fade fade{.layers = {}, .base = base_, .dx = float(camX_ - camX), .dy = float(camY_ - camY)};
  for (Sheet& sheet : sheets_)
    if (Layer layer = std::exchange(sheet.beyond, {}); layer.under) fade.layers.push_back(std::move(layer));
  // The batches of these cells now belong to the fade. Without a sheet, `place` will not try to
  // clear them from the new batches.
  for (Place& place : places_)
    if (place.beyond && place.sheet >= 0) --sheets_[size_t(std::exchange(place.sheet, -1))].cells;
  if (!fade.layers.empty()) fade_ = std::move(fade);
  dirty_ = true;
}

bool FieldTiles::updateWindow(const MapDef& def, std::string_view pair, int w, int h) {
  constexpr int AROUND = 3;
  // Rounds up and adds the spare cells: with a CELL of 16, 240 pixels give 15 + 3 = 18 and 241
  // give 19.
  auto cells = [](int px) { return (px + CELL - 1) / CELL + AROUND; };
  NativeTileset& tilesets = *field_.game.tilesets;
  bool all = std::exchange(dirty_, false);
  if (generation_ != tilesets.generation()) {
    // A new generation alone does not cost a refill; the sheets are dropped only when one of their
    // pairs is gone or has another image. The emptied `places_` then leads to a full refill below.
    const bool changed = std::ranges::any_of(sheets_, [&](const Sheet& sheet) {
      const TilesetPair* now = tilesets.resident(sheet.pair);
      return !now || now->image != sheet.image;
    });
    if (changed) {
      sheets_.clear();
      places_.clear();
    }
    generation_ = tilesets.generation();
  }
  if (cells(w) != cols_ || cells(h) != rows_ || places_.empty()) {
    cols_ = cells(w);
    rows_ = cells(h);
    places_.assign(size_t(cols_) * size_t(rows_), {});
    // Each batch has as many sprites as there were places, so the old ones do not fit a new size.
    sheets_.clear();
    all = true;
  }
  const Ref<LayoutNative> layout = def.midLayout.get();
  if (layout != layout_ || pair != pair_ || world_ != field_.game.map.world) {
    all = true;
    layout_ = layout;
    pair_ = pair;
    world_ = field_.game.map.world;
    pattern_ = VoidPattern::of(field_.game, mode_, pair);
  }
  return all;
}

bool FieldTiles::draw(host::Graphics& graphics, const MapDef& def, int camX, int camY, int w, int h) {
  Game& game = field_.game;
  const std::string_view pair = pairOf(def);
  const Value native = game.catalog["nativeRender"];
  // The catalogue switches this drawing off only with a flag that is false; a missing entry leaves
  // it on.
  const bool off = !game.tilesets || pair.empty() || (native.isFlag() && !native.truthy());
  const TilesetPair* tiles = off ? nullptr : game.tilesets->get(pair);
  if (!tiles || !tiles->image) {
    if (!std::exchange(toldOff_, true)) Logger::info("[game3/field] native unavailable for %s: Gen2 atlas fallback", pair);
    return drawn_ = false;
  }
  if (const std::string_view mode = game.renderer->voidFill.mode(); mode != mode_) {
    mode_ = mode;
    dirty_ = true;
    pattern_ = VoidPattern::of(game, mode, pair);
  }
  beginFade(def, camX, camY);
  const bool all = updateWindow(def, pair, w, h);
  // Starts one cell before the camera. With a CELL of 16 and camX 40 that is 2 - 1 = 1.
  const Cell origin{floorDiv(camX, CELL) - 1, floorDiv(camY, CELL) - 1};
  placed_ = 0;
  const FieldPlan::Window seen{origin, cols_, rows_, mode_, pattern_};
  const bool far = cols_ * rows_ >= FieldPlan::MIN_VISIBLE_CELLS;
  if (far) plan_.prefetch(seen);
  if (all || stale_ || !(origin == origin_)) {
    // The pointer leads into a record of the plan that a later `prefetch` may replace, so it is
    // set just for this `fill`.
    preparedCells_ = far ? plan_.get(def, seen) : nullptr;
    fill(def, origin, all);
    preparedCells_ = nullptr;
  }
  if (std::exchange(visibleChanged_, false)) updateVisiblePairs();
  game.tilesets->refresh();

  camX_ = camX;
  camY_ = camY;
  drawn_ = true;
  if (!std::exchange(toldOn_, true)) Logger::info("[game3/field] native mid atlas ON pair=%s", pair);
  graphics.setColor({0, 0, 0, 1});
  graphics.rectangle(true, {0, 0, float(w), float(h)});
  graphics.setColor({});
  drawLayer(graphics, &Layer::under);
  if (fade_ && ++fade_->t >= VOID_FADE_FRAMES) fade_.reset();
  return true;
}

void FieldTiles::fill(const MapDef& def, Cell origin, bool all) {
  // Sprites are placed relative to `base_`, which moves only on a full refill. While scrolling,
  // the kept cells need no change, since `drawLayer` shifts the whole batch.
  if (all) base_ = origin;
  origin_ = origin;
  stale_ = false;
  for (int y = origin.y; y < origin.y + rows_; ++y)
    for (int x = origin.x; x < origin.x + cols_; ++x) {
      const int index = indexOf(x, y);
      Place& at = places_[size_t(index)];
      if (!all && !at.stale && at.x == x && at.y == y) continue;
      at.x = x;
      at.y = y;
      place(at, index, def);
      ++placed_;
    }
}

auto FieldTiles::sample(int x, int y, const MapDef& def) const -> Sample {
  // Prepared cells go first; without one the map is asked directly, so a plan that is not ready
  // costs time but leaves no gap.
  if (const PreparedCell* cell = preparedCells_ ? preparedCells_->cell(x, y) : nullptr)
    return {cell->mid, preparedCells_->pairs[cell->pair], cell->outside, cell->skip};
  const Map::WorldMid cell = field_.map->worldMidAt(x, y, def);
  // With a pattern, cells outside the maps take their tile from it and the current map's pair;
  // without one, they are skipped in the mode "black".
  if (cell.outside && pattern_) return {pattern_.at(x, y), pair_, true, false};
  return {cell.mid, cell.pair.empty() ? std::string_view(pair_) : cell.pair, cell.outside, cell.outside && mode_ == "black"};
}

void FieldTiles::place(Place& at, int index, const MapDef& def) {
  const Place before = at;
  const auto [mid, pair, outside, skip] = sample(at.x, at.y, def);
  at.stale = false;
  at.over = false;
  at.beyond = outside && mode_ == "map";
  at.sheet = skip ? -1 : sheetFor(pair);
  const TilesetPair* tiles = at.sheet < 0 ? nullptr : field_.game.tilesets->resident(sheets_[size_t(at.sheet)].pair);
  const auto slot = tiles ? tiles->slotFor(mid) : std::nullopt;
  // A mid without a slot in the tileset is not drawn, and the cell counts for no sheet.
  if (!slot) at.sheet = -1;

  const bool moved = before.sheet != at.sheet || before.beyond != at.beyond;
  auto layerOf = [&](const Place& place) -> Layer& {
    Sheet& sheet = sheets_[size_t(place.sheet)];
    return place.beyond ? sheet.beyond : sheet.maps;
  };
  const float x = float((at.x - base_.x) * CELL), y = float((at.y - base_.y) * CELL);
  if (at.sheet >= 0) {
    at.over = tiles->overImage && tiles->covers[size_t(*slot)];
    Layer& layer = layerOf(at);
    const host::Quad quad = tiles->quad(*slot);
    batchOf(layer.under, tiles->image)->set(index + 1, quad, x, y);
    if (at.over) batchOf(layer.over, tiles->overImage)->set(index + 1, quad, x, y);
  }
  if (before.sheet >= 0) {  // removes the cell from its old batch; an empty quad keeps the index free
    Layer& layer = layerOf(before);
    // Cleared only if the cell has changed batches; otherwise the new quad has already replaced
    // the old one under the same index.
    if (moved && layer.under) layer.under->set(index + 1, {}, 0, 0);
    if (before.over && (moved || !at.over) && layer.over) layer.over->set(index + 1, {}, 0, 0);
  }
  if (before.sheet == at.sheet) return;
  // Only the steps from 1 to 0 and from 0 to 1 change which pairs are visible; a sheet that goes
  // from 5 cells to 4 does not.
  if (before.sheet >= 0) visibleChanged_ |= --sheets_[size_t(before.sheet)].cells == 0;
  if (at.sheet >= 0) visibleChanged_ |= ++sheets_[size_t(at.sheet)].cells == 1;
}

// A pair that cannot be loaded is replaced by that of the current map.
int FieldTiles::sheetFor(std::string_view pair) {
  for (size_t i = 0; i < sheets_.size(); ++i)
    if (sheets_[i].pair == pair) return int(i);
  const TilesetPair* tiles = field_.game.tilesets->get(pair);
  // The second call asks for `pair_` itself and gives -1 if that fails too, so the recursion ends
  // there.
  if (!tiles || !tiles->image) return pair == pair_ ? -1 : sheetFor(pair_);
  generation_ = field_.game.tilesets->generation();
  sheets_.push_back({.pair = std::string(pair), .image = tiles->image});
  return int(sheets_.size()) - 1;
}

auto FieldTiles::batchOf(Batch& batch, const Ref<host::Image>& image) -> Batch& {
  if (batch) return batch;
  batch = make<host::SpriteBatch>(image, int(places_.size()));
  // One empty sprite is added for each place, so that `place` can later set any of them by its
  // index.
  for (size_t i = 0; i < places_.size(); ++i) batch->add({}, 0, 0);
  return batch;
}

// Tells the tilesets which pairs are visible: only these are animated, and others may be unloaded.
void FieldTiles::updateVisiblePairs() {
  NativeTileset& tilesets = *field_.game.tilesets;
  std::set<std::string, std::less<>> visible;
  for (const Sheet& sheet : sheets_)
    if (sheet.cells > 0) visible.insert(sheet.pair);
  tilesets.setVisiblePairs(visible);
  const auto near = field_.map->warmRect();
  // From here on the set also holds pairs that are not drawn: those of the current map and of maps
  // nearby must survive `trim`. Without a warm area the pairs of the whole world are kept.
  visible.insert(pair_);
  for (const MapState::Placed& map : *world_)
    if (!near || field_.map->warmNear(map, *near)) visible.insert(map.def->pair);
  // If a pair still in use by a sheet was unloaded, the next `draw` refills the window.
  for (const std::string& gone : tilesets.trim(visible, NativeTileset::RESIDENT_MAX))
    if (std::ranges::any_of(sheets_, [&](const Sheet& sheet) { return sheet.pair == gone; })) dirty_ = true;
}

// --- the picture

void FieldTiles::drawLayer(host::Graphics& graphics, Batch Layer::*which) {
  const float x = float(base_.x * CELL - camX_), y = float(base_.y * CELL - camY_);
  for (const Sheet& sheet : sheets_)
    if (sheet.beyond.*which) graphics.draw(sheet.beyond.*which, x, y);
  if (fade_) {
    // With 16 fade frames, `t` 4 gives an opacity of 0.75. The maps are drawn after the fading
    // border and so cover it.
    graphics.setColor({1, 1, 1, 1 - float(fade_->t) / VOID_FADE_FRAMES});
    for (const Layer& layer : fade_->layers)
      if (layer.*which)
        graphics.draw(layer.*which, float(fade_->base.x * CELL - camX_) - fade_->dx, float(fade_->base.y * CELL - camY_) - fade_->dy);
    graphics.setColor({});
  }
  for (const Sheet& sheet : sheets_)
    if (sheet.maps.*which && sheet.cells > 0) graphics.draw(sheet.maps.*which, x, y);
}

void FieldTiles::drawOver(host::Graphics& graphics) {
  if (drawn_) drawLayer(graphics, &Layer::over);
}

}  // namespace gen3
