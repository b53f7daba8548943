/*
 * Draws single tiles of the status boxes from a sheet and composes the HP bar from rectangles and
 * the font's letters. `load` has to run first, as it sets the sheet's path and the number of its
 * first tile.
 */
#include "render/hud_tiles.hpp"

#include "render/renderer.hpp"

namespace render {

static constexpr int BAR_PIXELS = 48;

HudTiles::HudTiles(Assets& assets, Font& font, core::Game& game) : assets_(assets), font_(font), game_(game), graphics_(assets.graphics) {}

void HudTiles::load(const Table& dataset) {
  Value hud = dataset.get("font")["hud"];
  path_ = hud["image"].text();
  first_ = hud["first"].whole();
}

void HudTiles::tile(int number, float x, float y) {
  Ref<host::Image> sheet = path_.empty() ? nullptr : assets_.image(path_);
  int at = number - first_;
  if (!sheet || at < 0) return;
  host::Color before = graphics_->color();
  // The default colour in place of the caller's leaves the sheet's greys untinted.
  graphics_->setColor({});
  graphics_->draw(sheet, Font::cell(at), x, y);
  graphics_->setColor(before);
}

// The label takes two tiles; the bar is a trough four pixels high, the fill its inner two.
void HudTiles::drawHPBar(int tx, int ty, const Bar& bar) {
  if (!graphics_) return;
  int full = bar.length * 8;
  double part = bar.maxHP > 0 ? std::clamp(bar.hp / bar.maxHP, 0., 1.) : 0;
  // Any HP left shows at least 1 px: 1 of 200 would be 0.24 px, cut to 0.
  int shown = bar.shownPx.value_or(std::max(int(part * BAR_PIXELS), part > 0 ? 1 : 0));
  // From 48 px to the bar's real length: 24 shown on 4 tiles is 24 * 32 / 48 = 16.
  int filled = std::clamp(shown * full / BAR_PIXELS, shown > 0 ? 1 : 0, full);
  float x = float(tx * 8), y = float(ty * 8), left = x + 16, right = left + float(full);
  host::Color ink{0, 0, 0}, fill = PaletteFX::GRAYS[2].color();
  // The grey stays as the fill when there is no renderer or no palette for this state.
  if (!bar.grayFill && game_.renderer)
    if (auto colors = game_.renderer->palettes.pal(*game_.data, PaletteFX::barPalName(bar.hp, bar.maxHP, shown)))
      fill = (*colors)[2].color();

  graphics_->setColor(ink);
  font_.draw("HP", x, y);
  graphics_->rectangle(true, {left - 1, y + 3, 1, 2});
  graphics_->rectangle(true, {left, y + 2, float(full), 1});
  graphics_->rectangle(true, {left, y + 5, float(full), 1});
  graphics_->rectangle(true, {right, y + 3, 1, bar.battleCap ? 5.f : 2.f});  // goes on in the box's line below
  graphics_->setColor(fill);
  graphics_->rectangle(true, {left, y + 3, float(filled), 2});
  // Black remains in force afterwards; the caller's colour is not restored, unlike in `tile`.
  graphics_->setColor(ink);
}

}  // namespace render
