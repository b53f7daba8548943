// Maps without pictures of their own, as mods make them: blocks of 4×4 tiles from one sheet, all of them below people.
#include "base/logger.hpp"
#include "gen3/field/field_view_frame.hpp"
#include "gen3/video/ui.hpp"

namespace gen3 {

static constexpr int TILE = 8, SIDE = 4, BLOCK = TILE * SIDE;

static Value tilesetOf(const Game& game, const MapDef& def) {
  const std::string_view id = !def.tileset.empty() ? std::string_view(def.tileset) : game.catalog.tilesetOf(def.pair);
  const Value all = game.data->get("tilesets");
  const Value found = all[id];
  return id.empty() ? Value() : found.isTable() ? found : game.data->get("gen2Tilesets")[id];
}

// False: there is nothing to draw it with.
bool FieldView::drawBlocks(const Frame& frame) {
  Game& game = field_.game;
  host::Graphics& graphics = frame.graphics;
  const Value tileset = tilesetOf(game, frame.def), blocks = tileset["blocks"];
  Picture::Blocks& atlas = picture_->blocks;
  if (const std::string_view path = tileset["image"].text(); path != atlas.path) {
    atlas.path = path;
    atlas.image = path.empty() || !game.ui ? nullptr : game.ui->assets.image(path);
    if (!path.empty() && !atlas.image) Logger::warn("[game3/field] atlas load failed: %s", path);
  }
  if (!atlas.image || !blocks.isTable()) return false;

  graphics.setColor({.12f, .28f, .22f, 1});
  graphics.rectangle(true, {0, 0, float(frame.w), float(frame.h)});
  graphics.setColor({});
  const int perRow = std::max(tileset["tilesPerRow"].whole(16), 1), camX = int(frame.camX), camY = int(frame.camY);
  const Value map = Value(Ref<Object>(const_cast<MapDef*>(&frame.def))), laid = map["blocks"];
  auto blockAt = [&](int x, int y) {
    const bool inside = laid.isTable() && x >= 0 && y >= 0 && x < frame.def.width && y < frame.def.height;
    return inside ? laid[y * frame.def.width + x + 1].whole() : map["borderBlock"].whole();
  };
  auto block = [](int px) { return int(std::floor(float(px) / BLOCK)); };
  for (int y = block(camY) - 1; y <= block(camY + frame.h) + 1; ++y)
    for (int x = block(camX) - 1; x <= block(camX + frame.w) + 1; ++x) {
      const Value row = blocks[blockAt(x, y) + 1], tiles = row["tiles"].isTable() ? row["tiles"] : row;
      for (int i = 0; tiles.isTable() && i < SIDE * SIDE; ++i) {
        const int tile = tiles[i + 1].whole(), row = tile / perRow, down = i / SIDE;
        graphics.draw(atlas.image, {float(tile % perRow * TILE), float(row * TILE), TILE, TILE}, float(x * BLOCK - camX + i % SIDE * TILE),
                      float(y * BLOCK - camY + down * TILE));
      }
    }
  return true;
}

}  // namespace gen3
