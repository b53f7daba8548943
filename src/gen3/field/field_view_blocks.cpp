// Draws maps of mods that are laid from blocks of 4×4 tiles. All tiles come from one sheet and lie below people.
#include "base/logger.hpp"
#include "gen3/field/field_view_frame.hpp"
#include "gen3/video/ui.hpp"
#include "render/gen2_palettes.hpp"

namespace gen3 {

static constexpr int TILE = 8, SIDE = 4, BLOCK = TILE * SIDE;

// False: the tileset has no sheet.
bool FieldView::drawBlocks(const Frame& frame) {
  Game& game = field_.game;
  host::Graphics& graphics = frame.graphics;
  const Value tileset = field_.map->tilesetOf(frame.def), blocks = tileset["blocks"];
  Picture::Blocks& atlas = picture_->blocks;
  // The path is stored before the load is tried, so a sheet that cannot be loaded is attempted and
  // warned about once, not on every frame.
  if (const std::string_view path = tileset["image"].text(); path != atlas.path) {
    atlas.path = path;
    atlas.image = path.empty() || !game.ui ? nullptr : game.ui->assets.image(path);
    if (!path.empty() && !atlas.image) Logger::warn("[game3/field] atlas load failed: %s", path);
  }
  if (!atlas.image || !blocks.isTable()) return false;
  // A count below 1 would divide by zero further down. The camera is cut to whole pixels, so
  // neighbouring tiles meet without seams.
  const int perRow = std::max(tileset["tilesPerRow"].whole(16), 1), camX = int(frame.camX), camY = int(frame.camY);
  if (!std::exchange(atlas.toldAtlas, true))
    Logger::info("[game3/field] native atlas ready path=%s tilesPerRow=%d hasTilePalettes=%s", atlas.path, perRow,
                 tileset["tilePalettes"].isTable() ? "true" : "false");

  const Value map = Value(Ref<Object>(const_cast<MapDef*>(&frame.def)));
  const auto colours =
      render::Palettes::tileColors(game.data, map, tileset, render::Palettes::daytimeOf(Rtc::calcLocalTime(game.services.clock).hours));
  // This fill stays visible behind transparent pixels and wherever a block has no list of tiles.
  graphics.setColor(colours ? colours->palettes[0][0].color() : host::Color{.12f, .28f, .22f, 1});
  graphics.rectangle(true, {0, 0, float(frame.w), float(frame.h)});
  graphics.setColor({});
  // Rounds down on the negative side too: pixel -1 belongs to block -1, where integer division
  // would give 0.
  auto block = [](int px) { return int(std::floor(float(px) / BLOCK)); };
  auto lay = [&](std::optional<int> group) {  // the tiles of one palette
    for (int y = block(camY) - 1; y <= block(camY + frame.h) + 1; ++y)
      for (int x = block(camX) - 1; x <= block(camX + frame.w) + 1; ++x) {
        // Block numbers count from 0 but the table's entries from 1. An entry is either the list
        // of tiles itself or a table that holds it as "tiles".
        const Value row = blocks[Map::blockAt(frame.def, x, y) + 1], tiles = row["tiles"].isTable() ? row["tiles"] : row;
        for (int i = 0; tiles.isTable() && i < SIDE * SIDE; ++i) {
          // With 16 tiles per row, tile 35 is cut from column 3, row 2 of the sheet, at (24, 16).
          // Entry i = 6 lands at (16, 8) within its block.
          const int tile = tiles[i + 1].whole(), row = tile / perRow, down = i / SIDE;
          if (group && colours->groups[size_t(tile & 0xFF)] != *group) continue;
          graphics.draw(atlas.image, {float(tile % perRow * TILE), float(row * TILE), TILE, TILE},
                        float(x * BLOCK - camX + i % SIDE * TILE), float(y * BLOCK - camY + down * TILE));
        }
      }
  };
  const bool dyed = colours && game.renderer->palettes.shader();
  if (!std::exchange(atlas.toldColours, true))
    Logger::info("[game3/field] tile palettes %s", dyed ? "ON (GbcPalette.with per BG slot)" : "OFF (unshaded atlas blit)");
  if (!dyed) {
    lay({});
    return true;
  }
  // One pass over the view per palette, so the shades change once per pass and not per tile. Tiles
  // do not overlap, so the order of passes does not show.
  for (int group = 0; group < int(colours->palettes.size()); ++group) {
    game.renderer->palettes.useShades(colours->palettes[size_t(group)]);
    lay(group);
  }
  // A shader left in place would dye whatever is drawn next.
  graphics.setShader(nullptr);
  return true;
}

}  // namespace gen3
