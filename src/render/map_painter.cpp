/*
 * Paints the visible part of the map from cells of 16 px, each made of four tiles, and keeps
 * painted cells on a canvas between calls. draw() asks sourceAt() what belongs in each cell and
 * repaints only where the key differs from the one in shown_; the canvas wraps round, so scrolling
 * mostly costs the cells that come into view. sheetOf() loads tilesets on demand into sheets_,
 * where index 0 stays an empty sheet that paints black. drawOver() uses the same sources to lay
 * the dark pixels over a part of the picture.
 */
#include "render/map_painter.hpp"

#include "render/renderer.hpp"
#include "render/theme.hpp"

namespace render {

static constexpr int CELL = 16, TILE = 8;

// The remainder of a negative number is negative in C++; adding the size corrects that, so -1 in 2
// gives 1.
static int wrapped(int value, int size) { return (value % size + size) % size; }

MapPainter::MapPainter(core::Game& game, Value tilesets, AtlasPrefetch::Colours colours)
    : game_(game), tilesets_(std::move(tilesets)), colours_(std::move(colours)), coloured_(game, tilesets_, colours_), sheets_(1) {
  entry_ = game.services.caches.add({.invalidate =
                                         [this] {
                                           // Keeps only the empty sheet at index 0; indices handed
                                           // out earlier no longer hold.
                                           sheets_.resize(1);
                                           rebuild();
                                         },
                                     .release = {},
                                     .pictures = true});
}

// `clear`: only the dark pixels, such as blades of grass.
Ref<host::Image> MapPainter::sheetImage(const Sheet& sheet, bool clear) {
  const std::string& tileset = sheet.tileset;
  const Value roof = sheet.roofOf.empty() ? Value() : roofs_[std::string_view(sheet.roofOf)];
  Assets& assets = Theme::of(game_).assets;
  std::string path(tilesets_[tileset]["image"].text());
  auto colours = colours_(tileset);
  const bool own = clear || roof.isTable();
  if (!own && !colours) return assets.image(path);
  // Prepared art is known by its tileset alone, so it cannot serve a sheet with roofs of its own
  // or a cleared one.
  if (auto made = own ? std::nullopt : coloured_.take(tileset)) return game_.renderer->graphics->newImage(*made);
  auto art = assets.imageData(path);
  if (!art) return nullptr;
  // Roofs go in first, so that clearing and colouring reach them too. Clearing judges by the red
  // value and therefore has to come before colouring.
  if (roof.isTable()) layRoofs(*art, roof);
  for (host::Pixel& pixel : art->pixels())
    if (clear && pixel.r > 127) pixel.a = 0;
  if (colours) art = colorTiles(std::move(*art), *colours);
  return game_.renderer->graphics->newImage(*art);
}

void MapPainter::layRoofs(host::ImageData& art, const Value& roof) {
  const auto tiles = Theme::of(game_).assets.imageData(roof["image"].text());
  if (!tiles) return;
  const int across = art.width() / TILE, columns = tiles->width() / TILE, count = columns * (tiles->height() / TILE);
  // Tiles are laid in reading order from number `first` on: with 16 across, number 18 lands in
  // column 2 of row 1. Art narrower than one tile gives 0 across, and the loop ends before
  // dividing by it.
  for (int i = 0, at = std::max(0, roof["first"].whole()); across && i < count; ++i, ++at)
    art.paste(*tiles, at % across * TILE, at / across * TILE, i % columns * TILE, i / columns * TILE, TILE, TILE);
}

void MapPainter::prepare(std::string_view tileset) {
  if (std::any_of(sheets_.begin(), sheets_.end(), [&](const Sheet& sheet) { return sheet.tileset == tileset; })) return;
  coloured_.prefetch(std::string(tileset));
}

uint32_t MapPainter::sheetOf(const core::MapGrid& grid) {
  const std::string& tileset = grid.tileset;
  // Maps without roofs of their own share one sheet per tileset.
  const std::string_view roofOf = roofs_.isTable() && roofs_[std::string_view(grid.id)].isTable() ? std::string_view(grid.id) : "";
  for (size_t i = 1; i < sheets_.size(); ++i)
    if (sheets_[i].tileset == tileset && sheets_[i].roofOf == roofOf) return uint32_t(i);
  Sheet sheet{tileset, std::string(roofOf), nullptr, nullptr, {}};
  sheet.tiles = sheetImage(sheet, false);
  Value blocks = tilesets_[tileset]["blocks"];
  sheet.blocks.resize(blocks.isTable() ? blocks.table()->length() : 0);
  // The table counts blocks and tiles from 1, the sheet from 0.
  for (size_t block = 0; block < sheet.blocks.size(); ++block)
    for (int tile = 0; tile < 16; ++tile) sheet.blocks[block][size_t(tile)] = uint16_t(blocks[int(block) + 1][tile + 1].whole());
  // Stored even if its picture failed to load, so that it is not tried again for each cell.
  // Growing the vector may move the sheets, so no reference to one may be held across this call.
  sheets_.push_back(std::move(sheet));
  return uint32_t(sheets_.size() - 1);
}

// The first area that holds the cell wins. Outside all of them the border block of areas[0]
// repeats, so the span must not be empty.
MapPainter::Source MapPainter::sourceAt(std::span<const VisibleMap> areas, int x, int y) {
  const core::MapGrid* grid = areas[0].grid;
  core::Cell at{x, y};
  bool inside = false;
  for (const VisibleMap& area : areas) {
    if (!area.holds(x, y)) continue;
    grid = area.grid;
    at = {x - area.at.x, y - area.at.y};
    inside = true;
    break;
  }
  if (!inside && game_.renderer->voidFill.mode() == "black") return {};
  uint32_t block = uint32_t(inside ? grid->blockAt(at.x / 2, at.y / 2) : grid->borderBlock) & 0xFFFF;
  // The quarter counts 0 and 1 in the upper half of the block, 2 and 3 in the lower.
  return {sheetOf(*grid), block, uint32_t(wrapped(at.y, 2) * 2 + wrapped(at.x, 2))};
}

static host::Quad quadOf(int tile) {
  const int column = tile % 16, row = tile / 16;
  return {float(column * TILE), float(row * TILE), TILE, TILE};
}

void MapPainter::drawCell(const Source& source, float x, float y) {
  host::Graphics& g = *game_.renderer->graphics;
  const Sheet& sheet = sheets_[source.sheet];
  if (!sheet.tiles || source.block >= sheet.blocks.size()) {
    g.setColor({0, 0, 0, 1});
    g.rectangle(true, {x, y, CELL, CELL});
    return g.setColor({});
  }
  // A block is four rows of four tiles. Quarter 3 starts at 1 * 8 + 1 * 2 = 10 and takes tiles 10,
  // 11, 14 and 15.
  const size_t first = source.quarter / 2 * 8 + source.quarter % 2 * 2;
  const auto& tiles = sheet.blocks[source.block];
  g.draw(sheet.tiles, quadOf(tiles[first]), x, y);
  g.draw(sheet.tiles, quadOf(tiles[first + 1]), x + TILE, y);
  g.draw(sheet.tiles, quadOf(tiles[first + 4]), x, y + TILE);
  g.draw(sheet.tiles, quadOf(tiles[first + 5]), x + TILE, y + TILE);
}

// False means that there is no canvas to keep cells on, and draw() then paints each cell straight
// to the target.
bool MapPainter::ready(int columns, int rows) {
  if (!game_.renderer->canvases) return false;
  if (canvas_ && canvas_->alive() && columns == columns_ && rows == rows_) return true;
  columns_ = columns;
  rows_ = rows;
  canvas_ = game_.renderer->graphics->newCanvas({.width = columns * CELL, .height = rows * CELL, .wrap = host::Wrap::Repeat});
  // A new canvas has none of the former cells, so what was noted about them is forgotten.
  shown_.assign(core::placeOf(0, rows, columns), 0);
  return bool(canvas_);
}

void MapPainter::draw(std::span<const VisibleMap> areas, int x, int y, int width, int height) {
  coloured_.update();
  host::Graphics& g = *game_.renderer->graphics;
  // Rounds down for negative positions too: -1 and -16 lie in cell -1, -17 in cell -2.
  auto cellOf = [](int px) { return px >= 0 ? px / CELL : -((CELL - 1 - px) / CELL); };
  int left = cellOf(x), top = cellOf(y), right = cellOf(x + width - 1), bottom = cellOf(y + height - 1);
  // A view 175 px wide can touch 12 cells, and 175 / 16 + 2 is 12, so no two visible cells share a
  // place on the canvas.
  bool kept = ready(width / CELL + 2, height / CELL + 2);
  std::optional<host::SavedAll> drawing;
  for (int cy = top; cy <= bottom; ++cy)
    for (int cx = left; cx <= right; ++cx) {
      Source source = sourceAt(areas, cx, cy);
      if (!kept) {
        drawCell(source, float(cx * CELL - x), float(cy * CELL - y));
        continue;
      }
      int column = wrapped(cx + origin_.x, columns_), row = wrapped(cy + origin_.y, rows_);
      uint32_t& shown = shown_[core::placeOf(column, row, columns_)];
      if (shown == source.key()) continue;
      shown = source.key();
      // The target is switched once, at the first cell that changed; a picture that stands still
      // never switches it.
      if (!drawing) {
        drawing.emplace(g);
        g.setTarget(canvas_);
        g.origin();
        g.setScissor({});
      }
      drawCell(source, float(column * CELL), float(row * CELL));
    }
  // Restores the caller's target and state, which must happen before the canvas is itself drawn
  // from.
  drawing.reset();
  if (!kept) return;
  // The part may run past the canvas edge; the repeating wrap continues it from the opposite side.
  float from = float(wrapped(x + origin_.x * CELL, columns_ * CELL)), above = float(wrapped(y + origin_.y * CELL, rows_ * CELL));
  g.setBlend(host::Blend::Replace);
  g.draw(canvas_, {from, above, float(width), float(height)}, 0, 0);
  g.setBlend(host::Blend::Alpha);
}

void MapPainter::drawOver(std::span<const VisibleMap> areas, const host::Rect& part, float camX, float camY) {
  host::Graphics& g = *game_.renderer->graphics;
  int left = int(std::floor(part.x / TILE)), top = int(std::floor(part.y / TILE));
  for (int ty = top; float(ty * TILE) < part.y + part.h; ++ty)
    for (int tx = left; float(tx * TILE) < part.x + part.w; ++tx) {
      // Taking off the remainder first makes the halving round down: tile -1 belongs to cell -1,
      // not 0.
      int cx = (tx - wrapped(tx, 2)) / 2, cy = (ty - wrapped(ty, 2)) / 2;
      Source source = sourceAt(areas, cx, cy);
      // Fetched after sourceAt(), which may add a sheet and move the others.
      Sheet& sheet = sheets_[source.sheet];
      if (!sheet.tiles || source.block >= sheet.blocks.size()) continue;
      if (!sheet.clear) sheet.clear = sheetImage(sheet, true);
      if (!sheet.clear) continue;
      // Adds the tile's place within the cell to the quarter's first tile: quarter 1, lower right,
      // is 2 + 4 + 1 = 7.
      size_t index = source.quarter / 2 * 8 + source.quarter % 2 * 2 + size_t(wrapped(ty, 2) * 4 + wrapped(tx, 2));
      host::Quad quad = quadOf(sheet.blocks[source.block][index]);
      // Cuts the tile to the part: if that starts at 3, tile 0 is drawn from its pixel 3 on, at
      // most 5 px wide.
      float x = std::max(float(tx * TILE), part.x), y = std::max(float(ty * TILE), part.y);
      quad.x += x - float(tx * TILE);
      quad.y += y - float(ty * TILE);
      quad.w = std::min(float(tx * TILE + TILE), part.x + part.w) - x;
      quad.h = std::min(float(ty * TILE + TILE), part.y + part.h) - y;
      g.draw(sheet.clear, quad, x - camX, y - camY);
    }
}

// When cell coordinates change to those of another map, the shift keeps each cell at its place on
// the canvas: if 20 becomes 0, `by` is 20 and the sum stays the same.
void MapPainter::seamCrossed(core::Cell by) { origin_ = origin_ + by; }

}  // namespace render
