// The battle's colours: the palette of each zone of the screen, and those of pictures, waves and sprites.
#include "gen1/battle/battle_view.hpp"

namespace gen1 {

using render::PaletteFX;

struct BattleView::Zone {
  Slot slot;
  int left, top, right, bottom;  // tiles, inclusive
  bool holds(int x, int y) const { return x >= left && x <= right && y >= top && y <= bottom; }
};
// The first holds wherever no other does; the others never overlap.
const BattleView::Zone BattleView::ZONES[] = {{PLAYER_BAR, 0, 0, 19, 17}, {ENEMY_BAR, 1, 0, 10, 3},  {PLAYER_BAR, 10, 7, 19, 10},
                                              {PLAYER_DEZ, 0, 4, 8, 11},  {ENEMY_DEZ, 11, 0, 19, 6}, {PLAYER_DEZ, 0, 12, 19, 17}};

// Both canvases are made on the first call, with null graphics if colouring is impossible. The
// filled optionals remember that answer, so later frames don't decide again.
bool BattleView::usesColorPipeline() {
  if (!greys_) {
    bool able = r.canvases && r.palettes.shader();
    greys_.emplace(able ? &g : nullptr, 160, 144);
    waves_.emplace(able ? &g : nullptr, 160, 144);
  }
  return *greys_ && *waves_;
}

std::optional<render::Palette> BattleView::creaturePalette(std::string_view name) const {
  auto species = r.palettes.dezPal(*b.data, name);
  return species ? species : r.palettes.pal(*b.data, name);
}

void BattleView::resolvePalettes() {
  const BattleFx& fx = *b.fx;
  auto named = [&](std::string_view name) { return r.palettes.pal(*b.data, name); };
  // Blacks out all four slots at once. Without a "BLACK" palette the usual colours are resolved
  // instead.
  if (auto black = fx.blackedOut ? named("BLACK") : std::nullopt) return palettes_.fill(*black);
  auto bar = [&](const Gen1Battler* who) {
    // Follows the shown HP, not the real one, so the bar changes colour as it drains. A missing
    // palette falls back to "GREENBAR", then to greys.
    auto colors = named(who ? PaletteFX::barPalName(who->shownHP, who->maxHP(), who->shownPx) : "GREENBAR");
    return colors ? *colors : named("GREENBAR").value_or(PaletteFX::GRAYS);
  };
  auto creature = [&](const Gen1Battler* who) {  // null: a trainer still stands in its place
    auto colors = who ? r.palettes.dezPal(*b.data, who->dez->species) : std::nullopt;
    return colors ? *colors : named("PLAINMON").value_or(PaletteFX::GRAYS);
  };
  const bool nobody = fx.showPlayerBack || b.safari || b.demo;
  // The order must match `Slot`, which indexes this array.
  palettes_ = {bar(b.player.get()), bar(b.enemy.get()), creature(nobody ? nullptr : b.player.get()),
               creature(fx.showEnemyTrainer ? nullptr : b.enemy.get())};
}

// Greys replace the colours first; the shade map then reorders whichever palette is left, so fades
// work in both modes.
render::Palette BattleView::faded(const Palette& colors) const {
  const Palette& shown = r.palettes.mono() ? PaletteFX::GRAYS : colors;
  const BattleFx::Shades* map = b.fx->activeBgp();
  return map ? PaletteFX::permute(shown, *map) : shown;
}

void BattleView::setPictureColors(const std::optional<Palette>& colors, bool trueColor) {
  g.setColor({});
  // No shader while baking, since the zones colour the canvas later and the shades must arrive
  // there unchanged. True-colour pictures keep their own colours if the mode allows it.
  if (baking_ || (trueColor && r.palettes.mode().honorsTrueColor)) return g.setShader(nullptr);
  const bool silhouette = (b.fx->blackedOut || b.fx->introSlide > 0) && !r.palettes.mono();
  const auto black = silhouette ? r.palettes.pal(*b.data, "BLACK") : std::nullopt;
  r.palettes.useShades(black ? *black : faded(colors.value_or(PaletteFX::GRAYS)));
}

BattleView::Slot BattleView::slotAt(int x, int y) const {
  // Runs from the last zone down to 1; zone 0 is the fallback. Pixel (100, 60) is tile (12, 7) and
  // falls in zone 2, the player's bar; (72, 40) is tile (9, 5), which no other zone holds, and
  // gets zone 0.
  for (size_t i = std::size(ZONES); i-- > 1;)
    if (ZONES[i].holds(x >> 3, y >> 3)) return ZONES[i].slot;
  return ZONES[0].slot;
}

// Sprites keep their colours while the background fades.
SpriteColors BattleView::spriteColors(const AnimSprite& sprite, int x, int y) const {
  // Indexed by the value of `ObjectShades`, so the rows must keep the order of that enum.
  static constexpr uint8_t SHADES[][3] = {{0, 3, 3}, {3, 0, 3}, {1, 2, 3}, {2, 1, 3}, {3, 2, 1}};
  ObjectShades key = sprite.obp;
  if (r.palettes.mode().runsNotSGB) key = key == ObjectShades::F0 ? ObjectShades::E4 : key == ObjectShades::F0X ? ObjectShades::E4X : key;
  // One mode picks the creature palette by the half of the screen the sprite is in, split at x =
  // 88; otherwise the zone under the given point decides.
  const Palette& colors = r.palettes.mono()            ? PaletteFX::GRAYS
                          : r.palettes.usesVessikCgb() ? palettes_[sprite.x < 88 ? PLAYER_DEZ : ENEMY_DEZ]
                                                       : palettes_[slotAt(x, y)];
  const uint8_t* shades = SHADES[size_t(key)];
  return std::array{colors[shades[0]], colors[shades[1]], colors[shades[2]]};
}

// Shifts each line of the screen a little to the side, in waves of 16 lines that move up.
const Ref<host::Canvas>& BattleView::applyWavy(int phase) {
  static constexpr int OFFSETS[] = {0, 0, 0, 0, 0, 1,  1,  1,  2,  2,  2,  2,  2,  1,  1,  1,
                                    0, 0, 0, 0, 0, -1, -1, -1, -2, -2, -2, -2, -2, -1, -1, -1};
  auto drawing = waves_->draw();
  // Fills the edges that shifted lines leave open, which would otherwise show the previous frame.
  g.rectangle(true, {0, 0, 160, 144});
  for (int line = 0; line < 144; ++line)
    g.draw(greys_->surface, host::Quad{0, float(line), 160, 1}, float(OFFSETS[(2 * line + phase) % 32]), float(line));
  return waves_->surface;
}

void BattleView::drawZones(const Ref<host::Canvas>& greys, float sx, float sy) {
  std::array<Palette, 4> shown;
  for (size_t i = 0; i < 4; ++i) shown[i] = faded(palettes_[i]);
  // Zone 0 covers the whole screen and must be drawn first; the others paint over it. The clip
  // stays put while the canvas shifts, so colours keep their place during a shake.
  for (const Zone& zone : ZONES) {
    host::SavedAll saved(g);
    const host::Rect rect = PaletteFX::zone({}, zone.left, zone.top, zone.right, zone.bottom).rect;
    r.clip(rect);
    r.palettes.useShades(shown[zone.slot]);
    if (sx != 0 || sy != 0) g.rectangle(true, rect);  // paper where the shake uncovers something
    g.draw(greys, sx, sy);
  }
}

}  // namespace gen1
