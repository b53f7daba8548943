// Draws the two pictures, with all that moves, balls, fainting and walking trainers do to them.
#include "gen1/battle/battle_look.hpp"
#include "gen1/battle/battle_view.hpp"

namespace gen1 {

static constexpr float SLOT = 56;  // seven tiles
// The player's slot ends at 40 + 56 = 96, exactly where the text area begins.
static constexpr PicPlace picSlotOrigin(bool isPlayer) { return isPlayer ? PicPlace{8, 40} : PicPlace{96, 0}; }

// A substitute that is still pending does not replace the picture yet.
static bool showsSubstitute(const Gen1Battler& who) { return who.substituteHP && !who.substitutePending.value_or(false); }

// Keeps one picture per place and loads again when the path differs. The reference points into
// `art_`, so a later call for the same place with another path changes what it shows.
const BattleArt& BattleView::art(Place place, const std::string& path) {
  BattleArt& known = art_[place];  // a running battle keeps its pictures, even if their files change
  if (known.path != path) known = BattleArt::load(theme->assets, path);
  return known;
}

void BattleView::drawArt(const BattleArt& art, const host::Quad& part, float x, float y, double scale) {
  // Callers rely on these tests: a picture cut down to nothing, or one at scale 0, is simply not
  // drawn.
  if (art.image && part.w > 0 && part.h > 0 && scale > 0) g.draw(art.image, part, x, y, {.sx = float(scale), .sy = float(scale)});
}

void BattleView::drawPictures(Sides sides, float sx, float sy) {
  if (b.fx->fieldCleared) return;
  host::SavedAll saved(g);
  // Drawing a single side means that the caller has set the clip, so none is added here or in
  // `drawBattler`.
  const bool region = sides != Sides::Both, menu = b.phase == BattlePhase::MoveSelect || b.phase == BattlePhase::MimicSelect;
  if (!region && menu && bottomVisible(b.game.runtime, *b.game.stack, b, true))  // the lists of moves cover the pictures' lower rows
    r.clip({0, 0, 160, b.phase == BattlePhase::MoveSelect ? 64.f : 56.f});
  if (sides != Sides::Player) drawEnemySide(region, sx, sy);
  if (sides != Sides::Enemy) drawPlayerSide(region, sx, sy);
}

void BattleView::drawEnemySide(bool region, float sx, float sy) {
  const BattleFx& fx = *b.fx;
  // The enemy's side is shifted left and the player's right by the same amount, so they slide in
  // from opposite edges and meet their places when the slide reaches 0.
  sx -= float(introOffset());
  // A trainer takes the place of the creature: this branch returns, so the two are never drawn
  // together.
  if (fx.showEnemyTrainer && !fx.trainerPic.empty()) {
    const BattleArt& trainer = art(TRAINER, fx.trainerPic);
    const PicPlace slot = foeSlot(trainer.width, trainer.height);
    setPictureColors(trainerPalette(r.palettes, *b.data, b.trainer), trainerTrueColor(b.data, b.trainer));
    return drawArt(trainer, {slot.x + sx + float(fx.picOffset("foe")), slot.y + sy}, 1);
  }
  if (!b.enemy || b.enemyHidden || fx.enemySendingOut || fx.blinksOff(*b.enemy)) return;
  const Gen1Battler& enemy = *b.enemy;
  const BattleArt& picture = art(ENEMY, enemy.sprite.path);
  if (!picture.image) return;
  const double entryScale = fx.entryScale(enemy),
               scale = battleScale(b.data, PicSide::Front, picture.path, enemy.dez->species) * entryScale;
  const PicPlace slot = foeSlot(picture.width, picture.height);
  // Placed with the combined scale, so a picture that is still growing is positioned for its
  // current size.
  const PicPlace at = frontPlacement({slot.x + sx, slot.y + sy}, picture.width, picture.height, scale);
  setPictureColors(creaturePalette(enemy.sprite.palette), enemy.sprite.trueColor);
  // During entry the bare picture is drawn, without substitute, fainting or move effects.
  if (entryScale != 1) return drawArt(picture, at, scale);
  drawBattler(enemy, picture, at, scale, region, sx + float(fx.hudShake()), sy);
}

void BattleView::drawPlayerSide(bool region, float sx, float sy) {
  const BattleFx& fx = *b.fx;
  if (fx.showPlayerBack && !fx.playerBackPic.empty()) {
    const BattleArt& back = art(BACK, fx.playerBackPic);
    const double scale = battleScale(b.data, PicSide::Back, back.path);
    const PicPlace at = backPlacement(back, scale);
    setPictureColors(r.palettes.pal(*b.data, "PLAINMON"), false);
    return drawArt(back, {at.x + float(introOffset()) + sx + float(fx.picOffset("back")), at.y + sy}, scale);
  }
  // Safari and demo battles have no creature on this side.
  if (!b.player || b.safari || b.demo || fx.sendingOut || fx.blinksOff(*b.player)) return;
  const Gen1Battler& player = *b.player;
  const BattleArt& picture = art(PLAYER, player.sprite.path);
  if (!picture.image) return;
  const double scale = battleScale(b.data, PicSide::Back, picture.path, player.dez->species), entryScale = fx.entryScale(player);
  setPictureColors(creaturePalette(player.sprite.palette), player.sprite.trueColor);
  if (entryScale != 1) {  // a creature that is called back stands a tile further right
    // Keeps the shrinking picture centred. With width 28, scale 2, no padding and an entry scale
    // of 0.5, x is 8 + 56 * 0.5 / 2 = 22; the 28 px picture spans 22 to 50, and its centre 36 is
    // that of the full one, 8 to 64.
    const double x = (fx.isRetreating(player) ? 16 : 8) - picture.padLeft * scale + picture.width * scale * (1 - entryScale) / 2;
    return drawArt(picture, {float(x) + sx, backPlacement(picture, scale * entryScale).y + sy}, scale * entryScale);
  }
  // Added to `sx` itself, so a substitute or minimized shape, placed from the slot, moves along
  // with the picture.
  sx += float(fx.picOffset("playerDez"));
  const PicPlace at = backPlacement(picture, scale);
  drawBattler(player, picture, {at.x + sx, at.y + sy}, scale, region, sx, sy);
}

// `at` already includes `shakeX` and `shakeY`; what stands at a fixed place of the slot needs them by themselves.
void BattleView::drawBattler(const Gen1Battler& who, const BattleArt& art, PicPlace at, double scale, bool region, float shakeX,
                             float shakeY) {
  const PictureFx& fx = b.fx->picFx(who);
  const PicPlace slot = picSlotOrigin(who.isPlayer);
  const bool isFainting = b.fx->isFainting(who), fainted = who.fainted.value_or(false);
  // Fainting comes before the substitute's usual drawing, so that a doll can sink as well.
  if (showsSubstitute(who) && !isFainting && !fainted) return drawSubstituteDoll(who, shakeX, shakeY);
  if (isFainting) {  // sinks behind its own lower edge
    const int faintOffset = b.fx->faintOffset(who);
    // Cuts rows off the bottom and lowers the rest by as much, so the lower edge stays in place.
    // With height 28, scale 2 and offset 4, the top 24 rows start 8 px lower and still end 56 px
    // below `at.y`.
    if (!showsSubstitute(who) && !fx.minimized)
      return drawArt(art, {0, 0, float(art.width), float(art.height - faintOffset)}, at.x, at.y + float(faintOffset * scale), scale);
    host::SavedAll saved(g);
    // Doll and blob are drawn whole, so the edge of the slot has to hide what has sunk below it.
    if (!region) r.clip({slot.x + shakeX, slot.y + shakeY, SLOT, SLOT});
    const float down = shakeY + float(faintOffset * scale);
    if (fx.minimized)
      drawMinimizedBlob(who, shakeX, down);
    else
      drawSubstituteDoll(who, shakeX, down);
    return;
  }
  if (fainted) return;
  if (fx.fade) {
    // The fade is carried by the alpha of the drawing colour; `setPictureColors` resets that
    // colour before the next picture.
    g.setColor({1, 1, 1, float(*fx.fade)});
    return drawArt(art, at, scale);
  }
  // A hidden minimized creature falls through to the visibility test below.
  if (fx.minimized && !fx.hidden) return drawMinimizedBlob(who, shakeX, shakeY);  // the tiny shape ignores the picture's movement
  if (!fx.isVisible()) return;
  const auto [ox, oy] = fx.offset(who.isPlayer);
  // A picture at rest needs no clip and no effect.
  if (fx.kind == PictureFx::Kind::None && ox == 0 && oy == 0) return drawArt(art, at, scale);
  host::SavedAll saved(g);
  // Keeps a moving picture inside its own part of the screen: the left 80 px for the player, the
  // right 72 px for the enemy.
  if (!region) r.clip(who.isPlayer ? host::Rect{0, 0, 80, 96} : host::Rect{88, 0, 72, 56});
  drawWithEffect(who, art, at, scale, slot.x + shakeX);
}

void BattleView::drawWithEffect(const Gen1Battler& who, const BattleArt& art, PicPlace at, double scale, float slotX) {
  const PictureFx& fx = b.fx->picFx(who);
  const auto [ox, oy] = fx.offset(who.isPlayer);
  const float w = float(art.width), h = float(art.height), s = float(scale);
  // A picture moved down loses the rows that would pass its lower edge. `oy` is in screen pixels,
  // so it is divided by the scale: 8 px at scale 2 cut 4 rows.
  if (oy > 0) return drawArt(art, {0, 0, w, h - std::floor(float(oy) / s)}, at.x + float(ox), at.y + float(oy), scale);
  if (fx.kind == PictureFx::Kind::SlideUp) {
    // Uncovers the picture in sevenths from the bottom, each row at its usual place. With height
    // 56 and 3 steps, rows 32 to 55 are drawn, starting 32 rows down.
    const float risen = std::floor(h * float(fx.risen()) / 7);
    return drawArt(art, {0, h - risen, w, risen}, at.x, at.y + (h - risen) * s, scale);
  }
  if (fx.kind != PictureFx::Kind::Squish) return drawArt(art, {at.x + float(ox), at.y + float(oy)}, scale);
  // Each entry names the 8 px source column, counted from 1, to show at that place of the slot; 0
  // leaves the place empty.
  const auto columns = fx.columns();
  for (size_t place = 0; place < columns.size(); ++place) {
    if (columns[place] == 0) continue;
    // Cuts the column to the picture, which may be narrower than the slot. With `slotX` 96, `at.x`
    // 100 and scale 1, column 1 starts at -4: pixels 0 to 4 are drawn, 4 px further right. A
    // column wholly outside gets no width and is skipped by `drawArt`.
    const float from = (slotX + float(8 * (columns[place] - 1)) - at.x) / s, left = std::max(0.f, from), right = std::min(w, from + 8 / s);
    drawArt(art, {left, 0, right - left, h}, slotX + float(8 * place) + (left - from) * s, at.y, scale);
  }
}

// The tiny shape that replaces a minimized creature.
void BattleView::drawMinimizedBlob(const Gen1Battler& who, float dx, float dy) {
  struct Run {
    float x, y, w;
  };
  static constexpr Run RUNS[] = {{3, 0, 2}, {2, 1, 4}, {1, 2, 6}, {2, 3, 4}, {2, 4, 1}, {5, 4, 1}};
  const bool grey = baking_ || r.palettes.mono();
  const PicPlace slot = picSlotOrigin(who.isPlayer);
  g.setShader(nullptr);
  // No shader colours these rectangles, so the colour is picked here. While baking it must be
  // black, as the zones colour it later.
  g.setColor(grey ? host::Color{0, 0, 0} : palettes_[who.isPlayer ? PLAYER_DEZ : ENEMY_DEZ][3].color());
  for (const Run& run : RUNS) g.rectangle(true, {slot.x + 24 + run.x + dx, slot.y + 34 + run.y + dy, run.w, 1});
}

void BattleView::drawSubstituteDoll(const Gen1Battler& who, float dx, float dy) {
  const Ref<host::Image> doll = theme->assets.image("assets/generated/sprites/monster.png");
  if (!doll) return;
  // The doll takes the palette of the creature's side, since it has none of its own.
  setPictureColors(palettes_[who.isPlayer ? PLAYER_DEZ : ENEMY_DEZ], false);
  // Each side uses its own 16 px part of the sheet at a fixed place, 32 px below the top of its
  // slot: 40 + 32 = 72 for the player, 0 + 32 for the enemy.
  if (who.isPlayer)
    g.draw(doll, host::Quad{0, 16, 16, 16}, 32 + dx, 72 + dy);
  else
    g.draw(doll, host::Quad{0, 0, 16, 16}, 112 + dx, 32 + dy);
}

}  // namespace gen1
