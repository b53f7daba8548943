// Draws the tiles of an animation, each in the colours of what lies below it.
#include "gen1/battle/anim_player.hpp"
#include "render/renderer.hpp"
#include "render/theme.hpp"

namespace gen1 {

// Reads a sheet's record once and keeps it. Map entries do not move, so the returned reference
// stays good while others are added.
const AnimPlayer::Sheet& AnimPlayer::sheet(int tileset) {
  auto [at, added] = sheets_.try_emplace(tileset);
  if (!added) return at->second;
  Value record = data_["tilesheets"][tileset];
  // The width is in pixels: 128 gives 16 columns. At least 1 is kept because drawing divides by
  // it.
  at->second = {std::string(record["path"].text()), record["tiles"].whole(), std::max(1, record["width"].whole() / 8)};
  return at->second;
}

// Draws each tile whole in the colours of its first cell, then again, clipped, in every other cell
// whose colours differ.
void AnimPlayer::drawSprites(render::Theme& theme, std::span<const AnimSprite> sprites, SpriteColorsAt colorsAt) {
  if (!theme.graphics || !theme.game.renderer || sprites.empty()) return;
  host::Graphics& g = *theme.graphics;
  render::Renderer& renderer = *theme.game.renderer;
  host::SavedAll saved(g);
  g.setShader(nullptr);
  Ref<host::Image> image;
  const Sheet* sheet = nullptr;
  int tileset = 0;
  SpriteColors sent;
  auto draw = [&](const AnimSprite& s, const SpriteColors& colors) {
    if (colors != sent) {
      const auto& c = colors ? *colors : std::array<render::Rgb, 3>();
      // Without colours, or if the shades cannot be used, the sheet's own greys show.
      if (!colors || !renderer.palettes.useShades({c[0], c[0], c[1], c[2]})) g.setShader(nullptr);
      sent = colors;
    }
    int column = s.tile % sheet->columns, row = s.tile / sheet->columns;
    // A negative scale mirrors about the drawing position, so a flipped tile is drawn from its far
    // edge, 8 further on.
    g.draw(image, host::Quad{float(8 * column), float(8 * row), 8, 8}, float(s.xf ? s.x : s.x - 8), float(s.yf ? s.y - 8 : s.y - 16),
           {.sx = s.xf ? -1.f : 1.f, .sy = s.yf ? -1.f : 1.f});
  };
  for (const AnimSprite& s : sprites) {
    // These positions lie wholly off the 160 × 144 screen.
    if (s.x == 0 || s.x >= 168 || s.y == 0 || s.y >= 160) continue;
    if (!sheet || s.ts != tileset) {
      sheet = &this->sheet(tileset = s.ts);
      image = sheet->path.empty() ? nullptr : theme.assets.image(sheet->path);
      if (!image)
        warnOnce("sheet " + std::to_string(tileset), "AnimPlayer: battle anim tilesheet %s unavailable",
                 sheet->path.empty() ? std::to_string(tileset) : sheet->path);
    }
    if (!image || s.tile < 0 || s.tile >= sheet->tiles) continue;
    // Colours belong to cells of 8 × 8: where the tile lies over several, each gets its part.
    int x = (s.x - 8) & ~7, y = (s.y - 16) & ~7, right = (s.x - 1) & ~7, below = (s.y - 9) & ~7;
    // The mask rounds down for negatives too. With s.x = 20 the tile covers 12 to 19, so x is 8,
    // `right` is 16 and the tile is `wide`.
    SpriteColors first = colorsAt(s, x, y);
    draw(s, first);
    if (!first) continue;
    bool wide = right != x, tall = below != y;
    for (auto [taken, cx, cy] : {std::tuple(wide, right, y), std::tuple(tall, x, below), std::tuple(wide && tall, right, below)}) {
      if (!taken || cx < 0 || cy < 0 || cx >= 160 || cy >= 144) continue;
      SpriteColors colors = colorsAt(s, cx, cy);
      // The whole tile drawn first already has the right colours here.
      if (!colors || colors == first) continue;
      host::SavedAll clipped(g);
      renderer.clip({float(cx), float(cy), 8, 8});
      draw(s, colors);
    }
  }
}

}  // namespace gen1
